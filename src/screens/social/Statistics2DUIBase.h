#pragma once

#include <cstdint>
#include <string>

#include "base/Handle.h"
#include "engine/resource/LT.h"
#include "lobby/Lists.h"
#include "screens/clan/Legion2DUIBase.h"

namespace karvo {

// A player's profile, as a page of the clan screen: who that is, his clan, league and tank, and what he has done. It
// shows whom Rankings::state_id names when it asks.
class Statistics2DUIBase : public Legion2DUIBase {
 public:
  using Legion2DUIBase::Legion2DUIBase;

  void onEditClicked();
  void onEditSignatureClicked();
  void onRankDetailClicked();
  void onLegionDetailClicked();
  const Handlers& handlers() const override;
  void resized(double width, double height) override;

 private:
  std::span<const char* const> pictures() const override;
  void build() override;
  void load() override;
  void refresh() override;

  void spread();
  void moveFigure(size_t index, double by);
  void setNum();
  void setNickName(const std::string& name);
  void setCountry(const std::string& country);
  void setSignature(const std::string& text);
  void setRankText(uint32_t rank);
  void setLegion();
  void setSeasonIcon();
  void setPersonalLeague();
  void setTank();
  bool isOwn() const;
  void write(const std::string& view, const StyledText& text);
  void writeLine(const std::string& view, const std::string& text, double room, LTOptions options);

  double spare_ = 0;  // of the screen's height, for each panel
  uint32_t role_id_ = 0;
  enum class Asking : uint8_t { First, Again, Last } asking_ = Asking::First;
  Shared<XMO_State_Data> data_;  // once it is there
  std::string countdown_;        // to the end of the season, as it is written
  Handle name_, country_;
};

}  // namespace karvo
