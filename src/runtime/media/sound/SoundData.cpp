/*
 * Decodes an MP3 in memory into 16-bit stereo samples that others can read while the rest is still
 * being decoded. decodeMp3 lets the decoder fetch bytes through readSome and seekTo, and append
 * files the result in chunks that stay where they were allocated. The frame counter grows only
 * after a copy is finished, so everything below it can be read.
 */
#include "runtime/media/sound/SoundData.h"

#include <mpg123.h>

#include <algorithm>
#include <cstring>

namespace karvo {

namespace {

struct Reader {
  const Bytes* bytes;
  size_t position = 0;
};

ssize_t readSome(void* handle, void* into, size_t count) {
  auto& reader = *static_cast<Reader*>(handle);
  count = std::min(count, reader.bytes->size() - reader.position);
  std::copy_n(reader.bytes->data() + reader.position, count, static_cast<uint8_t*>(into));
  reader.position += count;
  return static_cast<ssize_t>(count);
}

off_t seekTo(void* handle, off_t offset, int whence) {
  auto& reader = *static_cast<Reader*>(handle);
  const auto size = static_cast<off_t>(reader.bytes->size());
  const off_t base = whence == SEEK_SET ? 0 : whence == SEEK_END ? size : static_cast<off_t>(reader.position);
  // A refused seek leaves position between 0 and size, without which the subtraction in readSome
  // could wrap around.
  if (base + offset < 0 || base + offset > size) return -1;
  reader.position = static_cast<size_t>(base + offset);
  return base + offset;
}

}  // namespace

// Counts are in frames: from frame 65530, ten more are split into 6 for chunk 0 and 4 for chunk 1.
bool SoundData::append(const int16_t* samples, size_t count) {
  size_t at = frames;
  while (count > 0) {
    const size_t chunk = at / kChunk, offset = at % kChunk;
    if (chunk >= kMaxChunks) return false;
    if (!chunks[chunk]) chunks[chunk] = std::make_unique<int16_t[]>(kChunk * 2);
    const size_t part = std::min(count, kChunk - offset);
    std::memcpy(chunks[chunk].get() + offset * 2, samples, part * 2 * sizeof(int16_t));
    samples += part * 2;
    count -= part;
    at += part;
    frames.store(at, std::memory_order_release);
  }
  return true;
}

void decodeMp3(const std::shared_ptr<SoundData>& data, const Bytes& mp3, int rate) {
  mpg123_init();
  mpg123_handle* decoder = mpg123_new(nullptr, nullptr);
  Reader reader{&mp3};
  bool isGood = decoder != nullptr;
  if (isGood) {
    mpg123_param(decoder, MPG123_ADD_FLAGS, MPG123_QUIET, 0);
    mpg123_param(decoder, MPG123_FORCE_RATE, rate, 0);
    mpg123_format_none(decoder);
    mpg123_format(decoder, rate, MPG123_STEREO, MPG123_ENC_SIGNED_16);
    mpg123_replace_reader_handle(decoder, readSome, seekTo, nullptr);
    isGood = mpg123_open_handle(decoder, &reader) == MPG123_OK;
  }
  std::vector<int16_t> samples(16384);
  while (isGood && data.use_count() > 1) {
    size_t bytes = 0;
    const int result = mpg123_read(decoder, reinterpret_cast<unsigned char*>(samples.data()),
                                   samples.size() * sizeof(int16_t), &bytes);
    // The last samples may come together with an end or an error, so they are stored before result
    // is looked at.
    if (!data->append(samples.data(), bytes / (2 * sizeof(int16_t)))) break;
    if (result == MPG123_NEW_FORMAT) continue;
    if (result != MPG123_OK) break;
  }
  if (decoder) mpg123_delete(decoder);
  // A file that breaks off in the middle is played as far as it goes.
  if (data->frames == 0) data->hasFailed = true;
  // Set last, so that whoever sees isDone finds hasFailed settled.
  data->isDone = true;
}

}  // namespace karvo
