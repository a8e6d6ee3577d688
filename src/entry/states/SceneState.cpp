/*
 * Holds what the game's states share: access to the scene, the loaders' test of the lobby
 * connection, and the clean-up between lobby and battle, which empties the file cache except for a
 * list of files to keep.
 */
#include "entry/states/SceneState.h"

#include "engine/resource/ResourceController.h"
#include "entry/states/StateController.h"
#include "lobby/HighLights.h"
#include "lobby/Presenter.h"
#include "lobby/garage/PlayerGoods.h"
#include "net/SessionManager.h"
#include "rules/TankInfo.h"
#include "screens/battles/GamePlayLoadingUIBase.h"
#include "ui/UIViewManager.h"
#include "ui/dialogs/DialogUIBase.h"
#include "ui/display/UIImageNumber2D.h"

namespace karvo {

const std::shared_ptr<Scene>& SceneState::scene() { return StateController::instance()->scene(); }

bool SceneState::hasLobby() {
  auto* sessions = SessionManager::instance();
  const auto& lobby = *sessions->gamehallSession();
  // A connection still being made counts as present, so a loader does not raise an error over a
  // reconnect under way.
  if (lobby.isOnline() || lobby.isAvailable() || lobby.state() == Connection::STATE_CONNECTING) return true;
  sessions->gamehallNetError.execute("NETWORK_ERROR_DISCONNECTED");
  return false;
}

void SceneState::releaseResources() {
  UIImageNumber2DBase::disposeAllImages();
  // The list starts with the loading screen's files and grows by the rank atlas, the default tank
  // and the dialogs. Whatever is not on it is dropped and must be loaded again.
  std::vector<std::string> kept = GamePlayLoadingUIBase::resourcesURL();
  const auto keep = [&](const std::vector<std::string>& urls) { kept.insert(kept.end(), urls.begin(), urls.end()); };
  keep({"assets/ui/MainUI/rank.json", "assets/ui/MainUI/rank.png"});
  keep(TankInfoManager::instance()->getTankUrlList(PlayerGoods::defaultTankId(), PlayerGoods::defaultPatternID(),
                                                   PlayerGoods::defaultDecalID()));
  keep(DialogUIBase::resourcesURL());
  ResourceController::instance()->removeAllCache(kept);
}

void SceneState::clear() {
  if (auto* views = UIViewManager::instance()) views->clear();
  HighLights::instance().clear();
}

}  // namespace karvo
