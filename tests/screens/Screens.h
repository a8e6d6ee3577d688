#pragma once

#include "engine/resource/LTOption.h"
#include "engine/resource/ResourceLibrary.h"
#include "lobby/Presenter.h"
#include "media/Input.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/LobbyPresenter.h"
#include "screens/frame/LobbyScreen.h"
#include "screens/frame/Screens.h"
#include "screens/frame/TopUIBase.h"
#include "system/Tasks.h"
#include "tests/lobby/Lobby.h"
#include "ui/UIHooks.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/events/UITouch.h"
#include "ui/input/InputController.h"
#include "ui/widgets/UIScrollBar.h"

namespace karvo {

// A screen of which only its way through the lobby matters.
struct FakeScreen : LobbyScreen {
  // Keeps a reference to the list of events, so the list has to outlive the screen.
  FakeScreen(std::string screen, std::vector<std::string>& events) : title(std::move(screen)), log(events) {
    setName(title);
  }
  void setdefault() override { note("reset"); }
  void entered() override { note("entered"); }
  void addToParent(UIView* parent) override {
    note("attach");
    LobbyScreen::addToParent(parent);
  }
  // Takes as many steps itself as stepsBack says: with 2 it answers true twice, then false, which
  // leaves the step to the lobby.
  bool stepBack() override { return stepsBack && stepsBack-- > 0; }
  uint32_t type() const override { return side; }
  uint32_t mode() const override { return page; }
  // The hook runs before the base class disposes, so it still sees the screen whole.
  void dispose() override {
    note("dispose");
    if (onDispose) onDispose();
    LobbyScreen::dispose();
  }
  void note(const std::string& event) { log.push_back(title + " " + event); }

  std::string title;
  std::vector<std::string>& log;
  std::function<void()> onDispose;
  int stepsBack = 0;  // that it takes itself
  uint32_t side = 0, page = 0;
};

// Keeps the dialogs, and opens the screens.
class ScreenPresenter : public TestPresenter {
 public:
  // The calls that concern screens go on to a real LobbyPresenter; the rest stays with
  // TestPresenter.
  bool open(Screen screen, const ScreenArguments& arguments) override { return lobby_.open(screen, arguments); }
  bool isOpen(Screen screen) const override { return lobby_.isOpen(screen); }
  void comeFromMain(Screen screen) override { lobby_.comeFromMain(screen); }
  void openOwnStatistics() override { lobby_.openOwnStatistics(); }
  void playEnergy(int32_t change) override { lobby_.playEnergy(change); }

 private:
  LobbyPresenter lobby_;
};

// The lobby with its interface, without a stage, a GPU or a showroom.
class Screens : public Lobby {
 protected:
  Screens() {
    auto& app = world.app;
    // The application owns the presenter; the fixture keeps only a pointer for the tests to look
    // at.
    presenter = &static_cast<TestPresenter&>(app.own<Presenter>(std::make_unique<ScreenPresenter>()));
    app.create<Files>(KARVO_ROOT, world.folder / "cache", world.folder / "storage");
    app.create<Tasks>();
    configuration().isMobileDevice = true;  // one design unit is one pixel
    UIViewManager::createInstance();
    window = UIWindow::createInstance();
    InputController::createInstance();
    window->setResolution(Point2D(1280, 720));
    for (const char* sheet : {"base", "en"}) {
      const auto file = readFile(std::string(KARVO_ROOT "/assets/ui/style/") + sheet + ".json");
      if (file) LTOption::setStyleSheet(textOf(*file));
    }
    // Sounds are noted by name instead of played. The hook holds this fixture and may be called
    // only while it lives.
    UIHooks::instance().playSound = [this](const std::string& name) { sounds.push_back(name); };
  }
  void SetUp() override {
    // Without built assets the test is skipped here, and lobbyUI stays null.
    if (!std::filesystem::exists(KARVO_ROOT "/assets/layout/main.xml")) GTEST_SKIP() << "content/build makes assets";
    enterLobby();
    lobbyUI = ExhibitionUIBase::createInstance(nullptr).get();
    window->addChild(lobbyUI->shared_from_this());
    std::vector<const char*> atlases{"ui", "bottom_background", "rank", "icon", "store_background"};
    atlases.push_back(configuration().isWebBrowser ? "web_ui" : "mobile_ui");
    if (configuration().isAndroidDevice) atlases.push_back("google");
    for (const char* atlas : atlases) {
      const std::string path = std::string("assets/ui/MainUI/") + atlas;
      // This one atlas has its texture as .atf, the others as .png; the tables beside them are
      // .json for each.
      const char* extension = path.ends_with("store_background") ? ".atf" : ".png";
      window->addAtlasTextureRes(parseTable(textOf(*readFile(KARVO_ROOT "/" + path + ".json"))), path + extension, 0,
                                 70);
    }
    settle();
  }

  // Frames until the files have arrived and nothing waits.
  void settle() {
    // Each round finishes the pending tasks, delivers their results and runs a frame, which may
    // ask for more files. The first four rounds never count as done, as nothing may have been
    // asked for yet. After 400 rounds the test fails with a list of what is still loading.
    for (int i = 0; i < 400; ++i) {
      world.app.find<Tasks>()->finish();
      world.app.find<Tasks>()->deliver();
      frames(1);
      if (i > 3 && !UIViewManager::instance()->haveWaitingView() && ResourceLibrary::instance()->isCompleted()) {
        return frames(1);
      }
    }
    ADD_FAILURE() << "still loading: " << ResourceLibrary::instance()->dumpNotCompleted();
  }
  void fake(Screen screen, const std::string& title) {
    // Replaces how the table makes this screen. Making it again under the same title replaces the
    // entry in screens, and arguments holds those of the latest one.
    ScreenTable::instance().row(screen).create = [this, title](const ScreenArguments& given) {
      arguments = given;
      return screens[title] = karvo::make<FakeScreen>(title, events);
    };
  }
  // The interface and its tweens move too.
  void frame() override {
    // Input comes first so that this frame already acts on it. The graveyard is emptied last,
    // after the lobby and the window have finished their updates.
    InputController::instance()->update(0.033);
    Lobby::frame();
    window->update(0.033);
    Graveyard::empty();
  }
  std::vector<std::string> wayBack() const {
    std::vector<std::string> names;
    for (const auto& step : lobbyUI->backList()) names.push_back(step.uiName);
    return names;
  }
  // Hands over the events so far and leaves the list empty, so the next call gives only what came
  // after. The list itself stays in place, as the fake screens refer to it.
  std::vector<std::string> takeEvents() { return std::exchange(events, {}); }
  TopUIBase& top() { return *TopUIBase::instance(); }
  // Press and release get a frame each, so that an update sees the key held down.
  void key(int code) {
    InputController::instance()->onKey({code, true, false});
    frames(1);
    InputController::instance()->onKey({code, false, false});
    frames(1);
  }

  UIWindow* window = nullptr;
  ExhibitionUIBase* lobbyUI = nullptr;
  std::vector<std::string> sounds;
  // Declared before screens, so the screens that refer to it are let go first.
  std::vector<std::string> events;
  std::map<std::string, std::shared_ptr<FakeScreen>> screens;
  ScreenArguments arguments;  // with which the last fake screen was made
};

}  // namespace karvo
