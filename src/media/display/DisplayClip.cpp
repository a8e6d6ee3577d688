/*
 * Moves a timeline on with each signalFrame of the stage, running the artwork and then the script
 * of a newly entered frame.
 */
#include "media/display/DisplayClip.h"

#include "media/Stage.h"

namespace karvo {

DisplayClip::DisplayClip(int totalFrames) : totalFrames_(std::max(1, totalFrames)) {
  if (auto* stage = Stage::instance()) ticking_ = stage->signalFrame.add([this] { advance(); });
}

void DisplayClip::gotoAndPlay(int frame) {
  // Set before the frame is entered, so a stop() in that frame's script has the last word.
  play();
  show(frame);
}

void DisplayClip::gotoAndStop(int frame) {
  stop();
  show(frame);
}

void DisplayClip::setArtwork(std::function<void(int)> artwork) {
  artwork_ = std::move(artwork);
  if (artwork_) artwork_(frame_);
}

void DisplayClip::setScript(int frame, std::function<void()> script) { scripts_[frame] = std::move(script); }

void DisplayClip::advance() {
  // Runs before the step, so a stop() in it already holds this frame.
  if (onTick) onTick();
  if (isPlaying_ && totalFrames_ > 1) show(frame_ == totalFrames_ ? 1 : frame_ + 1);
}

void DisplayClip::show(int frame) {
  frame = std::clamp(frame, 1, totalFrames_);
  if (frame == frame_) return;
  frame_ = frame;
  if (artwork_) artwork_(frame_);
  if (auto script = scripts_.find(frame_); script != scripts_.end()) script->second();
}

}  // namespace karvo
