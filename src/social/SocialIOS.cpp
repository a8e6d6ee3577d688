/*
 * Saves the picture on the screen as a PNG named after the local time, then plays a sound and
 * shows the folder in a dialog.
 */
#include "social/SocialIOS.h"

#include <fmt/chrono.h>

#include "game/GameTexts.h"
#include "game/Presenter.h"
#include "game/resource/LT.h"
#include "game/state/StateController.h"
#include "runtime/system/Clock.h"
#include "runtime/system/Files.h"
#include "runtime/system/Image.h"

namespace karvo {

void SocialIOS::takeScreenShot() {
  auto* states = StateController::instance();
  auto* files = Files::instance();
  if (!states || !files) return;
  constexpr char album[] = "photos/";
  // The zone is added before gmtime(), which converts nothing more: 12:00 UTC with an offset of
  // 120 minutes gives 14:00.
  const std::time_t local = wallClockMilliseconds() / 1000 + Clock::instance()->zoneOffsetMinutes() * 60;
  const std::string name = fmt::format("{}{:%Y-%m-%d %H.%M.%S}.png", album, fmt::gmtime(local));
  // A failed write ends it without sound or dialog.
  if (!files->write(Folder::Storage, name, encodePng(states->screenShot()))) return;
  auto& presenter = Presenter::instance();
  presenter.playSound("camera");
  const std::string folder = files->path(Folder::Storage, album)->string();
  presenter.createDialog({.content = "PHOTO_SAVED",
                          .message = replaceFirst(LTString("PHOTO_SAVED"), "#{folder}", LTPlain(folder)),
                          .style = 1});
}

}  // namespace karvo
