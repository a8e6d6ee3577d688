#pragma once

#include <memory>

#include "ui/UIViewContainer.h"

namespace karvo {

class TechEquipUIBase;
class TechInfo;

// A technology in the list of those that a tank can carry.
class TechEquipListUIBase : public UIViewContainer2D {
 public:
  TechEquipListUIBase(std::shared_ptr<TechInfo> tech, TechEquipUIBase& popUp, UIView& list);
  void startLoading() override;
  const Handlers& handlers() const override;

  const TechInfo& techInfo() const { return *info_; }
  void updateListView();  // marks it while the tank carries it

  void onTechEquipClicked();

 private:
  std::shared_ptr<TechInfo> info_;
  TechEquipUIBase& popUp_;
  UIView& list_;  // lends the pictures
};

}  // namespace karvo
