/*
 * Runs the lobby's own managers against a host process over sockets and compares what they hold
 * with what the server answers. GameClient puts test doubles in place of the screens, loads the
 * static tables and creates the managers; enterLobby must then succeed before a test does anything
 * else. From there a test either sends single requests through ask, or calls the managers and
 * waits with settle or rest. Host commands change the server's side in between, and their effect
 * has to reach the client before it is compared. Tests of what the server remembers build a
 * further GameClient, which goes through the whole set-up again.
 */
#include <set>

#include "engine/resource/AssetFile.h"
#include "lobby/GameTables.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/game/GameManager.h"
#include "lobby/game/Hooks.h"
#include "lobby/game/LobbySession.h"
#include "lobby/garage/Energy.h"
#include "lobby/garage/GarageManager.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/garage/Remnants.h"
#include "lobby/garage/TechManager.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "tests/lobby/Lobby.h"
#include "tests/server/Client.h"

namespace karvo {
namespace {

using D = GameDataManager;

// The game's own lobby, without screens, on real sockets.
class GameClient : public Client {
 public:
  // Presenter, states and overlay are in place before the hooks are filled and the managers
  // created. The listener for refusals comes last, since it needs the session that
  // SessionManager::createInstance makes.
  explicit GameClient(int port) : Client(port) {
    presenter = &static_cast<TestPresenter&>(app.own<Presenter>(std::make_unique<TestPresenter>()));
    states = &app.create<FiniteStateMachine>();
    for (auto id : {StateId::SplashState, StateId::ExhibitionState, StateId::GameplayState}) {
      // The id is copied because the factory runs later, when the loop variable is gone.
      states->addState(id, [this, id] { return std::make_shared<TestState>(entered[id]); });
    }
    states->enter(StateId::SplashState);
    overlay = &static_cast<TestOverlay&>(app.own<StepOverlay>(std::make_unique<TestOverlay>()));
    fillLobbyHooks();
    for (const char* table :
         {"achievements", "army_icon", "decal_model", "decal_type", "language_list", "map_info", "new_achievement",
          "new_achievement_type", "pattern_model", "role_level_map", "role_rank_map", "super_upgrade_map", "tank_group",
          "tank_model", "tech", "tech_upgrade", "tutorial_battle_mission", "upgrade_map", "upgrade_type"}) {
      // EXPECT rather than ASSERT lets the loop go on, so one run names each table that does not
      // load.
      EXPECT_TRUE(StaticDataMapping::instance()->syncLoadMapping(table)) << table;
    }
    SessionManager::createInstance();
    NotificationManager::createInstance();
    NotifyCenter::createInstance();
    GameManager::createInstance();
    // Replies name their reason in different members, so each message is turned into a value and
    // searched for three names. A success adds no text, which is what lets ask tell the two apart.
    reasons_ = SessionManager::instance()->gamehallSession()->signalMessageArrival.add(
        [this](Connection&, const MessagePtr& message) {
          const auto members = recordToValue(message->kind(), recordOf(*message));
          for (const char* reason : {"failed_description", "err_info", "err_str"}) refusal += members[reason].text();
        });
  }

  // The state is entered even when the wait has run out, so callers have to check the result
  // before they rely on the lobby's data.
  bool enterLobby() {
    LobbySession::instance().login();
    const bool isReady = until([] { return LobbySession::instance().isAllInfomationFinish(); });
    states->enter(StateId::ExhibitionState);
    return isReady;
  }

  // Adds to a network turn one game step of 0.033 seconds, about a thirtieth, and then sends what
  // the session manager has queued. Tests call it inside a wait when the managers have to run for
  // the result to appear.
  void frame() {
    turn();
    GameManager::instance()->update(0.033);
    SessionManager::instance()->flush();
  }

  // "" for a success, the key of a refusal, or that nothing came.
  std::string ask(D::Kind kind, Value::List paras, uint32_t payType) {
    // A reason left by an earlier request or by a message in between would otherwise end the wait
    // at once and be taken for this answer.
    refusal.clear();
    bool isDone = false;
    // Passed for both callbacks, so it tells only that an answer came. Whether that was a refusal
    // shows in the text gathered by the constructor's listener.
    const auto done = [&](const op::Reply&) { isDone = true; };
    D::requestData(kind, true, done, done, std::move(paras), payType);
    // Some refusals run no callback.
    return until([&] { return isDone || !refusal.empty(); }) ? refusal : "silence";
  }

  // Until the requests of managers and their replies are through.
  void settle() {
    // The submission of a tutorial step is looked at apart from the presenter's cover. A later
    // client starts from the step the server has stored, so a submission still under way would
    // make it begin at the old one.
    EXPECT_TRUE(until([this] { return !presenter->isCovered() && !D::instance().isInFlight(D::GAMESTEP_SUBMIT); }));
  }

  // The same, and then long enough for the next tap to be no double tap: those pay for nothing.
  void rest() {
    settle();
    // The 600 milliseconds count from the end of the requests, not from the tap, which is why
    // settle comes first.
    const int64_t end = clockMilliseconds() + 600;
    until([end] { return clockMilliseconds() > end; });
  }

  // These three only point at objects that app owns.
  TestPresenter* presenter = nullptr;
  TestOverlay* overlay = nullptr;
  FiniteStateMachine* states = nullptr;
  std::map<StateId, std::any> entered;
  std::string refusal;

 private:
  // Declared last, so it is destroyed before refusal, to which its callback writes.
  Handle reasons_;
};

// Each test gets a new host and thus players without a past; host comes first because client needs
// its port.
struct Game : testing::Test {
  HostProcess host;
  GameClient client{host.port};
};

TEST_F(Game, ReachesTheLobby) {
  ASSERT_TRUE(client.enterLobby());
  EXPECT_TRUE(LobbySession::instance().haveGetAllInformation());
  EXPECT_TRUE(client.presenter->dialogs.empty());
  EXPECT_EQ(Energy::instance().energyCost(0), 1u) << "the settings have arrived";
}

// Every kind of request once or twice, in an order in which a player could make them.
TEST_F(Game, GetsAnAnswerToEverything) {
  ASSERT_TRUE(client.enterLobby());
  const auto role = std::to_string(RoleManager::currentRoleID());
  // Rows build on those above them, so moving one can change the answers below. Tank 3 is refused
  // for the level, after "level ROLE 20" for the rank, and bought after "rank ROLE 6". Using it
  // still fails until 1800 seconds are skipped and BUY_TANK_HAUL_TYPE has gone through. In the
  // same way a team can be created only once ARMY_CREAT_TYPE has succeeded.
  const struct {
    const char* command;  // for the host, before
    D::Kind kind;
    Value::List paras;
    uint32_t payType;
    std::string expected;
  } steps[] = {
      {"", D::ATTRIBUTE_TYPE, {}, 1, ""},
      {"", D::GAMESTEP_SUBMIT, {"NEW_GAMESTEP_FINISHED"}, 1, ""},
      {"", D::ROLE_FLAG_SUBMIT, {1699}, 1, ""},
      {"", D::USERINFO_CHANGE_TYPE, {"Al", "DE"}, 1, "SERVER_ERROR_NAME_ILLEGAL"},
      {"", D::USERINFO_CHANGE_TYPE, {"Bran\u200Bnok", "DE"}, 1, "SERVER_ERROR_NAME_ILLEGAL"},
      {"", D::USERINFO_CHANGE_TYPE, {"\u3000\u3000", "DE"}, 1, "SERVER_ERROR_NAME_ILLEGAL"},
      {"", D::USERINFO_CHANGE_TYPE, {"Brannok", "DE"}, 1, "SERVER_ERROR_NAME_TAKEN"},
      {"", D::USERINFO_CHANGE_TYPE, {"Ada", "DE"}, 1, ""},
      {"", D::CHANGE_SIGN_INFO, {"Forward!"}, 1, ""},
      {"", D::STATE_REQUEST_TYPE, {false}, 1, ""},
      {"", D::OFFLINE_MESSAGE_TYPE, {}, 1, ""},
      {"", D::PLAYER_LIST_TYPE, {"bran"}, 1, ""},
      {"", D::GC_CHECK_TYPE, {"nobody"}, 1, ""},
      {"", D::GC_CLEAN_TYPE, {"nobody"}, 1, ""},
      {"", D::GET_ROOKIE_FUND, {}, 1, ""},
      {"", D::GET_ROOKIE_DIAMOND, {}, 1, ""},
      {"", D::GET_ROOKIE_DIAMOND, {}, 1, "SERVER_ERROR_UNKNOWN"},
      {"", D::TANK_REQUEST_TYPE, {}, 1, ""},
      {"", D::TANK_BUY_TYPE, {3}, 1, "SERVER_ERROR_LEVEL_TOO_LOW"},
      {"level ROLE 20", D::TANK_BUY_TYPE, {3}, 1, "SERVER_ERROR_RANK_TOO_LOW"},
      {"rank ROLE 6", D::TANK_BUY_TYPE, {3}, 1, ""},
      {"", D::TANK_USE_TYPE, {3}, 1, "SERVER_ERROR_UNKNOWN"},
      {"skip 1800", D::BUY_TANK_HAUL_TYPE, {3}, 1, ""},
      {"", D::TANK_USE_TYPE, {1}, 1, ""},
      {"", D::UPGRADE_REQUEST_TYPE, {}, 1, ""},
      {"", D::UPGRADE_BUY_TYPE, {2}, 1, ""},
      {"", D::UPGRADE_BUY_TYPE, {3}, 1, "SERVER_ERROR_LESS_UPGRADE_THREAD"},
      {"", D::UPGRADE_BUY_TYPE, {2}, 2, ""},
      {"", D::PATTERN_BUY_TYPE, {1}, 1, ""},
      {"", D::PATTERN_USE_TYPE, {0}, 1, ""},
      {"", D::PATTERN_BUY_TYPE, {12}, 1, "SERVER_ERROR_CUP_REQUIRED"},
      {"", D::DECAL_BUY_TYPE, {2}, 1, ""},
      {"", D::DECAL_USE_TYPE, {2}, 1, ""},
      {"", D::ENERGY_REQUEST_TYPE, {}, 1, ""},
      {"", D::ENERGY_BUY_TYPE, {10}, 1, "SERVER_ERROR_ENERGY_FULL"},
      {"energy ROLE 3", D::ENERGY_BUY_TYPE, {10}, 1, ""},
      {"bonus ROLE 0 100", D::BUY_VIP_TYPE, {2}, 1, ""},
      {"", D::DAY_MONTH_CKECK_TYPE, {}, 1, ""},
      {"", D::DAY_MONTH_SIGN_IN_TYPE, {}, 1, ""},
      {"", D::DAY_MONTH_SIGN_IN_TYPE, {}, 1, "SERVER_ERROR_UNKNOWN"},
      {"", D::DAY_CHALLENGE_GET_REWARD_TYPE, {1}, 1, "SERVER_ERROR_UNKNOWN"},
      {"", D::GET_ACHIEVEMENT_TYPE, {}, 1, ""},
      {"", D::GET_ACHIEVEMENT_REWARD_TYPE, {111}, 1, ""},  // the first rank
      {"", D::GET_ACHIEVEMENT_REWARD_TYPE, {111}, 1, "SERVER_ERROR_UNKNOWN"},
      {"", D::BATTLE_REQUEST_TYPE, {}, 1, ""},
      {"", D::BATTLE_JOIN_TYPE, {0, 77, 0}, 1, "SERVER_ERROR_NO_MAP"},
      {"", D::TOP_LIST, {true, 1, 100, 1, 100, 0}, 1, ""},
      {"", D::MAIN_SEASON_LIST, {1, 5}, 1, ""},
      {"", D::ARMY_LIST_TYPE, {""}, 1, ""},
      {"", D::ARMY_SEARCH_TYPE, {"Anvil"}, 1, ""},
      {"", D::LEGION_TEAM_CREATE_TYPE, {1, 0, 1, Value::List{1}}, 1, "SERVER_ERROR_TEAM_CAN_NOT_JOIN"},
      {"", D::ARMY_CREAT_TYPE, {"Iron Tide", 3, 2}, 1, "SERVER_ERROR_NAME_TAKEN"},
      {"", D::ARMY_CREAT_TYPE, {"Adas", 3, 2}, 1, ""},
      {"", D::MY_ARMY_TYPE, {false}, 1, ""},
      {"", D::SET_ARMY_MODE_TYPE, {3, 5}, 1, ""},
      {"", D::CHANGE_ARMY_NOTICE, {"Welcome"}, 1, ""},
      {"", D::LEGIONNAME_CHANGE_TYPE, {"Adas own"}, 1, ""},
      {"", D::ALLOW_JOIN_ARMY_TYPE, {77}, 1, "SERVER_ERROR_UNKNOWN"},
      {"", D::DIFFUSE_JOIN_ARMY_TYPE, {77}, 1, "SERVER_ERROR_UNKNOWN"},
      {"", D::SET_MEMBER_ACCESS_TYPE, {77, "", 8}, 1, "SERVER_ERROR_UNKNOWN"},
      {"", D::KCIK_MEMBER_TYPE, {77, ""}, 1, "SERVER_ERROR_UNKNOWN"},
      {"", D::LEGION_TEAM_CREATE_TYPE, {1, 0, 8, Value::List{1}}, 1, ""},
      {"", D::LEGION_TEAM_PREPARE_TYPE, {}, 1, ""},
      {"", D::LEGION_TEAM_UNPREPARE_TYPE, {}, 1, ""},
      {"", D::LEGION_TEAM_LEAVE_TYPE, {}, 1, ""},
      {"", D::LEGION_TEAM_JOIN_TYPE, {5, Value::List{1}}, 1, "SERVER_ERROR_TEAM_CAN_NOT_JOIN"},
      {"", D::LEGION_TEAM_REFUSE_JOIN_TYPE, {5}, 1, ""},
      {"", D::LEGION_VS_LEGION_LIST_TYPE, {}, 1, ""},
      {"", D::LEGION_GET_HISTORY_TYPE, {0}, 1, ""},
      {"", D::QUIT_ARMY_TYPE, {}, 1, ""},
      {"", D::TEAM_GAGE_REQUEST_TYPE, {5}, 1, "SERVER_ERROR_UNKNOWN"},
      {"", D::TEAM_GAGE_REQUEST_JOIN_TYPE, {5, 6}, 1, "SERVER_ERROR_UNKNOWN"},
      {"", D::GET_TECH_INFO_TYPE, {}, 1, ""},
      {"", D::TECH_UPGRADE_TYPE, {2, 1}, 1, ""},
      {"", D::TECH_UPGRADE_TYPE, {1, 2}, 1, "SERVER_ERROR_TECH_UPGRADE_CDING"},
      {"", D::TECH_OBTAIN_TYPE, {2, 1}, 1, "SERVER_ERROR_TECH_UPGRADE_CDING"},
      {"", D::TECH_DELIVER_TYPE, {2, 1}, 1, ""},
      {"", D::TECH_EQUIP_TYPE, {2}, 1, ""},
      {"", D::TECH_CHANGE_TECH_TYPE, {2, 1}, 1, ""},
      {"", D::TECH_UNLOAD_TYPE, {1}, 1, ""},
      {"energy ROLE 3", D::ENERGY_BUY_TYPE, {10}, 1, ""},
  };
  for (const auto& step : steps) {
    std::string command = step.command;
    // ROLE stands for the id that is known only after the login. Its four letters are replaced
    // once, so a command can name the role a single time.
    if (const auto at = command.find("ROLE"); at != std::string::npos) command.replace(at, 4, role);
    if (!command.empty()) host.command(command);
    EXPECT_EQ(client.ask(step.kind, step.paras, step.payType), step.expected)
        << D::nameOf(step.kind) << ' ' << writeJson(step.paras) << " after " << command;
  }

  // The last purchase told the balances; what the client adds up by itself is what the server has.
  const auto own = *PlayerAccount::player();
  // own is a copy made before this request and told a reference read after it. With two references
  // the player would be compared with itself.
  client.ask(D::ATTRIBUTE_TYPE, {}, 1);
  const auto& told = *PlayerAccount::player();
  EXPECT_EQ(own.money, told.money);
  EXPECT_EQ(own.fund, told.fund);
  EXPECT_EQ(own.nickname, told.nickname);
  for (int i = 0; i < 4; ++i) {
    // The order is that of the index given to getRoughTotalAttribute: 0 armor, 1 attack, 2
    // movement, 3 firespeed.
    const uint32_t totals[] = {told.total_armor, told.total_attack, told.total_movement, told.total_firespeed};
    EXPECT_EQ(PlayerGoods::getRoughTotalAttribute(i, TOTAL_ATTR_TYPE::DEFAULT), static_cast<int>(totals[i]));
  }
}

TEST_F(Game, ChargesWhatTheClientShows) {
  ASSERT_TRUE(client.enterLobby());
  host.command("bonus all 1 90000");
  host.command("bonus all 0 900");
  host.command("level all 25");
  host.command("rank all 8");
  client.ask(D::TANK_BUY_TYPE, {6}, 1);  // a price class above the first
  host.command("skip 100000");
  client.ask(D::BUY_TANK_HAUL_TYPE, {6}, 1);
  // Prices and charges are worked out from what the client holds, so balances and upgrades are
  // fetched again after the host's commands and the purchase.
  client.ask(D::ATTRIBUTE_TYPE, {}, 1);
  client.ask(D::UPGRADE_REQUEST_TYPE, {}, 1);
  // Energy is refused while it is full, so it has to be low before the refill at the end.
  host.command("energy all 2");
  client.ask(D::ENERGY_REQUEST_TYPE, {}, 1);
  ASSERT_EQ(PlayerGoods::defaultTankId(), 6u);

  const auto& player = *PlayerAccount::player();
  // Diamonds and fund, shown before the purchase.
  using Price = std::pair<uint32_t, uint32_t>;
  // The caller works out shown before the call, so it is the price before the purchase. Price(0,
  // 300) would mean that diamonds stay as they are and the fund falls by 300. The balances are
  // unsigned: one that grew would wrap to a huge difference and fail the comparison as well.
  const auto expectCharged = [&](Price shown, D::Kind kind, Value::List paras, uint32_t payType = 1) {
    const Price before(player.money, player.fund);
    EXPECT_EQ(client.ask(kind, std::move(paras), payType), "");
    EXPECT_EQ(Price(before.first - player.money, before.second - player.fund), shown) << D::nameOf(kind);
  };
  // A model that is not in the list gives 0, so a purchase that costs anything then fails the
  // comparison. The u keeps both returns of one type, which the lambda needs.
  const auto paint = [&](Paint kind, uint32_t model) {
    for (const auto& info : OwnedTanks::instance().paints(kind)) {
      if (info->modelID() == model) return info->nowPriceInfo().number;
    }
    return 0u;
  };
  expectCharged(Price(0, paint(Paint::Pattern, 3)), D::PATTERN_BUY_TYPE, {3});
  expectCharged(Price(paint(Paint::Decal, 9), 0), D::DECAL_BUY_TYPE, {9});
  host.command("sale 2 4 50 600");
  // The price must be read after the sale has arrived; before that the client would still show the
  // usual one.
  ASSERT_TRUE(client.until([&] { return Sales::instance().getSalesMessage(GARAGE_TYPE::PATTERN, 4) != nullptr; }));
  expectCharged(Price(0, paint(Paint::Pattern, 4)), D::PATTERN_BUY_TYPE, {4});

  // For one purchase only.
  host.command("sale 3 5 50 600 1");
  // Looked up anew at each call, because the entry is gone after the one purchase it allows.
  const auto sale = [] { return Sales::instance().getSalesMessage(GARAGE_TYPE::DECAL, 5); };
  ASSERT_TRUE(client.until([&] { return sale() != nullptr; }));
  EXPECT_EQ(sale()->timeLimit(), "(1 / 1)");
  expectCharged(Price(0, paint(Paint::Decal, 5)), D::DECAL_BUY_TYPE, {5});
  EXPECT_TRUE(client.until([&] { return sale() == nullptr; })) << "the usual price holds again";

  host.command("active 7 0 75 600");
  ASSERT_TRUE(client.until([&] { return Sales::instance().getActiveMessage(GARAGE_TYPE::UPGRADE) != nullptr; }));
  const auto row = GameTables::UPGRADE_MAP().find({{"upgrade_type", 4}, {"upgrade_level", 2}});
  // The table holds the basic price; getUpgradeFund makes of it what the player sees. It is called
  // after the event has arrived so that the event can count.
  const uint32_t upgrade = PlayerGoods::getUpgradeFund(row.whole("price_fund"));
  expectCharged(Price(0, upgrade), D::UPGRADE_BUY_TYPE, {4});
  client.ask(D::UPGRADE_REQUEST_TYPE, {}, 1);
  // The diamonds depend on the seconds that are left, so finish_time is fetched just before
  // paying. Payment type 2 then finishes the upgrade that the line above has begun.
  const int seconds = static_cast<int>(PlayerGoods::getThisUpgrades(4)->finish_time);
  expectCharged(Price(PlayerGoods::getUpgradeDiamonds(seconds), 0), D::UPGRADE_BUY_TYPE, {4}, 2);
  expectCharged(Price(Energy::instance().energyRefillPrice(), 0), D::ENERGY_BUY_TYPE, {10});
}

TEST_F(Game, CountsTheFirstPlans) {
  ASSERT_TRUE(client.enterLobby());
  // The 3 is the number and the 2 the plan, as getPlan(2) == 3 shows.
  host.command("bonus all 19 3 2");
  EXPECT_TRUE(client.until([&] {
    client.frame();
    return PlayerAccount::instance().getPlan(2) == 3;
  }));
}

// The prize for a tank at its last level.
TEST_F(Game, AGoldenTankShines) {
  ASSERT_TRUE(client.enterLobby());
  // Starting from 0 makes sure that the later value comes from the bonus.
  EXPECT_EQ(OwnedTanks::instance().tankGoldDurability(), 0);
  host.command("bonus all 5 1 106");
  EXPECT_TRUE(client.until([&] {
    client.frame();
    return OwnedTanks::instance().tankGoldDurability() > 0;  // until the season is over
  }));
}

// Without the fixture, each client can live in a block of its own while the host goes on. The
// keywords of the first day are kept in first, and later clients have to find the same ones.
TEST(Offers, FollowFromTheDate) {
  HostProcess host(true);
  // Returns a set, so the order in which sales arrive does not matter. The checks of the texts run
  // on every call, also when the call is itself the condition of a wait.
  const auto offers = [&](GameClient& client) {
    std::set<std::string> keywords;
    for (const auto& sale : Sales::instance().salesMessageOfPromotions) {
      keywords.insert(sale->info.keyword);
      EXPECT_NE(LTString(sale->info.topic_title), "");
    }
    // A reference, so that the wait sees events which arrive after this line.
    const auto& events = Sales::instance().activeMessageOfPromotions;
    EXPECT_TRUE(client.until([&] { return events.size() == 2; })) << "enough to take turns";
    for (const auto& event : events) {
      EXPECT_NE(LTString(event->info.introduction), "");
      EXPECT_NE(event->info.xml_conf, "") << "what the pop-up shows";
    }
    return keywords;
  };
  // They grow with the player.
  const auto grow = [&](GameClient& client) {
    host.command("level all 40");
    host.command("rank all 15");
    return client.until([] { return Sales::instance().salesMessageOfPromotions.size() >= 6; });
  };
  std::set<std::string> first;
  {
    GameClient client(host.port);
    ASSERT_TRUE(client.enterLobby());
    const auto& sales = Sales::instance().salesMessageOfPromotions;
    ASSERT_TRUE(client.until([&] { return !sales.empty(); }));
    for (const auto& sale : sales) {
      const auto& info = sale->info;
      // Only types up to DECAL are put to canbuy; those above it pass without the question. This
      // has to come before grow, which ends the player's time as a beginner.
      EXPECT_TRUE(info.sales_type > GARAGE_TYPE::DECAL ||
                  GarageManager::instance().canbuy(info.sales_type, info.sales_model_id))
          << "a beginner is offered " << info.sales_model_id << " of type " << info.sales_type;
    }
    ASSERT_TRUE(grow(client));
    first = offers(client);
  }
  // The level and rank are set again and the wait repeated, since a set taken before all sales
  // have come would differ from first.
  const auto comeAgain = [&](GameClient& client) {
    EXPECT_TRUE(client.enterLobby());
    EXPECT_TRUE(grow(client));
    EXPECT_EQ(offers(client), first);
  };
  // Equal offers after a new start show that they do not hang on the memory of the process.
  host.stop();
  host.start();
  {
    GameClient client(host.port);
    comeAgain(client);
    // Tomorrow's come while the player is there.
    host.command("skip 86400");
    EXPECT_TRUE(client.until([&] { return offers(client) != first; }));
  }
  // They do not stay when the clock is set right.
  host.command("skip -86400");
  GameClient client(host.port);
  comeAgain(client);
}

// Each step is played on the same device after a new start, as the server remembered it.
TEST_F(Game, TheTutorialGoesOnWhereThePlayerLeftIt) {
  ASSERT_TRUE(client.enterLobby());
  // Stores the beginning on the server; the first client of the loop is then expected at WELCOME.
  ASSERT_EQ(client.ask(D::GAMESTEP_SUBMIT, {GAMESTEP::START}, 1), "");
  using Steps = GameStepManager;
  // Returns a function that holds its own copy of step, so the table can name a target now and
  // have it entered later.
  const auto enter = [](const char* step) { return [=](GameClient&) { Steps::instance().enterRookieGameStep(step); }; };
  const auto upgrade = [](uint32_t payType) {
    return [=](GameClient& player) {
      EXPECT_EQ(player.ask(D::UPGRADE_BUY_TYPE, {3}, payType), "");
      // The purchase went out as a bare request, without a screen to report it, so the manager has
      // to be told before it moves on.
      Steps::instance().enterGameStepByBuyUpgradeSucceed();
    };
  };
  const struct {
    const char* step;
    std::function<void(GameClient&)> report;  // what a battle or a screen does, where taps alone do not lead on
  } way[] = {
      {GAMESTEP::WELCOME, enter(GAMESTEP::FIRSTBATTLE)},
      {GAMESTEP::FIRSTBATTLE, {}},
      {GAMESTEP::TO_BUYTANK, {}},
      {GAMESTEP::BUYTANK, enter(GAMESTEP::TO_BATTLE)},
      {GAMESTEP::TO_BATTLE, {}},
      {GAMESTEP::BATTLE, {}},
      {GAMESTEP::TO_TASK, {}},
      {GAMESTEP::TASK, {}},
      {GAMESTEP::SECONDBATTLE, enter(GAMESTEP::UPGRADE_ENTER)},
      {GAMESTEP::UPGRADE_ENTER, {}},
      {GAMESTEP::UPGRADE_BUY, upgrade(1)},
      {GAMESTEP::UPGRADE_DELIVER, upgrade(2)},
      {GAMESTEP::UPGRADE_COMPLETE, {}},
      {GAMESTEP::NAME,
       [](GameClient& player) {
         EXPECT_EQ(player.ask(D::USERINFO_CHANGE_TYPE, {"Ada", "DE"}, 1), "");
       }},
      {GAMESTEP::FINISHED, {}},
  };
  for (const auto& [step, report] : way) {
    // A new client for each step has to learn its place from the server; the check of the step's
    // name comes before anything is tapped.
    GameClient player(host.port);
    ASSERT_TRUE(player.enterLobby());
    player.settle();
    EXPECT_EQ(Steps::instance().currentRookieStepName(), step);
    Steps::instance().enterNowRookieGameStep();
    // Each round makes one tap and lets its requests finish. The loop ends when the step has
    // changed or when there is nothing left to tap, so a step that is stuck shows up as a wrong
    // name for the next client.
    for (bool goesOn = true; goesOn && Steps::instance().currentRookieStepName() == step;) {
      // Taken out before it is called, because dismissing one dialog may open another. Clearing it
      // afterwards would throw away the new one.
      const auto dismiss = std::exchange(player.presenter->dismiss, nullptr);
      const auto tap = player.overlay->shown ? Steps::instance().show_hl_completed() : nullptr;
      // Dialogs are always dismissed, but a highlighted control is left alone if the row has a
      // report, which does itself what the tap would lead to.
      goesOn = dismiss || (tap && !report);
      if (dismiss) {
        dismiss();
      } else if (goesOn) {
        tap();
      }
      player.settle();
    }
    if (report) report(player);
    // The step reached by the report must be on the server before this client goes, or the next
    // one would start a step too early.
    player.settle();
  }
}

TEST_F(Game, TechnologiesOutliveTheStart) {
  ASSERT_TRUE(client.enterLobby());
  host.command("rank all 6");
  host.command("bonus all 1 90000");
  ASSERT_EQ(client.ask(D::ATTRIBUTE_TYPE, {}, 1), "");
  // One text for each technology, such as "5 level 2 state 1 equipped", makes two states
  // comparable at once and a difference readable. The manager is asked for anew at each call, so
  // the text follows the client that is current.
  const auto state = [] {
    std::vector<std::string> all;
    for (const auto& tech : TechManager::instance().getTechnologyList()) {
      all.push_back(fmt::format("{} level {} state {}{}", tech->type(), tech->level(), tech->techState(),
                                tech->equipped ? " equipped" : ""));
    }
    return all;
  };
  auto& techs = TechManager::instance();
  // The second number is the level the upgrade starts from. Only one upgrade runs at a time, so 5
  // has to be collected before 2 may begin, and 2 delivered before 1.
  techs.upgradeTech(5, 1);  // collected when its time is up
  client.rest();
  host.command("skip 60");
  techs.obtainTech(5, 1);
  client.rest();
  techs.upgradeTech(2, 1);  // finished for diamonds
  client.rest();
  techs.deliverTech(2, 1);
  client.rest();
  techs.upgradeTech(1, 2);  // still at it
  // No other upgrade or delivery follows, so the longer pause of rest is not needed from here on.
  client.settle();
  techs.equipTech(5);
  client.settle();
  techs.equipTech(1);
  client.settle();
  const auto before = state();
  // A superset, as the list holds other technologies too. Technology 1 is still at level 2, with
  // state 3, because its upgrade is running; 4 was never touched.
  EXPECT_THAT(before, testing::IsSupersetOf({"1 level 2 state 3 equipped", "2 level 2 state 1",
                                             "5 level 2 state 1 equipped", "4 level 1 state 5"}));
  GameClient again(host.port);
  ASSERT_TRUE(again.enterLobby());
  // Compares the whole list in its order, including the running upgrade and what is equipped.
  EXPECT_EQ(state(), before);
}

}  // namespace
}  // namespace karvo
