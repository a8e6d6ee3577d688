#pragma once

#include <memory>
#include <vector>

namespace karvo {

class Clip;
class UIScrollBarButton;
class UIView;

// What the two menus of the lobby have in common: five buttons along the lower edge.
namespace MenuBar {
std::vector<UIScrollBarButton*> buttons(const UIView& screen);
// The five labels, by their keys, and the bar in its middle position.
void setUp(UIView& screen, const std::vector<const char*>& labels);
// A gleam on the last button, which leads on.
std::shared_ptr<Clip> addHighlight(UIView& screen);
void placeHighlight(const UIView& screen, Clip& clip);
// Writes a mark only when it changes; without its view nothing happens.
void show(UIView* mark, bool isShown);
}  // namespace MenuBar

}  // namespace karvo
