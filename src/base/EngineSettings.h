#pragma once

#include <cstdint>

namespace karvo {

// Texture formats, as the settings below, "diffuseFormat" and texture atlases name them.
namespace TextureFormat {
inline constexpr uint32_t PLAIN = 0;
inline constexpr uint32_t COMPRESSED = 1;
inline constexpr uint32_t COMPRESSED_ALPHA = 2;
}  // namespace TextureFormat

// What the whole rendering core reads and nobody owns. Written at start-up, except for
// enableChangeEffect, which a battle clears while it runs.
struct EngineSettings {
  uint32_t textureMaxSize = 4096;  // the largest side of a texture and of the viewport
  uint32_t defaultSamplerFormat = TextureFormat::PLAIN;
  uint32_t defaultAlphaSamplerFormat = TextureFormat::PLAIN;
  bool simpleTransform = true;
  bool enableChangeEffect = true;
  bool byteArrayGpuConstants = true;
  uint32_t debugLevel = 0;  // bit 64: the GPU context checks for errors
  bool isIOSDevice = false;
  bool isAndroidDevice = false;
  bool isMobileDevice() const { return isIOSDevice || isAndroidDevice; }
};

// Those of the running application; made with the values above on first use.
EngineSettings& engineSettings();

// What is drawn in the one scene, from the back to the front.
namespace RenderLayer {
inline constexpr uint32_t MIN_LAYER = 0;
inline constexpr uint32_t BACKGROUND_LAYER = 5;  // the ground of a map
inline constexpr uint32_t NORMAL_LAYER = 10;     // every mesh that names none
inline constexpr uint32_t SKYBOX_LAYER = 15;
inline constexpr uint32_t ALPHA_LAYER = 20;
inline constexpr uint32_t SPRITE3D_LAYER = 30;
inline constexpr uint32_t PARTICLE_LAYER = 40;
inline constexpr uint32_t SPRITE2D_BACKGROUND_LAYER = 50;
inline constexpr uint32_t SPRITE2D_LAYER = 60;
inline constexpr uint32_t SPRITE2D_FOREGROUND_LAYER = 70;
inline constexpr uint32_t SPRITE2D_TOP_LAYER = 80;
inline constexpr uint32_t SPRITE2D_TEXT_LAYER = 90;
inline constexpr uint32_t MAX_LAYER = 0xFFFFFFFF;
}  // namespace RenderLayer

}  // namespace karvo
