/*
 * Passes events from the code that raises them to whoever has added a callback to the matching
 * Signal. A listener adds itself to a public signal and keeps the returned Handle; a raiser calls
 * the method that executes this signal, and the callbacks run before that call returns. The
 * Application holds the instance, so createInstance must come before instance() can be used, and a
 * new instance starts with no listeners.
 */
#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>

#include "base/Application.h"
#include "base/Signal.h"

namespace karvo {

// Declarations are enough, because the signals only pass pointers on and never look inside; this
// keeps the header free of the classes' own headers.
class Player;
class UITouch;

// The game's events: battles, touches and the tutorial raise them, screens and the lobby controller
// listen. Both sides know only this. All of it is here, so that every library can raise.
class NotifyCenter {
 public:
  // Null before the first createInstance.
  static NotifyCenter* instance() { return Application::find<NotifyCenter>(); }
  // Listeners of an earlier instance go with it.
  static NotifyCenter& createInstance() {
    // The drop has to come first: the constructor throws while instance() still finds an earlier
    // one. An Application must be current, here and in dispose().
    Application::current()->drop<NotifyCenter>();
    return Application::current()->create<NotifyCenter>();
  }
  NotifyCenter() {
    if (instance()) throw std::logic_error("NotifyCenter is a singleton");
  }
  // Handles that listeners still hold may die later without harm, as they refer to the signal's
  // list only weakly.
  static void dispose() { Application::current()->drop<NotifyCenter>(); }

  // The pointers are passed on unchecked and without ownership, so null reaches the callbacks as
  // it is.
  Signal<Player*> playerEnter{"NotifyCenter.playerEnter"};
  Signal<Player*> playerLeave{"NotifyCenter.playerLeave"};
  Signal<Player*> playerManaged{"NotifyCenter.playerManaged"};
  Signal<Player*, Player*> playerKilled{"NotifyCenter.playerKilled"};  // victim, killer
  Signal<Player*> beAttacked{"NotifyCenter.beAttacked"};               // attacker
  Signal<double> gameTime{"NotifyCenter.gameTime"};                    // seconds left
  Signal<uint32_t, uint32_t> gameScore{"NotifyCenter.gameScore"};      // red, blue
  Signal<> gameQuit{"NotifyCenter.gameQuit"};
  // name() gives gameResult here, not the member's name.
  Signal<> gameOver{"NotifyCenter.gameResult"};
  Signal<> battleAlreadyOver{"NotifyCenter.battleAlreadyOver"};
  // player, type, subType, additionType, score
  Signal<Player*, uint32_t, uint32_t, uint32_t, uint32_t> specialEvent{"NotifyCenter.specialEvent"};
  // The string is passed by reference and may be a temporary, so a listener that needs it after
  // its callback must copy it.
  Signal<const std::string&> dateException{"NotifyCenter.dateException"};
  Signal<UITouch*> touchEvent{"NotifyCenter.touchEvent"};
  Signal<int> revengeEvent{"NotifyCenter.revengeEvent"};  // role id; -1 clears
  Signal<int> fakTotalCntEvent{"NotifyCenter.fakTotalCntEvent"};
  Signal<> refreshDMIndoEvent{"NotifyCenter.refreshDMIndoEvent"};
  Signal<uint32_t> battleMissionComplete{"NotifyCenter.battleMissionComplete"};
  Signal<> joyStickMove{"NotifyCenter.joyStickMove"};
  Signal<> fire{"NotifyCenter.fire"};

  // An exception from a callback leaves through this call, and the callbacks after it in the list
  // are skipped for that round.
  void notifyPlayerEnter(Player* player) { playerEnter.execute(player); }
  void notifyPlayerLeave(Player* player) { playerLeave.execute(player); }
  void notifyPlayerManaged(Player* player) { playerManaged.execute(player); }
  void notifyPlayerKilled(Player* victim, Player* killer) { playerKilled.execute(victim, killer); }
  void notifyBeAttacked(Player* attacker) { beAttacked.execute(attacker); }
  void notifyGameTime(double secondsLeft) { gameTime.execute(secondsLeft); }
  void notifyGameScore(uint32_t red, uint32_t blue) { gameScore.execute(red, blue); }
  void notifyGameQuit() { gameQuit.execute(); }
  void notifyGameOver() { gameOver.execute(); }
  void notifyBattleAlreadyOver() { battleAlreadyOver.execute(); }
  // Four neighbouring arguments share one type, so the compiler does not notice a swap; keep the
  // order the same here, in the signal and in the listeners.
  void notifySpecialEvent(Player* player, uint32_t type, uint32_t subType, uint32_t additionType, uint32_t score) {
    specialEvent.execute(player, type, subType, additionType, score);
  }
  void notifyDateException(const std::string& description = {}) { dateException.execute(description); }
  void notifyTouchEvent(UITouch* touch) { touchEvent.execute(touch); }
  void notifyRevengeEvent(int roleId) { revengeEvent.execute(roleId); }
  void notifyFAKTotalCntEvent(int total) { fakTotalCntEvent.execute(total); }
  void notifyRefreshDeathMatchInfoEvent() { refreshDMIndoEvent.execute(); }
  void battleMissionCompleteEvent(uint32_t mission) { battleMissionComplete.execute(mission); }
  void joyStickMoveEvent() { joyStickMove.execute(); }
  void fireEvent() { fire.execute(); }
};

}  // namespace karvo
