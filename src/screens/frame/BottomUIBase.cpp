/*
 * Runs the lobby's bottom menu: its five main buttons, the daily task and technology buttons, the
 * state buttons at the side, and the full view in which the bars slide away for a picture. Marks
 * and countdowns are not pushed here; update() reads them from the game's records in each frame
 * once the layout is built. Whether the full view is on is kept in TopUIBase, and isCamera() asks
 * there, so both bars agree. Most menu taps are ignored in that view, and some go to the
 * tutorial's pending step instead of the usual screen.
 */
#include "screens/frame/BottomUIBase.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/Configuration.h"
#include "base/EngineSettings.h"
#include "engine/packages/PackageController.h"
#include "engine/resource/LT.h"
#include "lobby/GameTexts.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/Battles.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/garage/TechManager.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/progress/Missions.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "lobby/services/social/SocialIOS.h"
#include "lobby/shop/Sales.h"
#include "media/display/DisplayShape.h"
#include "net/Feature.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "screens/frame/ExclamationButtonUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/MenuBar.h"
#include "screens/frame/OnlyOne.h"
#include "screens/frame/Screens.h"
#include "screens/frame/TopUIBase.h"
#include "ui/UIViewFactory.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/clips/Clip.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIScrollBar.h"

namespace karvo {

namespace {

constexpr double slideSeconds = 0.5;
constexpr double menuEdge = 23;  // of the bar's shadow and the marks above it
// The order matters twice: the updates below pick these by index, and stackStateButtons() stacks
// them from first to last.
constexpr const char* stateButtons[] = {"downloading_button", "pattern_cd_button", "decal_cd_button"};

// The atlas's description and its picture differ in the extension only, so both come from the same
// folder.
std::string splashPath(const char* extension) {
  return std::string(configuration().PACKAGE_PLATFORM != 0 ? "assets/ui/splash_cn/Karvo" : "assets/ui/splash/Karvo") +
         extension;
}

// What the tutorial wants to run when its highlighted button is tapped.
std::function<void()> pendingStep() { return GameStepManager::instance().show_hl_completed(); }

}  // namespace

const Handlers& BottomUIBase::handlers() const {
  using B = BottomUIBase;
  static const Handlers table{
      {"onGarageButtonClicked", &B::onGarageButtonClicked},
      {"onUpgradeButtonClicked", &B::onUpgradeButtonClicked},
      {"onTechnologyButtonClicked", &B::onTechnologyButtonClicked},
      {"onCustomizeButtonClicked", &B::onCustomizeButtonClicked},
      {"onBattleButtonClicked", &B::onBattleButtonClicked},
      {"onTaskButtonClicked", &B::onTaskButtonClicked},
      {"onTechButtonClicked", &B::onTechButtonClicked},
      {"onDownloadingButtonClicked", &B::onDownloadingButtonClicked},
      {"onPatternCountdownButtonClicked", &B::onPatternCountdownButtonClicked},
      {"onDecalCountdownButtonClicked", &B::onDecalCountdownButtonClicked},
      {"onFullButtonClicked", &B::onFullButtonClicked},
      {"onBackButtonClicked", &B::onBackButtonClicked},
      {"onCameraButtonClicked", &B::onCameraButtonClicked},
  };
  return table;
}

// ---- Building

void BottomUIBase::startLoading() {
  loadResources({{"Karvo_JSON", splashPath(".json")},
                 {"Task_Btn", "assets/baseui/task/Task_Btn.png"},
                 {"Task_Btn_Pressed", "assets/baseui/task/Task_Btn_Pressed.png"},
                 {"Tech_Btn", "assets/baseui/tech/Tech_Btn.png"},
                 {"Tech_Btn_Pressed", "assets/baseui/tech/Tech_Btn_Pressed.png"},
                 {"UpdatePromptWithIcon", "assets/baseui/chat/UpdatePrompt_With_Icon.png"},
                 {"UpdatePromptUpgrade", "assets/baseui/chat/UpdatePrompt_Upgrade.png"},
                 {"UpdatePromptLocked", "assets/baseui/chat/UpdatePrompt_Locked.png"},
                 {"Tank_Downloading_Icon", "assets/baseui/icon/Tank_Downloading_Icon.png"}});
}

void BottomUIBase::onloadResourcesCompleted() {
  addAtlasTextureRes(getJSONResource("Karvo_JSON"), splashPath(".png"), TextureFormat::PLAIN,
                     RenderLayer::SPRITE2D_FOREGROUND_LAYER);
  for (const char* picture : {"Task_Btn", "Task_Btn_Pressed", "Tech_Btn", "Tech_Btn_Pressed", "UpdatePromptWithIcon",
                              "UpdatePromptUpgrade", "UpdatePromptLocked", "Tank_Downloading_Icon"}) {
    addResource(picture, getBitmapDataResource(picture));
  }
  // The views are made here; all that looks them up by name has to come after.
  UIViewFactory::instace().loadFromXml(*this, ScreenTable::layout(Screen::Bottom));
  // The labels follow the order of buttons(): 0 garage, 1 upgrade, 2 clan, 3 customizing, 4
  // battle. The updates of the marks rely on these places.
  MenuBar::setUp(*this, {"BOTTOM_GARAGE", "BOTTOM_UPGRADE", "BOTTOM_LEGION", "BOTTOM_CUSTOM", "BOTTOM_BATTLE"});
  at<UIText>("task_button/task_text")
      .setText(LT(LTString("DAILY_CHALLENGE_TITLE"), LTOption::T18, LTOption::COLOR_WHITE));
  at<UIText>("tech_button/task_text").setText(LT(LTString("BOTTOM_TECHNOLOGY"), LTOption::T18, LTOption::COLOR_WHITE));
  // Set last among the views that update() needs; until then update() leaves marks and buttons
  // alone.
  highlight_ = MenuBar::addHighlight(*this);

  // The icon falls through a round window.
  auto& button = at("downloading_button");
  auto circle = std::make_shared<DisplayShape>();
  circle->setFill(0xFFFFFF);
  circle->circle(button.getAntiAdaptY(button.height()) / 2, button.getAntiAdaptX(button.width()) / 2, 30);
  button.group2D().setMask(circle);
  OnlyOne::onloadResourcesCompleted();
}

void BottomUIBase::dispose() {
  // The juggler belongs to the window and its tween points at the icon, so it has to go before the
  // views do.
  removeDownloadingAnimation();
  // Another screen opens in the full view: what had slid away comes back.
  if (isCamera()) {
    // isCamera() is true only if there is a TopUIBase, so instance() needs no check here.
    TopUIBase::instance()->isCamera = false;
    TopUIBase::instance()->playTopUIShowAnimation();
    if (auto* button = ExclamationButtonUIBase::instance()) button->playExclamationUIShowAnimation();
  }
  OnlyOne::dispose();
}

UIScrollBar* BottomUIBase::scrollbar() const { return child<UIScrollBar>("scrollbar"); }
std::vector<UIScrollBarButton*> BottomUIBase::buttons() const { return MenuBar::buttons(*this); }

void BottomUIBase::lockExceptByGarageButton() { StepOverlay::lockExceptBy(StepControl::GarageButton); }
void BottomUIBase::lockExceptByUpgradeButton() { StepOverlay::lockExceptBy(StepControl::UpgradeButton); }
void BottomUIBase::lockExceptByTechButton() { StepOverlay::lockExceptBy(StepControl::TechButton); }
void BottomUIBase::lockExceptByBattleButton() { StepOverlay::lockExceptBy(StepControl::BattleButton); }

// ---- The frame

void BottomUIBase::update(double seconds) {
  if (highlight_) {
    MenuBar::placeHighlight(*this, *highlight_);
    const bool isFree = GameStepManager::isOutOfGamestep() && GameStepManager::isOutTechGameStep();
    // The highlight would distract from a tutorial step, cover the chat or spoil the picture, so
    // it shows only when none of these is on.
    highlight_->setVisible(isFree && !Presenter::instance().isOpen(Screen::Chat) && !isCamera());
    // With 3 set by the tap, the updates count 2, 1, 0, and the third takes the picture. The
    // buttons hidden for it then come back, or the ordinary ones if the full view has been left
    // meanwhile.
    if (photoWait_ > 0 && --photoWait_ == 0) {
      SocialIOS::takeScreenShot();
      showCameraButtons(isCamera());
    }
    updateMarks();
    updateStateButtons();
  }
  advisor_.update(seconds);
  OnlyOne::update(seconds);
}

void BottomUIBase::updateMarks() {
  const auto all = buttons();
  setButtonSales(PlayerGoods::getSales(GARAGE_TYPE::TANK), *all[0]);
  // Patterns and decals share the customizing button, so a sale of either marks it.
  setButtonSales(PlayerGoods::getSales(GARAGE_TYPE::PATTERN) + PlayerGoods::getSales(GARAGE_TYPE::DECAL), *all[3]);
  updateUpgrade();
  updateTech();
  updateBattle();
  updateTask();
}

void BottomUIBase::setButtonSales(uint32_t sales, const UIView& button) {
  MenuBar::show(button.child("update"), sales != 0);
}

void BottomUIBase::updateUpgrade() {
  // Runs in each frame, but touches the views only when the mark differs from the one shown.
  if (const Mark now = upgradeMark(); now != shownUpgrade_) showMark(*buttons()[1], shownUpgrade_ = now);
}

void BottomUIBase::updateTech() {
  auto& button = at("tech_button");
  MenuBar::show(button.child("lock"), !PlayerAccount::instance().hasUnlockedTech());
  // No value means that the mark cannot be told now; the one shown stays.
  if (const auto now = techMark(); now && *now != shownTech_) showMark(button, shownTech_ = *now);
}

void BottomUIBase::updateBattle() {
  MenuBar::show(buttons()[4]->child("update"), !Battles::instance().new_battles.empty());
}

void BottomUIBase::updateTask() {
  // Until the missions are there the mark stays as it is.
  if (!Missions::instance().day_mission) return;
  const auto& days = Missions::instance().day_mission->day_signs;
  MenuBar::show(child("task_button/update"),
                std::ranges::any_of(days, [](const auto& day) { return day.has_given == 0; }));
}

// The frame shows for any mark but UPGRADE_NONE, and within it just the one picture that belongs
// to the mark.
void BottomUIBase::showMark(const UIView& button, Mark mark) {
  auto& update = button.at("update");
  update.setVisible(mark != UPGRADE_NONE);
  update.at("up_image").setVisible(mark == UPGRADE_FUND_ENOUGH);
  update.at("update_prompt").setVisible(mark == UPGRADE_COMPLETE);
}

// Funds for an upgrade go before a finished one. Otherwise an upgrade counts as finished if it was
// started and its countdown for the default tank is at zero or below. A tank without countdowns,
// or an upgrade without its own, counts as not finished.
BottomUIBase::Mark BottomUIBase::upgradeMark() {
  if (OwnedTanks::instance().canShowFundsEnough) return UPGRADE_FUND_ENOUGH;
  auto* countdowns = OwnedTanks::instance().tankRmnants(PlayerGoods::defaultTankId());
  const bool isFinished = std::ranges::any_of(OwnedTanks::instance().upgrades, [&](const auto& upgrade) {
    const auto* countdown = countdowns && upgrade->is_started ? countdowns->upgrade(upgrade->type_id) : nullptr;
    return countdown && countdown->remnant_millisecond() <= 0;
  });
  return isFinished ? UPGRADE_COMPLETE : UPGRADE_NONE;
}

// Gives nothing while technology is locked or its tutorial step is still running. Otherwise it
// gathers four facts over all technologies and weighs them at the end, so the order of the list
// does not matter.
std::optional<BottomUIBase::Mark> BottomUIBase::techMark() {
  const auto& techs = TechManager::instance();
  if (!PlayerAccount::instance().hasUnlockedTech() || !GameStepManager::isOutTechGameStep()) return {};
  bool isDeveloping = false, canObtain = false, canPay = false, canUnlock = false;
  for (const auto& tech : techs.techInfos) {
    isDeveloping |= tech->techState() == TECH_INFO_STATE::TECH_STATE_DEVELOPING;
    canObtain |= tech->techState() == TECH_INFO_STATE::TECH_STATE_CAN_OBTAIN;
    // The states are noted above this line, so a technology at its highest level can still count
    // as obtainable. Below it count only those that can be bought now.
    if (tech->isMaxLevel() || !techs.canBuyTech(tech->costType(), tech->type(), tech->costNumber())) continue;
    canPay = true;
    canUnlock |= tech->isLock();
  }
  // Only one is developed at a time; unlocking another does not disturb it.
  if (isDeveloping && !canUnlock) return UPGRADE_NONE;
  // Being able to pay goes before being able to obtain. While one is in development, an affordable
  // next level of another gives no mark, but an affordable locked one gives UPGRADE_FUND_ENOUGH.
  return canPay ? UPGRADE_FUND_ENOUGH : canObtain ? UPGRADE_COMPLETE : UPGRADE_NONE;
}

// ---- State buttons at the side

void BottomUIBase::updateStateButtons() {
  // Hides them in each frame of the full view, so that none gets into the picture. The next update
  // after it decides anew which of them show.
  if (isCamera()) {
    for (const char* name : stateButtons) MenuBar::show(child(name), false);
    return;
  }
  updateDownloading();
  // Milliseconds left, or 0 when no paint is chosen.
  const auto left = [](const auto& paint) { return paint ? paint->remnantMillisecond() : 0; };
  updateCountdown(stateButtons[1], OwnedTanks::instance().canRenewCurrentPattern(),
                  left(PlayerGoods::defaultPattern()));
  updateCountdown(stateButtons[2], OwnedTanks::instance().canRenewCurrentDecal(), left(PlayerGoods::defaultDecal()));
  stackStateButtons();
}

void BottomUIBase::updateDownloading() {
  auto& tanks = ControllerTanks();
  // In any other status the button stays as it was.
  if (tanks.getCurrentStatus() != packages::STATE::DOWNLOADING) return;
  auto* button = child(stateButtons[0]);
  const bool isLeft = tanks.getUnfinishSize() > 0;
  // Has to be read before show() changes the visibility. It is true only in the frame in which the
  // button comes up, so the animation is not asked for in each one.
  const bool appears = isLeft && !button->visible();
  MenuBar::show(button, isLeft);
  // On a mobile network where Wi-Fi is required the button shows, but its icon stands still.
  if (appears && (Feature::isNetworkWifi() || !tanks.isWifiRequired())) playDownloadingAnimation();
}

void BottomUIBase::updateCountdown(const char* name, bool isShown, int64_t left) {
  MenuBar::show(child(name), isShown);
  // A hidden button does not reach callbackPerSecond(), and the text is made anew only when that
  // says so, not in each frame. The time goes in as whole seconds: 59999 ms count as 59.
  if (!isShown || !callbackPerSecond(name, static_cast<double>(left / 1000))) return;
  at<UIText>(std::string(name) + "/time_text")
      .setText(LT(GameTexts::getShowTimeString(static_cast<double>(left)), LTOption::T22,
                  {LTOption::FONT_EN, LTOption::COLOR_LIGHTBLUE}));
}

// A hidden button leaves no gap. In design units the first visible one stands at 95 + 90 = 185,
// the second at 275, the third at 365; if only the decal button shows, it stands at 185.
void BottomUIBase::stackStateButtons() {
  int place = 0;
  for (const char* name : stateButtons) {
    auto* button = child(name);
    if (!button->visible()) continue;
    const double y = getAdaptY(95 + 90 * ++place);
    // Runs in each frame, so a button already in place is left alone.
    if (button->alignPointY() != y) button->setAlignPointY(y);
  }
}

void BottomUIBase::playDownloadingAnimation() {
  // The kept tween also tells that the animation runs; a second call must not start another on the
  // same icon.
  if (downloading_) return;
  auto& icon = at("downloading_button/icon");
  icon.setAlignPointY(getAdaptY(-50));
  downloading_ = UIWindow::instance()->juggler().tween(&icon, 2, {{TweenField::alignPointY, getAdaptY(50)}});
  downloading_->repeatCount = 0;
}

// Does nothing unless the animation runs, so a button with a still icon is not hidden by it.
void BottomUIBase::removeDownloadingAnimation() {
  if (!downloading_) return;
  UIWindow::instance()->juggler().remove(downloading_.get());
  downloading_ = nullptr;
  MenuBar::show(child("downloading_button"), false);
}

// From 1048576 bytes on in megabytes with two decimals, below that in whole kilobytes, rounded
// down: 1572864 gives "1.50M", 1048575 gives "1023K" and 1000 gives "0K".
std::string downloadSizeText(int bytes) {
  constexpr int kilo = 1024, mega = kilo * kilo;
  return bytes >= mega ? fmt::format("{:.2f}M", bytes / double(mega)) : fmt::format("{}K", bytes / kilo);
}

void BottomUIBase::onDownloadingButtonClicked() {
  auto& tanks = ControllerTanks();
  // Asks only if the download would really use the mobile network: no Wi-Fi, the player has not
  // allowed going without, and something is left to load.
  const bool asksFirst = !Feature::isNetworkWifi() && tanks.isWifiRequired() && tanks.getUnfinishSize() > 0;
  asksFirst ? show3GDialog() : openDownloads();
}

void BottomUIBase::openDownloads() {
  if (auto* lobby = ExhibitionUIBase::instance()) lobby->enterTextureDownloadingUI();
}

void BottomUIBase::show3GDialog() {
  constexpr char key[] = "DOWNLOADING_USED3G_3";
  const std::string size = downloadSizeText(ControllerTanks().getUnfinishSize());
  Presenter::instance().createDialog({.content = key,
                                      .mode = DialogModes::DIALOG_YES_MODE,
                                      .message = replaceFirst(LTString(key), "#{value}", size),
                                      .style = 1,
                                      .yes = [] {
                                        // The consent counts even if the menu is gone when the
                                        // player answers. That is why the menu is looked up here
                                        // and not captured.
                                        ControllerTanks().setWifiRequired(false);
                                        auto* menu = instance();
                                        if (!menu) return;
                                        // The button may have come up before the consent, without
                                        // animation, and updateDownloading() starts one only when
                                        // it appears.
                                        menu->playDownloadingAnimation();
                                        menu->openDownloads();
                                      }});
}

void BottomUIBase::onPatternCountdownButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  // The number tells which countdown is meant: 1 for the pattern, 2 for the decal.
  if (lobby) lobby->enterPatternDecalCountdownUI(1);
}
void BottomUIBase::onDecalCountdownButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  if (lobby) lobby->enterPatternDecalCountdownUI(2);
}

// ---- The menu

void BottomUIBase::onGarageButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  if (isCamera() || !lobby) return;
  lobby->enterGarageUI();
  // The garage opens in any case, and the tutorial's step is run after it; the battle button does
  // the same.
  if (const auto completed = pendingStep()) completed();
}

void BottomUIBase::onUpgradeButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  if (isCamera() || !lobby) return;
  // Here the pending step takes the place of the screen: completed() runs and the upgrades are not
  // opened from here. The clan and technology buttons follow the same order.
  if (const auto completed = pendingStep()) return completed();
  lobby->enterUpgradeUI();
}

void BottomUIBase::onTechnologyButtonClicked() {
  auto* top = TopUIBase::instance();
  if (isCamera() || !top) return;
  if (const auto completed = pendingStep()) return completed();
  top->enterStatistics(true);
}

void BottomUIBase::onCustomizeButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  // This button asks for no tutorial step.
  if (!isCamera() && lobby) lobby->enterPatternUI();
}

void BottomUIBase::onBattleButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  if (isCamera() || !lobby) return;
  lobby->enterBattleUI();
  if (const auto completed = pendingStep()) completed();
}

void BottomUIBase::onTaskButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  if (isCamera() || !lobby) return;
  lobby->enterTaskDialogUI();
  AnalyticsIOS::logClickDailyChallenges();
}

void BottomUIBase::onTechButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  if (isCamera() || !lobby) return;
  if (const auto completed = pendingStep()) return completed();
  lobby->enterTechnologyUI();
}

// ---- Full view

bool BottomUIBase::isCamera() const {
  const auto* top = TopUIBase::instance();
  return top && top->isCamera;
}

void BottomUIBase::onFullButtonClicked() {
  auto* top = TopUIBase::instance();
  if (!top || top->isCamera) return;
  // Set before the animations, so that a second tap finds it and returns.
  top->isCamera = true;
  top->playTopUIHideAnimation();
  if (auto* button = ExclamationButtonUIBase::instance()) button->playExclamationUIHideAnimation();
  playBottomUIHideAnimation();
}

void BottomUIBase::showFullButton() { MenuBar::show(child("full_button"), true); }
void BottomUIBase::hideFullButton() { MenuBar::show(child("full_button"), false); }

// Undoes onFullButtonClicked(). The buttons of the full view go at once, while those for tasks and
// technology return only when the menu has slid back. The callback is handed to the top bar's
// animation and is dropped if the full view is not on.
void BottomUIBase::leaveCamera(std::function<void()> left) {
  auto* top = TopUIBase::instance();
  if (!top || !top->isCamera) return;
  top->isCamera = false;
  for (const char* name : {"back_button", "camera_button", "logo"}) child(name)->setVisible(false);
  child("full_button")->setVisible(true);
  top->playTopUIShowAnimation(std::move(left));
  if (auto* button = ExclamationButtonUIBase::instance()) button->playExclamationUIShowAnimation();
  playBottomUIShowAnimation();
}

void BottomUIBase::playBottomUIHideAnimation() {
  // Up to the bar's height and its edge out of view: at scale 1, a bar 100 high goes to -123. The
  // buttons for the picture come when it is gone.
  slideMenu(-at("scrollbar").height() - getAdaptY(menuEdge), [this] { showCameraButtons(true); });
}

void BottomUIBase::playBottomUIShowAnimation() {
  slideMenu(0, [this] { showCameraButtons(false); });
}

void BottomUIBase::slideMenu(double to, std::function<void()> done) {
  auto& bar = at("scrollbar");
  auto& juggler = UIWindow::instance()->juggler();
  // A slide still under way is taken out first, or two tweens would pull the bar at once.
  juggler.remove(sliding_.get());
  // No touches until the slide ends, so that nothing is tapped on a moving menu; onComplete gives
  // them back before done() changes the buttons.
  setTouchable(false);
  sliding_ = juggler.tween(&bar, slideSeconds, {{TweenField::alignPointY, to}});
  sliding_->onComplete = [this, done = std::move(done)] {
    setTouchable(true);
    done();
  };
}

// The two groups exclude each other; each call sets all six.
void BottomUIBase::showCameraButtons(bool isCameraMode) {
  for (const char* name : {"back_button", "camera_button", "logo"}) child(name)->setVisible(isCameraMode);
  for (const char* name : {"full_button", "task_button", "tech_button"}) child(name)->setVisible(!isCameraMode);
}

void BottomUIBase::onCameraButtonClicked() {
  // The picture is taken once the frame without these has been drawn.
  for (const char* name : {"back_button", "camera_button"}) child(name)->setVisible(false);
  // update() counts this down. The logo is not hidden above, so it stays in the picture.
  photoWait_ = 3;
}

}  // namespace karvo
