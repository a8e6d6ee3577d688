#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/graphics/Properties.h"
#include "engine/graphics/Shader.h"

namespace karvo {

class AbstractSceneNode;
class Context3DResource;
class DrawCall;
class Effect;
class GpuConstantBuffer;
class Mesh;
class Scene;
class SpriteBatch;
class Viewport;
struct Image;

// Draws the meshes and sprites of one scene, by layer and then in the order in which they came in. A scene
// that did not change sends nothing but its draws.
class RenderingController {
 public:
  explicit RenderingController(Scene& scene);
  ~RenderingController();

  void addNode(AbstractSceneNode& node);
  void removeNode(AbstractSceneNode& node);

  // Writes what every frame brings into the scene's properties.
  void enterFrame(const Viewport& viewport, double frameTime);
  // The number of triangles drawn.
  uint32_t render(Viewport& viewport, Image* destination);

  uint32_t numPasses() const;
  uint32_t numDrawCalls() const { return numDrawCalls_; }

  double boomTime = 0;
  const std::shared_ptr<Effect>& postProcessingEffect() const { return postEffect_; }
  void setPostProcessingEffect(std::shared_ptr<Effect> effect);
  const std::shared_ptr<Properties>& postProcessingProperties() const { return postProperties_; }

 private:
  struct Item {
    double order = 0;
    uint64_t sequence = 0;
    double depth = 0;
    std::unique_ptr<DrawCall> call;
    std::shared_ptr<Shader> shader;
    bool isReady = false;  // to be drawn in this frame
  };

  void makeItems(Mesh& mesh);
  void updateMeshes();
  void sort();
  void sortByDepth();
  void writeScene(Context3DResource& context);
  uint32_t drawAll(Context3DResource& context, const RenderTarget* target, uint32_t background);
  void prepareTarget(const Viewport& viewport);

  Scene& scene_;
  std::vector<std::unique_ptr<Item>> items_;  // in drawing order
  std::unique_ptr<SpriteBatch> sprites_;
  bool isSorted_ = true;
  uint64_t nextSequence_ = 0;
  uint32_t numDrawCalls_ = 0;
  double lastWidth_ = 0, lastHeight_ = 0;

  SceneConstants constants_;
  std::shared_ptr<GpuConstantBuffer> sceneBuffer_, timeBuffer_;
  // What of the scene decides which programs are chosen.
  struct Choices {
    bool hasFlash = false, hasShadow = false;
    bool operator==(const Choices&) const = default;
  } choices_;
  struct Seen {
    const Effect* effect = nullptr;
    uint64_t version = 0;
  };
  std::unordered_map<Mesh*, Seen> meshes_;

  std::shared_ptr<Effect> postEffect_;
  std::shared_ptr<Properties> postProperties_;
  std::shared_ptr<Scene> postScene_;
  std::shared_ptr<Mesh> postMesh_;
  std::shared_ptr<RenderTarget> postTarget_;
};

}  // namespace karvo
