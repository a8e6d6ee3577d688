/*
 * Builds the variants of a shader that meshes need, and shares them. fork() turns the properties
 * present and the switches chosen into a bit key, then looks for a living pass with that key and
 * equal settings. Failing that, it makes a pass and takes its program from programs_, where
 * makeSource() supplies the text for a new key. Passes are held weakly and programs strongly, so
 * disposeUnusedResources() must be called to let idle programs go.
 */
#include "engine/graphics/Shader.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/graphics/GpuResources.h"

namespace karvo {

namespace {
constexpr std::string_view kSceneConstants = R"(
layout(std140) uniform SceneConstants {
  mat4 worldToScreen;
  mat4 worldToView;
  mat4 viewport2DMatrix;
  vec4 cameraPosition;
  vec4 cameraDirection;
  vec4 cameraUp;
  vec4 fogColor;
  vec4 fogRange;
  vec4 flash;
  vec4 shadowmapScale;
};
)";
// A mat4 input takes four locations, here 8 to 11. Other inputs are numbered from 0, so a pass has
// room for eight.
constexpr const char* kPlace = "layout(location = 8) in mat4 localToWorld;\n";
constexpr const char* kTime = "layout(std140) uniform TimeConstants { vec4 time; };\n";

bool exists(Property name, const PropertyBindings& mesh, const PropertyBindings& scene) {
  return mesh.propertyExists(name) || scene.propertyExists(name);
}
}  // namespace

std::string_view sceneConstantsText() { return kSceneConstants; }

Shader::Shader(std::shared_ptr<RenderTarget> renderTarget, double priority) : name_("Shader") {
  defaults_.renderTarget = std::move(renderTarget);
  defaults_.priority = priority;
}

Shader::~Shader() = default;

// Counted in registers of one vec4, on first use. A vector, a texture, a matrix and a vector get
// offsets 0, 1, 1 and 5, and 6 registers in all.
const std::vector<int>& Shader::offsets() {
  if (offsets_.empty()) {
    for (auto& property : text().properties) {
      offsets_.push_back(numRegisters_);
      numRegisters_ += property.kind == ShaderProperty::Texture ? 0 : property.kind == ShaderProperty::Matrix ? 4 : 1;
    }
  }
  return offsets_;
}

int Shader::numRegisters() {
  // Called for its side effect: it does the counting.
  offsets();
  return numRegisters_;
}

std::shared_ptr<const ShaderPass> Shader::fork(const PropertyBindings& mesh, const PropertyBindings& scene) {
  ShaderSettings settings = defaults_;
  initializeSettings(mesh, settings);

  const auto& all = text();
  uint64_t key = 0;
  for (size_t i = 0; i < all.properties.size(); ++i) {
    if (exists(all.properties[i].name, mesh, scene)) key |= uint64_t{1} << i;
  }
  uint32_t chosen = switches(mesh, scene);
  // Switches sit above the property bits. With 5 properties, of which 0 and 3 exist, and switches
  // 0b10, the key is 9 + 64 = 73. Both groups together must fit in 64 bits.
  key |= static_cast<uint64_t>(chosen) << all.properties.size();

  // Expired entries go first, so that lock() below yields a pass for each one left.
  std::erase_if(passes_, [](auto& pass) { return pass.expired(); });
  for (auto& known : passes_) {
    auto pass = known.lock();
    if (pass->key == key && pass->settings == settings) return pass;
  }

  auto pass = std::make_shared<ShaderPass>();
  pass->shader = this;
  pass->settings = settings;
  pass->key = key;
  pass->usesTime = all.usesTime & (chosen | ShaderText::ALWAYS);
  for (size_t i = 0; i < all.properties.size(); ++i) {
    if (!(key >> i & 1)) continue;
    if (all.properties[i].kind == ShaderProperty::Texture) {
      // The pass keeps pointers into text(), as it does for inputs, so that text must outlive the
      // pass and not move.
      pass->textures.push_back(&all.properties[i]);
    } else {
      pass->hasValues = true;
    }
  }
  for (auto& input : all.inputs) {
    auto isThere = [&](Property name) { return exists(name, mesh, scene); };
    // An input that names no properties is always there; otherwise one existing property is
    // enough.
    if (input.neededBy.empty() || std::any_of(input.neededBy.begin(), input.neededBy.end(), isThere)) {
      pass->inputs.push_back(&input);
    }
  }
  if (settings.enabled) {
    // The key alone decides the source, so passes that differ only in settings share a program. A
    // disabled pass gets none.
    auto& program = programs_[key];
    if (!program) program = std::make_shared<Program3DResource>(makeSource(key, *pass));
    pass->program = program;
  }
  passes_.push_back(pass);
  return pass;
}

void Shader::disposeUnusedResources() {
  std::erase_if(passes_, [](auto& pass) { return pass.expired(); });
  // A count of 1 means that only the map still holds the program. A later fork() makes it again.
  std::erase_if(programs_, [](auto& program) { return program.second.use_count() == 1; });
}

ProgramSource Shader::makeSource(uint64_t key, const ShaderPass& pass) {
  const auto& all = text();
  std::string common(kSceneConstants);
  if (pass.usesTime) common += kTime;
  if (pass.hasValues) {
    common += "layout(std140) uniform MeshConstants {\n";
    // Lists every property that is not a texture, even absent ones, so that the layout matches
    // offsets() in each variant.
    for (auto& property : all.properties) {
      if (property.kind == ShaderProperty::Texture) continue;
      common += fmt::format("  {} {};\n", property.kind == ShaderProperty::Matrix ? "mat4" : "vec4",
                            propertyName(property.name));
    }
    common += "};\n";
  }
  for (size_t i = 0; i < all.properties.size(); ++i) {
    if (key >> i & 1) common += fmt::format("#define HAS_{}\n", propertyName(all.properties[i].name));
  }
  for (size_t i = 0; i < all.switches.size(); ++i) {
    // Reads the switch bits back from where fork() put them, above the properties.
    if (key >> (all.properties.size() + i) & 1) common += fmt::format("#define {}\n", all.switches[i]);
  }

  ProgramSource source;
  source.name = name_;
  source.constantBlocks = {"SceneConstants", "MeshConstants", "TimeConstants"};
  std::string samplers, inputs;
  for (auto* texture : pass.textures) {
    source.samplers.emplace_back(propertyName(texture->name));
    samplers += fmt::format("uniform sampler2D {};\n", propertyName(texture->name));
  }
  for (size_t i = 0; i < pass.inputs.size(); ++i) {
    // The location is the place among this pass's inputs, so it shifts when an earlier input is
    // left out.
    inputs += fmt::format("layout(location = {}) in {};\n", i, pass.inputs[i]->declaration);
  }
  // The common part leads because the shader text relies on its blocks and defines.
  source.vertex = common + kPlace + inputs + all.vertex;
  source.fragment = common + samplers + "out vec4 pixel;\n" + all.fragment;
  return source;
}

}  // namespace karvo
