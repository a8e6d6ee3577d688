/*
 * Base of dialogs that close on Escape or on a hit outside them. Both ways record the operation
 * and play a click before closeUI hands the dialog to the view manager.
 */
#include "framework/ui/dialogs/PopUI.h"

#include "framework/ui/ApplicationManager.h"
#include "framework/ui/UIViewManager.h"
#include "framework/ui/events/UITouch.h"
#include "runtime/media/Input.h"

namespace karvo {

PopUI::PopUI() : outside_(*this, [this] { onHitOut(); }) {
  isPop = true;
  addEventListener(UIEventType::KEYBOARD, this, &PopUI::onKeyboardClicked);
}

void PopUI::update(double seconds) {
  UISprite::update(seconds);
  outside_.update(seconds);
}

void PopUI::dispose() {
  // The watcher's callback captures this dialog, so it is stopped before the base class disposes
  // of it.
  outside_.stop();
  UISprite::dispose();
}

void PopUI::onKeyboardClicked(UIKeyBoardEvent& event) {
  auto* key = event.getKeyBoard(this);
  if (key && key->keycode == Key::Escape) onKeyboardBack();
}

void PopUI::recordClosing(std::string_view callback) {
  ApplicationManager::saveOperating(name(), name(), callback);
  if (auto* manager = UIViewManager::instance()) manager->playSound("clicked");
}

void PopUI::onKeyboardBack() {
  recordClosing("onBack");
  closeUI();
}

void PopUI::onHitOut() {
  recordClosing("onHitOut");
  closeUI();
}

void PopUI::closeUI() {
  // Without a view manager the call does nothing.
  if (auto* manager = UIViewManager::instance()) manager->destoryThisDialog(this);
}

}  // namespace karvo
