#include "system/Random.h"

#include "base/Application.h"

namespace karvo {

// Guests are known by a number that is drawn here: from one word of seed, two of them would soon have the same.
Random::Random() {
  std::random_device chance;
  std::seed_seq seed{chance(), chance(), chance(), chance(), chance(), chance(), chance(), chance()};
  engine_.seed(seed);
}

Random* Random::instance() { return Application::find<Random>(); }

}  // namespace karvo
