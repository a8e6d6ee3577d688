/*
 * Shows how a battle ended and has its result applied. Loading fetches the atlas, takes the shared
 * result from `BattleResults`, sizes the reward panel and builds the layout. `setdefault` then has
 * the result handled unless it is marked as shown, and fills the views. `update` opens the
 * prepared ranking as soon as nothing else is in front. Continue and stepping back share one way
 * out, which works once and may lead through the tutorial or the chest. Without a result the
 * layout is still built, but `setdefault` fills in nothing.
 */
#include "screens/results/GameResultUIBase.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "base/EngineSettings.h"
#include "base/ZQUtility.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/resource/LT.h"
#include "lobby/GameTexts.h"
#include "lobby/NotificationManager.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/BattleResults.h"
#include "lobby/game/LobbySession.h"
#include "lobby/progress/Achievements.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/services/GameCenterIOS.h"
#include "lobby/services/Native.h"
#include "lobby/services/Offers.h"
#include "lobby/services/analytics/Burstly.h"
#include "lobby/services/social/SocialAccount.h"
#include "lobby/services/social/SocialIOS.h"
#include "media/Stage.h"
#include "net/ServerLog.h"
#include "net/packet/Lists.h"
#include "net/web/Page.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/Fitting.h"
#include "screens/frame/Screens.h"
#include "screens/progress/ListRow.h"
#include "screens/results/GameResultRankUIBase.h"
#include "ui/Layout.h"
#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"
#include "world/showroom/ExhibitionWorld.h"

namespace karvo {

namespace {

constexpr char atlasJson[] = "assets/ui/MainUI/result.json", atlasPicture[] = "assets/ui/MainUI/result.png";

// `icon` names a view inside the centre group, `text` is a key for `LTString`, and `color` goes
// straight into the text's options.
struct OutcomeRow {
  const char* icon;
  const char* text;
  const char* color;
};
// By GAME_RESULT.
constexpr OutcomeRow outcomes[] = {{"result_icon_lose", "SCORE_TEAM_LOST", "#FFB9A6"},
                                   {"result_icon_win", "SCORE_TEAM_WIN", "#FFE9A8"},
                                   {"result_icon_draw", "SCORE_TEAM_DRAW", "#EAE8D6"}};

// The panel is as high as its rows need.
void fitPanel(const Xml& layout, size_t rows) {
  // This changes the layout and not a view, so it has to run before the layout is loaded. The
  // height given there is that of the panel without rows: with a height of 200 and a `row` of 40,
  // three rows make 320. The background is a picture of its own for each count.
  const auto panel = findView(layout, "right_group");
  panel->set("height", std::to_string(panel->number("height") + panel->number("row") * static_cast<double>(rows)));
  findView(panel, "right_background")->set("filename", fmt::format("Result_Spoils_{}.png", rows));
}

StyledText sized(const std::string& text, const char* size, const char* color, const char* align) {
  return LT(text, size, {color, align});
}

}  // namespace

const Handlers& GameResultUIBase::handlers() const {
  static const Handlers table{{"onContinueButtonClicked", &GameResultUIBase::onContinueButtonClicked},
                              {"onShareButtonClicked", &GameResultUIBase::onShareButtonClicked}};
  return table;
}

// ---- Life

void GameResultUIBase::startLoading() {
  // The flag is only touched when an interstitial is allowed. `std::exchange` sets it and returns
  // what it was, so one is shown if the flag was still false, and not again while it stays true.
  if (Burstly::isInterstitialAllow() && !std::exchange(Burstly::isInterstitialTakeover(), true)) {
    Burstly::showInterstitial();
  }
  loadResources({{"ResultUI_JSON", atlasJson}});
}

void GameResultUIBase::onloadResourcesCompleted() {
  addAtlasTextureRes(getJSONResource("ResultUI_JSON"), atlasPicture, 0, RenderLayer::SPRITE2D_FOREGROUND_LAYER);
  // The shared pointer keeps the result alive for this screen. It may be null, in which case there
  // are no rewards and the panel gets its one row.
  result_ = BattleResults::instance().gameResultInfo;
  auto& factory = UIViewFactory::instace();
  // The factory is shared, so the replacer is set for this one load and taken away right after it;
  // otherwise it would go on renaming pictures in other layouts. On a desktop "FaceBook_Icon"
  // becomes "Photo_Icon", with Weibo "Sina_Icon", and the desktop wins where both hold.
  factory.imagePathReplacer = [](XmlNode& image) {
    const std::string& name = image.get("filename");
    if (name.find("FaceBook_Icon") == std::string::npos) return;
    const auto& config = configuration();
    const bool isDesktop = !config.isMobileDevice && !config.isWebBrowser;  // there a picture is saved
    const bool isWeibo = SocialIOS::social_use_type() == SOCIAL_SDK_TYPE::WEIBO;
    if (isDesktop || isWeibo) image.set("filename", replaceFirst(name, "FaceBook", isDesktop ? "Photo" : "Sina"));
  };
  const auto layout = ScreenTable::layout(Screen::GameResult);
  if (result_) rewards_ = BattleResults::rewards(*result_);
  // The panel has pictures for one to four rows: without rewards it keeps one row.
  fitPanel(layout, std::clamp<size_t>(rewards_.size(), 1, 4));
  factory.loadFromXml(*this, layout);
  factory.imagePathReplacer = nullptr;
  OnlyOne::onloadResourcesCompleted();
}

void GameResultUIBase::dispose() {
  auto* views = UIViewManager::instance();
  // The member is emptied first, so nothing can reach the ranking through it while it goes. A
  // ranking that the manager holds as a dialog must be destroyed there; one that was prepared but
  // not opened is disposed of directly.
  const auto ranking = std::exchange(ranking_, nullptr);
  if (ranking && !ranking->disposed()) {
    views->haveThisDialog(ranking.get()) ? views->destoryThisDialog(ranking.get()) : ranking->dispose();
  }
  // Counterpart of the handler added in `setdefault`.
  if (Orientation::isOrientationSupported()) Orientation::removeChangingHandler();
  Burstly::hideBanner();
  if (Offers::isSupported()) Offers::hide();
  OnlyOne::dispose();
}

void GameResultUIBase::setdefault() {
  if (!result_) return;
  adviseFirstSteps();
  if (Burstly::isBannerAllow()) {
    if (Orientation::isOrientationSupported()) Orientation::addChangingHandler([](const std::string&) {});
    if (auto* stage = Stage::instance()) Burstly::showBanner(*stage);
  }
  if (Offers::isSupported()) Offers::show();
  // On the way back to this screen the flag is set, so the result is not handled a second time and
  // no second ranking is prepared. The views below are filled in either case.
  if (!BattleResults::instance().gameResultShowed) {
    BattleResults::instance().handleGameResult(*result_);
    prepareRanking();
  }
  showOutcome();
  showSpoils();
  showRewards();
  showDeeds();
  auto& isReported = GameCenterIOS::state().isScoresReported;
  // The exchange stands last, so the scores count as reported only on a mobile device that has
  // Game Center. Set earlier, the flag would be used up without a report.
  if (configuration().isMobileDevice && GameCenterIOS::isSupport() && !std::exchange(isReported, true)) {
    GameCenterIOS::refreshScores(result_->current_exploit);
  }
}

// Technologies are open, or the first plans were found.
void GameResultUIBase::adviseFirstSteps() const {
  // At most one tip is given, and the first win goes before the first box. Each exchange runs only
  // when its check box is 1, so when the win's tip is given, the flag of the box stays set for a
  // later result. The flags live in `BattleResults`, which is why a const method can clear them.
  auto& results = BattleResults::instance();
  const char* tip = nullptr;
  if (result_->first_check_box == 1 && std::exchange(results.ResultFirstWin, false)) {
    tip = "TECH_BATTLE_TIPS_2";
  } else if (result_->first_get_box == 1 && std::exchange(results.ResultFirstGetBox, false)) {
    tip = "TECH_BATTLE_TIPS_3";
  }
  if (tip) Presenter::instance().createAvatar(tip);
}

void GameResultUIBase::prepareRanking() {
  const uint32_t own = RoleManager::currentRoleID();
  // A player who is missing from the rows sent along gets no ranking, and that is not logged.
  const auto place = std::ranges::find(result_->rank, own, &XMO_GameResult_200_rank_rank_list::role_id);
  if (place == result_->rank.end()) return;
  // The place in the player's row must agree with the new place in the result, or the climb would
  // be drawn from contradicting numbers. Lower numbers are better: from 5 to 9 is a fall and ends
  // here, while from 9 to 5, or an unchanged 7, goes on.
  if (place->serial_number == result_->role_new_serial) {
    // A fall is nothing to show.
    if (result_->role_old_serial < result_->role_new_serial) return;
    // The view is only made here. `update` opens it, since other dialogs may still be due.
    ranking_ = make<GameResultRankUIBase>(*result_);
    willShowRanking_ = true;
    return;
  }
  std::string report = fmt::format(
      "GameManager.currentRoleID:{}   \nGameResultPackage.role_old_serial:{}   \n"
      "GameResultPackage.role_new_serial:{}   \n",
      own, result_->role_old_serial, result_->role_new_serial);
  // The log gets no more rows than the ranking could show, and fewer if fewer were sent.
  for (size_t i = 0; i < std::min<size_t>(result_->rank.size(), GameResultRankUIBase::mostRows); ++i) {
    const auto& row = result_->rank[i];
    report += fmt::format("GameResultPackage.rank[{}]: serial_number:{} role_id:{} exploit:{}   \n", i,
                          row.serial_number, row.role_id, row.exploit);
  }
  ServerLog::pushLog(ServerLog::TYPE_WRONG, "GameResultPackage", report);
}

// ---- What it shows

void GameResultUIBase::showOutcome() {
  const bool isHunt = result_->battle_type == BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE ||
                      result_->battle_type == BATTLE_TYPE::FREE_FAK_FUND_TYPE;
  auto& group = at("top/center_group");
  // The verdict is hidden after a hunt and during the tutorial. The views in it are written all
  // the same.
  group.setVisible(!isHunt && GameStepManager::isOutOfGamestep());
  const uint32_t outcome = BattleResults::outcome(*result_);
  if (outcome < std::size(outcomes)) {
    // The rows are compared by address, so exactly one icon stays visible: outcome 1 shows
    // "result_icon_win" and hides the other two. An outcome beyond the table leaves icons and text
    // as the layout has them.
    for (const auto& row : outcomes) group.at(row.icon).setVisible(&row == &outcomes[outcome]);
    const auto& row = outcomes[outcome];
    const auto word = [&](const char* size) {
      return LT(LTString(row.text), size, {row.color, LTOption::ALIGN_CENTER});
    };
    writeFitting(group.at<UIText>("result_text"), 430, {word(LTOption::T80), word(LTOption::T50), word(LTOption::T40)});
  }
  const bool isClanBattle = result_->battle_type == BATTLE_TYPE::LEGION_VS_LEGION_TYPE;
  group.at("lvsl_info").setVisible(isClanBattle);
  if (!isClanBattle) return;
  group.at<UIText>("lvsl_info/lvsl_text")
      .setText(
          LT(result_->lvl_cup, LTOption::NUMBER_LEGION_VS_LEGION, {LTOption::NUMBER_ICON_NONE, LTOption::ALIGN_LEFT}));
}

void GameResultUIBase::showSpoils() {
  auto& group = at("top/right_group");
  const auto number = [&](const char* view, uint32_t value, const char* style) {
    group.at<UIText>(view).setText(
        LT(value, style, {LTOption::ALIGN_LEFT, LTOption::NUMBER_MODE_SMALL, LTOption::NUMBER_ICON_NONE}));
  };
  const auto title = [](const char* size) {
    return sized(LTString("GAMERESULT_TOTAL_SPOILS"), size, LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT);
  };
  writeFitting(group.at<UIText>("spoils_title"), 160,
               {title(LTOption::T26), title(LTOption::T22), title(LTOption::T18)});
  number("rank_text", result_->exploit, LTOption::NUMBER_SCORE);
  number("energy_text", result_->energy, LTOption::NUMBER_FUEL);
  number("gold_text", result_->pick_money, LTOption::NUMBER_DIAMOND);
  group.at<UIText>("money_text")
      .setText(LT(result_->total_fund, LTOption::NUMBER_FUND, {LTOption::ALIGN_RIGHT, LTOption::NUMBER_MODE_NORMAL}));
  const auto label = [this](const char* button, const char* key, const char* color) {
    auto& text = at<UIText>(std::string(button) + "/text");
    const auto word = [&](const char* size) { return LT(LTString(key), size, color); };
    // The room is the text's own width from the layout, since the two buttons need not be equally
    // wide.
    writeFitting(text, text.composeWidth(), {word(LTOption::T26), word(LTOption::T22), word(LTOption::T18)});
  };
  label("continue_button", "GAMERESULT_CONTINUE", LTOption::COLOR_BROWNGREEN);
  label("share_button", "GAMERESULT_SHARE", LTOption::COLOR_WHITE);
}

void GameResultUIBase::showRewards() {
  auto& list = at("top/right_group/battle_info");
  size_t filled = 0;
  for (const auto& reward : rewards_) {
    if (filled > 0) list.at(fmt::format("bonus_{}_line", filled)).setVisible(true);
    const std::string row = fmt::format("bonus_{}_", ++filled);
    auto& amount = list.at<UIText>(row + "text");
    amount.setText(LT(reward.amount, reward.isDiamonds ? LTOption::NUMBER_DIAMOND : LTOption::NUMBER_FUND,
                      {LTOption::NUMBER_MODE_SMALL, LTOption::ALIGN_RIGHT}));
    auto& title = list.at<UIText>(row + "title");
    // The title may reach from its left edge to where the amount's digits begin, so the amount has
    // to be written first. With an amount at 200 that is 100 wide, a title at 20 and digits 60
    // wide, 280 - 60 = 220 is left at a scale of one. `getAntiAdaptX` turns the distance on screen
    // back into layout units.
    const double room = title.getAntiAdaptX(amount.x() + amount.width() - title.x()) - amount.textWidth();
    // The detail goes in through a placeholder, because it has a smaller size and another colour
    // than the title. Without a detail the placeholder is left out too.
    const std::string text = LTString(reward.title) + (reward.detail.empty() ? "" : "  #{detail}");
    writeShrunk(title, room,
                LT(text, LTOption::T22, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT},
                   {{"detail", reward.detail, LTOption::T18, LTOptions{LTOption::COLOR_GRAY}}}));
  }
}

void GameResultUIBase::showDeeds() {
  const auto show = [this](const char* view, const char* key, const std::string& value) {
    // Each deed has two views with a common stem, such as "kills_title" and "kills_text".
    const std::string row = std::string("top/left_group/") + view;
    const auto title = [key](const char* size) {
      return sized(LTString(key), size, LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT);
    };
    writeFitting(at<UIText>(row + "_title"), 170, {title(LTOption::T22), title(LTOption::T18), title(LTOption::T16)});
    at<UIText>(row + "_text").setText(sized(value, LTOption::T28, LTOption::COLOR_WHITE, LTOption::ALIGN_RIGHT));
  };
  show("kills", "STATS_KILLS", std::to_string(result_->killed));
  show("destroyavg", "STATS_DESTROY_AVG", std::to_string(BattleResults::hitPercentage(*result_)) + "%");
  show("deaths", "STATS_DEATHS", std::to_string(result_->dead));
  show("oneshot", "STATS_ONE_SHOT", std::to_string(result_->one_shot_killed));
}

// As large as the screen, because the camera leaves much room around the tank.
void GameResultUIBase::updateTankPhoto() {
  // The photo, the lobby or its world can be absent, and then the picture stays as it is.
  auto* photo = child<UIImage>("top/tankphoto");
  const auto* lobby = ExhibitionUIBase::instance();
  const auto* world = lobby ? lobby->world() : nullptr;
  if (photo && world) photo->setSprite2D(world->getTankPhoto(width(), height()));
}

void GameResultUIBase::screenAdapt(double ws, double hs) {
  // The base class adapts first, because the photo is taken with the width and height of this
  // view.
  OnlyOne::screenAdapt(ws, hs);
  updateTankPhoto();
}

void GameResultUIBase::update(double seconds) {
  OnlyOne::update(seconds);
  // The ranking takes the place of what the player did.
  const bool isRanking = ranking_ && ranking_->isDisplayed();
  // The two are equal just when the state is wrong: deeds visible during the ranking, or hidden
  // without it. So the visibility is set only when it changes, not at every update.
  if (auto* deeds = child("top/left_group"); deeds && deeds->visible() == isRanking) deeds->setVisible(!isRanking);
  auto* views = UIViewManager::instance();
  // New levels come first.
  const auto* news = NotificationManager::instance();
  const bool isLevelUp = news && news->hasNotificationByType(Notification::RANK_LEVEL_UP);
  // While anything is in the way, `willShowRanking_` stays set and the next update asks again. It
  // is cleared before the dialog is created, so the ranking opens once.
  if (!willShowRanking_ || isLevelUp || views->haveWaitingView() || !views->dialogViews().empty()) return;
  willShowRanking_ = false;
  views->createThisDialog(ranking_);
}

// ---- Buttons

bool GameResultUIBase::stepBack() {
  onContinueButtonClicked();
  return true;
}

void GameResultUIBase::onContinueButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  // The lobby is tested first, so that a tap without one does not use up the only go. After that a
  // second tap, or a step back following a tap, does nothing.
  if (!lobby || std::exchange(hasContinued_, true)) return;
  at("continue_button").setTouchable(false);
  // Read before the tutorial is moved on below, as the end of this method needs the state from
  // before.
  const bool isOutOfTutorial = GameStepManager::isOutOfGamestep();
  // This may be called later, from the handling of the chest. It therefore looks the lobby up anew
  // and goes back only if the results are still the current screen.
  const auto back = [] {
    auto* navigator = ExhibitionUIBase::instance();
    if (navigator && navigator->currentUIName() == ExhibitionUIBase::GAMERESULTFRAME_UI_STR) navigator->backUI();
  };
  if (!isOutOfTutorial) {
    lobby->pushBackListByJumpUI(ExhibitionUIBase::BOTTOM_UI_STR);
    GameStepManager::instance().enterRookieGameStep(GAMESTEP::UPGRADE_ENTER, true);
  } else if (result_ && BattleResults::instance().needHandleGameResultChest) {
    // The chest comes before leaving: `back` is handed over instead of being called here.
    BattleResults::instance().handleGameResultChest(*result_, true, back);
  } else {
    back();
  }
  lobby->checkGettingFreeEnergy();
  // The server's notification is shown only if no achievement was. In the tutorial neither is
  // asked for.
  if (isOutOfTutorial && !Achievements::instance().showUnlockAchievement()) {
    LobbySession::instance().showServerNotification();
  }
}

void GameResultUIBase::onShareButtonClicked() {
  const auto& config = configuration();
  if (config.isMobileDevice) {
    // Without an account the tap only starts the login, and nothing is posted by it.
    if (!SocialAccount::hasSocialAccount()) return SocialAccount::instance().loginFaceBook();
    // The screen may be gone when this runs, so it is looked up again and not captured.
    SocialIOS::postMessage([] {
      if (auto* screen = instance()) screen->at("share_button").setTouchable(false);
    });
  } else if (config.isZOZevoduva) {
    // The page takes the handlers as a text of its own language.
    callPage("fusion2.dialog.saveBlog",
             {"{title:\"" + LTString("zarn") +
              "\",content:\"刚刚一场激烈地战斗，只有一个字，爽~\",context:\"QQ空间分享\","
              "onSuccess:function(opt){alert(\"分享成功\");},onCancel:function(opt){alert(\"取消分享\");},"
              "onClose:function(opt){alert(\"关闭分享\");}}"});
  } else if (!config.isWebBrowser) {
    // On a desktop a picture is saved instead. In a web browser that fits none of the cases, the
    // button does nothing.
    SocialIOS::takeScreenShot();
  }
}

}  // namespace karvo
