/*
 * Builds the files under assets from the content folder. main takes the root folder from its first
 * argument, or the current one, and hands it to build. There each add function gives its products
 * to one shared Output; only after all of them have done so does the Output run and are the lists
 * written.
 */
#include <fmt/format.h>

#include <chrono>
#include <filesystem>

#include "content/program/Drawing.h"
#include "content/program/Effects.h"
#include "content/program/Lists.h"
#include "content/program/Models.h"
#include "content/program/Output.h"
#include "content/program/Pictures.h"
#include "content/program/Styles.h"
#include "content/program/Tables.h"
#include "content/program/Template.h"
#include "system/Files.h"
#include "system/Xml.h"

namespace karvo {

namespace {

namespace fs = std::filesystem;

// The program's own sources: another program may make other files of the same recipe.
std::string sourcesOf(const fs::path& folder) {
  // The map sorts by path, since directory_iterator promises no order; without it the same sources
  // could give a different text from run to run.
  std::map<fs::path, std::string> texts;
  for (const auto& entry : fs::directory_iterator(folder)) {
    texts[entry.path()] = std::string(textOf(readFile(entry.path()).value()));
  }
  std::string all;
  for (const auto& [path, text] : texts) all += text;
  return all;
}

void addLayouts(const fs::path& folder, Output& output) {
  for (const auto& entry : fs::directory_iterator(folder)) {
    const auto name = entry.path().filename().string();
    const auto source = parseXml(textOf(readFile(entry.path()).value()));
    if (!source) throw std::runtime_error("layouts/" + name + " is no XML");
    // Only the root's name and attributes are copied here; its children come through
    // expandChildren, with a fresh scope for each file.
    XmlNode layout(source->name);
    layout.attributes = source->attributes;
    Scope scope;
    expandChildren(*source, layout, scope);
    output.add("layout/" + name, bytesOf(writeXml(layout)));
  }
}

void build(const fs::path& root) {
  const auto start = std::chrono::steady_clock::now();
  const fs::path content = root / "content";
  Output output(root / "assets", sourcesOf(content / "program"));
  Drawings drawings(content / "drawings", content / "node_modules");
  addTables(content / "tables", content / "texts", output);
  addStyles(content / "style", output);
  addLayouts(content / "layouts", output);
  addPictures(content, drawings, output);
  addEffects(content / "effects", output);
  addModels(content, output);
  output.run();
  writeLists(root, readTable(content / "release.txt").rows.at(0).at(0).number(), output);
  const std::chrono::duration<double> seconds = std::chrono::steady_clock::now() - start;
  fmt::print("{} of {} files made in {:.1f} s\n", output.made(), output.products().size(), seconds.count());
}

}  // namespace

}  // namespace karvo

int main(int argc, char** argv) {
  try {
    karvo::build(argc > 1 ? argv[1] : ".");
    return 0;
  } catch (const std::exception& error) {
    // A std::exception thrown on the way ends here as a message on stderr and exit code 1.
    fmt::print(stderr, "{}\n", error.what());
    return 1;
  }
}
