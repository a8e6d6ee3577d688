/*
 * Turns events of the client into JSON reports and posts them as web forms. Ordinary entries go
 * through pushLog into a queue held by the application, and each execNext sends one; errors,
 * engine logs and network failures skip the queue. All of them end in HttpPoster::post, which adds
 * the client's platform and version. The date functions at the end of the chain serve both the
 * reports and the form.
 */
#include "net/ServerLog.h"

#include <array>
#include <chrono>
#include <deque>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/ZQUtility.h"
#include "net/Feature.h"
#include "net/NetHooks.h"
#include "system/Clock.h"
#include "system/Network.h"

namespace karvo {

namespace {

// One entry leaves every 30 seconds, so nobody would ever see those beyond.
constexpr size_t longestQueue = 10'000;

// Belongs to the application, so the queue and the count start afresh with a new one.
struct Reports {
  std::deque<Value> queue;
  uint32_t failedCount = 0;

  static Reports& instance() { return Application::current()->ensure<Reports>(); }
};

std::string now() { return localDateText(wallClockMilliseconds()); }

// Role 0 stands for nobody logged in, also while the hook is empty.
uint32_t currentRoleID() {
  const auto& hooks = NetHooks::instance();
  return hooks.currentRoleID ? hooks.currentRoleID() : 0;
}

// Time and role are taken here, so a queued entry keeps those of the moment it was pushed, however
// late it leaves. The form's post_time tells when it was sent.
Value logInfo(const std::string& type, const std::string& module, const std::string& description,
              const std::string& remark) {
  return Value::Object{{"create_time", now()}, {"role_id", currentRoleID()}, {"type", type},
                       {"module", module},     {"description", description}, {"remark", remark}};
}

// The setting wins only if it holds a web address; an absent or malformed one falls back to the
// configured host.
std::string reportURL() {
  const auto fallback = fmt::format("http://{}/report.asp", configuration().reportHost);
  const auto& wanted = configuration().setting("ClientReportURL");
  return isWebAddress(wanted.string()) ? wanted.string() : fallback;
}

std::string connectionType() {
  if (Feature::isNetworkWifi()) return "WiFi";
  const auto network = ZQUtility::lowerCase(Feature::getCurrentNetworkType());
  // Both sides are lowered, so the spelling of the network type does not matter.
  return network == ZQUtility::lowerCase(Feature::NETWORK_WWAN) ? "WWAN" : "Unknown";
}

struct Date {
  std::string day;   // "Fri Mar 7"
  std::string time;  // "09:05:00"
  int year;
};

// Reads the moment as UTC; for local time the caller adds the zone's offset first.
Date split(int64_t milliseconds) {
  using namespace std::chrono;
  static constexpr std::array weekdays{"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
  static constexpr std::array months{"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                     "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
  const sys_time<std::chrono::milliseconds> moment{std::chrono::milliseconds(milliseconds)};
  // floor, unlike a plain cast, rounds down before 1970 as well: -1 millisecond falls on Dec 31
  // 1969 at 23:59:59, not on Jan 1 with a negative time.
  const auto midnight = floor<days>(moment);
  const year_month_day date{midnight};
  const hh_mm_ss time{floor<seconds>(moment - midnight)};
  // Weekdays count from Sunday as 0 and match the array; months count from 1, hence the - 1.
  return {fmt::format("{} {} {}", weekdays[weekday{midnight}.c_encoding()],
                      months[static_cast<unsigned>(date.month()) - 1], static_cast<unsigned>(date.day())),
          fmt::format("{:02}:{:02}:{:02}", time.hours().count(), time.minutes().count(), time.seconds().count()),
          static_cast<int>(date.year())};
}

}  // namespace

std::string localDateText(int64_t wallMilliseconds) {
  const auto* clock = Clock::instance();
  // Minutes east of Greenwich; without a clock the text is in GMT+0000.
  const int zone = clock ? clock->zoneOffsetMinutes() : 0;
  const auto date = split(wallMilliseconds + zone * 60'000LL);
  // The sign is printed apart from the digits, because -30 / 60 is 0 and would lose it: -30 gives
  // GMT-0030, and -210 gives GMT-0330.
  return fmt::format("{} {} GMT{}{:02}{:02} {}", date.day, date.time, zone < 0 ? '-' : '+', std::abs(zone) / 60,
                     std::abs(zone) % 60, date.year);
}

std::string utcDateText(int64_t wallMilliseconds) {
  const auto date = split(wallMilliseconds);
  return fmt::format("{} {} {} UTC", date.day, date.time, date.year);
}

void ServerLog::pushLog(const std::string& type, const std::string& module, const std::string& description,
                        const std::string& remark) {
  auto& queue = Reports::instance().queue;
  // A full queue drops the new entry and keeps the older ones.
  if (queue.size() < longestQueue) queue.push_back(logInfo(type, module, description, remark));
}

void ServerLog::ErrorLog(const std::string& type, const std::string& module, const std::string& description,
                         const std::string& remark) {
  HttpPoster::post(reportURL(), HttpPoster::REPORT_TYPE_RUNTIME_LOG, logInfo(type, module, description, remark));
}

void ServerLog::execNext() {
  auto& queue = Reports::instance().queue;
  if (queue.empty()) return;
  // Moved out before pop_front destroys the element. The entry is gone from the queue before it is
  // posted, so a failed post does not bring it back.
  const auto oldest = std::move(queue.front());
  queue.pop_front();
  HttpPoster::post(reportURL(), HttpPoster::REPORT_TYPE_RUNTIME_LOG, oldest);
}

void ServerLog::execEngineLog(const Value& log) {
  if (configuration().ENABLE_NET_LOGING) HttpPoster::post(reportURL(), HttpPoster::REPORT_TYPE_ENGINE_LOG, log);
}

void ServerLog::reportNetworkFailed(const std::string& serverType, const std::string& localAddress, int localPort,
                                    const std::string& serverAddress, const std::string& remoteAddress, int remotePort,
                                    const std::string& description) {
  const auto& hooks = NetHooks::instance();
  // An empty hook means that there is no lobby controller, and then nothing is reported either.
  if (!hooks.isGameDeactived || hooks.isGameDeactived()) return;
  const Value::Object report{{"report_time", now()},
                             {"connection_type", connectionType()},
                             {"role_id", currentRoleID()},
                             {"failed_count", ++Reports::instance().failedCount},
                             {"local_ip", localAddress},
                             {"local_port", localPort},
                             {"server_address", serverAddress},
                             {"server_type", serverType},
                             {"server_ip", remoteAddress},
                             {"server_port", remotePort},
                             {"description", description}};
  HttpPoster::post(reportURL(), HttpPoster::REPORT_TYPE_NET_FAILED, report);
}

void HttpPoster::post(const std::string& url, const std::string& reportType, const Value& report) {
  auto* network = Network::instance();
  // Without a network the report is dropped silently.
  if (!network) return;
  const auto& config = configuration();
  const Network::Form form{{"platform", config.osName},        {"bundle_id", config.device.bundleID},
                           {"version", config.clientVersion},  {"report_type", reportType},
                           {"json_string", writeJson(report)}, {"post_time", utcDateText(wallClockMilliseconds())}};
  // The reply is ignored, so the caller learns nothing of a failure.
  network->post(url, form, [](const HttpReply&) {}).release();
}

}  // namespace karvo
