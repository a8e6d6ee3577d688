#pragma once

#include <string>

#include "ui/UISprite.h"

namespace karvo {

// Something of the battle that lies in its HUD. It is built once the HUD's pictures are there.
class HudSprite : public UISprite {
 public:
  // Without ending: each set of controls has its own.
  static std::string atlas();

  void startLoading() override;
  void onloadResourcesCompleted() override;

 protected:
  virtual void build() = 0;
};

}  // namespace karvo
