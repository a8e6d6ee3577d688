#pragma once

#include <functional>
#include <map>

#include "base/Handle.h"
#include "media/display/DisplayNode.h"

namespace karvo {

// A group with a timeline of numbered frames, from 1. It plays from the moment it is made, one frame with
// each frame of the stage, shown or not, and begins anew after the last.
class DisplayClip : public DisplayGroup {
 public:
  explicit DisplayClip(int totalFrames);

  int totalFrames() const { return totalFrames_; }
  int currentFrame() const { return frame_; }
  bool isPlaying() const { return isPlaying_; }
  void play() { isPlaying_ = true; }
  void stop() { isPlaying_ = false; }
  // Frames outside the timeline become its first or last.
  void gotoAndPlay(int frame);
  void gotoAndStop(int frame);

  // Places the children for a frame; called at once and whenever another frame shows.
  void setArtwork(std::function<void(int frame)> artwork);
  // Runs each time the frame is entered.
  void setScript(int frame, std::function<void()> script);
  // Runs with every frame of the stage while the clip exists, playing or not.
  std::function<void()> onTick;

  void advance();

 private:
  void show(int frame);

  int totalFrames_;
  int frame_ = 1;
  bool isPlaying_ = true;
  std::function<void(int)> artwork_;
  std::map<int, std::function<void()>> scripts_;
  Handle ticking_;
};

}  // namespace karvo
