// Drawings of battlefields, as they are or put together from the input: a first byte, then each shape's colour, its
// kind of element and its corners. Robots must be able to fight on whatever is accepted.
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <glm/geometric.hpp>

#include "server/battle/Battle.h"
#include "server/battle/Battleground.h"
#include "system/ByteArray.h"
#include "system/Xml.h"
#include "tests/fuzz/Quiet.h"

using namespace karvo;

namespace {

std::string drawingOf(std::span<const uint8_t> input) {
  constexpr const char* fills[] = {"#FFFFFF", "#00FFFF", "#0000FF", "#FFFF00", "#FF00FF", "#00FF00"};
  constexpr const char* commands[] = {"L", "l", "h", "V", "c", "S", "z M"};
  const auto next = [&] {
    const uint8_t byte = input.empty() ? 0 : input[0];
    input = input.subspan(!input.empty());
    return byte;
  };
  // Mostly small numbers, and some that no map has.
  const auto number = [&] {
    const int value = static_cast<int8_t>(next());
    return value % 16 == 15 ? fmt::format(" {}e{}", value, next()) : fmt::format(" {}", value);
  };
  std::string text = R"(<svg><path fill="#FF0000" d="M0,0 1,0 1,1 0,1z"/><path fill="#FFFF00" d="M0,0 2,0 1,4z"/>)";
  while (!input.empty()) {
    const uint8_t kind = next();
    const bool isPath = kind >= 128;
    text += fmt::format("<{} fill=\"{}\" {}=\"{}", isPath ? "path" : "polygon", fills[kind % std::size(fills)],
                        isPath ? "d" : "points", isPath ? "M" : "");
    for (int corner = 3 + kind / 8 % 8; corner > 0; --corner) {
      if (isPath && corner % 4 == 1) text += commands[next() % std::size(commands)];
      text += number() + number();
    }
    text += "\"/>";
  }
  return text + "</svg>";
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size == 0 || size > 400) return 0;
  const std::span<const uint8_t> input(data + 1, size - 1);
  const auto document = parseXml(data[0] == '<' ? "<" + std::string(textOf(input)) : drawingOf(input));
  if (!document) return 0;
  try {
    const auto field = std::make_shared<Battleground>(SvgParser::parseSVG(*document));
    Battle battle({.seed = 1}, field, nullptr);
    for (int i = 0; i < 3; ++i) battle.addRobot(Fighter(), RobotSkill::Veteran);
    for (int i = 0; i < 20; ++i) battle.tick();
    for (const auto* tank : battle.tanks()) {
      if (!std::isfinite(glm::length(tank->physical.position()))) std::abort();
    }
  } catch (const std::invalid_argument&) {
    // How drawings without a place to fight are refused.
  }
  return 0;
}
