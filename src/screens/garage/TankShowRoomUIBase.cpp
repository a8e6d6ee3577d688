/*
 * Lists the player's usable tanks as a grid of buttons and keeps their upgrade marks up to date.
 * addParts() picks the tanks and copies a button for each into the layout, built() then finds the
 * finished buttons by the same index names and subscribes to upgrade reports, and setdefault()
 * fills in photos, names and the first progress values. tanks_ ties these steps together: it holds
 * the button of a tank and the progress last drawn on it. A tap opens the tank in use, asks the
 * server to switch to another one, or goes to the garage.
 */
#include "screens/garage/TankShowRoomUIBase.h"

#include <fmt/format.h>

#include <cmath>

#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/GarageManager.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PaintEntries.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/requests/GameDataManager.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "ui/Layout.h"
#include "ui/UIViewManager.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIScrollBar2D.h"

namespace karvo {

namespace {

constexpr LobbyPopUp::PictureRow pictures[] = {
    {"Tank_Button_Background", "assets/baseui/tank_show_room/Tank_Button_Background.png"},
    {"Tank_Button_Pressed", "assets/baseui/tank_show_room/Tank_Button_Pressed.png"},
    {"Tank_Button_Current_Background", "assets/baseui/tank_show_room/Tank_Button_Current_Background.png"},
    {"Tank_Button_Current_Pressed", "assets/baseui/tank_show_room/Tank_Button_Current_Pressed.png"},
    {"Tank_Max", "assets/baseui/tank_show_room/Tank_Max.png"},
    {"Upgrade_Icon", "assets/baseui/tank_show_room/Upgrade_Icon.png"},
    {"Tank_Show_BackGround", "assets/baseui/tank_show_room/Tank_Show_BackGround.png"},
    {"UpdatePromptWithIcon", "assets/baseui/chat/UpdatePrompt_With_Icon.png"},
};

constexpr int columns = 4;
constexpr double listWidth = 1000, listHeight = 450;
// Four columns share a width of 1000, so a cell is 250 wide and a button of 200 has 25 free on
// either side.
constexpr double buttonWidth = 200, rowHeight = 285, firstRow = 13;

// Where a tap on the tank in use leads.
void leaveForTank(bool hasFinishedUpgrades) {
  // Without a lobby screen there is nowhere to go, and the tap ends here.
  auto* lobby = ExhibitionUIBase::instance();
  if (!lobby) return;
  hasFinishedUpgrades ? lobby->enterUpgradeUI() : lobby->enterBottomUI();
}

}  // namespace

const Handlers& TankShowRoomUIBase::handlers() const {
  static const Handlers table{{"onButtonClicked", &TankShowRoomUIBase::onButtonClicked}};
  return table;
}

TankShowRoomUIBase::TankShowRoomUIBase(MyShowRoomUIBase& room)
    : OnlyOne(room, XMLResourcesBase::TANK_SHOW_ROOM, pictures) {}

// ---- Building

void TankShowRoomUIBase::addParts(const Xml& layout) {
  for (const auto& tank : OwnedTanks::instance().tanks) {
    const bool isKnown = bool(GameTables::TANK_MODEL().find("model_id", tank->model_id));
    // Inserting at the front turns the order of OwnedTanks round: 1, 2, 3 becomes 3, 2, 1. Tanks
    // without a row in TANK_MODEL are left out because setdefault() reads that row for each
    // button.
    if (isKnown && tank->is_usable) tanks_.insert(tanks_.begin(), {.model = tank->model_id});
  }
  for (size_t i = 0; i < tanks_.size(); ++i) {
    const Xml button = getTemplate(layout, "tank_button");
    // For i = 5 this gives column 1 and row 1, hence x = 250 + 25 = 275 and y = 285 + 13 = 298.
    const auto column = static_cast<int>(i) % columns, row = static_cast<int>(i) / columns;
    button->set("name", fmt::format("tank_button_{}", i));
    button->set("x", fmt::format("{}", column * listWidth / columns + (listWidth / columns - buttonWidth) / 2));
    button->set("y", fmt::format("{}", row * rowHeight + firstRow));
    // The tank in use gets other pictures here, while the button is still a layout node;
    // setButtondefault() picks the matching text colour later.
    if (tanks_[i].model == PlayerGoods::defaultTankId()) {
      findView(button, "default")->set("filename", "Tank_Button_Current_Background");
      findView(button, "pressed")->set("filename", "Tank_Button_Current_Pressed");
    }
    addTemplate(button, layout, "content");
  }
}

void TankShowRoomUIBase::built() {
  auto& list = at<UIScrollBar2D>("scrollbar");
  list.init(listWidth, listHeight);
  for (size_t i = 0; i < tanks_.size(); ++i) tanks_[i].button = &list.at(fmt::format("content/tank_button_{}", i));
  // The callback holds this screen's address, so the handle must be released before the buttons
  // go; dispose() does that.
  upgrades_ = OwnedTanks::instance().signalUpgrade.add(
      [this](uint32_t model, const UpgradePercentInfo& upgrades) { showUpgrades(model, upgrades); });
}

void TankShowRoomUIBase::dispose() {
  // First the subscription, so that no report can arrive for buttons that are being taken down,
  // then the raw button pointers, and the base class last.
  upgrades_.reset();
  tanks_.clear();
  OnlyOne::dispose();
}

void TankShowRoomUIBase::setdefault() {
  for (auto& tank : tanks_) setButtondefault(*tank.button, GameTables::TANK_MODEL().find("model_id", tank.model));
  at<UIText>("top_text").setText(LT(LTString("TANK_SHOW_ROOM_TIPS"), LTOption::T24, LTOption::COLOR_LIGHTKHAKI));
  auto& garage = OwnedTanks::instance();
  // The signal tells of later changes only, so what is already under way is drawn once from the
  // current countdowns.
  for (const auto& countdowns : garage.remnant_seconds) {
    showUpgrades(countdowns->model_id, garage.getTankUpgradeValues(*countdowns));
  }
}

std::string TankShowRoomUIBase::setTankPhotoPngName(const DataRow& model, bool isUsable) {
  std::string id = model["model_id"].text();
  const auto& tanks = OwnedTanks::instance();
  // A tank that is not usable gets the lock or the plain picture, whatever its durability. For a
  // usable super tank 106, gold durability gives "106_G", silver alone "106_S", and neither "106";
  // gold wins when both are left.
  if (!isUsable) return GameTables::islockedTank(model.whole("sale_in")) ? id + "_Lock" : id;
  if (!model["is_super_tank"].truth()) return id;
  return tanks.tankGoldDurability() > 0 ? id + "_G" : tanks.tankSilverDurability() > 0 ? id + "_S" : id;
}

void TankShowRoomUIBase::setButtondefault(UIView& button, const DataRow& model) {
  const uint32_t id = model.whole("model_id");
  const std::string photo = "TankPhoto_" + setTankPhotoPngName(model, true);
  // onButtonClicked() reads the model back from here as uint32_t, so the type stored must stay the
  // same.
  button.param1 = id;
  button.at<UIImage2D>("tank_photo").loadImage(photo, "assets/ui/icon/tank/" + photo + ".png", {}, true);
  const bool isInUse = id == PlayerGoods::defaultTankId();
  // The first line break in the name becomes a space, to bring a two-line name onto one line.
  button.at<UIText>("tank_text")
      .setText(LT(replaceFirst(LTString(GameTables::getTankNameByModelId(id)), "\n", " "), LTOption::T20,
                  isInUse ? LTOption::COLOR_BLACK : LTOption::COLOR_LIGHTKHAKI));
  auto& tier = button.at<UIText>("tier");
  tier.setShadow(ShadowFilter{.distance = 1, .angle = 90});
  tier.setText(LT(LTString("TANKSHOWROOM_TIER") + " " + GameTables::getTankGroupNameByGroupId(model.whole("group_id")),
                  LTOption::T20, {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
}

// ---- Upgrades

TankShowRoomUIBase::Tank* TankShowRoomUIBase::find(uint32_t modelId) {
  for (auto& tank : tanks_) {
    if (tank.model == modelId) return &tank;
  }
  // Reports can concern tanks that addParts() left out, so callers must expect null.
  return nullptr;
}

void TankShowRoomUIBase::showUpgrades(uint32_t modelId, const UpgradePercentInfo& upgrades) {
  if (upgrades.upgradeCompletedCount > 0) onUpgradeCompleted(modelId, upgrades.upgradeCompletedCount);
  setButtonUpgradeProgress(modelId, upgrades);
}

void TankShowRoomUIBase::onUpgradeCompleted(uint32_t modelId, uint32_t count) {
  auto* tank = find(modelId);
  if (!tank) return;
  tank->shown.upgradeCompletedCount = count;
  tank->button->at("update").setVisible(true);
}

void TankShowRoomUIBase::setButtonUpgradeProgress(uint32_t modelId, const UpgradePercentInfo& upgrades) {
  auto* tank = find(modelId);
  // A report that changes neither value ends here. The starting 101 lies outside the range of a
  // percentage, so even a first report of 0 is drawn.
  if (!tank || (tank->shown.allMax == upgrades.allMax && tank->shown.percent == upgrades.percent)) return;
  tank->shown.allMax = upgrades.allMax;
  tank->shown.percent = upgrades.percent;
  // Progress is shown strictly between 0 and 100, and not while a finished upgrade is waiting to
  // be seen.
  const bool isRunning =
      !upgrades.allMax && upgrades.percent > 0 && upgrades.percent < 100 && upgrades.upgradeCompletedCount == 0;
  auto& text = tank->button->at<UIText>("upgrade_text");
  auto& icon = tank->button->at("upgrade_icon");
  tank->button->at("upgrade_max").setVisible(upgrades.allMax);
  icon.setVisible(isRunning);
  // Rounding down shows 99.6 as 99, so a running upgrade does not look complete. Otherwise a blank
  // replaces the old percentage.
  text.setText(LT(isRunning ? fmt::format("{}%", std::floor(upgrades.percent)) : " ", LTOption::T22,
                  {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
  // The icon follows the text, whose width is known only after setText().
  if (isRunning) icon.setX(text.x() + text.getAdaptX(text.textWidth() + 2));
}

// ---- Taps

void TankShowRoomUIBase::onButtonClicked(UIView* button) {
  // Letting go after a drag of the list does not count as a tap on the button below.
  if (!button || at<UIScrollBar2D>("scrollbar").dragHappened()) return;
  const auto model = paramAs<uint32_t>(button->param1);
  const auto* tank = find(model);
  const bool isFinished = tank && tank->shown.upgradeCompletedCount > 0;
  // The tank is in use already, so no request is needed.
  if (model == PlayerGoods::defaultTankId()) return leaveForTank(isFinished);

  const auto* owned = ownedTank(PlayerAccount::player(), model);
  // A tank that cannot be taken into use as it stands is selected in the garage instead.
  if (!owned || owned->haul_off == 0 || !PlayerGoods::hasTank(model)) {
    auto* lobby = ExhibitionUIBase::instance();
    GarageManager::instance().prevSelected(GARAGE_TYPE::TANK, model);
    if (!lobby) return;
    lobby->prevSelected = model;  // else the garage would open on a tank that is on sale
    return lobby->enterGarageUI();
  }
  // The waiting view is made before the request because both reply callbacks act on it: one marks
  // it prepared, the other takes it down. The callbacks capture nothing of this screen but a
  // copied flag, so they do not depend on its lifetime.
  UIViewManager::instance()->createWaiting([isFinished] { leaveForTank(isFinished); });
  GameDataManager::requestData(
      GameDataManager::TANK_USE_TYPE, true, [](const op::Reply&) { UIViewManager::instance()->setWaitingPrepared(); },
      [](const op::Reply&) { UIViewManager::instance()->destoryWaiting(); }, {model});
}

}  // namespace karvo
