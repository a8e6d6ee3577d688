/*
 * Declares the clan operations that are built on NetOp: each public method takes a request's
 * values with a pair of callbacks, and rules() names the replies that end it. Army also overrides
 * isBusy() and finish(), as it has its own measure of when a request is under way, while
 * LegionName replaces only rules() and keeps NetOp's behaviour for the rest.
 */
#pragma once

#include "lobby/requests/NetOp.h"

namespace karvo::op {

// Every request of a clan but renaming. One that is made without callbacks, or while another waits, is
// dropped.
class Army : public NetOp {
 public:
  static constexpr uint32_t MODE_CLOSE = 1;
  static constexpr uint32_t MODE_NEED_REQUEST = 2;
  static constexpr uint32_t MODE_PUBLIC = 3;
  static constexpr uint32_t LIST_TOP = 1;
  static constexpr uint32_t LIST_ALL = 2;
  static constexpr uint32_t LIST_SEARCH = 3;
  // The count a list request gets when its caller names none, so a plain getTopList() asks for 50.
  static constexpr uint32_t LIST_PAGESIZE = 50;
  static constexpr uint32_t ACCESS_FOUNDER = 9;
  static constexpr uint32_t ACCESS_MANAGER = 8;
  static constexpr uint32_t ACCESS_MEMBER = 1;

  explicit Army(Connection* connection, bool ignoreNetworkError = true);
  // A stored callback is the sign of a waiting request, so one callback of either sort is enough
  // to be busy, and clearing both makes the object free again.
  bool isBusy() const override { return succeed_ || failed_; }

  void getTopList(uint32_t count = LIST_PAGESIZE, Callback succeed = {}, Callback failed = {});
  void searchArmy(const std::string& keyword = {}, uint32_t count = LIST_PAGESIZE, Callback succeed = {},
                  Callback failed = {});
  void createArmy(const std::string& name, uint32_t icon, uint32_t mode = MODE_PUBLIC, Callback succeed = {},
                  Callback failed = {});
  // The defaults are fixed values, not the clan's present ones: a call that gives only the clan
  // passes MODE_PUBLIC and icon 1, so a caller that changes one must pass the other too.
  void setMode(uint32_t armyID = 0, uint32_t mode = MODE_PUBLIC, uint32_t icon = 1, Callback succeed = {},
               Callback failed = {});
  void viewArmy(uint32_t armyID, bool isSeason, Callback succeed = {}, Callback failed = {});
  void joinArmy(uint32_t armyID, const std::string& requestMatter = {}, Callback succeed = {}, Callback failed = {});
  // Reports the clan's id.
  void partArmy(uint32_t armyID = 0, Callback succeed = {}, Callback failed = {});
  void acceptRequest(int32_t msgID, Callback succeed = {}, Callback failed = {});
  void refuseRequest(int32_t msgID, Callback succeed = {}, Callback failed = {});
  void kickMember(uint32_t roleID, const std::string& roleAccount, Callback succeed = {}, Callback failed = {});
  void setMemberAccess(uint32_t roleID, const std::string& roleAccount, uint32_t access, Callback succeed = {},
                       Callback failed = {});
  void changeArmyNotice(const std::string& notice, Callback succeed = {}, Callback failed = {});

 protected:
  const Rules& rules() const override;
  void finish(const Reply& reply, bool hasFailed) override;

 private:
  void start(const XMO_Interface& message, Callback succeed, Callback failed);

  std::shared_ptr<bool> isCalling_ = std::make_shared<bool>(false);
};

class LegionName : public NetOp {
 public:
  explicit LegionName(Connection* connection, bool ignoreNetworkError = true);
  void changeLegionName(const std::string& legionName, Callback succeed = {}, Callback failed = {});

 protected:
  const Rules& rules() const override;
};

}  // namespace karvo::op
