/*
 * Cuts the received bytes into frames and translates between frames and messages. A frame starts
 * with its whole length and a word of id and flag bits, two bytes each, low byte first. The flags
 * tell whether the body is deflated, begins with four extra bytes, and holds binary data or JSON
 * text. readFrame() undoes the steps of writeFrame() in reverse, and both take member names from
 * namesOf().
 */
#include "net/Frame.h"

#include "base/Application.h"
#include "base/Configuration.h"
#include "base/Utf8.h"
#include "net/DataType.h"
#include "system/Compression.h"
#include "system/Json.h"

namespace karvo {

namespace {

constexpr size_t longestFrame = 65535;
constexpr size_t longestText = 65535;
constexpr size_t mostCharacters = 65525;

const MemberNames& namesOf(uint32_t id) {
  static const MemberNames own;
  const auto* config = Application::find<Configuration>();
  // Aliases are the rule even without a configuration; only one that turns them off gives the
  // members' own names.
  return config && !config->JSON_ALIAS_MEMBER ? own : DataType::instance().memberNames(id);
}

MessagePtr failed(std::string* problem, std::string text) {
  if (problem) *problem = std::move(text);
  return nullptr;
}

}  // namespace

void FrameBuffer::add(std::span<const uint8_t> bytes) {
  // Bytes already read are erased only now, so the spans from next() hold until more are added or
  // the buffer is cleared.
  if (start_ > 0) {
    bytes_.erase(bytes_.begin(), bytes_.begin() + static_cast<ptrdiff_t>(start_));
    start_ = 0;
  }
  bytes_.insert(bytes_.end(), bytes.begin(), bytes.end());
}

void FrameBuffer::clear() {
  bytes_.clear();
  start_ = 0;
}

void FrameBuffer::removeHeadBytes(size_t count) { start_ = std::min(start_ + count, bytes_.size()); }

bool FrameBuffer::isBroken() const {
  const auto waiting = bytes();
  // A frame has at least its 4 head bytes; a length of 0 would keep next() on the same spot for
  // good.
  return waiting.size() >= 2 && (waiting[0] | waiting[1] << 8) < 4;
}

std::span<const uint8_t> FrameBuffer::next() {
  const auto waiting = bytes();
  if (waiting.size() < 4 || isBroken()) return {};
  // For example, 44 and 1 make 44 + 256 = 300, so nothing is taken while only 299 bytes wait.
  const size_t length = waiting[0] | waiting[1] << 8;
  if (waiting.size() < length) return {};
  start_ += length;
  return waiting.first(length);
}

bool writeFrame(const XMO_Interface& message, uint32_t flags, Bytes& frame, std::string* problem) {
  const auto refuse = [&](const char* what, size_t size) {
    if (problem) {
      *problem = fmt::format("XMO_SendMessage Warning: DataType={}, {}={}", message.kind().name, what, size);
    }
    return false;
  };
  const uint32_t id = message.kind().id;
  if (id == 0) return refuse("id", 0);

  ByteWriter out;
  // Reuses the caller's memory; after a refusal the frame holds nothing to send.
  out.bytes = std::move(frame);
  out.bytes.clear();
  out.u16(0);
  out.u16(id | flags);

  ByteWriter packed;
  const bool isPacked = !(flags & MESSAGE_FLAG_NOT_DEFLATE);
  auto& body = isPacked ? packed : out;
  // These bytes are packed along with the body, so readFrame() drops them after inflating.
  if (flags & MESSAGE_FLAG_GATEWAY) body.i32(0);
  if (flags & MESSAGE_FLAG_BINARY) {
    message.packetData(body.bytes, true, false, false);
  } else {
    const auto text = writeJson(recordToValue(message.kind(), recordOf(message), namesOf(id)));
    const size_t characters = utf16Length(text);  // as the servers count them
    // 30,000 characters of three bytes each pass the first limit but make 90,000 bytes, more than
    // the text's two-byte length can state.
    if (characters > mostCharacters || text.size() > longestText) return refuse("jsonLength", characters);
    body.text(text);
  }
  if (isPacked) out.append(deflateRaw(packed.bytes));

  frame = std::move(out.bytes);
  if (frame.size() > longestFrame) return refuse("DataLength", frame.size());
  frame[0] = static_cast<uint8_t>(frame.size());
  frame[1] = static_cast<uint8_t>(frame.size() >> 8);
  return true;
}

MessagePtr readFrame(std::span<const uint8_t> frame, std::string* problem, size_t limit) {
  if (frame.size() < 4) return failed(problem, "Frame without a message type");
  const uint32_t word = frame[2] | frame[3] << 8;
  const uint32_t id = word & MESSAGE_CLASS_TYPE_MASK;
  const auto* kind = DataType::instance().classType(id);
  if (!kind) return failed(problem, fmt::format("Unknown XMO message type: {}", id));

  auto body = frame.subspan(4);
  // Declared out here because body looks into it until the message is read.
  std::optional<Bytes> inflated;
  if (!(word & MESSAGE_FLAG_NOT_DEFLATE)) {
    inflated = inflateRaw(body, limit);
    if (!inflated) return failed(problem, fmt::format("Broken body of {}", kind->name));
    body = *inflated;
  }
  if (word & MESSAGE_FLAG_GATEWAY) body = body.subspan(std::min<size_t>(4, body.size()));

  MessagePtr message(kind->make());
  if (word & MESSAGE_FLAG_BINARY) {
    message->parseData(body, 0, false, false);
  } else {
    std::optional<Value> object;
    if (body.size() >= 2) {
      const size_t length = body[0] | body[1] << 8;
      if (body.size() >= 2 + length) object = parseJson(textOf(body.subspan(2, length)));
    }
    if (!object || !object->isObject()) return failed(problem, fmt::format("Broken text of {}", kind->name));
    valueToRecord(*object, *kind, recordOf(*message), namesOf(id));
  }
  // The battle's physics takes no other numbers.
  if (kind->hasBinaryLayout() && !isFinite(*kind, recordOf(*message))) {
    return failed(problem, fmt::format("Impossible number in {}", kind->name));
  }
  return message;
}

}  // namespace karvo
