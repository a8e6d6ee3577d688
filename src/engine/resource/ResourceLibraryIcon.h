#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/resource/ByteArrayLoader.h"

namespace karvo {

class NetCacheFileList;

// The cache of pictures and XML files that may come from the network. Downloaded pictures stay on disk.
class ResourceLibraryIcon {
 public:
  using Callback = ByteArrayLoader::Callback;

  static ResourceLibraryIcon* instance();  // made on first use
  ResourceLibraryIcon();
  ~ResourceLibraryIcon();

  // Counts one user more. While the address is being downloaded, the callback waits for it.
  std::shared_ptr<ByteArrayLoader> getItem(const std::string& url, const Callback& callback = nullptr);
  // Throws std::invalid_argument for an address that is taken.
  std::shared_ptr<ByteArrayLoader> addItem(const std::string& url, std::shared_ptr<ByteArrayLoader> loader,
                                           const std::string& replaceUrl = {}, const Callback& callback = nullptr);
  std::shared_ptr<ByteArrayLoader> addXMLItem(const std::string& url, std::shared_ptr<ByteArrayLoader> loader,
                                              const Callback& callback = nullptr);
  // Counts one user less; the loader goes with the last one, or when forced.
  void removeItem(const std::string& url, bool force = false, bool dispose = true);
  void removeAllItems(const std::vector<std::string>& exclude = {}, bool force = false);

  bool isInNetIconInfo(const std::string& url) const { return downloads_.count(url) > 0; }
  size_t remainXmlNetImage() const;  // callers waiting for something other than an avatar

 private:
  struct Item {
    std::shared_ptr<ByteArrayLoader> loader;
    Handle onComplete, onError;
  };
  struct Download {
    std::shared_ptr<ByteArrayLoader> loader;
    Callback callback;
    Handle onComplete, onError;
  };
  struct Waiting {
    std::string url;
    Callback callback;
  };

  void start(const std::string& url, const std::string& path);
  void download(const std::string& url, std::shared_ptr<ByteArrayLoader> loader, const Callback& callback);
  void downloaded(const std::string& url);
  void popBatRes(ByteArrayLoader& result, const std::string& url);

  std::map<std::string, Item> items_;
  std::map<std::string, Download> downloads_;
  std::vector<Waiting> batlist_;
  std::unique_ptr<NetCacheFileList> files_;
};

}  // namespace karvo
