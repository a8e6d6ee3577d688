/*
 * Resolves the fighting and the pickups of a battle, frame by frame. act filters a participant's
 * command by what the tank can do, then fires, lays mines and starts effects. Shells and mines
 * both go through hurt, which decides the damage, broadcasts it and queues it with its frame of
 * arrival; applyHits later takes it off the tank and passes deaths on to scoring and to the
 * dropping of treasure. Pickups are checked for takers first, and then a new one may fall. Clients
 * learn of changes by messages stamped with a frame, so a change of state and its broadcast belong
 * together.
 */
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <numbers>

#include "base/ZQUtility.h"
#include "net/NetPackager.h"
#include "net/packet/Battle.h"
#include "rules/BattleAim.h"
#include "rules/MapInfo.h"
#include "rules/PropTypes.h"
#include "server/battle/Battle.h"
#include "server/battle/Battleground.h"
#include "server/battle/Participant.h"

namespace karvo {

namespace {

// A plain kill; rewardKill adds to it for streaks, head shots and revenge.
constexpr int killScore = 10;
constexpr int assistScore = 4;
// A helper's last hit may be at most this old when the victim dies.
constexpr int32_t assistFrames = 150;
constexpr uint32_t mineDamage = 350;
constexpr int32_t mineArmingFrames = 22;
constexpr double touchDistance = 3.2;
constexpr double targetDistance = 4.5;
constexpr int32_t propFrames = 110;  // between two pickups
constexpr int mostProps = 8;
constexpr double healing = 0.35;  // of all hit points
constexpr int32_t boostFrames = 225;

// What falls on the field, and how often.
struct PropKind {
  int type;
  int weight;
};
// The weights add up to 24, so armour comes in 5 of 24 draws and a diamond in 1.
constexpr PropKind propKinds[] = {{PROP_TYPE::ARMOR, 5},     {PROP_TYPE::COOL_DOWN, 3}, {PROP_TYPE::ATTACK, 3},
                                  {PROP_TYPE::ITEM_MINE, 3}, {PROP_TYPE::MOVEMENT, 3},  {PROP_TYPE::DIAMOND, 1},
                                  {PROP_TYPE::FUND, 4},      {PROP_TYPE::SCORE, 2}};

// Find-and-keep battles hide so many pieces; they change hands, but no more come.
constexpr int treasures = 24;
// What one piece adds to the taker's count. loseTreasure divides a load by the same measure, so
// both have to agree.
int worthOf(int propType) { return propType == PROP_TYPE::FUND ? 50 : 1; }

}  // namespace

// -- shots ------------------------------------------------------------------------------------------

void Battle::act(Participant& who) {
  auto& numbers = who.tank->numbers;
  who.tank->scopeMode = who.command.scopeMode;
  // The judge grants two frames for what travels.
  who.command.fireButton = who.command.fireButton && numbers.canFire(who.robot ? 0 : 2);
  who.command.mineButton = who.command.mineButton && numbers.haveMine();
  // Refused while the effect still runs, or a button held down would use up the stock.
  who.command.n2oButton = who.command.n2oButton && numbers.haveN2O() && !numbers.haveEffect(EFFECT_TYPE::N2O);
  if (who.command.fireButton) fire(who);
  if (who.command.mineButton) layMine(who);
  if (who.command.n2oButton) {
    changeItem(who, ITEM_TYPE::N2O, -1);
    applyEffect(who, EFFECT_TYPE::N2O, PlayerNumericalObject::N20_EFFECT_VALUE,
                PlayerNumericalObject::N2O_EFFECT_LAST_FRAMES, frame_);
  }
  useSkills(who, who.command, true);
}

void Battle::fire(Participant& who) {
  who.tank->numbers.fire();
  ++who.result.shots;

  // The targets stand where the shooter saw them.
  std::vector<std::pair<PhysicsBody*, Participant::Place>> moved;
  // Needs a frame number at least as large as the lag, or the index into the past would start from
  // a negative number.
  if (who.lag > 0 && frame_ >= who.lag) {
    for (auto& other : participants_) {
      if (other.get() == &who || !other->hasStarted || !other->tank->isActive()) continue;
      auto& body = other->tank->physical.body();
      // The present place is saved before the body moves, because it is put back after the shot.
      moved.push_back({&body, {body.position(), body.angle()}});
      // The past is a ring indexed by frame: at frame 100 with a lag of 7 and, say, 32 entries,
      // the place read is 93 % 32 = 29.
      const auto& then = other->past[(frame_ - who.lag) % other->past.size()];
      // A body that is 20 or more away from its old place stays where it is now.
      if (glm::distance(then.position, body.position()) < 20) body.setPlace(then.position, then.angle);
    }
  }
  const auto shot = BattleAim::detectFireCollision(*who.tank, tanks_, world_);
  // Stays 0 for a miss and for a team mate, and this is what later keeps them from being hurt.
  double addition = 0;
  glm::dvec2 impact{0, 0};
  if (shot.targetPlayer && !BattleAim::isSameTeam(*who.tank, *shot.targetPlayer)) {
    const auto& hull = shot.targetPlayer->physical;
    // Measured while the target still stands at its past place; after the restoring the line of
    // the shot and the hull would no longer match.
    const double pass = ZQUtility::pointToLineDistance(shot.startPoint, shot.endPoint, hull.getFireStartPoint());
    addition = std::max(PlayerNumericalObject::getHitAddition(pass, hull.bodyLength() / 2),
                        PlayerNumericalObject::MIN_HIT_ADDITION);
    // Kept relative to the hull, so it stays meaningful when the body is moved back.
    impact = shot.point - hull.position();
  }
  // Must come before anything else uses the positions, since the rewinding is meant for this one
  // shot only.
  for (const auto& [body, place] : moved) body->setPlace(place.position, place.angle);

  const double distance = glm::distance(shot.startPoint, shot.point);
  // Rounded down to whole frames: at a speed of 120 per second and 15 frames per second, a
  // distance of 60 takes 7.5 and so 7 frames. A very close shot arrives in the current frame.
  const int32_t arrival = frame_ + static_cast<int32_t>(distance / shellSpeed * Configuration::FRAMES_PER_SECOND);
  auto* victim = shot.targetPlayer ? find(shot.targetPlayer->id) : nullptr;
  if (addition > 0 && victim && !victim->tank->numbers.isInvincible()) {
    ++who.result.hits;
    hurt(*victim, {.attacker = who.id,
                   .damage = who.tank->numbers.fireDamage() * addition,
                   .arrival = arrival,
                   .impact = impact,
                   .isShell = true,
                   .isHeadShot = addition == PlayerNumericalObject::MAX_HIT_ADDITION});
  }
  // Sent for misses and harmless hits too, with the same frame of arrival as the damage.
  XMO_BC_Explosion explosion;
  explosion.frame = static_cast<uint32_t>(arrival);
  explosion.id = who.id;
  explosion.pos_x = shot.point.x;
  explosion.pos_y = shot.point.y;
  explosion.distance = distance;
  explosion.fireOverheatingFrames = static_cast<uint32_t>(who.tank->numbers.fireOverheatingFrames());
  broadcast(explosion);
}

// Decided and announced now, felt when the shell arrives.
void Battle::hurt(Participant& victim, const Blow& blow) {
  // Counts the hits still under way, so that two shells in the air cannot both claim the kill.
  const uint32_t left = hpAfterHits(victim);
  if (left == 0) return;  // a shell on its way kills it already
  // Only shells are sharpened. The fraction is dropped.
  const auto damage = static_cast<uint32_t>(blow.isShell ? sharpen(victim, blow) : blow.damage);
  XMO_BC_PlayerGettingShot message;
  message.frame = static_cast<uint32_t>(blow.arrival);
  message.id = victim.id;
  message.byWhoId = blow.attacker;
  // With 300 points left, a damage of 350 kills and is reported as 300; a damage of exactly 300
  // kills as well.
  message.isAlive = damage < left;
  message.dp = std::min(damage, left);
  message.type = !blow.isShell;  // only a shell, 0, comes from where its owner is
  message.localPos_x = blow.impact.x;
  message.localPos_y = blow.impact.y;
  message.shock = blow.isShock;
  if (!message.isAlive) {
    message.rebornTime = rebirthFrames * Configuration::SECS_PER_FRAME;
    const bool isOffered = setup_.rebornPayMoney > 0 || setup_.rebornPayFund > 0;
    // Paying is offered only if the battle has a price, the victim has someone to send to and the
    // callback agrees.
    message.canRebornPay = isOffered && victim.send && canPayForRebirth && canPayForRebirth(victim.fighter.role_id);
  }
  broadcast(message);
  // Queued after the broadcast, because the message is moved away here.
  hits_.push_back({std::move(message), blow.isShell, blow.isHeadShot});
}

// Foretells the hit points once the queued hits have landed: 500 with 200 and 150 under way gives
// 150. A queued deadly hit means 0 at once, and the minimum keeps the unsigned value from
// wrapping.
uint32_t Battle::hpAfterHits(const Participant& who) const {
  uint32_t left = who.tank->numbers.HP();
  for (const auto& hit : hits_) {
    if (hit.message.id != who.id) continue;
    if (!hit.message.isAlive) return 0;
    left -= std::min(left, hit.message.dp);
  }
  return left;
}

void Battle::applyHits() {
  const auto due = [this](const Hit& hit) { return static_cast<int32_t>(hit.message.frame) <= frame_; };
  std::vector<Hit> now;
  // The due hits leave the queue before they are worked through, so the loop does not depend on
  // what happens to hits_ meanwhile. They keep the order in which they were announced.
  std::copy_if(hits_.begin(), hits_.end(), std::back_inserter(now), due);
  std::erase_if(hits_, due);
  for (const auto& hit : now) {
    const auto& shot = hit.message;
    auto* victim = find(shot.id);
    // Clients end a death match on exactly its target.
    if (!victim->tank->isAlive || isTargetMet()) continue;
    victim->result.hitsTaken += shot.shock;
    victim->result.damageTaken += static_cast<int>(shot.dp);
    auto* attacker = find(shot.byWhoId);
    attacker->result.damageDealt += static_cast<int>(shot.dp);
    // The damage was cut to what was left, so it equals the full hit points only when this one hit
    // took them all.
    attacker->result.oneShotKills += !shot.isAlive && shot.dp == victim->tank->numbers.defaultHP;
    // Keeps the latest frame per attacker, from which rewardKill finds the assists.
    victim->damagedBy[shot.byWhoId] = frame_;
    victim->tank->numbers.hitted(shot.dp, static_cast<int>(shot.byWhoId), shot.shock);
    // The verdict from hurt counts here, not the remaining hit points. A deadly shell may land
    // before a weaker one announced earlier, and the victim still dies as the clients were told.
    if (!shot.isAlive) {
      die(*victim, hit);
    } else if (hit.isShell) {
      leaveMarks(*attacker, *victim);
    }
  }
}

void Battle::die(Participant& who, const Hit& hit) {
  who.tank->isAlive = false;
  who.tank->scopeMode = false;
  who.diedAt = frame_;
  clearMarks(who);
  // The arrow goes while the streak can still be read; the next line clears it.
  if (who.streak >= longStreak) showArrow(ARROW_TYPE::PLAYER, who.id, false);
  who.streak = 0;
  ++who.result.deaths;
  rewardKill(*find(hit.message.byWhoId), who, hit.isHeadShot);
  // Remembered so that a later kill of this opponent counts as revenge.
  who.killedBy = hit.message.byWhoId;
  loseTreasure(who);
  // Comes last, so that the kill and the score just added are in the totals.
  if (isTeamBattle()) broadcast(gameInfo());
}

void Battle::rewardKill(Participant& killer, Participant& victim, bool isHeadShot) {
  ++killer.result.kills;
  // The streak is raised inside the call, so the lines below see it with this kill included.
  killer.result.bestStreak = std::max(killer.result.bestStreak, ++killer.streak);
  // Equality shows the arrow once, on reaching the length, and not again with each further kill.
  if (killer.streak == longStreak) showArrow(ARROW_TYPE::PLAYER, killer.id, true);
  const bool isRevenge = killer.killedBy == victim.id;
  // Revenge is used up, so the next kill of the same victim is an ordinary one.
  if (isRevenge) killer.killedBy = 0;

  XMO_BC_BattleSpecialEvent event;
  event.frame = static_cast<uint32_t>(frame_);
  event.id = killer.id;
  event.type = SPECIAL_EVENT_TYPE::KILLED_EVENT;
  // 0 marks the first kill of the battle; after it the subtype is the streak, at most 10. The flag
  // may therefore be set only after this line.
  event.subType = hadFirstKill_ ? static_cast<uint32_t>(std::min(killer.streak, 10)) : 0;
  event.additionType = (isHeadShot ? KILL_WAY_TYPE::HEAD_SHOT : 0) | (isRevenge ? KILL_WAY_TYPE::REVENGE : 0);
  // A third kill in a row by head shot gives 10 + 4 + 3 = 17. The streak part stops at 10, so the
  // most is 26.
  event.score = static_cast<uint32_t>(killScore + 2 * std::min(killer.streak - 1, 5) + (isHeadShot ? 3 : 0) +
                                      (isRevenge ? 3 : 0));
  hadFirstKill_ = true;
  addScore(killer, static_cast<int>(event.score));
  broadcast(event);
  // Team 1 counts in slot 0 and other positive teams in slot 1; without a team nothing is added.
  if (isTeamBattle() && killer.fighter.team > 0) ++teamKills_[killer.fighter.team == 1 ? 0 : 1];

  for (const auto& [id, frame] : victim.damagedBy) {
    auto* helper = find(id);
    // Neither the killer nor the victim assists in this death, and ids that find does not know are
    // passed over.
    if (!helper || helper == &killer || helper == &victim || frame_ - frame > assistFrames) continue;
    ++helper->result.assists;
    XMO_BC_BattleSpecialEvent assist;
    assist.frame = event.frame;
    assist.id = id;
    assist.type = SPECIAL_EVENT_TYPE::ASSIST_EVENT;
    assist.score = assistScore;
    addScore(*helper, assistScore);
    broadcast(assist);
  }
}

// Keeps the team's sum in step with its members' scores, so points should be given through here.
void Battle::addScore(Participant& who, int score) {
  who.result.score += score;
  if (isTeamBattle() && who.fighter.team > 0) teamScore_[who.fighter.team == 1 ? 0 : 1] += static_cast<uint32_t>(score);
}

// -- effects and items --------------------------------------------------------------------------------

void Battle::applyEffect(Participant& who, int type, double value, int frames, int32_t from, double maxValue) {
  who.tank->numbers.applyEffect(type, value, maxValue, frames, frames);
  XMO_BC_PlayerEffect message;
  message.frame = static_cast<uint32_t>(from);
  message.id = who.id;
  message.type = static_cast<uint32_t>(type);
  message.value = value;
  message.max_value = maxValue;
  message.leftFrames = message.totalFrames = static_cast<uint32_t>(frames);
  broadcast(message);
}

void Battle::Participant::onEffectEnd(int type) {
  // Only the type is named; value and frames keep the defaults of the message.
  XMO_BC_PlayerEffect message;
  message.frame = static_cast<uint32_t>(battle.frame_);
  message.id = id;
  message.type = static_cast<uint32_t>(type);
  battle.broadcast(message);
}

void Battle::changeItem(Participant& who, int item, int change) {
  // The sign chooses the direction, and both the tank and the message take a positive count: -1
  // removes one item and is sent as a count of 1 without gain.
  if (change > 0) {
    who.tank->numbers.applyItem(item, change);
  } else {
    who.tank->numbers.unapplyItem(item, -change);
  }
  XMO_BC_PlayerItem message;
  message.frame = static_cast<uint32_t>(frame_);
  message.id = who.id;
  message.item = static_cast<uint32_t>(item);
  message.gain = change > 0;
  message.cnt = static_cast<uint32_t>(std::abs(change));
  broadcast(message);
}

// -- mines --------------------------------------------------------------------------------------------

void Battle::layMine(Participant& who) {
  changeItem(who, ITEM_TYPE::MINE, -1);
  const auto& hull = who.tank->physical;
  // Behind the tank and clear of its hull: a length of 6 puts the mine 4.5 behind the centre.
  const auto place = hull.position() - hull.getForwardDir() * (hull.bodyLength() / 2 + 1.5);
  // The team is copied into the mine, so watchMines need not look up the owner to spare team
  // mates.
  mines_.push_back({nextEntityID_++, who.id, who.fighter.team, place, frame_ + mineArmingFrames, mineDamage});
  broadcast(messageOf(mines_.back()));
}

XMO_BC_MineInfo Battle::messageOf(const Mine& mine) const {
  XMO_BC_MineInfo message;
  message.frame = static_cast<uint32_t>(frame_);
  message.id = mine.id;
  message.pos_x = mine.position.x;
  message.pos_y = mine.position.y;
  message.team = mine.team;
  message.playerid = mine.owner;
  message.damage = mine.damage;
  return message;
}

// Shared by mines, which pass type 0, and pickups, which pass their own type.
void Battle::announceAction(uint32_t entity, uint32_t player, uint32_t type) {
  XMO_BC_EntityEvent event;
  event.frame = static_cast<uint32_t>(frame_);
  event.id = entity;
  event.eventType = ENTITY_EVENT::ENTITY_ACTION_EVENT;
  event.playerID = player;
  event.entityType = type;
  broadcast(event);
}

void Battle::watchMines() {
  // The predicate also acts: returning true removes the mine, so it goes off for the first
  // participant who qualifies and for nobody else.
  std::erase_if(mines_, [this](const Mine& mine) {
    if (frame_ < mine.armedAt) return false;
    for (auto& who : participants_) {
      if (!who->hasStarted || !who->tank->isAlive || who->id == mine.owner) continue;
      // Team 0 has no mates, so such a mine spares only its owner.
      if (mine.team != 0 && who->fighter.team == mine.team) continue;
      if (glm::distance(who->tank->physical.position(), mine.position) > touchDistance) continue;
      announceAction(mine.id, who->id, 0);
      // An invincible tank still uses up the mine, only without damage.
      if (!who->tank->numbers.isInvincible()) {
        hurt(*who, {.attacker = mine.owner,
                    .damage = static_cast<double>(mine.damage),
                    .arrival = frame_,
                    .impact = mine.position - who->tank->physical.position()});
      }
      return true;
    }
    return false;
  });
}

// -- pickups --------------------------------------------------------------------------------------------

XMO_BC_PropInfo Battle::messageOf(const Prop& prop) const {
  XMO_BC_PropInfo message;
  message.frame = static_cast<uint32_t>(frame_);
  message.id = prop.id;
  message.type = static_cast<uint32_t>(prop.type);
  message.pos_x = prop.position.x;
  message.pos_y = prop.position.y;
  // The rest of the fall in seconds. It is held at 0 for what already lies there, such as treasure
  // hidden with a landing frame of 0.
  message.flysec = std::max(prop.landsAt - frame_, 0) * Configuration::SECS_PER_FRAME;
  return message;
}

void Battle::updateProps() {
  for (size_t i = 0; i < props_.size();) {
    // A copy, because the element is erased before take uses it.
    const Prop prop = props_[i];
    Participant* taker = nullptr;
    for (auto& who : participants_) {
      const bool canTake = who->hasStarted && who->tank->isAlive && frame_ >= prop.landsAt;
      const double reach = prop.type == PROP_TYPE::TARGET ? targetDistance : touchDistance;
      // A later participant overwrites an earlier one, so the last in the list gets a pickup that
      // several can reach.
      if (canTake && glm::distance(who->tank->physical.position(), prop.position) < reach) taker = who.get();
    }
    if (!taker) {
      ++i;
      continue;
    }
    // The index stays, since the next pickup moves into this place.
    props_.erase(props_.begin() + static_cast<ptrdiff_t>(i));
    take(*taker, prop);
  }

  dropProp();
}

void Battle::dropProp() {
  if (missions_) return;
  const auto& places = field_->map().propSpawnPoints;
  // Treasure lying about does not use up the room for ordinary pickups.
  const auto lying =
      std::count_if(props_.begin(), props_.end(), [this](const Prop& p) { return p.type != treasure(); });
  if (frame_ < nextProp_ || lying >= mostProps || places.empty()) return;
  // The rate is a percentage: 100 gives 110 frames and 200 gives 55. A rate of 0 is raised to 1,
  // which avoids a division by zero. The time is set before the tests below, so a turn that they
  // cancel is lost and not retried in the next frame.
  nextProp_ = frame_ + propFrames * 100 / static_cast<int32_t>(std::max(setup_.fallRate, 1u));
  const auto& place = places[random_.below(static_cast<int>(places.size()))].position;
  // Keeps two pickups from lying on the same spot.
  if (std::any_of(props_.begin(), props_.end(), [&](const Prop& p) { return glm::distance(p.position, place) < 4; }))
    return;
  int sum = 0;
  for (const auto& kind : propKinds) sum += kind.weight;
  int pick = random_.below(sum);
  // Walks along the weights: a draw of 6 exceeds armour's 5, leaves 1, and so picks the cooling.
  const auto* kind = propKinds;
  while (pick >= kind->weight) pick -= (kind++)->weight;
  // More of the treasure would break its fixed total, so this turn drops nothing.
  if (kind->type == treasure()) return;
  constexpr int32_t fall = 45;
  // It is announced now, but nobody can take it until the fall is over.
  props_.push_back({nextEntityID_++, kind->type, place, frame_ + fall});
  broadcast(messageOf(props_.back()));
}

// The value can be negative: loseTreasure takes back a load this way.
void Battle::reward(const Participant& who, int type, int value) {
  XMO_BC_PlayerReward message;
  message.frame = static_cast<uint32_t>(frame_);
  message.playerID = who.id;
  message.rewardType = static_cast<uint32_t>(type);
  message.value = value;
  broadcast(message);
}

void Battle::take(Participant& who, const Prop& prop) {
  announceAction(prop.id, who.id, static_cast<uint32_t>(prop.type));
  const int worth = worthOf(prop.type);
  switch (prop.type) {
    // The announcement above is all that happens for a target.
    case PROP_TYPE::TARGET:
      break;
    case PROP_TYPE::ARMOR:
      applyEffect(who, EFFECT_TYPE::MEDICAL, healing, 0, frame_);
      break;
    case PROP_TYPE::COOL_DOWN:
      applyEffect(who, EFFECT_TYPE::COOLANT, 1, boostFrames, frame_);
      break;
    case PROP_TYPE::ATTACK:
      applyEffect(who, EFFECT_TYPE::DAMAGE, 0.5, boostFrames, frame_);
      break;
    case PROP_TYPE::ITEM_MINE:
      changeItem(who, ITEM_TYPE::MINE, 1);
      break;
    case PROP_TYPE::MOVEMENT:
      changeItem(who, ITEM_TYPE::N2O, 1);
      break;
    case PROP_TYPE::DIAMOND:
      who.result.pickedDiamond += worth;
      reward(who, REWARD_TYPE::DIAMOND, worth);
      break;
    case PROP_TYPE::FUND:
      who.result.pickedFund += worth;
      reward(who, REWARD_TYPE::FUND, worth);
      break;
    // Score pickups come here, as does any type without a case of its own.
    default:
      addScore(who, 5);
      reward(who, REWARD_TYPE::SCORE, 5);
  }
}

// -- find and keep --------------------------------------------------------------------------------------

// The kind of pickup that the battle is about; 0 in others.
int Battle::treasure() const {
  return setup_.type == BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE ? PROP_TYPE::DIAMOND
         : setup_.type == BATTLE_TYPE::FREE_FAK_FUND_TYPE  ? PROP_TYPE::FUND
                                                           : 0;
}

void Battle::hideTreasures() {
  if (treasure() == 0) return;
  for (int i = 0; i < treasures; ++i) {
    // Not broadcast here, and free to be taken from the start because the landing frame is 0.
    props_.push_back({nextEntityID_++, treasure(), field_->anywhere(random_), 0});
    // Adds up worth and not pieces: 24 pieces of fund make 1200.
    treasureTotal_ += static_cast<uint32_t>(worthOf(treasure()));
  }
}

// Whoever is destroyed leaves around the wreck what it carried.
void Battle::loseTreasure(Participant& who) {
  if (treasure() == 0) return;
  const bool isFund = treasure() == PROP_TYPE::FUND;
  // A reference into the result, so counting it down below also clears what the victim had
  // collected.
  int& carried = isFund ? who.result.pickedFund : who.result.pickedDiamond;
  if (carried == 0) return;
  // Must come before the loop, which brings the amount down to 0.
  reward(who, isFund ? REWARD_TYPE::FUND : REWARD_TYPE::DIAMOND, -carried);
  const auto wreck = who.tank->physical.position();
  // One piece for each unit of worth: 150 of fund leaves three pieces, so the total in the battle
  // stays the same.
  for (; carried > 0; carried -= worthOf(treasure())) {
    const double angle = random_.uniform() * 2 * std::numbers::pi;
    const auto aside = (6 + 4 * random_.uniform()) * glm::dvec2(std::cos(angle), std::sin(angle));
    // Scattered around the wreck, then moved to a free cell if the spot is not free, so that tanks
    // can reach it.
    props_.push_back({nextEntityID_++, treasure(), field_->nearestFree(wreck + aside), frame_});
    broadcast(messageOf(props_.back()));
  }
}

}  // namespace karvo
