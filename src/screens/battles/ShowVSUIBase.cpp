/*
 * Fills a layout with two clans and the first members of each, then lets the sides slide together.
 * The fight record given to the constructor is read once the atlas description has loaded; from
 * then on the view hangs on the window itself. The animation runs on the window's juggler, which
 * knows nothing of this view's end, so dispose has to take the tweens back.
 */
#include "screens/battles/ShowVSUIBase.h"

#include <fmt/format.h>

#include "base/EngineSettings.h"
#include "engine/resource/ByteArrayLoader.h"
#include "engine/resource/LT.h"
#include "engine/resource/TextureLoader.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "net/packet/Clan.h"
#include "screens/frame/Fitting.h"
#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"

namespace karvo {

namespace {

constexpr char atlasJson[] = "assets/ui/MainUI/vs.json", atlasPicture[] = "assets/ui/MainUI/vs.png";
constexpr size_t slots = 4;  // of a side
constexpr double seconds = 0.5;

const char* alignOf(const std::string& side) { return side == "left" ? LTOption::ALIGN_LEFT : LTOption::ALIGN_RIGHT; }

}  // namespace

std::vector<std::string> ShowVSUIBase::resourcesURL() { return {atlasJson, atlasPicture}; }

void ShowVSUIBase::preloadResource() {
  ByteArrayLoader::load(atlasJson);
  TextureLoader::load(atlasPicture, false);
}

// The record must not be null, as onloadResourcesCompleted reads it unchecked. Sharing it keeps it
// alive while the files load.
ShowVSUIBase::ShowVSUIBase(std::shared_ptr<const XMO_Legion_Arena_Fight_Info> fight) : fight_(std::move(fight)) {}

void ShowVSUIBase::startLoading() { loadResources({{"VS_JSON", atlasJson}}); }

void ShowVSUIBase::onloadResourcesCompleted() {
  addAtlasTextureRes(getJSONResource("VS_JSON"), atlasPicture, 0, RenderLayer::SPRITE2D_LAYER);
  UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(XMLResourcesBase::VS));
  showClan("left", fight_->army_name, fight_->army_icon);
  showClan("right", fight_->match_army_name, fight_->match_army_icon);
  // Slots in the layout count from 1. Six members fill member_1 to member_4 and the last two are
  // left out; two members fill member_1 and member_2, and the other rows stay as the layout made
  // them.
  for (size_t i = 0; i < std::min(slots, fight_->members.size()); ++i) showMember("left", i + 1, fight_->members[i]);
  for (size_t i = 0; i < std::min(slots, fight_->match_members.size()); ++i) {
    showMember("right", i + 1, fight_->match_members[i]);
  }
  // shared_from_this needs an owner, so this object has to be created through a shared pointer.
  UIWindow::instance()->addChild(shared_from_this());
  showVsAnimation();
  UISprite::onloadResourcesCompleted();
}

void ShowVSUIBase::showClan(const std::string& side, const std::string& name, uint32_t flag) {
  auto& clan = at(fmt::format("{0}_team/legion_{0}", side));
  // An icon that the table does not know leaves the layout's picture in place.
  if (GameTables::ARMY_ICON().find("icon_id", flag)) {
    clan.at<UIImage>("legion_icon")
        .loadImage(side == "left" ? "Left_LegionFlag" : "Right_LegionFlag",
                   fmt::format("assets/ui/legionflag/{}_80.png", flag));
  }
  auto& text = clan.at<UIText>("legion_name");
  text.setOutline(GlowFilter{LTOption::GLOW_BROWNGREEN});
  const auto sized = [&](const char* size) {
    return LT(LTPlain(name), size, {LTOption::FONT_MIX, LTOption::COLOR_LIGHTKHAKI, alignOf(side)});
  };
  // The same name in three sizes, from the largest down, for the width that the layout gives the
  // text.
  writeFitting(text, text.composeWidth(), {sized(LTOption::T30), sized(LTOption::T24), sized(LTOption::T18)});
}

// A template, so that both lists of the record fit, whatever their element types, if these have a
// rank, a nickname and a tank model.
template <class Member>
void ShowVSUIBase::showMember(const std::string& side, size_t slot, const Member& member) {
  auto& row = at(fmt::format("{}_team/member_{}", side, slot));
  // Ranks count from 1 up to the size of the table; 0 or a higher one loads no picture.
  if (member.rank_level >= 1 && member.rank_level <= GameTables::ROLE_RANK_MAP().size()) {
    row.at<UIImage>("member_rank_" + side)
        .loadImage(fmt::format("RANK_{}", member.rank_level),
                   fmt::format("assets/ui/rank/Rank_{}.png", member.rank_level));
  }
  row.at<UIText>("member_name_" + side)
      .setText(LT(LTPlain(LTName(member.nick_name)), LTOption::T24,
                  {LTOption::FONT_MIX, LTOption::COLOR_LIGHTKHAKI, alignOf(side)}));
  // Rank and nickname are already written here, so an unknown tank costs the row its tank name
  // alone.
  if (!GameTables::TANK_MODEL().find("model_id", member.tank_model_id)) return;
  // Longer names have two lines elsewhere.
  const auto tank = replaceFirst(LTString(GameTables::getTankNameByModelId(member.tank_model_id)), "\n", " ");
  row.at<UIText>("tank_name_" + side).setText(LT(tank, LTOption::T20, {LTOption::COLOR_LIGHTYELLOW, alignOf(side)}));
}

// The sides come in from the edges, and the sign falls into its place between them.
void ShowVSUIBase::showVsAnimation() {
  auto& juggler = UIWindow::instance()->juggler();
  UIViewManager::instance()->playSound("show_vs");
  auto& sign = at("sign/vs_icon");
  sign.setScaleX(2);
  sign.setScaleY(2);
  juggler.tween(&sign, seconds, {{TweenField::scaleX, 1}, {TweenField::scaleY, 1}});
  // On a screen 1000 wide this is 500 before adapting: the left side starts at minus that, the
  // right side at plus that, and both end at 0 as the sign reaches its normal size.
  const double half = getAdaptX(UIWindow::instance()->defaultScreenResolution().x / 2);
  for (const auto& [side, from] : {std::pair("left_team", -half), std::pair("right_team", half)}) {
    at(side).setAlignPointX(from);
    juggler.tween(&at(side), seconds, {{TweenField::alignPointX, 0}});
  }
}

void ShowVSUIBase::dispose() {
  auto& juggler = UIWindow::instance()->juggler();
  // The tweens point at these three views, so they go before the views do. The list must match
  // what showVsAnimation moves. Without a built layout there is no such child, hence the check.
  for (const char* view : {"sign/vs_icon", "left_team", "right_team"}) {
    if (auto* moving = child(view)) juggler.removeTweens(moving);
  }
  UISprite::dispose();
}

}  // namespace karvo
