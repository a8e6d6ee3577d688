// The friends' ranking: a page of 500 must scroll like a short one. Of 20 friends most have a row already.
#include <benchmark/benchmark.h>

#include "bench/LobbyWorld.h"
#include "lobby/RunState.h"
#include "lobby/services/social/SocialFriends.h"
#include "lobby/services/social/SocialIOS.h"
#include "net/packet/Social.h"
#include "screens/social/FriendUIBase.h"
#include "ui/widgets/UILongList2D.h"

namespace karvo {
namespace {

struct World : LobbyWorld {
  explicit World(uint32_t count) {
    synchronise({});
    auto& lobby = openScreens();
    RunState::instance().localFacebookID = "me";
    lobby.open(Screen::Friend);
    // It waits for a server that is not there.
    while (!FriendUIBase::instance() || !FriendUIBase::instance()->parent()) {
      Tasks::instance()->finish();
      frame();
    }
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
    settle();
  }
  ~World() { window->removeAllChildren(true); }
};

// A row's height a frame, down to the end and up again.
void scroll(benchmark::State& state) {
  World world(static_cast<uint32_t>(state.range(0)));
  auto& list = FriendUIBase::instance()->scrollbar();
  double step = 68;
  for (auto _ : state) {
    const auto& way = list.scroller().vertical();
    if (way.position >= way.max) step = -68;
    if (way.position <= way.min) step = 68;
    list.moveContent(-step);
    FriendUIBase::instance()->update(0.033);
    Graveyard::empty();
  }
  state.counters["rows"] = static_cast<double>(list.rowCount());
}
BENCHMARK(scroll)->Arg(20)->Arg(100)->Arg(500)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
