/*
 * Holds the season and ranking state in public fields, which the periodic methods test and the
 * format methods turn into text.
 */
#pragma once

#include <cstdint>
#include <string>

#include "base/Application.h"
#include "base/Signal.h"
#include "base/Value.h"
#include "lobby/Lists.h"
#include "lobby/requests/NetOp.h"
#include "net/packet/Forward.h"

namespace karvo {

// Rankings and seasons of players and clans, and whose statistics are shown.
class Rankings {
 public:
  static Rankings& instance() { return Application::current()->ensure<Rankings>(); }

  uint32_t state_id = 0;  // whose statistics are shown
  Shared<XMO_State_Data> stateData;
  Shared<XMO_Toplist_List> toplist;
  Value::List toplistRequest;  // what it answers
  void takeTopList(const op::Reply& reply, const Value::List& request);
  bool is_season = false;

  Shared<XMO_Thumbnail_List> mainSeasonList;
  void takeMainSeason(const Shared<XMO_Thumbnail_List>& list);
  // Raised by updateServerSeasonlist, which never lowers it; it stays up until other code does.
  bool needSendMainSeasonList = false;
  // Date text for GameTexts::parseDate. While empty, the time left reads "0s" and the cups are
  // left alone.
  std::string season_end_time;
  bool needSaveSeasonEndTime = true;
  bool needShowSeasonAvatar = false;
  Shared<XMO_Group_Notice> groupNotice;
  std::string getSeasonEndTimeFormat() const;
  std::string getLVLSeasonEndTimeFormat() const;
  void updateServerSeasonlist();
  void removeCupWhenSeasonRefresh();

  Signal<> signalMainSeason{"Rankings.mainSeason"};

 private:
  // Limits the clearing of cups to one time for each Rankings object.
  bool hasRemovedCup_ = false;
};

}  // namespace karvo
