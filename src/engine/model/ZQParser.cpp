/*
 * Turns the bytes of a model file into scene nodes in two stages. First the chunk tree is walked
 * once, which files nodes, meshes, materials and textures under their ids and collects the
 * hierarchy records. Then the records are applied in file order: they make scene nodes on demand,
 * ask for textures, and hand material properties to meshes or start the load of an external mesh
 * file. The order counts, because a material passes on just the textures that earlier records have
 * put into its slots. Objects that no record needs are not built, except that a file without
 * records shows its meshes.
 */
#include "engine/model/ZQParser.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstring>
#include <glm/gtc/type_ptr.hpp>
#include <map>
#include <stdexcept>
#include <variant>

#include "base/Log.h"
#include "engine/graphics/IndexStream.h"
#include "engine/graphics/Shaders.h"
#include "engine/graphics/VertexStream.h"
#include "engine/model/ZQFormat.h"
#include "engine/resource/SceneLoader.h"
#include "engine/resource/TextureLoader.h"
#include "engine/scene/Geometry.h"
#include "engine/scene/Group.h"
#include "engine/scene/Mesh.h"
#include "system/ByteArray.h"

namespace karvo {

namespace {

using Span = std::span<const uint8_t>;

struct NodeObject {
  std::string name;
  glm::mat4 transform{1};
};

// A mesh as the file gives it. makeMesh() moves the two arrays out, so it can serve for one scene
// mesh only.
struct MeshObject {
  std::string name;
  VertexFormat format;
  std::vector<float> vertices;
  std::vector<uint16_t> indices;
  BoundingBox box{};
  uint16_t culling = ZQChunk::TRIANGLE_CULLING_BACK;
  glm::mat4 transform{1};
};

struct MaterialObject {
  std::map<Property, std::shared_ptr<TextureResource>> slots;
};

struct TextureObject {
  std::string name;
  std::shared_ptr<TextureResource> texture;
  bool isRequested = false;
};

using Object = std::variant<NodeObject, MeshObject, MaterialObject, TextureObject>;

struct Record {
  uint32_t child, parent;
  uint16_t type;
};

struct Chunk {
  uint16_t id;
  Span body;
};

// Takes the next chunk from the front. One that runs over what holds it is an error.
Chunk takeChunk(Span& rest) {
  ByteReader reader(rest);
  uint16_t id = reader.u16();
  // A length below 6 counts as 6, an empty chunk, so that each step moves forward and the loops
  // over chunks come to an end.
  uint32_t length = std::max(reader.u32(), ZQChunk::HEADER_SIZE);
  if (length > rest.size()) throw EndOfBytes();
  Chunk chunk{id, rest.subspan(ZQChunk::HEADER_SIZE, length - ZQChunk::HEADER_SIZE)};
  rest = rest.subspan(length);
  return chunk;
}

// The chunks in a body. One with the id of its own container is opened as if its content stood there.
template <class Handler>
void forEachChunk(Span body, uint16_t ownId, Handler handle) {
  while (!body.empty()) {
    Span rest = body;
    Chunk chunk = takeChunk(rest);
    if (chunk.id == ownId) {
      // Only the 6 bytes of the header go, so the content comes up next as chunks of this level,
      // and the siblings behind it follow without a gap. A container of 20 bytes leaves its 14
      // bytes of content in front.
      body = body.subspan(ZQChunk::HEADER_SIZE);
      continue;
    }
    handle(chunk);
    body = rest;
  }
}

glm::mat4 readMatrix(Span body) {
  ByteReader reader(body);
  glm::mat4 matrix;
  // glm stores one column after another, so the first four floats become the first column and
  // floats 13 to 15 the translation.
  for (int i = 0; i < 16; ++i) glm::value_ptr(matrix)[i] = reader.f32();
  matrix[3][3] = 1;
  return matrix;
}

VertexFormat readVertexFormat(Span body) {
  using namespace ZQVertexComponentType;
  ByteReader reader(body);
  uint16_t bits = reader.u16(), floats = reader.u16();
  constexpr std::pair<Bit, VertexComponent> kComponents[] = {
      {POSITION, VertexComponent::XYZ},    {COLOR, VertexComponent::RGBA}, {NORMAL, VertexComponent::NORMAL},
      {TANGENT, VertexComponent::TANGENT}, {UV, VertexComponent::UV},      {ST, VertexComponent::ST}};
  // Bits up to ST may be set, so 127 passes and 128 does not. 37, which is 1 + 4 + 32, gives
  // position, normal and UV. BINORMAL passes here but adds no component, so floats that the file
  // counts for it make the check below throw.
  if (bits >= 2 * ST) throw std::runtime_error("unknow vertex component error!");
  VertexFormat format;
  for (auto& [bit, component] : kComponents) {
    if (bits & bit) format.addComponent(component);
  }
  if (format.numFloats() != floats || floats == 0) throw std::runtime_error("vertex format error!");
  return format;
}

template <class T>
std::vector<T> readArray(ByteReader& reader, size_t count) {
  auto bytes = reader.bytes(count * sizeof(T));
  std::vector<T> values(count);
  // Copied as raw bytes, because values in an unpadded file need not be aligned. This takes the
  // machine to be little-endian, as the file is. An empty vector may have a null data(), hence the
  // test.
  if (count > 0) std::memcpy(values.data(), bytes.data(), bytes.size());
  return values;
}

MeshObject readMesh(std::string name, Span body) {
  MeshObject mesh;
  mesh.name = std::move(name);
  forEachChunk(body, ZQChunk::MESH, [&](const Chunk& chunk) {
    ByteReader reader(chunk.body);
    switch (chunk.id) {
      case ZQChunk::MESH_VERTEX_FORMAT:
        mesh.format = readVertexFormat(chunk.body);
        break;
      case ZQChunk::MESH_VERTICES:
        // The count is of vertices, so the format chunk has to come before this one. With 8 floats
        // to a vertex, a count of 3 reads 24 floats.
        mesh.vertices = readArray<float>(reader, size_t{reader.u16()} * mesh.format.numFloats());
        break;
      case ZQChunk::MESH_INDICES:
        mesh.indices = readArray<uint16_t>(reader, size_t{reader.u16()} * 3);
        break;
      case ZQChunk::MESH_BOUNDING_BOX:
        for (auto* corner : {&mesh.box.minimum, &mesh.box.maximum}) {
          for (int axis = 0; axis < 3; ++axis) (*corner)[axis] = reader.f32();
        }
        break;
      case ZQChunk::MESH_TRIANGLE_CULLING:
        mesh.culling = reader.u16();
        break;
      case ZQChunk::MESH_TRANSFORM:
        mesh.transform = readMatrix(chunk.body);
        break;
      default:
        break;
    }
  });
  return mesh;
}

// Of the meshes that the model uses; others may lack anything.
void requireWhole(const MeshObject& mesh) {
  if (mesh.vertices.empty() || mesh.indices.empty()) {
    throw std::runtime_error(fmt::format("The mesh '{}' has no vertices or no triangles.", mesh.name));
  }
  // Vertices that were read imply a format of at least one float, so this does not divide by zero.
  // 24 floats at 8 each make 3 vertices, and the largest index may then be 2.
  size_t count = mesh.vertices.size() / mesh.format.numFloats();
  if (mesh.vertices.size() % mesh.format.numFloats() != 0 ||
      *std::max_element(mesh.indices.begin(), mesh.indices.end()) >= count) {
    throw std::runtime_error(fmt::format("The mesh '{}' names vertices that it does not have.", mesh.name));
  }
}

NodeObject readNode(std::string name, Span body) {
  NodeObject node{std::move(name)};
  forEachChunk(body, ZQChunk::NODE, [&](const Chunk& chunk) {
    if (chunk.id == ZQChunk::NODE_TRANSFORM) node.transform = readMatrix(chunk.body);
  });
  return node;
}

// Builds the scene from what a file holds.
class Builder {
 public:
  Builder(std::shared_ptr<ParserOptions> options, const std::string& basePath)
      : options_(std::move(options)), basePath_(basePath) {}

  void readPrimary(Span body) {
    forEachChunk(body, ZQChunk::PRIMARY, [&](const Chunk& chunk) {
      switch (chunk.id) {
        case ZQChunk::NODE:
        case ZQChunk::MESH:
        case ZQChunk::MARTERIAL:
        case ZQChunk::TEXTURE: {
          ByteReader reader(chunk.body);
          uint32_t id = reader.u32();
          auto name = reader.text();
          // A repeated id replaces the object that came first. The body handed on starts behind
          // the id and the name, where the object's own chunks begin.
          objects_.insert_or_assign(id, readObject(chunk.id, std::move(name), chunk.body.subspan(reader.position())));
          break;
        }
        case ZQChunk::HIERARCHY: {
          ByteReader reader(chunk.body);
          while (reader.available() > 0) {
            uint32_t child = reader.u32(), parent = reader.u32();
            records_.push_back({child, parent, reader.u16()});
          }
          break;
        }
        default:
          break;
      }
    });
  }

  NodePtr build() {
    for (auto& record : records_) apply(record);
    if (records_.empty()) {
      // With no hierarchy to say what is used, every mesh of the file is shown, in the order of
      // the ids.
      for (auto& [id, object] : objects_) {
        if (std::holds_alternative<MeshObject>(object)) node(id);
      }
    }
    // Alone it comes without the root, unless meshes are still to arrive there.
    if (root_->numChildren() == 1 && !isWaiting_) {
      auto only = root_->getChildAt(0);
      root_->removeChildAt(0);
      return only;
    }
    return root_;
  }

 private:
  static Object readObject(uint16_t id, std::string name, Span body) {
    if (id == ZQChunk::NODE) return readNode(std::move(name), body);
    if (id == ZQChunk::MESH) return readMesh(std::move(name), body);
    if (id == ZQChunk::MARTERIAL) return MaterialObject{};
    return TextureObject{std::move(name), nullptr, false};
  }

  template <class T>
  T& object(uint32_t id) {
    auto found = objects_.find(id);
    auto* typed = found == objects_.end() ? nullptr : std::get_if<T>(&found->second);
    if (!typed)
      throw std::runtime_error(fmt::format("The hierarchy names object {}, which is missing or of another kind.", id));
    return *typed;
  }

  void apply(const Record& record) {
    if (record.type == ZQChunk::HIERARCHY_NODE) {
      node(record.child);
      if (record.parent != 0) {
        // The parent is checked for its kind and then made beside the child; the two are not
        // linked.
        object<NodeObject>(record.parent);
        node(record.parent);
      }
    } else if (record.type == ZQChunk::HIERARCHY_MARTERIAL) {
      auto& material = object<MaterialObject>(record.parent);
      auto found = objects_.find(record.child);
      if (found != objects_.end() && std::holds_alternative<MeshObject>(found->second)) {
        auto mesh = std::static_pointer_cast<Mesh>(node(record.child));
        mesh->material()->add(*propertiesOf(material));
      } else {
        loadExternal(record.child, propertiesOf(material));
      }
    } else if (record.type >= ZQChunk::HIERARCHY_EMISSIVE &&
               record.type <= ZQChunk::HIERARCHY_VECTOR_DISPLACEMENT_COLOR &&
               record.type != ZQChunk::HIERARCHY_SPECULAR && record.type != ZQChunk::HIERARCHY_BUMP &&
               options_->dependencyLoaderFunction) {
      auto& material = object<MaterialObject>(record.parent);
      // Type 6, diffuse, less 4 gives index 2, the diffuse map. Without a loader function in the
      // options no texture record gets here, and specular and bump records are left out as well.
      auto slot = ZQChunk::SLOTS[record.type - ZQChunk::HIERARCHY_EMISSIVE];
      if (auto texture = load(object<TextureObject>(record.child))) material.slots[slot] = std::move(texture);
    }
  }

  // The node of an object, made when it is first needed; all end up side by side.
  NodePtr node(uint32_t id) {
    // A second request gives the same node, which also keeps makeMesh() from running again on
    // arrays that it has moved out.
    if (auto made = nodes_.find(id); made != nodes_.end()) return made->second;
    auto found = objects_.find(id);
    NodePtr made;
    if (found != objects_.end()) {
      if (auto* group = std::get_if<NodeObject>(&found->second)) {
        made = std::make_shared<Group>();
        made->setName(group->name);
        made->setTransform(group->transform);
      } else if (auto* mesh = std::get_if<MeshObject>(&found->second)) {
        made = makeMesh(*mesh);
      }
    }
    if (!made) throw std::runtime_error(fmt::format("The hierarchy names node {}, which does not exist.", id));
    nodes_[id] = made;
    root_->addChild(made);
    return made;
  }

  std::shared_ptr<Mesh> makeMesh(MeshObject& from) const {
    requireWhole(from);
    const auto& how = options_->meshOptions;
    bool needsNormals = how.meshComputeNormals && !from.format.hasComponent(VertexComponent::NORMAL);
    bool needsTangents = how.meshComputeTangents && !from.format.hasComponent(VertexComponent::TANGENT);
    bool computes = needsNormals || needsTangents;
    // Streams that are still to be computed on start as dynamic and turn static below, whatever
    // usage the options ask for.
    auto vertices = std::make_shared<VertexStream>(computes ? StreamUsage::DYNAMIC : how.vertexStreamUsage, from.format,
                                                   std::move(from.vertices));
    auto indices =
        std::make_shared<IndexStream>(computes ? StreamUsage::DYNAMIC : how.indexStreamUsage, std::move(from.indices));
    auto list = std::make_shared<VertexStreamList>();
    list->pushVertexStream(vertices);
    auto geometry = std::make_shared<Geometry>(Geometry::Streams{list}, indices, 0, -1, from.box);
    geometry->setName(from.name);
    if (needsTangents) {
      geometry->computeTangentSpace(needsNormals);
    } else if (needsNormals) {
      geometry->computeNormals();
    }
    if (computes) {
      vertices->setUsage(StreamUsage::STATIC);
      indices->setUsage(StreamUsage::STATIC);
    }

    auto effect = how.effect ? how.effect : std::make_shared<Effect>(std::make_shared<BasicShader>());
    auto material = std::make_shared<Material>(std::move(effect));
    if (from.culling == ZQChunk::TRIANGLE_CULLING_NONE) material->setProperty(Property::triangleCulling, 0);
    if (from.culling == ZQChunk::TRIANGLE_CULLING_FONT) material->setProperty(Property::triangleCulling, 2);
    if (how.meshPropertics) material->add(*how.meshPropertics);
    auto mesh = std::make_shared<Mesh>(std::move(geometry), std::move(material), from.name);
    mesh->setTransform(from.transform);
    for (auto& controller : how.meshControllers) {
      if (controller) mesh->addController(controller);
    }
    return mesh;
  }

  static std::shared_ptr<Properties> propertiesOf(const MaterialObject& material) {
    auto properties = std::make_shared<Properties>();
    auto diffuse = material.slots.find(Property::diffuseMap);
    for (auto& [slot, texture] : material.slots) {
      // A transparency map turns on alpha blending. If it is the very texture of the diffuse slot,
      // it is not set a second time and the blending alone remains. Slots that name the same
      // texture object hold the same pointer, since load() keeps it.
      if (slot == Property::transparentColorMap) {
        properties->setProperty(Property::blending, Blending::ALPHA);
        if (diffuse != material.slots.end() && diffuse->second == texture) continue;
      }
      properties->setProperty(slot, texture);
    }
    return properties;
  }

  std::shared_ptr<TextureResource> load(TextureObject& texture) {
    if (texture.isRequested) return texture.texture;
    texture.isRequested = true;
    const auto& name = texture.name;
    // Only the last part of the path counts: maps\wall.jpg gives wall.jpg, with either kind of
    // slash.
    auto file = name.substr(name.find_last_of("/\\") + 1);  // npos + 1 is 0
    if (file.empty() || file == "." || file == "..") throw std::runtime_error("A texture of the model has no name.");
    std::string folder = basePath_;
    if (name.find("\\texture\\scene\\common\\") != std::string::npos) {
      folder = "assets/image/scene/common/";
    } else if (auto at = folder.find("/model/"); at != std::string::npos) {
      // The base path assets/model/x/ becomes assets/image/x/. Only the first match is replaced,
      // and a path without one is used as it stands.
      folder.replace(at, 7, "/image/");
    }
    auto loader = options_->dependencyLoaderFunction(folder + file, true, options_);
    if (auto* typed = dynamic_cast<TextureLoader*>(loader.get())) texture.texture = typed->textureResource();
    return texture.texture;
  }

  // For an id that is not a mesh of this file. The external file gets its material through the
  // options, whose properties makeMesh() adds to each mesh. One level is the limit: a file loaded
  // this way asks for no further ones.
  void loadExternal(uint32_t id, std::shared_ptr<Properties> properties) {
    if (options_->isExternalMesh) {
      logWarning("The external mesh file in {} names another one, {}; it is left out.", basePath_, id);
      return;
    }
    // A clone, because the flag and the properties set here are for this one file and must not
    // reach the options of the current model.
    auto own = options_->clone();
    own->isExternalMesh = true;
    if (own->meshOptions.meshPropertics) {
      auto all = cloneProperties(*own->meshOptions.meshPropertics);
      all->add(*properties);
      properties = std::move(all);
    }
    own->meshOptions.meshPropertics = std::move(properties);
    isWaiting_ = true;
    // With the base path assets/model/x/ and the id 17 this asks for assets/model/x/17.ZQE.
    root_->load(fmt::format("{}{}.ZQE", basePath_, id), own);
  }

  std::shared_ptr<ParserOptions> options_;
  const std::string& basePath_;
  std::map<uint32_t, Object> objects_;
  std::vector<Record> records_;
  std::map<uint32_t, NodePtr> nodes_;
  std::shared_ptr<Group> root_ = std::make_shared<Group>();
  bool isWaiting_ = false;
};

}  // namespace

bool ZQParser::isParsable(std::span<const uint8_t> bytes) {
  // Three letters and two bytes of version. A file that passes starts with Z, Q, M, 100, 0.
  if (bytes.size() < ZQChunk::SIGNATURE.size() + 2) return false;
  return textOf(bytes).substr(0, 3) == ZQChunk::SIGNATURE && ByteReader(bytes.subspan(3)).u16() == ZQChunk::VERSION;
}

NodePtr ZQParser::parse(std::span<const uint8_t> bytes) {
  if (!isParsable(bytes)) throw std::runtime_error("Invalid datatype for this parser.");
  Builder builder(options_, basePath);
  // The first chunk is read as if it stood in a primary one, which it should be. What follows it is left.
  auto first = bytes.subspan(ZQChunk::SIGNATURE.size() + 2), rest = first;
  // Called for its effect on rest alone. The difference in size is the first chunk with its
  // header, which readPrimary() needs in order to see the primary id and open it.
  takeChunk(rest);
  builder.readPrimary(first.first(first.size() - rest.size()));
  return builder.build();
}

}  // namespace karvo
