/*
 * Shows how far the download of the tank textures has come. fill() builds the mask and draws
 * everything once; after that update() asks ControllerTanks() on each call and redraws when the
 * bytes left have changed. When nothing is left, it draws the final state, ends the animation in
 * the bottom menu and closes the pop-up.
 */
#include "screens/frame/TextureDownloadingUIBase.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/packages/PackageController.h"
#include "engine/resource/LT.h"
#include "lobby/GameTables.h"
#include "media/display/DisplayShape.h"
#include "screens/frame/BottomUIBase.h"
#include "ui/display/UIImage2D.h"
#include "ui/display/UIText.h"

namespace karvo {

namespace {

constexpr LobbyPopUp::PictureRow pictures[] = {
    {"BackGround_Gray", "assets/baseui/avatar/BackGround.png"},
    {"Task_Background", "assets/baseui/texture_downloading/Task_Background.png"},
    {"Text_Background", "assets/baseui/texture_downloading/Text_Background.png"},
    {"Progress_Bar", "assets/baseui/texture_downloading/Progress_Bar.png"},
    {"Progress_Bg", "assets/baseui/texture_downloading/Progress_Bg.png"},
    {"Bottom_Button", "assets/baseui/task/Bottom_Button.png"},
    {"Bottom_Button_Pressed", "assets/baseui/task/Bottom_Button_Pressed.png"},
};

}  // namespace

const Handlers& TextureDownloadingUIBase::handlers() const {
  static const Handlers table{{"onBottomButtonClicked", &TextureDownloadingUIBase::onBottomButtonClicked}};
  return table;
}

TextureDownloadingUIBase::TextureDownloadingUIBase() : LobbyPopUp(Screen::TextureDownloading, pictures) {}

void TextureDownloadingUIBase::fill() {
  auto& bar = at<UIImage2D>("group/progress_bar");
  // The full width is kept because showProgress() sizes the mask from it each time, not from the
  // mask's last width.
  barWidth_ = bar.getAntiAdaptX(bar.width());
  mask_ = std::make_shared<DisplayShape>();
  mask_->setFill(0xFFFFFF);
  mask_->rectangle(0, 0, barWidth_, bar.getAntiAdaptY(bar.height()));
  // The shape is both a child of the bar and its mask. It starts at the left edge, so widening it
  // uncovers the bar from left to right.
  bar.sprite().add(mask_);
  bar.sprite().setMask(mask_);

  const auto write = [this](const char* view, const char* key, const char* style, const LTOptions& options) {
    at<UIText>(std::string("group/") + view).setText(LT(LTString(key), style, options));
  };
  write("title", "TEXTURE_DOWNLOADING_NAME", LTOption::T28, LTOption::COLOR_LIGHTKHAKI);
  write("task_content", "TEXTURE_DOWNLOADING_CONTENT", LTOption::T22,
        {LTOption::COLOR_LIGHTKHAKI, LTOption::ALIGN_LEFT});
  write("bottom_btn/text", "DIALOG_OK", LTOption::T26, {LTOption::COLOR_BLACK, LTOption::ALIGN_CENTER});
  showTank();
  showProgress();
  showCounter();
}

void TextureDownloadingUIBase::showProgress() {
  auto& tanks = ControllerTanks();
  const uint32_t all = tanks.getTaskPackageTotalNumber();
  // With 8 packages in all and 2 still counted, 1 - 2 / 8 gives 0.75, and a bar 400 wide shows
  // 300. With none in all the bar is full, which also avoids dividing by zero.
  const double done = all > 0 ? 1 - double(tanks.getTaskPackageNumber()) / all : 1;
  // A width of 0 would leave the shape without a size to grow from.
  mask_->setWidth(std::max(0.001, done) * barWidth_);
}

void TextureDownloadingUIBase::showCounter() {
  auto& tanks = ControllerTanks();
  // The count starts at 1, so before the first of 8 is complete it reads "1 / 8".
  at<UIText>("group/progress_text")
      .setText(
          LT(fmt::format("{} / {}", std::max(1u, tanks.getTaskCompleteNumber()), tanks.getTaskPackageTotalNumber()),
             LTOption::T22, LTOption::COLOR_LIGHTKHAKI));
}

bool TextureDownloadingUIBase::showTank() {
  const auto loading = ControllerTanks().getDownloadingPackageList();
  if (loading.empty() || loading[0] == tank_) return false;
  // Noted before the lookup, so a package without a row in TANK_MODEL keeps the old picture but
  // still counts as a change.
  tank_ = loading[0];
  if (const auto row = GameTables::TANK_MODEL().find("name", tank_)) {
    at<UIImage2D>("group/icon")
        .loadImage("Tank_" + tank_, "assets/ui/icon/tank/TankPhoto_" + row["model_id"].text() + ".png", {}, true);
  }
  return true;
}

void TextureDownloadingUIBase::update(double seconds) {
  PopUI::update(seconds);
  // update() can run before fill() has made the mask.
  if (!mask_) return;
  const int left = ControllerTanks().getUnfinishSize();
  if (left > 0) {
    // lastSize_ starts at -1, which no positive size equals, so the first pass draws.
    if (left == lastSize_) return;
    lastSize_ = left;
    showProgress();
    // A number that changes with every file would only flicker.
    if (showTank()) showCounter();
    return;
  }
  auto* menu = BottomUIBase::instance();
  // The order matters: the flag is set only once the menu is there, so without it the ending is
  // tried again at the next update. After that the exchange keeps it from running twice.
  if (!menu || std::exchange(hasStopped_, true)) return;
  showProgress();
  showCounter();
  showTank();
  menu->removeDownloadingAnimation();
  closeUI();
}

}  // namespace karvo
