#include <gtest/gtest.h>

#include <regex>

#include "system/Files.h"
#include "tests/support/ClientProcess.h"
#include "tests/support/TemporaryFolder.h"

namespace karvo {
namespace {

// The whole way, from a pointer in the window to the handler, its sound and its breadcrumb.
TEST(Widgets, AnswerTheirTaps) {
  if (!std::filesystem::exists(KARVO_ROOT "/assets/ui/MainUI/ui.png")) GTEST_SKIP() << "content/build has not run";
  const TemporaryFolder folder;
  writeFile(folder / "script", bytesOf(R"(
      until widgets/page 20000
      tap widgets/page/plain
      tap widgets/page/disabled
      tap widgets/page/plain2d
      tap widgets/page/link
      tap widgets/page/fixed
      tap 1000 600              # the floating button comes
      tap widgets/tab_rows
      until widgets/page/carousel 1000
      tap widgets/page/carousel/rank2
      wait 900
      tap widgets/page/row/item1/button
      drag 640 430 400 430 150  # the ring moves on
      wait 900
      tap widgets/tab_lists
      until widgets/page/list 1000
      tap 200 90                # a row
      tap 500 85                # a link in the chat
      tap widgets/page/volume/slider/knob
      quit)"));
  const int code = waitForClient(startClient({"--headless", "--fixed-clock", "--seed", "1", "--size", "1280x720",
                                              "--scene", "widgets", "--script", folder / "script"},
                                             folder / "log"));
  const std::string log(textOf(readFile(folder / "log").value_or(Bytes())));
  EXPECT_EQ(code, 0) << log;

  // Each tap by its widget, "*" a sound, "." a breadcrumb. A line for each page; the tabs have only the signs.
  std::string events;
  const std::regex line("info: (?:(sound)|(breadcrumb)|tap (\\w+)|link (\\d+))");
  for (std::sregex_iterator match(log.begin(), log.end(), line), end; match != end; ++match) {
    events += (*match)[1].matched ? "*" : (*match)[2].matched ? "." : " " + (*match)[3].str() + (*match)[4].str();
  }
  EXPECT_EQ(events,
            " plain*.* plain2d. link*. fixed. floating."
            "*.* rank2. button*. banner2."
            "*.* row0. 0* knob.")
      << log;
}

}  // namespace
}  // namespace karvo
