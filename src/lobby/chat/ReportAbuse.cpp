/*
 * Builds a report about chat lines and posts it to a web address. A channel hands its lines and
 * the reported ids to describe, which marks the range they span, and passes the result to send.
 * There it becomes JSON inside a form, and a failed connection is written to the server log.
 */
#include "lobby/chat/ReportAbuse.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/Configuration.h"
#include "lobby/account/RoleManager.h"
#include "lobby/clan/Corps.h"
#include "net/ServerLog.h"
#include "system/Clock.h"
#include "system/Json.h"
#include "system/Network.h"

namespace karvo {

namespace {

Value jsonOf(const ChatMessage& line) {
  return Value::Object{{"msg_id", line.msg_id},
                       {"msg_type", line.msg_type},
                       {"sender_id", line.sender_id},
                       {"sender_nickname", line.sender_nickname},
                       {"sender_level", line.sender_level},
                       {"sender_rank", line.sender_rank},
                       {"sender_nationality", line.sender_nationality},
                       {"sender_army_name", line.sender_army_name},
                       {"msg_matter", line.msg_matter},
                       {"msg_time", line.msg_time},
                       {"sender_army_id", line.sender_army_id}};
}

std::string reportURL() {
  // A configured address wins if it is a valid web address; otherwise one is built from the report
  // host.
  const auto& wanted = configuration().setting("Chat")["ReportAbuseURL"];
  return isWebAddress(wanted.string()) ? wanted.string()
                                       : fmt::format("http://{}/report_abuse/post.asp", configuration().reportHost);
}

}  // namespace

AbuseInfo ReportAbuse::describe(uint32_t channel, std::vector<ChatMessage> lines,
                                const std::vector<int32_t>& reported) {
  AbuseInfo report;
  report.reporter_role_id = RoleManager::currentRoleID();
  report.reporter_army_id = Corps::instance().id;
  report.msg_channel = channel;
  // With no reported ids the lines are left out and both indexes stay 0, unlike the NOT_SET that
  // means no reported line was found.
  if (reported.empty()) return report;
  report.index_top_msg = report.index_bottom_msg = NOT_SET;
  report.msg_list = std::move(lines);
  // The range runs from the first match to the last. For lines with the ids 4, 5, 6 and 7 and
  // reports of 5 and 7, top is 1 and bottom is 3, so the unreported line at index 2 falls inside
  // it. A single match gives the same index twice.
  for (uint32_t i = 0; i < report.msg_list.size(); ++i) {
    if (std::ranges::find(reported, report.msg_list[i].msg_id) == reported.end()) continue;
    if (report.index_top_msg == NOT_SET) report.index_top_msg = i;
    report.index_bottom_msg = i;
  }
  return report;
}

void ReportAbuse::send(const AbuseInfo& report) {
  auto* network = Network::instance();
  // Without a network the report is dropped, and the caller is not told.
  if (!network) return;
  Value::List lines;
  for (const auto& line : report.msg_list) lines.push_back(jsonOf(line));
  const Value json = Value::Object{{"msg_list", std::move(lines)},
                                   {"reporter_role_id", report.reporter_role_id},
                                   {"reporter_army_id", report.reporter_army_id},
                                   {"msg_channel", report.msg_channel},
                                   {"index_top_msg", report.index_top_msg},
                                   {"index_bottom_msg", report.index_bottom_msg}};
  // The JSON travels as text in one form field; the client's version and the time of sending stand
  // beside it.
  const Network::Form form{{"version", configuration().clientVersion},
                           {"report_time", utcDateText(wallClockMilliseconds())},
                           {"json_string", writeJson(json)}};
  const auto done = [](const HttpReply& reply) {
    // Only status 0 is logged, with the error text; a reply with any other status passes without a
    // trace.
    if (reply.status == 0) ServerLog::pushLog(ServerLog::TYPE_WRONG, "ChatReportAbuse", reply.error);
  };
  // The result of post is released rather than kept, as nothing here follows the request further;
  // the reply reaches done.
  network->post(reportURL(), form, done).release();
}

}  // namespace karvo
