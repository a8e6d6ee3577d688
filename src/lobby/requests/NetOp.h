#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string>

#include "base/Handle.h"
#include "net/packet/Forward.h"
#include "net/packet/Record.h"

namespace karvo {
class Connection;
}

// Requests to the lobby server and their replies.
namespace karvo::op {

// What an operation reports. A reply is known by its kind alone, so look at the kind before using it.
struct Reply {
  MessagePtr message{};
  uint32_t number = 0;      // the id that a purchase or choice is about
  uint32_t battleType = 0;  // of a joined battle, whose map is the number
  std::string text{};       // why it failed: a key of the string table, or one of the texts below

  // The message as the given kind, or null.
  template <class T>
  std::shared_ptr<T> as() const {
    return karvo::as<T>(message);
  }
};
using Callback = std::function<void(const Reply&)>;

inline constexpr const char* ERROR_BUSY = "Op transfer is busying.";
inline constexpr const char* ERROR_ILLEGAL_ID = "Illegal ID.";
inline constexpr const char* ERROR_BUY_FAILED = "Buy has failed: $reason$";
inline constexpr const char* ERROR_MONEY = "not enough of money";
inline constexpr const char* ERROR_DISCONNECTED = "Network connection got disconnected.";
inline constexpr const char* ERROR_TIMEOUT = "Network connection timeout.";
inline constexpr const char* ERROR_OFFLINE = "Connection has already offline.";
inline constexpr const char* ERROR_SOCKET_FAILED = "Network connection error: $inherit$";
inline constexpr const char* ERROR_SERVER_FAILED = "Server side failed: $reason$";

// The request of one operation, from sending to its reply. It may be destroyed at any time, in its own
// callbacks too.
class NetOp {
 public:
  explicit NetOp(Connection* connection, Callback callbackWhenCompleted = {}, Callback callbackWhenFailed = {},
                 bool ignoreNetworkError = true);
  virtual ~NetOp();
  NetOp(const NetOp&) = delete;
  NetOp& operator=(const NetOp&) = delete;

  const std::string& lastErrorDescription() const { return lastErrorDescription_; }
  virtual bool isBusy() const { return isBusy_; }
  // A reply may still come: the request left, and its connection has not failed since.
  bool isListening() const { return bool(hooks_[0]); }
  // Forgets the request and its callbacks.
  void cancelAll();

 protected:
  // What is tested before a request leaves.
  enum class Send {
    Standard,  // refuses while busy; offline it stops, and reports unless network errors are ignored
    Quiet,     // the same without the busy test
    Loud,      // offline it stops and always reports
    HasError,  // offline it stops and reports only when network errors are not ignored, else it sends
    Blind,     // always sends
  };
  struct ReplyRule {
    enum Outcome { Succeed, Fail, Result };  // Result: by its `err_code`
    const Record* kind;
    Outcome outcome = Succeed;
    const char* field = nullptr;  // whose number or text is reported
  };
  struct Rules {
    const char* name;  // of the class, in the texts of network failures
    Send send;
    bool forgetsCallbacks;  // the one that was called
    std::span<const ReplyRule> replies;
  };
  virtual const Rules& rules() const = 0;

  // The connection, or null once it is gone.
  Connection* connection() const { return connection_.lock().get(); }
  bool isOnline() const;

  // False when nothing was sent. A request may have a rule of its own.
  bool request(const XMO_Interface& message, Callback succeed, Callback failed, Send rule);
  bool request(const XMO_Interface& message, Callback succeed, Callback failed) {
    return request(message, std::move(succeed), std::move(failed), rules().send);
  }
  // With the callbacks that the operation holds.
  bool request(const XMO_Interface& message) { return request(message, succeed_, failed_); }
  // Hooks the connection and sends, without any test.
  void send(const XMO_Interface& message);

  void registerAllSignal();
  void removeAllSignal();
  virtual void onServerResponsed(const MessagePtr& message);
  // Lets a class add to what it reports.
  virtual void complete(Reply&) {}
  // Ends the request and calls back. Nothing may follow it: the callback may destroy the operation.
  virtual void finish(const Reply& reply, bool hasFailed);
  std::string getErrorText(const std::string& text) const;

  bool isBusy_ = false;
  bool ignoreNetworkError_;
  Callback succeed_;
  Callback failed_;
  std::string lastErrorDescription_;

 private:
  void onNetworkFailure(const std::string& text);

  std::weak_ptr<Connection> connection_;
  Handle hooks_[4];
};

}  // namespace karvo::op
