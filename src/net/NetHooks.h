#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "net/packet/Forward.h"
#include "net/packet/Record.h"

namespace karvo {

class Connection;

// What the connections ask of the game above them. Start-up fills it; what is left empty answers as if
// nobody were logged in.
struct NetHooks {
  static NetHooks& instance();

  // The role manager and the lobby controller.
  std::function<uint32_t()> currentRoleID;
  std::function<bool()> isGameDeactived;      // empty: there is no lobby controller
  std::function<int64_t()> last_active_time;  // of the wall clock, in milliseconds
  std::function<void(const std::string& key)> onPlayerLogoff;
  std::function<void(std::shared_ptr<XMO_PingResult>)> pingResult;
  std::function<void(bool isBattle)> pushNetErrorLog;
  std::function<bool()> isPlayerWaiting;  // can do nothing else until a server answers
  // The oldest breadcrumbs, at most so many; they leave the list.
  std::function<std::vector<XMO_Client_UI_Events_list_events>(size_t most)> takeEvents;

  // Whoever listens to the lobby session from its creation to its end: clan model, chat, analytics.
  std::function<void(Connection& session)> initiateListeners;
  std::function<void()> terminateListeners;

  // Lobby pushes are applied before any listener sees them. A handler that returns true keeps the
  // message to itself.
  using Push = std::function<bool(Connection&, const MessagePtr&)>;
  std::function<void()> onMessage;  // before each one
  std::unordered_map<const Record*, Push> pushes;
  template <class T>
  void onPush(std::function<bool(Connection&, const std::shared_ptr<T>&)> handler) {
    pushes[&T::record] = [handler = std::move(handler)](Connection& connection, const MessagePtr& message) {
      return handler(connection, std::static_pointer_cast<T>(message));
    };
  }

  // The device's game services; "" where they cannot tell.
  std::function<std::string()> getMacAddress;
  std::function<std::string()> getAccountNumber;
  std::function<std::string()> getUUID4Vendor;
  std::function<std::string()> currentReachabilityStatus;
};

}  // namespace karvo
