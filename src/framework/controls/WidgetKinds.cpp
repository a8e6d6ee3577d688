/*
 * Supplies the table that ties each widget name to the function creating its class. Several names
 * may share one class: "pressbutton" and "joystickbutton" both make a UIPressButton, while "text",
 * "simpletext" and "scrolltext2d" all make a UIText. A new widget needs its header included here
 * and a row in the table.
 */
#include "framework/controls/UIButton.h"
#include "framework/controls/UIButton2D.h"
#include "framework/controls/UIInputText.h"
#include "framework/controls/UIJoystick.h"
#include "framework/controls/UIScrollBar.h"
#include "framework/controls/UIScrollBar2D.h"
#include "framework/controls/UIScrollBarView.h"
#include "framework/controls/UISlider.h"
#include "framework/controls/UITextArea2D.h"
#include "framework/ui/UIViewFactory.h"
#include "framework/ui/display/UIImage.h"
#include "framework/ui/display/UIImage2D.h"
#include "framework/ui/display/UIImageText.h"
#include "framework/ui/display/UIMask2D.h"
#include "framework/ui/display/UISimpleImageText.h"
#include "framework/ui/display/UITextFade.h"

namespace karvo {

std::span<const ViewKind> widgetKinds() {
  // Static because the returned span only points at the rows; a plain local array would be gone
  // once the function returns. The names are spelled exactly as listed, including the capital in
  // "textArea2d".
  static constexpr ViewKind kinds[] = {
      {"image", createView<UIImage>},
      {"image2d", createView<UIImage2D>},
      {"button", createView<UIButton>},
      {"button2d", createView<UIButton2D>},
      {"pressbutton", createView<UIPressButton>},
      {"joystickbutton", createView<UIPressButton>},
      {"mask2d", createView<UIMask2D>},
      {"slider", createView<UISlider>},
      {"sliderbar", createView<UISliderBar>},
      {"sliderbutton", createView<UISliderButton>},
      {"slider2d", createView<UISlider2D>},
      {"sliderbar2d", createView<UISliderBar2D>},
      {"sliderbutton2d", createView<UISliderButton2D>},
      {"scrollbar2d", createView<UIScrollBar2D>},
      {"joystick", createView<UIJoystick>},
      {"scrollbar", createView<UIScrollBar>},
      {"scrollbarbutton", createView<UIScrollBarButton>},
      {"scrollbarscrollbutton", createView<UIScrollBarScrollButton>},
      {"scrollbarview", createView<UIScrollBarView>},
      {"scrollbarsprite", createView<UIScrollBarSprite>},
      {"text", createView<UIText>},
      {"simpletext", createView<UIText>},
      {"scrolltext2d", createView<UIText>},
      {"imagetext", createView<UIImageText>},
      {"simpleimagetext", createView<UISimpleImageText>},
      {"textcontainer", createView<UITextContainer>},
      {"textfade", createView<UITextFade>},
      {"textArea2d", createView<UITextArea2D>},
      {"inputtext", createView<UIInputText>},
  };
  // The span takes its length from the array, so an added row is included without a count to
  // maintain.
  return kinds;
}

}  // namespace karvo
