/*
 * Carries a lobby request from its sending to a reply or a network failure. A derived class fills
 * a message and lists the accepted replies in `rules()`; `request` applies the sending rule,
 * stores the callbacks and passes on to `send`, which hooks the connection before the message
 * leaves. Then either `onServerResponsed` matches a reply and ends in `finish`, or
 * `onNetworkFailure` ends the wait. Both unhook before they call back, so that a callback can
 * start the next request on the same object.
 */
#include "lobby/requests/NetOp.h"

#include "lobby/requests/Request.h"
#include "net/Connection.h"
#include "net/packet/Codec.h"
#include "net/packet/Record.h"
#include "system/DataTable.h"

namespace karvo::op {

NetOp::NetOp(Connection* connection, Callback callbackWhenCompleted, Callback callbackWhenFailed,
             bool ignoreNetworkError)
    : ignoreNetworkError_(ignoreNetworkError),
      succeed_(std::move(callbackWhenCompleted)),
      failed_(std::move(callbackWhenFailed)) {
  if (connection) connection_ = connection->reference();
}

NetOp::~NetOp() = default;

bool NetOp::isOnline() const {
  const auto* session = connection();
  return session && session->isOnline();
}

void NetOp::cancelAll() {
  isBusy_ = false;
  succeed_ = failed_ = nullptr;
  removeAllSignal();
}

void NetOp::registerAllSignal() {
  auto* session = connection();
  if (!session || hooks_[0]) return;
  hooks_[0] = session->signalDisconnected.add([this](Connection&) { onNetworkFailure(ERROR_DISCONNECTED); });
  hooks_[1] =
      session->signalMessageArrival.add([this](Connection&, const MessagePtr& message) { onServerResponsed(message); });
  hooks_[2] = session->signalSocketError.add([this](Connection&, const std::string& error) {
    // `replace` throws when the marker is not found, so ERROR_SOCKET_FAILED must keep it. An error
    // `reset` becomes `Network connection error: reset`, and for TopList the reported text is
    // `[game.op::TopList] Network connection error: reset`.
    std::string text = ERROR_SOCKET_FAILED;
    constexpr std::string_view place = "$inherit$";
    onNetworkFailure(text.replace(text.find(place), place.size(), error));
  });
  hooks_[3] = session->signalTimeout.add([this](Connection&) { onNetworkFailure(ERROR_TIMEOUT); });
}

void NetOp::removeAllSignal() {
  for (auto& hook : hooks_) hook.reset();
}

std::string NetOp::getErrorText(const std::string& text) const {
  return fmt::format("[game.op::{}] {}", rules().name, text);
}

void NetOp::onNetworkFailure(const std::string& text) {
  isBusy_ = false;
  removeAllSignal();
  succeed_ = nullptr;
  const auto callback = std::exchange(failed_, nullptr);
  if (ignoreNetworkError_ || !callback) return;
  lastErrorDescription_ = getErrorText(text);
  callback({.text = lastErrorDescription_});
}

bool NetOp::request(const XMO_Interface& message, Callback succeed, Callback failed, Send rule) {
  const auto refuse = [&failed](const char* text) {
    if (failed) failed({.text = text});
    return false;
  };
  if (rule == Send::Standard && isBusy()) return refuse(ERROR_BUSY);
  // Without the busy test, the newest callbacks replace those of a request still awaited. They are
  // copied, since `refuse` may need `failed` below, and they stay held after a refusal.
  if (rule != Send::Standard) {
    succeed_ = succeed;
    failed_ = failed;
  }
  if (rule != Send::Blind && !isOnline()) {
    if (rule == Send::Loud || !ignoreNetworkError_) return refuse(ERROR_OFFLINE);
    if (rule != Send::HasError) return false;
  }
  // Stored only after the tests, so that a refused call leaves the callbacks of the pending
  // request alone.
  if (rule == Send::Standard) {
    isBusy_ = true;
    succeed_ = std::move(succeed);
    failed_ = std::move(failed);
  }
  send(message);
  return true;
}

void NetOp::send(const XMO_Interface& message) {
  registerAllSignal();
  if (auto* session = connection()) session->sendMessage(message);
}

void NetOp::onServerResponsed(const MessagePtr& message) {
  const auto& kind = message->kind();
  const auto& replies = rules().replies;
  // Kinds are compared by the address of their record. Nothing ties a reply to a particular
  // request, so the first one of a listed kind ends the wait.
  const auto rule = std::find_if(replies.begin(), replies.end(), [&](const auto& r) { return r.kind == &kind; });
  if (rule == replies.end()) return;

  Reply reply{.message = message};
  bool hasFailed = rule->outcome == ReplyRule::Fail;
  for (const auto& field : kind.fields) {
    const void* value = field.in(recordOf(*message));
    if (rule->outcome == ReplyRule::Result && std::string_view(field.name) == "err_code") {
      hasFailed = *static_cast<const int32_t*>(value) != 0;
    }
    if (!rule->field || std::string_view(field.name) != rule->field) continue;
    if (field.kind == FieldKind::text) {
      reply.text = *static_cast<const std::string*>(value);
    } else {
      reply.number = *static_cast<const uint32_t*>(value);
    }
  }
  complete(reply);
  finish(reply, hasFailed);
}

void NetOp::finish(const Reply& reply, bool hasFailed) {
  removeAllSignal();
  isBusy_ = false;
  auto& held = hasFailed ? failed_ : succeed_;
  // A copy keeps the function alive while it runs, even if it destroys the operation or sets new
  // callbacks.
  const auto callback = held;
  if (rules().forgetsCallbacks) held = nullptr;
  // The callback may end this operation, so it comes last.
  if (callback) callback(reply);
}

}  // namespace karvo::op
