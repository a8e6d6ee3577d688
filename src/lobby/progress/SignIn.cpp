#include "lobby/progress/SignIn.h"

#include <algorithm>

#include "lobby/Lists.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"
#include "net/SessionManager.h"
#include "system/Clock.h"

namespace karvo {

void SignIn::updateSign() {
  const auto refresh = [&](int64_t& left, int64_t end) {
    if (left > 0 && left != NEVER && end != NEVER) left = end - frameTime();
    if (left > 0 || !SessionManager::isLobbyOnline() || GameDataManager::instance().onDayCheck()) return;
    GameDataManager::requestData(GameDataManager::DAY_MONTH_CKECK_TYPE, true,
                                 [](const op::Reply&) { instance().signalCalendar.execute(); });
  };
  refresh(expiredTime, signInEnd);
  refresh(expiredDayTime, signInDayEnd);
}

}  // namespace karvo
