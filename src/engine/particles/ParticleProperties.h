#pragma once

#include <cstdint>

namespace karvo {

// What a particle's quad looks like, in one word. Baked vertices add their corner, 0 to 3.
namespace ParticleProperties {
inline constexpr uint32_t VERTEX_ID_MASK = 4;  // the word modulo this is the corner
inline constexpr uint32_t LOOP = 8;
inline constexpr uint32_t ORIENTATION_BILLBOARD = 16;        // faces the camera
inline constexpr uint32_t ORIENTATION_FREE = 32;             // lies in the emitter's x-z plane, and turns
inline constexpr uint32_t ORIENTATION_DIRECTION = 64;        // along the speed, turned towards the camera
inline constexpr uint32_t ORIENTATION_DIRECTION_FREE = 128;  // along the speed, whoever looks
inline constexpr uint32_t ORIENTATION_MASK = 240;
inline constexpr uint32_t PIVOT_TOP = 256;
inline constexpr uint32_t PIVOT_BOTTOM = 512;
inline constexpr uint32_t PIVOT_LEFT = 1024;
inline constexpr uint32_t PIVOT_RIGHT = 2048;
inline constexpr uint32_t PIVOT_MASK = 3840;
}  // namespace ParticleProperties

namespace ParticleEmitterType {
inline constexpr uint32_t POINT = 0;
inline constexpr uint32_t ELLIPSOID = 1;
inline constexpr uint32_t DISC = 2;
inline constexpr uint32_t CUBE = 3;  // this and the next emit like a point
inline constexpr uint32_t CYLINDER = 4;
}  // namespace ParticleEmitterType

namespace ParticleAffectorType {
inline constexpr uint32_t GRAVITY = 1;
inline constexpr uint32_t ACCELERATOR = 2;
inline constexpr uint32_t RANDOM = 3;
inline constexpr uint32_t VORTEX = 4;
}  // namespace ParticleAffectorType

// Effects count frames of their own, whatever the game's rate is.
namespace ParticleTime {
inline constexpr double SEC2FRAME = 30;
inline constexpr double FRAME2SEC = 1 / SEC2FRAME;
inline constexpr double FRAME_DEVIATION = 0.01;  // seconds that a frame may come early
inline constexpr int MAX_FRAMES = 18000;         // ten minutes: what files may ask for
}  // namespace ParticleTime

}  // namespace karvo
