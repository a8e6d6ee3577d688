/*
 * Runs one socket session from connecting through the handshake to its end. Received bytes collect
 * in a buffer: the first are the server's challenge, which is answered before any message may
 * leave, and the rest are cut into messages that go to the registered handlers and then to the
 * listeners. A timer watches the silence, sends pings and gives the session up. Listeners may
 * close, reopen or destroy the connection, so code that goes on after a signal first checks a weak
 * reference and, where it matters, the session number.
 */
#include "net/Connection.h"

#include "base/Configuration.h"
#include "base/Graveyard.h"
#include "net/MessageTrace.h"
#include "net/NetHooks.h"
#include "net/PublicKey.h"
#include "net/ServerLog.h"
#include "net/packet/Shared.h"
#include "net/packet/Social.h"
#include "system/Clock.h"
#include "system/Network.h"
#include "system/Random.h"
#include "system/Timers.h"
#include "system/ZQTimer.h"

namespace karvo {

namespace {

constexpr int64_t checkPeriod = 1000;
constexpr int64_t longestSilence = 90'000;
// Of a player: for a server that never spoke, and for the answer to a ping.
constexpr int64_t longestWait = 40'000, longestAnswer = 10'000;
constexpr size_t eventsPerMessage = 255;

int randomLag() {
  auto* random = Random::instance();
  return random ? random->below(Configuration::LAG_MSEC) : 0;
}

bool isLagging() { return configuration().NetDebugMode == Configuration::NetMode::Lag; }

}  // namespace

Connection::Connection(uint32_t id) : id_(id), self_(this, [](Connection*) {}) {}

Connection::~Connection() {
  // References expire first, so that nothing set off by dispose() can still reach the connection
  // through one.
  self_.reset();
  dispose();
}

void Connection::destroySocket() {
  state_ = STATE_NOT_READY;
  timer_.reset();
  // Unhooked before the close below, so that ending an old session is not taken for a lost one.
  hooks_.clear();
  held_.clear();
  // Counted even without a socket: delayed sends and running loops compare this number to see that
  // their session is over.
  ++session_;
  if (!socket_) return;
  socket_->close();
  // It may be the one whose event runs right now.
  Graveyard::bury(std::move(socket_));
}

void Connection::dispose() {
  destroySocket();
  reset();
  // Last, since destroySocket() leaves STATE_NOT_READY.
  state_ = STATE_ABORTED;
}

void Connection::reset() {
  pingCount_ = 0;
  isVerified_ = false;
  received_.clear();
}

void Connection::connect(const std::string& address, int port) {
  destroySocket();
  reset();
  socket_ = Network::instance()->createSocket();
  hooks_.push_back(socket_->signalConnect.add([this] { onConnect(); }));
  hooks_.push_back(socket_->signalData.add([this](std::span<const uint8_t> bytes) { onData(bytes); }));
  hooks_.push_back(socket_->signalClose.add([this] { onClose(); }));
  hooks_.push_back(socket_->signalError.add([this](const std::string& text) { onError(text); }));
  currentRemoteAddress = address;
  currentRemotePort = port;
  localAddress_ = remoteAddress_ = {};
  localPort_ = 0;
  lastTransfer_ = clockMilliseconds();
  timer_ = Timers::instance()->every(checkPeriod, [this] { onTimer(); });
  state_ = STATE_CONNECTING;
  socket_->connect(address, port);
}

void Connection::onConnect() {
  lastTransfer_ = clockMilliseconds();
  reset();
  // This header goes out ahead of the handshake answer that onData() sends. The state stays
  // STATE_CONNECTING until that answer is written.
  if (configuration().isZOZevoduva) {
    const auto header = fmt::format("tgw_l7_forward\r\nHost:{}:{}\r\n\r\n", currentRemoteAddress, currentRemotePort);
    sendBytes(bytesOf(header), true);
  }
  noteAddresses();
}

void Connection::noteAddresses() {
  if (!socket_) return;
  if (localAddress_.empty()) localAddress_ = socket_->localAddress();
  if (localPort_ == 0) localPort_ = socket_->localPort();
  if (remoteAddress_.empty()) remoteAddress_ = socket_->remoteAddress();
}

void Connection::onData(std::span<const uint8_t> bytes) {
  // After nonsense the rest of a frame may never come, and even the answer to a ping vanishes in it. So once there was
  // need to ask, only the end of that frame shows that the server can be heard.
  const bool isWaiting = pingCount_ > 0 && !received_.bytes().empty();
  received_.add(bytes);
  const auto frame = received_.bytes();
  // With a ping pending and 100 bytes held of a frame that starts with 12 and 1, so 12 + 256 = 268
  // bytes long, 50 more leave the silence running; only from 268 on is the server heard.
  const bool isHeard = !isWaiting || (frame.size() >= 2 && frame.size() >= size_t{frame[0]} + frame[1] * 256u);
  if (isHeard) {
    lastTransfer_ = clockMilliseconds();
    pingCount_ = 0;
  }
  if (!isVerified_) {
    const auto waiting = received_.bytes();
    if (waiting.size() < PublicKey::PUBLIC_KEY_RECV_DATA_LEN) return;
    const auto answer = PublicKey::getConnectionVerifyCode(waiting.first<PublicKey::PUBLIC_KEY_RECV_DATA_LEN>());
    received_.removeHeadBytes(PublicKey::PUBLIC_KEY_RECV_DATA_LEN);
    const auto alive = reference();
    const auto session = session_;
    sendBytes(answer, true);
    // onError() leaves session_ as it is, so a write that failed this way shows only in the state.
    if (alive.expired() || session != session_ || state_ == STATE_ERROR) return;
    // Before the signal, because sendMessage() drops whatever a listener sends while this is
    // false.
    isVerified_ = true;
    state_ = STATE_CONNECTED;
    signalConnected.execute(*this);
    // The session need not be compared: after a reconnect isVerified_ is false and receiveFrames()
    // does nothing.
    if (alive.expired()) return;
  }
  receiveFrames();
}

void Connection::receiveFrames() {
  const auto alive = reference();
  const auto session = session_;
  while (isVerified_) {
    const auto frame = received_.next();
    if (frame.empty()) break;
    std::string problem;
    const auto message = readFrame(frame, &problem);
    // next() has already stepped over this frame, so an unreadable one costs only itself.
    if (!message) {
      ServerLog::pushLog(ServerLog::TYPE_WRONG, "XMO_DataParser", problem);
      continue;
    }
    traceMessage(id_, false, *message);
    deliver(message);
    // A listener may have closed, reopened or destroyed this connection.
    if (alive.expired() || session != session_) return;
  }
  // Without a usable length the start of the following frame is unknown, so the session cannot go
  // on.
  if (isVerified_ && received_.isBroken()) onError("A frame has an impossible length.");
}

void Connection::deliver(const MessagePtr& message) {
  if (!isLagging()) {
    messageArrival(message);
    return;
  }
  ZQTimer2::delayCall(
      [weak = reference(), message] {
        if (auto self = weak.lock()) self->messageArrival(message);
      },
      randomLag());
}

void Connection::messageArrival(const MessagePtr& message) {
  if (!message) return;
  const auto& hooks = NetHooks::instance();
  if (hooks.onMessage) hooks.onMessage();
  if (const auto ping = as<XMO_Ping>(message)) {
    XMO_Pong pong;
    pong.ping_id = ping->ping_id;
    sendMessage(pong);
    if (id_ == CONNECTION_TYPE_PRIMARY) flush();
    return;
  }
  if (as<XMO_Pong>(message.get())) return;
  const auto alive = reference();
  // Handlers are found by the address of the message's record. One that returns true has used the
  // message up, and the listeners do not get it.
  if (const auto push = hooks.pushes.find(&message->kind()); push != hooks.pushes.end()) {
    if (push->second(*this, message) || alive.expired()) return;
  }
  signalMessageArrival.execute(*this, message);
}

void Connection::sendMessage(const XMO_Interface& message) {
  // Nothing may reach the server before the answer of the handshake.
  if (!isVerified_) return;
  std::string problem;
  if (!writeFrame(message, flags_, frame_, &problem)) {
    ServerLog::pushLog(ServerLog::TYPE_WRONG, "Connection", problem, "Discard Send");
    return;
  }
  traceMessage(id_, true, message);
  if (isLagging()) {
    ZQTimer::delayCall(
        [weak = reference(), session = session_, frame = frame_] {
          if (auto self = weak.lock(); self && self->session_ == session) self->sendBytes(frame, false);
        },
        randomLag());
  } else if (networkBlocking) {
    held_.push_back(frame_);
  } else {
    // Held frames leave only with the next message sent after the blocking ends, and ahead of it,
    // so the order stays. The exchange empties held_ first, so that the loop does not depend on a
    // list that destroySocket() may clear.
    for (const auto& frame : std::exchange(held_, {})) sendBytes(frame, false);
    sendBytes(frame_, false);
  }
}

void Connection::sendBytes(std::span<const uint8_t> bytes, bool flushNow) {
  if (!isAvailable()) return;
  socket_->write(bytes);
  if (flushNow) flush();
}

void Connection::flush() {
  if (socket_) socket_->flush();
}

bool Connection::isAvailable() const { return socket_ && socket_->isConnected(); }

void Connection::onTimer() {
  const int64_t now = clockMilliseconds(), silence = now - lastTransfer_;
  const auto& waits = NetHooks::instance().isPlayerWaiting;
  // Silence alone says nothing: while the game is away, nobody asks.
  const bool isUnheard = isVerified_ ? pingCount_ > 0 && now - pingedAt_ >= longestAnswer : silence > longestWait;
  // More than 90 s of silence ends any session. A waiting player gets there sooner: after 40 s
  // without a handshake, or 10 s after the first unanswered ping.
  if (silence > longestSilence || (isUnheard && waits && waits())) {
    timeOut();
  } else if ((silence * 3 > longestSilence && pingCount_ == 0) ||
             (silence * 3 > longestSilence * 2 && pingCount_ == 1)) {
    // With 90,000 as the limit, the first ping is due past 30,000 ms of silence and the second
    // past 60,000.
    ping();
  } else if (silence > 5000 && silence < 8000 && id_ == CONNECTION_TYPE_PRIMARY && isVerified_) {
    const auto& hooks = NetHooks::instance();
    if (!hooks.takeEvents) return;
    XMO_Client_UI_Events events;
    events.list = hooks.takeEvents(eventsPerMessage);
    if (events.list.empty()) return;
    events.role_id = hooks.currentRoleID ? hooks.currentRoleID() : 0;
    sendMessage(events);
  }
}

void Connection::ping() {
  if (!isAvailable() || !isVerified_) return;
  const auto& hooks = NetHooks::instance();
  // Nothing is counted here either, so a game in the background does not start the 10 s wait for
  // an answer.
  if (configuration().isAndroidDevice && hooks.isGameDeactived && hooks.isGameDeactived()) return;
  XMO_Ping message;
  message.session = id_;
  message.ping_id = id_;
  sendMessage(message);
  if (pingCount_++ == 0) pingedAt_ = clockMilliseconds();
}

void Connection::reportFailure(const std::string& text) {
  const auto& hooks = NetHooks::instance();
  // Without the hook this is 0, so long ago that the report is made; with it, a time within the
  // last 90 s suppresses the report.
  const int64_t lastActive = hooks.last_active_time ? hooks.last_active_time() : 0;
  if (wallClockMilliseconds() - lastActive <= longestSilence) return;
  noteAddresses();
  ServerLog::reportNetworkFailed(id_ == CONNECTION_TYPE_BATTLE ? "BATTLE" : "PRIMARY", localAddress_, localPort_,
                                 currentRemoteAddress, remoteAddress_, currentRemotePort, text);
}

void Connection::timeOut() {
  state_ = STATE_CLOSING;
  pingCount_ = 0;
  timer_.reset();
  reportFailure(isAvailable() ? "Connection timeout." : "Connecting timeout.");
  const auto alive = reference();
  const auto session = session_;
  // Listeners ask whether the handshake had been done, so the session ends after them.
  signalTimeout.execute(*this);
  if (alive.expired() || session != session_) return;
  if (socket_) socket_->close();
  reset();
  state_ = STATE_CLOSED;
}

void Connection::onError(const std::string& text) {
  pingCount_ = 0;
  timer_.reset();
  if (state_ != STATE_ERROR && state_ != STATE_CLOSED) {
    reportFailure("Connection Error: " + text);
    state_ = STATE_ERROR;
    const auto alive = reference();
    const auto session = session_;
    signalSocketError.execute(*this, text);
    if (alive.expired() || session != session_) return;
  }
  if (socket_) socket_->close();
  reset();
}

void Connection::onClose() {
  state_ = STATE_CLOSING;
  timer_.reset();
  reset();
  reportFailure("Connection disconnected.");
  // Set before the signal, so that a listener may connect() anew from within it; nothing follows,
  // as the connection may be gone by then.
  state_ = STATE_CLOSED;
  signalDisconnected.execute(*this);
}

void Connection::closeConnection() {
  state_ = STATE_CLOSING;
  // Taking isVerified_ back also stops a receive loop that this was called from.
  reset();
  timer_.reset();
  if (socket_) socket_->close();
  state_ = STATE_CLOSED;
}

void Connection::safeCloseConnection() {
  if (state_ == STATE_CONNECTING || state_ == STATE_CONNECTED || state_ == STATE_CLOSING) closeConnection();
}

}  // namespace karvo
