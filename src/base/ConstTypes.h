#pragma once

#include <chrono>
#include <cstdint>

// The numbers that travel in messages, tables and settings. Gaps stay and nothing is renumbered.
// They are plain integers, because most of the game compares them with what the server sent.
namespace karvo {

// Battles.

namespace BATTLE_TYPE {
inline constexpr int FREE_MULTI_PLAY_TYPE = 0;
inline constexpr int TEAM_MULTI_PLAY_TYPE = 1;
inline constexpr int FREE_FAK_DIAMOND_TYPE = 2;  // find-and-keep, for diamonds
inline constexpr int FREE_FAK_FUND_TYPE = 3;
inline constexpr int LEGION_ENCOUNTER_TYPE = 5;
inline constexpr int LEGION_VS_LEGION_TYPE = 8;
inline constexpr int DEATH_MATCH_TYPE = 9;

constexpr bool isTeamBattleType(uint32_t type) { return type == 1 || type == 5 || type == 8 || type == 9; }
}  // namespace BATTLE_TYPE

// A set of battle types, as energy promotions name them.
namespace BATTLE_TYPE_FLAG {
inline constexpr int FREE_MULTI_PLAY_TYPE = 1;
inline constexpr int TEAM_MULTI_PLAY_TYPE = 2;
inline constexpr int FREE_FAK_TYPE = 4;
inline constexpr int LEGION_ENCOUNTER_TYPE = 16;
inline constexpr int LEGION_VS_LEGION_TYPE = 32;
inline constexpr int DEATH_MATCH_TYPE = 64;

// 0 for a type that no promotion can name.
constexpr uint32_t of(uint32_t battleType) {
  switch (battleType) {
    case BATTLE_TYPE::FREE_MULTI_PLAY_TYPE:
      return FREE_MULTI_PLAY_TYPE;
    case BATTLE_TYPE::TEAM_MULTI_PLAY_TYPE:
      return TEAM_MULTI_PLAY_TYPE;
    case BATTLE_TYPE::FREE_FAK_DIAMOND_TYPE:
    case BATTLE_TYPE::FREE_FAK_FUND_TYPE:
      return FREE_FAK_TYPE;
    case BATTLE_TYPE::LEGION_ENCOUNTER_TYPE:
      return LEGION_ENCOUNTER_TYPE;
    case BATTLE_TYPE::LEGION_VS_LEGION_TYPE:
      return LEGION_VS_LEGION_TYPE;
    case BATTLE_TYPE::DEATH_MATCH_TYPE:
      return DEATH_MATCH_TYPE;
    default:
      return 0;
  }
}
}  // namespace BATTLE_TYPE_FLAG

// The tabs of the battle list.
namespace BATTLE_PLAY_MODE {
inline constexpr int FFA = 0;
inline constexpr int TEAM = 1;
inline constexpr int EVENT = 2;
inline constexpr int DEATH_MATCH = 3;
inline constexpr int LEGION_TEAMS = 4;
}  // namespace BATTLE_PLAY_MODE

namespace BATTLE_EVENT_TYPE {
inline constexpr int WAITING = 0;
inline constexpr int GOING = 1;
}  // namespace BATTLE_EVENT_TYPE

namespace TEAM_TYPE {
inline constexpr int TEAM_NEUTRAL = 0;
inline constexpr int TEAM_1 = 1;
inline constexpr int TEAM_2 = 2;
inline constexpr int TEAM_NONE = 3;
}  // namespace TEAM_TYPE

// A player's side as the local player sees it.
namespace FLAG_TYPE {
inline constexpr int YELLOW_FLAG = 0;
inline constexpr int RED_FLAG = 1;   // an opponent
inline constexpr int BLUE_FLAG = 2;  // a team mate
}  // namespace FLAG_TYPE

namespace PLAYER_STATUS_TYPE {
inline constexpr int NORMAL_PLAYER = 0;
inline constexpr int OFFLINE_PLAYER = 1;
inline constexpr int ROBOT_PLAYER = 2;
inline constexpr int ROBOT_MANAGED_PLAYER = 3;
}  // namespace PLAYER_STATUS_TYPE

namespace NET_ROLE_TYPE {
inline constexpr int ROLE_None = 0;
inline constexpr int ROLE_SimulatedProxy = 1;   // another player's tank
inline constexpr int ROLE_AutonomousProxy = 2;  // the local player's own
inline constexpr int ROLE_Authority = 3;
}  // namespace NET_ROLE_TYPE

namespace ENTITY_EVENT {
inline constexpr int ENTITY_BORN_EVENT = 0;
inline constexpr int ENTITY_DEAD_EVENT = 1;
inline constexpr int ENTITY_ACTION_EVENT = 2;
inline constexpr int MAX_ENTITY_EVENT_TYPE = 3;
}  // namespace ENTITY_EVENT

namespace SPECIAL_EVENT_TYPE {
inline constexpr int KILLED_EVENT = 0;
inline constexpr int ASSIST_EVENT = 1;
}  // namespace SPECIAL_EVENT_TYPE

// Bits of a special event's addition type; a revenge outranks a head shot.
namespace KILL_WAY_TYPE {
inline constexpr int NORMAL_WAY = 0;
inline constexpr int HEAD_SHOT = 1;
inline constexpr int REVENGE = 2;
}  // namespace KILL_WAY_TYPE

namespace EFFECT_TYPE {
inline constexpr int INVINCIBLE = 0;
inline constexpr int MEDICAL = 1;
inline constexpr int COOLANT = 2;
inline constexpr int DAMAGE = 3;
inline constexpr int N2O = 4;
inline constexpr int ADD_HP = 5;
inline constexpr int MAX_EFFECT_TYPE = 6;
}  // namespace EFFECT_TYPE

namespace SPECIAL_EFFECT_TYPE {
inline constexpr int CRITICAL_STRIKE = 1;
inline constexpr int HIGH_INJURY_FIRE = 2;
inline constexpr int BOMBER_PREPARE = 3;
inline constexpr int BOMBER = 4;
inline constexpr int HUNTER_MARK = 5;
inline constexpr int REPAIR_PACKAGE = 6;
inline constexpr int ELECTROMAGNETIC = 7;
inline constexpr int RADAR_JAMMING = 8;
inline constexpr int RADAR_JAMMING_RECEIVER = 9;
}  // namespace SPECIAL_EFFECT_TYPE

// What a tank picks up.
namespace ITEM_TYPE {
inline constexpr int NONE = 0;
inline constexpr int MINE = 1;
inline constexpr int N2O = 2;
}  // namespace ITEM_TYPE

// What the id of an arrow message designates.
namespace ARROW_TYPE {
inline constexpr int PLAYER = 1;
inline constexpr int PROP = 2;
}  // namespace ARROW_TYPE

namespace HEAD_ICON_TYPE {
inline constexpr int DIAMOND = 1;
inline constexpr int FUND = 2;
inline constexpr int ARROW = 3;
}  // namespace HEAD_ICON_TYPE

// Attributes and their slots.

namespace ATTR_TYPE {
inline constexpr int ARMOR = 0;
inline constexpr int ATTACK = 1;
inline constexpr int MOVEMENT = 2;
inline constexpr int FIRESPEED = 3;
}  // namespace ATTR_TYPE

// Special inputs of the attribute total.
namespace TOTAL_ATTR_TYPE {
inline constexpr int NONE = -1;     // leave the part out
inline constexpr int DEFAULT = -2;  // the player's current value
}  // namespace TOTAL_ATTR_TYPE

// Slots of the attribute total; the component of upgrade type t is slot t + 1.
namespace TOTAL_ATTR_TYPE_TYPE {
inline constexpr int NONE = -1;
inline constexpr int ROLE = 0;
inline constexpr int TANK = 1;
inline constexpr int TRACK = 2;
inline constexpr int ENGINE = 3;
inline constexpr int TURRET = 4;
inline constexpr int GUN = 5;
inline constexpr int ARMOR = 6;
inline constexpr int PATTERN = 7;
inline constexpr int DECAL = 8;
}  // namespace TOTAL_ATTR_TYPE_TYPE

namespace UPGRADE_STATUS {
inline constexpr int UNDEVELOPED = 0;
inline constexpr int DEVELOPING = 1;
inline constexpr int EQUIPPED = 2;
}  // namespace UPGRADE_STATUS

// Goods, rewards and promotions.

// Kinds of goods, and the type of a promotion that changes their price.
namespace GARAGE_TYPE {
inline constexpr int TANK = 1;
inline constexpr int PATTERN = 2;
inline constexpr int DECAL = 3;
inline constexpr int ENERGY = 4;       // the cost of joining the battles of a BATTLE_TYPE_FLAG set
inline constexpr int FULL_ENERGY = 5;  // the refill
inline constexpr int UPGRADE = 7;
inline constexpr int DELIVERNOW = 8;
inline constexpr int FAK = 10;
inline constexpr int BATTLE = 11;
inline constexpr int VIP = 15;
inline constexpr int PLAN_FROGE = 24;
}  // namespace GARAGE_TYPE

namespace REWARD_TYPE {
inline constexpr int DIAMOND = 0;
inline constexpr int FUND = 1;
inline constexpr int SCORE = 2;
inline constexpr int FUEL = 3;
inline constexpr int EXP = 4;
inline constexpr int TANK = 5;
inline constexpr int PATTERN = 6;
inline constexpr int DECAL = 7;
inline constexpr int PERSON_CUP = 8;
inline constexpr int LEGION_CUP = 9;
inline constexpr int BOX = 10;
inline constexpr int SALES = 11;
inline constexpr int GOLD = 12;
inline constexpr int SILVER = 13;
inline constexpr int VIP = 14;
inline constexpr int ENERGY_12 = 15;
inline constexpr int N2O = 16;
inline constexpr int SCOPE = 17;
inline constexpr int PLAN = 19;
inline constexpr int CHEST = 20;

// The kind of goods that a reward is, 0 for none.
constexpr int goodsOf(uint32_t rewardType) {
  return rewardType >= TANK && rewardType <= DECAL ? static_cast<int>(rewardType) - TANK + GARAGE_TYPE::TANK : 0;
}
}  // namespace REWARD_TYPE

// Bits of the column `sale_in`.
namespace SALE_IN_TYPE {
inline constexpr int SALE_IN_IOS = 1;
inline constexpr int SALE_IN_ANDROID = 2;
inline constexpr int SAIL_IN_ANDROID_CN = 4;
inline constexpr int IS_LOCKED_IN_IOS = 1 << 30;
inline constexpr int IS_LOCKED_IN_ANDROID = 1 << 29;
inline constexpr int IS_LOCKED_IN_ANDROID_CN = 1 << 28;
}  // namespace SALE_IN_TYPE

namespace ACTIVE_PROMOTION_TYPE {
inline constexpr int FAKTIME_LIMIT = 1;
inline constexpr int FAKTIME_GAP = 2;
}  // namespace ACTIVE_PROMOTION_TYPE

// Technology.

namespace TECH_INFO_STATE {
inline constexpr int TECH_STATE_NOT_HAVE = 0;
inline constexpr int TECH_STATE_CAN_UPGRADE = 1;
inline constexpr int TECH_STATE_CAN_UNLOCK = 2;
inline constexpr int TECH_STATE_DEVELOPING = 3;
inline constexpr int TECH_STATE_CAN_OBTAIN = 4;
inline constexpr int TECH_STATE_RANK_LOCK = 5;
inline constexpr int TECH_STATE_IS_UPGRADE = 6;
}  // namespace TECH_INFO_STATE

namespace TECH_STATE {
inline constexpr int TECH_UPGRADE_UNOBTAINED = 0;
inline constexpr int TECH_UPGRADE_OBTAINED = 1;
}  // namespace TECH_STATE

namespace TECH_VALUE_STATE {
inline constexpr int TECH_NULL = 1;
inline constexpr int TECH_ARMOR_BASE_PROBABILITY = 2;
inline constexpr int TECH_ATTACK_BASE_PROBABILITY = 3;
inline constexpr int TECH_MOVEMENT_BASE_PROBABILITY = 4;
inline constexpr int TECH_FIRESPEED_BASE_PROBABILITY = 5;
}  // namespace TECH_VALUE_STATE

// How one effect value of a technology level is shown.
namespace TECH_SHOW_TYPE {
inline constexpr int NULL_ = 0;
inline constexpr int CD = 1;
inline constexpr int VALUE = 2;
inline constexpr int PROBABILITY = 3;
inline constexpr int TIME = 4;
inline constexpr int RANGE = 5;
}  // namespace TECH_SHOW_TYPE

namespace TECH_SKILL_TYPE {
inline constexpr int TECH_TYPE_SKILL_PASSIVE = 1;
inline constexpr int TECH_TYPE_SKILL_ACTIVE = 2;
}  // namespace TECH_SKILL_TYPE

namespace TECH_EFFECT_TYPE {
inline constexpr int TECH_NULL = 0;
inline constexpr int TECH_DAMAGE = 1;
inline constexpr int TECH_CONTINUE_DAMAGE = 2;
inline constexpr int TECH_TREATMENT = 3;
inline constexpr int TECH_CONTINUE_TREATMENT = 4;
inline constexpr int TECH_DAMAGE_REDUCTION = 5;
inline constexpr int TECH_OUTFIRE = 6;
inline constexpr int TECH_RADAR = 7;
inline constexpr int TECH_ARROW = 8;
inline constexpr int TECH_ATTCK = 9;
}  // namespace TECH_EFFECT_TYPE

// Progress.

namespace RANK_LEVEL_UP_TYPE {
inline constexpr int RANK = 1;
inline constexpr int LEVEL = 2;
}  // namespace RANK_LEVEL_UP_TYPE

namespace ACHIEVEMENT_STATE {
inline constexpr int LOCK = 0;
inline constexpr int CAN_GET = 1;
inline constexpr int GETED = 2;
}  // namespace ACHIEVEMENT_STATE

namespace SEASON_NEXT_TYPE {
inline constexpr int PERSON_TYPE = 1;
inline constexpr int LEGION_TYPE = 2;
}  // namespace SEASON_NEXT_TYPE

namespace CUP_TYPE {
inline constexpr int NONE = 0;
inline constexpr int PERSON = 1;
inline constexpr int LEGION = 2;
}  // namespace CUP_TYPE

// Editions.

// The store channel of the edition, also sent as the account type.
namespace PLATFORM_SDK_TYPE {
inline constexpr int PF_DEFALUT = 0;
inline constexpr int PF_360 = 1;
inline constexpr int PF_BAIDU = 2;
inline constexpr int PF_XIAOMI = 3;
inline constexpr int PF_WANDOUJIA = 4;
inline constexpr int PF_ANZHI = 5;
inline constexpr int PF_ALIBABA = 6;
inline constexpr int PF_OPPO = 7;
inline constexpr int PF_VANTOR = 8;
inline constexpr int PF_VIVO = 9;
inline constexpr int PF_DANG = 10;
inline constexpr int PF_JINLI = 11;
inline constexpr int PF_SOGOU = 12;
inline constexpr int PF_HUAWEI = 13;
inline constexpr int PF_LENOVO = 14;
inline constexpr int PF_COOLPAD = 15;
inline constexpr int PF_MA4399 = 16;
inline constexpr int PF_RESERVED = 17;
}  // namespace PLATFORM_SDK_TYPE

namespace ANALYTICS_SDK_TYPE {
inline constexpr int NONE = 0;
inline constexpr int FLURRY = 1;
inline constexpr int FUSEBOXX = 2;
inline constexpr int TALKINGDATA = 4;
inline constexpr int HASOFFER = 8;
inline constexpr int FLURRYANDHASOFFER = 9;
inline constexpr int FLURRYANDFUSEBOXX = 11;  // all three, despite its name
}  // namespace ANALYTICS_SDK_TYPE

namespace SOCIAL_SDK_TYPE {
inline constexpr int NONE = 0;
inline constexpr int FACEBOOK = 1;
inline constexpr int WEIBO = 2;
}  // namespace SOCIAL_SDK_TYPE

// Units.

namespace ARY_TYPE {
inline constexpr int SEC_TO_MILLISEC = 1000;
inline constexpr int MINUTES_TO_SECONDS = std::chrono::seconds(std::chrono::minutes(1)).count();
inline constexpr int HOURS_TO_MINUTES = 60;
inline constexpr int DAYS_TO_HOURS = 24;
inline constexpr int WEEKS_TO_DAYS = 7;
inline constexpr int MINUTES_TO_MILLISEC = std::chrono::milliseconds(std::chrono::minutes(1)).count();
inline constexpr int HOURS_TO_MILLISEC = std::chrono::milliseconds(std::chrono::hours(1)).count();
inline constexpr int DAYS_TO_MILLISEC = std::chrono::milliseconds(std::chrono::days(1)).count();
inline constexpr int WEEKS_TO_MILLISEC = std::chrono::milliseconds(std::chrono::weeks(1)).count();
inline constexpr int HOURS_TO_SECONDS = std::chrono::seconds(std::chrono::hours(1)).count();
inline constexpr int DAYS_TO_SECONDS = std::chrono::seconds(std::chrono::days(1)).count();
inline constexpr int WEEKS_TO_SECONDS = std::chrono::seconds(std::chrono::weeks(1)).count();
inline constexpr int KILOMETER_TO_METER = 1000;
}  // namespace ARY_TYPE

// Sentinels of messages and countdowns.
inline constexpr uint32_t NOT_SET = 0xFFFFFFFFu;     // no value, no serial number
inline constexpr int32_t NO_COUNTDOWN = 0x7FFFFFFF;  // not counting

}  // namespace karvo
