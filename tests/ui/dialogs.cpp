/*
 * Checks the dialogs that the view manager creates: how they are answered, laid out, titled and
 * closed. A test opens one by mode, lets its files arrive and then uses keys, taps or the buttons
 * directly. The two callbacks write 'y' or 'n' into one string, so that string shows both which
 * answer came and how often.
 */
#include "engine/resource/StaticDataMapping.h"
#include "media/display/DisplayNode.h"
#include "media/text/TextLine.h"
#include "system/Json.h"
#include "tests/ui/Fixture.h"
#include "ui/dialogs/DialogUIBase.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"

namespace karvo {
namespace {

class DialogTest : public UITest {
 protected:
  // The content serves as the key of the dialog and as its text, which is why tests about titles
  // or the quit question pass a keyword here. On return the files have been delivered, so the
  // views inside can be reached.
  std::shared_ptr<DialogUIBase> open(uint32_t mode, const std::string& content, uint32_t style = 1,
                                     const DialogExtras& extras = {}) {
    auto dialog = manager->createDialog(
        content, mode, "", content, style, [this] { answers += 'y'; }, [this] { answers += 'n'; }, extras);
    settle();
    return dialog;
  }

  std::string answers;
};

TEST_F(DialogTest, TheBackKeyAndATouchOutsideAnswerByMode) {
  using D = DialogUIBase;
  struct Case {
    uint32_t mode;
    char back;
    const char* sound;
  };
  const Case cases[] = {
      {D::ALERT_MODE, 'y', "attention"},
      {D::DIALOG_YES_MODE, 'n', "attention_not_alert"},
      {D::DIALOG_NO_MODE, 'n', "attention_not_alert"},
      {D::SERVER_BONUS_MODE, 'y', "attention_not_alert"},
      {D::CHANGE_ACCOUNT_MODE, 'n', "attention_not_alert"},
  };
  // Each mode is opened twice, closed once by the back key and once by a touch in the corner, so
  // the same letter has to come twice.
  for (auto& one : cases) {
    sounds.clear();
    auto dialog = open(one.mode, "text");
    EXPECT_EQ(sounds, std::vector<std::string>{one.sound});
    key(Key::Escape);
    EXPECT_TRUE(dialog->disposed());
    open(one.mode, "text");
    frame(0.5);
    tap(2, 2);
    EXPECT_EQ(answers, std::string(2, one.back)) << one.mode;
    answers.clear();
    EXPECT_TRUE(manager->dialogViews().empty());
  }
  // There is no mode 4, and the exception has to come out of opening the dialog.
  EXPECT_THROW(open(4, "text"), std::invalid_argument);
}

TEST_F(DialogTest, ButtonsAnswerAfterTheDialogHasLeft) {
  bool wasGone = false;
  // The callback looks for open dialogs at the moment it is called, which shows that the dialog is
  // taken away first and the answer given afterwards.
  auto dialog = manager->createDialog("q", 3, "", "text", 0, [&] { wasGone = manager->dialogViews().empty(); });
  settle();
  auto& yes = dialog->at<UIButton2D>("yes");
  EXPECT_EQ(dialog->at<UIImage2D>("yes/default").imagename(), "Dialog_NoButton_BackGround")
      << "only the looks are swapped";
  yes.onButtonClicked();
  EXPECT_TRUE(wasGone);

  // This mode answers without closing: the button and the back key each add a 'y', and the dialog
  // is still there.
  auto stays = open(DialogUIBase::NO_CLOSE_MODE, "text");
  stays->at<UIButton2D>("yes").onButtonClicked();
  key(Key::Escape);
  EXPECT_EQ(answers, "yy");
  EXPECT_FALSE(stays->disposed());
}

TEST_F(DialogTest, AppearsAtOnceWhereItsPicturesAreKept) {
  DialogUIBase::preloadResource();
  settle();
  // There is no settle() in between, so "yes" can only be found if the dialog was built during the
  // call.
  EXPECT_TRUE(manager->createDialog("q", DialogUIBase::ALERT_MODE, "", "text")->child("yes"));
}

TEST_F(DialogTest, TheBoxFitsItsLinesAndTheyStandInItsMiddle) {
  struct Case {
    int lines;
    const char* background;
    double buttons;
  };
  // Up to three lines fit the smallest box, four need the middle one, and from five on it is the
  // big one. The last number is where the buttons begin.
  const Case cases[] = {{1, "background_mini", 300},  {2, "background_mini", 300}, {3, "background_mini", 300},
                        {4, "background_small", 360}, {5, "background_big", 410},  {7, "background_big", 410}};
  for (auto& one : cases) {
    std::string text = "line";
    for (int i = 1; i < one.lines; ++i) text += "\nline";
    // Odd line counts use style 1 and even ones style 0; only style 1 shows the "gril" view, as
    // checked at the end of the loop.
    auto dialog = open(1, text, one.lines % 2);
    for (auto* name : {"background_mini", "background_small", "background_big"}) {
      EXPECT_EQ(dialog->at(name).visible(), std::string_view(name) == one.background) << one.lines;
    }
    EXPECT_EQ(dialog->at("yes").y(), one.buttons) << one.lines;
    constexpr double titleEnd = 158;
    auto& content = dialog->at<UIText>("content");
    // Equal space above and below means that the text is centred between title and buttons. A text
    // 42 high between 158 and 300 would begin at 208, with 50 on either side.
    const double above = content.y() - titleEnd, below = one.buttons - content.y() - content.textHeight();
    EXPECT_NEAR(above, below, 0.01) << one.lines;
    EXPECT_GT(above, 5) << one.lines;
    auto& box = dialog->at(one.background);
    EXPECT_NEAR(content.x() - box.x(), box.x() + box.width() - content.x() - content.textWidth(), 0.01) << one.lines;
    EXPECT_EQ(dialog->at("gril").visible(), one.lines % 2 == 1);
    manager->clear();
  }
}

TEST_F(DialogTest, OnlyDangersAskForAttention) {
  // The table is filled and the language chosen before the dictionary is set, so that the
  // dictionary can find the words.
  StaticDataMapping::instance()
      ->getDataMapping("string_en")
      ->fill(*parseJson(
          R"({"name": "string_en", "field": ["keyword", "en"],
          "data": [["SAVED_TITLE", "PICTURE SAVED"], ["DIALOG_TITLE", "ATTENTION"]]})"));
  LTOption::setCurrentLanguageCode("en");
  LTOption::setLTDictionary();
  // "SAVED" has a title of its own under "SAVED_TITLE"; "LOST" has none and falls back to
  // "DIALOG_TITLE".
  EXPECT_EQ(open(1, "SAVED")->at<UIText>("titletext").text(), "PICTURE SAVED");
  EXPECT_EQ(open(1, "LOST")->at<UIText>("titletext").text(), "ATTENTION");
}

TEST_F(DialogTest, ALongNoticeStaysReadable) {
  std::string text = "line";
  for (int i = 1; i < 12; ++i) text += "\nline";
  auto dialog = open(1, text);
  auto& lines = dialog->at<UIText>("content").container().children();
  ASSERT_EQ(lines.size(), 12u);
  const double step = lines[1]->y() - lines[0]->y();
  // Lines may move closer together, but by no more than a tenth of their height. The next check
  // limits the step from above: (420 - 188) / 12 is about 19.3 units.
  EXPECT_GE(step, 0.9 * dynamic_cast<TextLine&>(*lines[0]).textHeight());
  EXPECT_LE(188 + 12 * step, 420) << "the buttons begin at 410";
}

TEST_F(DialogTest, OnlyTheQuitQuestionClosesOnTheMenuKey) {
  configuration().isAndroidDevice = true;
  auto dialog = open(3, "text");
  key(Key::Menu);
  EXPECT_FALSE(dialog->disposed());
  // Mode and key are the same as before; the content alone makes the menu key close this one.
  dialog = open(3, "HUD_GAMEOUT");
  key(Key::Menu);
  EXPECT_TRUE(dialog->disposed());
  EXPECT_EQ(answers, "n");
}

TEST_F(DialogTest, TheEnergyDialogFollowsTheEnergy) {
  UIHooks::Energy energy{10, 10, 0, 0};
  auto& hooks = UIHooks::instance();
  hooks.energy = [&] { return energy; };
  hooks.showTime = [](double ms) { return std::to_string(static_cast<int>(ms / 1000)) + "s"; };
  auto dialog = open(DialogUIBase::ENERGY_MODE, "text");
  auto& yes = dialog->at<UIButton2D>("yes");
  EXPECT_TRUE(yes.isDisabled());
  // The disabled button is called directly, past all touch handling, and still must not answer.
  yes.onButtonClicked();
  EXPECT_EQ(answers, "");
  // The hook reads this variable by reference, so the dialog sees the new energy in the next frame
  // and enables its button.
  energy = {9, 10, 25, 61000};
  frame();
  EXPECT_FALSE(yes.isDisabled());
  yes.onButtonClicked();
  EXPECT_EQ(answers, "y");
}

}  // namespace
}  // namespace karvo
