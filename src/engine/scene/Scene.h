#pragma once

#include <cstdint>
#include <memory>

#include "engine/graphics/Properties.h"
#include "engine/scene/Group.h"

namespace karvo {

class Camera;
class Effect;
class RenderingController;
class Viewport;
struct Image;

// The root of what is drawn. The game has one for its whole run: worlds and the interface hang in it.
class Scene : public Group {
 public:
  static constexpr double MIN_FRAME_TIME = 1.0 / 60;
  static constexpr double MAX_FRAME_TIME = 0.25;

  explicit Scene(const std::vector<NodePtr>& children = {});
  ~Scene() override;

  // Draws one frame into the viewport, or into the picture when one is given.
  void render(Viewport& viewport, Image* destination = nullptr);

  std::shared_ptr<Camera> activeCamera() const { return camera_.lock(); }
  // Seconds left of the flash of an explosion.
  double boomTime() const;
  void setBoomTime(double seconds);

  uint32_t numPasses() const;
  uint32_t numDrawCalls() const;  // of the last frame; sprites that were drawn together count one each
  uint32_t numTriangles() const { return numTriangles_; }

  // Drawn over the finished frame, which it finds in its property "backBuffer"; null for none.
  const std::shared_ptr<Effect>& postProcessingEffect() const;
  void setPostProcessingEffect(std::shared_ptr<Effect> effect);
  Properties& postProcessingProperties() const;

  // What shaders read beside the mesh's properties. A map adds its own set and takes it away again.
  Properties& properties() const { return *properties_; }
  void setProperties(std::shared_ptr<Properties> properties);
  PropertyBindings& bindings() { return bindings_; }

  RenderingController& renderer() { return *renderer_; }

  using FrameSignal = Signal<Scene&, Viewport&, Image*, double>;  // the last is the frame time in seconds
  FrameSignal enterFrame{"Scene.enterFrame"};
  FrameSignal renderingBegin{"Scene.renderingBegin"};
  FrameSignal renderingEnd{"Scene.renderingEnd"};
  FrameSignal exitFrame{"Scene.exitFrame"};

 protected:
  void subtreeAdded(AbstractSceneNode& node) override;
  void subtreeRemoved(AbstractSceneNode& node) override;
  Scene* asScene() override { return this; }

 private:
  friend class CameraController;

  // World matrices and culling, where the nodes look after them themselves.
  void updateNodes();

  int64_t lastUpdate_ = 0;
  uint32_t numTriangles_ = 0;
  std::weak_ptr<Camera> camera_;
  std::shared_ptr<Properties> properties_;
  PropertyBindings bindings_;
  std::unique_ptr<RenderingController> renderer_;
};

}  // namespace karvo
