/*
 * Shows one screen of the lobby without the lobby around it, filled with made-up data. start picks
 * the row of the table and begins to load the static tables. update is a chain of gates passed
 * over many frames: tables complete, language set, text style present, view created, its resources
 * loaded, view shown. Each gate returns early until it is met, so later steps can count on the
 * earlier ones.
 */
#include <algorithm>

#include "base/Configuration.h"
#include "base/NotifyCenter.h"
#include "engine/resource/LTOption.h"
#include "engine/resource/ResourceLibrary.h"
#include "engine/resource/StaticDataMapping.h"
#include "entry/Scenes.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/game/GameManager.h"
#include "lobby/game/LobbySession.h"
#include "lobby/shop/Sales.h"
#include "net/packet/Player.h"
#include "net/packet/Social.h"
#include "screens/options/AboutUIBase.h"
#include "screens/options/CreditUIBase.h"
#include "screens/options/OptionUIBase.h"
#include "screens/options/OptionViewItem.h"
#include "screens/shop/SaleUIBase.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"

namespace karvo {

namespace {

using View = std::shared_ptr<UISprite>;

View options(uint32_t page) { return OptionUIBase::createInstance(ScreenArguments{.mode = page}); }

// The commander is linked to a game account, and two others wait.
void linkAccounts() {
  auto& roles = RoleManager::instance();
  roles.currentGameCenterID = roles.localGameCenterID = "G:1";
  roles.currentGameCenterNickName = "Hedgehog";
  roles.isGameCenterAuthenticated = true;
  roles.check_gc_account_count = 2;
  roles.gCRoleInfo = {7, "Hedgehog", 14, 6, "G:1", "Hedgehog", "DE"};
  roles.originalRoleInfo = {8, "Old Iron", 3, 2, "", "", "JP"};
}

// The host's layout, where one runs on its usual port; otherwise the spinner.
View events() {
  XMO_Active_Promotion_List list;
  auto& event = list.active_map.emplace_back();
  event.sales_type = GARAGE_TYPE::UPGRADE;
  event.end_seconds = 5000;
  event.xml_conf = "http://127.0.0.1:8106/assets/offers/workshop.xml";
  Sales::instance().pushActives(list);
  return make<SaleUIBase>(ScreenArguments{.mode = SCREEN_MODE::PROMOTIONS});
}

// A plain function pointer suffices, as the lambdas in the table capture nothing; that also lets
// the table be constexpr.
struct Page {
  std::string_view name;
  View (*create)();
};
// The first row is the page shown when no argument is given.
constexpr Page pages[] = {
    {"news", []() -> View { return options(OptionViewItem::NEWS_VIEW); }},
    {"others", []() -> View { return options(OptionViewItem::OHTERS_VIEW); }},
    {"account", []() -> View { return options(OptionViewItem::USERINFO_VIEW); }},
    {"accounts",
     []() -> View {
       linkAccounts();
       return options(OptionViewItem::USERINFO_VIEW);
     }},
    {"about", []() -> View { return AboutUIBase::createInstance(); }},
    {"credits", []() -> View { return CreditUIBase::createInstance(); }},
    {"events", events},
};

// Each screen by itself: `--scene pages accounts`. An unknown name lists all.
class PagesScene : public DemoScene {
 public:
  void start(const std::string& argument) override {
    const auto found = argument.empty() ? std::begin(pages) : std::ranges::find(pages, argument, &Page::name);
    if (found == std::end(pages)) {
      std::string names;
      for (const auto& page : pages) names += " " + std::string(page.name);
      throw std::invalid_argument("the pages are" + names);
    }
    page_ = found;
    LTOption::init();
    NotifyCenter::createInstance();
    StaticDataMapping::instance()->loadAll();
  }

  void update(double) override {
    if (!StaticDataMapping::instance()->isComplete()) return;
    // exchange returns the old value, so this block runs once, in the first update after the
    // tables are complete.
    if (!std::exchange(hasTables_, true)) {
      GameManager::createInstance();
      LTOption::initLanguage();
      // The callback holds a bare this, so the scene has to outlive the loading of the language.
      LTOption::setLanguage([this] { hasTexts_ = true; });
    }
    if (!hasTexts_ || !LTOption::style(LTOption::T26)) return;
    if (!view_) {
      // The player and the update notes are put in place before the page is created, so that its
      // creation already finds them.
      makeUp();
      view_ = page_->create();
    }
    // Having a parent marks the view as shown. Until then this is asked anew in each update, as
    // its resources may still be loading.
    if (view_->parent() || !view_->isLoadResourcesCompleted()) return;
    if (auto popUp = std::dynamic_pointer_cast<PopUI>(view_)) return UIViewManager::instance()->createThisDialog(popUp);
    UIWindow::instance()->addChild(view_);
    // The cast isn't checked at run time: a page in the table has to create either a PopUI, which
    // took the way above, or a LobbyScreen.
    static_cast<LobbyScreen&>(*view_).setdefault();
  }

 private:
  static void makeUp() {
    auto player = std::make_shared<XMO_Attribute_Info_200>();
    player->role_id = 4711;
    player->nickname = "Commander";
    player->nationality = "SE";
    player->level = 12;
    player->rank_level = 5;
    PlayerAccount::instance().xAttributeInfo(player);
    auto notes = std::make_shared<XMO_Update_Info>();
    notes->infos = {{"1.2.0", "UPDATE_NOTE_1"}, {"1.1.0", "UPDATE_NOTE_2"}, {"1.0.0", "UPDATE_NOTE_3"}};
    LobbySession::instance().updateInfos = notes;
  }

  // Points into the static table, so nothing has to be freed.
  const Page* page_ = pages;
  View view_;
  bool hasTables_ = false, hasTexts_ = false;
};

}  // namespace

std::unique_ptr<DemoScene> pagesScene() { return std::make_unique<PagesScene>(); }

}  // namespace karvo
