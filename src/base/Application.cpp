/*
 * Keeps each service in a slot numbered by its type, with a second list of those numbers that
 * tells the destructor what to end next. Applications nest, each putting back the one before it.
 */
#include "base/Application.h"

namespace karvo {

namespace {
Application* currentApplication = nullptr;
}

Application::Application() : outer_(std::exchange(currentApplication, this)) {}

Application::~Application() {
  while (!order_.empty()) remove(order_.back());
  // Comes after the loop, so that services being ended can still find those that remain.
  currentApplication = outer_;
}

Application* Application::current() { return currentApplication; }

size_t Application::nextId() {
  static size_t next = 0;
  return next++;
}

void Application::put(size_t id, std::shared_ptr<void> service) {
  if (id >= slots_.size()) slots_.resize(id + 1);
  slots_[id].service = std::move(service);
  order_.push_back(id);
}

void Application::remove(size_t id) {
  if (id >= slots_.size() || !slots_[id].service) return;
  std::erase(order_, id);
  // Out of the slot first: a destructor that asks for the instance finds none.
  auto going = std::move(slots_[id].service);
  slots_[id].service = nullptr;
}

}  // namespace karvo
