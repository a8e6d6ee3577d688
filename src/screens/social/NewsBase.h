#pragma once

#include <functional>
#include <memory>

#include "base/Handle.h"
#include "screens/social/News.h"
#include "screens/social/NewsList.h"

namespace karvo {

class ByteArrayLoader;

// A line of the chat: who says it, what, and when; under a question the buttons that answer it. What a tap does is
// bound to values, as the line may go while a finger lies on it.
class NewsBase : public NewsRow {
 public:
  // Each change is told to the list that will hold the row.
  NewsBase(News news, NewsList& list);

  RichItemPtr item() const override { return item_; }
  void showDividingLine(bool isShown) override;
  void showTitle(bool isShown) override;
  void showFlag(bool isShown) override;
  void showAnswers(bool isShown) override;

 private:
  std::string side() const { return news_.isOwn() ? "right" : "left"; }
  void write();
  void showPicture(const ByteArrayLoader& arrived);

  News news_;
  NewsList& list_;
  RichItemPtr item_ = std::make_shared<RichItem>();
  RichParagraphPtr title_, text_, time_;
  DisplayPtr flag_;
  std::shared_ptr<ByteArrayLoader> loader_;
  Handle loading_;
  std::shared_ptr<bool> life_ = std::make_shared<bool>();  // a picture from the network may come when the row is gone
};

}  // namespace karvo
