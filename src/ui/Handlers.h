#pragma once

#include <functional>
#include <initializer_list>
#include <string_view>
#include <vector>

namespace karvo {

class UIView;

// The functions of a screen, dialog or row that its layout may name as `callback`. Each class has one
// constant table:
//
//   const Handlers& MainUIBase::handlers() const {
//     static const Handlers table{{"onCloseClicked", &MainUIBase::onCloseClicked}, …};
//     return table;
//   }
//
// A function takes nothing or the tapped widget, by whatever class it wants. A subclass hands its base's
// table in first: `table(MainUIBase::handlers(), {…})`.
class Handlers {
 public:
  struct Entry {
    template <class Owner>
    Entry(std::string_view handler, void (Owner::*method)())
        : name(handler), call([method](UIView& owner, UIView*) { (static_cast<Owner&>(owner).*method)(); }) {}
    template <class Owner, class Widget>
    Entry(std::string_view handler, void (Owner::*method)(Widget*))
        : name(handler), call([method](UIView& owner, UIView* widget) {
            (static_cast<Owner&>(owner).*method)(dynamic_cast<Widget*>(widget));
          }) {}

    std::string_view name;
    std::function<void(UIView& owner, UIView* widget)> call;
  };

  Handlers() = default;
  Handlers(std::initializer_list<Entry> entries) : entries_(entries) {}
  Handlers(const Handlers& base, std::initializer_list<Entry> entries) : entries_(entries) {
    entries_.insert(entries_.end(), base.entries_.begin(), base.entries_.end());
  }

  const Entry* find(std::string_view name) const {
    for (auto& entry : entries_) {
      if (entry.name == name) return &entry;
    }
    return nullptr;
  }

 private:
  std::vector<Entry> entries_;
};

}  // namespace karvo
