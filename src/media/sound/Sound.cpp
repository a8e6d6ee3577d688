/*
 * Plays decoded sounds by adding their voices into blocks of stereo floats. Sound::play puts a
 * SoundVoice into the mixer's list, and the audio device's thread, or deliver() by the clock where
 * there is no device, mixes the list block by block. The mixer's mutex guards voices and the
 * chunks of streamed music, while the lists of listeners, loads and cached data belong to the
 * frame's thread. deliver() has to run regularly: it reads music ahead, looks after the device,
 * and is the place from which loading events and completion are told.
 */
#include "media/sound/Sound.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <deque>
#include <map>
#include <mutex>
#include <set>

#include "base/Application.h"
#include "base/Log.h"
#include "media/sound/SoundData.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Tasks.h"

namespace karvo {

namespace {

using Gains = std::array<float, 4>;  // left to left, left to right, right to right, right to left

// A factor that is not finite becomes silence, so that one bad number cannot spoil the whole sum;
// the others are held between 0 and 4.
Gains gainsOf(const SoundTransform& t) {
  auto gain = [&](double factor) {
    double value = t.volume * factor;
    return std::isfinite(value) ? static_cast<float>(std::clamp(value, 0.0, 4.0)) : 0.0F;
  };
  return {gain(t.leftToLeft), gain(t.leftToRight), gain(t.rightToRight), gain(t.rightToLeft)};
}

// Many loud sounds at once bend instead of breaking.
float soften(float sample) {
  constexpr float kKnee = 0.8F;
  const float loud = std::abs(sample);
  if (loud <= kKnee) return sample;
  // The curve leaves the knee with a slope of 1, so no corner is heard, and it levels off at 1: a
  // sample of 1.0 becomes about 0.95.
  return std::copysign(kKnee + (1 - kKnee) * std::tanh((loud - kKnee) / (1 - kKnee)), sample);
}

}  // namespace

// Everything here is guarded by the mixer's mutex.
struct SoundVoice {
  std::shared_ptr<SoundData> data;
  // In frames. Loops come back to here, not to the beginning of the data.
  size_t start = 0;
  size_t position = 0;
  int loopsLeft = 0;
  // The loudness reached at the end of the last block, and the one the next block moves to.
  Gains now{}, wanted{};
  bool isStopping = false;
  bool isFinished = false;
  float peaks[2] = {0, 0};
  // Shared, so that a channel that outlives the mixer can still lock it.
  std::shared_ptr<std::mutex> mutex;

  void mix(float* samples, int frames);
};

struct SoundMixer::State {
  static constexpr size_t kAhead = 2;  // chunks of music that are read before they are heard: 3 seconds

  std::shared_ptr<std::mutex> mutex = std::make_shared<std::mutex>();
  std::vector<std::shared_ptr<SoundVoice>> voices;
  SDL_AudioDeviceID device = 0;
  // Stays true once a device has opened. A machine that never had one is left on the clock and not
  // asked again.
  bool hadDevice = false;
  int64_t nextTry = 0;

  // Only for the frame's thread.
  struct Listening {
    // Held firmly, so that the voice can still be asked how it ended after mix() has taken it off
    // the list. The channel is held weakly: one that nobody keeps is not told of its end.
    std::shared_ptr<SoundVoice> voice;
    std::weak_ptr<SoundChannel> channel;
  };
  struct Follower {
    std::function<void(SoundLoading)> callback;
    bool isWanted = true;
  };
  struct Loading {
    std::shared_ptr<SoundData> data;
    std::shared_ptr<Follower> follower;
    bool knowsFile = false, knowsTag = false;
  };
  std::vector<Listening> listening;
  std::vector<Loading> loading;
  // What is about to be told. When a callback throws, the others come in the next frame.
  std::deque<std::pair<std::shared_ptr<Follower>, SoundLoading>> news;
  std::deque<std::shared_ptr<SoundChannel>> complete;
  std::map<std::string, std::shared_ptr<SoundData>> cache;
  int64_t lastTime = 0;  // of the clock, where that moves the sound
  double owedFrames = 0;

  void mix(float* samples, int frames) {
    std::fill(samples, samples + static_cast<ptrdiff_t>(frames) * 2, 0.0F);
    std::lock_guard lock(*mutex);
    for (auto& voice : voices) voice->mix(samples, frames);
    std::erase_if(voices, [](const auto& voice) { return voice->isFinished; });
    // Bent after adding up, because it is the sum that may go beyond 1; bending voice by voice
    // would not prevent that.
    for (int i = 0; i < frames * 2; ++i) samples[i] = soften(samples[i]);
  }

  void openDevice() {
    SDL_AudioSpec wanted{}, got{};
    wanted.freq = kRate;
    wanted.format = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples = 1024;
    // A bare pointer: the device must be closed before this state goes, as ~SoundMixer does.
    wanted.userdata = this;
    wanted.callback = [](void* state, Uint8* into, int bytes) {
      static_cast<State*>(state)->mix(reinterpret_cast<float*>(into), bytes / static_cast<int>(2 * sizeof(float)));
    };
    // The 0 before the end allows no changes to the format, so SDL converts where the hardware
    // differs and mix() can count on stereo floats at kRate.
    device = SDL_OpenAudioDevice(nullptr, 0, &wanted, &got, 0);
    hadDevice |= device != 0;
    // SDL opens devices paused.
    if (device) SDL_PauseAudioDevice(device, 0);
  }

  // Headphones are pulled out, and sound servers start again: then another device is looked for.
  void keepDevice() {
    constexpr int64_t kPause = 5000;
    const bool isGone = hadDevice && (!device || SDL_GetAudioDeviceStatus(device) == SDL_AUDIO_STOPPED);
    if (!isGone || clockMilliseconds() < nextTry) return;
    nextTry = clockMilliseconds() + kPause;
    if (device) SDL_CloseAudioDevice(device);
    openDevice();
    // The clock has not been followed while the device played. Without this, a failed opening
    // would make deliver() rush through up to 10 seconds of sound at once.
    lastTime = clockMilliseconds();
  }

  // False when there is no more to come.
  bool follow(Loading& entry) {
    const auto tell = [&](SoundLoading event) { news.emplace_back(entry.follower, event); };
    // Read after the others, it could turn true in between, and the entry would end without its
    // Open or Id3 ever being told.
    const bool isDone = entry.data->isDone;  // in this order: then all the rest is known
    if (!entry.knowsFile && entry.data->fileSize > 0) {
      entry.knowsFile = true;
      tell(SoundLoading::Open);
      tell(SoundLoading::Progress);
    }
    if (!entry.knowsTag && entry.data->hasTag) {
      entry.knowsTag = true;
      tell(SoundLoading::Id3);
    }
    if (isDone) tell(entry.data->hasFailed ? SoundLoading::IoError : SoundLoading::Complete);
    return !isDone && entry.follower->isWanted;
  }

  void decodeLater(const std::shared_ptr<SoundData>& data, const std::string& name, std::function<Bytes()> read) {
    std::function<bool()> work = [data, name, read = std::move(read)] {
      Bytes mp3 = read();
      // Set before decoding starts, so that Open can be told while the decoder still works. An
      // empty read leaves it 0, and then Open and Progress are left out.
      data->fileSize = mp3.size();
      decodeMp3(data, std::move(mp3), kRate);
      if (data->hasFailed) logWarning("No sound in {}", name);
      return true;
    };
    if (auto* tasks = Tasks::instance()) {
      tasks->run<bool>(std::move(work), [](bool) {}).release();
    } else {
      // Without Tasks the whole file is read and decoded before the caller goes on.
      work();
    }
  }

  // Of music, what comes next is read and what has been heard is forgotten.
  void readOn() {
    std::map<std::shared_ptr<SoundData>, std::set<size_t>> wanted;
    {
      std::lock_guard lock(*mutex);
      for (const auto& voice : voices) {
        if (!voice->data->isDone || !voice->data->stream) continue;
        auto& chunks = wanted[voice->data];
        // The start counts too, so that a loop finds its chunks ready. A voice in chunk 5 that
        // started in chunk 0 wants 0, 1, 2, 5, 6 and 7.
        for (size_t from : {voice->start, voice->position}) {
          for (size_t i = 0; i <= kAhead; ++i) chunks.insert(from / SoundData::kChunk + i);
        }
      }
      for (const auto& [name, data] : cache) {
        // Adds an empty set for music that no voice plays, so that the loop below lets its chunks
        // go.
        if (data->isDone && data->stream) wanted[data];
      }
      for (const auto& [data, chunks] : wanted) {
        // Chunks before kFirst are never dropped here, so they stay at hand for a start from the
        // beginning.
        for (size_t i = SoundData::kFirst; i * SoundData::kChunk < data->frames; ++i) {
          if (!chunks.contains(i)) data->chunks[i] = nullptr;
        }
      }
    }
    // Outside the lock: without Tasks, readChunk() finishes at once and locks the same mutex
    // itself.
    for (const auto& [data, chunks] : wanted) {
      const auto next = std::ranges::find_if(
          chunks, [&](size_t i) { return i * SoundData::kChunk < data->frames && !data->chunks[i]; });
      // One read at a time for each sound, the lowest missing chunk first, as the set is sorted.
      // The rest follow in later frames.
      if (next != chunks.end() && !data->isReading) readChunk(data, *next);
    }
  }

  void readChunk(const std::shared_ptr<SoundData>& data, size_t index) {
    using Chunk = std::unique_ptr<int16_t[]>;
    data->isReading = true;
    std::function<Chunk()> work = [data, index] {
      auto chunk = std::make_unique<int16_t[]>(SoundData::kChunk * 2);
      data->stream->read(index * SoundData::kChunk, {chunk.get(), SoundData::kChunk * 2});
      return chunk;
    };
    std::function<void(Chunk)> done = [data, index, mutex = mutex](Chunk chunk) {
      std::lock_guard lock(*mutex);
      data->chunks[index] = std::move(chunk);
      data->isReading = false;
    };
    if (auto* tasks = Tasks::instance()) {
      tasks->run<Chunk>(std::move(work), std::move(done)).release();
    } else {
      done(work());
    }
  }
};

void SoundVoice::mix(float* samples, int frames) {
  // In this order: what is whole has all its frames.
  const bool isWhole = data->isDone;
  const size_t known = data->frames.load(std::memory_order_acquire);
  // Every change of loudness is spread over the block, so that it never clicks.
  const Gains to = isStopping ? Gains{} : wanted;
  Gains gain = now, step;
  // From 0 to 1 over 1024 frames, the gain grows by 1/1024 a frame. It is added before use, so the
  // last frame has the full target.
  for (size_t i = 0; i < 4; ++i) step[i] = (to[i] - now[i]) / static_cast<float>(frames);
  peaks[0] = peaks[1] = 0;
  for (int i = 0; i < frames; ++i) {
    if (position >= known) {
      if (!isWhole) break;  // still being decoded: it goes on when more is there
      // A start at or behind the end would give a loop without a single frame, so the voice ends
      // instead.
      if (loopsLeft <= 0 || start >= known) {
        isFinished = true;
        break;
      }
      --loopsLeft;
      position = start;
    }
    const int16_t* from = data->frame(position);
    // The position stays where it is: the rest of the block is silent, but nothing of the music is
    // skipped.
    if (!from) break;  // it is being read
    ++position;
    const float left = static_cast<float>(from[0]) / 32768, right = static_cast<float>(from[1]) / 32768;
    for (size_t k = 0; k < 4; ++k) gain[k] += step[k];
    // Follows the order of Gains: 0 and 3 lead to the left side, 1 and 2 to the right.
    const float out[2] = {left * gain[0] + right * gain[3], left * gain[1] + right * gain[2]};
    for (int side = 0; side < 2; ++side) {
      samples[i * 2 + side] += out[side];
      peaks[side] = std::max(peaks[side], std::abs(out[side]));
    }
  }
  now = to;
  // A stopped voice has had this one block to fade to nothing, and State::mix() now takes it off
  // the list.
  if (isStopping) isFinished = true;
}

double SoundTransform::pan() const {
  // The inverse of setPan, as far as the factors came from it.
  return leftToLeft <= rightToRight ? 1 - leftToLeft * leftToLeft : rightToRight * rightToRight - 1;
}

// Keeps the sum of the squares at 2, so the power stays even: a pan of 0.5 gives about 0.71 left
// and 1.22 right, and pan() gets 0.5 back from the smaller one. What is not finite becomes the
// middle.
void SoundTransform::setPan(double pan) {
  pan = std::isfinite(pan) ? std::clamp(pan, -1.0, 1.0) : 0;
  leftToLeft = std::sqrt(1 - pan);
  rightToRight = std::sqrt(1 + pan);
  leftToRight = rightToLeft = 0;
}

SoundChannel::SoundChannel(std::shared_ptr<SoundVoice> voice) : voice_(std::move(voice)) {}
SoundChannel::~SoundChannel() = default;

// Only marks the voice; the next mixed block fades it out. signalComplete is not raised for it.
void SoundChannel::stop() {
  std::lock_guard lock(*voice_->mutex);
  voice_->isStopping = true;
}

bool SoundChannel::isPlaying() const {
  std::lock_guard lock(*voice_->mutex);
  return !voice_->isFinished && !voice_->isStopping;
}

double SoundChannel::position() const {
  std::lock_guard lock(*voice_->mutex);
  return static_cast<double>(voice_->position) * 1000 / SoundMixer::kRate;
}

double SoundChannel::leftPeak() const {
  std::lock_guard lock(*voice_->mutex);
  // Peaks are taken before the sum is softened and may exceed 1 with a high volume, hence the
  // limit.
  return voice_->isFinished ? 0 : std::min(1.0F, voice_->peaks[0]);
}

double SoundChannel::rightPeak() const {
  std::lock_guard lock(*voice_->mutex);
  return voice_->isFinished ? 0 : std::min(1.0F, voice_->peaks[1]);
}

void SoundChannel::setTransform(const SoundTransform& transform) {
  transform_ = transform;
  std::lock_guard lock(*voice_->mutex);
  voice_->wanted = gainsOf(transform);
}

Sound::Sound(std::shared_ptr<SoundData> data, std::string url) : data_(std::move(data)), url_(std::move(url)) {}

// Returns null for a sound that failed or when kChannels voices are playing already. A sound still
// being decoded is accepted and stays silent until its frames arrive.
std::shared_ptr<SoundChannel> Sound::play(double startMilliseconds, int loops, const SoundTransform& transform) {
  if (data_->hasFailed) return nullptr;
  auto& state = *SoundMixer::instance().state_;
  auto voice = std::make_shared<SoundVoice>();
  voice->data = data_;
  voice->mutex = state.mutex;
  constexpr double kLatest = static_cast<double>(SoundData::kChunk * SoundData::kMaxChunks);
  // Limited before the cast, because a negative or huge double has no defined value as size_t.
  voice->start = static_cast<size_t>(std::clamp(startMilliseconds * SoundMixer::kRate / 1000, 0.0, kLatest));
  voice->position = voice->start;
  // Counts the repeats after the first run: loops of 3 leaves 2, while 0 and 1 both play once.
  voice->loopsLeft = loops - 1;
  voice->wanted = gainsOf(transform);
  // From its beginning a sound is heard at once; in its middle it must rise.
  if (voice->start == 0) voice->now = voice->wanted;
  auto channel = std::make_shared<SoundChannel>(voice);
  channel->transform_ = transform;
  {
    std::lock_guard lock(*state.mutex);
    if (state.voices.size() >= SoundMixer::kChannels) return nullptr;
    state.voices.push_back(voice);
  }
  state.listening.push_back({std::move(voice), channel});
  return channel;
}

// Grows while the sound is being decoded and is final once isLoaded() says so.
double Sound::length() const { return static_cast<double>(data_->frames) * 1000 / SoundMixer::kRate; }
size_t Sound::fileSize() const { return data_->fileSize; }
const SoundTag* Sound::id3() const { return data_->hasTag ? data_->tag.get() : nullptr; }
bool Sound::isLoaded() const { return data_->isDone; }
bool Sound::hasFailed() const { return data_->hasFailed; }

Handle Sound::whileLoading(std::function<void(SoundLoading)> callback) {
  auto follower = std::make_shared<SoundMixer::State::Follower>();
  follower->callback = std::move(callback);
  SoundMixer::instance().state_->loading.push_back({data_, follower});
  // Clearing the flag is enough: follow() then drops the entry, and deliver() passes over news
  // already waiting.
  return Handle([follower] { follower->isWanted = false; });
}

SoundMixer& SoundMixer::instance() {
  auto* app = Application::current();
  if (!app) throw std::logic_error("Sounds need an Application.");
  return app->ensure<SoundMixer>();
}

SoundMixer::SoundMixer(Output output) : state_(std::make_shared<State>()) {
  state_->lastTime = clockMilliseconds();
  // With no device open, deliver() moves the sound on by the clock.
  if (output == Output::Clock) return;
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) state_->openDevice();
  if (!state_->device) logWarning("No sound device: {}", SDL_GetError());
}

SoundMixer::~SoundMixer() {
  if (!state_->hadDevice) return;
  if (state_->device) SDL_CloseAudioDevice(state_->device);
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

std::shared_ptr<Sound> SoundMixer::load(const std::string& name) {
  auto& data = state_->cache[name];
  // A failed sound stays in the cache as well, so loading its name again does not try the file
  // again until trim() has removed it.
  if (!data) {
    data = std::make_shared<SoundData>();
    auto* files = Files::instance();
    // An update may have brought a newer one.
    const bool isDownloaded = files && files->exists(Folder::Cache, name);
    auto path = files ? files->path(isDownloaded ? Folder::Cache : Folder::Application, name) : std::nullopt;
    state_->decodeLater(data, name, [path] { return path ? readFile(*path).value_or(Bytes{}) : Bytes{}; });
  }
  return std::make_shared<Sound>(data, name);
}

std::shared_ptr<Sound> SoundMixer::decode(Bytes mp3) {
  auto data = std::make_shared<SoundData>();
  auto sound = std::make_shared<Sound>(data);
  state_->decodeLater(data, "the given bytes", [mp3 = std::move(mp3)] { return mp3; });
  return sound;
}

void SoundMixer::trim() {
  // A count of 1 means that just the cache holds the data; sounds, voices and running tasks each
  // hold it too and so keep it here.
  std::erase_if(state_->cache, [](const auto& entry) { return entry.second.use_count() == 1; });
}

int SoundMixer::playing() const {
  std::lock_guard lock(*state_->mutex);
  return static_cast<int>(state_->voices.size());
}

void SoundMixer::mix(float* samples, int frames) { state_->mix(samples, frames); }

void SoundMixer::deliver() {
  state_->keepDevice();
  if (!state_->device) {
    const int64_t now = clockMilliseconds();
    // After a long sleep nobody waits for every sound of the night.
    state_->owedFrames += static_cast<double>(std::min<int64_t>(now - state_->lastTime, 10'000)) * kRate / 1000;
    state_->lastTime = now;
    std::array<float, 2048> unheard;
    constexpr int kBlock = 1024;
    // Mixed for its effect on positions and ends, not to be heard. 2500.4 frames owed go as 1024,
    // 1024 and 452, and the 0.4 waits for the next call.
    while (state_->owedFrames >= 1) {
      const int frames = static_cast<int>(std::min<double>(kBlock, state_->owedFrames));
      mix(unheard.data(), frames);
      state_->owedFrames -= frames;
    }
  }

  state_->readOn();

  {
    std::lock_guard lock(*state_->mutex);
    std::erase_if(state_->listening, [&](const State::Listening& entry) {
      if (!entry.voice->isFinished) return false;
      const bool isHeard = !entry.voice->isStopping && !entry.voice->data->hasFailed;
      // Set aside and told further down, after the lock: a callback that plays the next sound
      // needs this mutex and adds to the list being swept here.
      if (auto channel = entry.channel.lock(); channel && isHeard) state_->complete.push_back(std::move(channel));
      return true;
    });
  }
  std::erase_if(state_->loading, [&](State::Loading& entry) { return !state_->follow(entry); });
  // Callbacks may play and load more.
  while (!state_->news.empty()) {
    const auto [follower, event] = std::move(state_->news.front());
    // Taken out before the callback runs, so that one that throws is not told the same thing
    // again.
    state_->news.pop_front();
    if (follower->isWanted) follower->callback(event);
  }
  while (!state_->complete.empty()) {
    const auto channel = std::move(state_->complete.front());
    state_->complete.pop_front();
    channel->signalComplete.execute();
  }
}

}  // namespace karvo
