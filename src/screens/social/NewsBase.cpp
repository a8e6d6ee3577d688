#include "screens/social/NewsBase.h"

#include <utility>

#include "engine/resource/ByteArrayLoader.h"
#include "lobby/GameTexts.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/game/Openers.h"
#include "media/Input.h"
#include "media/display/DisplayBitmap.h"
#include "screens/social/ChatUIBase.h"
#include "ui/UIViewManager.h"
#include "ui/display/TextContents.h"

namespace karvo {

namespace {

constexpr double titleHeight = 40;
constexpr double titleGap = 15, lineGap = 6;  // above a line with a name, and above one that follows another
constexpr double indent = 55;                 // as wide as the flag above
constexpr double flagWidth = 48, flagHeight = 36, flagGap = 7;
constexpr double buttonGap = 25;

// A picture in a text that answers to a finger.
class NewsButton : public DisplayBitmap {
 public:
  NewsButton(const char* normal, const char* pressed, std::function<void()> tapped)
      : DisplayBitmap(ChatUIBase::picture(normal)),
        normal_(picture()),
        pressed_(ChatUIBase::picture(pressed)),
        tapped_(std::move(tapped)) {}

  bool handlePointer(const PointerEvent& event, Point2D own) override {
    if (event.phase == PointerPhase::Move) return true;
    setPicture(event.phase == PointerPhase::Down ? pressed_ : normal_);
    // The answer may take this button away.
    if (const auto tapped = tapped_; event.phase == PointerPhase::Up && covers(own)) tapped();
    return true;
  }

 private:
  PicturePtr normal_, pressed_;
  std::function<void()> tapped_;
};

void add(RichParagraph& paragraph, const StyledText& text, const std::function<void()>& tapped = {}) {
  for (auto& item : textContent(text).items) paragraph.add(std::move(item), tapped);
}

std::function<void()> openerOf(uint32_t id, void (*open)(uint32_t)) {
  return [id, open] {
    if (!ChatUIBase::takesTap("statsButton")) return;
    UIViewManager::instance()->playSound("clicked");
    open(id);
  };
}

}  // namespace

NewsBase::NewsBase(News news, NewsList& list)
    : news_(std::move(news)), list_(list), text_(std::make_shared<RichParagraph>()) {
  item_->id = news_.id;
  item_->paddingTop = lineGap;
  item_->add(text_);
  // What nobody says begins at the edge.
  ParagraphStyle style{.align = side()};
  if (news_.senderId != 0) (news_.isOwn() ? style.paddingRight : style.paddingLeft) = indent;
  text_->setStyle(style);
  write();
}

void NewsBase::write() {
  text_->clear();
  add(*text_, news_.text);
  if (news_.canAnswer) {
    text_->add(TextPiece{"\n", {}});
    const auto button = [this](const char* normal, const char* pressed, const std::function<void()>& tapped,
                               double gap) {
      const auto picture = std::make_shared<NewsButton>(normal, pressed, tapped);
      text_->add(
          TextPicture{.graphic = picture, .width = picture->width(), .height = picture->height(), .paddingLeft = gap});
    };
    button("Diffuse_Button_BackGround", "Diffuse_Button_Press", news_.refuse, 0);
    button("Allow_Button_BackGround", "Allow_Button_Press", news_.accept, buttonGap);
  }
  list_.hasChanged = true;
}

void NewsBase::showAnswers(bool isShown) {
  // An invitation is everybody's.
  if (!news_.accept || news_.id.empty() || news_.canAnswer == isShown) return;
  news_.canAnswer = isShown;
  write();
}

void NewsBase::showDividingLine(bool isShown) {
  if (isShown == (time_ != nullptr)) return;
  list_.hasChanged = true;
  if (!isShown) return item_->remove(std::exchange(time_, nullptr));
  time_ = std::make_shared<RichParagraph>();
  time_->setStyle({.align = "center"});
  add(*time_, LM(GameTexts::getTimeStringByString(news_.time), news_.timeStyle, LTOption::COLOR_WHITE));
  item_->add(time_);
}

// ---- Who says it

void NewsBase::showTitle(bool isShown) {
  if (news_.senderId == 0 || isShown == (title_ != nullptr)) return;
  list_.hasChanged = true;
  item_->paddingTop = isShown ? titleGap : lineGap;
  if (!isShown) {
    showFlag(false);
    return item_->remove(std::exchange(title_, nullptr));
  }
  title_ = std::make_shared<RichParagraph>();
  title_->setStyle({.align = side(), .lineHeight = titleHeight});
  const auto name = [&](const std::string& text, const char* colour) {
    return LM(text, LTOption::T26, {colour, LTOption::FONT_MIX});
  };
  if (!news_.clanName.empty()) {
    add(*title_, name("[" + news_.clanName + "] ", LTOption::COLOR_LIGHTYELLOW), openerOf(news_.clanId, openClan));
  }
  add(*title_, name(news_.senderName, LTOption::COLOR_LIGHTKHAKI), openerOf(news_.senderId, openPlayer));
  item_->insert(0, title_);
  showFlag(true);
}

void NewsBase::showFlag(bool isShown) {
  if (!isShown) {
    loading_ = {};
    loader_ = nullptr;
    if (!flag_) return;
    title_->removePicture(*std::exchange(flag_, nullptr));
    list_.hasChanged = true;
    return;
  }
  if (!title_ || loader_) return;
  const auto head = PlayerAccount::instance().headImageData(news_.senderCountry, news_.senderId);
  // The flag stands in for a friend's picture until that has come.
  const auto downloaded = [this, life = std::weak_ptr(life_)](ByteArrayLoader& picture) {
    if (!life.expired()) showPicture(picture);
  };
  loader_ = ByteArrayLoader::load(head.url, head.rurl, downloaded, true);
  if (!loader_) return;
  if (loader_->isComplete()) return showPicture(*loader_);
  loading_ = loader_->complete.add([this](ILoader&) { showPicture(*loader_); });
}

void NewsBase::showPicture(const ByteArrayLoader& arrived) {
  const auto* loaded = dynamic_cast<const BitmapDataLoader*>(&arrived);
  if (!title_ || !loaded || !loaded->picture()) return;
  if (flag_) title_->removePicture(*flag_);
  flag_ = std::make_shared<DisplayBitmap>(loaded->picture());
  const bool isAvatar = arrived.isFacebookIcon();
  const double width = isAvatar ? news_.avatarSide : flagWidth, height = isAvatar ? news_.avatarSide : flagHeight;
  flag_->setWidth(width);
  flag_->setHeight(height);
  TextPicture picture{.graphic = flag_, .width = width, .height = height};
  (news_.isOwn() ? picture.paddingLeft : picture.paddingRight) = flagGap;
  title_->insert(news_.isOwn() ? title_->parts().size() : 0, std::move(picture), openerOf(news_.senderId, openPlayer));
  list_.hasChanged = true;
}

}  // namespace karvo
