/*
 * Shows after a battle how the player has climbed in the ranking. The rows are built in the old
 * order, then a chain of steps follows in which each starts the next on completion: slide in,
 * count down the places that are not shown, move the own row up past the others, write the final
 * places, wait, slide out and destroy the dialog. climb_ drives all of it: from is the own row's
 * index, to is where it ends, and skipped is how many places are only counted. The steps capture
 * this, so dispose() has to stop them.
 */
#include "screens/results/GameResultRankUIBase.h"

#include <cmath>

#include "engine/resource/ByteArrayLoader.h"
#include "engine/resource/LT.h"
#include "engine/sound/SoundController.h"
#include "lobby/account/RoleManager.h"
#include "net/packet/Lists.h"
#include "screens/frame/Fitting.h"
#include "system/Timers.h"
#include "ui/Layout.h"
#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/clips/Clip.h"
#include "ui/display/UIText.h"

namespace karvo {

namespace {

struct PictureRow {
  const char* key;
  const char* url;
};
constexpr PictureRow pictures[] = {{"BackGround", "assets/baseui/GameResultRank/BackGround.png"},
                                   {"Rank_BackGround", "assets/baseui/GameResultRank/RankButton_BackGround.png"},
                                   {"Rank_BackGround_Light", "assets/baseui/GameResultRank/RankButton_Press.png"}};

// Rows start at 70 and follow every 64, in design units. The align point of -430 is where the
// pop-up waits before it slides in to 0.
constexpr double firstRow = 70, rowPitch = 64, hidden = -430;
constexpr double slideSeconds = 0.3, climbSeconds = 0.5, countSeconds = 0.5;
constexpr int64_t stay = 2500;

// Moves a single field to its target and hands back the tween, so that the caller can hang the
// next step on its onComplete.
std::shared_ptr<Tween> move(UIView& view, TweenField field, double to, double seconds) {
  return UIWindow::instance()->juggler().tween(&view, seconds, {{field, to}});
}

}  // namespace

// ---- The pop-up

void GameResultRankUIBase::preloadResource() {
  // Asks for the same addresses that startLoading() uses later, so the pictures can be on their
  // way before the pop-up exists.
  for (const auto& picture : pictures) ByteArrayLoader::load(picture.url);
}

GameResultRankUIBase::GameResultRankUIBase(const XMO_GameResult_200& result)
    : climb_(climbOf(result.rank, RoleManager::currentRoleID(), result.role_old_serial, mostRows)),
      newPlace_(result.role_new_serial) {
  layer = UIViewManager::FRONT_LAYER;
  isMolecule = true;
}

void GameResultRankUIBase::startLoading() {
  std::vector<UIViewResource> resources;
  for (const auto& picture : pictures) resources.push_back({picture.key, picture.url});
  loadResources(resources);
}

void GameResultRankUIBase::onloadResourcesCompleted() {
  for (const auto& picture : pictures) addResource(picture.key, getBitmapDataResource(picture.key));
  const auto layout = XMLResourcesBase::getXMLByName(XMLResourcesBase::GAME_RESULT_RANK);
  // The height follows the number of rows and is written into the layout before the views are
  // built from it: three rows give 70 + 192 + 10 = 272.
  const double height = firstRow + rowPitch * static_cast<double>(climb_.rows.size()) + 10;
  layout->set("height", std::to_string(height));
  findView(layout, "background")->set("height", std::to_string(height));
  UIViewFactory::instace().loadFromXml(*this, layout);
  at<UIText>("titletext").setText(LT(LTString("ARMY_SEASON"), LTOption::T26, LTOption::COLOR_WHITE));
  for (size_t i = 0; i < climb_.rows.size(); ++i) {
    auto row = make<GameResultRankListUIBase>();
    row->setParent(this);
    row->fill(climb_.rows[i], i == climb_.from);
    row->setY(firstRow + rowPitch * static_cast<double>(i));
    rows_.push_back(std::move(row));
  }
  // The player's lies over those that it passes.
  for (size_t i = 0; i < rows_.size(); ++i) {
    if (i != climb_.from) addChild(rows_[i]);
  }
  // Added last to lie on top. rows_ keeps the order of the ranking whatever the order of the
  // children, and the animations rely on that. With no rows there is no own row to index.
  if (!rows_.empty()) addChild(rows_[climb_.from]);
  setAlignPointX(hidden);
  UIViewContainer2D::onloadResourcesCompleted();
  // Loading and display may finish in either order. Both places try to start the animation, and
  // the one that comes second succeeds.
  if (isDisplayed()) playXAnimation();
}

void GameResultRankUIBase::display() {
  UIViewContainer2D::display();
  if (isLoadResourcesCompleted()) playXAnimation();
}

void GameResultRankUIBase::dispose() {
  // The timer and the tweens of the pop-up and its rows are let go before the rows are, as their
  // callbacks would otherwise reach views that no longer exist.
  leaving_.reset();
  auto& juggler = UIWindow::instance()->juggler();
  juggler.removeTweens(this);
  for (const auto& row : rows_) juggler.removeTweens(row.get());
  rows_.clear();
  UIViewContainer2D::dispose();
}

void GameResultRankUIBase::playXAnimation() {
  // hasStarted_ is set by the first call that has rows, and later calls return. The test for empty
  // rows comes first and leaves the flag alone; such a pop-up stays at its hidden position.
  if (rows_.empty() || std::exchange(hasStarted_, true)) return;
  move(*this, TweenField::alignPointX, 0, slideSeconds)->onComplete = [this] {
    climb_.skipped > 0 ? countPlaces() : playYAnimation();
  };
}

// From the old place down to the one below the row above.
void GameResultRankUIBase::countPlaces() {
  auto tween = UIWindow::instance()->juggler().tween(this, countSeconds, {});
  const uint32_t old = climb_.rows[climb_.from].serial_number;
  tween->onUpdate = [this, old, now = tween.get()] {
    const double done = std::min(1.0, now->currentTime() / countSeconds);
    // With an old place of 120 and 15 skipped, half the time gives floor(7.5) = 7 and shows 113;
    // the end shows 105. The time is capped at countSeconds, so a late frame cannot count past
    // that.
    rows_[climb_.from]->showPlace(old - static_cast<uint32_t>(std::floor(climb_.skipped * done)));
  };
  tween->onComplete = [this] { playYAnimation(); };
}

void GameResultRankUIBase::playYAnimation() {
  const double pitch = getAdaptY(rowPitch);
  // The rows from to up to just before from each move down by one place, which closes the gap the
  // player leaves. With from 3 and to 1, rows 1 and 2 go down 64 each and the player's goes up
  // 128, into the slot that row 1 had.
  for (size_t i = climb_.to; i < climb_.from; ++i) move(*rows_[i], TweenField::y, rows_[i]->y() + pitch, climbSeconds);
  auto& own = *rows_[climb_.from];
  const double rise = pitch * static_cast<double>(climb_.from - climb_.to);
  // Only the own row's tween carries on the chain, since all of them last equally long. Without a
  // climb the rise is 0, and the tween still runs to lead on to yComplete().
  move(own, TweenField::y, own.y() - rise, climbSeconds)->onComplete = [this] { yComplete(); };
}

void GameResultRankUIBase::yComplete() {
  // Each row that was passed has lost exactly one place, so 104 becomes 105. The player's own
  // number is taken from the result and not worked out here.
  for (size_t i = climb_.to; i < climb_.from; ++i) rows_[i]->showPlace(climb_.rows[i].serial_number + 1);
  rows_[climb_.from]->showPlace(newPlace_);
  rows_[climb_.from]->playHighLight();
  UIViewManager::instance()->playSound("score");
  leaving_ = Timers::instance()->after(stay, [this] { slideOut(); });
}

void GameResultRankUIBase::slideOut() {
  // Goes out by the pop-up's real width, and the dialog is destroyed only once it has left.
  move(*this, TweenField::alignPointX, -width(), slideSeconds)->onComplete = [this] {
    UIViewManager::instance()->destoryThisDialog(this);
  };
}

// ---- A row

void GameResultRankListUIBase::fill(const XMO_GameResult_200_rank_rank_list& player, bool isOwn) {
  UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(XMLResourcesBase::GAME_RESULT_RANK_LIST));
  at("background").setVisible(!isOwn);
  at("background_light").setVisible(isOwn);
  showPlace(player.serial_number);
  const auto name = [&](const char* size) {
    return LT(LTPlain(LTName(player.role_nickname)), size,
              {LTOption::COLOR_LIGHTKHAKI, LTOption::FONT_MIX, LTOption::ALIGN_LEFT});
  };
  // The same name in three sizes, largest first, for a room of 180, so that long names can take a
  // smaller one.
  writeFitting(at<UIText>("nametext"), 180, {name(LTOption::T22), name(LTOption::T18), name(LTOption::T16)});
  at<UIText>("ranktext")
      .setText(LT(player.exploit, LTOption::NUMBER_SCORE, {LTOption::ALIGN_RIGHT, LTOption::NUMBER_MODE_SMALL}));
  // Only the player's own row gets the highlight clip; in the others light_ stays null, and
  // playHighLight() does nothing.
  if (!isOwn) return;
  light_ = std::make_shared<Clip>(ClipKind::GameResultHighLight);
  // The clip sits inside the scaled group, so the row's middle is converted back to design units.
  light_->setPosition(getAntiAdaptX(width()) / 2, getAntiAdaptY(height()) / 2);
  light_->setVisible(false);
  // Held still and unseen until the climb is over, when playHighLight() starts it from frame 1.
  light_->stop();
  group2D().add(light_);
}

void GameResultRankListUIBase::showPlace(uint32_t place) {
  at<UIText>("rankingtext").setText(LT(std::to_string(place), LTOption::T26, LTOption::COLOR_LIGHTKHAKI));
}

void GameResultRankListUIBase::playHighLight() {
  if (!light_) return;
  light_->setVisible(true);
  light_->gotoAndPlay(1);
}

void GameResultRankListUIBase::dispose() {
  // The clip was added to the group by hand in fill(), so it is taken out by hand before the base
  // class clears up.
  if (light_) light_->removeFromParent();
  light_ = nullptr;
  UIViewContainer2D::dispose();
}

}  // namespace karvo
