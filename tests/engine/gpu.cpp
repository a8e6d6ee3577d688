
#include "engine/GpuResources.h"
#include "tests/engine/World.h"
#include "tests/support/RecordingDriver.h"

namespace karvo {
namespace {

using Calls = std::vector<std::string>;

struct Recorded : testing::Test {
  std::shared_ptr<RecordingDriver> driver = std::make_shared<RecordingDriver>();
  Context3DResource gpu{driver};
};

TEST_F(Recorded, SendsOnlyWhatChanges) {
  gpu.setColorMask(true, true, true, true).setRenderToBackBuffer().setScissorRectangle(std::nullopt);
  gpu.setStencilReferenceValue().setTextureAt(3, nullptr);
  EXPECT_EQ(driver->take(), Calls{});

  auto texture = gpu.createTexture(4, 4);
  auto buffer = gpu.createVertexBuffer(3, 5);
  auto program = gpu.createProgram({"one", "", "", {}, {}});
  driver->take();
  for (int i = 0; i < 2; ++i) {
    gpu.setProgram(*program).setDepthTest(true, CompareMode::Less).setCulling(Culling::Front);
    gpu.setBlendFactors(BlendFactor::One, BlendFactor::Zero).setStencilActions();
    gpu.setTextureAt(0, texture.get()).setVertexBufferAt(0, buffer.get(), 0, AttributeFormat::Float3);
  }
  EXPECT_EQ(driver->take(), (Calls{"setProgram", "setDepthTest true 8", "setCulling 1", "setBlendFactors 2 9",
                                   "setStencilActions", "setTextureAt 0", "setSamplingAt 0", "setVertexBufferAt 0"}));
  gpu.setVertexBufferAt(0, buffer.get(), 3, AttributeFormat::Float2);
  gpu.setTextureAt(0, texture.get(), {Sampling::Nearest});
  EXPECT_EQ(driver->take(), (Calls{"setVertexBufferAt 0", "setSamplingAt 0"}));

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
  gpu.setTextureAt(0, texture.get());
  EXPECT_EQ(driver->take(), Calls{"setTextureAt 0"});
}

TEST_F(Recorded, ConstantsGoInWholeRegisters) {
  const float values[9] = {};
  using Type = Context3DResource::ProgramType;
  gpu.setProgramConstantsFromVector(Type::Vertex, 0, std::span(values).first(8));
  gpu.setProgramConstantsFromVector(Type::Fragment, 2, std::span(values).first(3));
  EXPECT_EQ(driver->take(), Calls{"setProgramConstants false 0 2"});
  auto indices = gpu.createIndexBuffer(6);
  EXPECT_THROW(gpu.drawTriangles(*indices, 3, 2), std::invalid_argument);
}

TEST_F(Recorded, VertexBuffersGrowAndNeverShrink) {
  EngineWorld world;
  VertexStream stream(StreamUsage::DYNAMIC, {VertexComponent::XYZ}, std::vector<float>(300));
  auto& resource = stream.resource();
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
  resize(50);
  EXPECT_EQ(use(), Calls{"uploadBuffer 0 600"});
  EXPECT_EQ(resource.numVertices(), 50u);
  resize(120);
  resize(80);  // only its size when it is drawn counts
  EXPECT_EQ(use(), Calls{"uploadBuffer 0 960"});
  resize(120);
  EXPECT_EQ(use(), (Calls{"createBuffer 1440", "uploadBuffer 0 1440"}));
  stream.lostContextHandler();
  EXPECT_EQ(use(), (Calls{"createBuffer 1440", "uploadBuffer 0 1440"}));

  driver->refusesBuffers = true;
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
  waiting.disposeLocalData();
  for (auto* stream : {&kept, &given, &waiting}) stream->resource().getVertexBuffer3D(gpu);
  EXPECT_EQ(kept.numVertices(), 3u);
  EXPECT_EQ(given.numVertices(), 0u);
  EXPECT_EQ(waiting.numVertices(), 0u);
  EXPECT_NE(given.resource().getVertexBuffer3D(gpu), nullptr);
}

TEST(Viewport, FollowsTheStageAndAsksTwiceForASoftwareDriver) {
  EngineWorld world;
  auto driver = std::make_shared<RecordingDriver>();
  std::vector<GpuProfile> asked;
  GpuLayer::Platform platform;
  platform.makeContext = [&](GpuProfile profile) {
    asked.push_back(profile);
    driver->description = asked.size() == 1 ? "Software (Direct blitting)" : "OpenGL ES 3.2";
    return true;
  };
  platform.driver = [&] { return driver; };
  auto& layer = world.application.create<GpuLayer>(std::move(platform));

  Viewport viewport(4);
  viewport.setBackgroundColor(0xFF8000FF);
  std::vector<std::string> heard;
  auto onResize =
      viewport.resized.add([&](Viewport&, uint32_t w, uint32_t h) { heard.push_back(fmt::format("{}x{}", w, h)); });
  auto onLoss = viewport.lostContext.add([&](Viewport& it) { heard.push_back(it.ready() ? "lost" : "too early"); });
  viewport.addToStage(layer, 800, 600);
  EXPECT_EQ(asked, (std::vector{GpuProfile::Baseline, GpuProfile::BaselineConstrained}));
  EXPECT_TRUE(viewport.ready());
  EXPECT_EQ(driver->take(), Calls{"configureBackBuffer 800x600 4"});

  viewport.stageResized(800, 600);
  viewport.stageResized(5000, 600);
  layer.loseContext();
  EXPECT_EQ(heard, (Calls{"5000x600", "lost"}));
  EXPECT_EQ(viewport.backBuffer().width, 4096u);
  driver->take();
  viewport.setVisible(false);
  EXPECT_EQ(driver->take(), Calls{fmt::format("clear 1 {} 0 1", 128 / 255.0f)});
}

}  // namespace
}  // namespace karvo
