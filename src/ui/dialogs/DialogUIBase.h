/*
 * Declares a dialog that keeps its texts, its mode and two callbacks from construction until it is
 * disposed of. The click and key handlers lead to these callbacks, while the overrides take it
 * through loading, frames and disposal.
 */
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/resource/LT.h"
#include "ui/UIViewContainer.h"
#include "ui/UIViewManager.h"
#include "ui/dialogs/DialogModes.h"
#include "ui/dialogs/OutsideTouch.h"

namespace karvo {

class UIKeyBoardEvent;
class UIText;

// The game's one box for messages and questions. UIViewManager's createDialog opens it.
class DialogUIBase : public UIViewContainer2D, public DialogModes {
 public:
  // Throws std::invalid_argument for an unknown mode.
  DialogUIBase(std::string contentKey, uint32_t mode, std::string title, std::string content, uint32_t style,
               std::function<void()> callback1, std::function<void()> callback2, DialogExtras extras);

  uint32_t mode() const { return mode_; }
  const std::string& contentKey() const { return contentKey_; }
  std::string tapContext() const override { return ",DialogCentent:" + contentKey_; }
  const std::string& cententtext() const { return content_; }
  bool haveGirl() const { return (style_ & STYLE_GRIL) != 0; }

  // Pictures that stay loaded from state to state.
  static std::vector<std::string> resourcesURL();
  static void preloadResource();

  void onYesClicked(UIView* button);
  void onNoClicked(UIView* button);
  void onBack(UIKeyBoardEvent& event);

  const Handlers& handlers() const override;
  void startLoading() override;
  void onloadResourcesCompleted() override;
  void update(double seconds) override;
  void dispose() override;

 private:
  struct Row;
  static const Row& row(uint32_t mode);
  static std::vector<UIViewResource> pictures();
  std::vector<UIViewResource> ownPictures() const;

  void answerBack();
  void label(std::string_view button, const std::string& key, const LTValues& values = {});
  void showTitle();
  std::string usualTitle() const;
  void showContent();
  void fitToContent(UIText& content);
  void surround(const UIView& box);
  void updateEnergy();

  std::string contentKey_;
  // Taken from the mode table in the constructor, so row(mode_) does not throw later.
  uint32_t mode_;
  std::string title_;
  std::string content_;
  uint32_t style_;
  // For yes and no in this order. Either may be empty; the dialog then just closes, or stays open
  // if its mode says so.
  std::function<void()> callback1_, callback2_;
  DialogExtras extras_;
  // Its callback uses this dialog, so dispose stops it.
  OutsideTouch outside_;
  // None until the first look at the energy, so that this first look writes the button's label
  // whichever state it finds.
  enum class EnergyState { None, Restore, Full } energyState_ = EnergyState::None;
  // The countdown as last written, so that an unchanged one is not laid out again.
  std::string lastTime_;
};

}  // namespace karvo
