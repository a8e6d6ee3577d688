/*
 * Holds the player's record and is the place where changes to it are made and announced. The
 * server's record arrives whole through xAttributeInfo, and later updates go through setters that
 * take a value and a serial number, drop what is older than the last update, write the record and
 * execute the signal for the views. NOT_SET as a value leaves the number alone, so a setter can
 * also just announce it again. Role flags and VIP time are kept here too. Without a record the
 * setters leave early, so a record has to come before its updates.
 */
#include "lobby/account/PlayerAccount.h"

#include <algorithm>
#include <cctype>
#include <cmath>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "engine/resource/ResourcePaths.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/Lists.h"
#include "lobby/Presenter.h"
#include "lobby/RunState.h"
#include "lobby/account/Energy.h"
#include "lobby/battles/BattleActivities.h"
#include "lobby/battles/BattleActivityInfo.h"
#include "lobby/clan/Corps.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/GarageOps.h"
#include "lobby/requests/PlayerOps.h"
#include "lobby/services/AnalyticsIOS.h"
#include "lobby/services/social/SocialIOS.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Sales.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "net/web/Page.h"
#include "system/Clock.h"
#include "system/DataTable.h"
#include "ui/states/FiniteStateMachine.h"

namespace karvo {

namespace {

// A place in the table of levels or ranks, which begin at 1.
uint32_t clampLevel(uint32_t level, const DataTable& table) {
  // Levels outside the table move to its nearest end: with 30 rows 0 becomes 1 and 35 becomes 30.
  // The inner max keeps the upper bound at 1 for an empty table, since std::clamp needs bounds in
  // order.
  return std::clamp(level, 1u, std::max(1u, static_cast<uint32_t>(table.size())));
}

}  // namespace

// Takes seconds but keeps an end time in milliseconds: 90 seconds from now is the frame time plus
// 90,000.
void PlayerAccount::vipLeftTime(int64_t seconds) { vipEnd_ = frameTime() + seconds * 1000; }

// In milliseconds, unlike the setter. After the end it is negative, so callers test for more than
// zero.
int64_t PlayerAccount::vipLeftTime() const { return vipEnd_ == NEVER ? 0 : vipEnd_ - frameTime(); }

bool PlayerAccount::hasUnlockedAchievement() const {
  return xAttributeInfo_ && GameSettings::reaches(xAttributeInfo_->rank_level, "achievement_unlock_rank_level");
}

bool PlayerAccount::hasUnlockedTech() const {
  return xAttributeInfo_ && GameSettings::reaches(xAttributeInfo_->rank_level, "min_tech_rank");
}

const std::string& PlayerAccount::currentNickName() { return RunState::instance().currentNickName; }

void PlayerAccount::xAttributeInfo(Shared<XMO_Attribute_Info_200> record) {
  xAttributeInfo_ = std::move(record);
  // Serial numbers belong to the record they came with. Kept from the old one, they could make the
  // first updates of the new one look stale.
  serials_ = {};
  for (const auto& row : GameTables::TECH_TYPE()) {
    // Only types on sale get an entry, and setPlan checks serial numbers only for types that have
    // one.
    if (GameTables::onSale(row.whole("sale_in"))) serials_.plans[row.whole("id")] = 0;
  }
  // An empty record is allowed: it takes the old one away and resets the serial numbers, and
  // nothing is announced.
  if (!xAttributeInfo_) return;
  if (xAttributeInfo_->army_id != 0) Corps::instance().id = xAttributeInfo_->army_id;
  vipLeftTime(xAttributeInfo_->vip_left_sec);
  signalVip.execute();
  const auto logout = GameTexts::parseDate(xAttributeInfo_->last_logout_time);
  for (const auto& sale : Sales::instance().salesMessageOfPromotions) {
    const auto start = GameTexts::parseDate(sale->info.start_time);
    if (logout && start && *logout > *start) Sales::instance().needShowMainUISale = true;
  }
}

void PlayerAccount::xIncomeAndExpensesInfo(Shared<XMO_Income_And_Expenses> record) {
  income_ = std::move(record);
  AnalyticsIOS::trackPlayLevelUp();
}

void PlayerAccount::syncAttributeInfo(uint32_t battlesPlayed) {
  if (xAttributeInfo_) xAttributeInfo_->total_war_count = battlesPlayed;
}

// True for an update that must be dropped whole; else its serial number is the last one.
bool PlayerAccount::isStale(uint32_t Serials::*slot, uint32_t serial) {
  if (!xAttributeInfo_) return true;
  // An update without a number is accepted and leaves the last one as it was. After 7, a 6 is
  // dropped, another 7 still passes, and 9 becomes the new last.
  if (serial == NOT_SET) return false;
  auto& last = serials_.*slot;
  if (serial < last) return true;
  last = serial;
  return false;
}

void PlayerAccount::setDiamond(uint32_t value, uint32_t serial, bool playSound, bool show) {
  if (isStale(&Serials::diamond, serial)) return;
  // The record is known to exist here, because isStale has turned away the case without one.
  if (value != NOT_SET) xAttributeInfo_->money = value;
  if (playSound) Presenter::instance().playSound("diamond");
  if (show) signalDiamond.execute(xAttributeInfo_->money);
}

void PlayerAccount::setFund(uint32_t value, uint32_t serial, bool playSound, bool show) {
  if (isStale(&Serials::fund, serial)) return;
  if (value != NOT_SET) xAttributeInfo_->fund = value;
  // Comes after the new fund is in the record and before the signal, so listeners find the
  // upgrades already looked at.
  OwnedTanks::instance().hasUpgrade();
  if (playSound) Presenter::instance().playSound("fund");
  if (show) signalFund.execute(xAttributeInfo_->fund);
}

// Both complete the record: the name of the rank, and what it takes to the next rank or level.
void PlayerAccount::setScore(uint32_t exploit, uint32_t rankLevel, uint32_t serial) {
  if (isStale(&Serials::score, serial)) return;
  auto& player = *xAttributeInfo_;
  const auto& ranks = GameTables::ROLE_RANK_MAP();
  if (exploit != NOT_SET) player.exploit = exploit;
  if (rankLevel == NOT_SET) rankLevel = player.rank_level;
  // The old rank is kept to tell at the end whether signalLevel is due. A rank outside the table
  // is clamped before it serves as an index.
  const uint32_t before = std::exchange(player.rank_level, clampLevel(rankLevel, ranks));
  // Ranks begin at 1 and rows at 0: for rank 5 the row 4 is the rank itself and row 5 the next
  // one, which gives the next name and the exploit it requires.
  player.rank_name = ranks[player.rank_level - 1]["rank_name"].text();
  player.rank_name_next = ranks[player.rank_level]["rank_name"].text();
  player.exploit_next = ranks[player.rank_level].whole("require_exploit");
  signalScore.execute();
  if (player.rank_level != before) signalLevel.execute();
}

void PlayerAccount::setExp(uint32_t killed, uint32_t level, uint32_t serial) {
  if (isStale(&Serials::exp, serial)) return;
  auto& player = *xAttributeInfo_;
  const auto& levels = GameTables::ROLE_LEVEL_MAP();
  if (killed != NOT_SET) player.killed = killed;
  if (level == NOT_SET) level = player.level;
  const uint32_t before = std::exchange(player.level, clampLevel(level, levels));
  // The row at the level's own number is the next level: for level 12 it is row 12, the
  // thirteenth. Its requirement is what the player has to reach.
  player.requirement = levels[player.level].whole("require_killed");
  signalExp.execute();
  // setScore executes the same signal for ranks, so a listener cannot tell from it alone which of
  // the two has changed.
  if (player.level != before) signalLevel.execute();
}

void PlayerAccount::setPlan(uint32_t techType, uint32_t number, uint32_t serial) {
  if (!xAttributeInfo_) return;
  // Plans are numbered separately by type, so this check stands in for isStale. A type without an
  // entry is accepted whatever its number.
  if (auto last = serials_.plans.find(techType); last != serials_.plans.end() && serial != NOT_SET) {
    if (serial < last->second) return;
    last->second = serial;
  }
  if (number != NOT_SET) {
    for (auto& part : xAttributeInfo_->tech_part_list) {
      if (part.tech_type != techType) continue;
      part.cur_number = number;
      break;
    }
  }
  // Executed even when no part of this type was found or no number was given.
  signalPlans.execute();
}

// 0 stands for no plans as well as for an unknown type or a missing record.
uint32_t PlayerAccount::getPlan(uint32_t techType) const {
  if (!xAttributeInfo_) return 0;
  for (const auto& part : xAttributeInfo_->tech_part_list) {
    if (part.tech_type == techType) return part.cur_number;
  }
  return 0;
}

void PlayerAccount::setLegionArenaCup(uint32_t cups) {
  if (xAttributeInfo_ && cups != NOT_SET) xAttributeInfo_->legion_arena_cup = cups;
}

// The id matters for plans alone, where it is the tech type. Rewards of other types change nothing
// here.
void PlayerAccount::setRoleNumberByRewardType(uint32_t type, uint32_t id, uint32_t value, uint32_t serial) {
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

void PlayerAccount::setUserInfo(const XMO_UserInfo_Change& info) {
  setNickName(info.role_nickname);
  setNationality(info.nationality);
}

void PlayerAccount::setNickName(const std::string& name, bool show) {
  // The name outside the record is set even before a record exists. An empty name keeps the old
  // one in both places.
  if (!name.empty()) RunState::instance().currentNickName = name;
  if (!xAttributeInfo_) return;
  if (!name.empty()) xAttributeInfo_->nickname = name;
  if (show) signalName.execute();
}

void PlayerAccount::setNationality(const std::string& country, bool show) {
  if (!xAttributeInfo_) return;
  if (!country.empty()) xAttributeInfo_->nationality = country;
  if (show) signalNationality.execute();
}

PlayerAccount::HeadImage PlayerAccount::headImageData(std::string country, uint32_t roleId, bool isNpc) const {
  // Role 0 means the player's own picture, unless it is asked for an NPC, which keeps the 0.
  if (roleId == 0 && !isNpc && xAttributeInfo_) roleId = xAttributeInfo_->role_id;
  // Other players choose this text, and it becomes a path.
  const bool isCode = std::all_of(country.begin(), country.end(), [](unsigned char c) { return std::isalpha(c); });
  // all_of is true for an empty text, so that case needs its own test. "U/S" fails on the slash
  // and becomes "IF" like an empty one.
  if (country.empty() || !isCode) country = "IF";
  const std::string flag = std::string(ResourcePaths::COUNTRY_FLAG_PATH) + country + ".png";
  if (configuration().isZOZevoduva) {
    const auto id = QQCache::instance().loadOpenID(roleId);
    const auto user = id.empty() ? std::nullopt : QQCache::instance().findQQInfo(id);
    // With a picture the flag comes along as third value. Without one the flag takes the picture's
    // place, the country stands for the id and the third value is empty.
    return user ? HeadImage{id, user->figureurl, flag} : HeadImage{country, flag, ""};
  }
  if (auto picture = SocialIOS::findFriendPicture(roleId); !picture.empty()) {
    return {SocialIOS::findFriendUid(roleId), std::move(picture), flag};
  }
  return {country, flag, ""};
}

bool PlayerAccount::roleFlag(uint32_t bit) const { return xAttributeInfo() && (xAttributeInfo()->role_flags & bit); }

void PlayerAccount::setRoleFlag(uint32_t bit, bool value, bool submit) {
  if (!xAttributeInfo()) return;
  auto& flags = xAttributeInfo()->role_flags;
  // The other bits stay as they are: setting 2 in 5 gives 7, clearing 1 in 5 gives 4.
  flags = value ? flags | bit : flags & ~bit;
  // The whole set of flags is sent, not the one bit, so changes made earlier without submitting go
  // along with it.
  if (submit) GameDataManager::requestData(GameDataManager::ROLE_FLAG_SUBMIT, true, {}, {}, {flags});
}

using Flags = op::RoleFlags;

void PlayerAccount::setFirstArmyFlagsTrue() { setRoleFlag(Flags::ARMY_AVATAR_SHOWED); }

void PlayerAccount::setFirstCustomFlagsTrue() { setRoleFlag(Flags::CUSTOM_AVATAR_SHOWED); }

// Called by Energy::charge when the energy left no longer pays for the same battle.
void PlayerAccount::setFreeEnergyCommingFlagsTrue() {
  setRoleFlag(Flags::FREE_ENERGY_COMMING);
  Presenter::instance().playSound("energy_fill");
}

void PlayerAccount::setFreeEnergyCommingFlagsFalse() { setRoleFlag(Flags::FREE_ENERGY_COMMING, false); }

void PlayerAccount::setFreeEnergyGoneFlagsTrue() { setRoleFlag(Flags::FREE_ENERGY_GONE); }

void PlayerAccount::setShowUnlockShowAchievement() { setRoleFlag(Flags::SHOW_UNLOCK_ACHIEVEMENT); }

// Changes the local record only; no request is sent for it here.
void PlayerAccount::setFreeChangeNickName() { setRoleFlag(Flags::FREE_CHANGE_NICKNAME, true, false); }

void PlayerAccount::setTechGameStepFlagsTrue() { setRoleFlag(Flags::IS_SHOW_TECH_GAME_STEP); }

void PlayerAccount::setTechBattleTipsFlagsTrue() { setRoleFlag(Flags::IS_SHOW_TECH_BATTLE_TIPS); }

void PlayerAccount::setDMBattleTipsFlagsTrue() { setRoleFlag(Flags::IS_SHOW_DM_TIPS); }

// Without locks in the configuration it is open even before a record exists. With them a missing
// record means locked, and the level decides, not the rank.
bool PlayerAccount::isScopeUnlock() const {
  return !configuration().USE_LOCK ||
         (xAttributeInfo() && xAttributeInfo()->level >= GameSettings::unlock_scope_level());
}

bool PlayerAccount::isN2oUnlock() const {
  return !configuration().USE_LOCK || (xAttributeInfo() && xAttributeInfo()->level >= GameSettings::unlock_N2O_level());
}

void PlayerAccount::updateVipInfo() {
  // A remaining time of exactly 0 counts as ended, which includes an end time that was never set.
  if (!PlayerGoods::hasVip() || vipLeftTime() > 0) return;
  op::Vip::getVipInfo();
  // The rate drops at once and does not wait for the reply to the request above.
  OwnedTanks::instance().updateVipRateByVipLeftTime(0);
}

void PlayerAccount::setVipInfo(uint32_t secondsLeft) {
  if (!xAttributeInfo_) return;
  xAttributeInfo_->vip_left_sec = secondsLeft;
  vipLeftTime(secondsLeft);
  signalVip.execute();
  // Tickets are updated only at the end of VIP, after the record and the signal, so the activities
  // already find the new state.
  if (secondsLeft != 0) return;
  for (const auto& activity : BattleActivities::instance().battleActivitys()) activity->updateTicketByVipEnd();
}

// Brings the views of the exhibition up to date from the record; in other states it does nothing.
// The setters are called without new values, so setExp and setScore also work out the requirements
// and rank names again.
void PlayerAccount::setNewAttributeInfo() {
  const auto* states = FiniteStateMachine::instance();
  if (!states || states->currentId() != StateId::ExhibitionState) return;
  setExp();
  setScore();
  setNickName();
  setNationality();
  setDiamond();
  setFund();
  Energy::instance().setEnergy();
  // Comes last, so that a rookie step is entered when the numbers have been announced.
  if (!GameStepManager::isOutOfGamestep()) GameStepManager::instance().enterNowRookieGameStep(false);
}

}  // namespace karvo
