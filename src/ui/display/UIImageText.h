#pragma once

#include "ui/display/UIText.h"

namespace karvo {

class Sprite2D;
class TextureResource;

// A text that the GPU draws, so that it can lie between pictures ("imagetext"). Its parent must be a UIViewContainer.
class UIImageText : public UIText {
 public:
  ~UIImageText() override;

  // Made when it is first asked for, with the texture.
  const std::shared_ptr<Sprite2D>& sprite2D();
  const std::shared_ptr<TextureResource>& textureResource() { return sprite2D(), texture_; }
  void setRenderLayer(uint32_t value) override;

  void setFromXml(const XmlNode& layout) override;
  void screenAdapt(double ws, double hs) override;
  void addToParent(UIView* parent) override;
  void removeFromParent(bool needDispose = false) override;
  void updatePrimitive() override;
  void dispose() override;

 protected:
  void contentChanged() override { isChanged_ = true; }

 private:
  void draw();

  std::shared_ptr<Sprite2D> sprite_;
  std::shared_ptr<TextureResource> texture_;
  bool isChanged_ = false;
};

// The side of a texture for so many pixels: a power of two, 2048 at most.
int textureSide(double pixels);

}  // namespace karvo
