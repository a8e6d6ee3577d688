/*
 * Plays one sound through one channel at a time and carries volume and pan from one playing to the
 * next. start() opens a channel from the kept values; its end leads to completed(), which restarts
 * a loop or clears the track. Fades are handed to the Manager under the track's uid, and its ticks
 * come back through the volume and pan setters. Listeners run inside these calls and may start,
 * clear or release the track.
 */
#include "engine/sound/Track.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <cmath>
#include <stdexcept>

#include "base/Application.h"
#include "base/Value.h"
#include "engine/resource/LocalData.h"
#include "engine/sound/Manager.h"
#include "media/sound/Sound.h"
#include "system/Json.h"

namespace karvo::audio {

namespace {

// Kept in the current application and raised before use, so the first uid is 1.
struct Numbers {
  uint32_t last = 0;
};

constexpr int kEndless = 2147483647;

}  // namespace

Manager& Core::manager() { return Manager::instance(); }

uint32_t Core::getUid() { return ++Application::current()->ensure<Numbers>().last; }

// With a whole of 4000, 0.5 gives 2000, while 1 is already one millisecond.
double Core::getTime(double time, double whole) {
  if (time < 0) throw std::invalid_argument("Invalid time format (time < 0)");
  return time < 1 ? time * whole : time;
}

// Anything but letters, digits and "_" after the last dot gives "": "a.MP3" is "mp3", but
// "a.mp3?x" and "dir.v1/file" have no ending.
std::string Core::getFileExt(const std::string& path) {
  const auto dot = path.rfind('.');
  std::string ending = dot == path.npos ? "" : path.substr(dot + 1);
  const auto isWord = [](unsigned char c) { return std::isalnum(c) || c == '_'; };
  if (!std::all_of(ending.begin(), ending.end(), isWord)) return {};
  for (char& c : ending) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
  return ending;
}

// Reads, merges and writes back the whole text; text that cannot be parsed counts as empty and is
// replaced.
bool Core::cookieWrite(const std::string& id, const Value& values) {
  Value all = cookieRetrieve(id);
  for (const auto& [name, value] : values.object()) all.set(name, value);
  return LocalData::saveString(id, writeJson(all));
}

Value Core::cookieRetrieve(const std::string& id) { return parseJson(LocalData::loadString(id)).value_or(Value()); }

std::shared_ptr<Track> Track::create(std::string filePath, std::string name) {
  // The constructor is private, out of reach of std::make_shared. The caller must hold the result
  // until it has started, or the manager's next tick drops it.
  std::shared_ptr<Track> track(new Track(std::move(filePath), std::move(name)));
  Manager::instance().add(track);
  return track;
}

Track::Track(std::string filePath, std::string name)
    : uid_(Core::getUid()), name_(std::move(name)), path_(std::move(filePath)) {
  if (name_.empty()) name_ = fmt::format("{}", uid_);
}

Track::~Track() = default;

// Takes effect at the next start(); a channel already open plays on. Null returns the track to its
// own file.
void Track::setSnd(std::shared_ptr<Sound> sound) {
  sound_ = std::move(sound);
  isOwnFile_ = !sound_;
}

const std::string& Track::url() const { return sound_ ? sound_->url() : path_; }
const SoundTag* Track::id3() const { return sound_ ? sound_->id3() : nullptr; }
bool Track::isBuffering() const { return sound_ && !sound_->isLoaded(); }
size_t Track::sizeTotal() const { return sound_ ? sound_->fileSize() : 0; }
double Track::duration() const { return sound_ && sound_->isLoaded() ? sound_->length() : 0; }
double Track::positionMs() const { return channel_ ? channel_->position() : 0; }
double Track::position() const {
  const double whole = duration();
  return whole > 0 ? positionMs() / whole : 0;
}
double Track::peakLeft() const { return channel_ ? channel_->leftPeak() : 0; }
double Track::peakRight() const { return channel_ ? channel_->rightPeak() : 0; }

void Track::start(bool fadeIn, double startTime, bool useStartTimeFromCookie) {
  // Comes first because it may throw, and then the present playing is still untouched.
  const double from = Core::getTime(useStartTimeFromCookie ? cookieTime_ : startTime, 1);
  isPaused_ = false;
  if (channel_) channel_->stop();
  channel_ = nullptr;
  if (isOwnFile_ && !path_.empty()) {
    // clear() lets go of an own file's sound, so each start asks the mixer for it again.
    sound_ = SoundMixer::instance().load(path_);
    onLoading_ = sound_->whileLoading([this](SoundLoading event) { loading(event); });
  }
  volume_ = fadeIn ? 0 : keptVolume_;
  pan_ = keptPan_;
  // A given sound repeats within its channel. An own file plays once, and completed() starts it
  // again when looping.
  if (sound_) channel_ = sound_->play(from, isLooping_ && !isOwnFile_ ? kEndless : 0, transform());
  if (channel_) onComplete_ = channel_->signalComplete.add([this] { completed(); });
  volumeChanged_.execute(*this);
  panChanged_.execute(*this);
  // Must not keep its changes: the start value of 0 would overwrite keptVolume_, the very volume
  // it should reach.
  if (fadeIn) volumeTo(Mixer::DURATION_PLAYBACK_FADE, keptVolume_, 0, false);
  started_.execute(*this);
}

void Track::loading(SoundLoading event) {
  // A listener may drop the last other reference to the track while its signal is still running.
  const auto alive = shared_from_this();
  switch (event) {
    case SoundLoading::Open:
      return opened_.execute(*this);
    case SoundLoading::Progress:
      return progress_.execute(*this, sizeLoadedBytes(), sizeTotal());
    case SoundLoading::Id3:
      return id3Loaded_.execute(*this);
    case SoundLoading::Complete:
      return loaded_.execute(*this);
    case SoundLoading::IoError:
      return ioError_.execute(*this);
  }
}

void Track::completed() {
  // Whoever hears of the end may let go of the track, or start it again.
  const auto alive = shared_from_this();
  const auto ended = channel_;
  // An end fade that is not quite through would otherwise go on into the next playing.
  if (fadeAtEnd) Manager::instance().killVolumeTo(uid_);
  soundComplete_.execute(*this);
  // A different channel means that a listener has started or cleared the track, and going on would
  // undo that.
  if (channel_ != ended) return;
  // An ended track counts as paused at 0, so resume() plays it from the beginning.
  isPaused_ = true;
  if (isLooping_) return start();
  pausedAt_ = 0;
  clear();
}

void Track::stop(bool fadeOut) {
  if (!active()) return;
  if (!fadeOut) return clear();
  // The fade leaves keptVolume_ alone, so the next start is as loud as before.
  volumeTo(Mixer::DURATION_PLAYBACK_FADE, 0, {}, false, [this] { clear(); });
}

void Track::clear() {
  // The completion handle goes before the channel is stopped, so that stopping cannot be taken for
  // the sound's end.
  onComplete_.reset();
  onLoading_.reset();
  if (channel_) channel_->stop();
  channel_ = nullptr;
  if (isOwnFile_) sound_ = nullptr;
  auto& manager = Manager::instance();
  manager.killVolumeTo(uid_);
  manager.panToDone(uid_);
}

void Track::pause(bool fadeOut) {
  if (isPaused_ || !active()) return;
  isPaused_ = true;
  // Read before stop(), after which there is no channel and the position is 0. With a fade this is
  // where the fade began, so resuming repeats that stretch.
  pausedAt_ = positionMs();
  stop(fadeOut);
}

void Track::resume(bool fadeIn) {
  if (isPaused_) start(fadeIn, pausedAt_);
}

void Track::volume(double lasting) {
  setVolume(lasting);
  // Takes the value after setVolume() has limited it, so 1.5 is kept as 1.
  keptVolume_ = volume_;
}

void Track::setVolume(double momentary) {
  // std::clamp would let a value that is not a number through, hence the test; such a value means
  // silence.
  volume_ = std::isfinite(momentary) ? std::clamp(momentary, 0.0, 1.0) : 0;
  apply();
  volumeChanged_.execute(*this);
}

void Track::setVolumeMultiplier(double factor) {
  volumeMultiplier_ = factor;
  // Setting the same volume again sends the new product to the channel and tells the listeners.
  // volume() does not include the factor.
  setVolume(volume_);
}

void Track::mute(bool fadeOut) {
  if (isMuted_) return;
  isMuted_ = true;
  // Both ways change only the momentary volume, so unmute() can return to keptVolume_.
  fadeOut ? volumeTo(Mixer::DURATION_MUTE_FADE, 0, {}, false) : setVolume(0);
}

void Track::unmute(bool fadeIn) {
  if (!isMuted_) return;
  isMuted_ = false;
  fadeIn ? volumeTo(Mixer::DURATION_MUTE_FADE, keptVolume_, 0, false) : setVolume(keptVolume_);
}

void Track::setPan(double pan) {
  pan_ = std::isfinite(pan) ? std::clamp(pan, -1.0, 1.0) : 0;
  if (!channel_) keptPan_ = pan_;
  apply();
  panChanged_.execute(*this);
}

void Track::setPanMultiplier(double factor) {
  panMultiplier_ = std::clamp(factor, -1.0, 1.0);
  setPan(pan_);
}

void Track::turn(double pan, bool fade) { fade ? panTo(Mixer::DURATION_PAN_FADE, pan) : setPan(pan); }

void Track::apply() {
  if (channel_) channel_->setTransform(transform());
}

SoundTransform Track::transform() const {
  SoundTransform transform;
  transform.volume = volume_ * volumeMultiplier_;
  transform.setPan(pan_);
  // At most one side is weakened: 0.5 halves the left output, -1 silences the right one. Each
  // factor scales both inputs that feed its side.
  const double left = 1 - std::max(0.0, panMultiplier_), right = 1 + std::min(0.0, panMultiplier_);
  transform.leftToLeft *= left;
  transform.rightToLeft *= left;
  transform.rightToRight *= right;
  transform.leftToRight *= right;
  return transform;
}

// volumeTo({}, 0) fades from the present volume to silence in 333 ms. Nothing happens once the
// manager no longer has the track.
void Track::volumeTo(std::optional<double> time, std::optional<double> end, std::optional<double> start,
                     bool keepChanges, std::function<void()> callback) {
  Manager::instance().volumeTo(uid_, time.value_or(Mixer::DURATION_DEFAULT), start.value_or(volume_),
                               end.value_or(volume_), keepChanges, std::move(callback));
}

void Track::panTo(std::optional<double> time, std::optional<double> end, std::optional<double> start,
                  bool keepChanges) {
  Manager::instance().panTo(uid_, time.value_or(Mixer::DURATION_DEFAULT), start.value_or(pan_), end.value_or(pan_),
                            keepChanges);
}

void Track::crossfade(Track& target, std::optional<double> time) {
  const double duration = time.value_or(Mixer::DURATION_TRANSITIONS);
  volumeTo(duration, 0, {}, false, [this] { clear(); });
  // The target must start before its fade is set up, because the omitted end is its volume at that
  // moment. With a kept volume of 0.6 it rises from 0 to 0.6.
  target.start();
  target.volumeTo(duration, {}, 0, false);
}

bool Track::cookieWrite(const std::string& id) const {
  Value::Object values;
  values.emplace_back("volume", volume_);
  values.emplace_back("pan", pan_);
  // The position is 0 without a channel, so it has to be written while the track plays.
  values.emplace_back("positionMs", positionMs());
  return Core::cookieWrite(id, std::move(values));
}

void Track::cookieRetrieve(const std::string& id) {
  const Value values = Core::cookieRetrieve(id);
  // What was not kept stays as it is, for good.
  const double keptVolume = values["volume"].number(), keptPan = values["pan"].number();
  volume(keptVolume != 0 ? keptVolume : volume_);
  setPan(keptPan != 0 ? keptPan : pan_);
  // Used only by a start() that asks for the stored time. The lower limit keeps Core::getTime()
  // from throwing there.
  cookieTime_ = std::max(0.0, values["positionMs"].number());
}

}  // namespace karvo::audio
