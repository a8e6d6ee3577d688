#include "lobby/requests/WaitingRequest.h"

#include <utility>

#include "lobby/Presenter.h"
#include "lobby/requests/NetOp.h"

namespace karvo {

void requestWaiting(GameDataManager::Kind kind, Value::List paras, std::function<void()> done) {
  Presenter::instance().createWaiting();
  GameDataManager::requestData(
      kind, true,
      [done = std::move(done)](const op::Reply&) {
        Presenter::instance().setWaitingPrepared();
        if (done) done();
      },
      [](const op::Reply&) { Presenter::instance().destoryWaiting(); }, std::move(paras));
}

}  // namespace karvo
