#pragma once

#include <memory>

#include "net/Frame.h"
#include "net/PublicKey.h"
#include "tests/support/FakeNetwork.h"

namespace karvo {

// A game server at the other end of a fake socket.
class GamePeer {
 public:
  explicit GamePeer(FakeNetwork::FakeSocket& socket, uint32_t flags = 0) : socket_(&socket), flags_(flags) {}

  // Opens the socket and finishes the handshake; false when the answer is wrong.
  bool accept(uint32_t key = 0x12345678) {
    socket_->open();
    const auto verify = PublicKey::makeVerifyFrame(key);
    socket_->receive(verify);
    const auto sent = socket_->takeSent();
    if (sent.size() < PublicKey::ANSWER_LEN) return false;
    received_.add(std::span(sent).subspan(PublicKey::ANSWER_LEN));
    return PublicKey::isAnswer(verify, std::span(sent).first<PublicKey::ANSWER_LEN>());
  }

  void send(const XMO_Interface& message) { socket_->receive(frameOf(message)); }
  Bytes frameOf(const XMO_Interface& message) const {
    Bytes frame;
    std::string problem;
    if (!writeFrame(message, flags_, frame, &problem)) throw std::logic_error(problem);
    return frame;
  }

  // The oldest message that the client flushed, or null.
  MessagePtr next() {
    received_.add(socket_->takeSent());
    const auto frame = received_.next();
    return frame.empty() ? nullptr : readFrame(frame);
  }
  // The same, which must be of that kind.
  template <class T>
  std::shared_ptr<T> take() {
    const auto message = next();
    const auto wanted = as<T>(message);
    if (!wanted) throw std::logic_error(std::string("the client sent ") + (message ? message->kind().name : "nothing"));
    return wanted;
  }

  FakeNetwork::FakeSocket& socket() { return *socket_; }

 private:
  FakeNetwork::FakeSocket* socket_;
  uint32_t flags_;
  FrameBuffer received_;
};

}  // namespace karvo
