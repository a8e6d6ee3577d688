// The frame of the battle's HUD: how it is built and what it does in every frame.
#include "screens/hud/HUDBase.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/Configuration.h"
#include "base/EngineSettings.h"
#include "base/ZQUtility.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/resource/LT.h"
#include "engine/resource/ResourceController.h"
#include "engine/scene/Animation.h"
#include "engine/sound/SoundController.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/battles/BattleActivities.h"
#include "lobby/battles/BattleRecords.h"
#include "lobby/battles/Battles.h"
#include "lobby/clan/ClanRecords.h"
#include "net/SessionManager.h"
#include "net/ZQNetworkMonitor.h"
#include "net/packet/Player.h"
#include "screens/hud/BattleTipsUIBase.h"
#include "screens/hud/BuffRow.h"
#include "screens/hud/FloatingNumbers.h"
#include "screens/hud/FrontSight.h"
#include "screens/hud/GameStepUIBase.h"
#include "screens/hud/GameplayCasement.h"
#include "screens/hud/GunGauge.h"
#include "screens/hud/ScoreUIBase.h"
#include "system/Clock.h"
#include "ui/UIViewFactory.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/dialogs/DialogUIBase.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIImageNumber2D.h"
#include "ui/display/UIImageText.h"
#include "world/battle/BattleTutorial.h"
#include "world/battle/GameplayWorld.h"

namespace karvo {

namespace {

constexpr double lastSeconds = 8;
constexpr int signals = 6;

// Pictures of the noise on a jammed map, one a frame; 0 is the map itself.
constexpr int jamming[] = {2, 2, 0, 0, 0, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 2};
// The index just past the last picture stands for no jamming; the constructor starts there, and
// updateMinimap stops there after the last picture.
constexpr size_t isIdle = std::size(jamming);

struct CounterRow {
  const char* view;
  const char* style;
};
// writeCounter uses a Counter as the index here, so the rows must keep the order of that enum.
constexpr CounterRow counterRows[] = {{"top/top_score/rank_text", LTOption::NUMBER_SCORE},
                                      {"top/top_score/fund_text", LTOption::NUMBER_FUND},
                                      {"top/top_score/diamond_text", LTOption::NUMBER_DIAMOND}};

StyledText tipText(const char* key) { return LT(LTString(key), LTOption::T26, LTOption::COLOR_LIGHTKHAKI); }

// A battle that nobody relays, as demonstrations have it, is never cut off.
bool isOnline() {
  auto* sessions = SessionManager::instance();
  return !sessions || sessions->gameplaySession()->isOnline();
}

}  // namespace

// The keyboard layout has its own atlas. preloadResource and startLoading both ask here, so the
// controller type must not change between the two, or other files would be wanted than were
// loaded.
std::string HUDBase::atlasPath(std::string_view extension) {
  const bool hasKeys = configuration().controllerType == Configuration::Controller::Keyboard;
  return fmt::format("assets/ui/battle/{}.{}", hasKeys ? "HUD_WEB" : "HUD", extension);
}

void HUDBase::preloadResource() {
  auto& resources = *ResourceController::instance();
  resources.loadByteArray(atlasPath("json"));
  resources.loadTexture(atlasPath("png"));
}

HUDBase::HUDBase(GameplayWorld& world) : world_(&world), lastFrame_(frameTime()), minimapStep_(isIdle) {}
HUDBase::~HUDBase() = default;

// -- building -----------------------------------------------------------------------------------------------

void HUDBase::startLoading() {
  UIImageNumber2DBase::preloadResource();
  // The callback has to run before loadResources returns, because the assertion below demands the
  // sight that init makes. Within it, init comes after loadFromXml since it looks up views by
  // their names.
  loadResources({{.key = "HUD_JSON", .url = atlasPath("json")}}, [this] {
    addAtlasTextureRes(getJSONResource("HUD_JSON"), atlasPath("png"), 0, RenderLayer::SPRITE2D_LAYER);
    UIViewFactory::instace().loadFromXml(*this, layout());
    init();
    initEventListener();
  });
  // The battle talks to it at once.
  ZQUtility::ReleaseAssert(sight_ != nullptr, "[HUD][startLoading] its pictures must be there before it.");
}

Xml HUDBase::layout() const { return XMLResourcesBase::getXMLByName(XMLResourcesBase::HUD); }

const Handlers& HUDBase::handlers() const {
  static const Handlers table{{"onOutButtonClicked", &HUDBase::onOutButtonClicked}};
  return table;
}

void HUDBase::init() {
  casement_ = make<GameplayCasement>(&world_->cameraController());
  addChild(casement_);
  // FrontSight, GunGauge and FloatingNumbers keep references to views of this layout, so they can
  // be made no earlier, and those views must outlive their use.
  sight_ = std::make_unique<FrontSight>(*this);
  gun_ = std::make_unique<GunGauge>(*this);
  buffs_ = std::make_unique<BuffRow>(*this);
  skillBuffs_ = std::make_unique<SkillBuffs>(*this);
  numbers_ = std::make_unique<FloatingNumbers>(*this);

  at("top").setTouchable(false);
  at("scope").setTouchable(false);
  auto& time = at<UIText>("top/top_bg/time_text");
  time.setFormat(LTOption::FONT_EN_CFF, LTSize(LTOption::T26), LTColor(LTOption::COLOR_LIGHTKHAKI), "center");
  time.setPattern("0123456789:?");
  auto& health = at<UIText>("scope/health_text");
  health.setFormat(LTOption::FONT_EN_CFF, LTSize(LTOption::T26), LTColor(LTOption::COLOR_RED), "center");
  health.setOutline(GlowFilter{0x14181A, 1, 2, 2, 16});
  health.setPattern("0123456789%");

  auto& name = at<UIImageText>("top/top_name/name_text");
  name.setRenderLayer(RenderLayer::SPRITE2D_LAYER + 1);
  name.setText(LT(LTPlain(LTName(PlayerAccount::currentNickName())), LTOption::T18,
                  {LTOption::COLOR_LIGHTKHAKI, LTOption::FONT_MIX, LTOption::ALIGN_LEFT}));
  for (const auto counter : {SCORE, FUND, DIAMOND}) writeCounter(counter);
  if (const auto* record = PlayerAccount::player()) roleDiamond = static_cast<int32_t>(record->money);
  showHealth(1);
  initCountDown();
}

void HUDBase::initCountDown() {
  at<UIImage>("top/top_bg/top_backgroud_2").sprite2D()->setToForeground();
  auto& red = *at<UIImage>("top/top_bg/top_backgroud_3").sprite2D();
  red.setLayer(RenderLayer::SPRITE2D_FOREGROUND_LAYER + 1);
  // One flash lasts 1.5 seconds: alpha climbs to 1 at 500 ms, is back at 0 at 1000 ms and rests
  // there until 1500 ms.
  flash_ =
      std::make_shared<AnimationController>(std::vector<std::shared_ptr<Timeline>>{std::make_shared<ScalarTimeline>(
          "alpha", std::vector<double>{0, 500, 1000, 1500}, std::vector<double>{0, 1, 0, 0})});
  red.addController(flash_);
  // The end of a flash starts the next while flashesLeft_ is above 0, so the first play is
  // followed by that many more; 3 left make 4 flashes in all.
  hear(flash_->stopped, [this](AnimationController&) {
    if (flashesLeft_ == 0) return;
    --flashesLeft_;
    playCountDown();
  });
}

void HUDBase::worldDisposed() {
  // The HUD outlives the world here. The casement must lose its pointer to the world's camera, or
  // a later touch would reach a dead object, and with world_ null update passes 0 seconds to the
  // children and leaves out the battle.
  casement_->setCameraController(nullptr);
  hooks_.clear();
  world_ = nullptr;
  // Whoever waits for its end went with the world.
  if (const auto tip = std::exchange(tip_, nullptr); tip && !tip->disposed()) tip->dispose();
}

void HUDBase::dispose() {
  auto& battles = Battles::instance();
  battles.team1Score = battles.team2Score = 0;
  hooks_.clear();
  streakSound_.reset();
  quitDialog_ = nullptr;
  // The gauge goes before UISprite::dispose, because its timer writes to a text of the layout that
  // is taken down there.
  gun_ = nullptr;  // its countdown
  UISprite::dispose();
  scoreView_ = nullptr;
}

// -- a frame --------------------------------------------------------------------------------------------------

void HUDBase::update(double) {
  const int64_t now = frameTime();
  // Two clocks run here: frameSeconds_ is the real time since the last frame, converted from
  // milliseconds, and seconds is the time that passed in the game.
  frameSeconds_ = static_cast<double>(now - std::exchange(lastFrame_, now)) / 1000;
  double seconds = 0;
  if (world_) {
    const double elapsed = world_->frameSync.gameElapsedSecs();
    // If the game clock goes back from 12.0 to 11.9, this gives 0 and not -0.1, and the next frame
    // counts from 11.9.
    seconds = std::max(0.0, elapsed - std::exchange(elapsed_, elapsed));
    showBanners();
    updateBattle(seconds);
  }
  UISprite::update(seconds);
}

void HUDBase::showBanners() {
  auto& clans = ClanRecords::instance();
  // Reading the flag clears it, so one request makes one banner; a request that comes without
  // fight info is dropped and not kept for later.
  if (std::exchange(clans.needShowFightInfo, false) && clans.legionArenaFightInfo) {
    make<BattleTipsUIBase>(*this, BattleTipsUIBase::FIGHT_INFO_MODE,
                           BattleTipsInfo{.fightInfoXMO = clans.legionArenaFightInfo});
  }
  if (std::exchange(BattleActivities::instance().needShowBattleActivityFightInfo, false)) {
    make<BattleTipsUIBase>(*this, BattleTipsUIBase::TEXT_MODE,
                           BattleTipsInfo{.text = LT(LTString("SHOW_TIPS_BATTLE_ACTIVITY_FAK"), LTOption::T26,
                                                     LTOption::COLOR_LIGHTKHAKI)});
  }
}

void HUDBase::updateBattle(double seconds) {
  if (world_->gameOver()) {
    hideTexts();
    if (scoreView_ && !scoreView_->visible() && BattleTutorial::needShowGameOverDialog()) displayScoreDialog();
  }
  world_->miniMapVisibal(!scoreView_ || !scoreView_->visible());
  // While the connection is down the steps below are skipped, so the clock, the buffs and the
  // cursor are no longer moved from here; the end of the game is handled above and works offline
  // too.
  if (!isOnline()) return;
  updateSignal();
  buffs_->update(seconds);
  updateMinimap();
  // The wait before the score dialog runs on real seconds, and not on the game seconds that the
  // buffs and figures get.
  if (death_ && (death_->wait -= frameSeconds_) <= 0) displayDeadScoreDialog();
  updatePlayCountDown();
  updateTimeText();
  numbers_->updateScoreImageNumber(seconds);
  sight_->updateFireCursor();
}

void HUDBase::updateSignal() {
  const int level = ZQNetworkMonitor::instance().networkLevel();
  // Work is done on a change of level alone. The picture with that number is shown, and a level
  // outside 1 to 6 hides all of them.
  if (level == std::exchange(signalLevel_, level)) return;
  for (int i = 1; i <= signals; ++i) at(fmt::format("signal/signal_{}", i)).setVisible(i == level);
}

// Only where there is a map; today it is switched off everywhere.
void HUDBase::updateMinimap() {
  auto* map = child("miniMap");
  if (!map || !configuration().enableMiniMap || !world_->isTeamBattle() || minimapStep_ == isIdle) return;
  const int noise = jamming[minimapStep_++];
  const bool isFramed = at("minimap_bg").visible();
  auto& picture = at<UIImage>("minimap_radar_jamming");
  // minimapStep_ has already moved on, so at the last entry it equals isIdle and the map comes
  // back, whatever noise that entry holds. The visibility of minimap_bg decides whether map or
  // noise may be seen at all.
  const bool isJammed = noise != 0 && minimapStep_ != isIdle;
  map->setVisible(!isJammed && isFramed);
  picture.setVisible(isJammed && isFramed);
  if (noise == 0) return;
  picture.setFrame(fmt::format("Minimap_Jamming_{}.png", noise));
  if (auto* sounds = SoundController::instance()) sounds->play(SoundController::JAMMING_RECEIVER_DEF);
}

// -- the time ---------------------------------------------------------------------------------------------------

int HUDBase::secondsLeft() const { return static_cast<int>(world_->frameSync.gameLeftTime()); }

void HUDBase::writeTime(const std::string& time) {
  auto& text = at<UIText>("top/top_bg/time_text");
  if (text.text() != time) text.setText(time);
}

void HUDBase::updateTimeText() {
  const int left = secondsLeft();
  writeTime(fmt::format("{}:{:02}", left / 60, left % 60));
}

void HUDBase::updatePlayCountDown() {
  // The time is tested first, so the flag is set when fewer than 8 whole seconds are left, and
  // from then on it keeps the sound and the flashing from starting again.
  if (secondsLeft() >= lastSeconds || std::exchange(isCountdownPlayed_, true)) return;
  if (auto* sounds = SoundController::instance()) {
    sounds->stop(SoundController::BGM_DEF);
    sounds->play(SoundController::END_BATTLE_DEF);
  }
  playCountDown();
}

void HUDBase::playCountDown() {
  at("top/top_bg/top_backgroud_3").setVisible(true);
  flash_->seek(0).play();
}

// -- prizes -----------------------------------------------------------------------------------------------------

void HUDBase::count(Counter counter, int32_t delta) {
  if (delta == 0) return;
  // A counter does not go below 0: 30 with a delta of -50 gives 0, and a later 10 makes it 10 and
  // not -10.
  counters_[counter] = std::max<int64_t>(0, counters_[counter] + delta);
  writeCounter(counter);
}

void HUDBase::writeCounter(Counter counter) {
  const auto& row = counterRows[counter];
  at<UIImageText>(row.view).setRenderLayer(RenderLayer::SPRITE2D_LAYER + 1);
  at<UIImageText>(row.view).setText(
      LT(counters_[counter], row.style,
         {LTOption::ALIGN_LEFT, LTOption::NUMBER_MODE_SMALL, LTOption::NUMBER_ICON_NORMAL}));
}

void HUDBase::setScoreImageNumber(int32_t value, const char* numberStyle) {
  setScoreImageNumber(ScoreImageInfo{.value = value, .type = numberStyle});
}

void HUDBase::setScoreImageNumber(ScoreImageInfo number) { numbers_->setScoreImageNumber(std::move(number)); }

// -- the own tank -------------------------------------------------------------------------------------------------

void HUDBase::setTankAmmoNumber(uint32_t magazineSize) { gun_->setTankAmmoNumber(magazineSize); }
void HUDBase::setCurrentAmmoCount(uint32_t count) { gun_->setCurrentAmmoCount(count); }
void HUDBase::playCoolDown(double owedSeconds, double fullSeconds, int) {
  gun_->playCoolDown(owedSeconds, fullSeconds);
}
// The gauge has no use for the middle value; top fills the bar above, and right decides through
// updateCoolingText whether the gun still counts as loading.
void HUDBase::setCooling(double top, double, double right) { gun_->setCooling(top, right); }
void HUDBase::updateCoolingText(double seconds) { gun_->updateCoolingText(seconds, sight_->cursor()); }

void HUDBase::setFrontSight(int x, int y, double errorDegree, double hitAddition, double hitSide, bool needUpdate) {
  sight_->setFrontSight(x, y, errorDegree, hitAddition, hitSide, needUpdate);
}
void HUDBase::resetFrontSight(double errorDegree) { sight_->resetFrontSight(errorDegree); }
void HUDBase::disvisibleFrontSight() { sight_->disvisibleFrontSight(); }

void HUDBase::setScope(bool isOn) {
  sight_->setScope(isOn);
  // The lens gets its size before its halves become visible. The views top and signal are switched
  // opposite to those of the scope, so leaving it brings them back.
  fitLens();
  for (const char* name : {"scope", "scope_bg_left", "scope_bg_right"}) at(name).setVisible(isOn);
  for (const char* name : {"top", "signal"}) at(name).setVisible(!isOn);
}

// A lens is round on every screen, and its dark tube reaches the edges.
void HUDBase::fitLens() {
  const auto* screen = UIWindow::instance();
  for (const auto& [name, side] : {std::pair("scope_bg_left", -1), std::pair("scope_bg_right", 1)}) {
    auto& half = at<UIImage>(name);
    const double shape = half.sprite2D()->frameWidth() / half.sprite2D()->frameHeight();
    // The width is the largest of four, so the half keeps at least its own size, reaches from the
    // middle to the side and is as high as the screen. With a frame of 512 by 1024, shape is 0.5;
    // a half of 400 by 800 on a screen of 1920 by 1080 gives max(400, 400, 960, 540) = 960, and
    // 1920 for the height. Fitting again gives the same result.
    const double width = std::max({half.width(), half.height() * shape, screen->width() / 2, screen->height() * shape});
    half.setWidth(width);
    half.setHeight(width / shape);
    half.setAlignPointX(side * width / 2);
  }
}

void HUDBase::showFullCooldown() {
  gun_->showFullCooldown();
  at<UIImage>("top/top_bg/health").sprite2D()->setHorizontalPercent(1);
}

void HUDBase::showHealth(double share) {
  at<UIImage>("top/top_bg/health").sprite2D()->setHorizontalPercent(share);
  at<UIImage>("scope/health").sprite2D()->setVerticalPercent(share);
  // The bars take the exact share, while the text cuts to whole percents and starts at 1: 0.456
  // reads 45%, and 0.004 reads 1%, as does 0.
  at<UIText>("scope/health_text").setText(fmt::format("{}%", std::max(1, static_cast<int>(share * 100))));
}

void HUDBase::showRepair(bool isShown) {
  // The bar is emptied before it is shown, so it doesn't start with the target of an earlier
  // repair.
  setRepairTarget(0);
  at("top/health_change").setVisible(isShown);
}

void HUDBase::setRepairTarget(double share) {
  at<UIImage>("top/health_change").sprite2D()->setHorizontalPercent(std::clamp(share, 0.0, 1.0));
}

void HUDBase::addbuff(int effect, double leftSeconds, double totalSeconds, double value) {
  static constexpr const char* tips[] = {nullptr, "HUD_HP", "HUD_FIRE_SPEED", "HUD_ATTACK"};
  // Effects 1 to 3 have a text; 0 and the others are handed to buffs_ without one.
  if (effect > 0 && effect < static_cast<int>(std::size(tips))) {
    showTipsText(LT(LTString(tips[effect]), LTOption::T40, {LTOption::COLOR_WHITE, LTOption::ALIGN_CENTER}));
  }
  buffs_->addbuff(effect, leftSeconds, totalSeconds, value);
}
void HUDBase::removebuff(int effect) { buffs_->removebuff(effect); }
void HUDBase::setSkillBuff(uint32_t techType) { skillBuffs_->setSkillBuff(techType); }

// -- the first steps ------------------------------------------------------------------------------------------------

void HUDBase::hideOutButtonVisible() { at("out_button").setVisible(false); }

void HUDBase::setGameStepView() {
  for (const char* name : {"top", "signal"}) at(name).setVisible(false);
}

void HUDBase::showDistance(bool isShown) { at("distance").setVisible(isShown); }

void HUDBase::setDistance(uint32_t metres) {
  at<UIText>("distance/text")
      .setText(LT(std::to_string(metres) + LTString("GMAESETP_METRE"), LTOption::T24, LTOption::COLOR_LIGHTKHAKI));
  // The background follows the text just written, so the width is read after setText.
  at("distance/bg").setWidth(getAdaptX(at<UIText>("distance/text").textWidth()));
}

void HUDBase::showTip(const char* key, std::function<void()> then) {
  tip_ =
      make<BattleTipsUIBase>(*this, BattleTipsUIBase::TEXT_MODE, BattleTipsInfo{.text = tipText(key)}, std::move(then));
}

void HUDBase::showMissionTip(std::shared_ptr<MissionInfo> mission, const char* key) {
  BattleTipsInfo tip{.mission = std::move(mission)};
  if (key) tip.text = tipText(key);
  tip_ = make<BattleTipsUIBase>(*this, BattleTipsUIBase::MISSION_MODE, std::move(tip));
}

void HUDBase::removeTip() {
  // tip_ is cleared before the tip is told to go, so a second call finds nothing to remove.
  if (const auto tip = std::exchange(tip_, nullptr)) tip->setRemove();
}

void HUDBase::setMissionProgress(uint32_t value) {
  if (tip_) tip_->setMissionProgress(value);
}

void HUDBase::showMissions(const std::vector<std::shared_ptr<MissionInfo>>& missions) {
  // The view is made with the first missions and kept; later calls hand it a new list, which it
  // stores and draws once its layout is there.
  if (!missions_) missions_ = make<GameStepUIBase>(*this);
  missions_->missionInfos(missions);
}

}  // namespace karvo
