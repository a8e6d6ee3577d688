/*
 * Fills a page of the options with the player's commander, the platform account linked to him and
 * other commanders that can be read. setDefault is the way in: it chooses what applies, and the
 * show methods then turn on groups of the layout and write their texts. What is known about
 * accounts is taken from RoleManager, so the class holds no fields of its own. Most buttons go
 * straight on to RoleManager, and no handler redraws the page itself.
 */
#include "screens/options/AccountPage.h"

#include "base/Configuration.h"
#include "engine/resource/LT.h"
#include "engine/resource/ResourcePaths.h"
#include "lobby/GameTexts.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/battles/BattleRecords.h"
#include "lobby/services/GameCenterIOS.h"
#include "net/packet/Player.h"
#include "screens/frame/Fitting.h"
#include "ui/UIViewManager.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"

namespace karvo {

namespace {

constexpr const char* pictures[] = {"Current_User_Bg",
                                    "Other_User_Bg",
                                    "Link_Button",
                                    "Link_Button_Pressed",
                                    "Other_Account_Button",
                                    "Other_Account_Button_Pressed",
                                    "Userinfo_Bottom_Button",
                                    "Userinfo_Bottom_Button_Pressed",
                                    "Userinfo_Bottom_Button_Disabled",
                                    "Userinfo_Top_Button",
                                    "Userinfo_Top_Button_Pressed",
                                    "Restore_Button",
                                    "Restore_Button_Pressed",
                                    "GameCenter_Icon",
                                    "Google_Icon"};

// For texts that carry the mark "#{platform}": the account platform's name goes in its place, so
// one text can serve several platforms.
std::string forPlatform(const std::string& key) {
  return GameTexts::fill(key, "#{platform}", getAccountPlatformName());
}

template <class Function>
void withRoles(Function function) {
  // The function is a pointer to a member of RoleManager, which std::invoke calls on the single
  // instance. This lets a handler name just the action it stands for.
  std::invoke(function, RoleManager::instance());
}

// The text names the platform several times.
void explain(const std::string& key) {
  // On Android the text has a key of its own: "ACCOUNT_OTHER_LOGIN" becomes
  // "ACCOUNT_OTHER_LOGIN_ANDROID".
  std::string text = LTString(configuration().isAndroidDevice ? key + "_ANDROID" : key);
  const std::string mark = "#{platform}", name = getAccountPlatformName();
  // The search goes on after the inserted name, not inside it, so the loop ends even if the name
  // should contain the mark. With the mark at 5 and a name of six letters, the next search starts
  // at 11.
  for (size_t at = 0; (at = text.find(mark, at)) != std::string::npos; at += name.size()) {
    text.replace(at, mark.size(), name);
  }
  // The dialog is named by the plain key, on Android too, where only the text differs.
  UIViewManager::instance()->createDialog(key, DialogModes::ALERT_MODE, "", text, 1);
}

}  // namespace

OptionViewItemUserInfo::OptionViewItemUserInfo(OptionUIBase& optionView)
    : OptionViewItem(optionView, {"userinfo_item", pictures, true}) {}

const Handlers& OptionViewItemUserInfo::handlers() const {
  using I = OptionViewItemUserInfo;
  static const Handlers table{{"onLinkGameCenterClicked", &I::onLinkGameCenterClicked},
                              {"onReadGCAccountClicked", &I::onReadGCAccountClicked},
                              {"onReadOriginalAccountClicked", &I::onReadOriginalAccountClicked},
                              {"onLoadOriginalRoleClicked", &I::onLoadOriginalRoleClicked},
                              {"onAuthorizationClicked", &I::onAuthorizationClicked},
                              {"onGoogleLogoutClicked", &I::onGoogleLogoutClicked},
                              {"onBottomLeftButtonClicked", &I::onBottomLeftButtonClicked},
                              {"onBottomRightButtonClicked", &I::onBottomRightButtonClicked},
                              {"onChinaPlatformButtonClicked", &I::onChinaPlatformButtonClicked}};
  return table;
}

// Groups are switched on as they apply and nothing here hides one again, so this counts on a
// layout in which they start out hidden.
void OptionViewItemUserInfo::setDefault() {
  // Packages with a platform of their own get a single button for changing the account. The return
  // keeps out the commander, the game services and the other accounts.
  if (configuration().PACKAGE_PLATFORM != 0) {
    auto& button = at("china_platform_button");
    button.setVisible(true);
    button.at<UIText>("text").setText(LT(LTString("OPTION_CHANGE_ACCOUNT"), LTOption::T22, LTOption::COLOR_BROWNGREEN));
    return;
  }
  const auto* player = PlayerAccount::player();
  const auto& roles = RoleManager::instance();
  // Without a player there is no commander to show, and the page stays as the layout has it.
  if (!player) return;
  showGameServices();
  at("userinfo_group").setVisible(true);
  // The values are matched by position, so their order has to follow that of RoleInfo.
  showRole("current", {player->role_id, player->nickname, player->level, player->rank_level, roles.currentGameCenterID,
                       roles.currentGameCenterNickName, player->nationality});
  // An empty account ID is what counts as not linked. Both branches write into the "current" panel
  // that showRole has just made visible.
  roles.currentGameCenterID.empty() ? showNotLinked() : showLinked();
  showOthers();
}

void OptionViewItemUserInfo::showGameServices() {
  auto& group = at("gamecenter_view");
  group.setVisible(true);
  group.at<UIText>("gamecenter_warning_text")
      .setText(LT(forPlatform("GAMECENTER_WARNING_TEXT"), LTOption::T20, LTOption::COLOR_WHITE));
  // All three labels are written on every platform, though the Google button is only made visible
  // further down, on Android.
  for (const auto& [button, key] : {std::pair{"bottom_left_btn", "ACCOUNT_OTHER_LOGIN_BUTTON"},
                                    {"bottom_right_btn", "ACCOUNT_LOGIN_OTHER_BUTTON"},
                                    {"google_btn", "ACCOUNT_GOOGLE_BUTTON"}}) {
    // Two sizes of the same label are offered for a width of 250, the larger one first, as
    // translations differ in length.
    writeFitting(group.at<UIText>(std::string(button) + "/text"), 250,
                 {LT(LTString(key), LTOption::T20, LTOption::COLOR_WHITE),
                  LT(LTString(key), LTOption::T16, LTOption::COLOR_WHITE)});
  }
  // Elsewhere the two bottom buttons keep the places that the layout gives them.
  if (!configuration().isAndroidDevice) return;
  // Three buttons have to share the line here, so they are set out anew from the left: at 23, 318
  // and 613.
  constexpr double first = 23, step = 295;
  auto& google = group.at<UIButton2D>("google_btn");
  google.setVisible(true);
  // The button stays in sight when a login can't be offered, but it can't be pressed.
  google.setEnabled(RoleManager::instance().canShowLogin());
  group.at("bottom_left_btn").setX(first);
  group.at("bottom_right_btn").setX(first + step);
  google.setX(first + 2 * step);
}

// Serves the panels "current", "other_1" and "other_2" alike, so each needs the same child views:
// flag, rank icon, name, level and rank text. The account line is left to the caller, since its
// wording depends on how the role is linked.
void OptionViewItemUserInfo::showRole(const std::string& name, const RoleInfo& role) {
  auto& panel = at("userinfo_group/" + name);
  panel.setVisible(true);
  const auto write = [&](const char* view, const std::string& text) {
    panel.at<UIText>(view).setText(
        LT(text, LTOption::T24, {LTOption::COLOR_WHITE, LTOption::FONT_MIX, LTOption::ALIGN_LEFT}));
  };
  // The rank picks both the picture and the text: rank 3 loads "Rank_3_Small.png" and writes the
  // text of "RANK_3".
  const std::string rank = std::to_string(role.rankLevel);
  const std::string flag = std::string(ResourcePaths::COUNTRY_FLAG_PATH) + role.nationality + ".png";
  panel.at<UIImage2D>("countryflag").loadImage(role.nationality, flag, {}, true);
  panel.at<UIImage2D>("rank_icon")
      .loadImage("RANK_ICON" + rank, "assets/ui/rank/Rank_" + rank + "_Small.png", {}, true);
  write("zarn_name", LTPlain(LTName(role.nickName)));
  write("lvl", LTString("TOP_LVL") + " " + std::to_string(role.level));
  write("rank_text", LTString("RANK_" + rank));
}

namespace {

StyledText accountText(const std::string& text, const char* style = LTOption::T22) {
  return LT(text, style, {LTOption::COLOR_GRAY, LTOption::FONT_MIX, LTOption::ALIGN_LEFT});
}

std::string accountOf(const std::string& nickname) { return forPlatform("ACCOUNT_TEXT") + ": " + LTPlain(nickname); }

}  // namespace

// The counterpart of showNotLinked for the same panel; setDefault calls just one of them, after
// showRole.
void OptionViewItemUserInfo::showLinked() {
  const auto& roles = RoleManager::instance();
  auto& panel = at("userinfo_group/current");
  panel.at<UIText>("gamecenter_name").setText(accountText(accountOf(roles.currentGameCenterNickName)));
  // The tips and the button to restore belong together: both depend on whether the account may be
  // cleaned, and the tips take the count of checks as their "value".
  if (roles.canCleanGC()) {
    auto& tips = panel.at<UIText>("tips_text");
    tips.setText(LT(LTString("CURRENT_LINK_ACCOUNT_TIPS"), LTOption::T18, {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT},
                    {{"value", std::to_string(roles.check_gc_account_count)}}));
    auto& restore = panel.at("restore_button");
    restore.setVisible(true);
    // The middle of the tips' box is worked out before the call moves anything, so the pair ends
    // up around the place the tips had alone. Tips at 100 with a width of 200 give a centre of
    // 200.
    centreTogether(tips.x() + tips.width() / 2, 2, {&tips, &restore});
  }
  // The same two conditions decide in showOthers whether a panel appears, so this hint is not
  // shown without a commander to read.
  if (roles.hasGCRoleInfo() || roles.hasOriginalRoleInfo()) {
    auto& hint = panel.at<UIText>("read_text");
    hint.setVisible(true);
    hint.setText(LT(LTString("ACCOUNT_READ_TEXT"), LTOption::T20, LTOption::COLOR_LIGHTKHAKI));
  }
}

// The space of the tips holds a warning about losing the account instead, and the link button
// comes into sight.
void OptionViewItemUserInfo::showNotLinked() {
  auto& panel = at("userinfo_group/current");
  panel.at<UIText>("gamecenter_name").setText(accountText(LTString("NOT_LINK_ACCOUNT")));
  panel.at<UIText>("tips_text").setText(accountText(forPlatform("ACCOUNT_LOSE_TIPS"), LTOption::T18));
  auto& link = panel.at("link_button");
  link.setVisible(true);
  const auto label = [](const char* style) {
    return LT(forPlatform("LINK_PLATFORM"), style, {LTOption::COLOR_BLACK, LTOption::FONT_MIX});
  };
  writeFitting(link.at<UIText>("text"), 190, {label(LTOption::T22), label(LTOption::T18)});
  // On other platforms the icon from the layout stays.
  if (configuration().isAndroidDevice) link.at<UIImage2D>("icon").setFileName("Google_Icon");
}

// Up to two more commanders: the one kept under the game account goes into "other_1", the one
// without an account into "other_2".
void OptionViewItemUserInfo::showOthers() {
  const auto& roles = RoleManager::instance();
  // showRole makes the panel visible and fills the common part; the account line and the label of
  // the read button are added after it.
  const auto show = [this](const std::string& name, const RoleInfo& role, const std::string& account) {
    showRole(name, role);
    auto& panel = at("userinfo_group/" + name);
    panel.at<UIText>("gamecenter_name").setText(accountText(account));
    panel.at<UIText>("read_button/text").setText(LT(LTString("ACCOUNT_READ"), LTOption::T20, LTOption::COLOR_WHITE));
  };
  if (roles.hasGCRoleInfo()) show("other_1", roles.gCRoleInfo, accountOf(roles.gCRoleInfo.gcNickName));
  if (!roles.hasOriginalRoleInfo()) return;
  show("other_2", roles.originalRoleInfo, LTString("NOT_LINK_ACCOUNT"));
  // With no first panel the second moves up into its place, so that no gap is left. When both are
  // there, each keeps its own place from the layout.
  if (!roles.hasGCRoleInfo()) at("userinfo_group/other_2").setY(at("userinfo_group/other_1").y());
}

// The work and its outcome are left to RoleManager from here on.
void OptionViewItemUserInfo::onLinkGameCenterClicked() { withRoles(&RoleManager::bindGC); }
void OptionViewItemUserInfo::onReadGCAccountClicked() { withRoles(&RoleManager::readGC); }
void OptionViewItemUserInfo::onReadOriginalAccountClicked() { withRoles(&RoleManager::loadOriginalRole); }
void OptionViewItemUserInfo::onLoadOriginalRoleClicked() { withRoles(&RoleManager::showLoadOriginalRole); }
void OptionViewItemUserInfo::onAuthorizationClicked() { withRoles(&RoleManager::showCleanGC); }
void OptionViewItemUserInfo::onGoogleLogoutClicked() {
  // Only Android has this logout; elsewhere the click has no effect.
  if (configuration().isAndroidDevice) GameCenterIOS::logOut();
}
void OptionViewItemUserInfo::onBottomLeftButtonClicked() { explain("ACCOUNT_OTHER_LOGIN"); }
void OptionViewItemUserInfo::onBottomRightButtonClicked() { explain("ACCOUNT_LOGIN_OTHER"); }
void OptionViewItemUserInfo::onChinaPlatformButtonClicked() { withRoles(&RoleManager::changeAccountOfChinaAndroid); }

}  // namespace karvo
