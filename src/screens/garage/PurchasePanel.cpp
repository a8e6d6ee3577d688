/*
 * Turns what GarageManager::infoCompare() says of a garage item into visible buttons, lines, bars
 * and icons. show() has a Panel filled in and draws it part by part, leaving the rank or season
 * icon to showIcon(). Apart from two view references nothing is kept here: the widgets are looked
 * up by name when needed, so what they display is the only memory between calls.
 */
#include "screens/garage/PurchasePanel.h"

#include "ui/display/UIImage.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"

namespace karvo {

using Panel = GarageManager::Panel;

namespace {

void showButton(UIButton& button, Panel::Button state) {
  // A state other than Hidden and Enabled leaves the button visible but disabled.
  button.setVisible(state != Panel::Hidden);
  button.setEnabled(state == Panel::Enabled);
}

void showLine(UIText& text, Panel::Line line) {
  // Keep leaves the line as an earlier call left it; a value other than Keep and Text hides it.
  if (line != Panel::Keep) text.setVisible(line == Panel::Text);
}

std::optional<GlowFilter> outlineIn(std::optional<uint32_t> colour) {
  return colour ? std::optional(GlowFilter{*colour}) : std::nullopt;
}

}  // namespace

// The group is looked up here once, so the screen must already contain it when the panel is made.
PurchasePanel::PurchasePanel(UIView& screen) : screen_(screen), group_(screen.at("use_buy_button")) {}

UIButton& PurchasePanel::buyButton() const { return group_.at<UIButton>("buy_button"); }
UIButton& PurchasePanel::useButton() const { return group_.at<UIButton>("use_button"); }
UIImage& PurchasePanel::buyBar() const { return group_.at<UIImage>("buy_button/background"); }
UIImage& PurchasePanel::useBar() const { return group_.at<UIImage>("use_button/background"); }
UIText& PurchasePanel::buttonText() const { return group_.at<UIText>("text"); }
UIText& PurchasePanel::upgradeText() const { return group_.at<UIText>("upgrade_text"); }

void PurchasePanel::setLargeBackground(bool isLarge) {
  screen_.at("background").setVisible(isLarge);
  screen_.at("background_small").setVisible(!isLarge);
}

bool PurchasePanel::isLargeBackground() const { return screen_.at("background").visible(); }

void PurchasePanel::write(const StyledText& text, std::optional<uint32_t> glow) {
  buttonText().setVisible(true);
  buttonText().setOutline(outlineIn(glow));
  buttonText().setText(text);
}

void PurchasePanel::show(const GarageManager::Item& item) {
  Panel panel;
  // Without a result, leave before a widget is touched, so that the panel keeps what it showed.
  if (!GarageManager::infoCompare(item, panel)) return;
  showButton(buyButton(), panel.buyButton);
  showButton(useButton(), panel.useButton);
  setLargeBackground(panel.isLargeBackground);
  if (panel.fillsTimeBar) {
    buyBar().setWidthPercent(1);
    useBar().setWidthPercent(1);
  }
  showLine(upgradeText(), panel.upgradeLine);
  if (panel.upgradeLine == Panel::Text) upgradeText().setText(panel.upgradeText);
  showLine(buttonText(), panel.buttonLine);
  if (panel.buttonLine == Panel::Text) write(panel.buttonText, panel.buttonGlow);
  showIcon(panel);
}

void PurchasePanel::showIcon(const Panel& panel) {
  // An icon that is neither Rank nor None goes to the season views.
  const bool isRank = panel.icon == Panel::Rank, isCup = !isRank && panel.icon != Panel::None;
  auto& rank = group_.at<UIImage>("rank");
  auto& season = group_.at<UIImage>("season");
  auto& rankText = group_.at<UIText>("rank_text");
  auto& count = group_.at<UIText>("seasonicon_count_text");
  rank.setVisible(isRank);
  rankText.setVisible(isRank);
  season.setVisible(isCup);
  count.setVisible(isCup);
  if (panel.icon == Panel::None) return;
  auto& icon = isRank ? rank : season;
  auto& text = isRank ? rankText : count;
  icon.setFrame(panel.iconFrame);
  text.setOutline(isRank ? outlineIn(LTOption::GLOW_BROWNGREEN) : std::nullopt);
  text.setText(isRank ? panel.rankText : panel.cupCount);
  // Both widths are measured here, so the frame and the text must be set first. The place is
  // reckoned from the buy button even when the use button is the one shown.
  const auto place =
      GarageManager::setIconX(buyButton().x(), buyButton().width(), text.textWidth(), icon.width(), true);
  icon.setX(place.iconX);
  text.setX(place.textX);
}

}  // namespace karvo
