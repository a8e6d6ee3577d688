/*
 * Runs a script of commands against the stage, one frame at a time, and decides when a run without
 * a player ends. read fills lines_ once; runFrame, called on each frame signal, takes a line, lets
 * begin start it and calls the Step it returned once a frame until that says it is over. An empty
 * Step means that the command is already done. Drags of extra fingers live in fingers_ and advance
 * beside the current step. A failure asks the stage to exit with 1, and no further line is begun
 * once the stage is exiting.
 */
#include "entry/Script.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <sstream>
#include <stdexcept>

#include "base/Configuration.h"
#include "base/Log.h"
#include "engine/resource/AssetFile.h"
#include "engine/resource/ResourceLibrary.h"
#include "lobby/HighLights.h"
#include "lobby/services/Loopbacks.h"
#include "media/Stage.h"
#include "media/gpu/GpuLayer.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Image.h"
#include "system/Timers.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/display/UIText.h"

namespace karvo {

namespace {

// A run without a player and without a script: long enough for everything to load and settle.
constexpr int framesToSettle = 60;
// The limit for a headless run whose loading does not come to an end; it then exits with 0 all the
// same.
constexpr int mostFramesToLoad = 900;

// Passes with the clock, but not before the frames that a slow machine draws in that time: a busy one draws fewer.
class Pause {
 public:
  explicit Pause(double milliseconds)
      : end_(clockMilliseconds() + static_cast<int64_t>(milliseconds)),
        frames_(static_cast<int>(milliseconds / Configuration::TICKS_PER_FRAME)) {}
  // Call it once a frame, since each call counts as one. The decrement comes before the &&, so
  // frames count even while the clock is not there yet: a count of 3 passes in the third call at
  // the earliest.
  bool passes() { return --frames_ <= 0 && clockMilliseconds() >= end_; }

 private:
  int64_t end_;
  int frames_;
};

// Without a window the numbers are taken as pixels.
Point2D toPixels(Point2D design) {
  auto* window = UIWindow::instance();
  return design * (window ? window->screenAdaptRatio() : Point2D(1));
}

UIView* findView(const std::string& path) {
  auto* window = UIWindow::instance();
  return window ? window->child(path) : nullptr;
}

// Why a view cannot be used, with the names that there are where the path ends.
std::string whyNot(const std::string& path) {
  UIView* last = UIWindow::instance();
  for (size_t end = 0; last && end != path.npos;) {
    // Tries ever longer beginnings of the path: for "a/b/c" these are "a", "a/b" and then the
    // whole. last stays at the deepest view found, whose children are listed when the next name
    // fails.
    end = path.find('/', end + 1);
    UIView* next = findView(path.substr(0, end));
    if (!next) break;
    last = next;
    if (end == path.npos) return "it is not visible";
  }
  std::string names;
  if (last) {
    for (const auto& view : last->children()) names += " " + view->name();
  }
  return fmt::format("there is no such view; \"{}\" has{}", last ? last->name() : "", names.empty() ? " none" : names);
}

std::vector<double> numbers(const std::string& text, size_t count) {
  std::istringstream stream(text);
  std::vector<double> result(count);
  for (double& number : result) stream >> number;
  std::string rest;
  // Too few numbers or anything behind them gives an empty vector, which callers read as failure.
  // With a count of 2, "10 20" is good, while "10" and "10 20 x" are not.
  if (!stream || stream >> rest) return {};
  return result;
}

void press(PointerPhase phase, Point2D at, int finger = 0) {
  Stage::instance()->inject(PointerEvent{phase, finger, at.x, at.y, true});
}

}  // namespace

Script::Script(const Options& options) : options_(options) {
  read();
  // With no script and no frame limit, a run with a window or a console is left alone: no hook is
  // set, so nothing here ends it.
  if (lines_.empty() && options_.frames == 0 && (!options_.isHeadless || options_.isConsole)) return;
  hook_ = Stage::instance()->signalFrame.add(this, &Script::runFrame);
}

void Script::read() {
  if (options_.script.empty()) return;
  std::ifstream file(options_.script);
  std::string text;
  for (int number = 1; std::getline(file, text); ++number) {
    // The rest of a line from a # on is a comment, even within the text of a command. Blank lines
    // are skipped but still counted, so that errors name the line in the file.
    std::istringstream stream(text.substr(0, text.find('#')));
    Line line{number, {}, {}};
    if (!(stream >> line.command)) continue;
    std::getline(stream >> std::ws, line.rest);
    line.rest.erase(line.rest.find_last_not_of(" \t\r") + 1);
    lines_.push_back(line);
  }
  if (lines_.empty()) throw std::invalid_argument(options_.script.string() + " has no commands");
}

void Script::runFrame() {
  auto* stage = Stage::instance();
  ++frames_;
  // The frame limit comes first, so it also cuts off a script that has lines left.
  if (options_.frames > 0 && frames_ >= options_.frames) return stage->exit(0);
  if (options_.script.empty()) {
    if (options_.frames > 0 || frames_ < framesToSettle) return;
    bool isLoading = !ResourceLibrary::instance()->isCompleted() || AssetFile::instance()->getCurrentTaskCount() > 0;
    if (!isLoading || frames_ >= mostFramesToLoad) stage->exit(0);
    return;
  }
  std::erase_if(fingers_, [](Finger& finger) { return finger.move(); });
  // Commands that need no time follow one another within a single frame. A new step also gets its
  // first call in the frame that began it, which the frame counts in tap and key rely on.
  while (true) {
    if (step_) {
      if (!step_()) return;
      step_ = nullptr;
    }
    if (stage->isExiting()) return;
    if (lines_.empty()) {
      hook_.reset();
      if (options_.isHeadless) stage->exit(0);
      return;
    }
    // A copy, because pop_front destroys the original while tap and drag still name line_ when
    // they fail.
    line_ = lines_.front();
    lines_.pop_front();
    step_ = begin(line_);
  }
}

// Only logs and asks for the exit; it does not throw, so the caller still has to return a Step or
// end its own.
void Script::fail(const Line& line, const std::string& reason) {
  logError("{}:{}: {} {}: {}", options_.script.string(), line.number, line.command, line.rest, reason);
  Stage::instance()->exit(1);
}

Script::Step Script::begin(const Line& line) {
  const std::string& rest = line.rest;
  auto* stage = Stage::instance();
  if (line.command == "tap") return tap(rest);
  if (line.command == "try") {
    const auto* view = findView(rest);
    return view && view->computedVisible() ? tap(rest) : Step();
  }
  if (line.command == "drag") return drag(rest, 0);
  if (line.command == "finger") {
    // Finger 0 belongs to tap and drag. Others take the lowest free number: with 1 and 3 moving,
    // the next is 2.
    int id = 1;
    while (std::ranges::count(fingers_, id, &Finger::id) > 0) ++id;
    // A drag that failed returns an empty Step, which must not be stored, as calling it would
    // throw.
    if (auto move = drag(rest, id)) fingers_.push_back({id, std::move(move)});
    return {};
  }
  if (line.command == "quit") {
    stage->exit(0);
    return {};
  }
  if (line.command == "shot") {
    // With --shot out/last.png, "shot lobby" writes out/lobby.png.
    std::filesystem::path name = rest.ends_with(".png") ? rest : rest + ".png";
    savePicture(options_.shot.parent_path() / name);
    return {};
  }
  if (line.command == "lose") {
    GpuLayer::instance()->loseContext();
    return {};
  }
  if (line.command == "read") {
    const auto* text = dynamic_cast<const UIText*>(findView(rest));
    if (!text) fail(line, "there is no such text");
    if (text) fmt::print("{}: {}\n", text->name(), text->readable());
    std::fflush(stdout);  // whoever waits for it reads a file
    return {};
  }
  if (line.command == "type") {
    stage->injectText(rest);
    return [] { return true; };
  }
  if (line.command == "key") {
    int code = keyCode(rest);
    if (code == 0) {
      fail(line, "no such key");
      return {};
    }
    stage->inject(KeyEvent{code, true, false});
    // The key goes up in the frame after it went down, and the step ends one frame later.
    return [stage, code, frame = 0]() mutable {
      if (frame++ == 1) stage->inject(KeyEvent{code, false, false});
      return frame > 2;
    };
  }
  if (line.command == "hold") {
    const size_t space = rest.find(' ');
    const int code = keyCode(rest.substr(0, space));
    const auto time = space == std::string::npos ? std::vector<double>() : numbers(rest.substr(space), 1);
    if (code == 0 || time.empty()) {
      fail(line, "needs a key and milliseconds");
      return {};
    }
    stage->inject(KeyEvent{code, true, false});
    held_.push_back(Timers::instance()->after(static_cast<int64_t>(time[0]), [stage, code] {
      stage->inject(KeyEvent{code, false, false});
    }));
    return {};
  }
  if (line.command == "wait") {
    auto time = numbers(rest, 1);
    if (time.empty()) {
      fail(line, "needs milliseconds");
      return {};
    }
    return [pause = Pause(time[0])]() mutable { return pause.passes(); };
  }
  if (line.command == "until" || line.command == "gone") {  // is there, is there no more
    // The last blank parts the view from the time, so names in the path may contain blanks
    // themselves.
    size_t space = rest.rfind(' ');
    auto time = space == std::string::npos ? std::vector<double>() : numbers(rest.substr(space), 1);
    if (time.empty()) {
      fail(line, "needs a view and milliseconds");
      return {};
    }
    int64_t end = clockMilliseconds() + static_cast<int64_t>(time[0]);
    return [this, line, path = rest.substr(0, space), end, isWanted = line.command == "until"] {
      auto* view = findView(path);
      // A view that is missing and one that is hidden count alike, so either satisfies "gone". The
      // view is looked at before the clock, so even a time of 0 gives it one chance.
      if ((view && view->computedVisible()) == isWanted) return true;
      if (clockMilliseconds() < end) return false;
      fail(line, isWanted ? whyNot(path) : "it is still there");
      return true;
    };
  }
  if (line.command == "dismiss") {
    auto time = numbers(rest, 1);
    if (time.empty()) {
      fail(line, "needs milliseconds");
      return {};
    }
    return [stage, quiet = time[0], calm = Pause(time[0]), frame = 0]() mutable {
      auto* manager = UIViewManager::instance();
      auto* dialog = manager ? manager->topDialog() : nullptr;
      if (dialog && dialog->layer < UIViewManager::DIALOG_LAYER) dialog = nullptr;  // lets the screen be used
      // Only once it is there, and not again before it had the time to go: the screen below would hear the key.
      constexpr int pause = 5;
      // frame runs from 0 to 4: Escape goes down at 0 and up at 1, then three frames pass before
      // the next press. Once begun, the round is completed even if the dialog has gone, so the key
      // does not stay down.
      if (frame > 0 || (dialog && dialog->window())) {
        if (frame < 2) stage->inject(KeyEvent{Key::Escape, frame == 0, false});
        frame = (frame + 1) % pause;
      }
      // A reward that flashes may have a dialog behind it.
      if (dialog || !HighLights::instance().waiting.empty()) calm = Pause(quiet);
      return calm.passes();
    };
  }
  // An empty string means success, another text is the reason for failure, and no value at all
  // means that the command is unknown.
  const auto reason = Loopbacks::run(line.command, rest);
  if (reason != "") fail(line, reason.value_or("no such command"));
  return {};
}

// Down in one frame and up two frames later, as the fastest player does it.
Script::Step Script::tap(const std::string& target) {
  Point2D at;
  // Two numbers are taken as a point before the target is looked up as a view.
  if (auto place = numbers(target, 2); !place.empty()) {
    at = toPixels({place[0], place[1]});
  } else if (auto* view = findView(target); view && view->computedVisible()) {
    at = view->absCenterPos();
  } else {
    fail(line_, whyNot(target));
    return {};
  }
  press(PointerPhase::Down, at);
  return [at, frame = 0]() mutable {
    // The first call comes in the frame of the press, with frame at 0. The third call lifts the
    // finger and the fourth ends the step, so the next command starts a frame after the release.
    if (frame++ == 2) press(PointerPhase::Up, at);
    return frame > 3;
  };
}

Script::Step Script::drag(const std::string& text, int finger) {
  auto way = numbers(text, 5);
  if (way.empty()) {
    fail(line_, "needs two points and milliseconds");
    return {};
  }
  Point2D from = toPixels({way[0], way[1]});
  Point2D to = toPixels({way[2], way[3]});
  press(PointerPhase::Down, from, finger);
  // The place follows the clock, not the number of frames: from x 10 to 110 in 400 ms, it is 35
  // after 100 ms. At least 1 ms is assumed, to avoid dividing by zero, and the last event lifts
  // the finger exactly at the end point.
  return [from, to, finger, start = clockMilliseconds(), time = std::max(1.0, way[4])] {
    double share = std::min(1.0, static_cast<double>(clockMilliseconds() - start) / time);
    press(share < 1 ? PointerPhase::Move : PointerPhase::Up, from + (to - from) * share, finger);
    return share >= 1;
  };
}

void Script::savePicture(const std::filesystem::path& file) const {
  if (!writeFile(std::filesystem::absolute(file), encodePng(Stage::instance()->picture()))) {
    throw std::runtime_error("cannot write " + file.string());
  }
}

// Needs the stage to be still there, since the picture is taken from it now.
void Script::finish() const {
  if (!options_.shot.empty()) savePicture(options_.shot);
}

}  // namespace karvo
