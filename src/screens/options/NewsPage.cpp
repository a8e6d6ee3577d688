/*
 * Builds the page of version notes: a scrolling column with one row for each note the session
 * holds, and a button to the app store that is hidden when the first note's version is the
 * client's own. addRows puts numbered rows into the layout; setDefault finds them by the same
 * numbers, writes their texts and toggles the first. From there a click toggles one row and shifts
 * those beneath it. The notes are read from the session at each use, while the row views are
 * collected once.
 */
#include "screens/options/NewsPage.h"

#include <algorithm>

#include "base/Configuration.h"
#include "engine/resource/LT.h"
#include "lobby/game/LobbySession.h"
#include "net/packet/Social.h"
#include "screens/frame/Fitting.h"
#include "ui/Layout.h"
#include "ui/UIViewManager.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIScrollBar2D.h"

namespace karvo {

namespace {

constexpr const char* pictures[] = {"Bg_Line",       "News_Download_Button", "News_Download_Button_Pressed",
                                    "News_Title_Bg", "News_Title_Open_Icon", "News_Title_Close_Icon"};

// Falls back to a static empty list while there is no message, so callers can loop without a null
// check. The reference points into the session's message: don't keep it across a change of that
// message.
const std::vector<XMO_Update_Info_infos_info>& notes() {
  static const std::vector<XMO_Update_Info_infos_info> none;
  const auto& message = LobbySession::instance().updateInfos;
  return message ? message->infos : none;
}

}  // namespace

OptionViewItemNews::OptionViewItemNews(OptionUIBase& optionView)
    : OptionViewItem(optionView, {"news_item", pictures}) {}

const Handlers& OptionViewItemNews::handlers() const {
  static const Handlers table{{"onNewsTextClicked", &OptionViewItemNews::onNewsTextClicked},
                              {"onDownloadButtonClicked", &OptionViewItemNews::onDownloadButtonClicked}};
  return table;
}

void OptionViewItemNews::addRows(const Xml& layout) {
  for (size_t i = 0; i < notes().size(); ++i) {
    const auto row = getTemplate(layout, "news_text_button");
    // The number ties the row to its note, and setDefault looks for the same name. With 36 * i +
    // 12 the rows start at 12, 48, 84.
    row->set("name", "news_btn_" + std::to_string(i));
    row->set("y", std::to_string(36 * i + 12));
    addTemplate(row, layout, "content");
  }
  addTemplates(getTemplates(layout, "news_download_button"), layout, "content");
}

void OptionViewItemNews::setDefault() {
  constexpr double gap = 9;
  scrollbar_ = &at<UIScrollBar2D>("content_group");
  auto& content = scrollbar_->at("content");
  for (size_t i = 0; i < notes().size(); ++i) {
    auto& row = content.at("news_btn_" + std::to_string(i));
    row.param1 = i;
    news_buttons_.push_back(&row);
    writeTitle(i, LTOption::COLOR_595d4a);
    auto& text = row.at<UIText>("content_text");
    text.setText(joined(
        {LT(LTString("NEWS_CONTENT_TITLE"), LTOption::T22, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT}),
         LT(LTString(notes()[i].description), LTOption::T20, {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT})}));
    row.at("bottom_line").setY(text.y() + text.textHeight() + gap);
  }
  auto& download = content.at<UIButton2D>("download_btn");
  auto& tips = content.at<UIText>("tips_text");
  download.at<UIText>("text").setText(LT(LTString("NEWS_DOWNLOAD"), LTOption::T22, LTOption::COLOR_BROWNGREEN));
  if (!notes().empty()) {
    // Compares just the first note, so the list has to begin with the newest version. Without
    // notes, the button's visibility and the tips stay as the layout has them.
    const bool isNewest = notes().front().ver == configuration().clientVersion;
    download.setVisible(!isNewest);
    if (isNewest) tips.setText(LT(LTString("NEW_VERSION_ALREADY"), LTOption::T20, LTOption::COLOR_APRICOT));
  }
  scrollbar_->init(width, parentHeight());
  if (!news_buttons_.empty()) setNewsTextClicked(0);
}

void OptionViewItemNews::writeTitle(size_t row, const char* colour) {
  news_buttons_[row]
      ->at<UIText>("title_text")
      .setText(LT(LTString("VERSION_TEXT") + ": v" + notes()[row].ver, LTOption::T22, {colour, LTOption::ALIGN_LEFT}));
}

void OptionViewItemNews::setNewsTextClicked(size_t index) {
  // Both sizes count: the rows were made once, but the notes are read anew and may have become
  // fewer.
  if (index >= news_buttons_.size() || index >= notes().size()) return;
  auto& row = *news_buttons_[index];
  auto& text = row.at<UIText>("content_text");
  const bool opens = !text.visible();
  // A text 100 high moves the rows beneath by 120 design units, down on opening and back up on
  // closing. The content's height changes by the same amount, so the scroll range keeps up.
  const double moved = row.getAdaptY(text.textHeight() + 20) * (opens ? 1 : -1);
  for (size_t i = index + 1; i < news_buttons_.size(); ++i) news_buttons_[i]->setY(news_buttons_[i]->y() + moved);
  writeTitle(index, opens ? LTOption::COLOR_APRICOT : LTOption::COLOR_595d4a);
  row.at<UIImage2D>("title_icon").setFileName(opens ? "News_Title_Open_Icon" : "News_Title_Close_Icon");
  row.at("bottom_line").setVisible(opens);
  text.setVisible(opens);
  auto& content = *scrollbar_->content();
  content.setHeight(content.height() + moved);
  scrollbar_->initListRect();
}

void OptionViewItemNews::onNewsTextClicked(UIButton2D* title) {
  if (!title || scrollbar_->dragHappened()) return;
  UIViewManager::instance()->playSound(title->soundname);
  // The title is a child of its row, and the row carries the index that setDefault stored.
  setNewsTextClicked(paramAs<size_t>(title->parent()->param1));
}

void OptionViewItemNews::onDownloadButtonClicked() { LobbySession::updateGameInAppStore(); }

}  // namespace karvo
