/*
 * Reads an effect's XML into records for one of two particle systems, which want the same file in
 * different units and shapes. readEffectFile() checks the document and passes every emitter node
 * to one Reader, which fills the records from tables that tie element names to fields. Only what
 * such a table cannot express, such as loops, pivots and directions, is worked out by hand, and
 * mostly after the table has been read, as it builds on those values. Numbers are bounded as they
 * are read, and too many emitters, too many affectors or too long curves throw, so a caller gets a
 * full result or none.
 */
#include "engine/particles/EffectFile.h"

#include <cmath>
#include <stdexcept>
#include <variant>

#include "system/ByteArray.h"
#include "system/Xml.h"

namespace karvo {

namespace {

// Ties a child element to the field it fills. The kind of member pointer decides how
// Reader::read() takes the value: whole frames, a number, a flag or a curve of keys. The factors
// apply to numbers and curves only.
template <class Record>
struct Row {
  const char* element;
  std::variant<int Record::*, float Record::*, bool Record::*, ParticleCurve Record::*> field;
  float gpu = 1, cpu = 1;  // what either system multiplies the file's numbers by
};

// "inner" and the extents mean nothing to a point.
constexpr Row<EmitterRecord> kShape[] = {
    {"outer_x", &EmitterRecord::maxSizeX},
    {"outer_y", &EmitterRecord::maxSizeY},
    {"outer_z", &EmitterRecord::maxSizeZ},
    {"inner", &EmitterRecord::minSize, 0.01f},
};

constexpr Row<EmitterRecord> kEmitter[] = {
    {"rotate_x", &EmitterRecord::rotationX},
    {"rotate_y", &EmitterRecord::rotationY},
    {"rotate_z", &EmitterRecord::rotationZ},
    {"translate_x", &EmitterRecord::translationX},
    {"translate_y", &EmitterRecord::translationY},
    {"translate_z", &EmitterRecord::translationZ},
    {"emit_time", &EmitterRecord::emitLiftTime},
    {"emit_start_time", &EmitterRecord::emitDelayTime},
    {"emit_volumn", &EmitterRecord::emission},
    {"emit_interval", &EmitterRecord::emissionInterval},
    {"emit_speed_all", &EmitterRecord::velocity},
    {"emit_speed_all_random", &EmitterRecord::velocityRandom, -0.01f},
    {"emit_speed_specified", &EmitterRecord::specifiedVelocity},
    {"emit_speed_specified_angle", &EmitterRecord::specifiedAngle},
    {"emit_specified_random", &EmitterRecord::specifiedVelocityRandom, -0.01f},
};

// Some of these are raw values that particle() still works on: it makes the pivot bits from
// pivot_x and pivot_y, and may shorten life_time.
constexpr Row<ParticleTemplate> kParticle[] = {
    {"pivot_x", &ParticleTemplate::pivotX},
    {"pivot_y", &ParticleTemplate::pivotY},
    {"life_time", &ParticleTemplate::liftTime},
    {"life_time_random", &ParticleTemplate::liftTimeRandom, -0.01f},
    {"color_red", &ParticleTemplate::red},
    {"color_green", &ParticleTemplate::green},
    {"color_blue", &ParticleTemplate::blue},
    {"color_alpha", &ParticleTemplate::alpha},
    {"base_size_x", &ParticleTemplate::baseSizeX},
    {"base_size_y", &ParticleTemplate::baseSizeY},
    {"base_size_random", &ParticleTemplate::baseSizeRandom, 0.01f},
    {"scale_x", &ParticleTemplate::sizeX},
    {"scale_y", &ParticleTemplate::sizeY},
    {"scale_random", &ParticleTemplate::sizeRandom, 0.01f},
    {"keep_x_samewith_y_when_random", &ParticleTemplate::keepSizeRatio},
    {"base_angle_x", &ParticleTemplate::baseRotationX},
    {"base_angle_y", &ParticleTemplate::baseRotationY},
    {"base_angle_z", &ParticleTemplate::baseRotationZ},
    {"base_angle_x_random", &ParticleTemplate::baseRotationRandomX, 0.01f},
    {"base_angle_y_random", &ParticleTemplate::baseRotationRandomY, 0.01f},
    {"base_angle_z_random", &ParticleTemplate::baseRotationRandomZ, 0.01f},
    {"rotate_x", &ParticleTemplate::rotationX},
    {"rotate_y", &ParticleTemplate::rotationY},
    {"rotate_z", &ParticleTemplate::rotationZ},
    {"rotate_x_random", &ParticleTemplate::rotationRandomX, 0.01f},
    {"rotate_y_random", &ParticleTemplate::rotationRandomY, 0.01f},
    {"rotate_z_random", &ParticleTemplate::rotationRandomZ, 0.01f},
};

// The direction is not here, because its one element holds three curves; affector() reads it with
// vector().
constexpr Row<ParticleAffector> kAffector[] = {
    {"strength", &ParticleAffector::strength},    {"affect_type", &ParticleAffector::affectType},
    {"interval", &ParticleAffector::interval},    {"strength_x", &ParticleAffector::strengthX},
    {"strength_y", &ParticleAffector::strengthY}, {"strength_z", &ParticleAffector::strengthZ},
};

struct Name {
  std::string_view text;
  uint32_t code;
};
// The last row stands for every other name.
constexpr Name kShapes[] = {{"Sphere", ParticleEmitterType::ELLIPSOID},
                            {"Disc", ParticleEmitterType::DISC},
                            {"Cube", ParticleEmitterType::CUBE},
                            {"", ParticleEmitterType::POINT}};
// An unknown orientation gives 0.
constexpr Name kOrientations[] = {{"Billboard", ParticleProperties::ORIENTATION_BILLBOARD},
                                  {"Free", ParticleProperties::ORIENTATION_FREE},
                                  {"Directional", ParticleProperties::ORIENTATION_DIRECTION},
                                  {"Directional_Free", ParticleProperties::ORIENTATION_DIRECTION_FREE},
                                  {"", 0}};
constexpr Name kAffectors[] = {{"Gravity", ParticleAffectorType::GRAVITY},
                               {"Accelerate", ParticleAffectorType::ACCELERATOR},
                               {"Random", ParticleAffectorType::RANDOM},
                               {"Vortex", ParticleAffectorType::VORTEX},
                               {"", 0}};
// Pairs of BlendFactor: the source's, and from bit 16 on the destination's.
constexpr Name kPremultiplied[] = {{"Normal", 589826},   {"Alpha", 327682}, {"Screen", 393218}, {"Addition", 131074},
                                   {"Multiply", 327681}, {"Erase", 327689}, {"", 131074}};
// For pictures whose colours are not premultiplied. Normal, Multiply and Erase are the same pairs
// as above, while Alpha has another source: 327687 is 5 * 65536 + 7, and 327682 above is 5 * 65536
// + 2. In both tables an unknown name blends like Addition.
constexpr Name kStraight[] = {{"Normal", 589826},
                              {"Alpha", 327687},
                              {"Screen", 131079},
                              {"Addition", 7},
                              {"Multiply", 327681},
                              {"Erase", 327689},
                              {"", 7}};

// The last row is known by its address and matches any text, so a new name must go above it. Case
// counts: "sphere" is not "Sphere" and gives a point.
template <size_t N>
uint32_t codeOf(const Name (&names)[N], std::string_view text) {
  for (const auto& name : names) {
    if (name.text == text || &name == names + N - 1) return name.code;
  }
  return 0;
}

// Serves a single file, since length_ adds up the curves of all its emitters.
class Reader {
 public:
  Reader(ParticleSystem system, bool premultipliedAlpha)
      : isGpu_(system == ParticleSystem::Gpu), premultipliedAlpha_(premultipliedAlpha) {}

  std::shared_ptr<EmitterRecord> emitter(const XmlNode& node, float globalScale) {
    auto result = std::make_shared<EmitterRecord>();
    result->name = node.get("name");
    result->globalScale = globalScale;
    result->emissionType = codeOf(kShapes, text(node, "type"));
    // For a point the sizes keep their defaults, even if the file has values for them.
    if (result->emissionType != ParticleEmitterType::POINT) read(node, kShape, *result);
    read(node, kEmitter, *result);
    vector(node, "emit_specified_dir", result->specifiedDirectionX, result->specifiedDirectionY,
           result->specifiedDirectionZ);
    // A negative time means without end, so this must be noted before the next line cuts it off:
    // -1 gives a loop with a time of 0.
    result->loop = result->emitLiftTime < 0;
    result->emitLiftTime = std::max(0, result->emitLiftTime);
    result->emitDelayTime = std::max(0, result->emitDelayTime);
    // The GPU system's interval is one more than the file's, so 0 becomes 1.
    if (isGpu_) ++result->emissionInterval;
    if (auto particle = node.child("particle")) this->particle(*particle, *result);
    if (auto affectors = node.child("affectors")) {
      for (const auto& one : affectors->all("affector")) result->particles.affectors.push_back(affector(*one));
    }
    // Exactly MAX_AFFECTORS are still allowed. Affectors of unknown type count as well, as they
    // are kept with type 0.
    if (result->particles.affectors.size() > EffectFile::MAX_AFFECTORS) {
      throw std::runtime_error("An emitter has too many affectors.");
    }
    return result;
  }

  // Whatever is multiplied with it later stays a number.
  static float number(const XmlNode& node, const char* attribute) {
    const double value = node.number(attribute);
    // What is not finite becomes 0 and not the limit: infinity gives 0, but 5e9 gives 1e6.
    return std::isfinite(value) ? static_cast<float>(std::clamp(value, -1e6, 1e6)) : 0;
  }
  // The fraction is cut off, so 2.7 gives 2. The limit must come before the cast, because a float
  // beyond the range of int has no defined result.
  static int frames(const XmlNode& node, const char* attribute) {
    constexpr float kMost = ParticleTime::MAX_FRAMES;
    return static_cast<int>(std::clamp(number(node, attribute), -kMost, kMost));
  }

 private:
  // A missing element gives an empty text, which codeOf() turns into the code of the last row.
  static std::string text(const XmlNode& node, const char* element) {
    const auto child = node.child(element);
    return child ? child->get("value") : std::string();
  }

  template <class Record, size_t N>
  void read(const XmlNode& node, const Row<Record> (&rows)[N], Record& into) {
    for (const auto& row : rows) {
      const auto found = node.child(row.element);
      const float factor = isGpu_ ? row.gpu : row.cpu;
      // Flags come before the test below because a missing element means true; only the exact text
      // "0" means false.
      if (auto* field = std::get_if<bool Record::*>(&row.field)) into.*(*field) = !found || found->get("value") != "0";
      if (!found) continue;  // the others stay 0
      if (auto* field = std::get_if<int Record::*>(&row.field)) into.*(*field) = frames(*found, "value");
      if (auto* field = std::get_if<float Record::*>(&row.field)) into.*(*field) = number(*found, "value") * factor;
      if (auto* field = std::get_if<ParticleCurve Record::*>(&row.field)) {
        into.*(*field) = curve(*found, "key_data", factor);
      }
    }
  }

  // The three axes share the frames of the same keys and differ only in the attribute read.
  // Without the element the curves stay as they were.
  void vector(const XmlNode& node, const char* element, ParticleCurve& x, ParticleCurve& y, ParticleCurve& z) {
    const auto found = node.child(element);
    if (!found) return;
    x = curve(*found, "x", 1, true);
    y = curve(*found, "y", 1, true);
    z = curve(*found, "z", 1, true);
  }

  // Makes a curve from the "key" children, which may stand in any order. Negative frames count as
  // 0, and the first key in the file at frame 0 gives the initial value; without one it is 0.
  ParticleCurve curve(const XmlNode& node, const char* attribute, float factor, bool isVector = false) {
    std::vector<ParticleCurve::Key> keys;
    std::optional<float> initial;
    for (const auto& key : node.all("key")) {
      keys.push_back({std::max(0, frames(*key, "key_frame")), number(*key, attribute) * factor});
      if (keys.back().frame == 0 && !initial) initial = keys.back().value;
    }
    // Stable, so that keys of the same frame keep the order they have in the file.
    std::stable_sort(keys.begin(), keys.end(), [](auto& a, auto& b) { return a.frame < b.frame; });
    if (isGpu_) {
      // Baked particles are cut at every key, so what does not change has none.
      const bool isEven = std::all_of(keys.begin(), keys.end(), [&](auto& key) { return key.value == keys[0].value; });
      // Becomes a plain value without keys. A direction whose x is 2 at frames 0 and 30 gives just
      // 2 here, while the CPU system keeps both keys. A single key counts only if it is at frame
      // 0.
      if (keys.size() < 2 || (isVector && isEven)) return initial.value_or(0);
      // A baked curve has to begin at frame 0: keys at 10 and 30 become keys at 0, 10 and 30, the
      // first with the value 0.
      if (keys[0].frame != 0) keys.insert(keys.begin(), {0, 0});
    }
    // Adds the last frame, not the number of keys: keys at 0 and 300 add 300, and a direction adds
    // up to three times that. Curves that became plain values above have returned already and add
    // nothing.
    length_ += keys.empty() ? 0 : keys.back().frame;
    if (length_ > kLongest) throw std::runtime_error("The effect's curves are too long.");
    return {keys, initial.value_or(0)};
  }

  void particle(const XmlNode& node, EmitterRecord& emitter) {
    auto& into = emitter.particles;
    into.orientation = codeOf(kOrientations, text(node, "type"));
    emitter.blending = premultipliedAlpha_ ? codeOf(kPremultiplied, text(node, "blend_type"))
                                           : codeOf(kStraight, text(node, "blend_type"));
    into.texturePath = text(node, "texture");
    // Only the first ".tga" is replaced: "fire.tga" becomes "fire.png", and a name without it
    // stays as it is.
    if (const auto at = into.texturePath.find(".tga"); at != std::string::npos) into.texturePath.replace(at, 4, ".png");
    read(node, kParticle, into);
    into.liftTime = std::max(0, into.liftTime);
    // Each factor of 1 sets its bit and 0 leaves it clear, so 1 and 0 give PIVOT_LEFT alone. The
    // mask drops whatever other factors would set beyond these bits.
    into.pivot = (static_cast<uint32_t>(into.pivotX) * ParticleProperties::PIVOT_LEFT |
                  static_cast<uint32_t>(into.pivotY) * ParticleProperties::PIVOT_TOP) &
                 ParticleProperties::PIVOT_MASK;
    // Who fades out for good is dead; baked particles see to that themselves.
    const auto& fading = into.alpha.frames();
    // Alpha is looked at as far out as a frame can be. With keys of 1 at frame 0 and 0 at frame
    // 30, a life of 90 frames shrinks to 30; an alpha of 0 without any keys leaves a life of 0.
    if (!isGpu_ && into.alpha.at(ParticleTime::MAX_FRAMES) == 0) {
      into.liftTime = std::min(into.liftTime, fading.empty() ? 0 : fading.back());
    }
  }

  ParticleAffector affector(const XmlNode& node) {
    ParticleAffector result;
    result.type = codeOf(kAffectors, node.get("type"));
    read(node, kAffector, result);
    vector(node, "dir", result.directionX, result.directionY, result.directionZ);
    return result;
  }

  static constexpr int kLongest = 1'000'000;  // frames, of all curves together
  int length_ = 0;
  bool isGpu_, premultipliedAlpha_;
};

}  // namespace

// Goes by the initial values alone, so a curve that starts at 0 does not count, whatever its later
// keys hold.
bool EmitterRecord::hasTransform() const {
  return rotationX.initial() != 0 || rotationY.initial() != 0 || rotationZ.initial() != 0 ||
         translationX.initial() != 0 || translationY.initial() != 0 || translationZ.initial() != 0;
}

// Expects two elements side by side at the top: the first may hold the global scale, the second
// holds the delays and the emitters. Throws std::runtime_error for what cannot be read or goes
// beyond a limit.
EffectFile readEffectFile(std::span<const uint8_t> bytes, ParticleSystem system, bool premultipliedAlpha) {
  const auto document = parseXmlFragments(textOf(bytes));
  if (!document || document->children.empty()) throw std::runtime_error("The effect is no XML.");
  EffectFile result;
  // A lone element is no error but an effect without emitters.
  if (document->children.size() < 2) return result;
  const auto scale = document->children[0]->child("global_scale");
  const auto& body = *document->children[1];
  Reader reader(system, premultipliedAlpha);
  const float globalScale = scale ? reader.number(*scale, "value") : 0;
  result.delayTimeMin = std::max(0, reader.frames(body, "delay_time_min")) * ParticleTime::FRAME2SEC;
  // The longest delay never falls below the shortest: a minimum of 10 frames and a maximum of 4
  // make both 10 frames, in seconds.
  result.delayTimeMax = std::max(result.delayTimeMin,  //
                                 reader.frames(body, "delay_time_max") * ParticleTime::FRAME2SEC);
  for (const auto& node : body.all("node")) {
    if (node->get("type") != "node_emitter") continue;
    // Tested before adding, so exactly MAX_EMITTERS fit and the next one throws. Nodes of other
    // types were skipped above and do not count.
    if (result.emitters.size() == EffectFile::MAX_EMITTERS)
      throw std::runtime_error("The effect has too many emitters.");
    result.emitters.push_back(reader.emitter(*node, globalScale));
  }
  // The order in which they are drawn.
  if (system == ParticleSystem::Gpu) std::reverse(result.emitters.begin(), result.emitters.end());
  return result;
}

}  // namespace karvo
