/*
 * Queues jobs in an Output for what lies in the content folders. addModels() first checks that the
 * files named by the tables exist, then walks the folders and hands each file to addFile(), which
 * chooses by extension: a mesh is parsed by MeshReader and written as a model, a picture is packed
 * as a texture where the Place has a folder for images, and the rest is copied. Parsing and
 * packing happen only when the Output runs the job, so their errors appear then and not here.
 */
#include "content/program/Models.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <stdexcept>

#include "content/program/Coarse.h"
#include "content/program/Formula.h"
#include "content/program/Tables.h"
#include "content/program/Textures.h"
#include "engine/model/ModelWriter.h"
#include "system/Files.h"

namespace karvo {

namespace {

namespace fs = std::filesystem;

// Reads the words of one line.
class Words {
 public:
  explicit Words(std::string_view line) : left_(line) {}

  // At the end of the line it returns an empty word, however often it is called. std::min is
  // needed because find_first_not_of() gives npos when only blanks are left, and remove_prefix()
  // must not go beyond the end.
  std::string_view next() {
    left_.remove_prefix(std::min(left_.find_first_not_of(" \t\r"), left_.size()));
    const auto word = left_.substr(0, left_.find_first_of(" \t\r"));
    left_.remove_prefix(word.size());
    return word;
  }
  // The whole word must be used up, so "12x" is refused, as is a missing word. std::from_chars
  // also checks the range of the type: 70000 fails as uint16_t.
  template <class Number>
  Number number() {
    const auto word = next();
    Number value = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
    if (error != std::errc() || end != word.data() + word.size()) {
      throw std::runtime_error(fmt::format("'{}' is no number", word));
    }
    return value;
  }

 private:
  std::string_view left_;
};

// Lines apply to the mesh begun last, so their order matters. read() moves the model out at the
// end; take a new reader for each text.
class MeshReader {
 public:
  ModelData read(std::string_view text) {
    int line = 0;
    try {
      while (!text.empty()) {
        const size_t end = std::min(text.find('\n'), text.size());
        ++line;
        readLine(Words(text.substr(0, end)));
        text.remove_prefix(std::min(end + 1, text.size()));
      }
    } catch (const std::exception& error) {
      throw std::runtime_error(fmt::format("line {}: {}", line, error.what()));
    }
    return std::move(model_);
  }

 private:
  void readLine(Words words) {
    using namespace ZQVertexComponentType;
    const auto kind = words.next();
    if (kind.empty() || kind.starts_with('#')) return;
    if (kind == "mesh") {
      auto& mesh = model_.meshes.emplace_back();
      mesh.name = words.next();
      mesh.components = POSITION | NORMAL | UV;
      // Taken before the material is added, so it is the index that the material is about to get.
      // Mesh and material grow together, which lets the texture lines below use the last of each.
      mesh.material = static_cast<int>(model_.materials.size());
      model_.materials.push_back({mesh.name, {}});
      return;
    }
    if (model_.meshes.empty()) throw std::runtime_error("a file begins with a mesh");
    auto& mesh = model_.meshes.back();
    auto& textures = model_.materials.back().textures;
    if (kind == "v") {
      for (int i = 0; i < 8; ++i) mesh.vertices.push_back(words.number<float>());
      // The first vertex decides for the whole mesh: if a word follows its eight numbers, each
      // vertex has ten. The copy of `words` looks ahead without using up the word.
      if (mesh.vertices.size() == 8 && !Words(words).next().empty()) mesh.components |= ST;
      for (int i = 0; i < 2 && mesh.components & ST; ++i) mesh.vertices.push_back(words.number<float>());
    } else if (kind == "f") {
      for (int i = 0; i < 3; ++i) mesh.indices.push_back(words.number<uint16_t>());
    } else if (kind == "texture") {
      textures.push_back({std::string(words.next()), ZQChunk::HIERARCHY_DIFFUSE});
    } else if (kind == "lightmap") {
      textures.push_back({std::string(words.next()), ZQChunk::HIERARCHY_AMBIENT});
    } else if (kind == "alpha") {
      // Uses the picture of the first texture again, so it must come after a `texture` or
      // `lightmap` line; at() throws otherwise.
      textures.push_back({textures.at(0).path, ZQChunk::HIERARCHY_TRANSPARENT_COLOR});
    } else if (kind == "twosided") {
      mesh.culling = ZQChunk::TRIANGLE_CULLING_NONE;
    } else {
      throw std::runtime_error(fmt::format("'{}' is unknown", kind));
    }
  }

  ModelData model_;
};

struct Place {
  fs::path source;
  std::string models;  // where models and whatever else lies there go
  std::string images;  // where pictures go as textures
};

// `name` is relative to the source folder and keeps its subfolders, so "tank/a/b.mesh" from
// `models/` becomes "model/tank/a/b.ZQM", with "model/tank/a/b_far.ZQM" as its far form. The
// recipe is copied from the bytes before they are moved into the job.
void addFile(const fs::path& file, const std::string& name, const Place& place, Output& output) {
  const auto kind = file.extension().string();
  const auto stem = name.substr(0, name.size() - kind.size());
  Bytes bytes = readFile(file).value();
  const std::string recipe(textOf(bytes));
  if (kind == ".mesh") {
    std::vector<std::string> names{place.models + stem + ".ZQM"};
    // Tanks have a second form, for those far away: battles are full of them.
    const bool hasFarForm = name.starts_with("tank/") && !name.starts_with("tank/common/");
    const bool isMap = place.source.filename() == "maps";
    if (hasFarForm) names.push_back(place.models + stem + "_far.ZQM");
    output.add(names, recipe, [file, hasFarForm, isMap, bytes = std::move(bytes)] {
      try {
        ModelData model = MeshReader().read(textOf(bytes));
        // A map's file begins with the ground. Drawn last, it costs nothing where something stands before it.
        if (isMap && model.meshes.size() > 1) std::ranges::rotate(model.meshes, model.meshes.begin() + 1);
        // The order must match `names`, as Output pairs names and contents by position. coarsen()
        // changes the meshes in place, so the full form has to be written before it.
        std::vector<Bytes> files{writeModel(model)};
        if (!hasFarForm) return files;
        for (auto& mesh : model.meshes) coarsen(mesh);
        files.push_back(writeModel(model));
        return files;
      } catch (const std::exception& error) {
        throw std::runtime_error(fmt::format("{}: {}", file.string(), error.what()));
      }
    });
  } else if (!place.images.empty() && (kind == ".png" || kind == ".jpg")) {
    output.add({place.images + stem + ".atf"}, recipe,
               [bytes = std::move(bytes)] { return std::vector<Bytes>{packTexture(bytes)}; });
  } else {
    output.add(place.models + name, std::move(bytes));
  }
}

// What a table puts on sale and nobody has made would be missed only in the game.
void checkFiles(const fs::path& content, const char* tableName, std::initializer_list<const char*> files) {
  const Table table = readTable(content / "tables" / tableName);
  for (const auto& row : table.rows) {
    // Each row gets its own scope with the columns as names, which is how {resource_name} in a
    // path finds its value. Rows whose `sale_in` is not true may lack files.
    Scope scope;
    for (size_t i = 0; i < row.size(); ++i) scope.set(table.columns[i], row[i]);
    if (!evaluate("sale_in", scope).truth()) continue;
    for (const char* file : files) {
      const auto path = fill(file, scope);
      if (!fs::exists(content / path)) throw std::runtime_error(fmt::format("{}: {} is missing", tableName, path));
    }
  }
}

}  // namespace

void addModels(const fs::path& content, Output& output) {
  checkFiles(content, "tank_model.txt",
             {"models/tank/{resource_name}/tank_body.mesh", "models/tank/{resource_name}/tank_turret.mesh",
              "models/tank/{resource_name}/diffuse.png"});
  checkFiles(
      content, "map_info.txt",
      {"maps/{name}/{name}.mesh", "maps/{name}/{name}_sky.mesh", "maps/{name}/{name}.svg", "maps/{name}/{name}.xml"});
  // Without a folder for images, pictures are copied unchanged like any other file. The empty
  // strings of `files/` put its contents directly below the root of the Output.
  const Place places[] = {{content / "models", "model/", "image/"},
                          {content / "maps", "model/scene/", "image/scene/"},
                          {content / "sounds", "sound/", ""},
                          {content / "files", "", ""}};
  for (const auto& place : places) {
    if (!fs::exists(place.source)) continue;
    for (const auto& entry : fs::recursive_directory_iterator(place.source)) {
      if (!entry.is_regular_file()) continue;
      addFile(entry.path(), fs::relative(entry.path(), place.source).string(), place, output);
    }
  }
}

}  // namespace karvo
