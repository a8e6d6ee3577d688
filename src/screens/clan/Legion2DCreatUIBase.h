#pragma once

#include "screens/clan/Legion2DUIBase.h"

namespace karvo {

class UIButton2D;

// The form of a clan: its name, its flag, and who may join. Founding uses it, and editing derives from it.
class Legion2DCreatUIBase : public Legion2DUIBase {
 public:
  using Legion2DUIBase::Legion2DUIBase;
  const Handlers& handlers() const override;
  void resized(double width, double height) override;

  void setLegionIcon(uint32_t icon);  // chosen in the flags' pop-up
  uint32_t legionIcon() const { return legionIcon_; }
  uint32_t legionType() const { return legionType_; }  // who may join: 1 nobody, 2 on request, 3 everybody

  void onBrowseClicked();
  void onTypeLeftsClicked() { setLegionType(3); }
  void onTypeCentersClicked() { setLegionType(2); }
  void onTypeRightsClicked() { setLegionType(1); }
  void onCreateLegionClicked();
  // Of editing
  virtual void onLegionNameEditClicked() {}
  virtual void onConfirmLegionClicked() {}
  void onCancelLegionClicked() { returnLastLegion2D(); }

 protected:
  void build() override;
  void load() override;
  void setLegionType(uint32_t type);
  // The titles and labels, in both uses of the form.
  void writeForm();

  uint32_t legionType_ = 3;

 private:
  void lockUntilRank();
  void placeForm();  // in the middle of the page

  uint32_t legionIcon_ = 1;
};

}  // namespace karvo
