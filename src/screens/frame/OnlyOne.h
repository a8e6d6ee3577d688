#pragma once

#include <memory>
#include <utility>

#include "base/Application.h"

namespace karvo {

// A view of which the game has one at a time: `class MainUIBase : public OnlyOne<MainUIBase, LobbyScreen>`. It is kept
// from its making to its disposal, also while its files load and nothing holds it.
template <class Self, class Base>
class OnlyOne : public Base {
 public:
  using Base::Base;

  static Self* instance() {
    auto* slot = Application::find<Slot>();
    return slot ? slot->one.get() : nullptr;
  }
  // In the place of an earlier one, which its parent may still show.
  template <class... Args>
  static std::shared_ptr<Self> createInstance(Args&&... args) {
    auto one = std::make_shared<Self>(std::forward<Args>(args)...);
    Application::current()->ensure<Slot>().one = one;
    one->startLoading();
    return one;
  }

  void dispose() override {
    auto* slot = Application::find<Slot>();
    const auto self = slot && slot->one.get() == this ? std::exchange(slot->one, nullptr) : nullptr;
    Base::dispose();
  }

 private:
  struct Slot {
    std::shared_ptr<Self> one;
  };
};

}  // namespace karvo
