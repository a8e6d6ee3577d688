/*
 * Tests how items and effects in a battle get their scene nodes, and what the game's own effects
 * cost. The pool tests put items on transforms, turn a view matrix that the frustum follows, and
 * call update, which hands out nodes, moves them and takes them back. The manager tests do the
 * same through names and handles. The last two tests use built content and count particles,
 * screens and graphics resources. Loading is first asked for and then carried out by load(), so
 * the order of those calls matters.
 */
#include <glm/ext/matrix_clip_space.hpp>
#include <glm/ext/matrix_transform.hpp>

#include "base/Log.h"
#include "engine/graphics/AtlasTextureResource.h"
#include "engine/particles/EffectAtlases.h"
#include "engine/particles/ParticleCensus.h"
#include "engine/particles/cpu/ParticleCpuXmlParser.h"
#include "engine/particles/cpu/ParticleEmitterCpuInstance.h"
#include "engine/particles/gpu/ParticleXmlParser.h"
#include "engine/resource/ResourceController.h"
#include "engine/scene/Transform3D.h"
#include "system/Json.h"
#include "system/Random.h"
#include "tests/engine/World.h"
#include "tests/support/EffectText.h"
#include "world/effects/EntityDisplayManager.h"
#include "world/effects/Frustum2D.h"

namespace karvo {
namespace {

std::shared_ptr<Transform3D> at(float x, float y, float z) {
  auto transform = std::make_shared<Transform3D>();
  transform->setTo(x, y, z);
  return transform;
}

// At the origin, looking along Z, as wide as it is high: 45 degrees to each side.
struct Pools : testing::Test, EngineWorld {
  // The frustum keeps following view after this call, so look() needs no second setTransform. The
  // atlas has to stand in the settings of both parsers before effect() runs, because the effects
  // name its single frame, dot.png.
  Pools() {
    frustum.setProjection(glm::perspectiveLH_ZO(glm::radians(90.0f), 1.0f, 1.0f, 50.0f));
    frustum.setTransform(view);
    const auto description =
        parseJson(R"({"meta": {"size": {"w": 1, "h": 1}}, "frames": {"dot.png": {"frame": {"w": 1, "h": 1}}}})");
    const auto atlas = std::make_shared<AtlasTextureResource>(*description, "atlas.png", 0);
    for (auto* settings : {&particle::ParticleXmlParser::settings(), &cpuparticle::ParticleCpuXmlParser::settings()}) {
      settings->atlasTextureResourceVector = {atlas};
    }
  }
  void look(float angle) { view = glm::rotate(glm::mat4(1), angle, glm::vec3(0, 1, 0)); }

  // One that plays for so many frames, or without end.
  static NodePtr effect(int frames, bool isBaked = false) {
    // The life is one frame less than the whole: 120 frames give life_time=119, and the tests
    // below see such an effect last 4 seconds. A negative number emits without end, so -10 gives
    // particles a life of 9 and no last one.
    const auto life = std::to_string(std::abs(frames) - 1);
    const auto text =
        bytesOf(effectText({std::string(frames < 0 ? "emit_time=-1" : "emit_time=1") +
                            " emit_volumn=0:1 particle life_time=" + life + " texture=dot.png color_alpha=0:255"}));
    if (isBaked) return particle::ParticleXmlParser(nullptr).parse(text);
    return cpuparticle::ParticleCpuXmlParser(nullptr).parse(text);
  }
  int numVisible() const {
    return static_cast<int>(std::count_if(parent->children().begin(), parent->children().end(),
                                          [](auto& node) { return node->visible(); }));
  }

  glm::mat4 view{1};
  Frustum2D frustum;
  std::shared_ptr<Group> parent = std::make_shared<Group>();
};

TEST_F(Pools, SeeWhatIsBetweenTheEdges) {
  struct Case {
    glm::vec3 center;
    double radius;
    bool isSeen;
  };
  const float edge = std::sqrt(2.0f);  // how far beside the left edge a point at x = -z - 2 lies
  // Height and the far end do not count: points at y = 1000 and at z = 1000, past the 50 of the
  // projection, are both seen. The near side does count: the origin is 1 away from it, so a radius
  // of 0.5 misses and 1.01 reaches. At z = 10 the edges are at x = 10 and -10, so 12 is 2 too far
  // out, or 2 / sqrt(2) = 1.414 measured square to the edge.
  const Case cases[] = {
      {{0, 0, 10}, 0, true},   {{0, 1000, 10}, 0, true},
      {{0, 0, 1000}, 0, true}, {{0, 0, 0}, 0.5, false},
      {{0, 0, 0}, 1.01, true}, {{-12, 0, 10}, edge - 0.01, false},
      {{12, 0, 10}, 1, false}, {{-12, 0, 10}, edge + 0.01, true},
      {{0, 0, -10}, 5, false}, {{12, 0, 10}, edge + 0.01, true},
  };
  for (const auto& one : cases) {
    EXPECT_EQ(frustum.testCircle(one.center, one.radius), one.isSeen) << one.center.x << " " << one.center.z;
  }
  look(glm::radians(180.0f));
  EXPECT_TRUE(frustum.testCircle({0, 0, -10}, 1)) << "it follows the matrix that it was given";
}

// A camera that turns over 100 items all around.
TEST_F(Pools, MakeNodesForWhatIsInView) {
  for (const bool isEffect : {false, true}) {
    EntityDisplayPool pool("item");
    // The effect has to be endless: the 200 steps below take 6.6 seconds, and items whose effect
    // had ended would be missing from the count.
    const auto prototype = isEffect ? effect(-10) : NodePtr(std::make_shared<Mesh>());
    pool.initPool(parent, prototype, frustum, 4);
    EXPECT_EQ(numVisible(), 0);
    std::vector<std::shared_ptr<Transform3D>> items;
    for (uint32_t i = 0; i < 100; ++i) {
      // The squares spread the items unevenly. The angle runs from 0 to 5.88, just short of a full
      // turn, and 37 of the 100 lie in the first 45 degrees, so the pool has to grow beyond its 4
      // nodes as the camera turns.
      const float angle = static_cast<float>(i * i) * 0.0006f;
      items.push_back(at(20 * std::sin(angle), 0, 20 * std::cos(angle)));
      pool.apply(i + 1, 1, items.back());
    }
    size_t most = 4;
    for (int step = 0; step < 200; ++step) {
      look(static_cast<float>(step) * 0.1f);
      pool.update(0.033);
      size_t inView = 0;
      for (const auto& item : items) inView += frustum.testCircle(item->translate(), 1);
      // Nodes are kept when items leave the view, so the pool is as large as the highest count so
      // far: after 30 in view and then 10, it still has 30.
      most = std::max(most, inView);
      ASSERT_EQ(numVisible(), static_cast<int>(inView));
      ASSERT_EQ(pool.numNodes(), most);
    }
    EXPECT_LT(most, 100u);
    EXPECT_EQ(parent->numChildren(), most);
    // Handles 1 to 100 are in use; 0 and 101 to 199 were not given out, and releasing them must
    // change nothing. Release hides a node without another update, but the node leaves the parent
    // only with releaseAll.
    for (uint32_t i = 0; i < 200; ++i) pool.release(i);
    EXPECT_EQ(numVisible(), 0);
    pool.releaseAll();
    EXPECT_EQ(parent->numChildren(), 0u);
  }
}

TEST_F(Pools, FollowTheTransform) {
  EntityDisplayPool pool("item");
  pool.initPool(parent, std::make_shared<Mesh>(), frustum, 1);
  const auto place = at(0, 0, 10), other = at(1, 0, 10);
  pool.apply(1, 1, place);
  pool.release(1);
  pool.update(0.1);
  EXPECT_EQ(numVisible(), 0) << "released before it was ever shown";
  pool.apply(2, 1, place);
  pool.update(0.1);
  const auto node = parent->getChildAt(0);
  EXPECT_EQ(node->getLocalToWorldTransform()[3].x, 0);
  place->setX(3);
  pool.update(0.1);
  EXPECT_EQ(node->getLocalToWorldTransform()[3].x, 3);
  EXPECT_FALSE(place->hasChanged());
  const auto version = node->localToWorldVersion();
  pool.update(0.1);
  EXPECT_EQ(node->localToWorldVersion(), version) << "written only when it moves";

  // The node passes on in the same frame.
  place->setZ(-10);
  // The first item is now behind the camera and the new one in front of it. The node must be given
  // up before it is asked for within the same update, or the pool would make a second one.
  pool.apply(3, 1, other);
  pool.update(0.1);
  EXPECT_EQ(parent->numChildren(), 1u);
  EXPECT_EQ(node->getLocalToWorldTransform()[3].x, 1);
  EXPECT_TRUE(node->visible());
}

TEST_F(Pools, GoOnWhereAnEffectWouldBe) {
  for (const bool isBaked : {false, true}) {
    EntityDisplayPool pool("exploding");
    pool.initPool(parent, effect(120, isBaked), frustum, 1);
    // Behind the camera the item has no node, yet its time runs. The 20 steps make 2.0 seconds and
    // the 0.05 after the turn 2.05, which is the age the particle must have when it first appears.
    pool.apply(1, 1, at(0, 0, -10));
    for (int i = 0; i < 20; ++i) pool.update(0.1);
    EXPECT_EQ(numVisible(), 0);
    look(glm::radians(180.0f));
    pool.update(0.05);
    EXPECT_EQ(numVisible(), 1);
    if (!isBaked) {
      const auto& shown = static_cast<cpuparticle::ParticleEmitterCpuInstance&>(*parent->getChildAt(0));
      ASSERT_EQ(shown.emitters()[0].particles().size(), 1u);
      EXPECT_NEAR(shown.emitters()[0].particles()[0].liveTime, 2.05, 0.001);
    }
    // These 19 steps bring the effect to 3.95 of its 4 seconds, so the item still counts. The next
    // one reaches 4.05 and ends it, and the release after that finds nothing left to do.
    for (int i = 0; i < 19; ++i) pool.update(0.1);
    EXPECT_EQ(pool.numItems(), 1u);
    pool.update(0.1);
    EXPECT_EQ(pool.numItems(), 0u);
    EXPECT_EQ(numVisible(), 0);
    pool.release(1);

    // One that ends where nobody looks never needs a node.
    look(0);
    pool.apply(2, 1, at(0, 0, -10));
    pool.update(5);
    EXPECT_EQ(pool.numItems(), 0u);
    EXPECT_EQ(pool.numNodes(), 1u);
    pool.releaseAll();
  }
}

TEST_F(Pools, AreFoundByName) {
  // The manager is shared by all tests, so each round ends with releaseAll. The second round then
  // expects the same handles and again one message for the unknown name.
  auto& manager = *EntityDisplayManager::instance();
  std::vector<std::string> log;
  setLogSink([&](LogLevel, std::string_view line) { log.emplace_back(line); });
  for (int battle = 0; battle < 2; ++battle) {
    manager.preloadAll(parent, frustum);
    EXPECT_EQ(manager.apply("tankShadow", 5, at(0, 0, 10)), 1u);
    EXPECT_EQ(manager.apply("bullet", 5, at(0, 0, 10)), 2u);
    EXPECT_EQ(manager.apply("itemShadow", 5, at(0, 0, 10)), 3u);
    manager.update(0.1);
    EXPECT_EQ(numVisible(), 3);
    // 2 is released twice, and 0 and 99 belong to nothing, so only the bullet may disappear.
    for (uint32_t handle : {2, 2, 0, 99}) manager.release(handle);
    manager.update(0.1);
    EXPECT_EQ(numVisible(), 2);

    load();  // nothing is there
    manager.loadAll(parent, frustum);
    log.clear();
    EXPECT_EQ(manager.apply("exploding", 5, at(0, 0, 10)), 4u);
    EXPECT_TRUE(log.empty()) << "told when it was loaded";
    manager.apply("nonsense", 5, at(0, 0, 10));
    manager.apply("nonsense", 5, at(0, 0, 10));
    EXPECT_EQ(log.size(), 1u);
    manager.update(0.1);
    manager.release(4);
    EXPECT_EQ(numVisible(), 2);
    manager.releaseAll();
    EXPECT_EQ(parent->numChildren(), 0u);
  }
  setLogSink(nullptr);
}

// The game's own effects, where content/build has made them.
struct GameEffects : testing::Test, DrawnWorld {
  GameEffects() : DrawnWorld(1280, 720) {
    application.own<Files>(std::make_unique<Files>(KARVO_ROOT, folder / "cache", folder / "storage"));
    application.own<Random>(std::make_unique<Random>(1));
    // The skipping itself is left to SetUp, because GTEST_SKIP returns from the function it stands
    // in and cannot be used in a constructor.
    if (!Files::instance()->exists(Folder::Application, "assets/eff/effect.json")) return;
    camera->setFieldOfView(glm::radians(30.0f));
    SceneNodeUtils::setLocalToWorld(camera.get(), lookAtMatrix({0, 8, -22}, {0, 3, 0}));
    draw();
  }
  void SetUp() override {
    if (!Files::instance()->exists(Folder::Application, "assets/eff/effect.json")) {
      GTEST_SKIP() << "there are no effects; content/build makes them";
    }
  }
};

TEST_F(GameEffects, KeepToTheirBudgets) {
  struct Budget {
    const char* name;
    glm::vec3 place;  // from the middle of a tank, where battles show it
    double seconds;   // 0 goes on and on
    size_t particles;
    double screens;
  };
  const Budget budgets[] = {
      {"exploding", {0, 0, 0}, 2.5, 60, 0.6},
      {"firing", {0, 2.3f, 4.8f}, 0.5, 20, 0.2},
      {"hitting", {0, 1.5f, 2}, 0.8, 25, 0.15},
      {"burning", {0, 0, 0}, 0, 40, 0.3},
      {"dust", {0, -2, -2.5f}, 0, 30, 0.21},
      {"accelerate", {0, 0, 0}, 0, 40, 0.15},
      {"itemFx", {0, 3, 0}, 0, 10, 0.05},
      {"iconFx", {0, 5, 0}, 0, 6, 0.05},
      {"skill_boom_prepare", {0, 0.1f, 0}, 0, 10, 0.2},
      {"skill_boom", {0, 0.1f, 0}, 3.5, 120, 1.2},
      {"radar_jamming", {0, 0.1f, 0}, 2.5, 40, 0.4},
      {"radar_jamming_receiver", {0, 2.3f, 4.8f}, 0, 15, 0.1},
      {"repair_package", {0, 0, 0}, 2, 25, 0.15},
      {"rookie_target", {0, 0, 0}, 0, 8, 0.15},
      {"target_arrow", {0, 1.5f, 0}, 0, 4, 0.05},
  };
  auto& resources = *ResourceController::instance();
  for (const bool isBaked : {false, true}) {
    // Set before anything is loaded, since it decides the form in which the effects come. The
    // removeAllCache at the end of the round keeps effects of the first form out of the second.
    resources.setLawPerformanceEffect(isBaked);
    loadEffectAtlases();
    load();
    const auto general = EntityDisplayManager::PARTICLE_LIST();
    const auto isGeneral = [&](const Budget& budget) {
      return std::any_of(general.begin(), general.end(),
                         [&](auto& row) { return budget.name == std::string(row.name); });
    };
    for (const auto& one : budgets) {
      if (isBaked && !isGeneral(one)) continue;
      const auto about = std::string(one.name) + (isBaked ? ", baked" : "");
      resources.loadParticleEffect(one.name, nullptr, !isGeneral(one));
      load();
      const auto loaded = std::dynamic_pointer_cast<ParticleEffect>(resources.getParticleEffect(one.name));
      ASSERT_TRUE(loaded) << about;
      EXPECT_EQ(loaded->loop(), one.seconds == 0) << about;
      EXPECT_NEAR(loaded->loop() ? 0 : loaded->duration(), one.seconds, one.seconds * 0.2) << about;
      const auto effect = std::static_pointer_cast<ParticleEffect>(loaded->clone());
      for (const auto& mesh : effect->children()) {
        EXPECT_TRUE(static_cast<Mesh&>(*mesh).material()->effect())
            << about << " lacks the texture of " << mesh->name();
      }
      scene->addChild(effect);
      auto place = glm::translate(glm::mat4(1), one.place);
      if (one.name == std::string("accelerate")) {
        place = glm::translate(camera->getLocalToWorldTransform(), {0, -3, 20});
      }
      effect->setLocalToWorld(place);
      ParticleCensus most;
      for (double time = 0; time < (loaded->loop() ? 6 : loaded->duration()); time += 1.0 / 30) {
        effect->seek(time);
        const auto now = countParticles(*scene, *camera);
        ASSERT_TRUE(std::isfinite(now.screens)) << about;
        most.particles = std::max(most.particles, now.particles);
        most.screens = std::max(most.screens, now.screens);
      }
      EXPECT_GT(most.particles, 0u) << about;
      EXPECT_LE(most.particles, one.particles) << about;
      EXPECT_LE(most.screens, one.screens * 1.05) << about;  // no two runs are the same
      // countParticles looks at the whole scene, so an effect left here would be charged to the
      // next one.
      scene->removeChild(effect);
    }
    resources.removeAllCache();
  }
}

// What one battle leaves behind, the next would pay for.
TEST_F(GameEffects, LeaveNothingBehind) {
  auto& manager = *EntityDisplayManager::instance();
  Frustum2D frustum;
  frustum.setProjection(camera->projectionMatrix());
  frustum.setTransform(camera->worldToView());
  std::vector<int> left;
  for (int battle = 0; battle < 10; ++battle) {
    auto world = std::make_shared<Group>();
    scene->addChild(world);
    loadEffectAtlases();
    load();
    manager.preloadAll(world, frustum);
    load();
    manager.loadAll(world, frustum);
    for (const auto& list : {EntityDisplayManager::POOL_ITEM(), EntityDisplayManager::STATIC_ITEM(),
                             EntityDisplayManager::PARTICLE_LIST(), EntityDisplayManager::CPU_PARTICLE_LIST()}) {
      for (const auto& row : list) {
        for (size_t i = 0; i < row.size + 1; ++i) manager.apply(row.name, 10, at(0, 0, 0));
      }
    }
    for (int frame = 0; frame < 3; ++frame) {
      manager.update(0.033);
      draw();
    }
    scene->removeChild(world);
    manager.releaseAll();
    disposeEffectAtlases();
    ResourceController::instance()->removeAllCache();
    // The test's own reference has to go before the graveyard is emptied, or the world would still
    // hold its resources when they are counted.
    world = nullptr;
    Graveyard::empty();
    const auto counts = ResourceLibrary::instance()->getResourceNum();
    left.push_back(counts.Texture + counts.vertexBuffer + counts.indexBuffer);
  }
  // Each of the ten sums must equal the second, the first one included. A row such as 40, 40, 41
  // would mean that the third battle left something behind.
  EXPECT_EQ(left, std::vector<int>(10, left[1]));
}

}  // namespace
}  // namespace karvo
