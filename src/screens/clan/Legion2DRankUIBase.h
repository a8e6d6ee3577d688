#pragma once

#include <vector>

#include "screens/clan/Legion2DUIBase.h"

namespace karvo {

class UIButton2D;
struct XMO_Toplist_List_season_nexts_season_next_info;

// The rankings: a list with the player's own entry below it and, for those of a season, a strip above it that tells
// what is to be won and how long there is time. What players and clans differ in stands in the two classes below.
class Legion2DRankUIBase : public Legion2DUIBase {
 public:
  using Legion2DUIBase::Legion2DUIBase;
  const Handlers& handlers() const override;

  void onIntroduceButtonClicked();
  void onLegionArenaButtonClicked();
  void onMyLegionButtonClicked();
  void onMyButtonClicked();

 protected:
  std::span<const char* const> pictures() const override;
  void build() override;
  void load() override;
  void refresh() override;

  virtual bool hasStrip() const { return isSeason(); }
  // Whether the reply that is there can be shown again.
  virtual bool isCurrent() const;
  virtual void fill() = 0;

  bool isSeason() const;
  bool isClanLeague() const { return mode() == SEASON_LEGION_VS_LEGION_MODE; }
  void setTips(const char* key);
  void setSeasonIcon(const std::string& picture);
  using Prize = XMO_Toplist_List_season_nexts_season_next_info;
  void setSeasonNexts(const std::vector<Prize>& prizes);
  // Of those that the season's reply lists, the ones for players or for clans.
  void setSeasonNexts(uint32_t type);
  void setOwnRank(uint32_t rank);  // nothing for 0
  void setOwnRank(const std::string& rank);
  void setOwnName(const std::string& name, double room);
  void setOwnScore(uint32_t score, const char* style);
  static void showIcon(UIView& image, const std::string& picture);  // a file of assets/baseui/icon/
  void received();

 private:
  Value::List request() const;
  void setPrize(UIView& slot, const Prize& prize);
  void findClan();

  bool hasAskedAgain_ = false;
  std::string lastTime_;
};

class Legion2DRankPersonUIBase : public Legion2DRankUIBase {
 public:
  using Legion2DRankUIBase::Legion2DRankUIBase;

 protected:
  void build() override;
  void fill() override;

 private:
  void setLeague();
};

class Legion2DRankLegionUIBase : public Legion2DRankUIBase {
 public:
  using Legion2DRankUIBase::Legion2DRankUIBase;

 protected:
  void build() override;
  void load() override;
  void fill() override;
  bool hasStrip() const override;
  bool isCurrent() const override;

 private:
  void fillLeague();
  void setOwnClan(const ClanEntry& clan);
  void invite();
  void showArena(const char* text, const char* button);
};

}  // namespace karvo
