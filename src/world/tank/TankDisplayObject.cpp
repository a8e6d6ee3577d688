/*
 * Builds a tank from separately loaded meshes and dresses them with pattern, decal, and gold or
 * silver tints. Requests are stored at once, while loading runs through completion handles; when
 * the last needed part arrives, loaded applies all that was stored and only then adds the meshes
 * as children. Later changes go straight to the materials of the meshes that are there. Tanks
 * share one effect unless a render target gives them their own. The handles are members, so a
 * callback is unhooked when its part or paint is replaced.
 */
#include "world/tank/TankDisplayObject.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/ext/matrix_transform.hpp>
#include <numbers>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/EngineSettings.h"
#include "base/Log.h"
#include "engine/graphics/ShaderSettings.h"
#include "engine/graphics/Shaders.h"
#include "engine/resource/ParserOptions.h"
#include "engine/resource/ResourceController.h"
#include "engine/resource/SceneLoader.h"
#include "engine/resource/TextureLoader.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/SceneNodeUtils.h"
#include "rules/TankInfo.h"
#include "world/effects/AnimationUtils.h"

namespace karvo {

namespace {

// The configuration picks the shader; target and priority go to either kind alike. A null target
// means the screen.
std::shared_ptr<Effect> makeEffect(std::shared_ptr<RenderTarget> target = nullptr, double priority = 0) {
  if (configuration().FIX_XIAOMI_CRASH()) {
    return std::make_shared<Effect>(std::make_shared<UnlitRimShader>(std::move(target), priority));
  }
  return std::make_shared<Effect>(std::make_shared<RimShader>(std::move(target), priority));
}

// Gives the shared effect a type of its own, by which the application finds it.
struct TankEffect {
  std::shared_ptr<Effect> effect = makeEffect();
};

}  // namespace

// Needs a current application, which owns the effect that the reference points to.
const std::shared_ptr<Effect>& TankDisplayObject::EFFECT() {
  return Application::current()->ensure<TankEffect>().effect;
}

// The root keeps worn paint strong: 0.25 shows as 0.5. Below 0.09 the result stays at 0.3, and
// negative values count as 0.
double TankDisplayObject::getDurabilityEffect(double durability) {
  return std::clamp(std::sqrt(std::max(0.0, durability)), MIN_DURABILITY_EFFECT, MAX_DURABILITY_EFFECT);
}

TankDisplayObject::TankDisplayObject(double goldDurability, double silverDurability, Extra extra)
    : extra_(extra), gold_(goldDurability), silver_(silverDurability), effect_(EFFECT()) {
  if (extra != Extra::Shadow) return;
  shadow_ = std::dynamic_pointer_cast<Mesh>(ResourceController::instance()->createMesh("tankShadow"));
  shadow_->setVisible(false);
  addChild(shadow_);
}

TankDisplayObject::~TankDisplayObject() = default;

void TankDisplayObject::setTankModel(uint32_t id) {
  if (id == tankId_) return;
  tankId_ = id;
  // Emptying a part also drops its handle, so a model still loading for the former tank cannot
  // land in this one. Pattern and decal are kept for the new meshes.
  for (auto& part : parts_) {
    if (part.mesh) removeChild(part.mesh);
    part = {};
  }
  info_ = TankInfoManager::instance()->getTankModelInfo(id);
  if (shadow_) shadow_->setVisible(info_ && isAlive_);
  if (!info_) {
    logWarning("[TankDisplayObject] no table knows the tank {}", id);
    return;
  }
  placeShadow();
  // The order has to match PartId, as the index picks the part. Without the far form only the
  // first two are loaded.
  const std::string files[PartCount] = {info_->tankBodyModel(), info_->tankTurretModel(), info_->tankBodyFarModel(),
                                        info_->tankTurretFarModel()};
  for (size_t i = 0; i < partCount(); ++i) load(parts_[i], files[i]);
}

void TankDisplayObject::placeShadow() {
  if (!shadow_) return;
  // The scale works first, then the quarter turn that lays the mesh flat, then the lift of 0.1. A
  // body 3 wide and 6 long gives scales of 4.5 and 7.2.
  auto lying = glm::translate(glm::mat4(1), {0, 0.1f, 0});
  lying = glm::rotate(lying, std::numbers::pi_v<float> / 2, {1, 0, 0});
  SceneNodeUtils::setLocalToWorld(shadow_.get(),
                                  glm::scale(lying, {info_->bodyWidth * 1.5, info_->bodyLength * 1.2, 1}));
}

void TankDisplayObject::load(Part& part, const std::string& model) {
  ParserMeshOptions options;
  options.effect = EFFECT();
  options.meshPropertics = std::make_shared<Properties>();
  options.meshPropertics->setProperty(Property::diffuseFormat, engineSettings().defaultAlphaSamplerFormat);
  const auto loader = ResourceController::instance()->loadMesh(
      model, nullptr, &options,
      [texture = info_->tankDiffuseTexture()](const std::string&, bool, const ParserOptions&) { return texture; });
  // A loader may be complete already, and then there is nothing to wait for. Otherwise the
  // callback may keep a reference to the part, because parts_ is a fixed array in this object.
  if (loader->isComplete()) return loaded(part, loader->data());
  part.onComplete = loader->complete.add([this, &part](ILoader& done) {
    part.onComplete.reset();
    loaded(part, static_cast<SceneLoader&>(done).data());
  });
}

void TankDisplayObject::loaded(Part& part, const NodePtr& data) {
  // Cloned, because the loader's data may serve other tanks too.
  part.mesh = data ? std::dynamic_pointer_cast<Mesh>(data->clone()) : nullptr;
  if (!part.mesh) {
    logError("load tank failed! {}", info_->name);
    return;
  }
  // One missing or failed part keeps the whole tank out of the scene, so a hull never shows
  // without its turret.
  if (!isComplete()) return;
  forMeshes([this](Mesh& mesh) {
    // The models were loaded with the shared effect, but a render target may have been set since.
    mesh.material()->setEffect(effect_);
    SceneNodeUtils::setLocalToWorld(&mesh, mesh.transform());
  });
  apply(pattern_);
  apply(decal_);
  applyLook();
  showForm();
  forMeshes([this](Mesh& mesh) { addChild(mesh.shared_from_this()); });
}

void TankDisplayObject::showForm() {
  forMeshes([this](Mesh& mesh) {
    mesh.setVisible(isAlive_ && (&mesh == bodyModel().get() || &mesh == turretModel().get()));
  });
}

// Before all parts are there the request is refused and not remembered, so the caller has to ask
// again.
bool TankDisplayObject::setFar(bool isFar) {
  if (isFar == isFar_ || extra_ != Extra::FarForm || !isComplete()) return false;
  isFar_ = isFar;
  showForm();
  return true;
}

void TankDisplayObject::setPattern(uint32_t id, double durability) { setPaint(pattern_, id, durability); }
void TankDisplayObject::setDecal(uint32_t id, double durability) { setPaint(decal_, id, durability); }

// The first durability is NaN, which equals nothing, so the first call gets through. After 0.5, a
// call with 0.5003 is dropped and one with 0.498 is shown. Dropped values are not stored, so slow
// wear adds up until it counts.
void TankDisplayObject::setPaint(Paint& paint, uint32_t id, double durability) {
  // Wear of less than a thousandth is not seen.
  if (id == paint.id && std::round(durability * 1000) == std::round(paint.durability * 1000)) return;
  paint.id = id;
  paint.durability = durability;
  showPaint(paint);
}

void TankDisplayObject::showPaint(Paint& paint) {
  // Unhooks the former texture first, or its late arrival would apply this paint before its own
  // texture is ready.
  paint.onComplete.reset();
  paint.texture = nullptr;
  const auto* tanks = TankInfoManager::instance();
  std::string file;
  // The address tells pattern from decal, so callers have to pass the members themselves, not
  // copies.
  if (&paint == &pattern_) {
    if (const auto* info = tanks->getTankPatternInfo(paint.id)) file = info->patternMap;
  } else {
    if (const auto* info = tanks->getTankDecalInfo(paint.id)) file = info->decalMap;
  }
  // With no file the texture is null, which makes apply take the map off.
  if (file.empty()) return apply(paint);
  paint.texture = ResourceController::instance()->loadTexture(file, nullptr, {}, true);
  if (paint.texture->isComplete()) return apply(paint);
  paint.onComplete = paint.texture->complete.add([this, &paint](ILoader&) {
    paint.onComplete.reset();
    apply(paint);
  });
}

void TankDisplayObject::apply(const Paint& paint) {
  if (paint.texture && !paint.texture->isComplete()) return;  // it comes later
  const bool isThere = paint.texture && paint.texture->hasContent();
  const auto* pattern = &paint == &pattern_ ? TankInfoManager::instance()->getTankPatternInfo(paint.id) : nullptr;
  forMeshes([&](Mesh& mesh) {
    auto& material = *mesh.material();
    // Leaves only this mesh's turn; the loop goes on to the next.
    if (!isThere) return material.removeProperty(paint.map);
    if (pattern) {
      material.setProperty(Property::patternColorR, pattern->patternColorR);
      material.setProperty(Property::patternColorG, pattern->patternColorG);
      material.setProperty(Property::patternColorB, pattern->patternColorB);
      material.setProperty(Property::patternColorA, pattern->patternColorA);
    }
    material.setProperty(paint.factor, getDurabilityEffect(paint.durability));
    material.setProperty(paint.map, paint.texture->textureResource());
  });
  // Battles choose no programs for changed meshes, but paint may arrive when the tank drives already.
  if (!engineSettings().enableChangeEffect && isComplete()) effect_->changePasses();
}

void TankDisplayObject::setTankGoldSilverDurability(double gold, double silver) {
  // For tanks without these looks the values are not even stored.
  if (!info_ || info_->is_super_tank == 0) return;
  gold_ = gold;
  silver_ = silver;
  applyLook();
}

void TankDisplayObject::applyLook() {
  if (!info_ || info_->is_super_tank == 0) return;
  const Tints normal{info_->diffuseColorNormal, info_->specularColorNormal};
  if (gold_ > 0) {
    // Gold goes before silver and does not fade: factor 0 becomes 0.3 in getDurabilityEffect, so
    // 0.3 of the normal tint is mixed in. Silver at 0.75 gives a factor of 0.25 and a mix of 0.5;
    // at 0 the tint is wholly normal.
    setBlenderColorBetween({info_->diffuseColorGold, info_->specularColorGold}, normal, 0, true);
  } else {
    setBlenderColorBetween({info_->diffuseColorSilver, info_->specularColorSilver}, normal,
                           silver_ > 0 ? 1 - silver_ : 1, true);
  }
}

void TankDisplayObject::setBlenderColorBetween(const Tints& begin, const Tints& end, double factor, bool enable) {
  // Nothing is kept for later here; loaded calls applyLook again once the meshes are there.
  if (!begin.diffuse || !begin.specular || !end.diffuse || !end.specular || !isComplete()) return;
  const auto worn = static_cast<float>(getDurabilityEffect(factor));
  const glm::vec4 diffuse = glm::mix(*begin.diffuse, *end.diffuse, worn);
  const glm::vec4 specular = glm::mix(*begin.specular, *end.specular, worn);
  const float grey = 1 - diffuse.w;
  forMeshes([&](Mesh& mesh) {
    auto& material = *mesh.material();
    material.setProperty(Property::enable_specular, enable);
    if (!enable) return;
    material.setProperty(Property::base_spec_color, specular);
    material.setProperty(Property::base_diffuse_color, diffuse);
    // The weights add up to 1, so a diffuse w of 0.6 spreads a grey of 0.4 as about 0.12, 0.23 and
    // 0.05.
    material.setProperty(Property::gray, glm::vec4(0.299f * grey, 0.587f * grey, 0.114f * grey, 1));
  });
}

void TankDisplayObject::setAlive(bool alive) {
  // Visibility is compared too, since it can be changed without setAlive.
  if (isAlive_ == alive && visible() == alive) return;
  isAlive_ = alive;
  setVisible(alive);
  showForm();
}

void TankDisplayObject::setRenderTarget(std::shared_ptr<RenderTarget> target) {
  if (target == target_) return;
  target_ = std::move(target);
  // A target needs an effect of its own, as the shared one would take the other tanks along.
  effect_ = target_ ? makeEffect(target_, 1) : EFFECT();
  forMeshes([this](Mesh& mesh) { mesh.material()->setEffect(effect_); });
}

void TankDisplayObject::playInvincibleEffect() {
  forMeshes([](Mesh& mesh) { AnimationUtils::gotoAndPlay(mesh, 0); });
}

void TankDisplayObject::stopInvincibleEffect() {
  forMeshes([](Mesh& mesh) { AnimationUtils::gotoAndStop(mesh, 0); });
}

// Only the ids are forgotten; meshes and paint stay in view until the next choice.
void TankDisplayObject::clearTankPattenDecalID() { tankId_ = pattern_.id = decal_.id = NONE; }

}  // namespace karvo
