/*
 * Turns numbers into bytes and back by shifting, so the order is the same on every machine. The
 * reads pass through take(), which checks before it moves, and floating-point values travel as the
 * bits of an integer of their size.
 */
#include "system/ByteArray.h"

#include <bit>
#include <cstring>

namespace karvo {

void ByteReader::seek(size_t position) {
  // The end itself is allowed; only reading there throws.
  if (position > bytes_.size()) throw EndOfBytes();
  position_ = position;
}

const uint8_t* ByteReader::take(size_t count) {
  // Compared with what is left, because position_ + count could overflow.
  if (count > available()) throw EndOfBytes();
  const uint8_t* start = bytes_.data() + position_;
  position_ += count;
  return start;
}

uint16_t ByteReader::u16() {
  const uint8_t* b = take(2);
  return static_cast<uint16_t>(b[0] | b[1] << 8);
}

uint32_t ByteReader::u32() {
  const uint8_t* b = take(4);
  // The top byte is made unsigned first, as it would reach the sign bit of an int.
  return b[0] | b[1] << 8 | b[2] << 16 | static_cast<uint32_t>(b[3]) << 24;
}

float ByteReader::f32() { return std::bit_cast<float>(u32()); }

double ByteReader::f64() {
  const uint8_t* b = take(8);
  uint64_t value = 0;
  for (int i = 7; i >= 0; --i) value = value << 8 | b[i];
  return std::bit_cast<double>(value);
}

void ByteWriter::u16(uint32_t value) {
  const uint8_t b[2] = {static_cast<uint8_t>(value), static_cast<uint8_t>(value >> 8)};
  append(b);
}

void ByteWriter::u32(uint32_t value) {
  const uint8_t b[4] = {static_cast<uint8_t>(value), static_cast<uint8_t>(value >> 8),
                        static_cast<uint8_t>(value >> 16), static_cast<uint8_t>(value >> 24)};
  append(b);
}

void ByteWriter::f32(float value) { u32(std::bit_cast<uint32_t>(value)); }

void ByteWriter::f64(double value) {
  const auto bits = std::bit_cast<uint64_t>(value);
  // The low half goes first, as f64() expects.
  u32(static_cast<uint32_t>(bits));
  u32(static_cast<uint32_t>(bits >> 32));
}

void ByteWriter::text(std::string_view value) {
  // Checked before the length is written, so a refused text leaves the bytes unchanged.
  if (value.size() > 65535) throw std::length_error("A text of more than 65,535 bytes cannot be written.");
  u16(static_cast<uint32_t>(value.size()));
  append({reinterpret_cast<const uint8_t*>(value.data()), value.size()});
}

}  // namespace karvo
