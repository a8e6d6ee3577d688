/*
 * Assembles the GLSL of the engine's own shaders from shared pieces. diffuseShaderText() supplies
 * the inputs, the properties and the functions passDiffuse() and diffuse(); surface() appends a
 * main() to both halves, and the text() methods keep the results. The preprocessor then cuts each
 * variant out of the one text by the HAS_ names, LIT and the switches. Whatever a vertex half
 * writes under a condition, its fragment half must read under the same one.
 */
#include "engine/graphics/Shaders.h"

namespace karvo {

namespace {

using Kind = ShaderProperty;

// Properties keep pointers to these, so they need static storage.
constexpr Sampling kPlain{Sampling::Linear, Sampling::NoMipMap, Sampling::Repeat};
// Clamping keeps linear filtering at the picture's border from mixing in the opposite edge.
constexpr Sampling kWhole{Sampling::Linear, Sampling::NoMipMap, Sampling::Clamp};

// Bits of BasicShader::switches.
enum Switch : uint32_t { FLASH = 1, SPECULAR = 2 };

// The conditions for HAS_UV and HAS_ST are repeated in the fragment half and must change together
// with it, since they decide which varyings exist. Scaling comes before the offset: uv 0.5 with
// scale 2 and offset 0.25 gives 1.25.
constexpr const char* kDiffuseVertex = R"(
#if defined(HAS_diffuseMap) || defined(HAS_alphaMap) || defined(HAS_patternMap)
#define HAS_UV
out vec2 mainUV;
#endif
#if defined(LIT) && (defined(HAS_ambientMap) || defined(HAS_decalMap))
#define HAS_ST
out vec2 lightUV;
#endif
void passDiffuse() {
#ifdef HAS_UV
  mainUV = uv;
#ifdef HAS_uvScale
  mainUV *= uvScale.xy;
#endif
#ifdef HAS_uvOffset
  mainUV += uvOffset.xy;
#endif
#endif
#ifdef HAS_ST
  lightUV = st;
#endif
}
)";

// The order of the steps matters. diffuseAlpha is saved before a pattern sets the alpha to 1, so
// tanks can still use it for their gleam. Decals follow the light map and are not darkened by it,
// and the threshold comes last, on the alpha that the transform leaves. The light map is doubled,
// so a texel of 0.5 changes nothing. With pattern (1, 0, 0), a texture alpha of 0.5 and no
// patternFactor, the result lies halfway between the texture and patternColorR.
constexpr const char* kDiffuseFragment = R"(
#if defined(HAS_diffuseMap) || defined(HAS_alphaMap) || defined(HAS_patternMap)
#define HAS_UV
in vec2 mainUV;
#else
const vec2 mainUV = vec2(0.0);
#endif
#if defined(LIT) && (defined(HAS_ambientMap) || defined(HAS_decalMap))
in vec2 lightUV;
#endif

// The texture's own alpha: tanks keep there where light is thrown back.
float diffuseAlpha;

vec4 diffuse(vec2 at) {
#if defined(HAS_diffuseMap)
  vec4 color = texture(diffuseMap, at);
#elif defined(HAS_diffuseColor)
  vec4 color = diffuseColor;
#else
  vec4 color = vec4(0.3, 0.3, 0.3, 1.0);
#endif
#if defined(LIT) && defined(HAS_alphaMap)
  color.a = texture(alphaMap, at).r;
#endif
  diffuseAlpha = color.a;
#ifdef SPECULAR
  float light = dot(color.rgb, gray.rgb);
  color.rgb = (light + color.rgb * base_diffuse_color.a) * base_diffuse_color.rgb;
#endif
#if defined(LIT) && defined(HAS_patternMap)
  vec3 pattern = texture(patternMap, at).rgb;
  vec3 paint = patternColorR.rgb * pattern.r + patternColorG.rgb * pattern.g + patternColorB.rgb * pattern.b;
  float strength = diffuseAlpha * (pattern.r + pattern.g + pattern.b);
#ifdef HAS_patternFactor
  strength *= patternFactor.x;
#endif
  color = vec4(color.rgb + strength * (paint - color.rgb), 1.0);
#endif
#if defined(LIT) && defined(HAS_ambientMap)
  color *= 2.0 * texture(ambientMap, lightUV);
#elif defined(HAS_ambientColor)
  color *= ambientColor;
#endif
#if defined(LIT) && defined(HAS_decalMap)
  vec4 decal = texture(decalMap, lightUV);
#ifdef HAS_decalFactor
  decal.a *= decalFactor.x;
#endif
  color.rgb += decal.a * (decal.rgb - color.rgb);
#endif
#ifdef HAS_diffuseTransform
  color = color * diffuseTransform;
#endif
#ifdef HAS_alphaThreshold
  if (color.a < alphaThreshold.x) discard;
#endif
  return color;
}

vec4 flashing(vec4 color) {
#ifdef FLASH
  color.rgb *= flash.rgb;
#endif
  return color;
}
)";

// The halves are appended because GLSL needs passDiffuse() and diffuse() declared before main()
// calls them.
ShaderText surface(bool isLit, const std::string& vertex, const std::string& fragment) {
  ShaderText text = diffuseShaderText(isLit);
  text.vertex += vertex;
  text.fragment += fragment;
  return text;
}

constexpr const char* kPlace = R"(
void main() {
  passDiffuse();
  gl_Position = worldToScreen * (localToWorld * vec4(position, 1.0));
}
)";

// facing is near 1 where the surface looks at the camera and 0 at the silhouette. Ordinary paint
// gets its rim from the opposite: 0.4 at facing 0, nothing at 1. With SPECULAR, pulse swings
// between 0.1 and 1.5 about once in 967 ms, and the fifth power makes the gleam narrow and bright.
// The max() calls matter because pow() is undefined for a negative base. shadowmapScale holds an
// origin in xy and a factor per axis in zw; the second coordinate is flipped.
constexpr const char* kRimVertex = R"(
out float rim;
out float gleam;
#ifdef HAS_shadowmap
out vec2 shadowUV;
#endif
void main() {
  passDiffuse();
  vec4 world = localToWorld * vec4(position, 1.0);
  vec3 view = normalize(cameraPosition.xyz - world.xyz);
  float facing = dot(view, mat3(localToWorld) * normal);
#ifdef SPECULAR
  facing = clamp(facing, 0.0, 1.0);
  float pulse = 0.8 + 0.7 * sin(0.0065 * time.x);
  gleam = 1.8 * pow(max(facing * pulse, 0.0), 5.0);
  rim = 1.8 * facing;
#else
  gleam = 0.0;
  rim = 0.4 * pow(max(1.0 - facing, 0.0), 2.85);
#endif
#ifdef HAS_shadowmap
  shadowUV = vec2((world.x - shadowmapScale.x) * shadowmapScale.z, 1.0 - (world.z - shadowmapScale.y) * shadowmapScale.w);
#endif
  gl_Position = worldToScreen * world;
}
)";

constexpr const char* kRimFragment = R"(
in float rim;
in float gleam;
#ifdef HAS_shadowmap
in vec2 shadowUV;
#endif
void main() {
  vec4 color = flashing(diffuse(mainUV));
#ifdef SPECULAR
#ifdef HAS_base_spec_color
  vec4 metal = base_spec_color;
#else
  vec4 metal = vec4(0.8505882352941176, 0.751764705882353, 0.47647058823529415, 1.0);
#endif
  float mirror = clamp(diffuseAlpha - 0.5, 0.0, 1.0) * 2.0;
  color += metal * (gleam * mirror + rim * diffuseAlpha);
#else
  color += rim * diffuseAlpha;
#endif
#ifdef HAS_shadowmap
  color *= 0.8 + 0.4 * texture(shadowmap, shadowUV).g;
#endif
  pixel = vec4(flashing(color).rgb, 1.0);
}
)";

ShaderText tank(bool isLit) {
  ShaderText text = surface(isLit, kRimVertex, kRimFragment);
  text.inputs.push_back({VertexComponent::NORMAL, "vec3 normal", {}});
  text.properties.push_back({Property::base_spec_color, Kind::Vector4});
  text.properties.push_back({Property::shadowmap, Kind::Texture});
  // Only the SPECULAR branch reads the time, so other tanks are spared the upload in each frame.
  text.usesTime = SPECULAR;
  return text;
}

}  // namespace

// Lists what the shared GLSL reads. A property that the text uses has to be listed here, or by the
// caller as tank() does, to be declared at all.
ShaderText diffuseShaderText(bool isLit) {
  ShaderText text;
  text.inputs = {
      {VertexComponent::XYZ, "vec3 position", {}},
      {VertexComponent::UV, "vec2 uv", {Property::diffuseMap, Property::alphaMap, Property::patternMap}},
      {VertexComponent::ST, "vec2 st", {Property::ambientMap, Property::decalMap}},
  };
  text.properties = {
      {Property::diffuseMap, Kind::Texture},
      {Property::diffuseColor, Kind::Vector4},
      {Property::uvScale, Kind::Vector2},
      {Property::uvOffset, Kind::Vector2},
      {Property::base_diffuse_color, Kind::Vector4},
      {Property::gray, Kind::Vector4},
      {Property::ambientColor, Kind::Vector4},
      {Property::diffuseTransform, Kind::Matrix},
      {Property::alphaThreshold, Kind::Float},
  };
  // Unlit text leaves these out of the list, so their HAS_ names stay undefined even when the mesh
  // has the values.
  if (isLit) {
    text.properties.insert(text.properties.end(), {
                                                      {Property::alphaMap, Kind::Texture, &kPlain},
                                                      {Property::patternMap, Kind::Texture},
                                                      {Property::patternColorR, Kind::Vector4},
                                                      {Property::patternColorG, Kind::Vector4},
                                                      {Property::patternColorB, Kind::Vector4},
                                                      {Property::patternFactor, Kind::Float},
                                                      {Property::ambientMap, Kind::Texture},
                                                      {Property::decalMap, Kind::Texture},
                                                      {Property::decalFactor, Kind::Float},
                                                  });
  } else {
    // Relies on the order above: ST is the last input and UV the second. Without the alpha and
    // pattern maps, only the diffuse map still needs uv.
    text.inputs.pop_back();
    text.inputs[1].neededBy = {Property::diffuseMap};
  }
  // The position in this list is the bit number, so it must follow enum Switch: FLASH is bit 0 and
  // SPECULAR bit 1.
  text.switches = {"FLASH", "SPECULAR"};
  // LIT has to stand first, because the shared pieces test it from their opening lines.
  const char* lit = isLit ? "#define LIT\n" : "";
  text.vertex = std::string(lit) + kDiffuseVertex;
  text.fragment = std::string(lit) + kDiffuseFragment;
  return text;
}

// These bits choose the variant, so a mesh needs another program when boomTime rises above zero or
// falls back. Only an enable_specular of exactly 1 counts.
uint32_t BasicShader::switches(const PropertyBindings& mesh, const PropertyBindings& scene) const {
  uint32_t found = 0;
  if (scene.number(Property::boomTime, 0) > 0) found |= FLASH;
  if (mesh.number(Property::enable_specular, 0) == 1) found |= SPECULAR;
  return found;
}

// Built on the first call and kept until the program ends, so references and pointers into it stay
// valid.
const ShaderText& BasicShader::text() const {
  static const ShaderText text = surface(true, kPlace, "void main() { pixel = flashing(diffuse(mainUV)); }\n");
  return text;
}

const ShaderText& UnlitShader::text() const {
  static const ShaderText text = surface(false, kPlace, "void main() { pixel = flashing(diffuse(mainUV)); }\n");
  return text;
}

// Fog is worked out per vertex and interpolated. With a start of 100 and a factor of 0.01, depth
// 150 gives 0.5, and from 170 on it stays at 0.7. The flash comes after the mixing and so
// brightens the fog too; the output alpha is 1.
const ShaderText& BasicFogShader::text() const {
  static const ShaderText text = surface(true, R"(
out float fog;
void main() {
  passDiffuse();
  vec4 world = localToWorld * vec4(position, 1.0);
  float depth = (worldToView * world).z;
  fog = min(clamp((depth - fogRange.x) * fogRange.y, 0.0, 1.0), 0.7);
  gl_Position = worldToScreen * world;
}
)",
                                         R"(
in float fog;
void main() {
  vec3 color = clamp(mix(diffuse(mainUV).rgb, fogColor.rgb, fog), 0.0, 1.0);
  pixel = flashing(vec4(color, 1.0));
}
)");
  return text;
}

// Does not call the base method, so the mesh's own layer, blending and culling have no effect on
// tanks. The compare mode must be set because ShaderSettings starts with Equal, and it is read()
// that would make it Always.
void RimShader::initializeSettings(const PropertyBindings&, ShaderSettings& settings) const {
  settings.layer = 11;
  settings.stencilCompareMode = CompareMode::Always;
}

const ShaderText& RimShader::text() const {
  static const ShaderText text = tank(true);
  return text;
}

const ShaderText& UnlitRimShader::text() const {
  static const ShaderText text = tank(false);
  return text;
}

// Multiplies the alpha by 0.1 to 0.5 in a cycle of about 1.26 seconds. It skips flashing(), so
// explosions do not tint it.
const ShaderText& AlphaShader::text() const {
  static const ShaderText text = [] {
    auto pulsing = surface(true, kPlace, R"(
void main() {
  pixel = diffuse(mainUV);
  pixel.a *= 0.3 + 0.2 * sin(0.005 * time.x);
}
)");
    // The time is read whatever the switches are, which no single switch bit could express.
    pulsing.usesTime = ShaderText::ALWAYS;
    return pulsing;
  }();
  return text;
}

const ShaderText& ShieldShader::text() const {
  static const ShaderText text = [] {
    auto pulsing = surface(true, R"(
out float radial;
void main() {
  passDiffuse();
  radial = max(0.8, dot(position.xy, position.xy) / 25.0);
  gl_Position = worldToScreen * (localToWorld * vec4(position, 1.0));
}
)",
                           R"(
in float radial;
void main() {
  pixel = diffuse(mainUV);
  float square = radial * radial;
  float light = 0.4 * square;
  pixel.rgb += pixel.rgb * (light * light * light);
  pixel.a *= square * (0.3 + 0.2 * sin(0.005 * time.x));
}
)");
    pulsing.usesTime = ShaderText::ALWAYS;
    return pulsing;
  }();
  return text;
}

// The w of 0.5 doubles the position in the perspective division, so a quad from -0.5 to 0.5 fills
// the target from -1 to 1. The inputs have no neededBy list and are read in any case.
const ShaderText& ScaleViewportPostProcessingShader::text() const {
  static const ShaderText text = {{{VertexComponent::XYZ, "vec3 position", {}}, {VertexComponent::UV, "vec2 uv", {}}},
                                  {{Property::backBuffer, Kind::Texture, &kWhole}},
                                  {},
                                  "out vec2 at;\nvoid main() {\n  at = uv;\n  gl_Position = vec4(position, 0.5);\n}\n",
                                  "in vec2 at;\nvoid main() { pixel = texture(backBuffer, at); }\n"};
  return text;
}

}  // namespace karvo
