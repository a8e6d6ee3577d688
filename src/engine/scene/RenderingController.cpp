/*
 * Keeps one item for each shader pass of each mesh and draws them every frame, merged with the
 * sprites by order. Nodes that enter or leave the scene change the list, and render() then brings
 * it up to date, sorts it, marks what is ready, uploads the scene's constants and draws. The steps
 * build on each other: updateMeshes() may change an order that sort() needs, and writeScene() and
 * drawAll() both read the ready marks. With a post-processing effect the frame goes into a
 * texture, which a second scene with a renderer of its own then draws.
 */
#include "engine/scene/RenderingController.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <set>

#include "base/EngineSettings.h"
#include "engine/graphics/GpuResources.h"
#include "engine/graphics/IndexStream.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/graphics/TextureResource.h"
#include "engine/graphics/VertexStream.h"
#include "engine/graphics/Viewport.h"
#include "engine/scene/Camera.h"
#include "engine/scene/DrawCall.h"
#include "engine/scene/Geometry.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SpriteBatch.h"
#include "media/gpu/Context3DResource.h"
#include "system/Clock.h"

namespace karvo {

namespace {
void clearTo(Context3DResource& context, uint32_t color) {
  auto c = PropertyValue(color).vector();
  context.clear(c.r, c.g, c.b, c.a);
}

// From pixels, counted from the top left, to the screen.
glm::mat4 pixelMatrix(double width, double height) {
  // For 800 by 600, the pixel (400, 600) lands at x = 400 * 2 / 800 - 1 = 0 and y = 600 * -2 / 600
  // + 1 = -1, the middle of the lower edge.
  glm::mat4 matrix(1);
  matrix[0][0] = static_cast<float>(2 / width);
  matrix[1][1] = static_cast<float>(-2 / height);
  matrix[3] = {-1, 1, 0, 1};
  return matrix;
}

template <class Visit>
void forEachMesh(AbstractSceneNode& node, Visit visit) {
  if (auto* mesh = dynamic_cast<Mesh*>(&node)) {
    visit(*mesh);
  } else if (auto* group = dynamic_cast<Group*>(&node)) {
    for (auto& child : group->children()) forEachMesh(*child, visit);
  }
}
}  // namespace

RenderingController::RenderingController(Scene& scene)
    : scene_(scene), sprites_(std::make_unique<SpriteBatch>()), postProperties_(std::make_shared<Properties>()) {}

RenderingController::~RenderingController() = default;

void RenderingController::addNode(AbstractSceneNode& node) {
  forEachMesh(node, [&](Mesh& mesh) {
    if (auto* sprite = dynamic_cast<Sprite2D*>(&mesh)) {
      sprites_->add(*sprite);
    } else {
      meshes_[&mesh] = {};
      makeItems(mesh);
    }
  });
}

void RenderingController::removeNode(AbstractSceneNode& node) {
  forEachMesh(node, [&](Mesh& mesh) {
    if (auto* sprite = dynamic_cast<Sprite2D*>(&mesh)) {
      sprites_->remove(*sprite);
    } else if (meshes_.erase(&mesh)) {
      // Cleared before the items go, because it points to a draw call that one of them owns.
      mesh.drawCall_ = nullptr;
      std::erase_if(items_, [&](auto& item) { return &item->call->mesh() == &mesh; });
    }
  });
}

// One item for each pass of the mesh's effect. They keep the mesh's place when they are made again.
void RenderingController::makeItems(Mesh& mesh) {
  // A new number is taken in any case, but the smaller one of the old items wins. A mesh with
  // sequence 4 that is made again when the counter stands at 9 gets min(9, 4) = 4, and the counter
  // moves on to 10.
  uint64_t sequence = nextSequence_++;
  std::erase_if(items_, [&](auto& item) {
    if (&item->call->mesh() != &mesh) return false;
    sequence = std::min(sequence, item->sequence);
    return true;
  });
  // The call it pointed to went with the old items. Without an effect it stays null.
  mesh.drawCall_ = nullptr;
  auto effect = mesh.material() ? mesh.material()->effect() : nullptr;
  // Remembers what the items were made from, so that updateMeshes() can tell when to make them
  // again. A missing effect is remembered too, or such a mesh would count as changed in every
  // frame.
  meshes_[&mesh] = {effect.get(), effect ? effect->version() : 0};
  for (size_t i = 0; effect && i < effect->numPasses(); ++i) {
    auto item = std::make_unique<Item>();
    item->sequence = sequence;
    item->shader = effect->getPass(i);
    item->call = std::make_unique<DrawCall>(mesh);
    item->call->configure(item->shader->fork(mesh.bindings(), scene_.bindings()), scene_.bindings());
    item->order = item->call->pass()->settings.order();
    // With several passes, the call of the last one remains here.
    mesh.drawCall_ = item->call.get();
    items_.push_back(std::move(item));
  }
  isSorted_ = false;
}

void RenderingController::updateMeshes() {
  const auto& scene = scene_.bindings();
  // Only whether there is a flash or a shadow map matters here, not how strong it is: a boomTime
  // that falls from 0.5 to 0.4 changes no choice.
  Choices now{scene.number(Property::boomTime, 0) > 0, scene.propertyExists(Property::shadowmap)};
  bool mayChoose = engineSettings().enableChangeEffect;
  bool sceneChanged = mayChoose && !(now == choices_);
  if (mayChoose) choices_ = now;

  // Gathered first, because makeItems() writes into the map that this loop walks.
  std::vector<Mesh*> changed;
  for (auto& [mesh, seen] : meshes_) {
    auto* effect = mesh->material() ? mesh->material()->effect().get() : nullptr;
    if (effect != seen.effect || (effect && effect->version() != seen.version)) changed.push_back(mesh);
  }
  for (auto* mesh : changed) makeItems(*mesh);

  for (auto& item : items_) {
    auto& call = *item->call;
    auto& mesh = call.mesh();
    if (!mesh.computedVisibility()) continue;
    // A program is chosen again only after the scene's choices or the version of the mesh's
    // bindings changed. While enableChangeEffect is off, the pass picked in makeItems() stays.
    if (mayChoose && (sceneChanged || mesh.bindings().version() != call.seenProperties_)) {
      auto pass = item->shader->fork(mesh.bindings(), scene);
      // Getting the same pass back means that the call is still configured for it. Another pass
      // may bring another order, and only then is a new sort due.
      if (pass != call.pass()) {
        call.configure(std::move(pass), scene);
        if (item->order != call.pass()->settings.order()) isSorted_ = false;
        item->order = call.pass()->settings.order();
      }
    }
    call.update(scene);
  }
}

void RenderingController::sort() {
  if (isSorted_) return;
  isSorted_ = true;
  std::sort(items_.begin(), items_.end(),
            [](auto& a, auto& b) { return a->order != b->order ? a->order < b->order : a->sequence < b->sequence; });
}

// Among passes of one order, those that ask for it come last, the farthest mesh first.
void RenderingController::sortByDepth() {
  // Relies on sort() having put equal orders side by side, and runs every frame because depths
  // change without any item changing. If A (depth 3), B (unsorted) and C (depth 8) share an order,
  // the partition gives B, A, C and the sort by depth B, C, A. Meshes at the same depth keep their
  // places.
  auto isSorted = [](auto& item) { return item->call->pass()->settings.depthSortDrawCalls; };
  auto first = std::find_if(items_.begin(), items_.end(), isSorted);
  while (first != items_.end()) {
    auto last = std::find_if(first, items_.end(), [&](auto& item) { return item->order != (*first)->order; });
    auto middle = std::stable_partition(first, last, [&](auto& item) { return !isSorted(item); });
    for (auto item = middle; item != last; ++item) (*item)->depth = (*item)->call->depth(scene_.bindings());
    std::stable_sort(middle, last, [](auto& a, auto& b) { return a->depth > b->depth; });
    first = std::find_if(last, items_.end(), isSorted);
  }
}

void RenderingController::enterFrame(const Viewport& viewport, double frameTime) {
  auto& properties = scene_.properties();
  properties.setProperty(Property::time, clockMilliseconds());
  // With 0.1 seconds left and frames of 0.06, the first frame writes 0.1 and leaves 0.04. The
  // second writes 0.04, falls to -0.02 and overwrites the value with 0, so the property ends at
  // zero. After that nothing is written.
  if (boomTime > 0) {
    properties.setProperty(Property::boomTime, boomTime);
    boomTime -= frameTime;
    if (boomTime <= 0) properties.setProperty(Property::boomTime, 0);
  }
  double width = viewport.width(), height = viewport.height();
  if (width == lastWidth_ && height == lastHeight_) return;
  lastWidth_ = width;
  lastHeight_ = height;
  // MeshVisibilityController treats every mesh as visible until this property exists.
  properties.setProperty(Property::viewportWidth, width);
  properties.setProperty(Property::viewportHeight, height);
  // The lower limit of 1 keeps pixelMatrix() from dividing by zero when a side of the viewport is
  // empty.
  properties.setProperty(Property::viewport2DMatrix, pixelMatrix(std::max(1.0, width), std::max(1.0, height)));
}

void RenderingController::writeScene(Context3DResource& context) {
  const auto& scene = scene_.bindings();
  SceneConstants now;
  // A property that is absent or holds no matrix leaves the default of SceneConstants in place.
  auto matrix = [&](Property name, glm::mat4& into) {
    auto* value = scene.getProperty(name);
    if (value && value->matrix()) into = *value->matrix();
  };
  auto vector = [&](Property name, glm::vec4& into) {
    if (auto* value = scene.getProperty(name)) into = value->vector();
  };
  matrix(Property::worldToScreen, now.worldToScreen);
  matrix(Property::worldToView, now.worldToView);
  matrix(Property::viewport2DMatrix, now.viewport2DMatrix);
  vector(Property::cameraPosition, now.cameraPosition);
  vector(Property::cameraDirection, now.cameraDirection);
  vector(Property::cameraUp, now.cameraUp);
  vector(Property::fogColor, now.fogColor);
  vector(Property::shadowmapScale, now.shadowmapScale);
  double distance = scene.number(Property::fogDistance, std::numeric_limits<double>::max());
  // Stores the inverse of the distance: 500 gives 0.002, and no fogDistance gives practically 0.
  // Zero or less gives 1e30 in place of a division by zero.
  now.fogRange = {scene.number(Property::fogStart, 1000), distance > 0 ? 1 / distance : 1e30, 0, 0};
  auto strength = static_cast<float>(scene.number(Property::distance, 0) * scene.number(Property::boomTime, 0));
  // A distance of 2 with a boomTime of 0.5 makes the strength 1 and the flash (1.6, 1.6, 1.3, 1).
  // If either is missing, the factor is 1 throughout.
  now.flash = glm::vec4(1) + glm::vec4(0.6f, 0.6f, 0.3f, 0) * strength;

  // A buffer that was just created has to be filled even when the constants equal those of the
  // last frame, so comparing them is not enough.
  bool isNew = !sceneBuffer_ || sceneBuffer_->isLost();
  if (isNew) sceneBuffer_ = context.createConstantBuffer(sizeof(SceneConstants) / 16);
  if (isNew || !(now == constants_)) {
    constants_ = now;
    sceneBuffer_->upload(std::span(reinterpret_cast<const float*>(&constants_), sizeof(constants_) / 4));
  }
  context.setConstantBufferAt(0, sceneBuffer_.get());

  // Time differs from frame to frame, so it has a buffer of its own, sent only when a pass that
  // will be drawn reads it. Otherwise an unchanged scene would upload something every frame.
  bool usesTime = std::any_of(items_.begin(), items_.end(),
                              [](auto& item) { return item->isReady && item->call->pass()->usesTime; });
  if (!usesTime) return;
  if (!timeBuffer_ || timeBuffer_->isLost()) timeBuffer_ = context.createConstantBuffer(1);
  const float time[4] = {static_cast<float>(scene.number(Property::time, 0)), 0, 0, 0};
  timeBuffer_->upload(time);
  context.setConstantBufferAt(2, timeBuffer_.get());
}

uint32_t RenderingController::drawAll(Context3DResource& context, const RenderTarget* target, uint32_t background) {
  numDrawCalls_ = 0;
  uint32_t triangles = 0;
  // Each target is cleared when something is first drawn into it.
  std::vector<const RenderTarget*> cleared;
  const RenderTarget* current = nullptr;
  // A null target stands for the frame itself, which is the texture passed in or else the back
  // buffer.
  auto aim = [&](const RenderTarget* wanted, uint32_t color) {
    // current starts as null, which also means the frame itself. Without the test for an empty
    // list, the first aim at the frame would be taken for a repeat and neither set nor clear it.
    if (!cleared.empty() && wanted == current) return;
    current = wanted;
    if (auto* into = wanted ? wanted : target) {
      context.setRenderToTexture(*into->texture->getTexture(context), into->depthAndStencil, into->antiAliasing);
    } else {
      context.setRenderToBackBuffer();
    }
    // Coming back to a target must keep what was already drawn into it.
    if (std::find(cleared.begin(), cleared.end(), wanted) != cleared.end()) return;
    cleared.push_back(wanted);
    clearTo(context, color);
  };
  auto drawSprites = [&](double limit) {
    if (sprites_->nextOrder() >= limit) return;
    aim(nullptr, background);
    sprites_->drawBelow(context, limit);
  };

  std::set<Shader*> begun;
  const ShaderPass* last = nullptr;
  sprites_->rewind();
  for (auto& item : items_) {
    auto& call = *item->call;
    if (!item->isReady) continue;
    // Sprites go before a mesh only when their order is lower; at the same order the mesh comes
    // first. Drawing them changes the state of the context, so forgetting the last pass makes the
    // next item set up its target, settings and program again.
    if (sprites_->nextOrder() < item->order) {
      drawSprites(item->order);
      last = nullptr;
    }
    // Neighbouring items with the same pass share one setup.
    if (call.pass().get() != last) {
      last = call.pass().get();
      aim(last->settings.renderTarget.get(),
          last->settings.renderTarget ? last->settings.renderTarget->backgroundColor : background);
      // A shader begins once a frame, at its first drawn pass, however many items use it. Its end
      // waits until all items and sprites are drawn.
      if (begun.insert(item->shader.get()).second) item->shader->begin_.execute(*item->shader, context);
      last->settings.apply(context);
      last->program->prepareContext(context);
    }
    triangles += call.apply(context);
    ++numDrawCalls_;
  }
  // No mesh is left to wait for, so the remaining sprites follow.
  drawSprites(std::numeric_limits<double>::infinity());
  for (auto* shader : begun) shader->end_.execute(*shader, context);

  // Sprites count one by one, however they were drawn.
  numDrawCalls_ += static_cast<uint32_t>(sprites_->size());
  triangles += static_cast<uint32_t>(2 * sprites_->size());
  // A frame without draws still has to wipe out the previous picture.
  if (cleared.empty()) aim(nullptr, background);
  return triangles;
}

uint32_t RenderingController::render(Viewport& viewport, Image* destination) {
  auto* context = Context3DResource::instance();
  if (!context) return 0;
  context->enableErrorChecking(engineSettings().debugLevel & 64);
  // Comes before anything that reads the scene's properties: choosing programs, measuring depths
  // and writing the constants.
  if (auto camera = scene_.activeCamera()) camera->controller().update();
  updateMeshes();
  sprites_->update();
  sort();
  sortByDepth();
  // Has to happen before drawAll() is given postTarget_, which is null until the first call and
  // replaced when the back buffer changes.
  if (postEffect_) prepareTarget(viewport);
  for (auto& item : items_) {
    auto& call = *item->call;
    // prepare() stands last, so calls that are disabled, hidden or without a program are not
    // prepared at all.
    item->isReady = call.enabled && call.mesh().computedVisibility() && item->shader->enabled() &&
                    call.pass()->program && call.prepare(*context);
  }
  sprites_->prepare(*context);
  writeScene(*context);

  uint32_t triangles =
      drawAll(*context, postEffect_ ? postTarget_.get() : nullptr, viewport.backBuffer().backgroundColor);
  if (postEffect_) {
    // The inner scene runs through this same method without an effect of its own, so presenting
    // the frame or copying it into the picture happens there.
    postScene_->render(viewport, destination);
  } else {
    // The last item may have left a render target of its own in place.
    context->setRenderToBackBuffer();
    if (destination) {
      context->drawToBitmapData(*destination);
    } else {
      context->present();
    }
  }
  return triangles;
}

uint32_t RenderingController::numPasses() const {
  // A pass shared by several meshes counts once.
  std::set<const ShaderPass*> passes;
  for (auto& item : items_) passes.insert(item->call->pass().get());
  return static_cast<uint32_t>(passes.size() + sprites_->numPasses() + (postEffect_ ? postEffect_->numPasses() : 0));
}

void RenderingController::setPostProcessingEffect(std::shared_ptr<Effect> effect) {
  postEffect_ = std::move(effect);
  // Null only switches the effect off; the inner scene and the texture are kept for the next one.
  if (!postEffect_) return;
  if (!postScene_) {
    // Four corners of a square of side 1, five numbers each: the position, then texture
    // coordinates that run from 0 at the top to 1 at the bottom. The indices make two triangles of
    // them.
    auto vertices = std::make_shared<VertexStream>(
        StreamUsage::STATIC, VertexFormat::standard(),
        std::vector<float>{-0.5f, 0.5f, 0, 0, 0, 0.5f, 0.5f, 0, 1, 0, 0.5f, -0.5f, 0, 1, 1, -0.5f, -0.5f, 0, 0, 1});
    auto indices = std::make_shared<IndexStream>(StreamUsage::STATIC, std::vector<uint16_t>{0, 2, 1, 0, 3, 2});
    postMesh_ = std::make_shared<Mesh>(std::make_shared<Geometry>(Geometry::Streams{vertices}, indices),
                                       std::make_shared<Material>(postEffect_));
    postScene_ = std::make_shared<Scene>();
    postScene_->bindings().addProvider(postProperties_);
    // The programs are chosen by what is there.
    postMesh_->material()->setProperty(Property::backBuffer, std::make_shared<TextureResource>());
    postScene_->addChild(postMesh_);
  }
  // Needed when the inner scene already exists and its material still holds an earlier effect.
  postMesh_->material()->setEffect(postEffect_);
}

// A texture of the largest powers of two that fit into the back buffer: the frame is drawn smaller, and
// stretched.
void RenderingController::prepareTarget(const Viewport& viewport) {
  const auto& buffer = viewport.backBuffer();
  // A back buffer of 1920 by 1080 gives a texture of 1024 by 1024.
  uint32_t width = std::bit_floor(buffer.width), height = std::bit_floor(buffer.height);
  if (postTarget_ && postTarget_->texture->width() == width && postTarget_->texture->height() == height &&
      postTarget_->backgroundColor == buffer.backgroundColor) {
    return;
  }
  postTarget_ = std::make_shared<RenderTarget>();
  postTarget_->texture = std::make_shared<TextureResource>(width, height);
  postTarget_->backgroundColor = buffer.backgroundColor;
  postProperties_->setProperty(Property::backBuffer, postTarget_->texture);
  // Replaces the empty texture that the material was given when the inner scene was made.
  postMesh_->material()->setProperty(Property::backBuffer, postTarget_->texture);
}

}  // namespace karvo
