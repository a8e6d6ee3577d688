/*
 * Turns drawing templates into plain SVG text, and SVG text into pixels. A drawing is expanded
 * into a tree of nodes; where the expansion meets one of the special elements, it is handed back
 * to the class, which adds a group, an image or, by the same route again, another drawing. Parsed
 * sources are kept between calls, while the depth and the count of drawings belong to one call, so
 * an object serves one call at a time. Errors are exceptions all the way through.
 */
#include "content/program/Drawing.h"

#include <cairo.h>
#include <fmt/format.h>
#include <librsvg/rsvg.h>

#include <cmath>
#include <stdexcept>

#include "content/program/Template.h"
#include "system/Files.h"
#include "system/Json.h"

namespace karvo {

namespace {

// The text is copied out, because the bytes it is read from end with this function.
std::string textFile(const std::filesystem::path& path) {
  const auto bytes = readFile(path);
  if (!bytes) throw std::runtime_error(fmt::format("{} is missing", path.string()));
  return std::string(textOf(*bytes));
}

// Three bytes become four digits of six bits each, and a short last group is filled up with equals
// signs.
std::string base64(std::span<const uint8_t> bytes) {
  constexpr std::string_view digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
  std::string out;
  out.reserve(bytes.size() / 3 * 4 + 4);
  for (size_t i = 0; i < bytes.size(); i += 3) {
    const size_t left = std::min<size_t>(3, bytes.size() - i);
    uint32_t word = 0;
    for (size_t j = 0; j < 3; ++j) word = word << 8 | (j < left ? bytes[i + j] : 0);
    // With one byte left, 0x4D, the word is 0x4D0000. Its first two groups are 19 and 16, so T and
    // Q, and the other two places become signs: TQ==.
    for (size_t j = 0; j < 4; ++j) out += j <= left ? digits[word >> (18 - 6 * j) & 63] : '=';
  }
  return out;
}

Xml element(std::string name, std::initializer_list<std::pair<std::string, std::string>> attributes = {}) {
  auto node = std::make_shared<XmlNode>(std::move(name));
  node->attributes = attributes;
  return node;
}

}  // namespace

Drawings::Drawings(std::filesystem::path folder, std::filesystem::path packages)
    : folder_(std::move(folder)), packages_(std::move(packages)) {
  // Both files are read once, here, and a missing one throws.
  const auto colours = parseXml(textFile(folder_ / "colours.xml"));
  if (!colours) throw std::runtime_error("colours.xml is no XML");
  for (const auto& [name, value] : colours->attributes) colours_.set(name, value);
  auto icons = parseJson(textFile(packages_ / "@iconify-json/game-icons/icons.json"));
  if (icons) icons_ = (*icons)["icons"];
}

std::string Drawings::svg(const std::string& name, const Scope& params) {
  try {
    // Reset at the start and not at the end, since an exception in draw() skips the step back
    // down. Counting anew also gives the same drawing the same ids on each call.
    depth_ = count_ = 0;
    auto root =
        element("svg", {{"xmlns", "http://www.w3.org/2000/svg"}, {"xmlns:xlink", "http://www.w3.org/1999/xlink"}});
    draw(name, params, *root);
    return writeXml(*root);
  } catch (const std::exception& error) {
    throw std::runtime_error(fmt::format("drawing {}: {}", name, error.what()));
  }
}

// Each source is parsed once. The tree returned is the kept one, so callers must not change it.
// After a failure the entry stays empty and the next call tries again.
Xml Drawings::load(const std::string& name) {
  auto& source = sources_[name];
  if (!source) source = parseXml(textFile(folder_ / (name + ".svg")));
  if (!source) throw std::runtime_error(name + ".svg is no XML");
  return source;
}

// Expands one source into the target. Nested drawings come back here through expandSpecial() and
// addDrawing(), so a drawing that contains itself would never end without the limit of 20 levels.
void Drawings::draw(const std::string& name, const Scope& params, XmlNode& target) {
  if (++depth_ > 20) throw std::runtime_error("drawings draw one another without end");
  const auto source = load(name);
  Scope scope(&colours_);
  // Counted per drawing, not per source: the outermost gets 1 and the first one inside it 2, even
  // if both come from the same file.
  scope.set("id", ++count_);
  for (const auto& param : source->all("param")) {
    for (const auto& [key, value] : param->attributes) {
      // Only declared names are looked up, so an argument without its param has no effect. A
      // default is filled in with the scope as it stands, and can therefore use params set before
      // it.
      const Value* given = params.find(key);
      scope.set(key, given ? *given : Scope::typed(fill(value, scope)));
    }
  }
  // Only the outermost drawing gives the picture its size, which rasterise() requires. Nested ones
  // go into a plain group.
  if (depth_ == 1) {
    for (const auto& key : {"width", "height"}) target.set(key, fill(source->get(key), scope));
  }
  expandChildren(*source, target, scope, [this](const XmlNode& from, XmlNode& to, const Scope& names) {
    return expandSpecial(from, to, names);
  });
  --depth_;
}

// The answer tells the expansion whether the element has been dealt with here.
bool Drawings::expandSpecial(const XmlNode& source, XmlNode& target, const Scope& scope) {
  // A declaration only; draw() has read it already, and it must not reach the output.
  if (source.name == "param") return true;
  using Adder = void (Drawings::*)(const XmlNode&, XmlNode&, const Scope&);
  // A new special element needs its method and an entry here.
  static constexpr std::pair<std::string_view, Adder> adders[] = {{"draw", &Drawings::addDrawing},
                                                                  {"icon", &Drawings::addIcon},
                                                                  {"flag", &Drawings::addFlag},
                                                                  {"picture", &Drawings::addPicture}};
  for (const auto& [name, add] : adders) {
    if (source.name != name) continue;
    (this->*add)(source, target, scope);
    return true;
  }
  return false;
}

void Drawings::addDrawing(const XmlNode& source, XmlNode& target, const Scope& scope) {
  Scope params;
  // All attributes are passed on, position and name included. The values are filled in with the
  // names of the outer drawing, since the inner one does not see them.
  for (const auto& [name, value] : source.attributes) params.setText(name, fill(value, scope));
  const auto at = [&](const char* axis) { return source.has(axis) ? fill(source.get(axis), scope) : "0"; };
  auto group = element("g", {{"transform", fmt::format("translate({} {})", at("x"), at("y"))}});
  if (source.has("opacity")) group->set("opacity", fill(source.get("opacity"), scope));
  draw(fill(source.get("name"), scope), params, *group);
  target.children.push_back(std::move(group));
}

void Drawings::addIcon(const XmlNode& source, XmlNode& target, const Scope& scope) {
  const auto name = fill(source.get("name"), scope);
  const auto& body = icons_[name]["body"].string();
  // An unknown name gives an empty body, and so ends in the same error as a body that cannot be
  // parsed.
  const auto content = body.empty() ? nullptr : parseXmlFragments(body);
  if (!content) throw std::runtime_error(fmt::format("there is no icon {}", name));
  // The icons are drawn in a box of 512 units, so a size of 64 gives a scale of 0.12500. Without a
  // size it is 24.
  const double size = Scope::typed(fill(source.get("size"), scope)).number(24);
  auto group = element("g", {{"transform", fmt::format("translate({} {}) scale({:.5f})", fill(source.get("x"), scope),
                                                       fill(source.get("y"), scope), size / 512)}});
  for (const auto& [key, value] : source.attributes) {
    // The icon's paths take their fill from the current colour, so the colour is set on the group
    // as that and not as a fill.
    if (key == "fill") {
      group->set("color", fill(value, scope));
    } else if (key != "name" && key != "x" && key != "y" && key != "size") {
      group->set(key, fill(value, scope));
    }
  }
  group->children = content->children;
  // The colour by value: a gradient reaches a path by its fill only.
  if (const auto colour = group->get("color"); colour.starts_with("url")) {
    group->erase("color");
    for (auto& path : group->children) {
      path = path->clone();
      path->set("fill", colour);
    }
  }
  target.children.push_back(std::move(group));
}

void Drawings::addFlag(const XmlNode& source, XmlNode& target, const Scope& scope) {
  const auto code = fill(source.get("code"), scope);
  const auto flag = parseXml(textFile(packages_ / "flag-icons/flags/4x3" / (code + ".svg")));
  if (!flag) throw std::runtime_error(fmt::format("the flag {} is no XML", code));
  // An inner svg element with the flag's own view box fits it to the given width and height. The
  // flags are 4 to 3, so in a box of 48 by 32 they are stretched rather than given margins.
  auto copy = element("svg", {{"x", fill(source.get("x"), scope)},
                              {"y", fill(source.get("y"), scope)},
                              {"width", fill(source.get("w"), scope)},
                              {"height", fill(source.get("h"), scope)},
                              {"viewBox", flag->get("viewBox")},
                              {"preserveAspectRatio", "none"}});
  copy->children = flag->children;
  target.children.push_back(std::move(copy));
}

void Drawings::addPicture(const XmlNode& source, XmlNode& target, const Scope& scope) {
  const auto file = fill(source.get("file"), scope);
  const auto bytes = readFile(folder_ / file);
  if (!bytes) throw std::runtime_error(fmt::format("{} is missing", file));
  const std::string kind = file.ends_with(".jpg") ? "jpeg" : "png";
  // The file goes into the SVG itself, so the text can be drawn without knowing its folder. The
  // picture covers its box, and what sticks out is cut off.
  auto picture = element("image", {{"width", fill(source.get("w"), scope)},
                                   {"height", fill(source.get("h"), scope)},
                                   {"preserveAspectRatio", "xMidYMid slice"},
                                   {"xlink:href", "data:image/" + kind + ";base64," + base64(*bytes)}});
  // The position and all else, such as an opacity, reach the image through this loop.
  for (const auto& [key, value] : source.attributes) {
    if (key != "file" && key != "w" && key != "h") picture->set(key, fill(value, scope));
  }
  target.children.push_back(std::move(picture));
}

// Cairo paints with colours multiplied by alpha, while the image returned has straight alpha.
Image rasterise(const std::string& svg, double scale) {
  GError* error = nullptr;
  std::unique_ptr<RsvgHandle, void (*)(void*)> handle(
      rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error), g_object_unref);
  if (!handle) {
    const std::string why = error->message;
    g_error_free(error);
    throw std::runtime_error(why);
  }
  double width = 0;
  double height = 0;
  if (!rsvg_handle_get_intrinsic_size_in_pixels(handle.get(), &width, &height) || width < 1 || height < 1) {
    throw std::runtime_error("the drawing has no width or height");
  }
  // Rounded up so that no part is lost: 33.5 units at scale 1.5 are 50.25 pixels and take 51.
  Image image(static_cast<int>(std::ceil(width * scale)), static_cast<int>(std::ceil(height * scale)));
  using Surface = std::unique_ptr<cairo_surface_t, void (*)(cairo_surface_t*)>;
  const Surface surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, image.width, image.height),
                        cairo_surface_destroy);
  const std::unique_ptr<cairo_t, void (*)(cairo_t*)> cairo(cairo_create(surface.get()), cairo_destroy);
  cairo_scale(cairo.get(), scale, scale);
  const RsvgRectangle area{0, 0, width, height};
  if (!rsvg_handle_render_document(handle.get(), cairo.get(), &area, &error)) {
    const std::string why = error->message;
    g_error_free(error);
    throw std::runtime_error(why);
  }
  // Drawing may still be pending; the pixels can be read only after the flush.
  cairo_surface_flush(surface.get());
  const unsigned char* rows = cairo_image_surface_get_data(surface.get());
  // Rows may be longer than the width needs, so each is found by the stride.
  const int stride = cairo_image_surface_get_stride(surface.get());
  for (int y = 0; y < image.height; ++y) {
    const auto* row = reinterpret_cast<const uint32_t*>(rows + static_cast<ptrdiff_t>(y) * stride);
    for (int x = 0; x < image.width; ++x) {
      const uint32_t pixel = row[x];
      const uint32_t alpha = pixel >> 24;
      uint8_t* to = image.at(x, y);
      to[3] = static_cast<uint8_t>(alpha);
      // Divides by alpha with rounding: channel 64 at alpha 128 gives (64 * 255 + 64) / 128 = 128.
      // Clear pixels are skipped, as they would divide by zero.
      for (int c = 0; c < 3 && alpha; ++c) {
        to[c] = static_cast<uint8_t>(std::min(255u, ((pixel >> (16 - 8 * c) & 255) * 255 + alpha / 2) / alpha));
      }
    }
  }
  return image;
}

}  // namespace karvo
