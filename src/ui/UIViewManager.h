#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/Application.h"
#include "base/Value.h"

namespace karvo {

class DialogUIBase;
class LoadingBase;
class UIView;
class WaitingUIBase;
struct StyledText;

// What the advisor is made with.
struct AvatarArguments {
  std::string valueKey;
  std::shared_ptr<StyledText> value;
  uint32_t mode = 0;
  std::function<void()> callback = {};
  std::string nickname = {};
  std::string country = {};  // "" is the player's own
  uint32_t style = 1;
};

// What a dialog takes beside its texts and answers.
struct DialogExtras {
  uint32_t layer = 5;        // DIALOG_LAYER of the manager
  Value obj = {};            // the account that the account modes show
  std::string yesText = {};  // text keys in place of the mode's own labels
  std::string noText = {};
  std::string soundName = {};
};

// Decides which layers take input, and owns what stands above the screens: the loading view, the waiting view and
// the stack of dialogs, of which only the top one is shown.
class UIViewManager {
 public:
  enum Layer : uint32_t {
    LOWEST_LAYER,  // the touch areas over the showroom and the battle
    BACK_LAYER,
    DEFAULT_LAYER,
    FRONT_LAYER,
    LOAD_LAYER,
    DIALOG_LAYER,
    WAITING_LAYER,
    TOP_DIALOG_LAYER,
  };
  enum class LoadingBackground { Splash, GamePlay };

  // Start-up makes it, before the window and the first view; null before that.
  static UIViewManager* instance() { return Application::find<UIViewManager>(); }
  static UIViewManager* createInstance() { return &Application::current()->ensure<UIViewManager>(); }
  UIViewManager();
  ~UIViewManager();

  static std::string getViewInfo(const UIView* view);
  uint32_t requestID() { return nextId_++; }

  uint32_t layer() const;  // the top one at present
  bool isEffectiveLayer(uint32_t layer) const;
  UIView* topView() const;
  bool haveDialog() const;

  void playSound(const std::string& name);

  // The bar over its background. The load mode is one of LoadingBase.
  void createLoading(LoadingBackground background, uint32_t loadMode);
  bool haveLoadingView() const { return loadingView_ != nullptr; }
  void playLoadingBar(double percent);
  void resetLoadingBar();
  void destoryLoading();

  // Covers the screen until no file is loading and `setWaitingPrepared` was called as often as this; then runs
  // the callbacks. A prepared one announces no request and waits for files only.
  void createWaiting(std::function<void()> callback = {}, bool isPrepared = false);
  void createWaitingResource(std::function<void()> callback = {}) { createWaiting(std::move(callback), true); }
  void setWaitingPrepared();
  // Gives up waiting; no callback runs.
  void destoryWaiting();
  bool haveWaitingView() const { return waitingView_ != nullptr; }

  // Null is allowed in both and does nothing more than clear the touches.
  void createThisDialog(std::shared_ptr<UIView> view);
  void destoryThisDialog(UIView* view);
  bool haveThisDialog(const UIView* view) const;
  const std::vector<std::shared_ptr<UIView>>& dialogViews() const { return dialogViews_; }
  UIView* topDialog() const { return dialogViews_.empty() ? nullptr : dialogViews_.back().get(); }

  // The mode and the style are those of DialogUIBase. Texts are keys or ready texts; an empty title is the usual
  // one. The dialog has left the stack when an answer runs.
  std::shared_ptr<DialogUIBase> createDialog(const std::string& contentKey, uint32_t mode, const std::string& title,
                                             const std::string& message, uint32_t style = 1,
                                             std::function<void()> callback1 = {}, std::function<void()> callback2 = {},
                                             const DialogExtras& extras = {});
  std::shared_ptr<DialogUIBase> createTopDialog(const std::string& contentKey, uint32_t mode, const std::string& title,
                                                const std::string& message, uint32_t style = 0,
                                                std::function<void()> callback1 = {},
                                                std::function<void()> callback2 = {});

  // The advisor; push it with createThisDialog.
  std::shared_ptr<UIView> createAvatar(const AvatarArguments& arguments);

  // Empties everything that stands above the screens.
  void clear();

 private:
  LoadingBase& needLoadingView() const;

  uint32_t nextId_ = 0;
  std::string lastLoadingStackTree_, lastWaitingStackTree_, lastDialogStackTree_;
  std::shared_ptr<WaitingUIBase> waitingView_;
  std::shared_ptr<LoadingBase> loadingView_;
  std::shared_ptr<UIView> loadBackground_;
  std::vector<std::shared_ptr<UIView>> dialogViews_;
};

}  // namespace karvo
