#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace karvo {

// A piece of JSON: what tables, settings and generic messages hold. Objects keep member order.
// Reading what is not there gives a Value that is none, never an error.
class Value {
 public:
  using List = std::vector<Value>;
  using Member = std::pair<std::string, Value>;
  using Object = std::vector<Member>;

  Value() = default;
  // Copied and destroyed in one place: to compile these anew in each file that knows a Value takes minutes in all.
  Value(const Value&);
  Value(Value&&) noexcept;
  Value& operator=(const Value&);
  Value& operator=(Value&&) noexcept;
  ~Value();
  Value(std::nullptr_t) {}
  Value(bool value) : data_(value) {}
  Value(double value) : data_(value) {}
  template <class Number, std::enable_if_t<std::is_arithmetic_v<Number>, int> = 0>
  Value(Number value) : data_(static_cast<double>(value)) {}
  Value(const char* value) : data_(std::string(value)) {}
  Value(std::string_view value) : data_(std::string(value)) {}
  Value(std::string value) : data_(std::move(value)) {}
  Value(List value) : data_(std::move(value)) {}
  Value(Object value) : data_(std::move(value)) {}

  bool isNone() const { return std::holds_alternative<std::monostate>(data_); }
  bool isBool() const { return std::holds_alternative<bool>(data_); }
  bool isNumber() const { return std::holds_alternative<double>(data_); }
  bool isText() const { return std::holds_alternative<std::string>(data_); }
  bool isList() const { return std::holds_alternative<List>(data_); }
  bool isObject() const { return std::holds_alternative<Object>(data_); }
  explicit operator bool() const { return !isNone(); }

  // Conversions as loosely typed data needs them: "12" reads as 12, true as 1, 12 as "12".
  // What cannot be converted gives the other value.
  double number(double otherwise = 0) const;
  int64_t integer(int64_t otherwise = 0) const;  // truncated, clamped to the range
  std::string text(std::string_view otherwise = {}) const;
  bool truth(bool otherwise = false) const;  // 0, "", "0" and "false" are false
  // The text itself where the value is one, else "". Costs no copy.
  const std::string& string() const;

  // Equal as loosely typed data: 12 equals "12".
  bool same(const Value& other) const;
  bool operator==(const Value& other) const;

  const Value& operator[](std::string_view member) const;
  const Value& operator[](const char* member) const { return (*this)[std::string_view(member)]; }
  const Value& operator[](size_t index) const;
  const Value& operator[](int index) const { return (*this)[static_cast<size_t>(index)]; }
  bool has(std::string_view member) const;
  size_t size() const;  // of a list or an object, else 0

  const List& list() const;      // empty where the value is no list
  const Object& object() const;  // empty where the value is no object
  List& makeList();              // becomes a list where it is none
  Object& makeObject();
  Value& set(std::string_view member, Value value);  // returns the stored value
  void push(Value value) { makeList().push_back(std::move(value)); }

 private:
  std::variant<std::monostate, bool, double, std::string, List, Object> data_;
};

std::string writeJson(const Value& value);

// The shortest text that reads back as the same number: "12", "0.5", "1e+21".
std::string numberText(double value);
// Reads a whole text as a number; nothing where it is none.
std::optional<double> parseNumber(std::string_view text);
// Wraps into 32 bits as the servers do; what is not finite gives 0.
uint32_t toUint32(double value);

}  // namespace karvo
