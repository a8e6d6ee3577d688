#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string_view>

#include "base/Application.h"
#include "lobby/Presenter.h"

namespace karvo {

class LobbyScreen;
class MainPanel;
class MainUIBase;
class PopUI;
class UIView;
class UITouch;
class XmlNode;

// All about a screen or pop-up.
struct ScreenRow {
  template <class View>
  using Create = std::function<std::shared_ptr<View>(const ScreenArguments&)>;

  Screen screen = Screen::COUNT;
  std::string_view name = {};    // as the way back and the breadcrumbs have it
  std::string_view layout = {};  // in assets/layout/
  Create<LobbyScreen> create = {};
  Create<PopUI> createPopUp = {};      // in place of the other
  std::function<void()> preload = {};  // starts loading what it shows, long before it opens

  // How a screen takes its place.
  enum class Order : uint8_t {
    Attach,
    ResetThenAttach,
    ResetThenReplace,  // the same, but the old one of its kind goes only then: it keeps its page as it does
    AttachThenReset,
  };
  enum class Room : uint8_t {
    Unchanged,
    Hidden,
    Shown,
    ShownFirst,  // before the screens change: the new one places the camera
    Photo,       // takes the tank's picture, before the new one appears
  };
  enum class News : uint8_t { Unchanged, Shown, Removed };  // the message button
  Order order = Order::Attach;
  Room room = Room::Unchanged;
  News news = News::Shown;
  bool hasOwnTank = false;      // the tank in use is put there again
  bool isAlwaysNew = false;     // built anew also while it is shown
  bool hasInformation = false;  // with the panel of the tank's attributes
};

// The rows, and the smaller things that screens are made with; start-up makes it, and tests change it.
class ScreenTable {
 public:
  static ScreenTable& instance() { return Application::current()->ensure<ScreenTable>(); }
  ScreenTable();

  ScreenRow& row(Screen screen) { return rows_[static_cast<size_t>(screen)]; }
  // Null for a name that is none.
  ScreenRow* find(std::string_view name);
  // The layout that the screen's row names.
  static std::shared_ptr<XmlNode> layout(Screen screen);
  void preload() const;  // of all rows that have something to load early

  // At the side of the main screen, by MainUIBase::Panel.
  std::array<std::function<std::shared_ptr<MainPanel>(MainUIBase&)>, 3> createPanel;

 private:
  std::array<ScreenRow, static_cast<size_t>(Screen::COUNT)> rows_;
};

}  // namespace karvo
