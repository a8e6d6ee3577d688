#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <string>

#include "base/ConstTypes.h"
#include "engine/resource/LT.h"
#include "net/packet/Forward.h"
#include "system/DataTable.h"

// Small records that the battle, its display and the lobby's screens hand to each other.
namespace karvo {

// What a row of the scoreboard last showed.
struct PlayerState {
  uint32_t id = 0;
  std::string nickname;
  std::string countryCode;
  uint32_t killedCnt = 0;
  uint32_t deadCnt = 0;
  uint32_t score = 0;
  int32_t pickedDiamond = 0;
  int32_t pickedFund = 0;
  int32_t fuel = 0;
};

// A mission of the tutorial's battle: the server's message and its row of TUTORIAL_BATTLE_MISSION.
struct MissionInfo {
  static constexpr uint32_t WAIT = 1;
  static constexpr uint32_t START = 2;
  static constexpr uint32_t END = 3;

  std::shared_ptr<XMO_BC_Freshman_Mission_Info> missionXMO;  // never null
  DataRow row;
  uint32_t state = WAIT;

  MissionInfo(std::shared_ptr<XMO_BC_Freshman_Mission_Info> message, DataRow missionRow, uint32_t missionState);
  uint32_t missionID() const;
  uint32_t currentValue() const;
  void currentValue(uint32_t value);
  uint32_t targetValue() const;
  std::string title() const { return row["title"].text(); }
  std::string text() const { return row["text"].text(); }
  std::string startStep() const { return row["start_step"].text(); }
  uint32_t needShowProgress() const { return row.whole("need_show_progress"); }
};

// A tip in battle; one of the three is set.
struct BattleTipsInfo {
  std::shared_ptr<MissionInfo> mission = {};
  std::shared_ptr<XMO_Legion_Arena_Fight_Info> fightInfoXMO = {};
  StyledText text = {};
};

// A number that pops up in large digits.
struct ScoreImageInfo {
  int32_t value = 0;
  std::string type = {};  // its number style
  std::string text = {};  // a key, shown below it
  uint32_t showTime = NOT_SET;
};

// A step of the lobby's way back.
struct BackInfo {
  std::string uiName;     // such as "_garageUI"
  uint32_t uiLength = 0;  // of "_legionUI": how many states of the clan screen were kept then
};

// What the clan screen showed, to show it again.
struct PrevLegion2DStatus {
  uint32_t parentViewType = 0;
  uint32_t legion2DUIMode = 0;
  std::string key;  // a role id, a clan id or a search word
  std::string select_button;
  std::string select_sub_button;
  double scroller_position = std::numeric_limits<double>::quiet_NaN();  // of the top
  uint32_t start_index = NOT_SET;
  bool myList = false;
  bool needback = true;  // the back button returns to the state before this one
};

}  // namespace karvo
