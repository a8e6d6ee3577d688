/*
 * Decides how the purchase panel looks for a selected item and whether the player may buy a model
 * at all. infoCompare starts from an empty Panel and fills it by the item's status; for an
 * unpurchased item showOffer names the first requirement that the player misses, or the price.
 * canbuy tests the same level, rank and cups, but reads them from the model tables instead of from
 * an Item. updateAllSaleAndLock, which also follows the account's level signal, tells the open
 * screens to draw their marks again.
 */
#include "lobby/garage/GarageManager.h"

#include "base/Configuration.h"
#include "base/ConstTypes.h"
#include "base/Value.h"
#include "engine/resource/LT.h"
#include "engine/resource/LTOption.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/TutorialStep.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/shop/Sales.h"
#include "net/packet/Player.h"
#include "rules/Names.h"
#include "ui/UIWindow.h"

namespace karvo {

namespace {

using Panel = GarageManager::Panel;

void write(Panel& panel, const std::string& text, const char* size, const char* colour,
           std::optional<uint32_t> glow = {}) {
  panel.buttonText = LT(text, size, colour);
  panel.buttonGlow = glow;
}

// A value that is neither of the two cups asks for nothing and passes.
bool hasCup(const XMO_Attribute_Info_200& player, uint32_t cup) {
  return (cup != CUP_TYPE::PERSON || player.has_person_cup) && (cup != CUP_TYPE::LEGION || player.has_legion_cup);
}

// What keeps the player from buying, or the price.
void showOffer(const GarageManager::Item& item, const XMO_Attribute_Info_200& player, GarageManager::Panel& panel) {
  const auto caption = [&](const char* key) {
    panel.upgradeText = LT(LTString(key), LTOption::T30, LTOption::COLOR_LIGHTKHAKI);
  };
  // The panel begins as locked, and only the last branch below enables the button and replaces the
  // caption. The order of the branches decides which obstacle is shown when there are several, and
  // a super tank is never offered for sale here, whatever the player's level.
  panel.buyButton = Panel::Disabled;
  panel.upgradeLine = Panel::Text;
  caption("UPGRADE_REQUIRED");
  panel.buttonLine = Panel::Text;
  if (item.is_super_tank) {
    const auto name = replaceFirst(LTString(GameTables::getTankNameByModelId(item.link_model_id)), "\n", " ");
    write(panel, LTString("GAMERESULT_MAX") + "\n" + name, LTOption::T22, LTOption::COLOR_LIGHTYELLOW,
          LTOption::GLOW_BROWNGREEN);
  } else if (player.level < item.level_required) {
    write(panel, "LVL." + std::to_string(item.level_required), LTOption::T30, LTOption::COLOR_LIGHTBLUE);
  } else if (player.rank_level < item.rank_required) {
    const auto rank = std::to_string(item.rank_required);
    panel.buttonLine = Panel::Clear;
    panel.icon = Panel::Rank;
    panel.iconFrame = "Rank_" + rank + ".png";
    panel.rankText = LT(LTString("RANK_" + rank), LTOption::T22, {LTOption::COLOR_LIGHTYELLOW, LTOption::ALIGN_LEFT});
  } else if (!hasCup(player, item.cup_required)) {
    const bool isPerson = item.cup_required == CUP_TYPE::PERSON;
    panel.buttonLine = Panel::Clear;
    panel.icon = isPerson ? Panel::PersonCup : Panel::LegionCup;
    panel.iconFrame = isPerson ? "PersonSeasonIcon_Small.png" : "LegionSeasonIcon_Small.png";
    if (item.cup_count > 1) {
      LTOptions options{LTOption::NUMBER_ICON_NONE,
                        configuration().isZOZevoduva ? LTOption::NUMBER_MODE_SMALL : LTOption::NUMBER_MODE_NORMAL};
      if (!isPerson) options.names.push_back(LTOption::NUMBER_COLOR_BLACK);
      panel.cupCount =
          LT("X" + std::to_string(item.cup_count), isPerson ? LTOption::NUMBER_SCORE : LTOption::NUMBER_FUND, options);
    }
  } else {
    panel.buyButton = Panel::Enabled;
    caption("GARAGE_PURCHASE");
    panel.buttonText = item.package_flag ? LT(LTString("DIALOG_GET_FREE"), LTOption::T26, LTOption::COLOR_BLACK)
                                         : LT(item.merchandise_new, item.merchandise_new_type,
                                              {LTOption::ALIGN_CENTER, LTOption::NUMBER_COLOR_BLACK});
  }
}

}  // namespace

GarageManager::GarageManager()
    : levels_(PlayerAccount::instance().signalLevel.add([this] { updateAllSaleAndLock(); })),
      sales_(Sales::instance().signalGarageSales.add(this, &GarageManager::updateAllSaleAndLock)) {}

bool GarageManager::infoCompare(const Item& item, Panel& panel) {
  const auto* player = PlayerAccount::player();
  // This comes before the panel is touched, so after a false the caller still has its former
  // contents.
  if (!player || item.status > GARAGE_DEVELOPING) return false;
  const bool isForEver = !item.has_useful_life || item.useful_life == -1;
  // Without this reset an icon or glow of the previously selected item would stay, as the branches
  // set only what they need.
  panel = {};
  switch (item.status) {
    case GARAGE_UNPURCHASED:
      showOffer(item, *player, panel);
      break;
    case GARAGE_NOT_EQUIPPED:
      panel.useButton = Panel::Enabled;
      panel.isLargeBackground = !isForEver;
      panel.upgradeLine = isForEver ? Panel::Clear : Panel::Keep;
      write(panel, LTString("GARAGE_EQUIP"), LTOption::T22, LTOption::COLOR_LIGHTKHAKI, LTOption::GLOW_BROWNGREEN);
      break;
    case GARAGE_EQUIPPED:
      (isForEver ? panel.useButton : panel.buyButton) = Panel::Disabled;
      panel.isLargeBackground = !isForEver;
      panel.upgradeLine = isForEver ? Panel::Clear : Panel::Keep;
      write(panel, LTString("GARAGE_EQUIPPED"), LTOption::T26, LTOption::COLOR_BLACK, LTOption::GLOW_LIGHTKHAKI);
      break;
    // Only GARAGE_DEVELOPING arrives here, since higher values were turned away above.
    default:
      panel.buyButton = Panel::Enabled;
      panel.upgradeLine = panel.buttonLine = Panel::Keep;
      panel.fillsTimeBar = false;
      break;
  }
  return true;
}

GarageManager::IconPlace GarageManager::setIconX(double buttonX, double buttonWidth, double textWidth, double iconWidth,
                                                 bool adaptsToScreen) {
  const auto* window = UIWindow::instance();
  if (adaptsToScreen && window) textWidth = window->getAdaptX(textWidth);
  // Icon and text are centred as one block. A button at 100 that is 200 wide, with an icon of 30
  // and a text of 60, leaves 110, so 55 on each side: the icon goes to 155 and the text to 185. A
  // block wider than the button sticks out equally on both sides.
  const double iconX = buttonX + (buttonWidth - iconWidth - textWidth) / 2;
  return {iconX, iconX + iconWidth};
}

std::string GarageManager::getDiscountString(uint32_t discount) {
  const std::string text = LTString("SALES_SALE");
  // The placeholder in the translated text chooses the notation. If 85 percent of the price is
  // left, #{discount_cn} receives 8.5, the tenths still to pay, and #{discount_en} receives 15%,
  // the part taken off.
  if (text.find("#{discount_cn}") != std::string::npos) {
    return replaceFirst(text, "#{discount_cn}", numberText(discount / 10.0));
  }
  return replaceFirst(text, "#{discount_en}", std::to_string(100 - static_cast<int>(discount)) + "%");
}

void GarageManager::updateAllSaleAndLock() {
  if (!TutorialStep::isOutOfGamestep()) return;
  signalSaleAndLock.execute();
}

// Money is not looked at, and a model that its table lacks cannot be bought. Types are accepted as
// a range, and whatever in it is neither tank nor pattern is looked up among the decals, so a new
// type inside the range would need its own table here.
bool GarageManager::canbuy(uint32_t type, uint32_t modelId) const {
  const auto* player = PlayerAccount::player();
  if (!player || type < GARAGE_TYPE::TANK || type > GARAGE_TYPE::DECAL) return false;
  const auto& table = type == GARAGE_TYPE::TANK      ? GameTables::TANK_MODEL()
                      : type == GARAGE_TYPE::PATTERN ? GameTables::PATTERN_MODEL()
                                                     : GameTables::DECAL_MODEL();
  const auto row = table.find("model_id", modelId);
  return row && player->level >= row["level_required"].number() &&
         player->rank_level >= row["rank_required"].number() && hasCup(*player, row.whole("cup_required"));
}

}  // namespace karvo
