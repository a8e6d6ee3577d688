/*
 * Turns notices and presents from the server into dialogs, balance changes and requests. Each
 * update method looks up one pending entry in RunState and acts on it, mostly by queueing a
 * dialog. A publisher reward is credited first and its notice rewritten to tell what was given,
 * whereas a server bonus with text is credited only when the player confirms its dialog. Both
 * kinds are matched against the current role, so that one role's totals do not end up in another's
 * balance.
 */
#include "lobby/progress/ServerNotices.h"

#include <array>

#include "base/ConstTypes.h"
#include "base/Value.h"
#include "engine/resource/LT.h"
#include "engine/resource/LocalData.h"
#include "lobby/GameTexts.h"
#include "lobby/Lists.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/RunState.h"
#include "lobby/account/LobbySession.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/progress/Rewards.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/GarageOps.h"
#include "lobby/requests/NetOp.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "ui/states/FiniteStateMachine.h"

namespace karvo {

namespace {

constexpr uint32_t TYPE_SERVER_MAINTAIN = 1;
constexpr uint32_t TYPE_APP_GOTO_RATE = 101;
constexpr uint32_t TYPE_CHAT_BLOCKED = 201;
constexpr uint32_t TYPE_PELLOC_REWARD = 301;

// The lambda holds the shared notice and reads it when the dialog opens, so it shows the text as
// it is at that time. Without a queue the notice is dropped.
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

// What the server says about a present, and then what is in it.
std::string describe(const XMO_Server_Bonus_200& bonus) {
  // The first gain goes on a new line below the description, later ones follow after four spaces:
  // "Hello", then "5 #{fund_icon}    2 #{diamond_icon}". Gains without a text are skipped and
  // leave no gap.
  std::string text = bonus.description, gap = text.empty() ? "" : "\n";
  for (const auto& change : bonus.resources_change_list) {
    const auto gain = Rewards::describe(change);
    if (gain.empty()) continue;
    text += gap + gain;
    gap = "    ";
  }
  return text;
}

// Treats characters as a set, not as a sequence: with "\r\n" it removes every CR and every LF
// wherever they stand.
void eraseAll(std::string& text, std::string_view characters) {
  std::erase_if(text, [&](char c) { return characters.find(c) != std::string_view::npos; });
}

}  // namespace

// Handles at most one notice per call; types not listed here do nothing.
void ServerNotices::updateServerNotice() {
  const auto [notice, role] = RunState::instance().serverNotice.findNext();
  if (!notice) return;
  switch (notice->type_id) {
    case TYPE_APP_GOTO_RATE:
      // Nothing is shown now; the flag leaves that to a later moment.
      LobbySession::instance().showRateStarLater = true;
      break;
    case TYPE_SERVER_MAINTAIN:
      notify(notice, Notification::PRIORITY_LOW);
      break;
    case TYPE_CHAT_BLOCKED:
      if (auto* queue = NotificationManager::instance()) queue->pushNotification(Notification::chatBlocked());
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
void ServerNotices::givePublisherReward(const Shared<XMO_Server_Notice>& notice, bool isOurs) {
  // All start at 0, so a short list leaves the rest at "not given". An entry that is no number
  // also counts as 0, and anything after the seventh is ignored.
  std::array<uint32_t, 7> numbers{};
  // A view into the description, so parsing has to be finished before the description is replaced
  // below.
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
    text += GameTexts::fill("SALE_PACKAGE_MESSAGE_TYPE_14_NEW", "#{number}", GameTexts::getVipText(vipHours)) + "\n";
  }
  // The new total and the gift are separate numbers: "0,1500,0,0,0,500,0" sets the balance to 1500
  // and tells of 500. For another role the text still appears, but the balance stays untouched.
  if (givenDiamonds > 0) {
    if (isOurs) PlayerAccount::instance().setDiamond(diamonds);
    text += GameTexts::fill("SALE_PACKAGE_MESSAGE_TYPE_0", "#{number}", addCommaNumber(std::to_string(givenDiamonds))) +
            "\n";
  }
  if (givenFund > 0) {
    if (isOurs) PlayerAccount::instance().setFund(fund);
    text +=
        GameTexts::fill("SALE_PACKAGE_MESSAGE_TYPE_1", "#{number}", addCommaNumber(std::to_string(givenFund))) + "\n";
  }
  if (tank > 0 || slots > 0) {
    GameDataManager::requestData(GameDataManager::ENERGY_REQUEST_TYPE, true);
    std::string extra = LTString("STORE_EXTRA_SLOTS");
    // The label may contain line breaks, which would split this entry, as each one takes a single
    // line.
    eraseAll(extra, "\r\n");
    text += LTString("TANK_NAME_APUS") + "+" + extra + "\n";
  }
  // Each entry ends with a line break, so the last one has to go. The check is needed because
  // pop_back on an empty string is undefined.
  if (!text.empty()) text.pop_back();
  notice->title = "PELLOC_REWARD_TITLE";
  notice->description = text;
  // The garage signal waits for the new player record; sent earlier, it would have listeners read
  // the old one.
  if (vipHours > 0 || tank > 0 || slots > 0) {
    GameDataManager::requestData(GameDataManager::ATTRIBUTE_TYPE, true, [](const op::Reply&) {
      OwnedTanks::instance().signalReward.execute(REWARD_TYPE::TANK);
    });
  }
  notify(notice, Notification::PRIORITY_TOP);
  LocalData::saveString(LocalData::PELLOC_INFO, "1");
}

void ServerNotices::updateServerBonus() {
  const auto* states = FiniteStateMachine::instance();
  // Checked before findNext, so outside the exhibition no bonus is even looked up.
  if (!states || states->currentId() != StateId::ExhibitionState) return;
  const auto [bonus, role] = RunState::instance().serverBonus.findNext();
  if (!bonus || role != RoleManager::currentRoleID()) return;
  auto* queue = NotificationManager::instance();
  // With nothing to show, or nowhere to show it, there is no dialog to confirm, so the bonus is
  // credited right away.
  if (!queue || (bonus->title.empty() && bonus->description.empty())) {
    getServerBonus(*bonus);
    return;
  }
  // Opening the dialog gives nothing yet; the credit hangs on its yes action. Both lambdas share
  // the bonus, which keeps it alive until then.
  queue->pushNotification({Notification::SERVER_BONUS, Notification::PRIORITY_VERY_HIGH, [bonus] {
                             Presenter::instance().createDialog({.content = bonus->description,
                                                                 .mode = DialogModes::SERVER_BONUS_MODE,
                                                                 .title = bonus->title,
                                                                 .message = describe(*bonus),
                                                                 .style = bonus->style_flag,
                                                                 .yes = [bonus] { getServerBonus(*bonus); }});
                           }});
}

void ServerNotices::getServerBonus(const XMO_Server_Bonus_200& bonus) {
  // Copies, because the totals may be blanked below and the bonus itself is const.
  auto changes = bonus.resources_change_list;
  auto steps = bonus.level_up_bonus_list;
  // A player record that came later holds these totals already, and newer ones.
  if (PlayerAccount::player() && bonus.role_message_id < PlayerAccount::player()->role_message_id) {
    // Example: a bonus from message 40 with a player record from message 45 loses its totals, so
    // that old values do not overwrite newer ones. The amounts gained stay, and highlights and the
    // level-up screen can still show them.
    for (auto& change : changes) change.cur_number = NOT_SET;
    for (auto& step : steps) {
      for (auto& change : step.resources_change_list) change.cur_number = NOT_SET;
    }
  }
  for (const auto& change : changes) Rewards::instance().setBouns(change, bonus.role_message_id);
  Rewards::instance().setRankExpLevelUp(steps, bonus.role_message_id);
}

}  // namespace karvo
