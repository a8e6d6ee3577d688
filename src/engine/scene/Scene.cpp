/*
 * Runs a frame from start to end: the renderer gets the time and size, listeners move things,
 * matrices and culling follow, and then the picture is drawn. Children that come or go are passed
 * on to the renderer. When the viewport is not ready or not visible, the drawing is left out, but
 * enterFrame and exitFrame still fire.
 */
#include "engine/scene/Scene.h"

#include <algorithm>

#include "engine/graphics/Viewport.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/MeshVisibilityController.h"
#include "engine/scene/RenderingController.h"
#include "system/Clock.h"

namespace karvo {

Scene::Scene(const std::vector<NodePtr>& children) : Group("Scene"), properties_(std::make_shared<Properties>()) {
  bindings_.addProvider(properties_);
  // Must exist before the first child is added, since subtreeAdded() passes it on to the renderer.
  renderer_ = std::make_unique<RenderingController>(*this);
  for (auto& child : children) addChild(child);
}

// Done here because the base class's destructor could no longer reach this class's
// subtreeRemoved() or the renderer.
Scene::~Scene() { removeAllChildren(); }

void Scene::subtreeAdded(AbstractSceneNode& node) { renderer_->addNode(node); }
void Scene::subtreeRemoved(AbstractSceneNode& node) { renderer_->removeNode(node); }

void Scene::setProperties(std::shared_ptr<Properties> properties) {
  if (!properties) properties = std::make_shared<Properties>();
  if (properties == properties_) return;
  bindings_.removeProvider(properties_.get());
  properties_ = std::move(properties);
  bindings_.addProvider(properties_);
}

void Scene::render(Viewport& viewport, Image* destination) {
  int64_t now = clockMilliseconds();
  // A pause of 2 seconds counts as 0.25, and a gap of 5 ms as 1/60.
  double frameTime = std::clamp(static_cast<double>(now - lastUpdate_) / 1000, MIN_FRAME_TIME, MAX_FRAME_TIME);
  renderer_->enterFrame(viewport, frameTime);
  enterFrame.execute(*this, viewport, destination, frameTime);
  // After the listeners of enterFrame, so that what they moved is culled by its new place.
  if (followsParents()) updateNodes();
  if (viewport.ready() && viewport.visible()) {
    auto here = viewport.aim();
    renderingBegin.execute(*this, viewport, destination, frameTime);
    numTriangles_ = renderer_->render(viewport, destination);
    renderingEnd.execute(*this, viewport, destination, frameTime);
  }
  exitFrame.execute(*this, viewport, destination, frameTime);
  lastUpdate_ = now;
}

void Scene::updateNodes() {
  // All matrices come first, because the culling below reads them.
  for (auto& node : getDescendantsByType<AbstractSceneNode>()) node->getLocalToWorldTransform();
  for (auto& mesh : getDescendantsByType<Mesh>()) {
    if (auto controller = mesh->visibilityController()) controller->update();
  }
}

double Scene::boomTime() const { return renderer_->boomTime; }
void Scene::setBoomTime(double seconds) { renderer_->boomTime = seconds; }
uint32_t Scene::numPasses() const { return renderer_->numPasses(); }
uint32_t Scene::numDrawCalls() const { return renderer_->numDrawCalls(); }
const std::shared_ptr<Effect>& Scene::postProcessingEffect() const { return renderer_->postProcessingEffect(); }
void Scene::setPostProcessingEffect(std::shared_ptr<Effect> effect) {
  renderer_->setPostProcessingEffect(std::move(effect));
}
Properties& Scene::postProcessingProperties() const { return *renderer_->postProcessingProperties(); }

}  // namespace karvo
