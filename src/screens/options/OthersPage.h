#pragma once

#include "screens/options/Credits.h"
#include "screens/options/OptionViewItem.h"

namespace karvo {

class UIScrollBar2D;

// What the game is, its legal pages, and the credits, which roll by themselves.
class OthersPage : public OptionViewItem {
 public:
  explicit OthersPage(OptionUIBase& optionView);
  void update(double seconds) override;
  const Handlers& handlers() const override;

  void onEula_Clicked();
  void onPrivicyPolicy_Clicked();
  void onTermsOfService_Clicked();

 private:
  void addRows(const std::shared_ptr<XmlNode>& layout) override;
  void setDefault() override;

  LegalPages pages_;
  UIScrollBar2D* scrollbar_ = nullptr;
};

}  // namespace karvo
