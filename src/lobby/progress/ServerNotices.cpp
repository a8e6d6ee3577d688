#include <array>

#include "engine/resource/LT.h"
#include "engine/resource/LocalData.h"
#include "entry/states/StateController.h"
#include "lobby/GameManager.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/account/RoleManager.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/GarageOps.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/garage/GarageUIBase.h"

namespace karvo {

namespace {

constexpr uint32_t TYPE_SERVER_MAINTAIN = 1;
constexpr uint32_t TYPE_APP_GOTO_RATE = 101;
constexpr uint32_t TYPE_PELLOC_REWARD = 301;

void notify(const Shared<XMO_Server_Notice>& notice, Notification::Priority priority) {
  auto* queue = NotificationManager::instance();
  if (!queue) return;
  queue->pushNotification({Notification::SERVER_NOTICE, priority, [notice] {
                             Presenter::instance().createDialog({.content = notice->description,
                                                                 .title = notice->title,
                                                                 .message = notice->description,
                                                                 .style = notice->style_flag});
                           }});
}

void eraseAll(std::string& text, std::string_view characters) {
  std::erase_if(text, [&](char c) { return characters.find(c) != std::string_view::npos; });
}

}  // namespace

void GameManager::updateServerNotice() {
  const auto [notice, role] = run().serverNotice.findNext();
  if (!notice) return;
  switch (notice->type_id) {
    case TYPE_APP_GOTO_RATE:
      showRateStarLater = true;
      break;
    case TYPE_SERVER_MAINTAIN:
      notify(notice, Notification::PRIORITY_LOW);
      break;
    case TYPE_PELLOC_REWARD:
      givePublisherReward(notice, role == RoleManager::currentRoleID());
      break;
    default:
      break;
  }
}

// The description lists numbers: VIP hours, new diamonds, new fund, a tank, extra slots, diamonds given,
// fund given.
void GameManager::givePublisherReward(const Shared<XMO_Server_Notice>& notice, bool isOurs) {
  std::array<uint32_t, 7> numbers{};
  std::string_view rest = notice->description;
  for (auto& number : numbers) {
    const auto comma = rest.find(',');
    number = toUint32(parseNumber(rest.substr(0, comma)).value_or(0));
    if (comma == std::string_view::npos) break;
    rest.remove_prefix(comma + 1);
  }
  const auto [vipHours, diamonds, fund, tank, slots, givenDiamonds, givenFund] = numbers;

  std::string text;
  if (vipHours > 0) {
    op::Vip::getVipInfo();
    text += fill("SALE_PACKAGE_MESSAGE_TYPE_14_NEW", "#{number}", getVipText(vipHours)) + ";";
  }
  if (givenDiamonds > 0) {
    if (isOurs) setDiamond(diamonds);
    text += fill("SALE_PACKAGE_MESSAGE_TYPE_0", "#{number}", std::to_string(givenDiamonds)) + ";";
  }
  if (givenFund > 0) {
    if (isOurs) setFund(fund);
    text += fill("SALE_PACKAGE_MESSAGE_TYPE_1", "#{number}", std::to_string(givenFund)) + ";";
  }
  if (tank > 0 || slots > 0) {
    GameDataManager::requestData(GameDataManager::ENERGY_REQUEST_TYPE, true);
    std::string extra = LTString("STORE_EXTRA_SLOTS");
    eraseAll(extra, "\r\n");
    text += LTString("TANK_NAME_APUS") + "+" + extra + ";";
  }
  if (!text.empty()) text.back() = '.';
  notice->title = "PELLOC_REWARD_TITLE";
  notice->description = text;
  if (vipHours > 0 || tank > 0 || slots > 0) {
    GameDataManager::requestData(GameDataManager::ATTRIBUTE_TYPE, true, [](const op::Reply&) {
      auto* lobby = ExhibitionUIBase::instance();
      if (lobby && GarageUIBase::instance()) lobby->enterGarageUI();
    });
  }
  notify(notice, Notification::PRIORITY_TOP);
  LocalData::saveString(LocalData::PELLOC_INFO, "1");
}

void GameManager::updateServerBonus() {
  auto* states = StateController::instance();
  if (!states || states->currentId() != StateId::ExhibitionState) return;
  const auto [bonus, role] = run().serverBonus.findNext();
  if (!bonus || role != RoleManager::currentRoleID()) return;
  auto* queue = NotificationManager::instance();
  if (!queue || (bonus->title.empty() && bonus->description.empty())) {
    getServerBonus(*bonus);
    return;
  }
  queue->pushNotification({Notification::SERVER_BONUS, Notification::PRIORITY_VERY_HIGH, [bonus = bonus] {
                             Presenter::instance().createDialog({.content = bonus->description,
                                                                 .mode = 13,
                                                                 .title = bonus->title,
                                                                 .message = bonus->description,
                                                                 .style = bonus->style_flag,
                                                                 .yes = [bonus] {
                                                                   if (auto* game = instance()) {
                                                                     game->getServerBonus(*bonus);
                                                                   }
                                                                 }});
                           }});
}

void GameManager::getServerBonus(const XMO_Server_Bonus_200& bonus) {
  auto changes = bonus.resources_change_list;
  auto steps = bonus.level_up_bonus_list;
  // A player record that came later holds these totals already, and newer ones.
  if (xAttributeInfo() && bonus.role_message_id < xAttributeInfo()->role_message_id) {
    for (auto& change : changes) change.cur_number = NOT_SET;
    for (auto& step : steps) {
      for (auto& change : step.resources_change_list) change.cur_number = NOT_SET;
    }
  }
  for (const auto& change : changes) setBouns(change, bonus.role_message_id);
  setRankExpLevelUp(steps, bonus.role_message_id);
}

}  // namespace karvo
