// How long frames take at 1280 × 720, until the last pixel is drawn. `--benchmark_filter=Sprites` compares
// 10,000 moving sprites with the same quads sent straight to OpenGL; other engines draw the same pictures in
// bench/others.cpp.
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include "base/Application.h"
#include "bench/Pictures.h"
#include "engine/graphics/GraphicsController.h"
#include "engine/graphics/IndexStream.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/graphics/TextureResource.h"
#include "engine/graphics/VertexStream.h"
#include "engine/graphics/Viewport.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Geometry.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneNodeUtils.h"
#include "media/Stage.h"
#include "media/gpu/Context3DResource.h"
#include "system/Clock.h"
#include "system/Tasks.h"
#include "system/Timers.h"

namespace karvo {
namespace {

// The pixels are replaced whole while the size stays, so atlas() must supply exactly 64 * 64 RGBA
// pixels, 16,384 bytes.
Image atlasImage() {
  Image image(64, 64);
  image.pixels = atlas();
  return image;
}

// The services, headless stage and scene that each benchmark in this file draws with. The
// application owns the services, while clock and viewport are only borrowed from it and from the
// graphics controller, so neither may be used after those are gone.
struct Drawn {
  Application application;
  // Declared after application because its initialiser uses it. The cast holds since the object
  // handed over is a FakeClock.
  FakeClock& clock = static_cast<FakeClock&>(application.own<Clock>(std::make_unique<FakeClock>()));
  std::shared_ptr<Scene> scene;
  Viewport* viewport;

  Drawn() {
    application.create<Tasks>();
    application.create<Timers>();
    StageOptions options;
    options.width = kWidth;
    options.height = kHeight;
    options.isHeadless = true;
    GraphicsController::instance()->setStage(application.create<Stage>(options));
    // Asked for only once the controller has its stage.
    viewport = GraphicsController::instance()->viewport();
    scene = std::make_shared<Scene>();
  }
  ~Drawn() {
    // The scene goes first, while the graphics it was drawn with still stand; then the controller
    // goes, and last the stage it was given.
    scene = nullptr;
    application.drop<GraphicsController>();
    application.drop<Stage>();
  }
  void draw() {
    clock.advance(33);
    scene->render(*viewport);
    // Waits for the last pixel, so that a frame's time covers the drawing and not just the sending
    // of commands.
    glFinish();
  }
};

void Sprites(benchmark::State& state) {
  Drawn world;
  auto texture = std::make_shared<TextureResource>();
  texture->setContentFromBitmapData(atlasImage(), false);
  std::vector<std::shared_ptr<Sprite2D>> sprites;
  for (int64_t i = 0; i < state.range(0); ++i) {
    sprites.push_back(std::make_shared<Sprite2D>(0, 0, kSize, kSize, texture));
    // Picks one of four columns in the atlas's top row: sprite 7 takes column 3, which starts at 3
    // * kSize. Texture and layer are the same for all sprites.
    sprites.back()->setFrame(static_cast<double>(i % 4) * kSize, 0, kSize, kSize, 64, 64);
    sprites.back()->setLayer(60);
    world.scene->addChild(sprites.back());
  }
  int frame = 0;
  for (auto _ : state) {
    ++frame;
    for (size_t i = 0; i < sprites.size(); ++i) {
      auto [x, y] = spritePlace(i, frame);
      // Every sprite is given its place again in each frame, so the cost of updating 10,000 nodes
      // is part of the time.
      sprites[i]->setArea(x, y, kSize, kSize);
    }
    world.draw();
  }
}
BENCHMARK(Sprites)->Arg(10000)->Unit(benchmark::kMillisecond)->UseRealTime();

void SpritesStraightToOpenGL(benchmark::State& state) {
  Drawn world;
  // One frame through the engine comes first. The code below sets no viewport, framebuffer or
  // clear colour and does not switch blending on, so it works with the state this frame leaves.
  world.draw();
  auto count = static_cast<size_t>(state.range(0));
  // Turns pixels into clip space with y downwards: x from 0 to 1280 becomes -1 to 1, and y from 0
  // to 720 becomes 1 to -1. The halves 640 and 360 are written out, so they must follow kWidth and
  // kHeight.
  const char* vertex =
      "#version 300 es\nlayout(location=0) in vec2 p; layout(location=1) in vec2 t; out vec2 uv;"
      "void main() { uv = t; gl_Position = vec4(p.x / 640.0 - 1.0, 1.0 - p.y / 360.0, 0.0, 1.0); }";
  const char* fragment =
      "#version 300 es\nprecision mediump float; uniform sampler2D s; in vec2 uv; out vec4 c; void main() { c = "
      "texture(s, uv); }";
  GLuint program = glCreateProgram(), texture, buffer, indices;
  for (auto [kind, text] : {std::pair(GL_VERTEX_SHADER, vertex), {GL_FRAGMENT_SHADER, fragment}}) {
    GLuint shader = glCreateShader(kind);
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    glAttachShader(program, shader);
  }
  glLinkProgram(program);
  glGenTextures(1, &texture);
  glActiveTexture(GL_TEXTURE0);
  // A sampler object bound to this unit would override the filter set on the texture below.
  glBindSampler(0, 0);
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, 64, 64, 0, GL_RGBA, GL_UNSIGNED_BYTE, atlas().data());
  // Only level 0 is filled. The default filter expects mipmaps, and without them the texture would
  // be incomplete and sample as black.
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glGenBuffers(1, &buffer);
  glGenBuffers(1, &indices);
  std::vector<uint16_t> order;
  for (size_t i = 0; i < count; ++i) {
    // Two triangles per square: sprite 2 gives 8, 9, 10 and 8, 10, 11. Indices have 16 bits, so
    // count may not exceed 16,384; 10,000 sprites reach 39,999.
    for (size_t corner : {0, 1, 2, 0, 2, 3}) order.push_back(static_cast<uint16_t>(i * 4 + corner));
  }
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(order.size() * 2), order.data(), GL_STATIC_DRAW);
  // Four corners of four floats each: x, y, u, v.
  std::vector<float> corners(count * 16);
  int frame = 0;
  for (auto _ : state) {
    ++frame;
    for (size_t i = 0; i < count; ++i) {
      auto [x, y] = spritePlace(i, frame);
      float u = static_cast<float>(i % 4) / 4;
      // Here u and v run from 0 to 1, and 16 of 64 pixels are 0.25. Sprite 3 spans u from 0.75 to
      // 1.
      const float quad[] = {x, y, u, 0, x + 16, y, u + 0.25f, 0, x + 16, y + 16, u + 0.25f, 0.25f, x, y + 16, u, 0.25f};
      std::copy(quad, quad + 16, &corners[i * 16]);
    }
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    glUseProgram(program);
    glDisable(GL_CULL_FACE);
    glDepthMask(false);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(corners.size() * 4), corners.data(), GL_STREAM_DRAW);
    for (GLuint i = 0; i < 2; ++i) {
      // The pointer refers to the array buffer bound at this moment, so the binding must come
      // first. A corner takes 16 bytes, with the position at byte 0 and the texture coordinates at
      // byte 8, matching locations 0 and 1 in the shader.
      glVertexAttribPointer(i, 2, GL_FLOAT, false, 16, reinterpret_cast<void*>(GLintptr{i} * 8));
      glEnableVertexAttribArray(i);
    }
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(order.size()), GL_UNSIGNED_SHORT, nullptr);
    glFinish();
  }
}
BENCHMARK(SpritesStraightToOpenGL)->Arg(10000)->Unit(benchmark::kMillisecond)->UseRealTime();

void Cubes(benchmark::State& state) {
  Drawn world;
  auto texture = std::make_shared<TextureResource>();
  texture->setContentFromBitmapData(atlasImage(), true);
  auto material = std::make_shared<Material>(Mesh::defaultMaterial()->effect());
  material->setProperty(Property::diffuseMap, texture);
  auto shape = cube();
  auto vertices = std::make_shared<VertexStream>(StreamUsage::STATIC, VertexFormat::standard(), shape.vertices);
  auto indices = std::make_shared<IndexStream>(StreamUsage::STATIC, shape.indices);
  auto geometry = std::make_shared<Geometry>(Geometry::Streams{vertices}, indices);
  for (int i = 0; i < kCubes; ++i) {
    // Geometry and material are shared by all the cubes; only the mesh node and its matrix belong
    // to one.
    auto mesh = std::make_shared<Mesh>(geometry, material);
    world.scene->addChild(mesh);
    auto place = cubePlace(i);
    // glm stores matrices by column, so the last four numbers are the translation.
    SceneNodeUtils::setLocalToWorld(mesh.get(),
                                    glm::mat4(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, place.x, place.y, place.z, 1));
  }
  // The field of view and the distances 1 and 500 match the camera in bench/others.cpp and must
  // change together with it.
  world.scene->addChild(std::make_shared<Camera>(kFieldOfView, 1, 500));
  for (auto _ : state) world.draw();
}
BENCHMARK(Cubes)->Unit(benchmark::kMillisecond)->UseRealTime();

// What a still picture of 300 sprites costs besides its pixels: nothing may be sent.
void UnchangedScene(benchmark::State& state) {
  Drawn world;
  auto texture = std::make_shared<TextureResource>();
  texture->setContentFromBitmapData(atlasImage(), false);
  // The last sprite stands at 1196, 598, so all 300 lie inside the picture, and each covers a
  // single pixel.
  for (int i = 0; i < 300; ++i) world.scene->addChild(std::make_shared<Sprite2D>(i * 4, i * 2, 1, 1, texture));
  world.draw();
  auto& gpu = *Context3DResource::instance();
  // The first frame sends what the scene needs, so the counts start after it. They are totals over
  // the whole loop, not per frame.
  gpu.resetStats();
  for (auto _ : state) world.draw();
  state.counters["uploads"] = gpu.stats().uploads;
  state.counters["constants"] = gpu.stats().constantCalls;
}
BENCHMARK(UnchangedScene)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
