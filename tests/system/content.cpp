// The game's own tables, where content/build has made them.
#include <gmock/gmock.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <sstream>

#include "system/DataTable.h"

namespace karvo {
namespace {

const std::filesystem::path assets = KARVO_ROOT "/assets";

// Loads tables on demand for one test. googletest builds a new fixture for each test, so tables
// are read again there and no test sees what another one loaded.
class ContentTables : public testing::Test {
 protected:
  // A skip in SetUp also keeps the test body from running, so the tests can use the tables without
  // asking again whether the folder is there.
  void SetUp() override {
    if (!exists(assets)) GTEST_SKIP() << "there are no assets; content/build makes them";
  }
  // Parses a table at its first use and hands out the same object afterwards. A std::map leaves
  // its nodes in place when it grows, so a returned reference stays good while later calls load
  // more tables. The loops below need that, as they go over one table and load others inside.
  const DataTable& table(const std::string& name) {
    auto [found, isNew] = tables_.try_emplace(name);
    if (!isNew) return found->second;
    std::ifstream file(assets / "data" / (name + ".db"), std::ios::binary);
    // A file that cannot be opened reads as empty text, which is refused with
    // std::invalid_argument. A missing table thus ends the test here and does not pass for one
    // without rows.
    found->second.fill(parseTable(std::string(std::istreambuf_iterator<char>(file), {})));
    EXPECT_EQ(found->second.name, name);
    return found->second;
  }
  // Maps each keyword to its text in one language. The column has the name that follows "string_"
  // in the table's name, so "en" reads the column en of string_en. A repeated keyword keeps its
  // last text, and the size of the map counts distinct keywords.
  std::map<std::string, std::string> texts(const std::string& column) {
    std::map<std::string, std::string> all;
    for (auto& row : table("string_" + column)) all[row["keyword"].text()] = row[column].text();
    return all;
  }

 private:
  std::map<std::string, DataTable> tables_;
};

// Splits at any run of white space, so blanks at the ends or doubled ones yield no empty words.
// The lists below are joined from pieces and depend on this.
std::vector<std::string> words(const std::string& text) {
  std::istringstream stream(text);
  return {std::istream_iterator<std::string>(stream), {}};
}

TEST_F(ContentTables, HaveTheColumnsThatTheGameReads) {
  // The leading blank separates this from the name before it: "model_name" + values gives
  // "model_name armor" and not "model_namearmor".
  const std::string values = " armor attack movement firespeed ";
  const std::string goods =
      " model_id level_required rank_required cup_required cup_count sale_in package_flag "
      "serial_number price_fund price_money resource_url model_name" +
      values;
  const std::string parts =
      "upgrade_type upgrade_level price_fund price_money role_level_required building_time_seconds "
      "resource_conf total_increase_armor total_increase_attack total_increase_movement "
      "total_increase_firespeed";
  const std::pair<std::string, std::string> needs[] = {
      {"role_level_map", "level_value require_killed max_can_obtain_fund" + values},
      {"role_rank_map", "rank_value rank_name require_exploit"},
      {"tank_model",
       "name class_id group_id is_super_tank link_model_id upgrade_limit upgrade_time_quotiety upgrade_fund_quotiety "
       "armor_quotiety attack_quotiety movement_quotiety firespeed_quotiety active_tech_num unactive_tech_num "
       "body_width "
       "body_length turret_position gun_position specular_color diffuse_color" +
           goods},
      {"tank_group",
       "group_id group_name pattern_group decal_group upgrade_group energy_cost_group energy_fill_group "
       "battle_group challenge_group"},
      {"upgrade_type", "type_id serial_number"},
      {"upgrade_map", parts},
      {"super_upgrade_map", parts},
      {"pattern_model", "name texture color_r color_g color_b color_a useful_life resource_conf" + goods},
      {"decal_model", "name texture decal_type useful_life resource_conf" + goods},
      {"map_info", "map_id name level_required rank_required sale_in flags is_package allow_fak fak_level_required"},
      {"new_achievement",
       "id type level target_value reward_type reward_value achievement_point icon sub_string sale_in"},
      {"new_achievement_type",
       "type type_name type_content serial_number antitone_tag special_show_tag "
       "special_show_not_in_text"},
      {"tutorial_battle_mission", "id serial_number text title start_step need_show_progress"},
      {"tech", "id resource_name start_number trigger_mode"},
      {"tech_upgrade", "tech_type level tech_cd"},
      {"army_icon", "icon_id"},
      {"language_list", "code local_name is_support"},
  };
  for (auto& [name, columns] : needs) {
    // This has to be an ASSERT, since the next line reads row 0. That one row answers for the
    // columns of the whole table.
    ASSERT_FALSE(table(name).empty()) << name;
    for (auto& column : words(columns)) EXPECT_TRUE(table(name)[0][column]) << name << " lacks " << column;
  }
}

TEST_F(ContentTables, ReferToRowsThatExist) {
  // Each entry is a table and its column, then the table and the column in which that value must
  // be found.
  const std::array<std::string, 4> references[] = {
      {"tank_model", "group_id", "tank_group", "group_id"},
      {"tank_model", "link_model_id", "tank_model", "model_id"},
      {"upgrade_map", "upgrade_type", "upgrade_type", "type_id"},
      {"super_upgrade_map", "upgrade_type", "upgrade_type", "type_id"},
      {"decal_model", "decal_type", "decal_type", "type_id"},
      {"new_achievement", "type", "new_achievement_type", "type"},
      {"tech_upgrade", "tech_type", "tech", "id"},
  };
  for (auto& way : references) {
    for (auto& row : table(way[0])) {
      auto& value = row[way[1]];
      // Zero stands for no reference: a tank whose link_model_id is 0 passes, although no tank has
      // to have that id.
      EXPECT_TRUE(value.number() == 0 || table(way[2]).find(way[3], value)) << way[0] << "." << way[1] << value.text();
    }
  }
  EXPECT_TRUE(table("tank_group").find("group_id", 10)) << "stands for tanks that the tables lack";
  EXPECT_GE(table("map_info").size(), 2u) << "the first steps lead to the second map";
}

// A component that has no row for a level, or a level that asks for less than the one before, would stop a player.
TEST_F(ContentTables, GrowWithoutGaps) {
  // Each string holds a table, its level column and its column of requirements, which words()
  // turns into names[0] to names[2].
  for (auto* levels : {"role_level_map level_value require_killed", "role_rank_map rank_value require_exploit"}) {
    auto names = words(levels);
    // Counting from 0 makes 1 the first level expected, and -1 lets the first level ask for 0.
    double number = 0, need = -1;
    for (auto& row : table(names[0])) {
      // The rows must stand in order of level. Levels 1, 2, 4 fail at the third row, where 3 is
      // expected, and so does a repeated level.
      EXPECT_EQ(row[names[1]].number(), ++number) << names[0];
      // The exchange gives the need of the row before and stores this one for the next. Needs of
      // 0, 10, 10 compare 0 > -1, 10 > 0 and then 10 > 10, which fails.
      EXPECT_GT(row[names[2]].number(), std::exchange(need, row[names[2]].number())) << names[0] << " " << number;
    }
  }
  for (auto& tank : table("tank_model")) {
    auto map = tank["is_super_tank"].truth() ? "super_upgrade_map" : "upgrade_map";
    for (auto& type : table("upgrade_type")) {
      // The level climbs while its row exists and ends one above the limit if none is missing.
      // With a limit of 5 and no row for 4 it stops at 4, and 4 > 5 fails. A limit of 0 needs no
      // rows, as 1 > 0 holds at once.
      int level = 1;
      auto last = tank["upgrade_limit"].integer();
      while (level <= last && table(map).find({{"upgrade_type", type["type_id"]}, {"upgrade_level", level}})) ++level;
      EXPECT_GT(level, last) << tank["name"].text() << " " << type["name"].text();
    }
  }
  for (auto* paint : {"pattern_model", "decal_model"}) {
    EXPECT_EQ(table(paint)[0]["useful_life"].number(), -1) << "what remains when " << paint << " has worn off";
  }
}

TEST_F(ContentTables, NameTextsAndPicturesThatExist) {
  auto english = texts("en");
  const std::array<std::string, 3> keys[] = {
      {"tank_model", "TANK_NAME_", "model_name"},
      {"pattern_model", "PATTERN_", "model_id"},
      {"decal_model", "DECAL_", "model_id"},
      {"role_rank_map", "RANK_", "rank_value"},
      {"tech", "SKILL_NAME_", "id"},
      {"new_achievement_type", "", "type_name"},
      {"new_achievement_type", "", "type_content"},
      {"new_achievement", "", "sub_string"},
      {"tutorial_battle_mission", "", "title"},
      {"tutorial_battle_mission", "", "text"},
  };
  for (auto& [name, prefix, column] : keys) {
    for (auto& row : table(name)) {
      // With a prefix the key is never empty, so rank_value 3 needs a text RANK_3. Without one the
      // cell is the whole key, and an empty cell means that there is no text to look for.
      auto key = prefix + row[column].text();
      EXPECT_TRUE(key.empty() || english.count(key)) << name << " names " << key;
    }
  }
  for (std::string paint : {"pattern", "decal"}) {
    for (auto& row : table(paint + "_model")) {
      EXPECT_TRUE(exists(assets / "ui/icon" / paint / row["resource_conf"].text())) << row["resource_conf"].text();
      EXPECT_TRUE(exists(assets / "image/tank" / row["texture"].text())) << row["texture"].text();
    }
  }
}

TEST_F(ContentTables, SayTheSameInEveryLanguage) {
  auto english = texts("en");
  // Collects the names of the #{name} blanks in a text. A multiset ignores their order, which may
  // differ between languages, but counts repeats: "#{a} of #{b}" equals "#{b}: #{a}" and differs
  // from "#{a}: #{a}".
  auto blanks = [](const std::string& text) {
    static const std::regex blank("#\\{(\\w+)\\}");
    std::multiset<std::string> all;
    for (std::sregex_iterator i(text.begin(), text.end(), blank), end; i != end; ++i) all.insert((*i)[1]);
    return all;
  };
  EXPECT_EQ(table("language_list").size(), 12u);
  for (auto& language : table("language_list")) {
    EXPECT_TRUE(language["is_support"].truth()) << language["code"].text();
    auto column = language["code"].text();
    // Language codes are written with a hyphen and columns with an underscore, so a code xx-yy
    // leads to the column xx_yy of string_xx_yy.
    std::replace(column.begin(), column.end(), '-', '_');
    auto own = texts(column);
    // The sizes are compared before the loop because own[key] adds an empty entry for a missing
    // key. Equal sizes, together with a text for every English key, mean that neither side has a
    // key of its own.
    EXPECT_EQ(own.size(), english.size()) << column;
    for (auto& [key, text] : english) {
      EXPECT_FALSE(own[key].empty()) << column << " " << key;
      if (key == "SALES_SALE") continue;  // Chinese counts what remains of the price
      EXPECT_EQ(blanks(own[key]), blanks(text)) << column << " " << key;
    }
  }
}

}  // namespace
}  // namespace karvo
