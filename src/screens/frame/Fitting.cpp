/*
 * These helpers fit, join, place and mask views. Text is measured by writing it into its view
 * first, so the view's state changes as part of the measuring. Sizes given in design units are
 * converted with the view's own getAdaptX before they are added to real positions.
 */
#include "screens/frame/Fitting.h"

#include "engine/resource/ResourcePaths.h"
#include "media/display/DisplayShape.h"
#include "rules/TankInfo.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"

namespace karvo {

// An empty list leaves the view's text as it was.
void writeFitting(UIText& view, double room, std::initializer_list<StyledText> sizes) {
  for (const auto& text : sizes) {
    view.setText(text);
    if (view.textWidth() <= room) return;
  }
}

StyledText joined(std::initializer_list<StyledText> parts) {
  StyledText whole;
  for (const auto& part : parts) {
    whole.runs.insert(whole.runs.end(), part.runs.begin(), part.runs.end());
    if (whole.align.empty()) whole.align = part.align;
  }
  return whole;
}

void centreTogether(double centre, double gap, std::initializer_list<UIView*> views) {
  const auto widthOf = [](const UIView& view) {
    const auto* text = dynamic_cast<const UIText*>(&view);
    return text ? text->getAdaptX(text->textWidth()) : view.width();
  };
  // Visibility and texts must be final before this sum. With centre 100, widths 30 and 50 and a
  // gap that adapts to 10, whole is 90, so the views start at 55 and 95.
  double whole = 0;
  for (const UIView* view : views) {
    if (view->visible()) whole += (whole > 0 ? view->getAdaptX(gap) : 0) + widthOf(*view);
  }
  double x = centre - whole / 2;
  for (UIView* view : views) {
    if (!view->visible()) continue;
    if (view->x() != x) view->setX(x);
    x += widthOf(*view) + view->getAdaptX(gap);
  }
}

void clip(UIView& view) {
  const auto mask = std::make_shared<DisplayShape>();
  mask->setFill(0xFFFFFF);
  // The size is read once, so a view that is resized later keeps the old mask.
  mask->rectangle(0, 0, view.getAntiAdaptX(view.width()), view.getAntiAdaptY(view.height()));
  view.group2D().add(mask);
  view.group2D().setMask(mask);
}

void showCountryFlag(UIImage2D& image, const std::string& country) {
  // It becomes a file's name, and the server says it.
  std::string code = plainResourceName(country);
  if (code.empty()) code = "IF";
  image.loadImage(code, std::string(ResourcePaths::COUNTRY_FLAG_PATH) + code + ".png", {}, true);
}

}  // namespace karvo
