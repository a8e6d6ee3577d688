// What the advisor asks, the countries, and the lock of the tutorials.
#include "lobby/GameTables.h"
#include "lobby/progress/GameStepManager.h"
#include "media/display/DisplayShape.h"
#include "screens/advisor/AvatarUIBase.h"
#include "screens/advisor/CountryUIBase.h"
#include "screens/advisor/ShowHLBorder.h"
#include "screens/advisor/StepLock.h"
#include "screens/frame/BottomUIBase.h"
#include "screens/frame/MainUIBase.h"
#include "tests/screens/Screens.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIInputText.h"

namespace karvo {
namespace {

using A = AvatarUIBase;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Opens the advisor as a dialog and works on whatever dialog is on top, so a test can follow the
// way from the advisor to the countries and back with the same helpers.
class Advisor : public Screens {
 protected:
  // The mode decides what is asked and which checks the answer must pass; the country is the one
  // preset before the player picks another.
  void ask(uint32_t mode, const std::string& country = {}) {
    auto* views = UIViewManager::instance();
    views->createThisDialog(views->createAvatar(
        {.valueKey = "KEY", .value = std::make_shared<StyledText>(), .mode = mode, .country = country}));
    settle();
  }
  template <class PopUp>
  PopUp* shown() const {
    // Gives null if another kind of dialog is on top, so the tests also use it to ask which dialog
    // is open.
    return dynamic_cast<PopUp*>(UIViewManager::instance()->topDialog());
  }
  // Needs the advisor on top, since the pointer is not checked. Tests that may have lost it assert
  // shown<A>() first.
  A& advisor() const { return *shown<A>(); }
  // Replaces the whole text, unlike the field's own type(), and runs a frame so that the ok button
  // can follow.
  void type(const std::string& text) {
    advisor().at<UIInputText>("group/nametext").textField().setText(text);
    frames(1);
  }
  void tap(const std::string& button) {
    const auto* popUp = UIViewManager::instance()->topDialog();
    popUp->at<UIButton2D>("group/" + button).onButtonClicked();
    settle();
  }
  void tapOutside() {
    // The press and the release come in separate frames, near the corner of the window.
    for (const auto phase : {PointerPhase::Down, PointerPhase::Up}) {
      InputController::instance()->onPointer({phase, 0, 5, 5, true});
      frames(1);
    }
    settle();
  }
};

// A tap straight after the opening is ignored, while one that comes 16 frames later closes the
// dialog. The callback must run once for each closing, whether by tap or by Escape, hence the
// counts 1 and 2.
TEST_F(Advisor, SpeaksUntilATouch) {
  int dismissed = 0;
  auto* views = UIViewManager::instance();
  const auto say = [&] {
    views->createThisDialog(views->createAvatar(
        {.valueKey = "KEY", .value = std::make_shared<StyledText>(), .mode = 1, .callback = [&] { ++dismissed; }}));
    settle();
  };
  say();
  tapOutside();
  EXPECT_TRUE(shown<A>()) << "nobody has read it yet";
  frames(16);
  tapOutside();
  EXPECT_FALSE(shown<A>());
  EXPECT_EQ(dismissed, 1);
  say();
  key(Key::Escape);
  EXPECT_FALSE(shown<A>());
  EXPECT_EQ(dismissed, 2);
}

// Each row types one text in one mode and tells whether the ok button is blocked while typing,
// which dialog refuses the text and what reaches the server. A clan name that is too short leaves
// the button enabled and is refused after the click, and an empty signature is a valid one.
TEST_F(Advisor, SendsOnlyWhatIsAllowed) {
  const struct {
    uint32_t mode;
    std::string text, fault;  // the dialog that refuses it
    std::string sent;
    bool isWarned;  // while it is typed
  } cases[] = {
      {A::CHANGE_PLAYER_MODE, "Al", "DIALOG_NICKNAME_ILLEGAL_LESS", "", true},
      {A::CHANGE_PLAYER_MODE, "AbrahamLincoln", "DIALOG_NICKNAME_ILLEGAL_MORE", "", true},
      {A::CHANGE_PLAYER_MODE, "Ada", "", R"(UserInfo_Change {"role_nickname":"Ada","nationality":"NZ"})", false},
      {A::CHANGE_LEGION_MODE, "Al", "ARMY_CREAT_NAME_SHORT", "", false},
      {A::CHANGE_LEGION_MODE, "Wolves", "", R"("Wolves")", false},
      {A::CHANGE_LEGION_ANNOUNCEMENT_MODE, std::string(61, 'a'), "DIALOG_ANNOUNCEMENT_ILLEGAL_MORE", "", true},
      {A::CHANGE_PLAYER_SIGNATURE_MODE, std::string(61, 'a'), "DIALOG_SIGNATURE_ILLEGAL_MORE", "", true},
      {A::CHANGE_PLAYER_SIGNATURE_MODE, "", "", R"("sign_info":"")", false},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(fmt::format("mode {}: {}", c.mode, c.text));
    ask(c.mode, "NZ");
    // Empties the list of messages, so that the ones read below come from the click.
    sent();
    type(c.text);
    EXPECT_EQ(advisor().at<UIButton2D>("group/ok").isDisabled(), c.isWarned);
    // Called directly and not through the button, so the check behind a disabled button is tested
    // as well.
    advisor().onOkClicked();
    frames(1);
    EXPECT_EQ(presenter->answer(), c.fault);
    const auto messages = sent();
    if (c.sent.empty()) {
      EXPECT_THAT(messages, IsEmpty());
    } else {
      EXPECT_THAT(messages, Contains(HasSubstr(c.sent)));
    }
    // The next case must not meet the dialogs or the requests of this one.
    UIViewManager::instance()->clear();
    GameDataManager::instance().cleanAllRequest();
  }
}

// The field opens with NEW_NICKNAME in it. With a keyboard the first key replaces that, while on a
// touch screen the letters are added at its end.
TEST_F(Advisor, WhoHasAKeyboardTypesOverTheSuggestedName) {
  using Controller = Configuration::Controller;
  GameStepManager::instance().currentRookieStepName(GAMESTEP::NAME);
  for (const auto& [controller, typed] :
       {std::pair(Controller::Keyboard, "Ada"), {Controller::Touch, "NEW_NICKNAMEAda"}}) {
    configuration().controllerType = controller;
    ask(A::NAMED_MODE);
    auto& field = advisor().at<UIInputText>("group/nametext").textField();
    field.type("Ada");
    EXPECT_EQ(field.text(), typed);
    UIViewManager::instance()->clear();
  }
}

// The refusal shows its own dialog, but the advisor stays below it with the typed name. Enter then
// stands in for the ok button, and the server's good answer closes the advisor.
TEST_F(Advisor, ATakenNameStaysWhereItWasTyped) {
  ask(A::CHANGE_PLAYER_MODE);
  type("Ada");
  advisor().onOkClicked();
  push<XMO_UserInfo_Change_Failed>(R"({"failed_description": "SERVER_ERROR_NAME_TAKEN"})");
  settle();
  EXPECT_EQ(presenter->answer(), "SERVER_ERROR_NAME_TAKEN");
  ASSERT_TRUE(shown<A>());
  EXPECT_EQ(advisor().at<UIInputText>("group/nametext").textField().text(), "Ada");

  advisor().at<UIInputText>("group/nametext").textField().handleKey({Key::Enter, true, false});
  push<XMO_UserInfo_Change>(R"({"role_nickname": "Ada", "nationality": "DE"})");
  settle();
  EXPECT_FALSE(shown<A>());
}

TEST_F(Advisor, NobodyLeavesTheTutorialWithoutAName) {
  GameStepManager::instance().currentRookieStepName(GAMESTEP::NAME);
  ask(A::NAMED_MODE);
  // Longer than the 16 frames after which a tap closes the speaking advisor, so the tap below is
  // not ignored for coming too early.
  frames(20);
  tapOutside();
  key(Key::Escape);
  ASSERT_TRUE(shown<A>());
  EXPECT_THAT(sounds, testing::Not(Contains("clicked")));
  EXPECT_EQ(advisor().at<UIInputText>("group/nametext").textField().text(), "NEW_NICKNAME");
}

TEST_F(Advisor, TheWayThroughTheCountriesKeepsTheName) {
  table("zone", R"([{"zone_id": 1, "name": "ZONE_1"}, {"zone_id": 2, "name": "ZONE_2"}])");
  table("nationality", R"([{"code": "DE", "zone_id": 1, "name": "A"}, {"code": "JP", "zone_id": 2, "name": "B"},
                           {"code": "KR", "zone_id": 2, "name": "C"}])");
  // The rows of both tables must be in place before they are bound.
  GameTables::bind();
  // A country unlike NZ and KR, so that the last check can tell where its answer comes from.
  PlayerAccount::player()->nationality = "IF";
  const auto row = [&](int number) {
    shown<CountryUIBase>()
        ->at<UIButton2D>(fmt::format("group/content_group/content/country_button_{}", number))
        .onButtonClicked();
    settle();
  };
  // A failed ASSERT leaves this lambda and not the test.
  const auto expectBack = [&](const std::string& country) {
    ASSERT_TRUE(shown<A>());
    EXPECT_EQ(advisor().country(), country);
    EXPECT_EQ(advisor().mod(), A::CHANGE_PLAYER_MODE);
    EXPECT_EQ(advisor().at<UIInputText>("group/nametext").textField().text(), "Ada");
  };
  ask(A::CHANGE_PLAYER_MODE, "NZ");
  type("Ada");
  tap("country");
  // Row 1 of the zones opens zone 2, whose rows are JP and KR. Row 0 picks JP, row 1 then replaces
  // it with KR, and confirm takes KR back to the advisor.
  row(1);
  row(0);
  row(1);
  tap("confirm");
  expectBack("KR");

  tap("country");
  // This opens zone 1. The first cancel leads back to the zones and the second to the advisor,
  // which still has KR.
  row(0);
  tap("cancel");
  tap("cancel");
  expectBack("KR");
  tap("country");
  // Confirming without a choice gives the player's own nationality, not the KR picked before.
  tap("confirm");
  expectBack("IF");
}

// ---- The lock

class Lock : public Screens {
 protected:
  void SetUp() override {
    Screens::SetUp();
    lobbyUI->enterBottomUI();
    settle();
  }
  StepLock& lock() { return static_cast<StepLock&>(*StepOverlay::instance()); }
  BottomUIBase& menu() { return *BottomUIBase::instance(); }
  // The indexes of the menu buttons that react to touch; a lock shows as a shorter list.
  std::vector<size_t> usable() {
    std::vector<size_t> found;
    for (size_t i = 0; i < menu().buttons().size(); ++i) {
      if (menu().buttons()[i]->touchable()) found.push_back(i);
    }
    return found;
  }
};

TEST_F(Lock, LeavesOneControl) {
  const auto nodes = [this] { return window->group2D().childNodes()->size(); };
  const size_t before = nodes();
  // Switched off before the lock, so that unlocking can be seen to restore the former state and
  // not simply to enable everything.
  menu().buttons()[3]->setTouchable(false);
  lock().lockExcept(StepControl::UpgradeButton);
  settle();
  // The second lock replaces the first without an unlock in between; if the first one stayed, more
  // than three nodes would be added below.
  lock().lockExcept(StepControl::GarageButton);
  settle();
  EXPECT_THAT(usable(), ElementsAre(0));
  EXPECT_FALSE(top().backButton().touchable());
  EXPECT_EQ(nodes(), before + 3) << "a mask, a fill and a pointer";
  const auto button = menu().buttons()[0]->absRect();
  // The mask has a hole over the button: a point 20 inside it is free, one 20 above its edge is
  // dark.
  EXPECT_FALSE(lock().mask()->covers({button.x + 20, button.y + 20}));
  EXPECT_TRUE(lock().mask()->covers({button.x + 20, button.y - 20}));
  // The back key rests as well.
  key(Key::Escape);
  settle();
  EXPECT_TRUE(BottomUIBase::instance());

  // A dialog is read without the darkness, and answered.
  UIViewManager::instance()->createDialog("key", 1, "title", "text");
  settle();
  EXPECT_FALSE(lock().mask());
  EXPECT_TRUE(UIViewManager::instance()->topDialog()->at("yes").touchable());
  UIViewManager::instance()->destoryThisDialog(UIViewManager::instance()->topDialog());
  settle();
  EXPECT_TRUE(lock().mask());

  lock().unlockExcept();
  frames(1);
  EXPECT_THAT(usable(), ElementsAre(0, 1, 2, 4)) << "one was off before";
  EXPECT_TRUE(top().backButton().touchable());
  EXPECT_EQ(nodes(), before);
}

// The wanted button belongs to another screen. The lock waits and takes hold after that screen
// opens, without a second call.
TEST_F(Lock, WaitsForItsControl) {
  lock().lockExcept(StepControl::NextButton);
  settle();
  EXPECT_EQ(usable().size(), 5u) << "a control that is not there locks nothing";
  lobbyUI->enterMainUI();
  settle();
  frames(2);
  EXPECT_TRUE(lock().mask());
  EXPECT_FALSE(MainUIBase::instance()->buttons()[0]->touchable());
  EXPECT_TRUE(MainUIBase::instance()->buttons()[4]->touchable());
  UIViewManager::instance()->clear();
  // No frame runs in between, so the mask must go together with the screen.
  EXPECT_FALSE(lock().mask());
}

TEST_F(Lock, ARefusedPurchaseLeavesAWayBack) {
  auto& steps = GameStepManager::instance();
  steps.currentRookieStepName(GAMESTEP::BUYTANK);
  GameStepManager::setTipsForGameStep();
  ASSERT_FALSE(top().backButton().visible());
  steps.enterRookieGameStep(GAMESTEP::TO_BUYTANK);
  // The advice has to be dismissed before the lock and its mask appear.
  presenter->dismiss();
  settle();
  ASSERT_TRUE(lock().mask());
  // The step had hidden the back button, so without this release a player who cannot pay would be
  // shut in.
  steps.purchaseRefused();
  frames(1);
  EXPECT_FALSE(lock().mask());
  EXPECT_TRUE(top().backButton().visible());
  EXPECT_FALSE(steps.show_hl_completed());
}

}  // namespace
}  // namespace karvo
