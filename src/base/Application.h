#pragma once

#include <functional>
#include <memory>
#include <stdexcept>
#include <utility>
#include <vector>

namespace karvo {

// Owns every service, in start-up order, and ends them in reverse. `X::instance()` of a service is
//   return Application::find<X>();
// and may be null. A test makes an Application of its own, filled with fakes.
class Application {
 public:
  Application();
  ~Application();
  Application(const Application&) = delete;
  Application& operator=(const Application&) = delete;

  static Application* current();

  // The service of type T, or null. Interfaces are registered under the interface's type.
  template <class T>
  static T* find() {
    auto* app = current();
    return app ? static_cast<T*>(app->get(id<T>())) : nullptr;
  }

  // Takes the service; an earlier one of the same type ends first.
  template <class T>
  T& own(std::unique_ptr<T> service) {
    T& result = *service;
    drop<T>();
    put(id<T>(), std::shared_ptr<void>(std::shared_ptr<T>(std::move(service))));
    return result;
  }
  template <class T, class... Args>
  T& create(Args&&... args) {
    drop<T>();
    return own<T>(std::make_unique<T>(std::forward<Args>(args)...));
  }
  template <class T>
  T& ensure() {
    if (auto* service = static_cast<T*>(get(id<T>()))) return *service;
    return create<T>();
  }
  template <class T>
  void drop() {
    remove(id<T>());
  }

 private:
  struct Slot {
    std::shared_ptr<void> service;
  };

  static size_t nextId();
  template <class T>
  static size_t id() {
    static const size_t value = nextId();
    return value;
  }
  void* get(size_t id) const { return id < slots_.size() ? slots_[id].service.get() : nullptr; }
  void put(size_t id, std::shared_ptr<void> service);
  void remove(size_t id);

  Application* outer_;
  std::vector<Slot> slots_;
  std::vector<size_t> order_;
};

}  // namespace karvo
