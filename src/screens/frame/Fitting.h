#pragma once

#include <initializer_list>
#include <string>

#include "engine/resource/LT.h"

namespace karvo {

class UIImage2D;
class UIText;
class UIView;

// Writes the first text that is no wider than `room`, in design units, or else the last: the same one in smaller
// letters.
void writeFitting(UIText& view, double room, std::initializer_list<StyledText> sizes);

// One text of several stretches; the first that has an alignment aligns it.
StyledText joined(std::initializer_list<StyledText> parts);

// Puts neighbours, such as an icon and its price, side by side with their common middle at `centre` (in the units and
// from the edge of their parent) and `gap` design units between them. Hidden views take no room; of a text, which
// stands at the left of its box, only what is written does.
void centreTogether(double centre, double gap, std::initializer_list<UIView*> views);

// What reaches out of the view is not drawn.
void clip(UIView& view);

// A country's flag by its two letters, or a plain one for what is none.
void showCountryFlag(UIImage2D& image, const std::string& country);

}  // namespace karvo
