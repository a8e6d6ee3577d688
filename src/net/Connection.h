#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "base/Handle.h"
#include "base/Signal.h"
#include "net/Frame.h"

namespace karvo {

class Socket;

// One session with a game server: handshake, messages, keep-alive. It never reconnects by itself.
class Connection {
 public:
  static constexpr uint32_t CONNECTION_TYPE_PRIMARY = 0;  // the lobby
  static constexpr uint32_t CONNECTION_TYPE_BATTLE = 1;

  static constexpr int STATE_ABORTED = -1;
  static constexpr int STATE_NOT_READY = 0;
  static constexpr int STATE_IDLE = 1;
  static constexpr int STATE_CONNECTING = 2;
  static constexpr int STATE_CONNECTED = 3;  // the handshake is done
  static constexpr int STATE_CLOSING = 4;
  static constexpr int STATE_CLOSED = 5;
  static constexpr int STATE_ERROR = 9;

  explicit Connection(uint32_t id = CONNECTION_TYPE_PRIMARY);
  ~Connection();
  Connection(const Connection&) = delete;
  Connection& operator=(const Connection&) = delete;

  uint32_t id() const { return id_; }
  int state() const { return state_; }
  // For those who may outlive the connection.
  std::weak_ptr<Connection> reference() const { return self_; }

  // A session that is open already ends first.
  void connect(const std::string& address, int port);
  // Leaves with the next flush. Dropped while the session is not online.
  void sendMessage(const XMO_Interface& message);
  void sendBytes(std::span<const uint8_t> bytes, bool flushNow);
  void flush();

  bool isAvailable() const;  // the socket is connected
  bool isOnline() const { return isVerified_; }

  // Neither raises a signal; the second does nothing where nothing is open.
  void closeConnection();
  void safeCloseConnection();
  void dispose();

  // The bits that every frame sent carries: MESSAGE_FLAG_… of Frame.h.
  void packageFlags(uint32_t flags) { flags_ = flags; }

  // Handles a message as if it had just been received.
  void messageArrival(const MessagePtr& message);

  std::string currentRemoteAddress;
  int currentRemotePort = 0;
  bool networkBlocking = false;  // a debug aid: holds back what is sent

  Signal<Connection&> signalConnected{"Connection.signalConnected"};
  Signal<Connection&> signalDisconnected{"Connection.signalDisconnected"};
  Signal<Connection&> signalTimeout{"Connection.signalTimeout"};
  Signal<Connection&, const MessagePtr&> signalMessageArrival{"Connection.signalMessageArrival"};
  Signal<Connection&, const std::string&> signalSocketError{"Connection.signalSocketError"};

 private:
  void destroySocket();
  void onConnect();
  void onData(std::span<const uint8_t> bytes);
  void onClose();
  void onError(const std::string& text);
  void onTimer();
  void ping();
  void timeOut();
  void receiveFrames();
  void deliver(const MessagePtr& message);
  void reset();  // what every end of a session has in common
  void noteAddresses();
  void reportFailure(const std::string& text);

  uint32_t id_;
  int state_ = STATE_NOT_READY;
  uint32_t flags_ = 0;
  bool isVerified_ = false;
  int64_t lastTransfer_ = 0;
  int pingCount_ = 0;
  int64_t pingedAt_ = 0;              // the first of them
  uint32_t session_ = 0;              // counts connects, so that a loop notices that its socket is gone
  std::shared_ptr<Connection> self_;  // owns nothing; dies with the connection
  std::unique_ptr<Socket> socket_;
  std::vector<Handle> hooks_;
  Handle timer_;
  FrameBuffer received_;
  Bytes frame_;
  std::vector<Bytes> held_;
  std::string localAddress_;
  int localPort_ = 0;
  std::string remoteAddress_;
};

}  // namespace karvo
