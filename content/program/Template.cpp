/*
 * Copies an XML tree while carrying out let, for and if, which leave no element of their own. It
 * walks the children in order and calls itself for nested content, with scopes that point to the
 * enclosing one.
 */
#include "content/program/Template.h"

namespace karvo {

void expandChildren(const XmlNode& source, XmlNode& target, Scope& scope, const SpecialElement& special) {
  for (const auto& child : source.children) {
    if (child->name == "let") {
      // Set in the scope of the parent, so it holds for later siblings and their content and ends
      // with the parent.
      for (const auto& [name, formula] : child->attributes) scope.set(name, evaluate(formula, scope));
    } else if (child->name == "for") {
      const auto& [name, values] = child->attributes.at(0);
      // Filled before it is spread, so bounds may be formulas.
      for (auto& value : spread(fill(values, scope))) {
        Scope inner(&scope);
        inner.set(name, std::move(value));
        expandChildren(*child, target, inner, special);
      }
    } else if (child->name == "if") {
      Scope inner(&scope);
      if (evaluate(child->get("test"), scope).truth()) expandChildren(*child, target, inner, special);
    } else if (!special || !special(*child, target, scope)) {
      auto copy = std::make_shared<XmlNode>(child->name);
      for (const auto& [name, value] : child->attributes) copy->set(name, fill(value, scope));
      if (child->text.find_first_not_of(" \t\r\n") != std::string::npos) copy->text = fill(child->text, scope);
      Scope inner(&scope);
      expandChildren(*child, *copy, inner, special);
      target.children.push_back(std::move(copy));
    }
  }
}

}  // namespace karvo
