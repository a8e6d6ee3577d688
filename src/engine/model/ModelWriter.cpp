/*
 * Turns a ModelData into the bytes of a model file: a signature and version, then one primary
 * chunk that holds all others. Objects get running ids in the order materials, textures, nodes,
 * meshes. While they are written, writeModel gathers child and parent records, and these go out
 * last as the hierarchy chunk. Chunk lengths are filled in by destructors, so the scopes in this
 * code decide which chunk contains which.
 */
#include "engine/model/ModelWriter.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <glm/gtc/type_ptr.hpp>
#include <glm/vec3.hpp>
#include <stdexcept>

namespace karvo {

namespace {

// Writes a chunk's head now and its length when it ends.
class Chunk {
 public:
  // Remembers an offset and not a pointer, because the bytes may move as they grow. The 0 holds
  // the place of the length.
  Chunk(ByteWriter& out, uint16_t id) : out_(out), start_(out.bytes.size()) {
    out.u16(id);
    out.u32(0);
  }
  Chunk(ByteWriter& out, uint16_t id, uint32_t objectId, const std::string& name) : Chunk(out, id) {
    out.u32(objectId);
    out.text(name);
  }
  ~Chunk() {
    // The length counts the six bytes of the head as well: the vertex format chunk, with two
    // 16-bit values, has 2 + 4 + 4 = 10. It is stored low byte first, right behind the id.
    auto length = static_cast<uint32_t>(out_.bytes.size() - start_);
    for (size_t i = 0; i < 4; ++i) out_.bytes[start_ + 2 + i] = static_cast<uint8_t>(length >> (8 * i));
  }
  Chunk(const Chunk&) = delete;
  Chunk& operator=(const Chunk&) = delete;

 private:
  ByteWriter& out_;
  size_t start_;
};

void writeMatrix(ByteWriter& out, uint16_t id, const glm::mat4& matrix) {
  // An identity matrix is left out, so a missing chunk stands for it.
  if (matrix == glm::mat4(1)) return;
  Chunk chunk(out, id);
  // glm stores columns one after another, so the translation is in floats 12 to 14.
  for (int i = 0; i < 16; ++i) out.f32(glm::value_ptr(matrix)[i]);
}

void require(bool condition, const std::string& mesh, const char* what) {
  if (!condition) throw std::invalid_argument(fmt::format("The mesh '{}' {}.", mesh, what));
}

void writeMesh(ByteWriter& out, uint32_t id, const ModelData::Mesh& mesh) {
  const size_t stride = floatsPerVertex(mesh);
  // Must come before the remainder below: without any component the stride would be 0, and the
  // division undefined.
  require(mesh.components & ZQVertexComponentType::POSITION, mesh.name, "has no positions");
  require(mesh.components < 128, mesh.name, "has unknown vertex components");
  require(mesh.vertices.size() % stride == 0, mesh.name, "ends inside a vertex");
  size_t count = mesh.vertices.size() / stride, triangles = mesh.indices.size() / 3;
  // The count is written in 16 bits, which sets the upper limit. At least one vertex is needed for
  // the bounding box to start from.
  require(count > 0 && count <= 65535, mesh.name, "has no vertices, or more than 65535");
  require(mesh.indices.size() % 3 == 0 && triangles > 0 && triangles <= 65535, mesh.name,
          "has no whole triangles, or more than 65535");
  require(std::all_of(mesh.indices.begin(), mesh.indices.end(), [&](auto index) { return index < count; }), mesh.name,
          "names vertices that it does not have");
  require(std::all_of(mesh.vertices.begin(), mesh.vertices.end(), [](float value) { return std::isfinite(value); }),
          mesh.name, "has a vertex that is not finite");

  // Lives to the end of the function, so that the chunks below are nested in it. Each of them has
  // a block of its own, which completes its length before the next begins.
  Chunk object(out, ZQChunk::MESH, id, mesh.name);
  {
    Chunk chunk(out, ZQChunk::MESH_VERTEX_FORMAT);
    out.u16(mesh.components);
    out.u16(static_cast<uint32_t>(stride));
  }
  {
    Chunk chunk(out, ZQChunk::MESH_VERTICES);
    out.u16(static_cast<uint32_t>(count));
    for (float value : mesh.vertices) out.f32(value);
  }
  {
    Chunk chunk(out, ZQChunk::MESH_INDICES);
    out.u16(static_cast<uint32_t>(triangles));
    for (auto index : mesh.indices) out.u16(index);
  }
  {
    // Relies on the position being the first three floats of each vertex. Vertices (1, 5, 0) and
    // (-2, 3, 4) give the corners (-2, 3, 0) and (1, 5, 4). The box is that of the vertices before
    // mesh.transform.
    glm::vec3 least(mesh.vertices[0], mesh.vertices[1], mesh.vertices[2]), most = least;
    for (size_t i = 0; i < mesh.vertices.size(); i += stride) {
      for (int axis = 0; axis < 3; ++axis) {
        float value = mesh.vertices[i + static_cast<size_t>(axis)];
        least[axis] = std::min(least[axis], value);
        most[axis] = std::max(most[axis], value);
      }
    }
    Chunk chunk(out, ZQChunk::MESH_BOUNDING_BOX);
    for (auto& corner : {least, most}) {
      for (int axis = 0; axis < 3; ++axis) out.f32(corner[axis]);
    }
  }
  if (mesh.culling != ZQChunk::TRIANGLE_CULLING_BACK) {
    Chunk chunk(out, ZQChunk::MESH_TRIANGLE_CULLING);
    out.u16(mesh.culling);
  }
  writeMatrix(out, ZQChunk::MESH_TRANSFORM, mesh.transform);
}

}  // namespace

size_t floatsPerVertex(const ModelData::Mesh& mesh) {
  using namespace ZQVertexComponentType;
  constexpr std::pair<Bit, size_t> kFloats[] = {{POSITION, 3}, {COLOR, 4}, {NORMAL, 3}, {TANGENT, 3}, {UV, 2}, {ST, 2}};
  size_t sum = 0;
  // POSITION with UV gives 3 + 2 = 5 floats. Bits outside the table add nothing.
  for (auto [bit, count] : kFloats) sum += mesh.components & bit ? count : 0;
  return sum;
}

Bytes writeModel(const ModelData& model) {
  struct Record {
    uint32_t child, parent;
    uint16_t type;
  };
  std::vector<Record> records;
  // Ids start at 1 because a parent of 0 means that there is none.
  uint32_t nextId = 1;
  // Turns a place in a list into an id, which works only while the objects of a list have
  // consecutive ids. If the nodes start at id 4, node 1 is 5. A node may thus name a parent that
  // comes later in the list.
  auto place = [](const auto& list, int index, uint32_t first) {
    if (index < 0) return uint32_t{0};
    if (static_cast<size_t>(index) >= list.size()) throw std::invalid_argument("The model names a part that it lacks.");
    return first + static_cast<uint32_t>(index);
  };

  ByteWriter out;
  for (char letter : ZQChunk::SIGNATURE) out.u8(static_cast<uint8_t>(letter));
  out.u16(ZQChunk::VERSION);
  {
    Chunk primary(out, ZQChunk::PRIMARY);
    uint32_t materials = nextId;
    // A temporary that ends with the statement, so the chunk holds just the id and the name.
    // Textures wait for a second loop, or their ids would fall between those of the materials.
    for (auto& material : model.materials) Chunk(out, ZQChunk::MARTERIAL, nextId++, material.name);
    for (size_t i = 0; i < model.materials.size(); ++i) {
      for (auto& texture : model.materials[i].textures) {
        // Before the meshes' records: a mesh takes the slots that are filled when it is reached.
        records.push_back({nextId, materials + static_cast<uint32_t>(i), texture.slot});
        Chunk(out, ZQChunk::TEXTURE, nextId++, texture.path);
      }
    }
    uint32_t nodes = nextId;
    for (auto& node : model.nodes) {
      // Reads nextId before the chunk below uses it up, so both carry the same id.
      records.push_back({nextId, place(model.nodes, node.parent, nodes), ZQChunk::HIERARCHY_NODE});
      Chunk object(out, ZQChunk::NODE, nextId++, node.name);
      writeMatrix(out, ZQChunk::NODE_TRANSFORM, node.transform);
    }
    for (auto& mesh : model.meshes) {
      records.push_back({nextId, place(model.nodes, mesh.node, nodes), ZQChunk::HIERARCHY_NODE});
      if (mesh.material >= 0) {
        records.push_back({nextId, place(model.materials, mesh.material, materials), ZQChunk::HIERARCHY_MARTERIAL});
      }
      writeMesh(out, nextId++, mesh);
    }
    for (auto& external : model.externals) {
      if (external.number < 1'000'000) throw std::invalid_argument("External meshes are numbered from 1,000,000 on.");
      // An external mesh has no chunk here, only this record under its own number.
      records.push_back(
          {external.number, place(model.materials, external.material, materials), ZQChunk::HIERARCHY_MARTERIAL});
    }
    // Declared after the primary chunk and therefore ended before it, which keeps it inside.
    Chunk hierarchy(out, ZQChunk::HIERARCHY);
    for (auto& record : records) {
      out.u32(record.child);
      out.u32(record.parent);
      out.u16(record.type);
    }
  }
  // The primary chunk has ended by now; its destructor still writes into out.bytes, so the bytes
  // may not be moved earlier.
  return std::move(out.bytes);
}

}  // namespace karvo
