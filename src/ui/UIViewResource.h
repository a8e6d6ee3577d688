#pragma once

#include <functional>
#include <string>

namespace karvo {

class ByteArrayLoader;

// A file that a view wants before it is built.
struct UIViewResource {
  std::string key;  // under which the view finds it
  std::string url;
  std::string replace_url = {};  // for icons: the local picture to show until the one from the network is there …
  std::function<void(ByteArrayLoader&)> callback = nullptr;  // … which then comes to this function
  bool bIcon = false;                                        // from the cache of network icons
};

}  // namespace karvo
