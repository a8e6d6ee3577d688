/*
 * Joins the progress the server sends with the achievement tables and keeps the result for the
 * achievement screen. setAchievement builds one info for each level on sale;
 * updateAchievementViewInfo picks one level a kind from those and sorts them. Both lists share the
 * same objects, so a changed state shows in both. Finished achievements take another path: they
 * line up in achievementShowVector and are announced one after another through the notification
 * queue. Rank achievements are apart from all this and go to the device's game service.
 */
#include "lobby/progress/Achievements.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "base/Value.h"
#include "engine/resource/LT.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/Lists.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/progress/AchievementInfo.h"
#include "lobby/progress/Rewards.h"
#include "lobby/requests/PlayerOps.h"
#include "lobby/requests/Request.h"
#include "lobby/services/social/GameCenterIOS.h"
#include "net/ServerLog.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "system/DataTable.h"

namespace karvo {

// True tells the caller that the avatar was created; on false nothing was changed or shown.
bool Achievements::showUnlockAchievement() {
  if (!GameSettings::flag("locked_achievement") || !PlayerAccount::instance().hasUnlockedAchievement()) return false;
  if (PlayerAccount::instance().roleFlag(op::RoleFlags::SHOW_UNLOCK_ACHIEVEMENT)) return false;
  PlayerAccount::instance().setShowUnlockShowAchievement();
  Presenter::instance().createAvatar("AVATAR_UNLOCK_ACHIEVEMENT");
  return true;
}

namespace {

// The column that names an achievement in this edition; null where nobody knows them.
const char* achievementColumn(const Configuration& config) {
  // The device comes first, so on iOS the other columns are never used. The VUZ launch wins over a
  // .debug bundle, and the package platform counts after both: 0 has a column, another value gives
  // null, and updateAchievements then does nothing.
  if (config.isIOSDevice) {
    return config.isApplicationKoreaLaunch() ? "achievements_code_ios_korea" : "achievements_code_ios";
  }
  if (config.isApplicationVUZLaunch()) return "achievements_code_vuz";
  if (config.device.bundleID.ends_with(".debug")) return "achievements_code_debug";
  return config.PACKAGE_PLATFORM == 0 ? "achievements_code_row" : nullptr;
}

}  // namespace

// Reports each rank above oldRank up to newRank. Going from 3 to 5 looks up achievements_id 2 and
// 3, for the ranks 4 and 5.
void Achievements::updateAchievements(uint32_t oldRank, uint32_t newRank) {
  const auto& config = configuration();
  const Value& loaded = GameCenterIOS::state().gameCenterAchivevment;
  const char* column = achievementColumn(config);
  // Rank 1 has no achievement. iOS must have its list loaded first, since the finished
  // achievements are recognised by it; Android goes on without that test.
  if (newRank <= 1 || !column || !(config.isAndroidDevice || (config.isIOSDevice && loaded.isList()))) return;

  // An oldRank of 0 counts as 1, so the loop starts at 2 or higher and the unsigned rank - 2 can't
  // wrap.
  for (uint32_t rank = std::max(oldRank, 1u) + 1; rank <= newRank; ++rank) {
    const auto code = GameTables::ACHIEVEMENTS().find("achievements_id", rank - 2)[column].text();
    const auto& list = loaded.list();
    // The value is rounded before it is compared, so 99.6 counts as complete and 99.4 does not.
    const bool isComplete = std::any_of(list.begin(), list.end(), [&](const Value& entry) {
      return entry["id"].text() == code && std::lround(entry["value"].number()) == 100;
    });
    if (!code.empty() && !isComplete) GameCenterIOS::reportAchievement(code, config.isIOSDevice ? 100 : 0);
  }
}

namespace {

const DataTable& levels() { return GameTables::NEW_ACHIEVEMENT(); }
DataRow kindOf(const DataRow& row) { return GameTables::NEW_ACHIEVEMENT_TYPE().find("type", row["type"]); }

using Entry = AchievementInfo::Entry;

// What a level must be like when the server told only about another one of its kind.
Entry derive(const DataRow& row, const Entry& told, const DataRow& toldRow) {
  // If the server told of level 2 at 30, level 1 with a target of 10 becomes 10 of 10 and GETED,
  // while level 3 with a target of 50 stays LOCK at 30.
  const uint32_t target = row.whole("target_value");
  // For an antitone kind lower is better: with a target of 5, a value of 3 has reached it and 7
  // has not. For other kinds it is the reverse.
  const bool isReached = kindOf(row)["antitone_tag"].truth() ? told.cur_value <= target : told.cur_value >= target;
  Entry entry{.achievement_id = row.whole("id"), .cur_value = told.cur_value, .state = ACHIEVEMENT_STATE::LOCK};
  if (isReached) {
    entry.cur_value = target;
    // Levels below the told one count as collected; one that is reached but not below it still has
    // its reward waiting.
    entry.state = toldRow.whole("level") > row.whole("level") ? ACHIEVEMENT_STATE::GETED : ACHIEVEMENT_STATE::CAN_GET;
  }
  return entry;
}

}  // namespace

// With special_show_tag the real count is hidden: the level stands at 0 of 1 whatever the entry
// says, so progress() gives 0.
AchievementInfo::AchievementInfo(const Entry& entry, const DataRow& row, const DataRow& kind)
    : id(entry.achievement_id),
      value(kind["special_show_tag"].truth() ? 0 : entry.cur_value),
      targetValue(kind["special_show_tag"].truth() ? 1 : row.whole("target_value")),
      state(entry.state),
      level(row.whole("level")),
      rewardValue(row.whole("reward_value")),
      rewardType(row.whole("reward_type")),
      achievementPoint(row.whole("achievement_point")),
      icon(row["icon"].text()),
      type(kind.whole("type")),
      typeName(LTString(kind["type_name"].text())),
      typeSerialNumber(kind.whole("serial_number")) {
  // Looks at the whole table, also at levels not on sale, so maxlevel can be higher than the
  // levels in achievementInfos_.
  for (const auto& other : levels()) {
    if (other["type"].same(row["type"])) maxlevel = std::max(maxlevel, other.whole("level"));
  }
  // targetValue is 1 for a special_show_tag kind; special_show_not_in_text puts the table's own
  // target into the text instead.
  const auto target =
      kind["special_show_not_in_text"].truth() ? row["target_value"].text() : std::to_string(targetValue);
  typeContent = replaceFirst(GameTexts::fill(kind["type_content"].text(), "#{value}", target), "#{sub_string}",
                             LTString(row["sub_string"].text()));
}

Achievements::Achievements()
    : signedIn_(GameCenterIOS::events().signedIn.add([](const std::string&, const std::string&) {
        // Starts from rank 1 at each sign-in, so ranks gained while signed out are caught up on.
        if (const auto* player = PlayerAccount::player()) updateAchievements(1, player->rank_level);
      })) {
  for (const auto& row : levels()) achievementTotalPoint += row.whole("achievement_point");
}

// Replaces all infos. A level the server told about is taken as sent; another one is derived from
// the first told level of its kind.
void Achievements::setAchievement(const XMO_Achievement_Data& data) {
  // The first entry of each achievement and of each kind.
  std::map<uint32_t, const Entry*> byId;
  // The pointers lead into data.achievement_list and are used just during this call. emplace keeps
  // the first entry of a key, so later duplicates are ignored.
  std::map<uint32_t, std::pair<const Entry*, DataRow>> byKind;
  for (const auto& entry : data.achievement_list) {
    byId.emplace(entry.achievement_id, &entry);
    if (auto row = levels().find("id", entry.achievement_id)) byKind.emplace(row.whole("type"), std::pair(&entry, row));
  }
  achievementInfos_.clear();
  for (const auto& row : levels()) {
    if (!GameTables::onSale(row.whole("sale_in"))) continue;
    // Stays like this, with nothing but its id set, when the server told of no level of the kind.
    Entry entry{.achievement_id = row.whole("id")};
    if (auto told = byId.find(entry.achievement_id); told != byId.end()) {
      entry = *told->second;
    } else if (auto kind = byKind.find(row.whole("type")); kind != byKind.end()) {
      entry = derive(row, *kind->second.first, kind->second.second);
    }
    achievementInfos_.push_back(std::make_shared<AchievementInfo>(entry, row, kindOf(row)));
  }
  updateAchievementViewInfo();
}

// The level to act on now: the lowest with a reward waiting, else the lowest in progress, else the highest.
Shared<AchievementInfo> Achievements::getAchievementViewInfo(uint32_t kind) const {
  // Pairs compare by group first and by level second. Levels 1 GETED, 2 CAN_GET and 3 LOCK give
  // (2,-1), (0,2) and (1,3), so level 2 wins; with all three GETED, (2,-3) is the smallest and
  // level 3 wins.
  const auto rank = [](const AchievementInfo& info) {
    // Signed, because negating an unsigned level would wrap to a huge number.
    const int level = static_cast<int>(info.level);
    switch (info.state) {
      case ACHIEVEMENT_STATE::CAN_GET:
        return std::pair(0, level);
      case ACHIEVEMENT_STATE::LOCK:
        return std::pair(1, level);
      default:
        return std::pair(2, -level);
    }
  };
  // Stays null when the kind has no level on sale; updateAchievementViewInfo leaves such a kind
  // out.
  Shared<AchievementInfo> best;
  for (const auto& info : achievementInfos_) {
    if (info->type == kind && (!best || rank(*info) < rank(*best))) best = info;
  }
  return best;
}

void Achievements::updateAchievementViewInfo() {
  achievementViewInfos.clear();
  for (const auto& kind : GameTables::NEW_ACHIEVEMENT_TYPE()) {
    if (auto info = getAchievementViewInfo(kind.whole("type"))) achievementViewInfos.push_back(std::move(info));
  }
  const auto group = [](const AchievementInfo& info) {
    return info.state == ACHIEVEMENT_STATE::CAN_GET ? 0 : info.state == ACHIEVEMENT_STATE::LOCK ? 1 : 2;
  };
  // Waiting rewards come first, then levels in progress, then the rest. In progress, 8 of 10
  // stands before 3 of 10; equal progress and the other groups go by serial number.
  std::stable_sort(achievementViewInfos.begin(), achievementViewInfos.end(), [&](const auto& a, const auto& b) {
    if (group(*a) != group(*b)) return group(*a) < group(*b);
    if (group(*a) == 1 && a->progress() != b->progress()) return a->progress() > b->progress();
    return a->typeSerialNumber < b->typeSerialNumber;
  });
}

void Achievements::setAchievementFinish(const XMO_Achievement_Finish& push) {
  const auto row = levels().find("id", push.achievement_id);
  if (!row) {
    ServerLog::pushLog(ServerLog::TYPE_ERROR, "XMO_Achievement_Finish",
                       "achievement_id error achievement_id:" + std::to_string(push.achievement_id));
    return;
  }
  // A push for a reward already collected must neither open a dialog nor raise the count.
  for (const auto& info : achievementInfos_) {
    if (info->id == push.achievement_id && info->state == ACHIEVEMENT_STATE::GETED) return;
  }
  const Entry entry{.achievement_id = push.achievement_id,
                    .cur_value = row.whole("target_value"),
                    .state = ACHIEVEMENT_STATE::CAN_GET};
  // A separate object for the dialog, at its full target; achievementInfos_ is not touched here.
  showAchievementFinish(std::make_shared<AchievementInfo>(entry, row, kindOf(row)));
  if (PlayerAccount::player()) ++PlayerAccount::player()->achievement_reward_num;
}

namespace {

void announce(const Shared<AchievementInfo>& info, Notification::Priority priority) {
  auto* queue = NotificationManager::instance();
  if (!queue) return;
  queue->pushNotification({Notification::ACHIEVEMENT, priority, [info] {
                             Presenter::instance().open(Screen::AchievementDialog, {.achievement = info});
                             // One dialog at a time: the next one queues behind this one.
                             std::erase(Achievements::instance().achievementShowVector, info);
                             if (!Achievements::instance().achievementShowVector.empty()) {
                               announce(Achievements::instance().achievementShowVector.front(),
                                        Notification::PRIORITY_VERY_HIGH);
                             }
                           }});
}

}  // namespace

// If A, B and C finish together, A is announced here and B and C just join the list; the callback
// of the one before takes itself out and announces the next.
void Achievements::showAchievementFinish(const Shared<AchievementInfo>& info) {
  // Tested before the push, as info itself would make the list non-empty.
  if (achievementShowVector.empty()) announce(info, Notification::PRIORITY_HIGH);
  achievementShowVector.push_back(info);
}

void Achievements::setAchievementLoginFinish() {
  auto* queue = NotificationManager::instance();
  if (!queue) return;
  queue->pushNotification({Notification::ACHIEVEMENT_LOGIN, Notification::PRIORITY_HIGH, [] {
                             // Read when the notification runs and not when it is queued, so
                             // rewards collected in between are already taken off.
                             const auto* record = PlayerAccount::player();
                             const auto count = std::to_string(record ? record->achievement_reward_num : 0);
                             Presenter::instance().createDialog(
                                 {.content = "DIALOG_ACHIEVEMENT_LOGIN",
                                  .message = GameTexts::fill("DIALOG_ACHIEVEMENT_LOGIN", "#{value}", count),
                                  .style = 1});
                           }});
}

void Achievements::getAchievementRewardSucceed(const XMO_Achievement_Get_Reward_Succeed_200& reply) {
  achievementPoint = reply.cur_achievement_point;
  for (const auto& change : reply.resources_change_list) Rewards::instance().setBouns(change, reply.role_message_id);
  // The view list holds the same objects, so the choice of the next level below already sees the
  // new state.
  for (const auto& info : achievementInfos_) {
    if (info->id == reply.achievement_id) info->state = ACHIEVEMENT_STATE::GETED;
  }
  if (Presenter::instance().isOpen(Screen::Achievement)) {
    const uint32_t kind = levels().find("id", reply.achievement_id).whole("type");
    auto shown = std::find_if(achievementViewInfos.begin(), achievementViewInfos.end(),
                              [&](const auto& info) { return info->type == kind; });
    // An open screen keeps its order: the kind's entry is replaced in place by the next level to
    // act on, and the signal carries that index. The list is sorted anew once it is rebuilt.
    if (shown != achievementViewInfos.end()) {
      *shown = getAchievementViewInfo(kind);
      signalEntry.execute(*shown, static_cast<size_t>(shown - achievementViewInfos.begin()));
    }
  } else {
    updateAchievementViewInfo();
  }
  // The counterpart of the increment in setAchievementFinish; the test keeps the count from
  // falling below zero.
  if (PlayerAccount::player() && PlayerAccount::player()->achievement_reward_num > 0)
    --PlayerAccount::player()->achievement_reward_num;
}

}  // namespace karvo
