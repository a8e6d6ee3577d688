#pragma once

#include <memory>

#include "media/text/TextField.h"
#include "ui/UIView.h"

namespace karvo {

// A line that the player types ("inputtext"). Screens read and write its `textField`.
class UIInputText : public UIView {
 public:
  UIInputText();
  ~UIInputText() override;

  TextField& textField() const { return *field_; }
  // A regular expression that the whole text must match; what the player types against it is taken back. Empty: none.
  std::string inputLimitReg;
  void setdisable() { field_->setEditable(false); }
  void setdefault() { field_->setEditable(true); }
  void setDefaultTextFormat(TextFormat format) { field_->setFormat(std::move(format)); }

  void setFromXml(const XmlNode& layout) override;
  void addToParent(UIView* parent) override;
  void removeFromParent(bool needDispose = false) override;
  void update(double seconds) override;
  void updatePrimitive() override;

 private:
  void onChange();

  std::shared_ptr<TextField> field_;
  std::string accepted_;  // the text before the player's change
  Handle changed_;
};

}  // namespace karvo
