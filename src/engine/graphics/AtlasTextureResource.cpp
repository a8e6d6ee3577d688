/*
 * Joins an atlas texture with the named frames of its JSON description and turns a frame into
 * texture coordinates. The texture is requested on construction; the description is read at once
 * if it is at hand, otherwise when its loader completes. Until `read` has succeeded the image size
 * is 0, isReady is false and lookups give null or zeros. Lookups by name all go through findFrame.
 */
#include "engine/graphics/AtlasTextureResource.h"

#include "base/Log.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/resource/ByteArrayLoader.h"
#include "engine/resource/TextureLoader.h"
#include "engine/scene/Animation.h"

namespace karvo {

AtlasTextureResource::AtlasTextureResource(const Value& description, const std::string& texturePath, uint32_t format,
                                           bool mipmap, uint32_t layer, std::string userData)
    : texture_(TextureLoader::load(texturePath, mipmap)),
      format_(format),
      layer_(layer),
      userData_(std::move(userData)),
      isCompressed_(texturePath.find(".atf") != std::string::npos) {
  // Anything but an object leaves the atlas not ready. The constructor that takes a URL relies on
  // this when it passes an empty Value.
  if (description.isObject()) read(description);
}

AtlasTextureResource::AtlasTextureResource(const std::string& description, const std::string& texturePath,
                                           uint32_t format, bool mipmap, uint32_t layer, std::string userData)
    : AtlasTextureResource(Value(), texturePath, format, mipmap, layer, std::move(userData)) {
  auto loader = ByteArrayLoader::load(description);
  // A loader that has already completed is read directly and no listener is added. If it completed
  // without content, the atlas stays not ready.
  if (loader->isComplete()) {
    if (loader->hasContent()) read(ByteArrayLoader::getJSON(loader->byteArray()));
    return;
  }
  // The callback captures a bare `this`, so the atlas must still exist at the same address when it
  // runs. The handle is a member for that time and is released after the first call.
  onDescription_ = loader->complete.add([this](ILoader& done) {
    read(ByteArrayLoader::getJSON(static_cast<ByteArrayLoader&>(done).byteArray()));
    onDescription_.reset();
  });
}

// Missing members read as 0, so an incomplete frame entry gives an empty rectangle and no error.
void AtlasTextureResource::read(const Value& description) {
  auto rectangle = [](const Value& value) {
    return Rectangle{value["x"].number(), value["y"].number(), value["w"].number(), value["h"].number()};
  };
  imageWidth_ = description["meta"]["size"]["w"].number();
  imageHeight_ = description["meta"]["size"]["h"].number();
  // Written as a negation so that NaN fails too. Returning before the frames are stored means that
  // a frame exists only with a positive image size, which the divisions in getUMultipy and
  // getVMultipy depend on.
  if (!(imageWidth_ > 0 && imageHeight_ > 0)) {
    logError("The description of an atlas does not tell its size.");
    imageWidth_ = imageHeight_ = 0;
    return;
  }
  // If a name occurs twice, the later frame replaces the earlier one.
  for (auto& [name, value] : description["frames"].object()) {
    frames_[name] = {rectangle(value["frame"]), value["sourceSize"]["w"].number(), value["sourceSize"]["h"].number()};
  }
}

const AtlasTextureResource::Frame* AtlasTextureResource::findFrame(std::string_view name) const {
  // The transparent hash and comparison allow the search by string_view without building a
  // std::string.
  auto found = frames_.find(name);
  return found == frames_.end() ? nullptr : &found->second;
}

const Rectangle* AtlasTextureResource::getFrame(std::string_view name) const {
  auto* frame = findFrame(name);
  return frame ? &frame->frame : nullptr;
}

double AtlasTextureResource::getFrameWidth(std::string_view name) const {
  auto* frame = findFrame(name);
  return frame ? frame->sourceWidth : 0;
}

double AtlasTextureResource::getFrameHeight(std::string_view name) const {
  auto* frame = findFrame(name);
  return frame ? frame->sourceHeight : 0;
}

glm::vec4 AtlasTextureResource::getUMultipy(std::string_view name) const {
  auto* frame = getFrame(name);
  // Scale in x, offset in z. In an atlas 1024 wide, a frame at x 256 with width 128 gives 0.125
  // and 0.25, so u runs from 0.25 to 0.375.
  return frame ? glm::vec4(frame->width / imageWidth_, 0, frame->x / imageWidth_, 0) : glm::vec4(0);
}

glm::vec4 AtlasTextureResource::getVMultipy(std::string_view name) const {
  auto* frame = getFrame(name);
  // The scale is in the second component here because v follows cy.
  return frame ? glm::vec4(0, frame->height / imageHeight_, frame->y / imageHeight_, 0) : glm::vec4(0);
}

// For 2000 ms the alpha keys are 1 at 0, 1 at 2000 and 0 at 2500, and the visible timeline gets
// 2500 too. Each call adds another controller to the sprite.
void AtlasTextureResource::createShowTime(Sprite2D& sprite, double milliseconds) const {
  constexpr double kFade = 500;
  double end = milliseconds + kFade;
  std::vector<std::shared_ptr<Timeline>> timelines = {
      std::make_shared<ScalarTimeline>("alpha", std::vector<double>{0, milliseconds, end},
                                       std::vector<double>{1, 1, 0}),
      std::make_shared<BoolenTimeline>("visible", static_cast<uint32_t>(end), std::vector<bool>{true, false})};
  sprite.addController(std::make_shared<AnimationController>(std::move(timelines)));
}

}  // namespace karvo
