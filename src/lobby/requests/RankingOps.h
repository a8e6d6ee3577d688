/*
 * Declares the operations that fetch rankings, player searches and legion match lists. Each class
 * is a NetOp built on a connection with optional callbacks for success and failure, and overrides
 * rules() to supply its own reply rules. The asking itself is done by the get and search methods,
 * called on the finished operation.
 */
#pragma once

#include "lobby/requests/NetOp.h"

namespace karvo::op {

class TopList : public NetOp {
 public:
  explicit TopList(Connection* connection, Callback succeed = {}, Callback failed = {}, bool ignoreNetworkError = true);
  // Positions count from 1; a count of 0 asks for no rows.
  void getToplistData(bool isSeason, uint32_t roleStart, uint32_t roleCount, uint32_t armyStart, uint32_t armyCount,
                      uint32_t isGroup);

 protected:
  const Rules& rules() const override;
};

class PlayerList : public NetOp {
 public:
  // The count that searchPlayer asks for when the caller names none.
  static constexpr uint32_t LIST_PAGESIZE = 50;

  explicit PlayerList(Connection* connection, Callback succeed = {}, Callback failed = {},
                      bool ignoreNetworkError = true);
  // Does nothing without a callback.
  void searchPlayer(const std::string& keyword = {}, uint32_t count = LIST_PAGESIZE, Callback succeed = {});

 protected:
  const Rules& rules() const override;
};

// The short boards of the main screen.
class MainSeasonList : public NetOp {
 public:
  explicit MainSeasonList(Connection* connection, Callback succeed = {}, Callback failed = {},
                          bool ignoreNetworkError = true);
  void getSeasonList(uint32_t start, uint32_t count);

 protected:
  const Rules& rules() const override;
};

class LegionVsLegion : public NetOp {
 public:
  explicit LegionVsLegion(Connection* connection, Callback succeed = {}, Callback failed = {},
                          bool ignoreNetworkError = true);
  void getLegionVsLegionlistData();
  // Takes callbacks of its own, whereas getLegionVsLegionlistData() has no parameters and leaves
  // reporting to those given to the constructor.
  void getLegionHistoryMessages(uint32_t armyID, Callback succeed = {}, Callback failed = {});

 protected:
  const Rules& rules() const override;
};

}  // namespace karvo::op
