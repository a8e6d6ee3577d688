/*
 * Exercises loading, saving and caching of files against a ContentWorld, which supplies shipped
 * files, a cache folder and a server. Loads go through the shared AssetFile instance and normally
 * end in a callback during a later world.turn(), so a test queues its loads, turns the world and
 * then compares what Loads noted. The static sync calls answer at once and need no turn. LocalData
 * is tested as a store of short texts, and NetCacheFileList as a user of that store, which keeps
 * its list there as JSON.
 */
#include "engine/resource/LocalData.h"
#include "engine/resource/NetCacheFileList.h"
#include "system/Compression.h"
#include "system/Json.h"
#include "tests/engine/ContentWorld.h"

namespace karvo {

using testing::ElementsAre;

// Notes what became of every load.
struct Loads {
  // Entries stand in the order in which loads ended, so a test checks order and outcome together.
  // The callbacks hold the address of this object, which must therefore stay in place until its
  // loads have ended.
  std::vector<std::string> ends;
  uint32_t load(const std::string& uri, uint32_t attempts = 0, AssetFile::Accept accept = {}) {
    return AssetFile::instance()->loadFile(
        uri, [this](uint32_t, auto& name, auto& bytes) { ends.push_back(name + "=" + std::string(textOf(bytes))); },
        [this](uint32_t, auto& name) { ends.push_back(name + " failed"); }, attempts, std::move(accept));
  }
};

TEST(AssetFile, ReadsTheCacheThenTheApplicationAndAnswersLater) {
  ContentWorld world;
  Loads loads;
  world.ship("assets/a", "shipped");
  world.ship("assets/b", "shipped");
  // With the same name in both places the cached copy wins, so "newer" is expected and not
  // "shipped".
  world.cache("assets/a", "newer");
  Bytes packed = lzmaPack(bytesOf("unpacked"));
  world.ship("assets/packed", textOf(packed));

  uint32_t first = loads.load("/assets/a");
  EXPECT_GT(first, 0u);
  EXPECT_EQ(loads.load("assets/b"), first + 1);
  // This temporary object has no callbacks and so leaves no entry in ends; it only shows that ids
  // come from a count shared by the objects.
  EXPECT_EQ(AssetFile().loadFile("assets/b"), first + 2);  // no object gives an id again
  loads.load("assets/packed");
  loads.load("assets/none");
  // An empty name gets 0 in place of an id and no callback either: after the turn there are four
  // entries for five calls on loads.
  EXPECT_EQ(loads.load(""), 0u);
  EXPECT_TRUE(loads.ends.empty());
  world.turn();
  EXPECT_THAT(loads.ends,
              ElementsAre("assets/a=newer", "assets/b=shipped", "assets/packed=unpacked", "assets/none failed"));
  EXPECT_EQ(AssetFile::instance()->getCurrentTaskCount(), 0u);
}

TEST(AssetFile, AsksAServerAsOftenAsItMay) {
  ContentWorld world;
  Loads loads;
  world.server["good"] = "content";
  // Without a number of attempts a load asks five times. The next two ask twice each, as told,
  // which makes nine requests; the scheme may be in capitals.
  loads.load("http://update/missing");
  loads.load("HTTP://update/missing", 2);
  loads.load("http://update/good", 2, [](auto&, auto& unpacked) { return textOf(unpacked) == "other"; });
  world.turn(10);
  // An error page is no resource, and neither is what the caller refuses.
  EXPECT_EQ(world.requests.size(), 5u + 2 + 2);
  EXPECT_EQ(loads.ends.size(), 3u);
  for (const auto& end : loads.ends) EXPECT_TRUE(end.ends_with(" failed")) << end;
}

TEST(AssetFile, RunsSoManyDownloadsAtOnce) {
  ContentWorld world;
  AssetFile::instance()->MAX_URL_TASK = 2;
  Loads loads;
  for (const char* name : {"a", "b", "c"}) {
    world.server[name] = name;
    loads.load(std::string("http://update/") + name);
  }
  // The limit holds for requests under way, not for accepted tasks: "c" is already counted but
  // waits for a free place.
  EXPECT_EQ(world.network.requests.size(), 2u);
  EXPECT_EQ(AssetFile::instance()->getCurrentTaskCount(), 3u);
  world.turn(2);
  EXPECT_EQ(loads.ends.size(), 3u);
}

TEST(AssetFile, EndsTasks) {
  ContentWorld world;
  Loads loads;
  auto* files = AssetFile::instance();
  world.ship("a", "a");
  // Clearing a single task calls its failure callback at once, with no turn in between.
  files->clearTask(loads.load("a"));
  EXPECT_THAT(loads.ends, ElementsAre("a failed"));
  { Handle owner = files->guard(loads.load("a")); }
  loads.load("http://update/b");
  // With false the callers hear nothing. The guarded load above ended just as silently when its
  // Handle left the scope, so the one entry is still that of clearTask.
  files->clearAllTask(false);
  EXPECT_EQ(files->getCurrentTaskCount(), 0u);
  world.turn(2);
  EXPECT_EQ(loads.ends.size(), 1u);

  // A callback may start again what was ended.
  files->loadFile("a", {}, [&](uint32_t, auto&) { loads.load("a"); });
  // The failure callback queues a new load in the middle of the clearing. That load has to survive
  // it and end normally in the next turn.
  files->clearAllTask();
  world.turn();
  EXPECT_THAT(loads.ends, ElementsAre("a failed", "a=a"));
}

TEST(AssetFile, NamesStayInTheCacheFolder) {
  ContentWorld world;
  world.cache("assets/a", "a");
  world.ship("../outside", "precious");
  // The names climb out directly or after a step down, are empty or a bare root, or hold a
  // backslash. The last, "assets/..", comes out at the cache folder itself, so deleting it would
  // take everything.
  for (const char* name : {"../outside", "assets/../../outside", "/", "", "a\\b", "assets/.."}) {
    EXPECT_FALSE(AssetFile::syncSaveFile(name, "x")) << name;
    EXPECT_FALSE(AssetFile::syncLoadFile(name)) << name;
    AssetFile::syncDeleteFile(name);
    AssetFile::syncDeleteFolder(name);
  }
  EXPECT_FALSE(AssetFile::syncDeleteFile("assets"));  // a list of files may not take a folder
  EXPECT_EQ(world.cached("assets/a"), "a");
  EXPECT_EQ(world.cached("../outside"), "precious");
  // Deleting a file that does not exist counts as success, unlike in the browser test below.
  EXPECT_TRUE(AssetFile::syncDeleteFile("assets/never-was"));
  EXPECT_TRUE(AssetFile::syncDeleteFolder("assets"));
  EXPECT_EQ(world.cached("assets/a"), "(none)");
}

TEST(AssetFile, KeepsWhatItUnpacked) {
  ContentWorld world;
  Bytes packed = lzmaPack(bytesOf("text"));
  world.ship("packed", textOf(packed));
  world.ship("plain", "text");
  EXPECT_EQ(AssetFile::syncLoadFile("packed"), bytesOf("text"));
  EXPECT_EQ(AssetFile::syncLoadFile("plain"), bytesOf("text"));
  // The unpacked text goes into the cache under the same name, while a file that needed no
  // unpacking is not copied there.
  EXPECT_EQ(world.cached("packed"), "text");
  EXPECT_EQ(world.cached("plain"), "(none)");
}

TEST(LocalData, KeepsShortTexts) {
  ContentWorld world;
  EXPECT_EQ(LocalData::loadString("LANGUAGE_CODE"), "");
  EXPECT_TRUE(LocalData::saveString("/LANGUAGE_CODE", "en"));
  // A text is stored as its length in two bytes, high byte first, and then its bytes. The slash
  // before the key is dropped.
  EXPECT_EQ(readFile(world.folder / "storage/localdata/LANGUAGE_CODE"), (Bytes{0, 2, 'e', 'n'}));
  // Two bytes can count to 65535, so 65536 is one too many. A refused text leaves the earlier "en"
  // in place.
  for (const std::string& refused : {std::string(), std::string(65536, 'x')}) {
    EXPECT_FALSE(LocalData::saveString("LANGUAGE_CODE", refused));
  }
  EXPECT_EQ(LocalData::loadString("LANGUAGE_CODE"), "en");
  std::string longest(65535, 'x');
  EXPECT_TRUE(LocalData::saveString("LONG", longest));
  EXPECT_EQ(LocalData::loadString("LONG"), longest);
  EXPECT_FALSE(LocalData::saveString("../../escaped", "x"));
  // The length promises nine bytes but one follows; the answer is an empty text and not the part
  // that is there.
  EXPECT_TRUE(writeFile(world.folder / "storage/localdata/CUT", Bytes{0, 9, 'e'}));
  EXPECT_EQ(LocalData::loadString("CUT"), "");
}

TEST(AssetFile, InABrowserFilesAreAddressesAndNothingIsKept) {
  ContentWorld world("browser");
  world.ship("assets/a", "not for a browser");
  world.cache("assets/a", "neither");
  world.server["assets/a"] = "fetched";
  Loads loads;
  loads.load("/assets/a");
  loads.load("http://update/assets/a");
  loads.load("assets/none", 2);
  world.turn(3);
  EXPECT_THAT(loads.ends, ElementsAre("/assets/a=fetched", "http://update/assets/a=fetched", "assets/none failed"));
  // A plain name is fetched from the update server, with its leading slash dropped, yet the
  // callback gets the name as it was asked for. The missing file appears twice for its two
  // attempts.
  EXPECT_EQ(world.requests, (std::vector<std::string>{"http://update/assets/a", "http://update/assets/a",
                                                      "http://update/assets/none", "http://update/assets/none"}));

  EXPECT_FALSE(AssetFile::isFileAccessSupported());
  EXPECT_EQ(AssetFile::getCacheDirectory(), "");
  EXPECT_FALSE(AssetFile::isCacheFileExist("assets/a"));
  EXPECT_FALSE(AssetFile::syncLoadFile("assets/a"));
  EXPECT_FALSE(AssetFile::syncLoadFileFromAppFolder("assets/a"));
  EXPECT_FALSE(AssetFile::syncSaveFile("assets/a", "x"));
  EXPECT_FALSE(AssetFile::syncDeleteFile("assets/never-was"));
  EXPECT_FALSE(AssetFile::syncSaveString("KEY", "x"));

  NetCacheFileList pictures;
  pictures.addFile("http://pictures/1", bytesOf("x"));
  EXPECT_EQ(pictures.getCacheFile("http://pictures/1"), "");

  EXPECT_EQ(LocalData::loadString("LANGUAGE_CODE"), "");
  EXPECT_TRUE(LocalData::saveString("LANGUAGE_CODE", "en"));
  EXPECT_EQ(LocalData::loadString("LANGUAGE_CODE"), "en");
  EXPECT_TRUE(LocalData::saveString("LANGUAGE_CODE", "")) << "here it does clear the old one";
  EXPECT_EQ(LocalData::loadString("LANGUAGE_CODE"), "");
  EXPECT_FALSE(LocalData::saveString("../../../escaped", "x"));
}

TEST(NetCacheFileList, KeepsTheSumsItReadLessWhatIsTooOld) {
  ContentWorld world;
  const double now = static_cast<double>(wallClockMilliseconds());
  auto row = [](const char* file, double end) {
    return Value::Object{{"filename", file}, {"url", file}, {"endTime", numberText(end)}, {"size", 10}, {"hit", 7}};
  };
  world.cache("old", "x");
  world.cache("new", "x");
  // The sums do not fit the two rows, which shows that they are adjusted and not counted anew:
  // dropping "old" gives 5 - 1 = 4 and 100 - 10 = 90, where counting would give 1 and 10.
  LocalData::saveString(
      "NET_CACHE_FILE",
      writeJson(
          Value::Object{{"count", 5}, {"memTotal", 100}, {"list", Value::List{row("old", now - 1), row("new", now)}}}));
  NetCacheFileList files;
  EXPECT_EQ(files.count(), 4);
  EXPECT_EQ(files.memTotal(), 90);
  EXPECT_EQ(world.cached("old"), "(none)");
  EXPECT_EQ(files.getCacheFile("new"), "new");
  // The stored 7 is not taken over; the 1 comes from the getCacheFile call above.
  EXPECT_EQ(files.list().at(0).hit, 1u);
  files.deleteFile("new");
  EXPECT_EQ(world.cached("new"), "(none)");
  // Deleting also rewrites the stored list without a separate call to save: 90 - 10 = 80.
  EXPECT_EQ((*parseJson(LocalData::loadString("NET_CACHE_FILE")))["memTotal"].number(), 80);
}

}  // namespace karvo
