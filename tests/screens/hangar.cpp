// The marks of the hangar's menu, and the buttons at its side.
#include "engine/packages/PackageController.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/Remnants.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/Request.h"
#include "screens/advisor/AvatarSmallUIBase.h"
#include "screens/battles/GamePlayLoadingUIBase.h"
#include "screens/frame/BottomUIBase.h"
#include "screens/frame/Screens.h"
#include "screens/frame/StepTargets.h"
#include "system/Compression.h"
#include "system/Device.h"
#include "tests/screens/Screens.h"
#include "ui/display/UIText.h"

namespace karvo {
namespace {

using B = BottomUIBase;

// Checks the hangar's bottom menu and what is shown around it: marks, stacked buttons, the small
// advisor, loading tips, tutorial targets and the download of tank files. Hangar opens the menu
// and lets it settle before a test begins, so that menu() can rely on the instance being there.
// Tests then change shared state, such as OwnedTanks, configuration() or the clock of world, and
// let frames pass before they read the views. Downloads starts the download once the menu is open,
// and its answer() serves one request at a time.
class Hangar : public Screens {
 protected:
  void SetUp() override {
    Screens::SetUp();
    // A skip in the base ends the base's SetUp and not this one, so without this check the menu
    // would be opened on screens that were not set up.
    if (IsSkipped()) return;
    lobbyUI->enterBottomUI();
    settle();
  }
  B& menu() { return *B::instance(); }
  UIView& mark(size_t button) { return menu().buttons()[button]->at("update"); }
};

TEST_F(Hangar, UpgradesAreMarkedWhenOneIsDoneOrCanBePaid) {
  auto running = std::make_shared<XMO_Upgrade_Price_list_info>();
  running->type_id = 1;
  running->is_started = 1;
  auto other = std::make_shared<XMO_Upgrade_Price_list_info>(*running);
  other->type_id = 2;
  OwnedTanks::instance().upgrades = {running, other};
  OwnedTanks::instance().canShowFundsEnough = false;
  auto countdowns = std::make_shared<TankRmnants>(1, 0);
  OwnedTanks::instance().remnant_seconds = {countdowns};
  EXPECT_EQ(B::upgradeMark(), B::UPGRADE_NONE) << "without a countdown nothing is finished";
  // 5000 is the time left: at first the upgrade still runs and nothing is marked, and the 6000 by
  // which the clock moves below carries it past its end.
  countdowns->upgrade_remnants.emplace_back(1, 2, 5000, 60000);
  frames(1);
  EXPECT_FALSE(mark(1).visible());
  world.clock.advance(6000);
  frames(2);
  EXPECT_TRUE(mark(1).visible());
  EXPECT_TRUE(mark(1).at("update_prompt").visible());
  OwnedTanks::instance().canShowFundsEnough = true;
  frames(1);
  EXPECT_TRUE(mark(1).at("up_image").visible());
  EXPECT_FALSE(mark(1).at("update_prompt").visible());
}

TEST_F(Hangar, StateButtonsStackWithoutGaps) {
  auto& pattern = menu().at("pattern_cd_button");
  auto& decal = menu().at("decal_cd_button");
  auto& download = menu().at("downloading_button");
  download.setVisible(true);
  frames(1);
  // The other two buttons are hidden, so the place must be the same as if they did not exist; room
  // kept for either would move this one away from 185.
  EXPECT_EQ(download.alignPointY(), 185);
  EXPECT_FALSE(pattern.visible());
  EXPECT_FALSE(decal.visible());
  menu().onFullButtonClicked();
  frames(1);
  EXPECT_FALSE(download.visible());
}

TEST_F(Hangar, TheTopBarComesBackWithTheNextScreen) {
  menu().onFullButtonClicked();
  frames(40);
  EXPECT_LT(top().absY(), -50);
  lobbyUI->enterMainUI();
  settle();
  frames(40);
  EXPECT_FALSE(top().isCamera);
  EXPECT_EQ(top().absY(), 0);
}

TEST_F(Hangar, TheAdvisorStaysForThreeSecondsOrUntilATouch) {
  const auto say = [&] {
    menu().showAvatarSmall(AvatarSmallUIBase::NORMAL_MODE, "KEY", {}, menu());
    settle();
    frames(8);
  };
  const auto* bubble = "avatar_small";
  say();
  EXPECT_EQ(menu().at(bubble).x(), -10);
  // With the 8 frames of say(), 78 have passed here and 103 after the next wait, so the three
  // seconds must end between the two.
  frames(70);
  EXPECT_TRUE(menu().child(bubble));
  frames(25);
  EXPECT_FALSE(menu().child(bubble));

  say();
  UITouch touch(0, {300, 300}, UITouchPhase::BEGAN, menu().shared_from_this());
  NotifyCenter::instance()->notifyTouchEvent(&touch);
  NotifyCenter::instance()->notifyTouchEvent(&touch);
  frames(8);
  EXPECT_FALSE(menu().child(bubble));
}

TEST_F(Hangar, SizesAreShort) {
  EXPECT_EQ(downloadSizeText(512'000), "500K");
  // 1'048'575 / 1024 is 1023.99, which is cut and not rounded to 1024K; one byte more makes the
  // first whole M.
  EXPECT_EQ(downloadSizeText(1'048'575), "1023K");
  EXPECT_EQ(downloadSizeText(1'048'576), "1.00M");
  EXPECT_EQ(downloadSizeText(5'242'880), "5.00M");
}

TEST_F(Hangar, TipsAreDrawnFromAllThatThereAre) {
  // tipKey draws a number whenever it needs one, and here takes it from the front of the list. A
  // test has to give as many as are drawn, for front() of an empty vector is undefined.
  const auto tip = [](std::vector<double> chances) {
    return GamePlayLoadingUIBase::tipKey([&chances] {
      const double next = chances.front();
      chances.erase(chances.begin());
      return next;
    });
  };
  EXPECT_EQ(tip({0.99}), "LOADING_TIPS_1") << "their number is not known";
  LTOption::setCurrentLanguageCode("en");
  table("string_en", R"([{"keyword": "LOADING_TIPS_MAX", "en": "20"}])");
  LTOption::setLTDictionary();
  // The keys fit 2 + floor(chance * 19) for a maximum of 20: 0.01 gives 2, 0.99 gives 18 + 2 = 20,
  // and 0.73 gives 13 + 2 = 15.
  EXPECT_EQ(tip({0.01}), "LOADING_TIPS_2");
  EXPECT_EQ(tip({0.99}), "LOADING_TIPS_20");
  configuration().isAndroidDevice = true;
  EXPECT_EQ(tip({0.73}), "LOADING_TIPS_15_ANDROID");
  configuration().PACKAGE_PLATFORM = 1;
  // 0.73 leads to tip 15 again, which this edition does not show, so a second number is drawn: 0.5
  // gives 9 + 2 = 11.
  EXPECT_EQ(tip({0.73, 0.5}), "LOADING_TIPS_11") << "a channel's edition has another store";
}

TEST_F(Hangar, TheBackKeyAsksToLeaveWhileTheGameLoads) {
  configuration().isAndroidDevice = true;
  using Background = UIViewManager::LoadingBackground;
  for (const auto background : {Background::Splash, Background::GamePlay}) {
    UIViewManager::instance()->createLoading(background, 1);
    settle();
    key(Key::Escape);
    EXPECT_EQ(presenter->answer(false), "EXIT_GAME");
    UIViewManager::instance()->destoryLoading();
    frames(1);
  }
}

TEST_F(Hangar, TutorialsFindTheControlsThatAreThere) {
  const auto battle = findStepTarget(StepControl::BattleButton);
  ASSERT_TRUE(battle);
  EXPECT_EQ(battle->control, menu().buttons()[4]);
  const Rectangle button = battle->control->absRect();
  EXPECT_EQ(battle->bright.x, button.x + 3);
  EXPECT_EQ(battle->bright.width, button.width - 6);
  EXPECT_FALSE(findStepTarget(StepControl::NextButton)) << "the main screen is not there";
  EXPECT_TRUE(findStepTarget(StepControl::BackButton)->isWhite);

  for (const auto control : {StepControl::TaskButton, StepControl::SecondBattleButton}) {
    EXPECT_FALSE(findStepTarget(control));
  }
  table("map_info", R"([{"map_id": 9}, {"map_id": 1, "name": "a", "sale_in": 7, "resource_conf": "Death.png"}])");
  lobbyUI->enterBattleUI();
  settle();
  EXPECT_EQ(findStepTarget(StepControl::TaskButton)->control->name(), "task_button");
  EXPECT_EQ(findStepTarget(StepControl::SecondBattleButton)->control->name(), "battle_button");
  EXPECT_TRUE(findStepTarget(StepControl::TechEquip));
}

// ---- The tanks' textures arrive while the player is in the hangar

class Downloads : public Hangar {
 protected:
  // The fixture is constructed before SetUp runs, so these facts are in place by the time the
  // lobby's menu is opened.
  Downloads() {
    configuration().isAndroidDevice = true;
    configuration()._updateIp = "update";
    world.app.create<Device>("android-arm");
    world.hooks.currentReachabilityStatus = [] { return "ReachableViaWiFi"; };
  }
  void SetUp() override {
    Hangar::SetUp();
    if (IsSkipped()) return;
    ControllerTanks().start();
    answer(R"({"version": 9, "url_root": "http://update/", "package_count": 4, "file_count": 6, "file_size": 6000})");
    Value::Object list;
    for (const auto& [tank, files] :
         std::map<std::string, int>{{"badger", 3}, {"bison", 1}, {"boar", 1}, {"lynx", 1}}) {
      Value::List rows;
      for (int i = 0; i < files; ++i) {
        // The sum is that of the body which the test later answers with, so a file matches its
        // entry in the list. The 3 + 1 + 1 + 1 rows of 1000 agree with the file_count and
        // file_size announced above.
        rows.push_back(Value::List{md5(bytesOf("picture")), fmt::format("{}/{}", tank, i), 1000});
      }
      list.emplace_back(tank, std::move(rows));
    }
    answer(writeJson(std::move(list)));
  }
  void answer(const std::string& content) {
    for (int i = 0; i < 10 && world.network.requests.empty(); ++i) frames(1);
    ASSERT_EQ(world.network.requests.size(), 1u);
    // The request is taken out and the list cleared before done() is called, because done() may
    // lead to the next request, and a later clear() would throw that one away.
    const auto request = std::move(world.network.requests[0]);
    world.network.requests.clear();
    HttpReply reply;
    reply.status = 200;
    reply.body = bytesOf(content);
    request.done(std::move(reply));
    frames(2);
  }
};

TEST_F(Downloads, TheirWindowFollowsThemAndCloses) {
  auto& button = menu().at("downloading_button");
  EXPECT_TRUE(button.visible());
  menu().onDownloadingButtonClicked();
  settle();
  auto* popUp = UIViewManager::instance()->topDialog();
  ASSERT_TRUE(popUp);
  const auto counter = [&] { return popUp->at<UIText>("group/progress_text").text(); };
  EXPECT_EQ(counter(), "1 / 4");
  answer("picture");
  answer("picture");
  EXPECT_EQ(counter(), "1 / 4") << "it changes with the tank, not with every file";
  answer("picture");
  EXPECT_EQ(counter(), "3 / 4");
  // The last file closes the window by itself, so popUp and counter() must not be used after this
  // loop.
  for (int i = 0; i < 3; ++i) answer("picture");
  EXPECT_EQ(UIViewManager::instance()->topDialog(), nullptr);
  EXPECT_FALSE(button.visible());
}

}  // namespace
}  // namespace karvo
