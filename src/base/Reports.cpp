/*
 * Collects report texts and forwards client log entries through services held by the Application.
 */
#include "base/Reports.h"

#include "base/Application.h"

namespace karvo {

PushServerLog& PushServerLog::instance() { return Application::current()->ensure<PushServerLog>(); }

void PushServerLog::log(std::string_view text) {
  // Uses find, unlike instance(), so logging creates no service; without one, or with enableNetLog
  // off, the text is dropped.
  auto* service = Application::find<PushServerLog>();
  if (service && service->enableNetLog) service->report_array.emplace_back(text);
}

void ClientLog::push(const std::string& type, const std::string& module, const std::string& description,
                     const std::string& remark) {
  auto* service = Application::find<ClientLog>();
  // An empty std::function would throw when called, so entries are dropped until pushLog is set.
  if (service && service->pushLog) service->pushLog(type, module, description, remark);
}

}  // namespace karvo
