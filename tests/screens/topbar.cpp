// What the top bar shows, and how it moves.
#include "engine/graphics/Sprite2D.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/chat/ChatTimes.h"
#include "lobby/clan/Corps.h"
#include "lobby/garage/Energy.h"
#include "screens/frame/BottomUIBase.h"
#include "screens/frame/ExclamationButtonUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "tests/screens/Screens.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"

namespace karvo {
namespace {

using testing::ElementsAre;

class TopBar : public Screens {
 protected:
  void SetUp() override {
    Screens::SetUp();
    // A skip in the base's SetUp() only leaves that function, so without this check the rest would
    // go on without what the base prepares.
    if (IsSkipped()) return;
    lobbyUI->enterMainUI();
    settle();
    // Forty frames let the opening movement end. The sounds are cleared afterwards, so each test
    // counts from none.
    frames(40);
    sounds.clear();
  }
  // Reads the text whether or not it is visible.
  std::string text(const char* view) { return top().at<UIText>(view).text(); }
  double exp() { return top().at<UIImage>("exp_bar").sprite2D()->horizontalPercent(); }
  // The levels shown one after the other, and the end of the bar.
  std::vector<std::string> levels(int count) {
    // Begins with the level on show and adds a text only when it changes, looking after every
    // single frame so that a level shown briefly is not missed. The frames it runs count as time
    // for the bar too.
    std::vector<std::string> seen{text("level_text")};
    for (int i = 0; i < count; ++i) {
      frames(1);
      if (text("level_text") != seen.back()) seen.push_back(text("level_text"));
    }
    return seen;
  }
};

// Levels begin at 0, 10, 20, 30, 40 and 50 kills; 6 is the top.
TEST_F(TopBar, EachLevelWonGlowsOnce) {
  // Level 2 reaches from 10 to 20 kills, so 12 fill (12 - 10) / 10 = 0.2 of the bar.
  PlayerAccount::instance().setExp(12, 2);
  frames(60);
  EXPECT_NEAR(exp(), 0.2, 0.01);
  sounds.clear();

  // The jump from level 2 to 5 wins three levels, so three sounds are due, and 45 ends halfway
  // between 40 and 50. The record is checked before a frame runs, the bar only after its way
  // through every level.
  PlayerAccount::instance().setExp(45, 5);
  EXPECT_EQ(player().level, 5u) << "the record knows at once";
  EXPECT_EQ(player().requirement, 50u);
  EXPECT_THAT(levels(250), ElementsAre("TOP_LVL2", "TOP_LVL3", "TOP_LVL4", "TOP_LVL5"));
  EXPECT_EQ(std::ranges::count(sounds, "level_up"), 3);
  EXPECT_NEAR(exp(), 0.5, 0.01);

  sounds.clear();
  // Within one level the bar sets out from 0.5 and is still short of 0.6 after a frame; it ends at
  // 0.8 without a sound.
  PlayerAccount::instance().setExp(48);
  frames(1);
  EXPECT_LT(exp(), 0.6) << "what was won moves the bar";
  frames(60);
  EXPECT_NEAR(exp(), 0.8, 0.01);
  EXPECT_THAT(sounds, testing::IsEmpty());

  // 70 kills lie beyond the last beginning at 50. No next level is there to measure against, so
  // the bar is exactly full.
  PlayerAccount::instance().setExp(70, 6);
  frames(120);
  EXPECT_EQ(text("level_text"), "TOP_LVL6");
  EXPECT_EQ(exp(), 1) << "the top level's bar is full";
}

TEST_F(TopBar, ASecondGainDuringAGlowCountsNoLevelTwice) {
  PlayerAccount::instance().setExp(5, 1);
  frames(60);
  sounds.clear();
  PlayerAccount::instance().setExp(15, 2);
  while (sounds.empty()) frames(1);
  // The loop above stops at the first sound, so five frames later the glow for level 2 is still
  // under way when the second gain comes. It must only move the bar on to (18 - 10) / 10 = 0.8.
  frames(5);
  PlayerAccount::instance().setExp(18, 2);
  frames(120);
  EXPECT_EQ(text("level_text"), "TOP_LVL2");
  EXPECT_NEAR(exp(), 0.8, 0.01);
  PlayerAccount::instance().setExp(4'000'000'000u, 90);  // a level that the table lacks
  frames(300);
  EXPECT_EQ(text("level_text"), "TOP_LVL6");
}

TEST_F(TopBar, EnergyIsARingOfCellsInOneColour) {
  struct Case {
    uint32_t most, energy;
    const char* color;
  };
  // The cases sit at the edges of the colours: 6 of 10 and 7 of 12 are just above half, 5 of 10
  // and 6 of 12 exactly half, and 3 of 12 a quarter. With no energy no cell is lit, so that colour
  // is never compared.
  for (auto& one : {Case{10, 10, "Green"},
                    {10, 6, "Green"},
                    {10, 5, "Yellow"},
                    {10, 2, "Red"},
                    {10, 0, ""},
                    {12, 7, "Green"},
                    {12, 6, "Yellow"},
                    {12, 3, "Red"}}) {
    SCOPED_TRACE(fmt::format("{} of {}", one.energy, one.most));
    // The maximum goes in first because it decides which ring is shown. No frame runs before the
    // checks, so the ring has to follow setEnergy() at once.
    Energy::instance().energyPrice = make<XMO_Energy_Price>(fmt::format(R"({{"energy_max": {}}})", one.most));
    Energy::instance().setEnergy(one.energy);
    const std::string ring = "energy" + std::to_string(one.most);
    EXPECT_TRUE(top().at(ring).visible());
    EXPECT_FALSE(top().at(one.most == 10 ? "energy12" : "energy10").visible());
    // Only visible cells are compared with their picture, such as Energy_10_Green_1.png; their
    // number must equal the energy.
    uint32_t lit = 0;
    for (uint32_t i = 1; i <= one.most; ++i) {
      auto& cell = top().at<UIImage>(ring + "/energy_" + std::to_string(i));
      if (!cell.visible()) continue;
      ++lit;
      EXPECT_EQ(cell.filename, fmt::format("Energy_{}_{}_{}.png", one.most, one.color, i));
    }
    EXPECT_EQ(lit, one.energy);
  }
}

TEST_F(TopBar, RanksTellWhatIsMissing) {
  // The next rank needs 200, so with 199 the text tells the 1 that is missing, not the score.
  PlayerAccount::instance().setScore(199, 2);
  EXPECT_EQ(text("rank_text"), "1 \uFDEF") << "with the sign of what is missing";
  EXPECT_EQ(player().exploit_next, 200u);
  PlayerAccount::instance().setScore(450, 4);
  EXPECT_EQ(text("rank_text"), "450 \uFDEF") << "the top rank shows the total";
  EXPECT_FALSE(top().at("rank_up").visible());
  // A rank far beyond the table is brought down to the highest, 4.
  PlayerAccount::instance().setScore(450, 4'000'000'000u);
  EXPECT_EQ(player().rank_level, 4u);
}

TEST_F(TopBar, VipTimeCountsDownBehindTheDiamonds) {
  EXPECT_FALSE(top().at("vip_icon").visible());
  // The time runs from the call on, so after one frame fewer than 45 seconds are left and 44 whole
  // ones are shown.
  PlayerAccount::instance().setVipInfo(45);
  frames(1);
  EXPECT_TRUE(top().at("vip_icon").visible());
  EXPECT_EQ(text("vip_countdown"), "44s");
  PlayerAccount::instance().setVipInfo(0);
  frames(1);
  EXPECT_FALSE(top().at("vip_icon").visible());
}

TEST_F(TopBar, TheFullViewHidesTheMenusAndShutsTheirButtons) {
  lobbyUI->enterBottomUI();
  settle();
  auto& menu = *BottomUIBase::instance();
  menu.onFullButtonClicked();
  frames(30);
  // The bar has moved up by its own height, give or take one pixel.
  EXPECT_LE(top().y(), -top().height() + 1);
  EXPECT_GE(menu.at("scrollbar").y(), 720);
  EXPECT_TRUE(menu.at("back_button").visible());
  EXPECT_FALSE(menu.at("full_button").visible());
  // The handlers are called directly although their buttons are out of view. None may open
  // anything or bring up a message, which the empty answer() shows.
  menu.onGarageButtonClicked();
  menu.onTaskButtonClicked();
  top().onEnergyButtonClicked();
  top().onStoreButtonClicked();
  EXPECT_EQ(presenter->answer(), "");
  EXPECT_TRUE(lobbyUI->isShown(ExhibitionUIBase::BOTTOM_UI_STR));

  key(Key::Escape);
  frames(30);
  EXPECT_EQ(top().y(), 0);
  EXPECT_FALSE(menu.at("back_button").visible());
  EXPECT_TRUE(menu.at("task_button").visible());
  EXPECT_TRUE(lobbyUI->isShown(ExhibitionUIBase::BOTTOM_UI_STR)) << "the key left the full view only";
}

// ---- News of the clan

TEST_F(TopBar, OwnAndOldMessagesAreNoNews) {
  ChatTimes::instance().lastViewLegionMessages = 1'750'000'000'000;  // 2025-06-15 15:06:40 UTC
  const auto say = [&](uint32_t sender, const char* time) {
    Corps::instance().legion_messages.emplace_back(
        make<XMO_Army_Message>(fmt::format(R"({{"sender_id": {}, "send_time": "{}"}})", sender, time)));
  };
  say(8, "2025-06-15 15:06:40");
  say(8, "no date");
  say(7, "2025-06-15 16:00:00");  // the player's own
  // None counts: the first is of the very second of the last look and not later, the second has no
  // readable time, and the third is from the player.
  EXPECT_EQ(ExclamationButtonUIBase::hasNewMessage(), 0u);
  say(8, "2025-06-15 15:06:41");
  // Player 7 is the sender here as well, yet an arena message of type 3 counts. Together with the
  // one from 15:06:41 that makes two.
  Corps::instance().legion_messages.emplace_back(
      make<XMO_Legion_Arena_Message>(R"({"sender_id": 7, "msg_type": 3, "send_time": "2025-06-15 16:00:00"})"));
  EXPECT_EQ(ExclamationButtonUIBase::hasNewMessage(), 2u) << "somebody joined the player's team";
}

}  // namespace
}  // namespace karvo
