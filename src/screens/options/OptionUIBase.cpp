/*
 * Runs the options screen: it loads the atlas and the wall, labels the five tabs and keeps at most
 * one page open. A press, the account signal and setdefault all end in onTopButtonClicked, which
 * disposes of the old page, moves the tabs, creates the new page and lets it load. A tab's
 * position in tab_buttons_ is its page number, so the tab table, that array and the constants of
 * OptionViewItem must share one order. The marks on two tabs mirror flags in the session.
 */
#include "screens/options/OptionUIBase.h"

#include <algorithm>

#include "base/Configuration.h"
#include "engine/resource/LT.h"
#include "lobby/account/RoleManager.h"
#include "lobby/game/LobbySession.h"
#include "screens/frame/Screens.h"
#include "screens/options/OptionViewItem.h"
#include "screens/options/Wall.h"
#include "ui/UIWindow.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"

namespace karvo {

namespace {

constexpr char OPTION_JSON[] = "assets/ui/MainUI/option.json";
constexpr char OPTION_PNG[] = "assets/ui/MainUI/option.png";
constexpr uint32_t tabLayer = 55;  // below the top bar

// By page.
constexpr std::pair<const char*, const char*> tabs[] = {
    {"music_button", "OPTION_MUSIC_TITLE"},       {"language_button", "OPTION_LANGUAGE_TITLE"},
    {"userinfo_button", "OPTION_USERINFO_TITLE"}, {"news_button", "OPTION_NEWS_TITLE"},
    {"others_button", "OPTION_OTHERS_TITLE"},
};

}  // namespace

const Handlers& OptionUIBase::handlers() const {
  static const Handlers table{{"onTopButtonClicked", &OptionUIBase::onTopButtonClicked}};
  return table;
}

OptionUIBase::OptionUIBase(const ScreenArguments& arguments) : viewMode_(arguments.mode) {}

void OptionUIBase::startLoading() {
  loadResources({{"UpdatePrompt_With_Icon", "assets/baseui/chat/UpdatePrompt_With_Icon.png"},
                 {"OPTION_JSON", OPTION_JSON},
                 Wall::description});
}

void OptionUIBase::onloadResourcesCompleted() {
  addAtlasTextureRes(getJSONResource("OPTION_JSON"), OPTION_PNG, 0, tabLayer);
  addResource("UpdatePrompt_With_Icon", getBitmapDataResource("UpdatePrompt_With_Icon"));
  Wall::build(*this, ScreenTable::layout(Screen::Option));

  const auto write = [this](const char* view, const std::string& text) {
    at<UIText>(view).setText(LT(text, LTOption::T22, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_RIGHT}));
  };
  write("userid", LTString("ABOUT_USER_ID") + std::to_string(RoleManager::currentRoleID()));
  write("version", "v" + configuration().clientVersion);
  at("userid").setVisible(true);
  for (size_t page = 0; page < tab_buttons_.size(); ++page) {
    const auto& [name, title] = tabs[page];
    auto& tab = at<UIButton>(std::string("personal_bar/") + name);
    tab_buttons_[page] = &tab;
    // Tabs 0 and 1 are visible. Tabs 2 to 4 are hidden but still stored and labelled, as
    // enterItemView needs their pointers.
    tab.setVisible(page <= OptionViewItem::LANGUAGE_VIEW);
    tab.at<UIText>("text").setText(LT(LTString(title), LTOption::T24, LTOption::COLOR_WHITE));
  }
  // The callback captures this, so its handle is kept in accountPage_ and dispose resets it first.
  accountPage_ = RoleManager::instance().signalAccountPage.add([this] {
    if (parent()) enterItemView(OptionViewItem::USERINFO_VIEW);
  });
  showPrompts();
  OnlyOne::onloadResourcesCompleted();
}

void OptionUIBase::dispose() {
  accountPage_.reset();
  // The member is emptied before the page is disposed of, so code that runs meanwhile finds no
  // half-closed page.
  if (itemView_) std::exchange(itemView_, nullptr)->dispose();
  OnlyOne::dispose();
}

void OptionUIBase::enterItemView(uint32_t viewMode) {
  // Until loading has filled the array its entries are null, and a request is dropped just like
  // one for page 7.
  if (viewMode < tab_buttons_.size() && tab_buttons_[viewMode]) onTopButtonClicked(tab_buttons_[viewMode]);
}

void OptionUIBase::onTopButtonClicked(UIButton* tab) {
  const auto pressed = std::ranges::find(tab_buttons_, tab);
  if (!tab || pressed == tab_buttons_.end()) return;
  if (itemView_) std::exchange(itemView_, nullptr)->dispose();
  // The pressed tab is sent up with the others and then down; moveTab removes its first tween, so
  // just the move to 55 remains.
  for (auto* other : tab_buttons_) animateUp(*other);
  animateDown(*tab);
  // The third tab gives 2, which is USERINFO_VIEW.
  viewMode_ = static_cast<uint32_t>(pressed - tab_buttons_.begin());
  // Kept before it loads: that may end inside the call, and change the page once more.
  itemView_ = OptionViewItem::create(*this, viewMode_);
  auto& session = LobbySession::instance();
  // Cleared before showPrompts, so the mark goes as its page opens.
  if (viewMode_ == OptionViewItem::USERINFO_VIEW) session.needShowOptionUserInfoPrompt = false;
  if (viewMode_ == OptionViewItem::NEWS_VIEW) session.needShowOptionNewsPrompt = false;
  showPrompts();
  itemView_->startLoading();
}

void OptionUIBase::animateUp(UIButton& tab) {
  tab.setDefault();
  moveTab(tab, 35, "easeOut");
}

void OptionUIBase::animateDown(UIButton& tab) {
  tab.setDisabled();
  moveTab(tab, 55, "easeIn");
}

void OptionUIBase::moveTab(UIButton& tab, double y, const char* transition) {
  auto& juggler = UIWindow::instance()->juggler();
  juggler.removeTweens(&tab);
  juggler.tween(&tab, 0.3, {{TweenField::y, tab.getAdaptY(y)}})->setTransition(transition);
}

void OptionUIBase::update(double seconds) {
  OnlyOne::update(seconds);
  // The array is null until loading ends, and showPrompts dereferences its entries.
  if (tab_buttons_[0]) showPrompts();
}

void OptionUIBase::showPrompts() {
  auto& session = LobbySession::instance();
  // isNeeded refers to the session's own flag, so a hidden tab clears the flag itself and not just
  // the mark on this screen.
  const auto show = [this](const char* name, uint32_t page, bool& isNeeded) {
    // Nobody can open a hidden tab: whoever is here has followed its mark as far as it leads.
    isNeeded = isNeeded && tab_buttons_[page]->visible();
    at(name).setVisible(isNeeded);
  };
  show("tab_buttons/userinfo_prompt", OptionViewItem::USERINFO_VIEW, session.needShowOptionUserInfoPrompt);
  show("tab_buttons/news_prompt", OptionViewItem::NEWS_VIEW, session.needShowOptionNewsPrompt);
}

}  // namespace karvo
