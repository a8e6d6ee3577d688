#pragma once

#include <optional>
#include <span>
#include <string>

#include "system/ByteArray.h"

namespace karvo {

// Raw DEFLATE, without a header.
Bytes deflateRaw(std::span<const uint8_t> bytes);
// Nothing for a broken stream or a result over the limit.
std::optional<Bytes> inflateRaw(std::span<const uint8_t> bytes, size_t limit);

// Both kinds of LZMA files. Nothing when the bytes are not one, whole and to the last byte; check
// `isOversized` to tell a file that is one but unpacks beyond the limit.
struct LzmaResult {
  std::optional<Bytes> bytes;
  bool isOversized = false;
};
LzmaResult lzmaUnpack(std::span<const uint8_t> bytes, size_t limit);
Bytes lzmaPack(std::span<const uint8_t> bytes);

// 32 lower-case hexadecimal digits.
std::string md5(std::span<const uint8_t> bytes);

}  // namespace karvo
