/*
 * Runs a PackageController against a pretended server and checks what it fetches, stores, deletes
 * and reports. A test publishes a set of packages, starts the controller and lets turns pass until
 * it has completed or failed; then the list of requests shows what was really asked for, in order.
 * The cache folder outlives a controller, so a restart within the same world shows what is
 * remembered on disk. Other tests look at the comparison of lists, the reading of rows and the
 * joining of paths directly.
 */
#include "engine/packages/PackageController.h"
#include "system/Compression.h"
#include "system/Json.h"
#include "tests/engine/ContentWorld.h"

namespace karvo {

using namespace packages;
using testing::AllOf;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

struct PackageWorld : ContentWorld {
  explicit PackageWorld(const char* device = "android-arm") : ContentWorld(device) {}

  // {"tiger": {"tiger/a.atf": "content"}}
  using Offer = std::map<std::string, std::map<std::string, std::string>>;
  // Puts the files, the list and the version file on the server. A list row holds the MD5 of the
  // content, the name and the size. Files published earlier stay on the server, so a package that
  // disappears does so through the list alone.
  void publish(int version, const Offer& offer, const char* versionFile = "pkgver.inf",
               const char* listFile = "pkglist.inf") {
    Value::Object list;
    size_t count = 0;
    size_t size = 0;
    for (const auto& [package, files] : offer) {
      Value::List rows;
      for (const auto& [name, content] : files) {
        rows.push_back(Value::List{md5(bytesOf(content)), name, content.size()});
        server["maps/" + name] = content;
        size += content.size();
        ++count;
      }
      list.emplace_back(package, std::move(rows));
    }
    // Has to be written before the list itself, which is moved away below and would then count no
    // packages.
    server[versionFile] = writeJson(Value::Object{{"version", version},
                                                  {"url_root", "http://update/maps/"},
                                                  {"package_count", list.size()},
                                                  {"file_count", count},
                                                  {"file_size", size}});
    server[listFile] = writeJson(std::move(list));
  }
  // Ends at success or failure alone; a controller that is paused, stopped or unsupported uses up
  // the 100 turns and fails the test. FAIL() leaves just this function, so the calling test goes
  // on.
  void run(PackageController& controller) {
    for (int i = 0; i < 100; ++i) {
      turn();
      if (controller.getCurrentStatus() == STATE::COMPLETED || controller.getCurrentStatus() == STATE::FAILED) return;
    }
    FAIL() << "state " << controller.getCurrentStatus();
  }
  // The program ends and starts again.
  void restart() {
    // The new controller is made before the old one is destroyed. Dropping the requests so far
    // makes the next list begin with the restart.
    fresh = std::make_unique<PackageController>(kind);
    takeRequests();
  }
  static constexpr PackageController::Kind kind{3, "/pkglist.inf", "/packages", "pkgver.inf", "pkglist.inf"};
  // Made after the base class, so the device given to the constructor is already set up when the
  // controller appears.
  std::unique_ptr<PackageController> fresh = std::make_unique<PackageController>(kind);
};

TEST(Packages, LoadAllOnceAndThenAskOnce) {
  PackageWorld world;
  world.publish(4, {{"desert", {{"desert/a", "aaa"}, {"desert/b", "bb"}}}, {"town", {{"town/a", "a"}}}});
  EXPECT_FALSE(world.fresh->isPackageUseable("desert"));
  world.fresh->start();
  world.run(*world.fresh);
  EXPECT_EQ(world.fresh->getCurrentStatus(), STATE::COMPLETED);
  EXPECT_EQ(world.cached("packages/desert/a"), "aaa");
  EXPECT_TRUE(world.fresh->isPackageUseable("desert"));
  // 3 + 2 + 1 bytes of the three files.
  EXPECT_EQ(world.fresh->getTotalFileSize(), 6u);
  EXPECT_EQ(world.fresh->getProgressRate(), 100);
  // The stored list has a fourth column that the server's lacks: the version with which the file
  // came, 4 here. Doubled braces stand for single ones in the format text.
  EXPECT_EQ(
      world.cached("pkglist.inf"),
      fmt::format(
          "{{\r\n\t\"desert\":\r\n\t[\r\n\t\t[\"{}\",\"desert/a\",3,4],\r\n\t\t[\"{}\",\"desert/b\",2,4]\r\n\t],\r\n"
          "\t\"town\":\r\n\t[\r\n\t\t[\"{}\",\"town/a\",1,4]\r\n\t]\r\n}}\r\n",
          md5(bytesOf("aaa")), md5(bytesOf("bb")), md5(bytesOf("a"))));

  world.restart();
  world.fresh->start();
  world.run(*world.fresh);
  EXPECT_EQ(world.fresh->getCurrentStatus(), STATE::COMPLETED);
  // With the same version and all files in place, the version file is the one request.
  EXPECT_THAT(world.takeRequests(), ElementsAre("pkgver.inf"));

  // What the player's system cleared away is fetched again.
  std::filesystem::remove(world.folder / "cache/packages/town/a");
  world.restart();
  world.fresh->start();
  world.run(*world.fresh);
  // Although the version is unchanged, a missing file makes the controller ask for the list again,
  // and then for that file alone.
  EXPECT_THAT(world.takeRequests(), ElementsAre("pkgver.inf", "pkglist.inf", "maps/town/a"));
}

TEST(Packages, ADamagedFileFailsAloneAndComesAgain) {
  PackageWorld world;
  world.publish(1, {{"desert", {{"desert/a", "aaa"}, {"desert/b", "bb"}}}});
  // As long as the true content, so the size agrees and the checksum has to tell.
  world.server["maps/desert/b"] = "xx";
  world.fresh->start();
  world.run(*world.fresh);
  EXPECT_EQ(world.fresh->getCurrentStatus(), STATE::FAILED);
  // A single bad file makes the run fail without an error of the controller itself; the count of
  // failed tasks of the package tells where to look.
  EXPECT_EQ(world.fresh->getLastErrorCode(), ERROR::NO_ERROR);
  EXPECT_EQ(world.fresh->getFailedTaskNumber("desert"), 1u);
  EXPECT_FALSE(world.fresh->isPackageUseable("desert"));
  EXPECT_EQ(world.cached("packages/desert/b"), "(none)");

  world.server["maps/desert/b"] = "bb";
  world.restart();
  world.fresh->start();
  world.run(*world.fresh);
  // The intact desert/a was kept from the failed run and is not fetched a second time.
  EXPECT_THAT(world.takeRequests(), ElementsAre("pkgver.inf", "pkglist.inf", "maps/desert/b"));
  EXPECT_TRUE(world.fresh->isPackageUseable("desert"));
}

TEST(Packages, FollowsChangesAndRemovals) {
  PackageWorld world;
  world.publish(1,
                {{"desert", {{"desert/a", "a"}, {"desert/b", "b"}, {"desert/c", "c"}}}, {"town", {{"town/a", "a"}}}});
  world.fresh->start();
  world.run(*world.fresh);
  // One file stays, b changes its content, c goes and d is new; the package town gives way to
  // wood. The requests below hold the changed and the new files, while those no longer listed
  // vanish from the cache.
  world.publish(2,
                {{"desert", {{"desert/a", "a"}, {"desert/b", "B"}, {"desert/d", "d"}}}, {"wood", {{"wood/a", "w"}}}});
  world.takeRequests();
  world.fresh->start();
  world.run(*world.fresh);
  EXPECT_THAT(world.takeRequests(),
              ElementsAre("pkgver.inf", "pkglist.inf", "maps/desert/b", "maps/desert/d", "maps/wood/a"));
  EXPECT_EQ(world.cached("packages/desert/b"), "B");
  EXPECT_EQ(world.cached("packages/desert/c"), "(none)");
  EXPECT_EQ(world.cached("packages/town/a"), "(none)");
  EXPECT_FALSE(world.fresh->hasPackage("town"));
  EXPECT_TRUE(world.fresh->hasPackage("wood"));
}

TEST(Packages, PauseAndContinue) {
  PackageWorld world;
  std::map<std::string, std::string> files;
  // Eight files are enough that after four turns some have arrived and some have not, which the
  // pause needs.
  for (int i = 0; i < 8; ++i) files[fmt::format("m/{}", i)] = "x";
  world.publish(1, {{"m", files}});
  auto& maps = *world.fresh;
  maps.start();
  world.turn(4);
  ASSERT_EQ(maps.getCurrentStatus(), STATE::DOWNLOADING);
  uint32_t done = maps.getTaskCompleteNumber();
  EXPECT_THAT(done, testing::AllOf(testing::Gt(0u), testing::Lt(8u)));
  maps.pause();
  world.network.requests.clear();
  world.turn(10);
  EXPECT_EQ(maps.getCurrentStatus(), STATE::PAUSED);
  EXPECT_EQ(maps.getTaskCompleteNumber(), done);
  maps.Continue();
  // Continue() merely arranges to go on, so a pause straight after it must cancel that, or
  // downloads would run in a paused controller.
  maps.pause();  // before the start that was just arranged
  world.turn(3);
  EXPECT_EQ(maps.getTaskCompleteNumber(), done);
  maps.Continue();
  world.run(maps);
  EXPECT_EQ(maps.getCurrentStatus(), STATE::COMPLETED);
  EXPECT_EQ(maps.getUnfinishSize(), 0);
}

TEST(Packages, DownloadsWaitForWifi) {
  PackageWorld world;
  world.publish(1, {{"m", {{"m/a", "a"}}}});
  Device::instance()->reachability = "ReachableViaWWAN";
  auto& maps = *world.fresh;
  maps.start();
  world.turn(10);
  // Time passes as well as turns, so it is not for want of a later attempt that nothing is
  // fetched. The version and the list come over the mobile network all the same; the one package
  // file waits, and the state stays DOWNLOADING.
  world.clock.advance(5000);
  world.turn(10);
  EXPECT_EQ(maps.getCurrentStatus(), STATE::DOWNLOADING);
  EXPECT_EQ(maps.getTaskFileNumber(), 1u);
  EXPECT_THAT(maps.getDownloadingPackageList(), IsEmpty());
  EXPECT_THAT(world.takeRequests(), ElementsAre("pkgver.inf", "pkglist.inf"));
  // The player agrees to pay for it.
  maps.setWifiRequired(false);
  world.clock.advance(5000);
  world.run(maps);
  EXPECT_TRUE(maps.isPackageUseable("m"));
}

TEST(Packages, AComparisonMayLeaveVersionsAlone) {
  PackageWorld world;
  Local local("/list.inf", "/packages");
  ASSERT_TRUE(local.addFile("m", {"0a", "m/a", 1, 1}));
  Remote remote("", "");
  remote.version = 2;
  remote.packageList = local.packageList;
  // The contents are equal, so there is nothing to fetch either way. By default the comparison
  // still lifts the version of an unchanged file to the remote one, from 1 to 2; with false it
  // leaves the local list as it was.
  EXPECT_THAT(local.comparePackages(remote, false), IsEmpty());
  EXPECT_EQ(local.packageList[0].fileList[0].file_version, 1);
  EXPECT_THAT(local.comparePackages(remote), IsEmpty());
  EXPECT_EQ(local.packageList[0].fileList[0].file_version, 2);
  EXPECT_TRUE(local.removePackage("m"));
  EXPECT_FALSE(local.removePackage("m"));
}

TEST(Packages, CommandsByState) {
  PackageWorld world;
  auto& maps = *world.fresh;
  maps.pause();
  EXPECT_EQ(maps.getLastErrorCode(), ERROR::STATE_ERROR_FOR_PAUSE);
  // Nothing is known before a start, which is told by -1 and not by 0, the answer for a finished
  // download.
  EXPECT_EQ(maps.getUnfinishSize(), -1);
  maps.start();
  maps.start();
  EXPECT_EQ(maps.getLastErrorCode(), ERROR::STATE_ERROR_FOR_START);
  maps.Continue();
  EXPECT_EQ(maps.getLastErrorCode(), ERROR::STATE_ERROR_FOR_CONTINUE);
  // Nothing was published, so the run fails at the very first information it needs.
  world.run(maps);
  EXPECT_EQ(maps.getCurrentStatus(), STATE::FAILED);
  EXPECT_EQ(maps.getLastErrorDescription(), "Failed to load server packages info.");
  // A failed controller may be started again, and a stop right behind it holds through the
  // following turns.
  maps.start();
  maps.stop();
  world.turn(20);
  EXPECT_EQ(maps.getCurrentStatus(), STATE::STOPED);

  PackageWorld desktop("linux");
  desktop.fresh->start();
  EXPECT_EQ(desktop.fresh->getCurrentStatus(), STATE::UNSUPPORT);
  EXPECT_EQ(desktop.fresh->getLastErrorCode(), ERROR::UNSUPPORT);
  // Where packages are not supported, every question must be answered with yes, even for an
  // unknown name, or the game would wait for a download that never begins.
  EXPECT_TRUE(desktop.fresh->isPackageUseable("any"));
}

TEST(Packages, Rows) {
  // A row needs a checksum, a name that does not climb out with "..", and a size above 0, which
  // may also be written as text. The version behind them may be missing or unreadable without
  // spoiling the row.
  const std::pair<const char*, bool> cases[] = {{R"(["m","n",1])", true},     {R"(["m","n","12",3])", true},
                                                {R"(["m","n",0])", false},    {R"(["m","n","x"])", false},
                                                {R"(["","n",1])", false},     {R"(["m","",1])", false},
                                                {R"(["m","../n",1])", false}, {R"("m")", false},
                                                {R"(["m","n",1,"x"])", true}};
  for (auto [row, isGood] : cases) EXPECT_EQ(IFile::fromRow(*parseJson(row)).has_value(), isGood) << row;
  EXPECT_EQ(joinPath("a/", "/b"), "a/b");
  EXPECT_EQ(joinPath("a", "b"), "a/b");
  // With an empty first part the second comes back untouched, slashes included; otherwise exactly
  // one slash joins the two.
  EXPECT_EQ(joinPath("", "//b"), "//b");
  EXPECT_EQ(ERROR::getDescription(7), "Unknown error type: 7");
}

}  // namespace karvo
