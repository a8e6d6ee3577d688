/*
 * Turns PNG or JPEG bytes into tightly packed RGBA pixels, and such pixels back into PNG.
 * `decodeImage` picks the reader by the first two bytes; both readers check the dimensions from
 * the header before they allocate pixels. Only PNG carries a scale and may need its colours
 * multiplied by alpha, since JPEG pixels come out opaque.
 */
#include "system/Image.h"

#include <jpeglib.h>
#include <png.h>

#include <cmath>
#include <csetjmp>

namespace karvo {

namespace {

bool isWithin(uint64_t width, uint64_t height, size_t limit) {
  // The bounds on each side also keep the 64-bit product from overflowing. The limit counts
  // pixels, not bytes.
  return width > 0 && height > 0 && width <= 65535 && height <= 65535 && width * height <= limit;
}

// The resolution stands in a chunk that the simplified interface of libpng does not show.
double readScale(std::span<const uint8_t> png) {
  const auto word = [&](size_t at) {
    return uint32_t(png[at]) << 24 | uint32_t(png[at + 1]) << 16 | uint32_t(png[at + 2]) << 8 | png[at + 3];
  };
  // Chunks start after the 8-byte signature. Each has 12 bytes around its data: length, name and
  // checksum, 4 each.
  for (size_t at = 8; at + 12 <= png.size();) {
    const size_t length = word(at);
    const auto name = textOf(png.subspan(at + 4, 4));
    // The resolution must come before the pixel data, so the search can stop at IDAT. A length
    // that runs past the end stops it too.
    if (name == "IDAT" || length > png.size() - at - 12) break;
    // The last of the 9 bytes is the unit, where 1 means dots per metre.
    if (name == "pHYs" && length == 9 && png[at + 16] == 1) {
      // 5669 dots per metre are 143.99 per inch, and divided by 72 and rounded to hundredths that
      // is 2. Results outside 0.5 to 8 count as 1.
      const double scale = std::round(word(at + 8) * 0.0254 / 72 * 100) / 100;
      return scale >= 0.5 && scale <= 8 ? scale : 1;
    }
    at += length + 12;
  }
  return 1;
}

std::optional<Image> decodePng(std::span<const uint8_t> bytes, size_t limit) {
  png_image png{};
  png.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_memory(&png, bytes.data(), bytes.size())) return std::nullopt;
  std::optional<Image> image;
  if (isWithin(png.width, png.height, limit)) {
    png.format = PNG_FORMAT_RGBA;
    image.emplace(static_cast<int>(png.width), static_cast<int>(png.height));
    image->scale = readScale(bytes);
    if (!png_image_finish_read(&png, nullptr, image->pixels.data(), 0, nullptr)) image.reset();
  }
  // Needed for the path where the size was refused and the read never finished.
  png_image_free(&png);
  return image;
}

struct JpegError {
  jpeg_error_mgr manager;
  std::jmp_buf back;
};

// Only plain data lives in this function, because the library leaves it by a long jump.
bool readJpeg(std::span<const uint8_t> bytes, size_t limit, Image& image) {
  jpeg_decompress_struct jpeg{};
  JpegError error{};
  jpeg.err = jpeg_std_error(&error.manager);
  // The library's own handler would end the process. The cast back to JpegError works because
  // `manager` is its first member.
  error.manager.error_exit = [](j_common_ptr info) { std::longjmp(reinterpret_cast<JpegError*>(info->err)->back, 1); };
  error.manager.output_message = [](j_common_ptr) {};
  // An error in any library call below lands here a second time, with a nonzero result. The pixels
  // belong to the caller's image, so the jump does not skip their destructor.
  if (setjmp(error.back)) {
    jpeg_destroy_decompress(&jpeg);
    return false;
  }
  jpeg_create_decompress(&jpeg);
  jpeg_mem_src(&jpeg, bytes.data(), bytes.size());
  jpeg_read_header(&jpeg, TRUE);
  if (!isWithin(jpeg.image_width, jpeg.image_height, limit)) {
    jpeg_destroy_decompress(&jpeg);
    return false;
  }
  jpeg.out_color_space = JCS_EXT_RGBA;
  jpeg_start_decompress(&jpeg);
  image.width = static_cast<int>(jpeg.output_width);
  image.height = static_cast<int>(jpeg.output_height);
  image.pixels.resize(static_cast<size_t>(image.width) * image.height * 4);
  while (jpeg.output_scanline < jpeg.output_height) {
    JSAMPROW row = image.pixels.data() + static_cast<size_t>(jpeg.output_scanline) * image.width * 4;
    jpeg_read_scanlines(&jpeg, &row, 1);
  }
  jpeg_finish_decompress(&jpeg);
  jpeg_destroy_decompress(&jpeg);
  return true;
}

}  // namespace

std::optional<Image> decodeImage(std::span<const uint8_t> bytes, Alpha alpha, size_t pixelLimit) {
  if (bytes.size() > 2 && bytes[0] == 0xFF && bytes[1] == 0xD8) {
    Image image;
    return readJpeg(bytes, pixelLimit, image) ? std::optional(std::move(image)) : std::nullopt;
  }
  auto image = decodePng(bytes, pixelLimit);
  if (image && alpha == Alpha::Premultiplied) {
    for (size_t i = 0; i < image->pixels.size(); i += 4) {
      uint8_t* pixel = image->pixels.data() + i;
      if (pixel[3] == 255) continue;
      // Adding 127 rounds to the nearest value: 200 at alpha 128 gives (25600 + 127) / 255 = 100.
      for (int c = 0; c < 3; ++c) pixel[c] = static_cast<uint8_t>((pixel[c] * pixel[3] + 127) / 255);
    }
  }
  return image;
}

Bytes encodePng(const Image& image) {
  png_image png{};
  png.version = PNG_IMAGE_VERSION;
  png.width = static_cast<png_uint_32>(image.width);
  png.height = static_cast<png_uint_32>(image.height);
  png.format = PNG_FORMAT_RGBA;
  // This is an upper bound, so one write is enough; it sets `size` to the real length, to which
  // the buffer is then cut.
  png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
  Bytes out(size);
  if (!png_image_write_to_memory(&png, out.data(), &size, 0, image.pixels.data(), 0, nullptr)) return {};
  out.resize(size);
  return out;
}

}  // namespace karvo
