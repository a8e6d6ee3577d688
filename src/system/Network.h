#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/Handle.h"
#include "base/Signal.h"
#include "system/ByteArray.h"

namespace karvo {

// A TCP connection that never blocks the frame. What is written waits for flush().
// Closing it oneself raises no signal.
class Socket {
 public:
  virtual ~Socket() = default;

  virtual void connect(const std::string& host, int port) = 0;
  virtual void write(std::span<const uint8_t> bytes) = 0;
  virtual void flush() = 0;
  virtual void close() = 0;
  virtual bool isConnected() const = 0;
  // "" and 0 while unknown.
  virtual std::string localAddress() const = 0;
  virtual int localPort() const = 0;
  virtual std::string remoteAddress() const = 0;
  virtual int remotePort() const = 0;

  Signal<> signalConnect{"Socket.connect"};
  Signal<std::span<const uint8_t>> signalData{"Socket.data"};
  Signal<> signalClose{"Socket.close"};  // the other side closed it
  Signal<const std::string&> signalError{"Socket.error"};
};

struct HttpReply {
  int status = 0;  // 0: no answer at all
  Bytes body;
  std::string error;
  bool isSilence = false;  // nothing came for half a minute
  bool isGood() const { return error.empty() && status >= 200 && status < 400; }
};

// Sockets and HTTP; events come between frames, on the frame's thread.
class Network {
 public:
  using Form = std::vector<std::pair<std::string, std::string>>;
  using Done = std::function<void(HttpReply)>;

  static Network* instance();
  virtual ~Network() = default;

  virtual std::unique_ptr<Socket> createSocket() = 0;
  // Only http and https. The callback never runs inside the call, and never after the handle died.
  [[nodiscard]] virtual Handle get(const std::string& url, Done done, size_t limit = 64u << 20) = 0;
  [[nodiscard]] virtual Handle post(const std::string& url, const Form& form, Done done) = 0;
  // Delivers events; the frame loop calls it.
  virtual void poll() = 0;
};

// The real one.
std::unique_ptr<Network> createNetwork();

bool isWebAddress(std::string_view url);  // http or https, without control characters or blanks
std::string urlEncode(std::string_view text);
// Opens http and https addresses in the player's browser, without a shell; false for any other.
bool openInBrowser(const std::string& url);

}  // namespace karvo
