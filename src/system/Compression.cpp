/*
 * Packs and unpacks bytes that lie wholly in memory, and computes MD5 sums. The deflate pair keeps
 * one zlib stream per thread and resets it at each call, while the LZMA pair sets up a new one
 * every time. Both unpackers let their output grow step by step and give up once it passes the
 * caller's limit.
 */
#include "system/Compression.h"

#include <lzma.h>
#include <zlib.h>

#include <array>
#include <bit>
#include <stdexcept>

namespace karvo {

namespace {

struct Inflater {
  z_stream stream{};
  Inflater() {
    // Negative window bits mean raw deflate with a window of 32 KB, without zlib's header and
    // checksum. Deflater has to use the same form.
    if (inflateInit2(&stream, -15) != Z_OK) throw std::runtime_error("zlib cannot start");
  }
  ~Inflater() { inflateEnd(&stream); }
};

struct Deflater {
  z_stream stream{};
  Deflater() {
    // A frame waits for it, and harder work would save little of such short messages.
    if (deflateInit2(&stream, Z_BEST_SPEED, Z_DEFLATED, -15, 8, Z_DEFAULT_STRATEGY) != Z_OK) {
      throw std::runtime_error("zlib cannot start");
    }
  }
  ~Deflater() { deflateEnd(&stream); }
};

}  // namespace

Bytes deflateRaw(std::span<const uint8_t> bytes) {
  // Setting up a stream costs more than packing a message, so each thread keeps one.
  thread_local Deflater deflater;
  auto& stream = deflater.stream;
  deflateReset(&stream);
  // The bound covers the worst case, so one call with Z_FINISH can complete the stream.
  Bytes out(deflateBound(&stream, bytes.size()));
  // zlib's field is not const, but the input is only read.
  stream.next_in = const_cast<uint8_t*>(bytes.data());
  stream.avail_in = static_cast<uInt>(bytes.size());
  stream.next_out = out.data();
  stream.avail_out = static_cast<uInt>(out.size());
  if (deflate(&stream, Z_FINISH) != Z_STREAM_END) throw std::runtime_error("zlib cannot deflate");
  out.resize(stream.total_out);
  return out;
}

std::optional<Bytes> inflateRaw(std::span<const uint8_t> bytes, size_t limit) {
  thread_local Inflater inflater;
  auto& stream = inflater.stream;
  inflateReset(&stream);
  stream.next_in = const_cast<uint8_t*>(bytes.data());
  stream.avail_in = static_cast<uInt>(bytes.size());
  Bytes out;
  size_t made = 0;
  while (true) {
    // Room is added only when it is used up. With a limit of 1000 and 10 bytes of input it grows
    // from 296 to 592 to 1001; if byte 1001 gets filled, the result is too large.
    if (made == out.size()) {
      if (made > limit) return std::nullopt;
      // One byte over the limit tells a full result from one that is too large.
      out.resize(std::min(limit + 1, std::max<size_t>(out.size() * 2, bytes.size() * 4 + 256)));
    }
    stream.next_out = out.data() + made;
    stream.avail_out = static_cast<uInt>(out.size() - made);
    const int result = inflate(&stream, Z_NO_FLUSH);
    made = out.size() - stream.avail_out;
    if (result == Z_STREAM_END) break;
    // Input used up with room to spare means that the stream was cut short. If the room is full as
    // well, more output may be waiting, so the loop goes on.
    if (result != Z_OK || (stream.avail_in == 0 && stream.avail_out > 0)) return std::nullopt;
  }
  if (made > limit) return std::nullopt;
  out.resize(made);
  return out;
}

LzmaResult lzmaUnpack(std::span<const uint8_t> bytes, size_t limit) {
  lzma_stream stream = LZMA_STREAM_INIT;
  constexpr uint64_t memoryLimit = 256u << 20;
  // Recognises both the .xz and the older .lzma container by itself, and fails where unpacking
  // would take more than 256 MiB. An empty result that is not marked oversized means that the
  // bytes could not be unpacked.
  if (lzma_auto_decoder(&stream, memoryLimit, 0) != LZMA_OK) return {};
  // Frees the decoder on every way out, also when growing the output throws.
  struct End {
    lzma_stream& stream;
    ~End() { lzma_end(&stream); }
  } end{stream};

  stream.next_in = bytes.data();
  stream.avail_in = bytes.size();
  Bytes out;
  size_t made = 0;
  lzma_ret result = LZMA_OK;
  while (result == LZMA_OK) {
    if (made == out.size()) {
      if (made > limit) return {.bytes = {}, .isOversized = true};
      // Most files are not packed, and show it at once: a little room is enough for that.
      out.resize(std::min(limit + 1, made == 0 ? size_t{4096} : std::max(out.size() * 2, bytes.size() * 4)));
    }
    stream.next_out = out.data() + made;
    stream.avail_out = out.size() - made;
    // LZMA_FINISH from the start, because the whole input is already there. The loop then only has
    // to provide room.
    result = lzma_code(&stream, LZMA_FINISH);
    made = out.size() - stream.avail_out;
  }
  // The old container has no magic number: only an end at the very last byte proves that it was one.
  if (result != LZMA_STREAM_END || stream.avail_in > 0) return {};
  if (made > limit) return {.bytes = {}, .isOversized = true};
  out.resize(made);
  return {.bytes = std::move(out), .isOversized = false};
}

Bytes lzmaPack(std::span<const uint8_t> bytes) {
  lzma_options_lzma options;
  lzma_lzma_preset(&options, 6);
  lzma_stream stream = LZMA_STREAM_INIT;
  // Writes the older .lzma container, which lzmaUnpack() detects.
  if (lzma_alone_encoder(&stream, &options) != LZMA_OK) throw std::runtime_error("lzma cannot start");
  // There is only one call to lzma_code(), so everything must fit at once: 1000 bytes get room for
  // 2524. If that were too little, the end would not be reached and it would throw.
  Bytes out(bytes.size() + bytes.size() / 2 + 1024);
  stream.next_in = bytes.data();
  stream.avail_in = bytes.size();
  stream.next_out = out.data();
  stream.avail_out = out.size();
  const lzma_ret result = lzma_code(&stream, LZMA_FINISH);
  out.resize(stream.total_out);
  // After total_out has been read and before the test, so that a failure frees the encoder too.
  lzma_end(&stream);
  if (result != LZMA_STREAM_END) throw std::runtime_error("lzma cannot pack");
  return out;
}

std::string md5(std::span<const uint8_t> bytes) {
  static constexpr std::array<int, 16> shifts{7, 12, 17, 22, 5, 9, 14, 20, 4, 11, 16, 23, 6, 10, 15, 21};
  static const auto sines = [] {
    std::array<uint32_t, 64> table{};
    // The constants of MD5 are the sines of 1 to 64, without sign, times 2 to the 32nd and cut to
    // whole numbers.
    for (int i = 0; i < 64; ++i) table[i] = static_cast<uint32_t>(std::abs(std::sin(i + 1.0)) * 4294967296.0);
    return table;
  }();
  std::array<uint32_t, 4> sum{0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476};

  auto block = [&](const uint8_t* data) {
    ByteReader reader({data, 64});
    std::array<uint32_t, 16> words{};
    for (auto& word : words) word = reader.u32();
    // A copy: the rounds change a to d, and sum keeps the old state until they are added to it.
    auto [a, b, c, d] = sum;
    for (int i = 0; i < 64; ++i) {
      uint32_t mix = 0;
      int word = 0;
      switch (i / 16) {
        case 0:
          mix = (b & c) | (~b & d), word = i;
          break;
        case 1:
          mix = (d & b) | (~d & c), word = 5 * i + 1;
          break;
        case 2:
          mix = b ^ c ^ d, word = 3 * i + 5;
          break;
        default:
          mix = c ^ (b | ~d), word = 7 * i;
          break;
      }
      // The word's index wraps at 16: step 20 computes 5 * 20 + 1 = 101 and takes word 5. Each
      // group of 16 steps repeats its own four shifts.
      const uint32_t turned = std::rotl(a + mix + sines[i] + words[word & 15], shifts[i / 16 * 4 + i % 4]);
      a = d;
      d = c;
      c = b;
      b += turned;
    }
    sum[0] += a, sum[1] += b, sum[2] += c, sum[3] += d;
  };

  size_t done = 0;
  for (; done + 64 <= bytes.size(); done += 64) block(bytes.data() + done);
  ByteWriter tail;
  tail.append(bytes.subspan(done));
  // The padding is a single set bit, then zeros up to 8 bytes before a block's end, where the
  // length goes. A rest of 3 bytes fills one block; a rest of 60 has no room left for the length
  // and takes two.
  tail.u8(0x80);
  while (tail.bytes.size() % 64 != 56) tail.u8(0);
  // The length counts bits of the whole input, not only of the rest, and its low half is written
  // first.
  const uint64_t bits = static_cast<uint64_t>(bytes.size()) * 8;
  tail.u32(static_cast<uint32_t>(bits));
  tail.u32(static_cast<uint32_t>(bits >> 32));
  for (size_t at = 0; at < tail.bytes.size(); at += 64) block(tail.bytes.data() + at);

  std::string text;
  for (const uint32_t word : sum) {
    // Lowest byte first, two digits each, which makes 32 characters.
    for (int i = 0; i < 4; ++i) text += fmt::format("{:02x}", word >> (8 * i) & 255);
  }
  return text;
}

}  // namespace karvo
