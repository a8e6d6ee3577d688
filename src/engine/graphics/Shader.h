#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/ShaderSettings.h"
#include "engine/graphics/VertexFormat.h"
#include "engine/scene/LazySignal.h"

namespace karvo {

class Context3DResource;
class Program3DResource;
class Shader;

// A value of the mesh, or of the scene, that a shader reads. In GLSL it has the property's name: a vec4, a
// mat4 or a sampler2D. HAS_name is defined where the value existed when the program was chosen; without one
// a vector reads as zeros, and a sampler is not there.
struct ShaderProperty {
  enum Kind { Float = 1, Vector2, Vector3, Vector4, Matrix, Texture };
  Property name;
  Kind kind;
  // Of textures; those without their own take "diffuseFiltering", "diffuseMipMapping" and "diffuseWrapping".
  const Sampling* sampling = nullptr;
};

// A vertex component, and how GLSL declares it: "vec3 position". With a list, it is only read where one of
// these properties exists.
struct ShaderInput {
  VertexComponent component;
  std::string declaration;
  std::vector<Property> neededBy;
};

// A program with all its variants. Beside the values and inputs, both halves know those of the scene
// (see SceneConstants), and the vertex half the matrix localToWorld.
struct ShaderText {
  std::vector<ShaderInput> inputs;
  std::vector<ShaderProperty> properties;
  std::vector<std::string> switches;  // defined where Shader::switches has their bit
  std::string vertex;
  std::string fragment;
  // With any of these switches the program reads "time", in milliseconds, which costs an upload a frame.
  static constexpr uint32_t ALWAYS = 0x80000000;
  uint32_t usesTime = 0;
};

// One variant of a shader with the settings that some meshes share.
struct ShaderPass {
  Shader* shader = nullptr;
  ShaderSettings settings;
  std::shared_ptr<Program3DResource> program;  // null where the settings are disabled
  uint64_t key = 0;
  bool usesTime = false;
  bool hasValues = false;  // some of the mesh's values exist, other than textures
  std::vector<const ShaderInput*> inputs;
  std::vector<const ShaderProperty*> textures;  // by slot
};

// A way to draw meshes. Subclasses give the text and choose settings and switches; meshes that need the same
// variant share its program.
class Shader {
 public:
  explicit Shader(std::shared_ptr<RenderTarget> renderTarget = nullptr, double priority = 0);
  virtual ~Shader();
  Shader(const Shader&) = delete;
  Shader& operator=(const Shader&) = delete;

  const std::string& name() const { return name_; }
  void setName(std::string name) { name_ = std::move(name); }
  bool enabled() const { return enabled_; }
  void setEnabled(bool enabled) { enabled_ = enabled; }

  // The pass for a mesh as it is now. It lives as long as somebody holds it.
  std::shared_ptr<const ShaderPass> fork(const PropertyBindings& mesh, const PropertyBindings& scene);
  // Gives back the programs that no pass uses any more.
  void disposeUnusedResources();

  virtual const ShaderText& text() const = 0;
  // Where each property lies among the constants of a draw call, in registers; textures have none.
  const std::vector<int>& offsets();
  int numRegisters();

  // Around everything that it draws in a frame.
  Signal<Shader&, Context3DResource&>& begin() { return begin_.get("Shader.begin"); }
  Signal<Shader&, Context3DResource&>& end() { return end_.get("Shader.end"); }

 protected:
  virtual void initializeSettings(const PropertyBindings& mesh, ShaderSettings& settings) const { settings.read(mesh); }
  virtual uint32_t switches(const PropertyBindings& /*mesh*/, const PropertyBindings& /*scene*/) const { return 0; }

 private:
  friend class RenderingController;
  ProgramSource makeSource(uint64_t key, const ShaderPass& pass);

  std::string name_;
  bool enabled_ = true;
  ShaderSettings defaults_;
  std::vector<std::weak_ptr<const ShaderPass>> passes_;
  std::map<uint64_t, std::shared_ptr<Program3DResource>> programs_;
  std::vector<int> offsets_;
  int numRegisters_ = 0;
  LazySignal<Shader&, Context3DResource&> begin_, end_;
};

// What all programs read of the scene, and how GLSL declares it.
std::string_view sceneConstantsText();
struct SceneConstants {
  glm::mat4 worldToScreen{1}, worldToView{1}, viewport2DMatrix{1};
  glm::vec4 cameraPosition{0}, cameraDirection{0}, cameraUp{0};
  glm::vec4 fogColor{1}, fogRange{0};  // start, 1 / distance
  glm::vec4 flash{1};                  // what an explosion multiplies colours by
  glm::vec4 shadowmapScale{0};
  bool operator==(const SceneConstants&) const = default;
};

}  // namespace karvo
