#pragma once

#include <algorithm>
#include <string_view>

#include "engine/resource/LT.h"
#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIText.h"

namespace karvo {

// Builds a row before it hangs in its list: the screen already lends it the pictures.
inline void buildRow(UIView& row, UIView& screen, std::string_view layout) {
  row.setParent(&screen);
  UIViewFactory::instace().loadFromXml(row, XMLResourcesBase::getXMLByName(layout));
  row.setParent(nullptr);
}

// Writes the text in smaller letters where it needs more room, in design units; down to two thirds.
inline void writeShrunk(UIText& view, double room, StyledText text) {
  view.setText(text);
  if (view.textWidth() <= room) return;
  const double share = std::max(2.0 / 3, room / view.textWidth());
  for (auto& run : text.runs) run.size *= share;
  view.setText(text);
}

}  // namespace karvo
