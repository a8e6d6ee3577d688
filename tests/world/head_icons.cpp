/*
 * Tests the icon that floats over another player's tank: its names, health bars, damage numbers
 * and marks. SetUp builds a battle world around a bare HUD and sends it two players as if they had
 * come from the network. The tests then change the second player through his numbers, status and
 * effects, and read the result from the children of his icon. The first player is the one who
 * watches, and hits count as his own when their source is 1.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "engine/graphics/Sprite2D.h"
#include "engine/scene/Scene.h"
#include "net/packet/Battle.h"
#include "tests/ui/Fixture.h"
#include "ui/UISprite.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"
#include "world/battle/BattleHud.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/GameplayWorldNetworkObject.h"
#include "world/battle/Player.h"
#include "world/battle/display/PlayerDisplayObject.h"

namespace karvo {
namespace {

struct EmptyHud : BattleHud {
  EmptyHud() { sprite->setName("hud"); }
  std::shared_ptr<UIView> view() override { return sprite; }
  std::shared_ptr<UISprite> sprite = make<UISprite>();
};

// The game's own layout and pictures over two tanks: Anna's own, and Bob's.
class HeadIcons : public UITest {
 protected:
  HeadIcons() : UITest(KARVO_ROOT) {}
  void SetUp() override {
    if (!std::filesystem::exists(KARVO_ROOT "/assets/layout/head.xml")) GTEST_SKIP() << "content/build makes assets";
    for (const char* sheet : {"base", "en"}) {
      LTOption::setStyleSheet(textOf(*readFile(KARVO_ROOT "/assets/ui/style/" + std::string(sheet) + ".json")));
    }
    auto hud = std::make_shared<EmptyHud>();
    window->addChild(hud->sprite);
    world = std::make_unique<GameplayWorld>(
        std::make_shared<Scene>(),
        BattleParts{.hud = [hud](GameplayWorld&) { return hud; },
                    .player = [](Player& player) { return std::make_unique<PlayerDisplayObject>(player); }});
    world->initHUD(0);
    for (uint32_t id : {1, 2}) {
      auto info = std::make_shared<XMO_BC_StaticPlayerInfo>();
      info->id = id, info->isOwer = id == 1, info->role_id = id, info->defaultHP = 100;
      // The nickname looks like a placeholder for translated text on purpose: the icon has to show
      // it letter by letter and not fill it in.
      info->nickname = "#{nickname}", info->army_id = 3, info->army_name = "Wolves";
      world->network().onDataReceived(info);
    }
    settle();
    icon = hud->sprite->child("head2");
    ASSERT_TRUE(icon);
    EXPECT_FALSE(hud->sprite->child("head1")) << "one's own tank needs none";
    bob().tank().numbers.setHP(100);
  }
  // GoogleTest calls this after a skipped SetUp too, and then there is no world.
  void TearDown() override {
    if (world) world->dispose();
  }

  Player& bob() { return *world->getPlayer(2); }
  void hit(double damage, int byWhom) {
    bob().tank().numbers.hittedByMe = byWhom == 1;
    bob().tank().numbers.hitted(damage, byWhom, true);
  }
  std::vector<std::string> damages() const {
    std::vector<std::string> all;
    for (const auto& one : icon->children()) {
      if (one->name().starts_with("text")) all.push_back(dynamic_cast<UIText&>(*one).text());
    }
    return all;
  }
  bool isVisible(const char* mark) const { return icon->at(mark).visible(); }
  double fill(const char* bar) const { return icon->at<UIImage>(bar).sprite2D()->horizontalPercent(); }

  std::unique_ptr<GameplayWorld> world;
  UIView* icon = nullptr;
};

TEST_F(HeadIcons, NamesArePlainText) {
  EXPECT_EQ(icon->at<UIText>("head_text").text(), "#{nickname}");
  EXPECT_EQ(icon->at<UIText>("head_legion_text").text(), "[Wolves]");
}

TEST_F(HeadIcons, DamageByThePlayerRisesAsANumber) {
  using testing::ElementsAre;
  // The health falls from 100 to 80, but the blow came from 3 and not from the player, so no
  // number rises.
  hit(20, 3);
  EXPECT_DOUBLE_EQ(fill("head_health"), 0.8);
  EXPECT_THAT(damages(), ElementsAre());
  hit(50, 1);
  bob().displayObject().setIconLayer(53);
  for (const auto& one : icon->children()) {
    const auto* text = dynamic_cast<UIText*>(one.get());
    if (!text) continue;
    EXPECT_EQ(text->renderLayer(), text->name().starts_with("text") ? 90u : 53u) << "names cover it";
  }
  frame(0.5);
  bob().displayObject().applyEffect(SPECIAL_EFFECT_TYPE::CRITICAL_STRIKE);
  // Only 30 health is left after the 50. The number still says 45, while the bar stops at 0.
  hit(45, 1);
  EXPECT_THAT(damages(), ElementsAre("50", LTString("FIELD_CRITICAL") + "45")) << "the whole of a deadly hit";
  EXPECT_EQ(fill("head_health"), 0);
  EXPECT_TRUE(bob().displayObject().specEff_critical_strike()) << "the burst is still to be heard";
  hit(45, 1);
  EXPECT_FALSE(bob().displayObject().specEff_critical_strike());
  // The first number is now 1.1 seconds old and gone, and the critical one, at 0.6, is still on
  // its way. The hit on the tank without health added none.
  frame(0.6);
  EXPECT_EQ(damages().size(), 1u);
  // Gone in the middle of its way.
  world->removePlayer(2);
  frame(1);
}

TEST_F(HeadIcons, RevengeOutranksTheOfflineMark) {
  auto& events = *NotifyCenter::instance();
  bob().setStatus(PLAYER_STATUS_TYPE::ROBOT_MANAGED_PLAYER);
  EXPECT_TRUE(isVisible("offlineflag"));
  events.notifyRevengeEvent(2);
  EXPECT_TRUE(isVisible("revenge"));
  EXPECT_FALSE(isVisible("offlineflag"));
  // -1 names no player, so the revenge mark goes. The offline state was kept underneath and shows
  // again without another setStatus.
  events.notifyRevengeEvent(-1);
  EXPECT_FALSE(isVisible("revenge"));
  EXPECT_TRUE(isVisible("offlineflag"));
}

TEST_F(HeadIcons, ARepairShowsWhereItWillEnd) {
  auto& display = bob().displayObject();
  display.applyEffect(SPECIAL_EFFECT_TYPE::REPAIR_PACKAGE);
  EXPECT_TRUE(isVisible("head_health_change"));
  EXPECT_EQ(fill("head_health_change"), 0);
  // The bar was empty until this told it the goal: 70 of 100 health fills it to 0.7.
  bob().applyEffect(EFFECT_TYPE::ADD_HP, 5, 70, 30, 30);
  EXPECT_DOUBLE_EQ(fill("head_health_change"), 0.7);
  display.unapplyEffect(SPECIAL_EFFECT_TYPE::REPAIR_PACKAGE);
  EXPECT_FALSE(isVisible("head_health_change"));
}

}  // namespace
}  // namespace karvo
