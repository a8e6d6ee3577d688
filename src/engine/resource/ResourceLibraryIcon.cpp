#include "engine/resource/ResourceLibraryIcon.h"

#include <algorithm>
#include <stdexcept>

#include "base/Application.h"
#include "base/Graveyard.h"
#include "base/Reports.h"
#include "base/ZQUtility.h"
#include "engine/resource/NetCacheFileList.h"
#include "engine/resource/ResourceLibrary.h"

namespace karvo {

namespace {
constexpr const char* kEmptyPicture = "assets/baseui/friend/net_empty.png";
constexpr int kAttempts = 3;
constexpr size_t kMostWaiting = 20;

// Only the text is lowered, so the part must be given in lower case. It may stand anywhere in the
// text.
bool has(const std::string& text, std::string_view part) {
  return ZQUtility::lowerCase(text).find(part) != std::string::npos;
}
bool isFromNetwork(const std::string& url) { return has(url, "http://"); }

}  // namespace

ResourceLibraryIcon* ResourceLibraryIcon::instance() {
  auto* application = Application::current();
  return application ? &application->ensure<ResourceLibraryIcon>() : nullptr;
}

ResourceLibraryIcon::ResourceLibraryIcon() : files_(std::make_unique<NetCacheFileList>()) {}
ResourceLibraryIcon::~ResourceLibraryIcon() = default;

std::shared_ptr<ByteArrayLoader> ResourceLibraryIcon::getItem(const std::string& url, const Callback& callback) {
  auto found = items_.find(url);
  if (found == items_.end()) return nullptr;
  auto& loader = found->second.loader;
  // The count goes up first: during a download a rise from 1 to 2 queues the callback, one from 0
  // to 1 does not. Otherwise the callback is neither kept nor called here.
  if (++loader->refCount > 1 && isInNetIconInfo(url)) batlist_.push_back({url, callback});
  return loader;
}

std::shared_ptr<ByteArrayLoader> ResourceLibraryIcon::addItem(const std::string& url,
                                                              std::shared_ptr<ByteArrayLoader> loader,
                                                              const std::string& replaceUrl, const Callback& callback) {
  if (items_.count(url)) throw std::invalid_argument("[ResourceLibrary][additem] _loaderTable[url] != undefined");
  items_[url].loader = loader;
  bool isOutside = isFromNetwork(url);
  std::string cached = isOutside ? files_->getCacheFile(url) : "";
  // Without a callback there is no background download: the loader then reads the network address
  // itself through start.
  bool isDownload = isOutside && cached.empty() && callback;
  if (loader->isComplete()) {
    loader->refCount = 1;
  } else if (!cached.empty()) {
    start(url, cached);
  } else if (isDownload) {
    start(url, replaceUrl.empty() ? kEmptyPicture : replaceUrl);
  } else {
    start(url, url);
  }
  if (isDownload) download(url, std::make_shared<BitmapDataLoader>(), callback);
  return loader;
}

std::shared_ptr<ByteArrayLoader> ResourceLibraryIcon::addXMLItem(const std::string& url,
                                                                 std::shared_ptr<ByteArrayLoader> loader,
                                                                 const Callback& callback) {
  if (items_.count(url)) throw std::invalid_argument("[ResourceLibrary][additem] _loaderTable[url] != undefined");
  items_[url].loader = loader;
  std::string cached = isFromNetwork(url) ? files_->getCacheFile(url) : "";
  if (loader->isComplete()) {
    loader->refCount = 1;
  } else if (isFromNetwork(url) && cached.empty()) {
    // The given loader does the download itself, so there is nothing to swap later. The callback
    // is used in this branch alone.
    download(url, loader, callback);
  } else {
    start(url, cached.empty() ? url : cached);
  }
  return loader;
}

void ResourceLibraryIcon::start(const std::string& url, const std::string& path) {
  auto& item = items_[url];
  item.onComplete = item.loader->complete.add([](ILoader& loader) { ResourceLibrary::upload(loader); });
  item.loader->startLoad(path);
}

void ResourceLibraryIcon::download(const std::string& url, std::shared_ptr<ByteArrayLoader> loader,
                                   const Callback& callback) {
  auto& entry = downloads_[url];
  entry.loader = std::move(loader);
  entry.callback = callback;
  entry.onComplete = entry.loader->complete.add([this, url](ILoader&) { downloaded(url); });
  entry.onError = entry.loader->error.add([this, url](ILoader& failed, uint32_t, const std::string&) {
    auto found = downloads_.find(url);
    if (found == downloads_.end()) return;
    // Buried before the entry goes, because this handler is called by that very loader.
    Graveyard::bury(found->second.loader);
    downloads_.erase(found);
    // A file without a stand-in would be handed out as an empty success.
    auto item = items_.find(url);
    // Holds for XML, where item and download share the loader. A picture's item has a different
    // one and stays.
    if (item != items_.end() && item->second.loader.get() == &failed) items_.erase(item);
  });
  entry.loader->startLoad(url, kAttempts);
}

void ResourceLibraryIcon::downloaded(const std::string& url) {
  auto found = downloads_.find(url);
  if (found == downloads_.end()) return;
  auto done = std::move(found->second);
  // Taken out before the callbacks run, so isInNetIconInfo is false by then and a callback may
  // download the same address again.
  downloads_.erase(found);
  if (!has(url, ".xml")) {
    files_->addFile(url, done.loader->byteArray(), ByteArrayLoader::isHeadImageUrl(url));
    // Makes the item anew if it was removed during the download.
    auto& item = items_[url];
    if (item.loader && item.loader != done.loader) {
      item.loader->dispose();
      Graveyard::bury(item.loader);
    }
    item = {done.loader, {}, {}};
  }
  if (done.callback) {
    try {
      done.callback(*done.loader);
    } catch (const std::exception& error) {
      PushServerLog::log("[callback exception]Load net res:" + done.loader->name() + " " + error.what());
    }
  }
  popBatRes(*done.loader, url);
  ResourceLibrary::upload(*done.loader);
}

void ResourceLibraryIcon::popBatRes(ByteArrayLoader& result, const std::string& url) {
  // Works on a moved list, so a callback that calls getItem can add to batlist_ without disturbing
  // the loop.
  auto waiting = std::move(batlist_);
  batlist_.clear();
  for (auto& one : waiting) {
    if (one.url != url) {
      batlist_.push_back(std::move(one));
      continue;
    }
    try {
      if (one.callback) one.callback(result);
    } catch (const std::exception& error) {
      PushServerLog::log("[callback exception]Load net res:" + url + " " + error.what());
    }
  }
  // With 20 left over the list is kept; with 21 all of it is dropped and those callbacks are not
  // called.
  if (batlist_.size() > kMostWaiting) batlist_.clear();
}

void ResourceLibraryIcon::removeItem(const std::string& url, bool force, bool dispose) {
  auto found = items_.find(url);
  if (found == items_.end()) return;
  // A count of 1 falls to 0 and the item stays; the next call finds 0 and removes it.
  if (found->second.loader->refCount > 0 && !force) {
    --found->second.loader->refCount;
    return;
  }
  auto loader = std::move(found->second.loader);
  items_.erase(found);
  if (dispose) loader->dispose();
  Graveyard::bury(loader);
}

void ResourceLibraryIcon::removeAllItems(const std::vector<std::string>& exclude, bool force) {
  std::vector<std::string> urls;
  for (auto& [url, item] : items_) {
    if (std::find(exclude.begin(), exclude.end(), url) == exclude.end()) urls.push_back(url);
  }
  // Without force, an item whose count is above 0 loses one user and stays.
  for (auto& url : urls) removeItem(url, force);
  files_->clearHit();
}

size_t ResourceLibraryIcon::remainXmlNetImage() const {
  return static_cast<size_t>(std::count_if(batlist_.begin(), batlist_.end(),
                                           [](auto& one) { return !ByteArrayLoader::isHeadImageUrl(one.url); }));
}

}  // namespace karvo
