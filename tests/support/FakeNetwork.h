/*
 * Replaces the real network in tests with objects that only keep what they are given. Each socket
 * enters itself in the network's list, so that a test can reach it while other code owns it.
 * Written bytes wait until flush() and then collect in sent, which takeSent() empties. Requests
 * are stored with their callbacks, and nothing is answered until the test calls one.
 */
#pragma once

#include <algorithm>
#include <stdexcept>
#include <utility>
#include <vector>

#include "system/Network.h"

namespace karvo {

// A network without wires: the test plays the other side of every socket and answers requests itself.
class FakeNetwork : public Network {
 public:
  class FakeSocket : public Socket {
   public:
    explicit FakeSocket(FakeNetwork& network) : network_(network) { network_.sockets.push_back(this); }
    // The list holds plain pointers, so a socket has to leave it here, and the network must
    // outlive its sockets.
    ~FakeSocket() override { std::erase(network_.sockets, this); }

    void connect(const std::string& toHost, int toPort) override {
      // Only notes the address; the socket counts as connected after open().
      host = toHost;
      port = toPort;
    }
    void write(std::span<const uint8_t> bytes) override { pending_.insert(pending_.end(), bytes.begin(), bytes.end()); }
    void flush() override { sent.insert(sent.end(), pending_.begin(), pending_.end()), pending_.clear(); }
    // Sends no signalClose, unlike hangUp(), which plays the other side.
    void close() override { isOpen = false, isClosed = true; }
    bool isConnected() const override { return isOpen; }
    std::string localAddress() const override { return isOpen ? "127.0.0.1" : ""; }
    int localPort() const override { return isOpen ? 40000 : 0; }
    std::string remoteAddress() const override { return isOpen ? "10.0.0.1" : ""; }
    int remotePort() const override { return isOpen ? port : 0; }

    // What the other side does.
    void open() {
      // Set before the signal, so that a handler already finds the socket connected.
      isOpen = true;
      signalConnect.execute();
    }
    void receive(std::span<const uint8_t> bytes) { signalData.execute(bytes); }
    void hangUp() {
      isOpen = false;
      signalClose.execute();
    }
    void fail(const std::string& text) {
      isOpen = false;
      signalError.execute(text);
    }
    Bytes takeSent() { return std::exchange(sent, {}); }

    std::string host;
    int port = 0;
    bool isOpen = false;
    bool isClosed = false;  // by its owner
    Bytes sent;             // what was flushed

   private:
    FakeNetwork& network_;
    Bytes pending_;
  };

  struct Request {
    std::string url;
    Form form;  // of a POST
    Done done;
    // The form's value, or "" where it has none of that name.
    std::string operator[](const std::string& name) const {
      // Of two fields with the same name the first one wins.
      for (const auto& [key, value] : form) {
        if (key == name) return value;
      }
      return {};
    }
  };

  std::unique_ptr<Socket> createSocket() override { return std::make_unique<FakeSocket>(*this); }
  Handle get(const std::string& url, Done done, size_t) override {
    requests.push_back({url, {}, std::move(done)});
    // The handle is empty, and the request stays in the list until the test removes it.
    return {};
  }
  Handle post(const std::string& url, const Form& form, Done done) override {
    requests.push_back({url, form, std::move(done)});
    return {};
  }
  void poll() override {}

  FakeSocket& socket() const {
    // back() on an empty vector would be undefined.
    if (sockets.empty()) throw std::logic_error("no socket was made");
    return *sockets.back();
  }

  std::vector<FakeSocket*> sockets;  // those alive, the newest last
  std::vector<Request> requests;
};

}  // namespace karvo
