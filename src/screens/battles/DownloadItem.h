#pragma once

#include <cstdint>
#include <memory>

namespace karvo {

class Clip;
class UIButton;

// How far the download of a row's map is, on the row's button.
class DownloadItem {
 public:
  DownloadItem(UIButton& button, uint32_t mapId);
  ~DownloadItem();

  void updateDownLoadingText();
  bool isDownloadingComplete() const { return clip_ == nullptr; }

 private:
  UIButton& button_;
  uint32_t mapId_;
  std::shared_ptr<Clip> clip_;  // until the map is there
  int shown_ = -1;              // the percentage, or that it failed
};

}  // namespace karvo
