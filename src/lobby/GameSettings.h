#pragma once

#include <cstdint>

#include "base/Configuration.h"

namespace karvo {

// What the lobby server sets for everybody, by the names that the game uses. Asked afresh each time,
// because a new settings message counts at once.
struct GameSettings {
  // A missing number is 0, a missing flag false, a missing list none.
  static double number(std::string_view key, double otherwise = 0) {
    return configuration().setting(key).number(otherwise);
  }
  static uint32_t whole(std::string_view key) { return toUint32(number(key)); }
  static bool flag(std::string_view key) { return configuration().setting(key).truth(); }
  static const Value::List& list(std::string_view key) { return configuration().setting(key).list(); }
  // A message with settings has arrived.
  static bool haveSettings() { return configuration().serverSetting.size() > 0; }

  static bool special_event_sound_enable() { return flag("special_event_sound_enable"); }
  static double renewals_time() { return number("renewals_time"); }
  static double renewals_discount() { return number("renewals_discount"); }
  // A level that the server does not tell is never reached.
  static bool reaches(uint32_t level, const char* key) {
    const Value& setting = configuration().setting(key);
    return setting && level >= setting.number();
  }
  static int64_t energyResumeMin() { return configuration().setting("energyResumeMin").integer(); }
  static uint32_t facebook_invite_energy() { return whole("facebook_invite_energy"); }
  static bool is_gamestep_show_store() { return flag("is_gamestep_show_store"); }
  static const Value::List& rookie_tanks() { return list("rookie_tanks"); }
  static uint32_t global_block_seconds() { return whole("global_block_seconds"); }
  static uint32_t legion_block_seconds() { return whole("legion_block_seconds"); }
  static uint32_t unlock_N2O_level() { return whole("unlock_N2O_exp_level"); }
  static uint32_t unlock_scope_level() { return whole("unlock_scope_exp_level"); }

  // By how much VIP time speeds things up; some keys are spelt as the servers send them.
  static double vipUpgradeRate() { return number("vip_upgrade_rate"); }
  static double vipHaulRate() { return number("vip_hual_rate"); }
  static double vipTechUpgradeRate() { return number("vip_tech_upgrade_rate"); }
  static double vipShowUpgradeRate() { return number("vip_upgrade_show_rate"); }
  static double vipShowHaulRate() { return number("vip_hual_show_rate"); }
  static double vipShowTechRate() { return number("vip_hual_upgrade_show_rate"); }
  static double vipFundBouns() { return number("vip_fund_bonus"); }
  static double vipExpBouns() { return number("vip_exp_bonus"); }
  static double vipScoreBouns() { return number("vip_score_bonus"); }
  static double vipDiamondBouns() { return number("vip_diamond_bonus"); }
};

}  // namespace karvo
