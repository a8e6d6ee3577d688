#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string_view>

#include "base/Handle.h"

namespace karvo::audio {

class Track;

// How long fades take unless somebody says otherwise, in milliseconds.
namespace Mixer {
inline constexpr double DURATION_DEFAULT = 333;
inline constexpr double DURATION_TRANSITIONS = 2000;
inline constexpr double DURATION_PLAYBACK_FADE = 1000;
inline constexpr double DURATION_MUTE_FADE = 500;
inline constexpr double DURATION_PAN_FADE = 2000;
}  // namespace Mixer

// One timed change of a volume or a pan.
struct Fade {
  double timestamp = 0;  // when it began
  double t = 0;          // how long it takes
  double s = 0;          // from
  double e = 0;          // to
  bool k = false;        // the track keeps its values
  std::function<void()> callback = {};
  bool oE = false;  // the one at a track's end
  bool over = false;

  double getCurrentValue(double now);
};

// Keeps the tracks that play and moves their fades on, every 50 ms. A track that has ended and that nobody
// else holds is let go.
class Manager {
 public:
  static Manager& instance();  // made on first use
  Manager();

  void add(std::shared_ptr<Track> track);
  void remove(uint32_t uid) { items_.erase(uid); }
  // Forgets the tracks whose number does not contain the text. They play on, but their fades stand still.
  void clear(std::string_view exclude = {});
  std::shared_ptr<Track> getItemById(uint32_t uid) const;
  size_t size() const { return items_.size(); }

  // Sets the start value at once. An earlier fade goes, and its callback never runs.
  void volumeTo(uint32_t uid, double duration, double start, double end, bool keep,
                std::function<void()> callback = {});
  void panTo(uint32_t uid, double duration, double start, double end, bool keep);
  void volumeToDone(uint32_t uid);
  void panToDone(uint32_t uid);
  void killVolumeTo(uint32_t uid);

 private:
  struct Item {
    std::shared_ptr<Track> track;
    std::optional<Fade> volume, pan;
  };

  Item* find(uint32_t uid);
  void tick();
  void tick(uint32_t uid, double now);

  std::map<uint32_t, Item> items_;
  Handle clock_;
};

}  // namespace karvo::audio
