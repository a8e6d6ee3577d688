/*
 * Serves all clients of one loopback port without blocking on any of them. A round is wait, which
 * lists the sockets for poll, then receive, which accepts, reads and handles at most one message
 * per client, then send, which writes what has gathered. Peer::send only appends to out_ and
 * Peer::close only marks the peer; while the server runs, Peers::send alone takes peers out of
 * peers_, so callbacks can do both without upsetting the loops. Until a client has answered its
 * verify frame, nothing it sends reaches onMessage.
 */
#include "server/net/Peers.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <stdexcept>

#include "base/Log.h"
#include "net/packet/Shared.h"

namespace karvo {

namespace {
constexpr int64_t silence = 120'000;  // milliseconds after which a client counts as gone
constexpr int64_t patience = 10'000;  // … with one that leaves everything unread
// Bytes. Whoever has so much unread is not heard either, and gone with the largest backlog.
constexpr size_t mostUnread = 64u << 10;
constexpr size_t largestBacklog = 512u << 10;
constexpr size_t largestFrame = 65535;
constexpr size_t largestBody = 128u << 10;  // unpacked; no client has more to say at once

// A web platform's gateway hears first where it should lead the line; here that is where it already is. False while
// the rest of it is missing.
bool skipGatewayHeader(FrameBuffer& in) {
  constexpr std::string_view end = "\r\n\r\n";
  constexpr size_t longest = 512;
  const auto text = textOf(in.bytes());
  if (!text.starts_with("tgw_l7_forward\r\n")) return true;
  const size_t size = text.substr(0, longest).find(end);
  // An end that does not lie wholly in the first 512 bytes is waited for while fewer have come;
  // after that the text stays in the buffer and is judged as a handshake answer.
  if (size == text.npos) return text.size() >= longest;
  in.removeHeadBytes(size + end.size());
  return true;
}
}  // namespace

Peer::Peer(Peers& owner, int file, uint32_t key)
    : owner_(owner), file_(file), verifyFrame_(PublicKey::makeVerifyFrame(key)) {
  sendRaw(verifyFrame_);
}

Peer::~Peer() { ::close(file_); }

void Peer::send(const XMO_Interface& message) {
  if (isClosing_) return;
  Bytes frame;
  std::string problem;
  const uint32_t flags = message.kind().hasBinaryLayout() ? owner_.flags_ : owner_.flags_ & ~MESSAGE_FLAG_BINARY;
  // Traced before it is written out, so a message that writeFrame refuses shows up in the trace
  // too.
  if (owner_.onTrace) owner_.onTrace(*this, message, true);
  if (writeFrame(message, flags, frame, &problem)) {
    sendRaw(frame);
  } else {
    logWarning("[Peer] {}", problem);
  }
}

void Peer::close(bool isAtOnce) {
  // From here on the peer is not read and takes no new messages. Dropping the queues as well lets
  // the next Peers::send remove it.
  isClosing_ = true;
  if (isAtOnce) {
    out_.clear();
    delayed_.clear();
  }
}

Peers::Peers(int port, uint32_t flags) : flags_(flags) {
  file_ = ::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  const int on = 1;
  ::setsockopt(file_, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(static_cast<uint16_t>(port));
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof address;
  auto* plain = reinterpret_cast<sockaddr*>(&address);
  // getsockname puts in the port that the system chose where port was 0.
  if (::bind(file_, plain, size) != 0 || ::listen(file_, 512) != 0 || ::getsockname(file_, plain, &size) != 0) {
    // Read before close, which may set errno anew. The close is needed because the destructor does
    // not run when the constructor throws.
    const std::string reason = std::strerror(errno);
    ::close(file_);
    throw std::runtime_error(fmt::format("cannot listen on port {}: {}", port, reason));
  }
  port_ = ntohs(address.sin_port);
}

Peers::~Peers() {
  peers_.clear();
  ::close(file_);
}

void Peers::wait(std::vector<pollfd>& files) const {
  if (!isFull_) files.push_back({file_, POLLIN, 0});
  for (const auto& peer : peers_) {
    // The same bound stops read, so polling for input beyond it would end each wait for nothing.
    int events = peer->out_.size() < mostUnread ? POLLIN : 0;
    // A message that is here already needs no word from outside: any socket that takes bytes ends the wait.
    if (!peer->out_.empty() || peer->hasMore_) events |= POLLOUT;
    files.push_back({peer->file_, static_cast<short>(events), 0});
  }
}

void Peers::receive(int64_t now) {
  accept(now);
  // Callbacks may close peers or send to others, but only `send` removes them.
  for (size_t i = 0; i < peers_.size(); ++i) {
    Peer& peer = *peers_[i];
    if (peer.isClosing_) continue;
    try {
      if (!read(peer, now) || !handle(peer)) peer.close(true);
    } catch (const std::exception& error) {
      logError("[Peers] a message of role {} failed: {}", peer.role_id, error.what());
      peer.close(true);
    }
  }
}

void Peers::send(int64_t now) {
  for (size_t i = 0; i < peers_.size();) {
    Peer& peer = *peers_[i];
    const bool isAlive = write(peer, now) && !(peer.isClosing_ && peer.out_.empty() && peer.delayed_.empty());
    if (isAlive) {
      ++i;
      continue;
    }
    // Out of the list before onClose runs, so the callback no longer finds it there. What the
    // callback sends to a peer already passed in this loop leaves in the next round.
    const auto gone = std::move(peers_[i]);
    peers_.erase(peers_.begin() + static_cast<ptrdiff_t>(i));
    gone->close(true);
    if (gone->isVerified_ && onClose) onClose(*gone);
  }
}

void Peers::accept(int64_t now) {
  while (true) {
    const int file = ::accept4(file_, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    // Whoever still waits then would end every wait at once.
    isFull_ = file < 0 && errno != EAGAIN;
    // receive tries again every round, so isFull_ clears as soon as nobody waits or a descriptor
    // is free.
    if (file < 0) return;
    const int on = 1;
    ::setsockopt(file, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    uint32_t key = 0;
    if (::getentropy(&key, sizeof key) != 0) logWarning("[Peers] a key that can be guessed");
    auto& peer = *peers_.emplace_back(std::make_unique<Peer>(*this, file, key));
    peer.id = nextID_++;
    // With 0 here, both timeouts could strike in the first round.
    peer.openedAt_ = peer.heardAt_ = peer.readAt_ = now;
  }
}

bool Peers::read(Peer& peer, int64_t now) {
  if (now - peer.heardAt_ > silence) return false;
  hearLate(peer, now);
  uint8_t buffer[16384];
  // The rest stays with the system until messages are handled. The last read may go past the
  // bound: 65534 bytes plus 16384 make 81918.
  while (!peer.hasEnded_ && peer.in_.bytes().size() < largestFrame && peer.out_.size() < mostUnread) {
    const ssize_t count = ::recv(peer.file_, buffer, sizeof buffer, 0);
    if (count < 0) return errno == EAGAIN || errno == EINTR;
    if (count == 0) {
      // Not gone yet: what came before is still handled, one message a round, and handle ends the
      // peer when no whole one is left.
      peer.hasEnded_ = true;
    } else {
      arrive(peer, std::span(buffer, static_cast<size_t>(count)), now);
    }
  }
  return true;
}

// What comes over a slow line waits; nothing overtakes it.
void Peers::arrive(Peer& peer, std::span<const uint8_t> bytes, int64_t now) {
  if (faults.delay == 0 && peer.arriving_.empty()) return hear(peer, bytes, now);
  peer.arriving_.push_back({now + faults.delay, Bytes(bytes.begin(), bytes.end())});
}

void Peers::hear(Peer& peer, std::span<const uint8_t> bytes, int64_t now) {
  // Set when the bytes enter in_, not at recv, so a delay from faults is part of roundTrip.
  peer.heardAt_ = now;
  peer.in_.add(bytes);
}

void Peers::hearLate(Peer& peer, int64_t now) {
  while (!peer.arriving_.empty() && peer.arriving_.front().due <= now) {
    const auto next = std::move(peer.arriving_.front());
    peer.arriving_.pop_front();
    hear(peer, next.bytes, now);
  }
}

bool Peers::handle(Peer& peer) {
  if (!peer.isVerified_) {
    if (!skipGatewayHeader(peer.in_)) return !peer.isOver();
    const auto bytes = peer.in_.bytes();
    if (bytes.size() < PublicKey::ANSWER_LEN) return !peer.isOver();
    if (!PublicKey::isAnswer(peer.verifyFrame_, bytes.first<PublicKey::ANSWER_LEN>())) return false;
    peer.in_.removeHeadBytes(PublicKey::ANSWER_LEN);
    peer.isVerified_ = true;
    peer.roundTrip = peer.heardAt_ - peer.openedAt_;
    if (onOpen) onOpen(peer);
  }
  if (peer.in_.isBroken()) return false;
  if (peer.out_.size() >= mostUnread) return true;
  const auto frame = peer.in_.next();
  peer.hasMore_ = !frame.empty();
  if (frame.empty()) return !peer.isOver();
  handle(peer, frame);
  return true;
}

// Pings are answered here and reach neither onMessage nor the trace of received messages. A frame
// that cannot be read is logged and costs only itself, not the connection.
void Peers::handle(Peer& peer, std::span<const uint8_t> frame) {
  std::string problem;
  const auto message = readFrame(frame, &problem, largestBody);
  if (!message) {
    logWarning("[Peers] {}", problem);
  } else if (const auto* ping = as<XMO_Ping>(message.get())) {
    XMO_Pong pong;
    pong.ping_id = ping->ping_id;
    peer.send(pong);
  } else {
    if (onTrace) onTrace(peer, *message, false);
    if (onMessage) onMessage(peer, message);
  }
}

bool Peers::write(Peer& peer, int64_t now) {
  if (faults.delay > 0 && !peer.out_.empty()) {
    peer.delayed_.push_back({now + faults.delay, std::move(peer.out_)});
    peer.out_.clear();
  }
  while (!peer.delayed_.empty() && peer.delayed_.front().due <= now) {
    peer.sendRaw(peer.delayed_.front().bytes);
    peer.delayed_.pop_front();
  }
  size_t done = 0;
  while (done < peer.out_.size()) {
    const size_t size = faults.isByteWise ? 1 : peer.out_.size() - done;
    // MSG_NOSIGNAL makes a write to a closed connection fail here with an error instead of raising
    // SIGPIPE, which by default ends the process.
    const ssize_t count = ::send(peer.file_, peer.out_.data() + done, size, MSG_NOSIGNAL);
    if (count < 0 && errno != EAGAIN && errno != EINTR) return false;
    if (count <= 0) break;
    done += static_cast<size_t>(count);
  }
  // Stands still only while bytes wait and the socket takes none. A client stuck since 5000 is
  // dropped at 15000, as the difference has to stay below 10000; a closing peer that reads nothing
  // goes the same way.
  if (done == peer.out_.size() || done > 0) peer.readAt_ = now;
  peer.out_.erase(peer.out_.begin(), peer.out_.begin() + static_cast<ptrdiff_t>(done));
  return peer.out_.size() < largestBacklog && now - peer.readAt_ < patience;
}

}  // namespace karvo
