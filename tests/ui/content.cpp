// The game's own layouts and pictures, where content/build has made them.
#include <set>
#include <thread>

#include "system/Json.h"
#include "tests/ui/Fixture.h"
#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"
#include "ui/dialogs/DialogUIBase.h"

namespace karvo {
namespace {

class ContentTest : public UITest {
 protected:
  ContentTest() : UITest(KARVO_ROOT) {}
  // Skipping here keeps the test body from running. The style sheet read afterwards replaces the
  // one that the base constructor has set from the fixtures.
  void SetUp() override {
    if (files().empty()) GTEST_SKIP() << "there are no assets; content/build makes them";
    LTOption::setStyleSheet(textOf(*Files::instance()->read(Folder::Application, "assets/ui/style/base.json")));
  }
  static std::vector<std::string> files(const std::string& folder = "assets/layout") {
    return Files::instance()->list(Folder::Application, folder);
  }
};

TEST_F(ContentTest, EveryLayoutBuilds) {
  std::set<std::string> frames;
  for (auto& file : files("assets/ui")) {
    if (!file.ends_with(".json")) continue;
    auto atlas = parseJson(textOf(*Files::instance()->read(Folder::Application, file)));
    // The frame names of all atlases go into one set first, because a layout names a picture
    // without saying which atlas holds it.
    for (auto& [name, frame] : (*atlas)["frames"].object()) frames.insert(name);
  }
  // Calls itself for the children, which is why it is a std::function. A picture passes if it is
  // empty, a frame of an atlas or a file of its own.
  std::function<void(const XmlNode&, const std::string&)> checkPictures = [&](const XmlNode& view, auto& file) {
    auto& picture = view.get("filename");
    if (view.get("type") == "image" && !picture.empty() && !frames.count(picture)) {
      EXPECT_TRUE(Files::instance()->exists(Folder::Application, picture)) << file << " shows " << picture;
    }
    for (auto& child : view.children) checkPictures(*child, file);
  };
  for (auto& file : files()) {
    auto layout = XMLResourcesBase::getXMLByName(std::filesystem::path(file).stem().string());
    checkPictures(*layout, file);
    auto root = make<UIViewContainer>();
    EXPECT_NO_THROW(UIViewFactory::instace().loadFromXml(*root, layout)) << file;
    // Failed assertions are only collected while building. They are turned into failures here and
    // cleared, so that none is blamed on the next layout.
    for (auto& report : reports) ADD_FAILURE() << file << ": " << report;
    reports.clear();
  }
}

TEST_F(ContentTest, EveryDialogFindsItsViewsAndPictures) {
  using D = DialogUIBase;
  for (uint32_t mode : {D::ALERT_MODE, D::DIALOG_YES_MODE, D::DIALOG_NO_MODE, D::ENJOY_MODE, D::ENERGY_MODE,
                        D::NO_CLOSE_MODE, D::CHANGE_ACCOUNT_MODE, D::SERVER_BONUS_MODE, D::BIND_ACCOUNT_MODE}) {
    auto dialog = manager->createDialog("key", mode, "", "text");
    // The dialog gets its parent only once it is shown. The sleep is real time, since settle()
    // moves just the fake clock; after 300 rounds, at least 1.5 seconds, the wait gives up.
    for (int i = 0; i < 300 && !dialog->parent(); ++i) {
      settle();
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    EXPECT_TRUE(dialog->parent()) << "mode " << mode;
    manager->clear();
  }
  // In this test a single line in the log is a failure, whatever it says.
  for (auto& line : log) ADD_FAILURE() << line;
}

}  // namespace
}  // namespace karvo
