#include "server/lobby/Content.h"

namespace karvo {

// A price factor is NAME_mul times the price class (or the rank) plus NAME_add; the servers have always spelt
// two of the addends without their "p".
const char* const clientSettings = R"({
  "wait_gameresultinfo": 10,
  "SERVER_USER_CMD_BATCH_CNT": 1,
  "CLIENT_USER_CMD_BATCH_CNT": 3,
  "send_stat": false,
  "net_error_log": true,
  "limit_ping_task_time": 10,
  "save_client_event_sec": 7200,
  "ClientReportURL": "$HOST/report.asp",
  "Chat": {"ReportAbuseURL": "$HOST/abuse.asp"},

  "energyResumeMin": 6,
  "energy_cost_mul": 1, "energy_cost_add": 0,
  "energy_price_mul": 0.5, "energy_price_add": 0.5,
  "energy_rank_price_mul": 0.1, "energy_rank_price_add": 0.9,
  "pattern_price_mul": 0.25, "pattern_price_add": 0.75,
  "decal_price_mul": 0.25, "decal_price_add": 0.75,
  "renewals_time": 0.5, "renewals_discount": 0.8,
  "upgrade_start_price_mul": 0.1, "upgrade_start_rice_add": 0.9,
  "upgrade_collect_price_mul": 0.1, "upgrade_collect_rice_add": 0.9,
  "k_upgrade_interval": [0, 60, 360, 1440], "k_upgrade_cost": [5, 6, 8, 10],
  "k_tech_upgrade_interval": [0, 60, 360, 1440], "k_tech_upgrade_cost": [5, 8, 12, 20],
  "max_property": {"max_armor": 3500, "max_attack": 550, "max_movement": 230, "max_firespeed": 70},

  "vip_upgrade_rate": 0.5, "vip_hual_rate": 0.5, "vip_tech_upgrade_rate": 0.5,
  "vip_upgrade_show_rate": 50, "vip_hual_show_rate": 50, "vip_hual_upgrade_show_rate": 50,
  "vip_fund_bonus": 0.5, "vip_exp_bonus": 0.5, "vip_score_bonus": 0.25, "vip_diamond_bonus": 0,

  "min_tech_rank": 3,
  "can_use_tech_battle_flag": 83, "can_use_tech_in_battle_event": true,
  "locked_achievement": true, "achievement_unlock_rank_level": 2,
  "can_show_mainui_sale_level": 3,
  "min_join_death_match_rank": 3,
  "unlock_N2O_exp_level": 4, "unlock_scope_exp_level": 7,
  "rank_diamond_bonus": 10, "level_diamond_bonus": 2,
  "rookie_tanks": [1, 2], "rookie_tank_model_id_ios": 2, "rookie_tank_model_id_android": 2,
  "rookie_tank_model_id_web": 2, "is_gamestep_show_store": false,
  "special_event_sound_enable": true,

  "fak_unlock_level": 5, "fak_join_time_gap": 240,
  "fak_diamond_cost_mul": 2, "fak_diamond_cost_add": 0, "fak_diamond_cost_mul_mul": 1, "fak_diamond_cost_mul_add": 0,
  "fak_fund_cost_mul": 200, "fak_fund_cost_add": 0, "fak_fund_cost_mul_mul": 1, "fak_fund_cost_mul_add": 0,
  "find_and_keep_timer_hide_number": 30,

  "season_time": 20160, "gold_multiple": 1, "silver_multiple": 1,
  "max_toplist_rank": 9999, "season_next_cup_max": 3,
  "global_block_seconds": 10, "legion_block_seconds": 2,
  "legion_search_block_seconds": 3, "person_search_block_seconds": 3,
  "create_army_rank_level": 4, "first_army_diamond": 30,
  "gage_initiator": [], "gage_accept": [],
  "legion_arena_join_time_gap": 120, "legion_arena_join_time_limit": 30,

  "Burstly": {"Banner": {"isAllow": true}, "Interstitial": {"isAllow": true}, "OfferWall": {"isAllow": true},
              "ExchangeRate": 100},
  "Offers": {"isAllow": true}, "realname_pop_max_days": 3,

  "facebook_invite_energy": 2, "fackbook_login_diamond": 20, "fackbook_like_diamond": 10,
  "friend_heart_interval": 60, "friend_page_num": 50, "facebook_friend_fund_cd": 86400,
  "facebook": {"friend_list": {"allow_commit": true, "limit_per_commit": 100, "limit_total_commit": 500}}
})";

}  // namespace karvo
