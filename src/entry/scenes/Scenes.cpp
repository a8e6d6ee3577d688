/*
 * Expands the list in Scenes.def twice, first into declarations of the scenes' factories, then
 * into a static table that pairs each name with its text and factory.
 */
#include "entry/Scenes.h"

namespace karvo {

#define SCENE(name, shows) std::unique_ptr<DemoScene> name##Scene();
#include "entry/scenes/Scenes.def"
#undef SCENE

std::span<const DemoSceneRow> demoScenes() {
#define SCENE(name, shows) {#name, shows, name##Scene},
  static constexpr DemoSceneRow rows[] = {
#include "entry/scenes/Scenes.def"
  };
#undef SCENE
  return rows;
}

}  // namespace karvo
