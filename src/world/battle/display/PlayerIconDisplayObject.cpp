/*
 * Shows the icon over one player's tank: name, legion, flag, health bars, marks and rising damage
 * numbers. It starts hidden, and build later loads the layout and looks up its parts. Most setters
 * store their value first and then call showBars, showMarks or writeName, which do nothing until
 * the parts exist; build ends by calling them, so what was set earlier still appears. Fades and
 * damage numbers run on the window's juggler and are left out when there is no window.
 */
#include "world/battle/display/PlayerIconDisplayObject.h"

#include <algorithm>
#include <cmath>

#include "base/EngineSettings.h"
#include "base/NotifyCenter.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/resource/ByteArrayLoader.h"
#include "engine/resource/ResourceController.h"
#include "ui/UIViewFactory.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIImageText.h"
#include "world/battle/Player.h"

namespace karvo {

namespace {

const GlowFilter outline{.color = 0x27250E, .alpha = 0.7};
const GlowFilter enemyOutline{.color = 0xFFF6DC, .blurX = 3, .blurY = 3};  // red drowns in a dark one
constexpr double damageHeight = -60, damageRise = -90;                     // over the icon's upper edge
constexpr double damageSeconds = 1, dissolveSeconds = 1;
constexpr double avatarSize = 48, avatarRise = 6;
constexpr double legionHeight = 25;

LTOptions nameStyle(const char* color) { return {color, LTOption::FONT_MIX, LTOption::ALIGN_LEFT}; }

}  // namespace

PlayerIconDisplayObject::PlayerIconDisplayObject(Player& player) : player_(player) {
  setName(fmt::format("head{}", player.id));
  setVisible(false);
  setTouchable(false);
  if (auto* events = NotifyCenter::instance()) {
    // The callback holds a bare this, so the subscription must not outlast the icon; dispose drops
    // it.
    onRevenge_ = events->revengeEvent.add([this](int playerId) { handleRevenge(playerId); });
  }
}

// The player may be gone at once.
void PlayerIconDisplayObject::dispose() {
  onRevenge_.reset();
  HudSprite::dispose();
}

void PlayerIconDisplayObject::build() {
  // Name and visibility are saved here and put back after loading, so the layout cannot change
  // them.
  const auto name = this->name();
  const bool isShown = visible();
  UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(XMLResourcesBase::HEAD));
  setName(name);
  setVisible(isShown);  // who has not come yet has no place
  // These pointers are null until now, and the other methods take null to mean that nothing is
  // built yet.
  health_ = &at<UIImage>("head_health");
  target_ = &at<UIImage>("head_health_change");
  hunterMark_ = &at<UIImage>("hunter_mark");
  revenge_ = &at<UIImage>("revenge");
  offline_ = &at<UIImage>("offlineflag");
  name_ = &at<UIImageText>("head_text");
  legion_ = &at<UIImageText>("head_legion_text");

  const bool isFriend = player_.flag == FLAG_TYPE::BLUE_FLAG;
  health_->setFrame(isFriend ? "FollowBloodGreen.png" : "FollowBlood.png");
  name_->setOutline(isFriend ? outline : enemyOutline);
  writeName();
  if (player_.army_id != 0) {
    legion_->setOutline(outline);
    legion_->setText(
        LT(LTPlain("[" + player_.army_name + "]"), LTOption::T26_2, nameStyle(LTOption::COLOR_LIGHTYELLOW)));
    // The mark shifts by the height of a text line only when a legion line is shown.
    hunterMark_->setAlignPointY(hunterMark_->alignPointY() + getAdaptY(legionHeight));
  }
  loadPicture();
  showBars();
  showMarks();
}

void PlayerIconDisplayObject::writeName() {
  if (!name_) return;
  const bool isFriend = player_.flag == FLAG_TYPE::BLUE_FLAG;
  // The AI's state follows the nickname after a space, and nothing is added when it is empty.
  const std::string text = LTName(player_.nickname) + (mind_.empty() ? "" : " " + mind_);
  name_->setText(LT(LTPlain(text), LTOption::T26_2, nameStyle(isFriend ? LTOption::COLOR_WHITE : LTOption::COLOR_RED)));
}

void PlayerIconDisplayObject::updateAIStateInfo(const std::string& text) {
  // An unchanged state leaves the text alone, so this may be called every frame without building
  // it again.
  if (mind_ == text) return;
  mind_ = text;
  writeName();
}

// The country's flag, or a picture from a social network.
void PlayerIconDisplayObject::loadPicture() {
  const auto* resources = ResourceController::instance();
  if (!resources->hooks.headImage) return;
  const auto url = resources->hooks.headImage(player_.countryCode, player_.role_id, player_.role_id == 0);
  auto& flag = at<UIImage>("flag");
  if (ByteArrayLoader::isHeadImageUrl(url)) {
    // Moves the flag from where it stands, so a second run on the same layout would raise it
    // again.
    flag.setY(flag.y() - getAdaptY(avatarRise));
    flag.setWidth(getAdaptX(avatarSize));
    flag.setHeight(getAdaptY(avatarSize));
  }
  flag.loadImage(url, url);
}

void PlayerIconDisplayObject::showIcon(double x, double y, double scale) {
  setVisible(true);
  // Compared with the scale last applied, so slow changes add up until they count: from 1, a scale
  // of 1.006 is passed over and 1.012 is taken.
  const bool isScaled = std::abs(scale - scaleX()) > 0.01;
  if (!isScaled && x == lastX_ && y == lastY_) return;
  lastX_ = x, lastY_ = y;
  if (isScaled) {
    setScaleX(scale);
    setScaleY(scale);
  }
  setAbsCenterPos({x, y});
}

// All but the damage, which rises over everybody's names.
void PlayerIconDisplayObject::setLayer(uint32_t place) {
  // A layer given before build is not stored, so it has to be given again afterwards.
  if (!name_) return;
  for (auto* text : {name_, legion_}) {
    if (text->renderLayer() != place) text->setRenderLayer(place);
  }
  for (const auto& child : children()) {
    if (auto* image = dynamic_cast<UIImage*>(child.get()); image && image->sprite2D()) {
      // Not every image has a sprite, and a layer is set only where it differs.
      if (image->sprite2D()->layer() != place) image->sprite2D()->setLayer(place);
    }
  }
}

// -- health ---------------------------------------------------------------------------------------------

void PlayerIconDisplayObject::setHealth(double share) {
  // A share of the full bar, kept even before build so that the bar starts out right.
  healthShare_ = share;
  showBars();
}

void PlayerIconDisplayObject::setTargetHealth(double share) {
  targetShare_ = share;
  showBars();
}

void PlayerIconDisplayObject::showTargetHealth(bool isShown) {
  hasTarget_ = isShown;
  // Showing the target bar empties it, so setTargetHealth has to come after this call, not before.
  if (isShown) targetShare_ = 0;
  showBars();
}

void PlayerIconDisplayObject::showBars() {
  if (!health_) return;
  health_->sprite2D()->setHorizontalPercent(healthShare_);
  target_->sprite2D()->setHorizontalPercent(targetShare_);
  target_->setVisible(hasTarget_);
}

// The damage rises from the icon and fades.
void PlayerIconDisplayObject::onHealthChanged(uint32_t health, double damage, bool isCritical) {
  const bool isHurt = lastHealth > health;
  // Stored before the early return, so a hit that could not be shown is not made up for later.
  // Going from 500 to 380 shows a number; healing to 450 shows none and makes 450 the new mark to
  // fall below.
  lastHealth = health;
  auto* window = UIWindow::instance();
  if (!isHurt || !name_ || !window) return;
  auto text = make<UIImageText>();
  text->setName("text");
  text->rectContribute = false;
  text->layoutBorder = NORTH_BORDER;
  text->setRenderLayer(RenderLayer::SPRITE2D_TEXT_LAYER);
  text->setOutline(outline);
  // Shows the damage passed in, rounded to a whole number, not the difference in health.
  const auto number = fmt::format("{:.0f}", damage);
  text->setText(isCritical ? LT(LTString("FIELD_CRITICAL") + number, LTOption::T50, {LTOption::COLOR_RED})
                           : LT(number, LTOption::T45, {LTOption::COLOR_RED}));
  text->addToParent(this);
  text->setScaleX(scaleX());
  text->setScaleY(scaleY());
  // Start and end both shrink with the icon: at scale 0.5 the number rises from -30 to -45, before
  // the fit to the screen.
  text->setAlignPointY(getAdaptY(damageHeight * scaleY()));
  window->juggler()
      .tween(text.get(), damageSeconds,
             {{TweenField::alignPointY, getAdaptY(damageRise * scaleY())}, {TweenField::alpha, 0}})
      ->onComplete = [gone = std::weak_ptr(text)] {
    // The callback holds the text weakly, since the icon may be disposed of with its children
    // before the second is over.
    if (const auto rising = gone.lock(); rising && !rising->disposed()) rising->removeFromParent(true);
  };
}

// -- marks ----------------------------------------------------------------------------------------------

void PlayerIconDisplayObject::setDissolve() {
  auto* window = UIWindow::instance();
  if (!window) return;
  // Earlier tweens go first, so that two fades never work on the same alpha.
  window->juggler().removeTweens(this);
  window->juggler().tween(this, dissolveSeconds, {{TweenField::alpha, 0}});
}

void PlayerIconDisplayObject::cancelDissolve() {
  // The fade must stop before alpha is set, or it would go on and darken the icon again.
  if (auto* window = UIWindow::instance()) window->juggler().removeTweens(this);
  setAlpha(1);
}

void PlayerIconDisplayObject::setHunterMarkVisible(bool isVisible) {
  isHunted_ = isVisible;
  showMarks();
}

void PlayerIconDisplayObject::setRobotManaged() {
  isManaged_ = true;
  showMarks();
}

void PlayerIconDisplayObject::handleRevenge(int playerId) {
  // Each event names one player, so news about somebody else also clears the mark here.
  isRevenge_ = playerId == static_cast<int>(player_.id);
  showMarks();
}

void PlayerIconDisplayObject::showMarks() {
  if (!revenge_) return;
  hunterMark_->setVisible(isHunted_);
  revenge_->setVisible(isRevenge_);
  // The revenge mark takes precedence, and the offline flag returns once it is gone.
  offline_->setVisible(isManaged_ && !isRevenge_);
}

}  // namespace karvo
