#pragma once

#include <cstdint>
#include <functional>

#include "base/Application.h"
#include "base/Handle.h"
#include "base/Signal.h"
#include "lobby/Lists.h"
#include "net/packet/Forward.h"

namespace karvo {

// What battles cost: how much of it there is, when more comes, and what a refill costs.
class Energy {
 public:
  static Energy& instance() { return Application::current()->ensure<Energy>(); }
  Energy();

  Shared<XMO_Energy_Price> energyPrice;  // null before the server told it
  int64_t energyResumeTime = 0;          // milliseconds until the next point; NO_COUNTDOWN while none regenerates

  // As PlayerAccount sets the other balances.
  void setEnergy(uint32_t value = NOT_SET, uint32_t serial = NOT_SET, bool playSound = false, bool show = true);
  void takePrice(const Shared<XMO_Energy_Price>& price);
  void takeRefill(const XMO_Energy_Buy_Succeed& bought);
  void fillEnergy(std::function<void()> callback = {});  // asks first
  void buyEnergy(std::function<void()> callback = {});
  double energyRefillPrice() const;  // in diamonds
  uint32_t energyCost(uint32_t battleType) const;
  // Takes it for a battle, and tells how much; nothing before the tutorial has reached its first one.
  uint32_t charge(uint32_t cost);
  void updateEnergyResume(int64_t elapsed);

  Signal<uint32_t> signalEnergy{"Energy.energy"};
  Signal<> signalFilled{"Energy.filled"};  // a point has come back, or a refill

 private:
  std::function<void()> fillEnergyCallback_;
  Handle redraw_;
};

}  // namespace karvo
