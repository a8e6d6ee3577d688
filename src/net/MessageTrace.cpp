/*
 * Writes a log of the messages that connections pass to it, one line each. startMessageTrace hands
 * an open file to the application as a MessageTrace object; traceMessage looks that object up, and
 * its absence is what switches tracing off. The text comes from describeMessage, which walks the
 * record's field descriptions recursively and prints the result as JSON.
 */
#include "net/MessageTrace.h"

#include <cstdio>
#include <stdexcept>

#include "base/Application.h"
#include "base/Log.h"
#include "net/Connection.h"
#include "net/packet/Codec.h"
#include "system/Clock.h"

namespace karvo {

namespace {

// Owns the file and closes it at its end. Copies are forbidden because a second owner would close
// the same file again.
struct MessageTrace {
  explicit MessageTrace(std::FILE* target) : file(target) {}
  ~MessageTrace() { std::fclose(file); }
  MessageTrace(const MessageTrace&) = delete;
  MessageTrace& operator=(const MessageTrace&) = delete;
  std::FILE* file;
};

// Rows read better than the columns that travel.
Value readable(const Record& kind, void* record) {
  Value::Object members;
  for (const auto& field : kind.fields) {
    // A secret that is none or "" is shown as it is, so the trace still tells an empty password
    // from a filled one.
    if (const auto value = field.isSecret ? fieldValue(field, record) : Value(); !value.isNone() && !value.same("")) {
      members.emplace_back(field.name, "***");
    } else if (field.list && !field.list->isNull(field.in(record))) {
      Value::List rows;
      const auto items = field.list->items(field.in(record));
      for (size_t i = 0; i < items.count; ++i) {
        // Rows lie `stride` bytes apart, so row 2 starts at first + 2 * stride. Masking applies
        // inside rows too.
        rows.push_back(readable(*field.element, items.first + i * field.list->stride));
      }
      members.emplace_back(field.name, std::move(rows));
    } else {
      members.emplace_back(field.name, fieldValue(field, record));
    }
  }
  return members;
}

}  // namespace

std::string describeMessage(const XMO_Interface& message) {
  return fmt::format("{} {}", message.kind().name,
                     writeJson(readable(message.kind(), const_cast<void*>(recordOf(message)))));
}

void startMessageTrace(const std::string& path) {
  // Mode "w" empties an existing file.
  auto* file = std::fopen(path.c_str(), "w");
  if (!file) throw std::runtime_error("The message trace cannot be written: " + path);
  Application::current()->create<MessageTrace>(file);
}

void traceMessage(uint32_t connection, bool isSent, const XMO_Interface& message) {
  const auto* trace = Application::find<MessageTrace>();
  if (!trace) return;
  const int64_t time = clockMilliseconds();
  // 12045 milliseconds are written as "12.045"; without the padding they would read 12.45.
  writeLine(trace->file, fmt::format("{}.{:03} {} {} {}", time / 1000, time % 1000,
                                     connection == Connection::CONNECTION_TYPE_BATTLE ? "battle" : "lobby",
                                     isSent ? "sent" : "received", describeMessage(message)));
}

}  // namespace karvo
