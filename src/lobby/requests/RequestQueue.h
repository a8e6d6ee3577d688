#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <utility>

#include "lobby/requests/NetOp.h"

namespace karvo {

// Requests whose replies look alike: each one leaves when the one before it is answered. Those that wait go with their
// connection, and with the queue.
class RequestQueue {
 public:
  // Sends the request; `answered` has to be its callback.
  using Start = std::function<std::unique_ptr<op::NetOp>(op::Callback answered)>;

  void add(Start start, op::Callback answered) {
    if (current_ && !current_->isListening()) clear();  // the connection that they were for is gone
    waiting_.push_back({std::move(start), std::move(answered)});
    if (!current_) startNext();
  }
  void clear() {
    waiting_.clear();
    current_.reset();
  }

 private:
  struct Request {
    Start start;
    op::Callback answered;
  };

  void startNext() {
    if (waiting_.empty()) return;
    auto request = std::move(waiting_.front());
    waiting_.pop_front();
    current_ = request.start([this, answered = std::move(request.answered)](const op::Reply& reply) {
      current_.reset();
      startNext();
      if (answered) answered(reply);
    });
  }

  std::deque<Request> waiting_;
  std::unique_ptr<op::NetOp> current_;
};

}  // namespace karvo
