/*
 * Joins a geometry with a material and a set of properties, and keeps bindings_ in step with
 * whichever material and properties are current. The setters return early when nothing changes;
 * those for geometry, material and frame store the new value first and then signal, so listeners
 * see the mesh in its new state. Culling questions are passed on to a visibility controller, which
 * not every mesh has. Textures are loaded through the material, which is first split off from the
 * shared default.
 */
#include "engine/scene/Mesh.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "base/Application.h"
#include "engine/graphics/IndexStream.h"
#include "engine/graphics/Shaders.h"
#include "engine/graphics/TextureResource.h"
#include "engine/graphics/VertexStream.h"
#include "engine/resource/ParserOptions.h"
#include "engine/resource/ResourceLibrary.h"
#include "engine/resource/TextureLoader.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Geometry.h"
#include "engine/scene/MeshVisibilityController.h"

namespace karvo {

namespace {
struct DefaultMaterial {
  std::shared_ptr<Material> material =
      std::make_shared<Material>(std::make_shared<Effect>(std::make_shared<BasicShader>()), "BasicMaterial");
};
}  // namespace

// Meshes share one instance per application. Without a current application, each call builds a new
// material.
std::shared_ptr<Material> Mesh::defaultMaterial() {
  auto* application = Application::current();
  return application ? application->ensure<DefaultMaterial>().material : DefaultMaterial().material;
}

Mesh::Mesh(std::shared_ptr<Geometry> geometry, std::shared_ptr<Material> material, std::string name)
    : Mesh("Mesh", std::move(geometry), material ? std::move(material) : defaultMaterial()) {
  setName(std::move(name));
}

Mesh::Mesh(const char* className, std::shared_ptr<Geometry> geometry, std::shared_ptr<Material> material)
    : AbstractSceneNode(className),
      geometry_(std::move(geometry)),
      material_(std::move(material)),
      properties_(std::make_shared<Properties>()) {
  bindings_.addProvider(properties_);
  bindings_.addProvider(material_);
  // A mesh that does not follow its parents gets no controller, and visibilityController() answers
  // null for it.
  if (followsParents()) addController(std::make_shared<MeshVisibilityController>());
}

Mesh::~Mesh() = default;

void Mesh::setGeometry(std::shared_ptr<Geometry> geometry) {
  if (geometry == geometry_) return;
  auto old = std::exchange(geometry_, std::move(geometry));
  // Listeners run before the old streams are disposed, so they can still read them; the local
  // pointer keeps the old geometry alive meanwhile.
  geometryChanged_.execute(*this, old.get(), geometry_.get());
  if (!old) return;
  // The indices survive if the new geometry uses the same stream. With no new geometry they are
  // disposed.
  if (old->indexStream() && (!geometry_ || geometry_->indexStream() != old->indexStream())) {
    old->indexStream()->dispose();
  }
  for (size_t i = 0; i < old->numVertexStreams(); ++i) old->getVertexStream(i)->dispose();
}

void Mesh::setMaterial(std::shared_ptr<Material> material) {
  if (material == material_) return;
  auto old = std::exchange(material_, std::move(material));
  bindings_.removeProvider(old.get());
  bindings_.addProvider(material_);
  materialChanged_.execute(*this, old.get(), material_.get());
}

void Mesh::setProperties(std::shared_ptr<Properties> properties) {
  // Null stands for an empty set, so properties_ is never null and cloneNode() can dereference it.
  if (!properties) properties = std::make_shared<Properties>();
  if (properties == properties_) return;
  bindings_.removeProvider(properties_.get());
  properties_ = std::move(properties);
  bindings_.addProvider(properties_);
}

void Mesh::setFrame(uint32_t frame) {
  if (frame == frame_) return;
  uint32_t old = std::exchange(frame_, frame);
  frameChanged_.execute(*this, old, frame);
}

std::shared_ptr<MeshVisibilityController> Mesh::visibilityController() const {
  if (!followsParents()) return nullptr;
  auto found = getControllersByType<MeshVisibilityController>();
  return found.empty() ? nullptr : found.front();
}

bool Mesh::insideFrustum() const {
  auto controller = visibilityController();
  // A mesh without a controller counts as inside, so it is not culled.
  return !controller || controller->insideFrustum();
}

uint32_t Mesh::frustumCulling() const {
  auto controller = visibilityController();
  return controller ? controller->frustumCulling() : 0;
}

void Mesh::setFrustumCulling(uint32_t mode) {
  if (auto controller = visibilityController()) controller->setFrustumCulling(mode);
}

double Mesh::cast(const Ray& ray, double maxDistance) const {
  if (!geometry_) return -1;
  glm::dvec3 origin = worldToLocal(ray.origin), direction = glm::normalize(worldToLocal(ray.direction, true));
  const auto& box = geometry_->boundingBox();
  // Narrows the stretch of the ray that lies between the box's two planes on each axis. For a box
  // from -1 to 1 and a ray from x = -5 along +x, a is 4 and b is 6; y and z are parallel and
  // within bounds, so the result is 4. With a maxDistance of 3 it would be -1.
  double enter = -1e300, leave = 1e300;
  for (int axis = 0; axis < 3; ++axis) {
    // A ray parallel to these planes never crosses them, and dividing by 0 must be avoided: it
    // either lies between them all along or misses the box.
    if (direction[axis] == 0) {
      if (origin[axis] < box.minimum[axis] || origin[axis] > box.maximum[axis]) return -1;
      continue;
    }
    double a = (box.minimum[axis] - origin[axis]) / direction[axis];
    double b = (box.maximum[axis] - origin[axis]) / direction[axis];
    // On a negative direction the far plane gives the smaller value, hence min and max instead of
    // a fixed order.
    enter = std::max(enter, std::min(a, b));
    leave = std::min(leave, std::max(a, b));
  }
  // If the ray enters one pair of planes only after leaving another, say enter 4 and leave 3, it
  // passes the box by.
  return enter <= leave && enter < maxDistance ? enter : -1;
}

std::shared_ptr<TextureLoader> Mesh::load(const std::string& url, Property property,
                                          const std::shared_ptr<ParserOptions>& options) {
  auto& library = *ResourceLibrary::instance();
  auto loader = library.getItemAs<TextureLoader>(url);
  bool isNew = !loader;
  // Options count only for a new loader, and without options mipmaps are on. A loader found in the
  // library keeps its settings.
  if (isNew) loader = std::make_shared<TextureLoader>(!options || options->mipmapTextures);
  // The loader hands out its texture resource at once, so the material can refer to it before the
  // image is there.
  setTexture(property, loader->textureResource());
  if (isNew) library.addItem(url, loader);
  return loader;
}

std::shared_ptr<TextureLoader> Mesh::loadBytes(std::vector<uint8_t> bytes, Property property,
                                               const std::shared_ptr<ParserOptions>& options) {
  auto loader = std::make_shared<TextureLoader>(!options || options->mipmapTextures);
  setTexture(property, loader->textureResource());
  loader->loadBytes(std::move(bytes));
  return loader;
}

void Mesh::setTexture(Property property, const std::shared_ptr<TextureResource>& texture) {
  // The default one belongs to all meshes.
  if (!material_ || material_ == defaultMaterial()) setMaterial(defaultMaterial()->clone());
  // Any other material is changed in place, so all meshes that share it show the new texture.
  material_->setProperty(property, texture);
}

void Mesh::dispose() {
  for (auto& provider : bindings_.providers()) {
    // Loops over a copy of the list, so that it stays valid even if disposing a texture changes
    // the provider.
    for (auto& [name, value] : std::vector(provider->all())) {
      if (value.texture()) value.texture()->dispose();
    }
  }
  if (geometry_) geometry_->dispose();
}

NodePtr Mesh::cloneNode() const {
  // The geometry is shared between both meshes, while material and properties are copied. A null
  // material becomes the default one in the copy.
  auto copy = std::make_shared<Mesh>(geometry_, material_ ? material_->clone() : nullptr, name());
  copy->setProperties(cloneProperties(*properties_));
  copy->setTransform(transform());
  for (auto& provider : bindings_.providers()) {
    // The copy has registered its own properties and material already; further providers are
    // shared, not cloned.
    if (provider != properties_ && provider != material_) copy->bindings_.addProvider(provider);
  }
  // Comes last, so that listeners receive a finished copy. The cast is needed because cloning is
  // const but the signal passes a mutable mesh.
  cloned_.execute(const_cast<Mesh&>(*this), *copy);
  return copy;
}

}  // namespace karvo
