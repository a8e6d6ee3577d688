#pragma once

#include <deque>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "base/Handle.h"
#include "entry/Options.h"
#include "media/display/Geometry2D.h"

namespace karvo {

// Plays the player: taps, keys and waits, one command a line, and ends runs that have no player.
//
//   tap VIEW | tap X Y      names from the window down, "main/scrollbar/button", or design units
//   try VIEW                taps it if it is there
//   drag X Y X Y MS
//   finger X Y X Y MS       a drag by another finger; the script goes on meanwhile
//   key NAME
//   hold KEY MS             the script goes on meanwhile
//   type TEXT
//   wait MS
//   until VIEW MS           the run fails when the view is not visible by then
//   dismiss MS              closes dialogs and pop-ups until none has come for so long
//   shot NAME               a picture beside that of --shot
//   lose                    all that is on the GPU, as after its reset
//   read VIEW               prints what a text shows, behind the view's name
//   status, answer, deactivate, activate    the device's services, see Loopbacks
//   quit
class Script {
 public:
  explicit Script(const Options& options);
  // Writes the picture of --shot.
  void finish() const;

 private:
  struct Line {
    int number = 0;
    std::string command;
    std::string rest;
  };
  // Does one frame's part; true when it is over.
  using Step = std::function<bool()>;

  void read();
  void runFrame();
  Step begin(const Line& line);
  Step tap(const std::string& target);
  Step drag(const std::string& text, int finger);
  void fail(const Line& line, const std::string& reason);
  void savePicture(const std::filesystem::path& file) const;

  const Options& options_;
  std::deque<Line> lines_;
  Line line_;
  Step step_;
  int frames_ = 0;
  Handle hook_;
  std::vector<Handle> held_;  // keys, until they are let go
  struct Finger {
    int id;
    Step move;
  };
  std::vector<Finger> fingers_;  // that still move
};

}  // namespace karvo
