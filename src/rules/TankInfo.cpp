/*
 * Turns table rows into models, patterns and decals kept by id, and builds the asset paths that go
 * with them. Unreadable numbers become NaN and unusable names become empty, so a bad row does not
 * stop the loading. The lists of files to load and to forget both come from filesOf and the stored
 * texture paths, which keeps them in agreement. init has to run before the lookups find anything.
 */
#include "rules/TankInfo.h"

#include <limits>

#include "base/Application.h"

namespace karvo {

namespace {

std::vector<double> numbers(const std::string& text) {
  std::vector<double> result;
  // The comparison includes the end, so a text that ends in a star still yields its last, empty
  // part. Unreadable parts keep their place: "1.5*x*3" gives 1.5, NaN and 3.
  for (size_t start = 0; start <= text.size();) {
    const size_t end = std::min(text.find('*', start), text.size());
    const auto part = std::string_view(text).substr(start, end - start);
    result.push_back(parseNumber(part).value_or(std::numeric_limits<double>::quiet_NaN()));
    start = end + 1;
  }
  return result;
}

// A missing entry looks the same as an unreadable one, so short columns need no check by the
// callers.
float at(const std::vector<double>& values, size_t index) {
  return index < values.size() ? static_cast<float>(values[index]) : std::numeric_limits<float>::quiet_NaN();
}

// Three groups of four: silver, gold, normal.
void readColors(const Value& column, std::optional<glm::vec4>& silver, std::optional<glm::vec4>& gold,
                std::optional<glm::vec4>& normal) {
  const std::string text = column.text();
  // An empty column leaves the colours unset, while a short one sets them with NaN in the missing
  // places.
  if (text.empty()) return;
  const auto values = numbers(text);
  std::optional<glm::vec4>* colors[] = {&silver, &gold, &normal};
  for (size_t i = 0; i < 3; ++i) {
    // The first three numbers of a group lose their fraction and are scaled from 255 to 1; the
    // fourth is taken as it stands. Gold's second channel is entry 1 * 4 + 1 = 5.
    const auto channel = [&](size_t c) { return std::trunc(at(values, i * 4 + c)) / 255; };
    *colors[i] = glm::vec4(channel(0), channel(1), channel(2), at(values, i * 4 + 3));
  }
}

// Reads hexadecimal digits and moves them up one byte, leaving the lowest byte 0: "FF8000" becomes
// 0xFF800000. Text that does not start with a hexadecimal number gives 0.
uint32_t colorWord(const Value& column) {
  return static_cast<uint32_t>(std::strtoul(column.text().c_str(), nullptr, 16)) << 8;
}

std::string textureOf(const Value& row) {
  const std::string texture = row["texture"].text();
  const auto dot = texture.rfind('.');
  // Only the last dot parts name and ending, and a name with another dot is refused, which gives
  // no path at all. A refused ending is merely left off together with its dot.
  const std::string name = plainResourceName(texture.substr(0, dot), true);
  if (name.empty()) return {};
  const std::string ending = dot == texture.npos ? "" : plainResourceName(texture.substr(dot + 1));
  return "assets/image/tank/" + name + (ending.empty() ? "" : "." + ending);
}

// Whoever removes one of the models removes the texture with it, so all of them stay or go together.
std::vector<std::string> filesOf(const TankModelInfo& tank) {
  return {tank.tankBodyModel(), tank.tankTurretModel(), tank.tankBodyFarModel(), tank.tankTurretFarModel(),
          tank.tankDiffuseTexture()};
}

uint32_t idOf(const Value& row) { return toUint32(row["model_id"].number()); }

TankModelInfo modelOf(const Value& row) {
  TankModelInfo info;
  info.id = idOf(row);
  info.name = plainResourceName(row["name"].text());
  // NaN marks a size as unknown; Tank's constructor then falls back to its common width or length.
  constexpr double unknown = std::numeric_limits<double>::quiet_NaN();
  info.bodyWidth = row["body_width"].number(unknown);
  info.bodyLength = row["body_length"].number(unknown);
  info.is_super_tank = toUint32(row["is_super_tank"].number());
  const auto turret = numbers(row["turret_position"].text());
  const auto gun = numbers(row["gun_position"].text());
  info.gunMuzzlePoisiton = {0, at(gun, 1), at(gun, 2), 1};
  // Takes its height from the gun's numbers and not from the turret's, so every height derived
  // below follows the gun.
  info.turretPosition = {0, at(gun, 1), at(turret, 2), 1};

  const float height = info.turretPosition.y;
  const auto width = static_cast<float>(info.bodyWidth);
  const auto length = static_cast<float>(info.bodyLength);
  // With width 4, length 8 and height 2 this gives (-1, 0.5, 2), and the engine lands at (0, 1,
  // 2). A NaN in any of the three carries over into the places computed from it.
  info.trackPosition = {-width / 2 + 1, height / 4, length / 2 - 2, 1};
  info.enginePosition = {0, height / 2, length / 4, 1};
  info.gunBarrelPosition = {0, height, (info.gunMuzzlePoisiton.z + info.turretPosition.z) / 2, 1};
  info.armorPosition = {0, height / 2, 0, 1};
  readColors(row["specular_color"], info.specularColorSilver, info.specularColorGold, info.specularColorNormal);
  readColors(row["diffuse_color"], info.diffuseColorSilver, info.diffuseColorGold, info.diffuseColorNormal);
  return info;
}

}  // namespace

// Accepts or refuses a name as a whole and gives an empty string for a refusal, just as for an
// empty name. Dots are refused, so a name cannot climb folders with "..".
std::string plainResourceName(const std::string& name, bool mayHoldFolders) {
  // The character is taken as unsigned because std::isalnum is undefined for negative values.
  const bool isPlain = std::all_of(name.begin(), name.end(), [&](unsigned char c) {
    return std::isalnum(c) || c == '_' || c == '-' || (c == '/' && mayHoldFolders);
  });
  return isPlain ? name : std::string();
}

// Gives null while there is no current application, so callers must check.
TankInfoManager* TankInfoManager::instance() {
  auto* app = Application::current();
  return app ? &app->ensure<TankInfoManager>() : nullptr;
}

// Replaces all three tables. When rows share an id, the last one wins.
void TankInfoManager::init(const Value::List& models, const Value::List& patterns, const Value::List& decals) {
  models_.clear();
  patterns_.clear();
  decals_.clear();
  for (const auto& row : models) models_[idOf(row)] = modelOf(row);
  for (const auto& row : patterns) {
    patterns_[idOf(row)] = {idOf(row),
                            row["name"].text(),
                            textureOf(row),
                            colorWord(row["color_r"]),
                            colorWord(row["color_g"]),
                            colorWord(row["color_b"]),
                            colorWord(row["color_a"])};
  }
  for (const auto& row : decals) decals_[idOf(row)] = {idOf(row), row["name"].text(), textureOf(row)};
}

std::vector<std::string> TankInfoManager::getTankUrlList(uint32_t modelID, uint32_t patternID, uint32_t decalID) const {
  // The common shadow texture is listed even when the model is unknown; its decal and pattern are
  // then left out.
  std::vector<std::string> urls{"assets/image/tank/common/TankShadowsA.atf"};
  const auto* model = getTankModelInfo(modelID);
  if (!model) return urls;
  const auto own = filesOf(*model);
  urls.insert(urls.end(), own.begin(), own.end());
  if (const auto* decal = getTankDecalInfo(decalID); decal && !decal->decalMap.empty()) urls.push_back(decal->decalMap);
  if (const auto* pattern = getTankPatternInfo(patternID); pattern && !pattern->patternMap.empty()) {
    urls.push_back(pattern->patternMap);
  }
  return urls;
}

void TankInfoManager::removeAllTankModelCache(const std::vector<uint32_t>& excludeIDs) const {
  for (const auto& [id, model] : models_) {
    if (std::find(excludeIDs.begin(), excludeIDs.end(), id) != excludeIDs.end()) continue;
    for (const auto& url : filesOf(model)) forget(url);
  }
}

void TankInfoManager::removeAllTankPatternCache(const std::string& excludePatternMap) const {
  for (const auto& [id, pattern] : patterns_) {
    // Compares paths and not ids, so every pattern that shares the excluded texture keeps it.
    if (pattern.patternMap != excludePatternMap) forget(pattern.patternMap);
  }
}

void TankInfoManager::removeAllTankDecalCache(uint32_t modelID, const std::string& excludeDecalMap) const {
  // The model only decides whether anything happens: with an unknown id no decal is forgotten.
  if (!getTankModelInfo(modelID)) return;
  for (const auto& [id, decal] : decals_) {
    if (decal.decalMap != excludeDecalMap) forget(decal.decalMap);
  }
}

}  // namespace karvo
