/*
 * Draws a striped square of 32 by 32 pixels when it is first asked for and hands out the same
 * picture from then on, held by the application.
 */
#include "ui/MissingPicture.h"

#include "base/Application.h"
#include "media/display/Picture.h"

namespace karvo {

namespace {

struct Missing {
  std::shared_ptr<Picture> picture;

  Missing() {
    constexpr int size = 32;
    Image image(size, size);
    for (int y = 0; y < size; ++y) {
      for (int x = 0; x < size; ++x) {
        // Sums of 0 to 3 give one colour, 4 to 7 the other, and 8 starts again: diagonal bands.
        bool isStripe = (x + y) / 4 % 2 == 0;
        const uint8_t color[] = {isStripe ? uint8_t(0xD1) : uint8_t(0x23), uint8_t(0x07), uint8_t(isStripe ? 0 : 0x2B),
                                 0xFF};
        std::copy(std::begin(color), std::end(color), image.at(x, y));
      }
    }
    picture = std::make_shared<Picture>(std::move(image));
  }
};

}  // namespace

const std::shared_ptr<Picture>& missingPicture() { return Application::current()->ensure<Missing>().picture; }

}  // namespace karvo
