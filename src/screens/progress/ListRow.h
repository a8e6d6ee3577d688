#pragma once

#include <string_view>

#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"

namespace karvo {

// Builds a row before it hangs in its list: the screen already lends it the pictures.
inline void buildRow(UIView& row, UIView& screen, std::string_view layout) {
  row.setParent(&screen);
  UIViewFactory::instace().loadFromXml(row, XMLResourcesBase::getXMLByName(layout));
  row.setParent(nullptr);
}

}  // namespace karvo
