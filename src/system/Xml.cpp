/*
 * Reads XML text with pugixml into a tree of XmlNode that code may change, and writes such a tree
 * back to text. parse() loads the text and convert() copies it node by node, so the pugixml
 * document can go as soon as that is done. Children are held by shared pointers: child(), all()
 * and find() hand out nodes of the tree itself, so a change to one shows in the tree, while
 * clone() gives a separate copy.
 */
#include "system/Xml.h"

#include <pugixml.hpp>
#include <sstream>

#include "base/Value.h"

namespace karvo {

namespace {

// get() returns a reference, so the text for a missing attribute has to outlive the call.
const std::string noText;
constexpr int deepest = 100;
constexpr int mostElements = 100'000;
constexpr size_t mostAttributes = 256;

// Null once a limit is passed.
Xml convert(const pugi::xml_node& source, int depth, int& left) {
  // The document enters at depth 0 and its root element at depth 1, so 100 nested elements pass
  // and the 101st gives null. `left` is one count shared by the whole tree, not one for each
  // branch.
  if (depth > deepest || --left < 0) return nullptr;
  auto node = std::make_shared<XmlNode>(source.name());
  for (const auto& attribute : source.attributes()) {
    if (node->attributes.size() == mostAttributes) return nullptr;
    node->attributes.emplace_back(attribute.name(), attribute.value());
  }
  for (const auto& inner : source.children()) {
    if (inner.type() == pugi::node_element) {
      auto child = convert(inner, depth + 1, left);
      if (!child) return nullptr;
      node->children.push_back(std::move(child));
    } else if (inner.type() == pugi::node_pcdata || inner.type() == pugi::node_cdata) {
      // Text before and after a child is joined, and write() puts it ahead of all children: x,
      // child, y comes back as xy, child.
      node->text += inner.value();
    }
  }
  return node;
}

Xml parse(std::string_view text, unsigned options) {
  pugi::xml_document document;
  if (!document.load_buffer(text.data(), text.size(), options)) return nullptr;
  int left = mostElements;
  return convert(document, 0, left);
}

void escape(std::string& out, std::string_view text) {
  for (const char c : text) {
    switch (c) {
      case '<':
        out += "&lt;";
        break;
      case '>':
        out += "&gt;";
        break;
      case '&':
        out += "&amp;";
        break;
      case '"':
        out += "&quot;";
        break;
      default:
        out += c;
    }
  }
}

void write(std::string& out, const XmlNode& node) {
  // A node without a name, such as the result of parseXmlFragments(), writes only what it holds.
  if (!node.name.empty()) {
    out += '<' + node.name;
    for (const auto& [name, value] : node.attributes) {
      out += ' ' + name + "=\"";
      escape(out, value);
      out += '"';
    }
    if (node.children.empty() && node.text.empty()) {
      out += "/>";
      return;
    }
    out += '>';
  }
  escape(out, node.text);
  for (const auto& child : node.children) write(out, *child);
  if (!node.name.empty()) out += "</" + node.name + '>';
}

}  // namespace

bool XmlNode::has(std::string_view attribute) const {
  return std::any_of(attributes.begin(), attributes.end(), [&](const auto& entry) { return entry.first == attribute; });
}

const std::string& XmlNode::get(std::string_view attribute) const {
  for (const auto& [key, value] : attributes) {
    if (key == attribute) return value;
  }
  return noText;
}

double XmlNode::number(std::string_view attribute, double otherwise) const {
  return parseNumber(get(attribute)).value_or(otherwise);
}

void XmlNode::set(std::string_view attribute, std::string value) {
  for (auto& [key, old] : attributes) {
    if (key == attribute) {
      old = std::move(value);
      return;
    }
  }
  attributes.emplace_back(std::string(attribute), std::move(value));
}

void XmlNode::erase(std::string_view attribute) {
  // Takes out every entry of that name, while get() and set() stop at the first.
  std::erase_if(attributes, [&](const auto& entry) { return entry.first == attribute; });
}

Xml XmlNode::child(std::string_view childName) const {
  for (const auto& node : children) {
    if (node->name == childName) return node;
  }
  return nullptr;
}

std::vector<Xml> XmlNode::all(std::string_view childName) const {
  std::vector<Xml> found;
  for (const auto& node : children) {
    if (node->name == childName) found.push_back(node);
  }
  return found;
}

Xml XmlNode::find(std::string_view attribute, std::string_view value) const {
  for (const auto& node : children) {
    // has() comes first because get() gives "" for a missing attribute too, which would match a
    // search for "".
    if (node->has(attribute) && node->get(attribute) == value) return node;
    if (auto deeper = node->find(attribute, value)) return deeper;
  }
  return nullptr;
}

Xml XmlNode::clone() const {
  auto copy = std::make_shared<XmlNode>(name);
  copy->attributes = attributes;
  copy->text = text;
  copy->children.reserve(children.size());
  for (const auto& node : children) copy->children.push_back(node->clone());
  return copy;
}

Xml parseXml(std::string_view text) {
  auto document = parse(text, pugi::parse_default);
  // convert() keeps only elements as children, so a comment beside the root does not count as a
  // second one.
  return document && document->children.size() == 1 ? document->children.front() : nullptr;
}

Xml parseXmlFragments(std::string_view text) { return parse(text, pugi::parse_default | pugi::parse_fragment); }

std::string writeXml(const XmlNode& node) {
  std::string out;
  write(out, node);
  return out;
}

}  // namespace karvo
