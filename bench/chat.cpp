// A new line in a chat of so many rows, until its text is laid out. One of 50 may cost twice what one of 5 does.
#include <benchmark/benchmark.h>

#include "bench/LobbyWorld.h"
#include "lobby/chat/GlobalChannel.h"
#include "net/Connection.h"
#include "net/packet/Social.h"
#include "screens/social/ChannelRows.h"
#include "screens/social/ChatUIBase.h"

namespace karvo {
namespace {

struct World : LobbyWorld {
  explicit World(size_t rows) {
    GlobalChannel::instance().initiate(session);
    synchronise({});
    openScreens().open(Screen::Chat, {.subMode = ChatUIBase::GLOBLE_MODE});
    settle();
    // Set before the first line is said and equal to the number of lines, so that the chat starts
    // the timing at its limit. The counter "rows" reports how many rows it holds at the end.
    GlobalChannel::instance().message_limit_count = rows;
    for (size_t i = 0; i < rows; ++i) say();
    settle();
  }
  ~World() { window->removeAllChildren(true); }

  void say() {
    auto line = std::make_shared<XMO_Chat_Message>();
    line->msg_type = GlobalChannel::MSG_TYPE_CHITCHAT;
    // Raising count first gives the senders 2, 3, 1, 2 and so on, so neighbouring lines differ in
    // sender. The count is also in the text, which makes each line a new one to lay out.
    line->sender_id = ++count % 3 + 1;
    line->sender_nickname = "Iron Boris";
    line->sender_army_name = "Wolves";
    line->sender_nationality = "SE";
    line->msg_matter =
        "Line " + std::to_string(count) + " of a talk that goes on and on, over three lines of the chat.";
    session->signalMessageArrival.execute(*session, line);
  }

  // Initialised after the base class, whose constructor creates the SessionManager, and before the
  // body above uses it.
  Connection* session = SessionManager::instance()->gamehallSession();
  uint32_t count = 0;
};

void newLine(benchmark::State& state) {
  World world(static_cast<size_t>(state.range(0)));
  if (!ChatUIBase::isReady()) return state.SkipWithError("the chat is not there");
  // A reference and not a copy, so the size read after the loop includes the lines said in it.
  const auto& rows = GlobalRows::instance().chat_globle_list.rows();
  for (auto _ : state) {
    world.say();
    ChatUIBase::instance()->update(0.033);
    Graveyard::empty();
  }
  state.counters["rows"] = static_cast<double>(rows.size());
}
BENCHMARK(newLine)->Arg(5)->Arg(50)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
