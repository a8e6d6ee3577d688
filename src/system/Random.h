#pragma once

#include <cstdint>
#include <random>

namespace karvo {

// The one source of chance; --seed and tests fix it.
class Random {
 public:
  static Random* instance();
  Random();
  explicit Random(uint32_t seed) : engine_(seed) {}

  // In [0, 1).
  double uniform() { return engine_() / 4294967296.0; }
  // In [0, count); 0 for an empty range.
  int below(int count) { return count > 0 ? static_cast<int>(uniform() * count) : 0; }

 private:
  std::mt19937 engine_;
};

}  // namespace karvo
