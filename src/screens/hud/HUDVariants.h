#pragma once

#include "screens/hud/HUDBase.h"

namespace karvo {

// With both teams' kills beside the number that ends the battle.
class HUDBaseDM : public HUDBase {
 public:
  using HUDBase::HUDBase;

 protected:
  Xml layout() const override;
  void init() override;
  void initEventListener() override;

 private:
  void showKills();
  void showTeam(const char* color, uint32_t kills);
};

// With what the player carries and what there is to find. Towards the end nobody knows how long it lasts.
class HUDBaseFAK : public HUDBase {
 public:
  using HUDBase::HUDBase;
  void updateFindAndKeepText(int32_t delta) override;

 protected:
  Xml layout() const override;
  void initEventListener() override;
  void updateTimeText() override;

 private:
  bool isForDiamonds() const;
  void handleFAKTotalCnt(int total);
  void write(const char* view, int64_t value, std::initializer_list<std::string_view> options);

  int64_t carried_ = 0;
};

}  // namespace karvo
