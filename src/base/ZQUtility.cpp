/*
 * Provides shared helpers for rounding, angles, plane geometry and text, along with two checks for
 * broken assumptions. The step rounding rests on `steps`, which removes floating-point noise
 * before a value is rounded. The angle functions first strip whole turns and then choose between
 * the two wrapped ranges. A failed Assert logs and reports through the registered AssertHandler,
 * while ReleaseAssert stops the caller with an exception.
 */
#include "base/ZQUtility.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <limits>
#include <stdexcept>

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/Log.h"

namespace karvo {

namespace ZQUtility {

namespace {

constexpr double twoPi = 2 * std::numbers::pi;

// 2.9999999999999996 counts as 3 before it is rounded up or down.
double steps(double n, double step) { return roundToPrecision(n / step, 10); }

// Truncation keeps the sign, so the result lies between -2pi and 2pi, and the callers need to add
// or subtract one turn at most.
double withoutTurns(double r) { return r - std::trunc(r / twoPi) * twoPi; }

}  // namespace

// The weight belongs to `a`: lerpNumber(10, 20, 0.25) is 0.75 * 20 + 0.25 * 10 = 17.5.
double lerpNumber(double a, double b, double t) {
  t = clamp(t, 0, 1);
  return (1 - t) * b + t * a;
}

// Here `t` is not limited; 1.5 goes beyond `a`.
glm::dvec2 lerpVec2(glm::dvec2 a, glm::dvec2 b, double t) { return a * t + b * (1 - t); }

int getCeilingDivideValue(double dividend, double divider) {
  return static_cast<int>(dividend / divider) + (std::fmod(dividend, divider) != 0 ? 1 : 0);
}

int getFloorDivideValue(double dividend, double divider) { return static_cast<int>(dividend / divider); }

// Adding 0.5 before floor sends negative halves up as well: -2.5 becomes -2.
double roundToPrecision(double n, int precision) {
  double factor = std::pow(10, precision);
  return std::floor(n * factor + 0.5) / factor;
}

double roundToNearest(double n, double step) {
  // The outer rounding cleans the product: 0.32 with step 0.1 gives 3 steps, and 3 * 0.1 is
  // 0.30000000000000004 before it becomes 0.3. A step of 0 would divide by zero, so it leaves `n`
  // as it is.
  return step == 0 ? n : roundToPrecision(std::floor(steps(n, step) + 0.5) * step, 10);
}

double roundUpToNearest(double n, double step) { return step == 0 ? n : std::ceil(steps(n, step)) * step; }

double roundDownToNearest(double n, double step) { return step == 0 ? n : std::floor(steps(n, step)) * step; }

double wrapRadianTo2PI(double r) {
  r = withoutTurns(r);
  return r < 0 ? r + twoPi : r;
}

double wrapRadianToPNPI(double r) {
  r = withoutTurns(r);
  if (r > std::numbers::pi) return r - twoPi;
  return r <= -std::numbers::pi ? r + twoPi : r;
}

double lerpRadian(double a, double b, double t) {
  a = wrapRadianTo2PI(a);
  b = wrapRadianTo2PI(b);
  // More than half a turn apart, exactly one of the two is above pi; moving that one below zero
  // makes the straight blend take the short way. 350 and 10 degrees become -10 and 10, so halfway
  // is 0 and not 180.
  if (std::abs(a - b) > std::numbers::pi) {
    double& larger = a > std::numbers::pi ? a : b;
    larger = wrapRadianToPNPI(larger);
  }
  return wrapRadianTo2PI(lerpNumber(a, b, t));
}

// Subtracts in both ranges, since each has its seam elsewhere, and keeps the smaller result. For
// 350 and 10 degrees these are 340 and -20, so -20.
double radianSubtract(double a, double b) {
  double d1 = wrapRadianTo2PI(a) - wrapRadianTo2PI(b);
  double d2 = wrapRadianToPNPI(a) - wrapRadianToPNPI(b);
  return std::abs(d1) <= std::abs(d2) ? d1 : d2;
}

double radianDifference(double a, double b) { return std::abs(radianSubtract(a, b)); }

double pointToLineDistance(glm::dvec2 start, glm::dvec2 end, glm::dvec2 point, glm::dvec2* nearest, bool needOnLine) {
  glm::dvec2 along = end - start;
  if (along == glm::dvec2(0)) along = glm::dvec2(1);
  // Position of the point's projection along the segment, 0 at the start and 1 at the end. For
  // (0,0) to (10,0) and the point (3,4) it is 0.3, so the nearest point is (3,0) and the distance
  // 4.
  double t = glm::dot(point - start, along) / glm::dot(along, along);
  // The ends themselves count as beside the segment. `nearest` is then only a filler, so test the
  // distance before using it.
  if (needOnLine && (t <= 0 || t >= 1)) {
    if (nearest) *nearest = glm::dvec2(0);
    return std::numeric_limits<double>::max();
  }
  glm::dvec2 closest = start + along * clamp(t, 0, 1);
  if (nearest) *nearest = closest;
  return glm::distance(closest, point);
}

glm::dvec2 rotatePoint(glm::dvec2 point, double angle) {
  double c = std::cos(angle);
  double s = std::sin(angle);
  return {point.x * c - point.y * s, point.y * c + point.x * s};
}

Rectangle rotateRectangle(const Rectangle& rectangle, double angle) {
  if (angle == 0 || std::isnan(angle)) return rectangle;
  double c = std::abs(std::cos(angle));
  double s = std::abs(std::sin(angle));
  // Absolute sine and cosine give the extents for a turn in either direction. 100 x 40 turned by a
  // quarter becomes 40 x 100, and x moves by 30 and y by -30 to hold the centre.
  double width = rectangle.width * c + rectangle.height * s;
  double height = rectangle.width * s + rectangle.height * c;
  return {rectangle.x + (rectangle.width - width) / 2, rectangle.y + (rectangle.height - height) / 2, width, height};
}

Rectangle integrateRect(const Rectangle& rectangle) {
  return {std::trunc(rectangle.x), std::trunc(rectangle.y), std::trunc(rectangle.width), std::trunc(rectangle.height)};
}

std::string_view getNumberToRomanNumber(uint32_t n) {
  constexpr std::string_view numerals[] = {"", "I", "II", "III", "IV", "V", "VI", "VII", "VIII", "IX"};
  return n < std::size(numerals) ? numerals[n] : "";
}

std::string lowerCase(std::string text) {
  // Taking the character as unsigned matters: std::tolower is undefined for negative values other
  // than EOF.
  std::ranges::transform(text, text.begin(), [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
  return text;
}

void Assert(bool condition, std::string_view text) {
  if (condition) return;
  logError("[Assert]{}", text);
  auto* handler = Application::find<AssertHandler>();
  // Calling an empty std::function throws, so an unset `report` is skipped and only the log entry
  // remains.
  if (handler && handler->report) handler->report(text);
}

void ReleaseAssert(bool condition, std::string_view text) {
  if (!condition) throw std::invalid_argument("[ReleaseAssert]" + std::string(text));
}

}  // namespace ZQUtility

}  // namespace karvo
