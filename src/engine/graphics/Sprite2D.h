#pragma once

#include <glm/vec4.hpp>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

#include "base/Rectangle.h"
#include "engine/scene/Mesh.h"

namespace karvo {

class AtlasTextureResource;
class SpriteBatch;
class TextureResource;

// A picture of the interface, drawn on the GPU in screen pixels from the top left. Neighbours that share
// texture and material are drawn together. Without `useVisibility` it ignores alpha, rotation and wipes.
//
// Materials of sprites are read for "blending", "layer", "diffuseFormat" and their colour matrix.
class Sprite2D : public Mesh {
 public:
  explicit Sprite2D(double x = 0, double y = 0, double width = 128, double height = 128,
                    std::shared_ptr<TextureResource> texture = nullptr, bool useVisibility = false,
                    const Properties* properties = nullptr);

  static std::shared_ptr<Sprite2D> createFromTextureResource(std::shared_ptr<TextureResource> texture, double x = 0,
                                                             double y = 0, bool useVisibility = false);
  // Throws std::invalid_argument where the atlas has no such frame.
  static std::shared_ptr<Sprite2D> createFromAtlasTextureResource(const AtlasTextureResource& atlas,
                                                                  std::string_view frameName, double x = 0,
                                                                  double y = 0, bool useVisibility = false,
                                                                  std::string_view cut = {}, double cutX = 0,
                                                                  double cutY = 0, bool noFixd = false);
  // Shows another frame at the same size.
  static void setAtlasFrame(Sprite2D& sprite, const AtlasTextureResource& atlas, std::string_view frameName);
  // Shows the frame at its own size, cut to the design screen: on the side named by `cut` ("left", "right",
  // "up", "down"), else evenly.
  static void setAtlasFrameDependsDevice(Sprite2D& sprite, const AtlasTextureResource& atlas,
                                         std::string_view frameName, std::string_view cut = {}, double cutX = 0,
                                         double cutY = 0, bool noFixd = false);

  // The shown part of the texture, in pixels of an image of that size. Undoes flips and repeats.
  void setFrame(double x, double y, double width, double height, double imageWidth, double imageHeight);
  double frameWidth() const { return frame_.width; }
  double frameHeight() const { return frame_.height; }
  const glm::vec4& uMultipy() const { return u_; }
  const glm::vec4& vMultipy() const { return v_; }

  double x() const { return rectangle_.x; }
  double y() const { return rectangle_.y; }
  double width() const { return width_; }  // also while it is hidden
  double height() const { return height_; }
  void setX(double x) { setArea(x, rectangle_.y, width_, height_); }
  void setY(double y) { setArea(rectangle_.x, y, width_, height_); }
  void setWidth(double width) { setArea(rectangle_.x, rectangle_.y, width, height_); }
  void setHeight(double height) { setArea(rectangle_.x, rectangle_.y, width_, height); }
  void setArea(double x, double y, double width, double height);
  Rectangle area() const { return {rectangle_.x, rectangle_.y, width_, height_}; }
  Rectangle rotatedArea() const;
  // x, y, width, height as drawn: without size while hidden.
  const Rectangle& rectangle() const { return rectangle_; }

  double alpha() const { return visibility_.w; }
  void setAlpha(double alpha);
  double rotate() const { return visibility_.z; }
  void setRotate(double radians);  // about its centre, counter-clockwise
  // The left part of the picture; 1 is all of it.
  double horizontalPercent() const { return horizontalPercent_; }
  void setHorizontalPercent(double percent);
  // The lower part.
  double verticalPercent() const { return verticalPercent_; }
  void setVerticalPercent(double percent);
  // The sprite covers only a share of its picture, from the left and from the top, instead of squeezing all of it.
  void setCovered(double width, double height);
  // Right and lower wipe limits in texture coordinates, rotation, alpha.
  const glm::vec4& visibility() const { return visibility_; }

  // Shows the whole texture so many times; 1 is once.
  void repeatU(double times);
  void repeatV(double times);
  void filpU(bool flip);
  void filpV(bool flip);

  // Draws only what lies in the area, in screen pixels.
  void setMask(double x, double y, double width, double height);
  void clearMask();
  // The mask in texture coordinates: left, top, right, bottom.
  const glm::vec4& realMask() const { return realMask_; }

  void disable(bool isGrey);  // grey, as buttons that cannot be used
  const std::shared_ptr<TextureResource>& diffuseMap() const { return texture_; }
  void setDiffuseMap(std::shared_ptr<TextureResource> texture);
  uint32_t layer() const;
  void setLayer(uint32_t layer);
  void setToBackground();
  void setToForeground();

  // The texture belongs to others.
  void dispose() override {}

 protected:
  NodePtr cloneNode() const override;
  void visibilityUpdated() override { updateShown(); }

 private:
  friend class SpriteBatch;
  // Only what really differs is written to the GPU again.
  template <class T>
  void change(T& field, const std::type_identity_t<T>& value) {
    if (field == value) return;
    field = value;
    isChanged_ = true;
  }
  void updateMask();
  void updateShown();

  std::shared_ptr<TextureResource> texture_;
  Rectangle rectangle_;
  double width_, height_;
  Rectangle frame_;
  double imageWidth_ = 1, imageHeight_ = 1;
  double horizontalPercent_ = 1, verticalPercent_ = 1;
  double coveredWidth_ = 1, coveredHeight_ = 1;
  glm::vec4 u_{1, 0, 0, 0}, v_{0, 1, 0, 0};
  glm::vec4 visibility_{1, 1, 0, 1};
  glm::vec4 realMask_;
  std::optional<Rectangle> mask_;
  bool useVisibility_;
  bool hasMask_ = false;  // a mask was set once
  bool isInMask_ = true;  // something of it lies inside
  bool isRepeating_ = false;
  bool isFlippedU_ = false, isFlippedV_ = false;
  bool isGrey_ = false;
  bool isChanged_ = true;  // since its corners were written
  SpriteBatch* batch_ = nullptr;
  size_t batchIndex_ = 0;
};

}  // namespace karvo
