/*
 * Turns a brightness function into a picture, paints it at the first request and keeps it with the
 * application. Each request gets a new bitmap of it in a group centred on the origin.
 */
#include "ui/clips/Light.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "base/Application.h"
#include "media/display/DisplayBitmap.h"

namespace karvo {

double smoothStep(double from, double to, double value) {
  // With `from` above `to` both differences change sign and the curve falls: smoothStep(1, 0.97,
  // 0.985) is 0.5. Equal bounds would divide by zero.
  const double t = std::clamp((value - from) / (to - from), 0.0, 1.0);
  return t * t * (3 - 2 * t);
}

static PicturePtr paint(const Light& light) {
  const int pixels = static_cast<int>(std::lround(light.size * light.sharpness));
  Image image(pixels, pixels);
  const double middle = pixels / 2.0;
  for (int y = 0; y < pixels; ++y) {
    for (int x = 0; x < pixels; ++x) {
      const double dx = x + 0.5 - middle, dy = y + 0.5 - middle;
      const double distance = std::hypot(dx, dy) / middle;
      if (distance >= 1) continue;
      const double alpha = std::clamp(light.brightness(distance, std::atan2(dy, dx)), 0.0, 1.0);
      uint8_t* pixel = image.at(x, y);
      for (int c = 0; c < 3; ++c) {
        // Colours are stored multiplied by alpha: 0xFFC000 at 0.5 gives 128, 96 and 0.
        pixel[c] = static_cast<uint8_t>(std::lround((light.rgb >> (16 - 8 * c) & 0xFF) * alpha));
      }
      pixel[3] = static_cast<uint8_t>(std::lround(255 * alpha));
    }
  }
  return std::make_shared<Picture>(std::move(image), light.sharpness);
}

std::shared_ptr<DisplayGroup> drawLight(const Light& light) {
  struct Painted {
    std::map<std::string, PicturePtr> pictures;
  };
  // The name alone is the key, so lights that differ in size or look need different names.
  auto& picture = Application::current()->ensure<Painted>().pictures[light.name];
  if (!picture) picture = paint(light);
  auto bitmap = std::make_shared<DisplayBitmap>(picture);
  bitmap->setPosition(-light.size / 2, -light.size / 2);
  auto centred = std::make_shared<DisplayGroup>();
  centred->add(std::move(bitmap));
  return centred;
}

}  // namespace karvo
