#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>

#include "net/packet/Forward.h"

namespace karvo {

// A queue of pushes that the lobby takes at its own pace. What nobody takes does not grow for ever.
template <class Message>
class PushQueue {
 public:
  static constexpr size_t LIMIT = 100;
  struct Entry {
    std::shared_ptr<Message> message;
    uint32_t role = 0;  // whom it was meant for
  };

  void push(std::shared_ptr<Message> message, uint32_t role) {
    if (entries_.size() >= LIMIT) entries_.pop_front();
    entries_.push_back({std::move(message), role});
  }
  // The oldest one; without a message when there is none.
  Entry findNext() {
    if (entries_.empty()) return {};
    Entry entry = std::move(entries_.front());
    entries_.pop_front();
    return entry;
  }
  size_t size() const { return entries_.size(); }
  const std::deque<Entry>& entries() const { return entries_; }

 private:
  std::deque<Entry> entries_;
};

// What a return to the root state leaves as it is.
struct RunState {
  static RunState& instance();
  RunState();

  std::string currentNickName;  // "NEW_NICKNAME" until the player chose one
  std::string localFacebookID;  // "" without a connected social account
  std::string localFacebookNickname;
  bool isFacebookSignBonusReceived = false;
  bool isFacebookInviteBonusReceived = true;
  bool isFacebookLikeBonusReceived = true;

  std::string _360AccountID;  // of one store channel's login
  std::string _360AccountName;
  std::string _360AccessToken;
  int pellocGetRewardTick = 0;     // how often the publisher's reward was asked for
  bool bPellocRandomName = false;  // a random nickname was offered since the last return to the root state
  uint32_t randomNames = 0;        // drawn so far
  bool hasToldSeasonEnd = false;   // that it is near

  int64_t last_active_time;      // of the wall clock, in milliseconds, as the next two
  int64_t loadingStartTime = 0;  // when the game last returned to its root state
  int64_t tutorialStartTime = 0;
  bool isOnLoginClicked = false;  // the player asked to bind the game account

  struct Report {
    double value;  // seconds, as the server told them
    double time;   // when it did
  };
  std::optional<Report> serverTime;  // on the frame's clock, in milliseconds
  std::optional<Report> onlineTime;  // on the wall clock, in seconds

  PushQueue<XMO_Server_Notice> serverNotice;
  PushQueue<XMO_Server_Bonus_200> serverBonus;
  PushQueue<XMO_Server_Billboard> serverBillboard;
};

}  // namespace karvo
