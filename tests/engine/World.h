/*
 * Supplies the services that loading and drawing rely on, with a clock moved by hand and files in
 * a temporary folder. EngineWorld is enough to load: turn() carries out one step between frames
 * and load() repeats it until the library is done. DrawnWorld adds a headless stage, a scene and a
 * camera, and draw() returns the frame as an image. The helpers at the end build a simple mesh and
 * turn a pixel into text for comparisons.
 */
#pragma once

#include <gtest/gtest.h>

#include <filesystem>

#include "base/Application.h"
#include "base/EngineSettings.h"
#include "base/Graveyard.h"
#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/IndexStream.h"
#include "engine/graphics/VertexStream.h"
#include "engine/graphics/Viewport.h"
#include "engine/resource/ResourceLibrary.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Geometry.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneNodeUtils.h"
#include "media/Stage.h"
#include "media/gpu/Context3DResource.h"
#include "media/gpu/GpuLayer.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Tasks.h"
#include "system/Timers.h"
#include "tests/support/TemporaryFolder.h"

namespace karvo {

// The services that loading and drawing need, without a window.
struct EngineWorld {
  // Must stay ahead of application, so that it is removed after the services that use it.
  TemporaryFolder folder;
  Application application;
  FakeClock* clock;

  EngineWorld() {
    clock = &static_cast<FakeClock&>(application.own<Clock>(std::make_unique<FakeClock>()));
    application.own<Files>(std::make_unique<Files>(folder / "app", folder / "cache", folder / "storage"));
    application.create<Tasks>();
    application.create<Timers>();
  }

  void addFile(const std::string& name, std::span<const uint8_t> bytes) {
    auto path = folder / "app" / name;
    // Names may contain folders, which have to exist before the file is written.
    std::filesystem::create_directories(path.parent_path());
    ASSERT_TRUE(writeFile(path, bytes));
  }

  // Lets what is due between two frames happen.
  void turn() {
    clock->advance(33);
    // Tasks are finished before their results are delivered, so a turn does not depend on how fast
    // background work happens to be. The Graveyard is emptied last, after the callbacks and
    // timers.
    Tasks::instance()->finish();
    Tasks::instance()->deliver();
    Timers::instance()->run();
    Graveyard::empty();
  }
  // Until nothing is loading any more.
  void load() {
    // Takes a turn before the first check. The limit keeps a load that never completes from
    // hanging the run; it then fails with a list of what is still open.
    for (int i = 0; i < 2000; ++i) {
      turn();
      if (ResourceLibrary::instance()->isCompleted()) return;
    }
    FAIL() << ResourceLibrary::instance()->dumpNotCompleted();
  }
};

// … with a scene that is really drawn.
struct DrawnWorld : EngineWorld {
  std::shared_ptr<Scene> scene;
  std::shared_ptr<Camera> camera;
  Viewport* viewport;

  explicit DrawnWorld(int width = 320, int height = 200) {
    StageOptions options;
    options.width = width;
    options.height = height;
    options.isHeadless = true;
    // The stage comes first, then the controller that is given it, then the viewport that the
    // controller provides. The scene is made only once these exist.
    auto& stage = application.create<Stage>(options);
    GraphicsController::instance()->setStage(stage);
    viewport = GraphicsController::instance()->viewport();
    ResourceLibrary::instance()->addLostContextListener(viewport->lostContext);
    // Opaque black, which is why the tests read "0 0 0" where nothing was drawn.
    viewport->setBackgroundColor(0x000000FF);
    scene = std::make_shared<Scene>();
    camera = std::make_shared<Camera>(1.0, 1, 2000);
    scene->addChild(camera);
  }
  ~DrawnWorld() {
    // Scene and camera are let go and the Graveyard emptied while library, controller and stage
    // still exist. These then follow in the reverse order of their dependence, the stage last.
    scene = nullptr;
    camera = nullptr;
    Graveyard::empty();
    application.drop<ResourceLibrary>();
    application.drop<GraphicsController>();
    application.drop<Stage>();
  }

  Image draw() {
    // Moves only the clock. Tasks and timers do not run here, so loading makes no progress until
    // turn() or load() is called.
    clock->advance(33);
    Image picture;
    scene->render(*viewport, &picture);
    return picture;
  }
};

inline std::string pixel(const Image& image, int x, int y) {
  // Alpha is left out. Text is compared because a failed check then prints both colours legibly.
  auto* p = image.at(x, y);
  return fmt::format("{} {} {}", p[0], p[1], p[2]);
}

// A square of 2 × 2 that faces a camera at the origin from z = 5.
inline std::shared_ptr<Mesh> makeQuad(std::shared_ptr<Material> material = nullptr, float size = 1) {
  // Five numbers a corner: position, then texture coordinates with v = 0 at the top. The two
  // triangles 0 1 2 and 0 2 3 share the diagonal, and their winding makes the side towards the
  // camera the visible one.
  std::vector<float> v = {-size, -size, 5, 0, 1, size, -size, 5, 1, 1, size, size, 5, 1, 0, -size, size, 5, 0, 0};
  auto stream = std::make_shared<VertexStream>(StreamUsage::DYNAMIC, VertexFormat::standard(), std::move(v));
  auto indices = std::make_shared<IndexStream>(StreamUsage::DYNAMIC, std::vector<uint16_t>{0, 1, 2, 0, 2, 3});
  return std::make_shared<Mesh>(std::make_shared<Geometry>(Geometry::Streams{stream}, indices), std::move(material));
}

}  // namespace karvo
