#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>

namespace karvo {

// One part of the client on its own, for `--scene NAME`: what its engineer looks at and what a
// script photographs. Everything that start-up makes is there: stage, window, scene, files.
class DemoScene {
 public:
  virtual ~DemoScene() = default;
  // The text after the name, such as a file: `--scene model assets/model/item/Arrow.ZQM`.
  virtual void start(const std::string& argument) = 0;
  virtual void update(double /*seconds*/) {}
};

// To add one: a file in src/entry/scenes/ that defines `std::unique_ptr<DemoScene> NAMEScene()`, and a
// row in src/entry/scenes/Scenes.def.
struct DemoSceneRow {
  const char* name;
  const char* shows;
  std::unique_ptr<DemoScene> (*create)();
};
std::span<const DemoSceneRow> demoScenes();

}  // namespace karvo
