// What the lobby answers about the player and his accounts.

#include <algorithm>

#include "lobby/HighLights.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/requests/AccountOps.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/PlayerOps.h"
#include "lobby/requests/Rows.h"
#include "net/packet/Player.h"

namespace karvo {

// Applies a changed nickname. The check comes first because it is about the name held before the
// change: a player still called "NEW_NICKNAME" keeps the free change, another one uses it up here.
void PlayerAccount::takeUserInfo(const XMO_UserInfo_Change& change) {
  // The tutorial's naming is free; after it one change is.
  if (currentNickName() != "NEW_NICKNAME" && !roleFlag(op::RoleFlags::FREE_CHANGE_NICKNAME)) setFreeChangeNickName();
  setUserInfo(change);
  // Last, so that listeners already find the new user info in place.
  signalNamed.execute();
}

// Without the attribute record nothing is applied, not even the balance. The balance is set to the
// server's total, while the highlight shows the gain: with fund 500 and fund_current 1500 the
// player has 1500 and sees 500.
void PlayerAccount::takeRookieFund(const XMO_Get_Rookie_Money_Succeed& money) {
  if (!xAttributeInfo_) return;
  xAttributeInfo_->has_rookie_fund = 1;
  setFund(money.fund_current, money.role_message_id);
  HighLights::instance().createHighLight("number.fund", money.fund, 0, money.role_message_id);
}

// Answers come in the same packet type as for the fund; the request's row decides which of the two
// methods takes them, and each marks its own flag.
void PlayerAccount::takeRookieDiamonds(const XMO_Get_Rookie_Money_Succeed& money) {
  if (!xAttributeInfo_) return;
  xAttributeInfo_->has_rookie_money = 1;
  setDiamond(money.money_current, money.role_message_id);
  HighLights::instance().createHighLight("number.diamond", money.money, 0, money.role_message_id);
}

// Serves both the check and the clean request. A reply without a check result sets the count to 0.
void RoleManager::countAccounts(const op::Reply& reply, const Value::List&) {
  const auto checked = reply.as<XMO_Gc_Check_Succeed>();
  // Negative counts become 0 before the cast, which would otherwise turn -1 into 4294967295.
  check_gc_account_count = checked ? static_cast<uint32_t>(std::max(0, checked->gc_count)) : 0;
}

namespace {

// clang-format off
const Row rows[] = {
    Row(D::GAMESTEP_SUBMIT, F::GameStep, MAKE(GameStep, c.text(0), REPLIES))
        .by<XMO_Update_New_Status>().is(KeepsLatest),
    Row(D::ROLE_FLAG_SUBMIT, F::RoleFlags, MAKE(RoleFlags, c.id(0), REPLIES))
        .by<XMO_Update_Flags>().is(KeepsLatest),
    Row(D::USERINFO_CHANGE_TYPE, F::UserInfo, SEND(UserInfo, changeInfo(c.text(0), c.text(1), REPLIES)))
        .by<XMO_UserInfo_Change, XMO_UserInfo_Change_Failed>().does<&PlayerAccount::takeUserInfo>(),
    Row(D::CHANGE_SIGN_INFO, F::UserInfo, SEND(UserInfo, changeSignInfo(c.text(0), REPLIES)))
        .by<XMO_Sign_Info_Change_Succeed, XMO_Sign_Info_Change_Failed>(),
    Row(D::GC_CHECK_TYPE, F::GcOp, SEND(GcOp, checkGc(c.text(0), c.succeed)))
        .by<XMO_Gc_Check_Succeed>().does<&RoleManager::countAccounts>(),
    Row(D::GC_CLEAN_TYPE, F::GcOp, SEND(GcOp, cleanGc(c.text(0), c.succeed)))
        .by<XMO_Gc_Clean_Succeed>().does<&RoleManager::countAccounts>(),
    Row(D::GET_ROOKIE_FUND, F::RookieFund, SEND(Rookie, getRookieMoney(1, REPLIES)))
        .by<XMO_Get_Rookie_Money_Succeed, XMO_Get_Rookie_Money_Failed>().does<&PlayerAccount::takeRookieFund>(),
    Row(D::GET_ROOKIE_DIAMOND, F::RookieDiamond, SEND(Rookie, getRookieMoney(0, REPLIES)))
        .by<XMO_Get_Rookie_Money_Succeed, XMO_Get_Rookie_Money_Failed>().does<&PlayerAccount::takeRookieDiamonds>(),
};
// clang-format on

}  // namespace

// The rows above tie each request type to the call that sends it and the packets that answer it.
// They have static storage, so they outlive this call.
void PlayerAccount::addRequests(RequestTable& table) { table.add(rows); }

}  // namespace karvo
