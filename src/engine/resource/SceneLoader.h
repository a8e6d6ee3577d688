#pragma once

#include <span>
#include <vector>

#include "engine/resource/ILoader.h"
#include "engine/resource/ParserOptions.h"
#include "system/ByteArray.h"

namespace karvo {

class Geometry;

// Turns a scene file into nodes. What it holds is a template: groups get copies.
class SceneLoader : public ILoader {
 public:
  explicit SceneLoader(std::shared_ptr<ParserOptions> options = nullptr);
  ~SceneLoader() override;

  // Parsers that are tried, in this order, where the options name none. Registering twice is ignored.
  static void registerParser(const std::string& name, ParserFactory parser);

  const std::shared_ptr<ParserOptions>& parserOptions() const { return options_; }
  void setParserOptions(std::shared_ptr<ParserOptions> options) { options_ = std::move(options); }
  const NodePtr& data() const { return data_; }
  bool hasContent() const override { return data_ != nullptr; }

  void startLoad(const std::string& url, int retry = 0) override;
  bool reloadLostContext(const std::string& url) override;
  // Throws std::runtime_error when it is busy, or nobody can read the bytes.
  void loadBytes(std::span<const uint8_t> bytes);
  void dispose() override;

 private:
  enum class State { Idle, Loading, Parsing };

  void parsed(NodePtr node);

  State state_ = State::Idle;
  std::shared_ptr<ParserOptions> options_;
  NodePtr data_;
  std::vector<std::shared_ptr<Geometry>> geometries_;
  Handle file_, later_;
};

}  // namespace karvo
