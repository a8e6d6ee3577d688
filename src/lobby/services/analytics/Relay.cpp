/*
 * Stands between the lobby's connection and the analytics services. initiate begins to listen;
 * from then on an arriving message is matched by type and given to its take overload, which
 * updates the kept state or calls log, and log hands the event to each implementor. The listener_
 * handle is also the switch: before initiate and after terminate it is empty and log does nothing.
 */
#include "lobby/services/analytics/Relay.h"

#include <algorithm>
#include <exception>

#include "base/Configuration.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/services/analytics/AnalyticsIOS.h"
#include "net/Connection.h"
#include "net/ServerLog.h"
#include "net/packet/Battle.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "system/DataTable.h"

namespace karvo::analytics {

std::string modelName(const DataTable& table, uint32_t model) {
  return table.find("model_id", model)["model_name"].text();
}

// One bit for each service: 5 makes Flurry and then TalkingData, 0 makes none. The order counts,
// because raise speaks to the last one in the list.
std::vector<std::unique_ptr<Implementor>> makeImplementors(uint32_t bits) {
  std::vector<std::unique_ptr<Implementor>> all;
  if (bits & 1) all.push_back(makeFlurry());
  if (bits & 2) all.push_back(makeFuseboxx());
  if (bits & 4) all.push_back(makeTalkingData());
  if (bits & 8) all.push_back(makeMobileAppTracker());
  return all;
}

Relay::Relay() : Relay(makeImplementors(AnalyticsIOS::analytics_use_type())) {}
Relay::Relay(std::vector<std::unique_ptr<Implementor>> implementors) : implementors_(std::move(implementors)) {}

void Relay::initiate(Connection& lobby) {
  // A second call without terminate in between changes nothing, so no message is heard twice.
  if (implementors_.empty() || listener_) return;
  AnalyticsIOS::state().bIsInitate = true;
  revives_.clear();
  listener_ = lobby.signalMessageArrival.add(this, &Relay::onAnalticsMessageArrival);
}

void Relay::terminate() {
  // The kept sales and countdowns go as well, while revives_ stays until the next initiate clears
  // it.
  for (const auto& one : implementors_) one->terminate();
  listener_.reset();
  sales_.clear();
  paints_.clear();
  upgrades_.clear();
}

void Relay::log(const std::string& event, const Value& parameters) const {
  if (!listener_) return;
  for (const auto& one : implementors_) one->logEventExec(event, parameters);
}

void Relay::raise(AnalticsEvent::Type type, Value data) const {
  // back() needs a list that isn't empty. For code reached by a message this holds, since initiate
  // doesn't listen without implementors.
  implementors_.back()->handleEvent({type, std::move(data)});
}

bool Relay::isHeard() const { return std::ranges::any_of(implementors_, &Implementor::isSupported); }

void Relay::onPlayerRevive(uint32_t diamonds) {
  if (isHeard()) revives_.push_back({currentRankLevel, PlayerGoods::getCurrentGameplayTime().value_or(0), diamonds});
}

template <class... Messages>
void Relay::dispatch(const XMO_Interface& message) {
  // The comma turns a take without a result into true, so the fold over || stops at the first type
  // that fits. A message of no listed type is ignored; a new one needs both a take overload and a
  // place in the list below.
  const auto taken = [&]<class Message>(const Message* known) { return known && (take(*known), true); };
  (taken(as<Messages>(&message)) || ...);
}

void Relay::onAnalticsMessageArrival(Connection&, const MessagePtr& message) {
  // Stands before the isHeard test, so that the count of battles is passed on even when no service
  // is supported.
  if (const auto* result = as<XMO_GameResult_200>(message.get())) {
    PlayerAccount::instance().syncAttributeInfo(result->total_battle_count);
  }
  if (!isHeard()) return;
  // An exception from a take overload ends here instead of travelling on into the connection's
  // signal. What was kept or logged before it stays.
  try {
    dispatch<XMO_HasOffer_Has_UserExsit_S2c, XMO_Login_Succeed, XMO_Attribute_Info_200, XMO_Pattern_List,
             XMO_Decal_List, XMO_Tank_SetDefault_Succeed, XMO_Upgrade_Price, XMO_MonthSignIn_Succeed_200,
             XMO_Tank_Buy_Succeed, XMO_Upgrade_Buy_Succeed, XMO_Pattern_Buy_Succeed, XMO_Energy_Buy_Succeed,
             XMO_Decal_Buy_Succeed, XMO_BC_Battlefield_JoinWar_Succeed, XMO_GameResult_200, XMO_UserInfo_Change,
             XMO_Army_Create_Succeed, XMO_Army_Join_Succeed, XMO_Sales_Dedicated, XMO_Sales_Promotion,
             XMO_Update_New_Status, XMO_IOS_Appraise, XMO_Facebook_Bonus>(*message);
  } catch (const std::exception& error) {
    // Only test versions tell of it.
    if (!configuration().clientVersion.starts_with('0')) return;
    ServerLog::pushLog(ServerLog::TYPE_EXCEPTION, "FlurryIOS", error.what());
  }
}

}  // namespace karvo::analytics
