/*
 * Writes small models with writeModel, or builds them byte by byte, and reads them back through
 * ZQParser to check nodes, materials, texture paths and refusals. Reader stands in the middle: it
 * notes the paths the parser asks for and then passes them on to the usual loader function.
 * Hand-made chunks serve for files with odd lengths, order or content. The last tests turn
 * pictures into textures and texture files, with sides of powers of two.
 */
#include "engine/graphics/TextureResource.h"
#include "engine/model/ModelWriter.h"
#include "engine/model/TextureFile.h"
#include "engine/model/ZQParser.h"
#include "engine/resource/SceneLoader.h"
#include "tests/engine/World.h"

namespace karvo {
namespace {

ModelData::Mesh mesh(const std::string& name) {
  ModelData::Mesh mesh;
  mesh.name = name;
  mesh.vertices = {0, 0, 0, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1};
  mesh.indices = {0, 1, 2};
  return mesh;
}

// What the parser asks for, and a model without files beside it.
struct Reader {
  EngineWorld world;
  std::vector<std::string> asked;
  std::shared_ptr<ParserOptions> options = std::make_shared<ParserOptions>();

  Reader() {
    // The old function is copied first and called by the new one. The new one also holds this, so
    // a Reader must stay where it is.
    auto load = options->dependencyLoaderFunction;
    options->dependencyLoaderFunction = [this, load](const std::string& path, bool isTexture, auto& own) {
      asked.push_back(path);
      return load(path, isTexture, own);
    };
  }
  NodePtr read(const Bytes& bytes, const std::string& folder = "assets/model/tank/t1/") {
    ZQParser parser(options);
    parser.basePath = folder;
    return parser.parse(bytes);
  }
  // An empty string means that the file was read without an exception.
  std::string failure(const Bytes& bytes) {
    try {
      read(bytes);
    } catch (const std::exception& error) {
      return error.what();
    }
    return "";
  }
};

TEST(Models, AreReadAsTheyWereWritten) {
  Reader reader;
  ModelData model;
  model.materials = {{"paint", {{"D:\\art\\t1\\body.png"}, {"D:\\art\\t1\\light.png", ZQChunk::HIERARCHY_AMBIENT}}}};
  // glm fills matrices by columns, so the 7 in the last four numbers is the x translation.
  model.nodes = {{"joint", glm::mat4(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 7, 0, 0, 1)}};
  model.meshes = {mesh("hull"), mesh("turret")};
  model.meshes[0].material = 0;
  model.meshes[0].culling = ZQChunk::TRIANGLE_CULLING_NONE;
  // The turret hangs on node 0, the joint, yet all three come out as direct children of the root.
  model.meshes[1].node = 0;
  model.meshes[1].transform[3] = {0, 5, 0, 1};
  auto root = std::dynamic_pointer_cast<Group>(reader.read(writeModel(model)));
  ASSERT_TRUE(root);
  EXPECT_EQ(root->numChildren(), 3u);
  EXPECT_EQ(root->numDescendants(), 3u);  // flat
  EXPECT_EQ(root->getChildByName("joint")->translationX(), 7);
  EXPECT_EQ(root->getChildByName("turret")->translationY(), 5);
  auto hull = std::dynamic_pointer_cast<Mesh>(root->getChildByName("hull"));
  // Only the file names count here; the folders of the drawing disk are dropped, and the model's
  // folder under assets/model is mirrored under assets/image.
  EXPECT_EQ(reader.asked,
            (std::vector<std::string>{"assets/image/tank/t1/body.png", "assets/image/tank/t1/light.png"}));
  EXPECT_TRUE(hull->material()->propertyExists(Property::diffuseMap));
  EXPECT_TRUE(hull->material()->propertyExists(Property::ambientMap));
  EXPECT_EQ(hull->material()->getProperty(Property::triangleCulling)->code(), 0u);
  EXPECT_EQ(hull->geometry()->indexStream()->data(), (std::vector<uint16_t>{0, 1, 2}));
  EXPECT_EQ(hull->geometry()->boundingBox().maximum, glm::dvec3(1, 1, 0));
}

TEST(Models, ASingleMeshComesAlone) {
  Reader reader;
  ModelData model;
  model.meshes = {mesh("tank_body")};
  auto node = reader.read(writeModel(model));
  EXPECT_TRUE(std::dynamic_pointer_cast<Mesh>(node));
  EXPECT_EQ(node->name(), "tank_body");
  EXPECT_TRUE(std::dynamic_pointer_cast<Group>(reader.read(writeModel({}))));
}

TEST(Models, TransparencyComesWithItsTexture) {
  Reader reader;
  ModelData model;
  // Alpha blending is set for both. A separate transparency map is made just where its texture
  // differs from the first one, as b.png does.
  model.materials = {{"", {{"a.png"}, {"a.png", ZQChunk::HIERARCHY_TRANSPARENT_COLOR}}},
                     {"", {{"a.png"}, {"b.png", ZQChunk::HIERARCHY_TRANSPARENT_COLOR}}}};
  model.meshes = {mesh("same"), mesh("other")};
  model.meshes[1].material = 1;
  model.meshes[0].material = 0;
  auto root = std::dynamic_pointer_cast<Group>(reader.read(writeModel(model)));
  for (auto [name, hasMap] : {std::pair("same", false), {"other", true}}) {
    auto& material = *std::dynamic_pointer_cast<Mesh>(root->getChildByName(name))->material();
    EXPECT_EQ(material.getProperty(Property::blending)->code(), Blending::ALPHA) << name;
    EXPECT_EQ(material.propertyExists(Property::transparentColorMap), hasMap) << name;
  }
}

TEST(Models, TexturesStayInTheImageFolders) {
  Reader reader;
  // What follows a texture folder is kept below assets/image; otherwise the bare file name goes to
  // the model's own image folder. Both kinds of slash separate, so a\../../x.png comes down to
  // x.png, and .. alone leaves no name.
  for (auto [name, path] :
       {std::pair("D:\\art\\texture\\scene\\common\\rock.tga", "assets/image/scene/common/rock.tga"),
        {"rock.tga", "assets/image/tank/t1/rock.tga"},
        {"a\\../../x.png", "assets/image/tank/t1/x.png"},
        {"..", nullptr}}) {
    reader.asked.clear();
    ModelData model;
    model.materials = {{"", {{name}}}};
    if (path) {
      reader.read(writeModel(model));
      EXPECT_EQ(reader.asked, std::vector<std::string>{path});
    } else {
      EXPECT_EQ(reader.failure(writeModel(model)), "A texture of the model has no name.");
    }
  }
}

// A chunk by hand, whose length may lie.
Bytes chunk(uint16_t id, const Bytes& body, int32_t length = -1) {
  ByteWriter out;
  out.u16(id);
  // The length counts the header of 6 bytes as well, 2 for the id and 4 for itself: a body of 14
  // gives 20.
  out.u32(length < 0 ? static_cast<uint32_t>(body.size() + 6) : static_cast<uint32_t>(length));
  out.append(body);
  return out.bytes;
}
Bytes join(std::initializer_list<Bytes> parts) {
  Bytes all;
  for (auto& part : parts) all.insert(all.end(), part.begin(), part.end());
  return all;
}
Bytes file(const Bytes& inside) { return join({{'Z', 'Q', 'M', 100, 0}, chunk(ZQChunk::PRIMARY, inside)}); }
// The defaults fit together; with three vertices 2 is the highest index, so 3 names one that is
// missing.
Bytes meshChunk(uint16_t components = 1, uint16_t floats = 3, uint8_t lastIndex = 2) {
  ByteWriter format;
  format.u16(components);
  format.u16(floats);
  // Two bytes for the count, then three vertices of 4-byte floats: 2 + 3 * 4 * 3 = 38 for three
  // floats. The coordinates stay zero, as the tests look at structure and not at shape.
  Bytes vertices(2 + 3 * 4 * floats);
  vertices[0] = 3;
  return chunk(ZQChunk::MESH, join({{1, 0, 0, 0, 1, 0, 'm'},
                                    chunk(ZQChunk::MESH_VERTEX_FORMAT, format.bytes),
                                    chunk(ZQChunk::MESH_VERTICES, vertices),
                                    chunk(ZQChunk::MESH_INDICES, {1, 0, 0, 0, 1, 0, lastIndex, 0})}));
}

TEST(Models, UnknownChunksArePassedOver) {
  Reader reader;
  // The length 3 of tiny is shorter than its own header; the parser must still get past it to the
  // mesh. The five bytes after the file are ignored too.
  Bytes unknown = chunk(0x1234, Bytes(14)), light = chunk(ZQChunk::LIGHT, Bytes(9)), tiny = chunk(0x1234, {}, 3);
  auto node = reader.read(join({file(join({unknown, tiny, meshChunk(), light})), Bytes(5)}));
  EXPECT_EQ(node->name(), "m");
  // A primary chunk in another is opened as if its content stood there.
  EXPECT_EQ(reader.read(file(chunk(ZQChunk::PRIMARY, meshChunk())))->name(), "m");
  // 1 + 16 + 32 goes with five floats, while 1 + 32 with eight is refused in the next test.
  EXPECT_EQ(reader.read(file(meshChunk(1 + 16 + 32, 5)))->name(), "m");
  EXPECT_EQ(reader.read(join({{'Z', 'Q', 'M', 100, 0}, meshChunk()}))->name(), "m");
  // A mesh that the hierarchy leaves out may lack anything.
  Bytes unused = chunk(ZQChunk::MESH, {2, 0, 0, 0, 0, 0});
  Bytes onlyFirst = chunk(ZQChunk::HIERARCHY, {1, 0, 0, 0, 0, 0, 0, 0, 0, 0});
  EXPECT_EQ(reader.read(file(join({unused, meshChunk(), onlyFirst})))->name(), "m");
}

TEST(Models, BrokenFilesAreRefused) {
  Reader reader;
  Bytes good = file(meshChunk()), old = good;
  old[3] = 101;
  ZQParser parser(reader.options);
  EXPECT_FALSE(parser.isParsable(old));
  // The header takes five bytes, so four are too few to judge.
  EXPECT_FALSE(parser.isParsable(std::span(good).first(4)));
  Bytes overrun = file(chunk(ZQChunk::NODE, {1, 0, 0, 0, 0, 0}, 4000));
  Bytes wrongKind = file(join({meshChunk(), chunk(ZQChunk::HIERARCHY, {1, 0, 0, 0, 1, 0, 0, 0, 3, 0})}));
  const std::pair<Bytes, const char*> cases[] = {
      {file(meshChunk(1 + 128, 3)), "unknow vertex component error!"},
      {file(meshChunk(1 + 32, 8)), "vertex format error!"},
      {file(meshChunk(1, 3, 3)), "The mesh 'm' names vertices that it does not have."},
      {overrun, "End of file was encountered."},
      {wrongKind, "The hierarchy names object 1, which is missing or of another kind."},
      {Bytes(good.begin(), good.end() - 3), "End of file was encountered."},
  };
  for (auto& [bytes, text] : cases) EXPECT_EQ(reader.failure(bytes), text);
}

TEST(Models, MissingNormalsAreComputedWhereTheyAreWanted) {
  Reader reader;
  // The file holds no normals, so they can come only from this option.
  reader.options->meshOptions.meshComputeNormals = true;
  reader.options->meshOptions.vertexStreamUsage = StreamUsage::READ;
  ModelData model;
  model.meshes = {mesh("m")};
  auto node = std::static_pointer_cast<Mesh>(reader.read(writeModel(model)));
  EXPECT_TRUE(node->geometry()->format()->hasComponent(VertexComponent::NORMAL));
  EXPECT_EQ(node->geometry()->getVertexStream()->getStreamByComponent(VertexComponent::XYZ)->usage(), 0u);
}

TEST(Models, MeshesMayLieInFilesOfTheirOwn) {
  Reader reader;
  SceneLoader::registerParser("ZQParser", [](auto& options) { return std::make_unique<ZQParser>(options); });
  ModelData model, part;
  model.meshes = {mesh("near")};
  // The mesh far gets its texture from here: the external entry points to material 0 of the model,
  // and the part's own material has none.
  model.materials = {{"", {{"wall.png"}}}};
  model.externals = {{1000007, 0}};
  part.meshes = {mesh("far")};
  part.materials = {{"", {}}};
  part.externals = {{1000007, 0}};  // names itself
  reader.world.addFile("assets/model/scene/m1/m1.ZQM", writeModel(model));
  reader.world.addFile("assets/model/scene/m1/1000007.ZQE", writeModel(part));
  auto group = std::make_shared<Group>();
  group->load("assets/model/scene/m1/m1.ZQM");
  auto early = std::static_pointer_cast<Group>(group->clone());
  // The part becomes known when the model has been read, hence two rounds. A copy made before that
  // gets both meshes too, and the entry naming itself adds no third.
  reader.world.load();
  reader.world.load();
  for (auto& one : {group, early}) {
    auto meshes = one->getDescendantsByType<Mesh>();
    ASSERT_EQ(meshes.size(), 2u);
    EXPECT_EQ(meshes[1]->name(), "far");
    EXPECT_TRUE(meshes[1]->material()->propertyExists(Property::diffuseMap));
  }
}

TEST(Models, TheWriterRefusesWhatCouldNotBeRead) {
  auto broken = mesh("m");
  // Three vertices end at index 2; further down, material 2 is set in a model without any
  // materials.
  broken.indices = {0, 1, 3};
  ModelData model;
  model.meshes = {broken};
  EXPECT_THROW(writeModel(model), std::invalid_argument);
  model.meshes = {mesh("m")};
  model.meshes[0].material = 2;
  EXPECT_THROW(writeModel(model), std::invalid_argument);
}

TEST(Textures, HaveSidesOfPowersOfTwo) {
  EngineWorld world;
  struct Case {
    int width, height;
    uint32_t cap;
    bool down;
    uint32_t w, h;
  };
  // 100 rounds up to 128. Beyond the cap both sides shrink together: 3000 by 200 would be 4096 by
  // 256, and two halvings give 1024 by 64. With down set, 100 by 60 gives the powers below, 64 by
  // 32.
  for (auto& c : {Case{100, 60, 4096, false, 128, 64},
                  {64, 64, 4096, false, 64, 64},
                  {1, 1, 4096, false, 1, 1},
                  {5000, 300, 4096, false, 4096, 256},
                  {3000, 200, 1024, false, 1024, 64},
                  {100, 60, 4096, true, 64, 32}}) {
    engineSettings().textureMaxSize = c.cap;
    TextureResource texture;
    texture.setContentFromBitmapData(Image(c.width, c.height), false, c.down);
    EXPECT_EQ(texture.width(), c.w);
    EXPECT_EQ(texture.height(), c.h);
  }
  EXPECT_THROW(TextureResource(48, 64), std::invalid_argument);
}

TEST(Textures, FilesTellTheirSizeAndKind) {
  EngineWorld world;
  Image picture(500, 200);
  auto bytes = writeTextureFile(picture, true);
  TextureResource texture;
  texture.setContentFromATF(bytes);
  EXPECT_EQ(texture.width(), 512u);
  EXPECT_EQ(texture.height(), 256u);
  EXPECT_EQ(texture.samplerFormat(), 2u);
  bytes[6] = 1;  // another code leaves the format as it was
  texture.setContentFromATF(bytes);
  EXPECT_EQ(texture.samplerFormat(), 2u);
  // One byte changed, a file cut to 9 bytes and one cut to 40 must all throw instead of giving a
  // partial texture.
  auto large = bytes, cut = bytes;
  large[7] = 255;
  cut.resize(9);
  for (auto& broken : {large, cut, Bytes(bytes.begin(), bytes.begin() + 40)}) {
    EXPECT_THROW(texture.setContentFromATF(broken), std::runtime_error);
  }
}

TEST(Textures, TransparentPixelsTakeTheColourBesideThem) {
  // Pixel 0 is red and opaque, the others have alpha 0. Smoothing between neighbours reads the
  // colour of clear pixels too, so it is spread to them while their alpha stays 0.
  Image picture(4, 1);
  const uint8_t red[] = {200, 10, 0, 255};
  std::copy(red, red + 4, picture.at(0, 0));
  auto file = readTextureFile(writeTextureFile(picture, true), 4096);
  EXPECT_EQ(file.picture.at(3, 0)[0], 200);
  EXPECT_EQ(file.picture.at(3, 0)[3], 0);
}

}  // namespace
}  // namespace karvo
