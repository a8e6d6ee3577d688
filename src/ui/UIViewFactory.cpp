/*
 * Turns a tree of layout elements into a tree of views. For each "view" element that suits the
 * screen, build() looks up the type, makes the view, fills it and its descendants and then
 * attaches it to its parent. A downloaded layout is first inspected as a whole, before any view is
 * made, and an exception during the build empties the root again. Handlers are looked up in the
 * root, provided it is of a kind that owns them.
 */
#include "ui/UIViewFactory.h"

#include <fmt/format.h>

#include <cmath>
#include <stdexcept>

#include "base/Configuration.h"
#include "base/Log.h"
#include "base/Value.h"
#include "base/ZQUtility.h"
#include "system/Files.h"
#include "system/Network.h"
#include "ui/UIViewManager.h"
#include "ui/UIWindow.h"

namespace karvo {

using ZQUtility::Assert;

namespace {

constexpr ViewKind containerKinds[] = {
    {"vector", createView<UIViewContainer>},
    {"sprite", createView<UISprite>},
    {"layout", createView<UISprite>},
    {"sprite2d", createView<UIViewContainer2D>},
};

// Containers are searched before widgets, so a widget of the same name would not be found. The
// result points into the table itself and is null for an unknown type.
const ViewKind* findKind(std::string_view type) {
  for (auto& kind : containerKinds) {
    if (kind.type == type) return &kind;
  }
  for (auto& kind : widgetKinds()) {
    if (kind.type == type) return &kind;
  }
  return nullptr;
}

// For other roots build() gets null handlers and skips its check of callback names.
bool ownsHandlers(const UIView& root) {
  return dynamic_cast<const UISprite*>(&root) || dynamic_cast<const UIViewContainer2D*>(&root);
}

// What must not be wrong in a layout that came over the network. Nothing is wrong with an empty text.
class Inspection {
 public:
  explicit Inspection(const UIView& root) : root_(root) {}

  // Returns the first fault found, parents before children, or an empty text. The count runs on
  // through the recursion, so a layout needs an Inspection of its own.
  std::string fault(const XmlNode& element, int depth = 0) {
    constexpr int deepest = 24, most = 2000;
    // The root has depth 0: depth 24 passes and 25 does not, and the 2001st element is refused.
    // Checking here ends the recursion before it goes deeper.
    if (depth > deepest || ++count_ > most) return "it is too large";
    for (auto& [name, value] : element.attributes) {
      if (name == "callback" && !value.empty() && !root_.handlers().find(value)) return "no handler is called " + value;
      if (name == "filename" && !isOwnFile(value)) return "it names the file " + value;
      // Written as a negation so that NaN, which fails both comparisons, is refused too. 1 and 100
      // pass; 0 and 101 do not.
      if (name == "showcnt" && !(element.number(name) >= 1 && element.number(name) <= 100)) return "it shows no row";
      // Values that do not parse as numbers are left alone; numbers may run from -1e6 to 1e6, both
      // included.
      if (auto number = parseNumber(value); number && !(std::abs(*number) <= 1e6)) return name + " is out of range";
    }
    // The root may go without a name.
    if (depth > 0 && element.name == "view" && element.get("name").empty()) return "a view has no name";
    if (element.get("type") == "button2d" && element.get("callback").empty()) return "a button has no handler";
    for (auto& child : element.children) {
      if (auto found = fault(*child, depth + 1); !found.empty()) return found;
    }
    return {};
  }

 private:
  // A frame of an atlas, a picture of the game's own, or one from the web.
  static bool isOwnFile(const std::string& name) {
    if (name.empty() || isWebAddress(name)) return true;
    auto safe = safeFileName(name);
    // The name must come through safeFileName unchanged, and a slash is allowed only under
    // assets/, so "other/a.png" is refused.
    return safe && *safe == name && (name.find('/') == std::string::npos || name.starts_with("assets/"));
  }

  const UIView& root_;
  int count_ = 0;
};

}  // namespace

UIViewFactory::UIViewFactory() {
  if (Application::find<UIViewFactory>()) throw std::logic_error("UIViewFactory is a singleton");
}

void UIViewFactory::loadFromXml(UIView& root, const Xml& layout) {
  if (!layout) {
    Assert(false, fmt::format("[UIViewFactory] [loadFromXml] {} has no layout.", root.name()));
    return;
  }
  build(root, *layout, {ownsHandlers(root) ? &root.handlers() : nullptr, layout->get("name")});
  if (ownsHandlers(root)) root.haveCallbackFuncs = true;
  // Comes last because containers pass process() on to their children, which have to be attached
  // by then.
  root.process();
}

bool UIViewFactory::loadFromDownloadedXml(UIView& root, const Xml& layout) {
  auto fault = layout ? Inspection(root).fault(*layout) : "it is no XML document";
  if (fault.empty()) {
    // What a widget takes for an error of its programmer is here one of the file.
    try {
      loadFromXml(root, layout);
      return true;
    } catch (const std::exception& error) {
      // Children attached before the exception are removed and disposed. Attributes that the root
      // itself took from the layout stay.
      root.removeAllChildren(true);
      fault = error.what();
    }
  }
  logWarning("A downloaded layout is left out: {}", fault);
  return false;
}

void UIViewFactory::build(UIView& view, const XmlNode& element, const Building& building) {
  auto& callback = element.get("callback");
  if (!callback.empty() && building.handlers && !building.handlers->find(callback)) {
    Assert(false, fmt::format("[UIViewFactory] [loadFromXml] unknown handler {} of {} in the layout {}.", callback,
                              element.get("name"), building.layout));
  }
  // Attributes are set before the children are built, since these read their parent's size.
  view.setFromXml(element);
  if (!view.isContainer()) return;

  auto* window = UIWindow::instance();
  for (auto& child : element.children) {
    if (child->name != "view") continue;
    // An element marked both wide and high needs both kinds of screen; without a window it is left
    // out.
    if (child->get("wide") == "true" && !(window && window->isWideScreen())) continue;
    if (child->get("high") == "true" && !(window && window->isHighScreen())) continue;
    std::string_view type = child->get("type");
    // Replaces the type for the lookup alone; the element keeps its own attribute.
    if (window && !window->use3DFont && (type == "imagetext" || type == "simpleimagetext")) type = "text";
    auto* kind = findKind(type);
    if (!kind) {
      Assert(false, fmt::format("[UIViewFactory] [loadFromXml] unknown type. {} of {} in the layout {}", type,
                                child->get("name"), building.layout));
      continue;
    }
    // The replacer changes the element in the layout itself, so building the same layout again
    // meets the changed one. As `type` may refer to that element's text, do not read it after this
    // call.
    if (type == "image" && imagePathReplacer) imagePathReplacer(*child);
    auto made = kind->create();
    // Known before it is attached: it reads its parent's size and looks for atlases above.
    made->setParent(&view);
    // The descendants are finished first, so the parent receives a complete subtree.
    build(*made, *child, building);
    made->addToParent(&view);
  }
}

}  // namespace karvo
