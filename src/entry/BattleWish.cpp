/*
 * Sends one request to join a battle, on the first frame on which the lobby can take it. The
 * constructor splits the text and hangs a check on the stage's frame signal. Once the check passes
 * it calls join(), and the replies move the waiting view on or take it away.
 */
#include "entry/BattleWish.h"

#include <stdexcept>

#include "base/ConstTypes.h"
#include "lobby/GameTables.h"
#include "lobby/Presenter.h"
#include "lobby/battles/Battles.h"
#include "lobby/game/LobbySession.h"
#include "lobby/requests/GameDataManager.h"
#include "media/Stage.h"
#include "ui/states/FiniteStateMachine.h"

namespace karvo {

// "hill,2" gives map_ "hill" and type_ 2; without a comma substr takes the whole text. std::stoi
// throws if no number follows the comma.
BattleWish::BattleWish(std::string wish)
    : map_(wish.substr(0, wish.find(','))),
      type_(map_ == "deathmatch"                  ? BATTLE_TYPE::DEATH_MATCH_TYPE
            : wish.find(',') == std::string::npos ? BATTLE_TYPE::FREE_MULTI_PLAY_TYPE
                                                  : std::stoi(wish.substr(wish.find(',') + 1))) {
  hook_ = Stage::instance()->signalFrame.add(this, &BattleWish::lookForLobby);
}

void BattleWish::lookForLobby() {
  const auto* states = FiniteStateMachine::instance();
  if (!states->current() || states->currentId() != StateId::ExhibitionState || states->isLoading()) return;
  if (!LobbySession::instance().isAllInfomationFinish() || Presenter::instance().isCovered()) return;
  // Dropped first, so that a join that throws is not tried again on the next frame.
  hook_.reset();
  join();
}

void BattleWish::join() const {
  const bool isDeathMatch = map_ == "deathmatch";
  // A death match needs a row only for its map_id, so it takes row 1 and looks for no name.
  const auto row = isDeathMatch ? GameTables::MAP_INFO()[1] : GameTables::MAP_INFO().find("name", map_);
  if (!row) throw std::invalid_argument("--battle: no such map: " + map_);
  Presenter::instance().createWaiting();
  const auto failed = [](const op::Reply&) { Presenter::instance().destoryWaiting(); };
  if (isDeathMatch) {
    // Nobody says yet where it will be.
    const auto enter = [](const op::Reply&) {
      Presenter::instance().setWaitingPrepared();
      Battles::instance().enterBattle(0, BATTLE_TYPE::DEATH_MATCH_TYPE, 0, nullptr);
    };
    GameDataManager::requestData(GameDataManager::BATTLE_JOIN_DEATH_MATCH_TYPE, true, enter, failed,
                                 {Value(Value::List{row["map_id"]})});
  } else {
    GameDataManager::requestData(GameDataManager::BATTLE_JOIN_TYPE, true,
                                 [](const op::Reply&) { Presenter::instance().setWaitingPrepared(); }, failed,
                                 {type_, row["map_id"], 0});
  }
}

}  // namespace karvo
