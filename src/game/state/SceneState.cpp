/*
 * Passes on the scene that the state controller holds, and empties the views and the highlights
 * together when a state is cleared.
 */
#include "game/state/SceneState.h"

#include "framework/ui/UIViewManager.h"
#include "game/Presenter.h"
#include "game/state/StateController.h"

namespace karvo {

const std::shared_ptr<Scene>& SceneState::scene() { return StateController::instance()->scene(); }

void SceneState::clear() {
  if (auto* views = UIViewManager::instance()) views->clear();
  HighLights::instance().clear();
}

}  // namespace karvo
