/*
 * Fills a table with one value for each frame up to the last key, so that a lookup is a plain
 * index.
 */
#include "engine/particles/ParticleCurve.h"

#include "engine/particles/ParticleProperties.h"

namespace karvo {

ParticleCurve::ParticleCurve(const std::vector<Key>& keys, float initial) : initial_(initial) {
  for (const auto& key : keys) {
    const auto last = static_cast<int>(values_.size()) - 1;
    const float from = values_.empty() ? key.value : values_.back();
    for (int frame = last + 1; frame < key.frame; ++frame) {
      // Keys 10 at frame 2 and 20 at frame 4 give 10, 10, 10, 15, 20: frames before the first key
      // take its value.
      const float way = last < 0 ? 1 : static_cast<float>(frame - last) / static_cast<float>(key.frame - last);
      values_.push_back(from + way * (key.value - from));
    }
    if (key.frame > last) {
      values_.push_back(key.value);
    } else {
      values_.back() = key.value;  // a step
    }
    if (keys.size() > 1 && (frames_.empty() || frames_.back() != key.frame)) frames_.push_back(key.frame);
  }
  if (values_.empty()) values_.push_back(initial);
}

int ParticleCurve::frameOf(double seconds) {
  // Sums of 1/30 end a little below whole frames.
  constexpr double kRounding = 1e-4;
  // Clamped before the cast, because a double beyond the range of int has no defined result.
  return static_cast<int>(std::clamp(seconds * ParticleTime::SEC2FRAME + kRounding, -1.0, 1e9));
}

}  // namespace karvo
