/*
 * Shows the components of the player's default tank in a strip, describes one level of the
 * selected component, and lets the player buy that level or finish work on it. The selection is
 * the pair selectedTypeId_ and selectedLevel_; whatever changes it calls infoCompare, which works
 * out status_ and redraws from it. The parts are added to the layout first, then built ties the
 * countdown and the promotions to the views, and setdefault makes the first selection. In each
 * frame update renews the marks on the strip and the countdown. A purchase goes from buy to bought
 * and on to requestPrice, whose answer selects the next level anew.
 */
#include "screens/garage/UpgradeUIBase.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/resource/LT.h"
#include "engine/resource/ResourcePaths.h"
#include "lobby/GameTables.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Purchase.h"
#include "lobby/shop/Sales.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "rules/TankInfo.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/Fitting.h"
#include "screens/garage/InformationUIBase.h"
#include "system/Files.h"
#include "ui/Layout.h"
#include "ui/UIViewManager.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UIScrollBar.h"
#include "world/showroom/ExhibitionCasement.h"

namespace karvo {

namespace {

// The group lies under `level` because addParts puts it into that template.
constexpr char groupPath[] = "level/upgrade_use_buy_button";
constexpr FinishNow::Sizes upgradeSizes{LTOption::T26, LTOption::T30, LTOption::T26};

// By upgrade type less 1.
struct ComponentRow {
  // The key of a text, not the text itself.
  const char* name;
  const char* prefix;  // of the texts about its levels
  const char* icon;
};
// The order is the meaning: type 1 is the track and type 5 the armour plate. A row moved here
// would change the names, icons and texts of the components, and turretType would no longer fit.
constexpr ComponentRow rows[] = {
    {"UPGRADE_TRACK", "TRACKS_", "Track_Icon.png"},           {"UPGRADE_ENGINE", "ENGINE_", "Engine_Icon.png"},
    {"UPGRADE_TURRET", "TURRET_", "Turret_Icon.png"},         {"UPGRADE_GUN_BARREL", "BARREL_", "GunBarrel_Icon.png"},
    {"UPGRADE_ARMOR_PLATE", "ARMOR_", "ArmorPlate_Icon.png"},
};
constexpr uint32_t turretType = 3;

const ComponentRow* rowOf(uint32_t typeId) {
  // Type 3 gives the third row. Zero and anything above 5 give null, which addParts uses to pass
  // over types it has no row for.
  return typeId >= 1 && typeId <= std::size(rows) ? &rows[typeId - 1] : nullptr;
}

UpgradeRemnant* countdownOf(uint32_t typeId) {
  // It is the default tank's countdown; with no entry for that tank there is none.
  auto* tank = OwnedTanks::instance().tankRmnants(PlayerGoods::defaultTankId());
  return tank ? tank->upgrade(typeId) : nullptr;
}

bool isRunning(const XMO_Upgrade_Price_list_info& upgrade) {
  // The started flag alone is not enough, since it is still set when the time has run out and the
  // work waits to be collected.
  const auto* countdown = upgrade.is_started ? countdownOf(upgrade.type_id) : nullptr;
  return countdown && countdown->remnant_millisecond() > 0;
}

// What finishing now costs, with the promotion whose badge stands beside it.
uint32_t finishPrice(int64_t millisecondsLeft) {
  const auto promotion = Sales::instance().getActiveMessage(GARAGE_TYPE::DELIVERNOW);
  // Milliseconds are cut to whole seconds, so 90500 counts as 90. A discount of 80 is passed on as
  // 0.8, and no promotion as 1.
  return Economy::discounted(
      static_cast<uint32_t>(PlayerGoods::getUpgradeDiamonds(static_cast<int>(millisecondsLeft / 1000))),
      promotion ? promotion->info.discount / 100.0 : 1);
}

}  // namespace

const Handlers& UpgradeUIBase::handlers() const {
  static const Handlers table{{"onButton_Clicked", &UpgradeUIBase::onButton_Clicked},
                              {"onLevelButton_Clicked", &UpgradeUIBase::onLevelButton_Clicked},
                              {"onUseButton_Clicked", &UpgradeUIBase::onUseButton_Clicked},
                              {"onBuyButton_Clicked", &UpgradeUIBase::onBuyButton_Clicked}};
  return table;
}

// ---- Building

void UpgradeUIBase::addParts(const Xml& layout) {
  for (const auto& type : GameTables::UPGRADE_TYPE()) {
    const uint32_t id = type.whole("type_id");
    const auto* row = rowOf(id);
    if (!row) continue;
    // Taken before the push below, so places have no gaps even where a type was passed over. The
    // place is the serial number, and the name counts from 1: place 0 is upgrade_button_01.
    const auto place = static_cast<uint32_t>(components_.size());
    const Xml button =
        addStripButton(layout, {.name = fmt::format("upgrade_button_{:02}", place + 1), .serialNO = place});
    const Xml picture = findView(button, "garage_button_01Pic5");
    picture->set("filename", row->icon);
    for (const char* size : {"x", "width", "height"}) picture->set(size, "0");  // in the middle, as it is
    // Pushed once for each button and in the same order, because setdefault and the marks pair
    // buttons with components by index.
    components_.push_back({.typeId = id});
  }
  addTemplates(layout, {"level", "upgrade"});
  const Xml group = getTemplate(layout, "upgrade_use_buy_button");
  group->set("layout", "south");
  group->set("x", "0");
  group->set("y", "-10");
  // Once it hangs in `level`, the group is made together with that template and is found under
  // groupPath.
  addTemplate(group, layout, "level");
}

void UpgradeUIBase::built() {
  at("select").setVisible(true);
  for (const char* plate : {"background", "background_small"}) at(plate).setVisible(false);
  auto& group = at(groupPath);
  // The badge takes no touches of its own, so it can't catch a tap meant for the button.
  group.at("sales").setTouchable(false);
  countdown_ = std::make_unique<FinishNow>(group, group.at<UIText>("text"), group.at<UIImage>("buy_button/background"),
                                           upgradeSizes);
  // Another promotion, other prices.
  prices_ = Sales::instance().signalActives.add([this] {
    // A cached level of 0 differs from the real one at the next frame, and that makes
    // updateButtonsUpdateSprite read the price again.
    for (auto& component : components_) component.level = 0;
    // Before the first selection there is nothing to redraw, and infoCompare takes 1 from the type
    // id.
    if (selectedTypeId_) infoCompare();
  });

  auto* lobby = ExhibitionUIBase::instance();
  auto* casement = lobby ? lobby->exhibitionCasement() : nullptr;
  const auto* models = TankInfoManager::instance();
  const auto* model = models ? models->getTankModelInfo(PlayerGoods::defaultTankId()) : nullptr;
  if (casement && model) {
    // The five positions follow the order of `rows`; infoCompare later names one of them by the
    // type id less 1.
    casement->setLookAt(model->trackPosition, model->enginePosition, model->turretPosition, model->gunBarrelPosition,
                        model->armorPosition);
  }
}

void UpgradeUIBase::dispose() {
  // The promotion callback holds this screen and reaches countdown_ through infoCompare, so it
  // must be let go before the countdown is.
  prices_.reset();
  countdown_.reset();
  OnlyOne::dispose();
}

void UpgradeUIBase::setdefault() {
  const auto all = buttons();
  for (size_t i = 0; i < all.size(); ++i) {
    std::string name = LTString(rowOf(components_[i].typeId)->name);
    // The names may carry line breaks, and here they stand on one line.
    std::erase(name, '\n');
    all[i]->at<UIText>("model_name_text").setText(LT(name, LTOption::T20, LTOption::COLOR_LIGHTKHAKI));
    // onButton_Clicked reads the type back from here.
    all[i]->param1 = components_[i].typeId;
  }
  const auto& upgrades = OwnedTanks::instance().upgrades;
  const auto* lobby = ExhibitionUIBase::instance();
  const uint32_t place = lobby ? lobby->upgradeButtonNumber() : 0;
  // Nothing is selected then: selectedTypeId_ keeps its value, and while that is 0 update leaves
  // the marks and the countdown alone.
  if (place >= upgrades.size()) return;
  const bool isTutorial =
      GameStepManager::isAvatarTutorialUpgradeBuy() || GameStepManager::isAvatarTutorialUpgradeDeliver();
  // Both tutorial steps about upgrades lead to the turret, whatever the lobby remembers.
  const uint32_t first = isTutorial ? turretType : upgrades[place]->type_id;
  // The strip is put in place first. setButtonToCenter then finds the right page already there and
  // sets off no movement.
  scrollbar()->setToPage(static_cast<int>(GameTables::getThisUpgradesNumber(first)));
  setButtonToCenter(first);
}

// ---- The selected level

uint32_t UpgradeUIBase::levelCount() const { return PlayerGoods::getThisUpgradesCountForDefaultTank(selectedTypeId_); }
uint32_t UpgradeUIBase::currentLevel() const { return PlayerGoods::getThisUpgradesLevel(selectedTypeId_); }

DataRow UpgradeUIBase::levelRow(uint32_t typeId, uint32_t level) const {
  // A level that doesn't exist gives a row that tests false, which infoCompare and the marks rely
  // on.
  return PlayerGoods::getUpgradeMap().find({{"upgrade_type", typeId}, {"upgrade_level", level}});
}

void UpgradeUIBase::setButtonToCenter(uint32_t typeId) {
  const uint32_t place = GameTables::getThisUpgradesNumber(typeId);
  // A type without a place in the strip changes nothing.
  if (place >= components_.size()) return;
  selectedTypeId_ = typeId;
  // The level after the current one is offered, or the top one if there is no next: of 26 levels,
  // 10 leads to 11 and 26 stays 26.
  selectedLevel_ = std::min(currentLevel() + 1, levelCount());
  infoCompare();
  // After a tap on the page already in the middle there is nothing to move.
  if (scrollbar()->horizontalPageIndex() != static_cast<int>(place)) scrollbar()->throwToPage(static_cast<int>(place));
}

void UpgradeUIBase::infoCompare() {
  auto* lobby = ExhibitionUIBase::instance();
  if (lobby) {
    lobby->exhibitionCasement()->setCameraPosition(ExhibitionCasement::UPGRADE, selectedTypeId_ - 1);
    // Kept as the type id less 1, in the field where the technology screen keeps its own type.
    lobby->prevSelected = selectedTypeId_ - 1;
  }
  countdown_->forget();
  isDone_ = false;
  const DataRow row = levelRow(selectedTypeId_, selectedLevel_);
  at("level").setVisible(bool(row));
  at("upgrade").setVisible(bool(row));
  // Set before the return below, because buy refuses in this status: without a row nothing can be
  // bought.
  status_ = Equipped;
  if (!row) return;  // nothing to show and to buy

  const uint32_t next = currentLevel() + 1;
  // Level 2 is the lowest to look at, and it is shown to the player as stage 1. Upwards it goes as
  // far as the next level to be had.
  at<UIButton>("upgrade/levelbutton_left").setEnabled(selectedLevel_ > 2);
  at<UIButton>("upgrade/levelbutton_right").setEnabled(selectedLevel_ < std::min(next, levelCount()));
  // Only the level right after the current one can be bought or be in work; lower ones stay
  // Equipped. With the top level reached, `next` lies above it and is never selected.
  if (selectedLevel_ == next) {
    const auto upgrade = PlayerGoods::getThisUpgrades(selectedTypeId_);
    status_ = upgrade && upgrade->is_started ? Developing : Undeveloped;
  }
  describe(row);
  compareAttributes();
  showButtons(row);
  // Last, because it writes over what showButtons has just set: either the time left or the
  // finished look.
  updateDevelopingState();
}

void UpgradeUIBase::describe(const DataRow& row) {
  constexpr uint32_t steps = 5;  // with the same name, told apart by stars
  // Counting starts at level 2, and each five levels share a name. Level 6 is step 4, with five
  // stars in tier 1; level 7 is step 5, with one star in tier 2; level 9 is step 7, with three
  // stars in tier 2.
  const uint32_t step = selectedLevel_ > 1 ? selectedLevel_ - 2 : 0;
  for (uint32_t star = 1; star <= steps; ++star) {
    at(fmt::format("upgrade/star_{}", star)).setVisible(star <= step % steps + 1);
  }
  const std::string icon = row["resource_conf"].text();
  auto& picture = at<UIImage>("level/level_icon");
  // The name comes from a data row and becomes part of a path, so the picture is loaded only if
  // safeFileName leaves it unchanged, and hidden otherwise.
  picture.setVisible(safeFileName(icon) == icon);
  if (picture.visible()) picture.loadImage(icon, std::string(ResourcePaths::UPGRADE_ICON_PATH) + icon);

  const std::string prefix = rowOf(selectedTypeId_)->prefix;
  const std::string tier = std::to_string(step / steps + 1);
  at<UIText>("level/name_text")
      .setText(
          LT(LTString(prefix + "UPGRADE_L" + tier), LTOption::T17, {LTOption::COLOR_APRICOT, LTOption::ALIGN_LEFT}));
  at<UIText>("level/introduction_text")
      .setText(
          LT(LTString(prefix + "DES_L" + tier), LTOption::T16, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
  const auto* player = PlayerAccount::player();
  // Without player data the level counts as not reached, and the stage is written in blue instead
  // of white.
  const bool isReached = player && player->level >= row.whole("role_level_required");
  at<UIText>("level/level_text")
      .setText(LT(LTString("UPGRADE_STAGE") + " " + std::to_string(selectedLevel_ - 1), LTOption::T18,
                  {isReached ? LTOption::COLOR_WHITE : LTOption::COLOR_LIGHTBLUE, LTOption::ALIGN_RIGHT}));
}

void UpgradeUIBase::compareAttributes() const {
  auto* information = InformationUIBase::instance();
  if (!information) return;
  // For the selected side the level and the type id plus 1 are handed over, so the turret, type 3,
  // goes as 4. The other side passes neither and gives the tank as it stands.
  const auto total = [this](int attribute, bool isSelected) -> double {
    return isSelected ? PlayerGoods::getRoughTotalAttribute(attribute, TOTAL_ATTR_TYPE::DEFAULT,
                                                            static_cast<int>(selectedLevel_),
                                                            static_cast<int>(selectedTypeId_) + 1)
                      : PlayerGoods::getRoughTotalAttribute(attribute, TOTAL_ATTR_TYPE::DEFAULT);
  };
  const auto totals = [&](bool isSelected) {
    return InformationUIBase::Attributes{total(0, isSelected), total(1, isSelected), total(2, isSelected),
                                         total(3, isSelected)};
  };
  // The selected totals go first and the present ones second.
  information->infoCompare(PlayerGoods::defaultTankId(), totals(true), totals(false));
}

// ---- The button

UIButton* UpgradeUIBase::buyButton() const {
  const auto* group = child(groupPath);
  // Gives the one of the two buttons that showButtons makes visible in this status, or null while
  // the group isn't there.
  return group ? group->child<UIButton>(status_ == Undeveloped ? "use_button" : "buy_button") : nullptr;
}

void UpgradeUIBase::lockExceptByUpgradeBuyButton() { StepOverlay::lockExceptBy(StepControl::UpgradeBuyButton); }

void UpgradeUIBase::write(const char* key, const char* size, const char* colour, std::optional<uint32_t> glow) {
  auto& text = at(groupPath).at<UIText>("text");
  // Without a glow the old outline is removed, as the text is shared by all states of the button.
  text.setOutline(glow ? std::optional(GlowFilter{*glow}) : std::nullopt);
  text.setText(LT(LTString(key), size, colour));
}

void UpgradeUIBase::showButtons(const DataRow& row) {
  auto& group = at(groupPath);
  auto& buy = group.at<UIButton>("buy_button");
  auto& use = group.at<UIButton>("use_button");
  auto& caption = group.at<UIText>("upgrade_text");
  // Exactly one of the two shows: use_button to pay for a level, buy_button for the rest. The
  // latter can be pressed only while the level is in work; for Equipped it merely carries a text.
  buy.setVisible(status_ != Undeveloped);
  use.setVisible(status_ == Undeveloped);
  buy.setEnabled(status_ == Developing);
  caption.setVisible(status_ != Equipped);
  countdown_->hideSpeed();
  switch (status_) {
    case Undeveloped: {
      const uint32_t level = row.whole("role_level_required"), diamonds = row.whole("price_money");
      const auto* player = PlayerAccount::player();
      use.setEnabled(player && player->level >= level);
      caption.setText(LT(LTString("GARAGE_UPGRADE"), LTOption::T26, LTOption::COLOR_LIGHTKHAKI));
      auto& text = group.at<UIText>("text");
      text.setOutline({});
      // The level the player still needs is written where the price would be.
      if (use.isDisabled()) {
        const auto needed = LTString("UPGRADE_REQUIRED") + " " + LTString("TOP_LVL") + std::to_string(level);
        writeFitting(text, text.composeWidth(),
                     {LT(needed, LTOption::T26, LTOption::COLOR_LIGHTBLUE),
                      LT(needed, LTOption::T20, LTOption::COLOR_LIGHTBLUE)});
      } else {
        // A price in diamonds goes before one in funds: only when price_money is 0 is price_fund
        // taken, by way of getUpgradeFund. The refusal dialog chooses in the same way.
        text.setText(LT(diamonds ? diamonds : PlayerGoods::getUpgradeFund(row.whole("price_fund")),
                        diamonds ? LTOption::NUMBER_DIAMOND : LTOption::NUMBER_FUND,
                        {LTOption::ALIGN_CENTER, LTOption::NUMBER_COLOR_BLACK}));
      }
      return setSales(true, GARAGE_TYPE::UPGRADE);
    }
    // Time, price and bar are left to updateDevelopingState, which infoCompare calls straight
    // after this.
    case Developing:
      return setSales(true, GARAGE_TYPE::DELIVERNOW);
    case Equipped:
      // The bar may still have the width of a countdown shown before.
      group.at<UIImage>("buy_button/background").setWidthPercent(1);
      setSales(false);
      // With the status Equipped, the last level being selected means that the player has it.
      if (selectedLevel_ == levelCount()) {
        return write("UPGRADE_MAX", LTOption::T26, LTOption::COLOR_LIGHTYELLOW, LTOption::GLOW_BROWNGREEN);
      }
      return write("UPGRADE_EQUIPED", LTOption::T22, LTOption::COLOR_BLACK, LTOption::GLOW_LIGHTKHAKI);
  }
}

void UpgradeUIBase::setSales(bool isShown, uint32_t type) {
  // The badge shows only if a promotion of this kind is active now; otherwise it is hidden and its
  // text left as it is.
  const auto promotion = isShown ? Sales::instance().getActiveMessage(type) : nullptr;
  auto& badge = at(groupPath).at("sales");
  badge.setVisible(promotion != nullptr);
  if (!promotion) return;
  constexpr uint32_t darkRed = 0x5A0A06;
  auto& text = badge.at<UIText>("saletext");
  text.setOutline(GlowFilter{darkRed});
  text.setText(LT(discountLine(promotion->info.discount), LTOption::T20, LTOption::COLOR_WHITE));
}

// ---- The frame

void UpgradeUIBase::update(double seconds) {
  if (selectedTypeId_) {
    updateButtonsUpdateSprite();
    updateDevelopingState();
    countdown_->update();
  }
  OnlyOne::update(seconds);
}

void UpgradeUIBase::updateButtonsUpdateSprite() {
  const auto& upgrades = OwnedTanks::instance().upgrades;
  const auto* player = PlayerAccount::player();
  // Work under way on one component keeps all of them from being marked affordable.
  const bool isBusy = std::ranges::any_of(upgrades, [](const auto& upgrade) { return isRunning(*upgrade); });
  for (size_t i = 0; i < components_.size(); ++i) {
    auto& component = components_[i];
    const auto upgrade = PlayerGoods::getThisUpgrades(component.typeId);
    if (!upgrade) continue;
    // The table is searched only when the level has changed, not in each frame. At the top level
    // there is no next row, and NOT_SET is kept as the price.
    if (component.level != upgrade->current_component_level) {
      component.level = upgrade->current_component_level;
      const bool isLast = component.level >= PlayerGoods::getThisUpgradesCountForDefaultTank(component.typeId);
      const DataRow next = isLast ? DataRow() : levelRow(component.typeId, component.level + 1);
      component.price = next ? PlayerGoods::getUpgradeFund(next.whole("price_fund")) : NOT_SET;
    }
    const bool isAffordable = !isBusy && !upgrade->is_started && player && player->fund > component.price;
    // Started and no longer running means finished, which goes before affordable. Work still
    // running gives no mark.
    const auto mark = upgrade->is_started && !isRunning(*upgrade) ? Component::Finished
                      : isAffordable                              ? Component::Affordable
                                                                  : Component::None;
    // As this runs in each frame, the views are touched only when the mark changes.
    if (mark == component.mark) continue;
    component.mark = mark;
    auto& view = buttons()[i]->at("update");
    view.setVisible(mark != Component::None);
    view.at("up_image").setVisible(mark == Component::Affordable);
    view.at("update_prompt").setVisible(mark == Component::Finished);
  }
}

void UpgradeUIBase::updateDevelopingState() {
  // The finished look is written once: isDone_ then holds until infoCompare clears it.
  if (status_ != Developing || isDone_) return;
  const auto* countdown = countdownOf(selectedTypeId_);
  // A missing countdown counts as time run out.
  const int64_t left = countdown ? countdown->remnant_millisecond() : 0;
  if (left > 0) {
    // At least 1, so that a full time of 0 can't be divided by.
    const double full = std::max(1.0, static_cast<double>(countdown->max_millisecond));
    // The share is that of the time gone by: with 30000 of 120000 milliseconds left it is 0.75.
    // The price is worked out anew each time, so it follows the time.
    return countdown_->show(left, 1 - static_cast<double>(left) / full, finishPrice(left));
  }
  isDone_ = true;
  auto& group = at(groupPath);
  group.at<UIImage>("buy_button/background").setWidthPercent(1);
  group.at("upgrade_text").setVisible(false);
  countdown_->hideSpeed();
  setSales(false);
  write("UPGRADE_DELIVER", LTOption::T22, LTOption::COLOR_LIGHTKHAKI, LTOption::GLOW_BROWNGREEN);
}

// ---- Taps

void UpgradeUIBase::onButton_Clicked(UIView* button) {
  if (button) setButtonToCenter(paramAs<uint32_t>(button->param1));
}

void UpgradeUIBase::onLevelButton_Clicked(UIView* button) {
  if (!button) return;
  // The same upper bound as for the right button in infoCompare. Downwards level 2 is the end, so
  // a step left from 2 stays there.
  const uint32_t last = std::min(currentLevel() + 1, levelCount());
  selectedLevel_ =
      button->name() == "levelbutton_left" ? std::max(2u, selectedLevel_ - 1) : std::min(selectedLevel_ + 1, last);
  infoCompare();
}

// Both buttons end in the same request, and only the kind of payment differs.
void UpgradeUIBase::onUseButton_Clicked() { buy(Price); }
void UpgradeUIBase::onBuyButton_Clicked() { buy(Finish); }

void UpgradeUIBase::buy(Payment payment) {
  // Nothing is sent for a level that can't be bought, while the strip moves, or while a purchase
  // or the refresh after it is still unanswered.
  if (status_ == Equipped || !scrollbar()->isStopped() || onRequestBuy_ || onRequestPrice_) return;
  onRequestBuy_ = true;
  UIViewManager::instance()->createWaiting();
  purchase(
      GameDataManager::UPGRADE_BUY_TYPE,
      [](const op::Reply&) {
        UIViewManager::instance()->setWaitingPrepared();
        // The screen may be gone when the answer comes, so it is looked up again and not captured.
        // The waiting sign is dealt with either way.
        if (auto* screen = instance()) screen->bought();
      },
      [](const op::Reply& reply) {
        UIViewManager::instance()->setWaitingPrepared();
        if (auto* screen = instance()) screen->refused(reply.text);
      },
      {selectedTypeId_}, payment);
}

void UpgradeUIBase::bought() {
  UIViewManager::instance()->playSound("buy_succeed");
  // Asked before onRequestBuy_ is cleared: requestPrice raises its own flag first, so buy stays
  // closed between the two requests.
  requestPrice();
  onRequestBuy_ = false;
  GameStepManager::instance().enterGameStepByBuyUpgradeSucceed();
}

void UpgradeUIBase::requestPrice() {
  if (onRequestPrice_) return;
  onRequestPrice_ = true;
  UIViewManager::instance()->createWaiting();
  GameDataManager::requestData(
      GameDataManager::UPGRADE_REQUEST_TYPE, true,
      [](const op::Reply&) {
        UIViewManager::instance()->setWaitingPrepared();
        auto* screen = instance();
        if (!screen) return;
        // Cleared before the redraw, so that the next purchase is possible. The level is then
        // chosen from the fresh data, as setButtonToCenter does it; if the work has only started,
        // the current level is the same and so is the choice.
        screen->onRequestPrice_ = false;
        screen->selectedLevel_ = std::min(screen->currentLevel() + 1, screen->levelCount());
        screen->infoCompare();
      },
      [](const op::Reply&) {
        UIViewManager::instance()->destoryWaiting();
        // On failure the old data and selection stay, and only the way to a new request is opened.
        if (auto* screen = instance()) screen->onRequestPrice_ = false;
      });
}

void UpgradeUIBase::refused(const std::string& reason) {
  // Whatever the reason, the player may try again.
  onRequestBuy_ = false;
  if (reason == "SERVER_ERROR_NOT_ENOUGH_OF_MONEY") {
    const DataRow row = levelRow(selectedTypeId_, selectedLevel_);
    const auto* countdown = countdownOf(selectedTypeId_);
    // For work in progress the price is that of the time left now; otherwise it is the row's
    // price, in diamonds if there is one and else in funds.
    const uint32_t diamonds =
        status_ == Developing && countdown ? finishPrice(countdown->remnant_millisecond()) : row.whole("price_money");
    return Sales::showGarageNoMerchandiseDialog(
        diamonds ? LTOption::NUMBER_DIAMOND : LTOption::NUMBER_FUND,
        diamonds ? diamonds : PlayerGoods::getUpgradeFund(row.whole("price_fund")));
  }
  // Other reasons bring up no dialog here.
  if (reason != "SERVER_ERROR_LESS_UPGRADE_THREAD") return;
  // The mechanics are at work on another component, or on another tank: then there is none here to lead to.
  uint32_t busy = selectedTypeId_;
  // The list is searched for running work; if none is found, `busy` stays the selected component
  // and the dialog leads back to it.
  for (const auto& upgrade : OwnedTanks::instance().upgrades) {
    if (isRunning(*upgrade)) busy = upgrade->type_id;
  }
  // The type is copied into the callback and the screen looked up when the player agrees, since it
  // may have closed meanwhile.
  Presenter::instance().createDialog({.content = reason, .yes = [busy] {
                                        if (auto* screen = instance()) screen->setButtonToCenter(busy);
                                      }});
}

}  // namespace karvo
