#pragma once

#include "world/World.h"

namespace karvo {

class ExhibitionCameraController;
class Sprite2D;
class TankDisplayObject;
struct RenderTarget;

// The lobby's 3D world: the hangar, one tank in it, and a camera that circles the tank or takes its photo.
class ExhibitionWorld : public World {
 public:
  static constexpr double BASE_HEIGHT = 0;
  static constexpr double TANK_HEIGHT = 1;
  static constexpr uint32_t PHOTO_SIZE = 1024;
  static constexpr double BASE_DISTANCE = 18;  // of a photo, and how much longer tanks move it away
  static constexpr double SCALE_FACTOR = 0.5;

  static std::shared_ptr<ExhibitionWorld> create(const std::shared_ptr<Scene>& scene) {
    return std::make_shared<ExhibitionWorld>(scene);
  }
  explicit ExhibitionWorld(const std::shared_ptr<Scene>& scene);
  ~ExhibitionWorld() override;

  void setTankModel(uint32_t id);
  // These wear off as the player's countdowns say.
  void setPattern(uint32_t id);
  void setDecal(uint32_t id);
  void setTankGoldSilverDurability();
  uint32_t lastTank() const { return lastTank_; }
  void clearTankPattenDecalID();

  // Choose the mode first: hiding the world forgets it.
  void setToExhibtionMode();
  void setToPhotoMode();
  void startCamera();
  // The photo as a picture, which follows the tank; null outside the photo mode.
  std::shared_ptr<Sprite2D> getTankPhoto(double width, double height) const;

  void addToScene() override;
  void removeFromScene() override;
  void update(double seconds) override;
  void dispose() override;

  const std::shared_ptr<TankDisplayObject>& tank() const { return tank_; }
  const std::shared_ptr<ExhibitionCameraController>& cameraController() const { return controller_; }
  void setCameraController(std::shared_ptr<ExhibitionCameraController> controller);

 private:
  enum class Mode { Invisible, Exhibition, Photo };

  void forgetPhoto();

  std::shared_ptr<TankDisplayObject> tank_;
  std::shared_ptr<ExhibitionCameraController> controller_;
  std::shared_ptr<RenderTarget> photo_;
  Mode mode_ = Mode::Invisible;
  bool hasStarted_ = false;
  int64_t refreshedAt_;
  uint32_t lastTank_ = 0, lastPattern_ = 0, lastDecal_ = 0;
};

}  // namespace karvo
