/*
 * Turns the Escape key and touches outside into one closing path: each handler records its own
 * name, plays the click and then calls the virtual closeUI, so a subclass that overrides closeUI
 * changes both ways out.
 */
#include "ui/dialogs/PopUI.h"

#include "media/Input.h"
#include "ui/ApplicationManager.h"
#include "ui/UIViewManager.h"
#include "ui/events/UITouch.h"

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
  // Listening stops before the base class disposes the view, as the callback leads back into this
  // object.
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
  if (auto* manager = UIViewManager::instance()) manager->destoryThisDialog(this);
}

}  // namespace karvo
