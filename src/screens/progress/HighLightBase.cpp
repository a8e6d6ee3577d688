/*
 * Shows a reward in the middle of the screen and passes its effect on to the player's account at
 * the same moment. startLoading makes the shade, the light, the icon and the text without
 * displaying them, and the text is written once the picture is loaded. show puts them on the
 * screen, calls place and apply, and starts the countdown in HighLights. While it is up, update
 * keeps it in front of other groups, and remove ends it by running the callback and disposing of
 * it.
 */
#include "screens/progress/HighLightBase.h"

#include <utility>

#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/Energy.h"
#include "lobby/progress/RewardKinds.h"
#include "net/packet/Player.h"
#include "rules/Economy.h"
#include "screens/progress/RewardPicture.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/clips/Clip.h"
#include "ui/clips/Light.h"
#include "ui/dialogs/DialogUIBase.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"

namespace karvo {

namespace {

// Above and below the middle of the screen, in design units.
constexpr double lightY = -30, textY = 70, tankTextY = 50;
constexpr Point2D iconBox(204, 115), technologyBox(230, 170);
// One key is enough, as each highlight loads a single picture.
constexpr char picture[] = "picture";

}  // namespace

std::shared_ptr<HighLight> HighLightBase::createHighLight(const std::string& flash, double number, uint32_t modelId,
                                                          uint32_t serial, HighLights::Callback callback) {
  // The highlight keeps a reference to the kind found here, not a copy, so that entry must outlive
  // it.
  const auto* kind = RewardKind::findFlash(flash);
  return kind ? make<HighLightBase>(*kind, flash, number, modelId, serial, std::move(callback)) : nullptr;
}

HighLightBase::HighLightBase(const RewardKind& kind, std::string flash, double number, uint32_t modelId,
                             uint32_t serial, HighLights::Callback callback)
    : kind_(kind),
      flash_(std::move(flash)),
      number_(number),
      modelId_(modelId),
      serial_(serial),
      callback_(std::move(callback)) {
  setName("highlight");
  layer = UIViewManager::DIALOG_LAYER;
}

HighLightBase::~HighLightBase() = default;

void HighLightBase::startLoading() {
  setTouchable(false);
  // On a bright screen the light needs some dusk around it.
  shade_ = drawLight({"reward shade", 520, 0x000000, 0.25,
                      [](double distance, double) { return 0.72 * smoothStep(1, 0.2, distance); }});
  light_ = std::make_shared<Clip>(kind_.light);
  icon_ = make<UIImage2D>();
  icon_->setName("icon");
  text_ = make<UIText>();
  text_->setName("high_light_text");
  loadResources({{picture, "assets/" + kind_.pictureOf(modelId_)}});
}

void HighLightBase::onloadResourcesCompleted() {
  addResource(picture, getBitmapDataResource(picture));
  write();
  UIViewContainer2D::onloadResourcesCompleted();
}

void HighLightBase::write() {
  const auto named = [&](const std::string& text, const char* size) {
    text_->setText(LT(text, size, {LTOption::COLOR_WHITE, LTOption::ALIGN_CENTER}));
    text_->setOutline(GlowFilter{LTOption::GLOW_BROWNGREEN});
  };
  // For an amount, flash_ serves a second time, as the style of the number. A kind that fits none
  // of the branches keeps an empty text.
  if (kind_.isAmount()) {
    text_->setText(
        LT(number_, flash_, {LTOption::NUMBER_MODE_BIG, LTOption::NUMBER_ICON_NONE, LTOption::ALIGN_CENTER}));
  } else if (kind_.type == REWARD_TYPE::TANK) {
    named(replaceFirst(LTString(GameTables::getTankNameByModelId(modelId_)), "\n", " "), LTOption::T26);
  } else if (kind_.type == REWARD_TYPE::VIP) {
    named(GameTexts::getVipText(toUint32(number_)), LTOption::T50);
  } else if (kind_.type == RewardKind::TECHNOLOGY) {
    // The model id is part of the text's key: 7 looks up SKILL_NAME_7.
    named(LTString("SKILL_NAME_" + std::to_string(modelId_)), LTOption::T50);
  }
}

// ---- Showing

void HighLightBase::show() {
  isShown_ = true;
  initRectFullScreen();
  // Added from back to front, the shade before the light. The cast gives both elements of the
  // braced list the same type, which the loop needs.
  for (const auto& light : {shade_, std::static_pointer_cast<DisplayGroup>(light_)}) {
    light->setTouchable(false);
    group2D().add(light);
  }
  addChild(icon_);
  addChild(text_);
  const Point2D size = pictureSize(kind_, kind_.type == RewardKind::TECHNOLOGY ? technologyBox : iconBox);
  icon_->setWidth(size.x);
  icon_->setHeight(size.y);
  icon_->setFileName(picture);
  display();
  place();
  apply();
  // The countdown is shared through HighLights, so each highlight that is shown sets it back to
  // its full length.
  HighLights::instance().closeCountdown = HighLights::REMOVEHL_COUNT_DOWN;
  UIViewManager::instance()->playSound(std::string(kind_.sound));
}

void HighLightBase::place() {
  // The shade and the light take positions in the design resolution, the two views an offset from
  // the centre. So lightY goes in as design.y / 2 - 30 for the light and as -30 for the icon, and
  // both meet at the same height.
  const Point2D design = UIWindow::instance()->defaultScreenResolution();
  shade_->setPosition(design.x / 2, design.y / 2);
  light_->setPosition(design.x / 2, design.y / 2 + lightY);
  for (const auto& [view, y] : {std::pair<UIView*, double>{icon_.get(), lightY},
                                {text_.get(), kind_.type == REWARD_TYPE::TANK ? tankTextY : textY}}) {
    view->setLayoutBorder("center");
    view->setAlignPointPosition({0, getAdaptY(y)});
  }
}

void HighLightBase::update(double seconds) {
  UIViewContainer2D::update(seconds);
  // A pop-up that opens meanwhile would hide it; a message has to be read.
  if (dynamic_cast<const DialogUIBase*>(UIViewManager::instance()->topDialog())) return;
  // The last child of the stage is drawn on top. The group is added again only when another one
  // has taken that place, not in every frame.
  auto* stage = group2D().parent();
  if (stage && stage->children().back() != sharedGroup2D()) stage->add(sharedGroup2D());
}

void HighLightBase::resized(double width, double height) {
  UIViewContainer2D::resized(width, height);
  // Before startLoading the parts that place dereferences are still null, and before show they are
  // not on the screen.
  if (isShown_) place();
}

// Without a value, the top bar draws what the player has now.
void HighLightBase::apply() const {
  auto& account = PlayerAccount::instance();
  auto* player = account.xAttributeInfo();
  // Without player data nothing is passed on; the highlight itself is still shown.
  if (!player) return;
  switch (kind_.type) {
    case REWARD_TYPE::SCORE:
      account.setScore(player->exploit,
                       Economy::climb(GameTables::ROLE_RANK_MAP(), player->rank_level, "require_exploit", "rank_value",
                                      player->exploit),
                       serial_);
      break;
    case REWARD_TYPE::EXP:
      account.setExp(
          player->killed,
          Economy::climb(GameTables::ROLE_LEVEL_MAP(), player->level, "require_killed", "level_value", player->killed),
          serial_);
      break;
    case REWARD_TYPE::FUND:
      account.setFund();
      break;
    case REWARD_TYPE::DIAMOND:
      account.setDiamond();
      break;
    case REWARD_TYPE::FUEL:
      Energy::instance().setEnergy(NOT_SET, NOT_SET, true);
      break;
    case REWARD_TYPE::PERSON_CUP:
      // The cups are counted up here, while the cases above pass on what the account already
      // holds. A second call for the same highlight would count the cup twice.
      ++player->has_person_cup;
      break;
    case REWARD_TYPE::LEGION_CUP:
      ++player->has_legion_cup;
      break;
    // Other kinds, such as a tank, change nothing here.
    default:
      break;
  }
}

void HighLightBase::remove() {
  isShown_ = false;
  // The callback is taken out before it runs, so a call of remove from within it does not run it
  // again. It may also have disposed of the highlight already, hence the check that follows.
  if (const auto callback = std::exchange(callback_, nullptr)) callback();
  if (!disposed()) dispose();
}

}  // namespace karvo
