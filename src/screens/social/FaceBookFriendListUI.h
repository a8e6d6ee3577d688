#pragma once

#include <cstdint>
#include <optional>

#include "net/packet/Social.h"
#include "ui/UIViewContainer.h"

namespace karvo {

class FriendUIBase;

// A friend: place, picture, name and score, and the fund to be had or the wait for it. Rows are used again for others.
class FaceBookFriendListUI : public UIViewContainer2D {
 public:
  using Friend = XMO_Facebook_Friends_S2c_list_info;

  explicit FaceBookFriendListUI(FriendUIBase& screen) : screen_(screen) {}
  void startLoading() override;
  void update(double seconds) override;
  const Handlers& handlers() const override;

  void show(const Friend& one, uint32_t place);  // which counts from 1
  void onFundButtonClicked();
  void onFriendButtonClicked();

 private:
  struct Gift {
    uint32_t fund = 0, wait = 0;
    bool isForNow = false;
    bool operator==(const Gift&) const = default;
  };
  bool isOwn() const;
  Gift gift() const;
  void showGift(const Gift& gift);

  FriendUIBase& screen_;
  Friend friend_;
  size_t entry_ = 0;   // of the ranking
  Point2D flagPlace_;  // in design units
  std::optional<Gift> shown_;
};

}  // namespace karvo
