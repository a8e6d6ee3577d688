// The first byte picks the reader, the rest is its input. What was read must come back the same.
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "net/DataType.h"
#include "net/Frame.h"
#include "net/MessageTrace.h"
#include "net/NetPackager.h"
#include "net/packet/Codec.h"
#include "system/Json.h"

using namespace karvo;

namespace {

// Reads bytes as a stream of frames, as JSON or as the binary layout of one message, and aborts
// when a rule about the result is broken. The latter two write what they read, read it into a
// second message and compare the two writings, since the input itself may be incomplete or
// unusual. The stream reader instead checks that little is left waiting.
void require(bool condition) {
  if (!condition) std::abort();
}

// The remainder makes any choice valid. Records that cannot be made on their own are replaced by
// the player's commands, so the result is always a message.
MessagePtr pick(uint32_t choice) {
  const auto records = allRecords();
  const auto* record = records[choice % records.size()];
  return MessagePtr(record->make ? record->make() : XMO_BC_PlayerUserCmds::record.make());
}

std::string jsonOf(const XMO_Interface& message) {
  const auto& names = DataType::instance().memberNames(message.kind().id);
  return writeJson(recordToValue(message.kind(), recordOf(message), names));
}

void readStream(std::span<const uint8_t> input) {
  FrameBuffer stream;
  // In pieces, as sockets deliver it.
  for (size_t at = 0; at < input.size(); at += 7) {
    stream.add(input.subspan(at, std::min<size_t>(7, input.size() - at)));
    // Takes out all complete frames before the next piece arrives, since one piece can finish
    // several small ones. Otherwise the size check below would count frames that are merely
    // waiting.
    for (auto frame = stream.next(); !frame.empty(); frame = stream.next()) {
      if (const auto message = readFrame(frame)) describeMessage(*message);
    }
    if (stream.isBroken()) return;
    require(stream.bytes().size() < 65536);
  }
}

void readJson(XMO_Interface& message, std::string_view text) {
  const auto object = parseJson(text);
  if (!object) return;
  const auto& names = DataType::instance().memberNames(message.kind().id);
  valueToRecord(*object, message.kind(), recordOf(message), names);
  const auto written = jsonOf(message);
  const MessagePtr copy(message.kind().make());
  valueToRecord(*parseJson(written), message.kind(), recordOf(*copy), names);
  // Compares the two writings and not the input, whose unknown members or odd spacing need not
  // come back.
  require(jsonOf(*copy) == written);
}

void readLayout(XMO_Interface& message, std::span<const uint8_t> body) {
  require(message.parseData(body, 0, false, false) <= body.size());
  Bytes written;
  message.packetData(written, true, false, false);
  const MessagePtr copy(message.kind().make());
  require(copy->parseData(written, 0, false, false) == written.size());
  Bytes again;
  copy->packetData(again, true, false, false);
  require(again == written);
  if (const auto* cmds = as<XMO_BC_PlayerUserCmds>(&message)) {
    for (const auto& entry : cmds->vector) {
      const auto queue = NetPackager::unpackUserCmds(entry, NetPackager::fullFrame(cmds->frame, 100));
      // A command takes at least two bytes, so 6 bytes may hold no more than 3 commands.
      require(queue.length() * 2 <= entry.cmdVec.size());
    }
  }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size < 3) return 0;
  const std::span<const uint8_t> input(data + 3, size - 3);
  // The low byte comes first: 2 and 1 choose 2 + 256 = 258, before the remainder is taken.
  const auto message = pick(data[1] | data[2] << 8);
  switch (data[0] % 3) {
    case 0:
      readStream(input);
      break;
    case 1:
      readJson(*message, textOf(input));
      break;
    default:
      readLayout(*message, input);
  }
  return 0;
}
