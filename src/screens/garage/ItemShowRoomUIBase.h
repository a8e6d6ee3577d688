#pragma once

#include <cstdint>
#include <vector>

#include "base/Handle.h"
#include "screens/frame/OnlyOne.h"
#include "screens/garage/MyShowRoomUIBase.h"

namespace karvo {

// The plans of technologies that the player holds. It lists none yet, and says so.
class ItemShowRoomUIBase : public OnlyOne<ItemShowRoomUIBase, ShowRoomView> {
 public:
  explicit ItemShowRoomUIBase(MyShowRoomUIBase& room);
  void setdefault() override;
  void dispose() override;

 private:
  void built() override;

  std::vector<uint32_t> itemTypeList_;  // the technologies whose plans are shown
  Handle plans_;
};

}  // namespace karvo
