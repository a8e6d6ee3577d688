#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/LazySignal.h"
#include "framework/utils/Handle.h"

namespace karvo {
class Sound;
class SoundChannel;
struct SoundTransform;
}  // namespace karvo

namespace karvo::audio {

namespace Core {
// A time below 1 is a share of the whole, any other milliseconds. Throws std::invalid_argument for one below 0.
double getTime(double time, double whole);
std::string getFileExt(const std::string& path);  // in lower case, without the dot; "" for none
}  // namespace Core

// A sound with a loudness and a place of its own, which it keeps from one playing to the next. The manager holds
// it while it plays. It plays what `setSnd` gave it or, without that, the file that it was made for.
class Track : public std::enable_shared_from_this<Track> {
 public:
  static std::shared_ptr<Track> create(std::string filePath = {}, std::string name = {});
  ~Track();
  Track(const Track&) = delete;
  Track& operator=(const Track&) = delete;

  uint32_t uid() const { return uid_; }
  const std::string& name() const { return name_; }
  const std::string& url() const { return path_; }  // of its own file
  void setName(std::string name) { name_ = std::move(name); }
  const std::shared_ptr<Sound>& snd() const { return sound_; }
  void setSnd(std::shared_ptr<Sound> sound);

  bool active() const { return channel_ != nullptr; }  // it plays
  bool paused() const { return isPaused_; }
  bool isBuffering() const;  // its sound is still being read
  size_t sizeTotal() const;  // bytes of its sound's file; 0 until it was read
  size_t sizeLoadedBytes() const { return isBuffering() ? 0 : sizeTotal(); }
  double sizeLoaded() const { return sizeLoadedBytes() > 0 ? 1 : 0; }  // as a share; files are decoded as a whole
  bool loop() const { return isLooping_; }
  void setLoop(bool loop) { isLooping_ = loop; }
  bool fadeAtEnd = false;

  double duration() const;    // milliseconds; 0 until it is known
  double positionMs() const;  // 0 while it does not play
  double position() const;    // as a share of the duration
  double peakLeft() const;    // 0 to 1
  double peakRight() const;
  double peak() const { return (peakLeft() + peakRight()) / 2; }

  // Milliseconds; a time between 0 and 1 is as good as the beginning. Throws for one below 0.
  void start(bool fadeIn = false, double startTime = 0, bool useStartTimeFromCookie = false);
  void stop(bool fadeOut = false);
  void clear();  // at once, with its fades
  void pause(bool fadeOut = false);
  void resume(bool fadeIn = false);
  void togglePause(bool fade = false) { isPaused_ ? resume(fade) : pause(fade); }

  double volume() const { return volume_; }
  void volume(double lasting);       // 0 to 1; the next start has it too
  void setVolume(double momentary);  // until the next start
  double volumeMultiplier() const { return volumeMultiplier_; }
  void setVolumeMultiplier(double factor);
  void mute(bool fadeOut = false);
  void unmute(bool fadeIn = false);
  void toggleMute(bool fade = false) { isMuted_ ? unmute(fade) : mute(fade); }
  double pan() const { return pan_; }
  // -1 left to 1 right. While it plays, only this playing has it.
  void setPan(double pan);
  double panMultiplier() const { return panMultiplier_; }
  void setPanMultiplier(double factor);  // below 0 weakens the right side, above 0 the left one
  void left(bool fade = false) { turn(-1, fade); }
  void center(bool fade = false) { turn(0, fade); }
  void right(bool fade = false) { turn(1, fade); }

  // What is left out is the present value, or the usual time.
  void volumeTo(std::optional<double> time = {}, std::optional<double> end = {}, std::optional<double> start = {},
                bool keepChanges = true, std::function<void()> callback = {});
  void panTo(std::optional<double> time = {}, std::optional<double> end = {}, std::optional<double> start = {},
             bool keepChanges = true);
  // This one ends while the other one begins.
  void crossfade(Track& target, std::optional<double> time = {});

  // Keeps volume, pan and position on the player's device; false where it could not be written.
  bool cookieWrite(const std::string& id) const;
  void cookieRetrieve(const std::string& id);

  Signal<Track&>& started() { return started_.get("AudioEvents.START"); }
  Signal<Track&>& volumeChanged() { return volumeChanged_.get("AudioEvents.VOLUME_CHANGE"); }
  Signal<Track&>& panChanged() { return panChanged_.get("AudioEvents.PAN_CHANGE"); }
  Signal<Track&>& fadeAtEndStarted() { return fadeAtEndStarted_.get("AudioEvents.FADE_AT_END_STARTED"); }
  Signal<Track&>& soundComplete() { return soundComplete_.get("soundComplete"); }  // played to its end
  Signal<Track&>& loaded() { return loaded_.get("complete"); }                     // its own file
  Signal<Track&>& ioError() { return ioError_.get("ioError"); }

 private:
  Track(std::string filePath, std::string name);
  void completed();
  SoundTransform transform() const;
  void apply();
  void turn(double pan, bool fade);

  uint32_t uid_;
  std::string name_, path_;
  std::shared_ptr<Sound> sound_;
  std::shared_ptr<SoundChannel> channel_;
  Handle onComplete_, onLoaded_;
  bool isOwnFile_ = true;
  bool isPaused_ = true;
  bool isLooping_ = false;
  bool isMuted_ = false;
  double volume_ = 1, keptVolume_ = 1, volumeMultiplier_ = 1;
  double pan_ = 0, keptPan_ = 0, panMultiplier_ = 0;
  double pausedAt_ = 0, cookieTime_ = 0;
  LazySignal<Track&> started_, volumeChanged_, panChanged_, fadeAtEndStarted_, soundComplete_, loaded_, ioError_;
};

}  // namespace karvo::audio
