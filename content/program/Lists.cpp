/*
 * Describes the products of an Output in JSON files. writeLists() goes through them once,
 * collecting a row for each file that clients may fetch and sorting tank and map files into
 * Packages, which also keep the totals. writePackages() then turns each Packages into a pair of
 * files, and write() brings everything to disk.
 */
#include "content/program/Lists.h"

#include <stdexcept>

#include "base/Value.h"
#include "system/Files.h"

namespace karvo {

namespace {

// The host puts its own address in its place.
constexpr const char* host = "http://127.0.0.1:8106";

// Clients read these as they came with the program, and would download them for nothing.
bool isShippedOnly(std::string_view name) { return name.starts_with("layout/") || name.starts_with("embedded/"); }

// An unchanged file is left alone and keeps its time of change. One that cannot be read differs
// from any text and is written.
void write(const std::filesystem::path& file, const Value& value) {
  const Bytes text = bytesOf(writeJson(value));
  if (readFile(file) != text && !writeFile(file, text)) throw std::runtime_error("cannot write " + file.string());
}

// add() looks only at the last list, so the files of a package must come one after another, or the
// package would be listed twice.
struct Packages {
  Value::Object lists;
  double files = 0;
  double bytes = 0;

  void add(const std::string& package, const std::string& name, const Product& product, double version) {
    if (lists.empty() || lists.back().first != package) lists.emplace_back(package, Value::List{});
    lists.back().second.push(Value::List{product.md5, name, product.size, version});
    ++files;
    bytes += static_cast<double>(product.size);
  }
};

// With the prefix "image/tank/", "image/tank/a/b.atf" gives "a". A file directly below the prefix
// belongs to no folder and gives an empty string.
std::string folderAfter(const std::string& name, std::string_view prefix) {
  if (!name.starts_with(prefix)) return {};
  const size_t end = name.find('/', prefix.size());
  return end == std::string::npos ? std::string() : name.substr(prefix.size(), end - prefix.size());
}

void writePackages(const std::filesystem::path& assets, const std::string& stem, const std::string& folder,
                   double version, const Packages& packages) {
  write(assets / ("pkg" + stem + "ver.inf"), Value::Object{{"version", version},
                                                           {"url_root", host + folder},
                                                           {"package_count", packages.lists.size()},
                                                           {"file_count", packages.files},
                                                           {"file_size", packages.bytes}});
  write(assets / ("pkg" + stem + "list.inf"), packages.lists);
}

}  // namespace

void writeLists(const std::filesystem::path& root, double version, const Output& output) {
  Value::List rows;
  Packages tanks;
  // A map has files below two prefixes, which need not be neighbours among the products. They are
  // gathered by map first, so that Packages::add() gets them together.
  std::map<std::string, std::vector<std::pair<std::string, Product>>> scenes;
  for (const auto& [name, product] : output.products()) {
    if (!isShippedOnly(name)) rows.push_back(Value::List{product.md5, name});
    if (const auto tank = folderAfter(name, "image/tank/"); !tank.empty()) {
      tanks.add(tank, name.substr(std::string_view("image/tank/").size()), product, version);
    }
    for (const std::string_view prefix : {"model/scene/", "image/scene/"}) {
      const auto map = folderAfter(name, prefix);
      if (!map.empty() && map != "common") scenes[map].emplace_back(map + '/' + name, product);
    }
  }
  Packages maps;
  for (const auto& [map, files] : scenes) {
    for (const auto& [name, product] : files) maps.add(map, name, product, version);
  }
  const auto assets = root / "assets";
  writePackages(assets, "tank", "/assets/image/tank", version, tanks);
  writePackages(assets, "", "/packages", version, maps);
  write(root / "list.inf",
        Value::Object{{"version", numberText(version)}, {"root", host + std::string("/assets")}, {"resource", rows}});
  // Comes last because write() throws on failure: the new version is not announced before its
  // lists are written.
  write(root / "version.inf", Value::Object{{"ver", version}, {"count", rows.size()}});
}

}  // namespace karvo
