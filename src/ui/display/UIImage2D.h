#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "ui/UIViewContainer.h"

namespace karvo {

class DisplayBitmap;
class Picture;

// A picture on the display list ("image2d"): one that a view above lends, an icon file, or one from the web. It can
// be cut into nine slices, of which the corners keep their size.
class UIImage2D : public UIViewContainer2D {
 public:
  UIImage2D();
  ~UIImage2D() override;

  const std::string& imagename() const { return imagename_; }
  // Shows the picture that a view above lends under that name.
  void setFileName(const std::string& name);

  // A picture from the web shows the replacement until it has arrived.
  void loadImage(const std::string& key, const std::string& url, const std::string& replaceUrl = {},
                 bool isIcon = false);
  // A clan's flag.
  void loadLegionIcon(uint32_t icon, std::string_view size);

  // "#" and six hexadecimal digits; each channel is multiplied by it.
  void setColor(std::string_view color);
  bool filpu() const;
  bool filpv() const;
  void setFilpu(bool flip);
  void setFilpv(bool flip);
  // The size of pictures that are loaded later, in design units.
  void setXmlWidth(double width);
  void setXmlHeight(double height);
  // Holds the pieces, in design units; lies in the parent's group2D, above the image's own.
  DisplayGroup& sprite() const { return *sprite_; }

  // Where and how large the avatar of a social network is shown, in design units.
  double facebookIconWidth = 0, facebookIconheight = 0, facebookIconX = 0, facebookIconY = 0;

  void setFromXml(const XmlNode& layout) override;
  void addToParent(UIView* parent) override;
  void removeFromParent(bool needDispose = false) override;
  void setScaleX(double scale) override;
  void setScaleY(double scale) override;
  void updatePrimitive() override;
  void resized(double width, double height) override;

 private:
  void setPicture(std::shared_ptr<Picture> picture);
  void layOut(double width, double height);
  void takeSize();
  void loadImageCompleted(const std::string& key);

  std::string imagename_;
  std::shared_ptr<Picture> picture_;
  std::shared_ptr<DisplayGroup> sprite_;
  double shownWidth_ = 0, shownHeight_ = 0;  // in design units
  double xmlWidth_ = 0, xmlHeight_ = 0;      // 0: as the picture is
  bool isSmooth_ = false;                    // enlarged, its dots run into each other
  struct Slices {
    double left = 0, right = 0, top = 0, bottom = 0;
  } slices_;
  struct Span {
    double start, length;
  };
  struct Piece {
    std::shared_ptr<DisplayBitmap> bitmap;
    int column, row;  // 0 the middle, 1 the first, 2 the last
  };
  std::vector<Piece> pieces_;
};

}  // namespace karvo
