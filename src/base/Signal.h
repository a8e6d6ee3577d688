#pragma once

#include <algorithm>
#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "base/Handle.h"

namespace karvo {

// Names a callback: an object and one of its member functions, or a key of the caller's own.
class CallbackId {
 public:
  CallbackId() = default;
  explicit CallbackId(const void* key) : object_(key) {}
  template <class Object, class Method>
  CallbackId(const Object* object, Method method) : object_(object) {
    static_assert(sizeof(method) <= sizeof(method_));
    std::memcpy(method_.data(), &method, sizeof(method));
  }
  bool operator==(const CallbackId&) const = default;

 private:
  const void* object_ = nullptr;
  std::array<unsigned char, 2 * sizeof(void*)> method_{};
};

// A list of callbacks. Adds and removes made while it executes take effect when the outermost
// execute ends, so a callback that was removed meanwhile still runs in that round. Only a Handle
// that dies silences its callback at once.
template <class... Args>
class Signal {
 public:
  using Callback = std::function<void(Args...)>;

  explicit Signal(std::string name = {}) : name_(std::move(name)), list_(std::make_shared<List>()) {}
  Signal(const Signal&) = delete;
  Signal& operator=(const Signal&) = delete;
  ~Signal() { list_->closed = true; }

  const std::string& name() const { return name_; }

  template <class Object, class Base, class... Taken>
  [[nodiscard]] Handle add(Object* object, void (Base::*method)(Taken...)) {
    return add(CallbackId(static_cast<Base*>(object), method),
               [object, method](Args... args) { (static_cast<Base*>(object)->*method)(args...); });
  }
  // A callback that nobody else can name: each call adds another one.
  [[nodiscard]] Handle add(Callback callback) {
    auto entry = std::make_shared<Entry>();
    entry->id = CallbackId(entry.get());
    entry->call = std::move(callback);
    return insert(std::move(entry));
  }
  [[nodiscard]] Handle add(CallbackId id, Callback callback) {
    for (auto& entry : list_->entries) {
      if (entry->dead || !(entry->id == id)) continue;
      if (!entry->removed) throw std::invalid_argument("The same callback cannot be added twice.");
      // A new entry in its place: the handle of the removed one may still die, and must not silence this one.
      entry = std::make_shared<Entry>(Entry{id, std::move(callback)});
      return handle(entry);
    }
    for (auto& entry : list_->added) {
      if (!entry->dead && entry->id == id) throw std::invalid_argument("The same callback cannot be added twice.");
    }
    auto entry = std::make_shared<Entry>();
    entry->id = id;
    entry->call = std::move(callback);
    return insert(std::move(entry));
  }

  template <class Object, class Base, class... Taken>
  void remove(Object* object, void (Base::*method)(Taken...)) {
    remove(CallbackId(static_cast<Base*>(object), method));
  }
  void remove(CallbackId id) {
    for (auto& entry : list_->added) {
      if (entry->id == id) entry->dead = true;
    }
    for (auto& entry : list_->entries) {
      if (entry->id == id) entry->removed = true;
    }
    list_->settle();
  }
  void removeAll() {
    for (auto& entry : list_->added) entry->dead = true;
    for (auto& entry : list_->entries) entry->removed = true;
    list_->settle();
  }

  template <class Object, class Base, class... Taken>
  bool hasCallback(Object* object, void (Base::*method)(Taken...)) const {
    return hasCallback(CallbackId(static_cast<Base*>(object), method));
  }
  bool hasCallback(CallbackId id) const {
    auto same = [&](const auto& entry) { return !entry->dead && !entry->removed && entry->id == id; };
    return std::any_of(list_->entries.begin(), list_->entries.end(), same) ||
           std::any_of(list_->added.begin(), list_->added.end(), same);
  }
  bool empty() const { return list_->entries.empty() && list_->added.empty(); }

  void execute(Args... args) {
    // The signal itself may go while a callback runs; its list stays until the round is over.
    auto list = list_;
    struct Round {
      List& list;
      explicit Round(List& of) : list(of) { ++list.depth; }
      ~Round() {
        --list.depth;
        list.settle();
      }
    } round(*list);
    for (size_t i = 0; i < list->entries.size(); ++i) {
      auto entry = list->entries[i];
      if (!entry->dead) entry->call(args...);
    }
  }

 private:
  struct Entry {
    CallbackId id;
    Callback call;
    bool removed = false;  // goes when the round ends
    bool dead = false;     // never called again
  };
  struct List {
    std::vector<std::shared_ptr<Entry>> entries;
    std::vector<std::shared_ptr<Entry>> added;
    int depth = 0;
    bool closed = false;

    void settle() {
      if (depth > 0) return;
      // These go when the list is in order: what they hold may have hooks in it too.
      std::vector<std::shared_ptr<Entry>> ended;
      for (auto& entry : added) (entry->dead ? ended : entries).push_back(std::move(entry));
      added.clear();
      for (size_t i = 0; i < entries.size();) {
        if (entries[i]->removed || entries[i]->dead) {
          ended.push_back(std::move(entries[i]));
          // The last callback takes the place of the removed one.
          entries[i] = std::move(entries.back());
          entries.pop_back();
        } else {
          ++i;
        }
      }
    }
  };

  Handle insert(std::shared_ptr<Entry> entry) {
    Handle result = handle(entry);
    (list_->depth > 0 ? list_->added : list_->entries).push_back(std::move(entry));
    return result;
  }
  Handle handle(const std::shared_ptr<Entry>& entry) {
    return Handle([list = std::weak_ptr<List>(list_), weak = std::weak_ptr<Entry>(entry)] {
      auto dying = weak.lock();
      if (!dying) return;
      dying->dead = true;
      if (auto alive = list.lock()) alive->settle();
    });
  }

  std::string name_;
  std::shared_ptr<List> list_;
};

}  // namespace karvo
