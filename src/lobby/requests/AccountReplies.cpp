/*
 * Carries the replies about login, user info, rankings and missed clan messages into the lobby's
 * shared objects. A login clears leftovers of the earlier session first, then hands the role to
 * RoleManager and the access data to RunState, and then turns to the game services. Missed clan
 * messages are rebuilt as XMO_Army_Message and join the others in Corps. A handler that reads its
 * reply relies on being given the message type it asks for.
 */
#include <algorithm>

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "base/Value.h"
#include "engine/resource/LocalData.h"
#include "lobby/RunState.h"
#include "lobby/account/LobbySession.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/clan/Corps.h"
#include "lobby/clan/Rankings.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/BattleOps.h"
#include "lobby/requests/GarageOps.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/PlayerOps.h"
#include "lobby/requests/Request.h"
#include "lobby/services/LocalNotification.h"
#include "lobby/services/PlatformIOS.h"
#include "lobby/services/social/GameCenterIOS.h"
#include "net/packet/Clan.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "system/Clock.h"

namespace karvo {

namespace {

// The game services ask by themselves once a run, and not within a day of a refusal.
void signInToGameServices() {
  // A reference, so that the 1 written below is kept in the shared state and later logins of the
  // same run stop at the test. It is written before the date of the refusal is looked at: a login
  // that comes too soon after a refusal uses up the run's attempt too.
  auto& attempts = GameCenterIOS::state().totalAuthCount;
  if (!configuration().isIOSDevice || !GameCenterIOS::isSupport() || attempts != 0) return;
  attempts = 1;
  const auto stored = LocalData::loadString(LocalData::LAST_GAMECENTER_CANCEL);
  // Nothing stored counts as a refusal at time 0, which is long past, so the player is asked. Text
  // that is no number gives an empty optional, and the player is not asked.
  const auto cancelled = stored.empty() ? std::optional(0.0) : parseNumber(stored);
  // A refusal two hours old gives a difference of 7,200,000 ms, less than a day, so nothing is
  // asked; exactly one day is still too soon.
  if (cancelled && wallClockMilliseconds() - *cancelled > ARY_TYPE::DAYS_TO_MILLISEC) {
    GameCenterIOS::authenticateLocalPlayer();
  }
}

}  // namespace

void reply::onLogin(const op::Reply& reply, const Value::List&) {
  const auto login = reply.as<XMO_Login_Succeed>();
  // What an earlier session left unanswered.
  op::LegionTeam::setUnPrepare(false);
  op::Vip::clearSendGetVipInfo();

  GameStepManager::instance().setCurrentStepName(login->new_status);
  auto& roles = RoleManager::instance();
  roles.onPlayerLogin(login->account_name, login->role_id, login->account_nickname);
  auto& run = RunState::instance();
  run._360AccessToken = login->access_token_360;
  run._360AccountID = login->account_id_360;
  run._360AccountName = login->account_name_360;
  signInToGameServices();
  if (configuration().isAndroidDevice) GameCenterIOS::appsFlyerLogin(std::to_string(login->role_id));
  // Does not depend on the attempt above: at a second login in the same run no sign-in is started,
  // but a player who is still logged in to the game services is reported to RoleManager again.
  // This follows onPlayerLogin, so the role is known by then.
  if (GameCenterIOS::isSupport() && GameCenterIOS::isLogin()) {
    roles.onGameCenterLogined(GameCenterIOS::getLocalPlayerID(), GameCenterIOS::getLocalPlayerNickname());
  }
  if (PlatformIOS::usesubmitExendData()) LobbySession::instance().needSubmitExtendData = true;
}

void reply::afterLogin(const op::Reply&, const Value::List&) {
  if (LocalNotification::isSupported()) LocalNotification::sendDeviceToken();
}

void reply::onUserInfoChanged(const op::Reply& reply, const Value::List&) {
  // The tutorial's naming is free; after it one change is.
  if (PlayerAccount::currentNickName() != "NEW_NICKNAME" &&
      !PlayerAccount::instance().roleFlag(op::RoleFlags::FREE_CHANGE_NICKNAME)) {
    PlayerAccount::instance().setFreeChangeNickName();
  }
  PlayerAccount::instance().setUserInfo(*reply.as<XMO_UserInfo_Change>());
  GameStepManager::instance().enterGameStepByChangeUserInfoSucceed();
}

void reply::onTopList(const op::Reply& reply, const Value::List& request) {
  Rankings::instance().toplist = reply.as<XMO_Toplist_List>();
  // The request's parameters are kept beside the list, so that it can be told which query the list
  // answers.
  Rankings::instance().toplistRequest = request;
  // The exchange clears the flag as it reads it, so one reply saves the season's end and later
  // lists leave it alone until the flag is set again.
  if (std::exchange(Rankings::instance().needSaveSeasonEndTime, false))
    Rankings::instance().season_end_time = Rankings::instance().toplist->season_end_time;
}

void reply::onOfflineMessages(const op::Reply& reply, const Value::List&) {
  LobbySession::instance().haveOfflineMessages = true;
  // Pairs the sub-type of a stored message with the type that a live clan message has. An entry of
  // another sub-type, or not of LEGION_TYPE, is skipped below.
  constexpr std::pair<int32_t, ArmyNews> kinds[] = {{REFUSE_JOIN_TYPE, MSG_TYPE_REFUSE_JOIN},
                                                    {KICK_OUT_TYPE, MSG_TYPE_KICK_OUT},
                                                    {ACCESS_CHANGED_TYPE, MSG_TYPE_ACCESS_CHANGED}};
  auto& corps = Corps::instance();
  for (const auto& entry : reply.as<XMO_Offline_Message>()->messages) {
    const auto kind = std::ranges::find(kinds, entry.msg_sub_type, &std::pair<int32_t, ArmyNews>::first);
    if (entry.msg_type != LEGION_TYPE || kind == std::end(kinds)) continue;
    const Corps::Role other{static_cast<uint32_t>(entry.role_id), entry.role_nickname, entry.role_nationality,
                            static_cast<uint32_t>(entry.role_rank)};
    // The line begins with whoever acted, or was turned down.
    const bool isOwn = kind->second == MSG_TYPE_REFUSE_JOIN;
    const auto& sender = isOwn ? corps.role : other;
    const auto& about = isOwn ? other : corps.role;
    auto message = std::make_shared<XMO_Army_Message>();
    message->msg_id = entry.msg_id;
    message->msg_type = kind->second;
    message->msg_matter = entry.matter_string;
    // The entry has a single time, which serves as both the time of the act and the time of
    // sending.
    message->oper_time = message->send_time = entry.msg_time;
    message->sender_id = sender.id;
    message->sender_nickname = sender.nickname;
    message->sender_nationality = sender.nationality;
    message->sender_rank_level = sender.rankLevel;
    message->oper_id = about.id;
    message->oper_nickname = about.nickname;
    // Stored before the event is raised, so that a listener which reads the clan's messages finds
    // this one among them. Both get the same object.
    corps.pushMessage(message);
    Corps::raise(corps.eventAddMessage, message);
  }
}

}  // namespace karvo
