#pragma once

#include <functional>

#include "content/program/Formula.h"
#include "system/Xml.h"

namespace karvo {

// XML that is written once for many cases. In attributes and texts {formulas} become their values, and
//   <let a="w / 2"/>              names a formula for what follows
//   <for i="1..5">…</for>         repeats its content for each value
//   <if test="w > 100">…</if>     keeps its content or drops it
//
// `special` may take over an element: it adds what it likes to the target and returns true.
using SpecialElement = std::function<bool(const XmlNode& source, XmlNode& target, const Scope& scope)>;

void expandChildren(const XmlNode& source, XmlNode& target, Scope& scope, const SpecialElement& special = nullptr);

}  // namespace karvo
