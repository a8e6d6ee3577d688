/*
 * Gathers a track for each tank while a battle runs, and turns the tracks into a table and a
 * picture afterwards. The counters are in frames, so the times are right only if the tanks are
 * watched once after each tick. Kills and shots are not counted here but come from the battle's
 * own results, which are joined to the tracks by tank id.
 */
#include "server/battle/Report.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "server/battle/Battle.h"
#include "server/battle/Battleground.h"
#include "system/Files.h"
#include "system/Image.h"

namespace karvo {

void Report::watch() {
  for (const auto* tank : battle_.tanks()) {
    auto& track = tracks_[tank->id];
    const auto place = tank->physical.position();
    track.places.push_back(place);
    // Measured from the anchor, not from the last frame, so that slow creeping still counts as
    // moving in the end. At one unit a frame the distances 1, 2 and 3 count as still; at 4 the
    // anchor moves along and the count restarts. A dead tank restarts it too, so a wreck is not
    // taken for a stuck tank.
    if (!tank->isAlive || glm::distance(place, track.anchor) > 3) {
      track.anchor = place;
      track.still = 0;
    } else {
      track.longestStill = std::max(track.longestStill, ++track.still);
    }
    if (tank->isAlive && battle_.field().isInsideWall(place)) ++track.inWalls;
  }
}

int Report::longestStuck() const {
  int longest = 0;
  for (const auto& [id, track] : tracks_) longest = std::max(longest, track.longestStill);
  return longest;
}

int Report::framesInWalls() const {
  // Summed over the tanks: two that spend 30 frames each in walls make 60, so this can exceed the
  // length of the battle.
  int sum = 0;
  for (const auto& [id, track] : tracks_) sum += track.inWalls;
  return sum;
}

void Report::print(double seconds) const {
  FighterResult sum;
  fmt::print("{:<20} {:>4} {:>5} {:>6} {:>7} {:>5} {:>5} {:>7} {:>10} {:>8}\n", "tank", "team", "kills", "deaths",
             "assists", "shots", "hits", "picked", "still s", "walls s");
  for (const auto& row : battle_.results()) {
    const auto found = tracks_.find(row.id);
    // Stands in for a fighter that was never watched, and must outlive the reference below.
    const Track none;
    const auto& track = found == tracks_.end() ? none : found->second;
    fmt::print("{:<20} {:>4} {:>5} {:>6} {:>7} {:>5} {:>5} {:>7} {:>10.1f} {:>8.1f}\n", row.nickname, row.team,
               row.kills, row.deaths, row.assists, row.shots, row.hits, row.pickedDiamond + row.pickedFund,
               track.longestStill * Configuration::SECS_PER_FRAME, track.inWalls * Configuration::SECS_PER_FRAME);
    sum.kills += row.kills;
    sum.deaths += row.deaths;
    sum.shots += row.shots;
    sum.hits += row.hits;
  }
  fmt::print(
      "frames: {}\nkills: {}\ndeaths: {}\nshots: {}\nhits: {}\nstuck: {:.1f} s\ninside walls: {:.1f} s\ntime: {:.3f} "
      "s\n",
      battle_.frame(), sum.kills, sum.deaths, sum.shots, sum.hits, longestStuck() * Configuration::SECS_PER_FRAME,
      framesInWalls() * Configuration::SECS_PER_FRAME, seconds);
}

bool Report::plot(const std::filesystem::path& file) const {
  constexpr double scale = 5;
  constexpr double margin = 4;
  const auto low = battle_.field().low() - margin;
  const auto size = (battle_.field().high() + margin - low) * scale;
  // A field 100 units wide becomes (100 + 2 * 4) * 5 = 540 pixels. A larger one than fits is cut
  // off, not shrunk, and the dots beyond the edge are dropped.
  Image image(static_cast<int>(std::clamp(size.x, 1.0, 4096.0)), static_cast<int>(std::clamp(size.y, 1.0, 4096.0)));
  using Color = std::array<uint8_t, 3>;
  const auto dot = [&](double x, double y, Color color) {
    const int column = static_cast<int>(x);
    // The field's y grows upwards, the rows of the image downwards.
    const int row = image.height - 1 - static_cast<int>(y);
    if (column < 0 || row < 0 || column >= image.width || row >= image.height) return;
    std::copy(color.begin(), color.end(), image.at(column, row));
  };
  const auto line = [&](glm::dvec2 from, glm::dvec2 to, Color color) {
    const auto a = (from - low) * scale;
    const auto b = (to - low) * scale;
    // At least one step, or a tank that stood still would divide zero by zero.
    const int steps = std::max(1, static_cast<int>(glm::distance(a, b)));
    for (int i = 0; i <= steps; ++i) {
      const auto at = a + (b - a) * (static_cast<double>(i) / steps);
      dot(at.x, at.y, color);
      dot(at.x + 1, at.y, color);
    }
  };
  for (int y = 0; y < image.height; ++y) {
    for (int x = 0; x < image.width; ++x) {
      const auto point = low + glm::dvec2(x, image.height - 1 - y) / scale;
      const Color ground = battle_.field().isInsideWall(point) ? Color{96, 92, 74}
                           : battle_.field().isFree(point)     ? Color{35, 40, 43}
                                                               : Color{48, 54, 57};
      std::copy(ground.begin(), ground.end(), image.at(x, y));
      // The dots copy only three channels, so the fourth has to be set here, before the tracks are
      // drawn.
      image.at(x, y)[3] = 255;
    }
  }
  int index = 0;
  for (const auto& [id, track] : tracks_) {
    const double hue = index++ * 2.399963;  // far from the one before
    // Stays between 55 and 255, so it fits a byte. The shifts are thirds of a circle: the first
    // tank, with hue 0, gets 255, 105, 105.
    const auto channel = [hue](double shift) { return static_cast<uint8_t>(155 + 100 * std::cos(hue + shift)); };
    const Color color{channel(0), channel(2.094), channel(4.189)};
    for (size_t i = 1; i < track.places.size(); ++i) {
      if (glm::distance(track.places[i - 1], track.places[i]) < 4) line(track.places[i - 1], track.places[i], color);
    }
  }
  return writeFile(file, encodePng(image));
}

}  // namespace karvo
