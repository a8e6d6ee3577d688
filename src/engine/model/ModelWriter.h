#pragma once

#include <cstdint>
#include <glm/mat4x4.hpp>
#include <string>
#include <vector>

#include "engine/model/ZQFormat.h"
#include "system/ByteArray.h"

namespace karvo {

// A model to be written. Materials, nodes and meshes name one another by their place in the lists.
struct ModelData {
  struct Texture {
    // Looked up as PATH's file name in the image folder that mirrors the model's, with the ending ".atf".
    std::string path;
    uint16_t slot = ZQChunk::HIERARCHY_DIFFUSE;  // HIERARCHY_AMBIENT is the light map, read at ST
  };
  struct Material {
    std::string name;
    std::vector<Texture> textures;
  };
  struct Node {
    std::string name;
    glm::mat4 transform{1};
    int parent = -1;  // a node; -1 is the root
  };
  struct Mesh {
    std::string name;
    // Bits of ZQVertexComponentType, and the floats of the vertices in that order.
    uint16_t components = ZQVertexComponentType::POSITION | ZQVertexComponentType::UV;
    std::vector<float> vertices;
    // Three a triangle, counter-clockwise as seen from outside.
    std::vector<uint16_t> indices;
    uint16_t culling = ZQChunk::TRIANGLE_CULLING_BACK;
    glm::mat4 transform{1};
    int material = -1;
    int node = -1;
  };
  // A mesh in a file of its own, NUMBER.ZQE beside the model. That file is written like a model.
  struct External {
    uint32_t number = 0;  // above 1,000,000, where no other object of the file has its own
    int material = -1;
  };

  std::vector<Material> materials;
  std::vector<Node> nodes;
  std::vector<Mesh> meshes;
  std::vector<External> externals;
};

size_t floatsPerVertex(const ModelData::Mesh& mesh);

// Throws std::invalid_argument for a model that could not be read back.
Bytes writeModel(const ModelData& model);

}  // namespace karvo
