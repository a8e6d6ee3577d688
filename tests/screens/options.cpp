// The options: what they change, and what of it is kept.
#include "engine/resource/LocalData.h"
#include "engine/sound/SoundController.h"
#include "lobby/account/RoleManager.h"
#include "lobby/game/LobbySession.h"
#include "screens/options/LanguagePage.h"
#include "screens/options/NewsPage.h"
#include "screens/options/OptionUIBase.h"
#include "screens/options/SoundPage.h"
#include "tests/screens/Screens.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIScrollBar2D.h"
#include "ui/widgets/UISlider.h"

namespace karvo {
namespace {

using testing::Contains;
using testing::HasSubstr;

// Fixture for the option pages. A test opens the frame, picks a page in it, works its controls by
// calling the handlers directly, and then looks at the views, at the strings in LocalData and at
// the messages sent.
class Options : public Screens {
 protected:
  // The first settle() brings up the frame, since screen() needs its instance, and the second one
  // the page inside it. The cast to a reference throws std::bad_cast when another kind of page is
  // up, so a wrong page ends the test here. A test that names no type gets the common base.
  template <class Page = OptionViewItem>
  Page& open(uint32_t page) {
    lobbyUI->enterOptionUI(page);
    settle();
    screen().enterItemView(page);
    settle();
    return dynamic_cast<Page&>(*screen().itemView());
  }
  static OptionUIBase& screen() { return *OptionUIBase::instance(); }
  // The count is unsigned: a group without even the picture would give a huge number, not -1.
  static size_t shownPages() { return screen().at("group").children().size() - 1; }  // beside the frame's picture
};

TEST_F(Options, ShowOnePageAtATime) {
  lobbyUI->enterOptionUI(OptionViewItem::LANGUAGE_VIEW);
  settle();
  EXPECT_EQ(screen().viewMode(), OptionViewItem::LANGUAGE_VIEW);
  // The second tap comes before the first page has its pictures.
  screen().enterItemView(OptionViewItem::NEWS_VIEW);
  // Nothing settles between the two calls, so the news are still loading when the music is asked
  // for. The last call has to win, and the count of 1 below shows that the news page was not added
  // to the group later.
  screen().enterItemView(OptionViewItem::MUSIC_VIEW);
  settle();
  EXPECT_TRUE(dynamic_cast<SoundPage*>(screen().itemView()));
  EXPECT_EQ(shownPages(), 1u);
  // A page number that cannot be shown must leave the current page and its mode as they are.
  screen().enterItemView(5);
  EXPECT_EQ(screen().viewMode(), OptionViewItem::MUSIC_VIEW);

  // They lead to tabs that are hidden here: whoever sees the options has seen all there is.
  LobbySession::instance().needShowOptionNewsPrompt = LobbySession::instance().needShowOptionUserInfoPrompt = true;
  // One frame is enough for the screen to take both flags back; the marks themselves stay hidden.
  frames(1);
  for (const char* mark : {"news_prompt", "userinfo_prompt"}) {
    EXPECT_FALSE(screen().at(fmt::format("tab_buttons/{}", mark)).visible()) << mark;
  }
  EXPECT_FALSE(LobbySession::instance().needShowOptionNewsPrompt);
  EXPECT_FALSE(LobbySession::instance().needShowOptionUserInfoPrompt);
  // It must not show itself on a screen that is gone.
  lobbyUI->enterMainUI();
  settle();
  // instance() also tells whether the options are open, so it has to be null once the main screen
  // has taken over.
  EXPECT_EQ(OptionUIBase::instance(), nullptr);
}

TEST_F(Options, KeepEachVolume) {
  auto& controller = SoundController::createInstance();
  auto& page = open<SoundPage>(OptionViewItem::MUSIC_VIEW);
  auto& slider = page.at<UISlider2D>("music_slider");
  // Whole percents from 100 down to 1 must come back as the same text: 57 is saved as "0.57", and
  // a slider that returned 0.5700000000000001 would fail. Zero is left out, because it also means
  // silence and is tried below.
  for (int percent = 100; percent > 0; --percent) {
    slider.setPercent(percent / 100.0);
    page.Music_SliderButtonReleased();
    ASSERT_EQ(LocalData::loadString("MUSIC_VOLUME"), fmt::format("{}", percent / 100.0));
  }
  // The order matters: 0.57 is released first, so that it is the last volume heard before the
  // slider goes to 0. The click on the music button has to bring back that one, not the 0.
  slider.setPercent(0.57);
  page.Music_SliderButtonReleased();
  slider.setPercent(0);
  page.Music_SliderButtonReleased();
  // Mind the sense of the value: 0 is silence and 1 is sound, both in the controller and in the
  // saved string.
  EXPECT_EQ(controller.MUSIC_MUTE(), 0);
  EXPECT_EQ(LocalData::loadString("MUSIC_MUTE"), "0");
  page.onMusicClicked();
  EXPECT_EQ(controller.MUSIC_MUTE(), 1);
  EXPECT_NEAR(slider.percent(), 0.57, 1e-9) << "the volume before the silence";

  page.onEffectClicked();
  // This switch is saved as the word "true", unlike the mute above, which is a digit.
  EXPECT_EQ(LocalData::loadString("LOW_PERFORMANCE_DEVICE"), "true");
}

TEST_F(Options, ChangeTheLanguageOnlyWithItsTexts) {
  // Rows are numbered among the supported languages only: "en" is button 0, "yy" is 1 and "ko" is
  // 2. "xx" gets none, so there is no button 3.
  table("language_list", R"([{"code": "en", "local_name": "English", "is_support": 1},
    {"code": "xx", "local_name": "Nowhere", "is_support": 0}, {"code": "yy", "local_name": "Lost", "is_support": 1},
    {"code": "ko", "local_name": "한국어", "is_support": 1}])");
  LTOption::setCurrentLanguageCode("en");
  auto& page = open<LanguagePage>(OptionViewItem::LANGUAGE_VIEW);
  const auto& rows = page.at("content_group/content");
  EXPECT_EQ(rows.child("language_button_3"), nullptr);
  EXPECT_EQ(rows.at("language_button_2").y() - rows.at("language_button_1").y(), 48)
      << "what is not offered leaves a gap";
  EXPECT_TRUE(rows.at("language_button_0/text_focused").visible());
  // A tap only selects the row; the language changes on confirmation, and settle() gives its texts
  // time to load.
  const auto choose = [&](const char* row) {
    page.setLanguageButtonClicked(rows.at<UIButton2D>(row));
    page.onConfirmClicked();
    settle();
  };
  // Reading the sent messages also empties the list, so what is found further down belongs to the
  // choices made here.
  sent();
  choose("language_button_1");
  EXPECT_EQ(LTOption::getCurrentLanguageCode(), "en") << "there are no texts for the other one";
  // The refused language must not be saved either, or the next start would ask for texts that do
  // not exist.
  EXPECT_EQ(LocalData::loadString(LocalData::LANGUAGE_CODE), "");

  choose("language_button_2");
  EXPECT_EQ(LocalData::loadString(LocalData::LANGUAGE_CODE), "ko");
  EXPECT_THAT(sent(), Contains(HasSubstr("Set_Language")));
  EXPECT_EQ(LTString("OPTION_LANGUAGE_TITLE"), "언어");
  // The open screen has to take over the new texts without being left: its button is translated
  // and the language page is still the one in view.
  EXPECT_EQ(screen().at<UIText>("personal_bar/language_button/text").text(), "언어");
  EXPECT_EQ(screen().viewMode(), OptionViewItem::LANGUAGE_VIEW);
  EXPECT_TRUE(top().parent());
}

TEST_F(Options, OfferToSignOutWhileSomebodyIsSignedIn) {
  configuration().isAndroidDevice = true;
  auto& roles = RoleManager::instance();
  roles.localGameCenterID = "G1";
  for (const bool isSignedIn : {true, false}) {
    // The ID stays the same in both rounds, so the flag alone decides how the button looks. It is
    // set before the page opens, and the page is opened anew for each value.
    roles.isGameCenterAuthenticated = isSignedIn;
    auto& page = open(OptionViewItem::USERINFO_VIEW);
    EXPECT_EQ(page.at<UIButton2D>("gamecenter_view/google_btn").isDefault(), isSignedIn);
  }
}

TEST_F(Options, NewsOpenAndCloseTheirRows) {
  push<XMO_Update_Info>(R"({"infos": [{"ver": "9.9", "description": "a"}, {"ver": "1.0", "description": "b"}]})");
  frames(2);
  auto& page = open<OptionViewItemNews>(OptionViewItem::NEWS_VIEW);
  const auto& rows = page.at("content_group/content");
  EXPECT_TRUE(rows.at("download_btn").visible()) << "this is not the version of the news";
  // Both texts start unfolded, so this is the lower position of the second row.
  const double opened = rows.at("news_btn_1").y();
  page.onNewsTextClicked(&rows.at<UIButton2D>("news_btn_0/news_btn"));
  const auto& text = rows.at<UIText>("news_btn_0/content_text");
  EXPECT_FALSE(text.visible());
  // Folding the first text moves the second row up by the height of the text and 20 more: a text
  // 60 high would move it by 80.
  EXPECT_NEAR(opened - rows.at("news_btn_1").y(), text.textHeight() + 20, 0.5);
  page.onNewsTextClicked(&rows.at<UIButton2D>("news_btn_0/news_btn"));
  // Compared exactly, so that folding and unfolding cannot shift the rows little by little.
  EXPECT_EQ(rows.at("news_btn_1").y(), opened);

  // Without any, the page is just empty.
  LobbySession::instance().updateInfos = nullptr;
  EXPECT_NO_THROW(open(OptionViewItem::NEWS_VIEW));
}

}  // namespace
}  // namespace karvo
