/*
 * Builds five pages of widgets from XML text, one for each family, with a row of tabs to change
 * between them. A page is a pair of functions: layout returns the XML, and prepare then finds the
 * created views by name and sets what XML can't express, so the names in both have to agree.
 * WidgetScreen::open joins these steps: it removes the old page, parses the new layout, lends its
 * pictures, creates the views and calls prepare. Pages that move leave a function in onTick, which
 * tick calls with the seconds since the page was opened.
 */
#include "entry/scenes/WidgetPages.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "base/Log.h"
#include "media/display/DisplayShape.h"
#include "media/display/Picture.h"
#include "system/Files.h"
#include "ui/UIViewFactory.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIMask2D.h"
#include "ui/display/UISimpleImageText.h"
#include "ui/display/UITextFade.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIInputText.h"
#include "ui/widgets/UIJoystick.h"
#include "ui/widgets/UIScrollBar.h"
#include "ui/widgets/UIScrollBar2D.h"
#include "ui/widgets/UIScrollBarView.h"
#include "ui/widgets/UISlider.h"
#include "ui/widgets/UITextArea2D.h"

namespace karvo {

namespace {

// Colours as 0xRRGGBB for texts made in code. The layouts write theirs as strings, so a change
// here has to be repeated there, such as the grey of label.
constexpr uint32_t ink = 0xEAE8D6, quiet = 0x87867D, amber = 0xFFC000;

// One run of text in one style. Texts set from code go through here, while fixed ones stand in the
// layouts.
StyledText styled(const std::string& text, double size = 22, uint32_t color = ink, const std::string& align = "") {
  StyledText run;
  run.runs.emplace_back();
  run.runs[0].text = text;
  run.runs[0].size = size;
  run.runs[0].color = color;
  run.align = align;
  return run;
}

// Returns XML, not a view. The text goes into an attribute as it is, so it must not contain a
// quote, an ampersand or an angle bracket, or the page will fail to parse.
std::string label(std::string_view text, double x, double y, double width = 300) {
  return fmt::format(R"(<view type="text" name="label" x="{}" y="{}" width="{}" height="26" text="{}" ltSize="T18"
      ltColor="#87867D" ltAlign="ALIGN_LEFT"/>)",
                     x, y, width, text);
}

// ---- Buttons

std::string gpuButton(std::string_view name, double x, double y, std::string_view more = "") {
  // The name is used twice, as the name by which prepareButtons finds the view and as the text on
  // the button. Whatever stands in more becomes a further child, placed before the text; the focus
  // picture of one button comes in this way.
  return fmt::format(R"(<view type="button" name="{}" x="{}" y="{}" width="201" height="96" callback="onTap">
      <view type="image" name="default" mode="default" filename="Bottom_Button_BackGround.png"/>
      <view type="image" name="pressed" mode="pressed" filename="Bottom_Button_Focus.png"/>
      <view type="image" name="icon" mode="normal" layout="north" y="5" filename="Garage.png"/>{}
      <view type="text" name="text" y="64" width="201" height="32" colorfull="true" text="{}" ltSize="T20"
        ltColor="#6B2A00" ltAlign="ALIGN_CENTER"/></view>)",
                     name, x, y, more, name);
}

// The counterpart of gpuButton for the display list. Its filenames have no ending and no folder,
// because lendPictures adds both when it reads the files.
std::string button2D(std::string_view name, double x, double y, std::string_view more = "") {
  return fmt::format(R"(<view type="button2d" name="{}" x="{}" y="{}" width="174" height="64" callback="onTap">
      <view type="image2d" name="default" mode="default" filename="dialog/Dialog_YesButton_BackGround"/>
      <view type="image2d" name="pressed" mode="pressed" filename="dialog/Dialog_YesButton_Pressed"/>{}
      <view type="text" name="text" width="174" height="64" colorfull="true" text="{}" ltSize="T22"
        ltColor="#6B2A00" ltAlign="ALIGN_CENTER"/></view>)",
                     name, x, y, more, name);
}

std::string buttonsLayout() {
  // The columns are 220 units apart for buttons 201 and 174 wide. The four names in each row stand
  // for the state that prepareButtons gives them, and the plain ones stay untouched.
  return label("On the GPU: as it is, pressed, disabled, focused", 40, 30, 600) + gpuButton("plain", 40, 64) +
         gpuButton("pressed", 260, 64) + gpuButton("disabled", 480, 64) +
         gpuButton(
             "focused", 700, 64,
             R"(<view type="image" name="focused" mode="focused" x="150" y="8" filename="UpdatePrompt_With_Icon.png"/>)") +
         label("Display list: the same, with a picture for disabled", 40, 190, 600) + button2D("plain2d", 40, 224) +
         button2D("pressed2d", 260, 224) + button2D("disabled2d", 480, 224) +
         button2D("picture2d", 700, 224,
                  R"(<view type="image2d" name="off" mode="disabled" filename="dialog/Dialog_Button_Disable"/>)") +
         label("On touch; one waits in the lower right", 40, 330, 600) +
         R"(<view type="pressbutton" name="fixed" x="40" y="364" width="72" height="72" fixed="true" callback="onTap">
              <view type="image" name="default" mode="default" filename="Sign_In.png"/>
              <view type="image" name="pressed" mode="pressed" filename="Sign_In_Pressed.png"/></view>
            <view type="vector" name="corner" x="780" y="440" width="500" height="180" rect="false">
              <view type="joystickbutton" name="floating" x="380" y="90" width="60" height="60" callback="onTap">
                <view type="image" name="fire_button_normal" mode="default" filename="Camera.png" showtime="1500"/>
                <view type="image" name="fire_button_down" mode="pressed" filename="Camera_Pressed.png"/></view></view>)" +
         label("A text that can be tapped", 480, 330, 300) +
         R"(<view type="text" name="link" x="480" y="380" width="200" height="40" text="Read more" ltSize="T26"
              ltColor="#FFC000" ltAlign="ALIGN_LEFT" callback="onTap"/>)";
}

// Runs after the views exist. The states are set by code, so they are visible at once and without
// a touch. Both disabled2d and picture2d are disabled, but only the second has a picture for that
// mode, which shows the two cases side by side.
void prepareButtons(WidgetScreen&, UIView& page) {
  page.at<UIButton>("pressed").setPressed();
  page.at<UIButton>("disabled").setDisabled();
  page.at<UIButton>("focused").setFocused(true);
  page.at<UIButton2D>("pressed2d").setPressed();
  page.at<UIButton2D>("disabled2d").setDisabled();
  page.at<UIButton2D>("picture2d").setDisabled();
}

// ---- Pictures

std::string imagesLayout() {
  // The upper row consists of "image" views and the middle one of "image2d" views. The latter
  // stand together in one "sprite2d" named flat, so prepareImages reaches them by a path such as
  // "flat/tinted". Names like plain and turned occur in both rows and are told apart by that path.
  return label("GPU: plain, mirrored both ways, turned, at 60% of its width, in proportion, flashing, half there", 40,
               30, 800) +
         R"(<view type="image" name="plain" x="40" y="64" filename="Facebook_Button_Like.png"/>
            <view type="image" name="flipu" x="120" y="64" filename="Facebook_Button_Like.png" filpu="true"/>
            <view type="image" name="flipv" x="200" y="64" filename="Facebook_Button_Like.png" filpv="true"/>
            <view type="image" name="turned" x="290" y="64" filename="Facebook_Button_Like.png" rotate="30"
              useVisibility="true"/>
            <view type="image" name="wiped" x="380" y="64" width="200" height="60" filename="Top_User.png"/>
            <view type="image" name="fitted" x="600" y="64" width="120" height="60" filename="Rank_5.png" saveratio="true"/>
            <view type="image" name="flash" x="740" y="64" filename="Rank_9.png" useVisibility="true"/>
            <view type="image" name="alpha" x="820" y="64" filename="Rank_9.png" alpha="0.4"/>)" +
         label(
             "Display list: plain, stretched in nine slices, mirrored, tinted, turned, an icon; enlarged, and smoothed",
             40, 150, 1000) +
         R"(<view type="sprite2d" name="flat" y="184" width="1200" height="150">
              <view type="image2d" name="plain" x="40" filename="dialog/Dialog_YesButton_BackGround"/>
              <view type="image2d" name="sliced" x="240" width="300" height="130" sliceL="20" sliceR="20" sliceT="20"
                sliceB="20" filename="dialog/Dialog_YesButton_BackGround"/>
              <view type="image2d" name="mirrored" x="560" filename="dialog/Girl" width="110" height="130" filpu="true"/>
              <view type="image2d" name="tinted" x="690" filename="dialog/Girl" width="110" height="130"/>
              <view type="image2d" name="turned" x="860" filename="dialog/Star" rotation="20"/>
              <view type="image2d" name="icon" x="960" filename="Tank_Downloading_BackGround.png" isicon="true"/>
              <view type="image2d" name="dots" x="1040" width="100" height="100" filename="dialog/Star"/>
              <view type="image2d" name="smooth" x="1140" width="100" height="100" filename="dialog/Star" smoothing="true"/>
            </view>)" +
         label("Masks: across, down, as a clock hand, circle, ellipse, round corners", 40, 350, 800) + [] {
           // A lambda called on the spot, as a loop can't stand inside the sum of strings. It
           // opens the group, adds one picture for each kind of mask and closes the group at the
           // end.
           std::string views = R"(<view type="sprite2d" name="masks" y="384" width="1200" height="130">)";
           double x = 40;
           // Seven variants, 150 units apart, from x = 40 to 940. The attributes are pasted into
           // the mask's element, so a new kind needs no more than another string here.
           for (auto mask : {R"(subMode="horizontal")", R"(subMode="vertical" flipv="true")", R"(subMode="radial")",
                             R"(subMode="radial" flipu="true")", R"(mode="circle" radius="50")", R"(mode="ellipse")",
                             R"(mode="roundrect" ellipseWidth="60" ellipseHeight="60")"}) {
             views += fmt::format(R"(<view type="image2d" name="masked" x="{}" width="110" height="130"
                 filename="dialog/Girl"><view type="mask2d" name="mask" value="0.6" {}/></view>)",
                                  x, mask);
             // Pictures are 110 wide, which leaves a gap of 40 between them.
             x += 150;
           }
           return views + "</view>";
         }();
}

void prepareImages(WidgetScreen& screen, UIView& page) {
  // Matches the "60% of its width" in the label above the row; change both together.
  page.at<UIImage>("wiped").setWidthPercent(0.6);
  auto& flash = page.at<UIImage>("flash");
  // The controller is added before the flashing is started, since playHL has to find it there.
  flash.addHLController();
  flash.playHL();
  page.at<UIImage2D>("flat/tinted").setColor("#FFC000");
  // The function keeps a reference to the page. That holds because open clears onTick before it
  // removes the page.
  screen.onTick = [&page](double seconds) {
    // The masked pictures share one name, so they are reached as the children of their group
    // instead of by name.
    for (auto& image : page.at("masks").children()) {
      // Starts at 0, reaches 1 after pi, about 3.1 seconds, and returns to 0 after 6.3. It stays
      // within 0 to 1 throughout.
      image->at<UIMask2D>("mask").setValue(0.5 - 0.5 * std::cos(seconds));
    }
  };
}

// ---- Texts

std::string textsLayout() {
  std::string views = label("In a box: to every side", 40, 30);
  // Each name is both the name of the view and its alignment, and the point gives its place in a
  // grid of three by three, which mirrors the direction.
  const std::pair<const char*, Point2D> boxes[] = {{"westnorth", {0, 0}}, {"north", {1, 0}},  {"eastnorth", {2, 0}},
                                                   {"west", {0, 1}},      {"center", {1, 1}}, {"east", {2, 1}},
                                                   {"westsouth", {0, 2}}, {"south", {1, 2}},  {"eastsouth", {2, 2}}};
  for (auto& [align, place] : boxes) {
    // The boxes are 130 by 44 with gaps of 6: "east" at (2, 1) comes to x = 40 + 2 * 136 = 312 and
    // y = 64 + 50 = 114. {0} fills in the same word twice.
    views += fmt::format(R"(<view type="text" name="{0}" x="{1}" y="{2}" width="130" height="44" align="{0}"/>)", align,
                         40 + place.x * 136, 64 + place.y * 50);
  }
  // Most texts here are left empty and get their content in prepareTexts. The amounts with #{fund}
  // and #{diamond} are filled from the attributes of the same element.
  return views + label("Glow, outline, shadow, grey", 480, 30) +
         R"(<view type="text" name="glow" x="480" y="60" outline="0x5A4300"/><view type="text" name="outline" x="480" y="100"/>
            <view type="text" name="shadow" x="480" y="140"/><view type="text" name="grey" x="480" y="180" colorfull="true"/>)" +
         label("Amounts, in text and alone", 760, 30) +
         R"(<view type="text" name="amount" x="760" y="60" text="Reward #{fund} and #{diamond}" ltSize="T22" ltFund="125000"
              ltFundIcon="NUMBER_ICON_NORMAL" ltFundMode="NUMBER_MODE_SMALL" ltDiamond="45" ltDiamondIcon="NUMBER_ICON_NORMAL"
              ltDiamondMode="NUMBER_MODE_SMALL" ltColor="COLOR_WHITE"/>
            <view type="text" name="number" x="760" y="100"/><view type="text" name="big" x="760" y="140"/>)" +
         label("On the GPU: a text, a timer of single characters", 40, 230, 500) +
         R"(<view type="imagetext" name="gpu" x="40" y="262" width="200" height="40"/>
            <view type="simpleimagetext" name="timer" x="260" y="262"/>)" +
         label("Wrapped, spread over the width, spread over the height", 480, 230, 600) +
         R"(<view type="text" name="wrapped" x="480" y="262" width="230" height="150" wordWrap="true" align="westnorth"/>
            <view type="text" name="justified" x="730" y="262" width="230" height="150" wordWrap="true" align="westnorth"/>
            <view type="text" name="spread" x="980" y="262" width="200" height="150" vstretch="true"/>)" +
         label("Messages that fade, one by one and in a stack", 40, 320, 420) +
         R"(<view type="textfade" name="fade" x="40" y="350"/>
            <view type="textcontainer" name="messages" x="40" y="390" width="380" height="120" line="3" autosize="center"
              showtime="2.5"/>)" +
         label("Twelve languages on their optical centre", 480, 430, 600);
}

void prepareTexts(WidgetScreen& screen, UIView& page) {
  // The same nine names as in textsLayout; a name added to one list needs its partner in the
  // other.
  for (auto align : {"westnorth", "north", "eastnorth", "west", "center", "east", "westsouth", "south", "eastsouth"}) {
    auto& text = page.at<UIText>(align);
    text.setText(styled("Karvo 12", 20));
    // The thin frame has the size of the box in the layout, 130 by 44, so that one can see how the
    // text lies within it.
    auto frame = std::make_shared<DisplayShape>();
    frame->setLine(1, quiet);
    frame->rectangle(0, 0, 130, 44);
    text.container().add(frame);
  }
  // The name of the effect is also the text that shows it. The effects themselves follow one by
  // one, except for the glow, which the layout gives as an attribute.
  for (auto name : {"glow", "outline", "shadow", "grey"}) page.at<UIText>(name).setText(styled(name, 28, amber));
  page.at<UIText>("outline").setOutline(GlowFilter{0x27250E});
  page.at<UIText>("shadow").setShadow(ShadowFilter{});
  page.at<UIText>("grey").setDisable(true);
  page.at<UIText>("number").setText(LT(1234567, LTOption::NUMBER_FUND, LTOption::NUMBER_ICON_NORMAL));
  page.at<UIText>("big").setText(LT("+250", LTOption::NUMBER_SCORE, {LTOption::NUMBER_MODE_BIG}));
  page.at<UIText>("gpu").setText(styled("Drawn by the GPU", 24, ink, "left"));
  // One sentence for both boxes, so that wrapped and justified lines can be compared directly.
  const std::string sentence = "The column rolls at dawn. Keep your distance, and watch the ridge to the east.";
  page.at<UIText>("wrapped").setText(styled(sentence));
  page.at<UIText>("justified").setText(styled(sentence, 22, ink, "justify"));
  page.at<UIText>("spread").setText(styled("one\ntwo\nthree"));

  auto& timer = page.at<UISimpleImageText>("timer");
  timer.setFormat("", 34, "#FFC000");
  timer.setOutline(GlowFilter{0x27250E});
  // Lists the characters the timer may use: the ten digits and the colon, which is all that its
  // format in onTick writes.
  timer.setPattern("0123456789:");

  static constexpr const char* languages[] = {"English",   "Deutsch", "Italiano", "Français", "Español",  "Türkçe",
                                              "Português", "Русский", "한국어",   "日本語",   "简体中文", "繁體中文"};
  for (size_t i = 0; i < std::size(languages); ++i) {
    // These views are created in code instead of XML. They get their size before their text, so
    // that the text is composed for a box of 114 by 36, the size of the frame drawn below.
    auto text = make<UIText>();
    text->setName("language");
    text->setComposeWidth(114);
    text->setComposeHeight(36);
    static_cast<UIViewContainer&>(page).addChild(text);
    // Six to a row: number 7 is in column 1 of row 1 and gets x = 600 and y = 504. The units of
    // the page pass through getAdaptX and getAdaptY, as a view placed by code takes its position
    // directly.
    text->setPosition({page.getAdaptX(480 + i % 6 * 120), page.getAdaptY(462 + i / 6 * 42)});
    text->setText(styled(languages[i], 20, ink, "center"));
    auto frame = std::make_shared<DisplayShape>();
    frame->setLine(1, quiet);
    frame->rectangle(0, 0, 114, 36);
    text->container().add(frame);
  }
  // Called in every frame, but does its work once a second. last belongs to the function and
  // starts at -1, so that second 0 counts as new and the texts are there from the first call.
  screen.onTick = [&page, &timer, last = -1](double seconds) mutable {
    const int now = static_cast<int>(seconds);
    if (now == last) return;
    last = now;
    // Starts at 12:04, and the minute turns at 56 seconds: 56 + 4 = 60 gives 12 + 1 and 0, shown
    // as 13:00.
    timer.setText(fmt::format("{:02}:{:02}", 12 + (now + 4) / 60, (now + 4) % 60));
    page.at<UITextFade>("fade").setText(styled(fmt::format("Second {}", now), 24, amber));
    page.at<UITextContainer>("messages").addText(styled(fmt::format("Enemy {} is down", now)));
  };
}

// ---- Rows

std::string rowsLayout() {
  std::string views = label("A carousel of pages: swipe it, or tap a rank", 40, 30, 600) +
                      R"(<view type="scrollbar" name="carousel" x="40" y="60" width="1200" height="120" showcnt="9"
                           buttontype="scrollbutton" pagepointinterval="28">)";
  for (int i = 0; i < 12; ++i) {
    // Serial numbers start at 0 and the pictures at 1, so rank0 shows Rank_1.png. The name, unique
    // by its number, is what onTap writes to the log.
    views += fmt::format(R"(<view type="scrollbarscrollbutton" name="rank{0}" serialno="{0}" width="64" height="64"
        callback="onTap"><view type="image" name="default" mode="normal" filename="Rank_{1}.png"/></view>)",
                         i, i + 1);
  }
  // Two pictures for the points that mark the pages, one for the current page and one for the
  // others, told apart by info. The scroll bar's element is closed here, after the loop.
  views +=
      R"(<view type="image" name="now" info="currentpagepoint" y="86" width="24" height="24" filename="UpdatePrompt_Upgrade.png"/>
      <view type="image" name="other" info="alternatepagepoint" y="88" width="20" height="20" filename="UpdatePrompt_Locked.png"/></view>)";
  views +=
      label("A row without pages and its slider", 40, 200, 600) +
      R"(<view type="scrollbarview" name="row" x="40" y="232" width="1200" height="100" noPages="true" looped="false"
                offset="12">)";
  // Ten items of 201 units make 2010, more than the row's 1200, so there is something to scroll.
  for (int i = 0; i < 10; ++i) {
    views += fmt::format(R"(<view type="scrollbarsprite" name="item{0}" serialno="{0}" width="201" height="96">
        <view type="button" name="button" width="201" height="96" callback="onTap">
          <view type="image" name="default" mode="default" filename="Bottom_Button_BackGround.png"/>
          <view type="image" name="pressed" mode="pressed" filename="Bottom_Button_Focus.png"/>
          <view type="text" name="text" width="201" height="62" text="Item {0}" ltSize="T22" ltColor="COLOR_WHITE"
            ltAlign="ALIGN_CENTER"/></view></view>)",
                         i);
  }
  // Closes the row first, so the slider is a view beside it and not one of its items. The two know
  // nothing of each other until prepareRows binds them. The ring opened at the end is closed in
  // the return.
  views +=
      R"(</view><view type="slider" name="slider" x="340" y="340" width="600" height="14" info="horizontal" style="border_style">
      <view type="sliderbar" name="slider_bar" width="600" height="14">
        <view type="image" name="bar" width="600" height="14" filename="Exp_Bar_BackGround.png"/></view>
      <view type="sliderbutton" name="slider_button" width="100" height="14">
        <view type="image" name="background" width="100" height="14" mode="normal" filename="Exp_Bar.png"/></view></view>)" +
      label("A ring: it has no end", 40, 370, 600) +
      R"(<view type="scrollbarview" name="ring" x="40" y="402" width="1200" height="120" showcnt="3" buttontype="scrollbutton">)";
  // Three banners of 400 fill the row's 1200 exactly, so the ring has to repeat a banner as soon
  // as it moves.
  for (int i = 0; i < 3; ++i) {
    views += fmt::format(
        R"(<view type="scrollbarsprite" name="banner{0}" serialno="{0}" width="400" height="66" callback="onTap">
        <view type="image" name="back" filename="Top_User.png"/><view type="text" name="text" width="221" height="66"
          text="Banner {0}" ltSize="T26" ltColor="COLOR_WHITE" ltAlign="ALIGN_CENTER"/></view>)",
        i);
  }
  return views + "</view>";
}

void prepareRows(WidgetScreen&, UIView& page) {
  // Ties the two together, after which the slider belongs to this row.
  page.at<UIScrollBarView>("row").boundWith(page.at<UISlider>("slider"));
  // With neighbours to both sides.
  page.at<UIScrollBar>("carousel").setToPage(4);
  page.at<UIScrollBarView>("ring").setToPage(1);
}

// ---- Lists

std::string listsLayout() {
  // Holds the empty shells: the rows of the list, the chat's messages and the text of the steering
  // all come from prepareLists. The list has to keep its child named content, as the rows are put
  // there.
  return label("A thousand rows", 40, 30) +
         R"(<view type="scrollbar2d" name="list" x="40" y="64"><view type="sprite2d" name="content"/></view>)" +
         label("A chat with links", 480, 30) +
         R"(<view type="textArea2d" name="chat" x="480" y="64" mouseenable="true"/>)" + label("To type in", 900, 30) +
         R"(<view type="sprite2d" name="field" x="900" y="64" width="340" height="50">
              <view type="image2d" name="back" width="340" height="50" sliceL="20" sliceR="20" sliceT="16" sliceB="16"
                filename="dialog/Dialog_NoButton_BackGround"/>
              <view type="inputtext" name="input" x="16" y="5" width="308" height="40"/></view>)" +
         label("Volume", 900, 140) +
         R"(<view type="sprite2d" name="volume" x="900" y="174" width="340" height="60">
              <view type="slider2d" name="slider" info="horizontal">
                <view type="sliderbar2d" name="bar" y="18" width="340" height="14">
                  <view type="image2d" name="bar" width="340" height="14" sliceL="6" sliceR="6" filename="texture_downloading/Progress_Bg"/></view>
                <view type="sliderbutton2d" name="knob" width="50" height="50" rect="false" callback="onTap">
                  <view type="image2d" name="default" mode="default" width="50" height="50" filename="dialog/Star"/>
                  <view type="image2d" name="pressed" mode="pressed" width="50" height="50" filename="dialog/Star"/>
                </view></view></view>)" +
         label("The stick", 900, 260) +
         R"(<view type="joystick" name="joystick" x="960" y="300" width="210" height="210" validrange="75"
              invalidrange="24" errorrange="24" uirange="30">
              <view type="image" name="back" info="background" layout="center" filename="JoyStick_BG.png"/>
              <view type="image" name="stick" info="stick" layout="center" filename="JoyStick.png"/></view>
            <view type="text" name="steering" x="900" y="520" width="340" height="30"/>)";
}

// A message is one paragraph of two pieces, of which the first can be tapped as a link. The link's
// function copies the number but refers to the screen, so the screen has to outlive the chat that
// holds the message.
RichItemPtr message(WidgetScreen& screen, int number) {
  auto paragraph = std::make_shared<RichParagraph>();
  paragraph->add(TextPiece{fmt::format("Player {} ", number), {"", 20, amber}},
                 [&screen, number] { logInfo("link {} on {}", number, screen.name()); });
  paragraph->add(TextPiece{"holds the bridge and asks for help from anyone who is near.", {"", 20, ink}});
  auto item = std::make_shared<RichItem>();
  item->paddingTop = 6;
  item->add(paragraph);
  return item;
}

void prepareLists(WidgetScreen& screen, UIView& page) {
  auto& list = page.at<UIScrollBar2D>("list");
  // The size is set before rows are added. 470 units show about eight rows of 56, and the others
  // are reached by scrolling.
  list.init(400, 470);
  // Decoded once and lent to the list under the name "row", which the thousand rows then use as
  // their filename. The file has to be there, as its content is used directly.
  auto frame = decodePicture(
      *Files::instance()->read(Folder::Application, "assets/baseui/dialog/Dialog_NoButton_BackGround.png"));
  list.addResource("row", std::move(frame));
  for (int i = 0; i < 1000; ++i) {
    auto row = make<UIButton2D>();
    // The row gets its parent before its layout is read, because the picture "row" was lent to the
    // list and not to the row itself.
    row->setParent(list.content());
    // Rows start 56 units apart and their picture is 52 high, which leaves a gap of 4. Row 999
    // starts at 55944. The XML goes through the same factory as whole pages, with the row as the
    // root.
    UIViewFactory::instace().loadFromXml(*row, parseXml(fmt::format(
                                                   R"(<view name="row{0}" y="{1}" width="400" height="56">
          <view type="image2d" name="back" width="396" height="52" sliceL="20" sliceR="20" sliceT="16" sliceB="16" filename="row"/>
          <view type="text" name="title" x="14" width="250" height="52"/><view type="text" name="score" x="270" width="110" height="52"/></view>)",
                                                   i, i * 56)));
    // The callback is named here, since the row's XML carries none. onTap is looked up in the
    // handlers of the screen, like the names in the layouts.
    row->haveCallbackFuncs = false;
    row->callbackFuncName = "onTap";
    row->at<UIText>("title").setText(styled(fmt::format("Commander {}", i + 1)));
    // Falls by 37 from row to row, from 90000 to 53037 in the last, so a wrong order would be seen
    // at once.
    row->at<UIText>("score").setText(styled(std::to_string(90000 - 37 * i), 22, amber, "right"));
    list.addList(row);
  }

  auto chat = std::make_shared<RichList>();
  // Numbers 0 to 39. The later ones start at 101, so a link in the log tells whether its message
  // was there from the start.
  for (int i = 0; i < 40; ++i) chat->add(message(screen, i));
  auto& area = page.at<UITextArea2D>("chat");
  area.init(380, 470, chat);

  auto& input = page.at<UIInputText>("field/input");
  input.setDefaultTextFormat({"", 24, ink});
  // Set on the text field inside the widget, which limits what can be typed in.
  input.textField().maxChars = 20;
  page.at<UISlider2D>("volume/slider").setPercent(0.6);

  auto& joystick = page.at<UIJoystick>("joystick");
  auto& steering = page.at<UIText>("steering");
  // chat is captured by copy, because the local pointer ends with this function and the messages
  // must live on. The others are references to views of the page, which stay valid until open
  // clears onTick. The steering text follows the stick in every frame, ahead of the early return.
  screen.onTick = [&, chat, last = 0](double seconds) mutable {
    steering.setText(
        styled(fmt::format("{:.0f} {:.0f}", joystick.joystickX(), joystick.joystickY()), 20, ink, "center"));
    // Whole seconds divided by 3 change every three seconds: 5 gives 1 and 6 gives 2. As last
    // starts at 0, the first new message, number 101, comes after three seconds.
    if (static_cast<int>(seconds) / 3 == last) return;
    last = static_cast<int>(seconds) / 3;
    chat->insert(0, message(screen, 100 + last));
    // The list of messages has changed behind the widget's back, so the area has to be told to
    // show it anew.
    area.updateText();
  };
}

// The order here is the order of the tabs. A new page needs a row with its name, layout and
// prepare, and open then finds it by that name.
constexpr WidgetPage pages[] = {
    {"buttons", buttonsLayout, prepareButtons}, {"images", imagesLayout, prepareImages},
    {"texts", textsLayout, prepareTexts},       {"rows", rowsLayout, prepareRows},
    {"lists", listsLayout, prepareLists},
};

// The pictures of "image2d" are named by their files below assets/baseui.
void lendPictures(UIView& screen, const XmlNode& element) {
  auto& name = element.get("filename");
  // Icons are left out, as their filenames already carry an ending and don't follow this rule.
  // Elements without a filename have nothing to lend.
  if (element.get("type") == "image2d" && !name.empty() && element.get("isicon").empty()) {
    auto bytes = Files::instance()->read(Folder::Application, fmt::format("assets/baseui/{}.png", name));
    // A picture that can't be read is passed over in silence, and the page opens without it.
    if (bytes) screen.addResource(name, decodePicture(*bytes));
  }
  // Pictures also sit inside buttons, masks' parents and sliders, so the whole tree is walked.
  for (auto& child : element.children) lendPictures(screen, *child);
}

}  // namespace

std::span<const WidgetPage> widgetPages() { return pages; }

// Takes the name of a page in the table; the result of the search is used directly, so no other
// name may be passed. It serves for the first page as well as for a change by tab.
void WidgetScreen::open(std::string_view name) {
  auto& page = *std::find_if(std::begin(pages), std::end(pages), [&](auto& one) { return one.name == name; });
  // Cleared before the old page goes, because the function there holds references to its views.
  // Pages without one of their own then stay without.
  onTick = nullptr;
  seconds_ = 0;
  if (auto* old = child("page")) old->removeFromParent(true);
  // Asked after the old page has been removed: on the first call there is nothing, and later the
  // tabs are still there. It decides whether the tabs are created too.
  const bool isFirst = children().empty();
  std::string tabs;
  for (size_t i = 0; isFirst && i < std::size(pages); ++i) {
    // Tabs stand 214 units apart: the fifth starts at 896 and ends at 1097. param1 carries the
    // page's name to onTab, and the name with "tab_" in front is how the focus is set below.
    tabs += fmt::format(R"(<view type="button" name="tab_{0}" layout="westsouth" x="{1}" y="8" width="201" height="72"
        callback="onTab" param1="{0}"><view type="image" name="default" mode="default" width="201" height="72"
          filename="Bottom_Button_BackGround.png"/><view type="image" name="focused" mode="focused" width="201"
          height="72" filename="Bottom_Button_Focus.png"/><view type="text" name="text" width="201" height="48"
          text="{0}" ltSize="T26" ltColor="COLOR_WHITE" ltAlign="ALIGN_CENTER"/></view>)",
                        pages[i].name, 40 + i * 214);
  }
  auto views = fmt::format(R"(<view type="vector" name="page" width="1280" height="620">{}</view>)", page.layout());
  auto layout = parseXml(fmt::format(R"(<view name="widgets" fullscreen="true">{}{}</view>)", views, tabs));
  // A mistake in a layout is one in the program, hence a logic_error. The old page has already
  // gone by then.
  if (!layout) throw std::logic_error(fmt::format("The page {} is no XML", name));
  // Has to come before the views are created, so that their pictures are found under the names in
  // the layout.
  lendPictures(*this, *layout);
  if (isFirst) {
    // The whole layout, page and tabs, is loaded into the screen itself.
    UIViewFactory::instace().loadFromXml(*this, layout);
  } else {
    auto root = make<UIViewContainer>();
    root->setParent(this);
    // The page is the first child because views stands before tabs in the format above. Swapping
    // the two would load a tab in its place.
    UIViewFactory::instace().loadFromXml(*root, layout->children.front());
    addChild(root);
  }
  // Exactly one tab is focused, as the names in the table differ. The others are reset in the same
  // pass.
  for (auto& one : pages) at<UIButton>(fmt::format("tab_{}", one.name)).setFocused(one.name == name);
  // Comes last, as prepare looks up the views by name and may set onTick anew.
  page.prepare(*this, at("page"));
}

// Passes on the total since open and not the step between frames, so that a page can derive its
// state from the time alone.
void WidgetScreen::tick(double seconds) {
  seconds_ += seconds;
  if (onTick) onTick(seconds_);
}

// Connects the names used as callback in the layouts with methods. The table is built on the first
// call and shared by all screens of this class.
const Handlers& WidgetScreen::handlers() const {
  static const Handlers table{{"onTap", &WidgetScreen::onTap}, {"onTab", &WidgetScreen::onTab}};
  return table;
}

void WidgetScreen::onTap(UIView* widget) { logInfo("tap {}", widget->name()); }
// Makes a string of its own from the parameter, which lives until open has finished with the name.
void WidgetScreen::onTab(UIView* tab) { open(std::string(paramAs<std::string>(tab->param1))); }

}  // namespace karvo
