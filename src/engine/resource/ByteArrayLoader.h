#pragma once

#include <functional>
#include <memory>
#include <string>

#include "base/Value.h"
#include "engine/resource/ILoader.h"
#include "system/ByteArray.h"
#include "system/Image.h"
#include "system/Xml.h"

namespace karvo {

class Picture;
class TextureResource;

// Parts of the addresses that avatars of social networks come from. Start-up owns one; "" matches none.
struct HeadImageHosts {
  std::string photoSite, graphAddress, imageService, socialDomain;
};

// Keeps the bytes of a file.
class ByteArrayLoader : public ILoader {
 public:
  using Callback = std::function<void(ByteArrayLoader&)>;

  ByteArrayLoader() : ByteArrayLoader("ByteArrayLoader") {}

  // The shared loader of the address, started when it is new. Pictures (".png") get a BitmapDataLoader.
  // Icons may come from the network: they go through the icon cache, always as pictures; meanwhile the
  // replacement shows, and the callback gets the loader that holds the downloaded one.
  static std::shared_ptr<ByteArrayLoader> load(const std::string& url, const std::string& replacement = {},
                                               const Callback& callback = nullptr, bool isIcon = false);
  static std::shared_ptr<ByteArrayLoader> loadXML(const std::string& url, const Callback& callback = nullptr);
  // None, or null, where the bytes are not that.
  static Value getJSON(const Bytes& bytes);
  static Xml getXML(const Bytes& bytes);
  // An avatar of a social network, or the copy of one in the cache.
  static bool isHeadImageUrl(const std::string& url);

  bool isFacebookIcon() const { return isHeadImageUrl(name_); }
  const Bytes& byteArray() const { return bytes_; }  // empty before, and after a failure
  bool hasContent() const override { return isComplete_ && isLoaded_; }

  void startLoad(const std::string& url, int retry = 0) override;
  void dispose() override;

 protected:
  explicit ByteArrayLoader(const std::string& className) : ILoader(className) { refCount = 1; }
  virtual void loaded(Bytes bytes);

  Bytes bytes_;
  bool isLoaded_ = false;
  Handle file_;
};

// Decodes a picture, and makes a texture of it when asked.
class BitmapDataLoader : public ByteArrayLoader {
 public:
  BitmapDataLoader() : ByteArrayLoader("BitmapDataLoader") {}

  // Decodes the bytes of a picture; `complete` or `error` follows. Throws std::invalid_argument when it has one.
  void loadImage(const Bytes& bytes);
  // With premultiplied alpha; empty before it is decoded. `byteArray` holds the file until the listeners
  // of `complete` have run.
  const Image& bitmapData() const;
  // The same pixels for the display list; null before they are decoded.
  const std::shared_ptr<Picture>& picture() const { return picture_; }
  // One texture, filled now or when the picture arrives.
  const std::shared_ptr<TextureResource>& createTextureResource();
  void dispose() override;

 protected:
  void loaded(Bytes bytes) override;

 private:
  std::shared_ptr<Picture> picture_;
  std::shared_ptr<TextureResource> texture_;
  Handle decoding_;
};

}  // namespace karvo
