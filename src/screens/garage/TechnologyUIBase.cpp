/*
 * Keeps a strip with one button for each technology in the manager's list, and a panel with one
 * big button for the selected one. Resources come first, then onloadResourcesCompleted builds the
 * views and ties entries_ to them, and setdefault makes the first selection. A selection made by
 * tap, signal or level button goes through select, which stores selectedInfo_ and redraws the
 * panel, ending with the big button. From then on update compares the state of selectedInfo_ with
 * shownState_ in each frame, redraws the button when they differ, and renews the marks on the
 * strip.
 */
#include "screens/garage/TechnologyUIBase.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/ConstTypes.h"
#include "base/EngineSettings.h"
#include "engine/resource/LT.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/TechInfo.h"
#include "lobby/garage/TechManager.h"
#include "lobby/progress/Rewards.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/Fitting.h"
#include "screens/frame/MenuBar.h"
#include "screens/frame/Screens.h"
#include "screens/garage/FinishNow.h"
#include "screens/garage/TechPictures.h"
#include "ui/Layout.h"
#include "ui/UIViewFactory.h"
#include "ui/UIWindow.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIScrollBar.h"

namespace karvo {

using namespace TECH_INFO_STATE;

namespace {

// The stem of two files: the JSON that startLoading asks for and the PNG that is registered with
// it.
constexpr char atlas[] = "assets/ui/MainUI/technology";
// Of the effect lines: two of them, and one alone.
constexpr double firstOfTwo = 158, alone = 184;

TechManager& techs() { return TechManager::instance(); }

// Five fit on a wide screen, and the next ones look in at its sides, as in the garage.
double shownButtons() { return UIWindow::instance()->defaultScreenResolution().x * 5 / 1136; }

void load(UIImage& image, const std::string& url) { image.loadImage(url, url); }

// The marks, the first choice and the button for technologies that cost plans all rest on this one
// question.
bool canPay(const TechInfo& tech) { return techs().canBuyTech(tech.costType(), tech.type(), tech.costNumber()); }

}  // namespace

const Handlers& TechnologyUIBase::handlers() const {
  using T = TechnologyUIBase;
  // Built at the first call and then shared; it holds member pointers, so it is bound to no
  // particular screen object.
  static const Handlers table{
      {"onButton_Clicked", &T::onButton_Clicked},           {"onBuyButton_Clicked", &T::onBuyButton_Clicked},
      {"onLevelButton_Clicked", &T::onLevelButton_Clicked}, {"onPlanButtonClicked", &T::onPlanButtonClicked},
      {"onEquipButton_Clicked", &T::onEquipButton_Clicked},
  };
  return table;
}

// Both are defined here because the header only forward-declares FinishNow, and the unique_ptr
// needs the whole type wherever it may destroy it.
TechnologyUIBase::TechnologyUIBase() = default;
TechnologyUIBase::~TechnologyUIBase() = default;

// ---- Building

void TechnologyUIBase::startLoading() { loadResources({{"Technology_JSON", std::string(atlas) + ".json"}}); }

void TechnologyUIBase::onloadResourcesCompleted() {
  addAtlasTextureRes(getJSONResource("Technology_JSON"), std::string(atlas) + ".png", TextureFormat::PLAIN,
                     RenderLayer::SPRITE2D_FOREGROUND_LAYER);
  const Xml layout = ScreenTable::layout(Screen::Technology);
  // The strip's buttons are written into the XML tree, so this must come before loadFromXml, which
  // makes views from that tree. Only after that are there button pointers to keep in entries_.
  addButtons(layout);
  UIViewFactory::instace().loadFromXml(*this, layout);
  const auto buttons = scrollbar()->buttons();
  for (size_t i = 0; i < buttons.size(); ++i) {
    // Button i belongs to technology i by position alone, so addButtons and this loop must walk
    // the same list in the same order. With Mark::None to start from, updateMarks first touches a
    // badge when its mark becomes something else.
    entries_.push_back({buttons[i], techs().getTechnologyList()[i]->type(), Mark::None});
  }
  auto& button = at("content/buy_button");
  finishNow_ = std::make_unique<FinishNow>(button, button.at<UIText>("text"), button.at<UIImage>("background"),
                                           FinishNow::Sizes{LTOption::T26, LTOption::T22, LTOption::T22});
  hooks_.push_back(techs().signalTech.add(this, &TechnologyUIBase::updateTechnologyUI));
  hooks_.push_back(techs().signalShow.add(this, &TechnologyUIBase::throwButtonToCenter));
  // When something is taken off and nothing put in its place, `to` is 0 and `from` names the
  // technology: 4 and 0 give 4. If that is the selected one, the panel is redrawn from the
  // player's own entry, which also ends the view of a lower level; otherwise the equipped marks
  // are enough.
  hooks_.push_back(techs().signalEquipped.add([this](uint32_t from, uint32_t to) {
    const uint32_t type = to ? to : from;
    selectedInfo_ && selectedInfo_->type() == type ? updateTechnologyUI(type) : updateTechnologyUIByEquip();
  }));
  OnlyOne::onloadResourcesCompleted();
}

void TechnologyUIBase::addButtons(const Xml& layout) {
  const Xml strip = findView(layout, "scrollbar");
  // The count may be a fraction, so that the next buttons look in at the edges: a width of 1136
  // gives 5, and 1420 gives 6.25.
  strip->set("showcnt", std::to_string(shownButtons()));
  const size_t count = techs().getTechnologyList().size();
  for (size_t i = 0; i < count; ++i) {
    const Xml button = getTemplate(layout, "sbutton");
    // Names count from 1 and serial numbers from 0, so the first button is tech_button_01 with
    // serial number 0.
    button->set("name", fmt::format("tech_button_{:02}", i + 1));
    button->set("serialno", std::to_string(i));
    button->set("soundname", "change");
    strip->children.push_back(button);
  }
}

void TechnologyUIBase::dispose() {
  // The signal handles go first, since their callbacks use the entries and the selection cleared
  // below. The base comes last, when no member here points at its views any more.
  hooks_.clear();
  finishNow_ = nullptr;
  entries_.clear();
  selectedInfo_ = nullptr;
  TechManager::instance().selectedType = 0;
  OnlyOne::dispose();
}

UIScrollBar* TechnologyUIBase::scrollbar() const { return child<UIScrollBar>("scrollbar"); }

// ---- The strip

void TechnologyUIBase::setdefault() {
  // With no technologies the panel is hidden and nothing is selected. The early return is needed,
  // because firstType ends by reading the first element of the list.
  const bool isEmpty = entries_.empty();
  for (const char* name : {"select", "content", "levelbutton_left", "levelbutton_right"}) at(name).setVisible(!isEmpty);
  if (isEmpty) return;
  fillButtons();
  setButtonToCenter(firstType());
  auto& text = at<UIText>("content/equip_button/text");
  text.setOutline(GlowFilter{LTOption::GLOW_BROWNGREEN});
  // The same caption is offered in two sizes, the larger first, together with the width it has to
  // fit.
  writeFitting(text, text.composeWidth(),
               {LT(LTString("BATTLE_CHECK_TECH"), LTOption::T22, LTOption::COLOR_LIGHTKHAKI),
                LT(LTString("BATTLE_CHECK_TECH"), LTOption::T18, LTOption::COLOR_LIGHTKHAKI)});
}

void TechnologyUIBase::fillButtons() {
  for (const auto& entry : entries_) {
    const auto name = LTString(fmt::format("SKILL_NAME_{}", entry.type));
    load(entry.button->at<UIImage>("icon"), techCard(entry.type));
    auto& text = entry.button->at<UIText>("technology_name_text");
    writeFitting(
        text, text.composeWidth(),
        {LT(name, LTOption::T20, LTOption::COLOR_LIGHTKHAKI), LT(name, LTOption::T17, LTOption::COLOR_LIGHTKHAKI)});
  }
}

uint32_t TechnologyUIBase::firstType() const {
  const auto& infos = techs().getTechnologyList();
  const auto* lobby = ExhibitionUIBase::instance();
  // What was selected before wins, but only if it is a technology: the upgrade screen writes its
  // own numbers into the same prevSelected.
  if (lobby && lobby->havePrevSelected() && techs().getThisTechnologyInfo(lobby->prevSelected)) {
    return lobby->prevSelected;
  }
  // Next comes research that is running or waiting to be collected, then the first technology
  // below its top level that can be paid for, then the first one equipped, and at last simply the
  // first in the list.
  for (const auto& tech : infos) {
    if (tech->techState() == TECH_STATE_DEVELOPING || tech->techState() == TECH_STATE_CAN_OBTAIN) return tech->type();
  }
  for (const auto& tech : infos) {
    if (!tech->isMaxLevel() && canPay(*tech)) return tech->type();
  }
  const auto equipped = techs().getTechnologyEquippedList();
  if (!equipped.empty() && techs().getThisTechnologyInfo(equipped[0].type)) return equipped[0].type;
  return infos[0]->type();
}

size_t TechnologyUIBase::getInfosIndexByTypeID(uint32_t type) const {
  // A missing type and the first entry both give 0, so a caller that must tell them apart has to
  // look in entries_ itself.
  const auto found = std::ranges::find(entries_, type, &Entry::type);
  return found == entries_.end() ? 0 : static_cast<size_t>(found - entries_.begin());
}

void TechnologyUIBase::setButtonToCenter(uint32_t type) {
  // The panel changes before the strip moves. For a type the manager doesn't know the selection
  // stays as it was, while the strip goes to page 0.
  updateTechnologyUI(type);
  scrollbar()->setToPage(static_cast<int>(getInfosIndexByTypeID(type)));
}

void TechnologyUIBase::throwButtonToCenter(uint32_t type) {
  updateTechnologyUI(type);
  scrollbar()->throwToPage(static_cast<int>(getInfosIndexByTypeID(type)));
}

void TechnologyUIBase::onButton_Clicked(UIScrollBarButton* button) {
  // Taps are ignored while the strip is still moving.
  if (!button || !scrollbar()->isStopped()) return;
  const auto found = std::ranges::find(entries_, button, &Entry::button);
  if (found != entries_.end()) setButtonToCenter(found->type);
}

void TechnologyUIBase::updateTechnologyUI(uint32_t type) {
  // This fetches the player's own entry, so a lower level being looked at is replaced by the real
  // one.
  select(techs().getThisTechnologyInfo(type));
  updateTechnologyUIByEquip();
}

void TechnologyUIBase::updateTechnologyUIByEquip() {
  for (const auto& entry : entries_) {
    const auto tech = techs().getThisTechnologyInfo(entry.type);
    // A technology the manager doesn't know counts as not equipped.
    MenuBar::show(entry.button->child("equipped"), tech && tech->equipped);
  }
}

void TechnologyUIBase::updateMarks() {
  const auto& infos = techs().techInfos;
  // Found once for the whole list, because one running research affects the marks of the others.
  const bool isRunning =
      std::ranges::any_of(infos, [](auto& one) { return one->techState() == TECH_STATE_DEVELOPING; });
  for (auto& entry : entries_) {
    const auto tech = techs().getThisTechnologyInfo(entry.type);
    if (!tech) continue;
    const uint32_t state = tech->techState();
    Mark mark = Mark::None;
    // Ready goes before everything else. Upgradable needs a technology that isn't held back by
    // rank, is below its top level, isn't at level 1 and can be paid for. While research runs,
    // only locked ones can still get it: a payable one at level 3 that is not locked then stays
    // without a mark.
    if (state == TECH_STATE_CAN_OBTAIN) {
      mark = Mark::Ready;
    } else if (state != TECH_STATE_RANK_LOCK && !tech->isMaxLevel() && tech->level() != 1 &&
               (!isRunning || tech->isLock()) && canPay(*tech)) {
      mark = Mark::Upgradable;
    }
    // The new mark is stored and compared with the old one in one step. This runs in each frame,
    // so views are touched only when a mark has changed.
    if (mark == std::exchange(entry.mark, mark)) continue;
    auto& update = entry.button->at("update");
    update.setVisible(mark != Mark::None);
    update.at("up_image").setVisible(mark == Mark::Upgradable);
    update.at("update_prompt").setVisible(mark == Mark::Ready);
  }
}

// ---- The selected one

void TechnologyUIBase::select(std::shared_ptr<TechInfo> tech) {
  // Null leaves the former selection and its panel in place.
  if (!tech) return;
  selectedInfo_ = std::move(tech);
  // The type is also handed to the manager and to the lobby; firstType reads the lobby's copy when
  // the screen is next filled.
  techs().selectedType = selectedInfo_->type();
  if (auto* lobby = ExhibitionUIBase::instance()) lobby->prevSelected = selectedInfo_->type();
  showDetails();
}

void TechnologyUIBase::showDetails() {
  const auto& tech = *selectedInfo_;
  // `tech` is what is shown, perhaps a lower level, while `own` is what the player has. The level
  // buttons and the plan view need both.
  const auto own = techs().getThisTechnologyInfo(tech.type());
  if (!own) return;
  const auto& content = at("content");
  const std::string type = std::to_string(tech.type());
  const bool isActive = tech.triggerMode() == TECH_SKILL_TYPE::TECH_TYPE_SKILL_ACTIVE;
  load(content.at<UIImage>("icon"), techCard(tech.type()));
  load(content.at<UIImage>("small_icon/icon"), techSign(tech.type()));
  content.at<UIImage>("small_icon/background").setFrame(isActive ? "Place_Active.png" : "Place_UnActive.png");
  const auto headline = [&](const char* view, const std::string& words) {
    content.at<UIText>(view).setText(LT(words, LTOption::T22, {LTOption::COLOR_LIGHTKHAKI, LTOption::FONT_MIX}));
  };
  headline("title", fmt::format("{} {}", LTString("UPGRADE_STAGE"), tech.level()));
  headline("name_title", LTString("SKILL_NAME_" + type));
  content.at<UIText>("content_text")
      .setText(LT(LTString("SKILL_DES_" + type), LTOption::T20, {LTOption::ALIGN_LEFT, LTOption::COLOR_LIGHTKHAKI}));
  showEffects();
  // One can go down to level 1 and up to the player's own level, not beyond. With an own level of
  // 4, level 3 has both buttons enabled, and level 4 only the left one.
  at<UIButton>("levelbutton_left").setEnabled(tech.level() > 1);
  at<UIButton>("levelbutton_right").setEnabled(tech.level() != tech.maxLevel() && tech.level() != own->level());
  content.at("plan").setVisible(own->needShowPlan);
  showPlans();
  showAction();
}

void TechnologyUIBase::showEffects() {
  const auto& next = selectedInfo_->techEffects;
  const auto& now = selectedInfo_->lastTechEffects;
  // If one of the two lists is empty, the other takes its place on both sides. The values are then
  // equal, and no arrow promises a change.
  const auto& shown = now.empty() ? next : now;
  const auto& others = next.empty() ? now : next;
  at("content/show_1").setVisible(!shown.empty());
  at("content/show_2").setVisible(shown.size() > 1);
  // The first line stands at 158 when a second follows, and at 184 when it is alone.
  at("content/show_1").setAlignPointY(getAdaptY(shown.size() > 1 ? firstOfTwo : alone));
  for (size_t i = 0; i < std::min<size_t>(shown.size(), 2); ++i) {
    // The layout has two lines, so further effects are not shown. An effect without a counterpart
    // is compared with itself and so gets no arrow.
    showEffect(static_cast<int>(i) + 1, shown[i], i < others.size() ? others[i] : shown[i]);
  }
}

void TechnologyUIBase::showEffect(int line, const TechEffectInfo& now, const TechEffectInfo& next) {
  const auto& view = at(fmt::format("content/show_{}", line));
  // Any difference counts, whether the value rises or falls.
  const bool isBetter = now.value != next.value;
  view.at<UIText>("title").setText(
      LT(LTString(now.string) + " :", LTOption::T20, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_RIGHT}));
  view.at<UIText>("value").setText(LT(now.value, LTOption::T22, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}));
  view.at("arrow").setVisible(isBetter);
  view.at("sub").setVisible(isBetter);
  if (isBetter)
    view.at<UIText>("sub").setText(LT(next.value, LTOption::T22, {LTOption::COLOR_WHITE, LTOption::ALIGN_LEFT}));
}

void TechnologyUIBase::showPlans() {
  const uint32_t type = selectedInfo_->type();
  const auto style = Rewards::getImageNumberTypeForRewardType(REWARD_TYPE::PLAN, type);
  const uint32_t held = PlayerAccount::instance().getPlan(type);
  at<UIText>("content/plan/plan")
      .setText(
          joined({LT(held, style, {LTOption::ALIGN_CENTER, LTOption::NUMBER_COLOR_BLACK, LTOption::NUMBER_ICON_ONLY}),
                  LT("\n", LTOption::T22),
                  LT(fmt::format("X{}", held), style,
                     {LTOption::ALIGN_CENTER, LTOption::NUMBER_ICON_NONE, LTOption::NUMBER_MODE_SMALL})}));
}

// ---- The big button

void TechnologyUIBase::showAction() {
  const auto& tech = *selectedInfo_;
  const uint32_t state = tech.techState();
  const auto& content = at("content");
  auto& button = content.at<UIButton>("buy_button");
  auto& caption = button.at<UIText>("upgrade_text");
  // Remembered so that update can tell when the state has moved on and this has to run again.
  shownState_ = state;
  // Everything the branches below may switch on is put back first, because each of them sets only
  // what it needs and the button may come from any other state.
  finishNow_->forget();
  finishNow_->hideSpeed();
  button.at<UIImage>("background").setWidthPercent(1);
  for (const char* name : {"rank", "rank_text"}) content.at(name).setVisible(false);
  button.at("text").setVisible(true);
  caption.setVisible(false);
  const auto say = [&](const char* key) {
    caption.setVisible(true);
    caption.setText(LT(LTString(key), LTOption::T22, LTOption::COLOR_LIGHTKHAKI));
  };
  // It stays off for a rank lock, for an upgrade already made and at the top level. A price in
  // plans enables it only when there are enough of them; other currencies leave it enabled
  // whatever the player has.
  bool isEnabled = false;
  if (state == TECH_STATE_RANK_LOCK) {
    say("UPGRADE_REQUIRED");
    showRequiredRank();
  } else if (state == TECH_STATE_IS_UPGRADE) {
    notice("TECH_IS_UPGRADEDE", LTOption::T30, LTOption::COLOR_LIGHTKHAKI);
  } else if (state == TECH_STATE_CAN_OBTAIN) {
    notice("UPGRADE_DELIVER", LTOption::T30, LTOption::COLOR_LIGHTKHAKI);
    isEnabled = true;
  } else if (state == TECH_STATE_DEVELOPING) {
    isEnabled = true;  // `update` writes the rest
    // Cleared so that an old price doesn't stand there until the countdown is written.
    button.at<UIText>("text").clear();
  } else if (tech.isMaxLevel()) {
    notice("UPGRADE_MAX", LTOption::T26, LTOption::COLOR_LIGHTYELLOW);
  } else {
    say(tech.isLock() ? "TECHNOLOGY_DEBLOCKING" : "GARAGE_UPGRADE");
    // Takes away the outline that `notice` may have left on the same text.
    button.at<UIText>("text").setOutline({});
    button.at<UIText>("text").setText(price());
    // Who lacks money is told so by the server.
    isEnabled = tech.costType() != REWARD_TYPE::PLAN || canPay(tech);
  }
  // The two are equal exactly when the button is in the wrong state: disabled and wanted enabled,
  // or the reverse. Otherwise it is left alone.
  if (button.isDisabled() == isEnabled) button.setEnabled(isEnabled);
}

void TechnologyUIBase::notice(const char* key, const char* size, const char* colour) {
  auto& text = at<UIText>("content/buy_button/text");
  text.setOutline(GlowFilter{LTOption::GLOW_BROWNGREEN});
  writeFitting(text, text.composeWidth(), {LT(LTString(key), size, colour), LT(LTString(key), LTOption::T22, colour)});
}

void TechnologyUIBase::showRequiredRank() {
  const auto& content = at("content");
  const auto rank = std::to_string(selectedInfo_->rankLockLevel());
  auto& icon = content.at<UIImage>("rank");
  auto& text = content.at<UIText>("rank_text");
  // The rank's picture and name take the place of the price text, which showAction made visible
  // just before.
  content.at("buy_button/text").setVisible(false);
  icon.setVisible(true);
  text.setVisible(true);
  icon.setFrame("Rank_" + rank + ".png");
  text.setOutline(GlowFilter{LTOption::GLOW_BROWNGREEN});
  text.setText(LT(LTString("RANK_" + rank), LTOption::T26, {LTOption::COLOR_LIGHTYELLOW, LTOption::ALIGN_LEFT}));
  constexpr double gap = 8;
  // This comes last, as the new frame and words decide how wide the pair is.
  centreTogether(content.at("buy_button").centerX(), gap, {&icon, &text});
}

StyledText TechnologyUIBase::price() const {
  const auto& tech = *selectedInfo_;
  const auto style = Rewards::getImageNumberTypeForRewardType(tech.costType(), tech.type());
  // Both parts of a price in plans share the number, the style and two options; only the extra
  // options differ.
  const auto number = [&](std::initializer_list<std::string_view> more) {
    LTOptions options{LTOption::ALIGN_CENTER, LTOption::NUMBER_COLOR_BLACK};
    options.names.insert(options.names.end(), more.begin(), more.end());
    return LT(tech.costNumber(), style, options);
  };
  // Plans are written as the number, a space and a small icon. Other currencies are one piece with
  // the usual icon.
  if (tech.costType() != REWARD_TYPE::PLAN) return number({});
  return joined({number({LTOption::NUMBER_ICON_NONE}), LT(" ", LTOption::T20),
                 number({LTOption::NUMBER_ICON_ONLY, LTOption::NUMBER_MODE_SMALL})});
}

void TechnologyUIBase::update(double seconds) {
  OnlyOne::update(seconds);
  if (!selectedInfo_) return;
  // Research that ends, or a rank that is reached, while the player looks on.
  if (selectedInfo_->techState() != shownState_) showAction();
  if (shownState_ == TECH_STATE_DEVELOPING) {
    finishNow_->show(selectedInfo_->leftTime(), selectedInfo_->upgradePercent(),
                     static_cast<uint32_t>(selectedInfo_->diamonds()));
  }
  finishNow_->update();
  updateMarks();
}

void TechnologyUIBase::onBuyButton_Clicked() {
  if (!selectedInfo_ || !scrollbar()->isStopped()) return;
  const auto& tech = *selectedInfo_;
  // One button, several requests: it finishes running research, collects what is ready, or else
  // starts the next upgrade. The state is read at the tap and not taken from shownState_, which
  // may be a frame old.
  switch (tech.techState()) {
    case TECH_STATE_DEVELOPING:
      return techs().deliverTech(tech.type(), tech.level());
    case TECH_STATE_CAN_OBTAIN:
      return techs().obtainTech(tech.type(), tech.level());
    case TECH_STATE_RANK_LOCK:
    case TECH_STATE_IS_UPGRADE:
      return;
    default:
      return techs().upgradeTech(tech.type(), tech.level());
  }
}

void TechnologyUIBase::onLevelButton_Clicked(UIButton* button) {
  if (!button || !selectedInfo_) return;
  const uint32_t type = selectedInfo_->type();
  // For the left button -1 wraps round in the unsigned type, and the addition wraps it back: level
  // 3 becomes 2. At level 1 the sum is 0, and the clamp makes it 1 again.
  const uint32_t step = button->name() == "levelbutton_right" ? 1 : -1;
  const uint32_t level = std::clamp(selectedInfo_->level() + step, 1u, selectedInfo_->maxLevel());
  auto own = techs().getThisTechnologyInfo(type);
  if (!own) return;
  // At the player's own level the real entry is selected, so its state goes on changing with the
  // research.
  if (level == own->level()) return select(std::move(own));
  // For another level an entry is made up as already obtained; it belongs to selectedInfo_ alone
  // and goes when the next selection replaces it.
  const TechInfo::Entry obtained{.type = type, .level = level, .state = TECH_STATE::TECH_UPGRADE_OBTAINED};
  select(std::make_shared<TechInfo>(obtained, false));
}

void TechnologyUIBase::onPlanButtonClicked() { Presenter::instance().createAvatar("DIALOG_PLAN_TIPS"); }

void TechnologyUIBase::onEquipButton_Clicked() {
  if (auto* lobby = ExhibitionUIBase::instance()) lobby->enterTechEquipUI();
}

}  // namespace karvo
