#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "base/Application.h"
#include "base/ConstTypes.h"
#include "base/Handle.h"
#include "base/Signal.h"
#include "engine/resource/LT.h"

namespace karvo {

// The rules of the purchase panel that the garage and the pattern and decal screens share, and the
// selection that they remember.
class GarageManager {
 public:
  static constexpr uint32_t GARAGE_UNPURCHASED = 0;
  static constexpr uint32_t GARAGE_NOT_EQUIPPED = 1;
  static constexpr uint32_t GARAGE_EQUIPPED = 2;
  static constexpr uint32_t GARAGE_DEVELOPING = 3;  // a bought tank on its way

  static GarageManager& instance() { return Application::current()->ensure<GarageManager>(); }
  static GarageManager& createInstance() { return Application::current()->create<GarageManager>(); }
  GarageManager();

  // The selected item, as the panel needs it.
  struct Item {
    uint32_t status = GARAGE_UNPURCHASED;
    uint32_t level_required = 0, rank_required = 0;
    uint32_t cup_required = 0;  // of CUP_TYPE
    uint32_t cup_count = 0;
    uint32_t merchandise_new = 0;           // the price
    std::string merchandise_new_type = {};  // its number style
    bool package_flag = false;              // comes free with a package
    bool is_super_tank = false;
    uint32_t link_model_id = 0;  // the model that a super tank is made from
    bool has_useful_life = false;
    int useful_life = -1;  // minutes; -1 for ever
  };

  // How the panel looks then. What is not named is hidden or cleared.
  struct Panel {
    enum Button { Hidden, Disabled, Enabled };
    enum Icon { None, Rank, PersonCup, LegionCup };
    enum Line { Clear, Keep, Text };  // Keep: the screen writes the time left

    Button buyButton = Hidden;
    Button useButton = Hidden;
    bool isLargeBackground = true;
    Line upgradeLine = Clear;
    StyledText upgradeText;  // above the buttons
    Line buttonLine = Text;
    StyledText buttonText;
    std::optional<uint32_t> buttonGlow;  // the colour of its outline
    Icon icon = None;
    std::string iconFrame;
    StyledText rankText;  // outlined as texts on dark plates are
    StyledText cupCount;
    bool fillsTimeBar = true;
  };
  // Changes nothing, and gives false, for a status that is none.
  static bool infoCompare(const Item& item, Panel& panel);

  // Centres an icon with a text behind it on a button: the places of both.
  struct IconPlace {
    double iconX, textX;
  };
  static IconPlace setIconX(double buttonX, double buttonWidth, double textWidth, double iconWidth,
                            bool adaptsToScreen);

  // Of a sale that leaves this percentage of the price.
  static std::string getDiscountString(uint32_t discount);
  // Draws the marks of sales and locks of the open screens again.
  void updateAllSaleAndLock();
  Signal<> signalSaleAndLock{"GarageManager.saleAndLock"};
  // The player's level, rank and cups are enough; the type is of GARAGE_TYPE.
  bool canbuy(uint32_t type, uint32_t modelId) const;

  // What a screen selects when it opens: a tank, pattern or decal, by its kind of GARAGE_TYPE. One at a time.
  uint32_t prevSelected(uint32_t type) const { return type == prevType_ ? prevSelected_ : NOT_SET; }
  void prevSelected(uint32_t type, uint32_t modelId) { prevType_ = type, prevSelected_ = modelId; }
  bool havePrevSelected(uint32_t type) const { return prevSelected(type) != NOT_SET; }
  void forgetPrevSelected() { prevSelected_ = NOT_SET; }

 private:
  uint32_t prevType_ = 0, prevSelected_ = NOT_SET;
  Handle levels_;
};

}  // namespace karvo
