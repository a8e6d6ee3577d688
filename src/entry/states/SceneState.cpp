#include "entry/states/SceneState.h"

#include "entry/states/StateController.h"
#include "lobby/HighLights.h"
#include "ui/UIViewManager.h"

namespace karvo {

const std::shared_ptr<Scene>& SceneState::scene() { return StateController::instance()->scene(); }

void SceneState::clear() {
  if (auto* views = UIViewManager::instance()) views->clear();
  HighLights::instance().clear();
}

}  // namespace karvo
