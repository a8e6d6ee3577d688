#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/ConstTypes.h"
#include "base/Value.h"
#include "ui/dialogs/DialogModes.h"

namespace karvo {

class AchievementInfo;
struct Image;
struct PrevLegion2DStatus;
struct RankLevelUpInfo;

// What can be opened in the lobby. A row of the screens' own table (screens/frame/Screens.cpp) tells all about each.
enum class Screen : uint8_t {
  Main,
  Bottom,
  Garage,
  Upgrade,
  Pattern,
  Decal,
  Information,  // the panel beside the four above
  Technology,
  Store,
  Battle,
  Legion,
  About,
  Option,
  Credit,
  MyShowRoom,
  GameResult,
  Achievement,
  // At the side.
  Chat,
  Friend,
  // Pop-ups.
  TechEquip,
  TextureDownloading,
  PersonalIntroduce,
  LegionVsLegionIntroduce,
  RankIntroduce,
  LevelUp,
  PatternDecalCountdown,
  AchievementDialog,
  Sale,
  PlanShowItem,
  Sign,
  TaskDialog,
  COUNT
};

// Values of ScreenArguments::mode.
namespace SCREEN_MODE {
inline constexpr uint32_t LEGION_PERSONAL = 1;  // the player's own side of the clan screen
inline constexpr uint32_t LEGION_RANKINGS = 2;
inline constexpr uint32_t STORE_DIAMOND = 0;
inline constexpr uint32_t STORE_FUND = 1;
inline constexpr uint32_t STORE_VIP = 2;
inline constexpr uint32_t SALES = 1;  // of the pop-up with offers
inline constexpr uint32_t PROMOTIONS = 2;
}  // namespace SCREEN_MODE

// What a screen or pop-up is opened with; each takes what concerns it.
struct ScreenArguments {
  uint32_t mode = 0;                                              // a tab, a page, a kind of list
  uint32_t subMode = NOT_SET;                                     // a tab of the chat
  std::optional<uint32_t> selected = {};                          // what the screen opens on; NOT_SET: its own choice
  uint32_t type = NOT_SET, subType = NOT_SET, modelId = NOT_SET;  // a sale to show first
  std::shared_ptr<PrevLegion2DStatus> legion = nullptr;           // the page of the clan screen to show again
  bool needSave = true;                                           // … and whether it keeps the one it leaves
  bool isFrontPage = false;                                       // of the clan: no way back through the pages before
  std::shared_ptr<RankLevelUpInfo> levelUp = nullptr;
  std::shared_ptr<AchievementInfo> achievement = nullptr;
};

// What the lobby's state puts before the player. Dialogs and the waiting view are those of UIViewManager; what only
// the screens know is left out here, and `screens` fills it in. The console and tests bring others.
class Presenter {
 public:
  using Callback = std::function<void()>;

  static Presenter& instance();  // made on first use
  virtual ~Presenter() = default;

  // A moment later, when its files are there. False when there is nothing to open.
  virtual bool open(Screen, const ScreenArguments& = {}) { return false; }
  virtual bool isOpen(Screen) const { return false; }
  // Makes the way back from there the same as if the player had come from the main screen.
  virtual void comeFromMain(Screen) {}
  // As the button with the player's name does.
  virtual void openOwnStatistics() {}

  struct Dialog {
    std::string content = {};  // the key that names it
    uint32_t mode = DialogModes::ALERT_MODE;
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
  virtual void askForName(const std::string& /*titleKey*/) {}
  virtual void closeAvatar() {}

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
  // Shows what a battle takes from the energy, then prepares the waiting view.
  virtual void playEnergy(int32_t /*change*/) { setWaitingPrepared(); }

  virtual void playSound(const std::string& name);
  virtual void muteSounds(bool mute);  // while the game is in the background
  void stopAllSounds();
  void forgetBattleMusic();  // the lobby's music need not wait for its end

  virtual void preloadBattleLoading() {}                 // starts loading what the battle's loading screen shows
  virtual void openAddress(const std::string& address);  // in the player's browser
  virtual void exitGame();
  virtual std::optional<Image> screenShot() const;
};

}  // namespace karvo
