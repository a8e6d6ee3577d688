/*
 * Carries the server's messages about one tank over to the parts that act on them: numbers,
 * statistics, display, HUD and camera. In the other direction it sends the local player's recorded
 * commands in batches and acknowledges its rebirth. A fatal shot goes through the damage first and
 * the death after it. Many steps are for the local player alone, since HUD, joystick and camera
 * belong to it.
 */
#include "world/battle/PlayerNetworkObject.h"

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "base/NotifyCenter.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "net/NetPackager.h"
#include "world/battle/BattleHud.h"
#include "world/battle/BattleLobby.h"
#include "world/battle/FollowCamera.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/GameplayWorldNetworkObject.h"
#include "world/battle/Joystick.h"
#include "world/battle/Player.h"
#include "world/battle/PlayerDisplay.h"

namespace karvo {

PlayerNetworkObject::PlayerNetworkObject(Player& player) : player_(player), world_(player.world()) {}

// Batches end on the grid of their size, whatever frame the battle began with for this player.
void PlayerNetworkObject::sendPendingMoves() {
  // With a batch of 5, sending happens after frames 4, 9, 14 and so on; a player that begins at
  // frame 7 first sends 7 to 9. Clearing afterwards keeps a command from going out twice.
  auto& pending = player_.pendingUserCmds;
  const auto* last = pending.lastUserCmd();
  if (!last || (last->frame + 1) % NetPackager::batchCount() != 0) return;
  world_.network().sendMsg(*NetPackager::packPlayerUserCmds(player_.id, pending));
  pending.clear();
}

void PlayerNetworkObject::gettingShotHandler(const XMO_BC_PlayerGettingShot& shot) {
  // A shot that arrives for a dead tank is dropped whole, so one death is not counted twice.
  if (!player_.isAlive()) return;
  auto* shooter = world_.getPlayer(shot.byWhoId);
  gettingShot(shot, shooter);
  if (!shot.isAlive) die(shot, shooter);
}

// Without shock only the damage counts: no shaking, no notice, and hittedByMe stays as it was. The
// shooter may be null, but its id is passed on all the same.
void PlayerNetworkObject::gettingShot(const XMO_BC_PlayerGettingShot& shot, Player* shooter) {
  const auto attacker = static_cast<int>(shot.byWhoId);
  if (!shot.shock) return player_.numericalObject().hitted(shot.dp, attacker, false);
  if (player_.isOwner) {
    world_.cameraController().setCameraShake(FollowCamera::TANK_SHAKE, {shot.localPos_x, 0, shot.localPos_y});
    auto* events = NotifyCenter::instance();
    if (events && shooter && shot.type == 0) events->notifyBeAttacked(shooter);
  }
  // Set before the damage, so that whatever hitted sets off already sees it.
  if (shooter && shooter->isOwner) player_.numericalObject().hittedByMe = true;
  player_.numericalObject().hitted(shot.dp, attacker, true);
  player_.displayObject().tankShake(shot.localPos_x, shot.localPos_y);
}

void PlayerNetworkObject::die(const XMO_BC_PlayerGettingShot& shot, Player* shooter) {
  if (auto* sounds = SoundController::instance()) {
    sounds->playAtPosition(SoundController::TANK_CRUSH_DEF, player_.position(), 1, player_.isOwner);
  }
  player_.setAlive(false);
  player_.setScopeMode(false);
  // Only the local player has a joystick; for the others the pointer is null.
  if (player_.isOwner) {
    auto& hud = world_.hud();
    hud.disvisibleFrontSight();
    hud.showEmptyCooldown();
    player_.joystick()->enable(false);
    hud.prepareDeadScoreDialog(Player::payToReborn, shot.rebornTime, shot.canRebornPay != 0);
  }
  // The death counts even if the shooter is unknown; the kill and its notification need one.
  player_.statisticObject().addDeath();
  if (!shooter) return;
  shooter->statisticObject().addKill();
  if (auto* events = NotifyCenter::instance()) events->notifyPlayerKilled(&player_, shooter);
}

void PlayerNetworkObject::rebornHandler(const XMO_BC_PlayerReborn& rebirth) {
  // The price is taken from the world, not from the message, and is deducted here on the local
  // copy of the balance.
  if (rebirth.isPaid && player_.isOwner) {
    world_.hud().roleDiamond -= world_.rebornPayMoney;
    AnalyticsIOS::onPlayerRevive(world_.frameSync.gameLeftTime(), static_cast<uint32_t>(world_.rebornPayMoney));
  }
  player_.born({rebirth.pos_x, rebirth.pos_y}, rebirth.ang, rebirth.isPaid != 0);
  // The step that ends now is the first of the new life.
  if (player_.isOwner) {
    world_.network().sendMsg(*NetPackager::packPlayerRebornAck(world_.frameSync.localGameFrame() + 1));
  }
}

// A value of 0 ends an effect, and an end still reaches a dead tank, while a new effect does not.
// The local player's nitro is skipped for both.
void PlayerNetworkObject::effectHandler(const XMO_BC_PlayerEffect& effect) {
  const bool isOwnNitro = player_.isOwner && effect.type == EFFECT_TYPE::N2O;  // it began with the button
  if (isOwnNitro || (effect.value != 0 && !player_.isAlive())) return;
  if (effect.value != 0) {
    player_.applyEffect(effect.type, effect.value, effect.max_value, effect.leftFrames, effect.totalFrames);
  } else {
    // Capped while still unsigned, so that a huge type does not turn negative in the cast:
    // 4294967295 becomes 1000, not -1.
    player_.numericalObject().unapplyEffect(static_cast<int>(std::min(effect.type, 1000u)));
  }
}

void PlayerNetworkObject::rewardHandler(const XMO_BC_PlayerReward& reward) {
  player_.statisticObject().addPicked(reward.rewardType, reward.value);
}

void PlayerNetworkObject::itemHandler(const XMO_BC_PlayerItem& item) {
  player_.changeItem(item.item, item.cnt, item.gain != 0);
}

void PlayerNetworkObject::explosionHandler(const XMO_BC_Explosion& explosion) {
  // The message holds only a place on the ground; the height comes from this player's gun, and the
  // message's y becomes the scene's z.
  player_.explosion({explosion.pos_x, player_.displayObject().gunHeight(), explosion.pos_y});
}

void PlayerNetworkObject::dismissHandler(const XMO_BC_PlayerDismiss&) { player_.setDissmissed(true); }

void PlayerNetworkObject::techTriggedHandler(const XMO_BC_TechTrigged& trigger) {
  if (!player_.isOwner) return;
  const auto shown = configuration().setting("battle_show_skill_buff_type").integer();
  // A setting of 0 lets every tech through; another value admits only those with that trigger
  // mode.
  if (shown == 0 || BattleLobby::triggerModeOf(trigger.tech_type) == shown)
    world_.hud().setSkillBuff(trigger.tech_type);
}

}  // namespace karvo
