/*
 * Tests how a tank puts on its model, pattern, decal and gold or silver look while files are still
 * on their way. The fixture writes small models and one-coloured pictures, fills the tables that
 * name them, and reads the result as the colour of one pixel. A request takes effect at once if
 * its files are there, and otherwise after load(). The tests therefore place load() with care
 * between the calls and the checks.
 */
#include "engine/model/ModelWriter.h"
#include "engine/model/TextureFile.h"
#include "rules/TankInfo.h"
#include "screens/frame/MenuBar.h"
#include "system/Json.h"
#include "tests/engine/World.h"
#include "world/tank/TankDisplayObject.h"

namespace karvo {
namespace {

// Two tanks, whose hull and turret are grey squares before the camera; the second one has gold and silver looks.
struct Tanks : testing::Test, DrawnWorld {
  Tanks() {
    for (const char* name : {"plain", "super"}) {
      const std::string path = std::string("tank/") + name + "/";
      addPicture("assets/image/" + path + "diffuse.atf", {100, 100, 100, 255});
      for (const char* part : {"tank_body", "tank_turret", "tank_body_far", "tank_turret_far"}) {
        ModelData model;
        auto& mesh = model.meshes.emplace_back();
        mesh.name = part;
        mesh.components |= ZQVertexComponentType::ST;
        // Four corners of seven numbers each: a place at z = 5, then the same pair of texture
        // coordinates twice, the second for the ST component.
        mesh.vertices = {-1, -1, 5, 0, 1, 0, 1, 1, -1, 5, 1, 1, 1, 1, 1, 1, 5, 1, 0, 1, 0, -1, 1, 5, 0, 0, 0, 0};
        mesh.indices = {0, 1, 2, 0, 2, 3};
        mesh.material = 0;
        model.materials.push_back({"steel", {{"diffuse.png"}}});
        addFile("assets/model/" + path + part + ".ZQM", writeModel(model));
      }
    }
    addPicture("assets/image/tank/pattern/p.atf", {255, 0, 0, 255});
    addPicture("assets/image/tank/decal/d.atf", {0, 0, 255, 255});
    // Pattern 7 has a purely red picture and green as its color_r, so a painted tank reads 0 255
    // 0. The decal is blue and lies over the pattern.
    TankInfoManager::instance()->init(rows(R"([
        {"model_id": 1, "name": "plain", "body_width": 3, "body_length": 6},
        {"model_id": 2, "name": "super", "body_width": 3, "body_length": 6, "is_super_tank": 1,
         "diffuse_color": "0*0*255*0.5*255*0*0*0.5*255*255*255*0.5",
         "specular_color": "0*0*0*1*0*0*0*1*0*0*0*1"}])"),
                                      rows(R"([{"model_id": 7, "texture": "pattern/p.atf", "color_r": "00FF00"},
                                               {"model_id": 8, "texture": ""}])"),
                                      rows(R"([{"model_id": 9, "texture": "decal/d.atf"}])"));
  }
  ~Tanks() override {
    tank = nullptr;
    // The settings are shared by all tests, and one of them switches this off.
    engineSettings().enableChangeEffect = true;
  }

  static Value::List rows(const char* json) { return parseJson(json).value_or(Value()).list(); }
  void addPicture(const std::string& name, std::array<uint8_t, 4> color) {
    Image picture(4, 4);
    for (size_t i = 0; i < picture.pixels.size(); ++i) picture.pixels[i] = color[i % 4];
    addFile(name, writeTextureFile(picture, true));
  }
  // The tank is made only once, so a second call changes the model of the same tank. A test that
  // needs a far form makes its own tank first.
  void show(uint32_t model) {
    if (!tank) {
      tank = std::make_shared<TankDisplayObject>(0, 0);
      scene->addChild(tank);
    }
    tank->setTankModel(model);
  }
  std::string color() {
    const auto image = draw();
    return pixel(image, 160, 100);
  }
  double ofBody(Property name) const { return tank->bodyModel()->material()->getProperty(name)->number(); }

  std::shared_ptr<TankDisplayObject> tank;
};

TEST_F(Tanks, ShowWhatWasAskedForLast) {
  show(1);
  tank->setPattern(7, 1);
  show(2);
  show(1);
  EXPECT_EQ(tank->bodyModel(), nullptr);
  load();
  ASSERT_TRUE(tank->bodyModel() && tank->turretModel());
  EXPECT_EQ(tank->numChildren(), 2u);
  EXPECT_EQ(color(), "0 255 0") << "painted although the pattern was asked for before the model was there";

  show(2);
  EXPECT_TRUE(tank->turretModel()) << "both were loaded on the way";
  show(1);
  EXPECT_EQ(color(), "0 255 0");
  tank->setDecal(9, 1);
  load();
  EXPECT_EQ(color(), "0 0 255");
  // Decal 12 is not in the table, which takes the old decal off, and pattern 8 then uncovers the
  // plain grey.
  tank->setDecal(12, 1);
  tank->setPattern(8, 1);
  EXPECT_EQ(color(), "100 100 100");
}

TEST_F(Tanks, WearTheirPaintFromAfarToo) {
  using Extra = TankDisplayObject::Extra;
  tank = std::make_shared<TankDisplayObject>(0, 0, Extra::FarForm);
  scene->addChild(tank);
  show(1);
  EXPECT_FALSE(tank->setFar(true)) << "nothing is there to change to";
  load();
  tank->setPattern(7, 1);
  load();
  const auto near = tank->bodyModel();
  EXPECT_TRUE(tank->setFar(true));
  EXPECT_FALSE(tank->setFar(true));
  EXPECT_FALSE(near->visible());
  EXPECT_TRUE(tank->bodyModel()->visible());
  EXPECT_EQ(color(), "0 255 0");
  // Dying and coming back touches the visibility of the models, and must not bring out the near
  // hull while the far one is in use.
  tank->setAlive(false);
  tank->setAlive(true);
  EXPECT_FALSE(near->visible()) << "one form at a time";
}

TEST_F(Tanks, PaintFadesInStepsOfAThousandth) {
  show(1);
  tank->setPattern(7, 0.25);
  load();
  EXPECT_DOUBLE_EQ(ofBody(Property::patternFactor), 0.5);
  // 0.2504 and 0.25 are the same in thousandths, so the factor stays at sqrt(0.25) = 0.5 and not
  // 0.5004. 0.36 is a real change and gives 0.6.
  tank->setPattern(7, 0.2504);
  EXPECT_DOUBLE_EQ(ofBody(Property::patternFactor), 0.5);
  tank->setPattern(7, 0.36);
  EXPECT_DOUBLE_EQ(ofBody(Property::patternFactor), 0.6);
}

TEST_F(Tanks, GoldComesBeforeSilver) {
  show(2);
  load();
  const auto tint = [this] {
    return tank->turretModel()->material()->getProperty(Property::base_diffuse_color)->vector();
  };
  // The first value wins while it is above 0, although the second is higher: the tint is the red
  // of the second colour group. At 0 the second value takes over with the blue of the first group.
  tank->setTankGoldSilverDurability(0.2, 0.9);
  EXPECT_NEAR(tint().r, 1, 0.001);
  EXPECT_NEAR(tint().g, 0.3, 0.001);
  tank->setTankGoldSilverDurability(0, 0.75);
  EXPECT_NEAR(tint().r, 0.5, 0.001);
  EXPECT_NEAR(tint().b, 1, 0.001);
  show(1);
  load();
  tank->setTankGoldSilverDurability(1, 1);
  EXPECT_FALSE(tank->bodyModel()->material()->propertyExists(Property::enable_specular));
}

TEST_F(Tanks, PaintThatComesInTheMiddleOfABattleShows) {
  show(1);
  load();
  EXPECT_EQ(color(), "100 100 100");
  engineSettings().enableChangeEffect = false;
  tank->setPattern(7, 1);
  EXPECT_EQ(color(), "100 100 100");
  load();
  EXPECT_EQ(color(), "0 255 0");
}

}  // namespace
}  // namespace karvo
