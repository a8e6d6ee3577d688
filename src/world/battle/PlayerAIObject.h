#pragma once

#include <cstdint>
#include <map>
#include <memory>

namespace karvo {

class Mesh;
class Player;
struct XMO_BC_AIState;
struct XMO_BC_PathPoint;

// Shows where one of the server's robots wants to go and what it is about; a debug aid (--show-robots).
class PlayerAIObject {
 public:
  explicit PlayerAIObject(Player& player) : player_(player) {}
  ~PlayerAIObject();

  void handlePathPoint(const XMO_BC_PathPoint& point);
  void handleAIState(const XMO_BC_AIState& state);

 private:
  void remove(uint32_t point);

  Player& player_;
  uint32_t color_ = 0;  // 0 before its first point
  std::map<uint32_t, std::shared_ptr<Mesh>> points_;
};

}  // namespace karvo
