#include "lobby/NotificationManager.h"

#include <algorithm>

#include "base/ConstTypes.h"
#include "lobby/HighLights.h"
#include "lobby/Presenter.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "net/Connection.h"
#include "net/SessionManager.h"
#include "net/packet/Record.h"
#include "net/packet/Social.h"

namespace karvo {

Notification Notification::joinedArmy() {
  return {JOIN_LEAVE_ARMY, PRIORITY_HIGH, [] {
            Presenter::instance().open(
                Screen::Legion, {.mode = SCREEN_MODE::LEGION_PERSONAL, .selected = NOT_SET, .isFrontPage = true});
          }};
}

Notification Notification::refreshedArmy(uint32_t subMode) {
  return {REFRESH_ARMY, PRIORITY_HIGH, [subMode] { Presenter::instance().open(Screen::Chat, {.subMode = subMode}); }};
}

Notification Notification::chatBlocked() {
  return {CHAT_BLOCKED, PRIORITY_NORMAL, [] { Presenter::instance().createDialog({.content = "CHAT_ABUSE"}); }};
}

Notification Notification::facebookShared(bool succeeded) {
  if (!succeeded) {
    return {FACEBOOK_SHARE_FAILED, PRIORITY_LOW,
            [] { Presenter::instance().createDialog({.content = "FACEBOOK_SHARE_FAILED"}); }};
  }
  return {FACEBOOK_SHARE_SUCCEED, PRIORITY_LOW, [] {
            Presenter::instance().createDialog(
                {.content = "FACEBOOK_SHARE_SUCCEED", .title = "FACEBOOK_SHARE_SUCCEED_TITLE"});
          }};
}

NotificationManager::NotificationManager() {
  if (auto* sessions = SessionManager::instance()) {
    hook_ = sessions->gamehallSession()->signalMessageArrival.add(this, &NotificationManager::onDataReceived);
  }
}

void NotificationManager::pushNotification(Notification notification) {
  auto behind = std::find_if(pending_.begin(), pending_.end(),
                             [&](const auto& other) { return other.priority < notification.priority; });
  pending_.insert(behind, std::move(notification));
}

void NotificationManager::unshiftNotification(Notification notification) {
  auto first = std::find_if(pending_.begin(), pending_.end(),
                            [&](const auto& other) { return other.priority <= notification.priority; });
  pending_.insert(first, std::move(notification));
}

bool NotificationManager::hasNotificationByType(Notification::Type type) const {
  return std::any_of(pending_.begin(), pending_.end(), [&](const auto& other) { return other.type == type; });
}

void NotificationManager::update(double, uint32_t priority) {
  const bool isOutOfTutorials = GameStepManager::isOutOfGamestep() && GameStepManager::isOutTechGameStep();
  if (!isOutOfTutorials) {
    if (priority != Notification::PRIORITY_HIGH) return;
    // One thing at a time: new levels and what the steps themselves give. The rest waits for the end.
    priority = Notification::PRIORITY_TOP;
  }
  const auto& highLights = HighLights::instance().waiting;
  if (!highLights.empty() && highLights.front()->isShown()) return;
  if (pending_.empty() || pending_.front().priority < priority) return;
  if ((highLights.empty() || !isOutOfTutorials) && Presenter::instance().isCovered()) return;

  const Notification notification = std::move(pending_.front());
  pending_.erase(pending_.begin());
  if (notification.show) notification.show();
}

void NotificationManager::onDataReceived(Connection&, const MessagePtr& message) {
  const auto* list = as<XMO_Sales_Promotion_List>(message.get());
  if (!list) return;
  Sales::instance().needShowMainUISale = false;
  bool hasNew = false, isForStore = false;
  for (const auto& entry : list->sales_map) {
    auto sale = std::make_shared<SaleInfo>(entry);
    const bool isUsedUp = sale->hasTimeLimit() && entry.lmt_act_cur_count >= entry.lmt_act_max_count;
    if (isUsedUp) {
      Sales::instance().delPersonalSales(entry.sales_type, entry.sales_sub_type, entry.sales_model_id, true);
    } else if (entry.sales_type != GARAGE_TYPE::TANK || !PlayerGoods::hasTank(entry.sales_model_id)) {
      const bool isShown = Sales::instance().pushSales(sale);
      hasNew |= isShown && entry.from_mystery == 0;
    }
    // Diamonds and VIP time are sold there.
    isForStore |= entry.sales_type == 6 || entry.sales_type == GARAGE_TYPE::VIP;
  }
  if (hasNew) Sales::instance().signalNewSales.execute();
  if (isForStore) Sales::instance().signalStore.execute();
}

}  // namespace karvo
