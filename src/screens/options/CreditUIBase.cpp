/*
 * Rolls the credits over the wall without end. The screen builds its layout first, then makes the
 * rolling content, and has to dispose of it along with itself. The content turns text into rows
 * and moves them in update while isplay_ is set.
 */
#include "screens/options/CreditUIBase.h"

#include "engine/resource/LTOption.h"
#include "media/display/DisplayShape.h"
#include "screens/frame/Screens.h"
#include "screens/options/Credits.h"
#include "screens/options/Wall.h"
#include "ui/UIViewFactory.h"
#include "ui/UIWindow.h"
#include "ui/XMLResourcesBase.h"

namespace karvo {

namespace {

constexpr Credits credits{"credittext", "content_group", 35, LTOption::T26};

}  // namespace

void CreditContentUIBase::startLoading() {
  const auto layout = XMLResourcesBase::getXMLByName(XMLResourcesBase::CREDITCONTENT);
  // The order matters: rows go into the layout before views are built from it, and texts are
  // written into the finished views.
  credits.addRows(layout);
  UIViewFactory::instace().loadFromXml(*this, layout);
  credits.write(at("content_group"));
  // Rows show only inside this rectangle as they roll through.
  const auto mask = std::make_shared<DisplayShape>();
  mask->setFill(0xFFFFFF);
  mask->rectangle(0, 0, 480, 560);
  group2D().add(mask);
  group2D().setMask(mask);
}

void CreditContentUIBase::display() {
  UIViewContainer2D::display();
  play();
}

void CreditContentUIBase::update(double seconds) {
  constexpr double speed = 100;
  if (isplay_) {
    auto& rows = at("content_group");
    rows.setY(rows.y() - rows.getAdaptY(speed * seconds));
    // Once the last row is past the top, the list starts again from the window's lower edge.
    if (rows.y() < -rows.height()) rows.setY(UIWindow::instance()->height());
  }
  UIViewContainer2D::update(seconds);
}

void CreditUIBase::startLoading() { loadResources({Wall::description}); }

void CreditUIBase::onloadResourcesCompleted() {
  Wall::build(*this, ScreenTable::layout(Screen::Credit));
  creditcontentui_ = make<CreditContentUIBase>();
  creditcontentui_->display();
  OnlyOne::onloadResourcesCompleted();
}

void CreditUIBase::dispose() {
  // The pointer is cleared before the call, so a second dispose finds nothing left to do.
  if (creditcontentui_) std::exchange(creditcontentui_, nullptr)->dispose();
  OnlyOne::dispose();
}

}  // namespace karvo
