#include "ui/dialogs/WaitingUIBase.h"

#include "engine/resource/ResourceLibrary.h"
#include "media/display/DisplayShape.h"
#include "ui/UIViewManager.h"
#include "ui/clips/Clip.h"

namespace karvo {

namespace {

// One for the whole run: the light does not jump when one wait follows another.
struct Spinner {
  std::shared_ptr<Clip> clip = std::make_shared<Clip>(ClipKind::Waiting);
};

Clip& spinner() { return *Application::current()->ensure<Spinner>().clip; }

}  // namespace

WaitingUIBase::WaitingUIBase() {
  isMolecule = true;
  setName("waiting");
  layer = UIViewManager::WAITING_LAYER;
  layoutBorder = CENTER_BORDER;
  constexpr double size = 96;
  spinner().setPosition(size / 2, size / 2);
  initRect({0, 0, size, size});
  auto ground = std::make_shared<DisplayShape>();
  ground->setFill(0x14181A, 0.6);
  ground->circle(size / 2, size / 2, size * 0.62);
  group2D().add(ground);
  group2D().add(Application::find<Spinner>()->clip);
}

void WaitingUIBase::pushCallback(bool isPrepared, std::function<void()> callback) {
  callbacks_.push_back({isPrepared, std::move(callback)});
}

void WaitingUIBase::updatePrepared() {
  if (isPrepared()) update(0);
}

void WaitingUIBase::dispose() {
  callbacks_.clear();
  group2D().removeAll();
  UIViewContainer2D::dispose();
}

void WaitingUIBase::display() {
  UIViewContainer2D::display();
  spinner().play();
}

void WaitingUIBase::dismiss() {
  spinner().stop();
  callbacks_.clear();
  UIViewContainer2D::dismiss();
}

void WaitingUIBase::update(double seconds) {
  UIViewContainer2D::update(seconds);
  auto* library = ResourceLibrary::instance();
  if (!isDisplayed() || (library && !library->isCompleted())) return;
  if (isPrepared()) {
    // The view is gone before any callback runs: one may open the next wait.
    auto items = std::exchange(callbacks_, {});
    if (auto* manager = UIViewManager::instance()) manager->destoryWaiting();
    runCallbacks(items);
  } else {
    runCallbacks(callbacks_);
  }
}

void WaitingUIBase::runCallbacks(std::vector<Item>& items) {
  for (size_t i = 0; i < items.size();) {
    if (!items[i].isPrepared && !isPrepared()) {
      ++i;
      continue;
    }
    // Out of the list first: a callback that releases the last request comes back here.
    auto callback = std::move(items[i].callback);
    items.erase(items.begin() + static_cast<std::ptrdiff_t>(i));
    if (callback) callback();
  }
}

}  // namespace karvo
