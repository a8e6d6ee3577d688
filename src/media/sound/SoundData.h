#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "system/ByteArray.h"

struct mpg123_handle_struct;

namespace karvo {

// What a file says of itself, in UTF-8. Any of it may be empty.
struct SoundTag {
  std::string title, artist, album, year, genre, comment, track;
};

// Decodes one MP3 into frames of a left and a right sample.
class Mp3Decoder {
 public:
  Mp3Decoder(Bytes mp3, int rate);
  ~Mp3Decoder();
  Mp3Decoder(const Mp3Decoder&) = delete;
  Mp3Decoder& operator=(const Mp3Decoder&) = delete;

  size_t length();                        // in frames; 0 where that cannot be told
  std::unique_ptr<SoundTag> tag() const;  // null where the file has none; known after length()
  // Gives how many frames were read: fewer at the end, or where the file breaks off.
  size_t read(size_t frame, std::span<int16_t> samples);

 private:
  Bytes mp3_;
  size_t position_ = 0;  // in the bytes
  size_t next_ = 0;      // the frame that comes without a jump
  mpg123_handle_struct* decoder_ = nullptr;

  static ssize_t readSome(void* self, void* into, size_t count);
  static off_t seekTo(void* self, off_t offset, int whence);
};

// The samples of one file. One thread appends, any number read what is there already.
struct SoundData {
  static constexpr size_t kChunk = 65536;     // frames
  static constexpr size_t kMaxChunks = 1024;  // 25 minutes
  static constexpr size_t kWhole = 8;         // chunks of the longest sound that is kept whole
  static constexpr size_t kFirst = 2;         // chunks of a longer one that are always there

  std::array<std::unique_ptr<int16_t[]>, kMaxChunks> chunks;
  std::atomic<size_t> frames{0};
  std::atomic<size_t> fileSize{0};      // bytes
  std::unique_ptr<const SoundTag> tag;  // only once hasTag is set
  std::atomic<bool> hasTag{false};
  std::atomic<bool> isDone{false};
  std::atomic<bool> hasFailed{false};
  // Music: beyond its beginning only what is about to be heard is there, and this reads on. Set before isDone.
  std::unique_ptr<Mp3Decoder> stream;
  bool isReading = false;  // only for the frame's thread

  // A left and a right sample; null where they are not there.
  const int16_t* frame(size_t index) const {
    const auto& chunk = chunks[index / kChunk];
    return chunk ? chunk.get() + index % kChunk * 2 : nullptr;
  }
  // False when there is no more room.
  bool append(const int16_t* samples, size_t count);
};

// Decodes for as long as somebody else holds the data.
void decodeMp3(const std::shared_ptr<SoundData>& data, Bytes mp3, int rate);

}  // namespace karvo
