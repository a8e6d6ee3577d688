#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/ConstTypes.h"
#include "base/Value.h"

namespace karvo {

// What the lobby controller, the dispatcher and the managers put before the player without having a
// screen of their own, and the states that they move the game to. The one here uses UIViewManager, the
// state machine and the sounds; the console and tests bring others.
class Presenter {
 public:
  using Callback = std::function<void()>;

  static Presenter& instance();  // made on first use
  virtual ~Presenter() = default;

  // The modes and styles are those of DialogUIBase.
  struct Dialog {
    std::string content = {};  // the key that names it
    uint32_t mode = 1;
    std::string title = {};
    std::string message = {};  // a key or a ready text; empty: the content's text
    uint32_t style = 0;
    Callback yes = {};
    Callback no = {};
    std::string yesText = {};
    std::string noText = {};
    Value account = {};  // what the account modes show
    bool isTop = false;  // above everything, as session errors are
  };
  virtual void createDialog(const Dialog& dialog);
  void createTopDialog(const std::string& key, Callback confirmed = {}) {
    createDialog({.content = key, .yes = std::move(confirmed), .isTop = true});
  }
  // The advisor says the key's text, or a ready one; the callback runs when the player dismisses her.
  virtual void createAvatar(const std::string& key, Callback dismissed = {}, const std::string& message = {});
  // The advisor asks for a nickname and stays until one is accepted.
  virtual void askForName(const std::string& titleKey);
  virtual void closeAvatar();

  // The waiting view covers the screen until it is prepared as often as it was created and no file is
  // loading; then its callbacks run.
  virtual void createWaiting(Callback callback = {});
  virtual void createWaitingResource(Callback callback);  // waits for files only
  virtual void setWaitingPrepared();
  virtual void destoryWaiting();  // no callback runs
  virtual bool haveLoadingView() const;
  // A dialog, or the loading or waiting view, is in front of the lobby.
  virtual bool isCovered() const;
  virtual bool haveDialog() const;

  virtual void playSound(const std::string& name);
  virtual void stopAllSounds();
  virtual void muteSounds(bool mute);  // while the game is in the background
  virtual void forgetBattleMusic();    // the lobby's music need not wait for its end

  // Starts loading what the battle's loading screen shows.
  virtual void preloadBattleLoading();
  virtual void downloadMaps();                           // goes on with it, or begins it once
  virtual void openAddress(const std::string& address);  // in the player's browser
  virtual void exitGame();
};

// The sounds, the loading screen and the map packages, as far as they are built; start-up fills it.
struct PresenterHooks {
  static PresenterHooks& instance();
  std::function<void()> stopAllSounds;
  std::function<void(bool)> muteSounds;
  std::function<void()> forgetBattleMusic;
  std::function<void()> preloadBattleLoading;
  std::function<void()> downloadMaps;
  std::function<void(const std::string& titleKey)> askForName;
  std::function<void()> closeAvatar;
  std::function<void()> exitGame;
};

// A reward that flashes in the middle of the lobby. One is shown at a time.
class HighLight {
 public:
  virtual ~HighLight() = default;
  virtual bool isLoaded() const = 0;
  virtual bool isShown() const = 0;
  virtual void show() = 0;    // and applies its reward to the top bar; starts closeCountdown
  virtual void remove() = 0;  // runs its callback
};

class HighLights {
 public:
  using Callback = std::function<void()>;
  using Create = std::function<std::shared_ptr<HighLight>(const std::string& kind, double number, uint32_t id,
                                                          uint32_t serial, Callback callback)>;
  static HighLights& instance();

  Create create;                                    // the screen's; while there is none, rewards come without a flash
  std::vector<std::shared_ptr<HighLight>> waiting;  // the first one is shown, or the next

  // The kind is a number style, or "tank", "pattern", "decal", "person", "legion", "mc" or "tech". Outside
  // the lobby nothing is made, and the callback never runs.
  void createHighLight(const std::string& kind, double number, uint32_t id = 0, uint32_t serial = NOT_SET,
                       Callback callback = {});
  // The one on screen has had its time.
  void showNext();
  // The lobby closes: all of them end.
  void clear();

 private:
  void queue(const std::shared_ptr<HighLight>& highLight);
};

}  // namespace karvo
