#pragma once

#include <string>
#include <vector>

#include "ui/UISprite.h"
#include "ui/widgets/ScrollRow.h"

namespace karvo {

class UIScrollBarView;

// A row of a list, with texts, pictures and buttons of its own ("scrollbarsprite").
class UIScrollBarSprite : public UISprite, public ScrollItem {
 public:
  std::string callbackFuncName;

  UIScrollBarView* scrollBar() const;
  // Its neighbours in the list, or null.
  UIScrollBarSprite* prevView() const { return beside(-1); }
  UIScrollBarSprite* nextView() const { return beside(1); }
  void callback() override;
  void setFromXml(const XmlNode& layout) override;

 protected:
  UIView& view() override { return *this; }

 private:
  UIScrollBarSprite* beside(int places) const;
};

// A list of such rows ("scrollbarview"), horizontal or, with `info` "vertical", vertical; by pages or freely, and an
// endless ring unless its layout says `looped="false"`. Call `process` again whenever its children changed.
class UIScrollBarView : public ScrollRow {
 public:
  static constexpr char MODE_VERTICAL[] = "vertical";
  static constexpr char MODE_HORIZONTAL[] = "horizontal";

  bool isVertical() const { return info == MODE_VERTICAL; }
  bool isHorizontal() const { return info.empty() || info == MODE_HORIZONTAL; }
  std::vector<UIScrollBarSprite*> views() const;
  UIScrollBarSprite* getCenterView() const;
  // While set, `process` waits for items that still load.
  bool isDynamic = false;

  // Lays the items out again.
  void finishAddButtons() { layOut(); }
  // Moves a ring on by one item, by program.
  void throwHorizontally(int direction);
  double offsetX() const { return rowLength(); }
  double offsetY() const { return rowLength(); }

  void boundWith(UISlider& slider) override;
  void setFromXml(const XmlNode& layout) override;
  void process() override;

 protected:
  std::optional<Direction> direction() const override;
  ScrollItem* asItem(UIView& view) const override { return dynamic_cast<UIScrollBarSprite*>(&view); }

 private:
  void onHorizontalLooped(UIEvent& event);
  void onVerticalLooped(UIEvent& event);
  void rotate(Direction direction, bool isForward);
};

}  // namespace karvo
