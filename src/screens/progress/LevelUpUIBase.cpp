/*
 * Shows a new level or rank with two sections of cells, one for the rewards and one for what it
 * unlocks. The constructor works out both lists from the level-up record, the settings and the
 * game tables, before there is a view. layout then adds a template cell for each entry, and fill
 * writes the texts and pictures into these cells. The two meet through names made of a prefix and
 * a number, so the lists must stay unchanged between them.
 */
#include "screens/progress/LevelUpUIBase.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <utility>

#include "base/ConstTypes.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/RankLevelUpInfo.h"
#include "lobby/progress/RewardKinds.h"
#include "screens/progress/ListRow.h"
#include "screens/progress/RewardPicture.h"
#include "ui/Layout.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIScrollBar2D.h"

namespace karvo {

namespace {

constexpr LobbyPopUp::PictureRow pictures[] = {
    {"BackGround_Gray", "assets/baseui/avatar/BackGround.png"},
    {"Level_Up_Background", "assets/baseui/level_up/Level_Up_Background.png"},
    {"Top_Bg", "assets/baseui/level_up/Top_Bg.png"},
    {"Reward_Item_Bg", "assets/baseui/level_up/Reward_Item_Bg.png"},
    {"Bottom_Button", "assets/baseui/level_up/Bottom_Button.png"},
    {"Bottom_Button_Pressed", "assets/baseui/level_up/Bottom_Button_Pressed.png"},
};

// The cells, two in a row below the heading of their section.
constexpr int columnWidth = 177, rowHeight = 130, left = 24, aloneLeft = 112, headingHeight = 40;
// In the units of the layout. textRoom is narrower than columnWidth, so the texts of neighbouring
// cells do not touch.
constexpr double listWidth = 384, listHeight = 346, textRoom = 154;
constexpr Point2D tankBox(96, 56), paintBox(70, 50), amountBox(60, 60);

// The goods are looked up by their own type, so the reward type is converted first. The result can
// be null, and both callers allow for that.
std::shared_ptr<PaintInfo> paintOf(uint32_t rewardType, uint32_t model) {
  return PlayerGoods::getPatternDecalInfoByTypeAndID(static_cast<uint32_t>(REWARD_TYPE::goodsOf(rewardType)), model);
}

Point2D boxOf(uint32_t rewardType) {
  return rewardType == REWARD_TYPE::TANK                                          ? tankBox
         : rewardType == REWARD_TYPE::PATTERN || rewardType == REWARD_TYPE::DECAL ? paintBox
                                                                                  : amountBox;
}

StyledText khaki(const std::string& text) {
  return LT(LTPlain(text), LTOption::T18, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_CENTER});
}

// Makes the key of a map's text from its name: "desert" gives MAP_DESERT. The letters go through
// unsigned char because toupper is undefined for negative values.
std::string mapName(std::string name) {
  std::ranges::transform(name, name.begin(), [](unsigned char c) { return std::toupper(c); });
  return LTString("MAP_" + name);
}

// A line break in the name becomes a space, so that the name stays on one line in its cell.
std::string tankName(uint32_t model) {
  return replaceFirst(LTString(GameTables::getTankNameByModelId(model)), "\n", " ");
}

}  // namespace

const Handlers& LevelUpUIBase::handlers() const {
  static const Handlers table{{"onBottomButtonClicked", &LevelUpUIBase::onBottomButtonClicked}};
  return table;
}

LevelUpUIBase::LevelUpUIBase(std::shared_ptr<RankLevelUpInfo> levelUp)
    : LobbyPopUp(Screen::LevelUp, pictures), levelUp_(std::move(levelUp)) {
  for (const auto& bonus : levelUp_->bonus_list) rewards_.push_back(rewardCell(bonus));
  findUnlocks();
}

// ---- What there is to show

LevelUpUIBase::Cell LevelUpUIBase::rewardCell(const RankLevelUpInfoBonusList& bonus) {
  Cell cell;
  // A type that is not found leaves the picture empty, and showCells then leaves the icon alone.
  // The cell itself still takes its place.
  const auto* kind = RewardKind::find(bonus.bonus_type);
  if (kind) {
    cell.picture = kind->pictureOf(bonus.bonus_id);
    cell.size = pictureSize(*kind, boxOf(bonus.bonus_type));
  }
  switch (bonus.bonus_type) {
    case REWARD_TYPE::FUEL:
      cell.text = khaki(LTString("SALES_FULL_ENERGY"));
      break;
    case REWARD_TYPE::TANK:
      cell.text = khaki(tankName(bonus.bonus_id));
      break;
    case REWARD_TYPE::PATTERN:
    case REWARD_TYPE::DECAL:
      // Without a paint for this id the cell keeps its picture but has no text.
      if (const auto paint = paintOf(bonus.bonus_type, bonus.bonus_id)) {
        // The remaining seconds are passed as milliseconds: 90 go in as 90000.
        const auto time = GameTexts::getShowTimeString(bonus.remnant_second * 1000.0);
        cell.text = LT(LTPlain(paint->getPatternDecalStrByInfo()) + " #{time}", LTOption::T18,
                       {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_CENTER},
                       {{"time", "(" + time + ")", LTOption::T18, LTOption::COLOR_LIGHTBLUE}});
      }
      break;
    case REWARD_TYPE::VIP:
      // The number counts hours here and is turned into milliseconds: 24 go in as 86400000.
      cell.text = khaki(GameTexts::getShowTimeString(bonus.bonus_number * 3'600'000.0, 1));
      break;
    default:
      // Kinds without a case of their own show their amount; an unknown type stays without text.
      if (kind) cell.text = khaki("x" + addCommaNumber(std::to_string(bonus.bonus_number)));
      break;
  }
  return cell;
}

void LevelUpUIBase::findUnlocks() {
  const uint32_t reached = levelUp_->bonus_level;
  // Only the very level named in a setting opens it: a setting of 5 matches at 5 and no more at 6.
  // A level of 0 opens nothing, even where a setting is 0 as well.
  const auto opens = [&](const char* setting) { return reached != 0 && reached == GameSettings::whole(setting); };
  if (levelUp_->level_up_type == RANK_LEVEL_UP_TYPE::LEVEL) {
    if (opens("unlock_N2O_exp_level")) {
      unlockFunction("N2O_FUNCTION", "baseui/level_up/map/Movement_Icon.png");
    } else if (opens("unlock_scope_exp_level")) {
      unlockFunction("SCOPE_FUNCTION", "baseui/level_up/map/Scope_Icon.png");
    }
    if (opens("fak_unlock_level")) unlockFunction("BATTLE_FAK_GAME", "baseui/level_up/map/Fak_Icon.png");
  } else if (levelUp_->level_up_type == RANK_LEVEL_UP_TYPE::RANK) {
    if (opens("create_army_rank_level")) unlockFunction("CREAT_LEGION_FUNCTION", "ui/legionflag/1_50.png");
  } else {
    // For any other type there is no column of requirements to compare, so the tables are not
    // searched.
    return;
  }
  unlockRows(GameTables::PATTERN_MODEL(), REWARD_TYPE::PATTERN);
  unlockRows(GameTables::DECAL_MODEL(), REWARD_TYPE::DECAL);
  unlockRows(GameTables::TANK_MODEL(), REWARD_TYPE::TANK);
  // NOT_SET stands for no kind of reward. unlockRows takes the missing kind as the sign that the
  // rows are maps, so it must not become a valid type.
  unlockRows(GameTables::MAP_INFO(), NOT_SET);
}

void LevelUpUIBase::unlockFunction(const char* key, const char* picture, Point2D size) {
  unlocks_.push_back({picture, size, khaki(LTString(key))});
}

// What is sold from this level or rank on; maps are no reward.
void LevelUpUIBase::unlockRows(const DataTable& table, uint32_t rewardType) {
  const char* required = levelUp_->level_up_type == RANK_LEVEL_UP_TYPE::LEVEL ? "level_required" : "rank_required";
  for (const auto& row : table) {
    // Equal, not at least: what was opened by an earlier level is not listed again. Rows that are
    // not on sale now are left out too.
    if (row.whole(required) != levelUp_->bonus_level || !GameTables::onSale(row.whole("sale_in"))) continue;
    if (row["is_super_tank"].truth()) continue;  // won by upgrades, whatever the level
    const uint32_t model = row.whole("model_id");
    const auto* kind = RewardKind::find(rewardType);
    if (!kind) {
      const auto picture = row["resource_conf"].text();
      // An empty file name stays empty and does not become a bare folder path, so that showCells
      // can skip the picture.
      unlocks_.push_back(
          {picture.empty() ? "" : "baseui/level_up/map/" + picture, {0, 0}, khaki(mapName(row["name"].text()))});
      continue;
    }
    // Tanks take their name from the tank table and need no paint. A pattern or decal whose paint
    // is not found still gets a cell, with its picture and an empty text.
    const auto paint = rewardType == REWARD_TYPE::TANK ? nullptr : paintOf(rewardType, model);
    const auto text = rewardType == REWARD_TYPE::TANK ? tankName(model)
                      : paint                         ? paint->getPatternDecalStrByInfo()
                                                      : "";
    unlocks_.push_back({kind->pictureOf(model), pictureSize(*kind, boxOf(rewardType)), khaki(text)});
  }
}

// ---- The view

// Below the rewards, and the room of their heading.
int LevelUpUIBase::unlockTop() const {
  // Adding 1 before halving counts a half-filled row as a whole one: 3 rewards take 2 rows, so 2 *
  // 130 + 40 = 300. Without rewards the second section starts at the top.
  return rewards_.empty() ? 0 : static_cast<int>(rewards_.size() + 1) / 2 * rowHeight + headingHeight;
}

std::shared_ptr<XmlNode> LevelUpUIBase::layout() const {
  const auto layout = LobbyPopUp::layout();
  const auto append = [&](const char* name, size_t count, int top) {
    for (size_t i = 0; i < count; ++i) {
      // Taken anew in each pass, since the name and position set below belong to one cell only.
      const auto cell = getTemplate(layout, "scrollbar_button");
      const int column = static_cast<int>(i % 2), row = static_cast<int>(i / 2);
      cell->set("name", fmt::format("{}{}", name, i + 1));
      // A single cell stands in the middle at 112. Otherwise the columns begin at 24 and 201, and
      // the last of an odd number stays on the left.
      cell->set("x", std::to_string(count == 1 ? aloneLeft : column * columnWidth + left));
      // The fifth cell has i = 4, so it is in row 2, 260 below the top of its section.
      cell->set("y", std::to_string(top + row * rowHeight));
      addTemplate(cell, layout, "content");
    }
  };
  append("reward_btn_", rewards_.size(), headingHeight);
  // With 3 rewards the unlocked cells begin at 300 + 40 = 340, which leaves the space from 300 for
  // their heading.
  append("unlock_btn_", unlocks_.size(), unlockTop() + headingHeight);
  return layout;
}

void LevelUpUIBase::fill() {
  auto& content = at("group/content_group/content");
  const auto write = [](UIView& view, const char* key, const char* size, const char* color) {
    dynamic_cast<UIText&>(view).setText(LT(LTString(key), size, {color, LTOption::ALIGN_CENTER}));
  };
  write(at("group/tips"), "LEVEL_UP_TIPS", LTOption::T24, LTOption::COLOR_WHITE);
  write(at("group/bottom_btn/text"), "DIALOG_OK", LTOption::T26, LTOption::COLOR_BLACK);
  showTitle();
  if (!rewards_.empty()) write(content.at("reward_text"), "DIALOG_BONUS", LTOption::T26, LTOption::COLOR_LIGHTKHAKI);
  if (!unlocks_.empty()) {
    auto& heading = content.at("unlock_text");
    // Uses the same unlockTop as layout does for the cells, so the heading stays right above them.
    // The value is in layout units and has to be adapted to the screen here.
    heading.setY(heading.getAdaptY(unlockTop()));
    write(heading, "LEVEL_UP_UNLOCK", LTOption::T26, LTOption::COLOR_LIGHTKHAKI);
  }
  showCells("reward_btn_", rewards_);
  showCells("unlock_btn_", unlocks_);
  // Comes last, when the cells are filled and the second heading is in its place.
  at<UIScrollBar2D>("group/content_group").init(listWidth, listHeight);
}

void LevelUpUIBase::showTitle() {
  auto& title = at<UIText>("group/title");
  auto& icon = at<UIImage2D>("group/rank_icon");
  const auto level = std::to_string(levelUp_->bonus_level);
  const bool isRank = levelUp_->level_up_type == RANK_LEVEL_UP_TYPE::RANK;
  icon.setVisible(isRank);
  title.setShadow(ShadowFilter());
  // A type that is neither rank nor level gives an empty title.
  const auto text = isRank ? LTString("RANK_" + level)
                    : levelUp_->level_up_type == RANK_LEVEL_UP_TYPE::LEVEL
                        ? GameTexts::fill("LEVEL_UP_TITLE", "#{level}", level)
                        : "";
  title.setText(LT(LTPlain(text), LTOption::T30, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_CENTER}));
  // A level has no icon, so its title stays where the layout put it. For a rank the text must
  // already be set, because the icon's place depends on its width: a text 100 wide puts the icon
  // at -50 and the title at 20.
  if (!isRank) return;
  icon.loadImage("Rank_" + level, "assets/ui/rank/Rank_" + level + ".png", {}, true);
  // Side by side, with their common middle in that of the panel.
  icon.setAlignPointX(icon.getAdaptX(-title.textWidth() / 2));
  title.setAlignPointX(title.getAdaptX(20));
}

void LevelUpUIBase::showCells(const char* name, const std::vector<Cell>& cells) {
  for (size_t i = 0; i < cells.size(); ++i) {
    // The names count from 1, as in layout; a different prefix or start would miss the cells made
    // there.
    auto& view = at(fmt::format("group/content_group/content/{}{}", name, i + 1));
    const auto& [picture, size, text] = cells[i];
    // Written before the check of the picture, so a cell without one still gets its text.
    writeShrunk(view.at<UIText>("text"), textRoom, text);
    if (picture.empty()) continue;
    auto& icon = view.at<UIImage2D>("icon");
    icon.setXmlWidth(size.x);
    icon.setXmlHeight(size.y);
    icon.loadImage(picture, "assets/" + picture, {}, true);
  }
}

}  // namespace karvo
