#pragma once

#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace karvo {

using Bytes = std::vector<uint8_t>;

inline std::string_view textOf(std::span<const uint8_t> bytes) {
  return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}
inline Bytes bytesOf(std::string_view text) { return Bytes(text.begin(), text.end()); }

class EndOfBytes : public std::runtime_error {
 public:
  EndOfBytes() : std::runtime_error("End of file was encountered.") {}
};

// Reads little-endian values from bytes that somebody else keeps. Reading past the end throws
// EndOfBytes and moves nothing.
class ByteReader {
 public:
  explicit ByteReader(std::span<const uint8_t> bytes) : bytes_(bytes) {}

  size_t position() const { return position_; }
  void seek(size_t position);
  void skip(size_t count) { take(count); }
  size_t available() const { return bytes_.size() - position_; }

  uint8_t u8() { return *take(1); }
  uint16_t u16();
  int16_t i16() { return static_cast<int16_t>(u16()); }
  uint32_t u32();
  int32_t i32() { return static_cast<int32_t>(u32()); }
  float f32();
  double f64();
  std::span<const uint8_t> bytes(size_t count) { return {take(count), count}; }
  // A 16-bit length and that many bytes.
  std::string text() { return std::string(textOf(bytes(u16()))); }

 private:
  const uint8_t* take(size_t count);

  std::span<const uint8_t> bytes_;
  size_t position_ = 0;
};

// Appends little-endian values.
class ByteWriter {
 public:
  Bytes bytes;

  void u8(uint32_t value) { bytes.push_back(static_cast<uint8_t>(value)); }
  void u16(uint32_t value);
  void u32(uint32_t value);
  void i32(int32_t value) { u32(static_cast<uint32_t>(value)); }
  void f32(float value);
  void f64(double value);
  void append(std::span<const uint8_t> more) { bytes.insert(bytes.end(), more.begin(), more.end()); }
  // A 16-bit length and the text; throws std::length_error over 65,535 bytes.
  void text(std::string_view value);
};

}  // namespace karvo
