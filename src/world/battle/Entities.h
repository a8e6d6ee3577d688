#pragma once

#include <cstdint>
#include <glm/vec2.hpp>
#include <memory>

#include "base/Handle.h"

namespace karvo {

class ArrowMark;
class EdgeIcon;
class GameplayWorld;
class ParachuteMark;
class Transform3D;

// What lies on the field beside the tanks. The server says what happens to it; here it is only seen and heard.
class AbstractEntity {
 public:
  AbstractEntity(GameplayWorld& world, uint32_t entityId, glm::dvec2 place)
      : id(entityId), position(place), world_(world) {}
  virtual ~AbstractEntity() = default;
  AbstractEntity(const AbstractEntity&) = delete;
  AbstractEntity& operator=(const AbstractEntity&) = delete;

  const uint32_t id;
  const glm::dvec2 position;
  GameplayWorld& world() const { return world_; }

  // Once a local tick. What it gives takes its place, under the same id.
  virtual std::unique_ptr<AbstractEntity> updateAI(double /*dt*/) { return nullptr; }
  virtual void updateDisplay(double /*dt*/) {}
  // Somebody drove over it; true for the local player.
  virtual void action(bool /*isLocalPlayer*/) {}

 protected:
  GameplayWorld& world_;
};

// Sinks into the ground until only its top is left.
class Mine : public AbstractEntity {
 public:
  static constexpr double MINE_RADIUS = 2;
  static constexpr double MINE_HIDDEN_HEIGHT = -0.399;
  static constexpr double MINE_HIDDEN_SPEED = -0.1995;

  Mine(GameplayWorld& world, uint32_t entityId, glm::dvec2 place);
  double height() const;
  void updateDisplay(double dt) override;
  void action(bool isLocalPlayer) override;

 private:
  std::shared_ptr<Transform3D> place_;
  Handle look_;
};

// A pickup on its way down.
class Parachute : public AbstractEntity {
 public:
  static constexpr double PARACHUTE_RADIUS = 2;

  // The type is one of PROP_TYPE.
  Parachute(GameplayWorld& world, uint32_t entityId, int type, glm::dvec2 place, double flySeconds);
  ~Parachute() override;
  double lifeTime() const { return lifeTime_; }  // seconds until it is down
  std::unique_ptr<AbstractEntity> updateAI(double dt) override;
  void updateDisplay(double dt) override;

 private:
  int type_;
  double lifeTime_;
  std::unique_ptr<ParachuteMark> mark_;
};

// A pickup.
class Prop : public AbstractEntity {
 public:
  static constexpr double PROP_RADIUS = 1.5;
  static constexpr double PROP_DISPLAY_RADIUS = 2;
  static constexpr double PROP_HEIGHT = 3;

  Prop(GameplayWorld& world, uint32_t entityId, int type, glm::dvec2 place);
  ~Prop() override;
  int type() const { return type_; }    // of PROP_TYPE
  static const char* nameOf(int type);  // of its look; null for a type that there is not
  const std::shared_ptr<Transform3D>& place() const { return place_; }
  std::unique_ptr<AbstractEntity> updateAI(double dt) override;
  void updateDisplay(double dt) override;
  void action(bool isLocalPlayer) override;
  void showArrow(bool isShown);

 private:
  void faceCamera();  // the battle that teaches marks its targets with a flat sign

  int type_;
  double spin_ = 0;
  std::shared_ptr<Transform3D> place_;
  Handle look_, glow_;
  std::unique_ptr<EdgeIcon> icon_;
  std::unique_ptr<ArrowMark> arrow_;
};

}  // namespace karvo
