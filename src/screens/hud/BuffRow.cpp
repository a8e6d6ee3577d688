/*
 * Draws two rows on the HUD. BuffRow keeps a list of running effects and maps its first three
 * entries onto fixed slots of the HUD's layout; update counts them down, but an entry leaves only
 * through removebuff. SkillBuffs keeps a pool of SkillBuff views, each of which fades by itself
 * and is used again once idle.
 */
#include "screens/hud/BuffRow.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "base/ConstTypes.h"
#include "base/EngineSettings.h"
#include "base/Log.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/resource/LT.h"
#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIImageText.h"

namespace karvo {

namespace {

constexpr size_t slots = 3;
constexpr double showSeconds = 2.5;
constexpr double rowX = 10, rowY = 144, rowStep = 64;

const char* pictureOf(int effect) {
  switch (effect) {
    case EFFECT_TYPE::COOLANT:
      return "FireSpeed.png";
    case EFFECT_TYPE::DAMAGE:
      return "Attack.png";
    case EFFECT_TYPE::N2O:
      return "Movement.png";
    default:
      return nullptr;
  }
}

std::string slotName(size_t slot, const char* part = "") { return fmt::format("buff/buff_{}{}", slot + 1, part); }

}  // namespace

void BuffRow::addbuff(int effect, double leftSeconds, double totalSeconds, double value) {
  // An effect without a picture is dropped here, so setbuff can rely on pictureOf for all that is
  // in the list.
  if (!pictureOf(effect)) return;
  auto found = std::ranges::find(buffs_, effect, &Buff::effect);
  if (found == buffs_.end()) {
    // The mask of a new one is drawn when its first second has passed.
    buffs_.push_back({.effect = effect,
                      .total = totalSeconds,
                      .left = leftSeconds,
                      .counter = static_cast<int>(std::ceil(totalSeconds)),
                      .text = fmt::format("+{:.0f}%", value * 100)});
  } else {
    // An effect that is renewed keeps its place in the row and its text. Only its times change.
    found->total = totalSeconds;
    found->left = leftSeconds;
    found->counter = static_cast<int>(leftSeconds);
  }
  setbuff();
}

void BuffRow::removebuff(int effect) {
  // Those behind it move up a slot, so a fourth effect that was waiting unseen now appears.
  if (std::erase_if(buffs_, [effect](const Buff& buff) { return buff.effect == effect; }) > 0) setbuff();
}

void BuffRow::setbuff() {
  for (size_t slot = 0; slot < slots; ++slot) {
    auto& icon = hud_.at<UIImage>(slotName(slot));
    auto& text = hud_.at<UIImageText>(slotName(slot, "_text"));
    const bool isUsed = slot < buffs_.size();
    for (UIView* view : std::initializer_list<UIView*>{&icon, &text, &hud_.at(slotName(slot, "_mask"))}) {
      view->setVisible(isUsed);
    }
    // Past this point buffs_[slot] must exist.
    if (!isUsed) continue;
    icon.setFrame(pictureOf(buffs_[slot].effect));
    icon.sprite2D()->setToBackground();
    text.setRenderLayer(RenderLayer::SPRITE2D_TOP_LAYER);
    text.setText(LT(buffs_[slot].text, LTOption::T18, LTOption::COLOR_WHITE));
    drawMask(slot);
  }
}

void BuffRow::drawMask(size_t slot) const {
  const auto& buff = buffs_[slot];
  // Clamped because a new counter is rounded up: 7.5 seconds give 8 / 7.5, which counts as 1 and
  // leaves the mask at 0. A total of 0 gives a full mask.
  const double left = buff.total > 0 ? std::clamp(buff.counter / buff.total, 0.0, 1.0) : 0;
  hud_.at<UIImage>(slotName(slot, "_mask")).sprite2D()->setVerticalPercent(1 - left);
}

void BuffRow::update(double seconds) {
  for (size_t slot = 0; slot < buffs_.size(); ++slot) {
    auto& buff = buffs_[slot];
    buff.left = std::max(0.0, buff.left - seconds);
    // The mask moves in steps of whole seconds. Of 10 seconds, 9.98 left has the whole part 9,
    // below the counter of 10, so the mask goes to 1 - 9 / 10 = 0.1.
    if (static_cast<int>(buff.left) >= buff.counter) continue;
    buff.counter = static_cast<int>(buff.left);
    // Effects beyond the third keep counting, though they have no mask to draw.
    if (slot < slots) drawMask(slot);
  }
}

// -- technologies -----------------------------------------------------------------------------------------------

void SkillBuff::startLoading() {
  setParent(&hud_);  // which lends it the pictures
  UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(XMLResourcesBase::SKILL_BUFF));
  setAlpha(0);
  addToParent(&hud_);
}

void SkillBuff::setSkillType(uint32_t type) {
  const auto frame = fmt::format("tech_middle_{}.png", type);
  auto& icon = at<UIImage>("icon");
  // Returning here leaves the view as it was, so an idle one stays idle and can be taken for the
  // next technology.
  if (!icon.getAtlasTextureResource(frame)) return logWarning("[SkillBuff] there is no technology {}", type);
  icon.setFrame(frame);
  setAlpha(1);
  isIdle_ = false;
  time_ = showSeconds;
  type_ = type;
}

void SkillBuff::update(double seconds) {
  if (time_ > 0) {
    time_ = std::max(0.0, time_ - seconds);
    // Fully opaque until half a second is left, then fading: 0.125 seconds left give the root of
    // 0.25, an alpha of 0.5.
    setAlpha(std::sqrt(std::min(2 * time_, 1.0)));
  } else {
    isIdle_ = true;
  }
  UISprite::update(seconds);
}

void SkillBuffs::setSkillBuff(uint32_t type) {
  auto found = std::ranges::find_if(buffList_, &SkillBuff::isIdle);
  // The pool grows only when no view is idle. insert may move the elements, so its result replaces
  // the old iterator.
  if (found == buffList_.end()) found = buffList_.insert(found, make<SkillBuff>(hud_));
  (*found)->setSkillType(type);
  // All start with the same time, so the most time left means the latest. Those that run out first
  // stand on the right, and their going leaves no gap.
  std::ranges::stable_sort(buffList_, [](const auto& one, const auto& other) {
    return one->time() > other->time() || (one->time() == other->time() && one->type() < other->type());
  });
  double x = rowX;
  for (const auto& buff : buffList_) {
    buff->setAlignPointPosition({hud_.getAdaptX(x), hud_.getAdaptY(rowY)});
    x += rowStep;
  }
}

}  // namespace karvo
