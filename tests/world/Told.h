/*
 * Lets a test play the server by handing messages straight to the client's world, and writes down
 * what the world then asks to be shown. Told takes its world from a BattleLine without robots, but
 * does not call pass(), so the server's battle and the clock stand still unless a test moves them.
 * Its constructor tells of the battle and of two players, start() puts them on the field, and
 * tick() plays the client on. The recorders for the hud, the displays and the overlay share one
 * log, so a test also sees the order between them.
 */
#pragma once

#include <gmock/gmock.h>

#include "base/NotifyCenter.h"
#include "lobby/progress/GameStepManager.h"
#include "tests/world/BattleLine.h"
#include "world/battle/BattleHud.h"
#include "world/battle/Entities.h"
#include "world/battle/FollowCamera.h"
#include "world/battle/Joystick.h"
#include "world/battle/PlayerDisplay.h"

namespace karvo {

// Writes down what it is told to show.
struct Heard {
  std::vector<std::string> log;
  // Leaves the log empty, so the next check sees just what came after this one.
  std::vector<std::string> take() { return std::exchange(log, {}); }
};

struct HeardHud : BattleHud {
  explicit HeardHud(Heard& by) : heard(by) {}
  void setScoreImageNumber(int32_t value, const char*) override { heard.log.push_back(std::to_string(value)); }
  void prepareDeadScoreDialog(std::function<void()>, double seconds, bool) override {
    heard.log.push_back(fmt::format("dead {}", seconds));
  }
  void dismissScoreDialog() override { heard.log.push_back("reborn"); }
  void setGameOver() override { heard.log.push_back("over"); }
  void castSkillFailed(uint32_t number) override { heard.log.push_back(fmt::format("skill {} failed", number)); }
  Heard& heard;
};

struct HeardDisplay : PlayerDisplay {
  HeardDisplay(Player& who, Heard& by) : player(who), heard(by) {}
  void say(const char* what) { heard.log.push_back(fmt::format("{} {}", player.nickname, what)); }
  void explosion(const glm::vec3&) override { say("bursts"); }
  void setAlive(bool isAlive) override { say(isAlive ? "lives" : "dies"); }
  void setBurning(bool isOn) override {
    // Noted only when it changes: being told twice in a row that it burns makes one entry.
    if (std::exchange(isBurning, isOn) != isOn) say(isOn ? "burns" : "burns no more");
  }
  void setDissmissed(bool isGone) override { say(isGone ? "is gone" : "is here"); }
  Player& player;
  Heard& heard;
  bool isBurning = false;
};

struct HeardOverlay : ControlOverlay {
  explicit HeardOverlay(Heard& by) : heard(by) {}
  void prompt(int key) override { heard.log.push_back(fmt::format("hint {}", key)); }
  void skill(int number, bool isReady) override {
    heard.log.push_back(fmt::format("skill {} {}", number, isReady ? "ready" : "cools"));
  }
  Heard& heard;
};

// A battle that the test itself tells of, message by message.
struct Told : testing::Test {
  // With other parts than those that write down, where a test changes them.
  explicit Told(uint32_t type = BATTLE_TYPE::FREE_MULTI_PLAY_TYPE, std::function<void(BattleParts&)> change = {},
                const char* gameStep = GAMESTEP::FINISHED)
      : changeParts(std::move(change)) {
    line.net.config.controllerType = Configuration::Controller::Keyboard;
    GameStepManager::createInstance().setCurrentStepName(gameStep);
    // The battle has to come before its players, for a client that hears of a player first ends
    // the session. Map 3 is the one that BattleLine registers.
    tell<XMO_BC_StaticGameInfo_1_8_0>(
        [type](auto& m) { m.gameTotalFrames = 2700, m.mapid = 3, m.battle_type = type, m.deathmatchtarget = 25; });
    addPlayer(1, "Anna");
    addPlayer(2, "Bob");
  }

  template <class Message>
  void tell(const std::function<void(Message&)>& fill = {}) {
    auto message = std::make_shared<Message>();
    if (fill) fill(*message);
    // Skips the queues and the socket, so neither delay nor encoding plays a part.
    world.network().onDataReceived(message);
  }
  void addPlayer(uint32_t id, const std::string& name, uint32_t team = 0) {
    tell<XMO_BC_StaticPlayerInfo>([&](auto& m) {
      // Player 1 is the client's own, whom localPlayer() then returns. The rest are others.
      m.id = id, m.isOwer = id == 1, m.role_id = id, m.nickname = name, m.team = team;
      m.defaultHP = 1000, m.ammo = 1, m.defaultFireCoolDownFrames = 38;
      m.defaultLineAccFactor = 15000, m.defaultAngAccFactor = 900, m.defaultTurretAccFactor = 1500;
    });
  }
  // Everybody stands on the field, and the clocks run.
  void start(uint32_t local = 100, uint32_t remote = 100, uint32_t relayed = 0) {
    tell<XMO_BC_DynamicGameInfo>([&](auto& m) { m.localFrame = local, m.remoteFrame = remote; });
    for (const auto& player : world.players()) {
      tell<XMO_BC_DynamicPlayerInfo>([&](auto& m) {
        // Anna stands at 20 and Bob at 40, a distance that tests of shots rely on.
        m.id = player->id, m.frame = remote, m.isAlive = 1, m.HP = 1000, m.pos_x = 20.0 * player->id;
      });
    }
    world.network().update(0);  // the loader's last
    // No commands are relayed here, so the frame up to which they are expected is set by hand.
    // start(100, 100, 300) leaves 200 frames to play, and without a third number it equals the
    // remote frame.
    world.frameSync.expectedCmdFame = static_cast<int32_t>(relayed ? relayed : remote);
  }
  void tick(int count = 1) {
    // The same order as in BattleLine::frame: keys are read, turned into input, used by the world
    // and then cleared. Nothing is drawn.
    for (; count > 0; --count) {
      InputController::instance()->update(dt);
      world.updateInput(dt);
      world.update(dt);
      world.clearInput();
    }
  }
  void reward(uint32_t frame, int32_t value) {
    tell<XMO_BC_PlayerReward>([&](auto& m) { m.frame = frame, m.playerID = 1, m.rewardType = 0, m.value = value; });
  }
  template <class Message>
  std::vector<std::shared_ptr<Message>> sent() {
    SessionManager::instance()->flush();
    std::vector<std::shared_ptr<Message>> all;
    // Empties the peer and drops messages of other types, so a second call for another type finds
    // nothing from before.
    while (const auto message = line.peer->next()) {
      if (auto wanted = as<Message>(message)) all.push_back(std::move(wanted));
    }
    return all;
  }
  Player& anna() { return *world.getPlayer(1); }
  Player& bob() { return *world.getPlayer(2); }
  BattleParts parts() {
    BattleParts all{.hud = [this](GameplayWorld&) { return std::make_shared<HeardHud>(heard); },
                    .overlay = [this](Joystick&, BattleHud&) { return std::make_shared<HeardOverlay>(heard); },
                    .player = [this](Player& player) { return std::make_unique<HeardDisplay>(player, heard); }};
    // Runs last, so a test can replace some parts and keep the recorders for the rest.
    if (changeParts) changeParts(all);
    return all;
  }

  static constexpr double dt = NetworkFrameSync::SECONDS_PER_FRAME;
  // The order of these members matters. The initialiser of line calls parts(), which needs
  // changeParts to be built already, and the displays in its world refer to heard, which must
  // outlive them. world in turn refers into line.
  Heard heard;
  std::function<void(BattleParts&)> changeParts;
  BattleLine line{{}, {.totalFrames = 2700}, 0, parts()};
  GameplayWorld& world = *line.world;
};

}  // namespace karvo
