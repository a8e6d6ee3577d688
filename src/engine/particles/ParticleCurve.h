#pragma once

#include <algorithm>
#include <cstddef>
#include <vector>

namespace karvo {

// A value over the frames of an effect, as a straight line from key to key. Outside, the first and the last
// key's value hold. It is looked up once a particle and frame, so every frame has its value ready.
class ParticleCurve {
 public:
  struct Key {
    int frame;
    float value;
  };

  ParticleCurve(float constant = 0) : values_{constant}, initial_(constant) {}
  // The keys' frames ascend. `initial` is what the file calls its value at frame 0.
  ParticleCurve(const std::vector<Key>& keys, float initial);

  float at(int frame) const { return values_[std::min(static_cast<size_t>(std::max(frame, 0)), values_.size() - 1)]; }
  float atSeconds(double seconds) const { return at(frameOf(seconds)); }
  // The frame that runs at that time.
  static int frameOf(double seconds);

  float initial() const { return initial_; }
  // Where the line may bend; none for a constant.
  const std::vector<int>& frames() const { return frames_; }
  bool isConstant() const { return frames_.empty(); }

 private:
  std::vector<float> values_;
  std::vector<int> frames_;
  float initial_;
};

}  // namespace karvo
