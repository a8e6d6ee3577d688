#pragma once

#include <functional>
#include <glm/vec2.hpp>
#include <memory>
#include <span>
#include <vector>

class b2Body;
class b2World;

namespace karvo {

class PhysicsWorld;

// A body of the world. Forces add up until the world clears them.
class PhysicsBody {
 public:
  PhysicsBody(const PhysicsBody&) = delete;
  PhysicsBody& operator=(const PhysicsBody&) = delete;

  glm::dvec2 position() const;
  double angle() const;
  // What is not finite is refused and changes nothing.
  void setPlace(glm::dvec2 position, double angle);
  glm::dvec2 velocity() const;
  void setVelocity(glm::dvec2 velocity);
  double spin() const;
  void setSpin(double spin);
  void setDamping(double linear, double angular);
  double linearDamping() const { return linearDamping_; }
  double angularDamping() const { return angularDamping_; }

  bool isActive() const;
  void setActive(bool active);
  bool isAwake() const;
  // Sleep clears velocities, force and torque.
  void setAwake(bool awake);
  bool isDynamic() const;

  void applyForce(glm::dvec2 force, glm::dvec2 worldPoint);
  void applyForce(glm::dvec2 force) { applyForce(force, position()); }
  glm::dvec2 force() const { return force_; }
  double torque() const { return torque_; }
  double mass() const;
  double inertia() const;

  glm::dvec2 toWorld(glm::dvec2 localPoint) const;
  glm::dvec2 directionToWorld(glm::dvec2 localDirection) const;

  int tag = 0;            // says what it is, for rays and contacts
  void* owner = nullptr;  // whoever made it

 private:
  friend class PhysicsWorld;
  PhysicsBody() = default;

  b2Body* body_ = nullptr;
  glm::dvec2 force_{0, 0};
  double torque_ = 0;
  double linearDamping_ = 0;
  double angularDamping_ = 0;
};

struct PhysicsHit {
  PhysicsBody* body = nullptr;
  glm::dvec2 point{0, 0};
  double fraction = 1;  // of the ray
};

struct PhysicsContact {
  PhysicsBody* a = nullptr;
  PhysicsBody* b = nullptr;
  glm::dvec2 point{0, 0};
  glm::dvec2 normal{0, 0};
};

// A plane without gravity whose bodies may sleep. Damping multiplies a velocity by (1 - dt * damping).
class PhysicsWorld {
 public:
  struct Surface {
    double friction = 0;
    double restitution = 0;
  };
  struct Mass {
    double mass = 1;
    double inertia = 1;
  };

  PhysicsWorld();
  ~PhysicsWorld();

  // A dynamic box about its own centre; its sizes must be above 0.
  PhysicsBody& addBox(glm::dvec2 size, Mass mass, Surface surface);
  // A static outline of any number of corners, taken as convex. Null for one without an area or with a
  // corner that is not finite.
  PhysicsBody* addWall(std::span<const glm::dvec2> outline, Surface surface);
  void remove(PhysicsBody& body);
  void step(double dt);
  void clearForces();

  // The nearest hit that `counts`, if there is one. A body around the start is not hit.
  bool castRay(glm::dvec2 from, glm::dvec2 to, const std::function<bool(const PhysicsBody&)>& counts,
               PhysicsHit& hit) const;

  // Called inside step(); must not add or remove bodies.
  std::function<void(const PhysicsContact&)> onContact;

 private:
  class Listener;
  std::unique_ptr<b2World> world_;
  std::unique_ptr<Listener> listener_;
  std::vector<std::unique_ptr<PhysicsBody>> bodies_;
};

}  // namespace karvo
