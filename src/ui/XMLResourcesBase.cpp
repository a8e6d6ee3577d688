#include "ui/XMLResourcesBase.h"

#include <fmt/format.h>

#include <map>

#include <stdexcept>
#include <string>

#include "base/Application.h"
#include "system/Files.h"

namespace karvo {

namespace {

struct Layouts {
  std::map<std::string, Xml, std::less<>> parsed;
};

}  // namespace

Xml XMLResourcesBase::getXMLByName(std::string_view layout) {
  auto& parsed = Application::current()->ensure<Layouts>().parsed;
  auto found = parsed.find(layout);
  if (found == parsed.end()) {
    const auto name = fmt::format("assets/layout/{}.xml", layout);
    // Layouts are part of the program: a browser has them too, though it has no files.
    const auto* files = Files::instance();
    const auto bytes = files ? files->read(Folder::Application, name) : std::nullopt;
    auto xml = bytes ? parseXml(textOf(*bytes)) : nullptr;
    if (!xml) throw std::runtime_error(fmt::format("{} is {}", name, bytes ? "no layout" : "missing"));
    found = parsed.emplace(layout, std::move(xml)).first;
  }
  return found->second->clone();
}

}  // namespace karvo
