/*
 * Turns the bytes of an MP3 into 16-bit stereo samples with libmpg123 and gathers them in fixed
 * chunks that other threads may read while more are added. decodeMp3 leads: it asks the decoder
 * for the length, then for the tag, then passes blocks of samples on to the data. A short sound is
 * read to its end. A long one gets its beginning, and the decoder is handed over to read the rest
 * later. What is published through an atomic flag or count has to be written before it.
 */
#include "media/sound/SoundData.h"

#include <mpg123.h>

#include <algorithm>
#include <cstring>

namespace karvo {

namespace {

// Old tags hold texts of a fixed size, filled up with zeros or spaces.
template <size_t Size>
std::string latinText(const char (&field)[Size]) {
  std::string text;
  for (const char letter : std::string_view(field, strnlen(field, Size))) {
    const auto code = static_cast<uint8_t>(letter);
    // Latin-1 to UTF-8: 0xE9 becomes the two bytes 0xC3 0xA9.
    if (code >= 0x80) text += static_cast<char>(0xC0 | code >> 6);
    text += static_cast<char>(code >= 0x80 ? 0x80 | (code & 0x3F) : code);
  }
  // With nothing but spaces the search gives npos, and adding 1 wraps to 0, so the text becomes
  // empty.
  text.resize(text.find_last_not_of(' ') + 1);
  return text;
}

// The first frame may tell how many follow, and the decoder works through as many as it says.
bool claimsTooMuch(std::span<const uint8_t> mp3) {
  // At 24 bytes a frame, a file of 24000 bytes has room for no more than 1000 frames.
  constexpr size_t shortestFrame = 24;  // bytes
  const auto text = textOf(mp3);
  for (const std::string_view mark : {"Xing", "Info"}) {
    for (size_t at = text.find(mark); at != text.npos && at + 12 <= text.size(); at = text.find(mark, at + 1)) {
      // Behind the mark come four bytes of flags, then the count, highest byte first: 00 00 03 E8
      // is 1000. The lowest flag tells whether the count is there at all.
      const size_t frames = size_t{mp3[at + 8]} << 24 | mp3[at + 9] << 16 | mp3[at + 10] << 8 | mp3[at + 11];
      if ((mp3[at + 7] & 1) && frames > mp3.size() / shortestFrame) return true;
    }
  }
  return false;
}

}  // namespace

// At the end of the bytes this gives 0, which mpg123 takes for the end of the file.
ssize_t Mp3Decoder::readSome(void* self, void* into, size_t count) {
  auto& file = *static_cast<Mp3Decoder*>(self);
  count = std::min(count, file.mp3_.size() - file.position_);
  std::copy_n(file.mp3_.data() + file.position_, count, static_cast<uint8_t*>(into));
  file.position_ += count;
  return static_cast<ssize_t>(count);
}

// The position just behind the last byte is allowed. A refused jump leaves the position as it was.
off_t Mp3Decoder::seekTo(void* self, off_t offset, int whence) {
  auto& file = *static_cast<Mp3Decoder*>(self);
  const auto size = static_cast<off_t>(file.mp3_.size());
  const off_t base = whence == SEEK_SET ? 0 : whence == SEEK_END ? size : static_cast<off_t>(file.position_);
  if (base + offset < 0 || base + offset > size) return -1;
  file.position_ = static_cast<size_t>(base + offset);
  return base + offset;
}

// When anything fails, decoder_ is null and the other methods answer as for an empty file. mpg123
// keeps the address of this object, so it must stay where it is.
Mp3Decoder::Mp3Decoder(Bytes mp3, int rate) : mp3_(std::move(mp3)) {
  mpg123_init();
  decoder_ = mpg123_new(nullptr, nullptr);
  if (!decoder_) return;
  // Good files need that frame: loops begin and end where it says.
  const long ignored = claimsTooMuch(mp3_) ? MPG123_IGNORE_INFOFRAME : 0;
  mpg123_param(decoder_, MPG123_ADD_FLAGS, MPG123_QUIET | ignored, 0);
  mpg123_param(decoder_, MPG123_FORCE_RATE, rate, 0);
  // With all formats dropped and one allowed again, a mono file or one of another rate still comes
  // out as read() counts it.
  mpg123_format_none(decoder_);
  mpg123_format(decoder_, rate, MPG123_STEREO, MPG123_ENC_SIGNED_16);
  mpg123_replace_reader_handle(decoder_, readSome, seekTo, nullptr);
  if (mpg123_open_handle(decoder_, this) == MPG123_OK) return;
  mpg123_delete(decoder_);
  decoder_ = nullptr;
}

Mp3Decoder::~Mp3Decoder() {
  if (decoder_) mpg123_delete(decoder_);
}

// The scan walks through the whole file, so the length is counted and not estimated.
size_t Mp3Decoder::length() {
  if (!decoder_ || mpg123_scan(decoder_) != MPG123_OK) return 0;
  return static_cast<size_t>(std::max<off_t>(0, mpg123_length(decoder_)));
}

// The old tag is read first, and the newer one then overwrites the texts it has.
std::unique_ptr<SoundTag> Mp3Decoder::tag() const {
  mpg123_id3v1* old = nullptr;
  mpg123_id3v2* tag = nullptr;
  if (!decoder_ || mpg123_id3(decoder_, &old, &tag) != MPG123_OK || (!old && !tag)) return nullptr;
  auto read = std::make_unique<SoundTag>();
  if (old) {
    read->title = latinText(old->title);
    read->artist = latinText(old->artist);
    read->album = latinText(old->album);
    read->year = latinText(old->year);
    read->comment = latinText(old->comment);
    // The last byte of the comment may be the number of the track.
    if (old->comment[28] == 0 && old->comment[29] != 0) {
      // The zero before the number also ends the comment for latinText, so the number does not get
      // into that text.
      read->track = std::to_string(static_cast<uint8_t>(old->comment[29]));
    }
  }
  if (!tag) return read;
  const auto take = [](std::string& into, const mpg123_string* text) {
    // There may be several, each with a zero behind it: the first counts.
    if (text && text->p) into.assign(text->p, strnlen(text->p, text->fill));
  };
  take(read->title, tag->title);
  take(read->artist, tag->artist);
  take(read->album, tag->album);
  take(read->year, tag->year);
  take(read->genre, tag->genre);
  take(read->comment, tag->comment);
  for (const auto& text : std::span(tag->text, tag->texts)) {
    if (std::string_view(text.id, 4) == "TRCK") take(read->track, &text.text);
  }
  return read;
}

size_t Mp3Decoder::read(size_t frame, std::span<int16_t> samples) {
  if (!decoder_) return 0;
  // Reading on from the last place needs no jump.
  if (frame != next_ && mpg123_seek(decoder_, static_cast<off_t>(frame), SEEK_SET) < 0) return 0;
  auto* bytes = reinterpret_cast<unsigned char*>(samples.data());
  size_t done = 0;
  while (done < samples.size_bytes()) {
    size_t part = 0;
    const int result = mpg123_read(decoder_, bytes + done, samples.size_bytes() - done, &part);
    done += part;
    // A new format is reported before its samples come, so reading goes on. At the end or on an
    // error, what came with it still counts.
    if (result != MPG123_OK && result != MPG123_NEW_FORMAT) break;
  }
  const size_t frames = done / (2 * sizeof(int16_t));
  next_ = frame + frames;
  return frames;
}

// From frame 65000, 1000 frames fill the last 536 places of one chunk and 464 of the next. When
// the room runs out, what did fit stays.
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
    // Counted after the copy, so a reader that acquires the count finds the samples below it in
    // place.
    frames.store(at, std::memory_order_release);
  }
  return true;
}

void decodeMp3(const std::shared_ptr<SoundData>& data, Bytes mp3, int rate) {
  auto decoder = std::make_unique<Mp3Decoder>(std::move(mp3), rate);
  const size_t length = std::min(decoder->length(), SoundData::kChunk * SoundData::kMaxChunks);
  if ((data->tag = decoder->tag())) data->hasTag = true;
  const bool isLong = length > SoundData::kChunk * SoundData::kWhole;
  std::vector<int16_t> samples(16384);  // a chunk is a multiple of it
  // The caller's pointer counts as one: when it is the last, nobody wants the sound any more.
  while (data.use_count() > 1 && !(isLong && data->frames >= SoundData::kChunk * SoundData::kFirst)) {
    const size_t frames = decoder->read(data->frames, samples);
    if (!data->append(samples.data(), frames) || frames < samples.size() / 2) break;
  }
  // A file that breaks off in the middle is played as far as it goes.
  if (data->frames == 0) data->hasFailed = true;
  // The count now covers the whole length, though just the first chunks are filled; frame() gives
  // null for the others.
  if (isLong && data->frames >= SoundData::kChunk * SoundData::kFirst) {
    data->stream = std::move(decoder);
    data->frames = length;
  }
  data->isDone = true;
}

}  // namespace karvo
