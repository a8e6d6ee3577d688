/*
 * Reads the options, answers requests that only print something, and otherwise runs the
 * application; an exception that gets this far becomes a message and exit code 1.
 */
#include <fmt/format.h>

#include <exception>

#include "base/Log.h"
#include "entry/KarvoMobile.h"
#include "entry/Scenes.h"
#include "net/DataType.h"
#include "system/Outputs.h"

int main(int count, char** arguments) {
  using namespace karvo;
  secureOutputs();
  int exitCode = 0;
  try {
    auto options = readOptions(count, arguments, exitCode);
    if (!options) return exitCode;
    if (options->printMessages) printMessages();
    if (options->printMembers) printMembers();
    if (options->printMessages || options->printMembers) return 0;
    if (options->scene == "list") {
      for (const DemoSceneRow& row : demoScenes()) fmt::print("{:<14}{}\n", row.name, row.shows);
      return 0;
    }
    // The application keeps a reference to the options, so they have to outlive it.
    return KarvoMobile(*options).run();
  } catch (const std::exception& error) {
    writeLine(stderr, fmt::format("karvo: {}", error.what()));
    return 1;
  }
}
