// The friends' ranking: a page of 500 must scroll like a short one. Of 20 friends most have a row already.
#include <benchmark/benchmark.h>

#include "base/Application.h"
#include "base/Graveyard.h"
#include "base/NotifyCenter.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/LTOption.h"
#include "engine/resource/StaticDataMapping.h"
#include "lobby/GameManager.h"
#include "lobby/NotificationManager.h"
#include "lobby/RunState.h"
#include "lobby/requests/Request.h"
#include "lobby/services/SocialFriends.h"
#include "lobby/services/SocialIOS.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "screens/social/FriendUIBase.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Network.h"
#include "system/Random.h"
#include "system/Tasks.h"
#include "system/Timers.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/widgets/UILongList2D.h"

namespace karvo {
namespace {

struct World {
  explicit World(uint32_t count) {
    const auto folder = std::filesystem::temp_directory_path() / "karvo-bench";
    app.create<Files>(KARVO_ROOT, folder, folder);
    app.create<Random>(1u);
    app.create<Tasks>();
    app.create<Timers>();
    app.own<Network>(createNetwork());
    StaticDataMapping::instance()->loadAll();
    while (AssetFile::instance()->getCurrentTaskCount() > 0) tick();
    for (const char* sheet : {"base", "en"}) {
      LTOption::setStyleSheet(textOf(*readFile(std::string(KARVO_ROOT "/assets/ui/style/") + sheet + ".json")));
    }
    SessionManager::createInstance();
    NotificationManager::createInstance();
    NotifyCenter::createInstance();
    GameManager::createInstance();
    XMO_Attribute_Info_200 record;
    record.role_id = 7;
    record.level = 5;
    auto& tank = record.tanks.emplace_back();
    tank.tank_id = tank.model_id = tank.is_default = 1;
    reply::onAttributes({.message = std::make_shared<XMO_Attribute_Info_200>(record)}, {});
    RunState::instance().localFacebookID = "me";
    UIViewManager::createInstance();
    window = UIWindow::createInstance();
    window->setResolution(Point2D(1280, 720));
    screen = FriendUIBase::createInstance();
    while (!screen->isLoadResourcesCompleted()) tick();
    window->addChild(screen);
    screen->setdefault();
    auto page = std::make_shared<XMO_Facebook_Friends_S2c>();
    for (uint32_t i = 0; i < count; ++i) {
      auto& one = page->list.emplace_back();
      one.facebook_id = "facebook" + std::to_string(i);
      one.role_id = 1000 + i;
      one.nickname = "Friend " + std::to_string(i);
      one.exploit = 100'000 - i;
      one.cd = i % 3 ? 0 : 5000 + i;
      one.fund = 400;
    }
    SocialIOS::friends().addFriendPageList(page);
  }
  ~World() { window->removeAllChildren(true); }

  void tick() {
    clock.advance(33);
    Timers::instance()->run();
    Tasks::instance()->finish();
    Tasks::instance()->deliver();
  }

  Application app;
  FakeClock& clock = static_cast<FakeClock&>(app.own<Clock>(std::make_unique<FakeClock>()));
  UIWindow* window = nullptr;
  std::shared_ptr<FriendUIBase> screen;
};

// A row's height a frame, down to the end and up again.
void scroll(benchmark::State& state) {
  World world(static_cast<uint32_t>(state.range(0)));
  auto& list = world.screen->scrollbar();
  double step = 68;
  for (auto _ : state) {
    const auto& way = list.scroller().vertical();
    if (way.position >= way.max) step = -68;
    if (way.position <= way.min) step = 68;
    list.moveContent(-step);
    world.screen->update(0.033);
    Graveyard::empty();
  }
  state.counters["rows"] = static_cast<double>(list.rowCount());
}
BENCHMARK(scroll)->Arg(20)->Arg(100)->Arg(500)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
