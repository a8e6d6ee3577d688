#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "base/Handle.h"
#include "engine/scene/LazySignal.h"

namespace karvo {
class Sound;
class SoundChannel;
class Value;
enum class SoundLoading;
struct SoundTag;
struct SoundTransform;
}  // namespace karvo

namespace karvo::audio {

class Manager;

namespace Core {
inline constexpr double LEFT = -1, CENTER = 0, RIGHT = 1;  // of a pan

Manager& manager();
uint32_t getUid();  // 1, 2, 3 ...
// A time below 1 is a share of the whole, any other milliseconds. Throws std::invalid_argument for one below 0.
double getTime(double time, double whole);
std::string getFileExt(const std::string& path);  // in lower case, without the dot; "" for none
// Named values that the player's device keeps under an id. Writing leaves the id's other values as they are, and
// gives false where nothing could be written.
bool cookieWrite(const std::string& id, const Value& values);
Value cookieRetrieve(const std::string& id);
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
  void setName(std::string name) { name_ = std::move(name); }
  const std::shared_ptr<Sound>& snd() const { return sound_; }
  void setSnd(std::shared_ptr<Sound> sound);

  const std::string& url() const;                      // its sound's file
  const SoundTag* id3() const;                         // what that says of itself; null while it is unknown
  bool active() const { return channel_ != nullptr; }  // it plays
  bool paused() const { return isPaused_; }
  bool isBuffering() const;                                      // its sound is still being read
  size_t sizeTotal() const;                                      // bytes of its sound's file; 0 until it was read
  size_t sizeLoadedBytes() const { return sizeTotal(); }         // they come all at once
  double sizeLoaded() const { return sizeTotal() > 0 ? 1 : 0; }  // as a share
  bool loop() const { return isLooping_; }
  void setLoop(bool loop) { isLooping_ = loop; }
  bool fadeAtEnd = false;

  double duration() const;    // milliseconds; 0 until it is known
  double positionMs() const;  // 0 while it does not play
  double position() const;    // as a share of the duration
  double peakLeft() const;    // 0 to 1
  double peakRight() const;
  double peak() const { return (peakLeft() + peakRight()) / 2; }
  static constexpr double volumeUnits() { return 0; }  // nothing measures them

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
  void solo() {}  // the others play on
  void unsolo() {}
  double pan() const { return pan_; }
  // -1 left to 1 right. While it plays, only this playing has it.
  void setPan(double pan);
  double panMultiplier() const { return panMultiplier_; }
  void setPanMultiplier(double factor);  // below 0 weakens the right side, above 0 the left one
  void left(bool fade = false) { turn(Core::LEFT, fade); }
  void center(bool fade = false) { turn(Core::CENTER, fade); }
  void right(bool fade = false) { turn(Core::RIGHT, fade); }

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
  void notifyEndFadeStart() { fadeAtEndStarted_.execute(*this); }
  Signal<Track&>& soundComplete() { return soundComplete_.get("soundComplete"); }  // played to its end
  // Of its own file, in this order
  Signal<Track&>& opened() { return opened_.get("open"); }
  Signal<Track&, size_t, size_t>& progress() { return progress_.get("progress"); }  // bytes there, bytes in all
  Signal<Track&>& id3Loaded() { return id3Loaded_.get("id3"); }
  Signal<Track&>& loaded() { return loaded_.get("complete"); }
  Signal<Track&>& ioError() { return ioError_.get("ioError"); }

 private:
  Track(std::string filePath, std::string name);
  void completed();
  void loading(SoundLoading event);
  SoundTransform transform() const;
  void apply();
  void turn(double pan, bool fade);

  uint32_t uid_;
  std::string name_, path_;
  std::shared_ptr<Sound> sound_;
  std::shared_ptr<SoundChannel> channel_;
  Handle onComplete_, onLoading_;
  bool isOwnFile_ = true;
  bool isPaused_ = true;
  bool isLooping_ = false;
  bool isMuted_ = false;
  double volume_ = 1, keptVolume_ = 1, volumeMultiplier_ = 1;
  double pan_ = 0, keptPan_ = 0, panMultiplier_ = 0;
  double pausedAt_ = 0, cookieTime_ = 0;
  LazySignal<Track&> started_, volumeChanged_, panChanged_, fadeAtEndStarted_, soundComplete_;
  LazySignal<Track&> opened_, id3Loaded_, loaded_, ioError_;
  LazySignal<Track&, size_t, size_t> progress_;
};

}  // namespace karvo::audio
