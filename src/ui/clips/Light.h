#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace karvo {

class DisplayGroup;

struct Light {
  std::string name;  // it is drawn once, and then known by this
  double size;       // across, in design units
  uint32_t rgb;
  double sharpness;  // pixels a unit; soft light needs few
  // At a distance from the centre (1 at the edge) and an angle in radians, clockwise from the right; 0 is nothing, 1
  // the whole colour.
  std::function<double(double distance, double angle)> brightness;
};

// A picture of light, centred on its origin wherever it is put.
std::shared_ptr<DisplayGroup> drawLight(const Light& light);

// 0 below `from`, 1 above `to` (or the other way round), with a smooth way between.
double smoothStep(double from, double to, double value);

}  // namespace karvo
