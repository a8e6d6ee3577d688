/*
 * Lets the player choose which technologies the tank in use carries. layout() adds the tank's
 * slots to the layout, fill() turns them into slots_, places what is loaded, builds the list and
 * selects a slot. A tap on a row goes through toggle() to TechManager, and the slots are redrawn
 * only when its signal comes back to onEquipped(). selected_ and the results of find() point into
 * slots_, so that vector must not grow or shrink while they are in use.
 */
#include "screens/garage/TechEquipUIBase.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/garage/TechInfo.h"
#include "lobby/garage/TechManager.h"
#include "screens/garage/TechEquipListUIBase.h"
#include "screens/garage/TechPictures.h"
#include "ui/Layout.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIScrollBar2D.h"

namespace karvo {

namespace {

// The macro joins string literals, so "Add_Big" also yields "assets/baseui/tech/Add_Big.png"; it
// works with literals alone.
constexpr LobbyPopUp::PictureRow pictures[] = {
    {"BackGround_Gray", "assets/baseui/avatar/BackGround.png"},
    {"Close_Button", "assets/baseui/sign/Close_Button.png"},
    {"Close_Button_Pressed", "assets/baseui/sign/Close_Button_Pressed.png"},
#define KARVO_PICTURE(name) \
  { name, "assets/baseui/tech/" name ".png" }
    KARVO_PICTURE("Tech_Background"),
    KARVO_PICTURE("Equip_BackGround"),
    KARVO_PICTURE("Info_BackGround"),
    KARVO_PICTURE("Add_Big"),
    KARVO_PICTURE("Add_Active"),
    KARVO_PICTURE("Add_UnActive"),
    KARVO_PICTURE("Tech_Add_Active_BackGround"),
    KARVO_PICTURE("Tech_Add_Active_Press"),
    KARVO_PICTURE("Tech_Add_UnActive_BackGround"),
    KARVO_PICTURE("Tech_Add_UnActive_Press"),
    KARVO_PICTURE("Tech_List_BackGround"),
    KARVO_PICTURE("Tech_List_Press"),
    KARVO_PICTURE("List_Icon_Active_BackGround"),
    KARVO_PICTURE("List_Icon_UnActive_BackGround"),
    KARVO_PICTURE("List_Select_Active_BackGround"),
    KARVO_PICTURE("List_Select_UnActive_BackGround"),
    KARVO_PICTURE("Active_Selected"),
    KARVO_PICTURE("UnActive_Selected"),
#undef KARVO_PICTURE
};

constexpr uint32_t ACTIVE = TECH_SKILL_TYPE::TECH_TYPE_SKILL_ACTIVE;
constexpr uint32_t PASSIVE = TECH_SKILL_TYPE::TECH_TYPE_SKILL_PASSIVE;

// The row of slots: what it and a slot measure, and their places.
constexpr int rowWidth = 300, slotWidth = 81, slotStep = 91, mostSlots = 3;
// The list: what is seen of it, and its rows.
constexpr double listWidth = 550, listHeight = 382, rowX = 9, rowStep = 84;
// The picture and the first line beside two lines, and with one.
constexpr double iconAbove = 218, iconAlone = 232, lineAbove = 366, lineAlone = 388;

struct SlotName {
  uint32_t kind;
  std::string name;
};

// The tank's slots from the left: first those for what is fired.
std::vector<SlotName> slotNames() {
  const auto tank = GameTables::TANK_MODEL().find("model_id", PlayerGoods::defaultTankId());
  std::vector<SlotName> names;
  const auto add = [&](uint32_t kind, const char* name, uint32_t count) {
    // The limit covers both kinds together. With two active and two passive slots the result is
    // active_1, active_2 and unactive_1, and the fourth is dropped.
    for (uint32_t i = 1; i <= count && names.size() < mostSlots; ++i) names.push_back({kind, name + std::to_string(i)});
  };
  add(ACTIVE, "active_", tank.whole("active_tech_num"));
  add(PASSIVE, "unactive_", tank.whole("unactive_tech_num"));
  return names;
}

// Null for a type that the manager does not know, so callers check the result.
std::shared_ptr<TechInfo> infoOf(uint32_t type) { return TechManager::instance().getThisTechnologyInfo(type); }

}  // namespace

const Handlers& TechEquipUIBase::handlers() const {
  static const Handlers table{{"onTechButtonClicked", &TechEquipUIBase::onTechButtonClicked},
                              {"onCloseButtonClicked", &TechEquipUIBase::onCloseButtonClicked}};
  return table;
}

TechEquipUIBase::TechEquipUIBase() : OnlyOne(Screen::TechEquip, pictures) {}

void TechEquipUIBase::dispose() {
  // The subscription goes first, so that no change reaches slots that are being cleared. selected_
  // points into slots_ and is reset before them.
  equipped_.reset();
  rows_.clear();
  selected_ = nullptr;
  slots_.clear();
  OnlyOne::dispose();
}

// ---- Building

std::shared_ptr<XmlNode> TechEquipUIBase::layout() const {
  auto layout = LobbyPopUp::layout();
  const auto names = slotNames();
  const int count = static_cast<int>(names.size());
  // Centres the slots with gaps of 10. Three of them take 243 + 20 of 300, so x starts at 37 / 2 =
  // 18 and goes on to 109 and 200.
  int x = (rowWidth - slotWidth * count - (slotStep - slotWidth) * (count - 1)) / 2;
  for (const auto& [kind, name] : names) {
    const auto slot = getTemplate(layout, kind == ACTIVE ? "active_button" : "unactive_button");
    // fill() looks the buttons up by these names, so both calls of slotNames() must give the same
    // list.
    slot->set("name", name);
    slot->set("x", std::to_string(x));
    addTemplate(slot, layout, "group");
    x += slotStep;
  }
  return layout;
}

void TechEquipUIBase::fill() {
  at<UIText>("group/title").setText(LT(LTString("TECH_EQUIP_TITLE"), LTOption::T28, LTOption::COLOR_LIGHTKHAKI));
  for (const auto& [kind, name] : slotNames()) slots_.push_back({&at<UIButton2D>("group/" + name), kind});
  addRows();
  for (const auto& equipped : TechManager::instance().getTechnologyEquippedList()) {
    const auto tech = infoOf(equipped.type);
    // A technology takes the first empty slot of its kind, from the left. One that finds no free
    // slot is not shown above, though it still gets a row in the list.
    if (auto* slot = tech ? find(tech->triggerMode(), 0) : nullptr) put(*slot, equipped.type);
  }
  // Subscribed once slots and rows exist, as onEquipped() works on both.
  equipped_ = TechManager::instance().signalEquipped.add(this, &TechEquipUIBase::onEquipped);
  // A tank without slots leaves selected_ null. showSelected() reads it unchecked and is therefore
  // reached through select() alone.
  if (slots_.empty()) return;
  // The slot asked for through setSelectTech() comes first, then the first empty one, then the
  // leftmost.
  auto first = std::ranges::find(slots_, wanted_, [](const Slot& slot) { return slot.button->name(); });
  if (first == slots_.end()) first = std::ranges::find(slots_, 0u, &Slot::type);
  select(first == slots_.end() ? slots_.front() : *first);
}

void TechEquipUIBase::addRows() {
  auto& list = at<UIScrollBar2D>("group/content_group");
  list.init(listWidth, listHeight);
  for (const uint32_t kind : {ACTIVE, PASSIVE}) {
    // A kind that the tank has no slot for gets no rows.
    if (std::ranges::find(slots_, kind, &Slot::kind) == slots_.end()) continue;
    std::vector<std::shared_ptr<TechInfo>> infos;
    for (const auto& equipped : TechManager::instance().getTechnologyEquippedList()) {
      if (const auto tech = infoOf(equipped.type); tech && tech->triggerMode() == kind) infos.push_back(tech);
    }
    // Marks where the loaded technologies end, so that the sort below leaves them on top in the
    // manager's order.
    const auto loaded = static_cast<std::ptrdiff_t>(infos.size());
    for (const auto& tech : TechManager::instance().techInfos) {
      // Loaded ones were added above; leaving them out here prevents double rows.
      if (tech->triggerMode() == kind && tech->canEquip() && !tech->equipped) infos.push_back(tech);
    }
    // Lowest level first. Being stable, the sort keeps equal levels in the manager's order.
    std::stable_sort(infos.begin() + loaded, infos.end(), [](auto& a, auto& b) { return a->level() < b->level(); });
    for (const auto& tech : infos) {
      auto row = make<TechEquipListUIBase>(tech, *this, *list.content());
      // rows_ counts on through both kinds, so passive rows follow the active ones without a gap:
      // the third row is at 2 * 84 = 168, before scaling.
      row->setPosition({getAdaptX(rowX), getAdaptY(rowStep * static_cast<double>(rows_.size()))});
      list.addList(row);
      rows_.push_back(row);
    }
  }
}

// ---- Slots

TechEquipUIBase::Slot* TechEquipUIBase::find(uint32_t kind, uint32_t type) {
  const auto found = std::ranges::find_if(slots_, [&](auto& slot) { return slot.kind == kind && slot.type == type; });
  return found == slots_.end() ? nullptr : &*found;
}

UIButton2D* TechEquipUIBase::getTechButton(uint32_t kind, uint32_t type) const {
  // The cast lets this const method share find(), which changes nothing; only the button is handed
  // out.
  auto* slot = const_cast<TechEquipUIBase*>(this)->find(kind, type);
  return slot ? slot->button : nullptr;
}

// Changes the picture and the record of the slot, not what the tank carries. Type 0 empties it and
// brings back the add sign.
void TechEquipUIBase::put(Slot& slot, uint32_t type) {
  slot.type = type;
  slot.button->at("add").setVisible(type == 0);
  auto& icon = slot.button->at<UIImage2D>("icon");
  icon.setVisible(type != 0);
  if (type != 0) icon.loadImage("Tech_Icon" + std::to_string(type), bigTechSign(type), {}, true);
}

void TechEquipUIBase::select(Slot& slot) {
  // The old button is released before the new one is disabled. In the other order, selecting the
  // same slot again would leave its button enabled.
  if (selected_) selected_->button->setDefault();
  selected_ = &slot;
  slot.button->setDisabled();
  showSelected();
}

void TechEquipUIBase::setSelectTech(uint32_t kind, uint32_t number) {
  // The names follow slotNames(): kind 1 and number 2 give "active_2". The name is kept even if no
  // slot matches yet, so that fill() can use it.
  wanted_ = (kind == 1 ? "active_" : "unactive_") + std::to_string(number);
  const auto found = std::ranges::find(slots_, wanted_, [](const Slot& slot) { return slot.button->name(); });
  if (found != slots_.end()) select(*found);
}

void TechEquipUIBase::onTechButtonClicked(UIButton2D* button) {
  const auto found = std::ranges::find(slots_, button, &Slot::button);
  if (found != slots_.end()) select(*found);
}

void TechEquipUIBase::showSelected() {
  const auto& group = at("group");
  // A type without information is drawn like an empty slot.
  const auto tech = selected_->type ? infoOf(selected_->type) : nullptr;
  const auto title = tech ? fmt::format("SKILL_NAME_{}", tech->type()) : "TECH_EQUIP_ADD_NEW";
  group.at<UIText>("tech_title").setText(LT(LTString(title), LTOption::T24, LTOption::COLOR_LIGHTKHAKI));
  group.at("tech_add").setVisible(!tech);
  auto& icon = group.at<UIImage2D>("tech_icon");
  icon.setVisible(tech != nullptr);
  const size_t lines = tech ? tech->lastTechEffects.size() : 0;
  group.at("show_1").setVisible(lines > 0);
  group.at("show_2").setVisible(lines > 1);
  // What an empty slot must not show is hidden by now, and the rest needs a technology.
  if (!tech) return;
  icon.loadImage(fmt::format("Technology2D_{}", tech->type()), techCard(tech->type()), {}, true);
  // With a single line, the picture moves down from 218 to 232 and the line from 366 to 388, to
  // fill the room of the second.
  icon.setAlignPointY(getAdaptY(lines > 1 ? iconAbove : iconAlone));
  group.at("show_1").setAlignPointY(getAdaptY(lines > 1 ? lineAbove : lineAlone));
  // The layout has two lines, so further effects are not shown.
  for (size_t i = 0; i < std::min<size_t>(lines, 2); ++i) {
    const auto& effect = tech->lastTechEffects[i];
    const auto& line = group.at(fmt::format("show_{}", i + 1));
    line.at<UIText>("title").setText(
        LT(LTString(effect.string) + " :", LTOption::T20, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_RIGHT}));
    line.at<UIText>("value").setText(
        LT(effect.value, LTOption::T20, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
  }
}

// ---- Changes

// The slot that has it, an empty one, the selected one, or the first: always of its kind.
TechEquipUIBase::Slot* TechEquipUIBase::slotFor(const TechInfo& tech) {
  const uint32_t kind = tech.triggerMode();
  // A loaded technology must find its own slot first, so that toggle() selects the one it is about
  // to empty.
  if (auto* slot = find(kind, tech.type())) return slot;
  if (auto* slot = find(kind, 0)) return slot;
  if (selected_ && selected_->kind == kind) return selected_;
  const auto first = std::ranges::find(slots_, kind, &Slot::kind);
  // Null only if the tank has no slot of this kind.
  return first == slots_.end() ? nullptr : &*first;
}

void TechEquipUIBase::toggle(const TechInfo& tech) {
  // The end of a drag over a row is not a tap.
  if (at<UIScrollBar2D>("group/content_group").dragHappened()) return;
  auto* slot = slotFor(tech);
  if (!slot) return;
  playWidgetSound("clicked");
  select(*slot);
  auto& manager = TechManager::instance();
  // A loaded technology is taken out, an empty slot is filled, and an occupied one exchanges its
  // content. Nothing is drawn for it here; that is left to onEquipped().
  if (tech.equipped) {
    manager.unloadTech(tech.type());
  } else if (slot->type == 0) {
    manager.equipTech(tech.type());
  } else {
    manager.changeTech(slot->type, tech.type());
  }
}

void TechEquipUIBase::onEquipped(uint32_t from, uint32_t to) {
  const auto old = infoOf(from), now = infoOf(to);
  // The slot is found by what leaves it, or, if nothing does, by what arrives. A change from 5 to
  // 7 puts 7 where 5 was, and a change from 5 to 0 empties that slot.
  auto* slot = old ? find(old->triggerMode(), from) : now ? slotFor(*now) : nullptr;
  if (slot) {
    put(*slot, to);
    select(*slot);
  }
  // An exchange alters the marks of two rows, and a row reads its own state, so the whole list is
  // refreshed even when no slot was found.
  for (const auto& row : rows_) row->updateListView();
}

}  // namespace karvo
