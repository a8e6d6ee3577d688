/*
 * Shows one page of the advisor's dialogs, introductions and pointers at a time, picked by a word
 * at the start or by a key later. The table of pages pairs a name with a plain function, and the
 * scene runs that function once the language has loaded. start() asks for tables and texts and
 * notes the wanted page; update() waits for both, takes down the old page and shows the new one.
 * The helpers above the table only build a dialog and hand it to the view manager or the window.
 */
#include <algorithm>
#include <functional>

#include "base/NotifyCenter.h"
#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/Viewport.h"
#include "engine/resource/LT.h"
#include "engine/resource/StaticDataMapping.h"
#include "entry/Scenes.h"
#include "lobby/GameTables.h"
#include "lobby/clan/Rankings.h"
#include "net/ServerLog.h"
#include "screens/advisor/AvatarSmallUIBase.h"
#include "screens/advisor/AvatarUIBase.h"
#include "screens/advisor/CountryUIBase.h"
#include "screens/advisor/Introductions.h"
#include "screens/advisor/ShowHLBorder.h"
#include "screens/advisor/ShowTouchAnimation.h"
#include "system/Clock.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/input/InputController.h"

namespace karvo {

namespace {

using A = AvatarUIBase;

// The key serves twice: it names the dialog's value and it looks up the text that she speaks.
void speak(uint32_t mode, const char* key, const char* style = LTOption::T28) {
  const auto text = std::make_shared<StyledText>(LT(LTString(key), style, LTOption::COLOR_LIGHTKHAKI));
  auto* views = UIViewManager::instance();
  views->createThisDialog(views->createAvatar({.valueKey = key, .value = text, .mode = mode, .country = "NZ"}));
}

// Taken by value, as the mode is overwritten here; the pages only say whether zones or the
// countries of one zone are offered.
void choose(CountryUIBase::Choice choice) {
  choice.advisorMode = A::CHANGE_PLAYER_MODE;
  UIViewManager::instance()->createThisDialog(make<CountryUIBase>(std::move(choice)));
}

void whisper(uint32_t mode) {
  // In milliseconds, 108,000,000 of them, to match the wall clock.
  constexpr int64_t thirtyHours = 30 * 3'600'000;
  Rankings::instance().season_end_time = utcDateText(wallClockMilliseconds() + thirtyHours);
  // Static, so that the bubble outlives this call. A later call builds the new bubble first and
  // lets go of the old one afterwards.
  static std::shared_ptr<AvatarSmallUIBase> bubble;
  constexpr char key[] = "AVATAR_SEASON_END";
  bubble = make<AvatarSmallUIBase>(mode, key,
                                   LT(LTString(key), LTOption::T22, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}),
                                   *UIWindow::instance());
}

// Forwards whatever the constructor takes, so pages with and without arguments share one helper.
template <class PopUp, class... Args>
void popUp(Args&&... args) {
  UIViewManager::instance()->createThisDialog(make<PopUp>(std::forward<Args>(args)...));
}

struct Page {
  std::string_view name;
  void (*show)();
};
// The order matters: index 0 answers to A, so "rename" at index 2 is C. The functions are plain
// pointers, so the lambdas must not capture anything.
constexpr Page pages[] = {
    {"say", [] { speak(A::NORMAL_MODE, "NEW_GAMESTEP_FIRSTBATTLE", LTOption::AVATAR); }},
    {"name", [] { speak(A::NAMED_MODE, "NEW_GAMESTEP_NAME", LTOption::AVATAR); }},
    {"rename", [] { speak(A::CHANGE_PLAYER_MODE, "AVATAR_CHANGE_NAME"); }},
    {"clan", [] { speak(A::CHANGE_LEGION_MODE, "AVATAR_CHANGE_LEGION_NAME", LTOption::T30_4); }},
    {"notice", [] { speak(A::CHANGE_LEGION_ANNOUNCEMENT_MODE, "AVATAR_EDIT_LEGION_ANNOUNCEMENT"); }},
    {"signature", [] { speak(A::CHANGE_PLAYER_SIGNATURE_MODE, "AVATAR_EDIT_PERSON_SIGNATURE"); }},
    {"zones", [] { choose({.isZone = true}); }},
    {"countries", [] { choose({.zone = 5}); }},
    {"ranks", [] { popUp<RankIntroduceUIBase>(ScreenArguments{.mode = 8}); }},
    {"leagues", [] { popUp<PersonalIntroduceUIBase>(); }},
    {"bubble", [] { whisper(AvatarSmallUIBase::NORMAL_MODE); }},
    {"dark", [] { whisper(AvatarSmallUIBase::FULL_MODE); }},
    {"pointers",
     [] {
       // Holds the arrows after the lambda has returned. Showing the page again replaces all three
       // at once.
       static std::vector<std::shared_ptr<ShowHLBorder>> arrows;
       arrows = {make<ShowHLBorder>(Rectangle{100, 100, 200, 80}), make<ShowHLBorder>(Rectangle{700, 600, 200, 80}),
                 make<ShowHLBorder>(Rectangle{500, 20, 85, 74}, true)};
     }},
    {"touch", [] { make<ShowTouchAnimation>(Point2D(640, 360)); }},
};

// What the advisor says and asks, and what explains the game beside her: `--scene advisor rename`. Each key from A on
// is a page. LANG chooses the language.
class AdvisorScene : public DemoScene {
 public:
  void start(const std::string& argument) override {
    LTOption::init();
    NotifyCenter::createInstance();  // tells of touches outside
    for (const char* table : {"zone", "nationality", "role_rank_map"}) {
      StaticDataMapping::instance()->syncLoadMapping(table);
    }
    // Comes after the three tables have been asked for, as it ties the game's tables to them.
    GameTables::bind();
    // Texts come in two steps, the list of languages and then the chosen one. Both callbacks use
    // this scene, so it must still be there when they run.
    StaticDataMapping::instance()->loadMapping("language_list", [this] {
      LTOption::initLanguage();
      LTOption::setLanguage([this] { hasTexts_ = true; });
    });
    GraphicsController::instance()->viewport()->setBackgroundColor(0x6A7058FF);
    // A name that no page has, or none at all, leaves show_ at the first page.
    const auto found = std::ranges::find(pages, argument, &Page::name);
    if (found != std::end(pages)) show_ = found->show;
  }

  void update(double) override {
    if (!hasTexts_ || !LTOption::style(LTOption::T26)) return;
    for (size_t i = 0; i < std::size(pages); ++i) {
      if (!InputController::instance()->isKeyPressed('A' + static_cast<int>(i))) continue;
      UIViewManager::instance()->clear();
      UIWindow::instance()->removeAllChildren(true);
      // Only noted here and run below. With two keys down in one frame the later page wins.
      show_ = pages[i].show;
    }
    // Emptied before the call, so a page is built once and not in every frame.
    if (show_) std::exchange(show_, nullptr)();
  }

 private:
  void (*show_)() = pages[0].show;
  bool hasTexts_ = false;
};

}  // namespace

std::unique_ptr<DemoScene> advisorScene() { return std::make_unique<AdvisorScene>(); }

}  // namespace karvo
