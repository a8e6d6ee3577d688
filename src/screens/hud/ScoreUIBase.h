#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "base/Handle.h"
#include "net/packet/Forward.h"
#include "ui/dialogs/PopUI.h"

namespace karvo {

class HUDBase;
class Player;
class PlayerScoreObjectBase;

// The table of players that pops up in a battle: as the battle stands, with the wait for the next life, or at the end.
class ScoreUIBase : public PopUI {
 public:
  static void preloadResource();

  ScoreUIBase(HUDBase& hud, int battleType);
  ~ScoreUIBase() override;
  void startLoading() override;
  void update(double seconds) override;
  void dispose() override;
  const Handlers& handlers() const override;

  // One showing. The callback is called once, by the button that leads on.
  struct Showing {
    std::function<void()> callback = {};
    bool isDead = false;
    double seconds = 0;  // until the next life
    bool canPay = false;
  };
  void setTo(Showing showing);
  bool isdead() const { return showing_.isDead; }
  bool isGameOver() const;

  void addPlayer(Player& player);
  void removePlayer(const Player& player);

  void onHitOut() override {}  // only its buttons close it
  void closeUI() override;

 private:
  void writeHeadings();
  void setToDead();
  void refresh();
  void refreshTeams();
  void writeTitle(const char* key, const char* color, const char* icon = nullptr);
  void place(std::span<Player* const> players, std::span<const double> slots);
  void countDown();
  void onContinueClicked();
  void onScoreButtonClicked();

  HUDBase& hud_;
  const int battleType_;
  Showing showing_;
  double timeCounter_ = 0;
  std::optional<int64_t> ownScore_, enemyScore_;  // as last drawn
  std::string title_;
  Atlases rowAtlas_;
  std::vector<std::shared_ptr<PlayerScoreObjectBase>> rows_;
  Handle onRevenge_;
};

// What stands over a board of two teams.
struct BoardTitle {
  const char* text;
  const char* color;
  const char* icon;  // in place of the text, or null
  bool isOwnFirst;   // of the two lists
};
struct BoardState {
  int64_t own = 0, enemy = 0;  // scores, or kills
  bool isDead = false;         // the local player
  bool isOver = false;
  uint32_t team = 0;                           // the local player's
  const XMO_GameResult_200* result = nullptr;  // once the server told it
};
BoardTitle titleOf(const BoardState& state);

}  // namespace karvo
