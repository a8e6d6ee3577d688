#pragma once

#include <vector>

#include "screens/options/OptionViewItem.h"

namespace karvo {

class UIButton2D;
class UIScrollBar2D;

// What is new in each version, and the way to the newest.
class OptionViewItemNews : public OptionViewItem {
 public:
  explicit OptionViewItemNews(OptionUIBase& optionView);
  const Handlers& handlers() const override;

  void onNewsTextClicked(UIButton2D* title);
  void onDownloadButtonClicked();

 private:
  void addRows(const std::shared_ptr<XmlNode>& layout) override;
  void setDefault() override;
  void setNewsTextClicked(size_t row);  // opens or closes it
  void writeTitle(size_t row, const char* colour);

  std::vector<UIView*> news_buttons_;
  UIScrollBar2D* scrollbar_ = nullptr;
};

}  // namespace karvo
