/*
 * Shows at most three lines of text over a screen: add puts a new one at the bottom and pushes the
 * others up, and update, called each frame, ages them and fades each out in its last two seconds.
 */
#include "screens/battles/BattleMessages.h"

#include "engine/resource/LT.h"
#include "ui/UISprite.h"
#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIText.h"

namespace karvo {

void BattleMessages::add(UISprite& screen, const std::string& text) {
  constexpr double lifetime = 5, top = 166, lineHeight = 24;
  constexpr size_t most = 3;
  auto view = make<UISprite>();
  view->setParent(&screen);
  UIViewFactory::instace().loadFromXml(*view, XMLResourcesBase::getXMLByName(XMLResourcesBase::BATTLE_MESSAGE));
  view->at<UIText>("message_text").setText(LT(LTString(text), LTOption::T20, LTOption::COLOR_WHITE));
  screen.addChild(view);
  // The new message is not in the list yet, so only older ones rise. Three of them stand at 118,
  // 142 and 166.
  for (auto& message : messages_) {
    message.view->setAlignPointY(message.view->alignPointY() - screen.getAdaptY(lineHeight));
  }
  view->setAlignPointY(screen.getAdaptY(top));
  messages_.push_back({lifetime, std::move(view)});
  if (messages_.size() > most) removeOldest();
}

void BattleMessages::update(double seconds) {
  if (messages_.empty()) return;
  // All live equally long, so the front one always ends first.
  if (messages_.front().secondsLeft <= 0) return removeOldest();
  for (auto& message : messages_) {
    message.secondsLeft -= seconds;
    // Solid until the last two seconds.
    const double alpha = std::min(1.0, std::max(0.0, message.secondsLeft / 2));
    // With one second left alpha is 0.5.
    if (message.view->alpha() != alpha) message.view->setAlpha(alpha);
  }
}

void BattleMessages::removeOldest() {
  // Taken out before the erase, which would otherwise drop the view before it is disposed of.
  const auto oldest = std::move(messages_.front().view);
  messages_.erase(messages_.begin());
  oldest->dispose();
}

void BattleMessages::clear() {
  while (!messages_.empty()) removeOldest();
}

}  // namespace karvo
