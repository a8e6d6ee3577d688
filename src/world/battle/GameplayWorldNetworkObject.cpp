/*
 * Takes the messages of the gameplay and hall sessions for one battle and hands them to the world,
 * its players and its displays. A table of routes tells for a message which handler it has and
 * whether it must wait for its frame. Arrivals pass through receive(), which handles them at once
 * or queues them by frame; preUpdate() and update() then take out what the remote clock has
 * reached. In the other direction update() sends frame syncs and the local player's moves. Both
 * clocks live in the world's frameSync, which the handlers here read and partly steer.
 */
#include "world/battle/GameplayWorldNetworkObject.h"

#include <algorithm>

#include "base/Log.h"
#include "base/NotifyCenter.h"
#include "lobby/Presenter.h"
#include "net/NetPackager.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "system/Timers.h"
#include "world/battle/BattleHud.h"
#include "world/battle/BattleTutorial.h"
#include "world/battle/Entities.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/Joystick.h"
#include "world/battle/Player.h"
#include "world/battle/PlayerAIObject.h"
#include "world/battle/PlayerNetworkObject.h"
#include "world/battle/SpecialEffects.h"

namespace karvo {

namespace {

// A debug aid: a line on which all comes late, and that takes nothing for the last seconds of each round.
constexpr double unstableRound = Configuration::UNSTABLE_PERIOD + Configuration::UNSTABLE_SEC;

bool isUnstable() { return configuration().NetDebugMode == Configuration::NetMode::Unstable; }

// The flag sits on the gameplay session, not on this object, so it stays as set until someone sets
// it back.
void blockLine(bool isBlocked) {
  if (auto* sessions = SessionManager::instance()) sessions->gameplaySession()->networkBlocking = isBlocked;
}

}  // namespace

// Where a kind of message goes, and whether it waits for its frame.
struct GameplayWorldNetworkObject::Route {
  using Self = GameplayWorldNetworkObject;

  // Compared by address: a message and its route must point to the very same record object.
  const Record* kind;
  // Counts only once the dynamic info has come; before that receive() handles a waiting kind at
  // once too.
  bool waits;
  void (*handle)(Self&, const XMO_Interface&);
  // Needed because a handler knows its message's type but the queue does not; this reads the frame
  // through the base type.
  uint32_t (*frame)(const XMO_Interface&);

  // Those of the battle itself.
  template <class Message, void (Self::*handler)(const Message&)>
  static Route to(bool waits = false) {
    return {&Message::record, waits,
            [](Self& self, const XMO_Interface& message) { (self.*handler)(static_cast<const Message&>(message)); },
            frameOf<Message>};
  }
  // Those of one player, whom a field of the message names.
  template <class Message, auto who, void (PlayerNetworkObject::*handler)(const Message&)>
  static Route toPlayer() {
    // Messages for one player always wait, so that they meet the player in the state that belongs
    // to their frame.
    return {&Message::record, true,
            [](Self& self, const XMO_Interface& any) {
              const auto& message = static_cast<const Message&>(any);
              // The id is looked up when the message is handled, not when it arrives. A player who
              // was removed while it waited gives null, and the message is dropped.
              auto* player = self.world_.getPlayer(static_cast<uint32_t>(message.*who));
              if (player) (PlayerNetworkObject(*player).*handler)(message);
            },
            frameOf<Message>};
  }
  template <class Message>
  static uint32_t frameOf(const XMO_Interface& message) {
    // Decided at compile time for each message type. A type without a frame field yields 0, so if
    // it waits it is already due at the next drain.
    if constexpr (requires(const Message& m) { m.frame; }) return static_cast<const Message&>(message).frame;
    return 0;
  }
};

const std::vector<GameplayWorldNetworkObject::Route>& GameplayWorldNetworkObject::routes() {
  using Self = GameplayWorldNetworkObject;
  using Of = PlayerNetworkObject;
  // Built on the first call and never changed afterwards, so the pointers that find() returns into
  // it stay valid.
  static const std::vector<Route> all = {
      Route::toPlayer<XMO_BC_Explosion, &XMO_BC_Explosion::id, &Of::explosionHandler>(),
      Route::toPlayer<XMO_BC_PlayerGettingShot, &XMO_BC_PlayerGettingShot::id, &Of::gettingShotHandler>(),
      Route::to<XMO_BC_EntityEvent, &Self::entityEventHandler>(true),
      Route::to<XMO_BC_StaticGameInfo_1_8_0, &Self::staticGameInfoHandler>(),
      Route::to<XMO_BC_StaticPlayerInfo, &Self::staticPlayerInfoHandler>(),
      Route::to<XMO_BC_StaticGameInfoOver, &Self::staticGameInfoOverHandler>(),
      Route::to<XMO_Login_Failed, &Self::loginFailedHandler>(),
      Route::to<XMO_BC_Disconnected, &Self::disconnectedHandler>(),
      Route::to<XMO_BC_DynamicGameInfo, &Self::dynamicGameInfoHandler>(),
      Route::to<XMO_BC_PlayerSkillInfo, &Self::playerSkillInfoHandler>(),
      Route::to<XMO_BC_PlayerUserCmds, &Self::playerUserCmdsHandler>(),
      Route::to<XMO_BC_FrameSync, &Self::frameSyncHandler>(),
      Route::to<XMO_BC_PlayerMoveCorrect, &Self::playerMoveCorrectHandler>(),
      Route::to<XMO_BC_BattleSpecialEvent, &Self::specialEventHandler>(),
      Route::to<XMO_BC_Freshman_Mission_Info, &Self::tutorialMissionHandler>(),
      Route::to<XMO_BC_Freshman_Mission_Progress, &Self::tutorialMissionProgressHandler>(),
      Route::to<XMO_BC_CastSkillResponse, &Self::castSkillResponseHandler>(),
      Route::to<XMO_BC_GameOver, &Self::gameOverHandler>(),
      Route::to<XMO_BC_DynamicPlayerInfo, &Self::dynamicPlayerInfoHandler>(true),
      Route::to<XMO_BC_PropInfo, &Self::propInfoHandler>(true),
      Route::to<XMO_BC_PlayerStatus, &Self::playerStatusHandler>(true),
      Route::to<XMO_BC_MineInfo, &Self::mineInfoHandler>(true),
      Route::to<XMO_BC_Arrow_Info, &Self::arrowInfoEventHandler>(true),
      Route::to<XMO_BC_SpecialEffect, &Self::specialEffectHandler>(true),
      Route::toPlayer<XMO_BC_PlayerReborn, &XMO_BC_PlayerReborn::id, &Of::rebornHandler>(),
      Route::toPlayer<XMO_BC_PlayerEffect, &XMO_BC_PlayerEffect::id, &Of::effectHandler>(),
      Route::toPlayer<XMO_BC_PlayerReward, &XMO_BC_PlayerReward::playerID, &Of::rewardHandler>(),
      Route::toPlayer<XMO_BC_PlayerItem, &XMO_BC_PlayerItem::id, &Of::itemHandler>(),
      Route::toPlayer<XMO_BC_PlayerDismiss, &XMO_BC_PlayerDismiss::id, &Of::dismissHandler>(),
      Route::toPlayer<XMO_BC_TechTrigged, &XMO_BC_TechTrigged::player_id, &Of::techTriggedHandler>(),
      Route::to<XMO_BC_PathPoint, &Self::pathPointHandler>(),
      Route::to<XMO_BC_AIState, &Self::aiStateHandler>(),
  };
  return all;
}

// Null for a kind without a route. receive() ignores such messages, and so nothing gets into the
// queue that dispatch() could not find again.
const GameplayWorldNetworkObject::Route* GameplayWorldNetworkObject::find(const XMO_Interface& message) {
  const auto found = std::ranges::find(routes(), &message.kind(), &Route::kind);
  return found == routes().end() ? nullptr : &*found;
}

GameplayWorldNetworkObject::GameplayWorldNetworkObject(GameplayWorld& world) : world_(world) {
  auto* sessions = SessionManager::instance();
  if (!sessions) return;
  // Both sessions feed the same entry point. The callbacks hold a bare this, so their handles are
  // kept in hooks_ and must go before this object does.
  for (auto* session : {sessions->gameplaySession(), sessions->gamehallSession()}) {
    hooks_.push_back(
        session->signalMessageArrival.add([this](Connection&, const MessagePtr& message) { onDataReceived(message); }));
  }
}

void GameplayWorldNetworkObject::dispose() {
  // The hooks go first, so that no late arrival or timer fills the queue again.
  hooks_.clear();
  pending_.clear();
  // The session can outlast the battle. If the test happened to end in a blocked stretch, the line
  // would otherwise stay shut.
  if (isUnstable()) blockLine(false);
}

void GameplayWorldNetworkObject::sendMsg(const XMO_Interface& message) {
  if (auto* sessions = SessionManager::instance()) sessions->gameplaySession()->sendMessage(message);
}

void GameplayWorldNetworkObject::leave(const char* reason) {
  // Only the first call does anything: the connection is closed and the error raised once, and
  // from then on receive() drops whatever still comes.
  if (std::exchange(isBroken_, true)) return;
  logWarning("[GameplayWorldNetworkObject] the battle server breaks the rules: {}", reason);
  pending_.clear();
  auto* sessions = SessionManager::instance();
  if (!sessions) return;
  sessions->gameplaySession()->safeCloseConnection();
  sessions->gameplayNetError.execute("NETWORK_ERROR_DISCONNECTED_BATTLE");
}

// -- the way of a message -------------------------------------------------------------------------------

void GameplayWorldNetworkObject::onDataReceived(const MessagePtr& message) {
  if (!isUnstable()) return receive(message);
  // The timer's handle joins the hooks, so dispose() also cancels messages still on their way. The
  // lambda holds its own MessagePtr, which keeps the message alive until then.
  hooks_.push_back(Timers::instance()->after(Configuration::LAG_MSEC, [this, message] { receive(message); }));
}

void GameplayWorldNetworkObject::updateNetworkTest(double dt) {
  netTestTimer_ -= dt;
  // The timer starts at 0, so the first call begins a full round with the line open. With a period
  // of 20 s and 5 blocked seconds it runs from 25 down: open until it falls below 5, then blocked
  // until it passes 0.
  if (netTestTimer_ < 0) netTestTimer_ = unstableRound;
  blockLine(netTestTimer_ < Configuration::UNSTABLE_SEC);
}

void GameplayWorldNetworkObject::receive(const MessagePtr& message) {
  const auto* route = isBroken_ ? nullptr : find(*message);
  if (!route) return;
  // Before the dynamic info has come update() never drains, so a queued message would just lie
  // there. Until then even the waiting kinds are handled on arrival.
  if (!route->waits || !world_.isDynimicInfoRecved()) return route->handle(*this, *message);
  int32_t frame = battleFrame(route->frame(*message));
  if (const auto* explosion = as<XMO_BC_Explosion>(message.get())) {
    const auto* own = world_.localPlayer();
    // Only the own shells are moved to another frame. Explosions of other players keep the frame
    // the server gave them.
    if (own && explosion->id == own->id) frame = getBulletFlyFrame(explosion->distance, frame);
  }
  // The player's own pickups do not wait for the others.
  const auto* event = as<XMO_BC_EntityEvent>(message.get());
  if (event && isOwnPickup(*event)) return world_.handleEntityEvent(*event, true);
  queue(frame, message);
}

int32_t GameplayWorldNetworkObject::battleFrame(uint32_t frame) const {
  // The smaller value is taken while still unsigned. A frame of 4,000,000,000 in a battle of 2,700
  // becomes 2,700; cast first, it would turn negative and be due at once.
  return static_cast<int32_t>(std::min(frame, static_cast<uint32_t>(world_.frameSync.gameTotalFrames)));
}

// The local tank is ahead of the others by the lag: its shells burst when they arrive for whoever fired them.
int32_t GameplayWorldNetworkObject::getBulletFlyFrame(double distance, int32_t frame) const {
  const auto& sync = world_.frameSync;
  const double flight = distance / GameplayWorld::BULLET_SPEED * Configuration::FRAMES_PER_SECOND;
  // The flight is clamped before the cast, so that an absurd distance cannot overflow the integer.
  // At 15 frames a second a distance of 250 takes 7.5 frames, cut to 7; with frame 100 and a lag
  // of 10 the burst falls on 97.
  const int32_t burst =
      frame + static_cast<int32_t>(std::clamp(flight, 0.0, double{sync.gameTotalFrames + 1.0})) - sync.lag();
  // A burst that is already past happens now, and a long flight never delays it beyond the
  // server's frame. With the remote clock at 95, a burst of 97 stays, one of 87 becomes 95, and
  // one of 104 for frame 100 becomes 100.
  return burst < sync.remoteGameFrame() ? sync.remoteGameFrame() : std::min(burst, frame);
}

bool GameplayWorldNetworkObject::isOwnPickup(const XMO_BC_EntityEvent& event) const {
  const auto* own = world_.localPlayer();
  // The entity must already be known and be a Prop. For an unknown id the cast gives null, and the
  // event waits in the queue like the others, behind the message that may add the entity.
  return event.eventType == ENTITY_EVENT::ENTITY_ACTION_EVENT && own && event.playerID == own->id &&
         dynamic_cast<Prop*>(world_.getEntity(event.id));
}

void GameplayWorldNetworkObject::queue(int32_t frame, const MessagePtr& message) {
  if (pending_.size() >= MOST_WAITING) return leave("too many messages wait");
  // Searches from the back, as new messages mostly belong near the end. It stops behind equal
  // frames, which keeps the order of arrival: a 7 put into 5, 7, 7, 9 lands just before the 9.
  auto place = pending_.end();
  while (place != pending_.begin() && std::prev(place)->frame > frame) --place;
  pending_.insert(place, {frame, message});
}

void GameplayWorldNetworkObject::dispatch(const XMO_Interface& message) { find(message)->handle(*this, message); }

void GameplayWorldNetworkObject::drain() {
  while (!pending_.empty() && pending_.front().frame <= world_.frameSync.remoteGameFrame()) {
    // Taken out of the queue before it is handled, so that a handler may itself add to the queue
    // or clear it.
    const auto next = std::move(pending_.front());
    pending_.pop_front();
    dispatch(*next.message);
  }
}

// A player's whole state is that before its frame; everything else happens in it.
void GameplayWorldNetworkObject::preUpdate() {
  if (!world_.frameSync.needUpdateRemote) return;
  const int32_t now = world_.frameSync.remoteGameFrame();
  // From the back, since the queue is sorted: it skips later frames and stops at the first one
  // before now. With 8, 9, 9, 12 and now at 9, the 12 is passed over, both 9s are looked at and
  // the 8 ends the loop. Erasing at i moves only entries already visited.
  for (size_t i = pending_.size(); i-- > 0 && pending_[i].frame >= now;) {
    if (pending_[i].frame > now || !as<XMO_BC_DynamicPlayerInfo>(pending_[i].message.get())) continue;
    // A copy of the pointer, because erase() destroys the entry while its message is still to be
    // handled.
    const auto message = pending_[i].message;
    pending_.erase(pending_.begin() + static_cast<ptrdiff_t>(i));
    dispatch(*message);
  }
}

void GameplayWorldNetworkObject::update(double dt) {
  frameSyncInterval_ = std::max(0.0, frameSyncInterval_ - dt);
  // The interval starts at 0, so the first update sends a sync. A long dt is cut off at 0 and
  // yields one package, not several. This stands before the check below because the clocks must be
  // compared while the battle is still loading, too.
  if (frameSyncInterval_ == 0) {
    frameSyncInterval_ = NetworkFrameSync::FRAME_SYNC_INTERVAL_SECS;
    sendFrameSyncPkg();
  }
  if (!world_.isDynimicInfoRecved()) return;
  if (world_.frameSync.needUpdateLocal && world_.localPlayer()) {
    PlayerNetworkObject(*world_.localPlayer()).sendPendingMoves();
  }
  // Runs after preUpdate() has taken the whole states of this frame, so what is drained here acts
  // on top of them.
  if (world_.frameSync.needUpdateRemote) drain();
  if (isUnstable()) updateNetworkTest(dt);
}

// -- clocks and commands --------------------------------------------------------------------------------

void GameplayWorldNetworkObject::sendFrameSyncPkg() {
  ZQNetworkMonitor::instance().sendPing();
  sendMsg(*NetPackager::packFrameSync(world_.frameSync.localGameFrame(), world_.frameSync.lag()));
}

void GameplayWorldNetworkObject::frameSyncHandler(const XMO_BC_FrameSync& sync) {
  auto& monitor = ZQNetworkMonitor::instance();
  if (!world_.isDynimicInfoRecved()) return monitor.recvPing();
  monitor.recvPing(world_.frameSync.lag());
  // The server's frame is old by half a round trip when it arrives, so that is added. Server at
  // 100, half a ping of 3 frames and the local clock at 98 give 5 frames to catch up; a negative
  // result means that the local clock runs too far ahead.
  const int32_t ahead = battleFrame(sync.frame) + monitor.halfPingFrame() - world_.frameSync.localGameFrame();
  const bool isOff = ahead <= -monitor.localSlowFaultTolerantFrame() || ahead > monitor.localQuickFaultTolerantFrame();
  // Replaces the former debt instead of adding to it, and a clock within the tolerance cancels
  // what was left.
  world_.localNeedQuickPlayFrames = isOff ? ahead : 0;
}

void GameplayWorldNetworkObject::playerUserCmdsHandler(const XMO_BC_PlayerUserCmds& batch) {
  auto& sync = world_.frameSync;
  // The batch's frame is completed with the help of the last expected one, so the batches depend
  // on their order. The clamp keeps the result within the battle.
  const int32_t end = std::clamp(NetPackager::fullFrame(batch.frame, sync.expectedCmdFame), 0, sync.gameTotalFrames);
  sync.expectedCmdFame = end;
  for (const auto& entry : batch.vector) {
    auto* player = world_.getPlayer(entry.id);
    // The own tank has already obeyed its commands on the local clock; replaying them would move
    // it twice.
    if (!player || player->isOwner) continue;
    player->checkUserCmds.addUserCmdsAfterAndInclude(NetPackager::unpackUserCmds(entry, end), sync.remoteGameFrame());
  }
}

void GameplayWorldNetworkObject::playerMoveCorrectHandler(const XMO_BC_PlayerMoveCorrect& correction) {
  auto* player = world_.localPlayer();
  if (!player) return;
  player->restoreMoveState(NetPackager::unpackMoveState(correction));
  // At 15 ticks a second this is one second without input.
  world_.needPauseFrames = 15;
  ++ZQNetworkMonitor::instance().correctTimes;
  ++world_.figures.corrections;
  // Sent after the state is restored, with the local frame at which the correction was taken over.
  sendMsg(*NetPackager::packPlayerMoveCorrectAck(world_.frameSync.localGameFrame()));
}

// -- what counts at once --------------------------------------------------------------------------------

void GameplayWorldNetworkObject::loginFailedHandler(const XMO_Login_Failed& message) {
  refuse(message.failed_description);
}
void GameplayWorldNetworkObject::disconnectedHandler(const XMO_BC_Disconnected& message) {
  refuse(message.failed_description);
}

void GameplayWorldNetworkObject::refuse(const std::string& reason) {
  auto& presenter = Presenter::instance();
  presenter.createTopDialog(reason, world_.parts().backToLobby);
  presenter.stopAllSounds();
}

void GameplayWorldNetworkObject::specialEventHandler(const XMO_BC_BattleSpecialEvent& event) {
  // An id without a player is ignored. The score counts even if there is no NotifyCenter to
  // announce it.
  auto* player = world_.getPlayer(event.id);
  if (!player) return;
  player->statisticObject().addScore(static_cast<int32_t>(event.score));
  if (auto* events = NotifyCenter::instance()) {
    events->notifySpecialEvent(player, event.type, event.subType, event.additionType, event.score);
  }
}

void GameplayWorldNetworkObject::tutorialMissionHandler(const XMO_BC_Freshman_Mission_Info& mission) {
  // Null in battles without a tutorial; the mission is then ignored.
  if (auto* tutorial = world_.tutorial()) tutorial->setTutorialMission(mission);
}

void GameplayWorldNetworkObject::tutorialMissionProgressHandler(const XMO_BC_Freshman_Mission_Progress& progress) {
  if (auto* tutorial = world_.tutorial()) tutorial->setTutorialMissionProgress(progress);
}

void GameplayWorldNetworkObject::castSkillResponseHandler(const XMO_BC_CastSkillResponse& response) {
  auto* player = world_.localPlayer();
  // Skill numbers run from 1 to 3; anything else must not reach the joystick.
  if (!player || response.skill_number < 1 || response.skill_number > 3) return;
  // What failed is ready again.
  player->joystick()->skill(static_cast<int>(response.skill_number), !response.cast_succeed);
  if (!response.cast_succeed) world_.hud().castSkillFailed(response.skill_number);
}

// Only noted here, at once and without the queue, even if the remote clock still lies behind.
void GameplayWorldNetworkObject::gameOverHandler(const XMO_BC_GameOver&) { world_.isReceiveGameOver = true; }

void GameplayWorldNetworkObject::pathPointHandler(const XMO_BC_PathPoint& point) {
  if (auto* player = world_.getPlayer(point.playerid)) player->aiObject().handlePathPoint(point);
}

void GameplayWorldNetworkObject::aiStateHandler(const XMO_BC_AIState& state) {
  if (auto* player = world_.getPlayer(state.id)) player->aiObject().handleAIState(state);
}

// -- what waits for its frame ---------------------------------------------------------------------------

void GameplayWorldNetworkObject::specialEffectHandler(const XMO_BC_SpecialEffect& effect) {
  const glm::dvec2 point(effect.pos_x, effect.pos_y);
  if (effect.is_start) {
    world_.specialEffects().applyEffect(effect.special_effect_type, effect.player_id, point);
  } else {
    world_.specialEffects().unapplyEffect(effect.special_effect_type, effect.player_id, point);
  }
}

void GameplayWorldNetworkObject::entityEventHandler(const XMO_BC_EntityEvent& event) {
  // False because this is the ordinary way through the route; own pickups that skip the queue come
  // with true from receive().
  world_.handleEntityEvent(event, false);
}
void GameplayWorldNetworkObject::propInfoHandler(const XMO_BC_PropInfo& info) { world_.handleAddProp(info); }
void GameplayWorldNetworkObject::mineInfoHandler(const XMO_BC_MineInfo& info) { world_.handleAddMine(info); }
void GameplayWorldNetworkObject::arrowInfoEventHandler(const XMO_BC_Arrow_Info& info) { world_.handleArrowEvent(info); }

}  // namespace karvo
