#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/Application.h"
#include "base/Handle.h"
#include "base/Signal.h"
#include "lobby/chat/AbuseInfo.h"
#include "net/packet/Forward.h"
#include "net/packet/Record.h"

namespace karvo {

class Connection;

// The chat that all players share. It keeps the newest lines, also while nobody looks.
class GlobalChannel {
 public:
  static constexpr uint32_t MSG_TYPE_CHITCHAT = 1;

  static GlobalChannel& instance() { return Application::current()->ensure<GlobalChannel>(); }

  // With the lobby session, from its creation to its end.
  void initiate(Connection* connection);
  void terminate();

  // False while there is no connection. The line appears when the server brings it back.
  bool sendChatMessage(const std::string& text);

  const std::vector<ChatMessage>& messages() const { return messages_; }  // the oldest first
  std::vector<ChatMessage> backup_messages;                               // while the player reports somebody
  size_t message_limit_count = 50;                                        // 0 is without end

  // Reports these of the backup messages, and drops them.
  void onGetRemoveList(const std::vector<int32_t>& reported);
  int64_t newestTime() const;  // in milliseconds since 1970; 0 without a line

  Signal<const ChatMessage&> signalLine{"GlobalChannel.line"};
  Signal<int32_t> signalGone{"GlobalChannel.gone"};  // there are too many
  Signal<> signalEnd{"GlobalChannel.end"};           // of the whole channel

 private:
  void onMessageArrival(Connection&, const MessagePtr& message);
  void keep(const XMO_Chat_Message& arrived);

  std::weak_ptr<Connection> connection_;
  Handle hook_;
  std::vector<ChatMessage> messages_;
  int32_t lastId_ = 0;
};

}  // namespace karvo
