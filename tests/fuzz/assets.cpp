// Downloaded models, textures, atlas descriptions and effects. The first byte picks the reader; models and effects
// are read as they are, or as good ones that the input damages, three bytes a change: where, and the new value.
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "base/Application.h"
#include "base/Log.h"
#include "base/Value.h"
#include "engine/graphics/AtlasTextureResource.h"
#include "engine/model/ModelWriter.h"
#include "engine/model/TextureFile.h"
#include "engine/model/ZQParser.h"
#include "engine/particles/cpu/ParticleCpuXmlParser.h"
#include "engine/particles/gpu/ParticleXmlParser.h"
#include "engine/scene/Geometry.h"
#include "engine/scene/Group.h"
#include "engine/scene/Mesh.h"
#include "system/Clock.h"
#include "system/Json.h"
#include "system/Timers.h"
#include "tests/support/EffectText.h"

using namespace karvo;

namespace {

// Small but varied: two nodes, each with a mesh of one triangle, and a material of two layers, so
// that a changed byte can land in many parts of the format.
Bytes goodModel() {
  ModelData model;
  model.materials = {{"paint", {{"body.png"}, {"body.png", ZQChunk::HIERARCHY_TRANSPARENT_COLOR}}}};
  model.nodes = {{"a"}, {"b", glm::mat4(2), 0}};
  for (int i = 0; i < 2; ++i) {
    auto& mesh = model.meshes.emplace_back();
    mesh.name = "m";
    mesh.vertices = {0, 0, 0, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1};
    mesh.indices = {0, 1, 2};
    mesh.node = i;
    mesh.material = 0;
  }
  model.externals = {{1000000, 0}};
  return writeModel(model);
}

Bytes damaged(Bytes bytes, std::span<const uint8_t> changes) {
  for (; changes.size() >= 3; changes = changes.subspan(3)) {
    // Bytes 1, 2, 255 put 255 at 1 + 2 * 256 = 513, wrapped to the length, so each change hits a
    // valid place. One or two bytes left over are ignored. bytes must not be empty, and being a
    // copy it leaves the caller's good file as it was.
    bytes[(changes[0] | changes[1] << 8) % bytes.size()] = changes[2];
  }
  return bytes;
}

void readModel(std::span<const uint8_t> bytes) {
  auto options = std::make_shared<ParserOptions>();
  options->dependencyLoaderFunction = nullptr;
  options->isExternalMesh = true;
  options->meshOptions.meshComputeNormals = true;
  ZQParser parser(options);
  // Input that fails this first test ends here without an exception. What passes is parsed,
  // measured and copied, since later steps may stumble over values that the parser let through.
  if (!parser.isParsable(bytes)) return;
  auto node = parser.parse(bytes);
  if (auto mesh = std::dynamic_pointer_cast<Mesh>(node)) mesh->geometry()->boundingBox();
  node->clone();
}

Bytes goodEffect() {
  // texture=t names the frame that LLVMFuzzerInitialize registers. Both emitters carry this text,
  // so each of the forces is tried with a sphere and with a disc.
  const std::string look =
      "particle type=Free texture=t life_time=20 life_time_random=9 color_red=0:9,9:255 color_alpha=0:255,20:0 "
      "base_size_x=0:1,5:2 scale_x=0:1,20:2 rotate_z=0:1,9:3 pivot_x=1 Gravity strength=0:1,9:2 dir=0:0/1/0,9:1/0/0 "
      "Accelerate strength=0:0.9 Random interval=3 strength_x=1 Vortex strength=0:1 dir=0:0/1/0";
  return bytesOf(
      effectText({"type=Sphere outer_x=0:1,9:2 inner=0:50 emit_time=9 emit_interval=1 emit_volumn=0:3 "
                  "emit_speed_all=0:5 emit_speed_all_random=20 translate_y=0:1 " +
                      look,
                  "type=Disc outer_y=0:6 outer_x=0:3 emit_time=-1 emit_start_time=5 emit_volumn=0:2 "
                  "emit_speed_specified=0:3 emit_speed_specified_angle=0:9 emit_specified_dir=0:0/1/0 " +
                      look}));
}

// A few seconds of it in both systems, and of a copy that is seen late.
void playEffect(std::span<const uint8_t> bytes) {
  const std::unique_ptr<IParser> parsers[] = {std::make_unique<particle::ParticleXmlParser>(nullptr),
                                              std::make_unique<cpuparticle::ParticleCpuXmlParser>(nullptr)};
  for (const auto& parser : parsers) {
    const auto effect = std::static_pointer_cast<ParticleEffect>(parser->parse(bytes));
    // Thirty steps, from 0 to 2.9. The copy below jumps to 2 in one call, which has to cover the
    // whole gap.
    for (int frame = 0; frame < 30; ++frame) effect->seek(0.1 * frame);
    const auto copy = std::static_pointer_cast<ParticleEffect>(effect->clone());
    copy->reset();
    copy->seek(2);
  }
}

}  // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
  auto& app = *new Application();  // for the whole run
  // A fake clock, so that real time has no part in how an input runs.
  app.own<Clock>(std::make_unique<FakeClock>());
  app.create<Timers>();
  setLogSink([](LogLevel, std::string_view) {});
  const auto atlas = std::make_shared<AtlasTextureResource>(
      parseJson(R"({"meta": {"size": {"w": 4, "h": 4}}, "frames": {"t": {"frame": {"w": 4, "h": 4}}}})").value(), "",
      0);
  // Each parser class has its own settings, outside its instances, so this is done once for both,
  // before the first input.
  particle::ParticleXmlParser::settings().atlasTextureResourceVector = {atlas};
  cpuparticle::ParticleCpuXmlParser::settings().atlasTextureResourceVector = {atlas};
  return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size == 0) return 0;
  const std::span<const uint8_t> input(data + 1, size - 1);
  static const Bytes good = goodModel(), texture = writeTextureFile(Image(4, 4), true), effect = goodEffect();
  constexpr uint32_t limit = 256;
  try {
    // A first byte of 8 gives 2, a damaged texture; 3 and 4 play effects, and 5 takes the default.
    switch (data[0] % 6) {
      case 0:
        readModel(input);
        break;
      case 1:
        readModel(damaged(good, input));
        break;
      case 2: {
        auto file = readTextureFile(damaged(texture, input), limit);
        // The reader was given this limit, so a larger picture is its error, and abort() is not
        // caught below as an exception would be. Four bytes a pixel make 262144 at most.
        if (file.width > limit || file.height > limit || file.picture.pixels.size() > limit * limit * 4) std::abort();
        break;
      }
      case 3:
        playEffect(input);
        break;
      case 4:
        playEffect(damaged(effect, input));
        break;
      default:
        // Text that is not JSON gives no value and ends here. Otherwise the names come from the
        // description itself, so each lookup asks for a frame that the atlas was given.
        if (auto description = parseJson(textOf(input))) {
          AtlasTextureResource atlas(*description, "", 0);
          for (auto& [name, frame] : (*description)["frames"].object()) {
            atlas.getUMultipy(name);
            atlas.getFrameHeight(name);
          }
        }
    }
  } catch (const std::exception&) {
    // How broken files are refused.
  }
  return 0;
}
