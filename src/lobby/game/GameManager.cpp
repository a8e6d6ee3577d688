/*
 * Builds the lobby's themes and drives them from the frame loop. Each frame measures the time
 * passed, lets LobbySession decide whether the rest may run, and then updates highlights and
 * battle activities. Slower work is gathered into slowTick, which gets the time really elapsed and
 * not a fixed second.
 */
#include "lobby/game/GameManager.h"

#include "base/Application.h"
#include "lobby/GameTables.h"
#include "lobby/HighLights.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/BattleActivities.h"
#include "lobby/battles/BattleResults.h"
#include "lobby/battles/Battles.h"
#include "lobby/battles/LegionTeams.h"
#include "lobby/chat/ChatTimes.h"
#include "lobby/clan/ClanRecords.h"
#include "lobby/clan/Rankings.h"
#include "lobby/game/LobbySession.h"
#include "lobby/game/ServerNotices.h"
#include "lobby/garage/Energy.h"
#include "lobby/garage/GarageManager.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/TechManager.h"
#include "lobby/progress/Achievements.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/progress/Missions.h"
#include "lobby/progress/Rewards.h"
#include "lobby/progress/SignIn.h"
#include "lobby/services/LocalNotification.h"
#include "lobby/services/UmengExtensionContext.h"
#include "lobby/services/social/SocialAccount.h"
#include "lobby/services/social/SocialIOS.h"
#include "lobby/shop/Sales.h"
#include "system/Clock.h"

namespace karvo {

namespace {

// Milliseconds that must be exceeded before the slow work runs again.
constexpr int64_t slowPeriod = 950;

// The comma fold runs from left to right, so themes are created in the order they are listed.
template <class... Themes>
void createAnew() {
  (Application::current()->create<Themes>(), ...);
}

}  // namespace

GameManager::GameManager() : lastFrame_(frameTime()) {
  LocalNotification::removeBadgeValue();
  GameTables::bind();
  // LobbySession comes last and gets its listeners only afterwards, so an event it receives finds
  // the other themes already made.
  createAnew<PlayerAccount, Energy, SocialAccount, OwnedTanks, Sales, Rewards, Missions, SignIn, Achievements,
             LegionTeams, BattleActivities, BattleResults, Battles, ClanRecords, Rankings, ChatTimes, GarageManager,
             RoleManager, GameStepManager, TechManager, LobbySession>();
  LobbySession::instance().addEventListener();
  Presenter::instance().forgetBattleMusic();
}

void GameManager::update(double) {
  const int64_t now = frameTime();
  const int64_t delta = now - lastFrame_;
  // Stored before the early return below, so time spent while the session holds the update back is
  // dropped and doesn't arrive later as one large delta.
  lastFrame_ = now;
  if (!LobbySession::instance().update()) return;
  HighLights::instance().updateRemoveHL(delta);
  retainDelta_ += delta;
  // With frames of 16 ms, 59 of them give 944 and nothing happens; the 60th gives 960, so slowTick
  // gets 960 and the count restarts at 0.
  if (retainDelta_ > slowPeriod) slowTick(std::exchange(retainDelta_, 0));
  BattleActivities::instance().updateBattleActivitys();
}

// Methods that count time down take the elapsed milliseconds; the others get no time from here.
void GameManager::slowTick(int64_t elapsed) {
  ChatTimes::instance().updateSearchBlcok(elapsed);
  ChatTimes::instance().updateChatUIBlock(elapsed);
  Sales::instance().updateCloseSales();
  OwnedTanks::instance().updateRemantSeconds();
  Energy::instance().updateEnergyResume(elapsed);
  SocialIOS::updateObtainFriendList(elapsed);
  ServerNotices::updateServerNotice();
  ServerNotices::updateServerBonus();
  Rankings::instance().updateServerSeasonlist();
  Rankings::instance().removeCupWhenSeasonRefresh();
  SignIn::instance().updateSign();
  Battles::instance().updateLegionAneara();
  OwnedTanks::instance().updateGoldAndSilverTime();
  OwnedTanks::instance().updateVipInfo();
  Missions::instance().updateDayChallenge();
  BattleResults::instance().updateOtherResults();
  if (configuration().isAndroidDevice) UmengExtensionContext::getInstance().start();
}

}  // namespace karvo
