#pragma once

#include <optional>
#include <string>
#include <vector>

#include "ui/UIViewContainer.h"
#include "ui/display/UIText.h"

namespace karvo {

class UIImage;

// Shows each new text for a moment, then fades it out ("textfade").
class UITextFade : public UIText {
 public:
  bool isDisable = false;  // new texts stay hidden

  void setText(const std::string& text) override;
  void setText(const StyledText& run) override;
  void update(double seconds) override;

 private:
  void show();
};

// A stack of such messages, the newest below ("textcontainer"). Messages with a key stay until they are removed.
class UITextContainer : public UIViewContainer {
 public:
  void addText(const StyledText& run, const std::string& key = {});
  void removeText(const std::string& key);
  void setBackGround(const std::string& fileName);

  void setFromXml(const XmlNode& layout) override;
  void update(double seconds) override;
  void dispose() override;

 private:
  using Line = std::shared_ptr<UIText>;
  static bool isMarked(const UIText& line);
  size_t countMarked() const;
  // Null where messages that stay fill the stack.
  Line takeLine();
  void showFirst(bool isShown);
  void stack();

  std::vector<Line> lines_;  // the oldest first
  std::vector<Line> spare_;
  std::shared_ptr<UIImage> background_;
  size_t maxLines_ = 1;
  std::string align_;
  std::optional<GlowFilter> outline_;  // of each line
  double showtime_ = 0.8;
};

}  // namespace karvo
