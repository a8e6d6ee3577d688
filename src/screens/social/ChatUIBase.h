#pragma once

#include <cstdint>

#include "base/Application.h"

namespace karvo {

// The chat.
class ChatUIBase {
 public:
  static ChatUIBase* instance() { return Application::find<ChatUIBase>(); }
  virtual ~ChatUIBase() = default;

  virtual bool isDisplayed() const = 0;
  virtual uint32_t mode() const = 0;
  virtual double lastMessageTime() const = 0;  // of the newest in its tab, in milliseconds since 1970; 0 without any
};

}  // namespace karvo
