#pragma once

#include "media/text/TextFormat.h"

namespace karvo {

// How far the filters reach around what they are applied to, in pixels.
int filterMargin(const TextFilters& filters, double scaleX, double scaleY);
void applyFilters(Image& image, const TextFilters& filters, double scaleX, double scaleY);

}  // namespace karvo
