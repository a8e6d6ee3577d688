/*
 * Lets tanks use the technologies they carry, by button or by chance, and looks after what lasts
 * of them. A press goes through useSkills to cast, which acts at once, leaves a mark or lays a
 * bomb into bombs_ for dropBombs. For those that need no button, sharpen and leaveMarks ask
 * trigger whether they work this time. The marks of a participant are shared by all this: mark
 * sets them, updateMarks gives out their doses and ends them, isJammed and isMarkedFor read them.
 * updateMarks counts on a call in each frame, since a dose is due in one frame alone.
 */
#include "server/battle/Techs.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "net/packet/Battle.h"
#include "rules/BattleAim.h"
#include "server/battle/Battle.h"
#include "server/battle/Participant.h"

namespace karvo {

namespace {

constexpr int32_t doseFrames = 10;  // between two steps of healing or burning
constexpr int32_t repairDoses = 5;
constexpr int32_t fireDoses = 6;
constexpr int32_t bomberFrames = 2 * Configuration::FRAMES_PER_SECOND;  // from its warning to its strike
constexpr double bomberReach = 80;
constexpr double jammingRange = 60;

}  // namespace

// -- buttons ------------------------------------------------------------------------------------------

// A player waits for a word on each press: the button cools down until then.
void Battle::useSkills(Participant& who, const UserCmd& command, bool mayCast) {
  const bool pressed[] = {command.skillButton1, command.skillButton2, command.skillButton3};
  for (size_t i = 0; i < std::size(pressed); ++i) {
    if (!pressed[i]) continue;
    XMO_BC_CastSkillResponse answer;
    // mayCast stands first, so without it cast is not called and no cooldown begins; the refusal
    // still goes out.
    answer.cast_succeed = mayCast && cast(who, i);
    answer.skill_number = static_cast<uint32_t>(i + 1);
    if (who.isListening()) who.send(answer);
  }
}

// False means that nothing happened and readyAt stays as it was; only a cast that gets past the
// switch starts the cooldown.
bool Battle::cast(Participant& who, size_t index) {
  if (index >= who.skills.size() || frame_ < who.skills[index].readyAt) return false;
  auto& [tech, readyAt] = who.skills[index];
  const auto& numbers = who.tank->numbers;
  switch (tech.type) {
    case Tech::Repair: {
      if (numbers.HP() >= numbers.defaultHP) return false;
      // The value is a percentage of the full HP, spread over five doses and rounded up: 25 of
      // 1010 HP gives 50.5, so 51 a dose. Without the rounding a small share could become 0, which
      // updateMarks takes for no dose at all.
      const double dose = std::ceil(numbers.defaultHP * tech.value / 100 / repairDoses);
      mark(who, SPECIAL_EFFECT_TYPE::REPAIR_PACKAGE, repairDoses * doseFrames, who.id, static_cast<uint32_t>(dose));
      break;
    }
    case Tech::Bomber:
      callBomber(who, tech);
      break;
    case Tech::Shield:
      applyEffect(who, EFFECT_TYPE::INVINCIBLE, 1, tech.frames, frame_);
      mark(who, SPECIAL_EFFECT_TYPE::ELECTROMAGNETIC, tech.frames);
      break;
    case Tech::Jamming:
      jam(who, tech);
      break;
    default:
      return false;
  }
  readyAt = frame_ + tech.coolDownFrames;
  return true;
}

// Gives the button's number, counted from 1 as in useSkills, and 0 if no such skill is ready. The
// id has to belong to a participant.
int Battle::readySkill(uint32_t id, Tech type) const {
  const auto& skills = find(id)->skills;
  const auto isReady = [&](const auto& skill) { return skill.tech.type == type && skill.readyAt <= frame_; };
  const auto found = std::find_if(skills.begin(), skills.end(), isReady);
  return found == skills.end() ? 0 : static_cast<int>(found - skills.begin()) + 1;
}

// To where the gun points.
void Battle::callBomber(Participant& who, const CarriedTech& tech) {
  const auto from = who.tank->physical.position();
  const auto way = BattleAim::detectFireCollision(*who.tank, tanks_, world_).point - from;
  // Cuts the way to 80 units: a point 200 away gives 80 / 200 = 0.4 of it, one 50 away gives 1.6,
  // held to 1, so the bomb falls right there. The lower bound of 1 keeps a zero length out of the
  // division.
  const auto place = from + way * std::min(1.0, bomberReach / std::max(glm::length(way), 1.0));
  Bomb bomb;
  bomb.warning.frame = static_cast<uint32_t>(frame_);
  bomb.warning.special_effect_type = SPECIAL_EFFECT_TYPE::BOMBER_PREPARE;
  bomb.warning.player_id = -1;
  bomb.warning.pos_x = place.x;
  bomb.warning.pos_y = place.y;
  bomb.warning.is_start = 1;
  bomb.owner = who.id;
  bomb.fallsAt = frame_ + bomberFrames;
  bomb.damage = tech.value;
  bomb.range = tech.range;
  broadcast(bomb.warning);
  bombs_.push_back(std::move(bomb));
}

void Battle::dropBombs() {
  const auto isDue = [this](const Bomb& bomb) { return bomb.fallsAt <= frame_; };
  // Bombs that are due stay in the list until the erase below, which asks the same question, so
  // each strikes once. hurt runs inside both loops and must not add to or remove from bombs_ or
  // participants_.
  for (const auto& bomb : bombs_) {
    if (!isDue(bomb)) continue;
    // The strike takes the warning away that stands at the very same place.
    auto strike = bomb.warning;
    strike.frame = static_cast<uint32_t>(frame_);
    strike.special_effect_type = SPECIAL_EFFECT_TYPE::BOMBER;
    broadcast(strike);
    const glm::dvec2 place(strike.pos_x, strike.pos_y);
    for (auto& who : participants_) {
      const auto away = place - who->tank->physical.position();
      const bool isHit = who->hasStarted && who->tank->isAlive && glm::length(away) <= bomb.range;
      // The owner is looked up at the strike, two seconds after the call, so his tank must still
      // be found then.
      if (!isHit || who->tank->numbers.isInvincible() || BattleAim::isSameTeam(*tank(bomb.owner), *who->tank)) continue;
      hurt(*who, {.attacker = bomb.owner, .damage = bomb.damage, .arrival = frame_ + 1, .impact = away});
    }
  }
  std::erase_if(bombs_, isDue);
}

void Battle::jam(Participant& who, const CarriedTech& tech) {
  showEffect(SPECIAL_EFFECT_TYPE::RADAR_JAMMING, who, true, frame_);
  const auto center = who.tank->physical.position();
  for (auto& other : participants_) {
    const auto& tank = *other->tank;
    // The distance counts only at the moment of the cast. Whoever is marked stays so for
    // tech.frames, wherever he drives.
    const bool isNear = glm::distance(tank.physical.position(), center) <= jammingRange;
    if (other->hasStarted && tank.isAlive && isNear && !BattleAim::isSameTeam(*who.tank, tank))
      mark(*other, SPECIAL_EFFECT_TYPE::RADAR_JAMMING_RECEIVER, tech.frames);
  }
}

bool Battle::isJammed(uint32_t id) const {
  const auto& marks = find(id)->marks;
  return std::any_of(marks.begin(), marks.end(),
                     [](const auto& mark) { return mark.effect == SPECIAL_EFFECT_TYPE::RADAR_JAMMING_RECEIVER; });
}

bool Battle::isMarkedFor(const Tank& hunter, uint32_t enemy) const {
  const auto& marks = find(enemy)->marks;
  return std::any_of(marks.begin(), marks.end(), [&](const auto& mark) {
    // A mark serves just the side of whoever left it, who must still be found while it lasts.
    return mark.effect == SPECIAL_EFFECT_TYPE::HUNTER_MARK && BattleAim::isSameTeam(*tank(mark.by), hunter);
  });
}

// -- what works by itself -----------------------------------------------------------------------------

// The technology, where the tank carries it and it works this time.
const CarriedTech* Battle::trigger(Participant& who, Tech type, int32_t frame) {
  for (const auto& tech : who.fighter.techs) {
    // A probability of 2500 works for the draws 0 to 2499, a quarter of them, and 10000 works each
    // time. The type is compared first, so other technologies use up no random number.
    if (tech.type != type || random_.below(10000) >= tech.probability) continue;
    XMO_BC_TechTrigged message;
    message.frame = static_cast<uint32_t>(frame);
    message.tech_type = static_cast<uint32_t>(type);
    message.player_id = static_cast<int32_t>(who.id);
    broadcast(message);
    return &tech;
  }
  return nullptr;
}

// What a shell does with the technologies of both.
double Battle::sharpen(Participant& victim, const Blow& blow) {
  double damage = blow.damage;
  // The order matters: a blow of 100 with 40 from Marksman makes 140, and Plating of 25 percent
  // leaves 105. The other way round it would be 75 + 40 = 115.
  if (const auto* tech = trigger(*find(blow.attacker), Tech::Marksman, blow.arrival)) {
    showEffect(SPECIAL_EFFECT_TYPE::CRITICAL_STRIKE, victim, true, blow.arrival);
    damage += tech->value;
  }
  if (const auto* tech = trigger(victim, Tech::Plating, blow.arrival)) damage *= 1 - tech->value / 100;
  return damage;
}

void Battle::leaveMarks(Participant& attacker, Participant& victim) {
  if (const auto* tech = trigger(attacker, Tech::Incendiary, frame_)) {
    // Rounded up to whole points, so a value of 100 burns 17 in each of six doses, 102 together.
    const auto dose = static_cast<uint32_t>(std::ceil(tech->value / fireDoses));
    mark(victim, SPECIAL_EFFECT_TYPE::HIGH_INJURY_FIRE, fireDoses * doseFrames, attacker.id, dose);
  }
  if (const auto* tech = trigger(attacker, Tech::Hunter, frame_))
    mark(victim, SPECIAL_EFFECT_TYPE::HUNTER_MARK, tech->frames, attacker.id);
}

// -- what lasts ---------------------------------------------------------------------------------------

// One of the same kind that runs makes way.
void Battle::mark(Participant& who, int effect, int32_t frames, uint32_t by, uint32_t dose) {
  // until is the last frame that counts. Set in frame 100 for 50 frames, it is 149, and the doses
  // fall at 109, 119, 129, 139 and 149. Without the - 1 a sixth would fall at once if updateMarks
  // still ran in that frame.
  const Participant::Mark next{effect, frame_ + frames - 1, by, dose};
  const auto found =
      std::find_if(who.marks.begin(), who.marks.end(), [effect](const auto& mark) { return mark.effect == effect; });
  // The clients show this effect already, so no new start is sent. The doses left of the old mark
  // lapse; they are not added to the new ones.
  if (found != who.marks.end()) {
    *found = next;
    return;
  }
  who.marks.push_back(next);
  showEffect(effect, who, true, frame_);
}

void Battle::updateMarks(Participant& who) {
  const auto& numbers = who.tank->numbers;
  // hurt and applyEffect are called while the marks are walked through, so neither may add or
  // remove marks of this participant.
  for (const auto& mark : who.marks) {
    const int32_t left = mark.until - frame_;
    if (mark.dose == 0 || left % doseFrames != 0) continue;
    if (mark.effect == SPECIAL_EFFECT_TYPE::HIGH_INJURY_FIRE) {
      const Blow fire{
          .attacker = mark.by, .damage = static_cast<double>(mark.dose), .arrival = frame_ + 1, .isShock = false};
      if (!numbers.isInvincible()) hurt(who, fire);
    } else if (hpAfterHits(who) > 0) {
      // The HP after this dose and those still to come: with 20 frames left there are 20 / 10 + 1
      // = 3, so 500 HP and doses of 60 reach 680, held to the full HP.
      const double reached = numbers.HP() + static_cast<double>(mark.dose) * (left / doseFrames + 1);
      applyEffect(who, EFFECT_TYPE::ADD_HP, mark.dose, 0, frame_, std::min<double>(reached, numbers.defaultHP));
    }
  }
  // Comes after the doses, because the last one falls in the very frame in which its mark ends.
  std::erase_if(who.marks, [&](const auto& mark) {
    if (frame_ < mark.until) return false;
    showEffect(mark.effect, who, false, frame_);
    return true;
  });
}

// Doses still to come lapse, and the clients hear of each end, so no effect stays on the screen.
void Battle::clearMarks(Participant& who) {
  for (const auto& mark : who.marks) showEffect(mark.effect, who, false, frame_);
  who.marks.clear();
}

}  // namespace karvo
