#include "engine/resource/NetCacheFileList.h"
#include "engine/resource/ResourceLibraryIcon.h"
#include "tests/engine/World.h"
#include "tests/support/FakeNetwork.h"

namespace karvo {
namespace {

constexpr const char* kAvatar = "HTTP://pictures.example/1.png";  // capitals count too

// Members are built in this order, and network and icons both need world, which therefore has to
// stay first.
struct Icons : testing::Test {
  EngineWorld world;
  FakeNetwork& network = static_cast<FakeNetwork&>(world.application.own<Network>(std::make_unique<FakeNetwork>()));
  ResourceLibraryIcon& icons = *ResourceLibraryIcon::instance();
  std::vector<std::string> heard;

  Icons() { world.addFile("assets/baseui/friend/net_empty.png", encodePng(Image(2, 2))); }

  std::shared_ptr<ByteArrayLoader> ask(const std::string& url, const std::string& name) {
    return ByteArrayLoader::load(
        url, {},
        [this, name](ByteArrayLoader& loader) {
          auto& picture = dynamic_cast<BitmapDataLoader&>(loader).bitmapData();
          heard.push_back(name + " " + std::to_string(picture.width));
        },
        true);
  }
  void answer(const Bytes& body, int status = 200) {
    ASSERT_FALSE(network.requests.empty());
    // The request leaves the queue before its callback runs, so a request made from inside the
    // callback can join the queue undisturbed.
    auto request = std::move(network.requests.front());
    network.requests.erase(network.requests.begin());
    request.done({status, body, ""});
  }
  void settle() {
    for (int i = 0; i < 30; ++i) {
      world.turn();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  }
};

TEST_F(Icons, OneDownloadServesAllWhoAsk) {
  auto first = ask(kAvatar, "first");
  auto second = ask(kAvatar, "second");
  EXPECT_EQ(first, second);
  settle();
  EXPECT_EQ(dynamic_cast<BitmapDataLoader&>(*first).bitmapData().width, 2);  // meanwhile
  EXPECT_EQ(network.requests.size(), 1u);
  answer(encodePng(Image(7, 7)));
  settle();
  EXPECT_EQ(heard, (std::vector<std::string>{"first 7", "second 7"}));
  auto now = icons.getItem(kAvatar);
  EXPECT_NE(now, first);
  EXPECT_FALSE(first->hasContent());
}

TEST_F(Icons, TheStandInStaysWhereTheNetworkFails) {
  auto loader = ask(kAvatar, "first");
  settle();
  // The status is still 200; it is the body that cannot be read as a picture.
  answer(bytesOf("no picture"));
  settle();
  EXPECT_TRUE(heard.empty());
  EXPECT_EQ(icons.getItem(kAvatar), loader);
  EXPECT_TRUE(loader->hasContent());
}

TEST_F(Icons, AFileThatDidNotArriveMayBeAskedForAgain) {
  int count = 0;
  auto load = [&] {
    return ByteArrayLoader::loadXML("http://sales.example/1.xml", [&](ByteArrayLoader&) { ++count; });
  };
  auto loader = load();
  while (!network.requests.empty()) answer({}, 404);
  settle();
  // This call gets a new loader, and of the two callbacks just the second one will have run after
  // the answer.
  EXPECT_NE(load(), loader);
  answer(bytesOf("<sale/>"));
  settle();
  EXPECT_EQ(count, 1);
  load();
  EXPECT_EQ(count, 2);
}

TEST_F(Icons, GoWithTheirLastUser) {
  auto loader = ask("assets/baseui/friend/net_empty.png", "");
  settle();
  icons.getItem("assets/baseui/friend/net_empty.png");
  // At a count of 2 the content outlasts two removals and goes with the third.
  EXPECT_EQ(loader->refCount, 2);
  icons.removeItem("assets/baseui/friend/net_empty.png");
  icons.removeItem("assets/baseui/friend/net_empty.png");
  EXPECT_TRUE(loader->hasContent());
  icons.removeItem("assets/baseui/friend/net_empty.png");
  EXPECT_FALSE(loader->hasContent());
}

TEST_F(Icons, DownloadsStayOnDiskForThreeDays) {
  ask(kAvatar, "first");
  settle();
  answer(encodePng(Image(7, 7)));
  settle();
  auto again = [&] {
    // Without the library in memory the picture must come from disk. The fixture's icons still
    // refers to the dropped library, so leave it alone from here on.
    world.application.drop<ResourceLibraryIcon>();
    auto loader = ByteArrayLoader::load(
        kAvatar, {}, [](auto&) {}, true);
    settle();
    return dynamic_cast<BitmapDataLoader&>(*loader).bitmapData().width;
  };
  EXPECT_EQ(again(), 7);
  EXPECT_TRUE(network.requests.empty());
  world.clock->advance(72 * 3600 * 1000);
  EXPECT_EQ(again(), 2);
  EXPECT_EQ(network.requests.size(), 1u);
}

TEST_F(Icons, TheIndexOnDiskNeverOutgrowsItsFile) {
  NetCacheFileList files;
  const Bytes bytes = {1, 2, 3};
  // Sixty addresses of over 1500 characters are about 90 KB, too much for the index; the newest,
  // 59, is kept and the oldest, 0, is gone.
  for (int i = 0; i < 60; ++i)
    files.addFile("http://pictures.example/" + std::string(1500, 'x') + std::to_string(i), bytes);
  EXPECT_LT(files.list().size(), 60u);
  EXPECT_EQ(NetCacheFileList().list().size(), files.list().size());
  EXPECT_NE(files.getCacheFile("http://pictures.example/" + std::string(1500, 'x') + "59"), "");
  EXPECT_EQ(files.getCacheFile("http://pictures.example/" + std::string(1500, 'x') + "0"), "");
}

}  // namespace
}  // namespace karvo
