/*
 * Draws the battle state as plain text views, without pictures. The battle calls in with events
 * such as a shot, a death or a tip, and these mostly just store seconds or a score. update then
 * counts the seconds down and writes the texts, so a stored value appears with the next frame.
 * Once worldDisposed has cleared the world pointer, the figures and countdowns stand still. The
 * cross is drawn directly by its own calls, under a flag that keeps it hidden from the moment it
 * is taken away until the score dialog is dismissed.
 */
#include "screens/hud/PlainHud.h"

#include <algorithm>
#include <cmath>

#include "base/ConstTypes.h"
#include "base/NotifyCenter.h"
#include "media/Input.h"
#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/dialogs/DialogUIBase.h"
#include "ui/display/UIText.h"
#include "ui/events/UITouch.h"
#include "world/battle/BattleTutorial.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/Player.h"

namespace karvo {

namespace {

// The names are the ones text() looks up, so a view renamed here must be renamed in the code too.
constexpr char layout[] = R"(<layout name="hud">
  <view type="text" name="health" layout="westsouth" x="30" y="24" width="300" height="50"/>
  <view type="text" name="reload" layout="eastsouth" x="30" y="24" width="300" height="50"/>
  <view type="text" name="time" layout="north" y="16" width="200" height="50"/>
  <view type="text" name="score" layout="eastnorth" x="30" y="16" width="300" height="50"/>
  <view type="text" name="sight" width="40" height="40"/>
  <view type="text" name="rebirth" layout="center" width="200" height="80"/>
  <view type="text" name="tip" layout="north" y="90" width="800" height="50"/>
</layout>)";

}  // namespace

PlainHud::PlainHud(GameplayWorld& world) : world_(&world) { layer = UIViewManager::LOWEST_LAYER; }

void PlainHud::startLoading() {
  // The views have to exist before style and setText look them up by name. The tip gets no style
  // here, since showTipsText brings a styled text.
  UIViewFactory::instace().loadFromXml(*this, parseXml(layout));
  initRectFullScreen();
  const auto style = [this](const char* name, const char* color, double size, const char* align) {
    text(name).setFormat("", size, color, align);
    text(name).setOutline(GlowFilter{0x101010});
  };
  style("health", "#EAE8D6", 34, "left");
  style("reload", "#FFC000", 34, "right");
  style("time", "#EAE8D6", 34, "center");
  style("score", "#EAE8D6", 34, "right");
  style("rebirth", "#FFC000", 64, "center");
  style("sight", "#EAE8D6", 40, "center");
  text("sight").setText("+");
  addEventListener(UIEventType::KEYBOARD, this, &PlainHud::onBack);
}

UIText& PlainHud::text(const char* name) const { return at<UIText>(name); }

void PlainHud::write(const char* name, const std::string& words) {
  // update calls this in each frame; comparing first spares setting a text that has not changed.
  if (text(name).text() != words) text(name).setText(words);
}

void PlainHud::update(double seconds) {
  if (world_) {
    reload_ = std::max(0.0, reload_ - seconds);
    rebirth_ = std::max(0.0, rebirth_ - seconds);
    const int left = static_cast<int>(world_->frameSync.gameLeftTime());
    // Minutes and two-digit seconds: 125 seconds left give 125 / 60 = 2 and 125 % 60 = 5, written
    // as 2:05.
    write("time", fmt::format("{}:{:02}", left / 60, left % 60));
    write("score", fmt::format("{}", score_));
    write("reload", reload_ > 0 ? fmt::format("{:.1f}", reload_) : "");
    // Rounded up, so the last part of a second still counts as 1. At 0 the view is hidden by the
    // next line.
    write("rebirth", fmt::format("{}", std::ceil(rebirth_)));
    text("rebirth").setVisible(rebirth_ > 0);
    tip_ = std::max(0.0, tip_ - seconds);
    text("tip").setVisible(tip_ > 0);
  }
  UISprite::update(seconds);
}

void PlainHud::showHealth(double) {
  const auto* player = world_ ? world_->localPlayer() : nullptr;
  // The share passed in is not used; the figures come from the local player's tank, and without
  // one the old text stays.
  if (player) write("health", fmt::format("{} / {}", player->tank().numbers.HP(), player->tank().numbers.defaultHP));
}

// Only the time still owed matters here. update counts it down, and showFullCooldown ends it
// early.
void PlainHud::playCoolDown(double owedSeconds, double, int) { reload_ = owedSeconds; }

// -- the cross ------------------------------------------------------------------------------------------

void PlainHud::setFrontSight(int x, int y, double, double, double, bool) {
  auto& sight = text("sight");
  // The aim may still be reported while the cross is switched off, so the flag decides and not the
  // call.
  sight.setVisible(hasSight_);
  sight.setFormat("", 40, "#D10700", "center");
  sight.setText("+");
  sight.setAbsCenterPos({static_cast<double>(x), static_cast<double>(y)});
}

void PlainHud::resetFrontSight(double) {
  auto& sight = text("sight");
  sight.setVisible(hasSight_);
  sight.setFormat("", 40, "#EAE8D6", "center");
  sight.setText("+");
  // Without a target the cross rests in the middle of the width but a little above half the
  // height: in a view 1600 by 1000 at the origin it stands at 800, 440.
  sight.setAbsCenterPos({absX() + width() / 2, absY() + height() * 0.44});
}

void PlainHud::disvisibleFrontSight() {
  hasSight_ = false;
  text("sight").setVisible(false);
}

// -- tips and boards ------------------------------------------------------------------------------------

void PlainHud::showTipsText(const StyledText& words) {
  text("tip").setText(words);
  // Three seconds from now; a new tip replaces the old one and starts the time afresh. update
  // makes the view visible.
  tip_ = 3;
}

// There is no button to pay for an earlier return, so the callback is dropped and only the wait is
// kept.
void PlainHud::prepareDeadScoreDialog(std::function<void()>, double rebirthSeconds, bool) { rebirth_ = rebirthSeconds; }

void PlainHud::dismissScoreDialog() {
  rebirth_ = 0;
  // Only permits the cross again. It appears with the next setFrontSight or resetFrontSight.
  hasSight_ = true;
}

std::string PlainHud::ranking() const {
  std::string list;
  int place = 0;
  // Needs a living world. A line holds place, name, score and kills/deaths, such as "1. Name  350
  // 4/2", and the list ends after the eighth player.
  for (auto* player : world_->updatePlayersRank()) {
    const auto& reached = player->statisticObject();
    list += fmt::format("{}. {}  {}  {}/{}\n", ++place, LTName(player->nickname), reached.score(), reached.killedCnt(),
                        reached.deadCnt());
    if (place == 8) break;
  }
  return list;
}

void PlainHud::setGameOver() {
  disvisibleFrontSight();
  // When the tutorial wants no closing dialog, nothing is shown and no game over is notified from
  // here.
  if (!BattleTutorial::needShowGameOverDialog()) return;
  UIViewManager::instance()->createTopDialog("battle_ranking", DialogUIBase::ALERT_MODE, "", ranking(),
                                             DialogUIBase::STYLE_NONE,
                                             [] { NotifyCenter::instance()->notifyGameOver(); });
}

void PlainHud::onBack(UIKeyBoardEvent& event) {
  const auto* key = event.getKeyBoard(this);
  // Escape asks only during a running battle; after its end the ranking dialog leads out.
  if (!key || key->keycode != Key::Escape || !world_ || world_->gameOver()) return;
  const int type = world_->battleType();
  const bool isHunt = type == BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE || type == BATTLE_TYPE::FREE_FAK_FUND_TYPE;
  const char* question = isHunt ? "HUD_FAK_GAMEOUT" : "HUD_GAMEOUT";
  // The answer's callback captures nothing of this object, so it does not depend on the HUD still
  // being there.
  UIViewManager::instance()->createDialog(question, DialogUIBase::DIALOG_NO_MODE, "", question,
                                          DialogUIBase::STYLE_GRIL, [] {
                                            NotifyCenter::instance()->notifyGameQuit();
                                            UIViewManager::instance()->createWaiting();
                                          });
}

}  // namespace karvo
