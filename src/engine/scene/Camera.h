#pragma once

#include <array>
#include <glm/mat4x4.hpp>
#include <glm/vec3.hpp>
#include <memory>

#include "engine/scene/SceneNode.h"

namespace karvo {

class Camera;
class Properties;

struct Ray {
  glm::vec3 origin{0};
  glm::vec3 direction{0, 0, 1};
};

// Looks along its Z axis, X to the right, Y up. What shaders read of a camera, as properties.
class CameraController : public SceneController {
 public:
  CameraController();
  ~CameraController() override;

  bool orthographic() const { return orthographic_; }
  void setOrthographic(bool orthographic);
  const std::shared_ptr<Properties>& cameraData() const { return data_; }

  void targetAdded(AbstractSceneNode& node) override;
  void targetRemoved(AbstractSceneNode& node) override;
  void sceneChanged(AbstractSceneNode& node, Scene* before, Scene* now) override;

  // Brings the data up to date with the camera's place and lens and the viewport's size.
  void update();

 private:
  friend class Camera;
  void resetSceneCamera(Scene& scene);
  void setPublished(Scene& scene, bool published);

  std::shared_ptr<Properties> data_;
  Camera* camera_ = nullptr;
  bool orthographic_ = false;
  bool lensChanged_ = true;
  uint32_t seenWorld_ = 0xFFFFFFFF;
  double seenWidth_ = 0, seenHeight_ = 0;
  glm::mat4 view_{1}, projection_{1}, screen_{1};
};

// Of several cameras in a scene only one is enabled: the latest that came in, or was enabled.
class Camera : public AbstractSceneNode {
 public:
  explicit Camera(double fieldOfView = 0.785, double zNear = 0.1, double zFar = 500);

  double fieldOfView() const { return fieldOfView_; }  // from top to bottom, radians
  double zNear() const { return zNear_; }
  double zFar() const { return zFar_; }
  double zoom() const { return zoom_; }
  void setFieldOfView(double angle) { lens(fieldOfView_, angle); }
  void setZNear(double distance) { lens(zNear_, distance); }
  void setZFar(double distance) { lens(zFar_, distance); }
  void setZoom(double zoom) { lens(zoom_, zoom); }

  bool enabled() const { return enabled_; }
  void setEnabled(bool enabled);

  CameraController& controller() const { return *controller_; }
  const glm::mat4& worldToView() const;
  const glm::mat4& projectionMatrix() const;
  const glm::mat4& worldToScreen() const;
  glm::mat4 getWorldToLocalTransform() const override { return worldToView(); }
  glm::vec3 position() const { return glm::vec3(getLocalToWorldTransform()[3]); }
  glm::vec3 direction() const { return glm::vec3(getLocalToWorldTransform()[2]); }
  glm::vec3 up() const { return glm::vec3(getLocalToWorldTransform()[1]); }

  // Pixels of the viewport, from the top left; z is positive in front of the camera.
  glm::vec3 project(const glm::vec3& world) const;
  // Planes (normal, distance) that face inwards: left, right, top, bottom, near, far.
  std::array<glm::vec4, 6> frustum() const;

 protected:
  NodePtr cloneNode() const override;

 private:
  friend class CameraController;
  void lens(double& value, double now);

  double fieldOfView_, zNear_, zFar_, zoom_ = 1;
  bool enabled_ = true;
  std::shared_ptr<CameraController> controller_;
};

// The world matrix of a camera at `eye` that looks at `target`.
glm::mat4 lookAtMatrix(const glm::vec3& eye, const glm::vec3& target, const glm::vec3& up = {0, 1, 0});

}  // namespace karvo
