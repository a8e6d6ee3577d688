#pragma once

#include <string>
#include <vector>

#include "ui/UIViewContainer.h"

namespace karvo {

class AtlasTextureResource;

// A screen ("sprite" and "layout" in layouts): it owns the atlases that its images are cut from. A pop-up
// hangs itself below the window when it is displayed.
class UISprite : public UIViewContainer {
 public:
  static constexpr uint32_t NO_LAYER = 0xFFFFFFFF;

  UISprite();

  bool isPop = false;

  // Images ask the nearest screen first, and there the atlases in this order.
  using Atlases = std::vector<std::shared_ptr<AtlasTextureResource>>;
  Atlases atlasTextureResourceVector;
  void addAtlasTextureRes(const Value& description, const std::string& texturePath, uint32_t format = 0,
                          uint32_t renderLayer = NO_LAYER);
  // The description by its address; it is loaded here.
  void addAtlasTextureRes(const std::string& descriptionUrl, const std::string& texturePath, uint32_t format = 0,
                          uint32_t renderLayer = NO_LAYER);

  void dispose() override;
  void setFromXml(const XmlNode& layout) override;
  void display() override;
  void dismiss() override;
  void onloadResourcesCompleted() override;
};

// The first atlas with the frame, from the screens above the view up to the window's shared ones; or null.
std::shared_ptr<AtlasTextureResource> findAtlas(const UIView& view, const std::string& frameName);

}  // namespace karvo
