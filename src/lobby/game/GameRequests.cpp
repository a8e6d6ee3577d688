// What the lobby answers to whoever enters it: these replies reach all themes.

#include <utility>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "engine/resource/LocalData.h"
#include "lobby/Presenter.h"
#include "lobby/RunState.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/Battles.h"
#include "lobby/clan/Corps.h"
#include "lobby/game/LobbySession.h"
#include "lobby/game/Login.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/Achievements.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/progress/Rewards.h"
#include "lobby/requests/BattleOps.h"
#include "lobby/requests/GarageOps.h"
#include "lobby/requests/PlayerOps.h"
#include "lobby/requests/Rows.h"
#include "lobby/services/GameCenterIOS.h"
#include "lobby/services/LocalNotification.h"
#include "lobby/services/PlatformIOS.h"
#include "lobby/shop/Sales.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "system/Clock.h"

namespace karvo {

namespace {

// The game services ask by themselves once a run, and not within a day of a refusal.
void signInToGameServices() {
  // A reference, so the assignment below is kept in GameCenterIOS and blocks later calls in this
  // run.
  auto& attempts = GameCenterIOS::state().totalAuthCount;
  if (!configuration().isIOSDevice || !GameCenterIOS::isSupport() || attempts != 0) return;
  // Counted before the date is checked: a recent refusal uses up this run's attempt too.
  attempts = 1;
  const auto stored = LocalData::loadString(LocalData::LAST_GAMECENTER_CANCEL);
  // Nothing stored counts as a refusal at time 0, long past, so the player is asked. Text that is
  // no number gives an empty optional, and the player isn't asked.
  const auto cancelled = stored.empty() ? std::optional(0.0) : parseNumber(stored);
  // A refusal five hours old gives 18000000 ms, less than the 86400000 of a day, so no question
  // appears.
  if (cancelled && wallClockMilliseconds() - *cancelled > ARY_TYPE::DAYS_TO_MILLISEC) {
    GameCenterIOS::authenticateLocalPlayer();
  }
}

}  // namespace

// Applies the login reply: tutorial step first, then the role, then outside services. The role is
// registered before the game centre identity is handed to the same RoleManager.
void LobbySession::takeLogin(const XMO_Login_Succeed& login) {
  // What an earlier session left unanswered.
  op::LegionTeam::setUnPrepare(false);
  op::Vip::clearSendGetVipInfo();

  GameStepManager::instance().setCurrentStepName(login.new_status);
  auto& roles = RoleManager::instance();
  roles.onPlayerLogin(login.account_name, login.role_id, login.account_nickname);
  auto& run = RunState::instance();
  run._360AccessToken = login.access_token_360;
  run._360AccountID = login.account_id_360;
  run._360AccountName = login.account_name_360;
  signInToGameServices();
  if (configuration().isAndroidDevice) GameCenterIOS::appsFlyerLogin(std::to_string(login.role_id));
  // Covers a player who is signed in to the game centre already at this point.
  if (GameCenterIOS::isSupport() && GameCenterIOS::isLogin()) {
    roles.onGameCenterLogined(GameCenterIOS::getLocalPlayerID(), GameCenterIOS::getLocalPlayerNickname());
  }
  // Only noted here, because the nickname and rank level to submit come with the player's record;
  // takeRecord uses up the flag.
  if (PlatformIOS::usesubmitExendData()) needSubmitExtendData = true;
}

// The player's whole record.
void LobbySession::takeRecord(const Shared<XMO_Attribute_Info_200>& player) {
  // Spreads one record over the themes that each keep a part of it. The pointer itself goes to
  // PlayerAccount, while the others get single values or a reference.
  PlayerGoods::totalOnlineTime(player->online_time);
  PlayerAccount::instance().setNickName(player->nickname);
  // Zero means no army here and leaves the id in Corps unchanged.
  if (player->army_id != 0) Corps::instance().id = player->army_id;
  PlayerAccount::instance().xAttributeInfo(player);
  Sales::instance().remindOf(player->last_logout_time);
  // The server sends seconds from now; 90 becomes the current frame time plus 90000 ms. Widening
  // before the multiplication keeps the product in 64 bits.
  Battles::instance().legion_arena_start_time = frameTime() + int64_t{player->legion_arena_next_start} * 1000;
  OwnedTanks::instance().takeRecord(*player);
  Achievements::instance().updateAchievements(1, player->rank_level);
  Rewards::instance().setRankExpLevelUp(player->level_up_bonus_list, player->role_message_id);
  PlayerGoods::nowTime(player->now_time);
  Achievements::instance().achievementPoint = player->achievement_point;
  // The exchange lowers the flag as it reads it, so further records after the same login submit
  // nothing.
  if (PlatformIOS::usesubmitExendData() && std::exchange(needSubmitExtendData, false)) {
    PlatformIOS::submitExtendData(player->role_id, LTName(player->nickname), static_cast<int>(player->rank_level), 1,
                                  "全区全服");
  }
}

void LobbySession::takeOfflineMessages(const XMO_Offline_Message& messages) {
  haveOfflineMessages = true;
  Corps::instance().takeOfflineMessages(messages);
}

namespace {

// Adjusts the dialog for a failed login according to the error key. Other keys keep the plain
// retry set first.
void explainLogin(const std::string& key, Presenter::Dialog& dialog) {
  dialog.yes = [] { LobbySession::instance().login(); };
  // The answer leads back to the root instead of retrying, but only where PACKAGE_PLATFORM isn't
  // 0.
  if (key == "SERVER_ERROR_ALREADY_LOGINED" && configuration().PACKAGE_PLATFORM != 0) {
    dialog.yes = [] { LobbySession::back2Root(); };
  } else if (key == "SERVER_ERROR_NO_GLOBAL_SERVER") {
    // Yes still retries the login here; only the second button and the texts are new.
    dialog.mode = DialogModes::DIALOG_NO_MODE;
    dialog.no = [] { LobbySession::instance().onQDClicked(); };
    dialog.yesText = "DIALOG_QD_OK";
    dialog.noText = "DIALOG_QD";
  }
}

// clang-format off
const Row rows[] = {
    Row(D::LOGIN_TYPE, F::Login, MAKE(Login, configuration().serverAddress, configuration().serverPort,
                                      op::LoginAccount(), REPLIES))
        .by<XMO_Login_Succeed, XMO_Login_Failed>().does<&LobbySession::takeLogin>()
        .then([](const op::Reply&, const Value::List&) {
          if (LocalNotification::isSupported()) LocalNotification::sendDeviceToken();
        })
        .says(explainLogin),
    Row(D::ATTRIBUTE_TYPE, F::Attribute, MAKE(Attribute, 0, REPLIES))
        .by<XMO_Attribute_Info_200>().does<&LobbySession::takeRecord>(),
    Row(D::OFFLINE_MESSAGE_TYPE, F::OfflineMessage, MAKE(OfflineMessage, REPLIES))
        .by<XMO_Offline_Message>().does<&LobbySession::takeOfflineMessages>(),
};
// clang-format on

}  // namespace

// The rows have static storage, so they stay valid however long the table lives.
void LobbySession::addRequests(RequestTable& table) { table.add(rows); }

}  // namespace karvo
