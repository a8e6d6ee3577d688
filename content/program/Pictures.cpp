/*
 * Turns the lists of drawings into jobs for Output. ListReader reads a list into groups and fills
 * in names and drawings for each combination of values, so the SVG text is finished before a job
 * exists. addGroup then hands Output one job for an atlas, or one for each picture of a folder,
 * with a recipe made from the size and the SVG. Rasterising and packing wait until Output runs the
 * jobs, on whatever thread, so the jobs own copies of what they need.
 */
#include "content/program/Pictures.h"

#include <fmt/format.h>
#include <zlib.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "content/program/Atlas.h"
#include "content/program/Tables.h"
#include "content/program/Textures.h"
#include "content/program/Words.h"
#include "system/Files.h"

namespace karvo {

namespace {

struct Picture {
  std::string name;
  std::string svg;
};

// A heading with the rows below it. The target is a path without extension for an atlas and a
// directory for a folder; the size is in pixels a design unit. Once heading() is through, the kind
// is atlas or folder only.
struct Group {
  std::string kind;  // "atlas", "folder" or "texture"
  std::string target;
  double size = 2;
  bool isTexture = false;
  std::string with = {};  // an earlier group, whose pictures it has too
  std::vector<Picture> pictures = {};
};

// A PNG that says how many pixels it has for a design unit, as a resolution over 72 dots an inch.
Bytes scaledPng(const Image& image, double scale) {
  Bytes png = encodePng(image);
  constexpr size_t headEnd = 33;  // signature and IHDR
  // PNG counts dots a metre and an inch is 0.0254 metres: scale 2 gives 144 / 0.0254, rounded to
  // 5669.
  const auto dots = static_cast<uint32_t>(std::lround(72 * scale / 0.0254));
  Bytes chunk;
  const auto word = [&](uint32_t value) {
    for (int shift = 24; shift >= 0; shift -= 8) chunk.push_back(static_cast<uint8_t>(value >> shift));
  };
  // A chunk is length, type, data and checksum, numbers with the high byte first. The length 9
  // counts the data alone: two words and the unit byte, where 1 means metres.
  word(9);
  for (const char c : std::string_view("pHYs")) chunk.push_back(static_cast<uint8_t>(c));
  word(dots);
  word(dots);
  chunk.push_back(1);
  // The checksum covers type and data but not the length, hence the 4 bytes left out.
  word(static_cast<uint32_t>(crc32(0, chunk.data() + 4, static_cast<uInt>(chunk.size() - 4))));
  png.insert(png.begin() + headEnd, chunk.begin(), chunk.end());
  return png;
}

std::vector<Bytes> makeAtlas(const Group& group) {
  std::vector<AtlasFrame> frames;
  frames.reserve(group.pictures.size());
  for (const auto& picture : group.pictures) frames.push_back({picture.name, rasterise(picture.svg, group.size)});
  const int largest = frames.size() == 1 ? 4096 : 2048;  // one alone fills the widest screen
  const Atlas atlas = packAtlas(frames, {.scale = group.size, .largest = largest});
  // The order must match the names in addGroup: description first, then the image.
  return {bytesOf(writeJson(atlas.description)),
          group.isTexture ? packTexture(atlas.image, false) : encodePng(atlas.image)};
}

void addGroup(const Group& group, Output& output) {
  if (group.kind == "atlas") {
    std::string recipe = fmt::format("{} {}", group.size, group.isTexture);
    // Names count here because they go into the frames: renaming a picture must make the atlas
    // again.
    for (const auto& picture : group.pictures) recipe += '\n' + picture.name + picture.svg;
    output.add({group.target + ".json", group.target + (group.isTexture ? ".atf" : ".png")}, recipe,
               [group] { return makeAtlas(group); });
    return;
  }
  for (const auto& picture : group.pictures) {
    output.add({group.target + '/' + picture.name}, fmt::format("{} {}", group.size, picture.svg),
               [svg = picture.svg, size = group.size, isTexture = group.isTexture] {
                 const Image image = rasterise(svg, size);
                 return std::vector<Bytes>{isTexture ? packTexture(image) : scaledPng(image, size)};
               });
  }
}

std::pair<std::string, std::string> assignment(const std::string& word) {
  // The first sign splits, so a value may hold more of them: a=b=c gives a and b=c.
  const size_t sign = word.find('=');
  if (sign == std::string::npos) throw std::runtime_error(fmt::format("'{}' is no NAME=VALUE", word));
  return {word.substr(0, sign), word.substr(sign + 1)};
}

Group heading(const std::vector<std::string>& words) {
  if (words.size() < 2) throw std::runtime_error("a heading is [KIND TARGET]");
  Group group{words[0].substr(1), words[1]};
  for (size_t i = 2; i < words.size(); ++i) {
    const auto [name, value] = assignment(words[i]);
    if (name == "size") group.size = Scope::typed(value).number();
    if (name == "as") group.isTexture = value == "texture";
    if (name == "with") group.with = value;
  }
  if (group.kind == "texture") {
    // Comes after the options, so a texture is drawn at one pixel a design unit whatever size the
    // heading names.
    group.kind = "folder";
    group.isTexture = true;
    group.size = 1;
  }
  if (group.kind != "atlas" && group.kind != "folder") throw std::runtime_error("unknown heading " + group.kind);
  return group;
}

class ListReader {
 public:
  ListReader(std::filesystem::path tables, Drawings& drawings) : tables_(std::move(tables)), drawings_(drawings) {}

  std::vector<Group> read(const std::filesystem::path& list) {
    std::vector<Group> groups;
    for (auto& [number, words] : linesOf(textOf(readFile(list).value()))) {
      try {
        if (words[0].starts_with('[')) {
          // The closing bracket goes here, the opening one in heading().
          words.back().pop_back();
          Group group = heading(words);
          if (!group.with.empty()) {
            const auto other = std::ranges::find(groups, group.with, &Group::target);
            if (other == groups.end()) throw std::runtime_error(group.with + " does not stand above");
            // A copy, complete by now: rows only go to the last group, and this heading ends the
            // one above. Only groups of the same list can be found.
            group.pictures = other->pictures;
          }
          groups.push_back(std::move(group));
        } else if (groups.empty() || words.size() < 2) {
          throw std::runtime_error("a line is NAME DRAWING, below a heading");
        } else {
          addRow(words, 2, Scope(), groups.back());
        }
      } catch (const std::exception& error) {
        throw std::runtime_error(fmt::format("{}:{}: {}", list.filename().string(), number, error.what()));
      }
    }
    return groups;
  }

 private:
  // One picture for each combination of the values that the line gives.
  void addRow(const std::vector<std::string>& words, size_t next, const Scope& params, Group& group) {
    // Each call settles one word and recurses for each of its values, so n=1..3 m=1..2 gives six
    // pictures, with m running fastest. A word sees only the names set to its left, and scopes
    // point to their parents, which live on in the callers.
    if (next == words.size()) {
      group.pictures.push_back({fill(words[0], params), drawings_.svg(fill(words[1], params), params)});
      return;
    }
    const auto [name, values] = assignment(words[next]);
    if (name == "each") {
      const Table table = readTable(tables_ / (values + ".txt"));
      for (const auto& row : table.rows) {
        Scope inner(&params);
        for (size_t i = 0; i < row.size(); ++i) inner.set(table.columns[i], row[i]);
        addRow(words, next + 1, inner, group);
      }
      return;
    }
    if (name == "when") {
      if (evaluate(values, params).truth()) addRow(words, next + 1, params, group);
      return;
    }
    for (const auto& value : spread(values)) {
      Scope inner(&params);
      // A text may itself hold formulas over earlier names; what comes out is typed again, so that
      // a number counts as one.
      inner.set(name, value.isText() ? Scope::typed(fill(value.string(), params)) : value);
      addRow(words, next + 1, inner, group);
    }
  }

  std::filesystem::path tables_;
  Drawings& drawings_;
};

}  // namespace

void addPictures(const std::filesystem::path& content, Drawings& drawings, Output& output) {
  ListReader reader(content / "tables", drawings);
  for (const auto& list : textFiles(content / "drawings")) {
    for (const auto& group : reader.read(list)) addGroup(group, output);
  }
}

}  // namespace karvo
