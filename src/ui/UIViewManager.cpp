/*
 * Runs the loading view, the waiting view and the stack of dialogs, and derives from them which
 * layers take input. Opening one of them clears the pending input, and changes to the waiting view
 * or the dialogs end by refreshing the window's touch state. A view that is to be closed is first
 * taken out of its member or the stack, so code that runs during dismiss() or dispose() finds the
 * manager already without it. Stack traces of the last changes are kept for the messages about
 * calls that do not match.
 */
#include "ui/UIViewManager.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/ZQUtility.h"
#include "system/Device.h"
#include "ui/UIHooks.h"
#include "ui/UIWindow.h"
#include "ui/dialogs/DialogUIBase.h"
#include "ui/dialogs/LoadingBase.h"
#include "ui/dialogs/SplashUIBase.h"
#include "ui/dialogs/WaitingUIBase.h"
#include "ui/input/InputController.h"

namespace karvo {

namespace {

std::string conflict(std::string_view head, const std::string& stack) {
  return fmt::format("{} conflict, {}\n<--------------------------->\n", head, stack);
}

void clearInput() {
  if (auto* input = InputController::instance()) input->clear();
}

void refreshTouch() {
  if (auto* window = UIWindow::instance()) window->updateState();
}

// A covered dialog has already been dismissed, so it is just disposed.
void close(UIView& view) {
  if (view.isDisplayed()) view.dismiss();
  view.dispose();
}

}  // namespace

UIViewManager::UIViewManager() = default;
UIViewManager::~UIViewManager() = default;

std::string UIViewManager::getViewInfo(const UIView* view) { return view ? view->toString() : "NULL"; }

// ---- Layers

uint32_t UIViewManager::layer() const {
  // Of the dialogs only the last one counts. With a dialog on layer 5 and a waiting view the
  // result is 6; with one on layer 7 it is 7.
  uint32_t highest = DEFAULT_LAYER;
  if (auto* top = topDialog()) highest = std::max(highest, top->layer);
  if (waitingView_) highest = std::max<uint32_t>(highest, WAITING_LAYER);
  if (loadingView_) highest = std::max<uint32_t>(highest, LOAD_LAYER);
  return highest;
}

bool UIViewManager::isEffectiveLayer(uint32_t which) const {
  const uint32_t highest = layer();
  // Up to FRONT_LAYER nothing blocks anything. From LOAD_LAYER on, lower layers are shut out: with
  // a dialog on layer 5, a view on 5 takes input and one on 2 does not.
  return highest < LOAD_LAYER || which >= highest;
}

UIView* UIViewManager::topView() const {
  UIView* top = waitingView_ ? static_cast<UIView*>(waitingView_.get()) : loadingView_.get();
  for (auto& dialog : dialogViews_) {
    // A dialog replaces the present choice only from a higher layer: against a view on 6, one on 5
    // loses and one on 7 wins. With neither a waiting nor a loading view, the first choice needs
    // at least DIALOG_LAYER. The result may be null.
    if (top ? dialog->layer > top->layer : dialog->layer >= DIALOG_LAYER) top = dialog.get();
  }
  return top;
}

bool UIViewManager::haveDialog() const {
  // The top view need not be a dialog: a waiting view on a high enough layer counts too.
  auto* top = topView();
  return top && top->layer >= DIALOG_LAYER;
}

void UIViewManager::playSound(const std::string& name) {
  if (auto& play = UIHooks::instance().playSound) play(name);
}

// ---- Loading

void UIViewManager::createLoading(LoadingBackground background, uint32_t loadMode) {
  auto& hooks = UIHooks::instance();
  if (hooks.loadingStarted) hooks.loadingStarted();
  if (loadingView_) {
    ZQUtility::ReleaseAssert(
        false, conflict("[UIViewManager] [createLoading]", "_lastLoadingStackTree:\n" + lastLoadingStackTree_));
  }
  // Stored after the check, so that a conflict message shows the earlier trace and not the present
  // call.
  lastLoadingStackTree_ = getStackTrace();
  clearInput();
  const bool isBattle = background == LoadingBackground::GamePlay;
  loadBackground_ = isBattle ? hooks.createBattleLoading() : make<SplashLoadingUIBase>();
  loadingView_ = make<LoadingBase>(isBattle ? LoadingBase::GAMEPLAY_MODE : LoadingBase::SPLASH_MODE, loadMode);
  // The bar is displayed before its background: a UIViewContainer2D on a lower layer that is added
  // to the window is placed under the view that topView() returns, which can then be the bar.
  loadingView_->display();
  loadBackground_->display();
}

// Returns a reference, so the missing view has to end in ReleaseAssert; there is no way to go on
// without it.
LoadingBase& UIViewManager::needLoadingView() const {
  if (!loadingView_) {
    ZQUtility::ReleaseAssert(false, conflict("[UIViewManager] [playLoadingBar] playLoadingBar",
                                             "_lastLoadingStackTree:\n" + lastLoadingStackTree_));
  }
  return *loadingView_;
}

void UIViewManager::playLoadingBar(double percent) { needLoadingView().play(percent); }

void UIViewManager::resetLoadingBar() { needLoadingView().reset(); }

void UIViewManager::destoryLoading() {
  auto& hooks = UIHooks::instance();
  // Runs even when no loading view is open, as the check comes after it.
  if (hooks.loadingCompleted) hooks.loadingCompleted();
  if (!loadingView_) {
    ZQUtility::Assert(false,
                      conflict("[UIViewManager] [destoryLoading]", "_lastLoadingStackTree:\n" + lastLoadingStackTree_));
    return;
  }
  lastLoadingStackTree_ = getStackTrace();
  // The exchange empties the member first, and the temporary pointer keeps the view alive until
  // close() returns.
  close(*std::exchange(loadingView_, nullptr));
  close(*std::exchange(loadBackground_, nullptr));
}

// ---- Waiting

void UIViewManager::createWaiting(std::function<void()> callback, bool isPrepared) {
  // Later calls join a waiting view that is already open and add their callbacks to it.
  if (!waitingView_) {
    clearInput();
    waitingView_ = make<WaitingUIBase>();
  }
  // It may finish, and another may follow, before this function returns.
  auto view = waitingView_;
  // The callback has to be in place before anything below can finish the wait.
  if (callback) view->pushCallback(isPrepared, std::move(callback));
  if (!view->isDisplayed()) view->display();
  // A call that is not prepared raises the count, so two of them need two calls of
  // setWaitingPrepared(). A prepared one leaves the count alone and checks at once.
  if (isPrepared) {
    view->updatePrepared();
  } else {
    view->addNeedPreparedCnt();
  }
  refreshTouch();
  lastWaitingStackTree_ = getStackTrace();
}

void UIViewManager::setWaitingPrepared() {
  if (!waitingView_) {
    ZQUtility::Assert(
        false, conflict("[UILayoutManager] [setWaitingPrepared]", "_lastWaitingStackTree:\n" + lastWaitingStackTree_));
    return;
  }
  // The copy keeps the view alive if updatePrepared() finishes the wait and the member is emptied.
  // The count goes down first, so that the check sees the new number.
  auto view = waitingView_;
  view->releaseNeedPrepareCnt();
  view->updatePrepared();
}

void UIViewManager::destoryWaiting() {
  if (!waitingView_) {
    ZQUtility::Assert(false,
                      conflict("[UIViewManager] [destoryWaiting]", "_lastWaitingStackTree:\n" + lastWaitingStackTree_));
    return;
  }
  lastWaitingStackTree_ = getStackTrace();
  close(*std::exchange(waitingView_, nullptr));
  refreshTouch();
}

// ---- Dialogs

void UIViewManager::createThisDialog(std::shared_ptr<UIView> view) {
  clearInput();
  if (!view) return;
  lastDialogStackTree_ = getStackTrace();
  // The covered dialog is dismissed but not disposed; it stays in the stack and is displayed again
  // when it becomes the top.
  if (auto* top = topDialog(); top && top->isDisplayed()) top->dismiss();
  // Pushed before it is displayed, so that layer() and topDialog() already count it during
  // display().
  dialogViews_.push_back(view);
  view->display();
  refreshTouch();
}

void UIViewManager::destoryThisDialog(UIView* view) {
  if (!view) return;
  // The dialog may lie anywhere in the stack.
  auto found = std::find_if(dialogViews_.begin(), dialogViews_.end(), [&](auto& one) { return one.get() == view; });
  if (found == dialogViews_.end()) {
    ZQUtility::Assert(false, conflict("[UIViewManager] [destoryThisDialog] destoryThisDialog",
                                      "_lastDialogStackTree:" + lastDialogStackTree_));
    return;
  }
  lastDialogStackTree_ = getStackTrace();
  // Holds the dialog alive after it has left the stack, until it is closed.
  auto going = std::move(*found);
  dialogViews_.erase(found);
  // Dialogs of other layers, such as TOP_DIALOG_LAYER, close without clearing the input.
  if (going->layer == DIALOG_LAYER) clearInput();
  close(*going);
  // With A, B and C stacked and C shown, closing C displays B, while closing B changes nothing on
  // the screen.
  if (auto* top = topDialog(); top && !top->isDisplayed()) top->display();
  refreshTouch();
}

bool UIViewManager::haveThisDialog(const UIView* view) const {
  // Compares addresses and does not follow the pointer, so it may be asked about a dialog that is
  // already gone.
  return view && std::any_of(dialogViews_.begin(), dialogViews_.end(), [&](auto& one) { return one.get() == view; });
}

std::shared_ptr<DialogUIBase> UIViewManager::createDialog(const std::string& contentKey, uint32_t mode,
                                                          const std::string& title, const std::string& message,
                                                          uint32_t style, std::function<void()> callback1,
                                                          std::function<void()> callback2, const DialogExtras& extras) {
  auto dialog =
      make<DialogUIBase>(contentKey, mode, title, message, style, std::move(callback1), std::move(callback2), extras);
  const bool isAlert = mode == DialogUIBase::ALERT_MODE;
  // A sound named in the extras wins over the one chosen by mode.
  playSound(!extras.soundName.empty() ? extras.soundName : isAlert ? "attention" : "attention_not_alert");
  createThisDialog(dialog);
  return dialog;
}

std::shared_ptr<DialogUIBase> UIViewManager::createTopDialog(const std::string& contentKey, uint32_t mode,
                                                             const std::string& title, const std::string& message,
                                                             uint32_t style, std::function<void()> callback1,
                                                             std::function<void()> callback2) {
  return createDialog(contentKey, mode, title, message, style, std::move(callback1), std::move(callback2),
                      {.layer = TOP_DIALOG_LAYER});
}

std::shared_ptr<UIView> UIViewManager::createAvatar(const AvatarArguments& arguments) {
  // Unlike playSound, this hook is not tested and has to be set before the call.
  return UIHooks::instance().createAvatar(arguments);
}

// ---- Clearing

void UIViewManager::clear() {
  clearInput();
  if (waitingView_) destoryWaiting();
  if (loadingView_) destoryLoading();
  // Works on a copy, since closing changes the stack, and asks again because closing one dialog
  // may close others. Going from the bottom up keeps the top one in place until last, so no
  // covered dialog is displayed in between.
  for (auto& dialog : std::vector(dialogViews_)) {
    if (haveThisDialog(dialog.get())) destoryThisDialog(dialog.get());
  }
  if (auto& unlock = UIHooks::instance().unlockTutorial) unlock();
}

}  // namespace karvo
