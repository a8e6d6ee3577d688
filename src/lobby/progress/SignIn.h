#pragma once

#include <cstdint>

#include "base/Application.h"
#include "base/Signal.h"
#include "lobby/Lists.h"
#include "net/packet/Forward.h"

namespace karvo {

// The calendar of daily sign-ins.
class SignIn {
 public:
  static SignIn& instance() { return Application::current()->ensure<SignIn>(); }

  Shared<XMO_MonthSignIn_Checkout> signIn;  // its month_signs are the days and their rewards
  bool isSignUp = false;
  uint32_t dayCount = NOT_SET;
  uint32_t expiredDayCount = NOT_SET;
  int64_t signInEnd = NEVER;       // when the sign-in month ends
  int64_t signInDayEnd = NEVER;    // when the next day's sign-in begins
  int64_t expiredTime = NEVER;     // until then; the slow tick works both out
  int64_t expiredDayTime = NEVER;  // until the next day's sign-in
  void takeCalendar(const Shared<XMO_MonthSignIn_Checkout>& calendar);
  void takeDay(const XMO_MonthSignIn_Succeed_200& day);  // the player has signed in
  void updateSign();
  void askLater();  // after a refusal

  Signal<> signalCalendar{"SignIn.calendar"};  // a new day or month
};

}  // namespace karvo
