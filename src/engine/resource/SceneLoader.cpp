/*
 * Reads a scene file, has a parser turn its bytes into nodes and reports completion from a timer.
 * startLoad asks AssetFile for the bytes, loadBytes picks the parser, and parsed keeps the result
 * and schedules finish. A load can begin only while state_ is Idle. The geometries of the first
 * load are remembered, so that a later one can refill them for copies already in use.
 */
#include "engine/resource/SceneLoader.h"

#include <algorithm>
#include <stdexcept>

#include "base/Application.h"
#include "base/Log.h"
#include "engine/graphics/IndexStream.h"
#include "engine/graphics/VertexStream.h"
#include "engine/resource/AssetFile.h"
#include "engine/scene/Geometry.h"
#include "engine/scene/Group.h"
#include "engine/scene/Mesh.h"
#include "system/Timers.h"

namespace karvo {

namespace {
struct RegisteredParsers {
  std::vector<std::pair<std::string, ParserFactory>> all;
};

// A null node, or one that is neither mesh nor group, gives an empty list.
std::vector<std::shared_ptr<Mesh>> meshesOf(const NodePtr& node) {
  if (auto mesh = std::dynamic_pointer_cast<Mesh>(node)) return {mesh};
  auto group = std::dynamic_pointer_cast<Group>(node);
  return group ? group->getDescendantsByType<Mesh>() : std::vector<std::shared_ptr<Mesh>>{};
}
}  // namespace

// Null becomes default options, because loadBytes reads options_->parser without a check.
SceneLoader::SceneLoader(std::shared_ptr<ParserOptions> options)
    : ILoader("SceneLoader"), options_(options ? std::move(options) : std::make_shared<ParserOptions>()) {}

SceneLoader::~SceneLoader() = default;

void SceneLoader::registerParser(const std::string& name, ParserFactory parser) {
  auto& all = Application::current()->ensure<RegisteredParsers>().all;
  auto isSame = [&](auto& known) { return known.first == name; };
  if (std::none_of(all.begin(), all.end(), isSame)) all.emplace_back(name, std::move(parser));
}

void SceneLoader::startLoad(const std::string& url, int) {
  if (state_ != State::Idle) throw std::logic_error("This controller is already loading an asset.");
  isComplete_ = false;
  state_ = State::Loading;
  name_ = url;
  auto& files = *AssetFile::instance();
  file_ = files.guard(files.loadFile(
      url,
      [this](uint32_t task, const std::string&, const Bytes& bytes) {
        // Back to Idle first, since loadBytes throws in any other state.
        state_ = State::Idle;
        try {
          loadBytes(bytes);
        } catch (const std::exception& broken) {
          logError("The scene file {} cannot be read: {}", name_, broken.what());
          fail(task, broken.what());
        }
      },
      [this](uint32_t task, const std::string& uri) {
        state_ = State::Idle;
        // A handler may drop the last other reference to this loader. As end is declared after
        // alive, it is destroyed before it, so the flag is written while the loader still exists.
        auto alive = shared_from_this();
        // Complete only when everybody has heard of it, whatever they throw.
        struct End {
          bool& isComplete;
          ~End() { isComplete = true; }
        } end{isComplete_};
        error.execute(*this, task, uri);
      }));
}

bool SceneLoader::reloadLostContext(const std::string& url) {
  startLoad(url);
  return true;
}

void SceneLoader::loadBytes(std::span<const uint8_t> bytes) {
  if (state_ != State::Idle) throw std::logic_error("This loader is already loading an asset.");
  state_ = State::Parsing;
  progress.execute(*this, 0.5);

  std::unique_ptr<IParser> parser;
  if (options_->parser) {
    parser = options_->parser(options_);
    // A parser named in the options has no fallback among the registered ones.
    if (!parser->isParsable(bytes)) throw std::runtime_error("Invalid datatype for this parser.");
  } else {
    for (auto& known : Application::current()->ensure<RegisteredParsers>().all) {
      // A new parser is made for each try, and the first that accepts the bytes is used.
      parser = known.second(options_);
      if (parser->isParsable(bytes)) break;
      parser = nullptr;
    }
    if (!parser) throw std::runtime_error("No parser could be found for this datatype.");
  }
  // The slash is kept: map/a.bin gives map/, and a.bin gives an empty path.
  parser->basePath = name_.substr(0, name_.rfind('/') + 1);  // npos + 1 is 0
  parsed(parser->parse(bytes));
}

void SceneLoader::parsed(NodePtr node) {
  auto meshes = meshesOf(node);
  if (geometries_.empty()) {
    for (auto& mesh : meshes) geometries_.push_back(mesh->geometry());
  } else {
    // Read again: copies in use share these geometries, and so get the new shapes.
    for (size_t i = 0; i < std::min(geometries_.size(), meshes.size()); ++i) {
      // Paired by position: with 3 remembered and 2 read, the third keeps its old streams.
      auto now = meshes[i]->geometry();
      if (!geometries_[i] || !now) continue;
      geometries_[i]->dispose();
      geometries_[i]->setIndexStream(now->indexStream());
      geometries_[i]->setVertexStream(now->getVertexStream());
    }
  }
  state_ = State::Idle;
  data_ = std::move(node);
  // Deferred, so finish runs after loadBytes has returned.
  later_ = Timers::instance()->after(0, [this] { finish(); });
}

void SceneLoader::dispose() {
  // Both are dropped first, as their callbacks use this loader. geometries_ stays filled, so a
  // load after this takes the refill path in parsed.
  file_.reset();
  later_.reset();
  state_ = State::Idle;
  ILoader::dispose();
  if (auto group = std::dynamic_pointer_cast<Group>(data_)) {
    group->disposeAllChildren();
  } else if (auto mesh = std::dynamic_pointer_cast<Mesh>(data_)) {
    mesh->dispose();
  }
  data_ = nullptr;
}

}  // namespace karvo
