/*
 * Turns sound names into playing tracks and decides how loud each one is and which may be heard. A
 * name is cut at its first "." to find its row in the table, and the row's kind says whether a
 * playing track is reused, what happens at its end and which recording is loaded. Music and loops
 * stay in held_, positioned sounds also compete for places in voices_, and loaded files are cached
 * in sounds_. Names enter held_ only after find() gave a row for them, and later lookups of held
 * names depend on that.
 */
#include "engine/sound/SoundController.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "base/Configuration.h"
#include "base/Value.h"
#include "engine/resource/LocalData.h"
#include "engine/resource/ResourcePaths.h"
#include "engine/sound/Manager.h"
#include "engine/sound/Track.h"
#include "media/sound/Sound.h"
#include "system/Random.h"

namespace karvo {

namespace {

// Bits that a row may combine. ONCE has no bit, so is(ONCE) is false for every row.
enum Kind { ONCE = 0, MUSIC = 1, LOOP = 2, VARIANTS = 4, SPOKEN = 8 };

constexpr size_t kVoices = 3;
constexpr double kInaudible = 0.01;
constexpr double kBehindTheGame = 0.2;  // how loud music goes on after it was heard once

bool contains(const std::string& text, const std::string& part) { return text.find(part) != std::string::npos; }
// The test for empty is needed because an empty text is found in every name; without it, no
// exclusion would mean that everything is spared.
bool isExcluded(const std::string& name, const std::string& exclude) {
  return !exclude.empty() && contains(name, exclude);
}

// Text that is missing or not a finite number gives the fallback; anything else is forced into 0
// to 1, so "1.7" becomes 1.
double storedNumber(const char* key, double otherwise) {
  const auto number = parseNumber(LocalData::loadString(key));
  return number && std::isfinite(*number) ? std::clamp(*number, 0.0, 1.0) : otherwise;
}

}  // namespace

struct SoundController::Row {
  std::string_view key, file;
  double volume, distance, weight;
  int kind;
  bool is(Kind one) const { return (kind & one) != 0; }
};

// The rows are static, so the pointer and the key inside it stay valid. With sound disabled every
// name gives null, which keeps play() and playAtPosition() from starting anything.
const SoundController::Row* SoundController::find(std::string_view name) const {
  static constexpr Row rows[] = {
#define SOUND(constant, key, file, volume, distance, weight, kind) {key, file, volume, distance, weight, kind},
#include "engine/sound/Sounds.def"
#undef SOUND
  };
  if (!isEnabled_) return nullptr;
  const auto* row = std::ranges::find(rows, name.substr(0, name.find(SPLIT)), &Row::key);
  return row == std::end(rows) ? nullptr : row;
}

SoundController::SoundController()
    : isEnabled_(configuration().ENABLE_SOUND),
      isSpeaking_(configuration().PACKAGE_PLATFORM == 0 || configuration().setting("force_use_sound").truth(true)) {
  // The fallback volume is the member's initial 0.8, read before the assignment. A stored switch
  // counts as on unless it is 0, and a missing one is on.
  music_ = {storedNumber(LocalData::MUSIC_VOLUME, music_.volume), storedNumber(LocalData::MUSIC_MUTE, 1) != 0};
  effects_ = {storedNumber(LocalData::SOUND_VOLUME, effects_.volume), storedNumber(LocalData::SOUND_MUTE, 1) != 0};
}

SoundController::~SoundController() = default;

double SoundController::volumeOf(const Row& row) const {
  if (row.is(SPOKEN) && !isSpeaking_) return 0;
  return row.volume * (row.is(MUSIC) ? music_ : effects_).value();
}

std::shared_ptr<Sound> SoundController::load(const Row& row, int variant) {
  std::string path = std::string(ResourcePaths::SOUND_PATH) + std::string(row.file);
  // Rows without variants use number 1 whatever was asked for, so they share one cache entry. With
  // variants, 5 becomes 3 and the path ends in "3.mp3".
  variant = row.is(VARIANTS) ? std::clamp(variant, 1, 3) : 1;
  if (row.is(VARIANTS)) path += static_cast<char>('0' + variant);
  path += ".mp3";
  auto& sound = sounds_[{std::string(row.key), variant}];
  // An entry left null by an earlier attempt is loaded again here.
  if (!sound) sound = SoundMixer::instance().load(path);
  return sound;
}

void SoundController::play(const std::string& name, double volume, double pan, int random) {
  const auto* row = find(name);
  if (row && volume != 0) startTrack(*row, name, volume, pan, random);
}

std::shared_ptr<audio::Track> SoundController::startTrack(const Row& row, const std::string& name, double volume,
                                                          double pan, int variant) {
  std::shared_ptr<audio::Track> track;
  // Only loops are looked up for reuse; other sounds get a new track on each call.
  if (row.is(LOOP)) track = this->track(name);
  const bool isNew = !track;
  if (isNew) {
    if (row.is(MUSIC)) {
      stop(name);
      SoundMixer::instance().trim();  // the music before this one
    }
    track = audio::Track::create();
    track->setSnd(load(row, variant));
    track->setLoop(row.is(LOOP));
  }
  const double loudness = volume * volumeOf(row);
  // A playing loop ignores a change of 0.01 or less, so 0.500 to 0.505 leaves it alone. For a new
  // track the volume and pan must come before start(), which begins from the kept values.
  if (isNew || std::abs(loudness - track->volume()) > kInaudible) track->volume(loudness);
  track->setPan(pan);

  if (row.is(MUSIC)) {
    if (name == END_BATTLE_DEF) {
      isBattleEnding_ = true;
      // A follower named for an earlier ending must not come after this one.
      nextMusic_.clear();
    }
    // The handler has its own copy of the name, as it runs long after this call has returned.
    held_[name] = {track, track->soundComplete().add([this, name](audio::Track&) { musicEnded(name); })};
  } else if (isNew && row.is(LOOP)) {
    held_[name] = {track};
  }
  if (!track->active()) track->start();
  return track;
}

void SoundController::musicEnded(const std::string& name) {
  const auto held = held_.find(name);
  if (held == held_.end()) return;
  // Moving the entry out keeps the handle of the handler now running, which owns the text behind
  // `name`, until this function returns.
  const auto ended = std::move(held->second);
  if (name == END_BATTLE_DEF) {
    held_.erase(held);
    isBattleEnding_ = false;
    if (!nextMusic_.empty()) play(nextMusic_);
    return;
  }
  // The new entry has no completion handle, so the quiet repeat does not lead back here.
  held->second = {ended.track};
  ended.track->setLoop(true);
  // With a row volume of 1 and the music at 0.8 this gives 0.16. Starting the track from inside
  // its own completion signal changes its channel, by which Track::completed() sees that it must
  // not go on to clear it.
  ended.track->volume(volumeOf(*find(name)) * kBehindTheGame);
  ended.track->start();
}

bool SoundController::playAtPosition(const std::string& name, glm::dvec2 position, double volume, bool isOwner) {
  const auto* row = find(name);
  if (!row) return true;
  if (!listener_ || row->distance <= 0) {
    play(name);
    return true;
  }
  const glm::dvec2 offset = position - listener_->position();
  const double length = glm::length(offset);
  // Written as a negation so that a position that is not a number counts as out of earshot.
  if (!(length < row->distance)) return false;
  // Falls evenly from 1 at the listener to 0 at the row's distance: 25 of 100 units away gives
  // 0.75.
  const double nearness = (row->distance - length) / row->distance;

  // The sound's own earlier place goes first, so that it is weighed anew and not against itself.
  std::erase_if(voices_, [&](const Voice& voice) { return voice.name == name || !voice.track->active(); });
  // What nobody hears takes nobody's place.
  if (nearness * volume * volumeOf(*row) < kInaudible) {
    pause(name);
    return true;
  }
  // A row weight of 2 and volume of 0.8 at nearness 0.75 make 2.6, or 3.6 for the owner.
  const double weight = row->weight + nearness * row->volume + (isOwner ? 1 : 0);
  // The front is the lightest, and a newcomer of equal weight loses to it. If the front is not a
  // held sound, nothing is removed and the list grows past three until some have ended.
  if (voices_.size() >= kVoices) {
    if (weight <= voices_.front().weight) {
      pause(name);
      return true;
    }
    // Only loops can be cut off; anything else ends by itself soon.
    if (const auto lightest = held_.find(voices_.front().name); lightest != held_.end()) {
      lightest->second.track->clear();
      held_.erase(lightest);
      voices_.erase(voices_.begin());
    }
  }
  // The sideways share of the direction: an offset of (3, 4) with right at (1, 0) gives 0.6,
  // straight ahead or behind gives 0. At length 0 the division has no meaning, so the sound is
  // centred.
  const double pan = length > 0 ? glm::dot(listener_->getTurretRightDir(), offset / length) : 0;
  auto* random = Random::instance();
  // Only a bare key draws a random recording; a name with a suffix gets the first one.
  const int variant = row->is(VARIANTS) && name == row->key && random ? 1 + random->below(3) : 1;
  auto track = startTrack(*row, name, nearness * volume, pan, variant);
  // Keeps the order that the front lookup above depends on; among equals the older stands nearer
  // the front.
  const auto place = std::ranges::upper_bound(voices_, weight, {}, &Voice::weight);
  voices_.insert(place, Voice{weight, name, std::move(track)});
  return true;
}

std::shared_ptr<audio::Track> SoundController::track(const std::string& name) const {
  const auto held = held_.find(name);
  return held == held_.end() ? nullptr : held->second.track;
}

// Clearing a track does not signal its completion, so musicEnded() does not run. Voices with
// longer names that contain the text are inactive by then, and the next playAtPosition() drops
// them.
void SoundController::stop(const std::string& name) {
  std::erase_if(held_, [&](const auto& held) {
    if (!contains(held.first, name)) return false;
    held.second.track->clear();
    return true;
  });
  std::erase_if(voices_, [&](const Voice& voice) { return voice.name == name; });
}

void SoundController::stopAll(const std::string& exclude) {
  std::erase_if(held_, [&](const auto& held) {
    if (isExcluded(held.first, exclude)) return false;
    held.second.track->clear();
    if (held.first == END_BATTLE_DEF) isBattleEnding_ = false;  // nothing follows what was cut off
    // Loops and music are large, and it may be long before they play again.
    const std::string_view key = find(held.first)->key;
    // Drops all recordings of the key. Another held track with the same key still has its own
    // reference to its sound.
    std::erase_if(sounds_, [key](const auto& sound) { return sound.first.first == key; });
    return true;
  });
  SoundMixer::instance().trim();
}

void SoundController::releaseAllSound(const std::string& exclude) {
  audio::Manager::instance().clear(exclude);
  std::erase_if(sounds_, [&](const auto& sound) { return !isExcluded(sound.first.first, exclude); });
  SoundMixer::instance().trim();
}

// Uses the lasting volume, so a restart stays silent as well. The earlier loudness is not stored;
// resume() works it out again.
void SoundController::pause(const std::string& name) {
  if (auto held = track(name)) held->volume(0);
}

void SoundController::resume(const std::string& name, double volume, double pan) {
  auto held = track(name);
  const auto* row = find(name);
  if (!held || !row) return play(name, volume, pan);
  held->volume(volume * volumeOf(*row));
  held->setPan(pan);
}

void SoundController::setMuteSound(bool mute) {
  // One-shot sounds are not held, so they keep their volume.
  for (auto& [name, held] : held_) held.track->volume(mute ? 0 : volumeOf(*find(name)));
}

void SoundController::setBackground(bool isInBackground) {
  // A repeated call would otherwise save the switches that are already off as the ones to restore.
  if (isInBackground == isInBackground_) return;
  isInBackground_ = isInBackground;
  if (isInBackground) {
    musicBefore_ = music_;
    effectsBefore_ = effects_;
    music_.isOn = effects_.isOn = false;
  } else {
    // Only the switches come back, so a volume set while in the background survives. They must be
    // back before setMuteSound() asks for the loudness.
    music_.isOn = musicBefore_.isOn;
    effects_.isOn = effectsBefore_.isOn;
  }
  setMuteSound(isInBackground);
}

// Only this one held track is adjusted at once; other music takes the new level when it is next
// started.
void SoundController::followLobbyMusic() {
  if (auto held = track(MAIN_BGM_DEF)) held->volume(volumeOf(*find(MAIN_BGM_DEF)));
}

void SoundController::MUSIC_VOLUME(double volume) {
  music_.volume = std::clamp(volume, 0.0, 1.0);
  followLobbyMusic();
}

void SoundController::MUSIC_MUTE(int isOn) {
  music_.isOn = isOn != 0;
  followLobbyMusic();
}

void SoundController::SOUND_VOLUME(double volume) { effects_.volume = std::clamp(volume, 0.0, 1.0); }

}  // namespace karvo
