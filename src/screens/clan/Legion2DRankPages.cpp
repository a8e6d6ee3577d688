// What the rankings of players and those of clans show.
#include <fmt/format.h>

#include <algorithm>

#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "lobby/GameSettings.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/clan/Corps.h"
#include "lobby/clan/Rankings.h"
#include "lobby/progress/RewardKinds.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "screens/clan/Legion2DRankUIBase.h"
#include "system/Files.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"

namespace karvo {

namespace {

// The best first, numbered anew.
template <class List, class Score>
void rankBy(List& list, Score score) {
  // Sorts and numbers the list in place, so every later reader of the same list sees the new
  // order. Equal scores keep the order they came in and still get different places: 50, 80, 50
  // becomes 80, 50, 50 with the numbers 1, 2, 3. Doing it again changes nothing.
  std::ranges::stable_sort(list, std::greater{}, score);
  uint32_t place = 0;
  for (auto& entry : list) entry.serial_number = ++place;
}

}  // namespace

// ---- Players

void Legion2DRankPersonUIBase::build() {
  Legion2DRankUIBase::build();
  at<UIText>("season_list/tip")
      .setText(LT(LTString("TOURNAMENT_BONUS_PERSONAL"), LTOption::T17, {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
  const auto* player = PlayerAccount::player();
  const auto head = PlayerAccount::instance().headImageData(player->nationality);
  at<UIImage2D>("mylist/mylist_flag").loadImage(head.key, head.url, head.rurl, true);
  // Level 7 gives the key Rank_7 and the file assets/ui/rank/Rank_7.png.
  const std::string rank = fmt::format("Rank_{}", player->rank_level);
  at<UIImage2D>("mylist/mylist_ranking_flag").loadImage(rank, fmt::format("assets/ui/rank/{}.png", rank), {}, true);
}

void Legion2DRankPersonUIBase::fill() {
  auto& list = *Rankings::instance().toplist;
  if (mode() == SEASON_MY_PERSON_MODE) {
    // In the own league the places are counted here by exploit; the other rankings keep the
    // numbers that came with the list.
    rankBy(list.rank, &XMO_Toplist_List_rank_rank_list::exploit);
    for (const auto& entry : list.rank) {
      // Takes over the new number, so that the pinned row and the list tell the same place. A
      // player who is not among the rows keeps the serial from the message.
      if (entry.role_id == PlayerAccount::player()->role_id) list.role_serial = entry.serial_number;
    }
    setLeague();
  }
  if (mode() == SEASON_PERSON_MODE) setSeasonIcon("PersonSeasonIcon.png");
  // A main_group of 0 means the player is in no group yet, and then the own league has no prizes
  // to show.
  if (mode() == SEASON_PERSON_MODE || (mode() == SEASON_MY_PERSON_MODE && list.main_group)) {
    setSeasonNexts(SEASON_NEXT_TYPE::PERSON_TYPE);
  }
  constexpr double nameRoom = 400;
  setOwnRank(list.role_serial);
  setOwnName(LTName(list.role_nickname), nameRoom);
  setOwnScore(list.role_rank_exploit, LTOption::NUMBER_SCORE);
  // Rows are built when the list wants them, perhaps after Rankings has received another toplist.
  // The callback therefore keeps its own pointer to the one that was sorted above.
  showRows(list.rank.size(), [kept = Rankings::instance().toplist](size_t i) { return entryOf(kept->rank[i]); });
}

void Legion2DRankPersonUIBase::setLeague() {
  const auto& list = *Rankings::instance().toplist;
  at("season_list/personal_introduce").setVisible(true);
  // Groups count downwards to 1, and whoever is there gets a different tip.
  constexpr uint32_t highest = 1;
  setTips(list.main_group == highest ? "SEASON_PERSON_TIPS_TOP" : "SEASON_PERSON_TIPS");

  // A picture named by the message goes before the group's own. The name passes through
  // safeFileName() first, and one it refuses counts as none.
  if (const auto own = safeFileName(list.role_resource_conf).value_or(""); !own.empty()) {
    setSeasonIcon(own);
  } else if (list.main_group) {
    // Main group 2 with secondary group 3 shows PersonSeasonIcon_2.png and, over it,
    // PersonSeasonIcon_Number_3.png. A secondary group of 0 has no number.
    setSeasonIcon(fmt::format("PersonSeasonIcon_{}.png", list.main_group));
    if (list.secondary_group) {
      showIcon(at("season_list/season_icon_num"), fmt::format("PersonSeasonIcon_Number_{}.png", list.secondary_group));
    }
  }
  if (list.main_group) {
    auto& panel = at("season_list/personal_reward");
    panel.setVisible(true);
    panel.at<UIText>("name_text")
        .setText(LT(LTString("SEASON_MYPERSON_GET_MONEY"), LTOption::T20,
                    {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
    StyledText pay;
    // Gathers all rewards of the player's own group into one line of text, in the order of the
    // message, by appending the runs of each amount. Rewards of an unknown kind, or of a kind that
    // is no amount, are passed over. If none is left, the field is written empty.
    for (const auto& group : list.season_groups) {
      const auto* kind = RewardKind::find(group.reward_type);
      const bool isOwn = group.main_group == list.main_group && group.secondary_group == list.secondary_group;
      if (!isOwn || !kind || !kind->isAmount()) continue;
      const auto amount =
          LT(group.reward_number, std::string(kind->number), {LTOption::NUMBER_MODE_SMALL, LTOption::ALIGN_RIGHT});
      pay.runs.insert(pay.runs.end(), amount.runs.begin(), amount.runs.end());
      pay.align = amount.align;
    }
    panel.at<UIText>("value_text").setText(pay);
  }
  // 0 means there is no group to rise to, and the panel is left alone.
  if (list.next_main_group) {
    auto& panel = at("season_list/personal_next_cup");
    panel.setVisible(true);
    showIcon(panel.at("cup"), fmt::format("PersonSeasonIcon_Small_{}.png", list.next_main_group));
    showIcon(panel.at("cup_number"), fmt::format("PersonSeasonIcon_Number_Small_{}.png", list.next_secondary_group));
    panel.at<UIText>("value_text")
        .setText(LT(fmt::format("1-{}", GameSettings::whole("season_next_cup_max")), LTOption::T22,
                    {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_CENTER}));
  }
}

// ---- Clans

void Legion2DRankLegionUIBase::build() {
  Legion2DRankUIBase::build();
  // An empty clan has id 0, so this only chooses between the clan's row and the invitation. The
  // figures follow with fill().
  setOwnClan({});
}

// Whoever has no clan is told where to find one, and is asked nothing.
bool Legion2DRankLegionUIBase::hasStrip() const {
  return Legion2DRankUIBase::hasStrip() && !(isClanLeague() && Corps::instance().id == 0);
}

bool Legion2DRankLegionUIBase::isCurrent() const {
  const uint32_t own = Corps::instance().id;
  // The same request can have been answered for another clan, if the player joined or left one
  // since, so the list's army_id has to match as well. The base's test comes first because it
  // makes sure that there is a toplist to look into.
  if (!isClanLeague()) return Legion2DRankUIBase::isCurrent() && Rankings::instance().toplist->army_id == own;
  const auto& league = ClanRecords::instance().legionVsLegionList;
  return own == 0 || (league && league->army_id == own);
}

void Legion2DRankLegionUIBase::load() {
  // The order decides: other rankings go the common way, a player without a clan gets the
  // invitation and no request is sent, a restored page with a fitting list draws at once, and only
  // then is the league asked for. A repeated request from received() comes through here too.
  if (!isClanLeague()) return Legion2DRankUIBase::load();
  if (Corps::instance().id == 0) return showArena("LEGION_VS_LEGION_NO_CORPS", "LEGION_ARENA_JOIN_LEGION");
  if (restored && isCurrent()) return received();
  ask(GameDataManager::LEGION_VS_LEGION_LIST_TYPE, {}, [this](const auto&) { received(); });
}

void Legion2DRankLegionUIBase::fill() {
  // The league is kept in ClanRecords, the other rankings in Rankings, so the two are filled
  // separately.
  if (isClanLeague()) return fillLeague();
  const auto& list = Rankings::instance().toplist;
  if (mode() == SEASON_LEGION_MODE) {
    setTips("TOURNAMENT_BONUS_DES");
    setSeasonIcon("LegionSeasonIcon.png");
    setSeasonNexts(SEASON_NEXT_TYPE::LEGION_TYPE);
  }
  // The place is taken as the message tells it; unlike the league's, this list is not sorted or
  // numbered here.
  setOwnRank(list->army_serial);
  setOwnClan({.id = list->army_id,
              .name = list->army_name,
              .value = list->army_exploit,
              .icon = list->army_icon,
              .members = list->army_member,
              .limit = list->limit_member});
  // Capturing by value copies the pointer behind the reference, so the rows keep reading this list
  // when Rankings has a newer one.
  showRows(list->army.size(), [list](size_t i) { return entryOf(list->army[i]); });
}

void Legion2DRankLegionUIBase::fillLeague() {
  const auto& league = ClanRecords::instance().legionVsLegionList;
  // Written before the group is looked at, so a clan outside the leaderboard sees its row too.
  setOwnClan({.id = league->army_id,
              .name = league->army_name,
              .value = league->lvl_cup,
              .icon = league->army_icon,
              .members = league->army_member,
              .limit = league->limit_member});
  // Without a group there is nothing to rank. The strip and its background make way for the panel
  // that says so.
  if (league->legion_group_type == 0) {
    for (const char* view : {"season_list", "Search_List_Bg"}) at(view).setVisible(false);
    return showArena("LEGION_VS_LEGION_NOT_IN_LEADERBOARD", "LEADERBOARD_CHECK_LEVEL");
  }
  at("season_list/personal_introduce").setVisible(true);
  setTips("LEGION_LEGION_VS_LEGION_TIP");
  // There are five pictures to choose from, so group 7 shows ClanLeague_5.png like group 5.
  setSeasonIcon(fmt::format("ClanLeague_{}.png", std::min(league->legion_group_type, 5u)));
  rankBy(league->army, &XMO_Legion_Vs_Legion_List_army_army_list::lvl_cup);
  const auto own = std::ranges::find(league->army, league->army_id, &XMO_Legion_Vs_Legion_List_army_army_list::army_id);
  // Found after rankBy(), so the number is the place in the sorted list: the third clan reads 3.
  // One that is not among the rows reads 100+. The text goes in as a string, which passes by the
  // limit that the numeric setOwnRank() applies.
  setOwnRank(own == league->army.end() ? "100+" : std::to_string(own->serial_number));
  std::vector<Prize> prizes;
  // The league's rewards have a type of their own and are copied into Prize so that the same strip
  // can draw them. The prize's type stays unset, since the overload taking a vector does not
  // filter by it.
  for (const auto& reward : league->rewards) {
    auto& prize = prizes.emplace_back();
    prize.start_index = reward.start_index;
    prize.end_index = reward.end_index;
    prize.reward_type = reward.reward_type;
    prize.reward_number = reward.reward_value;
  }
  setSeasonNexts(prizes);
  showRows(league->army.size(), [league](size_t i) { return entryOf(league->army[i]); });
}

// Of the clan's own row, or what invites into one.
void Legion2DRankLegionUIBase::setOwnClan(const ClanEntry& clan) {
  auto& row = at("mylist");
  // Corps decides which views are seen, not the clan passed in, as that may still be empty. The
  // two groups of views exclude each other.
  const bool hasClan = Corps::instance().id != 0;
  for (const char* view : {"my_legion_button", "mylist_rank_text", "mylist_member_text", "mylist_flag",
                           "legion_name_text", "mylist_name_text", "mylist_ranking_text"}) {
    row.at(view).setVisible(hasClan);
  }
  for (const char* view : {"introduction_button", "mylist_introduction_text"}) row.at(view).setVisible(!hasClan);
  if (!hasClan) return invite();
  if (clan.id == 0) return;  // not told yet
  constexpr double nameRoom = 236;
  setOwnName(clan.name, nameRoom);
  setOwnScore(clan.value, isClanLeague() ? LTOption::NUMBER_LEGION_VS_LEGION : LTOption::NUMBER_SCORE);
  // A full clan stands out in red: 50/50 is red, 49/50 white.
  row.at<UIText>("mylist_member_text")
      .setText(LT(fmt::format("{}/{}", clan.members, clan.limit), LTOption::T26,
                  {clan.members == clan.limit ? LTOption::COLOR_RED : LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
  row.at<UIImage2D>("mylist_flag").loadLegionIcon(clan.icon, look().flag);
}

void Legion2DRankLegionUIBase::invite() {
  const auto* player = PlayerAccount::player();
  // The bonus is promised only to a known player who has not had it, and only once the settings
  // are there, because the amount in the text comes from them. In doubt the plain text is shown.
  const bool hasHadBonus = !player || player->has_join_army_bonus || !GameSettings::haveSettings();
  at<UIText>("mylist/mylist_introduction_text")
      .setText(hasHadBonus ? LT(LTString("WEEK_LEGION_NOT"), LTOption::T24, LTOption::COLOR_WHITE)
                           : LT(LTString("AVATAR_FIRST_ARMY_3"), LTOption::T24, LTOption::COLOR_WHITE,
                                {{"diamond", GameSettings::whole("first_army_diamond"), LTOption::NUMBER_DIAMOND}}));
}

// In place of the list.
void Legion2DRankLegionUIBase::showArena(const char* text, const char* button) {
  // Both uses share one panel and one button. Only the words differ here:
  // onLegionArenaButtonClicked() decides by the clan's id where the button leads.
  auto& panel = at("legion_arena");
  panel.setVisible(true);
  panel.at<UIText>("legion_arena_background_text")
      .setText(LT(LTString(text), LTOption::T26, LTOption::COLOR_LIGHTKHAKI));
  panel.at<UIText>("arena_button/text").setText(LT(LTString(button), LTOption::T30, LTOption::COLOR_WHITE));
}

}  // namespace karvo
