#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "base/Handle.h"
#include "engine/resource/LT.h"
#include "ui/UIViewContainer.h"

namespace karvo {

class Tween;
class UITouch;

// A small picture of the advisor with a short text, which slides into a screen and out again; or the same over a dark
// screen. Below the text may stand how long the season lasts.
class AvatarSmallUIBase : public UIViewContainer2D {
 public:
  enum Mode : uint32_t { FULL_MODE = 1, NORMAL_MODE = 2 };

  // It hangs itself into the host as soon as its pictures are there.
  AvatarSmallUIBase(uint32_t mode, std::string valueKey, StyledText value, UIView& host, bool showsSeasonEnd = true);

  const std::string& valueKey() const { return valueKey_; }
  void setText(std::string valueKey, StyledText value, bool showsSeasonEnd);
  void playShowAnimation();
  void playHideAnimation();  // … and then it disposes itself
  void onClicked() { playHideAnimation(); }

  static void preloadResource();

  const Handlers& handlers() const override;
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void update(double seconds) override;
  void dispose() override;

 private:
  void writeText();
  void slide(double x, std::function<void()> done = {});

  uint32_t mode_;
  std::string valueKey_;
  StyledText value_;
  std::weak_ptr<UIView> host_;
  bool showsSeasonEnd_;
  std::string lastTime_;
  std::shared_ptr<Tween> sliding_;
};

// Lets her speak in a menu of the lobby: for three seconds, or until the player touches anything.
class AdvisorBubble {
 public:
  void show(uint32_t mode, const std::string& valueKey, const StyledText& value, UIView& view, bool showsSeasonEnd);
  void update(double seconds);

 private:
  void onTouch(UITouch*) { hide(); }
  void hide();

  std::shared_ptr<AvatarSmallUIBase> shown_;
  double secondsLeft_ = 0;
  Handle touches_;
};

}  // namespace karvo
