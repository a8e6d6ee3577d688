/*
 * Works out which reminders the device should show later and hands them to LocalNotification.
 * deviceNotices reads the player's tanks, upgrades, energy, season end and reward table and turns
 * each into a title, a text and a delay in seconds; scheduleNotices passes them on and then lets
 * TechManager add its own. The delays count from the moment of the call, so the list should be
 * used at once and not kept.
 */
#include <algorithm>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/account/DeviceNotices.h"
#include "lobby/account/Energy.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/clan/Rankings.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PaintEntries.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/garage/Remnants.h"
#include "lobby/garage/TechManager.h"
#include "lobby/services/LocalNotification.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "system/Clock.h"

namespace karvo {

namespace {

// "ENGINE_UPGRADE_L2": five levels share a name.
std::string componentKey(uint32_t type, uint32_t level) {
  // The index is the upgrade type; type 0 and those past the end add no component name.
  constexpr const char* names[] = {"", "TRACKS_", "ENGINE_", "TURRET_", "BARREL_", "ARMOR_"};
  const std::string name = type < std::size(names) ? names[type] : "";
  // Levels 1 to 5 give L1 and 6 to 10 give L2: for 7, (7 - 1) / 5 + 1 = 2. Level 0 is treated as
  // 1, because the unsigned subtraction would wrap around.
  return name + "UPGRADE_L" + std::to_string((std::max(level, 1u) - 1) / 5 + 1);
}

// An hour before a rented pattern or decal runs out.
void addPaintNotices(Paint kind, std::vector<DeviceNotice>& notices) {
  constexpr int64_t ahead = ARY_TYPE::HOURS_TO_MILLISEC;
  const std::string name = kind == Paint::Pattern ? "PATTERN" : "DECAL";
  // The player is not checked here; deviceNotices has done so before it calls this.
  for (const auto& tank : PlayerAccount::player()->tanks) {
    auto* countdowns = OwnedTanks::instance().tankRmnants(tank.model_id);
    if (!countdowns) continue;
    withPaintEntries(tank, kind, [&](const auto& entries) {
      for (const auto& entry : entries) {
        auto* remnant = entry.remnant_second != 0 ? countdowns->paint(kind, entry.model_id) : nullptr;
        // With an hour or less to go, the moment for this notice has passed, so none is made.
        if (!remnant || remnant->remnant_millisecond() <= ahead) continue;
        const PaintInfo info(kind, PlayerGoods::paintTable(kind).find("model_id", entry.model_id));
        auto text = GameTexts::fill(name + "_NOTIFICATION_CENTENT", "#{Tank}",
                                    LTString(GameTables::getTankNameByModelId(tank.model_id)));
        text = replaceFirst(text, kind == Paint::Pattern ? "#{Pattern}" : "#{Decal}",
                            GameTexts::firstAttribute(info.armor(), info.attack(), info.movement(), info.firespeed()));
        // With 90 minutes left the notice comes in 1800 seconds. Less than a second over the hour
        // would round down to 0, hence the minimum of 1.
        notices.push_back({LTString(name + "_NOTIFICATION_TITLE"), std::move(text),
                           std::max<int64_t>(1, (remnant->remnant_millisecond() - ahead) / 1000)});
      }
    });
  }
}

}  // namespace

std::vector<DeviceNotice> deviceNotices() {
  std::vector<DeviceNotice> notices;
  // Both are dereferenced below, so without either there are no notices at all.
  if (!PlayerAccount::player() || !Energy::instance().energyPrice) return notices;
  const auto remind = [&](const std::string& titleKey, std::string text, int64_t seconds) {
    notices.push_back({LTString(titleKey), std::move(text), std::max<int64_t>(1, seconds)});
  };

  for (const auto& tank : PlayerAccount::player()->tanks) {
    auto* countdowns = OwnedTanks::instance().tankRmnants(tank.model_id);
    for (const auto& upgrade : tank.upgrades) {
      // Only a started upgrade on a tank with countdowns has an end to announce.
      auto* remnant = upgrade.is_started && countdowns ? countdowns->upgrade(upgrade.upgrade_type_id) : nullptr;
      if (!remnant || remnant->remnant_millisecond() <= 0) continue;
      const auto& component = LTString(componentKey(remnant->upgrade_type, remnant->upgrade_level));
      remind("CHAT_UPGRADE_COMPLETED", GameTexts::fill("NOTIFICATION_RESEARCH", "#{name}", component),
             remnant->remnant_millisecond() / 1000);
    }
  }

  const auto& energy = *Energy::instance().energyPrice;
  if (energy.energy_current < energy.energy_max && Energy::instance().energyResumeTime != NO_COUNTDOWN) {
    // The next point arrives when energyResumeTime runs out, so only the others take a full
    // interval. With 7 of 10, 90000 ms to go and 5 minutes a point, that is 90 + 2 * 5 * 60 = 690
    // seconds. The subtraction is done in 64 bits.
    const int64_t missing = int64_t{energy.energy_max} - energy.energy_current - 1;
    remind("NOTIFICATION_ERERGY_FULL_TITLE", LTString("NOTIFICATION_ERERGY_FULL"),
           Energy::instance().energyResumeTime / 1000 + missing * GameSettings::energyResumeMin() * 60);
  }

  // A date that cannot be read, or one already past, gives no reminder.
  if (const auto end = GameTexts::parseDate(Rankings::instance().season_end_time);
      end && *end > wallClockMilliseconds()) {
    remind("NOTIFICATION_SESSION_TITLE", LTString("NOTIFICATION_SESSION"), (*end - wallClockMilliseconds()) / 1000);
  }

  for (const auto& reward : GameTables::AFK_REWARDS()) {
    const auto fund = reward["fund"].text("0");
    const auto diamond = reward["diamond"].text("0");
    // A missing amount reads as "0" as well, so a row that gives neither fund nor diamonds is
    // skipped.
    if (fund == "0" && diamond == "0") continue;
    // The text depends on which amount is there: fund 500 with diamond 0 takes
    // NOTIFICATION_DAY_FUNDS, and both together take NOTIFICATION_DAY_FAD.
    const char* key = diamond == "0" ? "NOTIFICATION_DAY_FUNDS"
                      : fund == "0"  ? "NOTIFICATION_DAY_DIAMONDS"
                                     : "NOTIFICATION_DAY_FAD";
    remind("NOTIFICATION_SESSION_TITLE", replaceFirst(GameTexts::fill(key, "#{fund}", fund), "#{diamond}", diamond),
           reward["day_count"].integer() * ARY_TYPE::DAYS_TO_SECONDS);
  }

  // Builds with platform 0 get no notices about patterns and decals.
  if (configuration().PACKAGE_PLATFORM != 0) {
    addPaintNotices(Paint::Pattern, notices);
    addPaintNotices(Paint::Decal, notices);
  }
  return notices;
}

void scheduleNotices() {
  for (const auto& notice : deviceNotices()) {
    LocalNotification::pushNotice(notice.title, notice.text, static_cast<int>(notice.seconds));
  }
  // The same condition as in deviceNotices, so an empty list for want of player data also means no
  // technology notice.
  if (PlayerAccount::player() && Energy::instance().energyPrice) TechManager::instance().setTechNotification();
}

}  // namespace karvo
