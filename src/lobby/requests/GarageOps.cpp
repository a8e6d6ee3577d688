/*
 * Turns purchases and changes of tanks, upgrades, paints, techs, energy and VIP time into messages
 * to the server. A typical method fills in one message and hands it with its callbacks to
 * request(), and the class's rules() table tells NetOp which replies end it and which of them are
 * failures. Two exchanges go around that table: prices, which PricedOp sends and receives itself,
 * and the VIP time, whose state lives in one VipInfoRequest for the application and not in an
 * operation.
 */
#include "lobby/requests/GarageOps.h"

#include "base/Application.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/Request.h"
#include "net/Connection.h"
#include "net/SessionManager.h"
#include "net/packet/Player.h"
#include "net/packet/Record.h"
#include "net/packet/Social.h"

namespace karvo::op {

// A reply that is to end a request of this class needs a row here, so a new request means new
// rows. The tables are static because a reference to them is returned and has to outlive the call.
const NetOp::Rules& Tank::rules() const {
  static constexpr ReplyRule replies[] = {
      {&XMO_Tank_List::record},
      {&XMO_Tank_Buy_Succeed::record},
      {&XMO_Tank_Buy_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Tank_SetDefault_Succeed::record, ReplyRule::Succeed, "tank_id"},
      {&XMO_Tank_SetDefault_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Tank_Haul_Succeed::record},
      {&XMO_Tank_Haul_Failed::record, ReplyRule::Fail, "failed_description"},
  };
  static constexpr Rules rules{"Tank", Send::Standard, false, replies};
  return rules;
}

Tank::Tank(Connection* connection, bool ignoreNetworkError) : NetOp(connection, {}, {}, ignoreNetworkError) {}

void Tank::getList(Callback succeed, Callback failed, const std::string& keyword) {
  XMO_Tank_GetList message;
  message.keyword = keyword;
  request(message, std::move(succeed), std::move(failed));
}

void Tank::buyTank(uint32_t modelID, Callback succeed, Callback failed, const std::string& keyword) {
  XMO_Tank_Buy message;
  message.model_id = modelID;
  message.keyword = keyword;
  request(message, std::move(succeed), std::move(failed));
}

void Tank::setDefault(uint32_t modelID, Callback succeed, Callback failed) {
  XMO_Tank_SetDefault message;
  message.model_id = modelID;
  request(message, std::move(succeed), std::move(failed));
}

void Tank::buyTankHaul(uint32_t modelID, Callback succeed, Callback failed) {
  XMO_Tank_Haul message;
  message.model_id = modelID;
  request(message, std::move(succeed), std::move(failed));
}

// Price questions use send() and their own notice instead of request() and its pair of callbacks.
// A call while busy sends nothing, but its notice, if it has one, replaces the stored one and gets
// the price that is already on its way. An empty notice leaves the stored one in place.
template <class Price>
void PricedOp<Price>::requestPrice(const XMO_Interface& message, Callback notice) {
  if (notice) notice_ = std::move(notice);
  if (isBusy_) return;
  // Returns before isBusy_ is set, so that a later call can try again. The caller is not called
  // back; only lastErrorDescription_ tells what happened.
  if (!isOnline()) {
    lastErrorDescription_ = ERROR_OFFLINE;
    return;
  }
  isBusy_ = true;
  send(message);
}

// Takes the price out of the stream of replies and leaves any other message to NetOp and the
// rules() table.
template <class Price>
void PricedOp<Price>::onServerResponsed(const MessagePtr& message) {
  const auto price = as<Price>(message);
  if (!price) {
    NetOp::onServerResponsed(message);
    return;
  }
  removeAllSignal();
  // The operation is free and the price stored before the notice runs, so the notice can read the
  // new price or ask for another at once.
  isBusy_ = false;
  currentPrice_ = price;
  lastErrorDescription_.clear();
  // The exchange empties notice_ first. A notice that asks again stores a new one there, which
  // clearing after the call would destroy.
  if (const auto notice = std::exchange(notice_, nullptr)) notice({.message = message});
}

// The template's bodies are visible only in this file, so a price type used by a class elsewhere
// needs a line here, or the program won't link.
template class PricedOp<XMO_Upgrade_Price>;
template class PricedOp<XMO_Energy_Price>;

// XMO_Upgrade_Price is not listed, because PricedOp handles it before NetOp would look at this
// table.
const NetOp::Rules& Upgrade::rules() const {
  static constexpr ReplyRule replies[] = {
      {&XMO_Upgrade_Buy_Succeed::record},
      {&XMO_Upgrade_Buy_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Upgrade_Fit_Info::record},
      {&XMO_Upgrade_Fit_Succeed::record},
      {&XMO_Upgrade_Fit_Failed::record, ReplyRule::Fail, "failed_description"},
  };
  static constexpr Rules rules{"Upgrade", Send::Standard, true, replies};
  return rules;
}

Upgrade::Upgrade(Connection* connection, bool ignoreNetworkError)
    : PricedOp(connection, Callback(), Callback(), ignoreNetworkError) {}

void Upgrade::requestPrice(uint32_t tankID, uint32_t type, Callback notice) {
  XMO_Upgrade_GetPrice message;
  message.tank_id = tankID;
  message.type_id = type;
  // The base has to be named: this class's own requestPrice() hides the inherited one, and an
  // unqualified call would not find it.
  PricedOp::requestPrice(message, std::move(notice));
}

void Upgrade::buy(uint32_t tankID, uint32_t type, Callback succeed, Callback failed, uint32_t currency) {
  XMO_Upgrade_Buy message;
  message.tank_id = tankID;
  message.type_id = type;
  message.currency = currency;
  request(message, std::move(succeed), std::move(failed));
}

void Upgrade::getTankSetupInfo(uint32_t tankID, Callback succeed, Callback failed) {
  XMO_Upgrade_Get_Fit_Info message;
  message.tank_id = tankID;
  request(message, std::move(succeed), std::move(failed));
}

// Level and both costs are sent as the caller gives them; nothing here compares them with a price
// that was asked for before.
void Upgrade::setupTankComponent(uint32_t tankID, uint32_t type, uint32_t level, uint32_t costMoney, uint32_t costFund,
                                 Callback succeed, Callback failed, uint32_t currency) {
  XMO_Upgrade_Fit message;
  message.tank_id = tankID;
  message.type_id = type;
  message.currency = currency;
  message.level = level;
  message.cost_money = costMoney;
  message.cost_fund = costFund;
  request(message, std::move(succeed), std::move(failed));
}

// Shared by patterns and decals, which differ only in the message type. That type must have
// model_id and keyword.
template <class Message>
void PaintOp::buy(uint32_t modelID, Callback succeed, Callback failed, const std::string& keyword) {
  Message message;
  message.model_id = modelID;
  message.keyword = keyword;
  // For whatever reason it fails, the caller learns which model it was about.
  if (failed) {
    // The lambda copies the caller's callback before the wrapper takes its place, so it does not
    // call itself. With model 7 refused, the caller gets the text of the refusal and number 7. An
    // empty callback is not wrapped, so it still counts as none.
    failed = [modelID, failed](Reply reply) {
      reply.number = modelID;
      failed(reply);
    };
  }
  // Remembered only when request() accepts the purchase, so that one turned down does not replace
  // the model of an earlier one.
  if (request(message, std::move(succeed), std::move(failed))) model_id = modelID;
}

// Unlike buy(), this does not add the model to a failure, nor does it touch model_id.
template <class Message>
void PaintOp::use(uint32_t modelID, Callback succeed, Callback failed) {
  Message message;
  message.model_id = modelID;
  request(message, std::move(succeed), std::move(failed));
}

// The two successes differ: the one for putting a pattern to use names pattern_id as the field to
// read, the one for a purchase names none and leaves the caller with the message.
const NetOp::Rules& Pattern::rules() const {
  static constexpr ReplyRule replies[] = {
      {&XMO_Pattern_Buy_Succeed::record},
      {&XMO_Pattern_Buy_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Pattern_SetUse_Succeed::record, ReplyRule::Succeed, "pattern_id"},
      {&XMO_Pattern_SetUse_Failed::record, ReplyRule::Fail, "failed_description"},
  };
  static constexpr Rules rules{"Pattern", Send::Standard, false, replies};
  return rules;
}

Pattern::Pattern(Connection* connection, bool ignoreNetworkError) : PaintOp(connection, {}, {}, ignoreNetworkError) {}

void Pattern::buyPattern(uint32_t modelID, Callback succeed, Callback failed, const std::string& keyword) {
  buy<XMO_Pattern_Buy>(modelID, std::move(succeed), std::move(failed), keyword);
}

void Pattern::setToUse(uint32_t modelID, Callback succeed, Callback failed) {
  use<XMO_Pattern_SetUse>(modelID, std::move(succeed), std::move(failed));
}

// The same shape as the table of Pattern, but with records of its own, so an answer about a
// pattern does not match a row here.
const NetOp::Rules& Decal::rules() const {
  static constexpr ReplyRule replies[] = {
      {&XMO_Decal_Buy_Succeed::record},
      {&XMO_Decal_Buy_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Decal_SetUse_Succeed::record, ReplyRule::Succeed, "decal_id"},
      {&XMO_Decal_SetUse_Failed::record, ReplyRule::Fail, "failed_description"},
  };
  static constexpr Rules rules{"Decal", Send::Standard, false, replies};
  return rules;
}

Decal::Decal(Connection* connection, bool ignoreNetworkError) : PaintOp(connection, {}, {}, ignoreNetworkError) {}

void Decal::buyDecal(uint32_t modelID, Callback succeed, Callback failed, const std::string& keyword) {
  buy<XMO_Decal_Buy>(modelID, std::move(succeed), std::move(failed), keyword);
}

void Decal::setToUse(uint32_t modelID, Callback succeed, Callback failed) {
  use<XMO_Decal_SetUse>(modelID, std::move(succeed), std::move(failed));
}

// Each of the six actions has a row for success and one for failure. XMO_Tech_Info has no failing
// counterpart in the table. Unlike the other tables here, this one asks for Send::HasError.
const NetOp::Rules& Tech::rules() const {
  static constexpr ReplyRule replies[] = {
      {&XMO_Tech_Info::record},
      {&XMO_Tech_Upgrade_Succeed::record},
      {&XMO_Tech_Upgrade_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Tech_Deliver_Succeed::record},
      {&XMO_Tech_Deliver_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Tech_Obtain_Succeed::record},
      {&XMO_Tech_Obtain_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Tech_Equip_Succeed::record},
      {&XMO_Tech_Equip_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Tech_Unload_Succeed::record},
      {&XMO_Tech_Unload_Failed::record, ReplyRule::Fail, "failed_description"},
      {&XMO_Tech_Exchange_Succeed::record},
      {&XMO_Tech_Exchange_Failed::record, ReplyRule::Fail, "failed_description"},
  };
  static constexpr Rules rules{"Tech", Send::HasError, false, replies};
  return rules;
}

Tech::Tech(Connection* connection, bool ignoreNetworkError) : NetOp(connection, {}, {}, ignoreNetworkError) {}

// For messages that need nothing but a type. The template argument alone decides what is asked, so
// equipping and unloading share this body.
template <class Message>
void Tech::ofType(uint32_t type, Callback succeed, Callback failed) {
  Message message;
  message.type = type;
  request(message, std::move(succeed), std::move(failed));
}

// As ofType(), for the actions that also depend on a level.
template <class Message>
void Tech::ofLevel(uint32_t type, uint32_t level, Callback succeed, Callback failed) {
  Message message;
  message.type = type;
  message.level = level;
  request(message, std::move(succeed), std::move(failed));
}

void Tech::requestTechInfo(Callback succeed, Callback failed) {
  request(XMO_Get_Tech_Info(), std::move(succeed), std::move(failed));
}

void Tech::upgradeTech(uint32_t type, uint32_t level, Callback succeed, Callback failed) {
  ofLevel<XMO_Tech_Upgrade>(type, level, std::move(succeed), std::move(failed));
}

void Tech::deliverTech(uint32_t type, uint32_t level, Callback succeed, Callback failed) {
  ofLevel<XMO_Tech_Deliver>(type, level, std::move(succeed), std::move(failed));
}

void Tech::obtainTech(uint32_t type, uint32_t level, Callback succeed, Callback failed) {
  ofLevel<XMO_Tech_Obtain>(type, level, std::move(succeed), std::move(failed));
}

void Tech::equipTech(uint32_t type, Callback succeed, Callback failed) {
  ofType<XMO_Tech_Equip>(type, std::move(succeed), std::move(failed));
}

void Tech::unloadTech(uint32_t type, Callback succeed, Callback failed) {
  ofType<XMO_Tech_Unload>(type, std::move(succeed), std::move(failed));
}

// The tech to be given up comes first and the new one second. Both are plain numbers, so the
// compiler won't notice if a caller swaps them.
void Tech::changeTech(uint32_t lastType, uint32_t type, Callback succeed, Callback failed) {
  XMO_Tech_Exchange message;
  message.from_type = lastType;
  message.to_type = type;
  request(message, std::move(succeed), std::move(failed));
}

// Lists only the purchase; the price reply is taken by PricedOp, as with Upgrade.
const NetOp::Rules& Energy::rules() const {
  static constexpr ReplyRule replies[] = {
      {&XMO_Energy_Buy_Succeed::record},
      {&XMO_Energy_Buy_Failed::record, ReplyRule::Fail, "failed_description"},
  };
  static constexpr Rules rules{"Energy", Send::Standard, true, replies};
  return rules;
}

Energy::Energy(Connection* connection, bool ignoreNetworkError)
    : PricedOp(connection, Callback(), Callback(), ignoreNetworkError) {}

void Energy::requestPrice(Callback notice) { PricedOp::requestPrice(XMO_Energy_GetPrice(), std::move(notice)); }

void Energy::buy(uint32_t total, Callback succeed, Callback failed) {
  // A total of 0 is refused here without asking the server, but only when the operation is free
  // and online. While it is busy or offline, 0 goes on to request() like any other total, so that
  // those states are dealt with before the amount.
  if (total == 0 && !isBusy_ && isOnline()) {
    if (failed) failed({.text = ERROR_ILLEGAL_ID});
    return;
  }
  XMO_Energy_Buy message;
  message.total = total;
  request(message, std::move(succeed), std::move(failed));
}

// This failure carries its reason in err_str, where the other tables here name failed_description.
const NetOp::Rules& Vip::rules() const {
  static constexpr ReplyRule replies[] = {
      {&XMO_Buy_Vip_Succeed::record},
      {&XMO_Buy_Vip_Failed::record, ReplyRule::Fail, "err_str"},
  };
  static constexpr Rules rules{"Vip", Send::Standard, false, replies};
  return rules;
}

// The only constructor here that passes callbacks on to NetOp; the others leave both empty and get
// theirs with each request.
Vip::Vip(Connection* connection, Callback succeed, Callback failed, bool ignoreNetworkError)
    : NetOp(connection, std::move(succeed), std::move(failed), ignoreNetworkError) {}

void Vip::buyVip(uint32_t vipID, Callback succeed, Callback failed, const std::string& keyword) {
  XMO_Buy_Vip message;
  message.vip_id = vipID;
  message.keyword = keyword;
  request(message, std::move(succeed), std::move(failed));
}

namespace {

// The question for the VIP time, which no operation object waits for.
struct VipInfoRequest {
  bool isPending = false;
  std::function<void()> callback;

  // One for the whole application, so questions from different screens share one pending mark.
  static VipInfoRequest& instance() { return Application::current()->ensure<VipInfoRequest>(); }
};

}  // namespace

// Only one question can be open. A call made meanwhile, or without a connection, is dropped
// together with its callback, which will not be called later.
void Vip::getVipInfo(std::function<void()> callback) {
  auto* sessions = SessionManager::instance();
  auto& pending = VipInfoRequest::instance();
  // What cannot be sent must not keep later calls from sending.
  if (pending.isPending || !sessions || !sessions->gamehallSession()->isOnline()) return;
  // Stored before the message goes out, so that the question is already marked as pending whenever
  // its answer comes.
  pending = {true, std::move(callback)};
  sessions->gamehallSession()->sendMessage(XMO_Get_Vip_Info());
}

bool Vip::isSendGetVipInfo() { return VipInfoRequest::instance().isPending; }
// Leaves the callback where it is. It can't run any more, since onVipInfo() checks the mark first,
// and the next question overwrites it.
void Vip::clearSendGetVipInfo() { VipInfoRequest::instance().isPending = false; }

// VIP information that nobody asked for, or whose question was cleared, ends at the first check.
void Vip::onVipInfo() {
  auto& pending = VipInfoRequest::instance();
  if (!std::exchange(pending.isPending, false)) return;
  // Mark and callback are both emptied before the call, so the callback can itself ask with
  // getVipInfo() and its new question is kept.
  if (const auto callback = std::exchange(pending.callback, nullptr)) callback();
}

// Only a success is listed, so no reply from the server counts as a failure of this request.
const NetOp::Rules& GoldAndSilverTime::rules() const {
  static constexpr ReplyRule replies[] = {{&XMO_Gold_And_Silver_Time::record}};
  static constexpr Rules rules{"GoldAndSilverTime", Send::Blind, false, replies};
  return rules;
}

GoldAndSilverTime::GoldAndSilverTime(Connection* connection, bool ignoreNetworkError)
    : NetOp(connection, {}, {}, ignoreNetworkError) {}

// Neither this call nor the constructor passes callbacks, so the caller is not told through this
// object when the reply arrives.
void GoldAndSilverTime::getGoldAndSilverTime() { request(XMO_Gold_And_Silver_Time_Get()); }

}  // namespace karvo::op
