/*
 * Lets the player look through tanks, buy them, hurry or accept their delivery and put them to
 * use. initTanks() collects the models, addParts() gives the ordinary ones a button each, and
 * setdefault() picks the one to open on. Each selection goes through infoCompare(), which sets
 * selected_ and item_; the panel, the countdown and the taps work from these two. Requests to the
 * server end in free or static functions that look the screen up again, because it may have closed
 * in the meantime.
 */
#include "screens/garage/GarageUIBase.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PaintEntries.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/GameStepManager.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Purchase.h"
#include "lobby/shop/Sales.h"
#include "net/packet/Player.h"
#include "rules/TankInfo.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/garage/InformationUIBase.h"
#include "ui/UIViewManager.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UIScrollBar.h"

namespace karvo {

namespace {

constexpr FinishNow::Sizes deliverySizes{LTOption::T16, LTOption::T30, LTOption::T30};

DataRow modelRow(uint32_t modelId) { return GameTables::TANK_MODEL().find("model_id", modelId); }

// Like the model's own name, "TANK_NAME_LYNX".
std::string nameKey(const DataRow& row) {
  // A super tank whose sale_in is still locked goes by the "coming soon" text instead of its name.
  const bool isToCome = row["is_super_tank"].truth() && GameTables::islockedTank(row.whole("sale_in"));
  return isToCome ? "STORE_ROOM_COMING_SOON" : GameTables::getTankNameByModelId(row.whole("model_id"));
}

// The end of the name of the tank's picture, by the look that it has.
const char* lookOf(const DataRow& row) {
  if (!row["is_super_tank"].truth()) return "";
  if (GameTables::islockedTank(row.whole("sale_in"))) return "_Lock";
  const auto& tanks = OwnedTanks::instance();
  // Gold durability counts before silver: with both left the picture ends in "_G", with silver
  // alone in "_S", with neither it is the plain one.
  return tanks.tankGoldDurability() > 0 ? "_G" : tanks.tankSilverDurability() > 0 ? "_S" : "";
}

// A golden tank that can be had.
bool isGoldOnSale(const DataRow& row) {
  // The row is tested first, so a model without a golden counterpart, whose lookup finds nothing,
  // simply gives false.
  return row && row["is_super_tank"].truth() && !GameTables::islockedTank(row.whole("sale_in")) &&
         GameTables::onSale(row.whole("sale_in"));
}

// Finds the screen at the time of the call rather than holding a pointer to it, so a late callback
// does nothing once the garage is closed.
void selectAgain() {
  if (auto* garage = GarageUIBase::instance()) garage->selectAgain();
}
void giveUp(const op::Reply& reply) {
  // The waiting view goes even if the garage has closed; only the explanation needs the screen.
  UIViewManager::instance()->destoryWaiting();
  if (auto* garage = GarageUIBase::instance()) garage->refused(reply.text);
}

}  // namespace

const Handlers& GarageUIBase::handlers() const {
  // Links the handler names to the methods; built on the first call and shared by later ones.
  static const Handlers table{{"onButton_Clicked", &GarageUIBase::onButton_Clicked},
                              {"onBuyButton_Clicked", &GarageUIBase::onBuyButton_Clicked},
                              {"onUseButton_Clicked", &GarageUIBase::onUseButton_Clicked}};
  return table;
}

// ---- Building

GarageUIBase::GarageUIBase() = default;
GarageUIBase::~GarageUIBase() = default;

void GarageUIBase::initTanks() {
  // Fills two lists: tanks_ with whatever may be selected, strip_ with those of them that get a
  // button. Golden tanks are in the first alone and are reached through the ordinary tank linked
  // to them.
  const bool isFree = GameStepManager::isOutOfGamestep();
  const auto& offered = GameSettings::rookie_tanks();
  for (const auto& tank : OwnedTanks::instance().tanks) {
    const uint32_t id = tank->model_id;
    const DataRow row = modelRow(id);
    // Without a list of its own, a newcomer chooses among all.
    const bool isOffered = isFree || offered.empty()
                               ? GameTables::onSale(row.whole("sale_in"))
                               : std::ranges::any_of(offered, [&](const Value& one) { return one.number() == id; });
    // A usable tank stays in the list even if it is no longer offered; one that is not usable
    // needs an offer. Models without a table row are dropped.
    if (!row || (tank->is_usable == 0 && !isOffered)) continue;
    tanks_.push_back(id);
    if (!GameTables::isGoldTank(id)) strip_.push_back(id);
  }
}

void GarageUIBase::addParts(const Xml& layout) {
  initTanks();
  // Names count from 1 and serial numbers from 0, so the first button is "garage_button_01" with
  // serialNO 0. The order is that of strip_, on which setdefault() relies.
  for (uint32_t i = 0; i < strip_.size(); ++i) {
    addStripButton(layout, {.name = fmt::format("garage_button_{:02}", i + 1),
                            .serialNO = i,
                            .textBackground = "Tank_Text_BackGround.png"});
  }
  addTemplates(layout, {"information", "use_buy_button", "tank_mode"});
}

void GarageUIBase::built() {
  panel_ = std::make_unique<PurchasePanel>(*this);
  // Comes after the panel because it keeps references to the panel's views.
  delivery_ = std::make_unique<FinishNow>(panel_->group(), panel_->buttonText(), panel_->buyBar(), deliverySizes);
  at("information").setVisible(false);
  const auto hear = [this](auto& signal, auto react) { hooks_.push_back(signal.add(react)); };
  // Other sales, other prices: on the strip, and on the panel of the selected tank.
  const auto mark = [this] {
    // While the newcomer's steps are running, changed sales alter neither the marks nor the
    // selection.
    if (!GameStepManager::isOutOfGamestep()) return;
    updateSaleAndLock();
    // Selecting the same tank again computes item_ anew, and with it the discounted price on the
    // panel.
    if (selected_ != NOT_SET) selectAgain();
  };
  hear(GarageManager::instance().signalSaleAndLock, mark);
  hear(Sales::instance().signalSales, mark);
  hear(OwnedTanks::instance().signalReward, [](uint32_t type) {
    auto* lobby = ExhibitionUIBase::instance();
    if (type == REWARD_TYPE::TANK && lobby) lobby->enterGarageUI();  // anew, with the tank that was given
  });
}

void GarageUIBase::setButton(UIView& button, uint32_t modelId) {
  const DataRow row = modelRow(modelId);
  // For example, model 12 with silver durability left and none of gold loads "TankPhoto_12_S.png",
  // if it is a super tank that is not locked.
  const std::string photo = fmt::format("TankPhoto_{}{}.png", modelId, lookOf(row));
  button.at<UIImage>("garage_button_01Pic5").loadImage(photo, "assets/ui/icon/tank/" + photo);
  button.at<UIText>("model_name_text")
      .setText(LT(replaceFirst(LTString(nameKey(row)), "\n", " "), LTOption::T20, LTOption::COLOR_LIGHTKHAKI));
  button.at<UIText>("tier_text")
      .setText(LT(LTString("TANKSHOWROOM_TIER") + " " + GameTables::getTankGroupNameByGroupId(row.whole("group_id")),
                  LTOption::T20, {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
  // The model id travels with the button: onButton_Clicked() and updateSaleAndLock() read it back
  // from here.
  button.param1 = modelId;
}

void GarageUIBase::dispose() {
  // The hooks go first, so that no signal reaches a screen that is being taken down. Then the
  // countdown goes, whose destructor still needs the icon's tween and the window.
  hooks_.clear();
  delivery_.reset();
  // The tank on show, and whatever looks like it, may be wanted again soon.
  const auto* models = TankInfoManager::instance();
  // Skipped when dispose() is called again. The kept tank is the one selected last, or the default
  // tank if none was; models with the same resource_name are gathered with it, since they share
  // its look.
  if (models && !disposed()) {
    const uint32_t shown = GarageManager::instance().prevSelected(GARAGE_TYPE::TANK);
    const DataRow kept = modelRow(shown == NOT_SET ? PlayerGoods::defaultTankId() : shown);
    std::vector<uint32_t> family;
    for (const auto& row : GameTables::TANK_MODEL()) {
      if (row["resource_name"].text() == kept["resource_name"].text()) family.push_back(row.whole("model_id"));
    }
    models->removeAllTankModelCache(family);
  }
  OnlyOne::dispose();
}

// ---- Which tank it opens on

uint32_t GarageUIBase::firstTank() const {
  // Tries in turn the newcomer's tank, a tank on sale, the one selected last, the default tank and
  // the first in the list. Each has to be in tanks_, and NOT_SET comes out when that is empty.
  const auto* lobby = ExhibitionUIBase::instance();
  const uint32_t remembered = GarageManager::instance().prevSelected(GARAGE_TYPE::TANK);
  const auto isHere = [&](uint32_t id) { return std::ranges::find(tanks_, id) != tanks_.end(); };
  // The one that a newcomer is to buy.
  if (!GameStepManager::isOutOfGamestep() && remembered == NOT_SET) {
    const uint32_t rookie = OwnedTanks::instance().rookie_tank_model_id();
    if (isHere(rookie)) return rookie;
  }
  // A sale takes precedence only outside the newcomer's steps and when the lobby has no earlier
  // selection to return to.
  if (GameStepManager::isOutOfGamestep() && !(lobby && lobby->havePrevSelected())) {
    // Looks for the highest serial_number among the tanks on sale. Starting at -1 lets a serial of
    // 0 win, and the strict comparison keeps the first of equals: of 3, 7 and 7 it takes the
    // second tank.
    double best = -1;
    uint32_t onSale = NOT_SET;
    for (const auto& sale : Sales::instance().salesMessageOfPromotions) {
      if (sale->info.sales_type != GARAGE_TYPE::TANK || !isHere(sale->info.sales_model_id)) continue;
      const double serial = modelRow(sale->info.sales_model_id)["serial_number"].number();
      if (serial > best) best = serial, onSale = sale->info.sales_model_id;
    }
    if (onSale != NOT_SET) return onSale;
  }
  if (isHere(remembered)) return remembered;
  if (isHere(PlayerGoods::defaultTankId())) return PlayerGoods::defaultTankId();
  return tanks_.empty() ? NOT_SET : tanks_.front();
}

std::optional<size_t> GarageUIBase::placeOf(uint32_t modelId) const {
  // Golden tanks give nullopt here, as strip_ leaves them out; callers look for the linked model
  // instead.
  const auto found = std::ranges::find(strip_, modelId);
  return found == strip_.end() ? std::nullopt : std::optional(static_cast<size_t>(found - strip_.begin()));
}

void GarageUIBase::setdefault() {
  const auto all = buttons();
  // Button i belongs to strip_[i], because addParts() added them in that order.
  for (size_t i = 0; i < all.size(); ++i) setButton(*all[i], strip_[i]);
  uint32_t target = firstTank();
  const DataRow row = modelRow(target);
  // For a golden tank the strip moves to the button of its linked model, while target stays golden
  // and is what gets selected. If that button is missing too, both fall back to the first of the
  // strip.
  auto place = placeOf(GameTables::isGoldTank(target) ? row.whole("link_model_id") : target);
  if (!place && !strip_.empty()) {
    place = 0;
    target = strip_.front();
  }
  if (place) scrollbar()->setToPage(static_cast<int>(*place));
  infoCompare(target);
  updateSaleAndLock();
  UIViewManager::instance()->createWaitingResource();
}

// ---- The selected tank

void GarageUIBase::infoCompare(uint32_t modelId) {
  const DataRow row = modelRow(modelId);
  // A model without a row hides the panel's parts and leaves selected_ at NOT_SET, which the taps
  // and updateDeveloping() take as nothing to do.
  for (const char* part : {"use_buy_button", "background", "background_small", "select"})
    at(part).setVisible(bool(row));
  selected_ = row ? modelId : NOT_SET;
  if (!row) return;
  replaceViews(row["is_super_tank"].truth());
  // Has to be set before the panel is shown and before updateDeveloping(), which both work from
  // item_.
  item_ = itemOf(row);
  if (item_.status != GarageManager::GARAGE_DEVELOPING) delivery_->hideSpeed();
  panel_->show(item_);
  // Without this, a time or price equal to the last tank's would count as written already and be
  // missing for this one.
  delivery_->forget();
  updateDeveloping();
  compareAttributes(row);
  // Remembered for the next visit: firstTank() and dispose() ask for it.
  GarageManager::instance().prevSelected(GARAGE_TYPE::TANK, modelId);
  dressShowroom();
  showTankMode(row);
}

GarageManager::Item GarageUIBase::itemOf(const DataRow& row) const {
  const uint32_t model = row.whole("model_id");
  const auto* owned = ownedTank(PlayerAccount::player(), model);
  const bool isInUse = model == PlayerGoods::defaultTankId();
  const bool isDiamonds = row.whole("price_money") != 0;
  const auto sale = Sales::instance().getSalesMessage(GARAGE_TYPE::TANK, model);
  // The order decides: a tank whose haul_off is 0 is still under delivery, whatever else holds for
  // it, and being in use comes before merely being owned. The price is in diamonds if price_money
  // is not 0, otherwise in funds. A sale's discount is passed on as a fraction, 75 as 0.75, and no
  // sale as 1.
  return {
      .status = owned && owned->haul_off == 0 ? GarageManager::GARAGE_DEVELOPING
                : isInUse                     ? GarageManager::GARAGE_EQUIPPED
                : PlayerGoods::hasTank(model) ? GarageManager::GARAGE_NOT_EQUIPPED
                                              : GarageManager::GARAGE_UNPURCHASED,
      .level_required = row.whole("level_required"),
      .rank_required = row.whole("rank_required"),
      .cup_required = row.whole("cup_required"),
      .cup_count = row.whole("cup_count"),
      .merchandise_new = Economy::discounted(row.whole(isDiamonds ? "price_money" : "price_fund"),
                                             sale ? sale->info.discount / 100.0 : 1),
      .merchandise_new_type = isDiamonds ? LTOption::NUMBER_DIAMOND : LTOption::NUMBER_FUND,
      .is_super_tank = row["is_super_tank"].truth(),
      .link_model_id = row.whole("link_model_id"),
  };
}

void GarageUIBase::compareAttributes(const DataRow& row) const {
  auto* information = InformationUIBase::instance();
  if (!information) return;
  const auto valuesOf = [](const DataRow& tank) {
    return InformationUIBase::Attributes{tank["armor"].number(), tank["attack"].number(), tank["movement"].number(),
                                         tank["firespeed"].number()};
  };
  const DataRow used = modelRow(PlayerGoods::defaultTankId());
  // If the tank in use has no row, the selected one is compared with itself, so no difference
  // shows.
  information->infoCompare(row.whole("model_id"), valuesOf(row), valuesOf(used ? used : row));
}

// The tank as its owner painted it, or in bare steel.
void GarageUIBase::dressShowroom() const {
  auto* lobby = ExhibitionUIBase::instance();
  if (!lobby) return;
  // Place 0 holds the pattern and place 1 the decal, chosen by the comparison with Paint::Decal
  // below. A 0 stays where the tank is not owned or has no entry in use.
  uint32_t paint[] = {0, 0};
  if (auto* tank = ownedTank(PlayerAccount::player(), selected_)) {
    for (const Paint kind : {Paint::Pattern, Paint::Decal}) {
      withPaintEntries(*tank, kind, [&](const auto& entries) {
        for (const auto& entry : entries) {
          if (entry.is_using == 1) paint[kind == Paint::Decal] = entry.model_id;
        }
      });
    }
  }
  // For the tank in use the ids come from PlayerGoods instead of the entries gathered above.
  const bool isInUse = selected_ == PlayerGoods::defaultTankId();
  lobby->settank(selected_);
  lobby->setpattern(isInUse ? PlayerGoods::defaultPatternID() : paint[0]);
  lobby->setdecal(isInUse ? PlayerGoods::defaultDecalID() : paint[1]);
}

// ---- Golden tanks

void GarageUIBase::replaceViews(bool isSuper) {
  // Kept for onButton_Clicked(), so that the next tap on the strip stays with the same kind of
  // tank.
  isSuper_ = isSuper;
  for (const auto& [view, key, isCurrent] : {std::tuple("orig_button", "GARAGE_SWITCH_TANK", !isSuper),
                                             std::tuple("s_mode_button", "GARAGE_SWITCH_TANK_S", isSuper)}) {
    auto& button = at<UIButton>(std::string("tank_mode/") + view);
    // The button of the kind on show is disabled and white; the other one can be tapped.
    button.setEnabled(!isCurrent);
    button.at<UIText>("text").setText(
        LT(LTString(key), LTOption::T20, isCurrent ? LTOption::COLOR_WHITE : LTOption::COLOR_LIGHTKHAKI));
  }
}

void GarageUIBase::showTankMode(const DataRow& row) {
  const bool isSuper = row["is_super_tank"].truth();
  // The switch needs a counterpart: from an ordinary tank a golden one that is on sale, while a
  // golden tank needs only to be unlocked itself.
  at("tank_mode")
      .setVisible(isSuper ? !GameTables::islockedTank(row.whole("sale_in"))
                          : isGoldOnSale(modelRow(row.whole("link_model_id"))));
}

// ---- Marks

void GarageUIBase::updateSaleAndLock() {
  for (auto* button : buttons()) {
    const auto model = paramAs<uint32_t>(button->param1);
    const bool isOwned = PlayerGoods::hasTank(model);
    // A super tank that is not owned counts as locked without asking canbuy().
    const bool isLocked = !isOwned && (modelRow(model)["is_super_tank"].truth() ||
                                       !GarageManager::instance().canbuy(GARAGE_TYPE::TANK, model));
    if (isLocked) button->at("mask").setVisible(true);
    // An owned tank is passed on without a sale, which takes its badge away.
    const auto sale = isOwned ? nullptr : Sales::instance().getSalesMessage(GARAGE_TYPE::TANK, model);
    showSale(*button, sale.get());
  }
}

// Null while nothing is selected, so callers have to check.
UIButton* GarageUIBase::buy_button() const { return selected_ == NOT_SET ? nullptr : &panel_->buyButton(); }
void GarageUIBase::lockExceptBuyTankButtton() { StepOverlay::lockExceptBy(StepControl::BuyTankButton); }

// ---- The frame

void GarageUIBase::update(double seconds) {
  // There is no countdown before built() or after dispose(), though frames may still come.
  if (delivery_) {
    updateDeveloping();
    delivery_->update();
  }
  advisor_.update(seconds);
  OnlyOne::update(seconds);
}

void GarageUIBase::updateDeveloping() {
  if (selected_ == NOT_SET || item_.status != GarageManager::GARAGE_DEVELOPING) return;
  const auto* countdown = OwnedTanks::instance().tankRmnants(selected_);
  // A missing countdown counts as run out, which leads to the delivery text below.
  const int64_t left = countdown ? countdown->haul_millisecond() : 0;
  if (left > 0) {
    // With haul_seconds of 600 and 150000 ms left, the bar stands at 1 - 150000 / 600000 = 0.75
    // and the price is asked for 150 seconds. A full time of 0 would divide by zero, so the bar is
    // full then.
    const double full = modelRow(selected_)["haul_seconds"].number() * 1000;
    const int diamonds = PlayerGoods::getUpgradeDiamonds(static_cast<int>(left / 1000));
    return delivery_->show(left, full > 0 ? 1 - static_cast<double>(left) / full : 1, static_cast<uint32_t>(diamonds));
  }
  if (!panel_->isLargeBackground()) return;  // written already
  // The smaller background also marks the finished state, so the lines below run once and not each
  // frame. The status stays GARAGE_DEVELOPING, and a tap on the buy button still sends the
  // delivery request.
  panel_->setLargeBackground(false);
  panel_->buyBar().setWidthPercent(1);
  panel_->upgradeText().setVisible(false);
  delivery_->hideSpeed();
  panel_->write(LT(LTString("UPGRADE_DELIVER"), LTOption::T22, LTOption::COLOR_LIGHTKHAKI), LTOption::GLOW_BROWNGREEN);
}

// ---- Taps

void GarageUIBase::onButton_Clicked(UIView* button) {
  // Without a button the model is 0, which is looked up like others; infoCompare() copes with an
  // id that has no row.
  uint32_t model = button ? paramAs<uint32_t>(button->param1) : 0;
  const uint32_t gold = modelRow(model).whole("link_model_id");
  // Who looks at golden tanks goes on to the next golden one; who drives one sees it here.
  if (isGoldOnSale(modelRow(gold)) && (isSuper_ || gold == PlayerGoods::defaultTankId())) model = gold;
  infoCompare(model);
  UIViewManager::instance()->createWaitingResource();
}

void GarageUIBase::onBuyButton_Clicked() {
  // Taps are ignored while the strip is moving, as the selection may be about to change.
  if (selected_ == NOT_SET || !scrollbar()->isStopped()) return;
  if (item_.status == GarageManager::GARAGE_DEVELOPING) {
    UIViewManager::instance()->createWaiting(karvo::selectAgain);
    // The same request serves to pay for the rest of the time and to accept a tank whose time has
    // run out.
    purchase(GameDataManager::BUY_TANK_HAUL_TYPE, [](const op::Reply&) { tankInUse(); }, giveUp, {selected_});
  } else if (PlayerGoods::hasBetterTank(selected_)) {
    // A player who has a better tank is asked first, and the purchase follows on yes. The garage
    // is looked up again then, since it may have closed while the dialog was open.
    Presenter::instance().createDialog(
        {.content = "GARAGE_HAS_BETTER_TANK", .mode = DialogModes::DIALOG_YES_MODE, .style = 1, .yes = [] {
           if (auto* garage = instance()) garage->buyTank();
         }});
  } else {
    buyTank();
  }
}

void GarageUIBase::onUseButton_Clicked() {
  if (selected_ == NOT_SET || !scrollbar()->isStopped()) return;
  UIViewManager::instance()->createWaiting(karvo::selectAgain);
  // Success ends in tankInUse(), as a finished delivery does; failure ends in giveUp().
  GameDataManager::requestData(GameDataManager::TANK_USE_TYPE, true, [](const op::Reply&) { tankInUse(); }, giveUp,
                               {selected_});
}

void GarageUIBase::buyTank() {
  UIViewManager::instance()->createWaiting(karvo::selectAgain);
  // Unlike the other two requests, a refusal here marks the waiting view as prepared instead of
  // destroying it.
  purchase(
      GameDataManager::TANK_BUY_TYPE, [](const op::Reply&) { tankBought(); },
      [](const op::Reply& reply) {
        UIViewManager::instance()->setWaitingPrepared();
        if (auto* garage = instance()) garage->refused(reply.text);
      },
      {selected_});
}

void GarageUIBase::selectAgain() { infoCompare(selected_); }

void GarageUIBase::refused(const std::string& reason) const {
  // Other refusals are passed over here; only a lack of money opens the dialog.
  if (reason != "SERVER_ERROR_NOT_ENOUGH_OF_MONEY") return;
  const bool isDelivery = item_.status == GarageManager::GARAGE_DEVELOPING;
  const auto* countdown = OwnedTanks::instance().tankRmnants(selected_);
  const int seconds = countdown ? static_cast<int>(countdown->haul_millisecond() / 1000) : 0;
  // Names what was lacking: for a delivery the diamonds for the time left at this moment,
  // otherwise the price and currency in item_. With 90500 ms left, the price is that of 90
  // seconds.
  Sales::showGarageNoMerchandiseDialog(
      isDelivery ? LTOption::NUMBER_DIAMOND : item_.merchandise_new_type,
      isDelivery ? static_cast<uint32_t>(PlayerGoods::getUpgradeDiamonds(seconds)) : item_.merchandise_new);
}

// ---- What the server has granted. The screen may be gone by then.

void GarageUIBase::tankBought() {
  UIViewManager::instance()->playSound("buy_succeed");
  // A purchase shares its ending with use and delivery, then asks for the daily and monthly data
  // anew.
  tankInUse();
  GameDataManager::requestData(GameDataManager::DAY_MONTH_CKECK_TYPE, true);
}

void GarageUIBase::tankInUse() {
  UIViewManager::instance()->setWaitingPrepared();
  // Ownership may have changed, so badges and locks are worked out again if the garage is still
  // open.
  if (auto* garage = instance()) garage->updateSaleAndLock();
  // Runs even without the screen, so that a newcomer gets on to the battle step.
  if (!GameStepManager::isOutOfGamestep()) GameStepManager::instance().enterRookieGameStep(GAMESTEP::TO_BATTLE);
}

}  // namespace karvo
