/*
 * Sends events to listeners kept in one list per event type. A sending shares the list it walks,
 * and adds or removes made meanwhile put a new list in its place. An event that does not bubble,
 * or whose dispatcher is no view, is offered to this dispatcher alone; otherwise it climbs a chain
 * of parents fixed beforehand. Handles from `listen` refer weakly to the table, so they may
 * outlive the dispatcher.
 */
#include "ui/events/UIEventDispatcher.h"

#include <fmt/format.h>

#include "ui/UIView.h"

namespace karvo {

std::string_view eventName(UIEventType type) {
  static constexpr std::string_view names[] = {
      "triggered",      "removeFromJuggler", "beginInteraction", "endInteraction", "scrollComplete", "horizontalScroll",
      "verticalScroll", "horizontalLooped",  "verticalLooped",   "touch",          "keyboard",       "wheel"};
  return names[static_cast<int>(type)];
}

std::string UIEvent::toString() const {
  return fmt::format("[{} type=\"{}\" bubbles={}]", className(), eventName(type), bubbles);
}

const UIEventDispatcher::List* UIEventDispatcher::find(UIEventType type) const {
  if (!table_) return nullptr;
  for (auto& list : *table_) {
    if (list.type == type) return &list;
  }
  return nullptr;
}

bool UIEventDispatcher::hasEventListener(UIEventType type) const {
  auto* list = find(type);
  return list && !list->entries->empty();
}

// An id that is already there keeps its place and its old callable; the new listener is dropped.
void UIEventDispatcher::addEventListener(UIEventType type, CallbackId id, Listener listener) {
  if (!table_) table_ = std::make_shared<Table>();
  auto* list = const_cast<List*>(find(type));
  if (!list) list = &table_->emplace_back(List{type, std::make_shared<Entries>()});
  for (auto& entry : *list->entries) {
    if (entry.id == id) return;
  }
  // A sending in progress holds the entries that it walks; it must not see them move.
  if (list->entries.use_count() > 1) list->entries = std::make_shared<Entries>(*list->entries);
  list->entries->push_back({id, std::move(listener)});
}

void UIEventDispatcher::removeEventListener(UIEventType type, CallbackId id) {
  auto* list = const_cast<List*>(find(type));
  if (!list) return;
  // The kept entries go into a new list, so a sending under way may still call the one removed.
  auto kept = std::make_shared<Entries>();
  for (auto& entry : *list->entries) {
    if (!(entry.id == id)) kept->push_back(entry);
  }
  if (kept->size() != list->entries->size()) list->entries = std::move(kept);
}

void UIEventDispatcher::removeEventListeners(UIEventType type) {
  if (table_) std::erase_if(*table_, [&](auto& list) { return list.type == type; });
}

Handle UIEventDispatcher::listen(UIEventType type, Listener listener) {
  struct Hook {
    Listener call;
  };
  auto hook = std::make_shared<Hook>(Hook{std::move(listener)});
  CallbackId id(hook.get());
  // The entry keeps the hook's address taken; a dead handle silences it at once.
  addEventListener(type, id, [hook](UIEvent& event) {
    // The copy keeps the callable alive when the listener drops its own handle and so empties
    // `hook->call` during the call.
    if (auto call = hook->call) call(event);
  });
  return Handle([weak = std::weak_ptr<Table>(table_), type, id, hook] {
    hook->call = nullptr;
    auto table = weak.lock();
    if (!table) return;
    for (auto& list : *table) {
      if (list.type != type) continue;
      auto kept = std::make_shared<Entries>();
      for (auto& entry : *list.entries) {
        if (!(entry.id == id)) kept->push_back(entry);
      }
      list.entries = std::move(kept);
    }
  });
}

void UIEventDispatcher::dispatchEventWith(UIEventType type, bool bubbles, double data) {
  // A bubbling event is sent even with no listener here, since a parent may have one.
  if (!bubbles && !hasEventListener(type)) return;
  UIEvent event(type, bubbles, data);
  dispatchEvent(event);
}

void UIEventDispatcher::dispatchEvent(UIEvent& event) {
  if (!event.bubbles && !find(event.type)) return;
  auto* before = event.target;
  event.target = this;
  auto* view = event.bubbles ? asView() : nullptr;
  if (view) {
    bubble(view, event);
  } else {
    invoke(event);
  }
  // A listener may send on an event that it got; the outer target comes back for the listeners
  // still to be called.
  if (before) event.target = before;
}

bool UIEventDispatcher::invoke(UIEvent& event) {
  auto* list = find(event.type);
  if (!list || list->entries->empty()) return false;
  // Holding the list raises its use count, which makes addEventListener copy it. `list` must not
  // be read once listeners run, as a new event type can move the table.
  auto entries = list->entries;
  event.currentTarget = this;
  for (auto& entry : *entries) {
    entry.call(event);
    if (event.stopsImmediatePropagation) return true;
  }
  // The other listeners here have been called by now; only the parents miss the event.
  return event.stopsPropagation;
}

void UIEventDispatcher::bubble(UIView* view, UIEvent& event) {
  // Fixed before any listener runs: listeners move and dispose views. The shared pointers keep
  // those alive that have no other owner.
  std::vector<std::pair<UIEventDispatcher*, std::shared_ptr<UIView>>> chain;
  for (; view; view = view->parent()) chain.emplace_back(view, view->weak_from_this().lock());
  for (auto& [dispatcher, owner] : chain) {
    if (dispatcher->invoke(event)) return;
  }
}

}  // namespace karvo
