// What the screens of the garage cost each frame while nothing changes, of a player who owns the tanks and has one
// upgrade under way. The tables, layouts and pictures are the game's own.
#include <benchmark/benchmark.h>

#include "base/Configuration.h"
#include "base/NotifyCenter.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/LTOption.h"
#include "engine/resource/ResourceLibrary.h"
#include "engine/resource/StaticDataMapping.h"
#include "lobby/GameManager.h"
#include "lobby/NotificationManager.h"
#include "lobby/garage/TechManager.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/Request.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Json.h"
#include "system/Network.h"
#include "system/Random.h"
#include "system/Tasks.h"
#include "system/Timers.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/input/InputController.h"

namespace karvo {
namespace {

struct Hangar {
  Hangar() {
    const auto folder = std::filesystem::temp_directory_path() / "karvo-bench";
    app.create<Files>(KARVO_ROOT, folder, folder);
    app.create<Random>(1u);
    app.create<Tasks>();
    app.create<Timers>();
    app.own<Network>(createNetwork());
    StaticDataMapping::instance()->loadAll();
    settle();
    SessionManager::createInstance();
    NotificationManager::createInstance();
    NotifyCenter::createInstance();
    GameManager::createInstance();
    GameStepManager::instance()->setCurrentStepName(GAMESTEP::FINISHED);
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
      window->addAtlasTextureRes(path + ".json", path + ".png", 0, 70);
    }
    reply::onAttributes({.message = std::make_shared<XMO_Attribute_Info_200>(owner())}, {});
    TechManager::instance()->creatTankTechInfos(std::make_shared<XMO_Tech_Info>());
    lobby = ExhibitionUIBase::createInstance(nullptr).get();
    window->addChild(lobby->shared_from_this());
    settle();
  }

  static XMO_Attribute_Info_200 owner() {
    XMO_Attribute_Info_200 record;
    record.role_id = 7;
    record.level = record.rank_level = 10;
    record.fund = 1'000'000;
    for (uint32_t id = 1; id <= 8; ++id) {
      auto& tank = record.tanks.emplace_back();
      tank.tank_id = tank.model_id = id;
      tank.is_default = id == 1;
      tank.haul_off = 1;
      for (uint32_t type = 1; type <= 5; ++type) {
        tank.upgrades.push_back({.upgrade_type_id = type,
                                 .upgrade_level = 4,
                                 .full_time = 100'000,
                                 .finish_time = 100'000,
                                 .is_started = type == 3});
      }
    }
    return record;
  }

  void settle() {
    for (int i = 0; i < 100 || AssetFile::instance()->getCurrentTaskCount() > 0; ++i) {
      clock.advance(33);
      Tasks::instance()->finish();
      Tasks::instance()->deliver();
      Timers::instance()->run();
      if (window) window->update(0.033);
    }
  }

  Application app;
  FakeClock& clock = static_cast<FakeClock&>(app.own<Clock>(std::make_unique<FakeClock>()));
  UIWindow* window = nullptr;
  ExhibitionUIBase* lobby = nullptr;
};

void updateScreen(benchmark::State& state, Screen screen) {
  Hangar hangar;
  if (!hangar.lobby->open(screen)) return state.SkipWithError("it does not open");
  hangar.settle();
  auto* shown = hangar.lobby->currentUI();
  if (!shown) return state.SkipWithError("it does not show");
  if (shown->children().empty()) return state.SkipWithError("its files are missing");
  for (auto _ : state) shown->update(0.033);
}
BENCHMARK_CAPTURE(updateScreen, garage, Screen::Garage)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(updateScreen, upgrades, Screen::Upgrade)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(updateScreen, technologies, Screen::Technology)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
