/*
 * Passes a purchase on to GameDataManager unless one succeeded a moment ago, and notes the time of
 * each success for the next call.
 */
#include "lobby/shop/Purchase.h"

#include <optional>
#include <utility>

#include "base/Application.h"
#include "lobby/requests/NetOp.h"
#include "system/Clock.h"

namespace karvo {

namespace {

constexpr int64_t pause = 500;

struct LastPurchase {
  std::optional<int64_t> time;
};
LastPurchase& last() { return Application::current()->ensure<LastPurchase>(); }

}  // namespace

void purchase(GameDataManager::Kind kind, GameDataManager::Callback succeed, GameDataManager::Callback failed,
              Value::List paras, uint32_t payType) {
  // After a success at 10000 ms, a call at 10300 is refused and one at 10500 goes through. Before
  // the first success there is no wait.
  if (last().time && frameTime() - *last().time < pause) {
    if (failed) failed({});
    return;
  }
  GameDataManager::requestData(
      kind, true,
      [succeed = std::move(succeed)](const op::Reply& reply) {
        // Set before the callback, so that a purchase started from it is already held back.
        last().time = frameTime();
        if (succeed) succeed(reply);
      },
      std::move(failed), std::move(paras), payType);
}

}  // namespace karvo
