/*
 * Loads the pictures and the layout of the mission list, hangs it in the HUD and writes up to
 * three missions into its rows. Missions may arrive before or after the loading: missionInfos
 * keeps the list, and whichever comes second draws it through refreshState. Entries beyond the
 * third row are ignored.
 */
#include "screens/hud/GameStepUIBase.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/resource/LT.h"
#include "screens/hud/HUDBase.h"
#include "ui/UIViewFactory.h"
#include "ui/XMLResourcesBase.h"
#include "ui/display/UIText.h"

namespace karvo {

namespace {

constexpr const char* pictures[] = {"GameStep_Background", "Green", "White", "Finish"};
constexpr size_t rows = 3;

}  // namespace

void GameStepUIBase::startLoading() {
  std::vector<UIViewResource> wanted;
  for (const char* picture : pictures) {
    wanted.push_back({.key = picture, .url = fmt::format("assets/baseui/gamestep/{}.png", picture)});
  }
  // Until then nobody else need hold it.
  loadResources(wanted, [this, self = shared_from_this()] {
    for (const char* picture : pictures) addResource(picture, getBitmapDataResource(picture));
    UIViewFactory::instace().loadFromXml(*this, XMLResourcesBase::getXMLByName(XMLResourcesBase::GAME_STEP));
    addToParent(&hud_);
    refreshState(missions_);
  });
}

void GameStepUIBase::missionInfos(Missions missions) {
  missions_ = std::move(missions);
  // The group exists once the layout is built; until then the load callback is what draws the
  // stored list.
  if (child("group")) refreshState(missions_);
}

void GameStepUIBase::refreshState(const Missions& missions) const {
  for (size_t i = 0; i < std::min(missions.size(), rows); ++i) {
    // Entries must not be null. A state outside WAIT to END leaves its row as it was. Views are
    // numbered from 1, so missions[0] fills green_1, white_1, finish_1 and text_1.
    const auto& mission = *missions[i];
    if (mission.state < MissionInfo::WAIT || mission.state > MissionInfo::END) continue;
    const bool isWaiting = mission.state == MissionInfo::WAIT;
    const auto part = [&](const char* name) { return fmt::format("group/{}_{}", name, i + 1); };
    at(part("green")).setVisible(!isWaiting);
    at(part("white")).setVisible(isWaiting);
    at(part("finish")).setVisible(mission.state == MissionInfo::END);
    at<UIText>(part("text"))
        .setText(LT(LTString(mission.title()), LTOption::T24,
                    {isWaiting ? LTOption::COLOR_LIGHTKHAKI : LTOption::COLOR_8ABA00, LTOption::ALIGN_LEFT}));
  }
}

}  // namespace karvo
