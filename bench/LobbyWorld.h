/*
 * Runs the lobby inside one process on a clock that moves when frame() is called. The constructor
 * sets up the services, then loads the tables by running frames, and creates the managers after
 * that. synchronise() hands a player record straight to the reply handler, as if it had come from
 * the network. openScreens() adds the window and the exhibition screen, and settle() then runs
 * frames until loading has died down.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "base/Configuration.h"
#include "base/EngineSettings.h"
#include "base/Graveyard.h"
#include "base/NotifyCenter.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/LTOption.h"
#include "engine/resource/ResourceLibrary.h"
#include "engine/resource/StaticDataMapping.h"
#include "lobby/GameManager.h"
#include "lobby/NotificationManager.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/Request.h"

#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Network.h"
#include "system/Random.h"
#include "system/Tasks.h"
#include "system/Timers.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/input/InputController.h"

namespace karvo {

// The lobby with the game's own tables and no server, and with its screens once they are asked for.
struct LobbyWorld {
  LobbyWorld() {
    const auto folder = std::filesystem::temp_directory_path() / "karvo-bench";
    app.create<Files>(KARVO_ROOT, folder, folder);
    app.create<Random>(1u);
    app.create<Tasks>();
    app.create<Timers>();
    app.own<Network>(createNetwork());
    StaticDataMapping::instance()->loadAll();
    while (AssetFile::instance()->getCurrentTaskCount() > 0) frame();
    SessionManager::createInstance();
    NotificationManager::createInstance();
    NotifyCenter::createInstance();
    game = &GameManager::createInstance();
    GameStepManager::instance().setCurrentStepName(GAMESTEP::FINISHED);
  }

  // The player's whole record arrives.
  void synchronise(const XMO_Attribute_Info_200& player) {
    reply::onAttributes({.message = std::make_shared<XMO_Attribute_Info_200>(player)}, {});
  }

  // The window pointer is null before this call, and frame() passes over the window until then.
  // The mobile flag is set first, so that it already holds while the window and the screen are
  // created.
  ExhibitionUIBase& openScreens() {
    configuration().isMobileDevice = true;
    UIViewManager::createInstance();
    window = UIWindow::createInstance();
    InputController::createInstance();
    window->setResolution(Point2D(1280, 720));
    for (const char* sheet : {"base", "en"}) {
      LTOption::setStyleSheet(textOf(*readFile(std::string(KARVO_ROOT "/assets/ui/style/") + sheet + ".json")));
    }
    for (const char* atlas : {"ui", "mobile_ui", "rank", "icon"}) {
      const std::string path = std::string("assets/ui/MainUI/") + atlas;
      window->addAtlasTextureRes(path + ".json", path + ".png", 0, RenderLayer::SPRITE2D_FOREGROUND_LAYER);
    }
    window->addChild(ExhibitionUIBase::createInstance(nullptr));
    settle();
    return *ExhibitionUIBase::instance();
  }

  // Results of tasks are delivered before the timers run and the window is updated, so a frame
  // sees what has just finished loading. The clock counts in milliseconds, the window in seconds.
  void frame() {
    clock.advance(33);
    Tasks::instance()->deliver();
    Timers::instance()->run();
    if (window) window->update(0.033);
    Graveyard::empty();
  }
  // Until nothing more is loaded.
  void settle() {
    // Five quiet frames in a row end the loop when nothing is loading. A busy frame sets quiet to
    // 0 and the loop raises it to 1, so four more quiet ones must follow it. The UIViewManager
    // asked here is created in openScreens().
    for (int quiet = 0; quiet < 5; ++quiet) {
      Tasks::instance()->finish();
      frame();
      if (UIViewManager::instance()->haveWaitingView() || !ResourceLibrary::instance()->isCompleted()) quiet = 0;
    }
  }

  Application app;
  // Owned by app and declared after it, since the initialiser needs app. It exists before the
  // constructor's body creates the other services.
  FakeClock& clock = static_cast<FakeClock&>(app.own<Clock>(std::make_unique<FakeClock>()));
  GameManager* game = nullptr;
  UIWindow* window = nullptr;
};

}  // namespace karvo
