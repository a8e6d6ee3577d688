/*
 * Turns a drawing into collision data in two passes. The first finds the red shape and measures it
 * in drawing units to set up the Scale; the second reads the other shapes through that Scale and
 * sorts them by fill into walls and spawn points. Point lists and paths both end in close, which
 * drops outlines that are too short and reverses clockwise ones. The red shape must therefore be
 * measured before anything else is converted.
 */
#include "rules/SvgParser.h"

#include <limits>
#include <stdexcept>

#include "base/Value.h"
#include "system/Xml.h"

namespace karvo {

namespace {

using Outline = std::vector<glm::dvec2>;

constexpr std::string_view STANDARD_COLOR = "#FF0000";
constexpr std::string_view NORMAL_WALL_COLOR = "#00FFFF";
constexpr std::string_view LOW_WALL_COLOR = "#0000FF";
constexpr std::string_view RED_TEAM_COLOR = "#FFFF00";
constexpr std::string_view BLUE_TEAM_COLOR = "#FF00FF";
constexpr std::string_view PROP_COLOR = "#00FF00";
// Shapes in these two colours are skipped by parseSVG and give neither walls nor spawn points.
constexpr std::string_view DEATH_MATCH_TEAM_1 = "#CF3E23";
constexpr std::string_view DEATH_MATCH_TEAM_2 = "#3C8DCC";

constexpr std::string_view commands = "MmZzLlHhVvCcSsQqTtAa";

// Starts inside out, so the first point sets both corners. An empty outline stays that way and has
// no usable size or center.
struct Box {
  glm::dvec2 low{std::numeric_limits<double>::max()};
  glm::dvec2 high{std::numeric_limits<double>::lowest()};

  explicit Box(const Outline& outline) {
    for (const auto& point : outline) {
      low = glm::min(low, point);
      high = glm::max(high, point);
    }
  }
  glm::dvec2 center() const { return (low + high) / 2.0; }
  glm::dvec2 size() const { return high - low; }
};

// Where drawing units become physics units.
struct Scale {
  // The origin is in physics units and the ratio in drawing units per physics unit. Relative path
  // coordinates go through offset, which must not add the origin a second time.
  glm::dvec2 origin{0, 0};
  glm::dvec2 ratio{1, 1};
  glm::dvec2 offset(double x, double y) const { return {x / ratio.x, y / ratio.y}; }
  glm::dvec2 point(double x, double y) const { return origin + offset(x, y); }
};

// Numbers and command letters, parted by blanks, commas, letters and minus signs.
std::vector<std::string> split(std::string_view text, bool isPath) {
  // The last token is the one being filled. "M10-5,3z" gives M, 10, -5, 3 and z; in a point list a
  // minus sign does not part numbers.
  std::vector<std::string> tokens(1);
  const auto next = [&] {
    // Opens a token only when the last one holds something, so runs of separators leave no empty
    // tokens.
    if (!tokens.back().empty()) tokens.emplace_back();
  };
  for (const char c : text) {
    if (std::string_view(" \f\n\r\t,").find(c) != std::string_view::npos) {
      next();
    } else if (isPath && commands.find(c) != std::string_view::npos) {
      next();
      tokens.back() = c;
      next();
    } else {
      if (isPath && c == '-') next();
      tokens.back() += c;
    }
  }
  if (tokens.back().empty()) tokens.pop_back();
  return tokens;
}

// Fewer than three corners make no outline.
Outline close(Outline chain) {
  if (chain.size() < 3) return {};
  // Runs on scaled points, whose y axis is flipped, so the winding is that of physics space. An
  // outline with as many left as right turns keeps its order.
  if (windingOf(chain) == Winding::Clockwise) std::reverse(chain.begin(), chain.end());
  return chain;
}

Outline readPoints(std::string_view text, const Scale& scale) {
  Outline chain;
  const auto tokens = split(text, false);
  // A last number without a partner is dropped. An unreadable one counts as 0, which keeps the
  // pairs after it in step.
  for (size_t i = 0; i + 1 < tokens.size(); i += 2) {
    chain.push_back(scale.point(parseNumber(tokens[i]).value_or(0), parseNumber(tokens[i + 1]).value_or(0)));
  }
  return close(std::move(chain));
}

// Reads the path of one element; its last finished outline counts.
class PathReader {
 public:
  PathReader(std::string_view text, const Scale& scale, int resolution)
      : tokens_(split(text, true)), scale_(scale), resolution_(resolution) {}

  Outline read() {
    while (at_ < tokens_.size()) {
      const std::string token = tokens_[at_++];
      // Skips numbers that the command before them did not use up.
      if (token.size() != 1 || commands.find(token[0]) == std::string_view::npos) continue;
      run(token[0]);
      // Set only after the run, so that S can still see which command came before it.
      previous_ = token[0];
    }
    finish(chain_);
    return result_;
  }

 private:
  bool isNumber() const { return at_ < tokens_.size() && parseNumber(tokens_[at_]).has_value(); }
  // A missing number reads as 0 without moving on, so the command letter standing in its place is
  // not swallowed.
  double number() { return isNumber() ? *parseNumber(tokens_[at_++]) : 0; }
  glm::dvec2 target(bool isRelative, glm::dvec2 from) {
    // Two statements fix the order of reading; as arguments of one call, y might be taken before
    // x.
    const double x = number();
    const double y = number();
    return isRelative ? from + scale_.offset(x, y) : scale_.point(x, y);
  }

  void finish(Outline& chain) {
    if (chain.size() >= 3) {
      // A path that returns to its start repeats the first corner, which would be an edge of no
      // length. Three points of which the last repeats the first leave two, so close rejects them
      // and the earlier result stays.
      if (chain.back() == chain.front()) chain.pop_back();
      if (auto outline = close(chain); !outline.empty()) result_ = std::move(outline);
    }
  }

  void run(char command) {
    const bool isRelative = command >= 'a';
    switch (command) {
      case 'M':
      case 'm':
        // An outline left open before a new start counts too. After Z the chain holds just the
        // pen, so nothing is replaced here.
        if (auto outline = close(chain_); !outline.empty()) result_ = std::move(outline);
        pen_ = target(isRelative, pen_);
        chain_ = {pen_};
        // Further pairs are absolute line targets after both.
        while (isNumber()) chain_.push_back(pen_ = target(false, pen_));
        break;
      case 'L':
      case 'l':
        while (isNumber()) chain_.push_back(pen_ = target(isRelative, pen_));
        break;
      case 'H':
      case 'h':
      case 'V':
      case 'v': {
        const bool isX = command == 'H' || command == 'h';
        if (!isNumber()) break;
        while (isNumber()) {
          const double value = number();
          const glm::dvec2 moved = isRelative ? pen_ + scale_.offset(value, value) : scale_.point(value, value);
          (isX ? pen_.x : pen_.y) = isX ? moved.x : moved.y;
        }
        // Numbers in a row move along one axis, so only the place where the pen ends becomes a
        // corner.
        chain_.push_back(pen_);
        break;
      }
      case 'C':
      case 'c':
        while (isNumber()) {
          const glm::dvec2 start = pen_;
          // Takes the first control point here and leaves the other two points to curve. In the
          // relative form all three are measured from the same start, as the pen moves only at the
          // end.
          const glm::dvec2 first = target(isRelative, start);
          curve(first, isRelative);
        }
        break;
      case 'S':
      case 's':
        while (isNumber()) {
          const bool follows = std::string_view("CcSs").find(previous_) != std::string_view::npos;
          // Mirrors the last control point at the pen for a smooth join: pen (10, 0) and control
          // (8, 3) give (12, -3). Without a curve before it, the pen itself is the first control
          // point.
          curve(follows ? 2.0 * pen_ - control_ : pen_, isRelative);
          // Makes a second group of numbers under the same S continue from the first.
          previous_ = command;
        }
        break;
      case 'Z':
      case 'z':
        finish(chain_);
        chain_ = {pen_};
        break;
      default:
        // Q, T and A are split off as commands but end here, so one of them fails the whole
        // drawing instead of bending a wall wrongly.
        throw std::invalid_argument(std::string("TODO: Unimplemented path command: ") + command);
    }
  }

  void curve(glm::dvec2 first, bool isRelative) {
    const glm::dvec2 start = pen_;
    control_ = target(isRelative, start);
    pen_ = target(isRelative, start);
    const auto points = parseCurve(start, first, control_, pen_, resolution_);
    // The curve's first point is the pen's old place, normally in the chain already, so it is left
    // out.
    if (points.size() > 1) chain_.insert(chain_.end(), points.begin() + 1, points.end());
  }

  std::vector<std::string> tokens_;
  size_t at_ = 0;
  // Only a reference, so the Scale must outlive the reader.
  const Scale& scale_;
  int resolution_;
  glm::dvec2 pen_{0, 0};
  glm::dvec2 control_{0, 0};
  char previous_ = ' ';
  Outline chain_;
  Outline result_;
};

// Goes depth first, in document order, and also looks inside matches. The pointers belong to the
// document's tree and are valid only as long as it is.
void collect(const XmlNode& node, std::string_view name, std::vector<const XmlNode*>& found) {
  for (const auto& child : node.children) {
    if (child->name == name) found.push_back(child.get());
    collect(*child, name, found);
  }
}

// The stroke width is the fourth declaration of the style.
int strokeResolution(std::string style) {
  if (const auto unit = style.find("px"); unit != style.npos) style.erase(unit, 2);
  // Cuts off three declarations; when no semicolon is left, the whole rest goes and the width
  // becomes 0.
  for (int i = 0; i < 3; ++i) style.erase(0, std::min(style.find(';'), style.size() - 1) + 1);
  style = style.substr(0, style.find(';'));
  // The 13 characters are those of "stroke-width:". A fourth declaration of "stroke-width:0.8px"
  // gives 0.8, and so 8 points for each curve.
  const double width = style.size() > 13 ? parseNumber(std::string_view(style).substr(13)).value_or(0) : 0;
  // Below 2 a curve would lose its end.
  return std::clamp(static_cast<int>(std::lround(width * 10)), 2, 1000);
}

// Needs three corners, which close guarantees, and ignores further ones.
double facing(const Outline& outline) {
  const auto& a = outline[0];
  const auto& b = outline[1];
  const auto& c = outline[2];
  const double ab = glm::length(b - a);
  const double ac = glm::length(c - a);
  const double bc = glm::length(c - b);
  // The shortest side is the base, the corner across from it the tip.
  glm::dvec2 base = (b + c) / 2.0;
  glm::dvec2 tip = a;
  if (ab <= ac && ab <= bc) {
    base = (a + b) / 2.0, tip = c;
  } else if (ac <= bc) {
    base = (a + c) / 2.0, tip = b;
  }
  const glm::dvec2 direction = tip - base;
  // Angle 0 points along positive y, and angles grow counter-clockwise: a tip to the left, (-1,
  // 0), gives pi / 2.
  return std::atan2(-direction.x, direction.y);
}

}  // namespace

CollisionMap SvgParser::parseSVG(const XmlNode& document, int resolution) {
  struct Kind {
    const char* element;
    const char* data;
  };
  constexpr Kind polyline{"polyline", "points"};
  constexpr Kind polygon{"polygon", "points"};
  constexpr Kind path{"path", "d"};

  Scale scale;
  const auto outlineOf = [&](const XmlNode& node, const Kind& kind) {
    // Compares addresses and not text, which works because each kind passed in is a copy of one of
    // the three constants above.
    if (kind.element != path.element) return readPoints(node.get(kind.data), scale);
    const int n = resolution > 0 ? resolution : strokeResolution(node.get("style"));
    return PathReader(node.get(kind.data), scale, n).read();
  };

  const XmlNode* standard = nullptr;
  Kind standardKind = path;
  // Paths are searched first, so a red path wins over a red polyline that stands earlier in the
  // document.
  for (const auto& kind : {path, polyline, polygon}) {
    std::vector<const XmlNode*> nodes;
    collect(document, kind.element, nodes);
    for (const auto* node : nodes) {
      if (!standard && node->get("fill") == STANDARD_COLOR) standard = node, standardKind = kind;
    }
  }
  if (!standard) throw std::invalid_argument("Parse SVG Can't get Standard parseFunction == null!");
  // The Scale is still the identity here, so this outline is in drawing units.
  const auto unit = outlineOf(*standard, standardKind);
  const Box box(unit);
  // Written as a negation so that a size that is not a number fails as well.
  if (unit.empty() || !(box.size().x > 0) || !(box.size().y > 0)) {
    throw std::invalid_argument("Parse SVG Can't get Standard !");
  }
  // Makes the red box one unit wide and high around the origin, with y pointing up. A box from
  // (100, 50) to (300, 150) gives ratio (200, -100) and origin (-1, 1), so its center (200, 100)
  // becomes (0, 0) and its corner (300, 50) becomes (0.5, 0.5).
  scale.ratio = {box.size().x, -box.size().y};
  scale.origin = {-box.center().x / box.size().x, box.center().y / box.size().y};

  CollisionMap map;
  for (const auto& kind : {polyline, polygon, path}) {
    std::vector<const XmlNode*> nodes;
    collect(document, kind.element, nodes);
    for (const auto* node : nodes) {
      const std::string& fill = node->get("fill");
      if (fill == STANDARD_COLOR || fill == DEATH_MATCH_TEAM_1 || fill == DEATH_MATCH_TEAM_2) continue;
      auto outline = outlineOf(*node, kind);
      if (outline.empty()) continue;
      if (fill == PROP_COLOR) {
        map.propSpawnPoints.push_back({fmt::format("PropsSpawnPoint_{}", map.propSpawnPoints.size()),
                                       SpawnPoint::NEUTRAL, Box(outline).center(), 0});
      } else if (fill == RED_TEAM_COLOR || fill == BLUE_TEAM_COLOR) {
        map.playerSpawnPoints.push_back({fmt::format("PlayerSpawnPoint_{}", map.playerSpawnPoints.size()),
                                         fill == RED_TEAM_COLOR ? SpawnPoint::RED_TEAM : SpawnPoint::BLUE_TEAM,
                                         Box(outline).center(), facing(outline)});
      } else {
        // Fills are compared as exact text, so any other value, even a known colour in lower case,
        // makes a High wall.
        const auto wall = fill == NORMAL_WALL_COLOR ? WallKind::Normal
                          : fill == LOW_WALL_COLOR  ? WallKind::Low
                                                    : WallKind::High;
        map.walls.push_back({std::move(outline), wall});
      }
    }
  }
  return map;
}

// Steps along the curve by adding differences instead of evaluating the cubic at each point. The
// step is 1 / n: for n = 4 the points lie at 0, 0.25 and 0.5, and then comes the end. With n = 2
// only the two ends remain, a straight line.
std::vector<glm::dvec2> parseCurve(glm::dvec2 p0, glm::dvec2 p1, glm::dvec2 p2, glm::dvec2 p3, int n) {
  std::vector<glm::dvec2> points;
  if (n <= 0) return points;
  const double t = 1.0 / n;
  const glm::dvec2 bend = p0 - 2.0 * p1 + p2;
  const glm::dvec2 twist = 3.0 * (p1 - p2) + p3 - p0;
  glm::dvec2 point = p0;
  glm::dvec2 first = 3 * t * (p1 - p0) + 3 * t * t * bend + t * t * t * twist;
  glm::dvec2 second = 6 * t * t * bend + 6 * t * t * t * twist;
  const glm::dvec2 third = 6 * t * t * t * twist;
  for (int i = 0; i < n - 1; ++i) {
    points.push_back(point);
    point += first;
    first += second;
    second += third;
  }
  // Uses the given end itself, free of the rounding that the sums gather.
  points.push_back(p3);
  return points;
}

namespace {

// Counts the corners that turn left and right by the sign of the cross product of neighbouring
// edges, wrapping round at the end. Corners on a straight line count for neither: a
// counter-clockwise square gives 4 and 0.
struct Turns {
  int left = 0, right = 0;

  explicit Turns(const std::vector<glm::dvec2>& points) {
    const size_t n = points.size();
    if (n < 3) return;
    for (size_t i = 0; i < n; ++i) {
      const auto a = points[(i + 1) % n] - points[i];
      const auto b = points[(i + 2) % n] - points[(i + 1) % n];
      const double z = a.x * b.y - a.y * b.x;
      left += z > 0;
      right += z < 0;
    }
  }
};

}  // namespace

// The majority decides, so a concave outline with five left turns and one right turn is still
// counter-clockwise.
Winding windingOf(const std::vector<glm::dvec2>& points) {
  const Turns turns(points);
  return turns.left > turns.right   ? Winding::CounterClockwise
         : turns.left < turns.right ? Winding::Clockwise
                                    : Winding::None;
}

Convexity convexityOf(const std::vector<glm::dvec2>& points) {
  const Turns turns(points);
  if (turns.left && turns.right) return Convexity::Concave;
  return turns.left || turns.right ? Convexity::Convex : Convexity::None;
}

}  // namespace karvo
