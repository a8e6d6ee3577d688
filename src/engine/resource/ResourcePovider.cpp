/*
 * Makes shadows and bullets in code, as textured squares. The constructor builds one two-sided
 * unit square; createQuad puts it into a new mesh with its own material and transform and asks the
 * ResourceController for the texture. That controller is held by reference and must outlive this
 * object.
 */
#include "engine/resource/ResourcePovider.h"

#include <glm/ext/matrix_transform.hpp>
#include <numbers>

#include "base/EngineSettings.h"
#include "engine/graphics/IndexStream.h"
#include "engine/graphics/VertexStream.h"
#include "engine/resource/ResourceController.h"
#include "engine/scene/Geometry.h"
#include "engine/scene/Group.h"
#include "engine/scene/Mesh.h"

namespace karvo {

namespace {
// On the ground, its top towards +Z.
const glm::mat4 kLying = glm::rotate(glm::mat4(1), std::numbers::pi_v<float> / 2, glm::vec3(1, 0, 0));

// Works from right to left: scale, lay down, move. The size counts in the square's own axes, so
// its y becomes the length along Z.
glm::mat4 lying(const glm::vec3& size, const glm::vec3& place) {
  return glm::translate(glm::mat4(1), place) * kLying * glm::scale(glm::mat4(1), size);
}
}  // namespace

ResourcePovider::ResourcePovider(ResourceController& resources) : resources_(resources) {
  std::vector<float> vertices;
  // Each side has four vertices of x, y, z, u, v. The indices wind 0 to 3 one way and 4 to 7 the
  // other, so with back faces culled one side still shows from above and one from below.
  for (int side = 0; side < 2; ++side) {
    vertices.insert(vertices.end(), {-0.5f, -0.5f, 0, 0, 1, 0.5f, -0.5f, 0, 1, 1,  //
                                     -0.5f, 0.5f,  0, 0, 0, 0.5f, 0.5f,  0, 1, 0});
  }
  auto stream = std::make_shared<VertexStream>(StreamUsage::READ, VertexFormat::standard(), std::move(vertices));
  auto indices =
      std::make_shared<IndexStream>(StreamUsage::READ, std::vector<uint16_t>{0, 1, 2, 1, 3, 2, 6, 7, 5, 6, 5, 4});
  quad_ = std::make_shared<Geometry>(Geometry::Streams{stream}, indices);
}

std::shared_ptr<Mesh> ResourcePovider::createQuad(const Look& look, const glm::mat4& transform) const {
  auto material = std::make_shared<Material>(Mesh::defaultMaterial()->effect());
  material->setProperty(Property::blending, look.blending);
  material->setProperty(Property::depthWriteEnabled, false);
  material->setProperty(Property::diffuseFormat, look.format);
  // Layer 0 leaves the property unset.
  if (look.layer != 0) material->setProperty(Property::layer, look.layer);
  auto mesh = std::make_shared<Mesh>(quad_, std::move(material), look.name);
  mesh->setTransform(transform);
  resources_.loadTexture(look.texture, mesh.get());
  return mesh;
}

NodePtr ResourcePovider::createItemShadow() const {
  const Look look{"itemShadow", "itemShadow", Blending::MULTIPLY, 0, engineSettings().defaultSamplerFormat};
  return createQuad(look, lying(glm::vec3(7.2f), {0, 0.01f, 0}));
}

NodePtr ResourcePovider::createTankShadow(double tankWidth, double tankLength) const {
  const Look look{"tankShadow", "tankShadow", Blending::MULTIPLY, 0, engineSettings().defaultSamplerFormat};
  // The default tank of 4 by 8 gets a shadow of 6 by 9.6, from -4.3 to 5.3 along Z.
  return createQuad(look, lying({tankWidth * 1.5, tankLength * 1.2, 1}, {0, 0.1f, 0.5f}));
}

NodePtr ResourcePovider::createBullet() const {
  const Look look{
      "bullet", "impactSpark", Blending::SCREEN, RenderLayer::PARTICLE_LAYER,
      engineSettings().isMobileDevice() ? TextureFormat::COMPRESSED : engineSettings().defaultSamplerFormat};
  auto bullet = std::make_shared<Group>();
  for (float turn : {0.25f, -0.25f}) {
    auto turned = glm::rotate(glm::mat4(1), turn * std::numbers::pi_v<float>, glm::vec3(0, 0, 1)) * kLying;
    // The stretch comes after the turn of 45 degrees, so it also flattens both squares, to about
    // 29 degrees from the ground. The shift by 0.5 below then puts them between 0 and 1 along Z.
    auto narrow = glm::scale(glm::mat4(1), {1.8f, 1, 1}) * turned;
    bullet->addChild(createQuad(look, glm::translate(glm::mat4(1), {0, 0, 0.5f}) * narrow));
  }
  return bullet;
}

}  // namespace karvo
