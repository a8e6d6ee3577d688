/*
 * Turns the text of the credits into rows in two steps: addRows puts a template into the layout
 * for each line with text, and write fills the views built from it. Between them, param1 carries
 * the line and param2 whether it is a heading. The addresses of the legal pages are put together
 * here too.
 */
#include "screens/options/Credits.h"

#include <sstream>

#include "base/Configuration.h"
#include "engine/resource/LT.h"
#include "ui/Layout.h"
#include "ui/UIView.h"
#include "ui/display/UIText.h"

namespace karvo {

void Credits::addRows(const Xml& layout) const {
  constexpr int top = 103;
  std::istringstream text(LTString("CREDIT_CONTENT"));
  bool isHeading = true;
  int count = 0;
  std::string line;
  // Empty lines count for the place but not for the name. With a distance of 35, a row after one
  // line and one gap is number 1, at 103 + 70 = 173.
  for (int place = 0; std::getline(text, line); ++place) {
    if (line.empty()) {
      isHeading = true;
      continue;
    }
    const auto view = getTemplate(layout, row);
    view->set("name", std::string(row) + "_" + std::to_string(count++));
    view->set("param1", line);
    view->set("param2", isHeading ? "true" : "false");
    view->set("y", std::to_string(top + distance * place));
    addTemplate(view, layout, parent);
    isHeading = false;
  }
}

void Credits::write(const UIView& rows) const {
  for (const auto& view : rows.children()) {
    const bool isHeading = UIView::paramAs<std::string>(view->param2) == "true";
    if (auto* behind = view->child("text_bg"); behind && !isHeading) behind->removeFromParent(true);
    view->at<UIText>("titletext")
        .setText(LT(UIView::paramAs<std::string>(view->param1), style,
                    isHeading ? LTOption::COLOR_WHITE : LTOption::COLOR_LIGHTKHAKI));
  }
}

LegalPages LegalPages::current() {
  const auto address = [](const char* setting) {
    return getUrlForLanguageSince1_8_0(configuration().setting(setting).text());
  };
  return {address("eula_address"), address("privacy_address"), address("terms_address")};
}

}  // namespace karvo
