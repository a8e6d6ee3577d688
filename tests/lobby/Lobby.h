/*
 * Gives lobby tests a client that runs inside the test, while the test itself plays the server.
 * The Lobby constructor builds the presenter, the state machine, the tables and the settings, then
 * opens a session whose other end is peer. A test hands JSON to push or reply, which turn it into
 * messages for the client, and reads the effects from sent, takeLog, the presenter and entered.
 * Time stands still until frames or pass moves the clock, runs the timers and updates the
 * managers. Tables and settings come before start, and start comes before enterLobby.
 */
#pragma once

#include <gmock/gmock.h>

#include <map>

#include "base/NotifyCenter.h"
#include "engine/resource/StaticDataMapping.h"
#include "entry/states/SceneState.h"
#include "entry/states/StateController.h"
#include "lobby/GameManager.h"
#include "lobby/HeadlessPresenter.h"
#include "lobby/LobbyHooks.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/Request.h"
#include "lobby/shop/Promotions.h"
#include "net/MessageTrace.h"
#include "net/SessionManager.h"
#include "net/packet/Clan.h"
#include "net/packet/Codec.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "system/Json.h"
#include "tests/support/GamePeer.h"
#include "tests/support/NetWorld.h"

namespace karvo {

// Keeps what the lobby shows, and answers when it is told to.
class TestPresenter : public HeadlessPresenter {
 public:
  // Keeps the callback instead of calling it, so the test decides when the avatar is dismissed by
  // running dismiss.
  void createAvatar(const std::string& key, Callback dismissed, const std::string& message) override {
    advisor = key;
    advice = message;
    dismiss = std::move(dismissed);
  }
  void askForName(const std::string& titleKey) override { advisor = titleKey; }
  // Clears advisor only, so the last advice and its callback can still be read after closing.
  void closeAvatar() override { advisor.clear(); }
  void playSound(const std::string& name) override { sounds.push_back(name); }
  void openAddress(const std::string& address) override { opened = address; }
  void muteSounds(bool mute) override { isMuted = mute; }

  std::vector<std::string> takeSounds() { return std::exchange(sounds, {}); }

  std::string advisor, advice, opened;
  Callback dismiss;
  bool isMuted = false;

 private:
  std::vector<std::string> sounds;
};

// What the tutorial leaves usable.
struct TestOverlay : StepOverlay {
  void lockExcept(StepControl control) override { shown = control; }
  void unlockExcept() override { shown.reset(); }
  // Empty while everything is unlocked.
  std::optional<StepControl> shown;
};

// Remembers with what it was entered.
struct TestState : State {
  // Refers to the fixture's entry in entered, so what init stores there outlives the state object.
  explicit TestState(std::any& entered) : arguments(entered) {}
  void init(const std::any& given) override { arguments = given; }
  std::any& arguments;
};

// The whole lobby without a screen: its server is the test.
class Lobby : public testing::Test {
 public:
  Lobby() {
    auto& app = world.app;
    // The app takes ownership. The cast back is valid because the object handed over is a
    // TestPresenter.
    presenter = &static_cast<TestPresenter&>(app.own<Presenter>(std::make_unique<TestPresenter>()));
    states = &app.create<FiniteStateMachine>();
    for (auto id : {StateId::SplashState, StateId::ExhibitionState, StateId::GameplayState}) {
      // The entry for id is made when this factory runs. References into a std::map stay valid
      // while further entries are added, so each state can hold on to its own.
      states->addState(id, [this, id] { return std::make_shared<TestState>(entered[id]); });
    }
    states->enter(StateId::SplashState);
    fillLobbyHooks();
    addTables();
    settings(R"({"energy_cost_mul": 1, "energy_cost_add": 1, "energyResumeMin": 6, "pattern_price_mul": 1,
      "decal_price_mul": 1, "upgrade_start_price_mul": 1, "upgrade_collect_price_mul": 1, "energy_price_mul": 1,
      "energy_rank_price_add": 1})");
    start();
  }

  // What the splash state does once the tables are there.
  void start() {
    // The comma operator makes the manager exist before its session is asked for.
    lobby = (SessionManager::createInstance(), SessionManager::instance()->gamehallSession());
    lobby->connect("lobby", 8104);
    // emplace destroys a former peer, so a later start gets a new one for its own connection.
    peer.emplace(world.network.socket());
    // Throws because the constructor calls this method, and googletest's fatal assertions cannot
    // be used in a constructor.
    if (!peer->accept()) throw std::logic_error("no handshake");
    NotificationManager::createInstance();
    NotifyCenter::createInstance();
    GameManager::createInstance();
    GameDataManager::instance().cleanAllRequest();
  }

  // In the lobby with this record and the tutorials behind.
  void enterLobby(const std::string& record = {}) {
    // The step is set to finished before the status message arrives. The call to sent then drops
    // what the client wrote so far, so that a test finds only its own traffic.
    GameStepManager::instance().currentRookieStepName(GAMESTEP::FINISHED);
    reply<XMO_Update_New_Status>();
    sent();
    // The 7 is also the role_id of the default record, so login and record speak of the same
    // player.
    RoleManager::instance().onPlayerLogin("", 7, "");
    reply<XMO_IOS_Account_Info>();
    states->enter(StateId::ExhibitionState);
    // The default player has tank 1 in use, with upgrade type 1 at level 1 and type 2 at level 3.
    // A record given by the test replaces this one entirely; nothing is merged.
    attributes(record.empty() ? R"({"role_id": 7, "nickname": "Ada", "money": 100, "fund": 1000, "energy": 10,
      "level": 5, "rank_level": 2, "tanks": [{"tank_id": 1, "model_id": 1, "is_default": 1,
        "patterns": [{"model_id": 0, "is_using": 1}], "decals": [{"model_id": 0, "is_using": 1}],
        "upgrades": [{"upgrade_type_id": 1, "upgrade_level": 1}, {"upgrade_type_id": 2, "upgrade_level": 3}]}]})"
                              : record);
    sent();
  }
  // What the main screen waits for, after a login.
  void answerInformation() {
    reply<XMO_Attribute_Info_200>(R"({"role_id": 7, "energy": 5})");
    reply<XMO_Offline_Message>();
    reply<XMO_MonthSignIn_Checkout>(R"({"dayCount": 1})");
    reply<XMO_Toplist_List>(R"({"season_end_time": "2030-01-01"})");
    reply<XMO_Tech_Info>();
    reply<XMO_Energy_Price>(R"({"energy_current": 5, "energy_max": 10})");
  }
  void attributes(const std::string& record) {
    // The request comes first, so that the record arrives as the answer to it.
    GameDataManager::requestData(GameDataManager::ATTRIBUTE_TYPE, true);
    push<XMO_Attribute_Info_200>(record);
  }

  // Turns row objects into the name, field and data form that the mapping is filled with. The
  // columns are the union of the keys of all rows, in the order they are first met: [{"a": 1},
  // {"b": 2}] gives the fields a and b and two rows of two cells. Rows may therefore leave out
  // keys that do not matter to them.
  void table(const std::string& name, const std::string& rows) {
    Value::List fields, data;
    const auto parsed = parseJson(rows);
    if (!parsed) throw std::logic_error("not JSON: " + rows);
    for (const Value& row : parsed->list()) {
      for (const auto& [field, cell] : row.object()) {
        if (std::find(fields.begin(), fields.end(), Value(field)) == fields.end()) fields.emplace_back(field);
      }
    }
    // Needs a second pass, because the columns are complete only after the last row has been
    // looked at.
    for (const Value& row : parsed->list()) {
      Value::List cells;
      for (const Value& field : fields) cells.push_back(row[field.text()]);
      data.emplace_back(std::move(cells));
    }
    StaticDataMapping::instance()->getDataMapping(name)->fill(
        Value::Object{{"name", name}, {"field", std::move(fields)}, {"data", std::move(data)}});
  }
  // Replaces the whole server setting, so keys of an earlier call that are not repeated are gone.
  void settings(const std::string& json) { configuration().serverSetting = *parseJson(json); }

  // Fills a new T from JSON, with T::record describing its fields. Malformed JSON throws, so a
  // typing error in a test cannot pass for an empty message.
  template <class T>
  static std::shared_ptr<T> make(const std::string& json = "{}") {
    auto message = std::make_shared<T>();
    const auto value = parseJson(json);
    if (!value) throw std::logic_error("not JSON: " + json);
    valueToRecord(*value, T::record, recordOf(*message));
    return message;
  }
  // From the server.
  template <class T>
  void push(const std::string& json = "{}") {
    peer->send(*make<T>(json));
  }
  template <class T>
  void reply(const std::string& json = "{}") {
    push<T>(json);
  }

  // What the client sent since the last call: "Tank_Buy {…}".
  std::vector<std::string> sent() {
    // Flushes first, so that messages still queued in the session are included. substr(4) drops
    // the XMO_ prefix.
    SessionManager::instance()->flush();
    std::vector<std::string> all;
    while (const auto message = peer->next()) all.push_back(describeMessage(*message).substr(4));
    return all;
  }
  // Makes a callback that writes its reply to log and leaves out the parts that are null, zero or
  // empty. With "buy", a message XMO_Tank_Buy, the number 3 and the text "ok", the line is "buy
  // Tank_Buy 3: ok". The callback refers to the fixture, which has to outlive it.
  op::Callback note(const std::string& what) {
    return [this, what](const op::Reply& given) {
      log.push_back(what + (given.message ? std::string(" ") + (given.message->kind().name + 4) : "") +
                    (given.number ? " " + std::to_string(given.number) : "") +
                    (given.text.empty() ? "" : ": " + given.text));
    };
  }
  std::vector<std::string> takeLog() { return std::exchange(log, {}); }

  // Frames of 33 ms.
  void frames(int count) {
    // Timers run before the update, so a frame already sees what they changed. Thirty frames make
    // 990 ms.
    for (int i = 0; i < count; ++i) {
      world.clock.advance(33);
      world.timers.run();
      frame();
    }
  }
  // One jump of the clock with a single frame: after pass(60000) the update is still given 0.033
  // seconds.
  void pass(int64_t milliseconds) {
    world.clock.advance(milliseconds);
    world.timers.run();
    frame();
  }
  virtual void frame() {
    GameManager::instance()->update(0.033);
    if (states->current()) states->current()->update(0.033);
    SessionManager::instance()->flush();
    // Emptied last, so what was put there during the updates and the flush stays until the frame
    // is over.
    Graveyard::empty();
  }

  const XMO_Attribute_Info_200& player() const { return *PlayerAccount::player(); }

  // Declared first and so destroyed last: peer, which is built on its network, goes before it.
  NetWorld world;
  TestPresenter* presenter = nullptr;
  FiniteStateMachine* states = nullptr;
  std::map<StateId, std::any> entered;
  Connection* lobby = nullptr;
  std::optional<GamePeer> peer;
  std::vector<std::string> log;

 private:
  void addTables() {
    // The rows are not in the order of serial_number, and super tank 101 points to tank 1 by
    // link_model_id.
    table("tank_model", R"([
      {"model_id": 2, "model_name": "wolf", "serial_number": 20, "group_id": 2, "sale_in": 7, "level_required": 10,
       "upgrade_limit": 10, "upgrade_time_quotiety": 2, "upgrade_fund_quotiety": 1, "armor": 60, "armor_quotiety": 0.5},
      {"model_id": 1, "model_name": "apus", "serial_number": 10, "group_id": 1, "sale_in": 7, "class_id": 3,
       "upgrade_limit": 10, "upgrade_time_quotiety": 1, "upgrade_fund_quotiety": 1, "armor": 50, "armor_quotiety": 0.9},
      {"model_id": 101, "model_name": "gold", "serial_number": 30, "group_id": 1, "sale_in": 1, "is_super_tank": 1,
       "link_model_id": 1, "upgrade_limit": 10, "armor": 80, "armor_quotiety": 1}])");
    table("tank_group", R"([
      {"group_id": 1, "group_name": "light", "energy_cost_group": 2, "battle_group": 3, "upgrade_group": 1,
       "pattern_group": 1, "decal_group": 1, "energy_fill_group": 1},
      {"group_id": 10, "group_name": "none", "energy_cost_group": 1, "upgrade_group": 1, "pattern_group": 1,
       "decal_group": 1, "energy_fill_group": 1, "battle_group": 1}])");
    table("upgrade_type", R"([{"type_id": 2, "serial_number": 2}, {"type_id": 1, "serial_number": 1}])");
    std::string upgrades;
    // Sixty rows, in which the level sets each value: level 4 costs 400, takes 240 seconds and
    // adds 4 armor. The levels run to 12, past the upgrade_limit of 10 in tank_model.
    for (int type = 1; type <= 5; ++type) {
      for (int level = 1; level <= 12; ++level) {
        upgrades += fmt::format(
            R"({}{{"upgrade_type": {}, "upgrade_level": {}, "price_fund": {}, "building_time_seconds": {},
            "total_increase_armor": {}}})",
            upgrades.empty() ? "" : ",", type, level, level * 100, level * 60, level);
      }
    }
    table("upgrade_map", "[" + upgrades + "]");
    table("super_upgrade_map", R"([{"upgrade_type": 1, "upgrade_level": 1, "total_increase_armor": 100}])");
    // Patterns and decals share these rows: model 5 is paid from the fund, model 6 with money, and
    // model 0 has no price.
    const std::string paints = R"([{"model_id": 0, "useful_life": -1, "serial_number": 0},
      {"model_id": 5, "useful_life": 60, "serial_number": 1, "attack": 5, "movement": 3, "price_fund": 100},
      {"model_id": 6, "useful_life": 43200, "serial_number": 2, "armor": 5, "price_money": 10, "decal_type": 4}])";
    table("pattern_model", paints);
    table("decal_model", paints);
    table("role_level_map", R"([{"level_value": 1, "require_killed": 0}, {"level_value": 2, "require_killed": 10},
      {"level_value": 3, "require_killed": 20}, {"level_value": 4, "require_killed": 30},
      {"level_value": 5, "require_killed": 40, "armor": 7}, {"level_value": 6, "require_killed": 50}])");
    table("role_rank_map", R"([{"rank_value": 1, "require_exploit": 0}, {"rank_value": 2, "require_exploit": 100},
      {"rank_value": 3, "require_exploit": 200}, {"rank_value": 4, "require_exploit": 300}])");
    table("map_info", R"([{"map_id": 31, "level_required": 3}, {"map_id": 11, "level_required": 1},
      {"map_id": 21, "level_required": 2, "allow_fak": 1, "fak_level_required": 4}])");
  }
};

}  // namespace karvo
