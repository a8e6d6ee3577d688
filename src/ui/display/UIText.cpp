/*
 * Turns a plain or styled text into lines on the display list and keeps their size, place and
 * filters in step with the view. Each setText stores its items and calls layOut, which composes
 * the lines, measures them, sizes the view where no fixed box is given, places the lines and gives
 * them their filters. Most setters for format, alignment and box only mark the layout stale, so
 * their effect on the lines comes with the next setText, even for the same text. A layout element
 * goes the same way: setFromXml reads the looks first and the text after them.
 */
#include "ui/display/UIText.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "base/Configuration.h"
#include "base/ZQUtility.h"
#include "media/display/DisplayShape.h"
#include "media/text/TextLine.h"
#include "ui/ApplicationManager.h"
#include "ui/UIViewManager.h"
#include "ui/display/TextContents.h"
#include "ui/events/UITouch.h"
#include "ui/widgets/ButtonOf.h"

namespace karvo {

namespace {

constexpr double lowFontLift = 0.07;  // of the line's height
constexpr double pictureExcess = 5;   // beside a font that stands low with pictures only

// Only the first byte of the run counts. `| 0x20` folds capitals onto small letters ('A' 0x41
// becomes 'a' 0x61), and the first byte of a multi-byte UTF-8 character falls outside a to z, so
// such a text stands low. An empty run gives 0 and counts as low too.
bool standsLow(const StyledRun& text) {
  const std::string& font = text.fontFamily;
  if (font == "Heiti SC" || font == "Hiragino Kaku Gothic ProN" || font == "MotoyaLMaru") {
    // Latin letters come from another font.
    const int first = text.text.empty() ? 0 : text.text[0] | 0x20;
    return first < 'a' || first > 'z';
  }
  return font == "ALTERNAN CFF" || (font == "Apple SD Gothic Neo" && !configuration().isMobileDevice);
}

// What a layout calls by the name of a constant of LTOption. The greens are the only ones whose value is another.
std::string optionNamed(const std::string& name) {
  static constexpr std::string_view greens[] = {"COLOR_GREEN", "COLOR_GREEN_1", "COLOR_GREEN_2", "COLOR_GREEN_3",
                                                "COLOR_GREEN_4"};
  return std::find(std::begin(greens), std::end(greens), name) != std::end(greens) ? LTOption::COLOR_GREEN : name;
}

// An attribute with an empty value adds no option, so the result may be empty; the names keep the
// order of `attributes`.
LTOptions optionsNamed(const XmlNode& layout, std::initializer_list<std::string> attributes) {
  LTOptions options;
  for (auto& attribute : attributes) {
    if (auto& name = layout.get(attribute); !name.empty()) options.names.push_back(optionNamed(name));
  }
  return options;
}

// The amounts that a layout's text may show: attributes that begin with `attribute` fill `placeholder`.
struct Amount {
  const char* placeholder;
  const char* attribute;
  const char* style;
};
constexpr Amount amounts[] = {
    {"diamond", "ltDiamond", LTOption::NUMBER_DIAMOND},
    {"score", "ltScore", LTOption::NUMBER_SCORE},
    {"fund", "ltFund", LTOption::NUMBER_FUND},
    {"fuel", "ltFuel", LTOption::NUMBER_FUEL},
    {"exp", "ltExp", LTOption::NUMBER_EXP},
};

}  // namespace

// "#FF8000" is rewritten as "0xFF8000", so that one number parser serves both spellings. The
// digits are not counted, only the value is bounded: "#FF" is 0x0000FF, while anything above
// 0xFFFFFF or below 0 gives nothing.
std::optional<uint32_t> parseColor(std::string_view text) {
  const auto number = text.starts_with('#') ? parseNumber(fmt::format("0x{}", text.substr(1))) : parseNumber(text);
  if (!number || *number < 0 || *number > 0xFFFFFF) return {};
  return static_cast<uint32_t>(*number);
}

// The layout chooses only the colour; the other values of the glow are the same for all outlines.
// A colour that can't be read means no outline.
std::optional<GlowFilter> outlineOf(const XmlNode& layout) {
  const auto color = parseColor(layout.get("outline"));
  return color ? std::optional(GlowFilter{*color, 0.8, 4, 4, 8}) : std::nullopt;
}

// A text takes no touches until setFromXml finds a callback and turns them on.
UIText::UIText() {
  UIView::setTouchable(false);
  group2D().setTouchable(false);
}

UIText::~UIText() = default;

// ---- Content

void UIText::setFormat(const std::string& fontName, double fontSize, std::string_view color, std::string_view align) {
  format_.font = fontName;
  format_.size = fontSize;
  // A colour that can't be read becomes black.
  format_.color = parseColor(color).value_or(0);
  setTextHAlign(align);
  // The format is copied into the items by setText and setPattern, so lines already shown keep the
  // old one until then. The mark makes the next setText lay out even an unchanged text.
  isStale_ = true;
  setNeedUpdatePrimitive(true);
}

void UIText::setText(const std::string& text) {
  // Laying out is the costly part and is skipped for the same plain text, unless a setter has
  // marked it stale or a styled run was shown in between.
  if (!isPlain_ || isStale_ || text != text_) {
    isPlain_ = true;
    text_ = text;
    run_ = {};
    items_.clear();
    if (!text.empty()) items_.push_back(TextPiece{text, format_});
    layOut();
  }
  // Done for an unchanged text too, so that position, alpha and visibility reach the display group
  // at once.
  setNeedUpdatePrimitive(true);
  updatePrimitive();
}

void UIText::setText(const StyledText& run) {
  if (isPlain_ || isStale_ || !(run == run_) || lines_.empty()) {
    isPlain_ = false;
    run_ = run;
    // The corrections go by the first run that is not a number, since number runs may be drawn as
    // pictures. A run of numbers only gets no correction.
    auto firstText = std::find_if(run.runs.begin(), run.runs.end(), [](auto& one) { return !one.isNumber(); });
    const bool isCorrected = firstText != run.runs.end() && Application::find<FontCorrections>();
    isLow_ = isCorrected && standsLow(*firstText);
    const double excess = isCorrected && firstText->fontFamily == "AlternateGothic2 BT CFF" ? pictureExcess : 0;
    auto content = textContent(run, excess);
    text_ = content.text();
    items_ = std::move(content.items);
    // Has to come before layOut, which places the lines by this alignment and also clears the
    // stale mark that a change sets here.
    setTextHAlign(run.align);
    layOut();
  }
  setNeedUpdatePrimitive(true);
  updatePrimitive();
}

void UIText::setPattern(const std::string& characters) {
  // Puts a space before, between and after the characters: "12" becomes " 1 2 ". Bytes of the form
  // 10xxxxxx continue a UTF-8 character and stay with its first byte, so "é" (0xC3 0xA9) is kept
  // as one character.
  patternText_ = " ";
  for (size_t i = 0; i < characters.size();) {
    size_t next = i + 1;
    while (next < characters.size() && (characters[next] & 0xC0) == 0x80) ++next;
    patternText_.append(characters, i, next - i).append(" ");
    i = next;
  }
  text_.clear();
  isPlain_ = isStale_ = true;
  items_ = {TextPiece{patternText_, format_}};
  layOut();
  // layOut has just cleared the mark. It is set again because the lines now show the pattern,
  // which the next setText must replace even if its text is empty like text_.
  isStale_ = true;
}

// ---- Looks

void UIText::setTextAlign(std::string_view align) {
  // An empty name keeps the present alignment, so a layout without "align" leaves the default.
  if (align.empty()) return;
  static constexpr std::pair<std::string_view, uint32_t> names[] = {
      {"east", CENTER_BORDER | EAST_BORDER},
      {"south", CENTER_BORDER | SOUTH_BORDER},
      {"west", CENTER_BORDER | WEST_BORDER},
      {"north", CENTER_BORDER | NORTH_BORDER},
      {"center", CENTER_BORDER},
      {"eastnorth", EAST_BORDER | NORTH_BORDER},
      {"eastsouth", EAST_BORDER | SOUTH_BORDER},
      {"westsouth", WEST_BORDER | SOUTH_BORDER},
      {"westnorth", WEST_BORDER | NORTH_BORDER},
  };
  // A match replaces the horizontal and the vertical part together. "center" sets neither edge of
  // either axis, which placeLines takes as the middle.
  for (auto& [name, bits] : names) {
    if (name != align) continue;
    isStale_ = isStale_ || bits != textAlign_;
    textAlign_ = bits;
    return;
  }
  ZQUtility::Assert(false, fmt::format("[UIText] [setTextAlign] unknown align type:{}", align));
}

void UIText::setTextHAlign(std::string_view align) {
  const uint32_t before = textAlign_;
  if (align == "justify") {
    isStale_ = isStale_ || !isJustified_;
    isJustified_ = true;
  } else if (align == "left" || align == "center" || align == "right") {
    // Only the west and east bits change, so a text set to the south stays there. With both
    // cleared the line is centred; names other than the four known ones change nothing.
    textAlign_ &= ~(WEST_BORDER | EAST_BORDER);
    if (align == "left") textAlign_ |= WEST_BORDER;
    if (align == "right") textAlign_ |= EAST_BORDER;
  }
  isStale_ = isStale_ || before != textAlign_;
}

void UIText::setOutline(const std::optional<GlowFilter>& outline) {
  // Filters don't alter the measure of the lines, so a new outline is applied to the present lines
  // without laying them out again.
  if (outline == outline_) return;
  outline_ = outline;
  showFilters();
}

void UIText::setShadow(const std::optional<ShadowFilter>& shadow) {
  if (shadow == shadow_) return;
  shadow_ = shadow;
  showFilters();
}

void UIText::setDisable(bool isDisabled) {
  // Has no effect until setFromXml has read "colorfull" as true.
  if (!isColorful_ || isDisabled == isGrey_) return;
  isGrey_ = isDisabled;
  showFilters();
}

void UIText::showFilters() {
  // The order of the list decides what turns grey. A grey text with an outline gets grey, outline;
  // with a shadow as well it gets outline, grey, shadow, so the outline is greyed and the shadow
  // is not.
  TextFilters filters;
  // An outline keeps its colour on a grey text, unless there is a shadow too.
  if (isGrey_ && !shadow_) filters.push_back(ColorFilter::grey());
  if (outline_) filters.push_back(*outline_);
  if (isGrey_ && shadow_) filters.push_back(ColorFilter::grey());
  if (shadow_) filters.push_back(*shadow_);
  for (auto& line : lines_) line->setFilters(filters);
  contentChanged();
  setNeedUpdatePrimitive(true);
}

void UIText::setComposeWidth(double width) {
  // With 0 the view keeps its present width until the next layOut measures the text; any other
  // width sizes the view at once.
  isStale_ = isStale_ || width != composeWidth_;
  composeWidth_ = width;
  if (width != 0) setWidth(getAdaptX(width) * scaleX());
}

void UIText::setComposeHeight(double height) {
  isStale_ = isStale_ || height != composeHeight_;
  composeHeight_ = height;
  if (height != 0) setHeight(getAdaptY(height) * scaleY());
}

void UIText::setWordWrap(bool wrap) {
  isStale_ = isStale_ || wrap != wordWrap_;
  wordWrap_ = wrap;
}

void UIText::setBalanced(bool isBalanced) {
  isStale_ = isStale_ || isBalanced != isBalanced_;
  isBalanced_ = isBalanced;
}

void UIText::setVSpaceRatio(double ratio) {
  // Unlike the other spacing setters this lays out the present items at once.
  vSpaceRatio_ = ratio;
  layOut();
}

// ---- Lines

void UIText::layOut() {
  isStale_ = false;
  // The old lines must leave the group before lines_ is replaced, or the group would go on holding
  // them beside the new ones.
  for (auto& line : lines_) group2D().remove(*line);
  // Without wrapping, or without a fixed width to wrap at, the limit is so wide that it
  // practically never breaks a line.
  lines_ = composeLines(items_, {.maxWidth = wordWrap_ && composeWidth_ > 0 ? composeWidth_ : 1'000'000,
                                 .isJustified = isJustified_,
                                 .isBalanced = isBalanced_});
  textWidth_ = textHeight_ = 0;
  for (auto& line : lines_) {
    group2D().add(line);
    patternHSpace_ = line->lineHeight() * SPACE_RATIO;
    patternVSpace_ = line->lineHeight() * vSpaceRatio_;
    // Each line counts its height and a space above and below, less its descent: height 40, ratio
    // 0.25 and descent 8 give 40 + 20 - 8 = 52. The two pattern spaces keep the values of the last
    // line.
    textHeight_ += line->lineHeight() + 2 * patternVSpace_ - line->descent();
    textWidth_ = std::max(textWidth_, line->textWidth() + 2 * patternHSpace_);
  }
  if (composeWidth_ == 0) setWidth(getAdaptX(textWidth_) * scaleX());
  // Without a fixed height the view takes that of the text. Otherwise a text that is too tall, or
  // any text with vStretch_, gets a new ratio by scaling the factor 1 + 2 * ratio: a text of 60 in
  // a box of 45 at ratio 0.25 gives 0.75 * 1.5 = 1.125, so the ratio becomes 0.0625. A ratio below
  // zero lets lines overlap their spacing.
  if (composeHeight_ == 0) {
    setHeight(getAdaptY(textHeight_) * scaleY());
  } else if (textHeight_ > 0 && (textHeight_ > composeHeight_ || vStretch_)) {
    // Squeezes or spreads the lines; later texts keep that spacing.
    vSpaceRatio_ = (composeHeight_ / textHeight_ * (1 + 2 * vSpaceRatio_) - 1) / 2;
    textHeight_ = composeHeight_;
  }
  placeLines();
  // The lines are new objects, so the filters have to be given to them after each layout.
  showFilters();
}

void UIText::placeLines() {
  // The view's size is in scaled screen pixels, the lines stand in design units inside a group
  // that is scaled itself, so both factors are taken out. A scale of 0 would divide by zero and
  // gives an empty box instead.
  const double boxWidth = scaleX() == 0 ? 0 : getAntiAdaptX(width()) / scaleX();
  const double boxHeight = scaleY() == 0 ? 0 : getAntiAdaptY(height()) / scaleY();
  double y = isTextAlign(NORTH_BORDER)   ? 0
             : isTextAlign(SOUTH_BORDER) ? boxHeight - textHeight_
                                         : (boxHeight - textHeight_) / 2;
  // y runs on from line to line. A line with text ends at its baseline, a line of pictures only at
  // its lower edge; the space below a line is added when the next one starts.
  for (auto& line : lines_) {
    const double height = line->lineHeight(), text = line->textHeight();
    const double hSpace = height * SPACE_RATIO, vSpace = height * vSpaceRatio_;
    const double x = isTextAlign(WEST_BORDER)   ? hSpace
                     : isTextAlign(EAST_BORDER) ? boxWidth - line->textWidth() - hSpace
                                                : (boxWidth - line->textWidth()) / 2;
    const bool isFirst = line == lines_.front();
    if (!isFirst) y += vSpace;
    if (text > 0) {
      // Beside a taller picture the text stands in its middle.
      y += line->ascent() + vSpace + std::max(0.0, (height - 0.05 - text) / 2);
    } else {
      y += height + vSpace;
    }
    // Since y runs on, lifting the first line raises those below it by the same amount: 2.8 for a
    // height of 40.
    if (isFirst && isLow_) y -= lowFontLift * height;
    line->setPosition(x, y);
  }
}

void UIText::showBorder() {
  // One shape is made on first use and redrawn after that, as this runs with every updatePrimitive
  // while the border is switched on.
  if (!border_) {
    border_ = std::make_shared<DisplayShape>();
    group2D().add(border_);
  }
  border_->clear();
  border_->setLine(1, 0x6600BF);
  border_->rectangle(0, 0, getAntiAdaptX(width()), getAntiAdaptY(height()));
}

void UIText::updatePrimitive() {
  UIView::updatePrimitive();
  auto& group = group2D();
  // The group lies in design units, so the position is converted back from pixels, while scale,
  // alpha and visibility go over as they are.
  group.setAlpha(computedAlpha());
  group.setScale(scaleX(), scaleY());
  group.setVisible(visible());
  group.setPosition(getAntiAdaptX(x()), getAntiAdaptY(y()));
  if (configuration().USE_TEXT_BORDER) showBorder();
}

// ---- Tree

void UIText::addToParent(UIView* parent) {
  UIView::addToParent(parent);
  parent->group2D().add(sharedGroup2D());
}

void UIText::removeFromParent(bool needDispose) {
  group2D().removeFromParent();
  UIView::removeFromParent(needDispose);
}

void UIText::dispose() {
  // Undoes the registration that setFromXml makes for a layout with a callback.
  removeEventListener(UIEventType::TOUCH, this, &UIText::onTouch);
  UIView::dispose();
}

// ---- Layouts

void UIText::setFromXml(const XmlNode& layout) {
  UIView::setFromXml(layout);
  if (auto& text = layout.get("param1"); !text.empty()) param1 = text;
  if (auto& text = layout.get("param2"); !text.empty()) param2 = text;
  if (soundname.empty()) soundname = "clicked";
  vStretch_ = layout.get("vstretch") == "true";
  // Alignment, box, wrapping, spacing and outline must be read before "text", because
  // showLayoutText lays out at once with what is set by then.
  setTextAlign(layout.get("align"));
  if (const double width = layout.number("width"); width != 0) setComposeWidth(width);
  if (const double height = layout.number("height"); height != 0) setComposeHeight(height);
  if (layout.get("wordWrap") == "true") wordWrap_ = true;
  // Written to the field and not through setVSpaceRatio, which would lay out before the text is
  // known.
  vSpaceRatio_ = layout.number("vSpaceRatio", vSpaceRatio_);
  if (auto outline = outlineOf(layout)) setOutline(outline);
  if (!layout.get("text").empty()) {
    xml_ = std::make_shared<XmlNode>(layout);
    showLayoutText(layout);
    group2D().setRotation(layout.number("rotation"));
  }
  if (layout.get("isinput") == "true") {
    throw std::invalid_argument("[UIText2D][setFromXml] input is not support!");
  }
  isColorful_ = layout.get("colorfull") == "true";
  callbackFuncName = layout.get("callback");
  if (!callbackFuncName.empty()) {
    setTouchable(true);
    addEventListener(UIEventType::TOUCH, this, &UIText::onTouch);
  }
}

void UIText::showLayoutText(const XmlNode& layout) {
  const std::string size = layout.has("ltSize") ? layout.get("ltSize") : LTOption::T20;
  LTValues values;
  // Each amount present adds one entry: "ltFuel" fills "fuel", with its options from "ltFuelIcon"
  // and "ltFuelMode".
  for (auto& amount : amounts) {
    const std::string attribute = amount.attribute;
    if (!layout.has(attribute)) continue;
    values.entries.emplace_back(amount.placeholder, layout.get(attribute), amount.style,
                                optionsNamed(layout, {attribute + "Icon", attribute + "Mode"}));
  }
  if (layout.has("ltSubText")) {
    values.entries.emplace_back("subtext", LTString(layout.get("ltSubText")),
                                layout.has("ltSubSize") ? layout.get("ltSubSize") : size,
                                optionsNamed(layout, {"ltSubColor", "ltSubAlign", "ltSubFont"}));
  }
  // This setText is virtual, so a subclass shows a layout's text in its own way.
  setText(LT(LTString(layout.get("text")), size, optionsNamed(layout, {"ltColor", "ltAlign", "ltFont"}), values));
}

// ---- Taps

void UIText::onTouch(UITouchEvent& event) {
  // A hidden text ignores touches. A press starts with BEGAN and is lost for good by scrolling or
  // by leaving the enlarged rectangle: moving back in does not restore it, since MOVED is only
  // looked at while pressed. Only an ENDED that finds the press still held calls the handler.
  auto* touch = visible() ? event.getTouch(this) : nullptr;
  if (!touch) return;
  if (touch->phase == UITouchPhase::BEGAN) {
    isPressed_ = true;
  } else if (touch->isScrolling) {
    isPressed_ = false;
  } else if (isPressed_ && touch->phase == UITouchPhase::MOVED) {
    isPressed_ = growForDrag(*this, absRect()).contains(touch->pos().x, touch->pos().y);
  } else if (isPressed_ && touch->phase == UITouchPhase::ENDED) {
    // Cleared before the call, as the handler may dispose this view.
    isPressed_ = false;
    callback();
  } else if (touch->phase == UITouchPhase::DEACTIVED) {
    isPressed_ = false;
  }
}

void UIText::callback() {
  auto* molecule = getMoleculeView();
  ApplicationManager::saveOperating(fmt::format(" ParentName:{},TextName:{},Callback:{}",
                                                molecule ? molecule->name() : "", name(), callbackFuncName));
  // The handler may dispose this view.
  const std::string sound = enablesound ? soundname : "";
  // From here on only locals are used; the sound was copied beforehand for that reason, and is
  // empty where sounds are off.
  invokeCallback(callbackFuncName);
  auto* manager = UIViewManager::instance();
  if (manager && !sound.empty()) manager->playSound(sound);
}

}  // namespace karvo
