// The first byte picks the reader, the rest is its input.
#include <zlib.h>

#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "base/Value.h"
#include "system/Compression.h"
#include "system/DataTable.h"
#include "system/Image.h"
#include "system/Json.h"
#include "system/Xml.h"

using namespace karvo;

namespace {

// What is damaged in a PNG would otherwise be refused by its checksums, before anything is read.
Bytes withGoodSums(std::span<const uint8_t> png) {
  Bytes bytes(png.begin(), png.end());
  if (bytes.empty() || bytes[0] != 0x89) return bytes;
  for (size_t at = 8; at + 12 <= bytes.size();) {
    const size_t length = size_t{bytes[at]} << 24 | bytes[at + 1] << 16 | bytes[at + 2] << 8 | bytes[at + 3];
    if (length > bytes.size() - at - 12) break;
    const auto sum = crc32(0, &bytes[at + 4], static_cast<uInt>(length + 4));
    for (int i = 0; i < 4; ++i) bytes[at + 8 + length + i] = static_cast<uint8_t>(sum >> (24 - 8 * i));
    at += length + 12;
  }
  return bytes;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size == 0) return 0;
  const std::span<const uint8_t> input(data + 1, size - 1);
  constexpr size_t limit = 1 << 20;
  switch (data[0] % 5) {
    case 0:
      if (const auto value = parseJson(textOf(input))) {
        // What was read can be written and read again.
        if (!parseJson(writeJson(*value))) std::abort();
        try {
          DataTable().fill(*value);
        } catch (const std::invalid_argument&) {
          // It is no table.
        }
      }
      break;
    case 1:
      if (const auto xml = parseXmlFragments(textOf(input))) writeXml(*xml);
      break;
    case 2:
      if (const auto image = decodeImage(withGoodSums(input), Alpha::Premultiplied, limit)) {
        if (image->pixels.size() > limit * 4) std::abort();
      }
      break;
    case 3:
      if (const auto result = lzmaUnpack(input, limit); result.bytes && result.bytes->size() > limit) std::abort();
      break;
    default:
      if (const auto bytes = inflateRaw(input, limit); bytes && bytes->size() > limit) std::abort();
  }
  return 0;
}
