#pragma once

#include "system/Xml.h"
#include "ui/UIViewResource.h"

namespace karvo {

class UISprite;

// The lit wall behind a whole screen, which its layout calls "background".
struct Wall {
  static const UIViewResource description;  // to be loaded by the screen
  static void build(UISprite& screen, const Xml& layout);
};

}  // namespace karvo
