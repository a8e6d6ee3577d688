/*
 * Moves the volume and pan fades of registered tracks along and drops tracks that have ended.
 * Fades sit beside their track in one map keyed by uid. A timer calls tick(), which walks a copy
 * of the uids, writes each fade's present value into its track and then sweeps out what nobody
 * else holds. Track listeners and fade callbacks run inside that walk, so an Item pointer has to
 * be looked up again after them.
 */
#include "engine/sound/Manager.h"

#include <fmt/format.h>

#include <vector>

#include "base/Application.h"
#include "engine/sound/Track.h"
#include "system/Clock.h"
#include "system/Timers.h"

namespace karvo::audio {

namespace {
double timeNow() { return static_cast<double>(clockMilliseconds()); }
}  // namespace

// Linear from s to e, except that the first 10 ms give s. With s 1, e 0 and t 2000, 500 ms give
// 0.75. From t on it sets over and gives exactly e, so a t of 0 is never divided by.
double Fade::getCurrentValue(double now) {
  const double elapsed = now - timestamp;
  if (elapsed < 10) return s;
  if (elapsed < t) return s + (e - s) * elapsed / t;
  over = true;
  return e;
}

Manager& Manager::instance() { return Application::current()->ensure<Manager>(); }

Manager::Manager() {
  // Without timers nothing ticks: fades stay at their start value and ended tracks stay in the
  // map.
  if (auto* timers = Timers::instance()) clock_ = timers->every(50, [this] { tick(); });
}

void Manager::add(std::shared_ptr<Track> track) {
  const uint32_t uid = track->uid();
  items_[uid].track = std::move(track);
}

void Manager::clear(std::string_view exclude) {
  std::erase_if(items_, [&](const auto& item) {
    return exclude.empty() || fmt::format("{}", item.first).find(exclude) == std::string::npos;
  });
}

Manager::Item* Manager::find(uint32_t uid) {
  const auto found = items_.find(uid);
  return found == items_.end() ? nullptr : &found->second;
}

std::shared_ptr<Track> Manager::getItemById(uint32_t uid) const {
  const auto found = items_.find(uid);
  return found == items_.end() ? nullptr : found->second.track;
}

void Manager::volumeTo(uint32_t uid, double duration, double start, double end, bool keep,
                       std::function<void()> callback) {
  auto* item = find(uid);
  if (!item) return;
  item->volume = Fade{timeNow(), duration, start, end, keep, std::move(callback)};
  keep ? item->track->volume(start) : item->track->setVolume(start);
}

void Manager::panTo(uint32_t uid, double duration, double start, double end, bool keep) {
  auto* item = find(uid);
  if (!item) return;
  item->pan = Fade{timeNow(), duration, start, end, keep};
  item->track->setPan(start);
}

void Manager::volumeToDone(uint32_t uid) {
  auto* item = find(uid);
  if (!item || !item->volume) return;
  // The callback may begin the next fade.
  const auto callback = std::move(item->volume->callback);
  // The function was moved to a local first, so it outlives this reset and any Track::clear() that
  // it calls itself.
  item->volume.reset();
  if (callback) callback();
}

void Manager::panToDone(uint32_t uid) {
  if (auto* item = find(uid)) item->pan.reset();
}

void Manager::killVolumeTo(uint32_t uid) {
  if (auto* item = find(uid)) item->volume.reset();
}

void Manager::tick() {
  const double now = timeNow();
  std::vector<uint32_t> uids;
  for (const auto& [uid, item] : items_) uids.push_back(uid);
  // What listens to a track may add and remove others.
  for (const uint32_t uid : uids) tick(uid, now);
  // A use count of 1 is the map's own reference. A track that was created but not started goes
  // too, unless its maker still holds it.
  std::erase_if(items_, [](const auto& item) {
    const auto& track = item.second.track;
    return !track->active() && track.use_count() == 1;
  });
}

void Manager::tick(uint32_t uid, double now) {
  auto* item = find(uid);
  if (!item || !item->track->active()) return;
  const auto track = item->track;

  const double duration = track->duration();
  const bool isEnding = item->volume && item->volume->oE;
  // A track of 180000 ms begins its end fade at 178000; one shorter than 2000 ms begins it on its
  // first active tick. A duration of 0 means that the length is not known yet.
  if (track->fadeAtEnd && duration > 0 && !isEnding && track->positionMs() >= duration - Mixer::DURATION_TRANSITIONS) {
    item->volume = Fade{
        now, Mixer::DURATION_TRANSITIONS, track->volume(), 0, false, [track = track.get()] { track->clear(); }, true};
    track->notifyEndFadeStart();
    item = find(uid);
  }
  if (item && item->volume) {
    const double value = item->volume->getCurrentValue(now);
    // Read before the track is touched, because its listeners may replace this fade or remove the
    // entry.
    const bool isOver = item->volume->over;
    item->volume->k ? track->volume(value) : track->setVolume(value);
    if (isOver) volumeToDone(uid);
    item = find(uid);
  }
  if (item && item->pan) {
    const double value = item->pan->getCurrentValue(now);
    const bool isOver = item->pan->over;
    track->setPan(value);
    if (isOver) panToDone(uid);
  }
}

}  // namespace karvo::audio
