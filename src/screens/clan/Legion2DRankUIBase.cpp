/*
 * Holds what the rankings of players and of clans have in common. load() reuses a fitting list or
 * asks for one, received() checks that the reply answers this page's request, and fill(), which
 * the derived pages supply, writes the strip, the player's own row and the list through the
 * setters here. refresh() keeps the countdown going once received() has made it visible. The
 * answers of isSeason(), isClanLeague() and row() steer the shared steps.
 */
#include "screens/clan/Legion2DRankUIBase.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "lobby/GameSettings.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/clan/Corps.h"
#include "lobby/clan/Rankings.h"
#include "lobby/progress/RewardKinds.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "screens/clan/ClanPages.h"
#include "screens/clan/LegionUIBase.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/Fitting.h"
#include "screens/progress/ListRow.h"
#include "system/Files.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UILongList2D.h"

namespace karvo {

namespace {

constexpr const char* frames[] = {
    "LegionArenaBackGround",
    "Rank_Slot",
    "Rank_Time",
    "Arena_Button",
    "Arena_Button_Pressed",
    "Mylist_BackGround",
    "List_Shade_Top",
    "Mylist_BackGround_Pressed",
    "Introduce_Button",
    "List_Shade_Bottom",
    "Introduce_Button_Pressed",
    "Up_Icon",
};
constexpr int mostRows = 100;
constexpr double listTopWithoutStrip = 6;  // design units

// Leaves out the part that is zero: 49 hours read 2d1h, 48 read 2d and 5 read 5h. Zero hours read
// 0d, as the test for whole days comes first.
std::string durationText(uint32_t hours) {
  const uint32_t days = hours / 24, rest = hours % 24;
  if (rest == 0) return fmt::format("{}d", days);
  return days == 0 ? fmt::format("{}h", rest) : fmt::format("{}d{}h", days, rest);
}

// Cups and VIP have fixed pictures; for the rest the message names the file. A name that
// safeFileName() refuses gives an empty string, on which setPrize() gives up the slot.
std::string pictureOf(const XMO_Toplist_List_season_nexts_season_next_info& prize) {
  switch (prize.reward_type) {
    case REWARD_TYPE::PERSON_CUP:
      return "PersonSeasonIcon_Small.png";
    case REWARD_TYPE::LEGION_CUP:
      return "LegionSeasonIcon_Small.png";
    case REWARD_TYPE::VIP:
      return "Vip_Small.png";
    default:
      return safeFileName(prize.resource_conf).value_or("");
  }
}

}  // namespace

const Handlers& Legion2DRankUIBase::handlers() const {
  using R = Legion2DRankUIBase;
  static const Handlers table{{"onIntroduceButtonClicked", &R::onIntroduceButtonClicked},
                              {"onLegionArenaButtonClicked", &R::onLegionArenaButtonClicked},
                              {"onMyLegionButtonClicked", &R::onMyLegionButtonClicked},
                              {"onMyButtonClicked", &R::onMyButtonClicked}};
  return table;
}

bool Legion2DRankUIBase::isSeason() const { return mode() != GLOBAL_LEGION_MODE && mode() != GLOBAL_PERSON_MODE; }

// ---- Asking

std::span<const char* const> Legion2DRankUIBase::pictures() const { return frames; }

void Legion2DRankUIBase::build() {
  // Derived pages have a say in hasStrip(), and the strip and its background follow the same
  // answer.
  at("season_list").setVisible(hasStrip());
  at("season_list/tip").setVisible(mode() == SEASON_PERSON_MODE);
  at("season_list/tips").setVisible(mode() != SEASON_PERSON_MODE);
  at("Search_List_Bg").setVisible(hasStrip());
  // Only the all-time rankings go on from here: their list and its shadow move up to where the
  // strip would be.
  if (isSeason()) return;
  for (const char* name : {"content_group", "topshadow"}) at(name).setY(getAdaptY(listTopWithoutStrip));
}

// Season or all time, players from and how many, clans from and how many, and whether only the own league.
Value::List Legion2DRankUIBase::request() const {
  // Isn't only sent: isCurrent() compares it with the request behind the kept toplist, so
  // everything that makes two lists differ has to be in it. Clans of all time ask for false, 0, 0,
  // 1, 100, 0.
  const bool isOfClans = row().own == ClanPage::Own::Clan;
  return {isSeason(),        isOfClans ? 0 : 1,        isOfClans ? 0 : mostRows,
          isOfClans ? 1 : 0, isOfClans ? mostRows : 0, mode() == SEASON_MY_PERSON_MODE ? 1 : 0};
}

bool Legion2DRankUIBase::isCurrent() const {
  const auto& rankings = Rankings::instance();
  // A toplist that answered a different request, such as that of another ranking page, does not
  // count.
  return rankings.toplist && rankings.toplistRequest == request();
}

void Legion2DRankUIBase::load() {
  if (restored && isCurrent()) return received();
  if (isSeason()) Rankings::instance().needSaveSeasonEndTime = true;
  ask(GameDataManager::TOP_LIST, request(), [this](const auto&) { received(); });
}

void Legion2DRankUIBase::received() {
  // Another request was under way, and this is its reply.
  if (!isCurrent() && !std::exchange(hasAskedAgain_, true)) return load();
  // refresh() does nothing while the countdown is hidden, so this is also what starts it.
  for (const char* view : {"season_list/countdowntext", "season_list/time_background"}) at(view).setVisible(true);
  fill();
}

void Legion2DRankUIBase::refresh() {
  auto& view = at<UIText>("season_list/countdowntext");
  if (!isSeason() || !view.visible()) return;
  const auto& rankings = Rankings::instance();
  const std::string time = isClanLeague() ? rankings.getLVLSeasonEndTimeFormat() : rankings.getSeasonEndTimeFormat();
  // Runs on every refresh, but the text is built again only when the time reads differently. It
  // has to stay below the test for visibility, or a time would be remembered as written that never
  // was.
  if (std::exchange(lastTime_, time) == time) return;
  const char* title = isClanLeague() ? "SEASON_LEGION_VS_LEGION_REMAINDR_TITLE" : "SEASON_REMAINDR_TITLE";
  view.setText(joined({LT(LTString(title) + " ", LTOption::T20, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}),
                       LT(time, LTOption::T20, LTOption::COLOR_WHITE)}));
}

// ---- The strip

void Legion2DRankUIBase::setTips(const char* key) {
  at<UIText>("season_list/tips")
      .setText(LT(LTString(key), LTOption::T17, {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
}

void Legion2DRankUIBase::showIcon(UIView& image, const std::string& picture) {
  // The view has to be an image: the cast to a reference throws on anything else. The file's name
  // serves as its key too.
  dynamic_cast<UIImage2D&>(image).loadImage(picture, "assets/baseui/icon/" + picture, {}, true);
}

void Legion2DRankUIBase::setSeasonIcon(const std::string& picture) { showIcon(at("season_list/season_icon"), picture); }

void Legion2DRankUIBase::setSeasonNexts(uint32_t type) {
  std::vector<Prize> prizes;
  // The toplist carries the prizes of players and clans together, so those of the wanted type are
  // picked out, in their order.
  std::ranges::copy_if(Rankings::instance().toplist->season_nexts, std::back_inserter(prizes),
                       [&](const Prize& prize) { return prize.type == type; });
  setSeasonNexts(prizes);
}

// From left to right, the last one at the edge. A prize for the second place alone closes up to the right.
void Legion2DRankUIBase::setSeasonNexts(const std::vector<Prize>& prizes) {
  constexpr size_t slots = 5;
  const size_t count = std::min(prizes.size(), slots);
  if (count < 2) return;
  size_t slot = count;
  for (size_t i = 0; i < count; ++i, --slot) {
    // The equation holds until a slot has been skipped, so this happens once at most. With prizes
    // ending at places 1, 2 and 3, the first goes to bonus_3, the second skips to bonus_1, and the
    // third comes to slot 0 and is not placed.
    const bool closesUp = slot == count - i && prizes[i].end_index == 2;
    if (closesUp) --slot;
    // There is no bonus_0, and as slot is unsigned, counting on from 0 would wrap round to a huge
    // number.
    if (slot == 0) return;
    setPrize(at(fmt::format("season_list/bonus_{}", slot)), prizes[i]);
  }
}

void Legion2DRankUIBase::setPrize(UIView& slot, const Prize& prize) {
  const std::string range = fmt::format("{}-{}", prize.start_index, prize.end_index);
  const auto write = [&](const char* view, const std::string& text, const char* size, const char* colour) {
    slot.at<UIText>(view).setText(LT(text, size, {colour, LTOption::ALIGN_CENTER}));
  };
  const auto* kind = RewardKind::find(prize.reward_type);
  // Amounts are drawn as a number with its icon, all else as a picture. The comparison relies on
  // the order of the REWARD_TYPE values: a kind added after EXP goes to the pictures.
  if (kind && kind->isAmount() && prize.reward_type <= REWARD_TYPE::EXP) {
    const std::string style(kind->number);
    constexpr uint32_t mostInFull = 10'000;
    const bool isShort = prize.reward_type == REWARD_TYPE::FUND && prize.reward_number > mostInFull;
    // Only funds are shortened, by whole thousands and without rounding up: 10000 stays in full,
    // 10001 reads 10K and 25900 reads 25K.
    const Value amount = isShort ? Value(fmt::format("{}K", prize.reward_number / 1000)) : Value(prize.reward_number);
    // The amount is written twice in different modes, once as the bare number and once as the icon
    // alone, so that each has its own view.
    slot.at<UIText>("text").setText(
        LT(amount, style, {LTOption::NUMBER_MODE_NORMAL, LTOption::NUMBER_ICON_NONE, LTOption::ALIGN_CENTER}));
    slot.at<UIText>("icon").setText(
        LT(amount, style, {LTOption::NUMBER_MODE_BIG, LTOption::NUMBER_ICON_ONLY, LTOption::ALIGN_CENTER}));
    write("ranking_small_text", range, LTOption::T20, LTOption::COLOR_LIGHTKHAKI);
  } else {
    const std::string picture = pictureOf(prize);
    // Leaves before the slot is made visible, so no empty frame appears.
    if (picture.empty()) return;
    showIcon(slot.at("cup"), picture);
    if (prize.reward_type == REWARD_TYPE::VIP) {
      // For VIP the number is a time in hours: 72 reads 3d.
      write("text", durationText(prize.reward_number), LTOption::T28, LTOption::COLOR_LIGHTYELLOW);
      write("ranking_small_text", range, LTOption::T20, LTOption::COLOR_LIGHTYELLOW);
    } else {
      write("ranking_big_text", range, LTOption::T22, LTOption::COLOR_LIGHTYELLOW);
    }
  }
  slot.setVisible(true);
}

// ---- The player's own row

void Legion2DRankUIBase::setOwnRank(uint32_t rank) {
  const uint32_t most = GameSettings::whole("max_toplist_rank");
  // 0 is no rank and leaves the field empty. With a limit of 100, place 100 reads 100 and place
  // 101 reads 100+; a limit of 0 means there is none.
  setOwnRank(rank == 0 ? "" : rank <= most || most == 0 ? std::to_string(rank) : fmt::format("{}+", most));
}

void Legion2DRankUIBase::setOwnRank(const std::string& rank) {
  at<UIText>("mylist/mylist_rank_text")
      .setText(LT(rank, look().text, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
}

void Legion2DRankUIBase::setOwnScore(uint32_t score, const char* style) {
  at<UIText>("mylist/mylist_ranking_text").setText(LT(score, style, {LTOption::ALIGN_RIGHT, look().number}));
}

void Legion2DRankUIBase::setOwnName(const std::string& name, double room) {
  writeShrunk(at<UIText>("mylist/mylist_name_text"), room,
              LT(LTPlain(name), look().text, {LTOption::COLOR_LIGHTKHAKI, LTOption::FONT_MIX, LTOption::ALIGN_LEFT}));
}

// ---- Buttons

void Legion2DRankUIBase::onIntroduceButtonClicked() {
  // Only the own league and the clan league have an introduction; elsewhere the button does
  // nothing.
  auto* lobby = ExhibitionUIBase::instance();
  if (mode() == SEASON_MY_PERSON_MODE) lobby->enterPersonalIntroduceUI();
  if (isClanLeague()) lobby->enterLegionVsLegionIntroduceUI();
}

void Legion2DRankUIBase::onLegionArenaButtonClicked() {
  // The panel appears both to players without a clan and to clans outside the leaderboard, and the
  // id tells them apart.
  if (Corps::instance().id == 0) return findClan();
  ExhibitionUIBase::instance()->enterLegionVsLegionIntroduceUI();
}

void Legion2DRankUIBase::onMyLegionButtonClicked() {
  if (Corps::instance().id == 0) return findClan();
  isClanLeague() ? parentView().enterLegionzVsLegionMylegionMode() : parentView().enterCreatMode();
}

void Legion2DRankUIBase::onMyButtonClicked() { parentView().enterStatisticsMode(PlayerAccount::player()->role_id); }

void Legion2DRankUIBase::findClan() {
  // The clan screen is handed a status made up here, as if it had last been left on the search
  // page, and so opens there with the search button selected.
  ExhibitionUIBase::instance()->enterLegionUI(
      LegionUIBase::PERSONAL_TYPE, false,
      std::make_shared<PrevLegion2DStatus>(PrevLegion2DStatus{.parentViewType = LegionUIBase::PERSONAL_TYPE,
                                                              .legion2DUIMode = SEARCH_LEGION_MODE,
                                                              .key = {},
                                                              .select_button = LegionUIBase::SEARCH_BUTTON,
                                                              .select_sub_button = {}}));
}

}  // namespace karvo
