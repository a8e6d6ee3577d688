#pragma once

#include <glm/vec2.hpp>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Application.h"
#include "base/Handle.h"

namespace karvo {

class Sound;
namespace audio {
class Track;
}

// Whose ears hear a battle: the player's own tank.
class SoundListener {
 public:
  virtual ~SoundListener() = default;
  virtual glm::dvec2 position() const = 0;           // physics units
  virtual glm::dvec2 getTurretRightDir() const = 0;  // of length 1
};

// All that the game plays, by name: a key of Sounds.def, for some sounds followed by "." and whose it is.
// Music and loops are held under their whole name and can be stopped; the rest plays to its end.
class SoundController {
 public:
#define SOUND(constant, key, file, volume, distance, weight, kind) static constexpr char constant##_DEF[] = key;
#include "engine/sound/Sounds.def"
#undef SOUND
  static constexpr char SPLIT[] = ".";

  // Null before start-up made it, and in tests that want silence.
  static SoundController* instance() { return Application::find<SoundController>(); }
  static SoundController& createInstance() { return Application::current()->create<SoundController>(); }
  // Reads the player's settings.
  SoundController();
  ~SoundController();

  // The last number chooses one of three recordings, where there are so many. A loop that plays already only
  // changes its volume and pan.
  void play(const std::string& name, double volume = 1, double pan = 0, int random = 1);
  // As the listener hears it; at most three such sounds play at once, the weightiest. False when it is out of
  // earshot.
  bool playAtPosition(const std::string& name, glm::dvec2 position, double volume = 1, bool isOwner = false);
  void stop(const std::string& name);  // all held sounds whose name contains the text
  void stopAll(const std::string& exclude = {});
  void releaseAllSound(const std::string& exclude = {});  // frees memory; nothing stops
  void pause(const std::string& name);                    // it goes on without being heard
  void resume(const std::string& name, double volume = 1, double pan = 0);
  void setMuteSound(bool mute);
  // While the game is in the background both switches are off.
  void setBackground(bool isInBackground);

  // From 0 to 1. The music follows at once, other sounds when they are played next.
  double MUSIC_VOLUME() const { return music_.volume; }
  void MUSIC_VOLUME(double volume);
  double SOUND_VOLUME() const { return effects_.volume; }
  void SOUND_VOLUME(double volume);
  // Despite their names: 1 is on, 0 is off.
  int MUSIC_MUTE() const { return music_.isOn; }
  void MUSIC_MUTE(int isOn);
  int SOUND_MUTE() const { return effects_.isOn; }
  void SOUND_MUTE(int isOn) { effects_.isOn = isOn != 0; }
  // The same switches; what plays already stays as it is.
  int MUSIC_NOT_MUTE() const { return music_.isOn; }
  void MUSIC_NOT_MUTE(int isOn) { music_.isOn = isOn != 0; }
  int SOUND_NOT_MUTE() const { return effects_.isOn; }
  void SOUND_NOT_MUTE(int isOn) { effects_.isOn = isOn != 0; }

  // Whoever it was must take itself away before it goes.
  SoundListener* followedEntity() const { return listener_; }
  void followedEntity(SoundListener* listener) { listener_ = listener; }

  // The music of a battle's end may still play in the lobby; what is named here follows it.
  bool playing_end_battle_music() const { return isBattleEnding_; }
  void playing_end_battle_music(bool isPlaying) { isBattleEnding_ = isPlaying; }
  const std::string& end_battle_next_music() const { return nextMusic_; }
  void end_battle_next_music(const std::string& name) { nextMusic_ = name; }

  // What is held under exactly that name, or null.
  std::shared_ptr<audio::Track> track(const std::string& name) const;

 private:
  struct Row;
  struct Level {
    double volume = 0.8;
    bool isOn = true;
    double value() const { return isOn ? volume : 0; }
  };
  struct Held {
    std::shared_ptr<audio::Track> track;
    Handle onComplete = {};
  };
  struct Voice {
    double weight;
    std::string name;
    std::shared_ptr<audio::Track> track;
  };

  const Row* find(std::string_view name) const;
  double volumeOf(const Row& row) const;
  std::shared_ptr<Sound> load(const Row& row, int variant);
  std::shared_ptr<audio::Track> startTrack(const Row& row, const std::string& name, double volume, double pan,
                                           int variant);
  void musicEnded(const std::string& name);
  void followLobbyMusic();

  bool isEnabled_, isSpeaking_;
  Level music_, effects_, musicBefore_, effectsBefore_;
  bool isInBackground_ = false;
  std::map<std::pair<std::string, int>, std::shared_ptr<Sound>> sounds_;  // by key and recording
  std::map<std::string, Held> held_;                                      // by whole name
  std::vector<Voice> voices_;                                             // the lightest first
  SoundListener* listener_ = nullptr;
  bool isBattleEnding_ = false;
  std::string nextMusic_;
};

}  // namespace karvo
