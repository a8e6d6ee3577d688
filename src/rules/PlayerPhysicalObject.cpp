/*
 * Drives the hull of one tank as a box in the physics world. applyJoystick sets the acceleration,
 * applyTurret may reverse it and picks the turn rate, and update hands both to the body, so they
 * have to run in that order. fakeStep moves this body alone, without the world, and the move state
 * can be stored and put back around such steps. impactOf reads a contact through the tag and owner
 * that the constructor sets.
 */
#include "rules/PlayerPhysicalObject.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <numbers>

#include "rules/MapInfo.h"
#include "rules/Tank.h"
#include "system/Physics.h"

namespace karvo {

// The body holds a plain pointer to the tank, so the tank must not move in memory. It starts
// inactive and has to be activated before it takes part.
PlayerPhysicalObject::PlayerPhysicalObject(Tank& tank, PhysicsWorld& world, double bodyWidth, double bodyLength)
    : tank_(tank),
      world_(world),
      body_(world.addBox({bodyWidth, bodyLength}, {.mass = 1, .inertia = 200}, {.friction = 0, .restitution = 0.01})),
      bodyWidth_(bodyWidth),
      bodyLength_(bodyLength) {
  body_.tag = BodyTag::PLAYER;
  body_.owner = &tank;
  body_.setDamping(LINEAR_DAMPING, ANGULAR_DAMPING);
  body_.setActive(false);
}

// The world must outlive this object, which only refers to it.
PlayerPhysicalObject::~PlayerPhysicalObject() { world_.remove(body_); }

glm::dvec2 PlayerPhysicalObject::position() const { return body_.position(); }
double PlayerPhysicalObject::angle() const { return body_.angle(); }
void PlayerPhysicalObject::setAngle(double angle) { body_.setPlace(body_.position(), angle); }
glm::dvec2 PlayerPhysicalObject::velocity() const { return body_.velocity(); }
glm::dvec2 PlayerPhysicalObject::getForwardDir() const { return body_.directionToWorld({0, 1}); }
glm::dvec2 PlayerPhysicalObject::getRightDir() const { return body_.directionToWorld({1, 0}); }
double PlayerPhysicalObject::bodyDiagonal() const { return std::hypot(bodyWidth_, bodyLength_); }

void PlayerPhysicalObject::applyLineAcceleration(double acceleration) {
  body_.applyForce(acceleration * body_.mass() * getForwardDir());
}
// A ratio of 1 removes all sideways speed and 0 leaves it; the speed along the hull is untouched.
void PlayerPhysicalObject::killOrthogonalVelocity(double ratio) {
  const auto forward = getForwardDir();
  const auto right = getRightDir();
  const auto v = body_.velocity();
  body_.setVelocity(forward * glm::dot(forward, v) + (1 - ratio) * right * glm::dot(right, v));
}

void PlayerPhysicalObject::applyJoystick(double y) {
  currLineAcc_ = y * tank_.numbers.lineAccFactor;
  if (!tank_.numbers.isN2OStartup()) return;
  const double push = tank_.numbers.N2OStartupLineAcc();
  // The startup push goes forward even with the stick at rest. With a default of 10 it is 30: full
  // forward at 15 becomes 30, full reverse at -15 becomes 15.
  currLineAcc_ = currLineAcc_ >= 0 ? std::max(currLineAcc_, push) : currLineAcc_ + push;
}

// Must follow applyJoystick, whose acceleration it reverses. The hull turns towards the turret at
// a fixed rate, whatever the size of the difference.
void PlayerPhysicalObject::applyTurret(const PlayerTurretObject& turret) {
  if (turret.isHeadReverse()) currLineAcc_ = -currLineAcc_;
  const double difference = turret.angDifferWithHead();
  const double factor = tank_.numbers.angAccFactor();
  turnRate_ = difference > 0 ? factor : difference < 0 ? -factor : 0;
  // A hull that lags far behind keeps up with a faster turret.
  if (std::abs(difference) >= TURRET_LIMIT_RADIAN && turnRate_ * turret.orgVel() > 0 &&
      std::abs(turnRate_) < std::abs(turret.orgVel())) {
    turnRate_ = turret.orgVel();
  }
}

void PlayerPhysicalObject::update() {
  if (currLineAcc_ != 0) {
    double acceleration = currLineAcc_;
    // Outside scope mode a weak push is raised to BASE_ACC, keeping its direction.
    if (!tank_.scopeMode && std::abs(acceleration) < BASE_ACC) acceleration = std::copysign(BASE_ACC, acceleration);
    applyLineAcceleration(acceleration);
  } else {
    // Without acceleration the tank stops at once instead of rolling out.
    body_.setVelocity({0, 0});
  }
  // The hull turns only while it drives.
  body_.setSpin(currLineAcc_ != 0 && turnRate_ != 0 ? turnRate_ : 0);
  if (body_.velocity() != glm::dvec2(0, 0) || body_.spin() != 0) body_.setAwake(true);
}

// Calls belong in pairs. Waking adds the saved motion to what the body has by then, and does not
// clear it, so waking twice would add it twice.
void PlayerPhysicalObject::settingAwake(bool awake) {
  if (awake) {
    body_.setAwake(true);
    body_.setVelocity(body_.velocity() + savedVelocity_);
    body_.setSpin(body_.spin() + savedSpin_);
  } else {
    savedVelocity_ = body_.velocity();
    savedSpin_ = body_.spin();
    body_.setAwake(false);
  }
}

// Velocity is reckoned first and the place from the new velocity. Nothing is checked for
// collisions.
void PlayerPhysicalObject::fakeStep(double dt) {
  if (dt < 0.001 || !body_.isAwake()) return;
  auto v = body_.velocity() + dt / body_.mass() * body_.force();
  double w = body_.spin() + dt / body_.inertia() * body_.torque();
  v *= std::clamp(1 - dt * body_.linearDamping(), 0.0, 1.0);
  w *= std::clamp(1 - dt * body_.angularDamping(), 0.0, 1.0);
  // Limits one step to 2 units and a quarter turn. With dt 0.1 a speed of 30 would go 3 units, so
  // it is cut to 20.
  if (const double length = dt * glm::length(v); length > 2) v *= 2 / length;
  constexpr double quarterTurn = std::numbers::pi / 2;
  if (std::abs(dt * w) > quarterTurn) w = std::copysign(quarterTurn / dt, w);
  body_.setVelocity(v);
  body_.setSpin(w);
  body_.setPlace(body_.position() + dt * v, body_.angle() + dt * w);
}

void PlayerPhysicalObject::storeMoveState(MoveState& state) const {
  state.pos = body_.position();
  state.ang = body_.angle();
  state.lineVel = body_.velocity();
  state.angVel = body_.spin();
}

// The drive is not part of the state, so applyJoystick and applyTurret must run again before
// update, which would otherwise stop the tank.
void PlayerPhysicalObject::restoreMoveState(const MoveState& state) {
  body_.setPlace(state.pos, state.ang);
  body_.setVelocity(state.lineVel);
  body_.setSpin(state.angVel);
  currLineAcc_ = 0;
  turnRate_ = 0;
}

glm::dvec2 PlayerPhysicalObject::getFireStartPoint() const { return body_.toWorld({0, tank_.turretOffset}); }

glm::dvec2 PlayerPhysicalObject::getFireStartPointWithOffset(double offset) const {
  return getFireStartPoint() + offset * tank_.getTurretForwardDir();
}

// The angle moves only the far end; the start lies on the hull's middle line and does not depend
// on it.
glm::dvec2 PlayerPhysicalObject::getFireEndPointWithAng(double turretAngle) const {
  return getFireStartPoint() + FIRE_DISTANCE * tank_.getAngForwardDir(turretAngle);
}

// Gives nothing if no tank is involved. A wall adds neither speed nor top speed. Two tanks with
// top speeds of 10 that move at 8 and 2 along the normal differ by 6, which is over 0.25 * 20 = 5,
// so the last value is 6 / 20 = 0.3. At or below the threshold it is 0.
std::optional<TankImpact> impactOf(const PhysicsContact& contact) {
  double speed = 0;
  double topSpeed = 0;
  int tanks = 0;
  for (const auto* body : {contact.a, contact.b}) {
    if (body->tag != BodyTag::PLAYER) continue;
    // For the first tank this is its own speed along the normal, for a second the difference of
    // both, in whichever order they come.
    speed = std::abs(std::abs(glm::dot(contact.normal, body->velocity())) - speed);
    topSpeed += static_cast<const Tank*>(body->owner)->numbers.defaultMaxLinearSpeed();
    ++tanks;
  }
  if (tanks == 0) return std::nullopt;
  const double threshold = (tanks == 2 ? 0.25 : 0.3) * topSpeed;
  return TankImpact{tanks == 2 ? "tank_impact" : "wall_impact", contact.point,
                    speed > threshold && topSpeed > 0 ? speed / topSpeed : 0};
}

}  // namespace karvo
