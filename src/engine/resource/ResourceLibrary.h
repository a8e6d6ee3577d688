#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/resource/ILoader.h"

namespace karvo {

class TextureResource;

// A buffer or program that is made again from its copy when the GPU lost it.
class GpuResource {
 public:
  enum class Kind { VertexBuffer, IndexBuffer, Program };
  virtual ~GpuResource() = default;
  virtual Kind kind() const = 0;
  virtual void lostContextHandler() = 0;
};

// The one cache of loaded files: an address has one loader, shared by all who ask. What has loaded goes to
// the GPU at once. It counts no users: removing an entry frees it for everybody.
class ResourceLibrary {
 public:
  // Made on first use; null without an Application.
  static ResourceLibrary* instance();
  ResourceLibrary() = default;
  ~ResourceLibrary();

  std::shared_ptr<ILoader> getItem(const std::string& url) const;  // or null
  // The loader under the address when it is of that kind, else null.
  template <class T>
  std::shared_ptr<T> getItemAs(const std::string& url) const {
    return std::dynamic_pointer_cast<T>(getItem(url));
  }
  // Starts the loader unless it is complete; one that cannot start fails as a missing file does. Throws
  // std::invalid_argument for an address that is taken.
  std::shared_ptr<ILoader> addItem(const std::string& url, std::shared_ptr<ILoader> loader);
  void removeItem(const std::string& url, bool dispose = true);
  void removeAllItems(const std::vector<std::string>& exclude = {});
  // Nothing is loading any more; failed loads count as complete.
  bool isCompleted() const;
  std::string dumpNotCompleted() const;

  // Sends what the loader holds to the GPU; does nothing while there is no context.
  static void upload(ILoader& loader);

  uint32_t RegisterTexture(TextureResource* texture);
  void UnRegisterTexture(uint32_t handle, const TextureResource* texture);
  uint32_t RegisterGpuResource(GpuResource* resource);
  void UnRegisterGpuResource(uint32_t handle, const GpuResource* resource);
  struct Counts {
    int Texture = 0, vertexBuffer = 0, indexBuffer = 0, shaderBuffer = 0;
  };
  Counts getResourceNum() const;
  void dumpTexture() const;  // logs every texture with its file
  // Makes everything on the GPU again after its context was lost.
  void restoreLostContext();
  // Does that whenever the signal is raised; the viewport has one.
  template <class... Args>
  void addLostContextListener(Signal<Args...>& signal) {
    onLostContext_.push_back(signal.add(restoring(), [this](Args...) { restoreLostContext(); }));
  }
  template <class... Args>
  void removeLostContextListener(Signal<Args...>& signal) {
    signal.remove(restoring());
  }

 private:
  CallbackId restoring() { return {this, &ResourceLibrary::restoreLostContext}; }

  struct Entry {
    std::shared_ptr<ILoader> loader;
    Handle onComplete, onError, failure;
  };
  std::map<std::string, Entry> loaders_;
  std::vector<TextureResource*> textures_;
  std::vector<GpuResource*> resources_;
  std::vector<Handle> onLostContext_;
};

}  // namespace karvo
