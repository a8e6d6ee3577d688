/*
 * Supplies a scene whose start ignores its argument and loads nothing.
 */
#include "entry/Scenes.h"

namespace karvo {

std::unique_ptr<DemoScene> emptyScene() {
  struct Empty : DemoScene {
    void start(const std::string&) override {}
  };
  return std::make_unique<Empty>();
}

}  // namespace karvo
