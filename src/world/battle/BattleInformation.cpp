/*
 * Takes the opening state of a battle out of messages and writes it into the world, the lobby and
 * the events for the UI. The static messages set the map, the HUD, the rules and the players with
 * their default numbers; the dynamic ones add clocks, scores, health, effects and items. A dynamic
 * message or a status finds its player by id and is dropped if the static one has not created it
 * yet. Counts of frames are capped before they are stored as signed numbers.
 */
#include "base/ConstTypes.h"
#include "base/NotifyCenter.h"
#include "base/ZQUtility.h"
#include "net/NetPackager.h"
#include "world/battle/BattleLobby.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/GameplayWorldNetworkObject.h"
#include "world/battle/Player.h"

// The messages from which a battle is built.
namespace karvo {

namespace {

// Two hours, or 7200 seconds, in frames.
constexpr uint32_t longestBattle = 2 * 3600 * Configuration::FRAMES_PER_SECOND;

// The cap comes before the cast: 4294967295 would turn into -1, but becomes longestBattle.
int32_t frames(uint32_t count) { return static_cast<int32_t>(std::min(count, longestBattle)); }

}  // namespace

void GameplayWorldNetworkObject::staticGameInfoHandler(const XMO_BC_StaticGameInfo_1_8_0& info) {
  world_.rebornPayMoney = static_cast<int32_t>(info.rebornPayMoney);
  world_.rebornPayFund = static_cast<int32_t>(info.rebornPayFund);
  world_.frameSync.gameTotalFrames = frames(info.gameTotalFrames);
  world_.deathmatchtarget = info.deathmatchtarget;
  world_.setMap(info.mapid);
  world_.initHUD(static_cast<int>(info.battle_type));
  const int type = world_.battleType();
  const bool isHunt = type == BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE || type == BATTLE_TYPE::FREE_FAK_FUND_TYPE;
  if (info.activity_id != 0 && isHunt) BattleLobby::showActivityInfo();
}

void GameplayWorldNetworkObject::staticPlayerInfoHandler(const XMO_BC_StaticPlayerInfo& info) {
  if (info.isOwer) {
    // Done even if the player exists already. The team is set before the scores are read and told.
    world_.blueFlagTeam = info.team;
    BattleLobby::setTeam(info.team);
    if (auto* events = NotifyCenter::instance()) {
      events->notifyGameScore(static_cast<uint32_t>(world_.redTeamScore()),
                              static_cast<uint32_t>(world_.blueTeamScore()));
    }
  }
  // A repeated message leaves a known player's numbers alone.
  if (world_.getPlayer(info.id)) return;
  auto* player = world_.createPlayer(info);
  if (!player) return;
  auto& numbers = player->numericalObject();
  numbers.defaultHP = info.defaultHP;
  numbers.defaultFireDamage = info.defaultFireDamage;
  numbers.defaultFireCoolDownFrames = frames(info.defaultFireCoolDownFrames);
  // The factors are sent in thousandths: 1500 stands for 1.5.
  numbers.defaultLineAccFactor = info.defaultLineAccFactor / 1000.0;
  numbers.defaultAngAccFactor = info.defaultAngAccFactor / 1000.0;
  numbers.defaultTurretAccFactor = info.defaultTurretAccFactor / 1000.0;
  // Last, once all the defaults above are written.
  numbers.reset2DefaultValue();
}

void GameplayWorldNetworkObject::staticGameInfoOverHandler(const XMO_BC_StaticGameInfoOver&) {
  world_.isStaticInfoRecved = true;
}

void GameplayWorldNetworkObject::playerSkillInfoHandler(const XMO_BC_PlayerSkillInfo& info) {
  const auto* own = world_.localPlayer();
  // Skills of other players are ignored, and so are the own ones if they come before the local
  // player exists.
  if (own && info.id == own->id) world_.localPlayerSkills = info.skills;
}

void GameplayWorldNetworkObject::dynamicGameInfoHandler(const XMO_BC_DynamicGameInfo& info) {
  auto& sync = world_.frameSync;
  auto* events = NotifyCenter::instance();
  // The clocks and the sides are taken from the first message alone; later ones refresh the told
  // kills, the lobby and the listeners. A first message with local frame 90 and remote frame 100
  // makes the client leave, before anything is set.
  if (!world_.isDynimicInfoRecved()) {
    if (info.localFrame < info.remoteFrame) return leave("its clocks run backwards");
    world_.setDynimicInfoRecved();
    sync.setLocalGameFrame(battleFrame(info.localFrame));
    sync.setRemoteGameFrame(battleFrame(info.remoteFrame));
    // Commands are expected from the frame that the remote clock has reached.
    sync.expectedCmdFame = sync.remoteGameFrame();
    world_.sides = {static_cast<int32_t>(info.team1Score), static_cast<int32_t>(info.team2Score),
                    static_cast<int32_t>(info.team1KilledCnt), static_cast<int32_t>(info.team2KilledCnt),
                    static_cast<int32_t>(info.FAKTotalCnt)};
    if (events) events->notifyGameTime(sync.gameLeftTime());
  }
  world_.toldKills = {info.team1KilledCnt, info.team2KilledCnt};
  BattleLobby::setSides(info.team1Score, info.team2Score, info.team1KilledCnt, info.team2KilledCnt);
  if (!events) return;
  events->notifyFAKTotalCntEvent(static_cast<int>(info.FAKTotalCnt));
  events->notifyRefreshDeathMatchInfoEvent();
}

void GameplayWorldNetworkObject::dynamicPlayerInfoHandler(const XMO_BC_DynamicPlayerInfo& info) {
  auto* player = world_.getPlayer(info.id);
  if (!player) return;
  // The saved state goes in piece by piece, and notifyPlayerEnter() comes last, so that listeners
  // find the player with its health, effects, status and items in place.
  player->statisticObject().init(info);
  player->restoreMoveState(NetPackager::unpackMoveState(info));
  player->numericalObject().setHP(info.HP);
  for (const auto& effect : info.effectTable) {
    player->applyEffect(effect.type, effect.value, 0, effect.leftFrames, effect.totalFrames);
  }
  player->setActive(true);
  player->setDissmissed(info.isDismissed != 0);
  player->setAlive(info.isAlive != 0);
  player->setStatus(info.status);
  player->changeItem(ITEM_TYPE::MINE, info.haveMineCnt, true);
  player->changeItem(ITEM_TYPE::N2O, info.haveN2OCnt, true);
  if (auto* events = NotifyCenter::instance()) events->notifyPlayerEnter(player);
}

void GameplayWorldNetworkObject::playerStatusHandler(const XMO_BC_PlayerStatus& status) {
  auto* player = world_.getPlayer(status.id);
  if (!player) return;
  player->setStatus(status.status);
  auto* events = NotifyCenter::instance();
  if (status.status == PLAYER_STATUS_TYPE::OFFLINE_PLAYER) {
    // Listeners get the player while it is still in the world; after removePlayer() the pointer
    // must not be used. A player that was not active leaves without a notice.
    if (events && player->isActive()) events->notifyPlayerLeave(player);
    world_.removePlayer(status.id);
  } else if (status.status == PLAYER_STATUS_TYPE::ROBOT_MANAGED_PLAYER && events) {
    events->notifyPlayerManaged(player);
  }
}

}  // namespace karvo
