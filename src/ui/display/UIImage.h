#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "ui/UIView.h"

namespace karvo {

class AnimationController;
class AtlasTextureResource;
class Sprite2D;
class TextureResource;

// Whether the view's alpha reaches its sprite; an animation that runs on the sprite keeps it for itself.
bool canSetAlpha(const UIView& view, const Sprite2D& sprite);
// On whole pixels, so that nothing blurs.
void placeSprite(Sprite2D& sprite, double x, double y, double width, double height);

// A picture that the GPU draws ("image"): a frame of an atlas, a file of its own, or one from the network. Its parent
// must be a UIViewContainer.
//
// To make one in code: set its parent, its `filename` and its size, then createSprite2D, then addToParent.
class UIImage : public UIView {
 public:
  UIImage();
  ~UIImage() override;

  std::string filename;  // the frame's name
  double rotateRadians = 0;

  void createSprite2D(std::string_view cut = {}, double cutX = 0, double cutY = 0,
                      std::shared_ptr<TextureResource> texture = nullptr, bool noFixd = false);
  const std::shared_ptr<Sprite2D>& sprite2D() const { return sprite_; }
  void setSprite2D(std::shared_ptr<Sprite2D> sprite);

  // Another frame, at the same size.
  void setFrame(const std::string& frameName);
  std::shared_ptr<AtlasTextureResource> getAtlasTextureResource(const std::string& frameName) const;

  // The shown part, from the left and from the top; 0.001 to 1.
  double widthPercent() const { return widthPercent_; }
  double heightPercent() const { return heightPercent_; }
  void setWidthPercent(double percent);
  void setHeightPercent(double percent);
  // Repeats the frame over the length.
  void setTiledWidth(double width);
  void setTileHeight(double height);
  // Turns the picture about a point of the screen, counter-clockwise.
  void rotateBy(double angle, double centerX, double centerY);

  // Flashes once.
  void addHLController();
  void playHL(std::function<void()> callback = {});
  void stopHL();
  // Starts whatever animates the picture anew, such as its fading out.
  void restartAnimations();

  // A picture by its address, through the icon cache.
  void loadImage(const std::string& key, const std::string& url);
  void loadNetImage(const std::string& key, const std::string& url) { loadImage(key, url); }

  void setFromXml(const XmlNode& layout) override;
  void addToParent(UIView* parent) override;
  void removeFromParent(bool needDispose = false) override;
  void updatePrimitive() override;
  void dispose() override;
  std::optional<double> tweenField(TweenField field) const override;
  void setTweenField(TweenField field, double value) override;

 private:
  void loadImageCompleted(const std::string& key);
  double missingSize() const;  // by which the screen is larger, in its larger direction

  std::shared_ptr<Sprite2D> sprite_;
  double widthPercent_ = 1, heightPercent_ = 1;
  double showTime_ = 0;  // milliseconds before it fades out; 0 stays
  bool flipU_ = false, flipV_ = false, isTiled_ = false;
  bool coversScreen_ = false;  // grows where the screen is larger
  uint32_t imageLayer_ = 0;    // 0: as the atlas says
  std::string key_;            // of the picture that was asked for last
  bool isAttached_ = false;
  Handle onFileError_;
  std::shared_ptr<AnimationController> highlight_;
  Handle highlightStopped_;
};

}  // namespace karvo
