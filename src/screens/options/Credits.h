#pragma once

#include <string_view>

#include "system/Xml.h"

namespace karvo {

class UIView;

// The credits, as rows of a list: a line after an empty one is a heading.
struct Credits {
  const char* row;     // the template of a line, which holds a text "titletext"
  const char* parent;  // the view that the rows go into
  int distance;        // from row to row, in design units
  const char* style;

  void addRows(const Xml& layout) const;
  // Once the rows are built. What stands behind a line is only for headings.
  void write(const UIView& rows) const;
};

// The publisher's pages, for the language; empty where the server names none.
struct LegalPages {
  std::string EULAURL, PPURL, TOSURL;
  static LegalPages current();
};

}  // namespace karvo
