/*
 * Outside a battle, counts calls towards the next log entry and sends at most one waiting engine
 * report, the oldest. The count lives in the GameLoop that the Application keeps.
 */
#include "entry/states/GameLoop.h"

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/Reports.h"
#include "net/ServerLog.h"

namespace karvo {

void GameLoop::mainLoop(bool isInBattle) {
  if (isInBattle) return;
  auto& loop = Application::current()->ensure<GameLoop>();
  // At 60 frames a second this is every 1800th call.
  if (++loop.frames_ >= 30 * configuration().CLIENT_FRAME_RATE) {
    loop.frames_ = 0;
    ServerLog::execNext();
  }
  auto& reports = PushServerLog::instance().report_array;
  if (reports.empty()) return;
  Value report = Value::Object{{"message", std::move(reports.front())}};
  reports.pop_front();
  ServerLog::execEngineLog(report);
}

}  // namespace karvo
