/*
 * Builds small animations from shapes and painted light, and gives each its motion by kind. The
 * constructor looks up a table row, builds the parts it names and then attaches what moves them: a
 * tick callback that turns parts, an artwork callback that sets place and alpha from the frame
 * number, or a timer. Turning does not depend on the frame, so it goes on while a clip is held.
 * The rate of the Loop kind is kept with the application and shared by the clips of that kind.
 */
#include "ui/clips/Clip.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Application.h"
#include "media/display/DisplayShape.h"
#include "ui/clips/Light.h"

namespace karvo {

namespace {

constexpr double pi = std::numbers::pi;

// Degrees a frame for the Loop kind. It is read at each tick, so a change also reaches clips that
// already exist.
struct LoopRate {
  double rat = 1;
};

// Lights with a tail that run clockwise along a ring.
std::shared_ptr<DisplayGroup> comet(const char* name, double radius, int heads) {
  return drawLight({name, 96, 0xFFC000, 2, [=](double distance, double angle) {
                      const double ring = smoothStep(0.14, 0.05, std::abs(distance - radius));
                      // Runs from 0 to 1 clockwise within each head's share of the circle, and its
                      // square makes the tail. The last factor falls from 1 to 0 between 0.97 and
                      // 1, which softens the front. With two heads the fronts lie at the right and
                      // at the left.
                      const double turn = std::fmod((angle + pi) / (2 * pi) * heads, 1.0);
                      return ring * turn * turn * smoothStep(1, 0.97, turn);
                    }});
}

// Rays that grow weaker outwards; `shift` turns them, so that two sets do not cover each other.
std::shared_ptr<DisplayGroup> rays(const char* name, double size, uint32_t rgb, int count, double shift) {
  return drawLight({name, size, rgb, 0.5, [=](double distance, double angle) {
                      // Whole numbers of waves let the pattern meet itself where the angle jumps
                      // from pi to -pi; a fraction would leave a seam there.
                      const double wave = 0.5 + 0.5 * std::cos(angle * count + shift);
                      const double uneven = 0.75 + 0.25 * std::cos(angle * 3 + shift * 2);
                      const double core = std::exp(-distance * distance * 18);
                      return 0.75 * core + (1 - core) * wave * wave * uneven * smoothStep(1, 0.05, distance) * 0.6;
                    }});
}

// Light along the edge of a button of that size.
std::shared_ptr<DisplayGroup> halo(const char* name, double width, double height) {
  constexpr double corner = 12, outside = 18, inside = 9;
  // Light is painted within a circle, which must take in the corners of the button widened by
  // `outside`. For 201 by 96 this is hypot(118.5, 66), about 135.6, so the picture is about 271
  // units across.
  const double reach = std::hypot(width / 2 + outside, height / 2 + outside);
  return drawLight({name, 2 * reach, 0xFFC000, 1, [=](double distance, double angle) {
                      const double x = std::abs(distance * reach * std::cos(angle)) - width / 2 + corner;
                      const double y = std::abs(distance * reach * std::sin(angle)) - height / 2 + corner;
                      // Distance to the edge of a rectangle with round corners, negative inside
                      // it. The light is full on the edge and gone 18 units out or 9 units in.
                      const double away =
                          std::hypot(std::max(x, 0.0), std::max(y, 0.0)) + std::min(std::max(x, y), 0.0) - corner;
                      return away > 0 ? smoothStep(outside, 0, away) : smoothStep(-inside, 0, away);
                    }});
}

std::shared_ptr<DisplayGroup> shapeOf(uint32_t colour, std::vector<Point2D> points) {
  auto shape = std::make_shared<DisplayShape>();
  shape->setFill(colour);
  shape->polygon(std::move(points));
  auto part = std::make_shared<DisplayGroup>();
  part->add(std::move(shape));
  return part;
}

std::shared_ptr<DisplayGroup> arrow() {
  return shapeOf(0xFFC000, {{-9, -12}, {1, -12}, {11, 0}, {1, 12}, {-9, 12}, {1, 0}});
}

// A soft frame of light that widens and fades: full at a quarter of the time, gone at the end.
void gleam(DisplayGroup& part, int frame, int last) {
  // Frame 1 gives 0 and `last` gives 1, so `last` must be above 1. With 20, the light is full
  // between frames 5 and 6.
  const double time = (frame - 1) / double(last - 1);
  part.setAlpha(time < 0.25 ? time * 4 : 1 - smoothStep(0.25, 1, time));
  part.setScale(0.98 + 0.08 * time, 0.98 + 0.08 * time);
}

using Parts = std::vector<std::shared_ptr<DisplayGroup>>;

Parts download() {
  return {shapeOf(0xFFC000, {{-9, -10}, {9, -10}, {9, 12}, {24, 12}, {0, 38}, {-24, 12}, {-9, 12}}),
          shapeOf(0xD0CABD, {{-44, 14}, {-36, 14}, {-36, 32}, {36, 32}, {36, 14}, {44, 14}, {44, 40}, {-44, 40}})};
}

Parts twoRays(const char* name, uint32_t rgb) {
  // The white set is the same for all five reward lights, so they can share one picture under one
  // name.
  return {rays(name, 420, rgb, 9, 0), rays("white", 340, 0xEAE8D6, 7, 1.3)};
}

}  // namespace

struct Clip::Row {
  int frames;
  int holdFrame;  // 0: never stops
  int64_t holdTime;
  std::vector<double> turning;  // degrees a frame, by part
  Parts (*draw)();
};

const Clip::Row& Clip::row(ClipKind kind) {
  // Indexed by the value of ClipKind, so the rows must keep the order of that enum. Where
  // `turning` is not empty, it needs an entry for each part that `draw` returns.
  static const Row rows[] = {
      {1, 0, 0, {}, [] { return Parts{comet("loop", 0.82, 2)}; }},
      {40, 20, 3000, {}, [] { return Parts{halo("next", 201, 96)}; }},
      {54, 27, 5000, {}, [] { return Parts{halo("store", 80, 66)}; }},
      {1, 0, 0, {1}, [] { return Parts{rays("free", 160, 0xFFC000, 8, 0)}; }},
      {1, 0, 0, {}, [] { return Parts{arrow()}; }},
      {30, 0, 0, {}, download},
      {1, 0, 0, {-1, 3}, [] { return twoRays("diamond", 0x6FC8FF); }},
      {1, 0, 0, {-1, 3}, [] { return twoRays("energy", 0xA8E04A); }},
      {1, 0, 0, {-1, 3}, [] { return twoRays("fund", 0xFFC000); }},
      {1, 0, 0, {-1, 3}, [] { return twoRays("rank", 0xD0CABD); }},
      {1, 0, 0, {-1, 3}, [] { return twoRays("xp", 0xFF9A3C); }},
      {1, 0, 0, {5}, [] { return Parts{comet("waiting", 0.78, 1)}; }},
      {31, 30, 200, {}, [] { return Parts{halo("ranking", 400, 58)}; }},
  };
  return rows[static_cast<int>(kind)];
}

void Clip::setLoopRate(double degrees) { Application::current()->ensure<LoopRate>().rat = degrees; }

Clip::Clip(ClipKind kind) : DisplayClip(row(kind).frames) {
  const Row& form = row(kind);
  parts_ = form.draw();
  for (auto& part : parts_) add(part);

  if (kind == ClipKind::Loop) {
    onTick = [this] {
      auto* rate = Application::find<LoopRate>();
      parts_[0]->setRotation(parts_[0]->rotation() + (rate ? rate->rat : 1));
    };
  } else if (!form.turning.empty()) {
    // The row is static and outlives the clip, so the callback may keep a reference to it.
    onTick = [this, &form] {
      for (size_t i = 0; i < parts_.size(); ++i) parts_[i]->setRotation(parts_[i]->rotation() + form.turning[i]);
    };
  }

  if (form.holdFrame) {
    // Past the hold frame the light stays at alpha 0. NextHighLight gleams over frames 1 to 20,
    // waits there for 3000 milliseconds and then runs through the dark frames 21 to 40.
    setArtwork([this, last = form.holdFrame](int frame) { gleam(*parts_[0], std::min(frame, last), last); });
    setScript(form.holdFrame, [this, time = form.holdTime] {
      stop();
      if (auto* timers = Timers::instance()) timer_ = timers->after(time, [this] { play(); });
    });
  }

  if (kind == ClipKind::MapDownLoad) {
    setArtwork([this](int frame) {
      // Goes from 0 to 1 over the 30 frames of this kind. The arrow sinks from -58 to -24, where
      // its tip, 38 below its origin, is level with the top of the box at 14.
      const double time = (frame - 1) / 29.0;
      parts_[0]->setY(-58 + 34 * smoothStep(0, 0.7, time));
      parts_[0]->setAlpha(std::min({1.0, time * 5, (1 - time) * 5}));
    });
  }

  if (kind == ClipKind::AvatarNext) {
    if (auto* timers = Timers::instance()) {
      // This kind has a single frame, so a timer moves the arrow. After the first jump back, x
      // repeats -48, -18 and 12. The row has no hold, which leaves timer_ free for this.
      timer_ = timers->every(500, [this] {
        auto& part = *parts_[0];
        part.setX(part.x() >= 10 ? -48 : part.x() + 30);
      });
    }
  }
}

}  // namespace karvo
