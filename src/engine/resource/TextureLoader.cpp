/*
 * Fills a texture on behalf of the resource library. startLoad fetches the file, loadBytes has a
 * task decode it, and the result goes into texture_, which callers may already hold while it is
 * still empty. A failed read or decode ends in fail, a good one in finish. dispose clears
 * texture_, and both loadBytes and the decoding callback check for that before they go on.
 */
#include "engine/resource/TextureLoader.h"

#include "base/EngineSettings.h"
#include "base/Log.h"
#include "base/Reports.h"
#include "engine/graphics/TextureResource.h"
#include "engine/model/TextureFile.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/ResourceLibrary.h"
#include "system/Tasks.h"

namespace karvo {

TextureLoader::TextureLoader(bool mipmapping)
    : ILoader("TextureLoader"), mipmapping_(mipmapping), texture_(std::make_shared<TextureResource>()) {}

TextureLoader::~TextureLoader() = default;

std::shared_ptr<TextureResource> TextureLoader::load(const std::string& url, bool mipmapping) {
  auto& library = *ResourceLibrary::instance();
  // One address has one loader, so a later call gets the same texture and its own mipmapping is
  // ignored.
  auto loader = library.getItemAs<TextureLoader>(url);
  if (!loader) {
    loader = std::make_shared<TextureLoader>(mipmapping);
    library.addItem(url, loader);
  }
  return loader->textureResource();
}

std::shared_ptr<TextureResource> TextureLoader::loadBytes(Bytes bytes, bool mipmapping) {
  auto loader = std::make_shared<TextureLoader>(mipmapping);
  loader->loadBytes(std::move(bytes));
  return loader->textureResource();
}

void TextureLoader::reloadContent(const std::string& url, std::shared_ptr<TextureResource> texture, bool mipmapping) {
  auto& library = *ResourceLibrary::instance();
  if (library.getItemAs<TextureLoader>(url)) library.removeItem(url, false);
  auto loader = std::make_shared<TextureLoader>(mipmapping);
  // Set before addItem, so that the load fills the texture in use and not the empty one that the
  // constructor made.
  loader->setTextureResource(std::move(texture));
  library.addItem(url, loader);
}

bool TextureLoader::hasContent() const { return isComplete_ && texture_ && texture_->width() > 0; }

void TextureLoader::startLoad(const std::string& url, int) {
  isComplete_ = false;
  name_ = url;
  if (texture_) texture_->setTexURL(url);
  auto& files = *AssetFile::instance();
  file_ = files.guard(files.loadFile(
      url, [this](uint32_t, const std::string&, const Bytes& bytes) { loadBytes(bytes); },
      [this](uint32_t task, const std::string& uri) {
        PushServerLog::log("[TextureLoader][loadIoErrorHandler] error:" + uri);
        fail(task, uri);
      }));
}

bool TextureLoader::reloadLostContext(const std::string& url) {
  if (!isComplete_) return false;
  if (texture_) texture_->onLostContext();
  startLoad(url);
  return true;
}

void TextureLoader::loadBytes(Bytes bytes) {
  if (!texture_) return;
  // Decoding takes longer than a frame has time for.
  struct Result {
    TextureFile file;
    std::string error;
  };
  // The task has its own bytes and size limit and hands errors back as text, so it needs nothing
  // of the loader while it runs.
  auto work = [bytes = std::move(bytes), limit = engineSettings().textureMaxSize] {
    Result result;
    try {
      if (isTextureFile(bytes)) {
        result.file = readTextureFile(bytes, limit);
      } else if (auto picture = decodeImage(bytes, Alpha::Premultiplied)) {
        result.file.picture = std::move(*picture);
      } else {
        result.error = "This is no picture.";
      }
    } catch (const std::exception& broken) {
      result.error = broken.what();
    }
    return result;
  };
  // The captured pointer keeps the loader alive until the result is in, as the static loadBytes
  // drops its own at once. lock gives null, not an exception, for a loader that no shared pointer
  // owns.
  decoding_ = Tasks::instance()->run<Result>(std::move(work), [this, alive = weak_from_this().lock()](Result result) {
    if (!texture_) return;
    if (!result.error.empty()) {
      logError("The texture {} cannot be read: {}", name_, result.error);
      fail(0, "");
    } else {
      // The width tells the two cases apart: a picture sets only file.picture and still needs the
      // mipmapping choice.
      if (result.file.width > 0) {
        texture_->setContentFromFile(std::move(result.file));
      } else {
        texture_->setContentFromBitmapData(std::move(result.file.picture), mipmapping_);
      }
      finish();
    }
  });
}

void TextureLoader::dispose() {
  file_.reset();
  decoding_.reset();
  ILoader::dispose();
  if (texture_) texture_->dispose();
  texture_ = nullptr;
}

}  // namespace karvo
