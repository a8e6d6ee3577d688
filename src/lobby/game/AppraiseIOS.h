#pragma once

#include "lobby/requests/NetOp.h"

namespace karvo::op {

// Claims the bonus for rating the game and applies it. Sends at once.
class AppraiseIOS : public NetOp {
 public:
  explicit AppraiseIOS(Connection* connection);

 protected:
  const Rules& rules() const override;
  void onServerResponsed(const MessagePtr& message) override;
};

}  // namespace karvo::op
