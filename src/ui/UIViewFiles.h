#pragma once

#include <list>
#include <map>

#include "engine/resource/ByteArrayLoader.h"
#include "media/display/Picture.h"
#include "ui/UIView.h"

namespace karvo {

// What a view loads and lends; most views have none.
struct UIView::Files {
  struct Load {
    std::function<void()> callback;
    std::map<const ILoader*, std::pair<Handle, Handle>> hooks;  // what is still loading
  };
  std::map<std::string, std::shared_ptr<ByteArrayLoader>, std::less<>> loaders;
  std::list<Load> loads;
  std::map<std::string, PicturePtr, std::less<>> pictures;
};

}  // namespace karvo
