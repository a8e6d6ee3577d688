/*
 * Leads a player through the training battle, step by step. step_ points into a fixed table whose
 * rows say which text to show, whether the fire button is needed and what follows. Messages fill
 * missions_ and report progress; a mission that reaches its target raises an event, and the hook
 * made in the constructor then closes the shown mission and enters the next step, after some
 * praise where the row has it. Meanwhile update() waits for the first shot and updateDisplay()
 * turns an arrow towards the current target. The last two functions serve the end of any battle.
 */
#include "world/battle/BattleTutorial.h"

#include <algorithm>
#include <cmath>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

#include "base/Configuration.h"
#include "base/NotifyCenter.h"
#include "lobby/GameTables.h"
#include "lobby/battles/BattleRecords.h"
#include "lobby/progress/GameStepManager.h"
#include "net/packet/Battle.h"
#include "ui/UIWindow.h"
#include "world/battle/BattleHud.h"
#include "world/battle/FollowCamera.h"
#include "world/battle/Joystick.h"
#include "world/battle/Player.h"

namespace karvo {

namespace {

// Ranks are compared only between two steps that both have one, so this value must stay apart from
// the real ranks.
constexpr int unranked = -1;

bool hasKeys() { return configuration().controllerType == Configuration::Controller::Keyboard; }

// Where the arrow floats: over the middle of the picture, higher in a square window.
glm::vec3 arrowPlace() {
  constexpr float wideShape = 0.5625f, designWidth = 960, distance = 6;
  const auto* window = UIWindow::instance();
  const glm::vec2 size = window ? glm::vec2(window->defaultScreenResolution()) : glm::vec2(designWidth, 540);
  // At 960 by 540 the shape gives 1 and the width adds nothing, so the height is 0.9. At 960 by
  // 960 it is 1.6, and at 1920 by 1080 the double width adds 0.25, which makes 1.15.
  return {0, 0.9f * size.y / size.x / wideShape + (size.x / designWidth - 1) * 0.25f, distance};
}

}  // namespace

struct BattleTutorial::Step {
  std::string_view name;
  int rank;                      // one without is entered whenever it is asked for
  bool shoots = false;           // the player needs the fire button
  const char* text = nullptr;    // in place of the mission's own
  const char* keys = nullptr;    // the same for who has a keyboard
  const char* next = nullptr;    // once its mission is done; null: the battle ends
  const char* praise = nullptr;  // before that
};

// The order of the rows matters as well as the ranks: mission() compares positions in this array,
// and the constructor starts at the first row. A gap between ranks does no harm, since only their
// order is used.
const BattleTutorial::Step BattleTutorial::steps[] = {
    {"none", 0},
    {"WELCOME", 1, false, "TUTORIAL_BATTLE_WELCOME_TEXT", "TUTORIAL_BATTLE_WELCOME_TEXT_KEYS"},
    {"MISSION_1", 2, false, nullptr, nullptr, "MISSION_2_1", "TUTORIAL_BATTLE_MISSION_1_COMPLETE"},
    {"MISSION_2_1", 4, true, nullptr, "TUTORIAL_BATTLE_MISSION_2_TEXT_KEYS", "MISSION_2_2"},
    {"MISSION_2_2", 5, true, "TUTORIAL_BATTLE_MISSION_2_STEP2", nullptr, "MISSION_3"},
    {"MISSION_3", unranked, true, nullptr, nullptr, nullptr, "TUTORIAL_BATTLE_MISSION_3_COMPLETE"},
    {"FINISH", 6},
};

const BattleTutorial::Step* BattleTutorial::find(std::string_view name) {
  const auto found = std::ranges::find(steps, name, &Step::name);
  return found == std::end(steps) ? nullptr : found;
}

BattleTutorial::BattleTutorial(GameplayWorld& world, BattleHud& hud) : world_(world), hud_(hud), step_(steps) {
  hud_.showSpecial(false);
  if (configuration().USE_LOCK) hud_.hideOutButtonVisible();
  hud_.setGameStepView();
  auto* events = NotifyCenter::instance();
  if (!events) return;
  hooks_.push_back(events->battleMissionComplete.add([this](uint32_t id) {
    // The event may tell of a mission that is not on show; that one is finished later, when
    // showMission() finds it ended.
    if (shownMission_ && shownMission_->missionID() == id) finishMission();
  }));
  hooks_.push_back(events->joyStickMove.add([this] { enterStep("MISSION_1"); }));
  hooks_.push_back(events->fire.add([this] { hasFired_ = true; }));
}

BattleTutorial::~BattleTutorial() = default;

std::string_view BattleTutorial::step() const { return step_->name; }

void BattleTutorial::setController(const Joystick& joystick) const {
  joystick.overlay().setScoreButtonVisible(false);
  joystick.overlay().setScopeButtonVisible(false);
  // Hidden until showMission() enters a step whose row has `shoots`.
  joystick.overlay().setFireButtonVisible(false);
}

ControlOverlay* BattleTutorial::overlay() const {
  const auto* player = world_.localPlayer();
  return player ? &player->joystick()->overlay() : nullptr;
}

// -- steps ----------------------------------------------------------------------------------------------

void BattleTutorial::enterStep(std::string_view step) {
  // An empty name shows the current step again without changing it, for instance after
  // setTutorialMission() has moved step_ by itself.
  if (!step.empty()) {
    const auto* wanted = find(step);
    // With both ranks known, a step must lie further on: at MISSION_2_1, rank 4, a move of the
    // joystick asks for MISSION_1, rank 2, and is refused. This also keeps a repeated event from
    // starting the same step twice.
    const bool isRanked = wanted && wanted->rank != unranked && step_->rank != unranked;
    if (!wanted || (isRanked && wanted->rank <= step_->rank)) return;
    step_ = wanted;
  }
  if (step_->name == "WELCOME") {
    welcome();
  } else if (step_->next || step_->praise) {
    showMission();
  }
}

void BattleTutorial::welcome() {
  showText(hasKeys() ? step_->keys : step_->text, [this] { enterStep("MISSION_1"); });
  if (auto* controls = overlay()) controls->showMoveAnimation();
}

void BattleTutorial::showText(const char* key, std::function<void()> then) {
  // Cleared first, so that progress and completion of the mission are no longer matched against a
  // tip that has gone.
  shownMission_ = nullptr;
  hud_.removeTip();
  hud_.showTip(key, std::move(then));
}

// The last mission that begins with this step or one before it.
std::shared_ptr<MissionInfo> BattleTutorial::mission() const {
  std::shared_ptr<MissionInfo> found;
  for (const auto& mission : missions_) {
    const auto* start = find(mission->startStep());
    // Both pointers lie in `steps`, so comparing them compares places in the story. A mission that
    // starts with MISSION_2_1 also serves MISSION_2_2, unless a later one in the list has begun by
    // then. A start step that the table lacks is passed over.
    if (start && start <= step_) found = mission;
  }
  return found;
}

void BattleTutorial::showMission() {
  auto* controls = overlay();
  if (controls && step_->shoots) controls->setFireButtonVisible(true);
  const auto mission = this->mission();
  if (!mission) return;
  // It may have been done while another text was there.
  if (mission->state == MissionInfo::END) return finishMission();
  hud_.removeTip();
  shownMission_ = mission;
  // Keys are used where the player has a keyboard and the row has such a text. If what remains is
  // null, the HUD shows the mission's own text.
  hud_.showMissionTip(mission, hasKeys() && step_->keys ? step_->keys : step_->text);
  if (controls && step_->name == "MISSION_2_1") controls->showFireHighLightAnimation();
  aimAt(*mission);
  showArrow(true);
}

void BattleTutorial::finishMission() {
  shownMission_ = nullptr;
  hud_.removeTip();
  // Of the rows that show a mission, those without praise all name a next step. A new row must do
  // the same, as a null name cannot be turned into a string view.
  if (!step_->praise) return enterStep(step_->next);
  showArrow(false);
  // The next step waits until the praise has gone, and `next` holds what the row named when the
  // mission was done. MISSION_3 names none, so its praise is followed by the end of the battle.
  showText(step_->praise, [this, next = step_->next] { next ? enterStep(next) : void(world_.isFinishGame = true); });
}

// -- missions -------------------------------------------------------------------------------------------

void BattleTutorial::setTutorialMission(const XMO_BC_Freshman_Mission_Info& message) {
  const auto& rows = GameTables::TUTORIAL_BATTLE_MISSION();
  // A mission that the table lacks is ignored.
  if (!rows.find("id", message.mission_id)) return;
  // The first message builds the whole list, and its mission divides it: with rows 1, 2 and 3 and
  // a message for 2, mission 1 has ended, 2 starts and 3 waits.
  if (missions_.empty()) {
    uint32_t state = MissionInfo::END;  // of those before it
    for (const auto& row : rows) {
      const bool isThis = row.whole("id") == message.mission_id;
      auto own = std::make_shared<XMO_BC_Freshman_Mission_Info>();
      own->mission_id = row.whole("id");
      missions_.push_back(std::make_shared<MissionInfo>(std::move(own), row, isThis ? MissionInfo::START : state));
      if (!isThis) continue;
      state = MissionInfo::WAIT;
      // Set directly and not through enterStep(), so nothing is shown yet and no rank is checked.
      // This lets a player who comes back go on in the middle.
      if (const auto* start = find(row["start_step"].text())) step_ = start;
    }
  }
  for (const auto& mission : missions_) {
    if (mission->missionID() != message.mission_id) continue;
    // The placeholder made above holds just the id; the message brings the points and the rest.
    mission->missionXMO = std::make_shared<XMO_BC_Freshman_Mission_Info>(message);
    mission->state = MissionInfo::START;
  }
  hud_.showMissions(missions_);
}

void BattleTutorial::setTutorialMissionProgress(const XMO_BC_Freshman_Mission_Progress& message) {
  // What follows may lead to the next mission, and that to another one.
  const auto missions = missions_;
  for (const auto& mission : missions) {
    if (mission->missionID() != message.mission_id) continue;
    // Compared before the new value is stored, so that the HUD hears of real changes only.
    const bool hasChanged = mission->currentValue() != message.cur_val;
    mission->currentValue(message.cur_val);
    if (shownMission_ == mission && hasChanged) hud_.setMissionProgress(message.cur_val);
    if (mission->currentValue() != mission->targetValue()) {
      aimAt(*mission);
      continue;
    }
    // The state comes before the event, because its hook may enter another step at once, and
    // showMission() has to see that this mission is done.
    mission->state = MissionInfo::END;
    if (auto* events = NotifyCenter::instance()) events->battleMissionCompleteEvent(message.mission_id);
  }
  hud_.showMissions(missions_);
}

// -- the arrow ------------------------------------------------------------------------------------------

void BattleTutorial::aimAt(const MissionInfo& mission) {
  for (const auto& point : mission.missionXMO->points) {
    // Points count from 1: with a progress of 0 the arrow aims at point 1. If no point fits, or
    // its place is not finite, the old target stays.
    if (point.index == mission.currentValue() + 1 && std::isfinite(point.x) && std::isfinite(point.y))
      target_ = {point.x, point.y};
  }
}

void BattleTutorial::showArrow(bool isShown) {
  // arrow_ itself tells whether the arrow is shown, so a repeated call changes nothing. A new
  // arrow gets its own transform, which updateDisplay() fills.
  if (isShown == static_cast<bool>(arrow_)) return;
  hud_.showDistance(isShown);
  isShown ? arrow_.follow(world_, "arrow", 1, std::make_shared<Transform3D>()) : arrow_.reset();
}

void BattleTutorial::update(double seconds) {
  auto* player = world_.localPlayer();
  // The step moves on when the gun can fire again after a shot, not at the shot itself. hasFired_
  // is not reset, so an earlier shot counts too.
  if (hasFired_ && step_->name == "MISSION_2_1" && player && player->numericalObject().canFire())
    enterStep("MISSION_2_2");
  hud_.updateCoolingText(seconds);
}

void BattleTutorial::updateDisplay(double) {
  const auto* player = world_.localPlayer();
  if (!arrow_ || !target_ || !player) return;
  const glm::dvec2 way = *target_ - player->displayPosition();
  writeDistance(way);
  // In the camera's frame it lies like the needle of a compass.
  const auto camera = glm::inverse(world_.cameraController().cameraWorldToLocal());
  // The bearing of the target less that of the camera's third axis, as the map's y is the scene's
  // z. A target along y, with that axis along x, gives a quarter turn.
  const double turn = std::atan2(way.y, way.x) - std::atan2(camera[2].z, camera[2].x);
  // The steps apply to the arrow in reverse: it turns about its own z axis, is tilted by 60
  // degrees, moves to its place before the camera and then goes into the world.
  auto place = glm::translate(camera, arrowPlace());
  place = glm::rotate(place, glm::radians(60.f), {1, 0, 0});
  arrow_.place->copyFormMatrix3D(glm::rotate(place, static_cast<float>(turn), {0, 0, 1}));
}

void BattleTutorial::writeDistance(glm::dvec2 way) {
  // Rounded up, so 12.3 is shown as 13, and the HUD is told only when the whole number changes.
  const auto distance = static_cast<uint32_t>(std::ceil(glm::length(way)));
  if (distance != std::exchange(distance_, distance)) hud_.setDistance(distance);
}

// -- any battle's end -----------------------------------------------------------------------------------

bool BattleTutorial::needShowGameOverDialog() {
  // The first two tutorial battles end without the dialog.
  return !GameStepManager::isAvatarTutorialWelcome() && !GameStepManager::isAvatarTutorialFirstBattle();
}

void BattleTutorial::gameOverHandler(bool isUnlinked) {
  auto& progress = GameStepManager::instance();
  // A welcome battle that ended unlinked leaves the progress where it was, so that step is still
  // ahead. The second battle moves it on in either case.
  if (GameStepManager::isAvatarTutorialWelcome() && !isUnlinked) {
    progress.currentRookieStepName(GAMESTEP::FIRSTBATTLE);
  } else if (GameStepManager::isAvatarTutorialSecondBattle()) {
    progress.currentRookieStepName(GAMESTEP::UPGRADE_ENTER);
  }
}

}  // namespace karvo
