#pragma once

#include <functional>
#include <memory>
#include <span>
#include <string_view>

#include "base/Application.h"
#include "ui/UIView.h"

namespace karvo {

// A kind of view that layouts name as `type`.
struct ViewKind {
  std::string_view type;
  std::shared_ptr<UIView> (*create)();
};

// {"button", createView<UIButton>}
template <class T>
std::shared_ptr<UIView> createView() {
  return make<T>();
}

// The kinds of widgets; the table stands with them, in widgets/WidgetKinds.cpp.
std::span<const ViewKind> widgetKinds();

// Builds the views that a layout describes.
class UIViewFactory {
 public:
  static UIViewFactory& instace() { return Application::current()->ensure<UIViewFactory>(); }
  // Throws while another one exists.
  UIViewFactory();

  // The layout's root describes the given view, the rest becomes its children. Unknown kinds and handlers are
  // reported, with the layout's name, and left out.
  void loadFromXml(UIView& root, const Xml& layout);

  // The same for a layout that was downloaded: nothing when it is too large, names files outside the game's own,
  // or a handler that the root does not offer; the reason goes to the log.
  bool loadFromDownloadedXml(UIView& root, const Xml& layout);

  // Sees each "image" element before its view is made, and may change it. Set it just before a build, clear it
  // right after.
  std::function<void(XmlNode&)> imagePathReplacer;

 private:
  struct Building {
    const Handlers* handlers;  // those that the layout may name; null where it depends on a later parent
    std::string_view layout;
  };
  void build(UIView& view, const XmlNode& element, const Building& building);
};

}  // namespace karvo
