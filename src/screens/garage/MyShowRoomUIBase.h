#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

#include "screens/frame/LobbyPopUp.h"
#include "screens/frame/LobbyScreen.h"
#include "screens/frame/OnlyOne.h"
#include "screens/frame/Screens.h"

namespace karvo {

class MyShowRoomUIBase;

// What the player's own showroom shows in its middle: it loads its pictures, builds its layout with them, and takes the
// place of the one before.
class ShowRoomView : public UISprite {
 public:
  void startLoading() override;
  void onloadResourcesCompleted() override;
  virtual void setdefault() = 0;

 protected:
  // The rows must outlive the view: a constant table.
  ShowRoomView(MyShowRoomUIBase& room, std::string_view layout, std::span<const LobbyPopUp::PictureRow> pictures)
      : roomView_(room), layout_(layout), pictures_(pictures) {}
  // Adds copies of the layout's templates.
  virtual void addParts(const Xml&) {}
  // All views are there.
  virtual void built() = 0;

 private:
  MyShowRoomUIBase& roomView_;
  std::string_view layout_;
  std::span<const LobbyPopUp::PictureRow> pictures_;
};

// The screen with everything that the player has: the tanks, and the plans of technologies.
class MyShowRoomUIBase : public OnlyOne<MyShowRoomUIBase, LobbyScreen> {
 public:
  enum Mode : uint32_t { TANK_VIEW, PLAN_VIEW };

  explicit MyShowRoomUIBase(const ScreenArguments& arguments) : mode_(arguments.mode) {}
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void dispose() override;
  const Handlers& handlers() const override;
  uint32_t mode() const override { return viewMode_; }

  void onTankButtonClicked() { show(TANK_VIEW); }
  void onPlanButtonClicked() { show(PLAN_VIEW); }

  // The view that is shown.
  ShowRoomView* itemView() const { return itemView_.get(); }
  void itemView(std::shared_ptr<ShowRoomView> view);

 private:
  void show(uint32_t mode);

  uint32_t mode_, viewMode_ = TANK_VIEW;
  std::shared_ptr<ShowRoomView> itemView_, coming_;
};

}  // namespace karvo
