#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/Handle.h"
#include "net/ZQNetworkMonitor.h"
#include "net/packet/Battle.h"
#include "rules/BattleAim.h"
#include "rules/NetworkFrameSync.h"
#include "world/World.h"
#include "world/effects/Frustum2D.h"

namespace karvo {

class AbstractEntity;
class ArrowMark;
class BattleHud;
class BattleTutorial;
class ControlOverlay;
class EdgeIcon;
class FollowCamera;
class GameplayWorld;
class GameplayWorldNetworkObject;
class Joystick;
class MiniMap;
class Parachute;
class ParachuteMark;
class Player;
class PlayerDisplay;
class Prop;
class SpecialEffects;
class Transform3D;

// Makes all that is seen of a battle. Whatever is left out is not seen, and the battle goes on the same.
struct BattleParts {
  std::function<std::shared_ptr<BattleHud>(GameplayWorld&)> hud = {};  // for the world's battle type
  std::function<std::shared_ptr<ControlOverlay>(Joystick&, BattleHud&)> overlay = {};
  std::function<std::unique_ptr<FollowCamera>(GameplayWorld&)> camera = {};
  std::function<std::unique_ptr<PlayerDisplay>(Player&)> player = {};
  std::function<std::unique_ptr<SpecialEffects>(GameplayWorld&)> specialEffects = {};
  std::function<std::unique_ptr<ParachuteMark>(Parachute&)> parachute = {};
  std::function<std::unique_ptr<EdgeIcon>(AbstractEntity&, const std::string& image)> edgeIcon = {};
  std::function<std::unique_ptr<ArrowMark>(Prop&)> arrow = {};

  // A model or effect of the battle's pools, which follows the place until the handle dies.
  std::function<Handle(const std::string& name, double radius, std::shared_ptr<Transform3D> place)> lend = {};
  std::function<void(double seconds)> updatePools = {};
  // A server that refused the player has had its say.
  std::function<void()> backToLobby = {};
};

// One battle as the player's own machine runs it. Its own tank obeys at once, on the local clock; everybody else's
// commands are replayed on the remote clock, which follows as far as the server has relayed.
class GameplayWorld : public World {
 public:
  static constexpr double BULLET_SPEED = 500;  // units a second
  static constexpr size_t MOST_PLAYERS = 64;
  static constexpr size_t MOST_ENTITIES = 1000;

  explicit GameplayWorld(std::shared_ptr<Scene> scene, BattleParts parts = {});
  ~GameplayWorld() override;

  // One tick of 1/15 s, in this order.
  void updateInput(double dt);
  void update(double dt) override;
  void clearInput();
  // Once a frame, which lies between the last tick and the next: from 0 to 1.
  void updateDisplay(double dt, double interpolation);
  double interpolation() const { return interpolation_; }

  void addToScene() override;
  void removeFromScene() override;
  void dispose() override;

  // What the server said.
  NetworkFrameSync frameSync;
  uint32_t blueFlagTeam = 0;  // the local player's
  uint32_t deathmatchtarget = 0;
  int32_t rebornPayMoney = 0;
  int32_t rebornPayFund = 0;
  std::vector<XMO_BC_PlayerSkillInfo_skills_skill> localPlayerSkills;
  bool isStaticInfoRecved = false;
  bool isDynimicInfoRecved() const { return isDynimicInfoRecved_; }
  void setDynimicInfoRecved();
  bool isReceiveGameOver = false;
  int battleType() const { return battleType_; }  // of BATTLE_TYPE
  bool isTeamBattle() const;

  // What the next ticks do about it.
  int32_t localNeedQuickPlayFrames = 0;  // owed by the local clock, or the ticks for which it stands still
  int32_t needPauseFrames = 0;           // ticks without input, after a correction
  bool isCatchingUp() const { return isCatchingUp_; }  // with the time that loading took: nobody steers
  bool isFinishGame = false;                           // ends the battle after the coming tick
  bool gameOver() const { return frameSync.isGameOver; }
  // What follows the end; with both flags when the battle's line broke.
  void finishGame(bool isUnlinked, bool isNetworkError);

  // Both sides.
  struct Sides {
    int32_t team1Score = 0, team2Score = 0;
    int32_t team1KilledCnt = 0, team2KilledCnt = 0;
    int32_t FAKTotalCnt = 0;  // what lies hidden where a battle is about finding it
  };
  Sides sides;
  std::array<uint32_t, 2> toldKills{};  // as the server last counted them
  int32_t blueTeamScore() const { return blueFlagTeam == 1 ? sides.team1Score : sides.team2Score; }
  int32_t redTeamScore() const { return blueFlagTeam == 1 ? sides.team2Score : sides.team1Score; }

  // In the order in which they came.
  const std::vector<std::unique_ptr<Player>>& players() const { return players_; }
  Player* localPlayer() const { return localPlayer_; }
  Player* getPlayer(uint32_t id) const;  // or null
  Player* createPlayer(const XMO_BC_StaticPlayerInfo& info);
  void removePlayer(uint32_t id);
  static bool isSameTeam(const Player& a, const Player& b);
  // Best first. The list is good until the next call.
  const std::vector<Player*>& updatePlayersRank();

  const std::map<uint32_t, std::unique_ptr<AbstractEntity>>& entities() const { return entities_; }
  AbstractEntity* getEntity(uint32_t id) const;  // or null
  void addEntity(std::unique_ptr<AbstractEntity> entity);
  void removeEntity(uint32_t id);
  void handleEntityEvent(const XMO_BC_EntityEvent& event, bool isPreDispatched);
  void handleAddMine(const XMO_BC_MineInfo& info);
  void handleAddProp(const XMO_BC_PropInfo& info);
  void handleArrowEvent(const XMO_BC_Arrow_Info& info);

  // Shots and sights; the server decides what is hit.
  void takeAim(bool needUpdate = false);
  BattleAim::Shot detectFireCollision(const Player& shooter) const;
  bool detectTargetVisible(glm::dvec2 target) const;
  glm::vec3 getScreenPosition(const glm::vec3& place) const;  // pixels, and the depth
  bool isInView(glm::dvec2 center, double radius) const;
  const Frustum2D& frustum() const { return frustum_; }  // for the pools

  // What there is to see. All but the tutorial are always there, if only to show nothing.
  void initHUD(int battleType);
  void miniMapVisibal(bool isVisible);
  BattleHud& hud() const { return *hud_; }
  FollowCamera& cameraController() const { return *cameraController_; }
  SpecialEffects& specialEffects() const { return *specialEffects_; }
  BattleTutorial* tutorial() const { return tutorial_.get(); }
  const BattleParts& parts() const { return parts_; }
  // Shows a model or effect of the pools until the handle dies; release() it where it ends by itself.
  [[nodiscard]] Handle show(const char* name, double radius, std::shared_ptr<Transform3D> place) const;
  GameplayWorldNetworkObject& network() const;
  uint32_t nextRobotColor();  // red, green, blue and alpha, for what shows the robots' minds

  // Of this battle, for the figures at the end of a run.
  struct Figures {
    int32_t lag = 0;  // the longest, in frames
    int32_t corrections = 0;
    int32_t snaps = 0;
    int32_t shots = 0;
  };
  Figures figures;

 private:
  void doUpdate(double dt, bool isQuick);
  void catchUp(double dt);
  void physicsStep(double dt, bool isQuick);
  void planQuickStep(bool hasInput);
  void updateEntities(double dt);
  void noteEntity(uint32_t id, const char* marks);
  void updatePlayersIcon();
  void checkGameEnd();
  bool hasLocalInput() const;
  std::string describe(const XMO_BC_EntityEvent& event) const;
  template <class Act>
  void forAdvancing(Act act);

  BattleParts parts_;
  std::shared_ptr<BattleHud> hud_;
  std::unique_ptr<FollowCamera> cameraController_;
  std::unique_ptr<SpecialEffects> specialEffects_;
  std::unique_ptr<BattleTutorial> tutorial_;
  std::unique_ptr<MiniMap> miniMap_;  // only where it is switched on

  std::vector<std::unique_ptr<Player>> players_;
  std::vector<Tank*> tanks_;  // of all players
  Player* localPlayer_ = nullptr;
  std::vector<Player*> sortedplayers_;
  std::map<uint32_t, std::unique_ptr<AbstractEntity>> entities_;
  std::map<uint32_t, std::string> entityHistory_;  // a "+" or "-" each time that one came or went

  int battleType_ = 0;
  bool hasHUD_ = false;
  double correctionRadian_;  // by which shots bend towards an enemy
  double interpolation_ = 1;
  Frustum2D frustum_;
  bool isDynimicInfoRecved_ = false;
  int64_t dynimicInfoRecvedTick_ = 0;
  uint32_t robotColor_ = 0xFF00;
  bool isFirstTimeUpdate_ = true;
  bool needQuickPlay_ = false;
  bool isCatchingUp_ = false;
  DelaySyncAgent remoteDelaySyncAgent_;
};

}  // namespace karvo
