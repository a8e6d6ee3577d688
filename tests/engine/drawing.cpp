/*
 * Draws small scenes on a headless stage and checks single pixels, so that ordering, blending,
 * textures and shaders are tested by what arrives in the picture. Most tests build a DrawnWorld,
 * add quads or sprites, and compare the colours that draw() returns. Others read the GPU's
 * statistics to see what was sent, take the context away, or use the GPU layer directly. Small
 * helpers at the top make one-colour materials and tiny textures, with colours written as red,
 * green, blue, alpha.
 */
#include <glm/ext/matrix_transform.hpp>
#include <numbers>

#include "engine/graphics/Shaders.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/graphics/TextureResource.h"
#include "engine/model/TextureFile.h"
#include "engine/scene/DrawCall.h"
#include "media/gpu/DecodeDxt.h"
#include "tests/engine/World.h"

namespace karvo {
namespace {

// Takes the colours row by row; their number has to be a multiple of the width, which gives the
// height.
std::shared_ptr<TextureResource> makeTexture(std::initializer_list<uint32_t> colors, int width) {
  Image image(width, static_cast<int>(colors.size()) / width);
  size_t at = 0;
  for (uint32_t color : colors) {
    // Shifts of 24, 16, 8 and 0 write the bytes in the order red, green, blue, alpha: 0x00FF00FF
    // becomes 0, 255, 0, 255.
    for (int shift = 24; shift >= 0; shift -= 8) image.pixels[at++] = static_cast<uint8_t>(color >> shift);
  }
  auto texture = std::make_shared<TextureResource>();
  texture->setContentFromBitmapData(std::move(image), false);
  return texture;
}

// A double holds each 32-bit colour exactly, so nothing is lost on the way to the property.
std::shared_ptr<Material> colored(double color) {
  auto material = std::make_shared<Material>(std::make_shared<Effect>(std::make_shared<BasicShader>()));
  material->setProperty(Property::diffuseColor, color);
  return material;
}

TEST(Drawing, MeshesByDepthAndSpritesAboveThem) {
  DrawnWorld world;
  auto red = makeQuad(colored(0xFF0000FF));
  auto blue = makeQuad(colored(0x0000FFFF));
  world.scene->addChild(red);
  world.scene->addChild(blue);
  // glm fills matrices column by column, so the last four numbers are the translation: half a unit
  // to the right and one further back. Red therefore hides blue in the middle, and blue shows
  // beside it at x = 200.
  SceneNodeUtils::setLocalToWorld(blue.get(), glm::mat4(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0.5f, 0, 1, 1));
  auto sprite = std::make_shared<Sprite2D>(10, 20, 30, 40, makeTexture({0x00FF00FF}, 1));
  sprite->setLayer(60);
  world.scene->addChild(sprite);

  auto image = world.draw();
  EXPECT_EQ(pixel(image, 160, 100), "255 0 0");
  EXPECT_EQ(pixel(image, 200, 100), "0 0 255");
  EXPECT_EQ(pixel(image, 5, 5), "0 0 0");
  // Exactly the sprite's pixels, counted from the top left.
  for (auto [x, y, color] : {std::tuple(9, 20, "0 0 0"),
                             {10, 19, "0 0 0"},
                             {10, 20, "0 255 0"},
                             {39, 59, "0 255 0"},
                             {40, 59, "0 0 0"},
                             {39, 60, "0 0 0"}}) {
    EXPECT_EQ(pixel(image, x, y), color) << x << " " << y;
  }
  // Two quads and a sprite, each of two triangles.
  EXPECT_EQ(world.scene->numDrawCalls(), 3u);
  EXPECT_EQ(world.scene->numTriangles(), 6u);
}

// A sprite of 40 × 40 at (100, 100), whose texture is red, green / blue, white from the top left.
struct SpriteCase {
  // name appears in failure messages, change is applied to a fresh sprite, and pixels lists places
  // in the picture with the colour expected there.
  const char* name;
  std::function<void(Sprite2D&)> change;
  std::vector<std::tuple<int, int, const char*>> pixels;
};

TEST(Drawing, SpritesAreWipedMaskedTurnedAndGreyed) {
  // Half of 40 pixels ends at 119, and the lower quarter begins at 130. The mask is in screen
  // coordinates: columns 110 to 119, rows up to 109. A turn to the left brings the red corner to
  // the bottom left and green to the top left. An alpha of 0.2 leaves 0.2 * 255 = 51, with either
  // blending. Repeated twice, the texture takes 20 pixels, so red returns at 120. Covering half of
  // each side stretches the red quarter over the whole sprite.
  const SpriteCase cases[] = {
      {"plain", [](auto&) {}, {{105, 105, "255 0 0"}, {135, 105, "0 255 0"}, {105, 135, "0 0 255"}}},
      {"left half", [](auto& s) { s.setHorizontalPercent(0.5); }, {{119, 105, "255 0 0"}, {120, 105, "0 0 0"}}},
      {"lower quarter", [](auto& s) { s.setVerticalPercent(0.25); }, {{105, 129, "0 0 0"}, {105, 130, "0 0 255"}}},
      {"mask",
       [](auto& s) { s.setMask(110, 0, 10, 110); },
       {{109, 105, "0 0 0"}, {110, 105, "255 0 0"}, {119, 109, "255 0 0"}, {120, 105, "0 0 0"}, {115, 110, "0 0 0"}}},
      {"turned left",
       [](auto& s) { s.setRotate(std::numbers::pi / 2); },
       {{105, 135, "255 0 0"}, {105, 105, "0 255 0"}}},
      {"mirrored", [](auto& s) { s.filpU(true); }, {{105, 105, "0 255 0"}, {138, 105, "255 0 0"}}},
      {"faded", [](auto& s) { s.setAlpha(0.2); }, {{105, 105, "51 0 0"}}},
      {"grey", [](auto& s) { s.disable(true); }, {{105, 105, "79 79 79"}, {135, 135, "255 255 255"}}},
      {"twice", [](auto& s) { s.repeatU(2); }, {{102, 105, "255 0 0"}, {118, 105, "0 255 0"}, {122, 105, "255 0 0"}}},
      {"a quarter of it", [](auto& s) { s.setCovered(0.5, 0.5); }, {{102, 102, "255 0 0"}, {137, 137, "255 0 0"}}},
      {"straight alpha",
       [](auto& s) { s.setAlpha(0.2), s.material()->setProperty(Property::blending, Blending::ALPHA); },
       {{105, 105, "51 0 0"}}},
  };
  DrawnWorld world;
  Image quarters(40, 40);
  constexpr uint8_t kColors[4][4] = {{255, 0, 0, 255}, {0, 255, 0, 255}, {0, 0, 255, 255}, {255, 255, 255, 255}};
  // i % 40 / 20 picks the left or right half and i / 800 * 2 the upper or lower one. Pixel (25,
  // 30) has i = 1225 and gets 1 + 2 = 3, white.
  for (int i = 0; i < 1600; ++i) std::copy_n(kColors[i % 40 / 20 + i / 800 * 2], 4, quarters.at(i % 40, i / 40));
  auto texture = std::make_shared<TextureResource>();
  texture->setContentFromBitmapData(quarters, false);
  for (auto& one : cases) {
    auto sprite = std::make_shared<Sprite2D>(100, 100, 40, 40, texture, true);
    one.change(*sprite);
    world.scene->addChild(sprite);
    auto image = world.draw();
    for (auto& [x, y, color] : one.pixels) EXPECT_EQ(pixel(image, x, y), color) << one.name << " at " << x << ", " << y;
    // Taken out again, since the next case draws at the same place.
    world.scene->removeChild(sprite);
  }
}

TEST(Drawing, LayersDecideAndThenTheOrderOfComing) {
  DrawnWorld world;
  std::vector<std::shared_ptr<Sprite2D>> sprites;
  // Red and blue share layer 60, and blue came later, so it covers red. Green at 50 is below both
  // although it was added in between.
  for (auto [color, layer] : {std::pair(0xFF0000FFu, 60u), {0x00FF00FF, 50}, {0x0000FFFF, 60}}) {
    sprites.push_back(std::make_shared<Sprite2D>(0, 0, 10, 10, makeTexture({color}, 1)));
    sprites.back()->setLayer(layer);
    world.scene->addChild(sprites.back());
  }
  EXPECT_EQ(pixel(world.draw(), 5, 5), "0 0 255");
  sprites[0]->setLayer(70);
  EXPECT_EQ(pixel(world.draw(), 5, 5), "255 0 0");
  sprites[0]->setVisible(false);
  EXPECT_EQ(pixel(world.draw(), 5, 5), "0 0 255");
  // Red is still hidden, so with blue gone green comes through.
  world.scene->removeChild(sprites[2]);
  EXPECT_EQ(pixel(world.draw(), 5, 5), "0 255 0");
}

TEST(Drawing, OnlyChangesAreSent) {
  DrawnWorld world;
  auto texture = makeTexture({0xFFFFFFFF}, 1);
  std::vector<std::shared_ptr<Sprite2D>> sprites;
  // The sprites share one texture and can be drawn together, while each quad brings a material of
  // its own.
  for (int i = 0; i < 100; ++i) {
    sprites.push_back(std::make_shared<Sprite2D>(i, i, 10, 10, texture));
    world.scene->addChild(sprites.back());
    world.scene->addChild(makeQuad(colored(0xFF0000FF)));
  }
  auto& gpu = *Context3DResource::instance();
  // Resets the counters before drawing, so the result is the cost of that single frame.
  auto cost = [&] {
    gpu.resetStats();
    world.draw();
    return gpu.stats();
  };
  // The first frame sends everything and is not judged. The second, with nothing changed, must
  // send neither constants nor buffers.
  cost();
  auto still = cost();
  EXPECT_EQ(still.constantCalls, 0);
  EXPECT_EQ(still.uploads, 0);
  EXPECT_EQ(still.drawCalls, 101);  // the sprites in one
  // The scene still counts what it holds, 100 sprites and 100 quads, while the GPU saw 100 quads
  // and one batch.
  EXPECT_EQ(world.scene->numDrawCalls(), 200u);
  sprites[50]->setX(0);
  // Only the moved sprite is sent again: 80 bytes, or 20 for each of its four corners.
  EXPECT_EQ(cost().uploadedBytes, 80);
}

TEST(Drawing, TheSamePictureAfterALostContext) {
  DrawnWorld world;
  // The mesh takes its texture from a file and the sprite from memory. After the loss the sprite
  // is back in the next frame, whereas the file has to be loaded once more before the whole
  // picture matches.
  world.addFile("badge.atf", writeTextureFile(Image(8, 8), false));
  auto tank = std::make_shared<Material>(std::make_shared<Effect>(std::make_shared<RimShader>()));
  auto mesh = makeQuad(tank);
  mesh->load("badge.atf");
  world.scene->addChild(mesh);
  world.scene->addChild(std::make_shared<Sprite2D>(10, 20, 30, 40, makeTexture({0x00FF00FF}, 1)));
  world.load();
  auto before = world.draw();
  GpuLayer::instance()->loseContext();
  EXPECT_EQ(pixel(world.draw(), 15, 25), "0 255 0");  // what has a copy is there at once
  world.load();
  EXPECT_EQ(world.draw().pixels, before.pixels);
}

TEST(Drawing, RestsWhileTheGameIsInTheBackground) {
  DrawnWorld world;
  world.scene->addChild(makeQuad(colored(0xFF0000FF)));
  auto& stage = *Stage::instance();
  auto& gpu = *Context3DResource::instance();
  stage.runFrame();  // some window systems say of a new window that it is active
  for (const bool isActive : {false, true}) {
    stage.injectActive(isActive);
    // The new state is in force once a frame has run. The counters are reset after that frame, so
    // they cover nothing but the render call.
    stage.runFrame();
    gpu.resetStats();
    world.scene->render(*world.viewport);
    // isActive turns into 0 or 1, which is just the number of draw calls for one quad.
    EXPECT_EQ(gpu.stats().drawCalls, isActive);
  }
}

TEST(Drawing, ShapesWhoseCopyIsGivenUpStayOnTheScreen) {
  DrawnWorld world;
  // Set before the streams are used for drawing, because giving up the copy depends on it together
  // with static usage.
  engineSettings().isIOSDevice = true;
  auto quad = makeQuad(colored(0xFF0000FF));
  auto streams = quad->geometry();
  std::dynamic_pointer_cast<VertexStream>(streams->getVertexStream())->setUsage(StreamUsage::STATIC);
  streams->indexStream()->setUsage(StreamUsage::STATIC);
  world.scene->addChild(quad);
  // One frame would not be enough: the first can still use the copy, the later ones have to live
  // on what the GPU holds. The length of 0 afterwards proves that the copy is gone.
  for (int frame = 0; frame < 3; ++frame) EXPECT_EQ(pixel(world.draw(), 160, 100), "255 0 0") << frame;
  EXPECT_EQ(streams->indexStream()->length(), 0u);
}

TEST(Drawing, TexturesTakeAnotherSize) {
  DrawnWorld world;
  auto& gpu = *Context3DResource::instance();
  TextureResource texture(64, 32);
  EXPECT_EQ(texture.getTexture(gpu)->width, 64);
  texture.setSize(16, 16);
  auto* now = texture.getTexture(gpu);
  EXPECT_EQ(now->width, 16);
  // Asking again without a change returns the same texture instead of making another.
  EXPECT_EQ(texture.getTexture(gpu), now);
  texture.dispose();
  // A disposed texture answers with the default one, a single pixel wide. That one is made anew
  // when it has been disposed too, so the caller still gets a texture.
  EXPECT_EQ(texture.getTexture(gpu)->width, 1);
  TextureResource::disposeDefaultTexture();
  EXPECT_EQ(texture.getTexture(gpu)->width, 1);
}

TEST(Drawing, FogGrowsWithDistanceButNeverCoversAll) {
  DrawnWorld world;
  auto material = std::make_shared<Material>(std::make_shared<Effect>(std::make_shared<BasicFogShader>()));
  // Black, so that the value read from the picture is the fog's share alone.
  material->setProperty(Property::diffuseColor, glm::vec4(0, 0, 0, 1));
  world.scene->properties().setProperty(Property::fogStart, 1000);
  world.scene->properties().setProperty(Property::fogDistance, 60);
  auto quad = makeQuad(material, 800);
  world.scene->addChild(quad);
  // The fog begins at 1000 and grows over 60. At 1030 it is half way, 128; from there it rises to
  // a limit of 179, about 0.7 of 255, and is the same at 1100 and 1900.
  for (auto [depth, grey] : {std::pair(900, 0), {1030, 128}, {1100, 179}, {1900, 179}}) {
    // The quad already lies at z = 5, so depth - 5 puts it at depth. Its size of 800 keeps it over
    // the middle pixel at all of these distances.
    SceneNodeUtils::setLocalToWorld(quad.get(), glm::mat4(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, depth - 5, 1));
    EXPECT_NEAR(world.draw().at(160, 100)[0], grey, 1) << depth;
  }
}

TEST(Drawing, TanksTakePaintDecalsRimLightAndFlash) {
  DrawnWorld world;
  auto effect = std::make_shared<Effect>(std::make_shared<RimShader>());
  auto material = std::make_shared<Material>(effect);
  // A quarter of the rim light of 0.4 that a surface seen edge-on gets: its alpha is the mask.
  material->setProperty(Property::diffuseMap, makeTexture({0x64646440}, 1));
  auto mesh = makeQuad(material);
  world.scene->addChild(mesh);
  // Each call draws a new frame and so also moves the clock on by 33.
  auto red = [&] { return static_cast<int>(world.draw().at(160, 100)[0]); };
  EXPECT_NEAR(red(), 100, 1);  // it faces the camera

  material->setProperty(Property::patternMap, makeTexture({0xFF0000FF}, 1));
  material->setProperty(Property::patternColorR, 0xFF000000);
  // The paint goes a quarter of the way from 100 to 255, which is 138.75. With a factor of 0 the
  // bare 100 is back.
  EXPECT_NEAR(red(), 100 + 0.25 * 155, 1);
  material->setProperty(Property::patternFactor, 0);
  EXPECT_NEAR(red(), 100, 1);
  material->removeProperty(Property::patternMap);

  // The flash only lights what chose its programs while it burnt, and tanks twice.
  engineSettings().enableChangeEffect = false;
  world.scene->properties().setProperty(Property::boomTime, 1);
  world.scene->properties().setProperty(Property::distance, 0.5);
  EXPECT_NEAR(red(), 100, 1);
  // The two properties alone change nothing, as the check before shows; the effect has to choose
  // its passes again. The light of 1.3 then counts twice and gives 169.
  effect->changePasses();
  EXPECT_NEAR(red(), 100 * 1.3 * 1.3, 2);
  world.scene->setBoomTime(0.05);
  // These calls are there for the time that passes. By the third picture the flash has burnt out,
  // and the scene has brought boomTime back to 0.
  red();
  red();
  EXPECT_NEAR(red(), 100, 1);
  EXPECT_EQ(world.scene->properties().getProperty(Property::boomTime)->number(), 0);
}

TEST(Drawing, GoldGleams) {
  DrawnWorld world;
  auto material = std::make_shared<Material>(std::make_shared<Effect>(std::make_shared<RimShader>()));
  material->setProperty(Property::diffuseMap, makeTexture({0x20202000}, 1));
  material->setProperty(Property::enable_specular, 1);
  // The weights add up to 1, so a grey of 32 stays 32. Added to itself it is 64, and the tint of
  // 1, 0.5 and 0.25 makes 64, 32, 16.
  material->setProperty(Property::gray, glm::vec4(0.299, 0.587, 0.114, 0));
  material->setProperty(Property::base_diffuse_color, glm::vec4(1, 0.5, 0.25, 1));
  world.scene->addChild(makeQuad(material));
  // Grey plus itself, times the tint; without alpha nothing gleams.
  EXPECT_EQ(pixel(world.draw(), 160, 100), "64 32 16");
  material->setProperty(Property::diffuseMap, makeTexture({0x202020FF}, 1));
  // Only the alpha has changed, and it drives red to its maximum.
  EXPECT_EQ(pixel(world.draw(), 160, 100).substr(0, 3), "255");
}

TEST(Drawing, OuterSidesShowAndInnerOnesDoNot) {
  DrawnWorld world;
  auto out = makeQuad(colored(0x00FF00FF)), in = makeQuad(colored(0xFF0000FF));
  // Reversed winding turns the quad's back to the camera, and backs are culled, so the picture
  // stays black although the mesh is in the scene.
  in->geometry()->invertWinding();
  world.scene->addChild(in);
  EXPECT_EQ(pixel(world.draw(), 160, 100), "0 0 0");
  out->geometry()->computeNormals();  // an outer side's normal comes towards the camera
  // The camera looks along +z, so a normal towards it has z = -1. Index 2 picks the z component.
  EXPECT_EQ(out->geometry()->getVertexStream()->getVertexProperty(0, &VertexComponent::NORMAL, 2), -1);
  world.scene->addChild(out);
  EXPECT_EQ(pixel(world.draw(), 160, 100), "0 255 0");
}

// Translucent surfaces: the farthest first, within a frame of pixels.
struct SortingShader : BasicShader {
  void initializeSettings(const PropertyBindings&, ShaderSettings& settings) const override {
    // With the depth test at Always, a later surface covers an earlier one whatever its distance.
    // The picture is then right only if the draw calls are sorted. The scissor leaves the columns
    // 150 to 169.
    settings.depthSortDrawCalls = true;
    settings.depthTest = CompareMode::Always;
    settings.stencilCompareMode = CompareMode::Always;
    settings.scissorRectangle = ScissorRectangle{150, 0, 20, 200};
  }
};

TEST(Drawing, PassesMaySortByDepthAndCutAndDrawCallsPickChannels) {
  DrawnWorld world;
  auto effect = std::make_shared<Effect>(std::make_shared<SortingShader>());
  std::vector<std::shared_ptr<Mesh>> meshes;
  // Added in the order nearest, farthest, middle, so drawing them as they came would leave green
  // on top. The offsets add to the quad's own 5, giving depths of 6, 8 and 7.
  for (auto [color, z] : {std::pair(0xFF8040FF, 1.0f), {0x0000FFFF, 3.0f}, {0x00FF00FF, 2.0f}}) {
    auto material = std::make_shared<Material>(effect);
    material->setProperty(Property::diffuseColor, color);
    meshes.push_back(makeQuad(material));
    world.scene->addChild(meshes.back());
    SceneNodeUtils::setLocalToWorld(meshes.back().get(), glm::translate(glm::mat4(1), {0, 0, z}));
  }
  auto image = world.draw();
  EXPECT_EQ(pixel(image, 160, 100), "255 128 64");
  EXPECT_EQ(pixel(image, 149, 100), "0 0 0");
  EXPECT_EQ(pixel(image, 170, 100), "0 0 0");

  // Without its green channel the nearest quad leaves the 255 of the green one behind it, while
  // red and blue are its own.
  meshes[0]->drawCall()->colorMask = DrawCall::RED | DrawCall::BLUE;
  EXPECT_EQ(pixel(world.draw(), 160, 100), "255 255 64");
  // A disabled draw call is neither drawn nor counted, and the stage shows the next nearest
  // surface.
  meshes[0]->drawCall()->enabled = false;
  EXPECT_EQ(pixel(world.draw(), 160, 100), "0 255 0");
  EXPECT_EQ(world.scene->numDrawCalls(), 2u);
}

TEST(Drawing, ScaledRenderingStretchesASmallerPicture) {
  DrawnWorld world(334, 150);
  world.scene->addChild(makeQuad(colored(0x00FF00FF)));
  auto plain = world.draw();
  // With an effect set here, the scene is first drawn into a texture, which is then stretched over
  // the stage.
  world.scene->setPostProcessingEffect(std::make_shared<Effect>(std::make_shared<ScaleViewportPostProcessingShader>()));
  auto scaled = world.draw();
  auto target = world.scene->postProcessingProperties().getProperty(Property::backBuffer)->texture();
  // 334 by 150 is drawn at 256 by 128, the next lower powers of two. The picture that comes out
  // still has the size of the stage.
  EXPECT_EQ(target->width(), 256u);
  EXPECT_EQ(target->height(), 128u);
  EXPECT_EQ(scaled.width, 334);
  // Compared well away from the quad's edges, where stretching would blur the colours.
  for (auto [x, y] : {std::pair(167, 75), {5, 5}, {300, 140}}) EXPECT_EQ(pixel(scaled, x, y), pixel(plain, x, y));
}

TEST(Drawing, PassesMayDrawIntoATexture) {
  DrawnWorld world;
  auto target = std::make_shared<RenderTarget>();
  target->texture = std::make_shared<TextureResource>(64, 64);
  target->backgroundColor = 0x0000FFFF;
  auto material = colored(0xFF0000FF);
  world.scene->addChild(makeQuad(colored(0x00FF00FF)));
  // The target belongs to the shader, so every mesh with this effect is drawn into the texture
  // instead of onto the screen.
  auto photo = std::make_shared<Material>(std::make_shared<Effect>(std::make_shared<BasicShader>(target)));
  photo->setProperty(Property::diffuseColor, 0xFF0000FF);
  world.scene->addChild(makeQuad(photo, 0.5f));
  // Shows the texture one to one in the top left corner, so pixel (32, 32) of the picture is the
  // middle of the target: the red quad there, the blue background around it.
  auto sprite = std::make_shared<Sprite2D>(0, 0, 64, 64, target->texture);
  sprite->setLayer(60);
  world.scene->addChild(sprite);
  auto image = world.draw();
  EXPECT_EQ(pixel(image, 160, 100), "0 255 0");  // the screen keeps what was drawn before
  EXPECT_EQ(pixel(image, 2, 2), "0 0 255");
  EXPECT_EQ(pixel(image, 32, 32), "255 0 0");
}

TEST(Drawing, EdgesInATextureAreSmoothedWhereItAsksForIt) {
  for (int level : {0, 4}) {
    DrawnWorld world;
    auto target = std::make_shared<RenderTarget>();
    target->texture = std::make_shared<TextureResource>(64, 64);
    target->backgroundColor = 0x0000FFFF;
    target->antiAliasing = level;
    auto material = std::make_shared<Material>(std::make_shared<Effect>(std::make_shared<BasicShader>(target)));
    material->setProperty(Property::diffuseColor, 0xFF0000FF);
    auto tilted = makeQuad(material, 1);
    world.scene->addChild(tilted);
    // Tilted, so that its edges cut through pixels. Upright edges could fall between pixels and
    // leave nothing to smooth.
    SceneNodeUtils::setLocalToWorld(tilted.get(), glm::rotate(glm::mat4(1), 0.3f, {0, 0, 1}));
    auto sprite = std::make_shared<Sprite2D>(0, 0, 64, 64, target->texture);
    sprite->setLayer(60);
    world.scene->addChild(sprite);
    world.draw();
    auto image = world.draw();  // drawn into again, it is taken over again

    int mixed = 0;
    for (int y = 0; y < 64; ++y) {
      // Red and blue together in a pixel can only come from smoothing, since quad and background
      // are each of one pure colour.
      for (int x = 0; x < 64; ++x) mixed += image.at(x, y)[0] > 0 && image.at(x, y)[2] > 0;
    }
    EXPECT_EQ(pixel(image, 32, 32), "255 0 0") << level;
    EXPECT_EQ(pixel(image, 1, 1), "0 0 255") << level;
    // Compares two truths: more than 20 mixed pixels are expected with smoothing and not without
    // it.
    EXPECT_EQ(mixed > 20, level > 0) << mixed;
  }
}

TEST(Drawing, MeshesWithoutWhatTheirShaderReadsAreLeftOut) {
  DrawnWorld world;
  auto material = colored(0xFF0000FF);
  material->setProperty(Property::decalMap, makeTexture({0xFFFFFFFF}, 1));  // needs a second pair of coordinates
  world.scene->addChild(makeQuad(material));
  EXPECT_EQ(pixel(world.draw(), 160, 100), "0 0 0");
  // The mesh is skipped quietly: no exception and no draw call.
  EXPECT_EQ(world.scene->numDrawCalls(), 0u);
  // An unknown property name is refused at once. A known name with an impossible value is accepted
  // by the material and refused when the mesh is added to a scene, where its settings are worked
  // out.
  EXPECT_THROW(colored(0)->setProperty("colour", 1), std::invalid_argument);
  auto odd = colored(0);
  odd->setProperty("depthTest", 32);
  EXPECT_THROW(world.scene->addChild(makeQuad(odd)), std::invalid_argument);
}

TEST(Drawing, MeshesThatNeedTheSameShareTheirProgram) {
  DrawnWorld world;
  auto effect = std::make_shared<Effect>(std::make_shared<BasicShader>());
  // The pass is read after the mesh has joined the scene, because that is when it is chosen.
  auto add = [&](std::initializer_list<std::pair<Property, PropertyValue>> values) {
    auto material = std::make_shared<Material>(effect);
    for (auto& [name, value] : values) material->setProperty(name, value);
    auto mesh = makeQuad(material);
    world.scene->addChild(mesh);
    return mesh->drawCall()->pass();
  };
  auto ground = add({{Property::layer, 5}}), sky = add({{Property::layer, 15}});
  // Another layer needs another pass, as it changes the order of drawing, but not another program.
  // Equal layers share the pass as well.
  EXPECT_NE(ground, sky);
  EXPECT_EQ(ground->program, sky->program);
  EXPECT_EQ(add({{Property::layer, 5}}), ground);
  EXPECT_EQ(add({{Property::blending, Blending::ALPHA}, {Property::layer, 40}})->settings.order(), 41.5);
  EXPECT_EQ(add({})->settings.order(), 10);
  // Five meshes but four passes, for layers 5, 15 and 40 and for the default, which comes at 10.
  EXPECT_EQ(world.scene->numPasses(), 4u);
}

TEST(Drawing, TheGpuTakesCompressedPictures) {
  DrawnWorld world;
  auto& gpu = *Context3DResource::instance();
  const uint8_t dxt1[] = {0x00, 0xF8, 0, 0, 0, 0, 0, 0}, etc2[] = {0xFF, 0, 0, 0, 0, 0, 0, 0};
  for (auto [format, block, color] :
       {std::tuple(PixelFormat::Dxt1, dxt1, "255 0 0"), {PixelFormat::Etc2, etc2, "255 2 2"}}) {
    auto texture = gpu.createTexture(4, 4, format);
    texture->upload(std::span(block, 8));
    // A 4 × 4 picture is exactly one block of 8 bytes; a shorter upload is refused instead of read
    // past its end.
    EXPECT_THROW(texture->upload(std::span(block, 7)), std::invalid_argument);
    auto program = gpu.createProgram(
        {"show",
         "layout(location = 0) in vec2 at;\nvoid main() { gl_Position = vec4(at, 0.5, 1.0); }",
         "uniform sampler2D picture; out vec4 pixel;\nvoid main() { pixel = texture(picture, vec2(0.5)); }",
         {"picture"},
         {}});
    auto corners = gpu.createVertexBuffer(3, 2);
    // One triangle that reaches to 3 on both axes covers the whole screen, which spans -1 to 1,
    // without a seam.
    corners->upload(std::vector<float>{-1, -1, 3, -1, -1, 3});
    auto indices = gpu.createIndexBuffer(3);
    indices->upload(std::vector<uint16_t>{0, 1, 2});
    // Everything that drawTriangles needs is set by hand here, as no scene does it. Without
    // culling, the winding of the triangle does not matter.
    gpu.setRenderToBackBuffer().setProgram(*program).setTextureAt(0, texture.get());
    gpu.setVertexBufferAt(0, corners.get(), 0, AttributeFormat::Float2).setCulling(Culling::None);
    gpu.setBlendFactors(BlendFactor::One, BlendFactor::Zero).setDepthTest(false, CompareMode::Always);
    gpu.drawTriangles(*indices);
    Image image;
    gpu.drawToBitmapData(image);
    EXPECT_EQ(pixel(image, 160, 100), color);
  }
}

TEST(Drawing, CompressedPicturesAreDecodedForDriversThatCannot) {
  // Red and blue with what lies between them; the second block falls to transparent and to a cut-off edge.
  const uint8_t dxt1[] = {0x00, 0xF8, 0x1F, 0x00, 0b11100100, 0, 0, 0, 0x1F, 0x00, 0x00, 0xF8, 0b11111111, 0, 0, 0};
  // Six pixels in one row take two blocks of 4 × 4, of which only the first row counts, and just
  // two columns of the second. The result is 6 * 4 = 24 bytes; the mixed colours lie at a third
  // and two thirds, 85 and 170.
  const auto colors = decodeDxt(PixelFormat::Dxt1, 6, 1, dxt1);
  const Bytes expected{255, 0, 0, 255, 0, 0, 255, 255, 170, 0, 85, 255, 85, 0, 170, 255, 0, 0, 0, 0, 0, 0, 0, 0};
  EXPECT_EQ(colors, expected);
  const uint8_t dxt5[] = {200, 60, 0b10001000, 0, 0, 0, 0, 0, 0x00, 0xF8, 0x1F, 0x00, 0, 0, 0, 0};
  const auto alpha = decodeDxt(PixelFormat::Dxt5, 4, 4, dxt5);
  // Every fourth byte is an alpha. The third pixel lies between the two end values, a seventh of
  // the way from 200 to 60: 1260 / 7 = 180.
  EXPECT_EQ(alpha[3], 200);
  EXPECT_EQ(alpha[7], 60);
  EXPECT_EQ(alpha[11], (6 * 200 + 60) / 7);
}

}  // namespace
}  // namespace karvo
