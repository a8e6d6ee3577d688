/*
 * Holds what the battle controls have in common: buttons, hints, counts, nitro and skill
 * cooldowns. startLoading builds the view from the layout that layout() names and keeps pointers
 * to the skill buttons it finds there. Clicks go through the handler table, and the nitro and
 * scope buttons first check that their feature is unlocked. Calls from outside set counts and
 * states, while update burns the nitro down and writes the remaining seconds of each skill. The
 * state of a cooldown lies partly in the views: the button's touchability and the value of its
 * mask.
 */
#include "screens/hud/ControlUIBase.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/ZQUtility.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/resource/LT.h"
#include "engine/resource/ResourceController.h"
#include "engine/sound/SoundController.h"
#include "screens/hud/HUDBase.h"
#include "ui/UIViewFactory.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIMask2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"
#include "world/battle/BattleLobby.h"

namespace karvo {

namespace {

constexpr const char* lentPictures[] = {"N2O_Loading_Progress", "SubScript"};

std::string pathOf(const char* picture) { return fmt::format("assets/baseui/battle/{}.png", picture); }

}  // namespace

void ControlUIBase::preloadResource() {
  // Fetches the same paths that startLoading asks for, and has to be done before it, as the
  // assertion there expects the pictures at once.
  for (const char* picture : lentPictures) ResourceController::instance()->loadByteArray(pathOf(picture));
}

void ControlUIBase::startLoading() {
  std::vector<UIViewResource> pictures;
  for (const char* picture : lentPictures) pictures.push_back({.key = picture, .url = pathOf(picture)});
  loadResources(pictures, [this] {
    // Registered under their keys before the layout is read, so that it can refer to them by name.
    for (const char* picture : lentPictures) addResource(picture, getBitmapDataResource(picture));
    setParent(&hud_);  // which lends it the rest
    UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(layout()));
    for (size_t i = 0; i < skills_.size(); ++i) {
      auto* button = child<UIButton>(fmt::format("skill{}_button", i + 1));
      // A layout may have fewer skill buttons. Such an entry keeps a null button, which skill and
      // isSkillReady test for. Index 0 belongs to skill1_button.
      if (button) skills_[i] = {button, &button->at<UIMask2D>("mask_image/mask"), &button->at<UIText>("cd_text")};
    }
    for (const char* face : {"default", "pressed"}) {
      at<UIImage>(fmt::format("n2o_button/{}", face)).sprite2D()->setToForeground();
    }
    // Nitro lies on the field: until some is found, its button would do nothing.
    show("n2o_button", false);
    showN2OHints(false);
    prepare();
    addToParent(&hud_);
  });
  // Whoever makes it hides buttons at once.
  ZQUtility::ReleaseAssert(parent() != nullptr, "[ControlUIBase] its pictures must be there before it.");
}

void ControlUIBase::dispose() {
  if (!disposed()) UISprite::dispose();  // the HUD may have taken it along
}

const Handlers& ControlUIBase::handlers() const {
  using Self = ControlUIBase;
  // Built at the first call and shared by all instances.
  static const Handlers table{{"onFireButtonClicked", &Self::onFireButtonClicked},
                              {"onN2OButtonClicked", &Self::onN2OButtonClicked},
                              {"onBonusButtonClicked", &Self::onBonusButtonClicked},
                              {"onScopeButtonClicked", &Self::onScopeButtonClicked},
                              {"onScoreButtonClicked", &Self::onScoreButtonClicked},
                              {"onSkill_1_ButtonClicked", &Self::onSkill_1_ButtonClicked},
                              {"onSkill_2_ButtonClicked", &Self::onSkill_2_ButtonClicked},
                              {"onSkill_3_ButtonClicked", &Self::onSkill_3_ButtonClicked}};
  return table;
}

void ControlUIBase::update(double seconds) {
  burnN2O(seconds);
  updateSkills();
  UISprite::update(seconds);
}

void ControlUIBase::show(std::string_view view, bool isShown) const {
  // A view that the layout lacks is passed over, so callers need not know which controls are
  // present.
  if (auto* found = child(view)) found->setVisible(isShown);
}

// -- buttons and hints ------------------------------------------------------------------------------------------

void ControlUIBase::onN2OButtonClicked() {
  // A locked feature shows a notice instead of being used. An unlocked button that is not enabled
  // does nothing.
  if (!BattleLobby::isN2oUnlock()) return hud_.showLock(lockText(Joystick::N2O_KEY));
  if (isN2OEnabled_) use(Joystick::N2O_KEY);
}

void ControlUIBase::onScopeButtonClicked() {
  if (!BattleLobby::isScopeUnlock()) return hud_.showLock(lockText(Joystick::SCOPE_KEY));
  use(Joystick::SCOPE_KEY);
}

void ControlUIBase::prompt(int key) {
  for (const auto& hint : hints()) {
    auto* view = hint.key == key ? child(hint.view) : nullptr;
    // A hint marked isOnlyShown is retired only while it is visible, the others even when hidden.
    if (view && (view->visible() || !hint.isOnlyShown)) retire(*view);
  }
}

void ControlUIBase::scopeButton(bool isInScope) {
  if (!BattleLobby::isScopeUnlock()) return;
  show("optical_sight", !isInScope);
  show("optical_sight_Back", isInScope);
}

void ControlUIBase::setScoreButtonVisible(bool isVisible) { show("score_button", isVisible); }
void ControlUIBase::setScopeButtonVisible(bool isVisible) { show("optical_sight", isVisible); }

// -- mines and nitro -----------------------------------------------------------------------------------------------

void ControlUIBase::showCount(std::string_view button, int count, bool isShown) const {
  const auto part = [&](const char* name) { return fmt::format("{}/{}", button, name); };
  show(part("subscript"), isShown);
  show(part("subscript_text"), isShown);
  if (isShown) at<UIText>(part("subscript_text")).setText(LT(count, countStyle(), LTOption::COLOR_WHITE));
}

void ControlUIBase::mineKeyEnable(bool isEnabled) { show("bonus_button", isEnabled); }
// A single mine shows no number; two show "2".
void ControlUIBase::mineCnt(int count) { showCount("bonus_button", count, count > 1); }

void ControlUIBase::N2OCnt(int count) {
  n2o_ = count;
  // The last one is counted only while another burns.
  const bool isBurning = n2oLastSec_ > 0 && n2oLastSec_ <= n2oMaxSec_;
  // Two or more are numbered at any time. With one left, the number shows only if some time is
  // still burning.
  showCount("n2o_button", count, count > 1 || (count == 1 && isBurning));
}

void ControlUIBase::N2OKeyEnable(bool isEnabled) {
  isN2OEnabled_ = isEnabled;
  updateN2O();
  // The exchange stands last so that the one showing of the hints is not used up while nitro is
  // disabled or locked.
  if (isEnabled && BattleLobby::isN2oUnlock() && std::exchange(isFirstN2O_, false)) showN2OHints(true);
}

void ControlUIBase::showN2OHints(bool isShown) const {
  for (const auto& hint : hints()) {
    if (hint.key == Joystick::N2O_KEY) show(hint.view, isShown);
  }
}

void ControlUIBase::N2OLastSec(double seconds) {
  // Both are set together, so a remaining time above 0 implies a maximum above 0, which the
  // division in burnN2O needs. Negative times count as 0.
  n2oMaxSec_ = n2oLastSec_ = std::max(0.0, seconds);
  updateN2O();
}

void ControlUIBase::updateN2O() {
  if (isN2OEnabled_) {
    if (n2o_ == 1) showCount("n2o_button", 1, false);
    show("n2o_button", BattleLobby::isN2oUnlock());
    if (n2oLastSec_ <= 0) showN2OProgress(false);
  } else if (n2oMaxSec_ == 0) {
    show("n2o_button", false);
  }
}

void ControlUIBase::showN2OProgress(bool isShown) const {
  show("n2o_button/n2o_loading_bg", isShown);
  show("n2o_button/n2o_loading_progress", isShown);
}

void ControlUIBase::burnN2O(double seconds) {
  // The time stands still while the button is hidden.
  if (n2oLastSec_ <= 0 || !at("n2o_button").visible()) return;
  n2oLastSec_ = std::max(0.0, n2oLastSec_ - seconds);
  showN2OProgress(true);
  // With 2 of 5 seconds left, boostMask gets 0.4.
  at<UIMask2D>("n2o_button/n2o_loading_progress/mask").setValue(boostMask(n2oLastSec_ / n2oMaxSec_));
}

// -- skills --------------------------------------------------------------------------------------------------------

bool ControlUIBase::isSkillReady(int number) const {
  // Skills are numbered from 1; a 0 would wrap round to a huge index.
  const auto* button = skills_[static_cast<size_t>(number - 1)].button;
  return button && button->visible() && button->touchable();
}

void ControlUIBase::skill(int number, bool isReady) {
  auto& skill = skills_[static_cast<size_t>(number - 1)];
  if (!skill.button) return;
  auto& juggler = UIWindow::instance()->juggler();
  // Otherwise the end of an earlier cooldown could declare the new one finished.
  juggler.removeTweens(skill.mask);
  if (isReady) return finishSkill(skill);
  // From milliseconds to seconds: 12000 becomes 12.
  skill.cooldown = hud_.skills_cd()[static_cast<size_t>(number - 1)] / 1000;
  skill.button->setTouchable(false);
  skill.button->at("cd_text_bg").setVisible(true);
  skill.mask->setValue(1);
  // The tween is the cooldown's clock: the mask falls from 1 to 0, and updateSkills reads the
  // seconds back from it. The callback holds a reference into skills_, so the element must stay in
  // place until then.
  juggler.tween(skill.mask, skill.cooldown, {{TweenField::value, 0}})->onComplete = [this, &skill] {
    finishSkill(skill);
  };
}

void ControlUIBase::finishSkill(Skill& skill) {
  // A cooldown of 0 makes updateSkills skip this skill, and clearing the shown number lets the
  // next cooldown write its first one.
  skill.cooldown = 0;
  skill.shown = 0;
  skill.button->setTouchable(true);
  skill.button->at("cd_text_bg").setVisible(false);
  skill.text->clear();
  skill.mask->setValue(0);
  if (auto* sounds = SoundController::instance()) sounds->play(SoundController::CD_READY_DEF);
}

void ControlUIBase::updateSkills() {
  for (auto& skill : skills_) {
    if (skill.cooldown == 0) continue;
    // A mask of 0.55 in a cooldown of 12 gives 6.6, shown as 7.
    const int left = static_cast<int>(std::ceil(skill.mask->value() * skill.cooldown));
    // The text is laid out again only when the number changes. Zero is never written, as
    // finishSkill clears the text.
    if (left > 0 && left != std::exchange(skill.shown, left)) {
      skill.text->setText(LT(left, LTOption::T22, LTOption::COLOR_LIGHTKHAKI));
    }
  }
}

}  // namespace karvo
