/*
 * Turns the blend, stencil, compare, culling and format values of GpuTypes.h into the values that
 * OpenGL ES takes. Blend factors and stencil actions have tables in the order of their
 * enumerators; the others have functions that choose case by case. There is no state here.
 */
#pragma once

#include <GLES3/gl3.h>

#include "media/gpu/GpuTypes.h"

// What OpenGL ES calls the values of the GPU layer.
namespace karvo {

// From EXT_clip_control, EXT_texture_filter_anisotropic, EXT_texture_format_BGRA8888 and EXT_texture_compression_s3tc.
inline constexpr GLenum kUpperLeft = 0x8CA2, kZeroToOne = 0x935F;
inline constexpr GLenum kMaxAnisotropy = 0x84FE;
inline constexpr GLenum kBgra = 0x80E1;
inline constexpr GLenum kDxt1 = 0x83F0, kDxt5 = 0x83F3;

// Entry n belongs to the BlendFactor numbered n: OneMinusSourceAlpha is 5, and kBlend[5] is
// GL_ONE_MINUS_SRC_ALPHA. Reordering one side means reordering the other.
inline constexpr GLenum kBlend[] = {
    GL_DST_ALPHA,           GL_DST_COLOR,           GL_ONE,       GL_ONE_MINUS_DST_ALPHA, GL_ONE_MINUS_DST_COLOR,
    GL_ONE_MINUS_SRC_ALPHA, GL_ONE_MINUS_SRC_COLOR, GL_SRC_ALPHA, GL_SRC_COLOR,           GL_ZERO};
inline constexpr GLenum kStencil[] = {GL_DECR,   GL_DECR_WRAP, GL_INCR,    GL_INCR_WRAP,
                                      GL_INVERT, GL_KEEP,      GL_REPLACE, GL_ZERO};

// A switch and not a table, because the numbers of CompareMode have gaps between 1 and 30.
inline GLenum compareMode(CompareMode mode) {
  switch (mode) {
    case CompareMode::Never:
      return GL_NEVER;
    case CompareMode::Equal:
      return GL_EQUAL;
    case CompareMode::Greater:
      return GL_GREATER;
    case CompareMode::GreaterEqual:
      return GL_GEQUAL;
    case CompareMode::Less:
      return GL_LESS;
    case CompareMode::LessEqual:
      return GL_LEQUAL;
    case CompareMode::NotEqual:
      return GL_NOTEQUAL;
    case CompareMode::Always:
      break;
  }
  return GL_ALWAYS;
}

// None gives GL_FRONT_AND_BACK just as FrontAndBack does, so the result cannot tell the two apart.
inline GLenum face(Culling culling) {
  return culling == Culling::Front ? GL_FRONT : culling == Culling::Back ? GL_BACK : GL_FRONT_AND_BACK;
}

inline GLenum internalFormat(PixelFormat format) {
  switch (format) {
    case PixelFormat::Red:
      return GL_R8;
    case PixelFormat::Dxt1:
      return kDxt1;
    case PixelFormat::Dxt5:
      return kDxt5;
    case PixelFormat::Etc2:
      return GL_COMPRESSED_RGB8_ETC2;
    case PixelFormat::Etc2Alpha:
      return GL_COMPRESSED_RGBA8_ETC2_EAC;
    case PixelFormat::Rgba:
      break;
  }
  return GL_RGBA8;
}

inline bool isCompressed(PixelFormat format) { return format != PixelFormat::Rgba && format != PixelFormat::Red; }

}  // namespace karvo
