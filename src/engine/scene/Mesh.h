#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/graphics/Material.h"
#include "engine/scene/SceneNode.h"

namespace karvo {

class DrawCall;
class Geometry;
class MeshVisibilityController;
class ParserOptions;
class TextureLoader;
struct Ray;

// The node that is drawn: a geometry with a material.
class Mesh : public AbstractSceneNode {
 public:
  // Without a material it gets the shared default one.
  explicit Mesh(std::shared_ptr<Geometry> geometry = nullptr, std::shared_ptr<Material> material = nullptr,
                std::string name = {});
  ~Mesh() override;

  static std::shared_ptr<Material> defaultMaterial();

  const std::shared_ptr<Geometry>& geometry() const { return geometry_; }
  // Disposes the streams of the old geometry, except an index stream that the new one uses too.
  void setGeometry(std::shared_ptr<Geometry> geometry);
  const std::shared_ptr<Material>& material() const { return material_; }
  void setMaterial(std::shared_ptr<Material> material);
  // The mesh's own values, beside those of its material.
  Properties& properties() const { return *properties_; }
  void setProperties(std::shared_ptr<Properties> properties);
  // What the shaders read: the properties and the material.
  PropertyBindings& bindings() { return bindings_; }
  const PropertyBindings& bindings() const { return bindings_; }

  // Which of the geometry's vertex streams is drawn.
  uint32_t frame() const { return frame_; }
  void setFrame(uint32_t frame);

  // While the mesh is in a scene: the last draw call made for it. Values that change every frame may be
  // written straight into it.
  DrawCall* drawCall() const { return drawCall_; }

  // Null while EngineSettings::simpleTransform is on: then nothing is culled.
  std::shared_ptr<MeshVisibilityController> visibilityController() const;
  bool insideFrustum() const;
  uint32_t frustumCulling() const;  // 0 is off
  void setFrustumCulling(uint32_t mode);

  // How far along the ray its box begins, in the mesh's own coordinates; -1 when the ray misses it.
  double cast(const Ray& ray, double maxDistance = 1e30) const;

  // Puts the texture of the file into a property of the material; it shows when it has arrived.
  std::shared_ptr<TextureLoader> load(const std::string& url, Property property = Property::diffuseMap,
                                      const std::shared_ptr<ParserOptions>& options = nullptr);
  // … or of a file in memory. The caller keeps the loader until it is complete.
  std::shared_ptr<TextureLoader> loadBytes(std::vector<uint8_t> bytes, Property property = Property::diffuseMap,
                                           const std::shared_ptr<ParserOptions>& options = nullptr);
  // Frees its textures and its geometry, also for all meshes that share them.
  virtual void dispose();

  Signal<Mesh&, Mesh&>& cloned() { return cloned_.get("Mesh.cloned"); }
  Signal<Mesh&, Material*, Material*>& materialChanged() { return materialChanged_.get("Mesh.materialChanged"); }
  Signal<Mesh&, uint32_t, uint32_t>& frameChanged() { return frameChanged_.get("Mesh.frameChanged"); }
  Signal<Mesh&, Geometry*, Geometry*>& geometryChanged() { return geometryChanged_.get("Mesh.geometryChanged"); }

 protected:
  Mesh(const char* className, std::shared_ptr<Geometry> geometry, std::shared_ptr<Material> material);
  NodePtr cloneNode() const override;

 private:
  friend class RenderingController;

  void setTexture(Property property, const std::shared_ptr<TextureResource>& texture);

  std::shared_ptr<Geometry> geometry_;
  std::shared_ptr<Material> material_;
  std::shared_ptr<Properties> properties_;
  PropertyBindings bindings_;
  uint32_t frame_ = 0;
  DrawCall* drawCall_ = nullptr;
  mutable LazySignal<Mesh&, Mesh&> cloned_;
  LazySignal<Mesh&, Material*, Material*> materialChanged_;
  LazySignal<Mesh&, uint32_t, uint32_t> frameChanged_;
  LazySignal<Mesh&, Geometry*, Geometry*> geometryChanged_;
};

}  // namespace karvo
