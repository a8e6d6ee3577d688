#include <algorithm>

#include "engine/resource/LTOption.h"
#include "lobby/GameManager.h"
#include "lobby/NotificationManager.h"
#include "lobby/Presenter.h"
#include "lobby/battles/BattleActivityInfo.h"
#include "lobby/garage/TechManager.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/GarageOps.h"
#include "lobby/requests/RewardOps.h"
#include "lobby/shop/Promotions.h"
#include "net/packet/Lists.h"
#include "net/packet/Player.h"
#include "screens/frame/ExhibitionUIBase.h"
#include "screens/frame/TopUIBase.h"
#include "screens/garage/DecalUIBase.h"
#include "screens/garage/GarageUIBase.h"
#include "screens/garage/PatternUIBase.h"
#include "screens/progress/TaskDialogUIBase.h"
#include "system/Clock.h"

namespace karvo {

std::string GameManager::getImageNumberTypeForRewardType(uint32_t type, uint32_t id) {
  switch (type) {
    case REWARD_TYPE::DIAMOND:
      return "number.diamond";
    case REWARD_TYPE::FUND:
      return "number.fund";
    case REWARD_TYPE::SCORE:
      return "number.score";
    case REWARD_TYPE::FUEL:
      return "number.fuel";
    case REWARD_TYPE::EXP:
      return "number.exp";
    case REWARD_TYPE::PLAN:
      return LTOption::getNumberPlan(static_cast<int>(id));
    default:
      return {};
  }
}

namespace {

std::string highLightKind(uint32_t type, uint32_t id) {
  switch (type) {
    case REWARD_TYPE::TANK:
      return "tank";
    case REWARD_TYPE::PATTERN:
      return "pattern";
    case REWARD_TYPE::DECAL:
      return "decal";
    case REWARD_TYPE::PERSON_CUP:
      return "person";
    case REWARD_TYPE::LEGION_CUP:
      return "legion";
    case REWARD_TYPE::SALES:
    case REWARD_TYPE::VIP:
      return "mc";
    default:
      return GameManager::getImageNumberTypeForRewardType(type, id);
  }
}

}  // namespace

void GameManager::setBouns(const XMO_Resources_Change& change, uint32_t serial, bool highlight,
                           std::function<void()> callback) {
  setBouns(change.type, change.cur_number, change.number, change.id, serial, highlight, std::move(callback));
}

void GameManager::setBouns(uint32_t type, uint32_t newTotal, int32_t number, uint32_t id, uint32_t serial,
                           bool highlight, std::function<void()> callback) {
  if (!xAttributeInfo_) return;
  bounsType_ = type;
  const uint32_t oldRank = xAttributeInfo_->rank_level;
  uint32_t newRank = oldRank;
  auto& presenter = Presenter::instance();
  switch (type) {
    case REWARD_TYPE::DIAMOND:
      setDiamond(newTotal, serial);
      break;
    case REWARD_TYPE::FUND:
      setFund(newTotal, serial);
      break;
    case REWARD_TYPE::FUEL:
      setEnergy(newTotal, serial);
      break;
    case REWARD_TYPE::PLAN:
      setPlan(id, newTotal, serial);
      break;
    case REWARD_TYPE::SCORE:
      if (newTotal != NOT_SET) {
        newRank = Economy::climb(ROLE_RANK_MAP(), oldRank, "require_exploit", "rank_value", newTotal);
      }
      setScore(newTotal, newRank, serial);
      break;
    case REWARD_TYPE::EXP: {
      const uint32_t level = xAttributeInfo_->level;
      setExp(newTotal,
             newTotal == NOT_SET ? level
                                 : Economy::climb(ROLE_LEVEL_MAP(), level, "require_killed", "level_value", newTotal),
             serial);
      break;
    }
    case REWARD_TYPE::TANK:
    case REWARD_TYPE::PATTERN:
    case REWARD_TYPE::DECAL:
      presenter.createWaiting();
      GameDataManager::requestData(GameDataManager::ATTRIBUTE_TYPE, true, [](const op::Reply&) {
        if (auto* game = instance()) game->onBounsAttributeSucceed();
      });
      break;
    case REWARD_TYPE::BOX:
      highlight = false;
      break;
    case REWARD_TYPE::SALES:
    case REWARD_TYPE::VIP:
      if (type == REWARD_TYPE::SALES) highlight = false;
      if (!op::Vip::isSendGetVipInfo()) {
        presenter.createWaiting();
        op::Vip::getVipInfo([] { Presenter::instance().setWaitingPrepared(); });
        // Offline nothing was asked, and nothing will release it.
        if (!op::Vip::isSendGetVipInfo()) presenter.setWaitingPrepared();
      }
      break;
    default:
      break;
  }
  if (highlight) {
    HighLights::instance().createHighLight(highLightKind(type, id), number, id, serial, std::move(callback));
  } else if (callback && newRank == oldRank) {
    callback();
  }
}

void GameManager::onBounsAttributeSucceed() {
  Presenter::instance().setWaitingPrepared();
  auto* lobby = ExhibitionUIBase::instance();
  if (!lobby) return;
  if (bounsType_ == REWARD_TYPE::TANK && GarageUIBase::instance()) lobby->enterGarageUI();
  if (bounsType_ == REWARD_TYPE::PATTERN && PatternUIBase::instance()) lobby->enterPatternUI();
  if (bounsType_ == REWARD_TYPE::DECAL && DecalUIBase::instance()) lobby->enterDecalUI();
}

void GameManager::updateVipInfo() {
  if (!hasVip() || vipLeftTime() > 0) return;
  op::Vip::getVipInfo();
  updateVipRateByVipLeftTime(0);
}

void GameManager::setVipInfo(uint32_t secondsLeft) {
  if (!xAttributeInfo_) return;
  xAttributeInfo_->vip_left_sec = secondsLeft;
  vipLeftTime(secondsLeft);
  auto* top = TopUIBase::instance();
  if (secondsLeft != 0) {
    if (top) top->showVipMode();
    return;
  }
  if (top) top->hideVipMode();
  for (const auto& activity : battleActivitys_) activity->updateTicketByVipEnd();
}

namespace {

// In both, time that has passed keeps its old rate.
void changeRate(UpgradeRemnant& upgrade, double rate) {
  if (upgrade.upgradeRate == rate) return;
  upgrade.remnant_millisecond(upgrade.remnant_millisecond());
  upgrade.upgradeRate = rate;
}
void changeHaulRate(TankRmnants& tank, double rate) {
  if (tank.haulRate == rate) return;
  tank.haul_second(static_cast<uint32_t>((std::max<int64_t>(0, tank.haul_millisecond()) + 999) / 1000));
  tank.haulRate = rate;
}

}  // namespace

void GameManager::updateVipRateByVipLeftTime(uint32_t secondsLeft) {
  const double haulRate = secondsLeft ? getTankHaulRate() : 1;
  const double upgradeRate = secondsLeft ? getUpgradeRate() : 1;
  const double techRate = secondsLeft ? getTechUpgradeRate() : 1;
  for (const auto& tank : remnant_seconds) {
    changeHaulRate(*tank, haulRate);
    for (auto& upgrade : tank->upgrade_remnants) changeRate(upgrade, upgradeRate);
  }
  const auto* techs = TechManager::instance();
  if (!techs) return;
  for (const auto& tech : techs->techInfos) {
    if (tech->techUpgradeRate == techRate) continue;
    tech->leftTime(tech->leftTime() / 1000);
    tech->techUpgradeRate = techRate;
  }
}

void GameManager::updateTankInfo(const XMO_Simply_Tank_Info& info) {
  for (const auto& tank : info.tanks) {
    uint32_t model = tank.tank_id;
    if (xAttributeInfo_) {
      for (const auto& owned : xAttributeInfo_->tanks) {
        if (owned.tank_id == tank.tank_id) model = owned.model_id;
      }
    }
    for (const auto& countdowns : remnant_seconds) {
      if (countdowns->model_id != model) continue;
      countdowns->haul_second(tank.haul_seconds);
      countdowns->haulRate = getTankHaulRate();
      for (const auto& upgrade : tank.upgrades) {
        for (auto& remnant : countdowns->upgrade_remnants) {
          if (remnant.upgrade_type != upgrade.upgrade_type_id || remnant.upgrade_level != upgrade.upgrade_level) {
            continue;
          }
          remnant.remnant_millisecond(int64_t{upgrade.finish_time} * 1000);
          changeRate(remnant, getUpgradeRate());
        }
      }
    }
  }
}

void GameManager::setDayChalleng(const Shared<XMO_DayChallenge_200>& list) {
  auto& missions = list->day_signs;
  std::stable_sort(missions.begin(), missions.end(),
                   [](const auto& a, const auto& b) { return a.challenge_serial < b.challenge_serial; });
  day_mission = list;
  if (list->tommorrowTime != 0) missionTommorrowTimeTimeStamp = frameTime();

  std::vector<SeenMission> seen;
  std::vector<uint32_t> read;
  bool isComplete = false;
  for (const auto& mission : missions) {
    auto old = std::find_if(readTask.begin(), readTask.end(),
                            [&](const auto& task) { return task.mission == mission.mission_id; });
    if (old == readTask.end()) {
      seen.push_back({mission.mission_id, mission.progress_value});
    } else {
      if (old->progress < mission.progress_value) needShowTask = true;
      seen.push_back(*old);
    }
    if (std::find(haveReadTask.begin(), haveReadTask.end(), mission.mission_id) != haveReadTask.end()) {
      read.push_back(mission.mission_id);
    }
    isComplete |= mission.trigger_limit == mission.progress_value;
  }
  readTask = std::move(seen);
  haveReadTask = std::move(read);
  op::DayChallenge::clearSendGetDayChallenge();

  if (auto callback = std::exchange(getDayChallengeCallBack, nullptr)) {
    callback();
    return;
  }
  auto* lobby = ExhibitionUIBase::instance();
  if (lobby && TaskDialogUIBase::instance()) lobby->enterTaskDialogUI();
  noReadTask = static_cast<uint32_t>(missions.size());
  auto* queue = NotificationManager::instance();
  if (!list->need_show || !queue || queue->hasNotificationByType(Notification::SHOW_TASK)) return;
  queue->pushNotification(
      {Notification::SHOW_TASK, isComplete ? Notification::PRIORITY_HIGH : Notification::PRIORITY_LOW, [] {
         if (auto* navigator = ExhibitionUIBase::instance()) navigator->enterTaskDialogUI();
       }});
}

void GameManager::setDayChallengTime(const XMO_Day_Challenge_Get_Failed& reply) {
  if (!day_mission) return;
  day_mission->tommorrowTime = reply.tommorrowTime;
  missionTommorrowTimeTimeStamp = frameTime();
}

uint32_t GameManager::energyCost(uint32_t battleType) const {
  const auto promotion = getEnergyActiveMessage(BATTLE_TYPE_FLAG::of(battleType));
  return economy().battleEnergy(defaultTankId(), promotion ? promotion->info.discount / 100.0 : 1);
}

}  // namespace karvo
