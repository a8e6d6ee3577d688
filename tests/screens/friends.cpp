// The friends' ranking at the side of the lobby.
#include "lobby/HighLights.h"
#include "lobby/RunState.h"
#include "lobby/services/social/FacebookOG2Imp.h"
#include "lobby/services/social/SocialAccount.h"
#include "lobby/services/social/SocialFriends.h"
#include "screens/frame/ExclamationUIBase.h"
#include "screens/social/FaceBookFriendListUI.h"
#include "screens/social/FriendUIBase.h"
#include "tests/screens/Screens.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UILongList2D.h"

namespace karvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

// Each test plays the server itself: sent() yields what the lobby has sent, and reply or push
// feeds the answer in. open() brings up a filled list, whose rows are then reached by entry number
// from 0, the player's own being the last.
class FriendScreen : public Screens {
 protected:
  void SetUp() override {
    Screens::SetUp();
    // A skip in the base class ends only its own SetUp, so this one has to stop by itself.
    if (IsSkipped()) return;
    lobbyUI->enterMainUI();
    settle();
    configuration().SOCIAL_WEB_TEST = true;
    world.app.create<FacebookOG2Imp>();
    settings(R"({"friend_page_num": 50, "facebook_friend_fund_cd": 100, "friend_heart_interval": 2})");
    table("role_level_map", R"([{"level_value": 5, "max_can_obtain_fund": 4000}])");
    // Drops what starting up has sent, as open() demands an exact list of messages.
    sent();
  }
  // The player has the role 7 and stands at the end.
  void open(uint32_t friends, const std::string& first = R"("fund": 400)") {
    // Without this id the screen shows only the login tip, as in AsksForTheLoginFirst, and sends
    // no request.
    RunState::instance().localFacebookID = "me";
    lobbyUI->open(Screen::Friend);
    settleWaiting();
    EXPECT_THAT(sent(), ElementsAre(R"(Facebook_Friends_C2s {"findex":1,"tindex":50})"));
    std::string list = R"({"role_id": 100, "exploit": 9999, )" + first + "}";
    // Starts at 1 because role 100 is already written above. open(3) thus gives the roles 100, 101
    // and 102 in the rows 0 to 2, and role 7 in row 3.
    for (uint32_t i = 1; i < friends; ++i) {
      list += fmt::format(R"(, {{"role_id": {}, "exploit": {}, "fund": 400}})", 100 + i, 9000 - i);
    }
    reply<XMO_Facebook_Friends_S2c>(R"({"nickname": "Ada", "fund": 400, "list": [)" + list + R"(, {"role_id": 7}]})");
    settle();
  }
  // The files are there, but the server has not answered.
  void settleWaiting() {
    // Each round finishes tasks, delivers their results and runs a frame, so work that a frame
    // starts is taken up in the next round. The fixed count ends the loop even while a request
    // stays open.
    for (int i = 0; i < 60; ++i) {
      world.app.find<Tasks>()->finish();
      world.app.find<Tasks>()->deliver();
      frames(1);
    }
  }
  FriendUIBase& screen() { return *FriendUIBase::instance(); }
  UILongList2D& list() { return screen().scrollbar(); }
  // Ask only for an entry that has a row at the moment, since the pointer is used unchecked. A row
  // of another type makes the cast throw.
  FaceBookFriendListUI& row(size_t entry) { return dynamic_cast<FaceBookFriendListUI&>(*list().row(entry)); }
  bool isShown(size_t entry, const char* part) { return row(entry).at(part).visible(); }
};

TEST_F(FriendScreen, AsksForTheLoginFirst) {
  lobbyUI->open(Screen::Friend);
  settle();
  frames(100);
  EXPECT_THAT(sent(), IsEmpty());
  EXPECT_TRUE(screen().at("tip").visible());
  EXPECT_FALSE(screen().at("facebook_logout").visible() || screen().at("my_fund").visible());
}

TEST_F(FriendScreen, AGiftIsCollectedAndItsWaitRunsDownInSight) {
  open(3);
  EXPECT_TRUE(isShown(0, "fund_button"));
  EXPECT_FALSE(isShown(3, "fund_button")) << "the player's own";
  row(0).onFundButtonClicked();
  EXPECT_THAT(sent(), testing::Contains(StartsWith("Facebook_Friends_Obtain_C2s")));
  reply<XMO_Facebook_Friends_Fund_Add_S2c>(R"({"add_money": 400, "cur_money": 1400, "obtain_fund": 400})");
  push<XMO_Facebook_Friends_Change_S2c>(R"({"role_id": 100, "cd": 2, "fund": 400})");
  frames(1);
  EXPECT_TRUE(isShown(0, "time_bar"));
  EXPECT_FALSE(isShown(0, "fund_button"));
  EXPECT_EQ(screen().at<UIText>("my_fund/fund_text").text(), "400 / 4000");
  EXPECT_EQ(player().fund, 1400u);
  // These frames outlast the cd of 2, after which the bar gives way to the button again.
  frames(75);
  EXPECT_FALSE(isShown(0, "time_bar"));
  EXPECT_TRUE(isShown(0, "fund_button"));

  // Whoever has had the most of the day sees when it goes on.
  row(1).onFundButtonClicked();
  // An obtain_fund of 4000 reaches the limit for level 5, so row 2 loses its button too, though
  // nobody tapped it.
  reply<XMO_Facebook_Friends_Fund_Add_S2c>(R"({"add_money": 1, "cd": 9, "obtain_fund": 4000})");
  frames(1);
  EXPECT_TRUE(screen().at("my_cd").visible());
  EXPECT_FALSE(isShown(2, "fund_button"));
  EXPECT_TRUE(isShown(2, "fund_btn_text"));
}

TEST_F(FriendScreen, OnlyRowsInSightExistAndTheOwnOneIsPinned) {
  open(200);
  const double height = list().height();
  // The bound follows the height, not the 201 entries: a height of 680 would allow 10 + 9 = 19
  // rows.
  EXPECT_LE(static_cast<double>(list().rowCount()), std::ceil(height / 68) + 9);
  EXPECT_TRUE(screen().at("my_information").visible());
  list().moveToEntry(200);
  frames(2);
  EXPECT_FALSE(screen().at("my_information").visible()) << "it is in the list";
  EXPECT_GT(list().height(), height);
  list().moveToHead();
  frames(2);
  EXPECT_TRUE(screen().at("my_information").visible());
  EXPECT_EQ(list().height(), height);
}

TEST_F(FriendScreen, AnAccountThatIsPlayedElsewhereIsLoggedOut) {
  open(3);
  push<XMO_Facebook_Friends_Elsewhere_Login_S2c>();
  EXPECT_EQ(presenter->answer(), "FACEBOOK_ERR_CONFLICT");
  EXPECT_FALSE(SocialAccount::hasSocialAccount());
  EXPECT_FALSE(ExclamationUIBase::instance());

  // Nobody listens any more.
  push<XMO_Facebook_Friends_Elsewhere_Login_S2c>();
  EXPECT_EQ(presenter->answer(), "");
}

TEST_F(FriendScreen, ARefusedGiftBuildsTheListAnew) {
  open(3);
  // The first round refuses with an error and a dialog, the second with an empty success and no
  // dialog. Both must ask for the list again.
  for (const char* answer : {"FULL", ""}) {
    row(0).onFundButtonClicked();
    sent();
    if (*answer) {
      reply<XMO_Facebook_Friends_Err_S2c>(R"({"error_str": "FULL"})");
    } else {
      reply<XMO_Facebook_Friends_Fund_Add_S2c>();
    }
    EXPECT_EQ(presenter->answer(), answer);
    settleWaiting();
    EXPECT_THAT(sent(), testing::Contains(StartsWith("Facebook_Friends_C2s")));
    // Role 100 is back in row 0 with a fund, so the next round has a gift to tap.
    reply<XMO_Facebook_Friends_S2c>(R"({"list": [{"role_id": 100, "fund": 5}]})");
    settle();
  }
  // So does a ranking that nobody asked for.
  reply<XMO_Facebook_Friends_S2c>();
  settleWaiting();
  EXPECT_THAT(sent(), testing::Contains(StartsWith("Facebook_Friends_C2s")));
  // Answers the request that the unasked ranking has set off.
  reply<XMO_Facebook_Friends_S2c>();
  settle();
}

}  // namespace
}  // namespace karvo
