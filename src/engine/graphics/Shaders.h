#pragma once

#include "engine/graphics/Shader.h"

namespace karvo {

// The surfaces of the 3D world. What "lit" and "unlit" shaders make of a material's properties stands in
// Shaders.cpp, in the function diffuse().

// Lit surfaces, and an explosion's flash on what chose its programs while one burnt.
class BasicShader : public Shader {
 public:
  explicit BasicShader(std::shared_ptr<RenderTarget> renderTarget = nullptr, double priority = 0)
      : BasicShader("BasicShader", std::move(renderTarget), priority) {}
  const ShaderText& text() const override;

 protected:
  BasicShader(const char* name, std::shared_ptr<RenderTarget> renderTarget, double priority)
      : Shader(std::move(renderTarget), priority) {
    setName(name);
  }
  uint32_t switches(const PropertyBindings& mesh, const PropertyBindings& scene) const override;
};

// For slow graphics chips: without patterns, decals and light maps.
class UnlitShader : public BasicShader {
 public:
  explicit UnlitShader(std::shared_ptr<RenderTarget> renderTarget = nullptr, double priority = 0)
      : BasicShader("UnlitShader", std::move(renderTarget), priority) {}
  const ShaderText& text() const override;
};

// Covers up to 70 % of the colour, the farther the more.
class BasicFogShader : public BasicShader {
 public:
  explicit BasicFogShader(std::shared_ptr<RenderTarget> renderTarget = nullptr, double priority = 0)
      : BasicShader("BasicFogShader", std::move(renderTarget), priority) {}
  const ShaderText& text() const override;
};

// Tanks: light along the rims, or the moving gleam of gold and silver. Always opaque, in layer 11.
class RimShader : public BasicShader {
 public:
  explicit RimShader(std::shared_ptr<RenderTarget> renderTarget = nullptr, double priority = 0)
      : RimShader("RimShader", std::move(renderTarget), priority) {}
  const ShaderText& text() const override;

 protected:
  RimShader(const char* name, std::shared_ptr<RenderTarget> renderTarget, double priority)
      : BasicShader(name, std::move(renderTarget), priority) {}
  void initializeSettings(const PropertyBindings& mesh, ShaderSettings& settings) const override;
};

class UnlitRimShader : public RimShader {
 public:
  explicit UnlitRimShader(std::shared_ptr<RenderTarget> renderTarget = nullptr, double priority = 0)
      : RimShader("UnlitRimShader", std::move(renderTarget), priority) {}
  const ShaderText& text() const override;
};

// Translucent and pulsing.
class AlphaShader : public BasicShader {
 public:
  explicit AlphaShader(std::shared_ptr<RenderTarget> renderTarget = nullptr, double priority = 0)
      : BasicShader("AlphaShader", std::move(renderTarget), priority) {}
  const ShaderText& text() const override;
};

// … and denser towards its rim.
class ShieldShader : public BasicShader {
 public:
  explicit ShieldShader(std::shared_ptr<RenderTarget> renderTarget = nullptr, double priority = 0)
      : BasicShader("ShieldShader", std::move(renderTarget), priority) {}
  const ShaderText& text() const override;
};

// Stretches the picture in "backBuffer" over the whole target.
class ScaleViewportPostProcessingShader : public Shader {
 public:
  ScaleViewportPostProcessingShader() { setName("ScaleViewportPostProcessingShader"); }
  const ShaderText& text() const override;
};

// For shaders of one's own: GLSL with the function `vec4 diffuse(vec2 uv)`, which gives the colour of a lit
// surface, and the properties that it reads. Vertex halves call `passDiffuse()` first.
ShaderText diffuseShaderText(bool isLit = true);

}  // namespace karvo
