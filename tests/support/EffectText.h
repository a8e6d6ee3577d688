#pragma once

#include <sstream>
#include <string>

namespace karvo {

// The text of an effect file with one emitter, from a short form: "emit_time=30 emit_volumn=0:3 particle
// life_time=40 color_alpha=0:255,40:0 Gravity strength=0:1 dir=0:0/-1/0". Values with a colon are keys. What
// follows "particle" or the type of an affector belongs to it.
inline std::string emitterText(const std::string& shortForm) {
  std::istringstream words(shortForm);
  std::string node, particle, affectors;
  std::string* into = &node;
  for (std::string word; words >> word;) {
    const auto equals = word.find('=');
    if (equals == word.npos) {
      if (into == &affectors) affectors += "</affector>";
      into = word == "particle" ? &particle : &affectors;
      if (into == &affectors) affectors += "<affector type=\"" + word + "\">";
      continue;
    }
    const auto name = word.substr(0, equals), value = word.substr(equals + 1);
    if (value.find(':') == value.npos) {
      *into += "<" + name + " value=\"" + value + "\"/>";
      continue;
    }
    *into += "<" + name + ">";
    std::istringstream keys(value);
    for (std::string key; std::getline(keys, key, ',');) {
      const auto colon = key.find(':');
      *into += "<key key_frame=\"" + key.substr(0, colon) + "\" ";
      std::istringstream numbers(key.substr(colon + 1));
      std::string x, y, z;
      std::getline(numbers, x, '/');
      if (std::getline(numbers, y, '/') && std::getline(numbers, z, '/')) {
        *into += "x=\"" + x + "\" y=\"" + y + "\" z=\"" + z + "\"/>";
      } else {
        *into += "key_data=\"" + x + "\"/>";
      }
    }
    *into += "</" + name + ">";
  }
  if (into == &affectors) affectors += "</affector>";
  return "<node type=\"node_emitter\" name=\"e\">" + node + "<particle>" + particle + "</particle><affectors>" +
         affectors + "</affectors></node>";
}

inline std::string effectText(std::initializer_list<std::string> emitters, double scale = 1,
                              const std::string& delays = "") {
  auto text = "<effect><global_scale value=\"" + std::to_string(scale) + "\"/></effect><emitters " + delays + ">";
  for (const auto& emitter : emitters) text += emitterText(emitter);
  return text + "</emitters>";
}

}  // namespace karvo
