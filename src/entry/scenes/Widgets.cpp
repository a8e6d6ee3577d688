/*
 * Runs a demo scene that shows the pages of widgets one at a time. Starting it sets up the texts,
 * the atlases and the hooks, and picks the first page. The screen isn't built there, because
 * loading goes on over later frames: update() keeps checking and builds it once everything is
 * ready. From then on each update ticks the screen and then logs the queued breadcrumbs.
 */
#include <fmt/format.h>

#include "base/Configuration.h"
#include "base/Log.h"
#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/Viewport.h"
#include "engine/resource/LTOption.h"
#include "engine/resource/ResourceLibrary.h"
#include "entry/Scenes.h"
#include "entry/scenes/WidgetPages.h"
#include "media/display/Picture.h"
#include "system/Files.h"
#include "ui/ApplicationManager.h"
#include "ui/UIHooks.h"
#include "ui/UIViewFactory.h"
#include "ui/UIWindow.h"
#include "ui/widgets/UIButton.h"

namespace karvo {

namespace {

// Every widget in every mode, on pages: `--scene widgets lists`. The tabs below are called tab_buttons, tab_lists …,
// and what a page holds is at widgets/page/NAME. Each tap, sound and breadcrumb is a line in the log.
class WidgetsScene : public DemoScene {
 public:
  void start(const std::string& argument) override {
    LTOption::init();
    LTOption::initLanguage();
    // The callback holds a bare this, so the scene has to be alive when it is called.
    LTOption::setLanguage([this] { hasTexts_ = true; });
    GraphicsController::instance()->viewport()->setBackgroundColor(0x23282BFF);
    auto* window = UIWindow::instance();
    window->addAtlasTextureRes(std::string("assets/ui/MainUI/ui.json"), "assets/ui/MainUI/ui.png", 0, 70);
    window->addAtlasTextureRes(std::string("assets/ui/MainUI/mobile_ui.json"), "assets/ui/MainUI/mobile_ui.png", 0, 70);
    window->addAtlasTextureRes(std::string("assets/ui/MainUI/rank.json"), "assets/ui/MainUI/rank.png", 0, 90);
    auto pages = widgetPages();
    auto named = std::find_if(pages.begin(), pages.end(), [&](auto& page) { return page.name == argument; });
    if (!argument.empty() && named == pages.end()) throw std::invalid_argument("There is no page " + argument);
    // With an empty argument named may be the end, so it isn't read and the table must have a
    // first page. The view kept is the table's own name, not the argument, which may be gone by
    // the first update().
    first_ = argument.empty() ? pages[0].name : std::string_view(named->name);

    auto& hooks = UIHooks::instance();
    hooks.playSound = [](const std::string& name) { logInfo("sound {}", name); };
    hooks.playTime = [] { return 1.0; };
    hooks.showTime = [](double) { return std::string("1s"); };
    configuration().serverSetting.set("save_client_event_sec", 1000);
  }

  void update(double seconds) override {
    if (!screen_) {
      if (!hasTexts_ || !LTOption::style(LTOption::T26) || !ResourceLibrary::instance()->isCompleted()) return;
      screen_ = make<WidgetScreen>();
      screen_->open(first_);
      UIWindow::instance()->addChild(screen_);
    }
    screen_->tick(seconds);
    auto& events = ApplicationManager::events();
    // Drained after the tick, so events raised during it are logged in the same frame, and each
    // only once.
    for (; !events.empty(); events.pop_front()) logInfo("breadcrumb {}", events.front().event_log);
  }

 private:
  std::string_view first_;
  bool hasTexts_ = false;
  std::shared_ptr<WidgetScreen> screen_;
};

}  // namespace

std::unique_ptr<DemoScene> widgetsScene() { return std::make_unique<WidgetsScene>(); }

}  // namespace karvo
