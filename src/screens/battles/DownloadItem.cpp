/*
 * Shows the state of one map's download on a button: a clip in front, and a text that changes with
 * the progress. The constructor hangs up the clip, and updateDownLoadingText reads the state anew
 * on every call, until it drops the clip once the map is there. A null clip thus means done.
 */
#include "screens/battles/DownloadItem.h"

#include <utility>

#include "engine/packages/PackageController.h"
#include "engine/resource/LT.h"
#include "lobby/battles/BattleMaps.h"
#include "net/Feature.h"
#include "ui/clips/Clip.h"
#include "ui/display/UIText.h"
#include "ui/widgets/UIButton.h"

namespace karvo {

DownloadItem::DownloadItem(UIButton& button, uint32_t mapId)
    : button_(button), mapId_(mapId), clip_(std::make_shared<Clip>(ClipKind::MapDownLoad)) {
  constexpr double lift = 26;  // above the text
  clip_->setPosition(button.getAntiAdaptX(button.width()) / 2, button.getAntiAdaptY(button.height()) / 2 - lift);
  button.group2D().add(clip_);
  updateDownLoadingText();
}

DownloadItem::~DownloadItem() {
  if (clip_) clip_->removeFromParent();
}

void DownloadItem::updateDownLoadingText() {
  if (!clip_) return;
  const auto write = [this](const std::string& text) {
    button_.at<UIText>("download_text").setText(LT(text, LTOption::T22, LTOption::COLOR_WHITE));
  };
  const bool hasFailed = BattleMaps::hasFailed(mapId_);
  constexpr int failure = -2;
  const int now = hasFailed ? failure : BattleMaps::percentage(mapId_);
  // The new value is stored as it is compared, so an unchanged percentage lays out no text again.
  if (std::exchange(shown_, now) != now) {
    if (hasFailed) {
      write(LTString("DOWNLOADING_FAILED"));
    } else if (Feature::isNetworkWifi()) {
      write(LTString("DOWNLOADING") + std::to_string(now) + "%");
    } else if (ControllerMaps().isWifiRequired()) {
      write(LTString("DOWNLOADING_WIFI"));
    }
  }
  // A failed download, or a button without a parent, keeps its clip.
  if (hasFailed || !button_.parent() || !BattleMaps::isDownloaded(mapId_)) return;
  clip_->removeFromParent();
  clip_ = nullptr;
}

}  // namespace karvo
