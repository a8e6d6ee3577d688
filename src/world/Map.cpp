/*
 * Builds a map out of files that arrive one by one: the models, the drawing of the walls and the
 * settings of the fog. The constructor starts the loads, and the callbacks fill the display
 * object, the collision map and the properties as each file comes in. The fog reaches the shaders
 * through properties_, which is bound to the scene as a provider and has to move along when the
 * scene changes. The destructor takes back what the map gave to the physics, the scene and the
 * world.
 */
#include "world/Map.h"

#include <algorithm>

#include "base/Configuration.h"
#include "base/EngineSettings.h"
#include "base/Log.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Shaders.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/ParserOptions.h"
#include "engine/resource/ResourceController.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneNodeUtils.h"
#include "system/Physics.h"
#include "system/Xml.h"

namespace karvo {

namespace {

bool hasFog() {
  const auto& config = configuration();
  return !config.isLowPerformanceDevice() && !config.isMobileDevice && !engineSettings().isMobileDevice();
}

// The setting for the crash comes first and wins over fog. Without it, the ground gets the fog
// shader where the device shows fog, and the sky gets the basic one everywhere.
std::shared_ptr<Effect> effectOf(bool isGround) {
  if (configuration().FIX_XIAOMI_CRASH()) return std::make_shared<Effect>(std::make_shared<UnlitShader>());
  if (isGround && hasFog()) return std::make_shared<Effect>(std::make_shared<BasicFogShader>());
  return std::make_shared<Effect>(std::make_shared<BasicShader>());
}

void load(Group& into, const std::string& model, std::shared_ptr<Effect> effect, uint32_t layer) {
  ParserMeshOptions options;
  options.effect = std::move(effect);
  options.meshPropertics = std::make_shared<Properties>();
  options.meshPropertics->setProperty(Property::layer, layer);
  options.meshPropertics->setProperty(Property::diffuseFormat, engineSettings().defaultSamplerFormat);
  ResourceController::instance()->loadMesh(model, &into, &options);
}

}  // namespace

Map::Map(std::shared_ptr<Scene> scene, Group& world, const MapInfo& info, PhysicsWorld* physics)
    : scene_(std::move(scene)),
      info_(info),
      display_(std::make_shared<MapDisplayObject>()),
      properties_(std::make_shared<Properties>()),
      physics_(physics) {
  scene_->bindings().addProvider(properties_);
  world.addChild(display_);
  // Hooked up before loadModels(), so that no mesh can arrive unnoticed. Each new descendant has
  // the world transforms below the display object worked out again.
  onLoaded_ = display_->descendantAdded().add(
      [this](Group&, AbstractSceneNode&) { SceneNodeUtils::setLocalToWorld(display_.get(), display_->transform()); });
  loadModels();
  if (physics_ && (info_.flags & MapInfo::PHYSIC_INFO)) loadWalls();
  if (hasFog()) loadConfiguration();
}

Map::~Map() {
  // physics_ needs no check here: walls_ is filled by way of loadWalls(), which the constructor
  // calls only with physics. The physics must still exist at this point.
  for (auto* wall : walls_) physics_->remove(*wall);
  scene_->bindings().removeProvider(properties_.get());
  if (auto* world = display_->parent()) world->removeChild(display_);
}

void Map::setScene(std::shared_ptr<Scene> scene) {
  // The old scene has to let go before scene_ is replaced, or it would keep the fog of a map that
  // has left it.
  scene_->bindings().removeProvider(properties_.get());
  scene_ = std::move(scene);
  scene_->bindings().addProvider(properties_);
}

void Map::loadModels() {
  display_->effect = effectOf(true);
  if (info_.flags & MapInfo::MODEL) {
    load(*display_, info_.mapModel(), display_->effect, RenderLayer::BACKGROUND_LAYER);
  }
  if (info_.flags & MapInfo::SKY_MODEL) {
    load(*display_, info_.mapSkyModel(), effectOf(false), RenderLayer::SKYBOX_LAYER);
  }
}

void Map::loadWalls() {
  auto& files = *AssetFile::instance();
  // The callback writes to this map, so its handle is a member. Handles are declared last in the
  // class and therefore go before the fields that the callbacks fill.
  drawing_ = files.guard(files.loadFile(
      info_.physicInfoPath(), [this](uint32_t, const std::string&, const Bytes& bytes) { parseWalls(textOf(bytes)); }));
}

void Map::parseWalls(std::string_view text) {
  const Xml drawing = parseXml(text);
  if (!drawing) return logWarning("[Map] {} is no drawing", info_.physicInfoPath());
  try {
    collision_ = SvgParser::parseSVG(*drawing);
  } catch (const std::invalid_argument& error) {
    return logWarning("[Map] {}: {}", info_.physicInfoPath(), error.what());
  }
  // The collision map is kept even where the setting leaves the physics without walls.
  if (configuration().enablePhyMap) walls_ = createWalls(*physics_, collision_.walls);
}

void Map::loadConfiguration() {
  auto& files = *AssetFile::instance();
  configuration_ =
      files.guard(files.loadFile(info_.configInfoPath(), [this](uint32_t, const std::string&, const Bytes& bytes) {
        parseConfiguration(textOf(bytes));
      }));
}

void Map::parseConfiguration(std::string_view text) {
  const Xml root = parseXml(text);
  const Xml fog = root ? root->child("fog") : nullptr;
  if (!fog) {
    logWarning("[Map] {} names no fog", info_.configInfoPath());
    return;
  }
  // Colours come as 0 to 255 and leave as 0 to 1: 51 gives 0.2, and 300 is cut to 255 and gives 1.
  const auto color = [&](const char* name) { return std::clamp(fog->number(name), 0.0, 255.0) / 255; };
  properties_->setProperty(Property::fogColor, glm::vec4(color("colorR"), color("colorG"), color("colorB"), 1));
  if (fog->has("start")) properties_->setProperty(Property::fogStart, fog->number("start"));
  // A start of 0 is taken if the file names one, but a distance must be above 0; otherwise the
  // property is left unset here.
  if (fog->number("distance") > 0) properties_->setProperty(Property::fogDistance, fog->number("distance"));
}

}  // namespace karvo
