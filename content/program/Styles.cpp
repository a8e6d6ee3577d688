/*
 * Makes one style sheet for each column of sizes.txt after the first, whose name is that of the
 * group. The base group starts from base.json and the others from nothing; fonts, sizes and a
 * fixed spacing are then set on top.
 */
#include "content/program/Styles.h"

#include <stdexcept>

#include "content/program/Tables.h"
#include "system/Files.h"
#include "system/Json.h"

namespace karvo {

void addStyles(const std::filesystem::path& folder, Output& output) {
  const Table sizes = readTable(folder / "sizes.txt");
  const Table fonts = readTable(folder / "fonts.txt");
  auto base = parseJson(textOf(readFile(folder / "base.json").value()));
  if (!base) throw std::runtime_error("style/base.json is no JSON");
  for (size_t column = 1; column < sizes.columns.size(); ++column) {
    const auto& group = sizes.columns[column];
    const bool isBase = group == "base";
    Value sheet = isBase ? *base : Value(Value::Object{});
    for (const auto& row : fonts.rows) {
      if (row[0].text() != group) continue;
      // The columns of fonts.txt after the first serve as keys of the sheet, so a new column there
      // needs no change here.
      for (size_t i = 1; i < row.size(); ++i) sheet.set(fonts.columns[i], row[i]);
    }
    for (const auto& row : sizes.rows) {
      sheet.set(row[0].text(), Value::Object{{"size", row[column]}, {"align", "center"}});
    }
    sheet.set("COMMA_SPACING", 3);
    output.add("ui/style/" + group + ".json", bytesOf(writeJson(sheet)));
  }
}

}  // namespace karvo
