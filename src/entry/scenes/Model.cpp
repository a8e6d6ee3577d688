/*
 * Loads one or more model files into a group and circles a camera around them in front of a
 * painted backdrop. start builds the scene and asks for the meshes; update calls measure whenever
 * the number of nodes in the group has changed, so meshes may turn up after start has returned.
 * measure sets the centre, radius, height and reach, from which update derives the camera's
 * distance, clip planes and place. A missing argument or file ends in std::invalid_argument from
 * start.
 */
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <numbers>

#include "base/Log.h"
#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/IndexStream.h"
#include "engine/graphics/Shaders.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/graphics/TextureResource.h"
#include "engine/graphics/VertexStream.h"
#include "engine/graphics/Viewport.h"
#include "engine/resource/ResourceController.h"
#include "engine/resource/ResourceLibrary.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Geometry.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneNodeUtils.h"
#include "entry/Scenes.h"
#include "entry/states/StateController.h"
#include "media/Input.h"
#include "system/Files.h"
#include "ui/input/InputController.h"

namespace karvo {

namespace {

// Asks for the colour at the middle of a pixel: with 256 pixels, x = 0 gives 0.5 / 256. Channels
// are rounded but not clamped, so color has to stay within 0 to 1.
std::shared_ptr<TextureResource> textureOf(int size, const std::function<glm::vec4(double x, double y)>& color) {
  Image image(size, size);
  for (int y = 0; y < size; ++y) {
    for (int x = 0; x < size; ++x) {
      auto c = color((x + 0.5) / size, (y + 0.5) / size);
      for (int i = 0; i < 4; ++i) image.at(x, y)[i] = static_cast<uint8_t>(std::lround(c[i] * 255));
    }
  }
  auto texture = std::make_shared<TextureResource>();
  texture->setContentFromBitmapData(std::move(image), true);
  return texture;
}

// Turns a model around before a studio's backdrop: `--scene model assets/model/item/Arrow.ZQM`. Several
// files, joined by "+", stand together, such as a hull and its turret. Left and right turn it by hand, up and
// down come nearer and go away.
class ModelScene : public DemoScene {
 public:
  void start(const std::string& argument) override {
    if (argument.empty()) throw std::invalid_argument("--scene model needs the file of a model");
    scene_ = StateController::instance()->scene().get();
    auto* viewport = GraphicsController::instance()->viewport();
    viewport->setAntiAliasing(4, true);

    auto backdrop = textureOf(256, [noise = 1u](double x, double y) mutable {
      // Unsigned arithmetic wraps, and the captured value lives on from pixel to pixel. Its upper
      // 16 bits add less than 1/128 of light, about two of 255 steps. Light stays between about
      // 0.21 and 0.43.
      noise = noise * 1664525 + 1013904223;  // hides the steps between two shades
      double light = 0.42 - 0.25 * std::hypot(x - 0.5, (y - 0.45) * 1.2) + (noise >> 16) / 65536.0 / 128;
      return glm::vec4(light * 0.98, light, light * 0.94, 1);
    });
    auto wall = std::make_shared<Sprite2D>(0, 0, viewport->width(), viewport->height(), std::move(backdrop));
    wall->setLayer(1);
    scene_->addChild(wall);

    camera_ = std::make_shared<Camera>(0.5, 1, 1000);
    scene_->addChild(camera_);
    group_ = std::make_shared<Group>();
    scene_->addChild(group_);

    ParserMeshOptions options;
    if (argument.find("/tank/") != std::string::npos) {
      options.effect = std::make_shared<Effect>(std::make_shared<RimShader>());
    }
    // For "a+b" the ends are 1 and 3; begin then is 4, past the size, and the loop stops. With no
    // "+" left, find returns npos and min cuts it to the size.
    for (size_t begin = 0; begin <= argument.size();) {
      size_t end = std::min(argument.find('+', begin), argument.size());
      const auto file = argument.substr(begin, end - begin);
      if (!Files::instance()->exists(Folder::Application, file)) throw std::invalid_argument("no such model: " + file);
      ResourceController::instance()->loadMesh(file, group_.get(), &options);
      begin = end + 1;
    }
  }

  void update(double seconds) override {
    auto* input = InputController::instance();
    int hand = input->isKeyPressed(Key::Right) - input->isKeyPressed(Key::Left);
    angle_ += seconds * (hand != 0 ? 2.0 * hand : 0.35);
    // Time in the exponent doubles or halves the zoom within one second at any frame rate.
    zoom_ *= std::pow(2.0, seconds * (input->isKeyPressed(Key::Up) - input->isKeyPressed(Key::Down)));
    if (group_->numDescendants() != seen_) measure();
    SceneNodeUtils::setLocalToWorld(group_.get(), glm::mat4(1));

    constexpr double kPitch = 0.35;
    auto* viewport = GraphicsController::instance()->viewport();
    double slope = std::tan(camera_->fieldOfView() / 2);
    // Half of what must fit into the picture's height at this pitch; wide is the radius brought to
    // the same measure by the aspect ratio. With radius 2, height 1 and 1280 by 720 pixels, high
    // is 0.94 + 0.69 = 1.63 and wide 1.13. At a slope of 0.25 and zoom 1 the distance is 6.5 + 1 =
    // 7.5.
    double high = height_ * std::cos(kPitch) + radius_ * std::sin(kPitch);
    double wide = radius_ * viewport->height() / std::max(1u, viewport->width());
    double distance = (std::max(high, wide) / slope + 0.5 * radius_) / zoom_;
    glm::dvec3 direction(std::sin(angle_) * std::cos(kPitch), std::sin(kPitch), std::cos(angle_) * std::cos(kPitch));
    camera_->setZNear(distance / 100);
    // reach_ comes from the whole model even where the view is narrowed to a part, so that the
    // rest isn't cut off behind it.
    camera_->setZFar(distance + reach_);
    SceneNodeUtils::setLocalToWorld(camera_.get(), lookAtMatrix(center_ + direction * distance, center_));
  }

 private:
  // Fits the camera to all that has arrived, and lays a shadow below it.
  void measure() {
    glm::dvec3 least(1e30), most(-1e30);
    std::vector<double> places[3];  // of all corners, along each axis
    int triangles = 0;
    std::string names;
    for (auto& mesh : group_->getDescendantsByType<Mesh>()) {
      // The shadow is wider than the model; counted in, it would make the box grow with each
      // measurement.
      if (mesh == shadow_) continue;
      names += (names.empty() ? "" : ", ") + mesh->name();
      const auto& box = mesh->geometry()->boundingBox();
      for (int corner = 0; corner < 8; ++corner) {
        // Bits 0, 1 and 2 of corner choose x, y and z: 5, binary 101, takes the greatest x and z
        // and the least y.
        glm::dvec3 point(corner & 1 ? box.maximum.x : box.minimum.x, corner & 2 ? box.maximum.y : box.minimum.y,
                         corner & 4 ? box.maximum.z : box.minimum.z);
        point = glm::dmat4(mesh->transform()) * glm::dvec4(point, 1);
        least = glm::min(least, point);
        most = glm::max(most, point);
      }
      const auto* stream = mesh->geometry()->getVertexStream()->getStreamByComponent(VertexComponent::XYZ);
      for (uint32_t i = 0; stream && i < stream->numVertices(); ++i) {
        // Vertices are interleaved: skip i whole vertices, then go to where the position starts
        // within one.
        const float* at =
            stream->data().data() + i * stream->format().numFloats() + stream->format().getOffset(VertexComponent::XYZ);
        auto point = mesh->transform() * glm::vec4(at[0], at[1], at[2], 1);
        for (int axis = 0; axis < 3; ++axis) places[axis].push_back(point[axis]);
      }
      triangles += static_cast<int>(mesh->geometry()->indexStream()->length() / 3);
    }
    // seen_ keeps its old value here, so that update measures again in the next frame.
    if (triangles == 0) return;
    center_ = (least + most) * 0.5;
    // Half the diagonal of the base covers the model at any angle of its turn. The least value of
    // 0.001 keeps the camera's distance above 0.
    radius_ = std::max(0.001, std::hypot(most.x - least.x, most.z - least.z) / 2);
    height_ = (most.y - least.y) / 2;
    logInfo("{}: {} triangles, from ({:.2f}, {:.2f}, {:.2f}) to ({:.2f}, {:.2f}, {:.2f})", names, triangles, least.x,
            least.y, least.z, most.x, most.y, most.z);

    if (!shadow_) {
      shadow_ = std::static_pointer_cast<Mesh>(ResourceController::instance()->createTankShadow(1, 1));
      shadow_->material()->setProperty(Property::blending, Blending::PREMULTIPLIED);
      shadow_->material()->setProperty(Property::diffuseMap, textureOf(128, [](double x, double y) {
                                         // Without the min, pow would get a negative base in the
                                         // corners of the texture and return no number. Alpha
                                         // falls from 0.75 in the middle to 0.30 halfway out and 0
                                         // at the rim.
                                         double away = std::min(1.0, 2 * std::hypot(x - 0.5, y - 0.5));
                                         return glm::vec4(0, 0, 0, 0.75 * std::pow(1 - away, 1.3));
                                       }));
      group_->addChild(shadow_);
    }
    // What lies flat casts none.
    auto size = most.y > least.y ? (most - least) * 1.7 : glm::dvec3(0);
    // The columns send the quad's x to x, its y to z and its z to -y, which lays it flat. It sits
    // a little below the lowest point, so that the two don't share a plane.
    shadow_->setTransform(glm::mat4(size.x, 0, 0, 0, 0, 0, size.z, 0, 0, -1, 0, 0,  //
                                    center_.x, least.y - radius_ * 0.005, center_.z, 1));
    reach_ = 4 * (radius_ + height_);
    // Counted after the shadow has joined the group, or the shadow itself would pass for a new
    // arrival.
    seen_ = group_->numDescendants();

    // A battlefield lies in a wide plain: look at the part that most corners belong to.
    glm::dvec3 low, high;
    for (int axis = 0; axis < 3; ++axis) {
      auto& all = places[axis];
      if (all.empty()) return;
      std::sort(all.begin(), all.end());
      // Leaves out a tenth at either end: of 100 sorted values, those at 10 and 89 are taken.
      low[axis] = all[all.size() / 10];
      high[axis] = all[all.size() - 1 - all.size() / 10];
    }
    double busy = std::hypot(high.x - low.x, high.z - low.z) / 2 * 1.25;
    // With a whole radius of 100, a busy radius of 30 narrows the view, while at 50 the values set
    // above stand.
    if (busy > radius_ * 0.4) return;
    radius_ = busy;
    height_ = (high.y - low.y) / 2;
    center_ = (low + high) * 0.5;
  }

  Scene* scene_ = nullptr;
  std::shared_ptr<Camera> camera_;
  std::shared_ptr<Group> group_;
  std::shared_ptr<Mesh> shadow_;
  size_t seen_ = 0;
  glm::dvec3 center_{0};
  double radius_ = 1;  // of what it sweeps while it turns
  double height_ = 1;  // half of it
  double reach_ = 1;   // beyond the middle, and all of it is seen
  double angle_ = 0.7;
  double zoom_ = 1;
};

}  // namespace

std::unique_ptr<DemoScene> modelScene() { return std::make_unique<ModelScene>(); }

}  // namespace karvo
