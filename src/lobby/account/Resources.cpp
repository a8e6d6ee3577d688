/*
 * Writes what the server sends into the player's record and passes it on to the screens that are
 * open. A new record comes first, as the setters change nothing in it while there is none. The
 * balance setters share one path: drop an outdated update, write the value unless it is NOT_SET,
 * then draw the top bar if it exists. A change of the fund also decides anew which upgrade can be
 * afforded, while name and nationality reach the legion and chat screens too.
 */
#include <algorithm>
#include <cctype>

#include "engine/resource/ResourcePaths.h"
#include "lobby/GameManager.h"
#include "lobby/Presenter.h"
#include "lobby/account/AttributeSerials.h"
#include "lobby/account/RoleManager.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/services/AnalyticsIOS.h"
#include "lobby/services/SocialIOS.h"
#include "lobby/shop/Promotions.h"
#include "net/packet/Player.h"
#include "net/web/Page.h"
#include "screens/clan/LegionUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/TopUIBase.h"
#include "screens/garage/ItemShowRoomUIBase.h"
#include "screens/social/ChatUIBase.h"

namespace karvo {

// Null covers both a missing game and a missing record, so callers need one check.
XMO_Attribute_Info_200* GameManager::player() {
  const auto* game = instance();
  return game ? game->xAttributeInfo() : nullptr;
}

void GameManager::xAttributeInfo(Shared<XMO_Attribute_Info_200> record) {
  xAttributeInfo_ = std::move(record);
  // The serial numbers belong to one record. If a 500 were left from the former one, an update
  // numbered 3 for the new record would be dropped.
  serials_ = std::make_unique<Serials>();
  for (const auto& row : TECH_TYPE()) {
    // The entry is what makes setPlan compare serial numbers for this technology. Starting at 0,
    // it lets the first update through whatever its number.
    if (onSale(row.whole("sale_in"))) serials_->plans[row.whole("id")] = 0;
  }
  // A null record ends here: the old one and its serial numbers are gone, and nothing more follows
  // from it.
  if (!xAttributeInfo_) return;
  vipLeftTime(xAttributeInfo_->vip_left_sec);
  if (auto* top = TopUIBase::instance(); top && xAttributeInfo_->vip_left_sec != 0) top->showVipMode();
  const auto logout = parseDate(xAttributeInfo_->last_logout_time);
  // A promotion counts if it began after the last logout: logout at 12:00 and start at 13:00 raise
  // the mark, a start at 11:00 does not. A date that can't be parsed, on either side, doesn't
  // count. The mark is only ever raised here, not cleared.
  for (const auto& sale : salesMessageOfPromotions) {
    const auto start = parseDate(sale->info.start_time);
    if (logout && start && *logout > *start) needShowMainUISale = true;
  }
  joinArmyTime = static_cast<uint32_t>(xAttributeInfo_->join_army_time);
}

void GameManager::xIncomeAndExpensesInfo(Shared<XMO_Income_And_Expenses> record) {
  income_ = std::move(record);
  AnalyticsIOS::trackPlayLevelUp();
}

void GameManager::syncAttributeInfo(uint32_t battlesPlayed) {
  if (xAttributeInfo_) xAttributeInfo_->total_war_count = battlesPlayed;
}

// True for an update that must be dropped whole; else its serial number is the last one.
bool GameManager::isStale(uint32_t Serials::*slot, uint32_t serial) {
  // Having no record counts as stale, and the setters rely on this: after the check they use
  // xAttributeInfo_ without testing it again.
  if (!xAttributeInfo_) return true;
  // An update without a number passes and leaves the last one untouched.
  if (serial == NOT_SET) return false;
  auto& last = (*serials_).*slot;
  // Equal numbers pass: after 7, a 6 is dropped, while 7 and 8 are applied. Each balance has its
  // own slot, so one purchase can use the same number for diamonds and fund.
  if (serial < last) return true;
  last = serial;
  return false;
}

void GameManager::setDiamond(uint32_t value, uint32_t serial, bool playSound, bool show) {
  if (isStale(&Serials::diamond, serial)) return;
  if (value != NOT_SET) xAttributeInfo_->money = value;
  if (playSound) Presenter::instance().playSound("diamond");
  // With show false only the top bar is left out; the record and the sound are handled all the
  // same.
  if (auto* top = TopUIBase::instance(); top && show) top->setDiamond(xAttributeInfo_->money);
}

void GameManager::setFund(uint32_t value, uint32_t serial, bool playSound, bool show) {
  if (isStale(&Serials::fund, serial)) return;
  if (value != NOT_SET) xAttributeInfo_->fund = value;
  // Must follow the write above, because it compares prices with the fund in the record.
  hasUpgrade();
  if (playSound) Presenter::instance().playSound("fund");
  if (auto* top = TopUIBase::instance(); top && show) top->setFund(xAttributeInfo_->fund);
}

void GameManager::setEnergy(uint32_t value, uint32_t serial, bool playSound, bool show) {
  if (isStale(&Serials::energy, serial)) return;
  if (value != NOT_SET) xAttributeInfo_->energy = value;
  // The price record carries its own copy of the energy, which has to follow the player's.
  if (energyPrice) energyPrice->energy_current = xAttributeInfo_->energy;
  if (playSound) Presenter::instance().playSound("energy_fill");
  if (auto* top = TopUIBase::instance(); top && show) top->setEnergy(xAttributeInfo_->energy);
}

void GameManager::setScore(uint32_t exploit, uint32_t rankLevel, uint32_t serial) {
  if (isStale(&Serials::score, serial)) return;
  auto& player = *xAttributeInfo_;
  if (exploit != NOT_SET) player.exploit = exploit;
  if (rankLevel != NOT_SET) player.rank_level = rankLevel;
  // An open top bar is handed the exploit and the rank. Only without one are the names and the
  // next requirement filled in here.
  if (auto* top = TopUIBase::instance()) {
    top->setRank(player.exploit, player.rank_level);
    return;
  }
  const auto& ranks = ROLE_RANK_MAP();
  // The rows count from 0 and the ranks from 1: for rank 3, row 2 holds its own name, and row 3
  // the next name and the exploit that it requires.
  player.rank_name = ranks[player.rank_level - 1]["rank_name"].text();
  player.rank_name_next = ranks[player.rank_level]["rank_name"].text();
  player.exploit_next = ranks[player.rank_level].whole("require_exploit");
}

void GameManager::setExp(uint32_t killed, uint32_t level, uint32_t serial) {
  if (isStale(&Serials::exp, serial)) return;
  auto& player = *xAttributeInfo_;
  if (killed != NOT_SET) player.killed = killed;
  // Without a new level the present one is used, so that the top bar and the table lookup below
  // get a real level and not NOT_SET.
  if (level == NOT_SET) level = player.level;
  // The top bar writes the level when its animation gets there.
  if (auto* top = TopUIBase::instance()) {
    top->setExp(player.killed, level);
    return;
  }
  player.level = level;
  player.requirement = ROLE_LEVEL_MAP()[level].whole("require_killed");
}

void GameManager::setPlan(uint32_t techType, uint32_t number, uint32_t serial) {
  if (!xAttributeInfo_) return;
  // The same rule as in isStale, but the slots lie in a map. A technology without an entry is
  // applied whatever its number.
  if (auto last = serials_->plans.find(techType); last != serials_->plans.end() && serial != NOT_SET) {
    if (serial < last->second) return;
    last->second = serial;
  }
  if (number != NOT_SET) {
    // Only a part that is already in the list is changed; for an unknown technology nothing is
    // added.
    for (auto& part : xAttributeInfo_->tech_part_list) {
      if (part.tech_type != techType) continue;
      part.cur_number = number;
      break;
    }
  }
  if (auto* room = ItemShowRoomUIBase::instance()) room->setdefault();
}

// 0 can mean no plans, an unknown technology or no record yet; callers can't tell these apart.
uint32_t GameManager::getPlan(uint32_t techType) const {
  if (!xAttributeInfo_) return 0;
  for (const auto& part : xAttributeInfo_->tech_part_list) {
    if (part.tech_type == techType) return part.cur_number;
  }
  return 0;
}

void GameManager::setLegionArenaCup(uint32_t cups) {
  if (xAttributeInfo_ && cups != NOT_SET) xAttributeInfo_->legion_arena_cup = cups;
}

void GameManager::setRoleNumberByRewardType(uint32_t type, uint32_t id, uint32_t value, uint32_t serial) {
  switch (type) {
    case REWARD_TYPE::DIAMOND:
      setDiamond(value, serial);
      break;
    case REWARD_TYPE::FUND:
      setFund(value, serial);
      break;
    case REWARD_TYPE::PLAN:
      setPlan(id, value, serial);
      break;
    default:
      break;
  }
}

// Looks for an upgrade that the fund can pay for. The list is walked from the back and each hit
// overwrites the last, so the one nearest the front wins: if the first and third of three are
// affordable, the first is kept. One upgrade already under way ends the search, and
// canShowFundsEnough stays false.
void GameManager::hasUpgrade() {
  canShowFundsEnough = false;
  if (!xAttributeInfo_ || upgrades.empty() || !GameStepManager::isAvatarTutorialUpgradeDeliverComplete()) return;
  bool isAffordable = false;
  for (auto entry = upgrades.rbegin(); entry != upgrades.rend(); ++entry) {
    const auto& upgrade = **entry;
    if (upgrade.is_started) return;
    // A component at its top level has no next row. At level 3 of 5 the price of level 4 is looked
    // up; at 5 of 5 it is skipped.
    if (upgrade.current_component_level >= getThisUpgradesCountForDefaultTank(upgrade.type_id)) continue;
    const auto next = getUpgradeMap().find(
        {{"upgrade_type", upgrade.type_id}, {"upgrade_level", upgrade.current_component_level + 1}});
    if (!next || xAttributeInfo_->fund <= getUpgradeFund(next.whole("price_fund"))) continue;
    isAffordable = true;
    fundsEnoughUpgradeID = getThisUpgradesNumber(upgrade.type_id);
  }
  canShowFundsEnough = isAffordable;
  if (!isAffordable) fundsEnoughUpgradeID = NOT_SET;
}

void GameManager::setUserInfo(const XMO_UserInfo_Change& info) {
  setNickName(info.role_nickname);
  setNationality(info.nationality);
}

namespace {

// The chat shows the player in its rows.
void redrawChat() {
  auto* chat = ChatUIBase::instance();
  auto* lobby = ExhibitionUIBase::instance();
  // Entering the chat again in its present mode redraws it. Without the isDisplayed test, a change
  // of name would open a chat that the player has closed.
  if (chat && lobby && chat->isDisplayed()) lobby->enterExclamationUI(1, chat->mode());
}

}  // namespace

void GameManager::setNickName(const std::string& name, bool show) {
  // Stored before the record is tested, so a name that comes earlier than the record is still
  // known. An empty name changes nothing and only draws again.
  if (!name.empty()) run().currentNickName = name;
  if (!xAttributeInfo_) return;
  if (!name.empty()) xAttributeInfo_->nickname = name;
  if (!show) return;
  if (auto* top = TopUIBase::instance()) top->setNickName(xAttributeInfo_->nickname);
  if (auto* legion = LegionUIBase::instance()) legion->setNickName(xAttributeInfo_->nickname);
  redrawChat();
}

void GameManager::setNationality(const std::string& country, bool show) {
  if (!xAttributeInfo_) return;
  if (!country.empty()) xAttributeInfo_->nationality = country;
  if (!show) return;
  if (auto* top = TopUIBase::instance()) top->setNationality(xAttributeInfo_->nationality);
  if (auto* legion = LegionUIBase::instance()) legion->setCountry(xAttributeInfo_->nationality);
  redrawChat();
}

GameManager::HeadImage GameManager::headImageData(std::string country, uint32_t roleId, bool isNpc) const {
  // Role 0 stands for the player, except for an NPC, which keeps 0.
  if (roleId == 0 && !isNpc && xAttributeInfo_) roleId = xAttributeInfo_->role_id;
  // Other players choose this text, and it becomes a path.
  const bool isCode = std::all_of(country.begin(), country.end(), [](unsigned char c) { return std::isalpha(c); });
  // "DE" stays as it is, while an empty text or one like "a/b" becomes "IF". The replaced code is
  // also what the result carries as its key.
  if (country.empty() || !isCode) country = "IF";
  const std::string flag = std::string(ResourcePaths::COUNTRY_FLAG_PATH) + country + ".png";
  if (configuration().isZOZevoduva) {
    const auto id = QQCache::instance().loadOpenID(roleId);
    const auto user = id.empty() ? std::nullopt : QQCache::instance().findQQInfo(id);
    // With a picture of the player's own, the flag moves to the third field; without one, the flag
    // is the picture and the third field is empty.
    return user ? HeadImage{id, user->figureurl, flag} : HeadImage{country, flag, ""};
  }
  if (auto uid = SocialIOS::findFriendUid(roleId); !uid.empty()) {
    return {uid, SocialIOS::findFriendPicture(roleId), flag};
  }
  return {country, flag, ""};
}

}  // namespace karvo
