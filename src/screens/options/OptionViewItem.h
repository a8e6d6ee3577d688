#pragma once

#include <memory>
#include <span>

#include "ui/UIViewContainer.h"

namespace karvo {

class OptionUIBase;
class UIText;

// A page of the options. It loads its pictures, builds its block of the pages' common layout, fills it, and hangs
// itself into the screen, which owns it.
class OptionViewItem : public UIViewContainer2D {
 public:
  static constexpr uint32_t MUSIC_VIEW = 0;
  static constexpr uint32_t LANGUAGE_VIEW = 1;
  static constexpr uint32_t USERINFO_VIEW = 2;
  static constexpr uint32_t NEWS_VIEW = 3;
  static constexpr uint32_t OHTERS_VIEW = 4;

  // It does not load yet.
  static std::shared_ptr<OptionViewItem> create(OptionUIBase& optionView, uint32_t viewMode);

  void startLoading() override;
  void onloadResourcesCompleted() override;

 protected:
  static constexpr double width = 906;  // design units, like all lengths here

  struct Page {
    const char* block;  // in the layout
    std::span<const char* const> pictures;
    bool isFull = false;  // down to the frame's edge
  };
  OptionViewItem(OptionUIBase& optionView, Page page) : optionView_(optionView), page_(page) {}

  // Appends what there is one of for each language, note or line.
  virtual void addRows(const std::shared_ptr<XmlNode>& /*layout*/) {}
  virtual void setDefault() = 0;

  OptionUIBase& optionView() const { return optionView_; }
  double parentHeight() const { return parentHeight_; }

 private:
  OptionUIBase& optionView_;
  const Page page_;
  double parentHeight_ = 0;
};

}  // namespace karvo
