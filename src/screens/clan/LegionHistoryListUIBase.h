#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

#include "net/packet/Lists.h"
#include "ui/UIViewContainer.h"

namespace karvo {

class UIScrollBar2D;

// How a battle between two clans ended. A tap opens the row and tells who fought; at most one of a list is open.
class LegionHistoryListUIBase : public UIViewContainer2D {
 public:
  using Result = XMO_Legion_Arena_Result_Messages_result_messages_result_message;
  enum Mode : uint8_t { NORMAL_MODE, DETAILED_MODE };
  // Where the list stands, in design units.
  struct Place {
    const char* block;  // of the layout: a row as wide as the list
    double pitch;
    double firstRow;
  };
  static constexpr Place DIALOG{"dialog_mode", 70, 0}, CHAT{"chat_mode", 73, 3};

  // Fills a list, whose window is open, with all results, the newest on top. A view around it lends the pictures "Win",
  // "Draw", "Lose", "History_Swords", "History_Winner", and "Big_Legion_History_List_Bg" or, in the chat,
  // "Legion_History_List_Bg"; all are in assets/baseui/legion/.
  static void addAll(UIScrollBar2D& list, const XMO_Legion_Arena_Result_Messages& history, const Place& place);

  LegionHistoryListUIBase(UIScrollBar2D& list, const XMO_Legion_Arena_Result_Messages& clan, Result result,
                          const Place& place);
  void startLoading() override;
  const Handlers& handlers() const override;

  Mode mode() const { return mode_; }
  const Result& result() const { return result_; }

  void onLegionHistoryButtonClicked();
  void onDetailedClicked();

 private:
  void show(Mode mode);
  void writeSides(bool isOpen);
  void writeMembers();
  // The rows below make room, or close up.
  void changeMode(Mode mode);

  UIScrollBar2D& list_;
  std::string army_name_;
  uint32_t army_icon_;
  Result result_;
  const Place& place_;
  Mode mode_ = NORMAL_MODE;
  bool hasDetails_ = false;  // written when the row first opens
};

}  // namespace karvo
