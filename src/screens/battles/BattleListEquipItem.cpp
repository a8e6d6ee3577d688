/*
 * Builds a strip of equipment slots, as many as the tank's row in the model table allows, fills
 * them with the technologies equipped now and opens the equipment pop-up for a tapped slot.
 * startLoading clones one template per slot and names it by kind and number; fill finds the slot
 * by that name, and the click handler reads the number back out of it. The slots are made once,
 * while setTechList can refill them at any later time. checkShowTechEquip hides or shows the strip
 * for a battle mode and may start an explanation, which locks the screen around the strip until a
 * slot is tapped.
 */
#include "screens/battles/BattleListEquipItem.h"

#include <algorithm>
#include <string>

#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/garage/TechManager.h"
#include "lobby/progress/GameStepManager.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/MenuBar.h"
#include "screens/frame/Screens.h"
#include "ui/Layout.h"
#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImage.h"
#include "ui/widgets/UIButton.h"

namespace karvo {

namespace {

// From the left edge of one slot to that of the next, so it includes the gap that startLoading
// takes off again after the last slot.
constexpr double slotDistance = 75;

const char* nameOf(uint32_t kind) { return kind == 1 ? "active" : "unactive"; }
std::string slotName(uint32_t kind, uint32_t number) {
  return std::string(nameOf(kind)) + "_" + std::to_string(number);
}

// What of one kind is equipped, in the order of its places.
std::vector<uint32_t> equipped(uint32_t triggerMode) {
  std::vector<uint32_t> types;
  auto& techs = TechManager::instance();
  for (const auto& entry : techs.getTechnologyEquippedList()) {
    const auto info = techs.getThisTechnologyInfo(entry.type);
    // An entry without known info is skipped, so the ones after it move up a place.
    if (info && info->triggerMode() == triggerMode) types.push_back(entry.type);
  }
  return types;
}

}  // namespace

const Handlers& BattleListEquipItem::handlers() const {
  static const Handlers table{{"onBattleTankEquipClicked", &BattleListEquipItem::onBattleTankEquipClicked}};
  return table;
}

// The tank is read once, here. The number of slots does not follow a later change of tank.
BattleListEquipItem::BattleListEquipItem(UIView& screen) : screen_(screen), tank_(PlayerGoods::defaultTankId()) {}

uint32_t BattleListEquipItem::slots(Kind kind) const {
  const auto model = GameTables::TANK_MODEL().find("model_id", tank_);
  return std::min(8u, model.whole(kind == ACTIVE ? "active_tech_num" : "unactive_tech_num"));
}

// From the right edge: the passive ones, then the active ones, each with its first on the left.
void BattleListEquipItem::startLoading() {
  setParent(&screen_);
  const auto layout = XMLResourcesBase::getXMLByName(XMLResourcesBase::BATTLE_EQUIP);
  uint32_t place = 0;
  for (const Kind kind : {UNACTIVE, ACTIVE}) {
    // Counts down because x grows from the right edge. With two passive slots and one active,
    // unactive_2 gets 0, unactive_1 gets 75 and active_1 gets 150.
    for (uint32_t number = slots(kind); number > 0; --number) {
      const auto slot = getTemplate(layout, std::string(nameOf(kind)) + "_button");
      slot->set("name", slotName(kind, number));
      slot->set("x", std::to_string(slotDistance * place++));
      addTemplate(slot, layout, "tech_list");
    }
  }
  // As wide as its slots: a tutorial leaves just that bright.
  constexpr double gap = 10;
  // Three slots give 75 * 3 - 10 = 215. With no slots the result would be -10, so 1 is the least.
  findView(layout, "tech_list")->set("width", std::to_string(std::max(1.0, slotDistance * place - gap)));
  UIViewFactory::instace().loadFromXml(*this, layout);
  setTechList();
}

void BattleListEquipItem::setTechList() {
  fill(ACTIVE);
  fill(UNACTIVE);
}

void BattleListEquipItem::fill(Kind kind) {
  constexpr uint32_t passive = 1, active = 2;  // when a technology works
  const auto types = equipped(kind == ACTIVE ? active : passive);
  for (uint32_t i = 0; i < slots(kind); ++i) {
    auto& slot = at("tech_list/" + slotName(kind, i + 1));
    // Slots beyond what is equipped get type 0, which shows the empty icon.
    const uint32_t type = i < types.size() ? types[i] : 0;
    // The click handler passes param1 on as the pop-up's mode, so it must be set even for an empty
    // slot.
    slot.param1 = static_cast<uint32_t>(kind);
    slot.param2 = type;
    if (type != 0) slot.at<UIImage>("tech_icon").setFrame("tech_middle_" + std::to_string(type) + ".png");
    MenuBar::show(slot.child("tech_icon"), type != 0);
    MenuBar::show(slot.child("tech_icon_null"), type == 0);
  }
}

void BattleListEquipItem::checkShowTechEquip(uint32_t battleMode) {
  const auto& techs = TechManager::instance();
  const bool isUseful = PlayerAccount::instance().hasUnlockedTech() && techs.canUseTech(battleMode) &&
                        slots(ACTIVE) + slots(UNACTIVE) > 0;
  MenuBar::show(child("tech_list"), isUseful);
  if (isUseful && techs.needShowTechBattleTips()) explain();
}

void BattleListEquipItem::explain() {
  Presenter::instance().createAvatar("TECH_BATTLE_TIPS", [strip = weak_from_this()] {
    const auto self = std::static_pointer_cast<BattleListEquipItem>(strip.lock());
    // The avatar may finish after the list has closed, and locking the screen then would leave no
    // slot to unlock it.
    if (!self || self->disposed()) return;
    self->isLocked_ = true;
    StepOverlay::lockExceptBy(StepControl::TechEquip);
  });
  PlayerAccount::instance().setTechBattleTipsFlagsTrue();
}

void BattleListEquipItem::onBattleTankEquipClicked(UIButton* slot) {
  auto* overlay = StepOverlay::instance();
  // Comes before the checks below, so that a tap ends the lock even when no pop-up can open. The
  // exchange makes only the first tap after the explanation do this.
  if (std::exchange(isLocked_, false) && overlay) overlay->unlockExcept();
  auto* lobby = ExhibitionUIBase::instance();
  if (!slot || !lobby) return;
  // The number follows the underscore that slotName puts in: "active_3" gives 3.
  const auto number = slot->name().substr(slot->name().find('_') + 1);
  lobby->open(Screen::TechEquip,
              {.mode = paramAs<uint32_t>(slot->param1), .subMode = static_cast<uint32_t>(std::stoul(number))});
}

}  // namespace karvo
