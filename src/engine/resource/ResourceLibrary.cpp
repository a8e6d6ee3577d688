/*
 * Keeps one loader per address, sends finished ones to the GPU, and tracks textures, buffers and
 * programs so that they can be made again after a lost context. addItem hooks up its handlers
 * before it starts the load; on completion, upload chooses the mesh or texture path by the
 * loader's type. GPU objects are registered as plain pointers in two slot tables, where the index
 * is the handle. restoreLostContext walks those tables and not the loader map.
 */
#include "engine/resource/ResourceLibrary.h"

#include <algorithm>
#include <stdexcept>

#include "base/Application.h"
#include "base/EngineSettings.h"
#include "base/Graveyard.h"
#include "base/Log.h"
#include "base/Reports.h"
#include "engine/graphics/GpuResources.h"
#include "engine/graphics/IndexStream.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/TextureResource.h"
#include "engine/graphics/VertexStream.h"
#include "engine/resource/SceneLoader.h"
#include "engine/resource/TextureLoader.h"
#include "engine/scene/Geometry.h"
#include "engine/scene/Group.h"
#include "engine/scene/Mesh.h"
#include "media/gpu/Context3DResource.h"
#include "system/Clock.h"
#include "system/Timers.h"

namespace karvo {

namespace {
// A freed slot is used again before the table grows: with {A, null, C} the new one gets handle 1,
// with {A, B} it gets 2. The others never move, so handles given out earlier stay right.
template <class T>
uint32_t enter(std::vector<T*>& slots, T* one) {
  auto slot = std::find(slots.begin(), slots.end(), nullptr);
  if (slot == slots.end()) slot = slots.insert(slot, nullptr);
  *slot = one;
  return static_cast<uint32_t>(slot - slots.begin());
}

// Clears the slot but does not erase it, since erasing would shift the handles behind it. The
// pointer must match too: an old handle whose slot has gone to another object changes nothing.
template <class T>
void leave(std::vector<T*>& slots, uint32_t handle, const T* one) {
  if (handle < slots.size() && slots[handle] == one) slots[handle] = nullptr;
}

void uploadMesh(Mesh& mesh, Context3DResource& context) {
  int64_t start = clockMilliseconds();
  if (auto geometry = mesh.geometry(); geometry && geometry->indexStream() && geometry->format()) {
    geometry->indexStream()->resource().getIndexBuffer3D(context);
    for (size_t i = 0; i < geometry->format()->numComponents(); ++i) {
      auto* stream = geometry->getVertexStream()->getStreamByComponent(geometry->format()->getComponent(i));
      stream->resource().getVertexBuffer3D(context);
    }
  }
  if (auto effect = mesh.material() ? mesh.material()->effect() : nullptr) {
    for (size_t i = 0; i < effect->numPasses(); ++i) {
      // The pass is forked with this mesh's own bindings before its program is read, so meshes
      // that share an effect still go through this one by one.
      auto pass = effect->getPass(i)->fork(mesh.bindings(), PropertyBindings());
      if (pass->program) pass->program->prepareContext(context);
    }
  }
  PushServerLog::log("[ResourceLibrary][upload mesh] " + mesh.name() + ", " +
                     std::to_string(clockMilliseconds() - start) + "ms");
}
}  // namespace

ResourceLibrary* ResourceLibrary::instance() {
  auto* application = Application::current();
  return application ? &application->ensure<ResourceLibrary>() : nullptr;
}

ResourceLibrary::~ResourceLibrary() = default;

std::shared_ptr<ILoader> ResourceLibrary::getItem(const std::string& url) const {
  auto found = loaders_.find(url);
  return found == loaders_.end() ? nullptr : found->second.loader;
}

std::shared_ptr<ILoader> ResourceLibrary::addItem(const std::string& url, std::shared_ptr<ILoader> loader) {
  // Checked before anything changes, so a taken address leaves the existing entry and its handlers
  // alone.
  if (loaders_.count(url)) {
    throw std::invalid_argument("[ResourceLibrary][additem] _loaderTable[url] != undefined");
  }
  auto& entry = loaders_[url];
  entry.loader = loader;
  // A loader that is already complete gets no handlers and is not uploaded here.
  if (loader->isComplete()) {
    PushServerLog::log("[ResourceLibrary][additem] completed. url:" + url + ", loader:" + loader->name());
    return loader;
  }
  // An exception from the upload ends in the log and does not reach whoever raised the signal.
  entry.onComplete = loader->complete.add([](ILoader& done) {
    try {
      upload(done);
    } catch (const std::exception& error) {
      PushServerLog::log(std::string("[ResourceLibrary][onLoadComplete] upload error:") + error.what());
    }
  });
  entry.onError = loader->error.add([](ILoader& failed, uint32_t task, const std::string& text) {
    PushServerLog::log("[ResourceLibrary][onLoadError] errorId:" + std::to_string(task) + ", " + text +
                       ", loader:" + failed.name());
  });
  try {
    if (url.empty()) throw std::invalid_argument("no address");
    loader->startLoad(url);
  } catch (const std::exception& error) {
    logError("\"{}\" is not loaded: {}", url, error.what());
    // Put off to a timer so that the caller has the loader in hand, and can add handlers, before
    // the error is raised. The lambda shares ownership, so the loader still exists when it fires.
    entry.failure = Timers::instance()->after(0, [loader, url] { loader->fail(0, url); });
  }
  return loader;
}

void ResourceLibrary::removeItem(const std::string& url, bool dispose) {
  auto found = loaders_.find(url);
  if (found == loaders_.end()) return;
  auto loader = std::move(found->second.loader);
  // The loader was moved out first, because erasing destroys the entry together with its handles.
  // When dispose runs, the address is already free.
  loaders_.erase(found);
  if (dispose) loader->dispose();
  // Its own callback may be the one that removes it.
  Graveyard::bury(loader);
}

// Gathers the addresses first: removeItem erases from the map, which would invalidate the iterator
// of a loop over it.
void ResourceLibrary::removeAllItems(const std::vector<std::string>& exclude) {
  std::vector<std::string> urls;
  for (auto& [url, entry] : loaders_) {
    if (std::find(exclude.begin(), exclude.end(), url) == exclude.end()) urls.push_back(url);
  }
  for (auto& url : urls) removeItem(url);
}

bool ResourceLibrary::isCompleted() const {
  return std::all_of(loaders_.begin(), loaders_.end(), [](auto& one) { return one.second.loader->isComplete(); });
}

std::string ResourceLibrary::dumpNotCompleted() const {
  std::string text = "ResourceLibrary State:\n";
  for (auto& [url, entry] : loaders_) {
    if (!entry.loader->isComplete())
      text += "Not completed item: url=" + url + ", loader=" + entry.loader->name() + "\n";
  }
  return text;
}

void ResourceLibrary::upload(ILoader& loader) {
  auto* context = Context3DResource::instance();
  if (!context) return;
  // A scene's root may be a single mesh or a group whose descendants are searched. For other
  // loader types nothing is sent.
  if (auto* scene = dynamic_cast<SceneLoader*>(&loader)) {
    if (auto mesh = std::dynamic_pointer_cast<Mesh>(scene->data())) {
      uploadMesh(*mesh, *context);
    } else if (auto group = std::dynamic_pointer_cast<Group>(scene->data())) {
      for (auto& one : group->getDescendantsByType<Mesh>()) uploadMesh(*one, *context);
    }
  } else if (auto* texture = dynamic_cast<TextureLoader*>(&loader)) {
    int64_t start = clockMilliseconds();
    texture->textureResource()->getTexture(*context);
    PushServerLog::log("[ResourceLibrary][upload] " + loader.name() + ", " +
                       std::to_string(clockMilliseconds() - start) + "ms");
  }
}

// The table does not own the object, so it must be unregistered with the returned handle before it
// is destroyed.
uint32_t ResourceLibrary::RegisterTexture(TextureResource* texture) { return enter(textures_, texture); }
void ResourceLibrary::UnRegisterTexture(uint32_t handle, const TextureResource* texture) {
  leave(textures_, handle, texture);
}
uint32_t ResourceLibrary::RegisterGpuResource(GpuResource* resource) { return enter(resources_, resource); }
void ResourceLibrary::UnRegisterGpuResource(uint32_t handle, const GpuResource* resource) {
  leave(resources_, handle, resource);
}

ResourceLibrary::Counts ResourceLibrary::getResourceNum() const {
  Counts counts;
  for (auto* texture : textures_) counts.Texture += texture != nullptr;
  for (auto* resource : resources_) {
    if (!resource) continue;
    counts.vertexBuffer += resource->kind() == GpuResource::Kind::VertexBuffer;
    counts.indexBuffer += resource->kind() == GpuResource::Kind::IndexBuffer;
    counts.shaderBuffer += resource->kind() == GpuResource::Kind::Program;
  }
  return counts;
}

void ResourceLibrary::dumpTexture() const {
  for (size_t i = 0; i < textures_.size(); ++i) {
    if (textures_[i]) logInfo("texture {} name: {}", i, textures_[i]->texURL());
  }
}

void ResourceLibrary::restoreLostContext() {
  if (engineSettings().isIOSDevice) return;
  // These textures all hear of the loss before the first reload starts.
  for (auto* texture : textures_) {
    if (texture) texture->onLostContext();
  }
  // Loading enters more textures, none of which has a file yet.
  for (size_t i = 0; i < textures_.size(); ++i) {
    // Read by index, because a vector that grows during the loop would invalidate iterators.
    auto* texture = textures_[i];
    // The lock keeps the texture alive through the reload. One that no shared pointer owns gives
    // null and is skipped.
    auto alive = texture ? texture->weak_from_this().lock() : nullptr;
    if (alive && !alive->texURL().empty()) TextureLoader::reloadContent(alive->texURL(), alive);
  }
  for (auto* resource : resources_) {
    if (resource) resource->lostContextHandler();
  }
}

}  // namespace karvo
