#pragma once

#include <memory>
#include <vector>

#include "engine/resource/LT.h"
#include "screens/frame/LobbyPopUp.h"

namespace karvo {

class DataTable;
struct RankLevelUpInfo;
struct RankLevelUpInfoBonusList;

// A new level or rank: what it brought, and what it unlocks. It only shows; all has been given already.
class LevelUpUIBase : public LobbyPopUp {
 public:
  explicit LevelUpUIBase(std::shared_ptr<RankLevelUpInfo> levelUp);
  const Handlers& handlers() const override;

  void onBottomButtonClicked() { closeUI(); }

 private:
  // A plate with a picture above its text.
  struct Cell {
    std::string picture;  // below assets/; "" for none
    Point2D size{0, 0};   // 0: as the picture is
    StyledText text;
  };
  static Cell rewardCell(const RankLevelUpInfoBonusList& bonus);
  void findUnlocks();
  void unlockFunction(const char* key, const char* picture, Point2D size = {0, 0});
  void unlockRows(const DataTable& table, uint32_t rewardType);

  std::shared_ptr<XmlNode> layout() const override;
  void fill() override;
  void showTitle();
  void showCells(const char* name, const std::vector<Cell>& cells);

  std::shared_ptr<RankLevelUpInfo> levelUp_;
  std::vector<Cell> rewards_, unlocks_;
};

}  // namespace karvo
