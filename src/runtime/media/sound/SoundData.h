#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "runtime/system/ByteArray.h"

namespace karvo {

// The samples of one file. One thread appends, any number read what is there already.
struct SoundData {
  static constexpr size_t kChunk = 65536;     // frames
  static constexpr size_t kMaxChunks = 1024;  // 25 minutes

  std::array<std::unique_ptr<int16_t[]>, kMaxChunks> chunks;
  std::atomic<size_t> frames{0};
  std::atomic<bool> isDone{false};
  std::atomic<bool> hasFailed{false};

  // A left and a right sample.
  const int16_t* frame(size_t index) const { return chunks[index / kChunk].get() + index % kChunk * 2; }
  // False when there is no more room.
  bool append(const int16_t* samples, size_t count);
};

// Decodes for as long as somebody else holds the data.
void decodeMp3(const std::shared_ptr<SoundData>& data, const Bytes& mp3, int rate);

}  // namespace karvo
