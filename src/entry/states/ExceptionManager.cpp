/*
 * Handles errors that reached the top: it logs them, reports them to the server with the memory in
 * use, and goes back to the root of the lobby. One counter runs through all counted reports,
 * including those sent directly with sendExceptionStat().
 */
#include "entry/states/ExceptionManager.h"

#include <malloc.h>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/Log.h"
#include "lobby/account/LobbySession.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/services/Native.h"
#include "net/ServerLog.h"
#include "system/Device.h"
#include "system/Timers.h"

namespace karvo {

namespace {
constexpr int mostErrors = 5;
constexpr int64_t exitDelay = 5000;
}  // namespace

ExceptionManager* ExceptionManager::instance() { return &Application::current()->ensure<ExceptionManager>(); }

std::string ExceptionManager::memoryInfo() {
  // Mapped blocks (hblkhd) lie outside arena, so they are added to both sums: 30 MB in use, 50 MB
  // of arena and 10 MB mapped give 40 and 60.
  struct mallinfo2 heap = mallinfo2();
  double used = static_cast<double>(heap.uordblks + heap.hblkhd) / 1e6;
  double taken = static_cast<double>(heap.arena + heap.hblkhd) / 1e6;
  return fmt::format("<{:.3f}MB/{:.3f}MB/{:.3f}MB>", used, taken, static_cast<double>(memoryUsed()) / 1e6);
}

void ExceptionManager::sendExceptionStat(const std::string& type, const std::string& module,
                                         const std::string& description, bool isCounted) {
  if (isCounted) ++codeErrorCnt_;
  ServerLog::ErrorLog(type, module, description + memoryInfo(), fmt::format("CodeErrorCnt:{}", codeErrorCnt_));
}

void ExceptionManager::uncaughtErrorHandler(const std::string& error) {
  logError("[UncaughtError] {}", error);
  if (codeErrorCnt_ >= mostErrors) {
    Timers::instance()->after(exitDelay, Native::ExitGame).release();
    return;
  }
  sendExceptionStat(ServerLog::TYPE_ERROR, "UncaughtError", error.empty() ? "None" : error);
  // An error raised while back2Root() runs is still reported but doesn't start a second return. It
  // leaves before Done exists, so only the outer call clears the flag, even when back2Root()
  // throws.
  if (std::exchange(isReturning_, true)) return;
  struct Done {
    bool& flag;
    ~Done() { flag = false; }
  } done{isReturning_};
  LobbySession::back2Root();
}

void pushNetErrorLog(bool isBattle) {
  if (!configuration().setting("net_error_log").truth()) return;
  ServerLog::pushLog(ServerLog::TYPE_LOG, isBattle ? "BattleNetError" : "NetError",
                     "Tutorial:" + GameStepManager::instance().currentRookieStepName());
}

}  // namespace karvo
