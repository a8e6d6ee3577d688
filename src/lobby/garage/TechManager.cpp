/*
 * Keeps the player's technologies in step with the server. A full reply rebuilds techInfos from
 * the table of types and the player's record. After that, each action goes through request(), and
 * its success handler either swaps in a new TechInfo or edits the equipped list of the tank in
 * use, then fires a signal. The equipped flags in techInfos are derived from dynamicTechInfo_, so
 * they must be loaded again whenever that record or the list changes.
 */
#include "lobby/garage/TechManager.h"

#include <algorithm>

#include "base/ConstTypes.h"
#include "base/Value.h"
#include "engine/resource/LT.h"
#include "engine/resource/LTOption.h"
#include "lobby/GameSettings.h"
#include "lobby/GameTables.h"
#include "lobby/GameTexts.h"
#include "lobby/Presenter.h"
#include "lobby/account/PlayerAccount.h"
#include "lobby/garage/PlayerGoods.h"
#include "lobby/garage/TechInfo.h"
#include "lobby/progress/Rewards.h"
#include "lobby/requests/GameDataManager.h"
#include "lobby/requests/NetOp.h"
#include "lobby/requests/PlayerOps.h"
#include "lobby/requests/Request.h"
#include "lobby/services/LocalNotification.h"
#include "lobby/shop/Purchase.h"
#include "lobby/shop/Sales.h"
#include "net/packet/Player.h"

namespace karvo {

void TechManager::requestDynamicTechInfo(std::function<void()> callback) {
  // There is one slot for the callback, so a second call before the reply replaces the first
  // caller's callback.
  callback_ = std::move(callback);
  GameDataManager::requestData(GameDataManager::GET_TECH_INFO_TYPE, true, [](const op::Reply& reply) {
    auto& self = instance();
    const auto info = reply.as<XMO_Tech_Info>();
    if (!info) return;
    self.creatTankTechInfos(info);
    // The slot is emptied before the call, so the callback runs once and may itself start a new
    // request with another callback.
    if (auto done = std::exchange(self.callback_, nullptr)) done();
  });
}

// The table decides which types appear and the record only fills them in. Everything is built
// anew, so a shared pointer taken earlier still works but shows the old data.
void TechManager::creatTankTechInfos(std::shared_ptr<XMO_Tech_Info> info) {
  dynamicTechInfo_ = std::move(info);
  planTypeVector.clear();
  techInfos.clear();
  for (const auto& row : GameTables::TECH_TYPE()) {
    if (!GameTables::onSale(row.whole("sale_in"))) continue;
    const uint32_t type = row.whole("id");
    planTypeVector.push_back(LTOption::getNumberPlan(static_cast<int>(type)));
    const auto& known = dynamicTechInfo_->techs;
    auto entry = std::find_if(known.begin(), known.end(), [&](const auto& tech) { return tech.type == type; });
    // A type without a record is offered at level 1. One obtained at level 3 is offered at level
    // 4, and TechInfo takes this back to the last level if the table ends before it. Any other
    // record is under development and keeps its own level and time.
    if (entry == known.end()) {
      techInfos.push_back(std::make_shared<TechInfo>(TechInfo::Entry{.type = type, .level = 1}, true));
    } else if (entry->state == TECH_STATE::TECH_UPGRADE_OBTAINED) {
      techInfos.push_back(std::make_shared<TechInfo>(TechInfo::Entry{.type = type, .level = entry->level + 1}, true));
    } else {
      techInfos.push_back(std::make_shared<TechInfo>(*entry, false));
    }
  }
  // Has to come after the loop, because each new TechInfo starts as not equipped.
  loadEquippedDataByTank(PlayerGoods::defaultTankId());
}

namespace {
// The result points into tank_techs, so it must not be kept while a tank is added there. It is
// null both without a record and for a tank that has none.
TechManager::TankTechs* techsOf(XMO_Tech_Info* info, uint32_t tankModelId) {
  if (!info) return nullptr;
  for (auto& tank : info->tank_techs) {
    if (tank.tank_model_id == tankModelId) return &tank;
  }
  return nullptr;
}
}  // namespace

void TechManager::loadEquippedDataByTank(uint32_t tankModelId) {
  const auto* tank = techsOf(dynamicTechInfo_.get(), tankModelId);
  for (const auto& info : techInfos) {
    // A tank without a record clears every flag, so nothing stays marked from the tank before.
    info->equipped = tank && std::any_of(tank->techs.begin(), tank->techs.end(),
                                         [&](const auto& tech) { return tech.type == info->type(); });
  }
}

TechManager::TankTechs* TechManager::tankTechInfo() {
  return techsOf(dynamicTechInfo_.get(), PlayerGoods::defaultTankId());
}

std::shared_ptr<TechInfo> TechManager::getThisTechnologyInfo(uint32_t type) const {
  auto found = std::find_if(techInfos.begin(), techInfos.end(), [&](const auto& info) { return info->type() == type; });
  return found == techInfos.end() ? nullptr : *found;
}

const std::vector<std::shared_ptr<TechInfo>>& TechManager::getTechnologyList() {
  // Sorts the member itself, so its order changes for other users too. The reference returned
  // shows later rebuilds and replacements as well.
  std::stable_sort(techInfos.begin(), techInfos.end(),
                   [](const auto& a, const auto& b) { return a->serial() < b->serial(); });
  return techInfos;
}

std::vector<TechManager::EquippedTech> TechManager::getTechnologyEquippedList() {
  auto* tank = tankTechInfo();
  if (!tank) return {};
  // The stored record is put in order, but the caller receives a copy, and changing that equips
  // nothing.
  std::stable_sort(tank->techs.begin(), tank->techs.end(),
                   [](const auto& a, const auto& b) { return a.index < b.index; });
  return tank->techs;
}

void TechManager::request(GameDataManager::Kind kind, Value::List paras, Succeed succeed, bool isPurchase) {
  Presenter::instance().createWaiting();
  // Both lambdas look the manager up when the reply arrives and hold no pointer to this object. On
  // success the handler runs before the waiting view is told, so the data is already new by then.
  auto succeeded = [succeed](const op::Reply& reply) {
    (instance().*succeed)(reply);
    Presenter::instance().setWaitingPrepared();
  };
  auto failed = [isPurchase](const op::Reply& reply) {
    // Here the waiting view comes first, ahead of any dialog that onTechUpgradeFailed() opens.
    // Failures of equipping, unloading and changing get no message from here.
    Presenter::instance().setWaitingPrepared();
    if (isPurchase) instance().onTechUpgradeFailed(reply.text);
  };
  if (isPurchase) return purchase(kind, std::move(succeeded), std::move(failed), std::move(paras));
  GameDataManager::requestData(kind, true, std::move(succeeded), std::move(failed), std::move(paras));
}

void TechManager::upgradeTech(uint32_t type, uint32_t level) {
  request(GameDataManager::TECH_UPGRADE_TYPE, {type, level}, &TechManager::upgradeTechSucceed, true);
}
void TechManager::deliverTech(uint32_t type, uint32_t level) {
  request(GameDataManager::TECH_DELIVER_TYPE, {type, level}, &TechManager::deliverTechSucceed, true);
}
void TechManager::obtainTech(uint32_t type, uint32_t level) {
  // The end of a purchase: where it is tapped, the next one is offered.
  request(GameDataManager::TECH_OBTAIN_TYPE, {type, level}, &TechManager::obtainTechSucceed, true);
}
void TechManager::equipTech(uint32_t type) {
  request(GameDataManager::TECH_EQUIP_TYPE, {type}, &TechManager::equipTechSucceed);
}
void TechManager::unloadTech(uint32_t type) {
  request(GameDataManager::TECH_UNLOAD_TYPE, {type}, &TechManager::unloadTechSucceed);
}
void TechManager::changeTech(uint32_t lastType, uint32_t type) {
  request(GameDataManager::TECH_CHANGE_TECH_TYPE, {lastType, type}, &TechManager::changeTechSucceed);
}

// Builds a new object instead of changing the old one, because canUpgrade is const and the rows
// and effects are worked out in the constructor. The level may be one past the last, which the
// constructor corrects. The signal is sent even if no entry has this type.
void TechManager::replace(uint32_t type, uint32_t level, uint32_t leftSeconds, bool isOffer) {
  for (auto& info : techInfos) {
    if (info->type() != type) continue;
    const bool wasEquipped = info->equipped;
    info = std::make_shared<TechInfo>(TechInfo::Entry{.type = type, .level = level, .left_time = leftSeconds}, isOffer);
    // The new object starts as not equipped, and a change of level does not take the technology
    // off the tank.
    info->equipped = wasEquipped;
    break;
  }
  signalTech.execute(type);
}

void TechManager::upgradeTechSucceed(const op::Reply& reply) {
  const auto result = reply.as<XMO_Tech_Upgrade_Succeed>();
  if (!result) return;
  // The balances are updated before the technology is looked up, so they are right even if its
  // type is not in the list.
  for (const auto& change : result->resources_change_list) {
    PlayerAccount::instance().setRoleNumberByRewardType(change.type, change.id, change.cur_number,
                                                        result->role_message_id);
  }
  const auto info = getThisTechnologyInfo(result->type);
  if (!info) return;
  // A locked level is only opened by the payment and takes no time, so the next one is offered at
  // once. Otherwise development starts at the same level with its full time. For level 3 with 600
  // seconds, that means level 4 on offer or level 3 with 600 seconds left.
  if (info->isLock()) {
    replace(result->type, result->level + 1, 0, true);
  } else {
    replace(result->type, result->level, info->fullTime(), false);
  }
}

void TechManager::deliverTechSucceed(const op::Reply& reply) {
  const auto result = reply.as<XMO_Tech_Deliver_Succeed>();
  if (!result) return;
  PlayerAccount::instance().setRoleNumberByRewardType(result->resource_type, 0, result->resource_value,
                                                      result->role_message_id);
  // Finishing at once leads straight to the next offer, as obtaining does, so no separate
  // obtainTech() is needed afterwards.
  replace(result->type, result->level + 1, 0, true);
}

void TechManager::obtainTechSucceed(const op::Reply& reply) {
  if (const auto result = reply.as<XMO_Tech_Obtain_Succeed>()) replace(result->type, result->level + 1, 0, true);
}

namespace {

void equip(TechManager::TankTechs& tank, uint32_t type) {
  uint32_t index = 0;
  for (const auto& tech : tank.techs) index = std::max(index, tech.index);
  tank.techs.push_back({.index = index, .type = type});
}

void unload(TechManager::TankTechs& tank, uint32_t type) {
  auto found = std::find_if(tank.techs.begin(), tank.techs.end(), [&](const auto& tech) { return tech.type == type; });
  if (found != tank.techs.end()) tank.techs.erase(found);
}

}  // namespace

void TechManager::onEquippedChanged(uint32_t from, uint32_t to) {
  // The flags are refreshed before the signal, so that listeners already read the new state.
  loadEquippedDataByTank(PlayerGoods::defaultTankId());
  signalEquipped.execute(from, to);
}

void TechManager::equipTechSucceed(const op::Reply& reply) {
  const auto result = reply.as<XMO_Tech_Equip_Succeed>();
  // Without the full record there is nowhere to add a tank. The unload and change handlers need no
  // such check, since tankTechInfo() gives them null.
  if (!result || !dynamicTechInfo_) return;
  // A tank that never had a technology gets its record here. The pointer is fetched again below,
  // because growing the vector can move its elements.
  if (!tankTechInfo()) dynamicTechInfo_->tank_techs.emplace_back().tank_model_id = PlayerGoods::defaultTankId();
  equip(*tankTechInfo(), result->type);
  onEquippedChanged(0, result->type);
}

void TechManager::unloadTechSucceed(const op::Reply& reply) {
  const auto result = reply.as<XMO_Tech_Unload_Succeed>();
  if (!result) return;
  // A type that is not equipped is left alone by unload(), but the signal is still sent.
  if (auto* tank = tankTechInfo()) unload(*tank, result->type);
  onEquippedChanged(result->type, 0);
}

void TechManager::changeTechSucceed(const op::Reply& reply) {
  const auto result = reply.as<XMO_Tech_Exchange_Succeed>();
  if (!result) return;
  if (auto* tank = tankTechInfo()) {
    unload(*tank, result->from_type);
    equip(*tank, result->to_type);
  }
  onEquippedChanged(result->from_type, result->to_type);
}

// The reply carries only a key, so the price shown comes from the technology selected on the
// screen. Keys not handled here pass without a message.
void TechManager::onTechUpgradeFailed(const std::string& key) {
  const auto selected = getThisTechnologyInfo(selectedType);
  if (key == "SERVER_ERROR_NOT_ENOUGH_OF_MONEY") {
    if (!selected) return;
    // During development the refused payment was for finishing at once, so the diamonds for the
    // remaining time are named. In other states it is the price of the level.
    if (selected->techState() == TECH_INFO_STATE::TECH_STATE_DEVELOPING) {
      Sales::showGarageNoMerchandiseDialog("number.diamond", static_cast<uint32_t>(selected->diamonds()));
    } else {
      Sales::showGarageNoMerchandiseDialog(Rewards::getImageNumberTypeForRewardType(selected->costType()),
                                           selected->costNumber());
    }
  } else if (key == "SERVER_ERROR_TECH_UPGRADE_PART_NOT_ENOUGH") {
    Presenter::instance().createDialog({.content = key});
  } else if (key == "SERVER_ERROR_TECH_UPGRADE_CDING" && Presenter::instance().isOpen(Screen::Technology)) {
    // Only one type can be brought to the centre, so the first one still running is taken. With
    // none, type is 0 and the button does nothing more.
    auto running = std::find_if(techInfos.begin(), techInfos.end(), [](const auto& info) {
      return info->techState() == TECH_INFO_STATE::TECH_STATE_DEVELOPING && !info->isLock();
    });
    const uint32_t type = running == techInfos.end() ? 0 : (*running)->type();
    // The number is captured, not the iterator, since techInfos may be rebuilt while the dialog is
    // open.
    Presenter::instance().createDialog({.content = key, .yes = [type] {
                                          if (type) instance().signalShow.execute(type);
                                        }});
  }
}

uint32_t TechManager::canUseTechBattleFlag() { return GameSettings::whole("can_use_tech_battle_flag"); }

bool TechManager::canBuyTech(uint32_t type, uint32_t id, uint32_t number) const {
  const auto* player = PlayerAccount::player();
  if (!player) return false;
  // Diamonds are held in the player's money field. The id matters only for plans, which are
  // counted for each id.
  switch (type) {
    case REWARD_TYPE::DIAMOND:
      return player->money >= number;
    case REWARD_TYPE::FUND:
      return player->fund >= number;
    case REWARD_TYPE::PLAN:
      return PlayerAccount::instance().getPlan(id) >= number;
    default:
      return false;
  }
}

// Modes are checked against bits of one setting, and for team play either of two bits is enough.
// Event battles ignore the bits and have a setting of their own. An unknown mode allows nothing.
bool TechManager::canUseTech(uint32_t battlePlayMode) const {
  const uint32_t flags = canUseTechBattleFlag();
  switch (battlePlayMode) {
    case BATTLE_PLAY_MODE::FFA:
      return flags & BATTLE_TYPE_FLAG::FREE_MULTI_PLAY_TYPE;
    case BATTLE_PLAY_MODE::TEAM:
      return flags & (BATTLE_TYPE_FLAG::TEAM_MULTI_PLAY_TYPE | BATTLE_TYPE_FLAG::LEGION_ENCOUNTER_TYPE);
    case BATTLE_PLAY_MODE::EVENT:
      return GameSettings::flag("can_use_tech_in_battle_event");
    case BATTLE_PLAY_MODE::DEATH_MATCH:
      return flags & BATTLE_TYPE_FLAG::DEATH_MATCH_TYPE;
    default:
      return false;
  }
}

bool TechManager::needShowTechBattleTips() const {
  // No tips while the player is unknown, as the flag could not be judged yet.
  return PlayerAccount::player() && !PlayerAccount::instance().roleFlag(op::RoleFlags::IS_SHOW_TECH_BATTLE_TIPS);
}

void TechManager::setTechNotification() {
  for (const auto& info : techInfos) {
    // Skips technologies that are on offer, finished or locked by rank.
    if (info->techState() != TECH_INFO_STATE::TECH_STATE_DEVELOPING) continue;
    const auto& name = LTString("SKILL_NAME_" + std::to_string(info->type()));
    LocalNotification::pushNotice(LTString("TECH_NOTIFICATION_TITLE"),
                                  GameTexts::fill("TECH_NOTIFICATION_CONTENT", "#{name}", name),
                                  std::max(1, static_cast<int>(info->leftTime() / 1000)));
  }
}

}  // namespace karvo
