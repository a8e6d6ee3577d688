/*
 * Plays the game's sounds through SoundController and single tracks through audio::Track, and
 * checks what reaches the listener. The fixture lays one mp3 under the names the game asks for,
 * creates the controller and makes itself the listener. Time passes in two ways: hear() draws
 * samples from the mixer and keeps the loudest, while the pass() of Tracks moves the world's clock
 * and runs its timers. The tests then compare samples, volumes and the number of playing sounds
 * with products of the table's volume, the player's setting and the distance.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "base/Value.h"
#include "engine/resource/LocalData.h"
#include "engine/sound/Manager.h"
#include "engine/sound/SoundController.h"
#include "engine/sound/Track.h"
#include "media/sound/Sound.h"
#include "media/sound/SoundData.h"
#include "tests/support/NetWorld.h"

namespace karvo {
namespace {

// Every sound is half a second of tone, half as loud as can be, on both sides.
struct SoundsOfTheGame : testing::Test, SoundListener {
  SoundsOfTheGame() {
    const Bytes tone = *readFile(KARVO_ROOT "/tests/fixtures/media/tone.mp3");
    // All names get the same bytes, so the expected loudness holds whichever of the three impact
    // files is chosen.
    for (const char* name : {"Tank_Engine1", "Tank_Impact1", "Tank_Impact2", "Tank_Impact3", "High_Injury_Explosion",
                             "Bomber", "End_Battle", "main_ui_sound/main_bgm", "main_ui_sound/clicked"}) {
      const auto path = world.folder / "application/assets/sound" / (std::string(name) + ".mp3");
      std::filesystem::create_directories(path.parent_path());
      writeFile(path, tone);
    }
    sounds = &SoundController::createInstance();
    sounds->followedEntity(this);
  }

  // With the listener at (100, 100) and its right along x, a sound at x 125 lies fully to the
  // right, one at 75 fully to the left.
  glm::dvec2 position() const override { return {100, 100}; }
  glm::dvec2 getTurretRightDir() const override { return {1, 0}; }

  // The loudest sample of each side; time passes meanwhile.
  struct Heard {
    float left = 0, right = 0;
  };
  // One round mixes 441 pairs of samples, left before right, which are 10 ms at 44.1 kHz;
  // hear(100) makes ten rounds. A remainder below 10 ms costs a whole round.
  Heard hear(int milliseconds) {
    Heard heard;
    for (; milliseconds > 0; milliseconds -= 10) {
      std::vector<float> samples(441 * 2);
      mixer.mix(samples.data(), 441);
      for (size_t i = 0; i < samples.size(); i += 2) {
        heard.left = std::max(heard.left, std::abs(samples[i]));
        heard.right = std::max(heard.right, std::abs(samples[i + 1]));
      }
      mixer.deliver();
    }
    return heard;
  }
  double musicVolume() const { return sounds->track("main_bgm")->volume(); }

  // The world must be declared before the mixer, which is created inside its application.
  NetWorld world;
  SoundMixer& mixer = world.app.create<SoundMixer>(SoundMixer::Output::Clock);
  SoundController* sounds = nullptr;
};

TEST_F(SoundsOfTheGame, TanksAreHeardFromWhereTheyAre) {
  EXPECT_TRUE(sounds->playAtPosition("tank_engine.7", {125, 100}));
  // Recorded at a half, as loud as the table (0.5), the player (0.8) and half the distance (0.5) leave it.
  const Heard right = hear(100);
  // The root of 2 is the gain of a side that has the sound to itself: 0.5 * 0.5 * 0.8 * 0.5 = 0.1,
  // which makes about 0.141.
  EXPECT_NEAR(right.right, 0.5 * 0.5 * 0.8 * 0.5 * std::sqrt(2), 0.01);
  EXPECT_LT(right.left, 0.001);

  EXPECT_TRUE(sounds->playAtPosition("tank_engine.7", {75, 100}));
  // hear() keeps the loudest sample of its span, so the moment in which the engine changes sides
  // is mixed and thrown away before measuring.
  hear(30);
  const Heard left = hear(100);
  EXPECT_NEAR(left.left, right.right, 0.01);
  EXPECT_LT(left.right, 0.001);
  EXPECT_EQ(mixer.playing(), 1);    // the same engine, not a second one
  EXPECT_GT(hear(1000).left, 0.1);  // which goes on

  sounds->stopAll();
  hear(30);
  // At 25 units half the loudness was left; at 50 nothing is, so the call is refused.
  EXPECT_FALSE(sounds->playAtPosition("tank_engine.7", {150, 100}));
  EXPECT_EQ(hear(100).right, 0);
}

TEST_F(SoundsOfTheGame, ShortAndSilentSoundsLeaveRoomForEngines) {
  // The call returns true even for a sound too faint to be given a place in the mixer, so true
  // does not mean that it is heard.
  for (int i = 0; i < 10; ++i) EXPECT_TRUE(sounds->playAtPosition("tank_impact", {101, 100}, 0.001));
  EXPECT_EQ(mixer.playing(), 0);
  sounds->playAtPosition("high_injury_explosion", {100, 110});
  sounds->playAtPosition("tank_impact", {100, 110});
  sounds->playAtPosition("bomber", {100, 110});
  ASSERT_EQ(mixer.playing(), 3);
  // All weigh more than an engine, until they have ended.
  EXPECT_TRUE(sounds->playAtPosition("tank_engine.2", {100, 110}));
  EXPECT_EQ(mixer.playing(), 3);
  // 700 ms outlast the half second of tone, which frees all three places for the engine.
  hear(700);
  EXPECT_TRUE(sounds->playAtPosition("tank_engine.2", {100, 110}));
  EXPECT_GT(hear(100).left, 0.05);
}

TEST_F(SoundsOfTheGame, TheHeaviestThreePlay) {
  // The distances are 40, 10 and 10, so tank_engine.1 is the first to give way. The newcomer at 45
  // would be farther still.
  sounds->playAtPosition("tank_engine.1", {100, 140});
  sounds->playAtPosition("tank_engine.12", {100, 110});
  sounds->playAtPosition("tank_engine.3", {100, 110});
  ASSERT_EQ(mixer.playing(), 3);
  sounds->playAtPosition("tank_engine.4", {100, 145});
  EXPECT_FALSE(sounds->track("tank_engine.4")) << "farther than all others";
  // One's own weighs more, and takes the place of the farthest; the one whose name only begins alike stays.
  sounds->playAtPosition("tank_engine.4", {100, 145}, 1, true);
  EXPECT_TRUE(sounds->track("tank_engine.4"));
  EXPECT_FALSE(sounds->track("tank_engine.1"));
  EXPECT_TRUE(sounds->track("tank_engine.12"));
  hear(30);
  EXPECT_EQ(mixer.playing(), 3);
}

TEST_F(SoundsOfTheGame, MusicGoesOnQuietlyAndFollowsTheSettings) {
  sounds->play("main_bgm");
  EXPECT_DOUBLE_EQ(musicVolume(), 0.5 * 0.8);
  EXPECT_EQ(sounds->tableVolume("tank_engine.7"), 0.5);
  EXPECT_EQ(sounds->tableVolume("nothing"), 0);
  hear(700);
  // After its first half second the music falls to a fifth: 0.5 * 0.8 * 0.2 = 0.08. The tone
  // itself reaches a half, so samples of about 0.04 are expected below, and they show that the
  // music repeats.
  EXPECT_DOUBLE_EQ(musicVolume(), 0.5 * 0.8 * 0.2);
  EXPECT_GT(hear(2000).left, 0.03);
  // A new setting ends the quiet fifth as well: 0.5 of the table times 0.5 of the player is 0.25,
  // not 0.05.
  sounds->MUSIC_VOLUME(0.5);
  EXPECT_DOUBLE_EQ(musicVolume(), 0.25);
  // 0 silences and 1 lets the music through, which is the reverse of what the name suggests. The
  // muted track goes on playing, so the mixer still counts it.
  sounds->MUSIC_MUTE(0);
  hear(30);
  EXPECT_EQ(hear(100).left, 0);
  EXPECT_EQ(mixer.playing(), 1);
  sounds->MUSIC_MUTE(1);
  sounds->MUSIC_NOT_MUTE(0);
  EXPECT_DOUBLE_EQ(musicVolume(), 0.25) << "only what is played from now on is silent";
  sounds->MUSIC_NOT_MUTE(1);

  sounds->setBackground(true);
  // Background calls are not counted: after two of them a single setBackground(false) must bring
  // back 0.25, not the silence in between.
  sounds->setBackground(true);
  sounds->play("clicked");
  hear(30);
  EXPECT_EQ(hear(100).left, 0);
  sounds->setBackground(false);
  EXPECT_DOUBLE_EQ(musicVolume(), 0.25);
  sounds->stop("main_bgm");
  hear(700);
  EXPECT_EQ(mixer.playing(), 0);
}

TEST_F(SoundsOfTheGame, TheLobbysMusicWaitsForTheEndOfABattle) {
  sounds->play("end_battle");
  EXPECT_TRUE(sounds->playing_end_battle_music());
  sounds->end_battle_next_music("main_bgm");
  sounds->stopAll("end_battle");
  // 400 ms are still within the tone of end_battle, which stopAll() spared by name; 300 more pass
  // its end, and only then may main_bgm start.
  hear(400);
  EXPECT_FALSE(sounds->track("main_bgm"));
  hear(300);
  EXPECT_TRUE(sounds->track("main_bgm"));
  EXPECT_FALSE(sounds->playing_end_battle_music());
}

// As where the line breaks in the last seconds.
TEST_F(SoundsOfTheGame, TheLobbysMusicWaitsForNoEndThatWasCutOff) {
  sounds->play("end_battle");
  // Without a name stopAll() takes end_battle too. The flag has to fall at once, as no time is
  // mixed here that could bring an end.
  sounds->stopAll();
  EXPECT_FALSE(sounds->playing_end_battle_music());
}

TEST_F(SoundsOfTheGame, ReleasesAllButWhatIsNamed) {
  // The same result of snd() means that the sound was kept, a different one that it was made anew.
  const auto soundOf = [&] {
    sounds->play("end_battle");
    return sounds->track("end_battle")->snd();
  };
  const auto first = soundOf();
  sounds->releaseAllSound("end_battle");
  EXPECT_EQ(soundOf(), first);
  sounds->releaseAllSound("main_bgm");
  const auto second = soundOf();
  EXPECT_NE(second, first);
  sounds->stopAll();
  EXPECT_NE(soundOf(), second) << "what was stopped is not kept";
}

TEST_F(SoundsOfTheGame, ThePlayersSettingsAreKept) {
  // The settings are stored before the controller is created again, which is when it reads them.
  // "loud" is no number and leaves the default of 0.8; MUSIC_MUTE was not stored and stays 1.
  LocalData::saveString(LocalData::MUSIC_VOLUME, "0.35");
  LocalData::saveString(LocalData::SOUND_MUTE, "0");
  LocalData::saveString(LocalData::SOUND_VOLUME, "loud");
  auto& again = SoundController::createInstance();
  EXPECT_DOUBLE_EQ(again.MUSIC_VOLUME(), 0.35);
  EXPECT_EQ(again.MUSIC_MUTE(), 1);
  EXPECT_EQ(again.SOUND_MUTE(), 0);
  EXPECT_DOUBLE_EQ(again.SOUND_VOLUME(), 0.8);
  again.play("clicked");
  EXPECT_EQ(hear(100).left, 0);
  again.play("../../secret");  // no sound of the game
}

// ---- Tracks

struct Tracks : SoundsOfTheGame {
  // Clock first, then timers, then the mixer's news, in steps of 50 ms, so a fade is seen at
  // several points and not only at its end.
  void pass(int milliseconds) {
    for (; milliseconds > 0; milliseconds -= 50) {
      world.clock.advance(50);
      world.timers.run();
      mixer.deliver();
    }
  }
  // The base's constructor has already written this file. The track counts as one in the Manager
  // for as long as the test holds it.
  std::shared_ptr<audio::Track> track = audio::Track::create("assets/sound/main_ui_sound/main_bgm.mp3");
};

TEST_F(Tracks, FadesAreLinearAndEndOnce) {
  track->setLoop(true);
  track->start();
  int ends = 0;
  // The arguments are the duration, the volume to reach and the one to begin with: from 1 to 0 in
  // 1000 ms gives 0.5 after 500.
  track->volumeTo(1000, 0, 1, true, [&] { ++ends; });
  pass(500);
  EXPECT_NEAR(track->volume(), 0.5, 0.001);
  EXPECT_EQ(ends, 0);
  pass(500);
  EXPECT_EQ(track->volume(), 0);
  pass(500);
  EXPECT_EQ(ends, 1);
  // A new fade takes the place of the old one, whose end never comes.
  track->volumeTo(100, 0, 1, true, [&] { ++ends; });
  track->volumeTo(100, 1, 0.5);
  EXPECT_EQ(track->volume(), 0.5);
  pass(200);
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(track->volume(), 1);

  auto next = audio::Track::create("assets/sound/main_ui_sound/clicked.mp3");
  next->setLoop(true);
  track->crossfade(*next, 200);
  EXPECT_EQ(next->volume(), 0);
  pass(250);
  EXPECT_FALSE(track->active());
  EXPECT_EQ(next->volume(), 1);
}

TEST_F(Tracks, RemembersWhatItWasGiven) {
  track->volume(1.4);
  EXPECT_EQ(track->volume(), 1);
  track->volume(0.5);
  track->setPan(-1);
  // What was given before start() belongs to the track; what is given while it plays lasts until
  // the next start(), which brings back 0.5 and -1.
  track->start();
  track->setVolume(0.1);
  track->setPan(1);  // of this playing
  track->start();
  EXPECT_EQ(track->volume(), 0.5);
  EXPECT_EQ(track->pan(), -1);
  track->mute();
  EXPECT_EQ(track->volume(), 0);
  track->unmute();
  EXPECT_EQ(track->volume(), 0.5);

  pass(200);
  EXPECT_EQ(track->sizeLoadedBytes(), std::filesystem::file_size(KARVO_ROOT "/tests/fixtures/media/tone.mp3"));
  EXPECT_EQ(track->sizeLoaded(), 1);
  track->pause();
  EXPECT_FALSE(track->active());
  track->resume();
  EXPECT_NEAR(track->positionMs(), 200, 1);
  EXPECT_TRUE(track->cookieWrite("music"));
  auto other = audio::Track::create();
  other->cookieRetrieve("music");
  EXPECT_EQ(other->volume(), 0.5);
  EXPECT_TRUE(audio::Core::cookieWrite("music", Value::Object{{"pan", 1}}));
  EXPECT_EQ(audio::Core::cookieRetrieve("music")["volume"], Value(0.5)) << "the others stay";
  EXPECT_THROW(track->start(false, -1), std::invalid_argument);
}

TEST_F(Tracks, TellWhatBecomesOfTheirFile) {
  const auto path = world.folder / "application/assets/sound/tagged.mp3";
  Bytes mp3 = *readFile(KARVO_ROOT "/tests/fixtures/media/tone.mp3");
  // An ID3v1 tag is the last 128 bytes of a file: "TAG", then the title in 30 bytes. resize()
  // fills the rest with zeros.
  std::string tag = "TAGAnthem";
  tag.resize(128);
  mp3.insert(mp3.end(), tag.begin(), tag.end());
  writeFile(path, mp3);

  std::string events;
  std::vector<Handle> hooks;
  const auto start = [&](const char* file) {
    track = audio::Track::create(file);
    // The signals log their own names, which differ from the methods: opened() writes "open",
    // id3Loaded() "id3" and loaded() "complete".
    for (auto* signal : {&track->opened(), &track->id3Loaded(), &track->loaded(), &track->ioError()}) {
      hooks.push_back(signal->add([&events, signal](audio::Track&) { events += signal->name() + " "; }));
    }
    hooks.push_back(track->progress().add([&](audio::Track&, size_t loaded, size_t total) {
      EXPECT_EQ(loaded, mp3.size());
      EXPECT_EQ(total, mp3.size());
      events += "progress ";
    }));
    track->start();
    EXPECT_EQ(events, "") << "never inside the call";
    pass(50);
    return std::exchange(events, "");
  };
  EXPECT_EQ(start("assets/sound/tagged.mp3"), "open progress id3 complete ");
  ASSERT_TRUE(track->id3());
  EXPECT_EQ(track->id3()->title, "Anthem");
  EXPECT_EQ(track->url(), "assets/sound/tagged.mp3");
  EXPECT_EQ(start("assets/sound/missing.mp3"), "ioError ");
  EXPECT_FALSE(track->active());
}

TEST(TrackFiles, TimesAndEndings) {
  // A small number such as 0.5 is a share of the length, here 1500 of 3000 ms; a large one is
  // already a time.
  EXPECT_EQ(audio::Core::getTime(0.5, 3000), 1500);
  EXPECT_EQ(audio::Core::getTime(2500, 3000), 2500);
  // Only a dot in the last part of the path counts, and the ending comes back in lower case.
  const std::pair<const char*, const char*> endings[] = {
      {"a/b.Theme.MP3", "mp3"}, {"theme", ""}, {"a.b/theme", ""}, {"theme.", ""}};
  for (const auto& [path, ending] : endings) EXPECT_EQ(audio::Core::getFileExt(path), ending) << path;
}

TEST_F(Tracks, AreForgottenWhenTheyHaveEnded) {
  for (int i = 0; i < 5; ++i) sounds->play("clicked");
  // Five clicks make five tracks, and the fixture's own is the sixth.
  EXPECT_EQ(audio::Manager::instance().size(), 6u);
  pass(800);
  EXPECT_EQ(audio::Manager::instance().size(), 1u);  // the test's own
}

}  // namespace
}  // namespace karvo
