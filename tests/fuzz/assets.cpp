// Downloaded models, textures and atlas descriptions. The first byte picks the reader; a model is read as it
// is, or as a good one that the input damages, three bytes a change: where, and the new value.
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
#include "engine/scene/Geometry.h"
#include "engine/scene/Group.h"
#include "engine/scene/Mesh.h"
#include "system/Json.h"

using namespace karvo;

namespace {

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
  if (!parser.isParsable(bytes)) return;
  auto node = parser.parse(bytes);
  if (auto mesh = std::dynamic_pointer_cast<Mesh>(node)) mesh->geometry()->boundingBox();
  node->clone();
}

}  // namespace

extern "C" int LLVMFuzzerInitialize(int*, char***) {
  new Application();  // for the whole run
  setLogSink([](LogLevel, std::string_view) {});
  return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size == 0) return 0;
  const std::span<const uint8_t> input(data + 1, size - 1);
  static const Bytes good = goodModel(), texture = writeTextureFile(Image(4, 4), true);
  constexpr uint32_t limit = 256;
  try {
    switch (data[0] % 4) {
      case 0:
        readModel(input);
        break;
      case 1:
        readModel(damaged(good, input));
        break;
      case 2: {
        auto file = readTextureFile(damaged(texture, input), limit);
        if (file.width > limit || file.height > limit || file.picture.pixels.size() > limit * limit * 4) std::abort();
        break;
      }
      default:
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
