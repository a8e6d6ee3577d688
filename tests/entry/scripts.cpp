/*
 * Runs the client as a process of its own and judges it from outside, by its exit code, its log
 * and its screenshots. play() writes the script into a temporary folder, starts the client with a
 * fixed clock and seed, and waits for its end. The log and the pictures stay in that folder, so
 * they are read after play() has returned and before the ScriptRun goes.
 */
#include <gtest/gtest.h>

#include "system/Files.h"
#include "system/Image.h"
#include "tests/support/ClientProcess.h"
#include "tests/support/TemporaryFolder.h"

namespace karvo {

// The game plays a script; 0 where nothing in it failed.
struct ScriptRun {
  int play(const std::string& script, std::vector<std::string> more = {}) {
    writeFile(folder / "script", bytesOf(script));
    std::vector<std::string> arguments{"--headless", "--fixed-clock", "--seed",          "1",      "--size",
                                       "640x360",    "--script",      folder / "script", "--shot", folder / "end.png"};
    // The arguments in more take the place of the default scene and are not added to it.
    if (more.empty()) more = {"--scene", "shapes"};
    arguments.insert(arguments.end(), more.begin(), more.end());
    return waitForClient(startClient(arguments, errors));
  }
  std::string log() const { return std::string(textOf(readFile(folder / "log").value_or(Bytes()))); }

  TemporaryFolder folder;
  // Needs folder to be declared before it. log() reads the file in the folder even where a test
  // sends the errors elsewhere.
  std::filesystem::path errors = folder / "log";
};

TEST(Scripts, SayWhetherTheyWorked) {
  const std::pair<const char*, const char*> cases[] = {
      {"key a\ntype text # and so on\ntap 5 5\ndrag 1 1 50 50 100\nwait 50\nquit\njump", ""},
      {"until main/button 100", "script:1: until main/button 100: there is no such view"},
      {"\ntap main", "script:2: tap main: there is no such view"},
      {"key nokey", "no such key"},
      {"wait long", "needs milliseconds"},
      {"jump", "no such command"}};
  ScriptRun run;
  for (auto [script, failure] : cases) {
    EXPECT_EQ(run.play(script), *failure ? 1 : 0) << run.log();
    EXPECT_NE(run.log().find(failure), std::string::npos) << run.log();
  }
  EXPECT_EQ(run.play("quit", {"--scene", "nowhere"}), 1);
  EXPECT_EQ(run.play("quit", {"--assets", run.folder}), 1);
  EXPECT_NE(run.log().find("run content/build first"), std::string::npos) << run.log();
}

TEST(Scripts, GoOnWhereNobodyCanReadTheLog) {
  ScriptRun run;
  // Each write to this device fails as if the disk were full.
  run.errors = "/dev/full";
  EXPECT_EQ(run.play("try main\nquit", {"--scene", "shapes", "--trace-messages", "/dev/full"}), 0);
  EXPECT_EQ(run.play("jump"), 1) << "a line of the log";
  EXPECT_EQ(run.play("quit", {"--scene", "nowhere"}), 1) << "the last words";
}

TEST(Scripts, ThePictureIsTheSameEveryTime) {
  ScriptRun run;
  std::vector<Bytes> pictures;
  for (int i = 0; i < 2; ++i) {
    ASSERT_EQ(run.play("wait 500\nshot middle\nwait 500\nquit"), 0) << run.log();
    for (const char* name : {"middle.png", "end.png"}) {
      pictures.push_back(readFile(run.folder / name).value_or(Bytes()));
    }
  }
  // A missing file is read as empty bytes, and two of those would be equal too, so the picture has
  // to decode first.
  auto middle = decodeImage(pictures[0], Alpha::Straight);
  ASSERT_TRUE(middle);
  EXPECT_EQ(middle->width, 640);
  EXPECT_EQ(pictures[0], pictures[2]);
  EXPECT_EQ(pictures[1], pictures[3]);
  EXPECT_NE(pictures[0], pictures[1]);  // something in it turns
}

TEST(Scripts, ThePictureOutlivesAResetOfTheGpu) {
  if (!std::filesystem::exists(KARVO_ROOT "/version.inf")) GTEST_SKIP() << "content/build makes assets";
  ScriptRun run;
  const char* script = "wait 1500\nshot before\nlose\nwait 500\nshot after";
  ASSERT_EQ(run.play(script, {"--scene", "layouts", "option"}), 0) << run.log();
  const auto before = readFile(run.folder / "before.png");
  ASSERT_TRUE(before);
  EXPECT_EQ(before, readFile(run.folder / "after.png"));
}

TEST(Scripts, EndAtOnceWhereNothingCanBeDrawn) {
  ScriptRun run;
  // Set in this process for the client to inherit, and taken back for the tests that follow. The
  // check between them is an EXPECT, so a failure still gets to unsetenv.
  setenv("MESA_GLES_VERSION_OVERRIDE", "2.0", 1);
  EXPECT_EQ(run.play("wait 100"), 1);
  unsetenv("MESA_GLES_VERSION_OVERRIDE");
  // Newer versions of SDL refuse the window already.
  const bool isTold = run.log().find("there is no OpenGL ES 3") != std::string::npos ||
                      run.log().find("No window: ") != std::string::npos;
  EXPECT_TRUE(isTold) << run.log();
}

}  // namespace karvo
