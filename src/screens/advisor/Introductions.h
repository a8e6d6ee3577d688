#pragma once

#include <cstdint>

#include "screens/frame/LobbyPopUp.h"

namespace karvo {

class UIScrollBar2D;

// All ranks with their insignia; the one that a player has stands out.
class RankIntroduceUIBase : public LobbyPopUp {
 public:
  explicit RankIntroduceUIBase(const ScreenArguments& arguments);  // `mode` is that rank

  void onCloseButtonClicked() { closeUI(); }
  void onSelectButtonClicked() {}  // a row only looks pressed

  const Handlers& handlers() const override;

 private:
  std::shared_ptr<XmlNode> layout() const override;
  void fill() override;
  void scrollToOwnRank(UIScrollBar2D& list) const;

  uint32_t rankLevel_;
};

// What the leagues of a season are.
class PersonalIntroduceUIBase : public LobbyPopUp {
 public:
  PersonalIntroduceUIBase();

  void onCloseButtonClicked() { closeUI(); }

  const Handlers& handlers() const override;

 private:
  void fill() override;
};

}  // namespace karvo
