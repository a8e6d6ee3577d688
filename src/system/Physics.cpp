/*
 * Wraps a Box2D world so that callers work with doubles and checked values while the library
 * computes in float. Each PhysicsBody is owned by the world's list, and its address is stored in
 * the library body's user data, by which contacts and ray hits find their way back. Forces are
 * kept twice, in the library and in the wrapper's own sums, and clearForces() empties both.
 * Damping waits in the wrapper and is handed over, converted, at each step().
 */
#include "system/Physics.h"

#include <box2d/box2d.h>

#include <cmath>

#include "base/Configuration.h"

namespace karvo {

namespace {

constexpr double farthest = 1e6;  // beyond it the library's sums lose their meaning

b2Vec2 to(glm::dvec2 v) { return {static_cast<float>(v.x), static_cast<float>(v.y)}; }
glm::dvec2 from(const b2Vec2& v) { return {v.x, v.y}; }

bool isUsable(double value) { return std::isfinite(value) && std::abs(value) <= farthest; }
bool isUsable(glm::dvec2 v) { return isUsable(v.x) && isUsable(v.y); }

// The pointer is set in the definition of each body, before it gets a fixture, so it is there for
// whatever the library reports.
PhysicsBody* bodyOf(b2Fixture* fixture) {
  return reinterpret_cast<PhysicsBody*>(fixture->GetBody()->GetUserData().pointer);
}

// Twice the signed area of the triangle, above 0 where o, a, b turn left: (0,0), (1,0), (0,1)
// gives 1.
double cross(glm::dvec2 o, glm::dvec2 a, glm::dvec2 b) { return (a.x - o.x) * (b.y - o.y) - (a.y - o.y) * (b.x - o.x); }

// Counter-clockwise, without corners that lie on an edge or on each other.
std::vector<glm::dvec2> convexHull(std::span<const glm::dvec2> outline) {
  std::vector<glm::dvec2> points(outline.begin(), outline.end());
  std::sort(points.begin(), points.end(), [](auto a, auto b) { return a.x < b.x || (a.x == b.x && a.y < b.y); });
  constexpr double closest = 0.01;
  const auto isFlat = [](glm::dvec2 a, glm::dvec2 b, glm::dvec2 c) {
    // cross() over the length from a to c is how far b lies from that line, so b goes if it sticks
    // out by 0.003 or less or turns right. For (0,0), (1,-0.002), (2,0) it is 0.004 against 0.006:
    // flat.
    return cross(a, b, c) <= 0.003 * std::hypot(c.x - a.x, c.y - a.y);
  };
  std::vector<glm::dvec2> hull;
  auto half = [&](auto begin, auto end) {
    // The second half must not remove corners of the first. Each half ends on the point where the
    // other begins, so that one is dropped.
    const size_t start = hull.size();
    for (auto point = begin; point != end; ++point) {
      while (hull.size() >= start + 2 && isFlat(hull[hull.size() - 2], hull.back(), *point)) hull.pop_back();
      hull.push_back(*point);
    }
    hull.pop_back();
  };
  if (points.size() < 3) return {};
  half(points.begin(), points.end());
  half(points.rbegin(), points.rend());

  std::vector<glm::dvec2> apart;
  for (const auto& point : hull) {
    const auto near = [&](glm::dvec2 other) { return std::hypot(point.x - other.x, point.y - other.y) < closest; };
    // The outline closes on itself, so a corner must keep its distance from the first as well as
    // from the one before.
    if (apart.empty() || (!near(apart.back()) && !near(apart.front()))) apart.push_back(point);
  }
  return apart;
}

// The library's own way of making a polygon ends the process where it finds one too thin or too far away. These
// corners are convex and in order already.
b2PolygonShape polygonOf(std::span<const glm::dvec2> corners) {
  b2PolygonShape shape;
  shape.m_count = static_cast<int32>(corners.size());
  glm::dvec2 middle(0);
  for (size_t i = 0; i < corners.size(); ++i) {
    const glm::dvec2 along = corners[(i + 1) % corners.size()] - corners[i];
    shape.m_vertices[i] = to(corners[i]);
    // Outward for counter-clockwise corners: the bottom edge (1,0) gives (0,-1). The length
    // divides, so corners must not coincide; convexHull() keeps neighbours 0.01 apart.
    shape.m_normals[i] = to(glm::dvec2(along.y, -along.x) / std::hypot(along.x, along.y));
    middle += corners[i] / static_cast<double>(corners.size());
  }
  shape.m_centroid = to(middle);
  return shape;
}

}  // namespace

glm::dvec2 PhysicsBody::position() const { return from(body_->GetPosition()); }
double PhysicsBody::angle() const { return body_->GetAngle(); }

void PhysicsBody::setPlace(glm::dvec2 position, double angle) {
  if (isUsable(position) && isUsable(angle)) body_->SetTransform(to(position), static_cast<float>(angle));
}

glm::dvec2 PhysicsBody::velocity() const { return from(body_->GetLinearVelocity()); }
void PhysicsBody::setVelocity(glm::dvec2 velocity) {
  if (isUsable(velocity)) body_->SetLinearVelocity(to(velocity));
}
double PhysicsBody::spin() const { return body_->GetAngularVelocity(); }
void PhysicsBody::setSpin(double spin) {
  if (isUsable(spin)) body_->SetAngularVelocity(static_cast<float>(spin));
}
void PhysicsBody::setDamping(double linear, double angular) {
  // Only kept here; step() converts them, as the result depends on dt.
  linearDamping_ = linear;
  angularDamping_ = angular;
}

bool PhysicsBody::isActive() const { return body_->IsEnabled(); }
void PhysicsBody::setActive(bool active) { body_->SetEnabled(active); }
bool PhysicsBody::isAwake() const { return body_->IsAwake(); }
void PhysicsBody::setAwake(bool awake) {
  body_->SetAwake(awake);
  // The library clears its own force and torque when a body is put to sleep, so the sums here
  // follow.
  if (!awake) {
    force_ = {0, 0};
    torque_ = 0;
  }
}
bool PhysicsBody::isDynamic() const { return body_->GetType() == b2_dynamicBody; }

void PhysicsBody::applyForce(glm::dvec2 force, glm::dvec2 worldPoint) {
  if (!isUsable(force) || !isUsable(worldPoint)) return;
  // Torque is taken about the centre of mass: a force (0,2) with an arm of (3,0) adds 6.
  const glm::dvec2 arm = worldPoint - from(body_->GetWorldCenter());
  force_ += force;
  torque_ += arm.x * force.y - arm.y * force.x;
  body_->ApplyForce(to(force), to(worldPoint), true);
}
double PhysicsBody::mass() const { return body_->GetMass(); }
double PhysicsBody::inertia() const { return body_->GetInertia(); }

glm::dvec2 PhysicsBody::toWorld(glm::dvec2 localPoint) const { return from(body_->GetWorldPoint(to(localPoint))); }
glm::dvec2 PhysicsBody::directionToWorld(glm::dvec2 localDirection) const {
  return from(body_->GetWorldVector(to(localDirection)));
}

class PhysicsWorld::Listener : public b2ContactListener {
 public:
  explicit Listener(PhysicsWorld& world) : world_(world) {}
  void BeginContact(b2Contact* contact) override {
    if (!world_.onContact) return;
    b2WorldManifold manifold;
    contact->GetWorldManifold(&manifold);
    world_.onContact({bodyOf(contact->GetFixtureA()), bodyOf(contact->GetFixtureB()), from(manifold.points[0]),
                      from(manifold.normal)});
  }

 private:
  PhysicsWorld& world_;
};

PhysicsWorld::PhysicsWorld() : world_(std::make_unique<b2World>(b2Vec2(0, 0))), listener_(new Listener(*this)) {
  world_->SetAllowSleeping(true);
  world_->SetAutoClearForces(false);
  world_->SetContactListener(listener_.get());
}

PhysicsWorld::~PhysicsWorld() = default;

PhysicsBody& PhysicsWorld::addBox(glm::dvec2 size, Mass mass, Surface surface) {
  auto& added = *bodies_.emplace_back(new PhysicsBody);
  b2BodyDef definition;
  definition.type = b2_dynamicBody;
  definition.userData.pointer = reinterpret_cast<uintptr_t>(&added);
  added.body_ = world_->CreateBody(&definition);

  b2PolygonShape box;
  box.SetAsBox(static_cast<float>(size.x / 2), static_cast<float>(size.y / 2));
  b2FixtureDef fixture;
  fixture.shape = &box;
  fixture.density = 1;
  fixture.friction = static_cast<float>(surface.friction);
  fixture.restitution = static_cast<float>(surface.restitution);
  added.body_->CreateFixture(&fixture);

  // Making the fixture has set mass and inertia from its area and density 1, so the given values
  // must come after it.
  b2MassData data;
  data.mass = static_cast<float>(mass.mass);
  data.I = static_cast<float>(mass.inertia);
  data.center.SetZero();
  added.body_->SetMassData(&data);
  return added;
}

PhysicsBody* PhysicsWorld::addWall(std::span<const glm::dvec2> outline, Surface surface) {
  if (!std::all_of(outline.begin(), outline.end(), [](auto point) { return isUsable(point); })) return nullptr;
  const auto hull = convexHull(outline);
  double area = 0;
  // Triangles fanned out from hull[0]; a unit square gives 0.5 + 0.5. Anything below 0.001 counts
  // as no wall.
  for (size_t i = 2; i < hull.size(); ++i) area += cross(hull[0], hull[i - 1], hull[i]) / 2;
  if (hull.size() < 3 || area < 1e-3) return nullptr;

  auto& added = *bodies_.emplace_back(new PhysicsBody);
  b2BodyDef definition;
  definition.awake = false;
  definition.userData.pointer = reinterpret_cast<uintptr_t>(&added);
  added.body_ = world_->CreateBody(&definition);
  // The library takes at most eight corners, so larger outlines become a fan.
  for (size_t first = 1; first + 1 < hull.size(); first += b2_maxPolygonVertices - 2) {
    // Pieces share hull[0] and a corner with the piece before, which is why the step is 8 - 2 = 6.
    // Ten corners give 0 to 7 and then 0, 7, 8, 9.
    std::vector<glm::dvec2> corners{hull[0]};
    for (size_t i = first; i < hull.size() && corners.size() < b2_maxPolygonVertices; ++i) corners.push_back(hull[i]);
    const b2PolygonShape shape = polygonOf(corners);
    b2FixtureDef fixture;
    fixture.shape = &shape;
    fixture.density = 1;
    fixture.friction = static_cast<float>(surface.friction);
    fixture.restitution = static_cast<float>(surface.restitution);
    added.body_->CreateFixture(&fixture);
  }
  return &added;
}

void PhysicsWorld::remove(PhysicsBody& body) {
  // The library's body goes first, since its user data points to the wrapper. The reference is
  // dead after the next line.
  world_->DestroyBody(body.body_);
  std::erase_if(bodies_, [&](const auto& owned) { return owned.get() == &body; });
}

void PhysicsWorld::step(double dt) {
  // The library divides by (1 + dt * c) where the game multiplies by (1 - dt * damping).
  const auto converted = [dt](double damping) {
    // From 1 / (1 + dt * c) = 1 - dt * damping follows c = damping / (1 - dt * damping). With dt
    // 0.1 and damping 2 that is 2.5, and both sides are 0.8. Where dt * damping reaches 1, the
    // floor of 1e-6 keeps the divisor above 0, and the velocity all but vanishes.
    return static_cast<float>(damping / std::max(1 - dt * damping, 1e-6));
  };
  for (auto& body : bodies_) {
    if (!body->isDynamic()) continue;
    body->body_->SetLinearDamping(converted(body->linearDamping_));
    body->body_->SetAngularDamping(converted(body->angularDamping_));
  }
  world_->Step(static_cast<float>(dt), Configuration::VELOCITY_ITERATIONS, Configuration::POSITION_ITERATIONS);
}

void PhysicsWorld::clearForces() {
  world_->ClearForces();
  for (auto& body : bodies_) {
    body->force_ = {0, 0};
    body->torque_ = 0;
  }
}

bool PhysicsWorld::castRay(glm::dvec2 from_, glm::dvec2 to_, const std::function<bool(const PhysicsBody&)>& counts,
                           PhysicsHit& hit) const {
  // Points that differ by a hair are one here, and a ray over no way at all ends the program.
  if (!isUsable(from_) || !isUsable(to_) || !((to(to_) - to(from_)).LengthSquared() > 0)) return false;
  struct Callback : b2RayCastCallback {
    const std::function<bool(const PhysicsBody&)>& counts;
    PhysicsHit& hit;
    bool found = false;
    Callback(const std::function<bool(const PhysicsBody&)>& c, PhysicsHit& h) : counts(c), hit(h) {}
    float ReportFixture(b2Fixture* fixture, const b2Vec2& point, const b2Vec2&, float fraction) override {
      auto* body = bodyOf(fixture);
      // -1 lets the ray pass as if the fixture were not there.
      if (!counts(*body)) return -1;
      hit = {body, from(point), fraction};
      found = true;
      // Cuts the ray off at this point, so only nearer fixtures count after it and the last hit
      // kept is the nearest. `hit` stays untouched where nothing counts.
      return fraction;
    }
  } callback(counts, hit);
  world_->RayCast(&callback, to(from_), to(to_));
  return callback.found;
}

}  // namespace karvo
