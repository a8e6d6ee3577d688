/*
 * Turns short effect descriptions and folders of frames into the files that effects are made of.
 * The atlases come first, because they yield the set of picture names against which each effect's
 * textures are checked. Every effect is then expanded as a template and written out in full:
 * tables list the elements of emitters, particles and affectors, and what the short form leaves
 * out gets its default. A mistake in a source stops the run with an exception that gathers the
 * file, the emitter and the element on its way up.
 */
#include "content/program/Effects.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <set>
#include <span>
#include <sstream>
#include <stdexcept>

#include "content/program/Atlas.h"
#include "content/program/Template.h"
#include "content/program/Textures.h"
#include "system/Files.h"

namespace karvo {

namespace {

namespace fs = std::filesystem;

// How a value is written: one number, a word from a list, a picture's name, numbers by frame, or
// X,Y,Z triples by frame.
enum class Kind { Plain, Choice, Texture, Keyed, Vector };

// One element of the long form. For all but a choice, the last field is the text used when the
// source has no such attribute, and it is read just as a given one would be.
struct Element {
  std::string_view name;
  Kind kind = Kind::Plain;
  std::string_view otherwise = "0";  // of a choice: all there are, the usual one first
};

// The order here is the order in the output, and the names are written as they stand, emit_volumn
// included. An attribute that is not listed is refused.
constexpr Element emitterElements[] = {
    {"type", Kind::Choice, "Point Sphere Disc"},
    {"outer_x", Kind::Keyed},
    {"outer_y", Kind::Keyed},
    {"outer_z", Kind::Keyed},
    {"inner", Kind::Keyed},
    {"rotate_x", Kind::Keyed},
    {"rotate_y", Kind::Keyed},
    {"rotate_z", Kind::Keyed},
    {"translate_x", Kind::Keyed},
    {"translate_y", Kind::Keyed},
    {"translate_z", Kind::Keyed},
    {"emit_time"},
    {"emit_start_time"},
    {"emit_volumn", Kind::Keyed},
    {"emit_volumn_random"},
    {"emit_interval"},
    {"emit_interval_random"},
    {"emit_speed_all", Kind::Keyed},
    {"emit_speed_all_random"},
    {"emit_speed_specified", Kind::Keyed},
    {"emit_speed_specified_angle", Kind::Keyed},
    {"emit_specified_dir", Kind::Vector},
    {"emit_specified_random"},
    {"follow_translate", Kind::Plain, "1"},
    {"follow_rotate", Kind::Plain, "1"},
    {"particle_die_when_emitter_die", Kind::Plain, "1"},
    {"billboard", Kind::Plain, "1"},
    {"particle_toward_target", Kind::Plain, "1"},
};

// The short forms color, base_size and scale are missing here on purpose of the order of work:
// they are split into these names before the table is applied.
constexpr Element particleElements[] = {
    {"type", Kind::Choice, "Billboard Free Directional Directional_Free"},
    {"blend_type", Kind::Choice, "Alpha Addition Screen Multiply Normal Erase"},
    {"texture", Kind::Texture},
    {"pivot_x"},
    {"pivot_y"},
    {"life_time"},
    {"life_time_random"},
    {"color_red", Kind::Keyed, "255"},
    {"color_green", Kind::Keyed, "255"},
    {"color_blue", Kind::Keyed, "255"},
    {"color_alpha", Kind::Keyed, "255"},
    {"base_size_x", Kind::Keyed, "1"},
    {"base_size_y", Kind::Keyed, "1"},
    {"base_size_random"},
    {"scale_x", Kind::Keyed, "1"},
    {"scale_y", Kind::Keyed, "1"},
    {"scale_random"},
    {"keep_x_samewith_y_when_random", Kind::Plain, "1"},
    {"base_angle_x"},
    {"base_angle_y"},
    {"base_angle_z"},
    {"base_angle_x_random"},
    {"base_angle_y_random"},
    {"base_angle_z_random"},
    {"rotate_x", Kind::Keyed},
    {"rotate_y", Kind::Keyed},
    {"rotate_z", Kind::Keyed},
    {"rotate_x_random"},
    {"rotate_y_random"},
    {"rotate_z_random"},
    {"follow_translate", Kind::Plain, "1"},
    {"follow_rotate", Kind::Plain, "1"},
    {"uv_rot"},
    {"flip_h"},
    {"flip_v"},
};

// The type is not among these, since it is written as an attribute of the affector and not as an
// element.
constexpr Element affectorElements[] = {
    {"strength", Kind::Keyed},
    {"dir", Kind::Vector},
    {"affect_type"},
    {"interval"},
    {"strength_x"},
    {"strength_y"},
    {"strength_z"},
};

double numberOf(std::string_view text) {
  const auto number = parseNumber(text);
  if (!number) throw std::runtime_error(fmt::format("'{}' is no number", text));
  return *number;
}

// Empty parts are dropped, so doubled or trailing signs do no harm.
std::vector<std::string> split(std::string_view text, char sign) {
  std::vector<std::string> parts;
  std::istringstream stream{std::string(text)};
  for (std::string part; std::getline(stream, part, sign);) {
    if (!part.empty()) parts.push_back(std::move(part));
  }
  return parts;
}

struct Key {
  double frame = 0;
  std::string value;
};

// Reads keys parted by spaces, each a frame, a colon and a value. A value alone stands at frame 0,
// which lets a constant be written as a single number.
std::vector<Key> keysOf(std::string_view text) {
  std::vector<Key> keys;
  for (const auto& part : split(text, ' ')) {
    const size_t colon = part.find(':');
    if (colon == std::string::npos) {
      keys.push_back({0, part});
    } else {
      keys.push_back({numberOf(part.substr(0, colon)), part.substr(colon + 1)});
    }
    // Frames must rise strictly. Two bare values such as "5 7" are refused as well, since both
    // would stand at frame 0.
    if (keys.size() > 1 && keys.back().frame <= keys[keys.size() - 2].frame) {
      throw std::runtime_error(fmt::format("\"{}\": each key comes after the one before", text));
    }
  }
  if (keys.empty()) throw std::runtime_error("a value is missing");
  return keys;
}

Xml elementOf(std::string_view name, std::string_view value) {
  auto element = std::make_shared<XmlNode>(std::string(name));
  element->set("value", std::string(value));
  return element;
}

// Gives one key element for each key, also where the value is constant. The numbers are parsed and
// written anew, so anything that is no number ends here.
Xml keyedOf(const Element& element, std::string_view text) {
  auto keyed = std::make_shared<XmlNode>(std::string(element.name));
  for (const auto& [frame, value] : keysOf(text)) {
    auto key = std::make_shared<XmlNode>("key");
    key->set("key_frame", numberText(frame));
    if (element.kind == Kind::Vector) {
      // A lone 0 stands for all three axes, which is also what makes the common default fit a
      // vector.
      const auto axes = value == "0" ? std::vector<std::string>{"0", "0", "0"} : split(value, ',');
      if (axes.size() != 3) throw std::runtime_error(fmt::format("'{}' is no X,Y,Z", value));
      for (size_t i = 0; i < 3; ++i) key->set(std::string(1, "xyz"[i]), numberText(numberOf(axes[i])));
    } else {
      key->set("key_data", numberText(numberOf(value)));
    }
    keyed->children.push_back(std::move(key));
  }
  return keyed;
}

// "0:FFAA33 10:402810" as the three channels that effect files have.
void splitColour(XmlNode& particle) {
  if (!particle.has("color")) return;
  std::string channels[3];
  for (const auto& [frame, value] : keysOf(particle.get("color"))) {
    // Exactly six digits, capitals only. The check comes before the conversion, which would accept
    // less.
    if (value.size() != 6 || value.find_first_not_of("0123456789ABCDEF") != std::string::npos) {
      throw std::runtime_error(fmt::format("'{}' is no colour such as FFAA33", value));
    }
    for (size_t i = 0; i < 3; ++i) {
      // FFAA33 adds 255 to the red text, 170 to the green and 51 to the blue, all at the same
      // frame. The space parts it from the next key when fill() reads the text again.
      channels[i] += fmt::format("{}:{} ", frame, std::stoi(value.substr(i * 2, 2), nullptr, 16));
    }
  }
  particle.erase("color");
  particle.set("color_red", channels[0]);
  particle.set("color_green", channels[1]);
  particle.set("color_blue", channels[2]);
}

// Width and height are mostly alike.
void splitSizes(XmlNode& particle) {
  // One size becomes two equal ones, and the short name must go, because the particle table does
  // not know it.
  for (const std::string name : {"base_size", "scale"}) {
    if (!particle.has(name)) continue;
    particle.set(name + "_x", particle.get(name));
    particle.set(name + "_y", particle.get(name));
    particle.erase(name);
  }
}

// Writes one effect at a time and keeps no state between them. It holds only a reference to the
// picture names, so the set must outlive it.
class EffectWriter {
 public:
  explicit EffectWriter(const std::set<std::string>& textures) : textures_(textures) {}

  // The result is two elements one after the other, the head and the emitters, without a common
  // root.
  std::string write(const XmlNode& effect) const {
    XmlNode head("effect");
    head.children.push_back(elementOf("global_scale", effect.has("scale") ? effect.get("scale") : "1"));
    XmlNode emitters("emitters");
    emitters.set("delay_time_min", "0");
    emitters.set("delay_time_max", "0");
    for (const auto& emitter : effect.children) {
      try {
        emitters.children.push_back(emitterOf(*emitter));
      } catch (const std::exception& error) {
        throw std::runtime_error(fmt::format("emitter '{}': {}", emitter->get("name"), error.what()));
      }
    }
    return writeXml(head) + writeXml(emitters);
  }

 private:
  // Every element, whether the short form has it or not.
  void fill(const XmlNode& source, std::span<const Element> elements, XmlNode& target) const {
    // The first loop goes through the table and so writes each element once, in order. The second
    // goes through the attributes and finds those that the first had no use for, such as a
    // misspelt name.
    for (const auto& element : elements) {
      const bool isGiven = source.has(element.name);
      const std::string_view text = isGiven ? std::string_view(source.get(element.name)) : element.otherwise;
      try {
        target.children.push_back(valueOf(element, text, isGiven));
      } catch (const std::exception& error) {
        throw std::runtime_error(fmt::format("{}: {}", element.name, error.what()));
      }
    }
    for (const auto& [name, value] : source.attributes) {
      const bool isKnown = std::ranges::find(elements, name, &Element::name) != elements.end();
      if (!isKnown) throw std::runtime_error(fmt::format("'{}' is unknown", name));
    }
  }

  Xml valueOf(const Element& element, std::string_view text, bool isGiven) const {
    switch (element.kind) {
      case Kind::Plain:
        return elementOf(element.name, numberText(numberOf(text)));
      case Kind::Choice: {
        const auto all = split(element.otherwise, ' ');
        // The list serves as default and as check: its first word is the usual one, and a given
        // word must be in it.
        if (!isGiven) return elementOf(element.name, all[0]);
        if (std::ranges::find(all, text) == all.end()) throw std::runtime_error(fmt::format("'{}' is unknown", text));
        return elementOf(element.name, text);
      }
      case Kind::Texture:
        // A particle without a texture fails here too; the message then shows an empty name
        // instead of the table's default.
        if (!textures_.contains(std::string(text))) {
          throw std::runtime_error(fmt::format("there is no picture '{}'", isGiven ? text : ""));
        }
        return elementOf(element.name, text);
      case Kind::Keyed:
      case Kind::Vector:
        break;
    }
    return keyedOf(element, text);
  }

  Xml emitterOf(const XmlNode& source) const {
    if (source.name != "emitter") throw std::runtime_error(fmt::format("<{}> is no emitter", source.name));
    auto node = std::make_shared<XmlNode>("node");
    node->set("type", "node_emitter");
    node->set("name", source.get("name"));
    // The name is already an attribute of the node. It is taken out of a copy, because fill()
    // would refuse it as unknown.
    XmlNode own = source;
    own.erase("name");
    fill(own, emitterElements, *node);
    auto particle = std::make_shared<XmlNode>("particle");
    auto affectors = std::make_shared<XmlNode>("affectors");
    for (const auto& child : source.children) {
      if (child->name == "particle") {
        // A copy again, as the source is constant. Both splits come before fill(), which knows
        // only the long names.
        XmlNode look = *child;
        splitColour(look);
        splitSizes(look);
        fill(look, particleElements, *particle);
      } else if (child->name == "affector") {
        affectors->children.push_back(affectorOf(*child));
      } else {
        throw std::runtime_error(fmt::format("<{}> is unknown", child->name));
      }
    }
    // fill() adds every element of the table, so no children means that no particle was met.
    if (particle->children.empty()) throw std::runtime_error("it has no particle");
    node->children.push_back(std::move(particle));
    node->children.push_back(std::move(affectors));
    return node;
  }

  // Here a type must be given, as there is no usual one. It is removed from the copy before
  // fill(), whose table does not list it.
  Xml affectorOf(const XmlNode& source) const {
    constexpr std::string_view types[] = {"Gravity", "Accelerate", "Random", "Vortex"};
    const auto& type = source.get("type");
    if (std::ranges::find(types, type) == std::end(types)) {
      throw std::runtime_error(fmt::format("there is no affector '{}'", type));
    }
    auto affector = std::make_shared<XmlNode>("affector");
    affector->set("type", type);
    XmlNode own = source;
    own.erase("type");
    fill(own, affectorElements, *affector);
    return affector;
  }

  const std::set<std::string>& textures_;
};

Bytes readSource(const fs::path& file) {
  auto bytes = readFile(file);
  if (!bytes) throw std::runtime_error("cannot read " + file.string());
  return std::move(*bytes);
}

// Frames lie far enough apart for three halvings.
constexpr AtlasForm atlasForm{.scale = 1, .gap = 8, .largest = 1024};

// Reads one folder of frames and registers the atlas made of it, a description and a texture. The
// names of the pictures are added to the set that all atlases share.
void addAtlas(const fs::path& folder, std::set<std::string>& textures, Output& output) {
  std::map<std::string, Bytes> files;
  std::string recipe;
  for (const auto& entry : fs::directory_iterator(folder)) {
    files[entry.path().filename().string()] = readSource(entry.path());
  }
  // The map is sorted by file name, so the recipe and the order of the frames do not depend on the
  // order in which the folder is listed.
  for (const auto& [name, bytes] : files) {
    // Effects name a picture without its atlas, so a name must be unique across all of them.
    if (!textures.insert(name).second) throw std::runtime_error("two atlases have a picture " + name);
    recipe += name;
    recipe += textOf(bytes);
  }
  const std::string atlas = folder.filename().string();
  // The function owns the files it packs and refers to nothing local. Its two results stand in the
  // order of the two paths.
  output.add({"eff/" + atlas + ".json", "image/effect/" + atlas + ".atf"}, recipe, [files = std::move(files)] {
    std::vector<AtlasFrame> frames;
    for (const auto& [name, bytes] : files) {
      // Straight alpha keeps the colour of clear pixels, which smoothing mixes in.
      auto image = decodeImage(bytes, Alpha::Straight);
      if (!image) throw std::runtime_error(name + " is no picture");
      frames.push_back({name, std::move(*image)});
    }
    const Atlas packed = packAtlas(frames, atlasForm);
    return std::vector<Bytes>{bytesOf(writeJson(packed.description)), packTexture(packed.image)};
  });
}

}  // namespace

void addEffects(const fs::path& folder, Output& output) {
  std::set<std::string> textures;
  // All atlases before any effect: a texture may come from whichever of them.
  for (const auto& entry : fs::directory_iterator(folder / "frames")) addAtlas(entry.path(), textures, output);
  const EffectWriter writer(textures);
  for (const auto& entry : fs::directory_iterator(folder)) {
    // This also passes over the folder of frames.
    if (entry.path().extension() != ".xml") continue;
    const auto source = parseXml(textOf(readSource(entry.path())));
    const auto name = entry.path().stem().string();
    try {
      if (!source || source->name != "effect") throw std::runtime_error("it is no <effect>");
      // The attributes of the root are taken as they are; only what lies inside it is expanded.
      XmlNode effect(source->name);
      effect.attributes = source->attributes;
      Scope scope;
      expandChildren(*source, effect, scope);
      // A file attribute replaces the source's own name in the output, though errors still give
      // the name of the source.
      const auto& file = source->get("file");
      output.add("eff/" + (file.empty() ? name : file) + ".eff", bytesOf(writer.write(effect)));
    } catch (const std::exception& error) {
      throw std::runtime_error(fmt::format("effects/{}.xml: {}", name, error.what()));
    }
  }
}

}  // namespace karvo
