// The first byte picks the reader, the rest is its input.
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "runtime/system/Compression.h"
#include "runtime/system/Image.h"
#include "runtime/system/Value.h"
#include "runtime/system/Xml.h"

using namespace karvo;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size == 0) return 0;
  const std::span<const uint8_t> input(data + 1, size - 1);
  constexpr size_t limit = 1 << 20;
  switch (data[0] % 5) {
    case 0:
      if (const auto value = parseJson(textOf(input))) {
        // What was read can be written and read again.
        if (!parseJson(writeJson(*value))) std::abort();
      }
      break;
    case 1:
      if (const auto xml = parseXmlFragments(textOf(input))) writeXml(*xml);
      break;
    case 2:
      if (const auto image = decodeImage(input, Alpha::Premultiplied, limit)) {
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
