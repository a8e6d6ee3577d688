/*
 * Keeps the battle's players and entities in step with what the server reports. players_ owns the
 * players, while tanks_, sortedplayers_ and localPlayer_ only point into it and must let go of a
 * player before it is destroyed. Entities live in a map by id: the add handlers fill it, and an
 * event acts on an entity and then removes it. Beside it runs a short history of marks for each
 * id, which error messages quote.
 */
#include <algorithm>

#include "base/Configuration.h"
#include "base/Log.h"
#include "base/ZQUtility.h"
#include "engine/resource/LT.h"
#include "lobby/progress/GameStepManager.h"
#include "rules/BattleRanking.h"
#include "world/battle/BattleHud.h"
#include "world/battle/Entities.h"
#include "world/battle/GameplayWorld.h"
#include "world/battle/GameplayWorldNetworkObject.h"
#include "world/battle/Player.h"
#include "world/battle/PlayerDisplay.h"

// Who and what is on the field.
namespace karvo {

bool GameplayWorld::isTeamBattle() const { return BATTLE_TYPE::isTeamBattleType(static_cast<uint32_t>(battleType_)); }

// -- players --------------------------------------------------------------------------------------------

Player* GameplayWorld::getPlayer(uint32_t id) const {
  const auto found = std::ranges::find_if(players_, [id](const auto& player) { return player->id == id; });
  return found == players_.end() ? nullptr : found->get();
}

bool GameplayWorld::isSameTeam(const Player& a, const Player& b) { return BattleAim::isSameTeam(a.tank(), b.tank()); }

Player* GameplayWorld::createPlayer(const XMO_BC_StaticPlayerInfo& info) {
  // A player who comes too early or is one too many ends the connection; a second local player is
  // merely ignored. The caller gets null in all three cases.
  if (!hasHUD_) {
    network().leave("a player before the battle");
    return nullptr;
  }
  if (players_.size() >= MOST_PLAYERS) {
    network().leave("too many players");
    return nullptr;
  }
  if (info.isOwer && localPlayer_) {
    logWarning("[GameplayWorld] a second player of its own was ignored");
    return nullptr;
  }
  // The question mark binds last: in a team battle the blue flag goes to the blue team, or to
  // everybody while blueFlagTeam is 0. In other battles only the local player gets it.
  const bool isOurs = isTeamBattle() ? info.team == blueFlagTeam || blueFlagTeam == 0 : info.isOwer != 0;
  // Robots may be called by a key of the table of texts.
  const std::string nickname = info.isOwer         ? GameStepManager::getTutorialPlayerName(info.nickname)
                               : info.role_id == 0 ? LTString(info.nickname)
                                                   : info.nickname;
  auto player = std::make_unique<Player>(*this, info, nickname, isOurs ? FLAG_TYPE::BLUE_FLAG : FLAG_TYPE::RED_FLAG);
  if (info.isOwer) localPlayer_ = player.get();
  // The pointer stays good when players_ grows, since the vector then moves the unique_ptrs and
  // not the players.
  tanks_.push_back(&player->tank());
  return players_.emplace_back(std::move(player)).get();
}

void GameplayWorld::removePlayer(uint32_t id) {
  auto* player = getPlayer(id);
  if (!player) return;
  // The plain pointers go first; erasing from players_ destroys the player and its tank.
  std::erase(sortedplayers_, player);
  std::erase(tanks_, &player->tank());
  if (player == localPlayer_) localPlayer_ = nullptr;
  std::erase_if(players_, [player](const auto& other) { return other.get() == player; });
}

uint32_t GameplayWorld::nextRobotColor() {
  // The lowest byte is always full, and the rest moves up a byte with each call. From 0x11223344
  // come 0x112233FF, then 0x223344FF; from the fifth call on it is 0x000000FF.
  const uint32_t color = robotColor_ | 255;
  robotColor_ <<= 8;
  return color;
}

// Who is level with another keeps the place from before.
const std::vector<Player*>& GameplayWorld::updatePlayersRank() {
  for (const auto& player : players_) {
    const bool isRanked = std::ranges::count(sortedplayers_, player.get()) > 0;
    // Newcomers join at the end, so at equal scores they stand behind those already ranked. A
    // player who is no longer active keeps its entry until removePlayer.
    if (player->isActive() && !isRanked) sortedplayers_.push_back(player.get());
  }
  const auto scoreOf = [](Player& player) -> BattleScore {
    const auto& reached = player.statisticObject();
    return {reached.picked_diamond(), reached.picked_fund(), reached.score(), reached.killedCnt(), reached.deadCnt()};
  };
  // The comparison must be false for two equal scores, or the sort has no defined result.
  std::ranges::stable_sort(sortedplayers_,
                           [&](Player* a, Player* b) { return isRankedAbove(scoreOf(*a), scoreOf(*b), battleType_); });
  return sortedplayers_;
}

// -- entities -------------------------------------------------------------------------------------------

AbstractEntity* GameplayWorld::getEntity(uint32_t id) const {
  const auto found = entities_.find(id);
  return found == entities_.end() ? nullptr : found->second.get();
}

void GameplayWorld::noteEntity(uint32_t id, const char* marks) {
  // A server that makes up ids without end gets no history.
  if (entityHistory_.size() < 10 * MOST_ENTITIES) entityHistory_[id] += marks;
}

void GameplayWorld::addEntity(std::unique_ptr<AbstractEntity> entity) {
  const uint32_t id = entity->id;
  // An id that is already there may be replaced even when the field is full, because the count
  // does not grow.
  if (!entities_.contains(id) && entities_.size() >= MOST_ENTITIES) return network().leave("too many entities");
  // A new id gets an empty slot here, so a filled one means a repeat. The assignment below
  // destroys the older entity, and the history shows "++".
  auto& place = entities_[id];
  if (place) logWarning("[GameplayWorld] the entity {} came again", id);
  place = std::move(entity);
  noteEntity(id, "+");
}

void GameplayWorld::removeEntity(uint32_t id) {
  // The erase itself happens inside the argument, so this call cannot be dropped as a mere check.
  ZQUtility::Assert(entities_.erase(id) > 0, fmt::format("[GameplayWorld] [removeEntity] id:{}, conflict.", id));
  noteEntity(id, "-");
}

std::string GameplayWorld::describe(const XMO_BC_EntityEvent& event) const {
  const auto history = entityHistory_.find(event.id);
  return fmt::format("id:{}, playerID:{}, localPlayer.id:{}, eventType:{}, entityType:{}, history:{}", event.id,
                     event.playerID, localPlayer_ ? localPlayer_->id : 0, event.eventType, event.entityType,
                     history == entityHistory_.end() ? "NULL" : history->second);
}

void GameplayWorld::handleEntityEvent(const XMO_BC_EntityEvent& event, bool isPreDispatched) {
  const bool isAction = event.eventType == ENTITY_EVENT::ENTITY_ACTION_EVENT;
  // Only actions and deaths are handled here. Births come through handleAddMine and handleAddProp,
  // so a birth event is reported like an unknown one.
  if (!isAction && event.eventType != ENTITY_EVENT::ENTITY_DEAD_EVENT) {
    const bool isBorn = event.eventType == ENTITY_EVENT::ENTITY_BORN_EVENT;
    return ZQUtility::Assert(
        false, fmt::format("[GameplayWorld] [handleEntityEvent] {}, {}, preDispatch:{}",
                           isBorn ? "ENTITY_BORN_EVENT" : "Unknown Event", describe(event), isPreDispatched));
  }
  auto* entity = getEntity(event.id);
  // An unknown id is passed over quietly, which also means that removeEntity below finds its
  // entity.
  if (!entity) return;
  if (isAction) entity->action(localPlayer_ && event.playerID == localPlayer_->id);
  removeEntity(event.id);
}

void GameplayWorld::handleAddMine(const XMO_BC_MineInfo& info) {
  addEntity(std::make_unique<Mine>(*this, info.id, glm::dvec2(info.pos_x, info.pos_y)));
}

void GameplayWorld::handleAddProp(const XMO_BC_PropInfo& info) {
  // The cap keeps a huge number within int. 1000 is still no known type, so it is refused below.
  const int type = static_cast<int>(std::min(info.type, 1000u));
  const glm::dvec2 place(info.pos_x, info.pos_y);
  if (!Prop::nameOf(type)) return logWarning("[GameplayWorld] no pickup is of type {}", info.type);
  // With a flight time it starts as a parachute, which later turns into the Prop; with 0 it lies
  // there at once.
  if (info.flysec != 0) return addEntity(std::make_unique<Parachute>(*this, info.id, type, place, info.flysec));
  addEntity(std::make_unique<Prop>(*this, info.id, type, place));
}

void GameplayWorld::handleArrowEvent(const XMO_BC_Arrow_Info& info) {
  const bool isShown = info.value != 0;
  if (info.type == ARROW_TYPE::PLAYER) {
    if (auto* player = getPlayer(info.id)) {
      player->displayObject().handle3DHeadIconChanged(isShown, HEAD_ICON_TYPE::ARROW);
    }
  } else if (info.type == ARROW_TYPE::PROP) {
    // The cast gives null for an unknown id, a mine or a parachute still in the air, and these get
    // no arrow.
    if (auto* prop = dynamic_cast<Prop*>(getEntity(info.id))) prop->showArrow(isShown);
  }
}

}  // namespace karvo
