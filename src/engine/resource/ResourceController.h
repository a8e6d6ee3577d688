#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/resource/ParserOptions.h"

namespace karvo {

class ByteArrayLoader;
class Group;
class Mesh;
class ResourcePovider;
class SceneLoader;
class Sprite2D;
class TextureLoader;

// Names the game's files and asks for them: short names for models, textures and effects, paths for the
// rest (see ResourcePaths.h). What is asked for twice is read once.
class ResourceController {
 public:
  static constexpr uint32_t DEFAULT_FORMAT = 0xFFFFFFFF;

  static ResourceController* instance();  // made on first use
  ResourceController();
  ~ResourceController();

  const std::shared_ptr<ParserOptions>& options() const { return options_; }

  // With a mesh, the texture goes into a property of its material ("diffuseMap" unless named).
  std::shared_ptr<TextureLoader> loadTexture(const std::string& name, Mesh* mesh = nullptr,
                                             const std::string& propertyName = {}, bool mipmap = false);
  // A new procedural mesh ("bullet", "itemShadow", "tankShadow"), or null for any other name.
  NodePtr createMesh(const std::string& name);
  NodePtr createTankShadow(double tankWidth, double tankLength);
  // A procedural mesh, or the loaded model itself (not a copy); null while it is not loaded.
  NodePtr getMesh(const std::string& name);
  // With a parent, a copy of the model becomes its child when it is loaded.
  std::shared_ptr<SceneLoader> loadMesh(const std::string& name, Group* parent = nullptr,
                                        const ParserMeshOptions* meshOptions = nullptr,
                                        const ParserOptions::PathFunction& dependencyPath = nullptr,
                                        uint32_t textureFormat = DEFAULT_FORMAT);
  std::shared_ptr<ByteArrayLoader> loadByteArray(const std::string& path);

  // The sprite, when given, shows the picture as soon as it is there. Null for a path that is no picture.
  std::shared_ptr<ByteArrayLoader> getUIImageTexture(const std::string& path, Sprite2D* sprite = nullptr,
                                                     bool isIcon = false);
  std::shared_ptr<ByteArrayLoader> getCountryFlag(const std::string& countryCode, Sprite2D* sprite = nullptr,
                                                  double roleId = 0, bool isCountryFlag = false, bool isRobot = false);
  std::shared_ptr<ByteArrayLoader> getUpgradeIcon(const std::string& fileName, Sprite2D* sprite = nullptr);

  NodePtr getParticleEffect(const std::string& name);
  std::shared_ptr<SceneLoader> loadParticleEffect(const std::string& name, Group* parent = nullptr, bool isCpu = false);
  // Effects for slow devices.
  bool isLawPerformanceEffect() const { return isLawPerformanceEffect_; }
  void setLawPerformanceEffect(bool low);

  void removeAllCache(const std::vector<std::string>& keep = {});

  // Filled at start-up with what belongs to the game above.
  struct Hooks {
    // The address of a player's avatar or flag: country code, role id, whether it is a robot.
    std::function<std::string(const std::string&, double, bool)> headImage;
    std::function<void()> removeAllFlags;  // of the chat rows
  };
  Hooks hooks;

 private:
  std::shared_ptr<SceneLoader> loadScene(const std::string& path, Group* parent,
                                         const std::shared_ptr<ParserOptions>& options);

  std::shared_ptr<ParserOptions> options_, particleOptions_, cpuParticleOptions_;
  std::map<std::string, std::string> textureTable_, meshTable_, particleTable_;
  std::unique_ptr<ResourcePovider> povider_;
  bool isLawPerformanceEffect_ = false;
};

}  // namespace karvo
