/*
 * Runs the main menu: its atlas description is loaded first, then the layout, the service buttons
 * and the side panels are built in onloadResourcesCompleted. highlight_ is created there after the
 * layout, so update takes it as the sign that the views exist before it touches any marks. From
 * then on each frame brings the social offer and the marks in line with the lobby's data. Side
 * panels live in panels_ and are made or replaced only through createPanel and refreshPanel. The
 * button handlers look up the lobby or top bar when tapped and skip the step that needs it if it
 * is absent.
 */
#include "screens/frame/MainUIBase.h"

#include <algorithm>

#include "base/Configuration.h"
#include "base/EngineSettings.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/resource/LT.h"
#include "engine/resource/LocalData.h"
#include "lobby/GameTexts.h"
#include "lobby/Presenter.h"
#include "lobby/RunState.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/clan/Rankings.h"
#include "lobby/game/AppraiseIOS.h"
#include "lobby/game/LobbySession.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/progress/SignIn.h"
#include "lobby/requests/AccountOps.h"
#include "lobby/services/GameCenterIOS.h"
#include "lobby/services/PlatformIOS.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "lobby/services/social/SocialAccount.h"
#include "lobby/services/social/SocialIOS.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/Fitting.h"
#include "screens/frame/MenuBar.h"
#include "screens/frame/OnlyOne.h"
#include "screens/frame/Screens.h"
#include "screens/frame/TopUIBase.h"
#include "screens/progress/ListRow.h"
#include "system/Clock.h"
#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"
#include "ui/clips/Clip.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIScrollBar.h"

namespace karvo {

namespace {

constexpr char atlasJson[] = "assets/ui/MainUI/main_background.json";
constexpr char atlasTexture[] = "assets/ui/MainUI/main_background.atf";

// A sale counts if it is of a small item type or brings its own xml_conf; others do not call for
// the panel.
bool hasSales() {
  return std::ranges::any_of(Sales::instance().salesMessageOfPromotions, [](const auto& sale) {
    return Sales::isSmallItemSalesType(sale->info.sales_type) || !sale->info.xml_conf.empty();
  });
}

// By SocialOffer::Button, from Login on.
constexpr const char* socialButtons[] = {"fackbook_login_button", "fackbook_like_button", "fackbook_invite_button"};

// By MainUIBase::Panel.
struct PanelRow {
  // Asked on every createPanel, so it must read the present state and keep none of its own.
  bool (*isWanted)();
  bool staysOtherwise;  // what it shows is only missing until the server sends it again
};
// createPanel indexes this table by Panel, so the rows must keep the order of that enum.
constexpr PanelRow panelRows[] = {
    {[] { return Rankings::instance().mainSeasonList != nullptr; }, true},
    {[] { return !Sales::instance().activeMessageOfPromotions.empty(); }, false},
    {hasSales, false},
};

}  // namespace

const Handlers& MainUIBase::handlers() const {
  using M = MainUIBase;
  static const Handlers table{
      {"onLegionButtonClicked", &M::onLegionButtonClicked},
      {"onAchievementButtonClicked", &M::onAchievementButtonClicked},
      {"onTankShowRoomButtonClicked", &M::onTankShowRoomButtonClicked},
      {"onOptionButtonClicked", &M::onOptionButtonClicked},
      {"onNextButtonClicked", &M::onNextButtonClicked},
      {"onSignInButtonClicked", &M::onSignInButtonClicked},
      {"onTrophyButtonClicked", &M::onTrophyButtonClicked},
      {"onStatsButtonClicked", &M::onStatsButtonClicked},
      {"onFackbookLoginButtonClicked", &M::onFackbookLoginButtonClicked},
      {"onFackbookLikeButtonClicked", &M::onFackbookLikeButtonClicked},
      {"onFackbookInviteButtonClicked", &M::onFackbookInviteButtonClicked},
      {"onGooglePlayLoginButtonClicked", &M::onGooglePlayLoginButtonClicked},
      {"onGooglePlayIconLoginButtonClicked", &M::onGooglePlayIconLoginButtonClicked},
      {"onGooglePlayLeaderDoardButtonClicked", &M::onGooglePlayLeaderDoardButtonClicked},
      {"onGooglePlayAchievementButtonClicked", &M::onGooglePlayAchievementButtonClicked},
  };
  return table;
}

// ---- Building

MainUIBase::MainUIBase() = default;
MainUIBase::~MainUIBase() = default;

void MainUIBase::startLoading() { loadResources({{"MainUI_BackGround_JSON", atlasJson}}); }

void MainUIBase::onloadResourcesCompleted() {
  // The atlas is registered before the layout is built, so that pictures taken from it can be
  // found.
  addAtlasTextureRes(getJSONResource("MainUI_BackGround_JSON"), atlasTexture, engineSettings().defaultSamplerFormat,
                     RenderLayer::SPRITE2D_BACKGROUND_LAYER);
  buildLayout();
  setUpServices();
  if (configuration().isAndroidDevice) {
    signedIn_ = RoleManager::instance().signalGameCenter.add([this] { updateGoogleButtonAndText(); });
  }
  highlight_ = MenuBar::addHighlight(*this);
  // Panels is the count that ends the enum; createPanel decides for each one whether it is wanted
  // now.
  for (int panel = 0; panel < Panels; ++panel) createPanel(static_cast<Panel>(panel));
  reportRating();
  if (configuration().PACKAGE_PLATFORM != 0) askPublisherReward();
  OnlyOne::onloadResourcesCompleted();
}

void MainUIBase::buildLayout() {
  auto& factory = UIViewFactory::instace();
  const bool isWeibo = SocialIOS::social_use_type() == SOCIAL_SDK_TYPE::WEIBO;
  const bool hasGooglePlay = configuration().isAndroidDevice;
  // The replacer sees each image node before its picture is used. On Weibo, "Facebook_Button_A"
  // would become "Sina_Button_A"; without Google Play, a "Service_" picture gets an empty name and
  // is not requested.
  factory.imagePathReplacer = [=](XmlNode& image) {
    const std::string& name = image.get("filename");
    if (isWeibo && name.find("Facebook_Button_") != std::string::npos) {
      image.set("filename", replaceFirst(name, "Facebook", "Sina"));
    }
    // The atlas with these is loaded only where the service is.
    if (!hasGooglePlay && name.starts_with("Service_")) image.set("filename", "");
  };
  factory.loadFromXml(*this, ScreenTable::layout(Screen::Main));
  // The factory is shared, so a replacer left in place would go on renaming pictures in the
  // layouts of other screens.
  factory.imagePathReplacer = nullptr;
  MenuBar::setUp(*this, {"MAIN_WEEK", "BOTTOM_LEGION", "MAIN_TANKSHOWROOM", "MAIN_OPTION", "MAIN_NEXT"});
  if (auto& picture = at<UIImage>("background").sprite2D()) picture->setToBackground();
}

void MainUIBase::setUpServices() {
  const auto& config = configuration();
  auto& icon = at("google_icon_button");
  auto& leaderboard = at("google_leaderboard_button");
  at("google_achievement_button").setVisible(false);
  leaderboard.setVisible(false);
  // With the icon's point at 100, a gap that adapts to 20 and a width of 60, the leaderboard's
  // point is 180. It stays hidden until a tap on the icon toggles it.
  leaderboard.setAlignPointX(icon.alignPointX() + getAdaptX(20) + leaderboard.width());
  if (config.isAndroidDevice) updateGoogleButtonAndText();
  if (config.isIOSDevice) {
    icon.setVisible(false);
    at("google_login_button").setVisible(false);
  }
  at<UIText>("fackbook_invite_button/text")
      .setText(
          LT(LTString("DIALOG_FACEBOOK_TITLE"), LTOption::T22, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_CENTER}));
  SocialIOS::onEnterMainUI();
}

// One of the three buttons, or none.
void MainUIBase::showSocialOffer() {
  const auto offer = SocialIOS::offer();
  // updateMarks calls this every frame; texts and positions are redone only when the offer has
  // changed.
  if (offer == socialOffer_) return;
  socialOffer_ = offer;
  // This relies on the three button values following one another from Login: an offer of Login + 1
  // shows only the second button, and a value outside the three hides them all.
  for (int i = 0; i < 3; ++i) at(socialButtons[i]).setVisible(offer.button == SocialOffer::Login + i);
  const auto reward =
      LT(offer.diamonds, LTOption::NUMBER_DIAMOND, {LTOption::NUMBER_MODE_SMALL, LTOption::ALIGN_CENTER});
  at<UIText>("fackbook_like_button/icon_group/text").setText(reward);
  // The word, and what the login is good for.
  auto& login = at("fackbook_login_button/icon_group");
  auto& word = login.at<UIText>("text");
  auto &diamonds = login.at("icon_group"), &friends = login.at("fb_icon");
  constexpr double wordRoom = 76;
  writeShrunk(
      word, wordRoom,
      LT(LTString("FACEBOOK_LOGIN_FACEBOOK"), LTOption::T22, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
  login.at<UIText>("icon_group/text").setText(reward);
  // Diamonds and friends exclude each other. Their visibility has to be set before centreTogether,
  // which gives hidden views no room; the word has to be written before it too, as its text width
  // is measured.
  diamonds.setVisible(offer.diamonds > 0);
  friends.setVisible(offer.diamonds == 0);
  centreTogether(login.width() / 2, 6, {&word, &diamonds, &friends});
}

void MainUIBase::updateGoogleButtonAndText() {
  // This runs from the set-up and again whenever signalGameCenter fires, so a missing icon simply
  // ends it. Otherwise exactly one of the icon and the login button is visible.
  auto* icon = child("google_icon_button");
  const auto& roles = RoleManager::instance();
  if (!icon || !configuration().isAndroidDevice) return;
  icon->setVisible(roles.canShowLogin());
  at("google_login_button").setVisible(!roles.canShowLogin());
}

// The player went to rate the game, and the server has not heard of it yet.
void MainUIBase::reportRating() {
  if (LocalData::loadString(LocalData::RATE_INFO) == "1") {
    SocialAccount::instance().startSocial(std::make_unique<op::AppraiseIOS>(SessionManager::lobby()));
  }
}

void MainUIBase::askPublisherReward() {
  const std::string got = LocalData::loadString(LocalData::PELLOC_INFO);
  auto* sessions = SessionManager::instance();
  const auto& config = configuration();
  const bool isExcluded = config.versionsWithoutPellocReward.find(config.clientVersion) != std::string::npos;
  // Nothing is sent for an excluded version, once a value other than "NaN" is stored, or while the
  // player is still in the game steps.
  if (isExcluded || (!got.empty() && got != "NaN") || !GameStepManager::isOutOfGamestep()) return;
  if (!PlayerAccount::player() || !sessions) return;
  XMO_Pelloc_Get_Reward request;
  request.role_id = PlayerAccount::player()->role_id;
  request.user_id = PlatformIOS::open_id().value_or("");
  request.platform = static_cast<int32_t>(config.PACKAGE_PLATFORM);
  sessions->gamehallSession()->sendMessage(request);
  constexpr int mostRequests = 2;  // a run; then it is taken as given
  // The counter rises after the request is sent. Starting from 0, the first two calls reach 1 and
  // 2 and store nothing; the third reaches 3 and stores "1", which makes later calls return early.
  if (++RunState::instance().pellocGetRewardTick > mostRequests) LocalData::saveString(LocalData::PELLOC_INFO, "1");
}

UIScrollBar* MainUIBase::scrollbar() const { return child<UIScrollBar>("scrollbar"); }
std::vector<UIScrollBarButton*> MainUIBase::buttons() const { return MenuBar::buttons(*this); }
void MainUIBase::initHL() {
  // Before loading has completed there is no highlight to place, yet update calls this from its
  // first frame.
  if (highlight_) MenuBar::placeHighlight(*this, *highlight_);
}
void MainUIBase::lockExceptByNextButton() { StepOverlay::lockExceptBy(StepControl::NextButton); }

// ---- Side panels

void MainUIBase::createPanel(Panel panel) {
  const PanelRow& row = panelRows[panel];
  const bool isWanted = row.isWanted();
  // Only the season row stays: when its list is missing, the panel already shown is left in place.
  // The other two are removed as soon as they are not wanted.
  if (!isWanted && row.staysOtherwise) return;
  // One that is still loading goes with the last who holds it.
  const auto old = std::exchange(panels_[panel], nullptr);
  if (old && old->parent()) old->dispose();
  const auto& create = ScreenTable::instance().createPanel[panel];
  if (isWanted && create) panels_[panel] = create(*this);
}

// There are three cases: no panel is simply created, one still loading is dropped without an
// animation, and a finished one is hidden first and replaced when the animation ends.
void MainUIBase::refreshPanel(Panel panel) {
  auto& shown = panels_[panel];
  if (!shown) return createPanel(panel);
  if (!shown->isLoadResourcesCompleted()) {
    // Cleared here because createPanel can return early for the season row and would then leave
    // the unfinished panel in the slot.
    shown = nullptr;
    return createPanel(panel);
  }
  shown->playHideAnimation([panel] {
    // The screen may be gone by the time the animation ends, so the callback captures only the
    // panel's number and looks the screen up again.
    if (auto* screen = instance()) screen->createPanel(panel);
  });
}

// ---- The frame

void MainUIBase::update(double seconds) {
  initHL();
  if (highlight_) {
    // The highlight is hidden during the game steps and under the chat, but the marks are still
    // updated.
    highlight_->setVisible(GameStepManager::isOutOfGamestep() && !Presenter::instance().isOpen(Screen::Chat));
    updateMarks();
  }
  advisor_.update(seconds);
  if (highlight_ && !RunState::instance().hasToldSeasonEnd) tellSeasonEnd();
  OnlyOne::update(seconds);
}

// Once a run, in the last days of a season.
void MainUIBase::tellSeasonEnd() {
  // Two days in milliseconds, 172,800,000, to match the wall clock.
  constexpr int64_t soon = 2 * 24 * 3'600'000;
  const bool isFree = GameStepManager::isOutOfGamestep() && !Presenter::instance().isCovered();
  // The timer is asked only while the player is free, and it spares parsing the date on every
  // frame.
  if (!isFree || !callbackPerSecond("season", static_cast<double>(frameTime() / 1000))) return;
  const auto end = GameTexts::parseDate(Rankings::instance().season_end_time);
  // A date that cannot be parsed gives 0 and ends below like a season already over. With 36 hours
  // left, 129,600,000 is within the limit and the message is shown; with three days left it waits.
  const int64_t left = end ? *end - wallClockMilliseconds() : 0;
  if (left <= 0 || left > soon) return;
  // The flag is kept in RunState rather than in the screen, so a main screen built again does not
  // repeat the message.
  RunState::instance().hasToldSeasonEnd = true;
  constexpr char key[] = "AVATAR_SEASON_END";
  showAvatarSmall(AvatarSmallUIBase::NORMAL_MODE, key,
                  LT(LTString(key), LTOption::T22, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}), *this, true);
}

void MainUIBase::updateMarks() {
  showSocialOffer();
  const auto all = buttons();
  // Marks are found by the button's position in the menu bar, so changing the order of the buttons
  // means changing these indices: 0 for the season, 1 for achievements, 3 for the options.
  const auto mark = [&](size_t button) { return all[button]->child("update"); };
  // These two stay, once they are there, until the screen is built again.
  if (LobbySession::instance().needShowOptionUserInfoPrompt || LobbySession::instance().needShowOptionNewsPrompt)
    MenuBar::show(mark(3), true);
  // There may be no player yet; the checks below then count as no rewards.
  const auto* player = PlayerAccount::player();
  if (player && player->achievement_reward_num > 0 && PlayerAccount::instance().hasUnlockedAchievement())
    MenuBar::show(mark(1), true);
  // Unlike the two above, this mark and those below are set both ways each frame, so they vanish
  // once their reason does.
  MenuBar::show(mark(0), Rankings::instance().needShowSeasonAvatar);
  MenuBar::show(child("fackbook_invite_button/update"), SocialAccount::instance().noRewardFund() != 0);
  MenuBar::show(child("sign_in/update"), !SignIn::instance().isSignUp);
  const bool hasAchievements = PlayerAccount::instance().hasUnlockedAchievement();
  // The lock and the trophy are opposites: until achievements are unlocked the button is locked
  // and the trophy hidden.
  MenuBar::show(all[1]->child("lock"), !hasAchievements);
  MenuBar::show(child("trophy"), hasAchievements);
  MenuBar::show(child("trophy/update"), player && player->achievement_reward_num > 0);
}

// ---- Buttons

void MainUIBase::onLegionButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  if (!lobby) return;
  // The old way back is cleared before entering, so that the new screen does not return to a page
  // from an earlier visit; is_season is reset for the same fresh start.
  lobby->clearPrevModeList();
  Rankings::instance().is_season = false;
  lobby->enterLegionUI(SCREEN_MODE::LEGION_RANKINGS);
  AnalyticsIOS::logClickMainMenuTournaments();
}

void MainUIBase::onAchievementButtonClicked() {
  if (auto* top = TopUIBase::instance()) top->enterStatistics(true);
}

void MainUIBase::onTankShowRoomButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  if (!lobby) return;
  lobby->enterMyShowRoomUI(0);
  AnalyticsIOS::logClickMainMenuShowroom();
}

void MainUIBase::onOptionButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  if (lobby) lobby->enterOptionUI();
}

void MainUIBase::onNextButtonClicked() {
  if (auto* lobby = ExhibitionUIBase::instance()) lobby->enterBottomUI();
  // The callback is copied before it runs, so it stays valid even if running it replaces the
  // stored one. It is called whether or not a lobby was there to enter.
  if (const auto completed = GameStepManager::instance().show_hl_completed()) completed();
}

void MainUIBase::onSignInButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  if (lobby) lobby->enterSignInUI();
}

void MainUIBase::onTrophyButtonClicked() {
  if (auto* lobby = ExhibitionUIBase::instance()) lobby->enterAchievementUIByGetrAchievementDate();
}

void MainUIBase::onStatsButtonClicked() {
  auto* lobby = ExhibitionUIBase::instance();
  if (!lobby) return;
  lobby->clearPrevModeList();
  Rankings::instance().is_season = false;
  lobby->enterStatisticsUI();
  AnalyticsIOS::logClickMainMenuStats();
}

void MainUIBase::onFackbookLoginButtonClicked() { SocialAccount::instance().loginFaceBook(); }

void MainUIBase::onFackbookLikeButtonClicked() {
  if (SocialIOS::isSupported()) SocialIOS::openPage();
}

void MainUIBase::onFackbookInviteButtonClicked() {
  constexpr uint32_t friends = 3;
  auto* lobby = ExhibitionUIBase::instance();
  if (lobby) lobby->enterExclamationUI(friends);
}

void MainUIBase::onGooglePlayLoginButtonClicked() { RoleManager::instance().showLoginGooglePlay(); }

void MainUIBase::onGooglePlayIconLoginButtonClicked() {
  auto& leaderboard = at("google_leaderboard_button");
  // The icon works as a toggle: a first tap brings out the leaderboard button and the next one
  // hides it again.
  leaderboard.setVisible(!leaderboard.visible());
}

void MainUIBase::onGooglePlayLeaderDoardButtonClicked() {
  if (GameCenterIOS::isSupport()) GameCenterIOS::showLeaderboard();
}

void MainUIBase::onGooglePlayAchievementButtonClicked() {
  if (GameCenterIOS::isSupport()) GameCenterIOS::showStandardAchievements();
}

}  // namespace karvo
