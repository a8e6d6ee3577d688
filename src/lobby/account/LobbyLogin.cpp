/*
 * Takes the game from login to the loaded player data and remembers when the chat channels were
 * last viewed. login goes straight to onLogin for a player who is already logged in, otherwise it
 * waits for the reply to the login request. onLogin asks for the player's information and restores
 * the view times from local storage, where savelastViewMessages later writes them. Replies raise
 * informationCount_, while haveGetAllInformation looks at the data itself.
 */
#include "engine/resource/LocalData.h"
#include "lobby/GameManager.h"
#include "lobby/account/RoleManager.h"
#include "lobby/garage/TechManager.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/services/SocialIOS.h"
#include "net/SessionManager.h"
#include "system/Clock.h"

namespace karvo {

void GameManager::login() {
  // Reset before onLogin, whose requests count up from here.
  informationCount_ = 0;
  if (RoleManager::isLogined()) {
    onLogin();
    return;
  }
  GameDataManager::requestData(
      GameDataManager::LOGIN_TYPE, true,
      [](const op::Reply&) {
        // The manager is looked up when the reply arrives, since it may be gone by then.
        if (auto* game = instance()) game->onLogin();
      },
      {}, {}, 1, SessionManager::lobby());
}

namespace {

// When each chat channel was last viewed: its modes on the chat screen, where it is kept, under which key.
struct Channel {
  uint32_t mode, otherMode;
  double LobbyState::*time;
  const char* key;
};
constexpr Channel channels[] = {
    {2, 2, &LobbyState::lastViewGlobeMessages, LocalData::LASTVIEW_GLOBE_MESSAGE},
    {3, 5, &LobbyState::lastViewLegionMessages, LocalData::LASTVIEW_LEGION_MESSAGE},
    {4, 6, &LobbyState::lastViewLegionEventMessages, LocalData::LASTVIEW_GAGE_MESSAGE},
};

}  // namespace

void GameManager::onLogin() {
  if (auto* steps = GameStepManager::instance()) steps->joinFirstBattle();
  getPlayerInformation();
  for (const auto& channel : channels) {
    const auto stored = LocalData::loadString(channel.key);
    if (stored.empty()) {
      this->*channel.time = static_cast<double>(wallClockMilliseconds());
      LocalData::saveString(channel.key, numberText(this->*channel.time));
    } else {
      // Text that is not a number becomes NaN, and a comparison of a time with NaN is false for
      // both less and greater.
      this->*channel.time = parseNumber(stored).value_or(std::numeric_limits<double>::quiet_NaN());
    }
  }
}

void GameManager::savelastViewMessages(uint32_t chatMode, double time) {
  auto* game = instance();
  if (!game) return;
  for (const auto& channel : channels) {
    // Either mode finds the row: 3 and 5 both lead to the legion messages. The first row has one
    // mode, so it names 2 twice.
    if (chatMode != channel.mode && chatMode != channel.otherMode) continue;
    // A time of 0 keeps the known value and only writes it to storage again.
    if (time != 0) game->*channel.time = time;
    LocalData::saveString(channel.key, numberText(game->*channel.time));
  }
}

void GameManager::getPlayerInformation() {
  const auto count = [](const op::Reply&) {
    if (auto* game = instance()) ++game->informationCount_;
  };
  const auto request = [&](bool isMissing, GameDataManager::Kind kind, Value::List paras = {}) {
    if (isMissing) {
      GameDataManager::requestData(kind, true, count, {}, std::move(paras));
    } else {
      // Data that is already there counts at once, so the counter does not depend on what was
      // missing: the six calls of this helper add six once their replies have succeeded.
      count({});
    }
  };
  // The season's header alone: no rows of players or clans.
  const Value::List header{true, 1, 0, 1, 0, 0};

  const bool needsAttributes = !xAttributeInfo() || !GameStepManager::isAvatarTutorialFirstBattleComplete();
  request(needsAttributes, GameDataManager::ATTRIBUTE_TYPE);
  const auto* roles = RoleManager::instance();
  if (needsAttributes && roles && !roles->localGameCenterID.empty()) {
    // Sent without the counting callback, so it has no share in informationCount_.
    GameDataManager::requestData(GameDataManager::GC_CHECK_TYPE, true, {}, {}, {roles->localGameCenterID});
  }
  SocialIOS::checkBonus(false);
  request(!haveOfflineMessages, GameDataManager::OFFLINE_MESSAGE_TYPE);
  request(dayCount == NOT_SET, GameDataManager::DAY_MONTH_CKECK_TYPE);
  request(!toplist, GameDataManager::TOP_LIST, header);
  if (auto* techs = TechManager::instance()) techs->requestDynamicTechInfo();
  // It joins the one above where that was needed, and its reply then counts twice.
  request(true, GameDataManager::TOP_LIST, header);
  request(true, GameDataManager::ENERGY_REQUEST_TYPE);
}

bool GameManager::haveGetAllInformation() const {
  return xAttributeInfo() && haveOfflineMessages && dayCount != NOT_SET && toplist && energyPrice;
}

}  // namespace karvo
