#include "entry/states/SceneState.h"

#include "entry/states/StateController.h"
#include "lobby/HighLights.h"
#include "lobby/Presenter.h"
#include "net/SessionManager.h"
#include "ui/UIViewManager.h"

namespace karvo {

const std::shared_ptr<Scene>& SceneState::scene() { return StateController::instance()->scene(); }

bool SceneState::hasLobby() {
  auto* sessions = SessionManager::instance();
  const auto& lobby = *sessions->gamehallSession();
  if (lobby.isOnline() || lobby.isAvailable() || lobby.state() == Connection::STATE_CONNECTING) return true;
  sessions->gamehallNetError.execute("NETWORK_ERROR_DISCONNECTED");
  return false;
}

void SceneState::clear() {
  if (auto* views = UIViewManager::instance()) views->clear();
  HighLights::instance().clear();
}

}  // namespace karvo
