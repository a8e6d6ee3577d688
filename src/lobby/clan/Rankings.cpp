/*
 * Keeps the season list the server sent and measures season ends against the clock. The lobby's
 * slow tick calls updateServerSeasonlist and removeCupWhenSeasonRefresh about once a second; the
 * first raises a flag for a due entry, the second clears the player's cups after the end. The two
 * format methods only read state and return the time left as text.
 */
#include "lobby/clan/Rankings.h"

#include <algorithm>
#include <cmath>

#include "lobby/GameTexts.h"
#include "lobby/Lists.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/garage/PlayerGoods.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "system/Clock.h"

namespace karvo {

void Rankings::takeMainSeason(const Shared<XMO_Thumbnail_List>& list) {
  mainSeasonList = list;
  signalMainSeason.execute();
}

void Rankings::updateServerSeasonlist() {
  const auto now = PlayerGoods::nowDate();
  // Without a list or a server time nothing can be judged due, so the flag stays as it was.
  if (!mainSeasonList || !now) return;
  // Seconds on the server's clock.
  const auto isDue = [&](const auto& season) { return int64_t{season.update_time} * 1000 <= *now; };
  const auto& persons = mainSeasonList->individual_list;
  const auto& legions = mainSeasonList->legion_list;
  // Or-assignment keeps a flag raised by an earlier tick, even when no entry is due now.
  needSendMainSeasonList |=
      std::any_of(persons.begin(), persons.end(), isDue) || std::any_of(legions.begin(), legions.end(), isDue);
}

void Rankings::removeCupWhenSeasonRefresh() {
  auto* player = PlayerAccount::player();
  if (hasRemovedCup_ || season_end_time.empty() || !player) return;
  const auto end = GameTexts::parseDate(season_end_time);
  if (!end || wallClockMilliseconds() <= *end) return;
  // Set only once the cups can really be cleared, so a missing player or unreadable date is tried
  // again next tick.
  hasRemovedCup_ = true;
  player->has_person_cup = 0;
  player->has_legion_cup = 0;
}

std::string Rankings::getSeasonEndTimeFormat() const {
  if (season_end_time.empty()) return "0s";
  const auto end = GameTexts::parseDate(season_end_time);
  if (!end) return "1s";
  const int64_t left = *end - wallClockMilliseconds();
  return left < 0 ? "0s" : GameTexts::getShowTimeString(static_cast<double>(left));
}

std::string Rankings::getLVLSeasonEndTimeFormat() const {
  const auto& league = ClanRecords::instance().legionVsLegionList;
  const auto end = league ? GameTexts::parseDate(league->season_end_time) : std::nullopt;
  // A missing league or unreadable date becomes -1 and so shows as "0s", like a season already
  // over.
  const int64_t left = end ? *end - wallClockMilliseconds() : -1;
  return left < 0 ? "0s" : GameTexts::getShowTimeString(static_cast<double>(left));
}

}  // namespace karvo
