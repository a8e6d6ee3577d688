#pragma once

#include <cstdint>
#include <functional>
#include <glm/vec4.hpp>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/Value.h"

namespace karvo {

// A table's text that names a file: letters, digits, "_", "-" and, below a folder, "/". "" for any other.
std::string plainResourceName(const std::string& name, bool mayHoldFolders = false);

// The tank that somebody drives in a battle.
struct TankInfo {
  uint32_t tankModelID = 0;
  uint32_t tankPatternID = 0;
  uint32_t tankDecalID = 0;
  double tankPatternDurability = 0;  // these four from 0, worn out, to 1, new
  double tankDecalDurability = 0;
  uint32_t tankAmmo = 1;  // rounds that the gun holds
  double tankGoldDurability = 0;
  double tankSilverDurability = 0;
};

// One model of the table of tanks. Lengths are physics units.
struct TankModelInfo {
  uint32_t id = 0;
  std::string name;  // of its folders
  uint32_t is_super_tank = 0;
  double bodyWidth = 0;
  double bodyLength = 0;
  glm::vec4 turretPosition{0, 0, 0, 1};
  glm::vec4 gunMuzzlePoisiton{0, 0, 0, 1};
  // Where the showroom looks while a component is upgraded.
  glm::vec4 trackPosition{0, 0, 0, 1};
  glm::vec4 enginePosition{0, 0, 0, 1};
  glm::vec4 gunBarrelPosition{0, 0, 0, 1};
  glm::vec4 armorPosition{0, 0, 0, 1};
  // The tints of its three looks.
  std::optional<glm::vec4> specularColorSilver, specularColorGold, specularColorNormal;
  std::optional<glm::vec4> diffuseColorSilver, diffuseColorGold, diffuseColorNormal;

  std::string tankModel() const { return modelFile("tank.ZQM"); }
  std::string tankBodyModel() const { return modelFile("tank_body.ZQM"); }
  std::string tankTurretModel() const { return modelFile("tank_turret.ZQM"); }
  // The coarser form, for those far away in a battle.
  std::string tankBodyFarModel() const { return modelFile("tank_body_far.ZQM"); }
  std::string tankTurretFarModel() const { return modelFile("tank_turret_far.ZQM"); }
  std::string tankDiffuseTexture() const { return tankTexturePath() + "diffuse.atf"; }
  std::string tankTexturePath() const { return "assets/image/tank/" + name + "/"; }

 private:
  std::string modelFile(const char* file) const { return "assets/model/tank/" + name + "/" + file; }
};

struct TankPatternInfo {
  uint32_t id = 0;
  std::string patternName;
  std::string patternMap;                                                               // "" without a texture
  uint32_t patternColorR = 0, patternColorG = 0, patternColorB = 0, patternColorA = 0;  // 0xRRGGBB00
};

struct TankDecalInfo {
  uint32_t id = 0;
  std::string decalName;
  std::string decalMap;  // "" without a texture
};

// The registry of models, patterns and decals, made from the static tables.
class TankInfoManager {
 public:
  static TankInfoManager* instance();

  void init(const Value::List& models, const Value::List& patterns, const Value::List& decals);

  const TankModelInfo* getTankModelInfo(uint32_t id) const { return find(models_, id); }
  const TankPatternInfo* getTankPatternInfo(uint32_t id) const { return find(patterns_, id); }
  const TankDecalInfo* getTankDecalInfo(uint32_t id) const { return find(decals_, id); }
  size_t tankModelInfosCnt() const { return models_.size(); }
  size_t tankPatternInfosCnt() const { return patterns_.size(); }
  size_t tankDecalInfosCnt() const { return decals_.size(); }

  // The files that one look of a tank needs.
  std::vector<std::string> getTankUrlList(uint32_t modelID, uint32_t patternID, uint32_t decalID) const;

  // Forget loaded files, but for those named.
  void removeAllTankModelCache(const std::vector<uint32_t>& excludeIDs) const;
  void removeAllTankPatternCache(const std::string& excludePatternMap) const;
  void removeAllTankDecalCache(uint32_t modelID, const std::string& excludeDecalMap) const;

  // Drops a file from the cache of loaded ones; start-up fills it.
  std::function<void(const std::string& url)> removeItem;

 private:
  template <class Info>
  static const Info* find(const std::map<uint32_t, Info>& infos, uint32_t id) {
    const auto found = infos.find(id);
    return found == infos.end() ? nullptr : &found->second;
  }
  void forget(const std::string& url) const {
    if (removeItem && !url.empty()) removeItem(url);
  }

  std::map<uint32_t, TankModelInfo> models_;
  std::map<uint32_t, TankPatternInfo> patterns_;
  std::map<uint32_t, TankDecalInfo> decals_;
};

}  // namespace karvo
