#include "lobby/battles/BattleRecords.h"

#include "net/packet/Battle.h"
#include "system/DataTable.h"

namespace karvo {

MissionInfo::MissionInfo(std::shared_ptr<XMO_BC_Freshman_Mission_Info> message, DataRow missionRow,
                         uint32_t missionState)
    : missionXMO(message ? std::move(message) : std::make_shared<XMO_BC_Freshman_Mission_Info>()),
      row(std::move(missionRow)),
      state(missionState) {}

uint32_t MissionInfo::missionID() const { return missionXMO->mission_id; }
uint32_t MissionInfo::currentValue() const { return missionXMO->cur_val; }
void MissionInfo::currentValue(uint32_t value) { missionXMO->cur_val = value; }
uint32_t MissionInfo::targetValue() const { return missionXMO->target_val; }

}  // namespace karvo
