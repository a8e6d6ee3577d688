/*
 * Dialogs pile up until answer() takes the newest, and waiting callbacks collect until the count
 * of open waits falls to zero.
 */
#include "lobby/HeadlessPresenter.h"

#include <utility>

namespace karvo {

void HeadlessPresenter::createDialog(const Dialog& dialog) {
  dialogs.push_back(dialog);
  if (onDialog) onDialog(dialog);
}

void HeadlessPresenter::createAvatar(const std::string& key, Callback dismissed, const std::string& message) {
  createDialog({.content = key, .message = message, .yes = std::move(dismissed)});
}

std::string HeadlessPresenter::answer(bool yes) {
  if (dialogs.empty()) return {};
  const auto dialog = std::move(dialogs.back());
  dialogs.pop_back();
  if (const auto& callback = yes ? dialog.yes : dialog.no) callback();
  return dialog.content;
}

void HeadlessPresenter::createWaiting(Callback callback) {
  ++pending_;
  if (callback) callbacks_.push_back(std::move(callback));
}

// Adds no wait of its own, so with none pending the callback runs at once.
void HeadlessPresenter::createWaitingResource(Callback callback) {
  if (callback) callbacks_.push_back(std::move(callback));
  finish();
}

void HeadlessPresenter::setWaitingPrepared() {
  if (pending_ > 0) --pending_;
  finish();
}

void HeadlessPresenter::destoryWaiting() {
  pending_ = 0;
  callbacks_.clear();
}

void HeadlessPresenter::finish() {
  if (pending_ > 0) return;
  // Emptied before the calls, so a callback that starts another wait adds to a new list, not to
  // the one being walked.
  for (const auto& callback : std::exchange(callbacks_, {})) callback();
}

}  // namespace karvo
