#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <glm/vec4.hpp>
#include <limits>
#include <memory>
#include <optional>
#include <string>

#include "base/Handle.h"
#include "engine/graphics/Properties.h"
#include "engine/scene/Group.h"

namespace karvo {

class Effect;
class Mesh;
class TextureLoader;
struct RenderTarget;
struct TankModelInfo;

// One tank as it is seen: hull and turret with their paint. What is asked for before the models have arrived
// shows as soon as they have.
class TankDisplayObject : public Group {
 public:
  static constexpr uint32_t NONE = 0xFFFFFFFF;
  static constexpr double MIN_DURABILITY_EFFECT = 0.3;
  static constexpr double MAX_DURABILITY_EFFECT = 1;

  // What draws all tanks that have no target of their own.
  static const std::shared_ptr<Effect>& EFFECT();
  // How strongly paint of that durability shows.
  static double getDurabilityEffect(double durability);

  enum class Extra { None, Shadow, FarForm };
  TankDisplayObject(double goldDurability, double silverDurability, Extra extra = Extra::None);
  ~TankDisplayObject() override;

  void setTankModel(uint32_t id);
  void setPattern(uint32_t id, double durability);
  void setDecal(uint32_t id, double durability);
  // For the tanks that have gold and silver looks.
  void setTankGoldSilverDurability(double gold, double silver);
  struct Tints {
    std::optional<glm::vec4> diffuse, specular;
  };
  void setBlenderColorBetween(const Tints& begin, const Tints& end, double factor, bool enable);
  void setAlive(bool alive);
  // Changes to the coarser form, or back; true when the models below are others now, which have to be placed.
  bool setFar(bool isFar);
  bool isFar() const { return isFar_; }
  // Draws the tank into a texture in place of the screen; null for the screen.
  void setRenderTarget(std::shared_ptr<RenderTarget> target);
  void playInvincibleEffect();
  void stopInvincibleEffect();
  void playDisappearEffect() {}  // it just goes
  void stopDisappearEffect() {}
  // The next choice of a model, pattern or decal loads it again.
  void clearTankPattenDecalID();

  const TankModelInfo* modelInfo() const { return info_; }
  // What is seen of it; null until it is loaded.
  const std::shared_ptr<Mesh>& bodyModel() const { return parts_[isFar_ ? FarBody : Body].mesh; }
  const std::shared_ptr<Mesh>& turretModel() const { return parts_[isFar_ ? FarTurret : Turret].mesh; }

 private:
  enum PartId { Body, Turret, FarBody, FarTurret, PartCount };
  struct Part {
    std::shared_ptr<Mesh> mesh;
    Handle onComplete;
  };
  struct Paint {
    Property map, factor;
    uint32_t id = NONE;
    double durability = std::numeric_limits<double>::quiet_NaN();
    std::shared_ptr<TextureLoader> texture = nullptr;
    Handle onComplete = {};
  };

  void load(Part& part, const std::string& model);
  void loaded(Part& part, const NodePtr& data);
  void placeShadow();
  void showForm();
  void setPaint(Paint& paint, uint32_t id, double durability);
  void showPaint(Paint& paint);
  void apply(const Paint& paint);
  void applyLook();
  size_t partCount() const { return extra_ == Extra::FarForm ? PartCount : FarBody; }
  bool isComplete() const {
    return std::all_of(parts_.begin(), parts_.begin() + partCount(), [](const Part& part) { return part.mesh; });
  }
  template <class Act>
  void forMeshes(const Act& act) const {
    for (const auto& part : parts_) {
      if (part.mesh) act(*part.mesh);
    }
  }

  uint32_t tankId_ = NONE;
  const TankModelInfo* info_ = nullptr;
  Extra extra_;
  std::array<Part, PartCount> parts_;
  Paint pattern_{Property::patternMap, Property::patternFactor};
  Paint decal_{Property::decalMap, Property::decalFactor};
  double gold_, silver_;
  std::shared_ptr<Mesh> shadow_;
  std::shared_ptr<RenderTarget> target_;
  std::shared_ptr<Effect> effect_;
  bool isAlive_ = true, isFar_ = false;
};

}  // namespace karvo
