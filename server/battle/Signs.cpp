// What shows over tanks and pickups: special effects, arrows, and the minds of robots.

#include <algorithm>

#include "net/packet/Battle.h"
#include "rules/PropTypes.h"
#include "server/battle/Battle.h"
#include "server/battle/Participant.h"

namespace karvo {

namespace {

// A parachute comes down by each client's own clock, and only what lies takes an arrow.
constexpr int32_t arrowDelay = 15;
// It also spaces the point ids in pointOf, so no path sent may be longer, or its ids would run
// into those of the next robot.
constexpr size_t mostPoints = 64;  // of a robot's way

XMO_BC_SpecialEffect effectOn(uint32_t player, int effect, bool isStart, int32_t frame) {
  XMO_BC_SpecialEffect message;
  message.frame = static_cast<uint32_t>(frame);
  message.special_effect_type = static_cast<uint32_t>(effect);
  message.player_id = static_cast<int32_t>(player);
  message.is_start = isStart;
  return message;
}

XMO_BC_Arrow_Info arrowOver(uint32_t type, uint32_t id, bool isShown, int32_t frame) {
  XMO_BC_Arrow_Info message;
  message.type = type;
  message.id = id;
  message.value = isShown;
  message.frame = static_cast<uint32_t>(frame);
  return message;
}

XMO_BC_PathPoint pointOf(uint32_t robot, size_t index, glm::dvec2 place, bool isShown) {
  XMO_BC_PathPoint message;
  // With 64 ids to a robot, point 2 of robot 5 gets 5 * 64 + 2 = 322; index 64 would already be
  // point 0 of robot 6.
  message.id = robot * static_cast<uint32_t>(mostPoints) + static_cast<uint32_t>(index);
  message.pos_x = place.x;
  message.pos_y = place.y;
  message.playerid = robot;
  message.state = isShown;
  return message;
}

XMO_BC_AIState stateOf(uint32_t robot, uint32_t state, uint32_t target) {
  XMO_BC_AIState message;
  message.id = robot;
  message.state = state;
  message.targetID = target;
  return message;
}

}  // namespace

void Battle::showEffect(int effect, const Participant& who, bool isStart, int32_t frame) {
  broadcast(effectOn(who.id, effect, isStart, frame));
}

void Battle::showArrow(uint32_t type, uint32_t id, bool isShown) {
  // A newcomer follows one arrow.
  if (!missions_) broadcast(arrowOver(type, id, isShown, frame_));
}

// Diamonds that came down are worth a detour; in a hunt for them everybody has to look for himself.
void Battle::updateArrows() {
  for (const auto& prop : props_) {
    // The equality sends the arrow once: for a diamond that lands at frame 100 in frame 115. A
    // call left out in that frame would lose it.
    if (prop.type == PROP_TYPE::DIAMOND && prop.type != treasure() && frame_ == prop.landsAt + arrowDelay)
      showArrow(ARROW_TYPE::PROP, prop.id, true);
  }
}

// For somebody who has just come.
void Battle::sendSigns(Participant& to) {
  for (const auto& bomb : bombs_) to.send(bomb.warning);
  for (const auto& prop : props_) {
    // Strictly later than in updateArrows, which leaves the frame landsAt + 15 itself to that
    // broadcast.
    if (prop.type == PROP_TYPE::DIAMOND && prop.type != treasure() && frame_ > prop.landsAt + arrowDelay)
      to.send(arrowOver(ARROW_TYPE::PROP, prop.id, true, frame_));
  }
  for (const auto& who : participants_) {
    for (const auto& mark : who->marks) to.send(effectOn(who->id, mark.effect, true, frame_));
    if (who->streak >= longStreak) to.send(arrowOver(ARROW_TYPE::PLAYER, who->id, true, frame_));
    // A newcomer gets what the others were told last, not the robot's present thoughts, because
    // updateMinds sends only differences from toldMind.
    const auto& mind = who->toldMind;
    for (size_t i = 0; i < mind.path.size(); ++i) to.send(pointOf(who->id, i, mind.path[i], true));
    if (showsMinds && who->robot) to.send(stateOf(who->id, mind.state, mind.target));
  }
}

void Battle::updateMinds() {
  for (auto& who : participants_) {
    auto& told = who->toldMind;
    Participant::Mind mind;
    // With the switch off, or no robot at the wheel, mind keeps its empty path, and the comparison
    // below takes the points told before off the screens.
    if (showsMinds && who->robot) mind = {who->robot->state(), who->robot->target(), who->robot->path()};
    mind.path.resize(std::min(mind.path.size(), mostPoints));
    if (mind.state != told.state || mind.target != told.target) broadcast(stateOf(who->id, mind.state, mind.target));
    // Runs to the longer of both paths: with 5 points told and 3 now, points 0 to 2 go out only if
    // they moved, while 3 and 4 go out as hidden, at their old places.
    for (size_t i = 0; i < std::max(mind.path.size(), told.path.size()); ++i) {
      const bool isShown = i < mind.path.size();
      if (isShown && i < told.path.size() && mind.path[i] == told.path[i]) continue;
      broadcast(pointOf(who->id, i, isShown ? mind.path[i] : told.path[i], isShown));
    }
    // Only after the loop, which still needs the old points.
    told = std::move(mind);
  }
}

}  // namespace karvo
