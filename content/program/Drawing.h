#pragma once

#include <filesystem>
#include <map>
#include <string>

#include "content/program/Formula.h"
#include "system/Image.h"
#include "system/Xml.h"

namespace karvo {

// The SVG sources, and the step that turns one of them into many pictures. They are templates
// (Template.h) and hold besides SVG:
//   <param a="1" b="x"/>          what the drawing can be told, and what it takes otherwise
//   <draw name="panel" x="4" w="{w}"/>        another drawing, with its own params
//   <icon name="tank" x="0" y="0" size="40"/> an icon of the collection, in `fill`
//   <flag code="de" w="48" h="32"/>           a country's flag
//   <picture file="photos/a.png" x="0" y="0" w="100" h="50"/>
// {id} differs in every drawing, for gradients.
class Drawings {
 public:
  Drawings(std::filesystem::path folder, std::filesystem::path packages);

  // Plain SVG; throws std::runtime_error with the drawing's name.
  std::string svg(const std::string& name, const Scope& params);

 private:
  Xml load(const std::string& name);
  void draw(const std::string& name, const Scope& params, XmlNode& target);
  bool expandSpecial(const XmlNode& source, XmlNode& target, const Scope& scope);
  void addDrawing(const XmlNode& source, XmlNode& target, const Scope& scope);
  void addIcon(const XmlNode& source, XmlNode& target, const Scope& scope);
  void addFlag(const XmlNode& source, XmlNode& target, const Scope& scope);
  void addPicture(const XmlNode& source, XmlNode& target, const Scope& scope);

  std::filesystem::path folder_;
  std::filesystem::path packages_;
  Scope colours_;
  Value icons_;
  std::map<std::string, Xml> sources_;
  int depth_ = 0;
  int count_ = 0;
};

// Draws SVG with `scale` pixels a unit. The size is the root's width and height.
Image rasterise(const std::string& svg, double scale);

}  // namespace karvo
