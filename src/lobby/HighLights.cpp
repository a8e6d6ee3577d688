/*
 * Rewards line up in `waiting`, and just the front one is handed to NotificationManager, whose
 * notification shows it. It stays at the front while on screen, until updateRemoveHL has run
 * closeCountdown down and showNext removes it and hands over its successor. An entry behind the
 * front has no notification until then.
 */
#include "lobby/HighLights.h"

#include <utility>

#include "base/Application.h"
#include "base/ConstTypes.h"
#include "lobby/NotificationManager.h"
#include "ui/states/FiniteStateMachine.h"

namespace karvo {

HighLights& HighLights::instance() { return Application::current()->ensure<HighLights>(); }

void HighLights::createHighLight(const std::string& kind, double number, uint32_t id, uint32_t serial,
                                 Callback callback) {
  const auto* states = FiniteStateMachine::instance();
  if (!states || states->currentId() != StateId::ExhibitionState) return;
  if (!create) {
    if (callback) callback();
    return;
  }
  // A copy: without a look of its own the reward still leads on.
  auto highLight = create(kind, number, id, serial, callback);
  if (!highLight) {
    if (callback) callback();
    return;
  }
  waiting.push_back(highLight);
  if (waiting.size() == 1) queue(highLight);
}

void HighLights::queue(const std::shared_ptr<HighLight>& highLight) {
  auto* notifications = NotificationManager::instance();
  if (!notifications) return;
  notifications->unshiftNotification({Notification::SHOW_HIGHTLIGHT, Notification::PRIORITY_TOP, [highLight] {
                                        auto& all = HighLights::instance();
                                        // By the time this runs, clear() or showNext() may have
                                        // dropped the reward, and a stale notification must not
                                        // show it.
                                        if (all.waiting.empty() || all.waiting.front() != highLight) return;
                                        // One whose pictures are still loading is tried again.
                                        if (highLight->isLoaded()) {
                                          highLight->show();
                                        } else {
                                          all.queue(highLight);
                                        }
                                      }});
}

void HighLights::updateRemoveHL(int64_t delta) {
  if (closeCountdown == NO_COUNTDOWN) return;
  closeCountdown -= delta;
  // From 2500, a step of 2490 leaves 10 and one of 16 more ends it at -6; the reset below keeps
  // the next step from calling showNext again.
  if (closeCountdown > 0) return;
  closeCountdown = NO_COUNTDOWN;
  showNext();
}

void HighLights::showNext() {
  if (waiting.empty()) return;
  const auto shown = waiting.front();
  waiting.erase(waiting.begin());
  shown->remove();
  if (!waiting.empty()) queue(waiting.front());
}

void HighLights::clear() {
  closeCountdown = NO_COUNTDOWN;
  // The list is emptied first, since remove() runs callbacks that may add to it.
  for (const auto& highLight : std::exchange(waiting, {})) highLight->remove();
}

}  // namespace karvo
