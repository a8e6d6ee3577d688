#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "screens/clan/Legion2DUIBase.h"

namespace karvo {

// All about a page of the clan screen that is not its own code.
struct ClanPage {
  Legion2DUIBase::Mode mode;
  std::string_view layout;                       // in assets/layout/
  std::vector<std::string_view> templates = {};  // … of it, which the page shows
  // Lists, in design units on a screen of 640; a higher one gives its list the rest.
  double listHeight = 0;  // 0: no list
  double firstRow = 0;    // above it
  Legion2DListUIBase::Mode rows = Legion2DListUIBase::LOAD_MORE_MODE;
  enum class Own : uint8_t { None, Clan, Player } own = Own::None;  // whose entry the row below the list repeats
  // What the way back must know to show it again.
  enum class Key : uint8_t { None, Search, Player, Clan } key = Key::None;
  std::function<std::shared_ptr<Legion2DUIBase>(LegionUIBase&, Legion2DUIBase::Mode)> create = {};
};

// Null for a number that is no page.
const ClanPage* findClanPage(uint32_t mode);

}  // namespace karvo
