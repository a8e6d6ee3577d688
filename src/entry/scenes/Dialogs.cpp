/*
 * Shows message boxes, loading screens and clips one at a time, chosen by name, by key or by a
 * text of one's own. start() picks what comes first but only stores it, since the language loads
 * in the background. update() shows it once the texts and their styles are there, and from then on
 * lets keys replace the page. Pages that need tables or hooks prepare these themselves just before
 * they open.
 */
#include <algorithm>

#include "base/ConstTypes.h"
#include "base/NotifyCenter.h"
#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/Viewport.h"
#include "engine/resource/LTOption.h"
#include "engine/resource/StaticDataMapping.h"
#include "entry/Scenes.h"
#include "lobby/GameTables.h"
#include "lobby/clan/ClanRecords.h"
#include "net/packet/Clan.h"
#include "ui/UIHooks.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/clips/Clip.h"
#include "ui/dialogs/DialogUIBase.h"
#include "ui/dialogs/LoadingBase.h"
#include "ui/dialogs/SplashUIBase.h"
#include "ui/input/InputController.h"

namespace karvo {

namespace {

using D = DialogUIBase;

// Takes 1 to 5, the number of texts there are; more would read past the end. lines(3) gives the
// first three with two line breaks between them, to see how a box grows with its text.
std::string lines(int count) {
  static constexpr const char* texts[] = {
      "Your tank is ready for battle.", "Its crew has rested and the magazine is full.",
      "Choose a map, or join your legion.", "The front moves north tonight.", "Good luck, commander!"};
  std::string text = texts[0];
  for (int i = 1; i < count; ++i) text += std::string("\n") + texts[i];
  return text;
}

// All boxes made here share the name "demo"; pages vary the mode, the text, the style and the
// title.
void ask(uint32_t mode, const std::string& text, uint32_t style = D::STYLE_GRIL, const std::string& title = "") {
  UIViewManager::instance()->createDialog("demo", mode, title, text, style);
}

void showClips() {
  auto view = make<UIViewContainer2D>();
  view->setName("clips");
  // Goes by number up to and including Waiting, so a kind added after that one would not be shown.
  for (int i = 0; i <= static_cast<int>(ClipKind::Waiting); ++i) {
    auto clip = std::make_shared<Clip>(static_cast<ClipKind>(i));
    // Four in a row: number 5 is the second of the second row, at 480, 360.
    clip->setPosition(160 + i % 4 * 320, 130 + i / 4 * 230);
    clip->setScale(0.6, 0.6);
    view->group2D().add(clip);
  }
  view->display();
}

// The line-ups of two clans, over the loading of their battle.
void showVersus() {
  // Loaded here because start() asks for nothing but the languages; bind() follows once the tables
  // have been requested.
  for (const char* table : {"tank_model", "role_rank_map", "army_icon"}) {
    StaticDataMapping::instance()->syncLoadMapping(table);
  }
  GameTables::bind();
  auto fight = std::make_shared<XMO_Legion_Arena_Fight_Info>();
  fight->army_name = "Iron Tide";
  fight->army_icon = 3;
  fight->match_army_name = "Red Anvil";
  fight->match_army_icon = 9;
  fight->battle_type = BATTLE_TYPE::LEGION_VS_LEGION_TYPE;
  // Three against four, with different scripts among the names, so the two sides differ in length
  // and in the letters they need.
  fight->members = {{"Rookie", 1, 4}, {"Kettle", 3, 9}, {"Rostova", 106, 12}};
  fight->match_members = {{"Gorlan", 2, 5}, {"Thessaly", 99, 8}, {"Петроград", 7, 14}, {"砂漠の狐", 5, 18}};
  // The line-up and its flag are set before the loading screen is created, so that they are there
  // when it opens.
  ClanRecords::instance().legionArenaFightInfo = fight;
  ClanRecords::instance().needShowFightInfo = true;
  UIViewManager::instance()->createLoading(UIViewManager::LoadingBackground::GamePlay, LoadingBase::Load_MODE);
  UIViewManager::instance()->playLoadingBar(60);
}

struct Page {
  std::string_view name;
  void (*show)();
};
// As the keys go by position, a new page in the middle moves all later ones: "energy" at index 8
// is I.
constexpr Page pages[] = {
    {"alert1", [] { ask(D::ALERT_MODE, lines(1)); }},
    {"alert2", [] { ask(D::ALERT_MODE, lines(2), D::STYLE_NONE); }},
    {"alert3", [] { ask(D::ALERT_MODE, lines(3)); }},
    {"alert4", [] { ask(D::ALERT_MODE, lines(4)); }},
    {"alert5", [] { ask(D::ALERT_MODE, lines(5), D::STYLE_NONE); }},
    {"question1", [] { ask(D::DIALOG_YES_MODE, lines(1)); }},
    {"question5", [] { ask(D::DIALOG_NO_MODE, lines(5)); }},
    {"rate", [] { ask(D::ENJOY_MODE, lines(2), D::STYLE_GRIL, "AVATAR_RATE_TITLE"); }},
    {"energy",
     [] {
       // The box has no game behind it, so the hooks hand out fixed figures. They are set before
       // the box is created, and stay set afterwards.
       UIHooks::instance().energy = [] { return UIHooks::Energy{3, 10, 25, 61000}; };
       // Ignores the time it is given and always returns the same words.
       UIHooks::instance().showTime = [](double) { return std::string("1m 1s"); };
       ask(D::ENERGY_MODE, "ENERGY_CLICK_CONTENT", D::STYLE_GRIL, "ENERGY_CLICK_TITLE");
     }},
    {"waiting", [] { UIViewManager::instance()->createWaiting(); }},
    {"loading",
     [] {
       auto* manager = UIViewManager::instance();
       manager->createLoading(UIViewManager::LoadingBackground::Splash, LoadingBase::Load_MODE);
       manager->playLoadingBar(60);
     }},
    {"versus", showVersus},
    {"splash", [] { make<SplashUIBase>()->display(); }},
    {"clips", showClips},
};

// Message boxes and what else stands above the screens: `--scene dialogs alert3`. Each key from A on is a page. An
// argument that names none is the text, or its key, that a box shows: `--scene dialogs EXIT_GAME`. LANG chooses the
// language.
class DialogsScene : public DemoScene {
 public:
  void start(const std::string& argument) override {
    LTOption::init();
    NotifyCenter::createInstance();  // tells the boxes of touches outside
    StaticDataMapping::instance()->loadMapping("language_list", [this] {
      LTOption::initLanguage();
      LTOption::setLanguage([this] { hasTexts_ = true; });
    });
    GraphicsController::instance()->viewport()->setBackgroundColor(0x4A5046FF);
    auto found = std::ranges::find(pages, argument, &Page::name);
    if (found != std::end(pages)) {
      show_ = found->show;
    } else if (!argument.empty()) {
      // Keeps its own copy of the argument, as it runs long after start() has returned. The
      // argument is both the name of the box and its text.
      show_ = [argument] {
        UIViewManager::instance()->createDialog(argument, D::DIALOG_YES_MODE, "", argument, D::STYLE_GRIL);
      };
    }
  }

  void update(double) override {
    if (!isShown_) {
      // Until then keys do nothing either.
      if (!hasTexts_ || !LTOption::style(LTOption::T26)) return;
      isShown_ = true;
      show_();
    }
    for (size_t i = 0; i < std::size(pages); ++i) {
      if (!InputController::instance()->isKeyPressed('A' + static_cast<int>(i))) continue;
      // Clips and splash go up by display() and not through a call of the manager here, so the
      // window is emptied as well.
      UIViewManager::instance()->clear();
      UIWindow::instance()->removeAllChildren(true);
      pages[i].show();
    }
  }

 private:
  // Unlike the pages this is a std::function, because the box for a free text has to carry that
  // text. With no argument it stays at the first page.
  std::function<void()> show_ = pages[0].show;
  bool hasTexts_ = false;
  bool isShown_ = false;
};

}  // namespace

std::unique_ptr<DemoScene> dialogsScene() { return std::make_unique<DialogsScene>(); }

}  // namespace karvo
