/*
 * Builds the lobby controller, takes it down for a new start and answers questions about the
 * player's state. Spans of time are kept as end times on the frame clock, so what is left is
 * worked out at each reading and nothing has to be counted down. Values that need the player's
 * record or a setting have a fixed answer for when it isn't there yet.
 */
#include "lobby/GameManager.h"

#include <algorithm>

#include "entry/states/StateController.h"
#include "lobby/Presenter.h"
#include "lobby/account/AttributeSerials.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/BattleActivityInfo.h"
#include "lobby/battles/BattleServerInfo.h"
#include "lobby/garage/GarageManager.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/TechManager.h"
#include "lobby/progress/AchievementInfo.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/services/GameCenterIOS.h"
#include "lobby/services/LocalNotification.h"
#include "lobby/shop/Promotions.h"
#include "net/SessionManager.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "screens/battles/BattleUIBase.h"
#include "system/Clock.h"
#include "system/Network.h"

namespace karvo {

GameManager::GameManager() : lastFrame_(frameTime()) {
  LocalNotification::removeBadgeValue();
  addEventListener();
  GarageManager::createInstance();
  RoleManager::createInstance();
  GameStepManager::createInstance();
  TechManager::createInstance();
  GameTables::bind();
  for (const auto& row : NEW_ACHIEVEMENT()) achievementTotalPoint += row.whole("achievement_point");
  Presenter::instance().forgetBattleMusic();
}

// Defined here because Serials is only declared in the header, and its unique_ptr needs the whole
// type to delete it.
GameManager::~GameManager() = default;

void GameManager::back2Root() {
  if (auto* game = instance()) {
    game->needsBack2Root_ = true;
  } else {
    // With no controller there is no update to notice the flag, so the new start is made at once.
    back2RootNew();
  }
}

void GameManager::back2RootNew() {
  Presenter::instance().stopAllSounds();
  GameDataManager::instance().cleanAllRequest();
  if (auto* sessions = SessionManager::instance()) {
    sessions->gamehallSession()->safeCloseConnection();
    sessions->gameplaySession()->safeCloseConnection();
  }
  onPlayerLogoff();
  // Both start times live in RunState, so they outlast this controller and measure the new start
  // from here.
  run().loadingStartTime = run().tutorialStartTime = wallClockMilliseconds();
  run().bPellocRandomName = false;
  // The new start may end this controller, so it comes last.
  if (auto* states = StateController::instance()) states->back2Root();
}

void GameManager::onPlayerLogoff(const std::string&) { RoleManager::clean(); }

// Set to 60 at frame time 5000, the end is 65000, and a reading at 25000 gives 40000. After the
// end the reading is negative.
void GameManager::vipLeftTime(int64_t seconds) { vipEnd_ = frameTime() + seconds * 1000; }

int64_t GameManager::vipLeftTime() const { return vipEnd_ == NEVER ? 0 : vipEnd_ - frameTime(); }

void GameManager::tankGoldDurability(int64_t seconds) { goldEnd_ = frameTime() + seconds * 1000; }
void GameManager::tankSilverDurability(int64_t seconds) { silverEnd_ = frameTime() + seconds * 1000; }

namespace {
// The season's minutes times the factor give its length in milliseconds. With season_time 100 and
// a factor of 2 that is 12,000,000, so 3,000,000 left make a share of 0.25. An unknown end or a
// length of zero gives 0, which also avoids the division; a past end gives 0, but nothing caps the
// share at 1.
double shareOfSeason(int64_t end, const char* factor) {
  const double season = GameSettings::number("season_time") * GameSettings::number(factor) * 60'000;
  return end == NEVER || season <= 0 ? 0 : std::max(0.0, (end - frameTime()) / season);
}
}  // namespace

double GameManager::tankGoldDurability() const { return shareOfSeason(goldEnd_, "gold_multiple"); }
double GameManager::tankSilverDurability() const { return shareOfSeason(silverEnd_, "silver_multiple"); }

uint32_t GameManager::rookie_tank_model_id() {
  // Chosen at the first question and then kept, unless the setter gave an id before. Desktops
  // outside the web edition take the iOS setting, as the last case catches all the rest.
  if (rookieTank_ == NOT_SET) {
    const auto& config = configuration();
    rookieTank_ = whole(config.isAndroidDevice                       ? "rookie_tank_model_id_android"
                        : config.isZOZevoduva && !config.isIOSDevice ? "rookie_tank_model_id_web"
                                                                     : "rookie_tank_model_id_ios");
  }
  return rookieTank_;
}

int64_t GameManager::missionTommorrowTime() const {
  if (!day_mission || missionTommorrowTimeTimeStamp == NEVER) return NEVER;
  // The time told is counted from its time stamp: 60000 told and 45000 passed leave 15000. The
  // wide signed type lets it go below zero once the moment has passed.
  return int64_t{day_mission->tommorrowTime} - (frameTime() - missionTommorrowTimeTimeStamp);
}

namespace {

// A page of the edition's store. Desktops have one of their own, so that its button leads somewhere.
std::string storeAddress(const std::string& key) {
  const auto& config = configuration();
  if (config.isIOSDevice) return config.setting(config.isApplicationKoreaLaunch() ? key + "_kr" : key).text();
  // The order matters: iOS has returned by now, so this is the desktop case, where one edition has
  // no address at all.
  if (!config.isAndroidDevice) {
    return config.isZOZevoduva ? std::string()
                               : config.setting(key + "_desktop").text("http://" + config._updateIp + "/");
  }
  std::string address = config.setting(key + "_googleplay").text();
  // Built-in addresses stand in for a missing Android setting, and their placeholders are filled
  // below just like those of a configured one.
  if (address.empty()) {
    address = key == "update_address" ? "https://play.google.com/store/apps/details?id=$BUNDLE_ID"
                                      : "http://" + config._updateIp + "/rate.asp?bundle=$BUNDLE_ID&ver=$VERSION";
  }
  return replaceFirst(replaceFirst(address, "$BUNDLE_ID", urlEncode(GameCenterIOS::bundleID())), "$VERSION",
                      urlEncode(config.clientVersion));
}

}  // namespace

std::string GameManager::update_address() const { return storeAddress("update_address"); }
std::string GameManager::rate_address() const { return storeAddress("rate_address"); }

uint32_t GameManager::highestTierTankOwned() const {
  uint32_t highest = 0;
  for (const auto& tank : tanks) {
    // Tanks that can't be used don't count, so a player without a usable one gets 0.
    if (tank->is_usable == 0) continue;
    highest = std::max(highest, TANK_MODEL().find("model_id", tank->model_id).whole("class_id"));
  }
  return highest;
}

namespace {
// A level that the server does not tell is never reached.
bool reaches(uint32_t level, const char* key) {
  const Value& setting = configuration().setting(key);
  return setting && level >= setting.number();
}
}  // namespace

bool GameManager::canShowMainUISale() const {
  // This goes by the player's level, the two below by the rank level. All three are false until
  // the player's record has arrived.
  return xAttributeInfo_ && reaches(xAttributeInfo_->level, "can_show_mainui_sale_level");
}
bool GameManager::hasUnlockedAchievement() const {
  return xAttributeInfo_ && reaches(xAttributeInfo_->rank_level, "achievement_unlock_rank_level");
}
bool GameManager::hasUnlockedTech() const {
  return xAttributeInfo_ && reaches(xAttributeInfo_->rank_level, "min_tech_rank");
}

TankRmnants* GameManager::tankRmnants(uint32_t modelId) const {
  auto found = std::find_if(remnant_seconds.begin(), remnant_seconds.end(),
                            [&](const auto& tank) { return tank->model_id == modelId; });
  // The list keeps ownership, so the pointer is good only while the entry stays in it.
  return found == remnant_seconds.end() ? nullptr : found->get();
}

}  // namespace karvo
