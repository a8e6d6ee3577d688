#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "base/Application.h"

namespace karvo {

// What the lower rooms of the lobby want of those above them. fillLobbyHooks() fills it at start-up; an empty hook is
// left out.
struct LobbyHooks {
  static LobbyHooks& instance() { return Application::current()->ensure<LobbyHooks>(); }

  std::function<bool()> isLobbyThere;  // replies have something to be applied to
  std::function<void()> back2Root;     // a new start of everything
  std::function<void()> updateTheGame;
  std::function<void()> joinTutorialBattle;

  // The social network: nothing where the role is nobody's friend.
  struct Friend {
    std::string id, picture;
  };
  std::function<Friend(uint32_t role)> findFriend;
  std::function<void()> leaveSocialNetwork;

  // Analytics.
  std::function<void(const std::string& account, const std::string& nickname, uint32_t rankLevel)> startReports;
  std::function<void()> stopReports;
  std::function<void(uint32_t vipId, uint32_t diamonds)> reportVip;

  template <class... Taken, class... Args>
  static void call(std::function<void(Taken...)> LobbyHooks::*hook, Args&&... args) {
    if (const auto& function = instance().*hook) function(std::forward<Args>(args)...);
  }
};

}  // namespace karvo
