#pragma once

#include <array>
#include <glm/vec3.hpp>
#include <memory>
#include <string_view>

#include "ui/UIView.h"
#include "world/showroom/ExhibitionCameraController.h"

namespace karvo {

class UIMouseWheelEvent;
class UITouchEvent;

// The invisible area below the lobby's screens that turns touches into moves of the showroom's camera. While
// it is not touchable it does nothing.
class ExhibitionCasement : public UIView {
 public:
  static constexpr std::string_view UPGRADE = "UPGRAGE";
  static constexpr double TOP_UI_HEIGHT = 75;  // the top bar's, in design units

  // Without a camera there is nothing to move.
  explicit ExhibitionCasement(std::shared_ptr<ExhibitionCameraController> camera);

  const std::shared_ptr<ExhibitionCameraController>& cameraController() const { return camera_; }
  void setCameraController(std::shared_ptr<ExhibitionCameraController> camera) { camera_ = std::move(camera); }
  bool pressed() const { return isPressed_; }
  void setPressed(bool pressed);

  // Where the components of the tank on show are.
  void setLookAt(const glm::dvec3& track, const glm::dvec3& engine, const glm::dvec3& turret,
                 const glm::dvec3& gunBarrel, const glm::dvec3& armor);
  // Moves the camera to a component, by its type id less 1, and keeps touches away from it. Without a group that
  // exists it stops where it is.
  void setCameraPosition(std::string_view group = {}, size_t index = 0);

  void resized(double width, double height) override;
  void dispose() override;

 private:
  void fill();
  void onTouch(UITouchEvent& event);
  void onWheel(UIMouseWheelEvent& event);

  std::shared_ptr<ExhibitionCameraController> camera_;
  bool isPressed_ = false;
  std::array<CameraPlace, 5> upgrades_;
};

}  // namespace karvo
