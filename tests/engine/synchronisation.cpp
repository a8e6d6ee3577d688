/*
 * Runs the update of the game's files against a server that is only a map, and the loading of data
 * tables from the files it leaves behind. SyncWorld ships one version with the game and publishes
 * another; synchronise() turns the world until the update is done, and the tests look at the
 * requests, the cache and what load() finds. A file in the cache goes before the shipped one of
 * the same name. What is still to be fetched stands in update.inf, a journal in the cache that is
 * gone once nothing is left.
 */
#include "engine/resource/StaticDataMapping.h"
#include "engine/resource/SynchroRemoteData.h"
#include "system/Compression.h"
#include "tests/engine/ContentWorld.h"

namespace karvo {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

using Published = std::map<std::string, std::string>;

struct SyncWorld : ContentWorld {
  static std::string version(int number) { return fmt::format(R"({{"ver":{},"count":1}})", number); }
  // Each row holds the MD5 of the content and the name. A test can therefore damage a download by
  // changing only the server's file after publish(), since the listed sum stays that of the good
  // one.
  static std::string list(const Published& files) {
    Value::List rows;
    for (const auto& [name, content] : files) rows.push_back(Value::List{md5(bytesOf(content)), name});
    return writeJson(Value::Object{{"version", "1"}, {"root", "http://update/files"}, {"resource", std::move(rows)}});
  }
  // Clearing the server first makes files of earlier versions unavailable, so a request for one of
  // them cannot succeed by accident.
  void publish(int number, const Published& files) {
    server.clear();
    server["version.inf"] = version(number);
    server["list.inf"] = list(files);
    for (const auto& [name, content] : files) server["files/" + name] = content;
  }
  void shipVersion(int number, const Published& files) {
    ship("version.inf", version(number));
    ship("list.inf", list(files));
    for (const auto& [name, content] : files) ship("assets/" + name, content);
  }
  SynchroRemoteData& synchronise() {
    auto& sync = *SynchroRemoteData::instance();
    sync.startSynchronization();
    // The limit of 200 turns makes an update that never ends a failed test instead of one that
    // hangs.
    for (int i = 0; i < 200 && !sync.isCompleted(); ++i) turn();
    EXPECT_TRUE(sync.isCompleted());
    return sync;
  }
  std::string load(const std::string& name) {
    auto bytes = AssetFile::syncLoadFile("assets/" + name);
    return bytes ? std::string(textOf(*bytes)) : "(none)";
  }
};

TEST(Synchronisation, IsDoneAtOnceWhereNoFilesCanBeKept) {
  Application app;
  auto& sync = *SynchroRemoteData::instance();
  // The first round looks before any start, the second after one: both states must already count
  // as done.
  for (int i = 0; i < 2; ++i, sync.startSynchronization()) {
    EXPECT_TRUE(sync.isCompleted());
    EXPECT_TRUE(sync.isSucceed());
  }
}

TEST(Synchronisation, FetchesWhatChangedAndNothingElse) {
  SyncWorld world;
  world.shipVersion(1, {{"same", "same"}, {"changed", "old"}, {"gone", "gone"}});
  // The server's list differs from the shipped one, but the versions are equal, so the list must
  // not even be asked for.
  world.publish(1, {});
  EXPECT_TRUE(world.synchronise().isSucceed());
  EXPECT_THAT(world.takeRequests(), ElementsAre("version.inf"));

  // "same" has an unchanged sum and is not fetched, and "gone", missing from the new list, causes
  // no request.
  world.publish(2, {{"same", "same"}, {"changed", "new"}});
  EXPECT_TRUE(world.synchronise().isSucceed());
  EXPECT_THAT(world.takeRequests(), ElementsAre("version.inf", "list.inf", "files/changed"));
  EXPECT_EQ(world.load("changed"), "new");
  EXPECT_EQ(world.cached("version.inf"), SyncWorld::version(2));
  EXPECT_EQ(world.cached("update.inf"), "(none)");

  EXPECT_TRUE(world.synchronise().isSucceed());
  EXPECT_THAT(world.takeRequests(), ElementsAre("version.inf"));
}

TEST(Synchronisation, GoesOnWhereItWasCutOff) {
  SyncWorld world;
  world.shipVersion(1, {});
  Published files;
  for (int i = 0; i < 20; ++i) files[fmt::format("file{:02}", i)] = fmt::format("content {}", i);
  world.publish(2, files);
  auto& sync = *SynchroRemoteData::instance();
  sync.startSynchronization();
  // Four turns are enough for some of the twenty downloads but not for all, as the bounds on what
  // is left make sure.
  world.turn(4);
  ASSERT_FALSE(sync.isCompleted());
  EXPECT_EQ(sync.totalTaskCount(), 20u);
  uint32_t left = sync.currentTaskCount();
  EXPECT_LT(left, 20u);
  EXPECT_GT(left, 0u);

  // The program ends here; the next one finds only the folders.
  world.app.drop<SynchroRemoteData>();
  world.app.drop<AssetFile>();
  world.network.requests.clear();
  world.takeRequests();
  EXPECT_TRUE(world.synchronise().isSucceed());
  // One request is for version.inf, the others for the files that were left. The list is not asked
  // for again, because the journal already names them.
  EXPECT_EQ(world.takeRequests().size(), 1 + left);
  for (const auto& [name, content] : files) EXPECT_EQ(world.load(name), content);
}

TEST(Synchronisation, FailedFilesComeAgainAndOnlyTablesStopTheGame) {
  SyncWorld world;
  world.shipVersion(1, {{"data/t.db", "old table"}});
  world.publish(2, {{"picture", "good"}, {"damaged", "good"}});
  // The sum no longer matches, so the content is not kept and the file stays in the journal. The
  // update still counts as a success, as it is no table.
  world.server["files/damaged"] = "evil";
  EXPECT_TRUE(world.synchronise().isSucceed());
  EXPECT_EQ(world.load("damaged"), "(none)");
  EXPECT_THAT(
      world.cached("update.inf"),
      "[\r\n{\"type\":\"DOWNLOAD\",\"filename\":\"/assets/damaged\",\"url\":\"http://update/files/damaged\"}\r\n]\r\n");
  world.takeRequests();
  world.server["files/damaged"] = "good";
  world.synchronise();
  EXPECT_THAT(world.takeRequests(), ElementsAre("version.inf", "files/damaged"));
  EXPECT_EQ(world.load("damaged"), "good");

  world.publish(3, {{"data/t.db", "new table"}});
  // A table that arrives damaged leaves the old one in use and the update succeeds; below, one
  // that cannot be fetched at all makes it fail.
  world.server["files/data/t.db"] = "damaged table";
  EXPECT_TRUE(world.synchronise().isSucceed());
  EXPECT_EQ(world.load("data/t.db"), "old table");
  world.server.erase("files/data/t.db");
  world.takeRequests();
  EXPECT_FALSE(world.synchronise().isSucceed());
  EXPECT_EQ(world.takeRequests().size(), 3u * (1 + 2));  // three passes, two attempts each
}

TEST(Synchronisation, ANewerGameDropsOlderDownloads) {
  SyncWorld world;
  // The cache holds version 5 and the game brings 7, so all that was downloaded for 5 has to go,
  // or the old "a" would hide the shipped one.
  world.cache("version.inf", SyncWorld::version(5));
  world.cache("list.inf", SyncWorld::list({}));
  world.cache("assets/a", "old download");
  world.cache("pkgtanklist.inf", "{}");
  world.shipVersion(7, {{"a", "new"}});
  world.publish(7, {});
  world.synchronise();
  EXPECT_EQ(world.load("a"), "new");
  EXPECT_EQ(world.cached("pkgtanklist.inf"), "(none)");

  // The same version: only what was still to be fetched is older than what came with the game.
  world.cache("version.inf", SyncWorld::version(7));
  world.cache("assets/a", "half an update");
  world.cache("assets/b", "download");
  world.cache("update.inf", R"([{"type":"DOWNLOAD","filename":"/assets/a","url":"http://update/files/a"},
                                {"type":"DOWNLOAD","filename":"/assets/b","url":"http://update/files/b"}])");
  // Both files are in the journal, but only "a" also came with the game, so its cached copy gives
  // way. "b" has no shipped copy and stays.
  world.synchronise();
  EXPECT_EQ(world.load("a"), "new");
  EXPECT_EQ(world.load("b"), "download");
  EXPECT_EQ(world.cached("update.inf"), "(none)");
}

TEST(Synchronisation, HostileAndBrokenServers) {
  struct Case {
    const char* version;
    const char* list;
    bool isSucceed;
    const char* log;
  };
  // The installed version is 2. Only an unreadable version.inf or list.inf fails; missing or odd
  // fields and an older server leave the game as it is. Numbers may come as text, as "3" does. In
  // the last case all rows lead out of the folder, name no file or have the wrong form, and are
  // passed over.
  const Case cases[] = {
      {"<html>", "", false, "Parse JSON (remote)version.inf failed!"},
      {R"({"count":1})", "", true, "Missing (ver)"},
      {R"({"ver":1})", "", true, "Missing (count)"},
      {R"({"ver":"x","count":1})", "", true, "Illegal value"},
      {R"({"ver":1,"count":1})", "", true, "CLIENT_VERSION_INF: 2 SERVER_VERSION_INF: 1"},
      {R"({"ver":"3","count":"1"})", "[]", false, "(remote)list.inf failed!"},
      {R"({"ver":3,"count":1})", R"({"root":"http://update/files","resource":[]})", true, "No different found"},
      {R"({"ver":3,"count":1})",
       R"({"root":"http://update/files","resource":[["0","../../outside"],["0",""],["0","a/"],[],5,["0"]]})", true,
       "No different found"},
  };
  for (const Case& c : cases) {
    // A world for each case keeps the cache of one from changing the next.
    SyncWorld world;
    world.shipVersion(2, {});
    world.server["version.inf"] = c.version;
    world.server["list.inf"] = c.list;
    EXPECT_EQ(world.synchronise().isSucceed(), c.isSucceed) << c.version;
    EXPECT_THAT(world.log, Contains(HasSubstr(c.log)));
  }
}

TEST(Synchronisation, ADamagedJournalStopsNothing) {
  SyncWorld world;
  world.shipVersion(1, {});
  world.publish(1, {{"a", "a"}});
  // Only the last entry is complete and points into the assets; the others must be skipped without
  // losing it. The versions are equal, so the request for "a" can come from nowhere but the
  // journal.
  world.cache("update.inf", R"([5, {}, {"type":"DOWNLOAD","filename":"/assets/nowhere"},
                                {"type":"DOWNLOAD","filename":"x","url":"http://update/files/a"},
                                {"type":"REMOVE","filename":"/version.inf","url":""},
                                {"type":"DOWNLOAD","filename":"/assets/a","url":"http://update/files/a"}])");
  EXPECT_TRUE(world.synchronise().isSucceed());
  EXPECT_THAT(world.takeRequests(), ElementsAre("version.inf", "files/a"));
  EXPECT_EQ(world.cached("update.inf"), "(none)");
}

TEST(Synchronisation, APowerCutCostsOnlyNewDownloads) {
  SyncWorld world;
  world.shipVersion(1, {{"a", "old"}});
  // "empty" is rightly of no length. An empty file in the cache is fetched again only where the
  // list says it should have content, so "empty" is not asked for below while "a" is.
  world.publish(2, {{"a", "new"}, {"b", "b"}, {"empty", ""}});
  world.synchronise();
  world.cache("assets/a", "");
  world.takeRequests();
  world.synchronise();
  EXPECT_THAT(world.takeRequests(), ElementsAre("version.inf", "files/a"));
  EXPECT_EQ(world.load("a"), "new");

  // Without the list of what is there, that of the installed game serves.
  world.cache("list.inf", "");
  world.cache("assets/b", "");
  world.publish(3, {{"a", "newer"}, {"b", "b"}});
  world.synchronise();
  EXPECT_EQ(world.load("a"), "newer");
  EXPECT_EQ(world.load("b"), "b");
  EXPECT_EQ(world.cached("version.inf"), SyncWorld::version(3));
}

TEST(Synchronisation, ShowsTheLabelInThePlayersLanguage) {
  SyncWorld world;
  // The text begins with a UTF-8 byte order mark, which has to be skipped before the JSON is read.
  world.ship("assets/ui/splash/downloading.json", "\xEF\xBB\xBF{\"DOWNLOADING\":{\"pt_br\":\"BAIXANDO\"}}");
  auto& sync = world.synchronise();
  EXPECT_EQ(sync.downloadLocalString(), "DOWNLOADING");
  EXPECT_EQ(sync.downloadLocalStyle()["size"].integer(), 22);
  // Stored strings begin with their length in two bytes, here 0 and 5. The explicit 7 is needed
  // because the leading zero would otherwise end the string. "pt-BR" has to find the key "pt_br".
  writeFile(world.folder / "storage/localdata/LANGUAGE_CODE", bytesOf(std::string("\0\5pt-BR", 7)));
  EXPECT_EQ(world.synchronise().downloadLocalString(), "BAIXANDO");
}

TEST(StaticTables, FillInPlaceAndByTheirInnerName) {
  ContentWorld world;
  auto& tables = *StaticDataMapping::instance();
  EXPECT_TRUE(tables.isComplete());
  // The list is handed out empty before the table is loaded and must be filled in place, as the
  // same pointer is looked at after loading.
  auto list = tables.getDataMapping("inner");
  EXPECT_TRUE(list->empty());
  // The file is called outer but the table inside it inner, and the inner name counts. The second
  // row is too short and gets a null text; the third has a value too many, and its "3" is still
  // found as the number 3.
  world.ship(
      "assets/data/outer.db",
      R"({"name":"inner","version":3,"update":"now","field":["id","text"],"data":[[1,"one"],[2],["3","three",0]]})");
  int calls = 0;
  tables.loadMapping("outer", [&] { ++calls; });
  // A table that does not exist never calls back, yet it must not keep isComplete() false.
  tables.loadMapping("missing", [&] { ++calls; });
  EXPECT_FALSE(tables.isComplete());
  world.turn();
  EXPECT_TRUE(tables.isComplete());
  EXPECT_EQ(calls, 1);
  ASSERT_EQ(list->size(), 3u);
  EXPECT_EQ(list->find("id", 3)["text"].string(), "three");
  EXPECT_FALSE((*list)[1]["text"]);
  EXPECT_EQ(tables.getDataVersion("inner"), "3");

  // Loaded again: by position, and further rows stay.
  tables.addMapping(bytesOf(R"({"name":"inner","field":["text","id"],"data":[["uno",1]]})"));
  // The new table names its fields in another order and has one row, which replaces the first; the
  // other two remain.
  EXPECT_EQ(list->find("id", 1)["text"].string(), "uno");
  EXPECT_EQ(list->size(), 3u);
  tables.removeAll();
  EXPECT_NE(tables.getDataMapping("inner"), list);
}

TEST(StaticTables, ADamagedDownloadGivesWayToTheShippedTable) {
  SyncWorld world;
  world.shipVersion(1, {{"data/t.db", R"({"name":"t","field":["id"],"data":[[1]]})"}});
  world.publish(2, {{"data/t.db", R"({"name":"t","field":["id"],"data":[[1],[2]]})"}});
  world.synchronise();
  auto& tables = *StaticDataMapping::instance();
  // A cut-off text, a list instead of an object and a table without its fields: each must lead
  // back to the shipped table, which has one row where the download has two.
  for (const char* damaged : {"{\"name\":\"t\",", "[1]", "{\"name\":\"t\",\"data\":[[1]]}"}) {
    world.cache("assets/data/t.db", damaged);
    tables.removeAll();
    tables.loadMapping("t");
    world.turn();
    EXPECT_EQ(tables.getDataMapping("t")->size(), 1u) << damaged;
  }
  // The server still has the same version, so the two rows show that the damaged download is
  // fetched again.
  world.synchronise();
  tables.loadMapping("t");
  world.turn();
  EXPECT_EQ(tables.getDataMapping("t")->size(), 2u);
}

}  // namespace karvo
