/*
 * Keeps a camera's matrices and offers them, with its lens values, as properties of the scene that
 * it is in. Lens setters only set a flag and moves of the node only raise a version; update
 * compares these and the viewport's size with what it saw last and recomputes just the stale half.
 * The matrix getters run update first, so they can be asked at any time. A camera that is enabled
 * in a scene, or enters it enabled, disables the others there.
 */
#include "engine/scene/Camera.h"

#include <glm/ext/matrix_clip_space.hpp>
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>
#include <stdexcept>

#include "engine/scene/Scene.h"

namespace karvo {

CameraController::CameraController() : data_(std::make_shared<Properties>()) {}
CameraController::~CameraController() = default;

void CameraController::setOrthographic(bool orthographic) {
  orthographic_ = orthographic;
  lensChanged_ = true;
}

void CameraController::targetAdded(AbstractSceneNode& node) {
  if (camera_) throw std::logic_error("The CameraController can target only one Camera object.");
  camera_ = dynamic_cast<Camera*>(&node);
}

void CameraController::targetRemoved(AbstractSceneNode&) { camera_ = nullptr; }

void CameraController::sceneChanged(AbstractSceneNode&, Scene* before, Scene* now) {
  for (auto* scene : {before, now}) {
    if (!scene) continue;
    resetSceneCamera(*scene);
    // Only the scene that is entered can get the data; from the one left behind it is withdrawn
    // whatever the flag says.
    setPublished(*scene, camera_->enabled() && scene == now);
  }
  if (now) update();
}

void CameraController::setPublished(Scene& scene, bool published) {
  // Removed first, so that a repeated call does not list the data twice.
  scene.bindings().removeProvider(data_.get());
  if (published) scene.bindings().addProvider(data_);
}

void CameraController::resetSceneCamera(Scene& scene) {
  auto cameras = scene.getDescendantsByType<Camera>();
  if (camera_->enabled()) {
    scene.camera_ = std::static_pointer_cast<Camera>(camera_->shared_from_this());
    // Disabling another camera runs this method again for that one, and it picks anew among those
    // still enabled. After the last is disabled only this camera remains, so scene.camera_ ends up
    // pointing to it.
    for (auto& camera : cameras) camera->setEnabled(camera.get() == camera_);
    return;
  }
  scene.camera_.reset();
  for (auto& camera : cameras) {
    if (camera->enabled()) scene.camera_ = camera;
  }
}

void CameraController::update() {
  if (!camera_) return;
  Camera& camera = *camera_;
  bool isMoved = seenWorld_ != camera.localToWorldVersion();
  double width = 0, height = 0;
  if (auto* scene = camera.scene()) {
    width = scene->bindings().number(Property::viewportWidth, 0);
    height = scene->bindings().number(Property::viewportHeight, 0);
  }
  // Until the viewport has a size the projection stays as it was and lensChanged_ stays set, so
  // the first update with a size still applies the lens.
  bool hasSize = width > 0 && height > 0;
  bool isRefocused = hasSize && (lensChanged_ || width != seenWidth_ || height != seenHeight_);
  if (!isMoved && !isRefocused) return;

  if (isRefocused) {
    lensChanged_ = false;
    seenWidth_ = width;
    seenHeight_ = height;
    auto zNear = static_cast<float>(camera.zNear()), zFar = static_cast<float>(camera.zFar());
    if (orthographic_) {
      // Half the visible size in world units: 800 pixels at zoom 2 give x = 200, so 400 units fit
      // across.
      auto x = static_cast<float>(width / camera.zoom() / 2), y = static_cast<float>(height / camera.zoom() / 2);
      projection_ = glm::orthoLH_ZO(-x, x, -y, y, zNear, zFar);
    } else {
      projection_ = glm::perspectiveLH_ZO(static_cast<float>(camera.fieldOfView()), static_cast<float>(width / height),
                                          zNear, zFar);
    }
    data_->setProperty(Property::projection, projection_);
    data_->setProperty(Property::cameraFov, camera.fieldOfView());
    data_->setProperty(Property::cameraZNear, camera.zNear());
    data_->setProperty(Property::cameraZFar, camera.zFar());
    data_->setProperty(Property::zoom, camera.zoom());
  }
  if (isMoved) {
    seenWorld_ = camera.localToWorldVersion();
    const auto& world = camera.getLocalToWorldTransform();
    view_ = glm::inverse(world);
    data_->setProperty(Property::worldToView, view_);
    data_->setProperty(Property::cameraPosition, glm::vec4(glm::vec3(world[3]), 1));
    data_->setProperty(Property::cameraDirection, world[2]);
    data_->setProperty(Property::cameraUp, world[1]);
  }
  screen_ = projection_ * view_;
  data_->setProperty(Property::worldToScreen, screen_);
}

Camera::Camera(double fieldOfView, double zNear, double zFar)
    : AbstractSceneNode("Camera"),
      fieldOfView_(fieldOfView),
      zNear_(zNear),
      zFar_(zFar),
      controller_(std::make_shared<CameraController>()) {
  addController(controller_);
}

void Camera::lens(double& value, double now) {
  value = now;
  controller_->lensChanged_ = true;
}

void Camera::setEnabled(bool enabled) {
  // This also ends the recursion through resetSceneCamera, which calls setEnabled on the scene's
  // cameras.
  if (enabled_ == enabled) return;
  enabled_ = enabled;
  if (auto* in = scene()) {
    controller_->resetSceneCamera(*in);
    controller_->setPublished(*in, enabled);
  }
}

const glm::mat4& Camera::worldToView() const {
  controller_->update();
  return controller_->view_;
}

const glm::mat4& Camera::projectionMatrix() const {
  controller_->update();
  return controller_->projection_;
}

const glm::mat4& Camera::worldToScreen() const {
  controller_->update();
  return controller_->screen_;
}

glm::vec3 Camera::project(const glm::vec3& world) const {
  // Asking for the matrices also renews seenWidth_ and seenHeight_, read below. In a viewport of
  // 800 by 600 a point with x / w = 0 and y / w = 0 lands on (400, 300); y is flipped because
  // pixels count downwards.
  glm::vec4 point = projectionMatrix() * (worldToView() * glm::vec4(world, 1));
  float w = point.w != 0 ? point.w : 1e-6f;
  return {(point.x / w + 1) * static_cast<float>(controller_->seenWidth_) / 2,
          (1 - point.y / w) * static_cast<float>(controller_->seenHeight_) / 2, point.z};
}

std::array<glm::vec4, 6> Camera::frustum() const {
  // A point is visible where -w <= x <= w, -w <= y <= w and 0 <= z <= w, and the rows turn these
  // conditions into planes. Near is the third row alone because depth starts at 0.
  auto rows = glm::transpose(worldToScreen());
  std::array<glm::vec4, 6> planes = {rows[3] + rows[0], rows[3] - rows[0], rows[3] - rows[1],
                                     rows[3] + rows[1], rows[2],           rows[3] - rows[2]};
  // With unit normals, the dot product of a plane and a point (w = 1) is a distance in world
  // units.
  for (auto& plane : planes) plane /= glm::length(glm::vec3(plane));
  return planes;
}

NodePtr Camera::cloneNode() const {
  auto copy = std::make_shared<Camera>(fieldOfView_, zNear_, zFar_);
  copy->setName(name());
  copy->setTransform(transform());
  copy->setZoom(zoom_);
  copy->setEnabled(enabled_);
  copy->controller_->setOrthographic(controller_->orthographic());
  return copy;
}

glm::mat4 lookAtMatrix(const glm::vec3& eye, const glm::vec3& target, const glm::vec3& up) {
  glm::vec3 z = glm::normalize(target - eye);
  // Where up runs along the view the cross product vanishes and X becomes (1, 0, 0). Looking
  // straight up along (0, 1, 0), the camera's own Y is then (0, 0, -1).
  glm::vec3 x = glm::cross(up, z);
  x = glm::length(x) > 1e-6f ? glm::normalize(x) : glm::vec3(1, 0, 0);
  return {glm::vec4(x, 0), glm::vec4(glm::cross(z, x), 0), glm::vec4(z, 0), glm::vec4(eye, 1)};
}

}  // namespace karvo
