#pragma once

#include <initializer_list>

#include "engine/resource/LT.h"

namespace karvo {

class UIText;
class UIView;

// Writes the first text that is no wider than `room`, in design units, or else the last: the same one in smaller
// letters.
void writeFitting(UIText& view, double room, std::initializer_list<StyledText> sizes);

// One text of several.
StyledText joined(std::initializer_list<StyledText> parts);

// Puts neighbours, such as an icon and its price, side by side with their common middle at `centre` (in the units and
// from the edge of their parent) and `gap` design units between them. Hidden views take no room; of a text, which
// stands at the left of its box, only what is written does.
void centreTogether(double centre, double gap, std::initializer_list<UIView*> views);

}  // namespace karvo
