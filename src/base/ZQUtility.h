#pragma once

#include <cstdint>
#include <functional>
#include <glm/vec2.hpp>
#include <numbers>
#include <string>
#include <string_view>

#include "base/Rectangle.h"

namespace karvo {

// Small functions that the whole game shares. Angles are radians.
namespace ZQUtility {

inline constexpr double PROXIMITY_ZERO_VALUE = 0.00001;
inline constexpr double RADIANS_TO_DEGREES = 180 / std::numbers::pi;
inline constexpr double DEGREES_TO_RADIANS = std::numbers::pi / 180;
inline constexpr double SEC_TO_MILLISEC = 1000;
inline constexpr double MILLISEC_TO_SEC = 0.001;
inline constexpr double PACK_FACTOR = 1000;
inline constexpr double KILOMETER_TO_METER = 1000;

constexpr double square(double v) { return v * v; }
constexpr bool isNumberEqual(double a, double b, double error = PROXIMITY_ZERO_VALUE) {
  return (a > b ? a - b : b - a) <= error;
}
constexpr bool isNumberEqualZero(double a) { return isNumberEqual(a, 0); }
constexpr bool isNumberLessEqualZero(double a) { return isNumberEqualZero(a) || a < 0; }
// Unlike std::clamp, defined for low above high: then low is tested first.
constexpr double clamp(double a, double low, double high) { return a < low ? low : a > high ? high : a; }

// Both give b at 0 and a at 1.
double lerpNumber(double a, double b, double t);  // t limited to 0..1
glm::dvec2 lerpVec2(glm::dvec2 a, glm::dvec2 b, double t);

int getCeilingDivideValue(double dividend, double divider);
int getFloorDivideValue(double dividend, double divider);
double roundToPrecision(double n, int precision = 0);  // halves go up
double roundToNearest(double n, double step = 1);
double roundUpToNearest(double n, double step = 1);
double roundDownToNearest(double n, double step = 1);

double wrapRadianTo2PI(double r);                 // [0, 2pi)
double wrapRadianToPNPI(double r);                // (-pi, pi]
double lerpRadian(double a, double b, double t);  // the shorter way; b at 0, a at 1
double radianDifference(double a, double b);      // without sign
double radianSubtract(double a, double b);        // the shortest a - b

// To the nearest point of a segment, which goes to `nearest`. With `needOnLine` a point beside either
// end is infinitely far away.
double pointToLineDistance(glm::dvec2 start, glm::dvec2 end, glm::dvec2 point, glm::dvec2* nearest = nullptr,
                           bool needOnLine = false);
glm::dvec2 rotatePoint(glm::dvec2 point, double angle);
// The bounds of the rectangle turned about its centre.
Rectangle rotateRectangle(const Rectangle& rectangle, double angle);
Rectangle integrateRect(const Rectangle& rectangle);

// "I" to "IX"; "" for any other number.
std::string_view getNumberToRomanNumber(uint32_t n);

std::string lowerCase(std::string text);  // ASCII letters only

// Reports a broken assumption and carries on.
void Assert(bool condition, std::string_view text);
// Throws std::invalid_argument.
void ReleaseAssert(bool condition, std::string_view text);

}  // namespace ZQUtility

// What Assert calls; start-up gives it to the reports.
struct AssertHandler {
  std::function<void(std::string_view text)> report;
};

}  // namespace karvo
