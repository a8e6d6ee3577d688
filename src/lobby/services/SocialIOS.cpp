/*
 * Saves a picture of the screen as a PNG named after the local time. The picture is taken at once,
 * while the packing runs as a task; its result is written to storage, and the dialog naming the
 * folder opens only if that worked.
 */
#include "lobby/services/SocialIOS.h"

#include <fmt/chrono.h>

#include "engine/resource/LT.h"
#include "lobby/GameTexts.h"
#include "lobby/Presenter.h"
#include "system/ByteArray.h"
#include "system/Clock.h"
#include "system/Files.h"
#include "system/Image.h"
#include "system/Tasks.h"

namespace karvo {

void SocialIOS::takeScreenShot() {
  auto picture = Presenter::instance().screenShot();
  if (!picture) return;
  static constexpr char album[] = "photos/";
  // The zone is added by hand and gmtime then formats without a shift of its own: at 12:00 UTC an
  // offset of 120 adds 7200 seconds and gives 14.00.
  const std::time_t local = wallClockMilliseconds() / 1000 + Clock::instance()->zoneOffsetMinutes() * 60;
  const std::string name = fmt::format("{}{:%Y-%m-%d %H.%M.%S}.png", album, fmt::gmtime(local));
  Presenter::instance().playSound("camera");
  // Packing it takes longer than a frame has time for.
  Tasks::instance()
      ->run<Bytes>([picture = std::move(*picture)] { return encodePng(picture); },
                   [name](const Bytes& png) {
                     auto* folders = Files::instance();
                     if (!folders->write(Folder::Storage, name, png)) return;
                     const std::string folder = folders->path(Folder::Storage, album)->string();
                     Presenter::instance().createDialog(
                         {.content = "PHOTO_SAVED",
                          .message = replaceFirst(LTString("PHOTO_SAVED"), "#{folder}", LTPlain(folder)),
                          .style = 1});
                   })
      .release();
}

}  // namespace karvo
