#pragma once

#include <array>

#include "screens/frame/LobbyScreen.h"
#include "screens/frame/OnlyOne.h"

namespace karvo {

// The panel beside the garage, the upgrades and the paint: what the selected thing is worth against what it is compared
// with, an attribute a row.
class InformationUIBase : public OnlyOne<InformationUIBase, LobbyScreen> {
 public:
  // Armour and attack as they are shown; movement and fire speed in tenths.
  struct Attributes {
    double armor = 0, attack = 0, movement = 0, firespeed = 0;
  };

  InformationUIBase();
  void startLoading() override;
  void onloadResourcesCompleted() override;

  // Anytime; what comes before the files are there is drawn with them.
  void infoCompare(uint32_t modelId, const Attributes& selected, const Attributes& reference);
  // What a full bar stands for, in the units of `Attributes`.
  const Attributes& maxima() const { return maxima_; }

 private:
  struct Row;
  static const std::array<Row, 4> rows;

  void draw();
  void drawRow(const Row& row);
  void setbar(const Row& row, double share, double referenceShare);

  Attributes maxima_;
  uint32_t modelId_ = 0;
  Attributes selected_, reference_;
};

}  // namespace karvo
