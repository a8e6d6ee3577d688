/*
 * Turns short names into paths by three tables, and paths into loaders that the shared
 * ResourceLibrary keeps. Models and effects go through loadScene with parser options, which carry
 * the parser, the texture paths and the material defaults. The load methods find or make a loader,
 * while getMesh and getParticleEffect hand out a loaded scene only when its loader is complete.
 * Meshes built in code come from ResourcePovider. setLawPerformanceEffect changes the effect
 * options and the path of "firing", and so what later calls get.
 */
#include "engine/resource/ResourceController.h"

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/EngineSettings.h"
#include "engine/graphics/Shaders.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/graphics/VertexStream.h"
#include "engine/model/ZQParser.h"
#include "engine/particles/cpu/ParticleCpuXmlParser.h"
#include "engine/particles/gpu/ParticleXmlParser.h"
#include "engine/resource/ByteArrayLoader.h"
#include "engine/resource/ResourceLibrary.h"
#include "engine/resource/ResourceLibraryIcon.h"
#include "engine/resource/ResourcePaths.h"
#include "engine/resource/ResourcePovider.h"
#include "engine/resource/SceneLoader.h"
#include "engine/resource/TextureLoader.h"
#include "engine/scene/Group.h"
#include "engine/scene/Mesh.h"

namespace karvo {

namespace {

using Row = std::pair<const char*, const char*>;

constexpr Row kTextures[] = {
    {"itemShadow", "image/item/ItemShadowA.atf"},
    {"tankShadow", "image/tank/common/TankShadowsA.atf"},
    {"impactSpark", "image/effect/impact_spark.atf"},
};

constexpr Row kMeshes[] = {
    {"tankCrush", "model/tank/common/tank_crush.ZQM"},
    {"tankBodyCrush", "model/tank/common/tank_body_crush.ZQM"},
    {"tankTurretCrush", "model/tank/common/tank_turret_crush.ZQM"},
    {"attack", "model/item/Attack.ZQM"},
    {"armor", "model/item/Armor.ZQM"},
    {"coolDown", "model/item/CoolDown.ZQM"},
    {"movement", "model/item/Movement.ZQM"},
    {"parachute", "model/item/Parachute.ZQM"},
    {"itemMine", "model/item/ItemMine.ZQM"},
    {"diamond", "model/item/Diamond.ZQM"},
    {"exploit", "model/item/Score.ZQM"},
    {"fund", "model/item/Fund.ZQM"},
    {"fuel", "model/item/Fuel.ZQM"},
    {"mine", "model/item/Mine.ZQM"},
    {"arrow", "model/item/Arrow.ZQM"},
    {"hunter_mark", "model/item/Hunter_Mark.ZQM"},
    {"electromagnetic_shield", "model/item/Shield.ZQM"},
    {"electromagnetic_halo", "model/item/Shield_Halo.ZQM"},
};

// These two stand apart from the table because setLawPerformanceEffect swaps the entry "firing"
// between them.
constexpr const char* kFiring = "eff/demo_kaihuo_04.eff";
constexpr const char* kFiringLow = "eff/demo_kaihuo_02.eff";
constexpr Row kParticles[] = {
    {"exploding", "eff/demo_baozha_01.eff"},
    {"firing", kFiring},
    {"hitting", "eff/demo_mingzhong_01.eff"},
    {"burning", "eff/demo_huo_01.eff"},
    {"itemFx", "eff/demo_item.eff"},
    {"iconFx", "eff/demo_icon.eff"},
    {"accelerate", "eff/speedline.eff"},
    {"dust", "eff/demo_dust_01.eff"},
    {"rookie_target", "eff/rookie_target.eff"},
    {"target_arrow", "eff/target_arrow.eff"},
    {"skill_boom", "eff/skill_boom.eff"},
    {"skill_boom_prepare", "eff/skill_boom_prepare.eff"},
    {"repair_package", "eff/repair_package.eff"},
    {"radar_jamming", "eff/radar_jamming.eff"},
    {"radar_jamming_receiver", "eff/radar_jamming_receiver.eff"},
};

std::string below(const char* path) { return std::string(ResourcePaths::RES_PATH) + path; }

// N comes from the array itself, so a row can be added without changing a count. Of two rows with
// the same name the later one wins.
template <size_t N>
std::map<std::string, std::string> table(const Row (&rows)[N]) {
  std::map<std::string, std::string> result;
  for (auto& [name, path] : rows) result[name] = below(path);
  return result;
}

// A name that the table lacks is a path.
std::string pathOf(const std::map<std::string, std::string>& table, const std::string& name) {
  // Only paths from the table have RES_PATH in front; a path given in place of a name is used
  // exactly as it is.
  auto found = table.find(name);
  return found == table.end() ? name : found->second;
}

// Whatever picture a model names, its texture file is read.
std::string texturePath(const std::string& path, bool, const ParserOptions&) {
  // "tank/body.png" becomes "tank/body.atf". Without a dot rfind gives npos, substr keeps the
  // whole path, and ".atf" is added to it.
  return path.substr(0, path.rfind('.')) + ".atf";
}

// Each call makes its own Properties. A clone of the options copies only the pointer, so it shares
// them with the original.
std::shared_ptr<ParserOptions> makeOptions(uint32_t textureFormat) {
  auto options = std::make_shared<ParserOptions>();
  options->dependencyPathFunction = texturePath;
  options->meshOptions.meshPropertics = std::make_shared<Properties>();
  options->meshOptions.meshPropertics->setProperty(Property::diffuseFormat, textureFormat);
  return options;
}

}  // namespace

ResourceController* ResourceController::instance() {
  // The application holds the controller; while none is current the result is null.
  auto* application = Application::current();
  return application ? &application->ensure<ResourceController>() : nullptr;
}

// povider_ receives a reference to a controller that is still being built. The tables, options_
// and particleOptions_ are ready by then, as they are declared before it, but cpuParticleOptions_
// is still null.
ResourceController::ResourceController()
    : options_(makeOptions(engineSettings().defaultSamplerFormat)),
      particleOptions_(makeOptions(engineSettings().defaultAlphaSamplerFormat)),
      textureTable_(table(kTextures)),
      meshTable_(table(kMeshes)),
      particleTable_(table(kParticles)),
      povider_(std::make_unique<ResourcePovider>(*this)) {
  // options_ names no parser, so models rely on this registration to be read.
  SceneLoader::registerParser("ZQParser", [](auto& options) { return std::make_unique<ZQParser>(options); });
  // Must come before setLawPerformanceEffect, which writes a parser into both sets of effect
  // options.
  cpuParticleOptions_ = particleOptions_->clone();
  setLawPerformanceEffect(configuration().isLowPerformanceDevice());
}

// Defined here because the unique_ptr needs the complete type ResourcePovider to delete it.
ResourceController::~ResourceController() = default;

// cpuParticleOptions_ gets the CPU parser in either case. particleOptions_ shares it normally and
// takes the one from particles/gpu when low is set.
void ResourceController::setLawPerformanceEffect(bool low) {
  isLawPerformanceEffect_ = low;
  cpuParticleOptions_->parser = [](auto& options) {
    return std::make_unique<cpuparticle::ParticleCpuXmlParser>(options);
  };
  particleOptions_->parser = cpuParticleOptions_->parser;
  if (low) {
    particleOptions_->parser = [](auto& options) { return std::make_unique<particle::ParticleXmlParser>(options); };
  }
  // getParticleEffect looks up by path, so after a switch "firing" is null until the other file
  // has been loaded too.
  particleTable_["firing"] = below(low ? kFiringLow : kFiring);
}

std::shared_ptr<TextureLoader> ResourceController::loadTexture(const std::string& name, Mesh* mesh,
                                                               const std::string& propertyName, bool mipmap) {
  auto path = pathOf(textureTable_, name);
  if (mesh) {
    // An empty name means "diffuseMap"; a name that findProperty does not know throws before
    // anything is loaded. On this way options_ goes along and the mipmap argument has no effect.
    auto property = findProperty(propertyName.empty() ? "diffuseMap" : propertyName);
    if (!property) throw std::invalid_argument("No shader reads a texture '" + propertyName + "'.");
    return mesh->load(path, *property, options_);
  }
  auto& library = *ResourceLibrary::instance();
  // A known loader comes back as it is, so the mipmap choice of the first call stays.
  if (auto known = library.getItemAs<TextureLoader>(path)) return known;
  auto loader = std::make_shared<TextureLoader>(mipmap);
  library.addItem(path, loader);
  return loader;
}

NodePtr ResourceController::createMesh(const std::string& name) {
  if (name == "bullet") return povider_->createBullet();
  if (name == "itemShadow") return povider_->createItemShadow();
  if (name == "tankShadow") return povider_->createTankShadow();
  return nullptr;
}

NodePtr ResourceController::createTankShadow(double tankWidth, double tankLength) {
  return povider_->createTankShadow(tankWidth, tankLength);
}

// Looks only into the library and starts no loading, so loadMesh must have been called and have
// finished before a model comes back. Names that createMesh knows need no loading.
NodePtr ResourceController::getMesh(const std::string& name) {
  if (auto made = createMesh(name)) return made;
  auto loader = ResourceLibrary::instance()->getItemAs<SceneLoader>(pathOf(meshTable_, name));
  return loader && loader->isComplete() ? loader->data() : nullptr;
}

std::shared_ptr<SceneLoader> ResourceController::loadScene(const std::string& path, Group* parent,
                                                           const std::shared_ptr<ParserOptions>& options) {
  if (parent) return parent->load(path, options);
  auto& library = *ResourceLibrary::instance();
  // The path alone is the key. A second call with other options gets the first loader, and its own
  // options are not used.
  if (auto known = library.getItemAs<SceneLoader>(path)) return known;
  auto loader = std::make_shared<SceneLoader>(options);
  library.addItem(path, loader);
  return loader;
}

std::shared_ptr<SceneLoader> ResourceController::loadMesh(const std::string& name, Group* parent,
                                                          const ParserMeshOptions* meshOptions,
                                                          const ParserOptions::PathFunction& dependencyPath,
                                                          uint32_t textureFormat) {
  // Without meshOptions the shared options serve as they are; dependencyPath and textureFormat
  // count only together with meshOptions.
  auto options = options_;
  if (meshOptions) {
    options = options_->clone();
    // The clone keeps options_ unchanged, but meshPropertics is still the caller's own object, so
    // a format set below shows up there as well.
    auto& own = options->meshOptions = *meshOptions;
    if (dependencyPath) options->dependencyPathFunction = dependencyPath;
    if (!own.meshPropertics) own.meshPropertics = std::make_shared<Properties>();
    // The caller's properties have replaced those from makeOptions, and the default format with
    // them, so it is set again here. A format that the caller has already set stays.
    if (!own.meshPropertics->propertyExists(Property::diffuseFormat)) {
      own.meshPropertics->setProperty(Property::diffuseFormat, textureFormat == DEFAULT_FORMAT
                                                                   ? engineSettings().defaultSamplerFormat
                                                                   : textureFormat);
    }
    // With a rim shader normals are computed and tangents are not, whatever the caller asked for.
    // An effect without a pass makes the cast null and changes nothing.
    if (own.effect && dynamic_cast<RimShader*>(own.effect->getPass().get())) {
      own.meshComputeTangents = false;
      own.meshComputeNormals = true;
    }
    // Replaces both usages instead of adding a flag, so what the caller set in them is lost when
    // batching is on. A missing property or a false flag leaves them alone.
    if (auto* batch = own.meshPropertics->getProperty(Property::batchingMaxMeshes); batch && batch->flag()) {
      own.vertexStreamUsage = own.indexStreamUsage = StreamUsage::READ;
    }
  }
  return loadScene(pathOf(meshTable_, name), parent, options);
}

std::shared_ptr<ByteArrayLoader> ResourceController::loadByteArray(const std::string& path) {
  return ByteArrayLoader::load(path);
}

std::shared_ptr<ByteArrayLoader> ResourceController::getUIImageTexture(const std::string& path, Sprite2D* sprite,
                                                                       bool isIcon) {
  std::shared_ptr<ByteArrayLoader> loader;
  // "a/b.png" gives "png" and is loaded. The comparison minds case, so "a/b.PNG" takes the other
  // branch unless it is an icon.
  if (isIcon || path.substr(path.rfind('.') + 1) == "png") {  // npos + 1 is 0
    loader = ByteArrayLoader::load(path, {}, nullptr, isIcon);
  } else {
    // Only a look-up: a picture that is not in the library yet gives null and is not requested.
    loader = ResourceLibrary::instance()->getItemAs<BitmapDataLoader>(path);
  }
  // The cast also gives null for a null loader, so a failed look-up leaves the sprite untouched.
  // The format is set along with the map, so that one from an earlier picture does not remain.
  if (auto* picture = dynamic_cast<BitmapDataLoader*>(loader.get()); picture && sprite) {
    sprite->setDiffuseMap(picture->createTextureResource());
    sprite->material()->setProperty(Property::diffuseFormat, TextureFormat::PLAIN);
  }
  return loader;
}

// The hook is asked first, unless the caller wants the plain flag; an empty answer falls back to
// the flag file. The code "de" leads to "de.png" in the flag folder, an empty code to "IF.png".
std::shared_ptr<ByteArrayLoader> ResourceController::getCountryFlag(const std::string& countryCode, Sprite2D* sprite,
                                                                    double roleId, bool isCountryFlag, bool isRobot) {
  auto flag = std::string(ResourcePaths::COUNTRY_FLAG_PATH) + (countryCode.empty() ? "IF" : countryCode) + ".png";
  std::string own;
  if (!isCountryFlag && hooks.headImage) own = hooks.headImage(countryCode, roleId, isRobot);
  // Passing true for isIcon loads an address from the hook whatever its ending is.
  return getUIImageTexture(own.empty() ? flag : own, sprite, true);
}

std::shared_ptr<ByteArrayLoader> ResourceController::getUpgradeIcon(const std::string& fileName, Sprite2D* sprite) {
  // Not marked as an icon, so only a file name that ends in ".png" starts a load.
  return getUIImageTexture(std::string(ResourcePaths::UPGRADE_ICON_PATH) + fileName, sprite);
}

NodePtr ResourceController::getParticleEffect(const std::string& name) {
  auto path = particleTable_.find(name);
  // Unlike with meshes, a path is not accepted in place of a name. An unknown name gives null here
  // but throws in loadParticleEffect.
  if (path == particleTable_.end()) return nullptr;
  auto loader = ResourceLibrary::instance()->getItemAs<SceneLoader>(path->second);
  return loader && loader->isComplete() ? loader->data() : nullptr;
}

std::shared_ptr<SceneLoader> ResourceController::loadParticleEffect(const std::string& name, Group* parent,
                                                                    bool isCpu) {
  auto path = particleTable_.find(name);
  if (path == particleTable_.end()) throw std::invalid_argument("No particle effect is called '" + name + "'.");
  // Both kinds of options share one path per effect. Without a parent, an effect already in the
  // library keeps the parser of its first load, whatever isCpu says now.
  return loadScene(path->second, parent, isCpu ? cpuParticleOptions_ : particleOptions_);
}

void ResourceController::removeAllCache(const std::vector<std::string>& keep) {
  // keep goes to this library only; the icon library below gets an empty list.
  ResourceLibrary::instance()->removeAllItems(keep);
  ResourceLibraryIcon::instance()->removeAllItems({}, true);
  if (hooks.removeAllFlags) hooks.removeAllFlags();
}

}  // namespace karvo
