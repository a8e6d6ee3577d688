#pragma once

#include "lobby/requests/NetOp.h"

namespace karvo::op {

class DayChallenge : public NetOp {
 public:
  explicit DayChallenge(Connection* connection, bool ignoreNetworkError = true);
  void requestDayChallengeGet(uint32_t missionID, Callback succeed = {}, Callback failed = {});

  // Asks for the day's list on the lobby session; the list comes as a push. Whoever applies it clears
  // the flag. While it is set, further calls do nothing.
  static void getDayChallenge();
  static bool isSendGetDayChallenge();
  static void clearSendGetDayChallenge();

 protected:
  const Rules& rules() const override;
};

class Achievement : public NetOp {
 public:
  explicit Achievement(Connection* connection, Callback succeed = {}, Callback failed = {});
  void getAchievementList(Callback succeed = {}, Callback failed = {});
  void getAchievementReward(uint32_t achievementID, Callback succeed = {}, Callback failed = {});

 protected:
  const Rules& rules() const override;
};

// Checks the month's sign-in, and signs in where asked. Starts in its constructor.
class DayMonthSignIn : public NetOp {
 public:
  explicit DayMonthSignIn(Connection* connection, bool autoSignIn = true, Callback failed = {}, Callback checkout = {},
                          Callback succeed = {}, bool ignoreNetworkError = true);
  void signin();

 protected:
  const Rules& rules() const override;
  void onServerResponsed(const MessagePtr& message) override;

 private:
  bool autoSignIn_;
  Callback checkout_;
};

}  // namespace karvo::op
