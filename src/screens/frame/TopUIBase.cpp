// The values of the top bar and how they move. What its buttons do stands in TopButtons.cpp.
#include "screens/frame/TopUIBase.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdio>

#include "base/Configuration.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/resource/LT.h"
#include "engine/resource/ResourcePaths.h"
#include "engine/scene/Animation.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/account/RoleManager.h"
#include "lobby/garage/Energy.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/progress/GameStepManager.h"
#include "media/display/DisplayShape.h"
#include "media/text/TextField.h"
#include "net/packet/Player.h"
#include "rules/TankInfo.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/Fitting.h"
#include "screens/frame/OnlyOne.h"
#include "ui/UIViewFactory.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"
#include "ui/clips/Clip.h"
#include "ui/clips/Light.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/events/UITouch.h"
#include "ui/widgets/UIButton.h"
#include "world/showroom/ExhibitionWorld.h"
#include "world/tank/TankDisplayObject.h"

namespace karvo {

namespace {

constexpr double backWidth = 85, backHeight = 74;  // what a thumb in the corner hits

// The lowest energy that still looks well, and that does not yet look bad, by the number of cells.
struct Ring {
  uint32_t cells, green, yellow;
};
// With ten cells, 6 points or more are green, 3 to 5 yellow and fewer than 3 red; setEnergy
// compares with >=, so each bound belongs to the better colour.
constexpr Ring rings[] = {{10, 6, 3}, {12, 7, 4}};

// A row of the tables of levels and ranks, which begin at 1; one that is none beyond their end.
DataRow levelRow(uint32_t level) { return level == 0 ? DataRow() : GameTables::ROLE_LEVEL_MAP()[level - 1]; }
DataRow rankRow(uint32_t rank) { return rank == 0 ? DataRow() : GameTables::ROLE_RANK_MAP()[rank - 1]; }
uint32_t topLevel() { return static_cast<uint32_t>(GameTables::ROLE_LEVEL_MAP().size()); }
uint32_t topRank() { return static_cast<uint32_t>(GameTables::ROLE_RANK_MAP().size()); }
double killsFor(uint32_t level) { return levelRow(level)["require_killed"].number(); }

// How much of a level's own stretch is done: between bounds of 100 and 300 kills, 150 give 50 /
// 200 = 0.25. The subtraction is done in doubles, so a count below the lower bound turns negative
// and is clamped to 0 where unsigned numbers would wrap. The top level is full whatever the count,
// and a stretch without length gives 0, which avoids a division by zero.
double shareOfLevel(uint32_t killed, uint32_t level) {
  const double from = killsFor(level), to = killsFor(level + 1);
  return level >= topLevel() ? 1 : to > from ? std::clamp((killed - from) / (to - from), 0.0, 1.0) : 0;
}

bool isWide() { return UIWindow::instance()->isWideScreenLayout(); }

}  // namespace

void TopUIBase::startLoading() {
  layer = UIViewManager::FRONT_LAYER;
  UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(XMLResourcesBase::TOP));
  at("exp_bar_highlight").setAlpha(0);
  // Read once, before playEnergy ever moves the view. It is kept without the screen's scaling
  // because playEnergy adds its fall first and passes the sum through getAdaptY afterwards.
  energyNumberY_ = getAntiAdaptY(at("energy_animation_num").y());
  backButton().setTouchRect(Rectangle{0, 0, backWidth, backHeight});

  storeLight_ = std::make_shared<Clip>(ClipKind::StoreButtonHL);
  energyLoop_ = std::make_shared<Clip>(ClipKind::Loop);
  // The two steps multiply to a ring: the second keeps the middle dark up to 0.2, and the first
  // lets the light fade out towards 1.
  energyLight_ = drawLight({"energy", 120, 0xFFC000, 1, [](double distance, double) {
                              return smoothStep(1, 0.4, distance) * smoothStep(0.2, 0.6, distance);
                            }});
  energyLoop_->setVisible(false);
  energyLight_->setVisible(false);
  for (const std::shared_ptr<DisplayNode>& light :
       {std::shared_ptr<DisplayNode>(storeLight_), std::shared_ptr<DisplayNode>(energyLoop_), energyLight_}) {
    // The lights lie over buttons and must not take the touches meant for them.
    light->setTouchable(false);
    group2D().add(light);
  }
  placeLights();

  // The bar starts from what the record holds, so the first setExp has no levels to play. From
  // zeros it would run through every level from 1 up to the player's.
  if (const auto* record = PlayerAccount::player()) {
    shownKilled_ = record->killed;
    shownLevel_ = record->level;
    if (record->vip_left_sec != 0) showVipMode();
  }
  listen();
  addEventListener(UIEventType::KEYBOARD, this, &TopUIBase::onBack);
  if (configuration().EDIT_MODE) addColorField();
}

void TopUIBase::dispose() {
  // A new bar writes itself by the same signals, in the same frame.
  hooks_.clear();
  OnlyOne::dispose();
}

void TopUIBase::listen() {
  // The handlers capture this, so their handles are gathered in hooks_, which dispose empties in
  // one go. A subscription kept elsewhere would go on calling a bar that has been disposed of.
  const auto hear = [this](auto& signal, auto react) { hooks_.push_back(signal.add(react)); };
  auto& account = PlayerAccount::instance();
  hear(account.signalDiamond, [this](uint32_t diamonds) { setDiamond(diamonds); });
  hear(account.signalFund, [this](uint32_t fund) { setFund(fund); });
  hear(account.signalScore, [this] { setRankLevelNow(); });
  // The signal brings no numbers, so the handler reads them from the record, which must exist when
  // the signal is sent. The same holds for the name and the nationality below.
  hear(account.signalExp, [this] { setExp(PlayerAccount::player()->killed, PlayerAccount::player()->level); });
  hear(account.signalName, [this] { setNickName(PlayerAccount::player()->nickname); });
  hear(account.signalNationality, [this] { setNationality(PlayerAccount::player()->nationality); });
  hear(account.signalVip, [this] { PlayerGoods::hasVip() ? showVipMode() : hideVipMode(); });
  hear(Energy::instance().signalEnergy, [this](uint32_t energy) { setEnergy(energy); });
  hear(Energy::instance().signalFilled, [this] { playEnergyHL(); });
  hear(GameStepManager::instance().signalUserButton, [this] { lockExceptByUserButton(); });
}

// For trying out the colours of the tank on show: red, green and blue up to 255, and alpha.
void TopUIBase::addColorField() {
  constexpr double x = 100, y = 10, width = 200, height = 50;
  auto ground = std::make_shared<DisplayShape>();
  ground->setFill(0xFFFFFF);
  ground->rectangle(x, y, width, height);
  auto field = std::make_shared<TextField>();
  field->setPosition(x, y);
  field->setSize(width, height);
  field->setText("specColor:241,213,135,1.0 diffuseColor:255,201,14,1.0");
  group2D().add(ground);
  group2D().add(field);
  // It acts when the field loses the focus, not at each key. The field's own signal holds this
  // function, so it takes a plain pointer; a shared one would let the field keep itself alive.
  colorsTyped_ = field->signalFocus.add([typed = field.get()](bool hasFocus) {
    const auto* lobby = ExhibitionUIBase::instance();
    const auto* room = lobby ? lobby->world() : nullptr;
    glm::vec4 specular, diffuse;
    // Each %*[^:]: skips everything up to a colon and the colon itself, storing nothing. The names
    // typed are therefore not compared: the first four numbers are the specular colour and the
    // next four the diffuse one, whatever stands before them.
    constexpr char form[] = "%*[^:]:%f,%f,%f,%f%*[^:]:%f,%f,%f,%f";
    const int found = std::sscanf(typed->text().c_str(), form, &specular.x, &specular.y, &specular.z, &specular.w,
                                  &diffuse.x, &diffuse.y, &diffuse.z, &diffuse.w);
    // sscanf counts the stored numbers and not the skipped names, so a complete line gives 8.
    // Anything less leaves some components unset, and they must not be used.
    if (hasFocus || !room || !room->tank() || found != 8) return;
    // Alpha is typed as a share already and keeps its value, while 255 becomes 1.
    const glm::vec4 scale(1 / 255.0f, 1 / 255.0f, 1 / 255.0f, 1);
    // Diffuse comes first here, the other way round than in the typed line.
    const TankDisplayObject::Tints tints{diffuse * scale, specular * scale};
    room->tank()->setBlenderColorBetween(tints, tints, 1, true);
  });
}

UIText& TopUIBase::text(std::string_view name) const { return at<UIText>(name); }
UIButton& TopUIBase::backButton() const { return at<UIButton>("back_button"); }
UIView& TopUIBase::userBox() const { return at("user_box"); }
// This holds until the next update, in which updateLights sets the same light by the screens that
// are open.
void TopUIBase::showStoreHighlight(bool isShown) { storeLight_->setVisible(isShown); }

void TopUIBase::setDefault() {
  const auto* record = PlayerAccount::player();
  if (!record) return;
  // The level last shown, which may be behind the record. The bar is then played from there up to
  // the record's level by setExp.
  showLevel(shownLevel_);
  // Without a value, each of these writes what the record holds.
  PlayerAccount::instance().setNickName();
  PlayerAccount::instance().setNationality();
  PlayerAccount::instance().setDiamond();
  PlayerAccount::instance().setFund();
  Energy::instance().setEnergy();
  updateTopText();
  PlayerAccount::instance().setExp();
  PlayerAccount::instance().setScore();
}

// ---- Who plays

void TopUIBase::setNickName(const std::string& name) {
  const auto sized = [&](const char* size) {
    return LT(LTPlain(LTName(name)), size, {LTOption::FONT_MIX, LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_CENTER});
  };
  writeFitting(text("nickname_text"), 172, {sized(LTOption::T24), sized(LTOption::T20), sized(LTOption::T16)});
}

void TopUIBase::setNationality(const std::string& country) { showCountryFlag(at<UIImage2D>("country_flag"), country); }

void TopUIBase::setRankLevelNow() {
  if (const auto* record = PlayerAccount::player()) setRank(record->exploit, record->rank_level);
}

void TopUIBase::setRank(uint32_t exploit, uint32_t rankLevel) {
  const std::string rank = std::to_string(rankLevel);
  at<UIImage2D>("rank_flag").loadImage("RANK_" + rank, "assets/ui/rank/Rank_" + rank + ".png", {}, true);
  const bool isTop = rankLevel >= topRank();
  // Below the top the number is what the next rank still asks for: if that needs 500 and the
  // player has 320, it shows 180. A player who already has more than enough sees 0 and no negative
  // number. At the top there is no next row to count towards, so the exploit itself is shown and
  // the sign for rising is hidden.
  const double missing = std::max(0.0, rankRow(rankLevel + 1)["require_exploit"].number() - exploit);
  auto& number = text("rank_text");
  // Both branches of the choice become a double, which {:.0f} needs. The mark for the icon is
  // joined on after formatting, because fmt would read its braces as a field of its own.
  number.setText(LT(addCommaNumber(fmt::format("{:.0f}", isTop ? exploit : missing)) + " #{unit}", LTOption::T20,
                    {LTOption::ALIGN_RIGHT, LTOption::COLOR_LIGHTKHAKI, LTOption::FONT_MIX},
                    {{"unit", 1, LTOption::NUMBER_SCORE, {LTOption::NUMBER_ICON_ONLY, LTOption::NUMBER_MODE_SMALL}}}));
  at("rank_up").setVisible(!isTop);
  text("rank_name")
      .setText(LT(LTString("RANK_FULL_" + rank), LTOption::T17, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_CENTER}));
}

// ---- Experience

void TopUIBase::showLevel(uint32_t level) {
  const auto sized = [&](const char* size) {
    return LT(LTString("TOP_LVL") + std::to_string(level), size, {LTOption::COLOR_LIGHTKHAKI, LTOption::FONT_MIX});
  };
  writeFitting(text("level_text"), 64, {sized(LTOption::T20), sized(LTOption::T17)});
}

void TopUIBase::showExp(double share) {
  auto& bar = at<UIImage>("exp_bar");
  // A bar without a sprite is passed over; a later call draws it.
  if (bar.sprite2D()) bar.sprite2D()->setHorizontalPercent(share);
}

void TopUIBase::setExp(uint32_t killed, uint32_t level) {
  // A level of 0 or beyond the table is brought into range. The inner max keeps the upper bound at
  // 1 even with an empty table, since std::clamp needs bounds in order.
  level = std::clamp(level, 1u, std::max(1u, topLevel()));
  // If the level has fallen, this equals the new one, so the loop adds nothing. The std::min
  // further down then keeps the last stretch from running backwards: the bar stands at its end at
  // once.
  const uint32_t before = std::clamp(shownLevel_, 1u, level);
  for (uint32_t now = before; now < level; ++now) {
    segments_.push_back({now == before ? shareOfLevel(shownKilled_, now) : 0, 1, now, true});
  }
  const double end = shareOfLevel(killed, level);
  const double start = before < level ? 0 : shareOfLevel(shownKilled_, level);
  // The top level has a full bar that nothing moves.
  segments_.push_back({level >= topLevel() ? end : std::min(start, end), end, level, false});
  // Noted before the bar has moved, so that another call starts where this one will end and its
  // stretches queue up behind those still waiting.
  shownKilled_ = killed;
  shownLevel_ = level;
  playNextSegment();
}

void TopUIBase::playNextSegment() {
  if (segments_.empty()) return;
  const Segment segment = segments_.front();
  segments_.pop_front();
  auto& juggler = UIWindow::instance()->juggler();
  // The stretch that was running must stop, or two tweens would write the same bar in turn.
  juggler.remove(filling_.get());
  showLevel(segment.level);
  showExp(segment.from);
  // A whole bar takes a second.
  filling_ = juggler.tween(this, segment.to - segment.from, {});
  // The tween moves no field and serves as a clock whose time is added to the start: a stretch
  // from 0.25 to 0.75 stands at 0.55 after 0.3 seconds. std::min stops the last frame from passing
  // the end. The function is stored in the tween, so it refers to it by a plain pointer and not by
  // one that would keep it alive.
  filling_->onUpdate = [this, segment, tween = filling_.get()] {
    showExp(std::min(segment.to, segment.from + tween->currentTime()));
  };
  filling_->onComplete = [this, segment] { onFilled(segment); };
}

void TopUIBase::onFilled(const Segment& segment) {
  // An empty filling_ means that no stretch is running, which the end of the highlight asks about
  // before it goes on.
  filling_ = nullptr;
  showExp(segment.to);
  // A stretch that wins no level hands on to the next at once. After a won one the bar stays full
  // while the highlight glows, and the end of that glow starts the next stretch.
  if (!segment.isWon) return playNextSegment();
  playExpHighlight();
  showLevel(segment.level + 1);
}

void TopUIBase::playExpHighlight() {
  static const ScalarTimeline glow("alpha", {0, 300, 600, 800}, {0, 1, 0.9, 0});
  auto& light = at<UIImage>("exp_bar_highlight");
  UIViewManager::instance()->playSound("level_up");
  auto& juggler = UIWindow::instance()->juggler();
  // A glow still running is replaced, and the new one takes over the task of going on with the
  // queue.
  juggler.removeTweens(&light);
  // The glow is dark again at 800 milliseconds and the tween lasts 1100, so the full bar rests for
  // 0.3 seconds before the next stretch.
  auto tween = juggler.tween(&light, 1.1, {});
  tween->onUpdate = [&light, now = tween.get()] { light.setAlpha(glow.valueAt(now->currentTime() * 1000)); };
  tween->onComplete = [this] {
    // If setExp has begun a stretch during the glow, the queue is already moving, and a second
    // start would cut that stretch short.
    if (!filling_) playNextSegment();
  };
}

// ---- What there is to spend

void TopUIBase::showNumber(std::string_view name, uint32_t number, const char* style, double room) {
  const auto sized = [&](const char* size) {
    return LT(number, style, {LTOption::ALIGN_LEFT, size, LTOption::NUMBER_ICON_NORMAL});
  };
  writeFitting(text(name), isWide() ? room : 0,
               {sized(LTOption::NUMBER_MODE_NORMAL), sized(LTOption::NUMBER_MODE_SMALL)});
}

void TopUIBase::setDiamond(uint32_t number) {
  // The VIP icon stands behind the number and takes 48 of its 184 units. The room is read off the
  // icon, so whoever shows or hides it must do so before calling this.
  const bool hasVip = at("vip_icon").visible();
  showNumber("diamond_num", number, LTOption::NUMBER_DIAMOND, hasVip ? 136 : 184);
  // Only now, because it measures the text that was just written.
  updateTopText();
}

void TopUIBase::setFund(uint32_t number) {
  showNumber("fund_num", number, LTOption::NUMBER_FUND, 164);
  updateTopText();
}

void TopUIBase::setEnergy(uint32_t energy) {
  const auto& price = Energy::instance().energyPrice;
  // Without a price the first ring is drawn. A maximum of up to 10 takes that ring as well, and
  // anything above it the ring of 12.
  const uint32_t most = price ? price->energy_max : rings[0].cells;
  // A tank of another size is drawn on the next ring.
  const Ring& ring = most <= rings[0].cells ? rings[0] : rings[1];
  const std::string size = std::to_string(ring.cells);
  // ring refers to an element of rings, so comparing addresses finds exactly the one chosen.
  for (const Ring& other : rings) at("energy" + std::to_string(other.cells)).setVisible(&other == &ring);
  const char* color = energy >= ring.green ? "Green" : energy >= ring.yellow ? "Yellow" : "Red";
  for (uint32_t i = 1; i <= ring.cells; ++i) {
    auto& cell = at<UIImage>("energy" + size + "/energy_" + std::to_string(i));
    cell.setVisible(i <= energy);
    const std::string frame = "Energy_" + size + "_" + color + "_" + std::to_string(i) + ".png";
    // A hidden cell keeps its old frame, so frames are compared by name and set only where they
    // differ. On the ring of ten, going from 7 to 6 points just hides a cell, while going from 6
    // to 5 turns the five that remain from green to yellow.
    if (i <= energy && cell.filename != frame) cell.setFrame(frame);
  }
}

void TopUIBase::playEnergy(int32_t change) {
  // The times are in milliseconds, hence the factor of 1000 below. The number falls by 100 in half
  // a second, fades in during the first 200 milliseconds and rests for the last 200 before it is
  // hidden.
  static const ScalarTimeline fall("y", {0, 500, 700}, {0, 100, 100});
  static const ScalarTimeline alpha("alpha", {0, 200, 700}, {0, 1, 1});
  auto& number = text("energy_animation_num");
  number.setText(LT(change, LTOption::NUMBER_FUEL));
  number.setVisible(true);
  auto& juggler = UIWindow::instance()->juggler();
  juggler.removeTweens(&number);
  auto tween = juggler.tween(&number, 0.7, {});
  tween->onUpdate = [this, &number, now = tween.get()] {
    const double time = now->currentTime() * 1000;
    number.setY(getAdaptY(energyNumberY_ + fall.valueAt(time)));
    number.setAlpha(alpha.valueAt(time));
  };
  tween->onComplete = [&number] {
    number.setVisible(false);
    UIViewManager::instance()->setWaitingPrepared();
  };
}

void TopUIBase::playEnergyHL() {
  static const ScalarTimeline flash("alpha", {0, 150, 700}, {0, 1, 0});
  auto& juggler = UIWindow::instance()->juggler();
  auto& button = at("energy_layout/energybutton");
  juggler.removeTweens(&button);
  // The tween belongs to the button although it changes only the light. stopEnergyHL finds it by
  // that same button, so both must name the same view.
  auto tween = juggler.tween(&button, 0.7, {});
  energyLight_->setVisible(true);
  tween->onUpdate = [light = energyLight_, now = tween.get()] {
    light->setAlpha(flash.valueAt(now->currentTime() * 1000));
    // The light grows from 0.7 to 0.7 + 0.5 * 0.7 = 1.05 while it fades.
    const double size = 0.7 + 0.5 * now->currentTime();
    light->setScale(size, size);
  };
  tween->onComplete = [light = energyLight_] { light->setVisible(false); };
}

void TopUIBase::stopEnergyHL() {
  UIWindow::instance()->juggler().removeTweens(&at("energy_layout/energybutton"));
  // Hidden here too, so as not to depend on a removed tween calling its onComplete.
  energyLight_->setVisible(false);
}

// ---- VIP time

void TopUIBase::showVipMode() {
  // The icon changes before the diamonds are written, because setDiamond reads its visibility to
  // choose the room. Writing them again also puts the icon behind the new text.
  at("vip_icon").setVisible(true);
  text("vip_countdown").setVisible(true);
  if (const auto* record = PlayerAccount::player()) setDiamond(record->money);
}

void TopUIBase::hideVipMode() {
  at("vip_icon").setVisible(false);
  text("vip_countdown").setVisible(false);
  if (const auto* record = PlayerAccount::player()) setDiamond(record->money);
}

// Right behind the number of diamonds, whatever its length.
void TopUIBase::updateTopText() {
  auto& icon = at<UIButton>("vip_icon");
  if (!icon.visible()) return;
  auto& diamonds = text("diamond_num");
  // The width of the text has to be scaled to the screen, while x is taken from the view as it is.
  icon.setX(diamonds.x() + getAdaptX(diamonds.textWidth()));
  text("vip_countdown").setX(icon.x());
  updateVip();
}

void TopUIBase::updateVip() {
  if (!at("vip_icon").visible()) return;
  const int64_t left = std::max<int64_t>(0, PlayerAccount::instance().vipLeftTime());
  // The division drops the milliseconds, so 61999 and 61000 both count as second 61. This is
  // called in every frame, and the text need not be composed each time.
  if (!callbackPerSecond("vip", static_cast<double>(left / 1000))) return;
  text("vip_countdown")
      .setText(LT(GameTexts::getShowTimeString(static_cast<double>(left), 1), LTOption::T16,
                  {LTOption::COLOR_WHITE, LTOption::ALIGN_CENTER}));
}

// ---- The frame

void TopUIBase::update(double seconds) {
  OnlyOne::update(seconds);
  updateLights();
  updateVip();
  const auto* lobby = ExhibitionUIBase::instance();
  // While a tutorial step of either kind is on, the back button stays as it was left. Otherwise it
  // follows the lobby's list of earlier screens.
  if (!lobby || !GameStepManager::isOutOfGamestep() || !GameStepManager::isOutTechGameStep()) return;
  const bool hasWayBack = !lobby->backList().empty();
  // Called only when the two differ and not in every frame.
  if (backButton().visible() != hasWayBack) backButton().setEffective(hasWayBack);
}

void TopUIBase::placeLights() {
  const auto place = [this](DisplayNode& light, const char* button) {
    // Taking off the bar's own position gives a place within the bar, which stays right while the
    // bar slides. It is then freed of the screen's scaling before it is set.
    const Point2D centre = at(button).absCenterPos() - absPosition();
    light.setPosition(getAntiAdaptX(centre.x), getAntiAdaptY(centre.y));
  };
  place(*storeLight_, "store_button");
  place(*energyLoop_, "energy_layout/energybutton");
  place(*energyLight_, "energy_layout/energybutton");
}

void TopUIBase::updateLights() {
  placeLights();
  const auto& energy = Energy::instance();
  // Minutes become milliseconds, the unit of energyResumeTime. A period of 0 is ruled out below
  // because the time left is divided by it.
  const double period = static_cast<double>(GameSettings::energyResumeMin()) * 60'000;
  const bool isFilling = RoleManager::isLogined() && energy.energyPrice &&
                         energy.energyPrice->energy_current < energy.energyPrice->energy_max &&
                         static_cast<double>(energy.energyResumeTime) <= period && period > 0;
  energyLoop_->setVisible(isFilling);
  // It runs faster as the next point comes near.
  if (isFilling) {
    const double left = std::clamp(static_cast<double>(energy.energyResumeTime) / period, 0.0, 1.0);
    // With the whole period left the rate is 1, with half of it 5.5, and at the end 10. It is set
    // on the class and not on energyLoop_.
    Clip::setLoopRate(1 + 9 * (1 - left));
  }
  const auto& presenter = Presenter::instance();
  storeLight_->setVisible(!presenter.isOpen(Screen::Chat) && !presenter.isOpen(Screen::Store));
}

void TopUIBase::playTopUIHideAnimation() {
  // Touches stop at once, before the slide begins, and come back only when the slide of
  // playTopUIShowAnimation has ended.
  setTouchable(false);
  auto& juggler = UIWindow::instance()->juggler();
  juggler.remove(sliding_.get());
  sliding_ = juggler.tween(this, 0.5, {{TweenField::y, -height()}});
}

void TopUIBase::playTopUIShowAnimation(std::function<void()> shown) {
  auto& juggler = UIWindow::instance()->juggler();
  // A slide still under way is dropped first, or both would pull at y.
  juggler.remove(sliding_.get());
  sliding_ = juggler.tween(this, 0.5, {{TweenField::y, 0}});
  sliding_->onComplete = [this, shown = std::move(shown)] {
    setTouchable(true);
    if (shown) shown();
  };
}

}  // namespace karvo
