#pragma once

#include <cstdint>
#include <glm/vec4.hpp>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "base/Rectangle.h"
#include "base/Signal.h"

namespace karvo {

class Sprite2D;
class TextureResource;
class Value;

// A picture that holds many, each a named rectangle in a description beside it.
class AtlasTextureResource {
 public:
  static constexpr uint32_t NO_LAYER = 0xFFFFFFFF;

  struct Frame {
    Rectangle frame;  // in the atlas image
    double sourceWidth = 0, sourceHeight = 0;
  };

  // `description` is the URL of a JSON file, or the parsed JSON itself.
  AtlasTextureResource(const std::string& description, const std::string& texturePath, uint32_t format,
                       bool mipmap = false, uint32_t layer = NO_LAYER, std::string userData = {});
  AtlasTextureResource(const char* description, const std::string& texturePath, uint32_t format, bool mipmap = false,
                       uint32_t layer = NO_LAYER, std::string userData = {})
      : AtlasTextureResource(std::string(description), texturePath, format, mipmap, layer, std::move(userData)) {}
  AtlasTextureResource(const Value& description, const std::string& texturePath, uint32_t format, bool mipmap = false,
                       uint32_t layer = NO_LAYER, std::string userData = {});

  // False until the description has arrived.
  bool isReady() const { return imageWidth_ > 0; }
  // All frames by their names, or null until then.
  const auto* atlasDescription() const { return isReady() ? &frames_ : nullptr; }
  bool hasFrame(std::string_view name) const { return findFrame(name) != nullptr; }
  const Frame* findFrame(std::string_view name) const;
  const Rectangle* getFrame(std::string_view name) const;  // null for a name without one
  double getFrameWidth(std::string_view name) const;       // of the image that the frame was made from
  double getFrameHeight(std::string_view name) const;
  double imageWidth() const { return imageWidth_; }
  double imageHeight() const { return imageHeight_; }
  // u = U.x * cx + U.y * cy + U.z for a corner (cx, cy) of 0 to 1; v likewise. Zero without such a frame.
  glm::vec4 getUMultipy(std::string_view name) const;
  glm::vec4 getVMultipy(std::string_view name) const;

  const std::shared_ptr<TextureResource>& textureResource() const { return texture_; }
  uint32_t format() const { return format_; }
  void setFormat(uint32_t format) { format_ = format; }
  uint32_t layer() const { return layer_; }
  const std::string& userData() const { return userData_; }
  void setUserData(std::string data) { userData_ = std::move(data); }
  // Compressed texture files hold straight alpha.
  bool premultipliedAlpha() const { return !isCompressed_; }

  // Gives the sprite an animation that shows it so long, then fades it out in half a second and hides it.
  void createShowTime(Sprite2D& sprite, double milliseconds) const;

 private:
  void read(const Value& description);

  struct Hash {
    using is_transparent = void;
    size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
  };
  std::unordered_map<std::string, Frame, Hash, std::equal_to<>> frames_;
  double imageWidth_ = 0, imageHeight_ = 0;
  std::shared_ptr<TextureResource> texture_;
  uint32_t format_;
  uint32_t layer_;
  std::string userData_;
  bool isCompressed_;
  Handle onDescription_;
};

}  // namespace karvo
