// The same pictures in other people's engines, for the figures of bench/render.cpp to be held against. They
// need a window: xvfb-run -a -s "-screen 0 1280x800x24" build/bench/bench_others
#include <OgreEntity.h>
#include <OgreHardwarePixelBuffer.h>
#include <OgreLogManager.h>
#include <OgreManualObject.h>
#include <OgreMaterialManager.h>
#include <OgreRenderWindow.h>
#include <OgreRoot.h>
#include <OgreSceneManager.h>
#include <OgreSceneNode.h>
#include <OgreTechnique.h>
#include <OgreTextureManager.h>
#include <OgreViewport.h>
#include <benchmark/benchmark.h>

#include <SFML/Graphics.hpp>
#include <SFML/OpenGL.hpp>

#include "bench/Pictures.h"

namespace karvo {
namespace {

// All sprites share one vertex array, which is rewritten on the processor in each frame and drawn
// with a single call.
void SpritesInSfml(benchmark::State& state) {
  sf::RenderWindow window(sf::VideoMode(kWidth, kHeight), "sprites");
  // With vertical sync the loop could measure the display's refresh instead of the drawing.
  window.setVerticalSyncEnabled(false);
  sf::Image image;
  image.create(64, 64, atlas().data());
  sf::Texture texture;
  texture.loadFromImage(image);
  texture.setSmooth(true);
  auto count = static_cast<size_t>(state.range(0));
  sf::VertexArray corners(sf::Quads, count * 4);
  int frame = 0;
  for (auto _ : state) {
    ++frame;
    for (size_t i = 0; i < count; ++i) {
      auto [x, y] = spritePlace(i, frame);
      // SFML takes texture coordinates in pixels by default, not from 0 to 1. Sprite 6 uses column
      // 2, which starts at 2 * kSize.
      float u = static_cast<float>(i % 4) * kSize;
      // The corners go round the square, as sf::Quads requires; a zigzag order would draw a
      // crossed shape.
      const float at[4][2] = {{0, 0}, {kSize, 0}, {kSize, kSize}, {0, kSize}};
      for (size_t c = 0; c < 4; ++c) {
        corners[i * 4 + c].position = {x + at[c][0], y + at[c][1]};
        corners[i * 4 + c].texCoords = {u + at[c][0], at[c][1]};
      }
    }
    window.clear();
    window.draw(corners, &texture);
    // Drawing calls only queue work, so without this wait the loop would time the queuing and not
    // the pixels.
    glFinish();
  }
}
BENCHMARK(SpritesInSfml)->Arg(10000)->Unit(benchmark::kMillisecond)->UseRealTime();

void CubesInOgre(benchmark::State& state) {
  // It has to exist before Root, which would otherwise make a log manager of its own. The default
  // log created next writes neither to the console nor to a file.
  Ogre::LogManager logs;
  logs.createLog("none", true, false, true);
  Ogre::Root root("", "", "");
  // The renderer comes from this plugin, so it must be loaded before the list of available
  // renderers is asked for its first entry.
  root.loadPlugin(KARVO_OGRE_PLUGINS "/RenderSystem_GL");
  root.setRenderSystem(root.getAvailableRenderers().front());
  root.initialise(false);
  // initialise(false) opened no window. This one brings the OpenGL context that the texture and
  // mesh below need.
  auto* window = root.createRenderWindow("cubes", kWidth, kHeight, false);
  auto* scene = root.createSceneManager();

  auto texture = Ogre::TextureManager::getSingleton().createManual("atlas", "General", Ogre::TEX_TYPE_2D, 64, 64,
                                                                   Ogre::MIP_DEFAULT, Ogre::PF_BYTE_RGBA,
                                                                   Ogre::TU_STATIC | Ogre::TU_AUTOMIPMAP);
  // PixelBox only points at the bytes, so they are held in a variable until the copy is done. The
  // smaller mipmap levels are made from them for the trilinear filter.
  auto pixels = atlas();
  texture->getBuffer()->blitFromMemory(Ogre::PixelBox(64, 64, 1, Ogre::PF_BYTE_RGBA, pixels.data()));
  auto material = Ogre::MaterialManager::getSingleton().create("painted", "General");
  auto* pass = material->getTechnique(0)->getPass(0);
  pass->setLightingEnabled(false);
  pass->createTextureUnitState()->setTexture(texture);
  pass->getTextureUnitState(0)->setTextureFiltering(Ogre::TFO_TRILINEAR);

  auto shape = cube();
  auto* object = scene->createManualObject();
  object->begin("painted", Ogre::RenderOperation::OT_TRIANGLE_LIST);
  // A vertex is five floats: x, y, z, then u, v. Both this z and that of each cube's place are
  // negated, so the whole scene is mirrored alike and keeps its shape.
  for (size_t i = 0; i < shape.vertices.size(); i += 5) {  // it looks along -Z
    object->position(shape.vertices[i], shape.vertices[i + 1], -shape.vertices[i + 2]);
    object->textureCoord(shape.vertices[i + 3], shape.vertices[i + 4]);
  }
  for (size_t i = 0; i < shape.indices.size(); i += 3) {
    object->triangle(shape.indices[i], shape.indices[i + 1], shape.indices[i + 2]);
  }
  object->end();
  auto mesh = object->convertToMesh("cube");
  // Each cube has its own node and entity, but all of them share one mesh.
  for (int i = 0; i < kCubes; ++i) {
    auto place = cubePlace(i);
    auto* node = scene->getRootSceneNode()->createChildSceneNode(Ogre::Vector3(place.x, place.y, -place.z));
    node->attachObject(scene->createEntity(mesh));
  }
  auto* camera = scene->createCamera("eye");
  camera->setFOVy(Ogre::Radian(kFieldOfView));
  camera->setNearClipDistance(1);
  camera->setFarClipDistance(500);
  camera->setAspectRatio(static_cast<float>(kWidth) / kHeight);
  scene->getRootSceneNode()->createChildSceneNode()->attachObject(camera);
  window->addViewport(camera)->setBackgroundColour(Ogre::ColourValue(0.5f, 0.5f, 0.5f));
  window->setAutoUpdated(false);

  for (auto _ : state) {
    // The false leaves the buffers unswapped, so glFinish alone ends the frame. Automatic updates
    // are off, which makes this the call that draws.
    window->update(false);
    glFinish();
  }
}
BENCHMARK(CubesInOgre)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace karvo

BENCHMARK_MAIN();
