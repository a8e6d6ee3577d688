#include "screens/advisor/AvatarSmallUIBase.h"

#include "base/NotifyCenter.h"
#include "screens/frame/LobbyScreen.h"
#include "screens/frame/Screens.h"

namespace karvo {

void AdvisorBubble::show(uint32_t mode, const std::string& valueKey, const StyledText& value, UIView& view,
                         bool showsSeasonEnd) {
  constexpr double seconds = 3;
  const auto& create = ScreenTable::instance().createAvatarSmall;
  if (!create) return;
  hide();
  const auto bubble = create(mode, valueKey, value, showsSeasonEnd);
  bubble->setName("avatar_small");
  shown_ = bubble;
  bubble->addToParent(&view);
  bubble->playShowAnimation();
  secondsLeft_ = seconds;
  if (auto* events = NotifyCenter::instance()) touches_ = events->touchEvent.add(this, &AdvisorBubble::onTouch);
}

void AdvisorBubble::update(double seconds) {
  if (secondsLeft_ > 0 && (secondsLeft_ -= seconds) <= 0) hide();
}

void AdvisorBubble::hide() {
  secondsLeft_ = 0;
  touches_.reset();
  const auto bubble = shown_.lock();
  shown_.reset();
  if (bubble && !bubble->disposed()) bubble->playHideAnimation();
}

}  // namespace karvo
