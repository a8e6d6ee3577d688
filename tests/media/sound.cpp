/*
 * Tests loading, mixing and decoding of sound without a speaker. The Sounds tests use a mixer
 * driven by a fake clock: they either advance the clock, or pull samples themselves through hear()
 * or mix(). Signals and loading events arrive when mixer.deliver() is called, so tests call it
 * before they look at them. The last test opens a device through SDL's disk driver and breaks it
 * on purpose.
 */
#include "media/sound/Sound.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cmath>
#include <csignal>
#include <filesystem>
#include <thread>

#include "base/Application.h"
#include "media/sound/SoundData.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Tasks.h"
#include "tests/support/TemporaryFolder.h"

namespace karvo {
namespace {

// Half a second: 440 Hz on the left, 880 Hz on the right, each half as loud as can be.
class Sounds : public testing::Test {
 protected:
  Application app;
  // Clock and files come before the mixer, and the mixer before the tone it loads: members are
  // built in this order.
  FakeClock& clock = static_cast<FakeClock&>(app.own<Clock>(std::make_unique<FakeClock>()));
  Files& files = app.create<Files>(KARVO_ROOT "/tests/fixtures/media", "/nonexistent", "/nonexistent");
  SoundMixer& mixer = app.create<SoundMixer>(SoundMixer::Output::Clock);
  std::shared_ptr<Sound> tone = mixer.load("tone.mp3");

  struct Heard {
    float left = 0, right = 0, jump = 0;
  };
  // Kept from one hear() to the next, so a jump right at the border between two calls is noticed
  // as well.
  float last[2] = {0, 0};
  // The loudest sample of each side, and the largest step between two.
  Heard hear(int milliseconds) {
    // Left and right samples alternate, which is why the count is doubled.
    std::vector<float> samples(static_cast<size_t>(milliseconds) * SoundMixer::kRate / 1000 * 2);
    Heard heard;
    constexpr size_t kBlock = 1024;
    for (size_t at = 0; at < samples.size(); at += kBlock) {
      // mix() counts pairs of samples: 1024 floats are 512 pairs, and the last block may be
      // shorter.
      mixer.mix(samples.data() + at, static_cast<int>(std::min(kBlock, samples.size() - at) / 2));
    }
    for (size_t i = 0; i < samples.size(); ++i) {
      float& loudest = i % 2 ? heard.right : heard.left;
      loudest = std::max(loudest, std::abs(samples[i]));
      // Compared with the sample before on the same side, two places back in the buffer.
      heard.jump = std::max(heard.jump, std::abs(samples[i] - last[i % 2]));
      last[i % 2] = samples[i];
    }
    return heard;
  }
};

TEST_F(Sounds, playsOnceAndTellsItsEnd) {
  // MP3 is stored in whole frames, so the length may differ somewhat from half a second.
  EXPECT_NEAR(tone->length(), 500, 60);
  auto channel = tone->play();
  ASSERT_TRUE(channel);
  int ends = 0;
  Handle hook = channel->signalComplete.add([&] { ++ends; });
  clock.advance(200);
  mixer.deliver();
  EXPECT_NEAR(channel->position(), 200, 1);
  EXPECT_GT(channel->leftPeak(), 0.3);
  EXPECT_EQ(ends, 0);
  // 600 ms in all, more than the longest length allowed above, so the end has surely passed.
  clock.advance(400);
  mixer.deliver();
  EXPECT_EQ(ends, 1);
  EXPECT_FALSE(channel->isPlaying());
  EXPECT_EQ(mixer.playing(), 0);
}

TEST_F(Sounds, loopsGoBackToWhereTheyBegan) {
  const double part = tone->length() - 300;
  auto channel = tone->play(300, 3);
  // Each round plays only the part from 300 ms to the end. After 2.5 rounds it is halfway through
  // the third, and one round more goes beyond the three asked for.
  clock.advance(static_cast<int64_t>(2.5 * part));
  mixer.deliver();
  EXPECT_NEAR(channel->position(), 300 + part / 2, 2);
  clock.advance(static_cast<int64_t>(part));
  mixer.deliver();
  EXPECT_FALSE(channel->isPlaying());
  // The largest int as a number of rounds: the total length must not overflow and end the sound
  // early.
  auto endless = tone->play(0, 2147483647);
  clock.advance(8000);
  mixer.deliver();
  EXPECT_TRUE(endless->isPlaying());
}

TEST_F(Sounds, volumePanAndMixFactorsReachTheSpeakers) {
  SoundTransform transform;
  transform.volume = 0.5;
  auto channel = tone->play(0, 100, transform);
  // The first 50 ms are thrown away, as the volume may still be on its way and would spoil the
  // peak measured next.
  hear(50);
  Heard heard = hear(100);
  // The tone's peak of 0.5 times the volume of 0.5.
  EXPECT_NEAR(heard.left, 0.25, 0.03);
  EXPECT_NEAR(heard.right, 0.25, 0.03);
  transform.setPan(-1);
  EXPECT_DOUBLE_EQ(transform.pan(), -1);
  channel->setTransform(transform);
  hear(50);
  heard = hear(100);
  // Panning fully to one side raises it by the square root of 2, to about 0.354, and leaves the
  // other side silent.
  EXPECT_NEAR(heard.left, 0.25 * std::sqrt(2), 0.03);
  EXPECT_FLOAT_EQ(heard.right, 0);
  // Both sides of the sound on the right speaker alone.
  channel->setTransform({1, 0, 0.5, 0.5, 0});
  hear(50);
  heard = hear(100);
  EXPECT_FLOAT_EQ(heard.left, 0);
  // Sines of 440 and 880 Hz together peak at about 1.76 times one of them, not at 2: 0.25 * 1.76 =
  // 0.44.
  EXPECT_NEAR(heard.right, 0.44, 0.03);
}

TEST_F(Sounds, neverClicks) {
  // 111 ms is in the middle of a wave, not at a zero crossing, so a hard start would be heard as a
  // jump.
  auto channel = tone->play(111, 100);
  // The steepest step of the tone itself, on the right.
  const float steepest = 0.5F * 2 * 3.1416F * 880 / SoundMixer::kRate * 1.2F;
  // A sine of height 0.5 moves by at most 0.5 * 2 * pi * 880 / rate from sample to sample, about
  // 0.063 at 44100 Hz, for example. The factor 1.2 is a margin. Starting, changing volume and
  // stopping must all stay below that.
  EXPECT_LT(hear(100).jump, steepest);
  SoundTransform quiet;
  quiet.volume = 0.1;
  channel->setTransform(quiet);
  EXPECT_LT(hear(100).jump, steepest);
  channel->setTransform({});
  EXPECT_LT(hear(100).jump, steepest);
  channel->stop();
  // The stopped channel is still mixed while it fades, and is off the mixer's count by the end of
  // this.
  EXPECT_LT(hear(100).jump, steepest);
  EXPECT_EQ(mixer.playing(), 0);
  // Many at once stay within what a speaker can do.
  for (int i = 0; i < 20; ++i) tone->play();
  // Twenty tones of 0.5 would add up to 10.
  EXPECT_LE(hear(100).left, 1);
}

TEST_F(Sounds, hasSoManyChannelsAndNoMore) {
  std::vector<std::shared_ptr<SoundChannel>> channels;
  for (int i = 0; i < SoundMixer::kChannels; ++i) channels.push_back(tone->play());
  EXPECT_TRUE(channels.back());
  // With all channels taken, play() returns null and cuts no other sound off.
  EXPECT_FALSE(tone->play());
  channels[3]->stop();
  // A stopped channel fades out first, so its place is asked for only after some more mixing.
  hear(30);
  EXPECT_TRUE(tone->play());
}

TEST_F(Sounds, playsWhileItLoadsAndSaysWhenItIsThere) {
  // The decoder waits behind another task.
  Tasks& tasks = app.create<Tasks>(1);
  // Holds up the task below, and with it the decoding that is queued after it, until the test has
  // seen how a channel waits for data.
  std::atomic<bool> mayGo = false;
  tasks
      .run<int>(
          [&] {
            while (!mayGo) std::this_thread::yield();
            return 0;
          },
          [](int) {})
      .release();
  auto sound = mixer.decode(*readFile(KARVO_ROOT "/tests/fixtures/media/tone.mp3"));
  std::vector<SoundLoading> events;
  Handle loading = sound->whileLoading([&](SoundLoading event) { events.push_back(event); });
  auto channel = sound->play();
  ASSERT_TRUE(channel);
  hear(100);
  EXPECT_DOUBLE_EQ(channel->position(), 0) << "it waits for its first sample";
  EXPECT_TRUE(channel->isPlaying());
  mixer.deliver();
  // Nothing is reported before there is data, and what comes later is handed over by deliver() on
  // this thread, so events needs no lock.
  EXPECT_TRUE(events.empty());
  mayGo = true;
  while (!sound->isLoaded()) std::this_thread::yield();
  mixer.deliver();
  using enum SoundLoading;
  EXPECT_EQ(events, (std::vector{Open, Progress, Complete})) << "it has no tag";
  EXPECT_GT(hear(100).left, 0.3);
}

TEST_F(Sounds, musicIsReadAsItIsPlayed) {
  const Bytes music = *readFile(KARVO_ROOT "/content/sounds/main_ui_sound/main_bgm.mp3");
  auto data = std::make_shared<SoundData>();
  decodeMp3(std::shared_ptr<SoundData>(data), music, SoundMixer::kRate);
  EXPECT_GT(data->frames, SoundData::kChunk * 20);
  // Out of more than 20 chunks only two are held after decoding. The others are read during play.
  EXPECT_EQ(std::ranges::count_if(data->chunks, [](const auto& chunk) { return chunk != nullptr; }), 2);

  Tasks& tasks = app.create<Tasks>(1);
  auto sound = mixer.decode(music);
  tasks.finish();
  auto channel = sound->play(0, 2);
  // A second decoder over the same bytes gives the samples to compare with.
  Mp3Decoder whole(music, SoundMixer::kRate);
  // 441 pairs of samples, the size of one step of the loop below.
  std::vector<int16_t> expected(882);
  size_t differences = 0;
  const auto length = static_cast<size_t>(sound->length() * SoundMixer::kRate / 1000 + 0.5);
  // Once through, and into the second round.
  for (size_t frame = 0; frame < length + 10 * SoundData::kChunk; frame += expected.size() / 2) {
    std::array<float, 882> heard{};
    // The order matters: mix, let the mixer ask for what it needs, finish that work, hand in the
    // result. This way each reading is done before the next samples are due.
    mixer.mix(heard.data(), heard.size() / 2);
    mixer.deliver();
    tasks.finish();
    tasks.deliver();
    // A block that crosses the end mixes samples of both rounds and has no single counterpart in
    // the other decoder.
    if (frame + 441 > length) continue;  // the second round need only go on
    whole.read(frame, expected);
    for (size_t i = 0; i < heard.size(); ++i) {
      const float sample = static_cast<float>(expected[i]) / 32768;
      // Loud samples are left out, since the mixer keeps its output within 1 and may bend them.
      // The tolerance is about 33 steps of 16 bits.
      differences += std::abs(sample) < 0.8F && std::abs(heard[i] - sample) > 0.001F;
    }
  }
  EXPECT_EQ(differences, 0u);
  // Ten chunks into the second round. Had the channel waited for data anywhere, its position would
  // lag behind.
  EXPECT_NEAR(channel->position(), 10.0 * SoundData::kChunk * 1000 / SoundMixer::kRate, 20) << "it never waits";
}

TEST_F(Sounds, aDownloadedOneIsHeardInPlaceOfTheShippedOne) {
  EXPECT_FALSE(tone->hasFailed());
  // The first folder does not exist now, so the tone can only come from the second.
  app.create<Files>("/nonexistent", KARVO_ROOT "/tests/fixtures/media", "/nonexistent");
  EXPECT_FALSE(app.create<SoundMixer>(SoundMixer::Output::Clock).load("tone.mp3")->hasFailed());
}

TEST_F(Sounds, readsWhatAFileSaysOfItself) {
  const Bytes plain = *readFile(KARVO_ROOT "/tests/fixtures/media/tone.mp3");
  const auto tagOf = [&](const std::string& before, const std::string& after) {
    Bytes mp3 = bytesOf(before);
    mp3.insert(mp3.end(), plain.begin(), plain.end());
    mp3.insert(mp3.end(), after.begin(), after.end());
    auto sound = mixer.decode(mp3);
    EXPECT_FALSE(sound->hasFailed());
    return sound;
  };
  EXPECT_FALSE(tagOf("", "")->id3());

  // Fills up with zero bytes to the fixed width that the old tag gives each field.
  const auto field = [](std::string text, size_t size) { return text + std::string(size - text.size(), '\0'); };
  // An ID3v1 tag at the end of the file, 3 + 30 + 30 + 30 + 4 + 29 + 1 + 1 = 128 bytes. The
  // comment's last byte is zero, which marks the byte after it as the track number. Text is
  // Latin-1, so 0xFC must come out as u with dots, and the spaces after the artist are cut.
  const std::string old = "TAG" + field("M\xFCller", 30) + field("The band  ", 30) + field("", 30) + "1999" +
                          field("loud", 29) + "\x07" + "\x11";
  const auto first = tagOf("", old);
  ASSERT_TRUE(first->id3());
  EXPECT_EQ(first->id3()->title, "M\u00FCller");
  EXPECT_EQ(first->id3()->artist, "The band");
  EXPECT_EQ(first->id3()->year, "1999");
  EXPECT_EQ(first->id3()->comment, "loud");
  EXPECT_EQ(first->id3()->track, "7");

  const auto frame = [&](const std::string& id, const std::string& text) {
    // An ID3v2.3 frame: name, four bytes of size, two of flags and one for the encoding. The size
    // includes the encoding byte, hence the + 1.
    return id + std::string(3, '\0') + static_cast<char>(text.size() + 1) + std::string(3, '\0') + text;
  };
  const std::string frames = frame("TIT2", "Advance") + frame("TALB", "Steel") + frame("TRCK", "3/12");
  // The header's size bytes carry only 7 bits each. The frames are 18 + 16 + 15 = 49 bytes long,
  // so the last byte alone is enough.
  const std::string header = std::string("ID3\x03\0\0\0\0\0", 9) + static_cast<char>(frames.size());
  // With both tags present the one in front wins, and the old one fills in what it lacks.
  const auto second = tagOf(header + frames, old);
  ASSERT_TRUE(second->id3());
  EXPECT_EQ(second->id3()->title, "Advance");
  EXPECT_EQ(second->id3()->album, "Steel");
  EXPECT_EQ(second->id3()->track, "3/12");
  EXPECT_EQ(second->id3()->artist, "The band") << "only the old tag has it";
}

// 20 frames of silence at another rate than the speakers', the first of which claims four billion.
TEST_F(Sounds, believesNoImpossibleLength) {
  std::string frame("\xFF\xFB\x14\xC0", 4);
  frame.resize(96);
  std::string mp3 = frame;
  // The explicit length of 12 is needed because the text contains zero bytes. The last four are
  // the claimed number of frames, 0xEE6B2800 or 4000000000.
  mp3.replace(21, 12, std::string("Xing\0\0\0\1\xEE\x6B\x28\0", 12)).replace(33, 9, "LAME3.100");
  mp3.replace(54, 3, "\x24\x05\x40");
  for (int i = 1; i < 20; ++i) mp3 += frame;
  // The length must follow from the 20 frames that are really there: 23040 samples at 48000 Hz are
  // 21168 at 44100 Hz.
  EXPECT_EQ(Mp3Decoder(bytesOf(mp3), 44100).length(), 20u * 1152 * 44100 / 48000);
}

TEST_F(Sounds, whatIsNoSoundFails) {
  Bytes noise(5000);
  for (size_t i = 0; i < noise.size(); ++i) noise[i] = static_cast<uint8_t>(i * i >> 3);
  // The second path leads to a file that exists, but by way of the parent folder, and must be
  // refused for that.
  for (auto& sound : {mixer.load("missing.mp3"), mixer.load("../media/tone.mp3"), mixer.decode(noise)}) {
    EXPECT_TRUE(sound->hasFailed());
    EXPECT_FALSE(sound->play());
  }
}

TEST(SoundDevice, anotherOneIsFoundWhenItsOwnIsGone) {
  Application app;
  auto& clock = static_cast<FakeClock&>(app.own<Clock>(std::make_unique<FakeClock>()));
  TemporaryFolder folder;
  const std::string working = folder / "working";
  setenv("SDL_AUDIODRIVER", "disk", 1);
  // Writing to a pipe nobody reads raises SIGPIPE, which would end the whole test program.
  // Ignored, it becomes a plain write error.
  std::signal(SIGPIPE, SIG_IGN);
  const std::string broken = folder / "broken";
  ASSERT_EQ(::mkfifo(broken.c_str(), 0600), 0);
  // There must be a reader before the mixer opens the pipe for writing, or that would wait.
  // O_NONBLOCK lets this open return although no writer is there yet.
  const int reader = ::open(broken.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
  setenv("SDL_DISKAUDIOFILE", broken.c_str(), 1);
  auto& mixer = app.create<SoundMixer>(SoundMixer::Output::Device);
  ::close(reader);  // breaks with the next sample
  // The device already open keeps the broken pipe, and only one opened from now on writes to the
  // working file.
  setenv("SDL_DISKAUDIOFILE", working.c_str(), 1);
  bool isHeard = false;
  for (int i = 0; i < 500 && !isHeard; ++i) {
    // Real time for the audio thread, at most 5 seconds in all, while the fake clock moves ten
    // times as fast for whatever the mixer times by it.
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    clock.advance(100);
    mixer.deliver();
    isHeard = std::filesystem::exists(working) && std::filesystem::file_size(working) > 0;
  }
  EXPECT_TRUE(isHeard);
  unsetenv("SDL_DISKAUDIOFILE");
  // Later tests in the same process must not write their sound to a file.
  setenv("SDL_AUDIODRIVER", "dummy", 1);
}

}  // namespace
}  // namespace karvo
