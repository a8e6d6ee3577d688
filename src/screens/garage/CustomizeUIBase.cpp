/*
 * Runs the garage screens for patterns and for decals with the same code, where kind_ chooses the
 * rules. The strip gets one button for each entry of infos_ in the same order, so an index into
 * one is good for the other. A tap, a signal or a reply leads to infoCompare, which fills the
 * purchase panel and puts the paint on the tank on show; update then keeps the time left and the
 * renewal price current. Replies from the server look the screen up again through open, since it
 * may be gone by then.
 */
#include "screens/garage/CustomizeUIBase.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/Presenter.h"
#include "lobby/garage/OwnedTanks.h"
#include "lobby/garage/PaintInfo.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/shop/Promotions.h"
#include "lobby/shop/Purchase.h"
#include "lobby/shop/Sales.h"
#include "rules/TankInfo.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/Fitting.h"
#include "screens/frame/TopUIBase.h"
#include "screens/garage/InformationUIBase.h"
#include "ui/Layout.h"
#include "ui/UIViewManager.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIScrollBar.h"

namespace karvo {

namespace {

// What differs between the two kinds.
struct Rules {
  uint32_t type;  // of GARAGE_TYPE
  const char* soundname;
  GameDataManager::Kind buy, use;
  const char* hasBetter;
};
const Rules& rulesOf(Paint kind) {
  static const Rules pattern{GARAGE_TYPE::PATTERN, "pattern", GameDataManager::PATTERN_BUY_TYPE,
                             GameDataManager::PATTERN_USE_TYPE, "GARAGE_HAS_BETTER_PATTERN"};
  static const Rules decal{GARAGE_TYPE::DECAL, "decal", GameDataManager::DECAL_BUY_TYPE,
                           GameDataManager::DECAL_USE_TYPE, "GARAGE_HAS_BETTER_DECAL"};
  return kind == Paint::Pattern ? pattern : decal;
}

constexpr const char* panelViews[] = {"use_buy_button", "background", "background_small", "select"};

void paintBought(Paint kind) {
  UIViewManager::instance()->playSound("buy_succeed");
  UIViewManager::instance()->setWaitingPrepared();
  if (auto* screen = CustomizeUIBase::open(kind)) {
    screen->updateSaleAndLock();
    screen->infoCompare(PlayerGoods::defaultPaint(kind));
  }
}

void paintRefused(Paint kind, const op::Reply& reply) {
  // Every refusal releases the waiting view, but only a lack of money goes on to the dialog. For
  // that one the reply's number is taken as the paint's id.
  UIViewManager::instance()->setWaitingPrepared();
  if (reply.text != "SERVER_ERROR_NOT_ENOUGH_OF_MONEY") return;
  const auto paint = PlayerGoods::getPatternDecalInfoByTypeAndID(rulesOf(kind).type, reply.number);
  if (!paint) return;
  // A paint that is still usable was being renewed, so the price depends on the time it has left.
  // Otherwise it is the price of a new one.
  const auto price =
      paint->isUsable() ? paint->getRenewalsNowPriceInfo(paint->remnantMillisecond()) : paint->nowPriceInfo();
  Sales::showGarageNoMerchandiseDialog(price.type, price.number);
}

}  // namespace

const Handlers& CustomizeUIBase::handlers() const {
  using C = CustomizeUIBase;
  static const Handlers table{
      {"onButton_Clicked", &C::onButton_Clicked},         {"onBuyButton_Clicked", &C::onBuyButton_Clicked},
      {"onUseButton_Clicked", &C::onUseButton_Clicked},   {"onPatternButtonClicked", &C::onPatternButtonClicked},
      {"onDecalButtonClicked", &C::onDecalButtonClicked},
  };
  return table;
}

CustomizeUIBase::CustomizeUIBase(Paint kind) : kind_(kind) {}
CustomizeUIBase::~CustomizeUIBase() = default;

// Finds the screen of this kind that exists now. Callers must test for null.
CustomizeUIBase* CustomizeUIBase::open(Paint kind) {
  if (kind == Paint::Pattern) return PatternUIBase::instance();
  return DecalUIBase::instance();
}

// ---- Building

void CustomizeUIBase::addParts(const Xml& layout) {
  for (const auto& paint : OwnedTanks::instance().paints(kind_)) {
    // A paint that the player can use stays in the strip even after its sale has ended.
    if (paint->isUsable() || GameTables::onSale(paint->saleIn())) infos_.push_back(paint);
  }
  for (uint32_t i = 0; i < infos_.size(); ++i) {
    // For the first paint i is 0, which gives the name pattern_button_02 and the number 1. Decals
    // get the same names.
    const Xml button = addStripButton(
        layout,
        {.name = fmt::format("pattern_button_{:02}", i + 2), .serialNO = i + 1, .soundname = rulesOf(kind_).soundname});
    // Their pictures are narrower than those of tanks, and there is no tier beside them.
    const Xml picture = findView(button, "garage_button_01Pic5");
    picture->set("x", "0");
    picture->set("width", "122");
  }
  addTemplates(layout, {"use_buy_button", "pattern_decal_mode"});
}

void CustomizeUIBase::built() {
  // Made before any signal is heard, because infoCompare does nothing without a panel.
  panel_ = std::make_unique<PurchasePanel>(*this);
  // Nothing is selected yet, so the views of the purchase panel stay hidden until infoCompare
  // shows what it needs.
  for (const char* view : panelViews) at(view).setVisible(false);
  showTabs();
  // Other sales, other prices.
  const auto mark = [this] {
    updateSaleAndLock();
    if (lastSelectedInfo_) infoCompare(lastSelectedInfo_);
  };
  hooks_.push_back(GarageManager::instance().signalSaleAndLock.add(mark));
  hooks_.push_back(Sales::instance().signalSales.add(mark));
  // It has run out, or was given as a reward.
  hooks_.push_back(OwnedTanks::instance().signalPaint.add([this](Paint kind, uint32_t) {
    if (kind == kind_ && lastSelectedInfo_) infoCompare(lastSelectedInfo_);
  }));
  hooks_.push_back(OwnedTanks::instance().signalReward.add([this](uint32_t) { renewEntries(); }));
}

// The player's record came anew, and all entries with it. Of several rewards only the last one is named.
void CustomizeUIBase::renewEntries() {
  const auto renew = [this](std::shared_ptr<PaintInfo>& paint) {
    auto now = paint ? PlayerGoods::getPatternDecalInfoByTypeAndID(rulesOf(kind_).type, paint->modelID()) : nullptr;
    // A paint that the new record does not know keeps its old entry. So infos_ never changes its
    // length or order and still fits the buttons.
    if (now) paint = std::move(now);
  };
  std::ranges::for_each(infos_, renew);
  // The selected entry is a pointer of its own and would stay on the old record if only the strip
  // were renewed.
  renew(lastSelectedInfo_);
  updateSaleAndLock();
  if (lastSelectedInfo_) infoCompare(lastSelectedInfo_);
}

void CustomizeUIBase::setButton(UIView& button, const PaintInfo& paint) const {
  auto& text = button.at<UIText>("model_name_text");
  auto& picture = button.at<UIImage>("garage_button_01Pic5");
  // Model 0 is the tank without paint: it has no picture to load and shows a bonus of +0% in a
  // second line. Both views are set either way, so the button comes out right whatever it showed
  // before.
  const bool isPlain = paint.modelID() == 0;
  picture.setVisible(!isPlain);
  button.at("model_name_text2").setVisible(isPlain);
  if (isPlain) {
    text.setText(LT(LTString(paint.nameString()), LTOption::T20, LTOption::COLOR_WHITE));
    button.at<UIText>("model_name_text2").setText(LT("+0%", LTOption::T20, LTOption::COLOR_WHITE));
    return;
  }
  picture.loadImage(paint.nameString(), paint.resourcePath());
  const auto written = [&](const char* size) {
    auto bonus = LT(paint.getPatternDecalStrByInfo(), size, LTOption::COLOR_WHITE);
    const std::string life = paint.getPatternDecalUsefulLife();
    // A paint without a text for its useful life shows the bonus alone, without empty brackets.
    if (life.empty()) return bonus;
    return joined({bonus, LT(" (" + life + ")", size, {LTOption::COLOR_LIGHTBLUE, LTOption::FONT_EN})});
  };
  writeFitting(text, text.composeWidth(), {written(LTOption::T20), written(LTOption::T17)});
}

void CustomizeUIBase::showTabs() {
  for (const auto& [view, key, kind] :
       {std::tuple("pattern", "BOTTOM_PATTERN", Paint::Pattern), std::tuple("decal", "BOTTOM_DECAL", Paint::Decal)}) {
    auto& tab = at<UIButton>(std::string("pattern_decal/") + view);
    // The tab of the kind on show is disabled; openTab turns down the same case.
    tab.setEnabled(kind != kind_);
    auto& text = tab.at<UIText>("text");
    writeFitting(text, text.composeWidth(),
                 {LT(LTString(key), LTOption::T20, LTOption::COLOR_WHITE),
                  LT(LTString(key), LTOption::T16, LTOption::COLOR_WHITE)});
  }
}

void CustomizeUIBase::openTab(Paint kind) {
  const auto* top = TopUIBase::instance();
  auto* lobby = ExhibitionUIBase::instance();
  if (kind == kind_ || !lobby || (top && top->isCamera)) return;
  // Must come before the other screen is entered: when this one is disposed of, remember reads it
  // and then forgets the selection.
  needSave_ = false;
  lobby->prevUI.clear();  // the way back does not pass here
  kind == Paint::Pattern ? lobby->enterPatternUI() : lobby->enterDecalUI();
}

// ---- Leaving

void CustomizeUIBase::dispose() {
  // The handlers use the panel and the entries, so they go first.
  hooks_.clear();
  // Before the selection is dropped, since its model is what gets remembered. A second dispose
  // must not do this again, as by then it would find nothing selected.
  if (!disposed()) remember();
  panel_ = nullptr;
  lastSelectedInfo_ = nullptr;
  infos_.clear();
  GarageScreen::dispose();
}

void CustomizeUIBase::remember() {
  auto& garage = GarageManager::instance();
  // Only a pattern is ever kept. For decals, or when nothing is to be saved, an earlier selection
  // is forgotten as well.
  if (kind_ == Paint::Decal || !needSave_) return garage.forgetPrevSelected();
  // With nothing selected, the pattern in use by default is kept.
  const uint32_t model = lastSelectedInfo_ ? lastSelectedInfo_->modelID() : PlayerGoods::defaultPatternID();
  garage.prevSelected(GARAGE_TYPE::PATTERN, model);
  const auto* tanks = TankInfoManager::instance();
  const auto* pattern = tanks ? tanks->getTankPatternInfo(model) : nullptr;
  if (tanks) tanks->removeAllTankPatternCache(pattern ? pattern->patternMap : "");
}

// ---- The strip

size_t CustomizeUIBase::firstPlace() const {
  // An earlier selection comes first, then a paint on sale, then the one in use, or the first
  // place if none is. A model that is not in the strip gives infos_.size(), which the caller has
  // to test for.
  const auto& garage = GarageManager::instance();
  const uint32_t type = rulesOf(kind_).type;
  const auto placeOf = [&](uint32_t model) {
    const auto found = std::ranges::find(infos_, model, [](auto& paint) { return paint->modelID(); });
    return static_cast<size_t>(found - infos_.begin());
  };
  if (garage.havePrevSelected(type)) return placeOf(garage.prevSelected(type));
  if (const auto sale = Sales::instance().getSalesMessage(type)) return placeOf(sale->info.sales_model_id);
  size_t used = 0;
  for (size_t i = 0; i < infos_.size(); ++i) {
    if (infos_[i]->isUsing()) used = i;
  }
  return used;
}

void CustomizeUIBase::setdefault() {
  const auto all = buttons();
  for (size_t i = 0; i < all.size(); ++i) setButton(*all[i], *infos_[i]);
  // The test covers an empty strip too, where place 0 is already out of range. In that case
  // nothing is selected and the panel stays hidden.
  if (const size_t place = firstPlace(); place < infos_.size()) {
    scrollbar()->setToPage(static_cast<int>(place));
    infoCompare(infos_[place]);
  }
  updateSaleAndLock();
  UIViewManager::instance()->createWaitingResource();
}

void CustomizeUIBase::updateSaleAndLock() {
  const uint32_t type = rulesOf(kind_).type;
  const auto all = buttons();
  for (size_t i = 0; i < all.size(); ++i) {
    const auto& paint = *infos_[i];
    // A paint in use gets no mask, even where canbuy refuses it.
    if (!paint.isUsing() && !GarageManager::instance().canbuy(type, paint.modelID()))
      all[i]->at("mask").setVisible(true);
    showSale(*all[i], Sales::instance().getSalesMessage(type, paint.modelID()).get());
  }
}

void CustomizeUIBase::onButton_Clicked(UIView* button) {
  const auto all = buttons();
  const auto found = std::ranges::find(all, button);
  // A view that is not in the strip has no entry and is ignored.
  if (found == all.end()) return;
  infoCompare(infos_[static_cast<size_t>(found - all.begin())]);
  UIViewManager::instance()->createWaitingResource();
}

// ---- The selected one

void CustomizeUIBase::infoCompare(std::shared_ptr<PaintInfo> selected) {
  // There is no panel before built and after dispose, and a signal or a reply may still ask for a
  // paint.
  if (!selected || !panel_) return;
  // The parameter is a copy, so callers may pass lastSelectedInfo_ itself.
  lastSelectedInfo_ = std::move(selected);
  const auto& paint = *lastSelectedInfo_;
  // What was last written belongs to the paint before. Without this reset, a new paint with the
  // same price or time would count as already written, and the panel would keep what show puts
  // there.
  lastPrice_ = NOT_SET;
  lastTime_.clear();
  const auto price = paint.nowPriceInfo();
  // isUsing is asked first, because a paint in use may be usable as well and would then pass for
  // one that is not equipped.
  item_ = {.status = paint.isUsing()    ? GarageManager::GARAGE_EQUIPPED
                     : paint.isUsable() ? GarageManager::GARAGE_NOT_EQUIPPED
                                        : GarageManager::GARAGE_UNPURCHASED,
           .level_required = paint.levelRequired(),
           .rank_required = paint.rankRequired(),
           .cup_required = paint.cupRequired(),
           .cup_count = paint.cupCount(),
           .merchandise_new = price.number,
           .merchandise_new_type = price.type,
           .has_useful_life = true,
           .useful_life = paint.usefullLife()};
  at("use_buy_button").setVisible(true);
  at("select").setVisible(true);
  panel_->show(item_);
  // After show, since it writes into the same panel, and after item_ is set, since it goes by the
  // status.
  showTimeLeft();
  compareAttributes();
  if (auto* lobby = ExhibitionUIBase::instance()) {
    kind_ == Paint::Pattern ? lobby->setpattern(paint.modelID()) : lobby->setdecal(paint.modelID());
  }
}

void CustomizeUIBase::compareAttributes() const {
  auto* information = InformationUIBase::instance();
  if (!information) return;
  constexpr int asItIs = -2;
  // Four attributes in one set. It is called once with the id and type of the selected paint and
  // once with -1 for both, so the two sets come from the same calculation and can be put side by
  // side.
  const auto total = [&](int id, int type) {
    const auto value = [&](int attribute) {
      return static_cast<double>(PlayerGoods::getRoughTotalAttribute(attribute, asItIs, id, type));
    };
    return InformationUIBase::Attributes{value(0), value(1), value(2), value(3)};
  };
  const auto& paint = *lastSelectedInfo_;
  information->infoCompare(PlayerGoods::defaultTankId(),
                           total(static_cast<int>(paint.modelID()), paint.totalAttrType()), total(-1, -1));
}

void CustomizeUIBase::update(double seconds) {
  GarageScreen::update(seconds);
  if (lastSelectedInfo_) showTimeLeft();
}

void CustomizeUIBase::showTimeLeft() {
  const auto& paint = *lastSelectedInfo_;
  // A paint that is not bought has no time running, and one with a useful life of -1 shows none.
  if (item_.status == GarageManager::GARAGE_UNPURCHASED || paint.usefullLife() == -1) return;
  const int64_t left = paint.remnantMillisecond();
  const std::string time = GameTexts::getShowTimeString(static_cast<double>(left));
  // This runs in every frame, but the line is composed again only when its text has changed.
  if (time != lastTime_) {
    lastTime_ = time;
    auto& line = panel_->upgradeText();
    const auto written = [&](const char* size) {
      return joined({LT(LTString("GARAGE_TIME_REMAIN") + " ", size, LTOption::COLOR_WHITE),
                     LT(time, size, {LTOption::COLOR_LIGHTBLUE, LTOption::FONT_EN})});
    };
    line.setVisible(true);
    writeFitting(line, line.composeWidth(), {written(LTOption::T30), written(LTOption::T22)});
  }
  // Outside the test above, because the bar moves on even while the text stays the same.
  if (item_.status == GarageManager::GARAGE_EQUIPPED) showRenewal(left);
}

// What is in use can be had anew before it has run out.
void CustomizeUIBase::showRenewal(int64_t left) {
  const auto& paint = *lastSelectedInfo_;
  auto& button = panel_->buyButton();
  // This only ever turns the button on. It needs both a paint that can be renewed with this much
  // time left and the player's right to buy it.
  if (button.isDisabled() && paint.getCanRenewals(left) &&
      GarageManager::instance().canbuy(rulesOf(kind_).type, paint.modelID())) {
    button.setEnabled(true);
  }
  // Before the return, so that the bar also runs down while the button is still off.
  panel_->buyBar().setWidthPercent(paint.getPercent(left));
  if (button.isDisabled()) return;
  const auto price = paint.getRenewalsNowPriceInfo(left);
  // std::exchange stores the new price and gives back the old one: after 120, a price of 110
  // differs and is written, and in the next frame 110 meets 110 and nothing is done. infoCompare
  // sets NOT_SET so that the first price is written.
  if (price.number == std::exchange(lastPrice_, price.number)) return;
  panel_->write(LT(price.number, price.type, {LTOption::ALIGN_CENTER, LTOption::NUMBER_COLOR_BLACK}));
}

// ---- Buying and wearing

void CustomizeUIBase::onBuyButton_Clicked() {
  // While the strip is still moving, a tap on the button is ignored. The same holds for
  // onUseButton_Clicked.
  if (!lastSelectedInfo_ || !scrollbar()->isStopped()) return;
  const uint32_t model = lastSelectedInfo_->modelID();
  // A player who already has a better paint is asked first. The dialog's answer keeps the kind and
  // the model by value and not the screen, so it works even if the screen has closed or another
  // paint was selected meanwhile.
  if (!PlayerGoods::hasBetterPaint(kind_, model)) return buy(kind_, model);
  Presenter::instance().createDialog({.content = rulesOf(kind_).hasBetter,
                                      .mode = DialogModes::DIALOG_YES_MODE,
                                      .style = 1,
                                      .yes = [kind = kind_, model] { buy(kind, model); }});
}

void CustomizeUIBase::buy(Paint kind, uint32_t modelId) {
  // Opened before the request goes out. Both paintBought and paintRefused release it, so any new
  // way out has to do so as well.
  UIViewManager::instance()->createWaiting();
  purchase(
      rulesOf(kind).buy, [kind](const op::Reply&) { paintBought(kind); },
      [kind](const op::Reply& reply) { paintRefused(kind, reply); }, {modelId});
}

void CustomizeUIBase::onUseButton_Clicked() {
  if (!lastSelectedInfo_ || !scrollbar()->isStopped()) return;
  UIViewManager::instance()->createWaiting();
  GameDataManager::requestData(
      rulesOf(kind_).use, true,
      [kind = kind_](const op::Reply&) {
        UIViewManager::instance()->setWaitingPrepared();
        // Shows what the player's goods now name as the default, and not the paint that was
        // selected when the request was sent.
        if (auto* screen = open(kind)) screen->infoCompare(PlayerGoods::defaultPaint(kind));
      },
      [](const op::Reply&) { UIViewManager::instance()->destoryWaiting(); }, {lastSelectedInfo_->modelID()});
}

}  // namespace karvo
