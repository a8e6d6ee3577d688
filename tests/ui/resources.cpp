/*
 * Checks how a view loads named resources: when a load ends, who is told about it, and what
 * happens if files are missing or the view is disposed first. The tests start a load on a shared
 * Screen, may change it while it is pending, then call settle() and compare the number of hook
 * calls. The last test needs no files and checks how a picture is looked up from a view through
 * its parents.
 */
#include "engine/resource/ResourceLibrary.h"
#include "media/display/Picture.h"
#include "tests/ui/Fixture.h"
#include "ui/MissingPicture.h"

namespace karvo {
namespace {

// Counts how often a load ends through the hook rather than through a callback, and still runs the
// base version.
struct Screen : UISprite {
  void onloadResourcesCompleted() override {
    ++loads;
    UISprite::onloadResourcesCompleted();
  }
  int loads = 0;
};

class ResourceTest : public UITest {
 protected:
  const std::string layout = "assets/layout/alert.xml";
  std::shared_ptr<Screen> screen = make<Screen>();
};

TEST_F(ResourceTest, BuildsWhenAllFilesAreThere) {
  screen->setName("screen");
  screen->isPop = true;
  screen->loadResources({{"one", layout}, {"two", layout}, {"three", "assets/layout/dialog.xml"}});
  screen->display();
  EXPECT_FALSE(screen->isLoadResourcesCompleted());
  EXPECT_EQ(screen->parent(), nullptr);
  settle();
  EXPECT_EQ(screen->loads, 1);
  EXPECT_EQ(screen->parent(), window) << "what was displayed meanwhile appears now";
  // Compares addresses, so two names for one file must lead to the same object and not to equal
  // copies.
  EXPECT_EQ(&screen->getResource("one"), &screen->getResource("two"));
  EXPECT_EQ(screen->getXMLResource("three")->get("name"), "dialog");
  EXPECT_THROW(screen->getResource("four"), std::invalid_argument);

  int calls = 0;
  screen->loadResources({{"again", layout}}, [&] { ++calls; });
  screen->loadResources({}, [&] { ++calls; });
  EXPECT_EQ(calls, 2) << "with everything there it ends within the call";
  EXPECT_EQ(screen->loads, 1) << "a callback takes the place of the hook";
}

TEST_F(ResourceTest, TwoLoadsDoNotDisturbEachOther) {
  std::string order;
  screen->loadResources({{"a", layout}}, [&] { order += 'a'; });
  screen->loadResources({{"b", "assets/layout/dialog.xml"}}, [&] { order += 'b'; });
  screen->loadResources({{"c", "assets/layout/version.xml"}}, [&] { order += 'c'; });
  // Takes the only file out of the second load, whose callback then stays silent while its
  // neighbours still end.
  screen->loaderReset("b");
  settle();
  // Sorted because the test does not fix which load ends first.
  std::sort(order.begin(), order.end());
  EXPECT_EQ(order, "ac");
}

TEST_F(ResourceTest, TheEndOfALoadCanStillBeChanged) {
  const std::vector<UIViewResource> files{{"a", layout}, {"b", "assets/layout/dialog.xml"}};
  int calls = 0;
  screen->loadResources(files, [&] { ++calls; });
  EXPECT_TRUE(screen->onloadResourcesCompletedCallback());
  screen->setOnloadResourcesCompletedCallback({});
  settle();
  EXPECT_EQ(calls, 0);
  EXPECT_EQ(screen->loads, 1) << "the hook takes the place of a callback that went";
  screen->setOnloadResourcesCompletedCallback([&] { ++calls; });
  EXPECT_FALSE(screen->onloadResourcesCompletedCallback()) << "nothing is loading any more";

  auto other = make<Screen>();
  other->loadResources({{"a", "assets/layout/version.xml"}, {"b", "assets/layout/dialog_energy.xml"}},
                       [&] { ++calls; });
  other->loaderReset("a");
  settle();
  EXPECT_EQ(calls, 0);
  EXPECT_EQ(other->loads, 1) << "the files that are still wanted end the load";
}

TEST_F(ResourceTest, AMissingPictureLeavesAMarkAndNothingElseMayMiss) {
  screen->loadResources({{"picture", "assets/none.png"}});
  settle();
  EXPECT_EQ(screen->loads, 1);
  EXPECT_EQ(screen->getBitmapDataResource("picture"), missingPicture());

  screen->loadResources({{"data", "assets/none.json"}});
  // The failure comes out of settle(), not out of loadResources(), and the hook count stays at 1.
  EXPECT_THROW(settle(), std::invalid_argument);
  EXPECT_EQ(screen->loads, 1);
}

TEST_F(ResourceTest, ADisposedViewHearsNothing) {
  screen->loadResources({{"a", layout}});
  screen->dispose();
  settle();
  EXPECT_EQ(screen->loads, 0);
}

// The nearest view that has the name wins, so removing the inner picture uncovers the outer one
// again.
TEST_F(ResourceTest, PicturesAreLentToTheViewsBelow) {
  auto outer = add(*window, "outer", {}), inner = add(*outer, "inner", {});
  auto one = std::make_shared<Picture>(Image(1, 1)), two = std::make_shared<Picture>(Image(2, 2));
  outer->addResource("flag", one);
  EXPECT_EQ(inner->getResourceOwner("flag"), one);
  inner->addResource("flag", two);
  EXPECT_EQ(inner->getResourceOwner("flag"), two);
  inner->removeResource("flag");
  EXPECT_EQ(inner->getResourceOwner("flag"), one);
  EXPECT_EQ(inner->getResourceOwner("none"), nullptr);
}

}  // namespace
}  // namespace karvo
