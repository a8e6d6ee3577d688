// A new line in a chat of so many rows, until its text is laid out. One of 50 may cost twice what one of 5 does.
#include <benchmark/benchmark.h>

#include "base/Application.h"
#include "base/Graveyard.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/LTOption.h"
#include "lobby/chat/GlobalChannel.h"
#include "net/Connection.h"
#include "net/SessionManager.h"
#include "net/packet/Social.h"
#include "screens/social/NewsBase.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Random.h"
#include "system/Tasks.h"
#include "system/Timers.h"
#include "ui/UIWindow.h"
#include "ui/widgets/UITextArea2D.h"

namespace karvo {
namespace {

struct World {
  explicit World(size_t rows) {
    const auto folder = std::filesystem::temp_directory_path() / "karvo-bench";
    app.own<Clock>(std::make_unique<SystemClock>());
    app.create<Files>(KARVO_ROOT, folder, folder);
    app.create<Random>(1u);
    app.create<Tasks>();
    app.create<Timers>();
    for (const char* sheet : {"base", "en"}) {
      LTOption::setStyleSheet(textOf(*readFile(std::string(KARVO_ROOT "/assets/ui/style/") + sheet + ".json")));
    }
    UIWindow::createInstance()->setResolution(Point2D(1280, 720));
    session = SessionManager::createInstance().gamehallSession();
    channel.initiate(session);
    channel.message_limit_count = rows;
    channel.createRow = [this](const ChatMessage& message) {
      return std::make_unique<NewsBase>(newsOf(message), channel.chat_globle_list);
    };
    area = make<UITextArea2D>();
    UIWindow::instance()->addChild(area);
    area->init(380, 530, channel.chat_globle_list.listElement());
    for (size_t i = 0; i < rows; ++i) say();
    area->updateText();
  }
  ~World() { UIWindow::instance()->removeAllChildren(true); }

  void say() {
    auto line = std::make_shared<XMO_Chat_Message>();
    line->msg_type = GlobalChannel::MSG_TYPE_CHITCHAT;
    line->sender_id = ++count % 3 + 1;
    line->sender_nickname = "Iron Boris";
    line->sender_army_name = "Wolves";
    line->msg_matter =
        "Line " + std::to_string(count) + " of a talk that goes on and on, over three lines of the chat.";
    session->signalMessageArrival.execute(*session, line);
  }

  Application app;
  GlobalChannel& channel = GlobalChannel::instance();
  Connection* session = nullptr;
  std::shared_ptr<UITextArea2D> area;
  uint32_t count = 0;
};

void newLine(benchmark::State& state) {
  World world(static_cast<size_t>(state.range(0)));
  for (auto _ : state) {
    world.say();
    world.area->updateText();
    Graveyard::empty();
  }
}
BENCHMARK(newLine)->Arg(5)->Arg(50)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
