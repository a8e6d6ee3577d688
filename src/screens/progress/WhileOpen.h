#pragma once

#include <utility>

#include "ui/UIView.h"

namespace karvo {

// The callback of a request or a load, which may come after the view has gone: then nothing happens.
template <class View, class Function>
auto whileOpen(View& view, Function function) {
  return [weak = view.weak_from_this(), &view, function = std::move(function)](const auto&... result) {
    const auto alive = weak.lock();
    if (alive && !view.disposed()) function(result...);
  };
}

}  // namespace karvo
