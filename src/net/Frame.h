#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "net/packet/Record.h"
#include "system/ByteArray.h"

// The frames of both kinds of sessions, for either end of a connection.
namespace karvo {

// The type word of a frame: an id and three flags.
inline constexpr uint32_t MESSAGE_CLASS_TYPE_MASK = 8191;
inline constexpr uint32_t MESSAGE_FLAG_GATEWAY = 8192;       // a gateway word precedes the payload
inline constexpr uint32_t MESSAGE_FLAG_BINARY = 16384;       // else the payload is JSON
inline constexpr uint32_t MESSAGE_FLAG_NOT_DEFLATE = 32768;  // else the body is compressed
inline constexpr uint32_t MESSAGE_TYPE_VERIFY = 5;           // opens a connection; not a message

// Cuts a stream into frames.
class FrameBuffer {
 public:
  void add(std::span<const uint8_t> bytes);
  void clear();
  std::span<const uint8_t> bytes() const { return std::span(bytes_).subspan(start_); }
  void removeHeadBytes(size_t count);

  // Takes the next whole frame; empty when there is none yet. Valid until the buffer changes.
  std::span<const uint8_t> next();
  // The stream holds a length that no frame can have. Nothing after it can be read.
  bool isBroken() const;

 private:
  Bytes bytes_;
  size_t start_ = 0;
};

// Replaces `frame` by the message's frame. False for a message too large to send, with the reason.
bool writeFrame(const XMO_Interface& message, uint32_t flags, Bytes& frame, std::string* problem = nullptr);
// No body that either end may send unpacks to more.
inline constexpr size_t longestBody = 4u << 20;
// The message of one whole frame, read by the frame's own flags. Null for an unknown or broken one,
// with the reason.
MessagePtr readFrame(std::span<const uint8_t> frame, std::string* problem = nullptr, size_t limit = longestBody);

}  // namespace karvo
