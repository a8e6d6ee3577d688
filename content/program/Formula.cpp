/*
 * Computes a formula while reading it, with no tree in between. evaluate() sets a Parser on the
 * text, and whole() goes down from choice() to single(), each step reading its operands with a
 * tighter one and moving the shared position at_ forward. Names are looked up in the Scope and
 * then in the scopes around it. fill() sends what stands between braces through evaluate(), while
 * spread() and Scope::typed() turn plain text into values without it.
 */
#include "content/program/Formula.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>

namespace karvo {

namespace {

constexpr double degree = std::numbers::pi / 180;

// The same seed gives the same number again, so a drawing can be repeated. Taking off the floor
// brings negative waves into range too: -0.25 becomes 0.75.
double randomOf(double seed) {
  const double wave = std::sin(seed * 12.9898 + 4.1414) * 43758.5453;
  return wave - std::floor(wave);
}

int hexPair(const std::string& text, size_t at) { return std::stoi(text.substr(at, 2), nullptr, 16); }

// Each channel is mixed by itself: "#000000" and "#FF8000" at 0.5 give 127.5, 64 and 0, written as
// #804000. A share outside 0 to 1 can leave the range of a byte, hence the clamp.
std::string mix(const std::string& a, const std::string& b, double share) {
  if (a.size() != 7 || b.size() != 7) throw std::runtime_error("mix takes colours such as #23282B");
  std::string out = "#";
  for (const size_t at : {1, 3, 5}) {
    const double value = hexPair(a, at) * (1 - share) + hexPair(b, at) * share;
    out += fmt::format("{:02X}", std::clamp(static_cast<int>(std::lround(value)), 0, 255));
  }
  return out;
}

// Name and number of arguments together choose a function. `call` reads its arguments by index
// without a check, so `arguments` must cover the highest index used, and Parser::call() compares
// it first.
struct Function {
  std::string_view name;
  size_t arguments;
  Value (*call)(const std::vector<Value>&);
};

const Function functions[] = {
    {"round", 1, [](const std::vector<Value>& a) { return Value(std::round(a[0].number())); }},
    {"floor", 1, [](const std::vector<Value>& a) { return Value(std::floor(a[0].number())); }},
    {"ceil", 1, [](const std::vector<Value>& a) { return Value(std::ceil(a[0].number())); }},
    {"abs", 1, [](const std::vector<Value>& a) { return Value(std::abs(a[0].number())); }},
    {"sqrt", 1, [](const std::vector<Value>& a) { return Value(std::sqrt(a[0].number())); }},
    {"sin", 1, [](const std::vector<Value>& a) { return Value(std::sin(a[0].number() * degree)); }},
    {"cos", 1, [](const std::vector<Value>& a) { return Value(std::cos(a[0].number() * degree)); }},
    {"random", 1, [](const std::vector<Value>& a) { return Value(randomOf(a[0].number())); }},
    {"min", 2, [](const std::vector<Value>& a) { return Value(std::min(a[0].number(), a[1].number())); }},
    {"max", 2, [](const std::vector<Value>& a) { return Value(std::max(a[0].number(), a[1].number())); }},
    // To the nearest multiple, as prices are written.
    {"near", 2,
     [](const std::vector<Value>& a) { return Value(std::round(a[0].number() / a[1].number()) * a[1].number()); }},
    {"upper", 1,
     [](const std::vector<Value>& a) {
       std::string text = a[0].text();
       for (char& c : text) c = static_cast<char>(std::toupper(static_cast<unsigned char>(c)));
       return Value(text);
     }},
    {"mix", 3, [](const std::vector<Value>& a) { return Value(mix(a[0].text(), a[1].text(), a[2].number())); }},
};

// Keeps only a view of the formula and a reference to the scope, so both must outlive it. at_ does
// not go back: one Parser reads one formula.
class Parser {
 public:
  Parser(std::string_view text, const Scope& scope) : text_(text), scope_(scope) {}

  Value whole() {
    Value value = choice();
    if (skipBlanks(); at_ < text_.size()) fail("more than a formula");
    return value;
  }

 private:
  [[noreturn]] void fail(std::string_view why) const {
    throw std::runtime_error(fmt::format("\"{}\": {}", text_, why));
  }
  void skipBlanks() {
    while (at_ < text_.size() && std::isspace(static_cast<unsigned char>(text_[at_]))) ++at_;
  }
  // Compares only the beginning of what is left, so a sign that starts a longer one must be tried
  // after it. Blanks are passed even when the sign does not match.
  bool take(std::string_view sign) {
    skipBlanks();
    if (text_.substr(at_, sign.size()) != sign) return false;
    at_ += sign.size();
    return true;
  }
  void expect(std::string_view sign) {
    if (!take(sign)) fail(fmt::format("'{}' is missing", sign));
  }

  // Both branches are computed, as reading and computing are one: an unknown name fails even in
  // the branch that is not chosen.
  Value choice() {
    Value value = either();
    if (!take("?")) return value;
    Value yes = choice();
    expect(":");
    Value no = choice();
    return value.truth() ? yes : no;
  }
  Value either() {
    Value value = both();
    while (take("||")) {
      // Read before the test, because `||` would skip it when the left side is true and at_ would
      // stay in front of the unread operand.
      const Value other = both();
      value = value.truth() || other.truth();
    }
    return value;
  }
  Value both() {
    Value value = comparison();
    while (take("&&")) {
      const Value other = comparison();
      value = value.truth() && other.truth();
    }
    return value;
  }
  // `<=` comes before `<`, which would match its first half and leave the `=` to sum().
  // Comparisons do not chain: in `1 < 2 < 3` the second `<` is left over, and whole() refuses it.
  Value comparison() {
    Value value = sum();
    if (take("==")) return value.same(sum());
    if (take("!=")) return !value.same(sum());
    if (take("<=")) return value.number() <= sum().number();
    if (take(">=")) return value.number() >= sum().number();
    if (take("<")) return value.number() < sum().number();
    if (take(">")) return value.number() > sum().number();
    return value;
  }
  // One text among the two operands makes `+` join them. It works from left to right, so `1 + 2 +
  // 'a'` adds the numbers before it joins.
  Value sum() {
    Value value = product();
    while (true) {
      if (take("+")) {
        const Value other = product();
        value = value.isText() || other.isText() ? Value(value.text() + other.text())
                                                 : Value(value.number() + other.number());
      } else if (take("-")) {
        value = value.number() - product().number();
      } else {
        return value;
      }
    }
  }
  Value product() {
    Value value = power();
    while (true) {
      if (take("*")) {
        value = value.number() * power().number();
      } else if (take("/")) {
        value = value.number() / power().number();
      } else if (take("%")) {
        value = std::fmod(value.number(), power().number());
      } else {
        return value;
      }
    }
  }
  // Calls itself for the right side, so `2 ^ 3 ^ 2` is 2 ^ 9 = 512. A leading minus is read by
  // single() and binds tighter: `-2 ^ 2` is 4.
  Value power() {
    Value value = single();
    return take("^") ? Value(std::pow(value.number(), power().number())) : value;
  }
  Value single() {
    skipBlanks();
    if (take("-")) return -single().number();
    if (take("!")) return !single().truth();
    if (take("(")) {
      Value value = choice();
      expect(")");
      return value;
    }
    if (take("'")) {
      const size_t end = text_.find('\'', at_);
      if (end == std::string_view::npos) fail("a text has no end");
      const auto found = text_.substr(at_, end - at_);
      at_ = end + 1;
      return found;
    }
    const auto isPart = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '.'; };
    const size_t start = at_;
    while (at_ < text_.size() && isPart(text_[at_])) ++at_;
    const auto word = text_.substr(start, at_ - start);
    if (word.empty()) fail("something is missing");
    // What reads as a number is never looked up as a name, and a word before a bracket is a
    // function even if the scope knows it too.
    if (const auto number = parseNumber(word)) return *number;
    if (take("(")) return call(word);
    if (const Value* value = scope_.find(word)) return *value;
    fail(fmt::format("'{}' is unknown", word));
  }
  Value call(std::string_view name) {
    std::vector<Value> arguments;
    while (!take(")")) {
      if (!arguments.empty()) expect(",");
      arguments.push_back(choice());
    }
    for (const auto& function : functions) {
      if (function.name == name && function.arguments == arguments.size()) return function.call(arguments);
    }
    fail(fmt::format("there is no {} of {}", name, arguments.size()));
  }

  std::string_view text_;
  const Scope& scope_;
  size_t at_ = 0;
};

}  // namespace

void Scope::set(std::string name, Value value) {
  for (auto& [known, old] : names_) {
    if (known == name) {
      old = std::move(value);
      return;
    }
  }
  names_.emplace_back(std::move(name), std::move(value));
}

// The pointer leads into names_, so setting a new name later may leave it dangling.
const Value* Scope::find(std::string_view name) const {
  for (const auto& [known, value] : names_) {
    if (known == name) return &value;
  }
  return outer_ ? outer_->find(name) : nullptr;
}

Value Scope::typed(std::string_view text) {
  // Not "1E4020", which is a colour.
  const bool isPlain = text.find_first_not_of("0123456789.-") == std::string_view::npos;
  const auto number = isPlain ? parseNumber(text) : std::nullopt;
  return number ? Value(*number) : Value(text);
}

Value evaluate(std::string_view formula, const Scope& scope) { return Parser(formula, scope).whole(); }

// Goes on behind the closing brace, so braces within a value are not filled again. The first
// closing brace ends the formula, even inside a quoted text. Numbers are rounded: 1.23456 becomes
// 1.235.
std::string fill(std::string_view text, const Scope& scope) {
  std::string out;
  while (true) {
    const size_t open = text.find('{');
    out += text.substr(0, open);
    if (open == std::string_view::npos) return out;
    const size_t close = text.find('}', open);
    if (close == std::string_view::npos) throw std::runtime_error(fmt::format("\"{}\": no closing brace", text));
    const Value value = evaluate(text.substr(open + 1, close - open - 1), scope);
    // Drawings need no more than hundredths, and short numbers keep them readable.
    out += value.isNumber() ? numberText(std::round(value.number() * 1000) / 1000) : value.text();
    text.remove_prefix(close + 1);
  }
}

std::vector<Value> spread(std::string_view text) {
  std::vector<Value> values;
  if (const size_t dots = text.find(".."); dots != std::string_view::npos) {
    const auto first = parseNumber(text.substr(0, dots));
    const auto last = parseNumber(text.substr(dots + 2));
    // If either side is no number, the dots are plain text and the bars below decide. Steps are of
    // 1 from the first number: "0.5..3" gives 0.5, 1.5 and 2.5, and "4..1" gives an empty list.
    if (first && last) {
      for (double n = *first; n <= *last; ++n) values.emplace_back(n);
      return values;
    }
  }
  while (true) {
    const size_t bar = text.find('|');
    values.push_back(Scope::typed(text.substr(0, bar)));
    if (bar == std::string_view::npos) return values;
    text.remove_prefix(bar + 1);
  }
}

}  // namespace karvo
