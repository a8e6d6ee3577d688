#pragma once

#include "engine/resource/LT.h"
#include "media/text/TextFormat.h"

namespace karvo {

// What `LT` gives, as texts on the display list take it: numbers become pictures of digits. Those stand so much higher
// on their line.
TextContent textContent(const StyledText& text, double pictureExcess = 0);

}  // namespace karvo
