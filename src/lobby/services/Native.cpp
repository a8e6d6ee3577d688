/*
 * Joins the game to the stage's life signals and to the screen's orientation service. Listeners
 * find their signal through eventOf, which yields none without a stage, in a web browser or for an
 * unlisted type; callers then get false or an empty handle. Orientation translates between the
 * system's values and the game's names with one table read both ways, and keeps its single turning
 * handler in the application.
 */
#include "lobby/services/Native.h"

#include <memory>
#include <vector>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/Handle.h"
#include "base/Signal.h"
#include "media/Stage.h"
#include "system/ScreenOrientation.h"

namespace karvo {

namespace {

Signal<>* eventOf(std::string_view type) {
  auto* stage = Native::isNativeSupported() ? Stage::instance() : nullptr;
  if (!stage) return nullptr;
  if (type == "activate") return &stage->signalActivate;
  if (type == "deactivate") return &stage->signalDeactivate;
  return type == "exiting" ? &stage->signalExiting : nullptr;
}

constexpr std::pair<std::string_view, std::string_view> orientations[] = {
    {"default", Orientation::ORIENTATION_DEFAULT},          {"upsideDown", Orientation::ORIENTATION_UPSIDE_DOWN},
    {"rotatedLeft", Orientation::ORIENTATION_ROTATED_LEFT}, {"rotatedRight", Orientation::ORIENTATION_ROTATED_RIGHT},
    {"unknown", Orientation::ORIENTATION_UNKNOWN},
};

// That of addChangingHandler.
struct OrientationHook {
  Handle handle;
};

}  // namespace

bool Native::isNativeSupported() { return Stage::instance() && !configuration().isWebBrowser; }

std::string Native::getAppVersion() { return "1.1.3"; }

bool Native::hasEventListener(std::string_view type) {
  auto* event = eventOf(type);
  return event && !event->empty();
}

Handle Native::addEventListener(std::string_view type, std::function<void()> callback) {
  auto* event = eventOf(type);
  return event ? event->add(std::move(callback)) : Handle();
}

Handle Native::addActivesListeners(std::function<void()> onActive, std::function<void()> onDeactive) {
  // Shared because the returned handle's function holds it: clearing the vector there drops the
  // stage listeners together.
  auto hooks = std::make_shared<std::vector<Handle>>();
  if (onActive) hooks->push_back(addEventListener("activate", std::move(onActive)));
  if (onDeactive) {
    // onDeactive goes to two signals, so the first takes a copy and only the second may move it;
    // the other way round "exiting" would get a function already moved from.
    hooks->push_back(addEventListener("exiting", onDeactive));
    hooks->push_back(addEventListener("deactivate", std::move(onDeactive)));
  }
  return Handle([hooks] { hooks->clear(); });
}

void Native::ExitGame() {
  if (auto* stage = Stage::instance()) stage->exit(0);
}

bool Orientation::isOrientationSupported() { return ScreenOrientation::instance() != nullptr; }

std::string Orientation::getCurrentOrientation() {
  auto* screen = ScreenOrientation::instance();
  // With no service, or a value the table lacks, no row matches and the answer is UNKNOWN;
  // "rotatedLeft" gives ROTATED_LEFT.
  for (auto [value, name] : orientations) {
    if (screen && screen->current() == value) return std::string(name);
  }
  return ORIENTATION_UNKNOWN;
}

void Orientation::setOrientation(std::string_view wanted) {
  auto* screen = ScreenOrientation::instance();
  for (auto [value, name] : orientations) {
    if (screen && name == wanted) screen->set(std::string(value));
  }
}

void Orientation::addChangingHandler(std::function<void(const std::string&)> turned) {
  // The old handler goes first, even where no new one follows because the screen does not follow
  // the device.
  removeChangingHandler();
  auto* screen = ScreenOrientation::instance();
  if (!screen || !screen->followsDevice) return;
  Application::current()->ensure<OrientationHook>().handle =
      screen->signalChanging.add([turned = std::move(turned)](ScreenOrientation::Turn& turn) {
        // Refused before turned is looked at, so the screen stays in landscape even with an empty
        // function. A turn to "unknown" is neither refused nor told.
        if (turn.to == "default" || turn.to == "upsideDown") turn.isRefused = true;
        if (!turned) return;
        if (turn.to == "rotatedLeft") turned(ORIENTATION_ROTATED_LEFT);
        if (turn.to == "rotatedRight") turned(ORIENTATION_ROTATED_RIGHT);
      });
}

void Orientation::removeChangingHandler() { Application::current()->drop<OrientationHook>(); }

}  // namespace karvo
