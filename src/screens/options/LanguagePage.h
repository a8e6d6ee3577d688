#pragma once

#include "screens/options/OptionViewItem.h"

namespace karvo {

class UIButton2D;
class UIScrollBar2D;

// The languages, each in its own. The one that is confirmed redraws the whole lobby.
class LanguagePage : public OptionViewItem {
 public:
  explicit LanguagePage(OptionUIBase& optionView);
  const Handlers& handlers() const override;

  void onLanguageButtonClicked(UIButton2D* row);
  void setLanguageButtonClicked(UIButton2D& row);
  void onConfirmClicked();

 private:
  void addRows(const std::shared_ptr<XmlNode>& layout) override;
  void setDefault() override;
  void showRow(const UIButton2D& row);

  UIScrollBar2D* scrollbar_ = nullptr;
  UIButton2D* selectedButton_ = nullptr;
};

}  // namespace karvo
