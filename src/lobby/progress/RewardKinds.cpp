/*
 * Holds one fixed table that says how each kind of reward is drawn, named and sounded, and answers
 * lookups in it. A caller finds a row by reward type or by highlight name, then asks the row for
 * strings that may depend on an id. The rows are constant and live as long as the program, so the
 * returned pointers stay valid and nobody has to free them.
 */
#include "lobby/progress/RewardKinds.h"

#include <algorithm>

#include "base/ConstTypes.h"
#include "engine/resource/LTOption.h"
#include "lobby/GameTexts.h"
#include "ui/clips/Clip.h"

namespace karvo {

namespace {

using enum ClipKind;

// Marks the plan row: numberOf and findFlash compare against this text to tell plans from amounts
// with one fixed style.
constexpr std::string_view plan = "number.plan";

// Lookups go from the top and take the first match, so a type should appear once. A row with an
// empty flash is known to highlights by its number style; with both empty, as for BOX, findFlash
// cannot reach it.
constexpr RewardKind kinds[] = {
    {REWARD_TYPE::DIAMOND, "", "number.diamond", "baseui/icon/Diamond.png", 60, 60, "STORE_DIAMOND", DiamondLight,
     "diamond"},
    {REWARD_TYPE::FUND, "", "number.fund", "baseui/icon/Fund.png", 60, 60, "STORE_FUND", FundLight, "fund"},
    {REWARD_TYPE::SCORE, "", "number.score", "baseui/icon/Score.png", 60, 60, "SCORE_EXPLOIT", RankLight, "score"},
    {REWARD_TYPE::FUEL, "", "number.fuel", "baseui/icon/Energy.png", 60, 60, "SALES_ENERGY", EnergyLight, "get_item"},
    {REWARD_TYPE::EXP, "", "number.exp", "baseui/icon/Exp.png", 60, 60, "GAMERESULT_EXP", XpLight, "exp"},
    {REWARD_TYPE::TANK, "tank", "", "ui/icon/tank/TankPhoto_#.png", 266, 150, "SALES_TANK", FundLight, "get_item"},
    {REWARD_TYPE::PATTERN, "pattern", "", "ui/icon/pattern/Pattern_#.png", 97, 69, "BOTTOM_PATTERN", FundLight,
     "get_item"},
    {REWARD_TYPE::DECAL, "decal", "", "ui/icon/decal/Decal_#.png", 97, 69, "BOTTOM_DECAL", FundLight, "get_item"},
    {REWARD_TYPE::PERSON_CUP, "person", "", "baseui/icon/Sign_PersonSeasonIcon.png", 120, 120, "", RankLight, "score"},
    {REWARD_TYPE::LEGION_CUP, "legion", "", "baseui/icon/Sign_LegionSeasonIcon.png", 120, 120, "", FundLight, "score"},
    {REWARD_TYPE::BOX, "", "", "baseui/icon/Box_#.png", 60, 60, "DAYSIGN_MYSTERY_PRIZE", FundLight, "get_item"},
    {REWARD_TYPE::VIP, "mc", "", "baseui/icon/Vip.png", 60, 60, "REWARD_VIP", FundLight, "get_item"},
    {REWARD_TYPE::PLAN, "", plan, "baseui/icon/technology/PLAN#_ICON_BIG.png", 48, 48, "REWARD_PLAN", FundLight,
     "get_item"},
    {REWARD_TYPE::CHEST, "", "", "baseui/icon/Box_#.png", 60, 60, "DAYSIGN_MYSTERY_PRIZE", FundLight, "get_item"},
    {RewardKind::TECHNOLOGY, "tech", "", "ui/icon/technology/Technology_#.png", 207, 153, "", FundLight, "get_item"},
};

// "baseui/icon/Box_#.png" with id 3 becomes "baseui/icon/Box_3.png".
std::string withId(std::string_view text, uint32_t id) {
  return replaceFirst(std::string(text), "#", std::to_string(id));
}

// Turns the end of the table, which must not be read, into the null that callers test for.
const RewardKind* take(const RewardKind* found) { return found == std::end(kinds) ? nullptr : found; }

}  // namespace

std::string RewardKind::pictureOf(uint32_t id) const { return withId(picture, id); }
std::string RewardKind::flashOf(uint32_t id) const { return flash.empty() ? numberOf(id) : std::string(flash); }
std::string RewardKind::numberOf(uint32_t id) const {
  // Only plans depend on the id. Other rows return their fixed style, which is "" for things such
  // as tanks.
  if (number != plan) return std::string(number);
  const auto style = LTOption::getNumberPlan(static_cast<int>(id));
  // A style name alone does not prove that the style exists, so it is looked up first.
  return LTOption::style(style) ? style : "";
}

const RewardKind* RewardKind::find(uint32_t type) { return take(std::ranges::find(kinds, type, &RewardKind::type)); }

// The way back from flashOf. "tank" matches by flash and "number.fund" by number style, while
// plans match by prefix because their style varies with the technology.
const RewardKind* RewardKind::findFlash(std::string_view flash) {
  return take(std::ranges::find_if(kinds, [&](const RewardKind& kind) {
    if (!kind.flash.empty()) return kind.flash == flash;
    return kind.number == plan ? flash.starts_with(plan) : kind.isAmount() && kind.number == flash;
  }));
}

}  // namespace karvo
