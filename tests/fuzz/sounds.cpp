// Sounds, as they are, or after a zero byte a good one that the input damages, three bytes a change: where, and the new
// value.
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "media/sound/SoundData.h"

using namespace karvo;

namespace {

// Frames of silence behind one that counts them, as encoders write it: 32 kbit/s, 48,000 Hz, one channel.
Bytes goodSound() {
  Bytes frame(96, 0);
  std::copy_n("\xFF\xFB\x14\xC0", 4, frame.begin());
  Bytes mp3 = frame;
  std::copy_n(
      "Xing\0\0\0\1\0\0\0\xB"
      "LAME3.100\0\0\0\0\0\0\0\0\0\0\0\0\x24\5\x40",
      36, mp3.begin() + 21);
  for (int i = 0; i < 11; ++i) mp3.insert(mp3.end(), frame.begin(), frame.end());
  return mp3;
}

Bytes damaged(Bytes bytes, std::span<const uint8_t> changes) {
  for (; changes.size() >= 3; changes = changes.subspan(3)) {
    bytes[(changes[0] | changes[1] << 8) % bytes.size()] = changes[2];
  }
  return bytes;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size == 0) return 0;
  const std::span<const uint8_t> input(data, size);
  static const Bytes good = goodSound();
  Mp3Decoder sound(data[0] == 0 ? damaged(good, input.subspan(1)) : Bytes(input.begin(), input.end()), 44100);
  const size_t length = sound.length();
  sound.tag();
  int16_t samples[4096];
  for (const size_t from : {size_t{0}, length / 2}) {
    if (sound.read(from, samples) > std::size(samples) / 2) std::abort();
  }
  return 0;
}
