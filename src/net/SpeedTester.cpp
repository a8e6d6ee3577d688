/*
 * Measures the round trip to several servers at once and hands one shared result to the
 * `pingResult` hook. SpeedTester::start makes a SpeedTest, whose constructor opens a socket per
 * server; from then on socket signals and one time limit drive it. A server speaks first with a
 * verify frame, the answer to it is followed by the first ping, and each pong is timed and brings
 * the next ping or the task's end. The test ends when no task has a socket left or when the limit
 * fires, and it leaves the list of running tests through the Graveyard.
 */
#include "net/SpeedTester.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/Graveyard.h"
#include "net/Frame.h"
#include "net/NetHooks.h"
#include "net/PublicKey.h"
#include "net/packet/Social.h"
#include "system/Clock.h"
#include "system/Network.h"
#include "system/Timers.h"

namespace karvo {

namespace {

constexpr uint32_t typePong = 178;

class SpeedTest;

// The tests that run; each leaves when it ends.
struct SpeedTests {
  std::vector<std::shared_ptr<SpeedTest>> running;
};

struct Task {
  std::unique_ptr<Socket> socket;  // null once the task ended
  std::vector<Handle> hooks;
  FrameBuffer received;
  int64_t lastRequest = 0;
  XMO_PingResult_result_list_result_info result;
};

class SpeedTest {
 public:
  explicit SpeedTest(const XMO_PingList& list) : pingCount_(list.ping_count) {
    const double wanted = configuration().setting("limit_ping_task_time").number();
    // Out of range or not a number falls back to the default, and fractions are cut: 12.7 gives 12
    // seconds, a timer of 12000 ms.
    const int64_t seconds =
        wanted > 0 && wanted < 1e6 ? static_cast<int64_t>(wanted) : SpeedTester::DEFAULT_LIMIT_TASK_TIME;
    limit_ = Timers::instance()->after(seconds * 1000, [this] { end(); });
    const size_t count = std::min(list.server_list.size(), SpeedTester::MAX_SERVERS);
    // Sized once, before the first begin(): the socket hooks keep references to these elements, so
    // growing the vector later would leave them dangling.
    tasks_.resize(count);
    for (size_t i = 0; i < count; ++i) begin(tasks_[i], list.server_list[i]);
    // Until here a task that fails at once must not end the test, because tasks not yet begun have
    // no socket either and would count as done.
    isStarting_ = false;
    if (count > 0) endWhenDone();
  }
  bool isOver() const { return !result_; }

 private:
  void begin(Task& task, const XMO_PingList_server_list_server_info& server) {
    task.result.ip_address = server.ip_address;
    task.result.port = server.port;
    task.lastRequest = clockMilliseconds();
    task.socket = Network::instance()->createSocket();
    task.hooks.push_back(task.socket->signalData.add([this, &task](auto bytes) { onData(task, bytes); }));
    task.hooks.push_back(task.socket->signalClose.add([this, &task] { endTask(task, true); }));
    task.hooks.push_back(task.socket->signalError.add([this, &task](const std::string&) { endTask(task, true); }));
    // Checked after the hooks and the socket exist, since endTask() ignores a task without a
    // socket and the failure would go unreported.
    if (server.port > 65535) {
      endTask(task, true);
    } else {
      task.socket->connect(server.ip_address, static_cast<int>(server.port));
    }
  }

  void onData(Task& task, std::span<const uint8_t> bytes) {
    task.received.add(bytes);
    // endTask() empties the socket, so frames still buffered after the last pong are not handled.
    while (task.socket) {
      const auto frame = task.received.next();
      if (frame.empty()) break;
      // The type follows the two size bytes, low byte first; the mask strips the flag bits that
      // share the field.
      const uint32_t type = (frame[2] | frame[3] << 8) & MESSAGE_CLASS_TYPE_MASK;
      if (type == MESSAGE_TYPE_VERIFY && frame.size() >= PublicKey::PUBLIC_KEY_RECV_DATA_LEN) {
        const auto answer = PublicKey::getConnectionVerifyCode(frame.first<PublicKey::PUBLIC_KEY_RECV_DATA_LEN>());
        task.socket->write(answer);
        task.socket->flush();
        if (task.socket) ping(task);
      } else if (type == typePong) {
        measure(task);
        // The count is compared after the pong was recorded, so even a `ping_count` of 0 yields
        // one measurement.
        task.result.ping_list.size() < pingCount_ ? ping(task) : endTask(task, false);
      }
    }
    if (task.socket && task.received.isBroken()) endTask(task, true);
  }

  void ping(Task& task) {
    Bytes frame;
    writeFrame(XMO_Ping(), MESSAGE_FLAG_BINARY | MESSAGE_FLAG_NOT_DEFLATE, frame);
    task.lastRequest = clockMilliseconds();
    task.socket->write(frame);
    task.socket->flush();
  }

  void measure(Task& task) {
    task.result.ping_list.emplace_back().ping_time = static_cast<int32_t>(clockMilliseconds() - task.lastRequest);
  }

  // A socket may signal both an error and a close; the second finds no socket and adds nothing.
  void endTask(Task& task, bool hasFailed) {
    if (!task.socket) return;
    if (hasFailed) task.result.ping_list.emplace_back().ping_time = SpeedTester::RESULT_ERROR_CODE;
    finish(task);
    endWhenDone();
  }

  void finish(Task& task) {
    // Hooks go first, so that closing the socket cannot call back into endTask().
    task.hooks.clear();
    task.socket->close();
    Graveyard::bury(std::move(task.socket));
    // Results stand in the order in which tasks finish, not in that of the server list; address
    // and port tell them apart.
    result_->result_list.push_back(std::move(task.result));
  }

  void endWhenDone() {
    const bool isDone = std::none_of(tasks_.begin(), tasks_.end(), [](const Task& task) { return !!task.socket; });
    if (isDone && !isStarting_) end();
  }

  void end();

  uint32_t pingCount_;
  bool isStarting_ = true;
  Handle limit_;
  std::vector<Task> tasks_;
  std::shared_ptr<XMO_PingResult> result_ = std::make_shared<XMO_PingResult>();
};

void SpeedTest::end() {
  if (!result_) return;
  limit_.reset();
  for (auto& task : tasks_) {
    if (!task.socket) continue;
    // A task cut off by the limit records how long its open request has waited, about 40000 for a
    // silent server under the default limit, rather than the error code.
    measure(task);
    finish(task);
  }
  const auto& hooks = NetHooks::instance();
  // Emptying `result_` before the hook runs marks the test as over, so a further end() does
  // nothing.
  const auto result = std::exchange(result_, nullptr);
  if (hooks.pingResult) hooks.pingResult(result);
  // The events that led here still run in this object.
  auto& running = Application::current()->ensure<SpeedTests>().running;
  const auto self =
      std::find_if(running.begin(), running.end(), [this](const auto& test) { return test.get() == this; });
  // Not found when every task failed inside the constructor; start() then sees isOver() and does
  // not add the test.
  if (self == running.end()) return;
  Graveyard::bury(*self);
  running.erase(self);
}

}  // namespace

void SpeedTester::start(Connection* lobby, const std::shared_ptr<XMO_PingList>& list) {
  if (!lobby || !list) return;
  auto& running = Application::current()->ensure<SpeedTests>().running;
  auto test = std::make_shared<SpeedTest>(*list);
  if (!test->isOver()) running.push_back(std::move(test));
}

}  // namespace karvo
