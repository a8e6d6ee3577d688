/*
 * Keeps the role being played in step with the game account that is signed in on the device. The
 * login reports the account bound to the role, the sign-in events report the local one, and both
 * lead to checkAccountState, which waits until everything is known and then compares them once. If
 * they differ, the server is asked which role the local account has, and the answer decides
 * between offering to bind, offering to load that role, or telling that the account is taken. The
 * dialogs start the actual change, and another role leads back to the root state.
 */
#include "lobby/account/RoleManager.h"

#include "base/Configuration.h"
#include "base/Value.h"
#include "engine/resource/LT.h"
#include "engine/resource/LocalData.h"
#include "lobby/GameTexts.h"
#include "lobby/LobbyHooks.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/RunState.h"
#include "lobby/TutorialStep.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/requests/AccountOps.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/Request.h"
#include "lobby/services/GameCenterIOS.h"
#include "lobby/services/PlatformIOS.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"

namespace karvo {

namespace {

// The braces fill RoleInfo by position, so the order must follow its fields; two strings in the
// wrong order would still compile.
RoleInfo roleOf(const XMO_IOS_Account_Info& info) {
  return {info.role_id,      info.nickname,    info.level,      info.rank_level,
          info.GameCenterID, info.gc_nickname, info.nationality};
}

// On Android "GAMECENTER_HAS_USED" becomes "GAMECENTER_HAS_USED_ANDROID", so a key passed through
// here needs both texts.
std::string forDevice(const std::string& key) { return configuration().isAndroidDevice ? key + "_ANDROID" : key; }

Value account(const std::string& nickname, uint32_t level) {
  return Value::Object{{"nickname", nickname}, {"level", level}};
}

// A dialog that starts a change of the manager that is there by then.
template <class Function>
std::function<void()> later(Function function) {
  return [function] { function(RoleManager::instance()); };
}

}  // namespace

RoleManager::RoleManager() {
  auto& games = GameCenterIOS::events();
  // The account page is signalled here and not inside onGameCenterLogined, which
  // reCheckAccountState calls as well.
  hooks_[0] = games.signedIn.add([this](const std::string& id, const std::string& nickname) {
    onGameCenterLogined(id, nickname);
    signalAccountPage.execute();
  });
  hooks_[1] = games.refused.add(this, &RoleManager::onGameCenterCancel);
  hooks_[2] = games.signedOut.add(this, &RoleManager::onGameCenterLogout);
}
// Defined in this file, where the operation types that the manager owns are complete.
RoleManager::~RoleManager() = default;

uint32_t RoleManager::currentRoleID() {
  // Whatever ends with the game may still ask.
  const auto* self = Application::find<RoleManager>();
  return self ? self->currentRoleID_ : 0;
}

// Doesn't create a manager just to clear it. With the role at 0 and loading marked incomplete,
// checkAccountState holds back until both are set again.
void RoleManager::clean() {
  auto* self = Application::find<RoleManager>();
  if (!self) return;
  self->currentRoleID_ = 0;
  self->currentGameCenterID.clear();
  self->isLoadingCompleted = false;
}

// The device's own role is on offer if it is known, is not the one being played and has no
// account. With role 7 in play, an unbound 5 gives true, and 7 itself gives false.
bool RoleManager::hasOriginalRoleInfo() const {
  return originalRoleInfo.roleID != 0 && originalRoleInfo.roleID != currentRoleID_ && originalRoleInfo.gcID.empty();
}
bool RoleManager::hasGCRoleInfo() const { return gCRoleInfo.roleID != 0 && gCRoleInfo.roleID != currentRoleID_; }
bool RoleManager::canShowLogin() const {
  // The first mark alone isn't enough, since a refused sign-in sets it too; there must also be a
  // local account or a live sign-in.
  return isGameCenterAuthenticated && (!localGameCenterID.empty() || GameCenterIOS::isLogin());
}

void RoleManager::queryAccount(const std::string& name, op::Callback succeed, op::Callback failed) {
  account_ = std::make_unique<op::AccountIOS>(SessionManager::lobby(), name, std::move(succeed), std::move(failed));
}

// The login data is stored before the query, because the check compares it with the local account.
// Both outcomes of the query go on to that check: a failure only leaves originalRoleInfo as it
// was.
void RoleManager::onPlayerLogin(const std::string& accountName, uint32_t roleId, const std::string& accountNickname) {
  currentGameCenterID = accountName;
  currentRoleID_ = roleId;
  currentGameCenterNickName = accountNickname;
  // No account's role is the device's own.
  queryAccount(
      "",
      [this](const op::Reply& reply) {
        if (const auto info = reply.as<XMO_IOS_Account_Info>()) {
          originalRoleInfo = roleOf(*info);
          LobbyHooks::call(&LobbyHooks::startReports, std::to_string(info->role_id), info->nickname, info->rank_level);
        }
        checkAccountState();
      },
      [this](const op::Reply&) { checkAccountState(); });
}

// The account and the mark are set before the signal and the check, which both depend on them. The
// id can be empty when reCheckAccountState finds the player signed out.
void RoleManager::onGameCenterLogined(const std::string& id, const std::string& nickname) {
  localGameCenterID = id;
  localGameCenterNickname = nickname;
  isGameCenterAuthenticated = true;
  signalGameCenter.execute();
  GameDataManager::requestData(GameDataManager::GC_CHECK_TYPE, true, {}, {}, {id});
  checkAccountState();
}

void RoleManager::onGameCenterCancel() {
  localGameCenterID.clear();
  localGameCenterNickname.clear();
  // True although nobody is signed in: the mark says that the sign-in has been answered, whatever
  // the answer. Otherwise checkAccountState would go on waiting.
  isGameCenterAuthenticated = true;
  checkAccountState();
  auto& presenter = Presenter::instance();
  // An open dialog is not covered by this one.
  if (configuration().isAndroidDevice && !presenter.haveDialog()) {
    presenter.createDialog({.content = "DIALOG_GOOGLE_LOGIN_FAILED", .style = 1});
  }
}

void RoleManager::onGameCenterLogout() {
  localGameCenterID.clear();
  localGameCenterNickname.clear();
  isGameCenterAuthenticated = false;
  // Clearing the role ID is enough for hasGCRoleInfo to turn false; the other fields keep their
  // old values.
  gCRoleInfo.roleID = 0;
  signalGameCenter.execute();
  signalAccountPage.execute();
}

// Called whenever one of its conditions may have come true, so login, sign-in and loading can
// finish in any order. The call that finds all of them met does the work, and later ones return at
// once until reCheckAccountState opens the check again.
void RoleManager::checkAccountState() {
  if (!TutorialStep::isOutOfGamestep() || isAccountChecked_ || currentRoleID_ == 0 || !isGameCenterAuthenticated ||
      !isLoadingCompleted) {
    return;
  }
  // Set before the query goes out, so that another event during the wait doesn't send a second
  // one.
  isAccountChecked_ = true;
  if (localGameCenterID.empty()) return;
  // If the role is bound to "A" and the device is signed in as "B", the server is asked about "B".
  // If both are "A", only a changed nickname is sent.
  if (localGameCenterID != currentGameCenterID) {
    queryAccount(localGameCenterID,
                 [this](const op::Reply& reply) {
                   if (auto info = reply.as<XMO_IOS_Account_Info>()) onGetAccountInfoSuccess(std::move(info));
                 },
                 {});
  } else if (localGameCenterNickname != currentGameCenterNickName) {
    currentGameCenterNickName = localGameCenterNickname;
    XMO_Set_Gc_Nickname message;
    message.gc_nickname = localGameCenterNickname;
    if (auto* session = SessionManager::lobby()) session->sendMessage(message);
  }
}

// Catches a change of account that no event has reported. It works only after a first check has
// been done, since before that the normal path is still open.
void RoleManager::reCheckAccountState() {
  if (!isAccountChecked_ || !isGameCenterAuthenticated || !GameCenterIOS::isSupport()) return;
  const bool isSignedIn = GameCenterIOS::isLogin();
  // Empty when nobody is signed in, so signing out also counts as a change against a remembered
  // account.
  const auto id = isSignedIn ? GameCenterIOS::getLocalPlayerID() : std::string();
  if (id == localGameCenterID) return;
  LocalData::saveString(LocalData::LAST_GAMECENTER_CANCEL, "0");
  // Must come before the call below, which ends in checkAccountState; with the mark still set,
  // that would return without comparing anything.
  isAccountChecked_ = false;
  onGameCenterLogined(id, isSignedIn ? GameCenterIOS::getLocalPlayerNickname() : std::string());
}

// Role 0 means that the account has no role yet. With an unbound role 7 in play, an account with
// role 0 leads to the offer to bind, role 9 to the offer to load it, and role 7 to nothing. If the
// role in play is bound to another account, only an account that has a role leads to a dialog.
void RoleManager::onGetAccountInfoSuccess(std::shared_ptr<XMO_IOS_Account_Info> info) {
  accountInfo_ = std::move(info);
  gCRoleInfo = roleOf(*accountInfo_);
  signalAccountPage.execute();
  const uint32_t role = accountInfo_->role_id;
  // A reference, so that the exchange below clears the shared mark itself. The mark tells whether
  // the player asked for the sign-in in bindGC.
  bool& isAsked = RunState::instance().isOnLoginClicked;
  if (currentGameCenterID.empty()) {
    if (role == 0) {
      // An offer that the player asked for opens at once. An unasked one goes into the queue with
      // low priority, and only if no other of its kind is waiting there.
      if (std::exchange(isAsked, false)) {
        showBindGC();
      } else if (auto* queue = NotificationManager::instance();
                 queue && !queue->hasNotificationByType(Notification::BIND_ACCOUNT)) {
        queue->pushNotification({Notification::BIND_ACCOUNT, Notification::PRIORITY_LOW,
                                 later([](RoleManager& self) { self.showBindGC(); })});
      }
    } else if (role != currentRoleID_) {
      // A player who wanted to bind learns that the account is taken; one who just signed in is
      // offered its role instead.
      isAsked ? showBindFaile() : showReadGCNoBindDialog();
    }
  } else if (currentGameCenterID != localGameCenterID && role != 0) {
    isAsked ? showBindFaile() : showReadGCHasBindDialog();
  }
}

void RoleManager::showNeedBindGC() {
  auto* queue = NotificationManager::instance();
  // At most one of these waits in the queue, however often it is called.
  if (!queue || queue->hasNotificationByType(Notification::SHOW_NEED_BIND_GC)) return;
  queue->pushNotification(
      {Notification::SHOW_NEED_BIND_GC, Notification::PRIORITY_NORMAL, [] {
         Presenter::instance().createDialog(
             {.content = "DIALOG_NEED_BIND_GC",
              .message = GameTexts::fill("DIALOG_NEED_BIND_GC", "#{platform}", getAccountPlatformName()),
              .style = 1});
       }});
}

// Yes binds the local account to the role in play. The false keeps the player on the present
// screen, because the role doesn't change.
void RoleManager::showBindGC() {
  Presenter::instance().createDialog({.content = forDevice("SERVER_GAMECENTER_BIND"),
                                      .mode = DialogModes::BIND_ACCOUNT_MODE,
                                      .style = 1,
                                      .yes = later([](RoleManager& self) { self.changeAccount(false); })});
}

void RoleManager::showBindFaile() {
  // The player's request ends with this refusal, so the next account answer counts as unasked.
  RunState::instance().isOnLoginClicked = false;
  Presenter::instance().createDialog({.content = forDevice("GAMECENTER_HAS_USED"), .style = 1});
}

// The role in play has an account of its own here, and a single yes starts the change. For an
// unbound role, showReadGCNoBindDialog asks a second time.
void RoleManager::showReadGCHasBindDialog() {
  if (!accountInfo_) return;
  Presenter::instance().createDialog({.content = "GAMECENTER_LOAD_ROLE_MATTER",
                                      .mode = DialogModes::CHANGE_ACCOUNT_MODE,
                                      .title = "GAMECENTER_LOAD_ROLE_TITLE",
                                      .style = 1,
                                      .yes = later([](RoleManager& self) { self.changeRole(); }),
                                      .account = account(accountInfo_->nickname, accountInfo_->level)});
}

// Two dialogs in a row: the first shows the account's role, the second the player's present name
// and level, as the role that would be given up. Only a yes to the second changes the role.
void RoleManager::showReadGCNoBindDialog() {
  if (!accountInfo_) return;
  const auto confirmLoss = later([](RoleManager&) {
    // Read when the second dialog opens, not when the first is built, so the level is the latest
    // one.
    const auto* player = PlayerAccount::player();
    Presenter::instance().createDialog({.content = "SERVER_ABANDON_ACCOUNT",
                                        .mode = DialogModes::CHANGE_ACCOUNT_MODE,
                                        .style = 1,
                                        .yes = later([](RoleManager& self) { self.changeRole(); }),
                                        .account = player ? account(player->nickname, player->level) : Value()});
  });
  Presenter::instance().createDialog(
      {.content = "GAMECENTER_LOAD_ROLE_MATTER",
       .mode = DialogModes::CHANGE_ACCOUNT_MODE,
       .title = "GAMECENTER_LOAD_ROLE_TITLE",
       .message = LTString("GAMECENTER_LOAD_ROLE_MATTER") + LTString("GAMECENTER_LOSE_ROLE_NOTE"),
       .style = 1,
       .yes = confirmLoss,
       .account = account(accountInfo_->nickname, accountInfo_->level)});
}

// Picks the dialog by whether the role in play is bound. If it is bound to the local account,
// there is nothing to load and no dialog appears.
void RoleManager::readGC() {
  if (currentGameCenterID.empty()) {
    showReadGCNoBindDialog();
  } else if (localGameCenterID != currentGameCenterID) {
    showReadGCHasBindDialog();
  }
}

void RoleManager::changeAccount(bool willBack2Root) {
  const auto succeed = [this, willBack2Root](const op::Reply& reply) {
    const auto result = reply.as<XMO_Register_Succeed>();
    if (!result) return;
    // Taken from the reply, so that later comparisons see the role as bound to this account.
    currentGameCenterID = result->account_name;
    currentGameCenterNickName = result->account_nickname;
    signalAccountPage.execute();
    if (willBack2Root) LobbyHooks::call(&LobbyHooks::back2Root);
  };
  const auto failed = [this](const op::Reply& reply) {
    // This one error has its own dialog, which also clears the mark of the player's request. Other
    // errors are shown with the text of the reply.
    if (reply.text == "SERVER_ERROR_GC_ALREADY_BIND") {
      showBindFaile();
    } else {
      Presenter::instance().createDialog({.content = reply.text, .style = 1});
    }
  };
  constexpr bool ignoresNetworkErrors = false;
  register_ = std::make_unique<op::Register>(SessionManager::lobby(), localGameCenterID, "", "",
                                             localGameCenterNickname, succeed, failed, ignoresNetworkErrors);
}

void RoleManager::changeRole() {
  const auto* player = PlayerAccount::player();
  LobbyHooks::call(&LobbyHooks::stopReports);
  LobbyHooks::call(&LobbyHooks::startReports, std::to_string(originalRoleInfo.roleID), originalRoleInfo.nickName,
                   player ? player->rank_level : 0);
  switchRole(localGameCenterID);
}

// Without an account the device's own role is meant.
void RoleManager::switchRole(std::optional<std::string> accountName) {
  // Ended by both handlers, in onRoleChanged after a success and in the failure handler otherwise;
  // without that the waiting would stay on the screen.
  Presenter::instance().createWaiting();
  // Keeps its own copy of the account name, so yes in the failure dialog repeats this very switch,
  // even if another account has signed in meanwhile. No account is repeated as no account.
  const auto failed = [accountName](const op::Reply& reply) {
    auto& presenter = Presenter::instance();
    presenter.destoryWaiting();
    presenter.createDialog({.content = "GAMECENTER_BIND_FAILED_MATTER",
                            .mode = DialogModes::DIALOG_YES_MODE,
                            .message = LTString("GAMECENTER_BIND_FAILED_TITLE") + LTString(reply.text) +
                                       LTString("GAMECENTER_BIND_FAILED_MATTER"),
                            .style = 1,
                            .yes = later([accountName](RoleManager& self) { self.switchRole(accountName); })});
  };
  changeRole_ = std::make_unique<op::ChangeRole>(
      SessionManager::lobby(), accountName, [this](const op::Reply& reply) { onRoleChanged(reply); }, failed);
}

// With role 7 in play, a reply with 7 means that only the account has changed, and the top bar is
// drawn again once the player confirms. A reply with 9 means another player record, so the game
// goes back to the root state.
void RoleManager::onRoleChanged(const op::Reply& reply) {
  Presenter::instance().setWaitingPrepared();
  const auto login = reply.as<XMO_Login_Succeed>();
  if (!login) return;
  currentGameCenterID = login->account_name;
  if (login->role_id == currentRoleID_) {
    Presenter::instance().createDialog({.content = "GAMECENTER_CHANGE_SUCCEED", .style = 1, .yes = [] {
                                          PlayerAccount::instance().setNewAttributeInfo();
                                        }});
    return;
  }
  // Stored before leaving for the root state, so that whoever asks currentRoleID on the way gets
  // the new role.
  currentRoleID_ = login->role_id;
  LobbyHooks::call(&LobbyHooks::back2Root);
}

void RoleManager::loadOriginalRole() { switchRole(std::nullopt); }

// The dialog shows the device's own role from originalRoleInfo, not the role of the signed-in
// account.
void RoleManager::showLoadOriginalRole() {
  Presenter::instance().createDialog({.content = "GAMECENTER_LOAD_ROLE_MATTER",
                                      .mode = DialogModes::CHANGE_ACCOUNT_MODE,
                                      .title = "GAMECENTER_LOAD_ROLE_TITLE",
                                      .style = 1,
                                      .yes = later([](RoleManager& self) { self.loadOriginalRole(); }),
                                      .account = account(originalRoleInfo.nickName, originalRoleInfo.level)});
}

void RoleManager::showCleanGC() {
  Presenter::instance().createDialog(
      {.content = "DIALOG_ACCOUNT_CLEAR_TIPS",
       .mode = DialogModes::DIALOG_YES_MODE,
       .title = "DIALOG_ACCOUNT_CLEAR_TITLE",
       .message = GameTexts::fill("DIALOG_ACCOUNT_CLEAR_TIPS", "#{value}", std::to_string(check_gc_account_count)),
       .style = 1,
       .yes = later([](RoleManager& self) { self.cleanGC(); })});
}

// One handler serves both outcomes: it only ends the waiting. The account data held here is not
// touched by it.
void RoleManager::cleanGC() {
  Presenter::instance().createWaiting();
  const auto release = [](const op::Reply&) { Presenter::instance().setWaitingPrepared(); };
  GameDataManager::requestData(GameDataManager::GC_CLEAN_TYPE, true, release, release, {localGameCenterID});
}

void RoleManager::showLoginGooglePlay() {
  Presenter::instance().createDialog({.content = "DIALOG_GOOGLE_CONTENT",
                                      .mode = DialogModes::DIALOG_YES_MODE,
                                      .title = "DIALOG_GOOGLE_TITLE",
                                      .yes = [] { GameCenterIOS::authenticateLocalPlayer(); }});
}

// With a local account the offer opens directly; without one, the player has to sign in first.
void RoleManager::bindGC() {
  if (!localGameCenterID.empty()) {
    showBindGC();
    return;
  }
  // Raised before the sign-in starts, because the answer comes later and onGetAccountInfoSuccess
  // reads the mark to know that the player asked.
  RunState::instance().isOnLoginClicked = true;
  if (configuration().isAndroidDevice) {
    showLoginGooglePlay();
  } else {
    GameCenterIOS::authenticateLocalPlayer();
  }
}

// Returning to the root state is the last step, so the platform's login marks are already changed
// when the game starts over.
void RoleManager::changeAccountOfChinaAndroid() {
  LobbyHooks::call(&LobbyHooks::leaveSocialNetwork);
  PlatformIOS::setToBeSwitch(true);
  PlatformIOS::setLoginSuccess(false);
  LobbyHooks::call(&LobbyHooks::back2Root);
}

}  // namespace karvo
