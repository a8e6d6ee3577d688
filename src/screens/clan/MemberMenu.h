#pragma once

#include <cstdint>
#include <memory>

#include "base/Handle.h"

namespace karvo {

class UIButton2D;
class UITouch;
class UIView;
struct XMO_Army_Info_members_info;

// What a player may do with a member of the own clan: two little menus of the page's layout, "edit_small" and
// "edit_big", of which one opens beside the pencil that was tapped.
class MemberMenu {
 public:
  struct Offers {
    bool raise = false;  // of a manager: hands the clan over
    bool lower = false;
    bool kick = false;
    int count() const { return raise + lower + kick; }
  };
  // By the levels of both in the clan.
  static Offers offers(uint32_t own, uint32_t member);

  explicit MemberMenu(UIView& page) : page_(page) {}
  void writeTexts();
  void show(UIButton2D& pencil, const XMO_Army_Info_members_info& own, const XMO_Army_Info_members_info& member);
  void hide();
  void update();  // it closes when the list moves

  uint32_t role() const { return role_; }  // whom it was opened for last

 private:
  void open(UIView& menu, UIButton2D& pencil);
  void handleTouchEvent(UITouch* touch);

  UIView& page_;
  UIView* menu_ = nullptr;  // the open one
  std::weak_ptr<UIView> pencil_;
  double pencilY_ = 0;
  uint32_t role_ = 0;
  Handle listening_;
};

}  // namespace karvo
