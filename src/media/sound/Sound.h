#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/Handle.h"
#include "base/Signal.h"
#include "system/ByteArray.h"

namespace karvo {

struct SoundData;
struct SoundTag;
struct SoundVoice;

// How a channel's two sides reach the two speakers.
struct SoundTransform {
  double volume = 1;
  double leftToLeft = 1;
  double leftToRight = 0;
  double rightToRight = 1;
  double rightToLeft = 0;

  // -1 is left, 1 is right. Sets the four factors: both sides keep their power, and none crosses over.
  double pan() const;
  void setPan(double pan);
  bool operator==(const SoundTransform&) const = default;
};

// One playing of a sound. It goes on when the object is dropped; stop() ends it, without a signal.
class SoundChannel {
 public:
  explicit SoundChannel(std::shared_ptr<SoundVoice> voice);
  ~SoundChannel();

  void stop();
  bool isPlaying() const;
  double position() const;  // milliseconds into the sound
  double leftPeak() const;  // 0 to 1, of what was heard last
  double rightPeak() const;
  const SoundTransform& transform() const { return transform_; }
  void setTransform(const SoundTransform& transform);

  Signal<> signalComplete{"SoundChannel.complete"};

 private:
  friend class Sound;
  std::shared_ptr<SoundVoice> voice_;
  SoundTransform transform_;
};

// What becomes of a sound that is being read, in this order.
enum class SoundLoading {
  Open,      // there is such a file
  Progress,  // its bytes have come
  Id3,       // so has its tag, if it has one
  Complete,  // the end, or:
  IoError,
};

// A sound that can be played at once, while it is still being read.
class Sound {
 public:
  explicit Sound(std::shared_ptr<SoundData> data, std::string url = {});

  // Null when every channel is taken, or when the sound cannot be read. A loop count of 0 or 1 plays it once.
  std::shared_ptr<SoundChannel> play(double startMilliseconds = 0, int loops = 0, const SoundTransform& transform = {});

  const std::string& url() const { return url_; }  // the name it was loaded by; "" for given bytes
  double length() const;                           // milliseconds; of what is known so far
  size_t fileSize() const;                         // bytes; 0 until it was read
  const SoundTag* id3() const;                     // null until it was read, and for a file without one
  bool isLoaded() const;                           // whole, or failed
  bool hasFailed() const;
  // Tells all of it, also of a sound that is loaded already, but never inside the call.
  [[nodiscard]] Handle whileLoading(std::function<void(SoundLoading event)> callback);

 private:
  std::shared_ptr<SoundData> data_;
  std::string url_;
};

// All sounds of the game and the device they are heard from.
class SoundMixer {
 public:
  static constexpr int kChannels = 32;
  static constexpr int kRate = 44100;
  enum class Output {
    Device,  // what SDL_AUDIODRIVER names, or the best there is
    Clock,   // none: time passes with the Clock, the same way in every run
  };

  // Made on first use.
  static SoundMixer& instance();
  explicit SoundMixer(Output output = Output::Device);
  ~SoundMixer();

  // An MP3 that was downloaded or came with the game, such as "assets/sound/BGM.mp3". It is decoded once, off the
  // frame's thread, and kept; every call gives a new Sound over the same data.
  std::shared_ptr<Sound> load(const std::string& name);
  std::shared_ptr<Sound> decode(Bytes mp3);
  // Forgets what no Sound uses.
  void trim();

  int playing() const;
  // Interleaved left and right, -1 to 1. The device calls it.
  void mix(float* samples, int frames);
  // Raises what has become due; the stage calls it every frame.
  void deliver();

 private:
  friend class Sound;
  struct State;
  std::shared_ptr<State> state_;
};

}  // namespace karvo
