#include "system/Json.h"

#include <rapidjson/encodings.h>
#include <rapidjson/reader.h>

#include <charconv>
#include <cstdlib>

namespace karvo {

namespace {

constexpr size_t deepest = 100;

// An escape may name half of a pair of UTF-16, which is no text. U+FFFD takes as many bytes.
std::string textFrom(const char* text, size_t length) {
  std::string result(text, length);
  for (size_t at = 0; (at = result.find('\xED', at)) != std::string::npos; ++at) {
    if (static_cast<uint8_t>(result[at + 1]) >= 0xA0) result.replace(at, 3, "\xEF\xBF\xBD");
  }
  return result;
}

// Builds values from the parser's events; refuses what is nested too deep. What belongs to lists and objects that are
// still open waits on the two stacks.
struct Builder : rapidjson::BaseReaderHandler<rapidjson::UTF8<>, Builder> {
  std::vector<Value> values;
  std::vector<std::string> names;
  size_t depth = 0;

  bool add(Value value) {
    values.push_back(std::move(value));
    return true;
  }
  bool Null() { return add(Value()); }
  bool Bool(bool b) { return add(Value(b)); }
  // The library's own number reader is undefined for some texts ("0e-94"), so it only finds the digits.
  bool RawNumber(const char* text, rapidjson::SizeType length, bool) {
    const char* end = text + length;
    uint64_t whole = 0;
    constexpr rapidjson::SizeType exactDigits = 15;
    if (length <= exactDigits && std::from_chars(text, end, whole).ptr == end) return add(Value(whole));
    double value = 0;
    const auto error = std::from_chars(text, end, value).ec;
    if (error == std::errc::result_out_of_range) value = std::strtod(std::string(text, length).c_str(), nullptr);
    return add(Value(value));
  }
  bool String(const char* text, rapidjson::SizeType length, bool) { return add(Value(textFrom(text, length))); }
  bool Key(const char* text, rapidjson::SizeType length, bool) {
    names.push_back(textFrom(text, length));
    return true;
  }
  bool StartObject() { return ++depth <= deepest; }
  bool StartArray() { return ++depth <= deepest; }
  bool EndObject(rapidjson::SizeType count) {
    Value::Object object;
    object.reserve(count);
    const size_t firstName = names.size() - count;
    const size_t firstValue = values.size() - count;
    for (size_t i = 0; i < count; ++i) {
      object.emplace_back(std::move(names[firstName + i]), std::move(values[firstValue + i]));
    }
    names.resize(firstName);
    return close(std::move(object), count);
  }
  bool EndArray(rapidjson::SizeType count) {
    const auto end = std::make_move_iterator(values.end());
    return close(Value::List(end - count, end), count);
  }
  bool close(Value value, size_t count) {
    --depth;
    values.resize(values.size() - count);
    return add(std::move(value));
  }
};

}  // namespace

std::optional<Value> parseJson(std::string_view text) {
  if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
  Builder builder;
  rapidjson::Reader reader;
  rapidjson::MemoryStream stream(text.data(), text.size());
  rapidjson::EncodedInputStream<rapidjson::UTF8<>, rapidjson::MemoryStream> input(stream);
  constexpr unsigned flags =
      rapidjson::kParseIterativeFlag | rapidjson::kParseValidateEncodingFlag | rapidjson::kParseNumbersAsStringsFlag;
  if (!reader.Parse<flags>(input, builder)) return std::nullopt;
  return std::move(builder.values.front());
}

}  // namespace karvo
