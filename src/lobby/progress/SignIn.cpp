/*
 * Counts down to the end of the sign-in month and to the next sign-in day, and requests the
 * calendar again when either runs out; a refusal puts both off by a minute, so that the next tick
 * does not ask again at once.
 */
#include "lobby/progress/SignIn.h"

#include <algorithm>

#include "lobby/Lists.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"
#include "net/SessionManager.h"
#include "system/Clock.h"

namespace karvo {

void SignIn::askLater() {
  constexpr int64_t pause = 60'000;
  signInEnd = signInDayEnd = frameTime() + pause;
  expiredTime = expiredDayTime = pause;
}

void SignIn::updateSign() {
  const auto refresh = [&](int64_t SignIn::*left, int64_t SignIn::*end) {
    auto& time = this->*left;
    // NEVER on either side leaves the countdown alone. One that has reached 0 is not worked out
    // again here, so it stays due until both values are set anew.
    if (time > 0 && time != NEVER && this->*end != NEVER) time = this->*end - frameTime();
    if (time > 0 || !SessionManager::isLobbyOnline() || GameDataManager::instance().onDayCheck()) return;
    GameDataManager::requestData(
        GameDataManager::DAY_MONTH_CKECK_TYPE, true, [](const op::Reply&) { instance().signalCalendar.execute(); },
        [](const op::Reply&) { instance().askLater(); });
  };
  refresh(&SignIn::expiredTime, &SignIn::signInEnd);
  refresh(&SignIn::expiredDayTime, &SignIn::signInDayEnd);
}

}  // namespace karvo
