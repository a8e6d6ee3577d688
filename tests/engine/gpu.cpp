
/*
 * Tests the graphics layer from both ends. The Recorded tests put a RecordingDriver under a
 * Context3DResource and compare the calls that reach it; take() hands over those noted since the
 * last take, so a test calls it first to drop the calls of its own preparation. Two Viewport tests
 * use a GpuLayer whose context and driver come from lambdas, to play through refusal and loss. The
 * tests with a DrawnWorld draw real pictures and compare their pixels.
 */
#include "engine/graphics/GpuResources.h"
#include "media/display/DisplayShape.h"
#include "tests/engine/World.h"
#include "tests/support/RecordingDriver.h"

namespace karvo {
namespace {

using Calls = std::vector<std::string>;

// The driver is declared before gpu because members are initialised in that order and gpu is built
// from it. Each test gets a fresh fixture, and so a state that nothing has changed yet.
struct Recorded : testing::Test {
  std::shared_ptr<RecordingDriver> driver = std::make_shared<RecordingDriver>();
  Context3DResource gpu{driver};
};

TEST_F(Recorded, SendsOnlyWhatChanges) {
  // These values are the ones a new context is taken to have, so setting them sends nothing.
  gpu.setColorMask(true, true, true, true).setRenderToBackBuffer().setScissorRectangle(std::nullopt);
  gpu.setStencilReferenceValue().setTextureAt(3, nullptr);
  EXPECT_EQ(driver->take(), Calls{});

  auto texture = gpu.createTexture(4, 4);
  auto buffer = gpu.createVertexBuffer(3, 5);
  auto program = gpu.createProgram({"one", "", "", {}, {}});
  driver->take();
  // The second round repeats the first exactly and must add no call: the list below is that of one
  // round.
  for (int i = 0; i < 2; ++i) {
    gpu.setProgram(*program).setDepthTest(true, CompareMode::Less).setCulling(Culling::Front);
    gpu.setBlendFactors(BlendFactor::One, BlendFactor::Zero).setStencilActions();
    gpu.setTextureAt(0, texture.get()).setVertexBufferAt(0, buffer.get(), 0, AttributeFormat::Float3);
  }
  EXPECT_EQ(driver->take(), (Calls{"setProgram", "setDepthTest true 8", "setCulling 1", "setBlendFactors 2 9",
                                   "setStencilActions", "setTextureAt 0", "setSamplingAt 0", "setVertexBufferAt 0"}));
  gpu.setVertexBufferAt(2, nullptr).setVertexBufferAt(2, nullptr);  // once: its format was not set yet
  EXPECT_EQ(driver->take(), Calls{"setVertexBufferAt 2"});
  // A new offset or format sends the vertex buffer again, but a new sampling leaves the texture
  // alone and sends just the sampling.
  gpu.setVertexBufferAt(0, buffer.get(), 3, AttributeFormat::Float2);
  gpu.setTextureAt(0, texture.get(), {Sampling::Nearest});
  EXPECT_EQ(driver->take(), (Calls{"setVertexBufferAt 0", "setSamplingAt 0"}));

  // Four calls become three: the repeated target is dropped, while returning to the texture after
  // the back buffer counts as a change.
  gpu.setRenderToTexture(*texture).setRenderToTexture(*texture).setRenderToBackBuffer().setRenderToTexture(*texture);
  EXPECT_EQ(driver->take(), (Calls{"setRenderToTexture", "setRenderToBackBuffer", "setRenderToTexture"}));
}

TEST_F(Recorded, TakesAnotherObjectForAnother) {
  auto texture = gpu.createTexture(4, 4);
  gpu.setTextureAt(0, texture.get());
  // A new texture may well get the old one's address.
  texture = nullptr;
  texture = gpu.createTexture(4, 4);
  driver->take();
  // Comparing addresses alone could take this for the texture already set and skip the call,
  // leaving the slot with an object that is gone.
  gpu.setTextureAt(0, texture.get());
  EXPECT_EQ(driver->take(), Calls{"setTextureAt 0"});
}

TEST_F(Recorded, ConstantsGoInWholeRegisters) {
  const float values[9] = {};
  using Type = Context3DResource::ProgramType;
  // A register holds four floats. Eight floats fill two, sent as "false 0 2", where false stands
  // for the vertex program; three floats fill none, so nothing is sent for the fragment program.
  gpu.setProgramConstantsFromVector(Type::Vertex, 0, std::span(values).first(8));
  gpu.setProgramConstantsFromVector(Type::Fragment, 2, std::span(values).first(3));
  EXPECT_EQ(driver->take(), Calls{"setProgramConstants false 0 2"});

  const uint8_t bytes[64] = {};
  // A register takes 16 bytes, so the 64 bytes here give four.
  gpu.setProgramConstantsFromByteArray(Type::Vertex, 0, bytes);
  // Of 32 bytes, 16 are left after the offset, which is one register. The next call names its
  // count itself: two registers from byte 8 end at byte 40, within the 64.
  gpu.setProgramConstantsFromByteArray(Type::Vertex, 1, std::span(bytes).first(32), 16);
  gpu.setProgramConstantsFromByteArray(Type::Fragment, 0, bytes, 8, 2);
  // From byte 50 only 14 bytes are left, less than a register, so this is dropped without an
  // error.
  gpu.setProgramConstantsFromByteArray(Type::Vertex, 0, bytes, 50);
  EXPECT_EQ(driver->take(),
            (Calls{"setProgramConstants false 0 4", "setProgramConstants false 1 1", "setProgramConstants true 0 2"}));
  // Too little data is ignored, but reaching past the end throws: an offset of 65 lies outside 64
  // bytes, and four registers from byte 16 would end at byte 80.
  EXPECT_THROW(gpu.setProgramConstantsFromByteArray(Type::Vertex, 0, bytes, 65), std::invalid_argument);
  EXPECT_THROW(gpu.setProgramConstantsFromByteArray(Type::Vertex, 0, bytes, 16, 4), std::invalid_argument);
  auto indices = gpu.createIndexBuffer(6);
  // Two triangles from index 3 would need indices up to 9, and the buffer has six.
  EXPECT_THROW(gpu.drawTriangles(*indices, 3, 2), std::invalid_argument);
}

TEST_F(Recorded, VertexBuffersGrowAndNeverShrink) {
  EngineWorld world;
  // 300 floats are 100 vertices of three floats, or 1200 bytes.
  VertexStream stream(StreamUsage::DYNAMIC, {VertexComponent::XYZ}, std::vector<float>(300));
  auto& resource = stream.resource();
  // Changes the local floats and sends nothing; the upload waits until getVertexBuffer3D asks for
  // the buffer.
  auto resize = [&](size_t vertices) {
    stream.lock().resize(vertices * 3);
    stream.unlock();
  };
  auto use = [&] {
    EXPECT_NE(resource.getVertexBuffer3D(gpu), nullptr);
    return driver->take();
  };
  EXPECT_EQ(use(), (Calls{"createBuffer 1200", "uploadBuffer 0 1200"}));
  EXPECT_EQ(use(), Calls{});
  // 50 vertices take 600 bytes and fit into the 1200 already there, so the buffer stays and only
  // its used part is uploaded.
  resize(50);
  EXPECT_EQ(use(), Calls{"uploadBuffer 0 600"});
  EXPECT_EQ(resource.numVertices(), 50u);
  // 120 vertices would need 1440 bytes and a larger buffer, but nobody draws at that size; 80
  // vertices need 960 and fit.
  resize(120);
  resize(80);  // only its size when it is drawn counts
  EXPECT_EQ(use(), Calls{"uploadBuffer 0 960"});
  resize(120);
  EXPECT_EQ(use(), (Calls{"createBuffer 1440", "uploadBuffer 0 1440"}));
  // The size is unchanged, yet the buffer went with the context, so it is created again and filled
  // from the local floats.
  stream.lostContextHandler();
  EXPECT_EQ(use(), (Calls{"createBuffer 1440", "uploadBuffer 0 1440"}));

  driver->refusesBuffers = true;
  // 500 vertices do not fit the present buffer, and the driver refuses a new one: the answer is
  // null. After dispose() the same request throws instead.
  resize(500);
  EXPECT_EQ(resource.getVertexBuffer3D(gpu), nullptr);
  resource.dispose();
  EXPECT_THROW(resource.getVertexBuffer3D(gpu), std::logic_error);
}

TEST_F(Recorded, PhonesGiveUpCopiesThatTheGpuHas) {
  EngineWorld world;
  engineSettings().isIOSDevice = true;
  VertexStream kept(StreamUsage::READ, {VertexComponent::XYZ}, std::vector<float>(9));
  VertexStream given(StreamUsage::STATIC, {VertexComponent::XYZ}, std::vector<float>(9));
  VertexStream waiting(StreamUsage::READ, {VertexComponent::XYZ}, std::vector<float>(9));
  // Asked before the GPU has a buffer. The first use below still has to be possible, and
  // afterwards this READ stream has no vertices of its own, unlike "kept".
  waiting.disposeLocalData();
  for (auto* stream : {&kept, &given, &waiting}) stream->resource().getVertexBuffer3D(gpu);
  EXPECT_EQ(kept.numVertices(), 3u);
  EXPECT_EQ(given.numVertices(), 0u);
  EXPECT_EQ(waiting.numVertices(), 0u);
  // The buffer on the GPU goes on serving after the local copy is gone, although numVertices()
  // then says 0.
  EXPECT_NE(given.resource().getVertexBuffer3D(gpu), nullptr);
}

TEST(Viewport, FollowsTheStageAndAsksTwiceForASoftwareDriver) {
  EngineWorld world;
  auto driver = std::make_shared<RecordingDriver>();
  std::vector<GpuProfile> asked;
  GpuLayer::Platform platform;
  platform.makeContext = [&](GpuProfile profile) {
    asked.push_back(profile);
    // The first context names a software driver, which makes the layer ask again with the
    // constrained profile; the second answer is accepted.
    driver->description = asked.size() == 1 ? "Software (Direct blitting)" : "OpenGL ES 3.2";
    return true;
  };
  platform.driver = [&] { return driver; };
  auto& layer = world.application.create<GpuLayer>(std::move(platform));

  Viewport viewport(4);
  // The bytes are red, green, blue and alpha from the highest down: 0xFF8000FF is red 1, green
  // 128/255, blue 0 and alpha 1, as in the clear expected below.
  viewport.setBackgroundColor(0xFF8000FF);
  std::vector<std::string> heard;
  auto onResize =
      viewport.resized.add([&](Viewport&, uint32_t w, uint32_t h) { heard.push_back(fmt::format("{}x{}", w, h)); });
  // By the time listeners hear of the loss, the viewport must already be ready again, so that they
  // can rebuild their resources within the call.
  auto onLoss = viewport.lostContext.add([&](Viewport& it) { heard.push_back(it.ready() ? "lost" : "too early"); });
  viewport.addToStage(layer, 800, 600);
  EXPECT_EQ(asked, (std::vector{GpuProfile::Baseline, GpuProfile::BaselineConstrained}));
  EXPECT_TRUE(viewport.ready());
  EXPECT_EQ(driver->take(), Calls{"configureBackBuffer 800x600 4"});

  // The size is the present one, so listeners hear nothing. The next call is reported with the
  // 5000 asked for, though the back buffer stops at 4096.
  viewport.stageResized(800, 600);
  viewport.stageResized(5000, 600);
  layer.loseContext();
  EXPECT_EQ(heard, (Calls{"5000x600", "lost"}));
  EXPECT_EQ(viewport.backBuffer().width, 4096u);
  driver->take();
  // Hiding clears at once: first everything to black, then the viewport's area to its background
  // colour. The area is then set back to the whole, or later clearing would stay confined to it.
  viewport.setVisible(false);
  // The stage around it is cleared too.
  EXPECT_EQ(driver->take(), (Calls{"clear 0 0 0 1", "setArea 0 0 4096x600", fmt::format("clear 1 {} 0 1", 128 / 255.0f),
                                   "setArea whole"}));
  // The viewport takes the layer's context with it.
  viewport.dispose();
  EXPECT_FALSE(viewport.ready());
  EXPECT_FALSE(layer.hasContext());
}

TEST(Viewport, GetsAnotherContextWhenTheSystemTookIts) {
  EngineWorld world;
  auto driver = std::make_shared<RecordingDriver>();
  int asked = 0, losses = 0;
  bool isGiven = true;
  GpuLayer::Platform platform;
  // Counts every request and answers with isGiven; the comparison is true each time and merely
  // puts the counting into the expression.
  platform.makeContext = [&](GpuProfile) { return ++asked > 0 && isGiven; };
  platform.driver = [&] { return driver; };
  auto& layer = world.application.create<GpuLayer>(std::move(platform));
  Viewport viewport;
  auto onLoss = viewport.lostContext.add([&](Viewport&) { ++losses; });
  viewport.addToStage(layer, 800, 600);
  // Moves the clock and lets the layer look after its context once, as a frame would.
  const auto wait = [&](int64_t milliseconds) {
    world.clock->advance(milliseconds);
    layer.keepContext();
  };
  wait(5000);
  EXPECT_EQ(asked, 1);

  driver->lost = true;
  isGiven = false;
  // Ten frames of 33 ms pass while the context is lost, but they bring a single new request: asked
  // goes from 1 to 2, so failed requests are spaced out.
  for (int frame = 0; frame < 10; ++frame) wait(33);
  EXPECT_EQ(asked, 2);
  EXPECT_FALSE(viewport.ready());
  driver->lost = false;
  isGiven = true;
  // Another second is enough for the next try, which succeeds as the third request. The five
  // seconds after it add none, because the context is in order.
  wait(1000);
  EXPECT_TRUE(viewport.ready());
  wait(5000);
  EXPECT_EQ(asked, 3);
  // One loss is reported, although two requests were needed to make up for it.
  EXPECT_EQ(losses, 1);
}

TEST(Viewport, LiesOnTheStageAboveOrBelowTheDisplayList) {
  DrawnWorld world(100, 60);
  auto& stage = *Stage::instance();
  auto& viewport = *world.viewport;
  // Together with the position below this covers x from 30 to 69 and y from 10 to 29.
  viewport.resize(40, 20);
  viewport.setPosition(30, 10);
  viewport.setBackgroundColor(0xFF0000FF);
  // It covers the left half of the stage, and so a part of the viewport.
  auto shape = std::make_shared<DisplayShape>();
  shape->setFill(0x0000FF);
  shape->rectangle(0, 0, 50, 60);
  stage.display().add(shape);
  int taps = 0;
  shape->onTap = [&] { ++taps; };
  auto draw = stage.signalFrame.add([&] { world.scene->render(viewport); });
  // Draws a frame and reads six points: one on the shape alone, one where shape and viewport
  // overlap, two on the viewport alone, the second being its last pixel, then one to the right of
  // it and one below. Red stands for the viewport, blue for the shape and a dash for neither.
  auto look = [&] {
    stage.runFrame();
    const Image picture = stage.picture();
    std::string seen;
    for (auto [x, y] : {std::pair(10, 20), {35, 20}, {60, 20}, {69, 29}, {71, 20}, {60, 31}}) {
      const uint8_t* dot = picture.at(x, y);
      seen += dot[0] ? 'r' : dot[2] ? 'b' : '-';
    }
    return seen;
  };
  // Sends a press and a release at the same point and runs a frame before reading the count.
  // Setting taps back to 0 keeps one tap out of the next result.
  auto tap = [&](int x) {
    for (auto phase : {PointerPhase::Down, PointerPhase::Up}) {
      stage.inject(PointerEvent{phase, 1, static_cast<double>(x), 20, true});
    }
    stage.runFrame();
    return std::exchange(taps, 0);
  };
  EXPECT_EQ(look(), "bbrr--");
  // At x = 35 both lie under the finger. Whichever is drawn on top gets the tap, so the shape has
  // it here and loses it once the viewport is on top.
  EXPECT_EQ(tap(35), 1);
  viewport.setAlwaysOnTop(true);
  EXPECT_EQ(look(), "brrr--");
  EXPECT_EQ(tap(35), 0);
  EXPECT_EQ(tap(10), 1);
  // The viewport now reaches from 0 to 39, so it covers the points at 10 and 35 and no longer
  // those at 60 and 69.
  viewport.setX(0);
  EXPECT_EQ(look(), "rr----");
  viewport.setAlwaysOnTop(false);
  EXPECT_EQ(look(), "bb----");

  // Rendered into an image, the picture has the size of the viewport and not that of the stage.
  Image alone;
  world.scene->render(viewport, &alone);
  EXPECT_EQ(alone.width, 40);
  EXPECT_EQ(alone.height, 20);
}

// A triangle that covers the picture, and nothing that keeps the program from filling it.
struct WholePicture {
  WholePicture(Context3DResource& gpu, const GpuProgram& program)
      : corners(gpu.createVertexBuffer(3, 2)), indices(gpu.createIndexBuffer(3)) {
    // The visible square runs from -1 to 1 both ways. The long side of this triangle, from (3, -1)
    // to (-1, 3), just touches its corner (1, 1), so one triangle covers it all.
    corners->upload(std::vector<float>{-1, -1, 3, -1, -1, 3});
    indices->upload(std::vector<uint16_t>{0, 1, 2});
    gpu.setProgram(program).setCulling(Culling::None).setDepthTest(false, CompareMode::Always);
    gpu.setBlendFactors(BlendFactor::One, BlendFactor::Zero).setStencilActions();
    gpu.setVertexBufferAt(0, corners.get(), 0, AttributeFormat::Float2);
  }
  // The context was handed a plain pointer to the corners, so a WholePicture has to live until the
  // last drawing with it.
  std::shared_ptr<GpuVertexBuffer> corners;
  std::shared_ptr<GpuIndexBuffer> indices;
};

TEST(Gpu, CubesAreFilledDrawnIntoAndReadByDirection) {
  DrawnWorld world(16, 16);
  auto& gpu = *Context3DResource::instance();
  auto cube = gpu.createCubeTexture(2);
  // Each face gets its own red, from 10 for face 0 to 60 for face 5, so the colour read back tells
  // which face was hit.
  for (int face = 0; face < 6; ++face) {
    Bytes pixels;
    for (int i = 0; i < 4; ++i) pixels.insert(pixels.end(), {static_cast<uint8_t>(10 * (face + 1)), 0, 0, 255});
    cube->upload(pixels, 0, face);
  }
  // Sixteen bytes are right for 2 by 2 pixels; it is the face that is refused, as they run from 0
  // to 5.
  EXPECT_THROW(cube->upload(Bytes(16), 0, 6), std::invalid_argument);
  // Draws into face 3 alone: its uploaded 40 becomes green, and the other five must keep their
  // red.
  gpu.setRenderToTexture(*cube, false, 0, 3).clear(0, 1, 0, 1);
  gpu.setRenderToBackBuffer();

  auto program = gpu.createProgram({"cube",
                                    "layout(location = 0) in vec2 place;\n"
                                    "void main() { gl_Position = vec4(place, 0.0, 1.0); }",
                                    "uniform samplerCube cube; uniform vec4 fragmentConstants[1]; out vec4 color;\n"
                                    "void main() { color = texture(cube, fragmentConstants[0].xyz); }",
                                    {"cube"},
                                    {}});
  const WholePicture whole(gpu, *program);
  gpu.setTextureAt(0, cube.get());
  std::string seen;
  // The directions follow the order of the faces, +x, -x, +y, -y, +z and -z, so the fourth result
  // is the green one.
  for (glm::vec4 direction :
       {glm::vec4(1, 0, 0, 0), {-1, 0, 0, 0}, {0, 1, 0, 0}, {0, -1, 0, 0}, {0, 0, 1, 0}, {0, 0, -1, 0}}) {
    // The span takes all four floats of the vector, because three would fill no register and
    // nothing would be sent.
    gpu.setProgramConstantsFromVector(Context3DResource::ProgramType::Fragment, 0, std::span(&direction.x, 4));
    gpu.drawTriangles(*whole.indices);
    Image picture;
    gpu.drawToBitmapData(picture);
    seen += pixel(picture, 8, 8) + ", ";
  }
  EXPECT_EQ(seen, "10 0 0, 20 0 0, 30 0 0, 0 255 0, 50 0 0, 60 0 0, ");
}

TEST(Gpu, ConstantsArriveAfterOthersInUseHaveGone) {
  DrawnWorld world(16, 16);
  auto& gpu = *Context3DResource::instance();
  auto program = gpu.createProgram({"constant",
                                    "layout(location = 0) in vec2 place;\n"
                                    "void main() { gl_Position = vec4(place, 0.0, 1.0); }",
                                    "layout(std140) uniform Kept { vec4 kept; }; out vec4 color;\n"
                                    "void main() { color = kept; }",
                                    {},
                                    {"Kept"}});
  const WholePicture whole(gpu, *program);

  auto kept = gpu.createConstantBuffer(1), other = gpu.createConstantBuffer(1);
  // The program's one block, "Kept", reads slot 0; "other" sits in slot 1, which the program does
  // not use.
  gpu.setConstantBufferAt(1, other.get()).setConstantBufferAt(0, kept.get());
  kept->upload(std::vector<float>{1, 0, 0, 1});
  // Releases a buffer that is still set in a slot. The upload after it must reach "kept" all the
  // same: green shows that it did, red would be the content from before.
  other = nullptr;
  kept->upload(std::vector<float>{0, 1, 0, 1});
  gpu.drawTriangles(*whole.indices);
  Image picture;
  gpu.drawToBitmapData(picture);
  EXPECT_EQ(pixel(picture, 8, 8), "0 255 0");
}

// A driver may take up the depth buffer only once something asks for it.
TEST(Gpu, DepthCountsFromTheClearingOnWhateverWasDrawnBefore) {
  DrawnWorld world(16, 8);
  auto& gpu = *Context3DResource::instance();
  auto program = gpu.createProgram({"flat",
                                    "layout(location = 0) in vec2 place; uniform vec4 vertexConstants[1];\n"
                                    "void main() { gl_Position = vec4(place, vertexConstants[0].x, 1.0); }",
                                    "uniform vec4 fragmentConstants[1]; out vec4 color;\n"
                                    "void main() { color = fragmentConstants[0]; }",
                                    {},
                                    {}});
  auto corners = gpu.createVertexBuffer(4, 2);
  corners->upload(std::vector<float>{-1, -1, 1, -1, 1, 1, -1, 1});
  auto indices = gpu.createIndexBuffer(6);
  indices->upload(std::vector<uint16_t>{0, 1, 2, 0, 2, 3});
  gpu.setProgram(*program).setCulling(Culling::None).setStencilActions();
  gpu.setBlendFactors(BlendFactor::One, BlendFactor::Zero)
      .setVertexBufferAt(0, corners.get(), 0, AttributeFormat::Float2);
  // A column of the picture, from x to its right edge.
  auto draw = [&](int x, bool isTested, float depth, glm::vec4 color) {
    // The remaining three floats become 0. The vertex program uses the first as z with a w of 1,
    // so every corner lies at the same depth.
    const float place[4] = {depth};
    // Each drawing reaches to the right edge, and later ones begin further right. What shows is
    // four strips of four pixels, starting at 0, 4, 8 and 12.
    gpu.setScissorRectangle(ScissorRectangle{x, 0, 16 - x, 8});
    gpu.setDepthTest(isTested, isTested ? CompareMode::Less : CompareMode::Always);
    gpu.setProgramConstantsFromVector(Context3DResource::ProgramType::Vertex, 0, place);
    gpu.setProgramConstantsFromVector(Context3DResource::ProgramType::Fragment, 0, std::span(&color.x, 4));
    gpu.drawTriangles(*indices);
  };
  // The second round runs after the picture was shown on the window and must give the same
  // colours, so nothing may depend on a first frame.
  for (int picture = 0; picture < 2; ++picture) {
    gpu.clear(1, 0, 0, 1, 0.5f);
    // Drawn without a test, its depth of 0.1 must not be kept. Otherwise the blue at 0.3, which
    // lies over it from column 8 on, would count as behind it.
    draw(4, false, 0.1f, {0, 1, 0, 1});
    draw(0, true, 0.7f, {1, 1, 1, 1});  // behind what was cleared to
    // Nearer than the 0.5 cleared to, so it passes and leaves 0.3 for the next drawing to fail
    // against.
    draw(8, true, 0.3f, {0, 0, 1, 1});
    draw(8, true, 0.4f, {1, 1, 1, 1});  // behind the last one
    // Farther away than everything before it, but without a test it is painted over the blue.
    draw(12, false, 0.9f, {1, 1, 0, 1});
    Image seen;
    gpu.drawToBitmapData(seen);
    // One pixel from the middle of each strip; white in any of them would mean that a drawing
    // passed which lay behind.
    EXPECT_EQ(pixel(seen, 2, 4), "255 0 0");
    EXPECT_EQ(pixel(seen, 6, 4), "0 255 0");
    EXPECT_EQ(pixel(seen, 10, 4), "0 0 255");
    EXPECT_EQ(pixel(seen, 14, 4), "255 255 0");
    gpu.showOnWindow(16, 8);
  }
}

}  // namespace
}  // namespace karvo
