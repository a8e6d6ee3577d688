/*
 * Implements the loosely typed JSON value: conversions, lookups, changes in place and writing as
 * JSON. Reads go through `list()`, `object()` and `string()`, which fall back to shared empty
 * constants, so chained lookups work on missing data. Writes go through `makeList` and
 * `makeObject`, which turn the value into the kind needed. Numbers become text and back through
 * numberText and parseNumber, which the conversions share with the JSON writer.
 */
#include "base/Value.h"

#include <charconv>
#include <cmath>
#include <limits>

namespace karvo {

namespace {

// Lookups return references, so a miss needs objects that outlive the call. These are shared by
// all values and have to stay empty.
const Value none;
const std::string noText;
const Value::List noList;
const Value::Object noObject;

void writeText(std::string& out, std::string_view text) {
  out += '"';
  for (const char c : text) {
    switch (c) {
      case '"':
        out += "\\\"";
        break;
      case '\\':
        out += "\\\\";
        break;
      case '\b':
        out += "\\b";
        break;
      case '\f':
        out += "\\f";
        break;
      case '\n':
        out += "\\n";
        break;
      case '\r':
        out += "\\r";
        break;
      case '\t':
        out += "\\t";
        break;
      default:
        // The cast matters where char is signed: bytes of UTF-8 sequences would be negative there
        // and pass for control characters. With it they are copied unchanged.
        if (static_cast<unsigned char>(c) < 0x20) {
          static constexpr char digits[] = "0123456789abcdef";
          out += "\\u00";
          out += digits[c >> 4];
          out += digits[c & 15];
        } else {
          out += c;
        }
    }
  }
  out += '"';
}

void write(std::string& out, const Value& value) {
  if (value.isNone()) {
    out += "null";
  } else if (value.isBool()) {
    out += value.truth() ? "true" : "false";
  } else if (value.isNumber()) {
    // JSON has no NaN or infinity, so both are written as null, though `text()` gives them as
    // words.
    out += std::isfinite(value.number()) ? numberText(value.number()) : "null";
  } else if (value.isText()) {
    writeText(out, value.string());
  } else if (value.isList()) {
    out += '[';
    for (const auto& element : value.list()) {
      // Comparing addresses finds the first element without a counter.
      if (&element != &value.list().front()) out += ',';
      write(out, element);
    }
    out += ']';
  } else {
    out += '{';
    bool first = true;
    for (const auto& [name, member] : value.object()) {
      if (!first) out += ',';
      first = false;
      writeText(out, name);
      out += ':';
      write(out, member);
    }
    out += '}';
  }
}

}  // namespace

Value::Value(const Value&) = default;
Value::Value(Value&&) noexcept = default;
Value& Value::operator=(const Value&) = default;
Value& Value::operator=(Value&&) noexcept = default;
Value::~Value() = default;

bool Value::operator==(const Value& other) const { return data_ == other.data_; }

// Text that is no number, such as "abc" or "", gives the other value, as do lists, objects and
// none.
double Value::number(double otherwise) const {
  if (isNumber()) return std::get<double>(data_);
  if (isBool()) return std::get<bool>(data_) ? 1 : 0;
  if (isText()) return parseNumber(string()).value_or(otherwise);
  return otherwise;
}

int64_t Value::integer(int64_t otherwise) const {
  // NaN marks what cannot be converted, so a real 0 is not taken for a failure.
  const double value = number(std::numeric_limits<double>::quiet_NaN());
  if (std::isnan(value)) return otherwise;
  // Just below 2^63, about 9.22e18, because casting a double outside the range of int64_t is
  // undefined. "12.9" becomes 12.
  constexpr double limit = 9.2e18;
  return static_cast<int64_t>(std::clamp(value, -limit, limit));
}

std::string Value::text(std::string_view otherwise) const {
  if (isText()) return string();
  if (isNumber()) return numberText(std::get<double>(data_));
  if (isBool()) return std::get<bool>(data_) ? "true" : "false";
  return std::string(otherwise);
}

// Text is compared literally, not as a number: "0.0" is true. Lists and objects are true even when
// empty, and NaN is false.
bool Value::truth(bool otherwise) const {
  if (isNone()) return otherwise;
  if (isText()) return !string().empty() && string() != "0" && string() != "false";
  if (isList() || isObject()) return true;
  const double value = number();
  return value != 0 && !std::isnan(value);
}

const std::string& Value::string() const { return isText() ? std::get<std::string>(data_) : noText; }

// Values of one kind are compared exactly, so "12" and "12.0" differ while 12 equals both. Across
// kinds both sides are read as numbers: true equals "1". Text that is no number becomes NaN, which
// equals nothing.
bool Value::same(const Value& other) const {
  if (data_.index() == other.data_.index()) return data_ == other.data_;
  const bool simple = (isNumber() || isText() || isBool()) && (other.isNumber() || other.isText() || other.isBool());
  if (!simple) return false;
  constexpr double nan = std::numeric_limits<double>::quiet_NaN();
  return number(nan) == other.number(nan);
}

// Searches in member order and the first match wins. The reference points into this value, or to
// the shared empty one, so changing the object can invalidate it.
const Value& Value::operator[](std::string_view member) const {
  for (const auto& [name, value] : object()) {
    if (name == member) return value;
  }
  return none;
}

// The int overload casts its index, so -1 becomes a huge number and gives none here.
const Value& Value::operator[](size_t index) const { return index < list().size() ? list()[index] : none; }

bool Value::has(std::string_view member) const {
  return std::any_of(object().begin(), object().end(), [&](const auto& entry) { return entry.first == member; });
}

size_t Value::size() const { return isList() ? list().size() : object().size(); }

const Value::List& Value::list() const { return isList() ? std::get<List>(data_) : noList; }

const Value::Object& Value::object() const { return isObject() ? std::get<Object>(data_) : noObject; }

// Content of another kind is dropped, not converted.
Value::List& Value::makeList() {
  if (!isList()) data_ = List();
  return std::get<List>(data_);
}

Value::Object& Value::makeObject() {
  if (!isObject()) data_ = Object();
  return std::get<Object>(data_);
}

// An existing member is replaced where it stands, which keeps the order; a new one goes to the
// end. Adding further members may move the storage and invalidate the returned reference. `value`
// is passed as its own copy, so it survives even if makeObject discards the content it was taken
// from.
Value& Value::set(std::string_view member, Value value) {
  auto& members = makeObject();
  for (auto& [name, old] : members) {
    if (name == member) return old = std::move(value);
  }
  return members.emplace_back(std::string(member), std::move(value)).second;
}

std::string writeJson(const Value& value) {
  std::string out;
  write(out, value);
  return out;
}

// Negative zero also gives "0".
std::string numberText(double value) {
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
  if (value == 0) return "0";
  char buffer[400];
  const double size = std::abs(value);
  // Whole numbers below 1e15 fit int64_t exactly, so they need no floating-point formatting.
  if (size < 1e15 && value == std::trunc(value)) return std::to_string(static_cast<int64_t>(value));
  // Plain digits from 1e-6 up to 1e21, an exponent outside: 0.000001 stays "0.000001", while 1e21
  // becomes "1e+21". Without a precision, to_chars picks the fewest digits that read back as the
  // same number.
  const auto style = size >= 1e21 || size < 1e-6 ? std::chars_format::scientific : std::chars_format::fixed;
  const auto end = std::to_chars(buffer, buffer + sizeof buffer, value, style).ptr;
  std::string text(buffer, end);
  // "1e-07" is written "1e-7".
  if (const auto e = text.find('e'); e != std::string::npos && text.size() > e + 2) {
    while (text.size() > e + 3 && text[e + 2] == '0') text.erase(e + 2, 1);
  }
  return text;
}

std::optional<double> parseNumber(std::string_view text) {
  while (!text.empty() && std::isspace(static_cast<unsigned char>(text.front()))) text.remove_prefix(1);
  while (!text.empty() && std::isspace(static_cast<unsigned char>(text.back()))) text.remove_suffix(1);
  // from_chars does not know the "0x" prefix, so it is skipped by hand. "0x" alone, a stray
  // character or more than 64 bits gives nothing.
  if (text.starts_with("0x") || text.starts_with("0X")) {
    uint64_t value = 0;
    const auto [end, error] = std::from_chars(text.data() + 2, text.data() + text.size(), value, 16);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return static_cast<double>(value);
  }
  if (text.starts_with('+')) text.remove_prefix(1);
  // from_chars would accept "inf" and "nan"; refusing a letter at the end keeps them out.
  if (text.empty() || std::isalpha(static_cast<unsigned char>(text.back()))) return std::nullopt;
  double value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  // The whole text must be used up, so "12 3" gives nothing, and neither does "1e999", which is
  // out of range.
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return value;
}

// Values already in range take the short way. NaN fails that test too and ends as 0.
uint32_t toUint32(double value) {
  if (value >= 0 && value < 4294967296.0) return static_cast<uint32_t>(value);
  if (!std::isfinite(value)) return 0;
  // fmod keeps the sign of its first argument, so a negative rest is lifted by 2^32: -1 becomes
  // 4294967295, and 4294967297 becomes 1. The cast is defined only after this.
  double wrapped = std::fmod(std::trunc(value), 4294967296.0);
  if (wrapped < 0) wrapped += 4294967296.0;
  return static_cast<uint32_t>(wrapped);
}

}  // namespace karvo
