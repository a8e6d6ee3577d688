/*
 * Two scenes that exercise the renderer. RenderScene mixes a fogged 3D world, a tank and layered
 * sprites, and derives both the camera's path and the sprites' rotation from one clock, so that
 * stopping this clock freezes the picture for comparison. SpritesScene moves a chosen number of
 * sprites in every update and puts load on the sprite path. Both paint their textures in code with
 * paint, and Boxes gathers the corners and indices for the cubes and the ground.
 */
#include <cmath>
#include <glm/ext/matrix_transform.hpp>

#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/IndexStream.h"
#include "engine/graphics/Shaders.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/graphics/TextureResource.h"
#include "engine/graphics/VertexStream.h"
#include "engine/graphics/Viewport.h"
#include "engine/resource/StaticDataMapping.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Geometry.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneNodeUtils.h"
#include "entry/Scenes.h"
#include "entry/states/StateController.h"
#include "media/Stage.h"
#include "media/gpu/GpuLayer.h"
#include "ui/input/InputController.h"
#include "world/Records.h"
#include "world/tank/TankDisplayObject.h"

namespace karvo {

namespace {

// Colours are clamped first, so a painter may overshoot 0 to 1; the cast then cuts off the
// fraction, and 0.5 becomes 127.
std::shared_ptr<TextureResource> paint(int size, const std::function<glm::vec4(int x, int y)>& color) {
  Image image(size, size);
  for (int y = 0; y < size; ++y) {
    for (int x = 0; x < size; ++x) {
      auto c = glm::clamp(color(x, y), 0.0f, 1.0f);
      for (int i = 0; i < 4; ++i) image.at(x, y)[i] = static_cast<uint8_t>(c[i] * 255);
    }
  }
  auto texture = std::make_shared<TextureResource>();
  texture->setContentFromBitmapData(std::move(image), true);
  return texture;
}

// Boxes with faces of their own, so that edges stay sharp.
class Boxes {
 public:
  void add(glm::vec3 least, glm::vec3 most) {
    // Each 0 or 1 picks the least or greatest value on its axis: (1, 0, 1) is the corner at
    // most.x, least.y, most.z.
    auto corner = [&](int x, int y, int z) {
      return glm::vec3(x ? most.x : least.x, y ? most.y : least.y, z ? most.z : least.z);
    };
    // Counter-clockwise from outside.
    constexpr int kFaces[6][4][3] = {
        {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}, {{1, 0, 1}, {0, 0, 1}, {0, 1, 1}, {1, 1, 1}},
        {{0, 0, 1}, {0, 0, 0}, {0, 1, 0}, {0, 1, 1}}, {{1, 0, 0}, {1, 0, 1}, {1, 1, 1}, {1, 1, 0}},
        {{0, 1, 0}, {1, 1, 0}, {1, 1, 1}, {0, 1, 1}}, {{0, 0, 1}, {1, 0, 1}, {1, 0, 0}, {0, 0, 0}}};
    for (auto& face : kFaces) {
      // A vertex takes five floats, three for the position and two for the texture. Indices have
      // 16 bits and a box has 24 vertices, so one Boxes can hold 2730 boxes before the numbers
      // wrap.
      auto first = static_cast<uint16_t>(vertices_.size() / 5);
      for (int i = 0; i < 4; ++i) {
        auto p = corner(face[i][0], face[i][1], face[i][2]);
        // Corners 1 and 2 get u = 1, and corners 0 and 1 get v = 1, so each face shows the whole
        // texture once.
        vertices_.insert(vertices_.end(), {p.x, p.y, p.z, i == 1 || i == 2 ? 1.0f : 0.0f, i < 2 ? 1.0f : 0.0f});
      }
      // Two triangles share the diagonal from 0 to 2. The second face starts at 4 and gives 4, 5,
      // 6 and 4, 6, 7.
      for (int i : {0, 1, 2, 0, 2, 3}) indices_.push_back(static_cast<uint16_t>(first + i));
    }
  }

  // Hands the gathered data over by move, so call it once, after the last add.
  std::shared_ptr<Geometry> take() {
    auto stream = std::make_shared<VertexStream>(StreamUsage::DYNAMIC, VertexFormat::standard(), std::move(vertices_));
    auto indices = std::make_shared<IndexStream>(StreamUsage::DYNAMIC, std::move(indices_));
    return std::make_shared<Geometry>(Geometry::Streams{stream}, indices);
  }

 private:
  std::vector<float> vertices_;
  std::vector<uint16_t> indices_;
};

// What the renderer can do, at once: cubes in fog, a painted tank, and 300 sprites in all layers. S stops
// the camera, and L loses all that is on the GPU: the picture must stay the same.
class RenderScene : public DemoScene {
 public:
  void start(const std::string&) override {
    scene_ = StateController::instance()->scene().get();
    scene_->properties().setProperty(Property::fogColor, glm::vec4(0.72f, 0.76f, 0.74f, 1));
    scene_->properties().setProperty(Property::fogStart, 20);
    scene_->properties().setProperty(Property::fogDistance, 90);
    // The same colour as the fog: 0.72, 0.76 and 0.74 of 255 are B8, C2 and BD. Distant things
    // thus fade into the background without an edge.
    GraphicsController::instance()->viewport()->setBackgroundColor(0xB8C2BDFF);
    camera_ = std::make_shared<Camera>(0.61, 1, 500);
    scene_->addChild(camera_);
    addCubes();
    addTank();
    addSprites();
  }

  void update(double seconds) override {
    auto* input = InputController::instance();
    // Stays set once S has been pressed; there is no key to go on.
    isStopped_ |= input->isKeyPressed('S');
    bool isLost = input->isKeyPressed('L');
    // Acts on the press alone. Without wasLost_ the context would be lost again in each frame
    // while L is held.
    if (isLost && !wasLost_) GpuLayer::instance()->loseContext();
    wasLost_ = isLost;
    if (!isStopped_) time_ += seconds;
    // A circle of radius 17 at height 7, with one round in about 21 seconds.
    glm::vec3 eye(std::sin(time_ * 0.3) * 17, 7, std::cos(time_ * 0.3) * 17);
    SceneNodeUtils::setLocalToWorld(camera_.get(), lookAtMatrix(eye, {0, 1.5f, 0}));
    // Every tenth sprite turns, 30 of the 300. Their rotation hangs on time_ and so stops together
    // with the camera.
    for (size_t i = 0; i < sprites_.size(); i += 10) {
      sprites_[i]->setRotate(time_);
    }
  }

 private:
  void addCubes() {
    auto concrete = paint(64, [](int x, int y) {
      // Grain adds at most 16/17 * 0.08, or about 0.075, to the factor 0.85. Joints at every 32nd
      // column and 16th row divide the texture into two by four blocks.
      float grain = static_cast<float>((x * 37 + y * 91 + x * y * 13) % 17) / 17 * 0.08f;
      bool isJoint = x % 32 == 0 || y % 16 == 0;
      return glm::vec4(glm::vec3(0.56f, 0.54f, 0.48f) * (isJoint ? 0.6f : 0.85f + grain), 1);
    });
    auto material = std::make_shared<Material>(std::make_shared<Effect>(std::make_shared<BasicFogShader>()));
    material->setProperty(Property::diffuseMap, concrete);
    Boxes cube, ground;
    cube.add({-1, 0, -1}, {1, 2, 1});
    // Fog is reckoned at the corners, so the ground has many.
    constexpr float kTile = 16;
    for (float x = -12 * kTile; x < 12 * kTile; x += kTile) {
      // Runs from -192 to 192 on both axes: 24 by 24 boxes with 13824 vertices, which fits the
      // 16-bit indices.
      for (float z = -12 * kTile; z < 12 * kTile; z += kTile) ground.add({x, -1, z}, {x + kTile, 0, z + kTile});
    }
    // One geometry and one material serve all 60 cubes; only their transforms differ.
    auto shape = cube.take();
    for (int i = 0; i < 60; ++i) {
      double angle = i * 2.399963, distance = 9 + i * 1.3;  // as the seeds of a sunflower lie
      auto mesh = std::make_shared<Mesh>(shape, material, "cube");
      scene_->addChild(mesh);
      auto place = glm::translate(glm::mat4(1), glm::vec3(std::cos(angle) * distance, 0, std::sin(angle) * distance));
      // The heights repeat in steps of five, from 0.6 to 2.6 times the cube's 2 units. As the cube
      // starts at y = 0, scaling leaves its foot on the ground.
      auto size = glm::vec3(1, 0.6 + i % 5 * 0.5, 1);
      SceneNodeUtils::setLocalToWorld(mesh.get(),
                                      glm::scale(glm::rotate(place, static_cast<float>(i), {0, 1, 0}), size));
    }
    // Shares the shader of the concrete but has its own properties, so the colour set here doesn't
    // reach the cubes.
    auto sand = std::make_shared<Material>(material->effect());
    sand->setProperty(Property::diffuseColor, glm::vec4(0.47f, 0.45f, 0.36f, 1));
    scene_->addChild(std::make_shared<Mesh>(ground.take(), sand, "ground"));
  }

  void addTank() {
    for (const char* table : {"tank_model", "pattern_model"}) StaticDataMapping::instance()->syncLoadMapping(table);
    // The tables are loaded synchronously above, so they are there before the records are read and
    // the tank picks its model and pattern.
    readWorldRecords();
    constexpr uint32_t boar = 4, woodland = 1;
    auto tank = std::make_shared<TankDisplayObject>(0, 0, TankDisplayObject::Extra::Shadow);
    tank->setTankModel(boar);
    tank->setPattern(woodland, 1);
    scene_->addChild(tank);
  }

  void addSprites() {
    auto badge = paint(32, [](int x, int y) {
      double away = std::hypot(x - 15.5, y - 15.5);
      // Opaque up to 14.5 from the middle and gone at 15.5, which gives the badge a soft edge one
      // pixel wide.
      float alpha = static_cast<float>(std::clamp(15.5 - away, 0.0, 1.0));
      glm::vec3 color = away > 12   ? glm::vec3(0.82f, 0.79f, 0.74f)
                        : away > 10 ? glm::vec3(0.14f)
                                    : glm::vec3(1, 0.75f, 0);
      // The colour is multiplied by its alpha, so the soft edge carries no bright or dark rim.
      return glm::vec4(color * alpha, alpha);
    });
    constexpr int kLayers[] = {50, 60, 70, 80, 90};
    const double unit = Stage::instance()->height() / 720.0;
    for (int i = 0; i < 300; ++i) {
      // Five rows of 60. The first two stand at the top, the others from 664 units down; the last
      // column ends at 10 + 59 * 21 + 20 = 1269 of 1280 units.
      int column = i % 60, row = i / 60;
      auto sprite =
          std::make_shared<Sprite2D>((10 + column * 21) * unit, (row < 2 ? 8 + row * 22 : 620 + row * 22) * unit,
                                     20 * unit, 20 * unit, badge, true);
      sprite->setLayer(static_cast<uint32_t>(kLayers[i % 5]));
      sprite->setAlpha(0.3 + 0.7 * (column / 59.0));
      // Each row from the second on tries one more feature. The percentages run from 0 in the
      // first column to 59 / 59 = 1 in the last.
      if (row == 2) sprite->setHorizontalPercent(column / 59.0);
      if (row == 3) sprite->setVerticalPercent(column / 59.0);
      if (row == 4) sprite->disable(column % 2 == 0);
      if (row == 1) sprite->setMask(0, 0, 1280 * unit, 40 * unit);
      scene_->addChild(sprite);
      sprites_.push_back(std::move(sprite));
    }
  }

  Scene* scene_ = nullptr;
  std::shared_ptr<Camera> camera_;
  std::vector<std::shared_ptr<Sprite2D>> sprites_;
  double time_ = 2;
  bool isStopped_ = false, wasLost_ = false;
};

// So many small sprites, each moved in every frame: `--scene sprites 10000`.
class SpritesScene : public DemoScene {
 public:
  void start(const std::string& argument) override {
    // std::stoul throws if the argument doesn't start with a number.
    size_t count = argument.empty() ? 1000 : std::stoul(argument);
    auto texture = paint(64, [](int x, int y) {
      bool isLit = (x / 4 + y / 4) % 2;
      return glm::vec4(x / 63.0f, y / 63.0f, isLit ? 0.9f : 0.4f, 1);
    });
    auto& scene = *StateController::instance()->scene();
    for (size_t i = 0; i < count; ++i) {
      auto sprite = std::make_shared<Sprite2D>(0, 0, 16, 16, texture);
      // Cuts one of 16 tiles from the texture: i = 6 gives column 2 and row 1, so x = 32 and y =
      // 16.
      sprite->setFrame(static_cast<double>(i % 4 * 16), static_cast<double>(i / 4 % 4 * 16), 16, 16, 64, 64);
      sprite->setLayer(60);
      scene.addChild(sprite);
      sprites_.push_back(std::move(sprite));
    }
  }

  void update(double seconds) override {
    time_ += seconds;
    auto* viewport = GraphicsController::instance()->viewport();
    // The sprite's own 16 pixels are taken off, so that the farthest place still shows it whole.
    double width = viewport->width() - 16, height = viewport->height() - 16;
    for (size_t i = 0; i < sprites_.size(); ++i) {
      // Only the fraction counts, so a sprite that leaves at one edge comes back at the other. At
      // time 0, sprite 2 has 1.236 and stands at 0.236 of the width. Places follow from the total
      // time, and no rounding error adds up.
      double place = static_cast<double>(i) * 0.618034 + time_ * 0.05,
             line = static_cast<double>(i) * 0.3247 + time_ * 0.03;
      sprites_[i]->setArea(width * (place - std::floor(place)), height * (line - std::floor(line)), 16, 16);
    }
  }

 private:
  std::vector<std::shared_ptr<Sprite2D>> sprites_;
  double time_ = 0;
};

}  // namespace

std::unique_ptr<DemoScene> renderScene() { return std::make_unique<RenderScene>(); }
std::unique_ptr<DemoScene> spritesScene() { return std::make_unique<SpritesScene>(); }

}  // namespace karvo
