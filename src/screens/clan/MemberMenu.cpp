/*
 * Decides what one clan member may do with another and opens the fitting menu beside the tapped
 * pencil. show() asks offers() for the rights, picks one of two menus and hands it to open(),
 * which places it and starts listening for touches. A touch elsewhere, a moved or vanished pencil,
 * or a second tap on the same one leads to hide(), which undoes what open() did.
 */
#include "screens/clan/MemberMenu.h"

#include <algorithm>

#include "base/NotifyCenter.h"
#include "engine/resource/LT.h"
#include "lobby/clan/Corps.h"
#include "screens/progress/ListRow.h"
#include "ui/ApplicationManager.h"
#include "ui/events/UITouch.h"
#include "ui/widgets/UIButton2D.h"

namespace karvo {

namespace {

constexpr double besidePencil = 6, besidePage = 12, buttonRoom = 122;

void write(UIView& menu, const char* button, const char* key, const char* color) {
  writeShrunk(menu.at<UIText>(std::string(button) + "/text"), buttonRoom, LT(LTString(key), LTOption::T18, color));
}

}  // namespace

// The earlier a level stands in access_vector, the higher it is. Whoever stands below
// ACCESS_KICKADD, or meets a level not in the list, gets nothing. Raising needs two places between
// them, except for the founder: from place 1 a member at 3 can be raised, one at 2 only lowered.
// Only the lowest level can be kicked.
MemberMenu::Offers MemberMenu::offers(uint32_t own, uint32_t member) {
  const auto& levels = Corps::access_vector;
  const auto placeOf = [&](uint32_t level) { return std::ranges::find(levels, level) - levels.begin(); };
  const auto ownPlace = placeOf(own), place = placeOf(member);
  if (ownPlace > placeOf(Corps::ACCESS_KICKADD) || place == std::ssize(levels)) return {};
  const bool isLowest = member == Corps::ACCESS_MEMBER;
  return {.raise = own == Corps::ACCESS_FOUNDER || ownPlace < place - 1,
          .lower = ownPlace < place && !isLowest,
          .kick = isLowest};
}

void MemberMenu::writeTexts() {
  write(page_.at("edit_small"), "down_button", "ARMY_DEMOTED", LTOption::COLOR_LIGHTKHAKI);
  write(page_.at("edit_big"), "down_button", "ARMY_DEMOTED", LTOption::COLOR_LIGHTKHAKI);
  write(page_.at("edit_big"), "elevate_button", "ARMY_ELEVATE", LTOption::COLOR_LIGHTKHAKI);
}

void MemberMenu::show(UIButton2D& pencil, const XMO_Army_Info_members_info& own,
                      const XMO_Army_Info_members_info& member) {
  // Has to be read before hide(), which forgets the open menu.
  const bool wasOpen = menu_ && pencil_.lock().get() == &pencil;
  hide();
  if (wasOpen) return;
  const bool isOwn = own.role_id == member.role_id;
  const Offers offered = isOwn ? Offers{} : offers(own.access, member.access);
  // The own row passes without offers, as it still has the button for leaving.
  if (!isOwn && offered.count() == 0) return;
  role_ = member.role_id;
  auto& menu = page_.at(offered.count() > 1 ? "edit_big" : "edit_small");
  write(menu, "out_button", isOwn ? "ARMY_LEAVE" : "ARMY_KICK_OUT", LTOption::COLOR_WHITE);
  menu.at("out_button").setVisible(isOwn || offered.kick);
  menu.at("down_button").setVisible(offered.lower);
  if (auto* raise = menu.child("elevate_button")) raise->setVisible(offered.raise);
  open(menu, pencil);
}

// Beside the pencil, and whole within the page.
void MemberMenu::open(UIView& menu, UIButton2D& pencil) {
  const Rectangle from = pencil.absRect(), page = page_.absRect();
  // At scale 1, a pencil ending at 500 asks for 506; a menu 150 wide in a page ending at 600 is
  // held at 438.
  menu.setAbsX(std::min(from.x + from.width + menu.getAdaptX(besidePencil),
                        page.x + page.width - menu.getAdaptX(besidePage) - menu.width()));
  // Centred on the pencil. The clamp needs a menu no taller than the page.
  menu.setAbsY(std::clamp(from.y + (from.height - menu.height()) / 2, page.y, page.y + page.height - menu.height()));
  menu.setVisible(true);
  pencil.setFocused(true);  // which looks pressed
  pencil_ = pencil.weak_from_this();
  pencilY_ = from.y;
  menu_ = &menu;
  if (auto* center = NotifyCenter::instance()) {
    listening_ = center->touchEvent.add(this, &MemberMenu::handleTouchEvent);
  }
}

void MemberMenu::hide() {
  if (!menu_) return;
  std::exchange(menu_, nullptr)->setVisible(false);
  listening_.reset();
  if (const auto pencil = std::static_pointer_cast<UIButton2D>(pencil_.lock())) pencil->setFocused(false);
}

void MemberMenu::update() {
  const auto pencil = pencil_.lock();
  // The pencil is held weakly, since its row may go while the menu is open.
  if (menu_ && (!pencil || pencil->absY() != pencilY_)) hide();
}

void MemberMenu::handleTouchEvent(UITouch* touch) {
  if (touch->phase != UITouchPhase::BEGAN || !menu_ || !page_.isEffectiveLayer()) return;
  const auto* touched = touch->target.get();
  // The same pencil closes it, too, once it is let go.
  const auto pencil = pencil_.lock();
  // Closing here on the pencil's touch would make show() find no open menu and open it again.
  if (touched && (menu_->contains(touched) || (pencil && pencil->contains(touched)))) return;
  ApplicationManager::saveOperating(page_.name(), "edit", "handleTouchEvent");
  hide();
}

}  // namespace karvo
