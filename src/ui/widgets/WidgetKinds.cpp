/*
 * Lists the widgets that a layout can name, each as a pair of the element's name and the function
 * that creates its view. The code that builds views gets the whole table as a span, so a new
 * widget needs its header and one row here.
 */
#include "ui/UIViewFactory.h"
#include "ui/display/UIImage.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIImageText.h"
#include "ui/display/UIMask2D.h"
#include "ui/display/UISimpleImageText.h"
#include "ui/display/UITextFade.h"
#include "ui/widgets/UIButton.h"
#include "ui/widgets/UIButton2D.h"
#include "ui/widgets/UIInputText.h"
#include "ui/widgets/UIJoystick.h"
#include "ui/widgets/UILongList2D.h"
#include "ui/widgets/UIScrollBar.h"
#include "ui/widgets/UIScrollBar2D.h"
#include "ui/widgets/UIScrollBarView.h"
#include "ui/widgets/UISlider.h"
#include "ui/widgets/UITextArea2D.h"

namespace karvo {

std::span<const ViewKind> widgetKinds() {
  // It must be static, because the returned span points into it and outlives the call. Several
  // names may share a class: "pressbutton" and "joystickbutton" both make a UIPressButton, and
  // "text", "simpletext" and "scrolltext2d" all make a UIText. The names are part of the layout
  // format, so their spelling counts; "textArea2d" is the one with a capital letter.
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
      {"longlist2d", createView<UILongList2D>},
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
  return kinds;
}

}  // namespace karvo
