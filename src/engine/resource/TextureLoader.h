#pragma once

#include <memory>
#include <string>

#include "engine/resource/ILoader.h"
#include "system/ByteArray.h"

namespace karvo {

class TextureResource;

// Fills one texture from a file: a texture file, or a picture.
class TextureLoader : public ILoader {
 public:
  explicit TextureLoader(bool mipmapping = true);
  ~TextureLoader() override;

  // The texture of the shared loader of the address, started when it is new.
  static std::shared_ptr<TextureResource> load(const std::string& url, bool mipmapping = true);
  // A texture from the content of a file.
  static std::shared_ptr<TextureResource> loadBytes(Bytes bytes, bool mipmapping);
  // Reads the file again into a texture that is in use.
  static void reloadContent(const std::string& url, std::shared_ptr<TextureResource> texture, bool mipmapping = true);

  // There from the start; its content arrives later.
  const std::shared_ptr<TextureResource>& textureResource() const { return texture_; }
  void setTextureResource(std::shared_ptr<TextureResource> texture) { texture_ = std::move(texture); }
  bool hasContent() const override;

  void startLoad(const std::string& url, int retry = 0) override;
  bool reloadLostContext(const std::string& url) override;  // false while it is loading
  // Goes on by itself, even when nobody keeps the loader.
  void loadBytes(Bytes bytes);
  void dispose() override;

 private:
  bool mipmapping_;
  std::shared_ptr<TextureResource> texture_;
  Handle file_, decoding_;
};

}  // namespace karvo
