/*
 * Names the layouts and declares the one function that loads them. getXMLByName puts a name into
 * assets/layout/{}.xml, reads and parses the file on the first request, and keeps the tree in a
 * map that belongs to the running Application. Every request, the first included, gets a clone, so
 * what a caller changes in its tree never reaches the kept one. A failed load stores nothing, and
 * the next request tries again.
 */
#pragma once

#include <string_view>

#include "system/Xml.h"

namespace karvo {

// The layouts of the game's screens, rows and overlays, by their names in assets/layout.
struct XMLResourcesBase {
  // The value and not the identifier leads to the file: "about" is read from
  // assets/layout/about.xml. A constant can therefore be renamed freely in code, but its value
  // must change together with the file.
  static constexpr std::string_view ABOUT = "about";
  static constexpr std::string_view ALERT = "alert";
  static constexpr std::string_view AVATAR = "avatar";
  static constexpr std::string_view BATTLE = "battle";
  static constexpr std::string_view BOTTOM = "bottom";
  static constexpr std::string_view CHAT = "chat";
  static constexpr std::string_view AVATAR_NAMED = "avatar_named";
  // Letter case counts. The map compares names exactly, so "country2d" would be another entry and
  // another path.
  static constexpr std::string_view COUNTRY2D = "country2D";
  static constexpr std::string_view CREDIT = "credit";
  static constexpr std::string_view CREDITCONTENT = "creditcontent";
  static constexpr std::string_view DIALOG = "dialog";
  static constexpr std::string_view EXCLAMATION = "exclamation";
  static constexpr std::string_view EXCLAMATION_BUTTON = "exclamation_button";
  static constexpr std::string_view GAMEPLAYLOADING = "gameplayloading";
  static constexpr std::string_view GARAGE = "garage";
  static constexpr std::string_view INFORMATION = "information";
  static constexpr std::string_view LEGION = "legion";
  static constexpr std::string_view LEGION2D = "legion2D";
  // The value has to match the file name letter for letter, also where its spelling is unusual.
  static constexpr std::string_view LEGION2D_CREAT = "legion2D_creat";
  static constexpr std::string_view LEGION2D_LIST = "legion2D_list";
  static constexpr std::string_view LEGION2D_RANK = "legion2D_rank";
  static constexpr std::string_view LEGION2D_SEARCH = "legion2D_search";
  static constexpr std::string_view MAIN = "main";
  static constexpr std::string_view OPTION = "option";
  static constexpr std::string_view SCORE = "score";
  static constexpr std::string_view SCORELIST = "scorelist";
  static constexpr std::string_view SIGN = "sign";
  // A caller that needs ten rows may ask ten times: the file is read and parsed once and cloned
  // ten times, and each row can be changed by itself.
  static constexpr std::string_view SIGN_LIST_ITEM = "sign_list_item";
  static constexpr std::string_view SPLASHLOADING = "splashloading";
  static constexpr std::string_view STORE = "store";
  static constexpr std::string_view TOP = "top";
  // The capital F is part of the path, unlike the all-lower-case names around it.
  static constexpr std::string_view RESULTFRAME = "resultFrame";
  static constexpr std::string_view HEAD = "head";
  static constexpr std::string_view HUD = "hud";
  static constexpr std::string_view KEYBOARD = "keyboard";
  static constexpr std::string_view JOYSTICK = "joystick";
  // The identifier mixes cases, while the value is all lower case.
  static constexpr std::string_view ALERT_Hl = "alert_hl";
  static constexpr std::string_view ENJOY = "enjoy";
  // The value lacks the "UI" of the identifier.
  static constexpr std::string_view StatisticsUI2D = "statistics2D";
  // Identifier and value differ here: the file is dialog_share.xml, so a search for "dialog_hl"
  // does not lead to it.
  static constexpr std::string_view Dialog_HL = "dialog_share";
  static constexpr std::string_view LEGION2D_STATISTICS = "legion2D_statistics";
  static constexpr std::string_view DIALOG_ENERGY = "dialog_energy";
  static constexpr std::string_view GAME_RESULT_RANK = "game_result_rank";
  static constexpr std::string_view GAME_RESULT_RANK_LIST = "game_result_rank_list";
  static constexpr std::string_view DIALOG_FACEBOOK = "dialog_facebook";
  // No underscore in the value, though the identifier has one.
  static constexpr std::string_view DOUBLE_BUY = "doublebuy";
  // Identifier and value are spelled differently; the path follows the value, main_season.xml.
  static constexpr std::string_view MIAN_SEASON = "main_season";
  static constexpr std::string_view BILLBOARD = "billboard";
  static constexpr std::string_view AVATAR_SMALL = "avatar_small";
  static constexpr std::string_view AVATAR_CHANGE_LEGION = "avatar_change_legion";
  // Names are compared whole, so one that begins like another, as this does with "avatar_small",
  // still has its own entry and file.
  static constexpr std::string_view AVATAR_SMALL_FULL = "avatar_small_full";
  static constexpr std::string_view TANK_SHOW_ROOM = "tank_show_room";
  static constexpr std::string_view FRIEND = "friend";
  static constexpr std::string_view FRIEND_LIST = "friend_list";
  static constexpr std::string_view TASK_LIST = "task_list";
  static constexpr std::string_view MAIN_SALE_BUTTON = "main_sale_button";
  static constexpr std::string_view SALE = "sale";
  static constexpr std::string_view SALE_LIST_ITEM = "sale_list_item";
  static constexpr std::string_view BATTLE_LIST_ITEM = "battle_list_item";
  static constexpr std::string_view BATTLE_MESSAGE = "battle_message";
  static constexpr std::string_view BATTLE_LEGION_TEAM = "battle_legion_team";
  static constexpr std::string_view PERSONAL_INTRODUCE = "personal_introduce";
  static constexpr std::string_view RANK_INTRODUCE = "rank_introduce";
  static constexpr std::string_view LEGION_VS_LEGION_INTRODUCE = "legion_vs_legion_introduce";
  static constexpr std::string_view VS = "vs";
  static constexpr std::string_view BATTLE_TIPS = "battle_tips";
  static constexpr std::string_view GAME_STEP = "game_step";
  static constexpr std::string_view LEGION_HISTORY = "legion_history";
  static constexpr std::string_view LEGION_HISTORY_LIST_ITEM = "legion_history_list_item";
  static constexpr std::string_view TASK_DIALOG = "task_dialog";
  static constexpr std::string_view ACHIEVEMENT = "achievement";
  static constexpr std::string_view ACHIEVEMENT_DIALOG = "achievement_dialog";
  static constexpr std::string_view ACHIEVEMENT_LIST = "achievement_list";
  static constexpr std::string_view LEVEL_UP = "level_up";
  static constexpr std::string_view TOUCH_ANIMATION = "touch_animation";
  // The values are string literals, which live as long as the program, so a view of one may be
  // kept.
  static constexpr std::string_view HL_BORDER = "hl_border";
  static constexpr std::string_view TEXTURE_DOWNLOADING = "texture_downloading";
  static constexpr std::string_view PATTERN_DECAL_COUNTDOWN = "pattern_decal_countdown";
  static constexpr std::string_view VERSION = "version";
  static constexpr std::string_view OPTION_VIEW_ITEM = "option_view_item";
  static constexpr std::string_view TECHNOLOGY = "technology";
  static constexpr std::string_view TECH_EQUIP = "tech_equip";
  static constexpr std::string_view MY_SHOW_ROOM = "my_show_room";
  static constexpr std::string_view ITEM_SHOW_ROOM = "item_show_room";
  static constexpr std::string_view TECH_EQUIP_LIST = "tech_equip_list";
  static constexpr std::string_view BATTLE_EQUIP = "battle_equip";
  static constexpr std::string_view PLAN_SHOW_ITEM = "plan_show_item";
  // Nothing checks at build time that a constant has its file. A wrong name shows only when
  // getXMLByName is first asked for it and throws.
  static constexpr std::string_view SKILL_BUFF = "skill_buff";

  // A tree of the caller's own, to change and to build from. Throws std::runtime_error where the game lacks it.
  static Xml getXMLByName(std::string_view layout);
};

}  // namespace karvo
