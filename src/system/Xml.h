#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace karvo {

class XmlNode;
using Xml = std::shared_ptr<XmlNode>;

// An element that code may change: screens copy templates into their layouts before building.
class XmlNode {
 public:
  explicit XmlNode(std::string elementName = {}) : name(std::move(elementName)) {}

  std::string name;  // with its prefix, where it has one
  std::vector<std::pair<std::string, std::string>> attributes;
  std::vector<Xml> children;
  std::string text;  // all text directly inside, joined

  bool has(std::string_view attribute) const;
  // "" where it is missing.
  const std::string& get(std::string_view attribute) const;
  double number(std::string_view attribute, double otherwise = 0) const;
  void set(std::string_view attribute, std::string value);
  void erase(std::string_view attribute);

  Xml child(std::string_view childName) const;  // the first one, or null
  std::vector<Xml> all(std::string_view childName) const;
  // The first element below, at any depth, whose attribute has the value; or null.
  Xml find(std::string_view attribute, std::string_view value) const;
  Xml clone() const;
};

// Null for a text that is not well-formed, deeper than 100 elements or larger than 100,000 of them.
Xml parseXml(std::string_view text);
// Several roots side by side, as effect files have them: the result is an element without a name
// that holds them, or null.
Xml parseXmlFragments(std::string_view text);
std::string writeXml(const XmlNode& node);

}  // namespace karvo
