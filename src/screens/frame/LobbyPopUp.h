#pragma once

#include <memory>
#include <span>
#include <string_view>

#include "lobby/Presenter.h"
#include "ui/dialogs/PopUI.h"

namespace karvo {

class XmlNode;

// A pop-up of the lobby: it loads its pictures, builds its layout with them, and leaves the rest to `fill`.
class LobbyPopUp : public PopUI {
 public:
  struct PictureRow {
    const char* key;  // as the layout names it
    const char* url;
  };

  void startLoading() override;
  void onloadResourcesCompleted() override;

 protected:
  // The rows must outlive the pop-up: a constant table.
  LobbyPopUp(Screen screen, std::span<const PictureRow> pictures) : screen_(screen), pictures_(pictures) {}
  // One without a row, by its layout.
  LobbyPopUp(std::string_view layout, std::span<const PictureRow> pictures) : layout_(layout), pictures_(pictures) {}

  // The layout that the screen's row names; override it to append copies of its templates.
  virtual std::shared_ptr<XmlNode> layout() const;
  // All views are there.
  virtual void fill() = 0;

 private:
  Screen screen_ = Screen::COUNT;
  std::string_view layout_;
  std::span<const PictureRow> pictures_;
};

}  // namespace karvo
