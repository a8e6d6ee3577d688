#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "base/Handle.h"
#include "ui/UIViewContainer.h"

namespace karvo {

struct StyledText;
class UITouch;

// A small picture of the advisor with a short text, which slides into a screen and out again.
class AvatarSmallUIBase : public UIViewContainer2D {
 public:
  virtual void playShowAnimation() = 0;
  virtual void playHideAnimation() = 0;  // … and then it disposes itself
};
// Lets her speak in a menu of the lobby: for three seconds, or until the player touches anything.
class AdvisorBubble {
 public:
  void show(uint32_t mode, const std::string& valueKey, const StyledText& value, UIView& view, bool showsSeasonEnd);
  void update(double seconds);

 private:
  void onTouch(UITouch*) { hide(); }
  void hide();

  std::weak_ptr<AvatarSmallUIBase> shown_;
  double secondsLeft_ = 0;
  Handle touches_;
};

}  // namespace karvo
