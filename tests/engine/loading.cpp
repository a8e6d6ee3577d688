/*
 * Loads scenes, textures and pictures through the shared ResourceLibrary and checks what the users
 * of a file get: one loader per name, errors told once, copies of a mesh, and new content after a
 * reload. Files are put into an EngineWorld first, requested next, and are there after world.load;
 * pictures given directly as bytes need a turn instead. Later tests follow atlas frames into
 * sprite coordinates, where U and V are fractions of the texture, and cover masks, texture slots
 * and avatar addresses.
 */
#include "engine/graphics/AtlasTextureResource.h"
#include "engine/graphics/Sprite2D.h"
#include "engine/graphics/TextureResource.h"
#include "engine/model/ModelWriter.h"
#include "engine/model/TextureFile.h"
#include "engine/resource/ByteArrayLoader.h"
#include "engine/resource/ResourceController.h"
#include "engine/resource/SceneLoader.h"
#include "engine/resource/TextureLoader.h"
#include "system/Json.h"
#include "tests/engine/World.h"

namespace karvo {
namespace {

Bytes model() {
  ModelData data;
  auto& mesh = data.meshes.emplace_back();
  mesh.name = "arrow";
  mesh.vertices = {0, 0, 0, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1};
  mesh.indices = {0, 1, 2};
  return writeModel(data);
}

TEST(Loading, AFileIsReadOnceForAll) {
  EngineWorld world;
  auto& library = *ResourceLibrary::instance();
  world.addFile("a.json", bytesOf("{\"x\": 1}"));
  EXPECT_TRUE(library.isCompleted());
  auto loader = ByteArrayLoader::load("a.json");
  EXPECT_EQ(ByteArrayLoader::load("a.json"), loader);
  EXPECT_FALSE(library.isCompleted());
  EXPECT_THROW(library.addItem("a.json", std::make_shared<ByteArrayLoader>()), std::invalid_argument);
  world.load();
  EXPECT_EQ(ByteArrayLoader::getJSON(loader->byteArray())["x"].number(), 1);
  EXPECT_THROW(loader->startLoad("b.json"), std::logic_error);

  // With false the library forgets the name but leaves the bytes to those who hold the loader.
  library.removeItem("a.json", false);
  EXPECT_EQ(library.getItem("a.json"), nullptr);
  EXPECT_FALSE(loader->byteArray().empty());
}

TEST(Loading, WhatFailsIsCompleteAndToldOnce) {
  EngineWorld world;
  // This parser recognises nothing, so broken.ZQM ends without a parser, the case whose message is
  // checked at the end.
  SceneLoader::registerParser("none", [](auto&) -> std::unique_ptr<IParser> {
    struct Nothing : IParser {
      bool isParsable(std::span<const uint8_t>) override { return false; }
      NodePtr parse(std::span<const uint8_t>) override { return nullptr; }
    };
    return std::make_unique<Nothing>();
  });
  world.addFile("broken.ZQM", bytesOf("nonsense"));
  world.addFile("broken.atf", bytesOf("ATF"));
  world.addFile("broken.png", bytesOf("nonsense"));
  world.addFile("empty.png", {});
  // Throws while being started; the library has to turn that into an error event rather than let
  // it out of addItem.
  struct Refusing : ByteArrayLoader {
    void startLoad(const std::string&, int) override { throw std::runtime_error("no"); }
  };
  auto& library = *ResourceLibrary::instance();
  std::vector<std::shared_ptr<ILoader>> loaders = {
      std::make_shared<SceneLoader>(),   std::make_shared<SceneLoader>(),      std::make_shared<TextureLoader>(),
      std::make_shared<TextureLoader>(), std::make_shared<BitmapDataLoader>(), std::make_shared<TextureLoader>(),
      std::make_shared<TextureLoader>(), std::make_shared<Refusing>()};
  std::string heard;
  std::vector<Handle> hooks;
  const char* names[] = {"missing.ZQM", "broken.ZQM", "missing.atf", "broken.atf", "broken.png",
                         "empty.png",   "",           "any"};
  // The hook comes before addItem, because a loader like Refusing fails as soon as it is started.
  for (size_t i = 0; i < loaders.size(); ++i) {
    hooks.push_back(loaders[i]->error.add([&heard, i](ILoader& failed, auto&&...) {
      heard += std::to_string(i);
      EXPECT_EQ(failed.isComplete(), i != 0);  // scene files that are missing say so first
    }));
    library.addItem(names[i], loaders[i]);
  }
  world.load();
  world.turn();
  // The order of failures is left open; sorting still shows that each loader reported exactly
  // once.
  std::sort(heard.begin(), heard.end());
  EXPECT_EQ(heard, "01234567");
  EXPECT_TRUE(library.isCompleted());
  for (auto& loader : loaders) EXPECT_FALSE(loader->hasContent());
  try {
    SceneLoader().loadBytes(bytesOf("nonsense"));
    ADD_FAILURE();
  } catch (const std::exception& error) {
    EXPECT_STREQ(error.what(), "No parser could be found for this datatype.");
  }
}

TEST(Loading, GroupsGetCopiesOneTurnAfterParsing) {
  EngineWorld world;
  auto& resources = *ResourceController::instance();
  world.addFile("assets/model/item/Arrow.ZQM", model());
  auto first = std::make_shared<Group>(), second = std::make_shared<Group>();
  // The short name arrow stands for assets/model/item/Arrow.ZQM, as the same loader coming back
  // for the full path shows.
  auto loader = resources.loadMesh("arrow", first.get());
  EXPECT_EQ(resources.getMesh("arrow"), nullptr);
  world.load();
  // The file has been read by now, so the second group is filled at once, with a node of its own.
  EXPECT_EQ(resources.loadMesh("assets/model/item/Arrow.ZQM", second.get()), loader);
  ASSERT_EQ(first->numChildren(), 1u);
  ASSERT_EQ(second->numChildren(), 1u);
  EXPECT_NE(first->getChildAt(0), second->getChildAt(0));
  EXPECT_EQ(resources.getMesh("arrow"), loader->data());
  // The list names what to keep; without it the cache is emptied.
  resources.removeAllCache({"assets/model/item/Arrow.ZQM"});
  EXPECT_EQ(resources.getMesh("arrow"), loader->data());
  resources.removeAllCache();
  EXPECT_EQ(resources.getMesh("arrow"), nullptr);
}

TEST(Loading, CopiesGetTheShapeOfAFileThatIsReadAgain) {
  EngineWorld world;
  ResourceController::instance();
  ModelData data;
  data.meshes.resize(1);
  data.meshes[0].vertices = {0, 0, 0, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1};
  data.meshes[0].indices = {0, 1, 2};
  world.addFile("a.ZQM", writeModel(data));
  world.addFile("a.png", encodePng(Image(4, 2)));
  auto group = std::make_shared<Group>();
  auto loader = group->load("a.ZQM");
  auto textures = std::make_shared<TextureLoader>();
  ResourceLibrary::instance()->addItem("a.png", textures);
  // A reload is refused while the first load is still under way.
  EXPECT_FALSE(textures->reloadLostContext("a.png"));
  world.load();
  // This mesh, like the texture below, is fetched before the reload and not again, so it must show
  // the new content itself.
  auto mesh = group->getDescendantsByType<Mesh>().at(0);

  // A vertex has five floats, so index 5 is the x of the second one, and the largest x goes from 1
  // to 7.
  data.meshes[0].vertices[5] = 7;
  world.addFile("a.ZQM", writeModel(data));
  world.addFile("a.png", encodePng(Image(8, 2)));
  auto texture = textures->textureResource();
  EXPECT_TRUE(loader->reloadLostContext("a.ZQM") && textures->reloadLostContext("a.png"));
  EXPECT_FALSE(ByteArrayLoader().reloadLostContext("a.ZQM"));
  world.load();
  EXPECT_EQ(mesh->geometry()->getVertexStream()->getStreamByComponent(VertexComponent::XYZ)->getMaximum(0), 7);
  EXPECT_EQ(texture->width(), 8u);
  EXPECT_EQ(group->numChildren(), 1u);
}

TEST(Loading, TexturesOfModelsAreTextureFiles) {
  EngineWorld world;
  auto& options = *ResourceController::instance()->options();
  EXPECT_EQ(options.dependencyPathFunction("image/decal.png", true, options), "image/decal.atf");
  // Only the last extension is replaced, so a dot in the name survives.
  EXPECT_EQ(options.dependencyPathFunction("a.b.png", true, options), "a.b.atf");
}

TEST(Loading, MeshesTakeTexturesFromMemory) {
  EngineWorld world;
  Mesh plain;
  plain.loadBytes(encodePng(Image(1, 1)));
  EXPECT_TRUE(plain.material()->propertyExists(Property::diffuseMap));
  // The default material must not take on the texture that was given to one mesh.
  EXPECT_FALSE(Mesh::defaultMaterial()->propertyExists(Property::diffuseMap));
  Mesh mesh(nullptr, std::make_shared<Material>());
  auto loader = mesh.loadBytes(encodePng(Image(4, 2)), Property::decalMap);
  auto* value = mesh.material()->getProperty(Property::decalMap);
  ASSERT_TRUE(value);
  EXPECT_EQ(value->texture(), loader->textureResource());
  world.turn();
  EXPECT_TRUE(loader->hasContent());
  EXPECT_EQ(value->texture()->width(), 4u);
  auto texture = TextureLoader::loadBytes(encodePng(Image(8, 2)), false);
  world.turn();
  EXPECT_EQ(texture->width(), 8u);
}

TEST(Loading, APictureIsDecodedOnce) {
  EngineWorld world;
  auto loader = std::make_shared<BitmapDataLoader>();
  // Asked for before there is a picture, the texture is filled in place when decoding ends.
  auto texture = loader->createTextureResource();
  loader->loadImage(encodePng(Image(4, 2)));
  EXPECT_FALSE(loader->isComplete());
  world.turn();
  EXPECT_TRUE(loader->hasContent());
  EXPECT_EQ(texture->width(), 4u);
  EXPECT_THROW(loader->loadImage(encodePng(Image(4, 2))), std::invalid_argument);
}

TEST(Loading, ProceduralMeshesShareTheirSquare) {
  EngineWorld world;
  auto& resources = *ResourceController::instance();
  auto a = std::static_pointer_cast<Group>(resources.createMesh("bullet"));
  auto b = std::static_pointer_cast<Group>(resources.createMesh("bullet"));
  auto first = a->getDescendantsByType<Mesh>(), second = b->getDescendantsByType<Mesh>();
  // Comparing half 0 with half 1 of the other bullet shows that one square serves both slants,
  // while the bullets differ in material and share the texture.
  EXPECT_EQ(first[0]->geometry(), second[1]->geometry());
  EXPECT_NE(first[0]->material(), second[0]->material());
  EXPECT_EQ(first[0]->material()->getProperty(Property::diffuseMap)->texture(),
            second[0]->material()->getProperty(Property::diffuseMap)->texture());
  EXPECT_EQ(resources.createMesh("arrow"), nullptr);
  // From the origin one unit along Z, at both slants.
  for (auto& half : first) {
    EXPECT_EQ(half->name(), "bullet");
    EXPECT_EQ(half->material()->getProperty(Property::blending)->code(), 393218u);
    for (auto [y, z] : {std::pair(-0.5f, 0), {0.5f, 1}}) {
      EXPECT_NEAR((half->transform() * glm::vec4(0, y, 0, 1)).z, z, 1e-6);
    }
  }
  auto shadow = resources.createTankShadow(3, 5);
  // A fourth component of 0 leaves the translation out, so size holds scale and rotation alone.
  auto size = glm::vec3(shadow->transform() * glm::vec4(1, 1, 0, 0));
  EXPECT_NEAR(size.x, 4.5, 1e-5);
  EXPECT_NEAR(std::abs(size.z), 6, 1e-5);
  EXPECT_NEAR(shadow->translationY(), 0.1, 1e-6);
}

// The tests supply no picture for it; the frames are just numbers to calculate with, which is why
// wide.png can exceed the atlas of 512 by 256.
constexpr const char* kAtlas = R"({"frames": {"a.png": {"frame": {"x": 64, "y": 32, "w": 128, "h": 64},
    "sourceSize": {"w": 130, "h": 70}}, "wide.png": {"frame": {"x": 0, "y": 0, "w": 1280, "h": 900},
    "sourceSize": {"w": 1280, "h": 900}}}, "meta": {"size": {"w": 512, "h": 256}}})";

TEST(Atlases, KnowTheirFramesWhenTheDescriptionIsThere) {
  EngineWorld world;
  world.addFile("ui.json", bytesOf(kAtlas));
  AtlasTextureResource atlas("ui.json", "ui.atf", 0, false, 70);
  EXPECT_FALSE(atlas.hasFrame("a.png"));
  world.load();
  ASSERT_TRUE(atlas.hasFrame("a.png"));
  EXPECT_EQ(atlas.getFrameWidth("a.png"), 130);
  // U is scale and offset by the atlas width: 128 / 512 = 0.25 and 64 / 512 = 0.125. V does the
  // same with 64 / 256 and 32 / 256, its scale in the second place.
  EXPECT_EQ(atlas.getUMultipy("a.png"), glm::vec4(0.25, 0, 0.125, 0));
  EXPECT_EQ(atlas.getVMultipy("a.png"), glm::vec4(0, 0.25, 0.125, 0));
  EXPECT_EQ(atlas.getUMultipy("b.png"), glm::vec4(0));
  EXPECT_FALSE(atlas.premultipliedAlpha());
  EXPECT_THROW(Sprite2D::createFromAtlasTextureResource(atlas, "b.png"), std::invalid_argument);
}

TEST(Sprites, AreCutToTheDesignScreen) {
  EngineWorld world;
  GraphicsController::instance()->designScreen = {1136, 720};
  AtlasTextureResource atlas(*parseJson(kAtlas), "ui.png", 0);
  struct Case {
    const char* cut;
    bool noFixd;
    double width, height, x, y;
  };
  // The frame is 1280 - 1136 = 144 too wide and 900 - 720 = 180 too high. An empty word cuts half
  // from either side, 72 and 90; left or up takes the whole surplus there, and right or down
  // leaves that offset 0. With noFixd the full frame is kept.
  for (auto& c : {Case{"", false, 1136, 720, 72, 90},
                  {"left", false, 1136, 720, 144, 90},
                  {"right", false, 1136, 720, 0, 90},
                  {"up", false, 1136, 720, 72, 180},
                  {"down", false, 1136, 720, 72, 0},
                  {"", true, 1280, 900, 0, 0}}) {
    auto sprite = Sprite2D::createFromAtlasTextureResource(atlas, "wide.png", 0, 0, false, c.cut, 0, 0, c.noFixd);
    EXPECT_EQ(sprite->area(), (Rectangle{0, 0, c.width, c.height})) << c.cut;
    EXPECT_NEAR(sprite->uMultipy().z * 512, c.x, 1e-3) << c.cut;
    EXPECT_NEAR(sprite->vMultipy().z * 256, c.y, 1e-3) << c.cut;
  }
}

TEST(Sprites, TurnFramesIntoCoordinates) {
  EngineWorld world;
  Sprite2D sprite(10, 20, 256, 128, nullptr, true);
  EXPECT_EQ(sprite.uMultipy(), glm::vec4(1, 0, 0, 0));
  sprite.setFrame(64, 32, 128, 64, 512, 256);
  EXPECT_EQ(sprite.uMultipy(), glm::vec4(0.25, 0, 0.125, 0));
  sprite.setHorizontalPercent(0.5);
  sprite.setVerticalPercent(0.25);
  // Half the width ends at U 0.125 + 0.25 * 0.5 = 0.25. The vertical part is counted from the
  // other end, 0.125 + 0.25 * 0.75 = 0.3125.
  EXPECT_EQ(sprite.visibility(), glm::vec4(0.25, 0.3125, 0, 1));
  sprite.filpU(true);
  // Flipped, the scale is negative and the offset is the frame's last pixel column, 64 + 128 - 1 =
  // 191.
  EXPECT_EQ(sprite.uMultipy(), glm::vec4(-0.25, 0, 191 / 512.0f, 0));
  sprite.repeatU(1);
  sprite.repeatU(3);
  EXPECT_EQ(sprite.uMultipy().x, 3);
  sprite.setToForeground();
  EXPECT_EQ(sprite.layer(), 70u);
}

TEST(Sprites, MasksHideAndCut) {
  EngineWorld world;
  Sprite2D sprite(100, 100, 50, 50);
  const glm::vec4 whole = sprite.realMask();
  // The sprite covers x 100 to 150, so this mask cuts nothing, 125 cuts half, and 151 leaves no
  // width.
  sprite.setMask(0, 0, 300, 300);
  EXPECT_EQ(sprite.realMask(), whole);
  sprite.setMask(125, 0, 300, 300);
  EXPECT_EQ(sprite.realMask().x, 0.5f);
  sprite.setMask(151, 0, 300, 300);
  EXPECT_EQ(sprite.rectangle().width, 0);
  // The mask stays in force when the sprite moves; at 160 the sprite lies inside it and is whole
  // again.
  sprite.setX(160);
  EXPECT_EQ(sprite.rectangle().width, 50);
  sprite.setWidth(0);  // nothing to divide by
  EXPECT_EQ(sprite.rectangle().width, 0);
  sprite.setWidth(50);
  sprite.clearMask();
  EXPECT_EQ(sprite.realMask(), whole);
}

TEST(Library, ReusesTheSlotsOfWhatIsGone) {
  EngineWorld world;
  auto& library = *ResourceLibrary::instance();
  // They take slots 0, 1 and 2; b gives up slot 1, a second dispose changes nothing, and the next
  // to register gets the free slot.
  TextureResource a, b, c;
  EXPECT_EQ(library.getResourceNum().Texture, 3);
  b.dispose();
  b.dispose();
  EXPECT_EQ(library.RegisterTexture(&b), 1u);
  // Slot 7 is not in use and slot 0 belongs to a; both calls must leave the count alone.
  library.UnRegisterTexture(7, &b);
  library.UnRegisterTexture(0, &b);  // somebody else's
  EXPECT_EQ(library.getResourceNum().Texture, 3);
  library.UnRegisterTexture(1, &b);
}

TEST(Avatars, AreKnownByTheirAddress) {
  EngineWorld world;
  auto& hosts = world.application.create<HeadImageHosts>();
  hosts.graphAddress = "https://graph.example/";
  hosts.socialDomain = "qq.example";
  // Cases come in pairs, an avatar and a near miss that lacks the prefix, the ending or the campus
  // folder.
  for (auto [url, isAvatar] : {std::pair("fbicon1700.dat", true),
                               {"1700.dat", false},
                               {"https://graph.example/1/picture", true},
                               {"https://graph.example/1", false},
                               {"http://qq.example/campus/1", true},
                               {"http://qq.example/1", false}}) {
    EXPECT_EQ(ByteArrayLoader::isHeadImageUrl(url), isAvatar) << url;
  }
}

}  // namespace
}  // namespace karvo
