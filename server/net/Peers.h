#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "net/Frame.h"
#include "net/PublicKey.h"

struct pollfd;

namespace karvo {

class Peers;

// One client, from its handshake on.
class Peer {
 public:
  Peer(Peers& owner, int file, uint32_t key);
  ~Peer();
  Peer(const Peer&) = delete;
  Peer& operator=(const Peer&) = delete;

  // Queues the message; it leaves at the end of the loop's round. What has no binary layout goes as JSON.
  void send(const XMO_Interface& message);
  void sendRaw(std::span<const uint8_t> bytes) { out_.insert(out_.end(), bytes.begin(), bytes.end()); }
  // Once everything queued has left, or at once.
  void close(bool isAtOnce = false);

  uint32_t id = 0;       // of this connection, never used twice
  uint32_t role_id = 0;  // 0 until it has logged in
  std::string device;    // that it logged in from
  bool isGreeted = false;
  bool isChild = false;      // as its store says
  uint32_t playWarning = 0;  // the last that it got about long play
  int64_t roundTrip = 0;  // milliseconds that the handshake took, there and back

 private:
  friend class Peers;

  Peers& owner_;
  int file_;
  PublicKey::VerifyFrame verifyFrame_;
  bool isVerified_ = false;
  bool isClosing_ = false;
  int64_t openedAt_ = 0;
  bool hasEnded_ = false;  // the other end says no more
  bool hasMore_ = false;   // messages may wait in the buffer
  bool isOver() const { return hasEnded_ && arriving_.empty(); }
  int64_t heardAt_ = 0;
  int64_t readAt_ = 0;  // when it last read something, or had nothing to read
  FrameBuffer in_;
  Bytes out_;
  struct Delayed {
    int64_t due;
    Bytes bytes;
  };
  std::deque<Delayed> delayed_;
  std::deque<Delayed> arriving_;
};

// What a bad network does, for tests.
struct NetworkFaults {
  int64_t delay = 0;  // milliseconds that everything takes, in both directions
  bool isByteWise = false;
};

// All clients of one port of the loopback.
class Peers {
 public:
  // Port 0 takes a free one. Throws std::runtime_error where the port is taken. The flags are those of
  // the frames that it sends.
  Peers(int port, uint32_t flags);
  ~Peers();

  int port() const { return port_; }
  size_t size() const { return peers_.size(); }
  const std::vector<std::unique_ptr<Peer>>& all() const { return peers_; }

  std::function<void(Peer&)> onOpen;  // after the handshake
  std::function<void(Peer&, const MessagePtr&)> onMessage;
  std::function<void(Peer&)> onClose;  // after the handshake only
  std::function<void(const Peer&, const XMO_Interface&, bool isSent)> onTrace;
  NetworkFaults faults;

  // Adds what to wait for, and handles what came. Times are milliseconds.
  void wait(std::vector<pollfd>& files) const;
  // One message of each client is handled a round, so that nobody waits long for those who ask without pause. What a
  // message throws costs its own connection.
  void receive(int64_t now);
  void send(int64_t now);

 private:
  friend class Peer;

  void accept(int64_t now);
  bool read(Peer& peer, int64_t now);  // false: the peer is gone
  bool handle(Peer& peer);
  void arrive(Peer& peer, std::span<const uint8_t> bytes, int64_t now);
  static void hear(Peer& peer, std::span<const uint8_t> bytes, int64_t now);
  static void hearLate(Peer& peer, int64_t now);
  void handle(Peer& peer, std::span<const uint8_t> frame);
  bool write(Peer& peer, int64_t now);

  int file_ = -1;
  int port_ = 0;
  uint32_t flags_;
  uint32_t nextID_ = 1;
  bool isFull_ = false;  // no descriptor was left for the last client
  std::vector<std::unique_ptr<Peer>> peers_;
};

}  // namespace karvo
