/*
 * Turns the command line into an Options value, or into an exit code when the program should end
 * at once. Most options write straight into the struct; --size and --scene go through local
 * variables that are taken apart after parsing. The checks on the size's form and on two options
 * together also wait until then, and throw the library's own error type, so that one catch handles
 * them along with the parser's errors.
 */
#include "entry/Options.h"

#include <CLI/CLI.hpp>
#include <charconv>
#include <regex>

namespace karvo {

std::optional<Options> readOptions(int count, char** arguments, int& exitCode) {
  Options options;
  std::string size;
  std::vector<std::string> scene;
  CLI::App app("Karvo: tank battles");
  app.set_help_flag("-h,--help", "These lines");
  app.option_defaults()->always_capture_default();

  app.add_option("--server", options.server, "The lobby server")->type_name("HOST:PORT");
  app.add_option("--update", options.update, "The update server")->type_name("URL");
  app.add_option("--assets", options.assets, "The application folder, with assets/, version.inf and list.inf")
      ->type_name("DIR")
      ->check(CLI::ExistingDirectory)
      ->capture_default_str();
  app.add_option("--data", options.data, "The player's own files; headless runs begin with none")->type_name("DIR");
  app.add_option("--size", size, "The window's size")->type_name("WxH")->default_str("1280x720");
  app.add_flag("--headless", options.isHeadless, "No window");
  app.add_flag("--console", options.isConsole,
               "No screens: requests to the lobby server from standard input; \"help\" lists them");
  app.add_option("--controller", options.controller, "How tanks are steered")
      ->check(CLI::IsMember({"touch", "keyboard"}));
  app.add_option("--device", options.device, "The device to believe in")
      ->check(CLI::IsMember({"linux", "android-arm", "ios", "browser"}));
  app.add_option("--bundle", options.bundle,
                 "The edition of a telephone or on a web platform, whose services are made believe")
      ->type_name("ID")
      ->check([](const std::string& id) {
        // An empty string tells CLI11 that the value is good; any other text is the error it
        // reports. The whole identifier has to match, so blanks and slashes are refused.
        const bool isName = std::regex_match(id, std::regex("[A-Za-z0-9_.-]{1,100}"));
        return isName ? std::string() : "is no bundle identifier: " + id;
      });
  app.add_option("--trace-services", options.traceServices, "Writes down every call into the device's services")
      ->type_name("FILE");
  app.add_flag("--social-test", options.isSocialTest, "Invented friends in place of a social network");

  app.add_option("--battle", options.battle, "Joins a battle at once: a map, and the number of a battle's type")
      ->type_name("MAP[,TYPE]|deathmatch")
      ->check([](const std::string& wish) {
        // One word of small letters, then perhaps a comma and one or two digits: "abc,12" passes,
        // "Abc" and "abc,123" do not. Whether such a map exists is not asked here.
        const bool isWish = std::regex_match(wish, std::regex("[a-z]+(,[0-9]{1,2})?"));
        return isWish ? std::string() : "is no map with a type: " + wish;
      });
  app.add_flag("--show-robots", options.showsRobots, "What the robots of a battle have in mind");

  app.add_option("--scene", scene, "One part of the client on its own; \"list\" names them")
      ->type_name("NAME [ARGUMENT]")
      ->expected(1, 2);
  app.add_option("--script", options.script, "Taps, keys and waits from a file")
      ->type_name("FILE")
      ->check(CLI::ExistingFile);
  app.add_option("--shot", options.shot, "A picture of the last frame")->type_name("FILE.png");
  app.add_option("--frames", options.frames, "Ends after so many frames")->check(CLI::NonNegativeNumber);
  app.add_option("--seed", options.seed, "The same chances in every run");
  app.add_flag("--fixed-clock", options.isClockFixed, "The same time in every run, as fast as it goes");
  app.add_flag("--metrics", options.hasMetrics, "Figures at the end");

  app.add_flag("--print-messages", options.printMessages, "The ids of all messages");
  app.add_flag("--print-members", options.printMembers, "The short names of their members");
  app.add_option("--trace-messages", options.traceMessages, "Writes down every message")->type_name("FILE");

  try {
    app.parse(count, arguments);
    if (!size.empty()) {
      const char* end = size.data() + size.size();
      auto [x, first] = std::from_chars(size.data(), end, options.width);
      // For "800x600" the first call stops at the x with 800, and the second has to reach the end
      // with 600. A lone "800" leaves x at the end, so an error is put in here, and isGood then
      // stops before it reads *x.
      auto [rest, second] = x == end ? std::from_chars_result{x, std::errc::invalid_argument}
                                     : std::from_chars(x + 1, end, options.height);
      bool isGood = first == std::errc() && second == std::errc() && *x == 'x' && rest == end;
      if (!isGood || std::min(options.width, options.height) < 16 || std::max(options.width, options.height) > 16384) {
        throw CLI::ValidationError("--size", "needs a size such as 1280x720");
      }
    }
    // The device is linux unless told otherwise, so --bundle alone is refused. This has to follow
    // the parse, because the two options may come in either order.
    if (!options.bundle.empty() && options.device == "linux") {
      throw CLI::ValidationError("--bundle", "needs --device android-arm, ios or browser");
    }
  } catch (const CLI::ParseError& error) {
    // A call for help arrives here too: exit prints the text and returns 0 for it, and another
    // code for an error.
    exitCode = app.exit(error);
    return std::nullopt;
  }
  // A console run counts as headless from here on. Script still looks at isConsole, so that it
  // does not end such a run when there is neither a script nor a frame limit.
  options.isHeadless |= options.isConsole;
  if (!scene.empty()) options.scene = scene[0];
  if (scene.size() > 1) options.sceneArgument = scene[1];
  return options;
}

}  // namespace karvo
