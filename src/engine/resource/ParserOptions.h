#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "base/Signal.h"

namespace karvo {

class AbstractSceneNode;
class Effect;
class ILoader;
class ParserOptions;
class Properties;
class SceneController;
using NodePtr = std::shared_ptr<AbstractSceneNode>;

// Reads one kind of scene file. A parser serves one file.
class IParser {
 public:
  virtual ~IParser() = default;
  virtual bool isParsable(std::span<const uint8_t> bytes) = 0;
  // Throws std::exception for a broken file.
  virtual NodePtr parse(std::span<const uint8_t> bytes) = 0;

  std::string basePath;  // the folder of the file, with its last "/"
};

using ParserFactory = std::function<std::unique_ptr<IParser>(const std::shared_ptr<ParserOptions>&)>;

// How the meshes of a file are made.
struct ParserMeshOptions {
  std::shared_ptr<Effect> effect;              // none: that of the basic shader
  std::shared_ptr<Properties> meshPropertics;  // set on every material
  std::vector<std::shared_ptr<SceneController>> meshControllers;
  bool meshComputeNormals = false;
  bool meshComputeTangents = false;
  uint32_t vertexStreamUsage = 0;
  uint32_t indexStreamUsage = 0;
};

// How a scene file is read, and where what it names comes from.
class ParserOptions {
 public:
  using PathFunction = std::function<std::string(const std::string& path, bool isTexture, const ParserOptions&)>;
  using LoaderFunction = std::function<std::shared_ptr<ILoader>(const std::string& path, bool isTexture,
                                                                const std::shared_ptr<ParserOptions>&)>;
  ParserOptions();

  ParserFactory parser;  // none: the first registered one that takes the file
  PathFunction dependencyPathFunction;
  LoaderFunction dependencyLoaderFunction;  // none: dependencies are left out
  bool mipmapTextures = true;
  ParserMeshOptions meshOptions;
  bool isExternalMesh = false;  // the file belongs to a model; it names no further files of meshes

  std::shared_ptr<ParserOptions> clone() const { return std::make_shared<ParserOptions>(*this); }
};

}  // namespace karvo
