/*
 * Shows a tank in the exhibition hall and switches between that view and a still photo of it.
 * start loads the tables before it creates the world, then sets up the tank from the argument and
 * ends in show. show and takePhoto are opposites, and photo_ tells which of the two states holds:
 * it is null in the hall. The world is updated in both.
 */
#include <sstream>

#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/graphics/Viewport.h"
#include "engine/resource/StaticDataMapping.h"
#include "engine/scene/Scene.h"
#include "entry/Scenes.h"
#include "entry/states/StateController.h"
#include "rules/TankInfo.h"
#include "ui/UIWindow.h"
#include "ui/input/InputController.h"
#include "world/Map.h"
#include "world/Records.h"
#include "world/showroom/ExhibitionCasement.h"
#include "world/showroom/ExhibitionWorld.h"
#include "world/tank/TankDisplayObject.h"

namespace karvo {

namespace {

class ShowroomScene : public DemoScene {
 public:
  void start(const std::string& argument) override {
    for (const char* table : {"tank_model", "pattern_model", "decal_model", "map_info"}) {
      StaticDataMapping::instance()->syncLoadMapping(table);
    }
    readWorldRecords();
    world_ = ExhibitionWorld::create(StateController::instance()->scene());

    uint32_t ids[3] = {1, 0, 0};
    double metals[2] = {0, 0};
    std::istringstream text(argument);
    // Reads up to three ids and then two amounts; ignore drops one character after each, so
    // "3,1,2,500,200" works as well as spaces. Where the text ends early, the remaining values
    // keep their defaults, and an empty argument shows tank 1.
    for (uint32_t& id : ids) (text >> id).ignore();
    for (double& left : metals) (text >> left).ignore();
    world_->setTankModel(ids[0]);
    world_->setPattern(ids[1]);
    world_->setDecal(ids[2]);
    world_->tank()->setTankGoldSilverDurability(metals[0], metals[1]);
    casement_ = make<ExhibitionCasement>(world_->cameraController());
    UIWindow::instance()->addChild(casement_);
    // The model's record can be null; the casement then keeps the points it has.
    if (const auto* tank = world_->tank()->modelInfo()) lookAtPartsOf(*tank);
    show();
  }

  void update(double seconds) override {
    auto* input = InputController::instance();
    for (int key = '1'; key <= '5'; ++key) {
      if (input->isKeyPressed(key)) {
        // Keys 1 to 5 become the positions 0 to 4.
        casement_->setCameraPosition(ExhibitionCasement::UPGRADE, static_cast<size_t>(key - '1'));
      }
    }
    if (input->isKeyPressed('0')) show();
    if (input->isKeyPressed('P')) takePhoto();
    world_->update(seconds);
  }

 private:
  void lookAtPartsOf(const TankModelInfo& tank) {
    casement_->setLookAt(glm::dvec3(tank.trackPosition), glm::dvec3(tank.enginePosition),
                         glm::dvec3(tank.turretPosition), glm::dvec3(tank.gunBarrelPosition),
                         glm::dvec3(tank.armorPosition));
  }

  // Serves both as the first set-up and as the way back from a photo, hence the test of photo_.
  // The picture leaves the scene before its pointer is dropped.
  void show() {
    auto& scene = *StateController::instance()->scene();
    if (photo_) scene.removeChild(photo_);
    photo_ = nullptr;
    casement_->setTouchable(true);
    if (auto* map = world_->map()) map->displayObject()->setVisible(true);
    world_->setToExhibtionMode();
    world_->addToScene();
    world_->startCamera();
  }

  // In place of the hangar, as the results show it.
  void takePhoto() {
    // P may be held for many frames; the first one takes the photo, and the others stop here until
    // show has cleared photo_.
    if (photo_) return;
    casement_->setTouchable(false);
    // The map is hidden and the mode changed before the photo is taken, so that both apply to it.
    if (auto* map = world_->map()) map->displayObject()->setVisible(false);
    world_->setToPhotoMode();
    const auto& port = *GraphicsController::instance()->viewport();
    photo_ = world_->getTankPhoto(port.width(), port.height());
    StateController::instance()->scene()->addChild(photo_);
  }

  std::shared_ptr<ExhibitionWorld> world_;
  std::shared_ptr<ExhibitionCasement> casement_;
  std::shared_ptr<Sprite2D> photo_;
};

}  // namespace

std::unique_ptr<DemoScene> showroomScene() { return std::make_unique<ShowroomScene>(); }

}  // namespace karvo
