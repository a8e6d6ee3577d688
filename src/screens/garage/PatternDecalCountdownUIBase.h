#pragma once

#include <cstdint>
#include <memory>

#include "base/ConstTypes.h"
#include "lobby/garage/Remnants.h"
#include "screens/frame/LobbyPopUp.h"

namespace karvo {

class PaintInfo;

// How long the pattern, or the decal, in use still lasts, and what it costs to have it anew. It follows what is in use,
// and closes when that lasts for ever.
class PatternDecalCountdownUIBase : public LobbyPopUp {
 public:
  explicit PatternDecalCountdownUIBase(Paint kind);
  void update(double seconds) override;
  const Handlers& handlers() const override;

  void onBottomButtonClicked();
  void onCloseButtonClicked() { closeUI(); }

 private:
  std::shared_ptr<PaintInfo> paint() const;
  void fill() override;
  void showPaint(const PaintInfo& paint);
  void updateTime(const PaintInfo& paint);
  void updatePrice(const PaintInfo& paint);
  void showSale(const PaintInfo& paint, bool canRenew);

  const Paint kind_;
  uint32_t shownModel_ = NOT_SET;
  int64_t recordTime_ = -1;  // the seconds shown last
};

}  // namespace karvo
