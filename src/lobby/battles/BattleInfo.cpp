#include "base/ConstTypes.h"
#include "base/Value.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/BattleActivityInfo.h"
#include "lobby/battles/BattleServerInfo.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/requests/Request.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"

namespace karvo {

BattleServerInfo BattleServerInfo::of(const XMO_Battlefield_BattleServerInfo& reply) {
  return {reply.role_id, reply.session_id, reply.bs_ip, reply.bs_port};
}

BattleServerInfo BattleServerInfo::of(const XMO_Team_Base_Battle_Server_Info& push) {
  return {RoleManager::currentRoleID(), push.session_id, push.bs_ip, push.bs_port};
}

namespace {
std::string weekDays(std::string digits) {
  if (auto sunday = digits.find('7'); sunday != std::string::npos) digits[sunday] = '0';
  return digits;
}
}  // namespace

BattleActivityInfo::BattleActivityInfo(Schedule schedule, int64_t start)
    : date(std::move(schedule)),
      weekNumber(weekDays(date.week_number)),
      activityID(date.activity_id),
      activityStartTime(start) {}

uint32_t BattleActivityInfo::total_ticket() const {
  return date.normal_ticket + (PlayerGoods::hasVip() ? date.vip_ticket : 0);
}

uint32_t BattleActivityInfo::map_id() const {
  std::vector<uint32_t> maps;
  std::string_view rest = date.map_ids;
  while (!rest.empty()) {
    const auto comma = rest.find(',');
    if (auto id = parseNumber(rest.substr(0, comma))) maps.push_back(toUint32(*id));
    rest = comma == std::string_view::npos ? std::string_view() : rest.substr(comma + 1);
  }
  if (maps.empty()) return 0;
  if (date.interval == 0) return maps.front();
  const int64_t secondOfDay = activityStartTime / 1000 % ARY_TYPE::DAYS_TO_SECONDS;
  const int64_t count = static_cast<int64_t>(maps.size());
  const int64_t index = (secondOfDay - int64_t{date.day_begin_time}) / int64_t{date.interval} % count;
  return maps[static_cast<size_t>((index + count) % count)];
}

uint32_t BattleActivityInfo::eventState() const {
  const auto now = PlayerGoods::nowDate();
  return now && activityStartTime <= *now && *now <= activityEndTime() ? BATTLE_EVENT_TYPE::GOING
                                                                       : BATTLE_EVENT_TYPE::WAITING;
}

int64_t BattleActivityInfo::time() const {
  return (eventState() ? activityEndTime() : activityStartTime) - PlayerGoods::nowDate().value_or(0);
}

void BattleActivityInfo::updateTicketByVipEnd() {
  if (!eventState()) ticket = date.normal_ticket;
}

}  // namespace karvo
