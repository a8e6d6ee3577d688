#pragma once

#include <glm/mat4x4.hpp>
#include <memory>
#include <string>
#include <vector>

#include "world/effects/Frustum2D.h"

namespace karvo {

class Camera;
class Group;
class Map;
class ParticleEffect;
class Scene;
class TankDisplayObject;

// Tanks on a map, as the camera of a battle sees them, and everything that battles lend out: for whoever looks
// at effects without a battle. The first tank is the player's own.
class Battlefield {
 public:
  Battlefield(std::shared_ptr<Scene> scene, const std::string& map, size_t numTanks);
  // Frees all files that were loaded, whoever uses them.
  ~Battlefield();
  Battlefield(const Battlefield&) = delete;
  Battlefield& operator=(const Battlefield&) = delete;

  // Every frame. True once all has loaded; then effects can be played.
  bool update(double seconds);

  // Plays it again and again, for the first time after that delay in seconds.
  void play(const std::string& effect, const glm::mat4& place, double delay = 0);
  // Where a battle would show it for that tank.
  glm::mat4 placeOf(const std::string& effect, size_t tank) const;
  // What a battle of sixteen shows at its worst.
  void playHeavySecond();
  void stopAll();

  // Null while it is not loaded.
  static const ParticleEffect* effect(const std::string& name);
  const std::shared_ptr<Group>& world() const { return world_; }
  const std::shared_ptr<Camera>& camera() const { return camera_; }
  void look(const glm::vec3& eye, const glm::vec3& target);
  // As in a battle, where one's own tank stands at the lower edge, or with the tank in the middle.
  void followTank(bool isCentered = false);

 private:
  struct Playing {
    std::string effect;
    glm::mat4 place;
    double left;  // seconds until it begins anew
    uint32_t handle = 0;
  };

  std::shared_ptr<Scene> scene_;
  std::shared_ptr<Group> world_;
  std::shared_ptr<Camera> camera_;
  std::unique_ptr<Map> map_;
  std::vector<std::shared_ptr<TankDisplayObject>> tanks_;
  std::vector<glm::mat4> places_;  // of the tanks
  std::vector<Playing> playing_;
  Frustum2D frustum_;
  enum class Loading { Models, Effects, Done } loading_ = Loading::Models;
};

}  // namespace karvo
