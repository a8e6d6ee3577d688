/*
 * Runs TCP sockets and HTTP transfers without blocking, driven by SystemNetwork::poll(). That call
 * gives each registered socket its turn, then lets curl work on the running requests and hands
 * finished replies to their callbacks. A socket passes from a name lookup through a list of
 * endpoints, tried one after another, to a connection that sends what was flushed and signals what
 * arrives. Lookups for sockets run on detached threads and hand over their result under a mutex.
 * Sockets refer to the network and must be destroyed before it.
 */
#include "system/Network.h"

#include <arpa/inet.h>
#include <curl/curl.h>
#include <fcntl.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <mutex>
#include <optional>
#include <thread>

#include "base/Application.h"
#include "base/Log.h"

extern char** environ;

namespace karvo {

namespace {

struct Endpoint {
  sockaddr_storage address{};
  socklen_t size = 0;
};

// With the flag AI_NUMERICHOST only addresses are found, and nobody is asked.
std::vector<Endpoint> findEndpoints(const std::string& host, int port, int flags) {
  addrinfo hints{};
  hints.ai_socktype = SOCK_STREAM;
  hints.ai_flags = AI_NUMERICSERV | flags;
  addrinfo* found = nullptr;
  std::vector<Endpoint> endpoints;
  if (::getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &found) != 0) return endpoints;
  for (const auto* entry = found; entry; entry = entry->ai_next) {
    Endpoint endpoint;
    std::memcpy(&endpoint.address, entry->ai_addr, entry->ai_addrlen);
    endpoint.size = entry->ai_addrlen;
    endpoints.push_back(endpoint);
  }
  ::freeaddrinfo(found);
  return endpoints;
}

// A name may take half a minute where the network is bad. It has a thread of its own, which nobody waits for:
// neither other work nor the end of the program.
struct LookUp {
  std::mutex mutex;
  // Nothing while the lookup runs; an empty list once it ended without an address.
  std::optional<std::vector<Endpoint>> endpoints;

  static std::shared_ptr<LookUp> start(const std::string& host, int port) {
    auto result = std::make_shared<LookUp>();
    if (auto address = findEndpoints(host, port, AI_NUMERICHOST); !address.empty()) {
      result->endpoints = std::move(address);
      return result;
    }
    // The thread holds its own share of the result, so a socket may drop the lookup meanwhile. The
    // lock is taken after the slow part, so take() does not wait for the network.
    std::thread([result, host, port] {
      auto found = findEndpoints(host, port, AI_ADDRCONFIG);
      std::lock_guard lock(result->mutex);
      result->endpoints = std::move(found);
    }).detach();
    return result;
  }
  std::optional<std::vector<Endpoint>> take() {
    std::lock_guard lock(mutex);
    return std::exchange(endpoints, std::nullopt);
  }
};

std::pair<std::string, int> describe(const sockaddr_storage& address) {
  char text[INET6_ADDRSTRLEN] = "";
  if (address.ss_family == AF_INET) {
    const auto& v4 = reinterpret_cast<const sockaddr_in&>(address);
    ::inet_ntop(AF_INET, &v4.sin_addr, text, sizeof text);
    return {text, ntohs(v4.sin_port)};
  }
  if (address.ss_family == AF_INET6) {
    const auto& v6 = reinterpret_cast<const sockaddr_in6&>(address);
    ::inet_ntop(AF_INET6, &v6.sin6_addr, text, sizeof text);
    return {text, ntohs(v6.sin6_port)};
  }
  return {"", 0};
}

class SystemNetwork;

// The state that events need. It outlives a Socket that is destroyed by its own callback.
class TcpSocket : public Socket {
 public:
  explicit TcpSocket(SystemNetwork& network);
  ~TcpSocket() override;

  void connect(const std::string& host, int port) override;
  void write(std::span<const uint8_t> bytes) override { pending_.insert(pending_.end(), bytes.begin(), bytes.end()); }
  // Bytes flushed while the connection is still being made wait in outgoing_, and poll() sends
  // them once it stands.
  void flush() override {
    outgoing_.insert(outgoing_.end(), pending_.begin(), pending_.end());
    pending_.clear();
    if (isConnected()) send();
  }
  void close() override {
    lookUp_ = nullptr;
    if (file_ >= 0) ::close(file_);
    file_ = -1;
    state_ = State::Closed;
    pending_.clear();
    outgoing_.clear();
    endpoints_.clear();
  }
  bool isConnected() const override { return state_ == State::Connected; }
  std::string localAddress() const override { return name(::getsockname).first; }
  int localPort() const override { return name(::getsockname).second; }
  std::string remoteAddress() const override { return name(::getpeername).first; }
  int remotePort() const override { return name(::getpeername).second; }

  void poll();

 private:
  enum class State { Closed, Connecting, Connected };

  template <class Ask>
  std::pair<std::string, int> name(Ask ask) const {
    sockaddr_storage address{};
    socklen_t size = sizeof address;
    if (!isConnected() || ask(file_, reinterpret_cast<sockaddr*>(&address), &size) != 0) return {"", 0};
    return describe(address);
  }
  void tryNext(const std::string& reason);
  // Closes before it signals, so a handler may call connect() at once. The handler may also
  // destroy the socket, so nothing may touch members after the signal.
  void fail(std::string text) {
    close();
    signalError.execute(text);
  }
  void send();

  SystemNetwork& network_;
  // Shared with a running poll(), which can read it even after the socket is gone.
  std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
  State state_ = State::Closed;
  int file_ = -1;
  std::string host_;
  std::shared_ptr<LookUp> lookUp_;
  // Still to be tried, the next one at the back.
  std::vector<Endpoint> endpoints_;
  Bytes pending_;
  Bytes outgoing_;
};

size_t takeBody(char* data, size_t size, size_t count, void* target);

bool isOnThisMachine(std::string_view url) {
  const size_t scheme = url.find("://");
  const std::string_view host = scheme == url.npos ? url : url.substr(scheme + 3);
  return host.starts_with("127.") || host.starts_with("localhost") || host.starts_with("[::1]");
}

class SystemNetwork : public Network {
 public:
  SystemNetwork() : multi_(curl_multi_init()) {
    std::signal(SIGPIPE, SIG_IGN);
    curl_multi_setopt(multi_, CURLMOPT_MAX_HOST_CONNECTIONS, 8L);
  }
  // Requests that still run end without a callback. curl wants easy handles removed before the
  // multi handle is cleaned up.
  ~SystemNetwork() override {
    while (!requests_.empty()) end(requests_.back().get());
    curl_multi_cleanup(multi_);
  }

  std::unique_ptr<Socket> createSocket() override { return std::make_unique<TcpSocket>(*this); }
  Handle get(const std::string& url, Done done, size_t limit) override {
    return start(url, "", std::move(done), limit);
  }
  Handle post(const std::string& url, const Form& form, Done done) override {
    // The pair "a b" and "1&2" becomes "a%20b=1%262"; encoding keeps a '&' or '=' in the data from
    // splitting the form. The reply may hold 1 MiB at most.
    std::string body;
    for (const auto& [key, value] : form) {
      if (!body.empty()) body += '&';
      body += urlEncode(key) + '=' + urlEncode(value);
    }
    // An empty form is a POST all the same.
    return start(url, body.empty() ? " " : body, std::move(done), 1u << 20);
  }
  void poll() override;

  std::vector<TcpSocket*> sockets;

 private:
  struct Request {
    CURL* easy = nullptr;
    // Must live as long as the transfer: curl keeps a pointer to it, not a copy.
    std::string form;
    HttpReply reply;
    size_t limit = 0;
    Done done;
  };
  friend size_t takeBody(char* data, size_t size, size_t count, void* target);

  Handle start(const std::string& url, std::string form, Done done, size_t limit);
  std::shared_ptr<Request> end(const Request* request);

  CURLM* multi_;
  std::vector<std::shared_ptr<Request>> requests_;
};

TcpSocket::TcpSocket(SystemNetwork& network) : network_(network) { network_.sockets.push_back(this); }

TcpSocket::~TcpSocket() {
  *alive_ = false;
  close();
  // The slot stays until the round of polling ends.
  std::replace(network_.sockets.begin(), network_.sockets.end(), this, static_cast<TcpSocket*>(nullptr));
}

void TcpSocket::connect(const std::string& host, int port) {
  // Drops an earlier connection with everything written to it, so write only after connect(). The
  // attempt itself begins in poll(), so no signal comes from inside this call.
  close();
  state_ = State::Connecting;
  host_ = host;
  lookUp_ = LookUp::start(host, port);
}

// Moves on to the next endpoint. `reason` tells why the one before failed and is signalled only
// when no endpoint is left: with two that refuse, the second refusal is the one reported.
void TcpSocket::tryNext(const std::string& reason) {
  if (file_ >= 0) ::close(file_);
  file_ = -1;
  while (!endpoints_.empty()) {
    const Endpoint endpoint = endpoints_.back();
    endpoints_.pop_back();
    // Non-blocking makes connect() return at once; close-on-exec keeps the connection out of
    // programs started from here, such as the browser.
    file_ = ::socket(endpoint.address.ss_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (file_ < 0) continue;
    const int on = 1;
    ::setsockopt(file_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    if (::connect(file_, reinterpret_cast<const sockaddr*>(&endpoint.address), endpoint.size) == 0 ||
        errno == EINPROGRESS) {
      return;
    }
    ::close(file_);
    file_ = -1;
  }
  fail(reason);
}

void TcpSocket::send() {
  size_t done = 0;
  while (done < outgoing_.size()) {
    // Of 100 bytes the system may take 60 and then refuse; the 40 left stay at the front of
    // outgoing_.
    const ssize_t count = ::send(file_, outgoing_.data() + done, outgoing_.size() - done, MSG_NOSIGNAL);
    if (count <= 0) break;
    done += static_cast<size_t>(count);
  }
  // What the system does not take now goes out when it polls; a broken connection shows there too.
  outgoing_.erase(outgoing_.begin(), outgoing_.begin() + static_cast<ptrdiff_t>(done));
}

void TcpSocket::poll() {
  if (lookUp_) {
    auto found = lookUp_->take();
    if (!found) return;
    lookUp_ = nullptr;
    // Reversed, since tryNext() takes from the back: A, B, C is stored as C, B, A and tried as A,
    // B, C. An empty list goes straight to the error.
    endpoints_.assign(found->rbegin(), found->rend());
    tryNext("unknown host " + host_);
    return;
  }
  if (file_ < 0) return;
  auto alive = alive_;
  if (state_ == State::Connecting) {
    pollfd ready{file_, POLLOUT, 0};
    // Nothing is decided yet, so look again next time. A failed attempt also counts as ready, and
    // SO_ERROR tells the two apart.
    if (::poll(&ready, 1, 0) <= 0) return;
    int error = 0;
    socklen_t size = sizeof error;
    ::getsockopt(file_, SOL_SOCKET, SO_ERROR, &error, &size);
    if (error != 0) {
      tryNext(std::strerror(error));
      return;
    }
    state_ = State::Connected;
    signalConnect.execute();
    // The handler may have destroyed the socket, closed it, or closed it and begun a new
    // connection, whose turn comes with the next poll().
    if (!*alive || state_ != State::Connected) return;
  }
  if (!outgoing_.empty()) send();
  // One round takes at most so much, so that a flood does not hold up the frame.
  for (int round = 0; round < 16; ++round) {
    // Sixteen buffers of 65536 bytes make 1 MiB per turn; the rest waits in the system.
    uint8_t buffer[65536];
    const int file = file_;
    const ssize_t count = ::recv(file, buffer, sizeof buffer, 0);
    if (count > 0) {
      signalData.execute(std::span<const uint8_t>(buffer, static_cast<size_t>(count)));
      // close() inside the handler sets file_ to -1, and connect() leaves it so until a later
      // poll(), so a change of file ends this turn.
      if (!*alive || file_ != file || state_ != State::Connected) return;
      continue;
    }
    if (count == 0) {
      close();
      signalClose.execute();
    } else if (errno != EAGAIN && errno != EWOULDBLOCK && errno != EINTR) {
      fail(std::strerror(errno));
    }
    return;
  }
}

size_t takeBody(char* data, size_t size, size_t count, void* target) {
  auto& request = *static_cast<SystemNetwork::Request*>(target);
  auto& body = request.reply.body;
  // With a limit of 10 and 8 bytes held, 2 more fit and 3 are refused. Returning less than was
  // offered makes curl abort the transfer, and poll() keeps the text set here over curl's own.
  if (body.size() + size * count > request.limit) {
    request.reply.error = "the answer is larger than allowed";
    return 0;
  }
  body.insert(body.end(), data, data + size * count);
  return size * count;
}

Handle SystemNetwork::start(const std::string& url, std::string form, Done done, size_t limit) {
  auto request = std::make_shared<Request>();
  request->form = std::move(form);
  request->limit = limit;
  request->done = std::move(done);
  request->easy = curl_easy_init();
  auto* easy = request->easy;
  curl_easy_setopt(easy, CURLOPT_URL, url.c_str());
  curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 1L);
  curl_easy_setopt(easy, CURLOPT_MAXREDIRS, 5L);
  constexpr long longestSilence = 30;  // seconds
  // Thirty seconds to connect, or thirty below one byte a second, end a request. A long download
  // that keeps moving has no time limit.
  curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT, longestSilence);
  curl_easy_setopt(easy, CURLOPT_LOW_SPEED_LIMIT, 1L);
  curl_easy_setopt(easy, CURLOPT_LOW_SPEED_TIME, longestSilence);
  curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
  // A proxy of the player's network does not know this machine's servers.
  if (isOnThisMachine(url)) curl_easy_setopt(easy, CURLOPT_PROXY, "");
  // Cancelling does not wait for a name that is still being looked up.
  curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);
  curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, takeBody);
  curl_easy_setopt(easy, CURLOPT_WRITEDATA, request.get());
  if (!request->form.empty()) curl_easy_setopt(easy, CURLOPT_POSTFIELDS, request->form.c_str());
  curl_multi_add_handle(multi_, easy);
  requests_.push_back(request);
  // Holds no share of the request, so the function does nothing once the request is gone. The
  // check of easy covers the time inside the request's own callback, when poll() still holds it.
  return Handle([this, weak = std::weak_ptr<Request>(request)] {
    if (auto running = weak.lock(); running && running->easy) end(running.get());
  });
}

// The one path for finished and cancelled requests alike. The caller gets the request back, so its
// reply and callback live on as long as needed; null if it was not listed.
std::shared_ptr<SystemNetwork::Request> SystemNetwork::end(const Request* request) {
  const auto found =
      std::find_if(requests_.begin(), requests_.end(), [&](const auto& r) { return r.get() == request; });
  if (found == requests_.end()) return nullptr;
  auto ended = std::move(*found);
  requests_.erase(found);
  curl_multi_remove_handle(multi_, ended->easy);
  curl_easy_cleanup(ended->easy);
  ended->easy = nullptr;
  return ended;
}

void SystemNetwork::poll() {
  // By index, since a handler may create sockets and make the vector move; those get their turn in
  // the same round.
  for (size_t i = 0; i < sockets.size(); ++i) {
    if (sockets[i]) sockets[i]->poll();
  }
  std::erase(sockets, nullptr);

  if (requests_.empty()) return;
  int running = 0;
  curl_multi_perform(multi_, &running);
  int left = 0;
  while (CURLMsg* message = curl_multi_info_read(multi_, &left)) {
    if (message->msg != CURLMSG_DONE) continue;
    auto* easy = message->easy_handle;
    const CURLcode result = message->data.result;
    const auto found = std::find_if(requests_.begin(), requests_.end(), [&](const auto& r) { return r->easy == easy; });
    if (found == requests_.end()) continue;
    // Stays 0 where no answer came, and must be read before end() frees the handle.
    long status = 0;
    curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
    auto request = end(found->get());
    request->reply.status = static_cast<int>(status);
    request->reply.isSilence = result == CURLE_OPERATION_TIMEDOUT;
    if (result != CURLE_OK && request->reply.error.empty()) request->reply.error = curl_easy_strerror(result);
    // The local `request` still holds the callback, so it may drop its own handle or start new
    // requests while it runs.
    if (request->done) request->done(std::move(request->reply));
  }
}

}  // namespace

Network* Network::instance() { return Application::find<Network>(); }

std::unique_ptr<Network> createNetwork() {
  static const CURLcode started = curl_global_init(CURL_GLOBAL_ALL);
  if (started != CURLE_OK) logError("[Network] HTTP cannot start");
  return std::make_unique<SystemNetwork>();
}

bool isWebAddress(std::string_view url) {
  const bool known = url.starts_with("http://") || url.starts_with("https://");
  // Unsigned, so that bytes from 128 up, as in UTF-8, pass; as negative numbers they would fail
  // the comparison.
  return known && std::all_of(url.begin(), url.end(), [](unsigned char c) { return c > ' ' && c != 127; });
}

std::string urlEncode(std::string_view text) {
  std::string out;
  // isalnum is undefined for negative values, hence unsigned char. A line feed becomes "%0A", with
  // both digits.
  for (const unsigned char c : text) {
    if (std::isalnum(c) || c == '-' || c == '_' || c == '.' || c == '~') {
      out += static_cast<char>(c);
    } else {
      out += fmt::format("%{:02X}", c);
    }
  }
  return out;
}

bool openInBrowser(const std::string& url) {
  if (!isWebAddress(url)) return false;
  std::string program = "xdg-open";
  std::string address = url;
  char* arguments[] = {program.data(), address.data(), nullptr};
  pid_t child = 0;
  if (::posix_spawnp(&child, program.c_str(), nullptr, nullptr, arguments, environ) != 0) return false;
  // Collects the child's exit state so that it does not stay a zombie, while the caller goes on.
  std::thread([child] { ::waitpid(child, nullptr, 0); }).detach();
  return true;
}

}  // namespace karvo
