#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/Value.h"

namespace karvo {

// Names and what they stand for; what is not here is looked up outside.
class Scope {
 public:
  explicit Scope(const Scope* outer = nullptr) : outer_(outer) {}

  void set(std::string name, Value value);
  // Numbers are taken as numbers, anything else as text.
  void setText(std::string name, std::string_view text) { set(std::move(name), typed(text)); }
  const Value* find(std::string_view name) const;

  static Value typed(std::string_view text);

 private:
  const Scope* outer_;
  std::vector<std::pair<std::string, Value>> names_;
};

// Sums over names, numbers and 'texts' in the usual notation, with `a ? b : c`. Angles are degrees;
// mix(colour, colour, share) and random(seed) help drawings. Throws std::runtime_error.
Value evaluate(std::string_view formula, const Scope& scope);

// The text with every {formula} replaced by its value.
std::string fill(std::string_view text, const Scope& scope);

// "1..4" gives 1, 2, 3, 4; "a|b" gives a, b; anything else itself.
std::vector<Value> spread(std::string_view text);

}  // namespace karvo
