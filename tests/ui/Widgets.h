#pragma once

#include "system/Json.h"
#include "tests/ui/Fixture.h"
#include "ui/UIViewFactory.h"

namespace karvo {

// A screen whose layout is given in the test, below the window. What its handlers hear is written down.
class WidgetTest : public UITest {
 protected:
  struct Screen : UISprite {
    const Handlers& handlers() const override {
      static const Handlers table{{"onTap", &Screen::onTap}, {"onClose", &Screen::onClose}};
      return table;
    }
    void onTap(UIView* widget) {
      taps += widget->name() + " ";
      if (onTapped) onTapped(*widget);
    }
    void onClose() { removeFromParent(true); }
    std::string taps;
    std::function<void(UIView&)> onTapped;
  };

  WidgetTest() {
    // Frames of 64 by 32, side by side.
    std::string frames;
    int x = 0;
    for (std::string name : {"1", "2", "3", "4", "5", "JoyStick.png", "JoyStick_HL.png", "JoyStick_BG.png"}) {
      frames += fmt::format(R"("{}":{{"frame":{{"x":{},"y":0,"w":64,"h":32}},"sourceSize":{{"w":64,"h":32}}}},)", name,
                            x, name);
      x += 64;
    }
    frames.pop_back();
    atlas = *parseJson(R"({"meta":{"size":{"w":512,"h":32}},"frames":{)" + frames + "}}");
    window->addAtlasTextureRes(atlas, "atlas.png", 0, 70);
  }

  // The views inside the screen's root, which covers the window.
  void build(const std::string& views) {
    if (screen) screen->removeFromParent(true);
    screen = make<Screen>();
    UIViewFactory::instace().loadFromXml(
        *screen, parseXml(R"(<view name="main" width="1280" height="720">)" + views + "</view>"));
    window->addChild(screen);
    frame();
  }
  template <class T>
  T& at(std::string_view path) {
    return screen->at<T>(path);
  }
  std::string takeTaps() { return std::exchange(screen->taps, {}); }
  void dragTo(double x, double y) {
    move(x, y);
    frame();
  }
  void pressAt(double x, double y) {
    press(x, y);
    frame();
  }
  void releaseAt(double x, double y) {
    release(x, y);
    frame();
  }

  Value atlas;
  std::shared_ptr<Screen> screen;
};

}  // namespace karvo
