/*
 * Runs the game's window, frame loop and input on SDL, and shows its pictures through OpenGL ES
 * 3.0. Each runFrame waits for its time or steps the fixed clock, delivers results from tasks,
 * network, timers and sound, queues the window's events, handles that queue, fires signalFrame and
 * draws. Injected input joins the same queue, so it takes the same path as real input. Handlers
 * run inside guard, which hands their exceptions to signalError if somebody listens. An
 * Application must exist before the stage, since the GpuLayer is created there and uses the
 * stage's window.
 */
#include "media/Stage.h"

#include <SDL.h>
#include <dlfcn.h>
#include <malloc.h>
#include <sched.h>

#include <chrono>
#include <cstdlib>
#include <thread>

#include "base/Application.h"
#include "base/Graveyard.h"
#include "base/Log.h"
#include "media/SdlKeys.h"
#include "media/display/DisplayNode.h"
#include "media/display/DisplayRenderer.h"
#include "media/gpu/GpuLayer.h"
#include "media/sound/Sound.h"
#include "media/text/TextField.h"
#include "system/Clock.h"
#include "system/Network.h"
#include "system/Tasks.h"
#include "system/Timers.h"

namespace karvo {

namespace {

using Steady = std::chrono::steady_clock;

// Also moves the starting point to now, so calls in a row on one variable measure laps, not a
// growing total.
double millisecondsSince(Steady::time_point& from) {
  auto now = Steady::now();
  double passed = std::chrono::duration<double, std::milli>(now - from).count();
  from = now;
  return passed;
}

// SDL would complain of something else, and then play where nobody sees it.
bool hasDisplay() {
  // A variable that is set but empty counts as not set.
  const auto isSet = [](const char* variable) {
    const char* value = std::getenv(variable);
    return value && *value;
  };
  return isSet("DISPLAY") || isSet("WAYLAND_DISPLAY") || isSet("SDL_VIDEODRIVER");
}

constexpr int leastWidth = 640, leastHeight = 360;

void dressWindow(SDL_Window* window, const Image& icon) {
  SDL_SetWindowMinimumSize(window, leastWidth, leastHeight);
  if (icon.pixels.empty()) return;
  // SDL takes a copy, and leaves these pixels as they are.
  auto* pixels = const_cast<uint8_t*>(icon.pixels.data());
  // The surface only borrows the pixels, so freeing it leaves the image alone. Rows follow each
  // other without gaps: 32 pixels take 128 bytes.
  auto* surface =
      SDL_CreateRGBSurfaceWithFormatFrom(pixels, icon.width, icon.height, 32, icon.width * 4, SDL_PIXELFORMAT_RGBA32);
  SDL_SetWindowIcon(window, surface);
  SDL_FreeSurface(surface);
}

void prepareDriver() {
#ifdef __GLIBC__
  // Software drivers take megabytes for each frame and give them back. Keeping them saves 4 ms a frame.
  mallopt(M_MMAP_THRESHOLD, 32 << 20);
  // The first limit keeps blocks below 32 MiB on the heap; this one lets up to 128 MiB lie free at
  // its top before it shrinks.
  mallopt(M_TRIM_THRESHOLD, 128 << 20);
#endif
#ifdef KARVO_SANITIZED
  // The driver never frees some of its memory. When it stays loaded, that memory counts as in use.
  for (const char* library : {"swrast_dri.so", "/usr/lib/x86_64-linux-gnu/dri/swrast_dri.so", "libEGL_mesa.so.0"}) {
    // A library that is not there gives null, which is ignored; the others are still tried.
    dlopen(library, RTLD_NOW | RTLD_NODELETE);
  }
#endif
}

// Threads that start while one of these is there do not interrupt others when they wake. A software driver's threads,
// one a core, would each time stop the one that still prepares the picture.
class PatientThreads {
 public:
  // New threads inherit the policy of the thread that starts them. The end of the scope sets
  // SCHED_OTHER, whatever was there before, so these scopes must not be nested.
  PatientThreads() { schedule(SCHED_BATCH); }
  ~PatientThreads() { schedule(SCHED_OTHER); }
  PatientThreads(const PatientThreads&) = delete;
  PatientThreads& operator=(const PatientThreads&) = delete;

 private:
  static void schedule(int policy) {
    // Both policies accept no priority but 0. If the call fails, the threads merely run as usual.
    const sched_param none{};
    sched_setscheduler(0, policy, &none);
  }
};

}  // namespace

// Owns the SDL side of the stage. A Stage constructor that throws destroys this too, so the window
// and the context may still be null then.
struct Stage::Window {
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  bool isActive = true;
  std::vector<std::pair<SDL_FingerID, int>> fingers;
  Steady::time_point nextFrame = Steady::now();
  bool askedForGpu = false;
  // The size that the stage gave the back buffer, where nobody else looks after it.
  int backBufferWidth = 0, backBufferHeight = 0;
  std::shared_ptr<GpuTexture> ground;

  // May be called again for a new context, so the old one goes first. The result tells whether
  // there is one now.
  bool makeContext() {
    if (context) SDL_GL_DeleteContext(context);
    context = nullptr;
    const PatientThreads driver;
    // Not every driver can tell of a reset.
    for (const int notice : {SDL_GL_CONTEXT_RESET_LOSE_CONTEXT, SDL_GL_CONTEXT_RESET_NO_NOTIFICATION}) {
      // The second round is a fallback: it creates something only if the first left no context.
      if (!window || context) break;
      SDL_GL_SetAttribute(SDL_GL_CONTEXT_RESET_NOTIFICATION, notice);
      context = SDL_GL_CreateContext(window);
    }
    return context != nullptr;
  }
  // The context goes before its window, and both before the video system that made them.
  ~Window() {
    if (context) SDL_GL_DeleteContext(context);
    if (window) SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
  }

  // Fingers have small numbers from 1, the lowest that is free.
  int fingerId(SDL_FingerID finger, bool isLast) {
    auto known = std::find_if(fingers.begin(), fingers.end(), [&](auto& f) { return f.first == finger; });
    if (known != fingers.end()) {
      int id = known->second;
      // With fingers 1 and 2 down, lifting 1 frees its number for the next finger, while the other
      // stays 2 to its end.
      if (isLast) fingers.erase(known);
      return id;
    }
    int id = 1;
    while (std::any_of(fingers.begin(), fingers.end(), [&](auto& f) { return f.second == id; })) ++id;
    if (!isLast) fingers.emplace_back(finger, id);
    return id;
  }
};

struct Stage::Incoming {
  // Functions wait here in order of arrival until handleInput. They hold copies of what they need,
  // as the SDL event is overwritten by the next one.
  std::vector<std::function<void()>> events;
  // The node that was pressed, by pointer.
  std::map<int, std::weak_ptr<DisplayNode>> pressed;
};

Stage* Stage::instance() { return Application::find<Stage>(); }

Stage::Stage(StageOptions options)
    : options_(std::move(options)),
      width_(options_.width),
      height_(options_.height),
      window_(std::make_unique<Window>()),
      incoming_(std::make_unique<Incoming>()),
      display_(std::make_shared<DisplayGroup>()),
      renderer_(std::make_unique<DisplayRenderer>()) {
  if (options_.fixedClock) fixedStart_ = options_.fixedClock->milliseconds();
  prepareDriver();
  // The override priority wins even over SDL_VIDEODRIVER in the environment.
  if (options_.isHeadless) SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
  // Otherwise SDL would also make mouse events from touches and touches from the mouse, and one
  // press would arrive twice, under two pointer ids.
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
  SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
  if (!options_.isHeadless && !hasDisplay()) {
    throw std::runtime_error("there is no display for the window; with --headless the game needs none");
  }
  if (SDL_InitSubSystem(SDL_INIT_VIDEO)) throw std::runtime_error(fmt::format("No window system: {}", SDL_GetError()));
  // These attributes must be set before the window is created, since SDL picks its pixel format by
  // them.
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
  {
    const PatientThreads driver;
    window_->window = SDL_CreateWindow(options_.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width_,
                                       height_, SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  }
  if (!window_->window) throw std::runtime_error(fmt::format("No window: {}", SDL_GetError()));
  if (!options_.isHeadless) dressWindow(window_->window, options_.icon);
  // On a dense screen a window of 1280 units can have 2560 pixels. The stage counts in pixels from
  // here on.
  SDL_GL_GetDrawableSize(window_->window, &width_, &height_);
  windowWidth_ = width_;
  windowHeight_ = height_;
  // SDL may start with text input on. It stays off until setFocus gets a field.
  SDL_StopTextInput();

  GpuLayer::Platform platform;
  platform.makeContext = [this](GpuProfile) {
    if (!window_->makeContext()) return false;
    // The interval belongs to the current context, so each new one needs it again. Headless or
    // timed runs do not wait for the screen.
    SDL_GL_SetSwapInterval(options_.isHeadless || timesPictures_ ? 0 : 1);
    return true;
  };
  platform.functionAddress = [](const char* name) { return SDL_GL_GetProcAddress(name); };
  auto* app = Application::current();
  if (!app) throw std::logic_error("A stage needs an Application.");
  app->create<GpuLayer>(std::move(platform));
}

Stage::~Stage() {
  // Set directly, not through setFocus, so the field is not told.
  focus_ = nullptr;
  renderer_ = nullptr;
  // Its context is the window's.
  if (auto* app = Application::current()) app->drop<GpuLayer>();
}

int Stage::run() {
  while (runFrame()) {
  }
  return exitCode_;
}

// Only leaves a note: the frame goes on to its end, and runFrame then returns false. The first
// call decides the code.
void Stage::exit(int code) {
  if (isExiting_) return;
  isExiting_ = true;
  exitCode_ = code;
}

void Stage::guard(const std::function<void()>& step) {
  try {
    step();
  } catch (const std::exception& error) {
    // With no listener the error leaves runFrame and ends the loop, instead of vanishing.
    if (signalError.empty()) throw;
    signalError.execute(error.what());
  }
}

bool Stage::runFrame() {
  if (isExiting_) return false;
  if (options_.fixedClock) {
    // Counted from the start, so that thirds of a millisecond add up.
    auto due = fixedStart_ + static_cast<int64_t>(static_cast<double>(++frameCount_) * 1000 / options_.frameRate);
    // At 30 frames a second the frames are due 33, 66 and 100 ms after the start, so the clock
    // steps by 33, 33 and 34.
    options_.fixedClock->advance(due - options_.fixedClock->milliseconds());
  } else {
    wait();
  }
  auto time = Steady::now();
  auto start = time;
  deliver();
  readWindow();
  handleInput();
  cost_.events = millisecondsSince(time);
  if (auto* clock = Clock::instance()) clock->beginFrame();
  if (auto* layer = GpuLayer::instance()) guard([layer] { layer->keepContext(); });
  guard([this] { signalFrame.execute(); });
  cost_.frame = millisecondsSince(time);
  // A window that nobody sees may hold up whoever draws into it.
  if (window_->isActive) guard([this] { draw(); });
  if (timesPictures_ && window_->context) {
    // Waits until the GPU has finished, so that the time covers its work as well. It counts from
    // the start of the frame, not from the drawing.
    reinterpret_cast<void (*)()>(SDL_GL_GetProcAddress("glFinish"))();
    cost_.picture = millisecondsSince(start);
  }
  Graveyard::empty();
  if (isExiting_) guard([this] { signalExiting.execute(); });
  return !isExiting_;
}

void Stage::wait() {
  auto& next = window_->nextFrame;
  std::this_thread::sleep_until(next);
  // At 60 frames a second this is 16.7 ms. If a frame due at 100 ms only gets here at 150, the
  // next is due at 150, not at 116.7.
  auto frame = std::chrono::duration_cast<Steady::duration>(std::chrono::duration<double>(1 / options_.frameRate));
  // After a long frame the lost ones are not made up for.
  next = std::max(next + frame, Steady::now());
}

// Each source has a guard of its own, so with a listener for errors a failure in one does not cost
// the others their turn.
void Stage::deliver() {
  if (auto* tasks = Tasks::instance()) {
    if (options_.fixedClock) tasks->finish();
    guard([tasks] { tasks->deliver(); });
  }
  if (auto* network = Network::instance()) guard([network] { network->poll(); });
  if (auto* timers = Timers::instance()) guard([timers] { timers->run(); });
  if (auto* mixer = Application::find<SoundMixer>()) guard([mixer] { mixer->deliver(); });
}

void Stage::readWindow() {
  int unitsX = 1, unitsY = 1;
  SDL_GetWindowSize(window_->window, &unitsX, &unitsY);
  // SDL reports the mouse in window units: with 1280 units over 2560 pixels, each counts twice.
  const double toX = static_cast<double>(windowWidth_) / std::max(1, unitsX);
  const double toY = static_cast<double>(windowHeight_) / std::max(1, unitsY);
  // The stage lies in the middle. In a window of 2000 pixels a stage of 1600 has bars of 200, so
  // window pixel 250 is stage pixel 50, and points in the left bar are negative.
  const double barX = (windowWidth_ - width_) / 2, barY = (windowHeight_ - height_) / 2;
  SDL_Event event;
  while (SDL_PollEvent(&event)) {
    switch (event.type) {
      case SDL_MOUSEMOTION:
        inject(PointerEvent{PointerPhase::Move, 0, event.motion.x * toX - barX, event.motion.y * toY - barY,
                            (event.motion.state & SDL_BUTTON_LMASK) != 0});
        break;
      case SDL_MOUSEBUTTONDOWN:
      case SDL_MOUSEBUTTONUP: {
        if (event.button.button != SDL_BUTTON_LEFT) break;
        bool isDown = event.type == SDL_MOUSEBUTTONDOWN;
        // A drag may leave the window and end outside.
        SDL_CaptureMouse(isDown ? SDL_TRUE : SDL_FALSE);
        inject(PointerEvent{isDown ? PointerPhase::Down : PointerPhase::Up, 0, event.button.x * toX - barX,
                            event.button.y * toY - barY, true});
        break;
      }
      case SDL_FINGERDOWN:
      case SDL_FINGERMOTION:
      case SDL_FINGERUP: {
        auto phase = event.type == SDL_FINGERDOWN ? PointerPhase::Down
                     : event.type == SDL_FINGERUP ? PointerPhase::Up
                                                  : PointerPhase::Move;
        int id = window_->fingerId(event.tfinger.fingerId, phase == PointerPhase::Up);
        // Finger positions are fractions of the window from 0 to 1, so they are multiplied by its
        // pixels directly.
        inject(PointerEvent{phase, id, event.tfinger.x * windowWidth_ - barX, event.tfinger.y * windowHeight_ - barY,
                            true});
        break;
      }
      case SDL_MOUSEWHEEL: {
        int x = 0, y = 0;
        SDL_GetMouseState(&x, &y);
        // A flipped wheel reports the opposite sign, which is turned back here. One notch up gives
        // 3.
        double steps = event.wheel.preciseY * (event.wheel.direction == SDL_MOUSEWHEEL_FLIPPED ? -1 : 1);
        inject(WheelEvent{x * toX - barX, y * toY - barY, 3 * steps});
        break;
      }
      case SDL_KEYDOWN:
      case SDL_KEYUP:
        if (int code = keyCodeOf(event.key.keysym)) {
          inject(KeyEvent{code, event.type == SDL_KEYDOWN, event.key.repeat != 0});
        }
        break;
      case SDL_TEXTINPUT:
        injectText(event.text.text);
        break;
      case SDL_TEXTEDITING:
        // The focus is looked up when the function runs, since an earlier event of the same frame
        // may have moved it.
        incoming_->events.push_back([this, unfinished = std::string(event.edit.text)] {
          if (focus_) focus_->compose(unfinished);
        });
        break;
      case SDL_QUIT:
        incoming_->events.push_back([this] {
          // A listener that sets this to false keeps the window open; without one the game ends
          // with code 0.
          bool mayClose = true;
          signalClose.execute(mayClose);
          if (mayClose) exit(0);
        });
        break;
      case SDL_WINDOWEVENT:
        switch (event.window.event) {
          case SDL_WINDOWEVENT_MINIMIZED:
            injectActive(false);
            break;
          case SDL_WINDOWEVENT_RESTORED:
          case SDL_WINDOWEVENT_MAXIMIZED:
          case SDL_WINDOWEVENT_FOCUS_GAINED:  // not every window manager says that it is back
            injectActive(true);
            break;
          case SDL_WINDOWEVENT_FOCUS_LOST:
            incoming_->events.push_back([this] { signalFocusLost.execute(); });
            break;
          case SDL_WINDOWEVENT_SIZE_CHANGED:
            incoming_->events.push_back([this] {
              int width = 0, height = 0;
              // Asks for the size now rather than taking it from the event, which counts in window
              // units. Several such events in a frame then find the same size, and fit signals
              // once.
              SDL_GL_GetDrawableSize(window_->window, &width, &height);
              if (width > 0 && height > 0) fit(width, height);
            });
            break;
          default:
            break;
        }
        break;
      default:
        break;
    }
  }
}

void Stage::resize(int width, int height) {
  if (width <= 0 || height <= 0 || (width == windowWidth_ && height == windowHeight_)) return;
  SDL_SetWindowSize(window_->window, width, height);
  fit(width, height);
}

void Stage::setAspect(double widthByHeight) {
  // Zero or less means no fixed shape: the stage fills the window.
  aspect_ = widthByHeight;
  fit(windowWidth_, windowHeight_);
}

void Stage::fit(int windowWidth, int windowHeight) {
  windowWidth_ = windowWidth;
  windowHeight_ = windowHeight;
  // A bar of a pixel or two would only look like a fault.
  auto length = [](int whole, double wanted) {
    // A window of 1366 by 768 at 16:9 wants a width of 1365.3, which is close enough to keep 1366.
    return whole - wanted > 2 ? std::max(1, static_cast<int>(wanted)) : whole;
  };
  // At most one side shrinks: 2000 by 1000 with an aspect of 1.6 gives 1600 by 1000, as the height
  // wanted, 1250, is more than there is.
  const int width = aspect_ > 0 ? length(windowWidth, windowHeight * aspect_) : windowWidth;
  const int height = aspect_ > 0 ? length(windowHeight, windowWidth / aspect_) : windowHeight;
  // The window's size is stored already, so draw follows the new bars even when the stage keeps
  // its size and nobody is signalled.
  if (width == width_ && height == height_) return;
  width_ = width;
  height_ = height;
  signalResize.execute(width, height);
}

void Stage::inject(const PointerEvent& event) {
  incoming_->events.push_back([this, event] { handlePointer(event); });
}
void Stage::inject(const WheelEvent& event) {
  incoming_->events.push_back([this, event] { signalWheel.execute(event); });
}
void Stage::inject(const KeyEvent& event) {
  incoming_->events.push_back([this, event] { handleKey(event); });
}
void Stage::injectText(std::string_view text) {
  incoming_->events.push_back([this, copy = std::string(text)] {
    if (focus_) focus_->type(copy);
  });
}
void Stage::injectActive(bool isActive) {
  incoming_->events.push_back([this, isActive] {
    // Compared when the event runs, so a repeated report of the same state fires no signal.
    if (window_->isActive == isActive) return;
    window_->isActive = isActive;
    (isActive ? signalActivate : signalDeactivate).execute();
  });
}

void Stage::handleInput() {
  // Taken out first: what a handler injects waits for the next frame and does not disturb the loop
  // over this one.
  auto events = std::move(incoming_->events);
  incoming_->events.clear();
  for (auto& event : events) guard(event);
}

void Stage::handlePointer(const PointerEvent& event) {
  const Point2D point{event.x, event.y};
  auto ownPoint = [&](const DisplayNode& node) { return node.stageMatrix().inverse() * point; };
  // The nearest node, from the one that was hit upwards, that does something with a press.
  auto taker = [&](DisplayNode* node) {
    while (node && !node->onTap && !node->handlePointer(event, ownPoint(*node))) node = node->parent();
    return node;
  };
  switch (event.phase) {
    case PointerPhase::Down: {
      // The search is also the delivery: a node without onTap gets the press through
      // handlePointer, and its true ends the climb. One with onTap is taken without being asked.
      DisplayNode* node = taker(display_->hitTest(point));
      // Weak, since the node may be gone before the release. A press that nobody takes is stored
      // as empty, and replaces an older entry of this pointer.
      incoming_->pressed[event.id] = node ? node->weak_from_this() : std::weak_ptr<DisplayNode>();
      if (focus_ && node != focus_) setFocus(nullptr);
      break;
    }
    case PointerPhase::Move:
    case PointerPhase::Up: {
      auto pressed = incoming_->pressed.find(event.id);
      // A mouse that moves with nothing pressed ends here, but signalPointer still hears of it
      // below.
      if (pressed == incoming_->pressed.end()) break;
      auto node = pressed->second.lock();
      if (event.phase == PointerPhase::Up) incoming_->pressed.erase(pressed);
      if (!node) break;
      if (!node->onTap) {
        // The node that took the press gets the moves and the release too, even when the pointer
        // has left it.
        node->handlePointer(event, ownPoint(*node));
      } else if (event.phase == PointerPhase::Up) {
        // A tap counts if the nearest node with onTap under the release is the pressed one.
        // Letting go on a button's label still works, as the climb reaches the button; letting go
        // beside it does nothing.
        DisplayNode* under = display_->hitTest(point);
        while (under && !under->onTap) under = under->parent();
        // The function may replace itself.
        if (auto tap = node->onTap; under == node.get()) tap();
      }
      break;
    }
  }
  signalPointer.execute(event);
}

void Stage::handleKey(const KeyEvent& event) {
  const bool isNew = event.isDown && !event.isRepeat;
  // A new press starts afresh. If the field takes Escape, 27 is noted, its release finds the note
  // and stays silent, and the next press clears it.
  if (isNew) typedKeys_.erase(event.code);
  if (event.isDown && focus_ && focus_->handleKey(event)) {
    if (isNew) typedKeys_.insert(event.code);
    return;
  }
  // The Escape that ended the typing must not close the screen when it is let go.
  if (!typedKeys_.contains(event.code)) signalKey.execute(event);
}

void Stage::setFocus(TextField* field) {
  if (field == focus_) return;
  TextField* old = focus_;
  // Changed before either field is told, so that focusChanged already sees the new state.
  focus_ = field;
  if (field) {
    // Where the system shows the choice of characters for Chinese, Japanese and Korean.
    const Rectangle area = field->stageMatrix().around(field->ownBounds());
    int units = windowWidth_;
    SDL_GetWindowSize(window_->window, &units, nullptr);
    // Back from stage pixels to window units: with 1280 units over 2560 pixels and a bar of 200, a
    // field at 100 is at (100 + 200) * 0.5 = 150.
    const double scale = static_cast<double>(units) / windowWidth_;
    const SDL_Rect place{static_cast<int>((area.x + (windowWidth_ - width_) / 2) * scale),
                         static_cast<int>((area.y + (windowHeight_ - height_) / 2) * scale),
                         static_cast<int>(area.width * scale), static_cast<int>(area.height * scale)};
    SDL_SetTextInputRect(&place);
    SDL_StartTextInput();
  } else {
    SDL_StopTextInput();
  }
  if (old) old->focusChanged(false);
  // The old field's focusChanged may have moved the focus again, and then this field must not be
  // told that it has it.
  if (field && field == focus_) field->focusChanged(true);
}

void Stage::draw() {
  auto time = Steady::now();
  auto* layer = GpuLayer::instance();
  if (!layer) return;
  // Asks once in the life of the stage, though frames keep coming until the context is there.
  if (!layer->hasContext() && !window_->askedForGpu) {
    window_->askedForGpu = true;
    layer->requestContext();
  }
  auto* gpu = Context3DResource::instance();
  if (!gpu) return;
  if (focus_) focus_->blink(clockMilliseconds());
  // Others may size the back buffer too. If it still has the size recorded here, it follows the
  // stage; a different size is left alone, except 0, which means that none is set up yet.
  const bool isOurs =
      gpu->backBufferWidth() == window_->backBufferWidth && gpu->backBufferHeight() == window_->backBufferHeight;
  if (gpu->backBufferWidth() == 0 ||
      (isOurs && (gpu->backBufferWidth() != width_ || gpu->backBufferHeight() != height_))) {
    gpu->configureBackBuffer(width_, height_, 0, true);
    window_->backBufferWidth = width_;
    window_->backBufferHeight = height_;
  }
  gpu->setRenderToBackBuffer();
  if (!gpu->isPresented()) gpu->clear();
  renderer_->draw(*display_, *gpu);
  cost_.display = millisecondsSince(time);
  gpu->showOnWindow(windowWidth_, windowHeight_, ground());
  SDL_GL_SwapWindow(window_->window);
  cost_.show = millisecondsSince(time);
}

const GpuTexture* Stage::ground() {
  const Image& image = options_.ground;
  const bool isCovered = windowWidth_ == width_ && windowHeight_ == height_;
  if (isCovered || image.pixels.empty()) return nullptr;
  auto& texture = window_->ground;
  // A lost texture is made anew from the pixels in options_, so these must stay. If that fails,
  // the result is null, and the next frame tries again.
  if (!texture || texture->isLost()) {
    texture = Context3DResource::instance()->createTexture(image.width, image.height);
    if (texture) texture->upload(image.pixels);
  }
  return texture.get();
}

Image Stage::picture() {
  Image image(width_, height_);
  auto* gpu = Context3DResource::instance();
  // Without a GPU the result is an image of the stage's size that nothing was drawn into.
  if (!gpu) return image;
  gpu->drawToBitmapData(image);
  // Every fourth byte is the alpha, at 3, 7, 11 and so on. The picture is made opaque whatever the
  // drawing left there.
  for (size_t i = 3; i < image.pixels.size(); i += 4) image.pixels[i] = 255;
  return image;
}

}  // namespace karvo
