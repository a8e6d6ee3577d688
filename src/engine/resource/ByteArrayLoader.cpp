/*
 * Loads files and decodes pictures, one shared loader per address. The static entry points look
 * the address up in a store and add a new loader only where none is known. The file service then
 * delivers the bytes: a plain loader finishes at once, while a picture loader hands them to a
 * decoding task and finishes when the result is back. Content is set before the listeners are
 * told, so they can read it, and disposing drops the running work before the content.
 */
#include "engine/resource/ByteArrayLoader.h"

#include <algorithm>
#include <stdexcept>

#include "base/Application.h"
#include "base/Log.h"
#include "engine/graphics/TextureResource.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/ResourceLibrary.h"
#include "engine/resource/ResourceLibraryIcon.h"
#include "media/display/Picture.h"
#include "system/Json.h"
#include "system/Tasks.h"

namespace karvo {

std::shared_ptr<ByteArrayLoader> ByteArrayLoader::load(const std::string& url, const std::string& replacement,
                                                       const Callback& callback, bool isIcon) {
  if (isIcon) {
    auto& icons = *ResourceLibraryIcon::instance();
    if (auto known = icons.getItem(url, callback)) return known;
    return icons.addItem(url, std::make_shared<BitmapDataLoader>(), replacement, callback);
  }
  auto& library = *ResourceLibrary::instance();
  if (auto known = library.getItemAs<ByteArrayLoader>(url)) return known;
  // "ui/a.png" gives "png" and a picture; "a.PNG" or "a.png?v=1" gives plain bytes. An address
  // without a point is compared whole.
  bool isPicture = url.substr(url.rfind('.') + 1) == "png";  // npos + 1 is 0
  std::shared_ptr<ByteArrayLoader> loader;
  if (isPicture) {
    loader = std::make_shared<BitmapDataLoader>();
  } else {
    loader = std::make_shared<ByteArrayLoader>();
  }
  library.addItem(url, loader);
  return loader;
}

std::shared_ptr<ByteArrayLoader> ByteArrayLoader::loadXML(const std::string& url, const Callback& callback) {
  auto& icons = *ResourceLibraryIcon::instance();
  auto known = icons.getItem(url, callback);
  if (!known) return icons.addXMLItem(url, std::make_shared<ByteArrayLoader>(), callback);
  // A failed load counts as complete too, so the callback has to check hasContent. What it throws
  // is logged, and the caller still gets the loader.
  if (known->isComplete() && callback) {
    try {
      callback(*known);
    } catch (const std::exception& error) {
      logError("A listener for {} failed: {}", url, error.what());
    }
  }
  return known;
}

Value ByteArrayLoader::getJSON(const Bytes& bytes) { return parseJson(textOf(bytes)).value_or(Value()); }
Xml ByteArrayLoader::getXML(const Bytes& bytes) { return parseXml(textOf(bytes)); }

bool ByteArrayLoader::isHeadImageUrl(const std::string& url) {
  // find() reports an empty text at position 0, so without the first check one unset host would
  // make every address an avatar.
  auto has = [&](const std::string& part) { return !part.empty() && url.find(part) != std::string::npos; };
  static const HeadImageHosts standard;
  auto* own = Application::find<HeadImageHosts>();
  const auto& hosts = own ? *own : standard;
  return has(hosts.photoSite) || (has("fbicon") && has(".dat")) || (has(hosts.graphAddress) && has("picture")) ||
         has(hosts.imageService) || (has(hosts.socialDomain) && (has("campus") || has("qzopenapp")));
}

void ByteArrayLoader::startLoad(const std::string& url, int retry) {
  // The name doubles as the mark of a started load. dispose() leaves it set, so a disposed loader
  // refuses a second start as well.
  if (!name_.empty()) throw std::logic_error("A loader loads once.");
  name_ = url;
  auto& files = *AssetFile::instance();
  // The callbacks hold a bare `this`, which is why the guarded handle stays in a member that
  // dispose() resets first. A retry of -1 becomes 0 before the cast, which would otherwise make it
  // 4294967295.
  file_ = files.guard(files.loadFile(
      url, [this](uint32_t, const std::string&, const Bytes& bytes) { loaded(bytes); },
      [this](uint32_t task, const std::string& uri) { fail(task, uri); }, static_cast<uint32_t>(std::max(0, retry))));
}

void ByteArrayLoader::loaded(Bytes bytes) {
  bytes_ = std::move(bytes);
  // Both fields are set before finish(), since listeners may ask hasContent() and byteArray() at
  // once.
  isLoaded_ = true;
  finish();
}

void ByteArrayLoader::dispose() {
  file_.reset();
  ILoader::dispose();
  bytes_ = {};
  isLoaded_ = false;
}

void BitmapDataLoader::loaded(Bytes bytes) {
  bytes_ = std::move(bytes);
  loadImage(bytes_);
}

void BitmapDataLoader::loadImage(const Bytes& bytes) {
  // Only dispose() clears the picture, so after a decoded one this throws until then.
  if (picture_) throw std::invalid_argument("[BitmapDataLoader] [loadImageCompleteHandler] error!");
  // The task owns a copy of the bytes, so clearing or replacing the member cannot disturb the
  // decoding.
  decoding_ =
      Tasks::instance()->run<std::optional<Image>>([copy = bytes] { return decodeImage(copy, Alpha::Premultiplied); },
                                                   [this](std::optional<Image> picture) {
                                                     if (!picture) {
                                                       logError("{} is no picture.", name_);
                                                       // The bytes go before the error listeners run, so
                                                       // these find byteArray() empty. The task is 0
                                                       // because no file task failed here; isLoaded_ stays
                                                       // false, and with it hasContent().
                                                       bytes_ = {};
                                                       return fail(0, "");
                                                     }
                                                     picture_ = std::make_shared<Picture>(std::move(*picture));
                                                     isLoaded_ = true;
                                                     // A texture that was asked for before the decoding
                                                     // ended is filled here, ahead of finish(), so
                                                     // listeners of `complete` find its pixels.
                                                     if (texture_)
                                                       texture_->setContentFromBitmapData(bitmapData(), false);
                                                     finish();
                                                     bytes_ = {};
                                                   });
}

const Image& BitmapDataLoader::bitmapData() const {
  static const Image none;
  return picture_ ? picture_->image() : none;
}

const std::shared_ptr<TextureResource>& BitmapDataLoader::createTextureResource() {
  if (!texture_) {
    texture_ = std::make_shared<TextureResource>();
    if (picture_) texture_->setContentFromBitmapData(bitmapData(), false);
  }
  return texture_;
}

void BitmapDataLoader::dispose() {
  decoding_.reset();
  ByteArrayLoader::dispose();
  // Others may share the texture, so it is disposed of itself and not merely let go.
  if (texture_) texture_->dispose();
  texture_ = nullptr;
  picture_ = nullptr;
}

}  // namespace karvo
