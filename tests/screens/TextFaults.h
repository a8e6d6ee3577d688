#pragma once

#include <string>
#include <vector>

namespace karvo {

class UIView;

// What a player would find wrong with the texts that are now shown below the view: one that is cut, leaves its box or
// the window, lies over another, or shows its key. One line each, with the text's path and the text.
std::vector<std::string> textFaults(const UIView& window);

}  // namespace karvo
