#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "base/Handle.h"
#include "base/Signal.h"
#include "ui/events/UIEvent.h"

namespace karvo {

class UIView;

// Keeps listeners by event type. A listener is named by its object and member function, so adding it
// twice leaves one. Adds and removes made while an event is being sent do not touch that sending.
class UIEventDispatcher {
 public:
  using Listener = std::function<void(UIEvent&)>;

  UIEventDispatcher() = default;
  UIEventDispatcher(const UIEventDispatcher&) = delete;
  UIEventDispatcher& operator=(const UIEventDispatcher&) = delete;
  virtual ~UIEventDispatcher() = default;

  // The member function takes nothing, the event (by its own class) or the event and its data. The
  // object must be this one, its owner, or something else that lives longer; for all others there is
  // `listen`.
  template <class Object, class Base, class... Taken>
  void addEventListener(UIEventType type, Object* object, void (Base::*method)(Taken...)) {
    addEventListener(type, CallbackId(static_cast<Base*>(object), method), listener<Base>(object, method));
  }
  void addEventListener(UIEventType type, CallbackId id, Listener listener);
  template <class Object, class Base, class... Taken>
  void removeEventListener(UIEventType type, Object* object, void (Base::*method)(Taken...)) {
    removeEventListener(type, CallbackId(static_cast<Base*>(object), method));
  }
  void removeEventListener(UIEventType type, CallbackId id);
  void removeEventListeners(UIEventType type);
  void removeEventListeners() { table_ = nullptr; }
  bool hasEventListener(UIEventType type) const;

  // Listens until the handle dies.
  [[nodiscard]] Handle listen(UIEventType type, Listener listener);

  void dispatchEvent(UIEvent& event);
  // Costs nothing where nobody listens.
  void dispatchEventWith(UIEventType type, bool bubbles = false, double data = 0);

 protected:
  // The view that this is; its events bubble.
  virtual UIView* asView() { return nullptr; }

 private:
  struct Entry {
    CallbackId id;
    Listener call;
  };
  using Entries = std::vector<Entry>;
  struct List {
    UIEventType type;
    std::shared_ptr<Entries> entries;
  };
  using Table = std::vector<List>;

  template <class Base>
  static Listener listener(Base* object, void (Base::*method)()) {
    return [object, method](UIEvent&) { (object->*method)(); };
  }
  template <class Base, class Event>
  static Listener listener(Base* object, void (Base::*method)(Event&)) {
    return [object, method](UIEvent& event) { (object->*method)(dynamic_cast<Event&>(event)); };
  }
  template <class Base>
  static Listener listener(Base* object, void (Base::*method)(UIEvent&, double)) {
    return [object, method](UIEvent& event) { (object->*method)(event, event.data); };
  }

  const List* find(UIEventType type) const;
  // True when the event goes no further.
  bool invoke(UIEvent& event);
  void bubble(UIView* view, UIEvent& event);

  std::shared_ptr<Table> table_;
};

}  // namespace karvo
