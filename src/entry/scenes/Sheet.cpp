/*
 * Puts a page of fixed units on the stage, scaled evenly and centred, and takes it off again when
 * the Sheet is destroyed.
 */
#include "entry/scenes/Sheet.h"

#include "media/Stage.h"
#include "media/text/DisplayText.h"

namespace karvo {

Sheet::Sheet() : page_(std::make_shared<DisplayGroup>()) {
  auto& stage = *Stage::instance();
  auto ground = std::make_shared<DisplayShape>();
  ground->setFill(0x23282B);
  // Three pages wide and high, so the ground also covers the margins that are left where the stage
  // has another shape than 1280 by 720.
  ground->rectangle(-1280, -720, 3 * 1280, 3 * 720);
  page_->add(ground);
  // As large as it fits, in the middle.
  const double scale = std::min(stage.width() / 1280.0, stage.height() / 720.0);
  page_->setScale(scale, scale);
  page_->setPosition((stage.width() - 1280 * scale) / 2, (stage.height() - 720 * scale) / 2);
  stage.display().add(page_);
}

Sheet::~Sheet() { page_->removeFromParent(); }

void Sheet::label(const std::string& text, double x, double y) {
  auto label = std::make_shared<DisplayText>(TextContent(text, {"", 20, 0x87867D}));
  label->setPosition(x, y);
  add(label);
}

}  // namespace karvo
