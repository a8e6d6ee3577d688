/*
 * Checks the two particle systems, from the effect text to the pixel. The text is read into
 * emitter records, with numbers prepared differently for each system: the Cpu one moves its
 * particles update by update and fills a geometry, while the Gpu one bakes them into quads with
 * fixed time spans. MovedParticles steps the first through Played, BakedParticles inspects the
 * baked quads, and the Effects fixture draws both in one scene and expects the same picture from
 * them. Times are counted in frames of a thirtieth of a second, both in the texts and in most
 * expectations.
 */
#include <glm/geometric.hpp>

#include "base/Log.h"
#include "engine/graphics/AtlasTextureResource.h"
#include "engine/graphics/IndexStream.h"
#include "engine/graphics/TextureResource.h"
#include "engine/graphics/VertexStream.h"
#include "engine/particles/cpu/ParticleCpuXmlParser.h"
#include "engine/particles/cpu/ParticleEmitterCpuInstance.h"
#include "engine/particles/cpu/ParticleGeometry.h"
#include "engine/particles/gpu/ParticleEmitter.h"
#include "engine/particles/gpu/ParticleEmitterInstance.h"
#include "engine/particles/gpu/ParticleXmlParser.h"
#include "engine/resource/ResourceController.h"
#include "engine/scene/Geometry.h"
#include "system/Json.h"
#include "system/Random.h"
#include "tests/engine/World.h"
#include "tests/support/EffectText.h"

namespace karvo {
namespace {

constexpr double kFrame = ParticleTime::FRAME2SEC;

EffectFile read(const std::string& text, ParticleSystem system) { return readEffectFile(bytesOf(text), system, true); }

// Reads the first emitter of a text made from the short form; at() throws if none came out of it.
std::shared_ptr<EmitterRecord> emitter(const std::string& shortForm, ParticleSystem system) {
  return read(effectText({shortForm}), system).emitters.at(0);
}

// What the file says, as each system takes it.
TEST(EffectFiles, StoreNumbersAsEitherSystemCountsThem) {
  const auto text =
      "type=Sphere inner=0:0,30:50 outer_x=10:5,20:7 emit_time=-1 emit_interval=4 emit_speed_all_random=20 "
      "emit_specified_dir=0:1/0/3,10:1/2/3 follow_rotate=0 particle type=Stripe texture=spark.tga pivot_x=3 pivot_y=1 "
      "life_time=40 color_alpha=0:255,30:0 base_size_random=25 keep_x_samewith_y_when_random=0 scale_x=5:2";
  const auto baked = emitter(text, ParticleSystem::Gpu), moved = emitter(text, ParticleSystem::Cpu);
  // Halfway from 0 to 50 percent: the baked system stores a fraction, the other the plain
  // percentage.
  EXPECT_FLOAT_EQ(baked->minSize.at(15), 0.25f);
  EXPECT_FLOAT_EQ(moved->minSize.at(15), 25);
  EXPECT_FLOAT_EQ(baked->maxSizeX.at(5), 2.5f) << "from a key at frame 0 with the value 0";
  EXPECT_FLOAT_EQ(baked->maxSizeX.at(30), 7);
  EXPECT_FLOAT_EQ(moved->maxSizeX.at(5), 5) << "the first key holds";
  // The baked system keeps the random share as a negative fraction, the other as the number in the
  // file.
  EXPECT_FLOAT_EQ(baked->velocityRandom, -0.2f);
  EXPECT_FLOAT_EQ(moved->velocityRandom, 20);
  EXPECT_FLOAT_EQ(baked->particles.baseSizeRandom, 0.25f);
  // The baked system counts from one burst to the next including the burst's own frame, so 4
  // becomes 5.
  EXPECT_EQ(baked->emissionInterval, 5);
  EXPECT_EQ(moved->emissionInterval, 4);
  EXPECT_TRUE(baked->specifiedDirectionX.isConstant());
  // Between the keys 1/0/3 and 10 frames later 1/2/3, X and Z stand still while Y has reached 1 at
  // frame 5.
  EXPECT_FLOAT_EQ(baked->specifiedDirectionZ.at(7), 3);
  EXPECT_FLOAT_EQ(moved->specifiedDirectionY.at(5), 1);
  EXPECT_EQ(baked->particles.sizeX.at(0), 0) << "a single key that is not at frame 0";
  EXPECT_EQ(moved->particles.sizeX.at(0), 2);
  EXPECT_EQ(moved->particles.liftTime, 30) << "who has faded out is dead";
  EXPECT_EQ(baked->particles.liftTime, 40);
  for (const auto& one : {baked, moved}) {
    EXPECT_TRUE(one->loop);
    EXPECT_EQ(one->particles.texturePath, "spark.png");
    EXPECT_EQ(one->particles.orientation, 0u);
    EXPECT_EQ(one->particles.pivot,
              ParticleProperties::PIVOT_LEFT | ParticleProperties::PIVOT_RIGHT | ParticleProperties::PIVOT_TOP);
    EXPECT_FALSE(one->particles.keepSizeRatio);
    EXPECT_EQ(one->particles.blue.at(3), 0) << "left out";
    EXPECT_EQ(one->blending, 131074u);
  }
}

TEST(EffectFiles, ReadTheDocument) {
  const auto text = effectText({"emit_time=1", "emit_time=2"}, 0.5, "delay_time_min=\"15\" delay_time_max=\"3\"");
  const auto baked = read(text, ParticleSystem::Gpu), moved = read(text, ParticleSystem::Cpu);
  EXPECT_EQ(baked.emitters.at(0)->emitLiftTime, 2) << "from the last to the first";
  EXPECT_EQ(moved.emitters.at(0)->emitLiftTime, 1);
  EXPECT_EQ(moved.emitters.at(0)->globalScale, 0.5f);
  // 15 frames are half a second. The maximum of 3 frames lies below the minimum and is raised to
  // it.
  EXPECT_EQ(moved.delayTimeMin, 0.5);
  EXPECT_EQ(moved.delayTimeMax, 0.5);
  const auto straight = readEffectFile(bytesOf(effectText({"particle blend_type=Alpha"})), ParticleSystem::Cpu, false);
  EXPECT_EQ(straight.emitters.at(0)->blending, 327687u);
  // A document without emitters is no error but an effect with nothing in it.
  EXPECT_TRUE(read("<effect/>", ParticleSystem::Cpu).emitters.empty());
}

TEST(EffectFiles, KeepHostileOnesSmall) {
  const auto wild = emitter(
      "emit_time=1e30 emit_volumn=0:nan,9e9:inf emit_interval=-1e99 emit_speed_all=0:1e300 particle life_time=999999",
      ParticleSystem::Cpu);
  // Numbers beyond reason are cut to a limit instead of being refused, so no count or time derived
  // from them can run away.
  EXPECT_EQ(wild->emitLiftTime, ParticleTime::MAX_FRAMES);
  EXPECT_EQ(wild->particles.liftTime, 0) << "without an opacity nothing lives";
  // A key that is not a number counts as 0, and 1e300, too large for a float, must still end up
  // finite.
  EXPECT_EQ(wild->emission.at(5), 0);
  EXPECT_TRUE(std::isfinite(wild->velocity.at(0)));

  std::string affectors, curves = "particle";
  for (int i = 0; i < 17; ++i) affectors += "Gravity ";
  for (int i = 0; i < 70; ++i) curves += " scale_x=0:1,18000:2";
  std::string many = "<a/><b>";
  for (int i = 0; i < 65; ++i) many += "<node type=\"node_emitter\"/>";
  // Broken markup, bytes that are no document, 17 affectors in one emitter and 65 emitter nodes
  // are refused as a whole by an exception, not read in part.
  for (const auto& text :
       {std::string("<a><b></a>"), std::string("\x01\x02"), effectText({affectors}), many + "</b>"}) {
    EXPECT_THROW(read(text, ParticleSystem::Cpu), std::runtime_error) << text.substr(0, 40);
  }
}

// An emitter of either system, with a mesh to draw into.
struct Played {
  // The member hides the function of the same name, hence the qualified call. The record is read
  // for the Cpu system.
  explicit Played(const std::string& shortForm) : emitter(karvo::emitter(shortForm, ParticleSystem::Cpu)) {
    geometry = emitter.generateGeometry();
    mesh = std::make_shared<Mesh>(geometry);
  }
  // From the begin, or on, frame by frame.
  void play(int frames) {
    // Passes the time since the begin, not the step, and the first update is at 0. The frame
    // number is kept between calls, so play(1) followed by play(9) covers the frames 0 to 9.
    for (; frames > 0; --frames) emitter.update(kFrame * frame++, *mesh);
  }
  std::vector<cpuparticle::Particle> alive() const {
    std::vector<cpuparticle::Particle> result;
    // The list also keeps the dead, which are marked and left in place; they are sorted out here.
    for (const auto& one : emitter.particles()) {
      if (!one.isDead) result.push_back(one);
    }
    return result;
  }
  glm::vec3 corner(size_t quad, size_t index) const {
    // A vertex takes 9 floats and a quad has 4 of them, hence 36; the position comes first.
    const auto* at = static_cast<VertexStream&>(*geometry->getVertexStream()).data().data() + quad * 36 + index * 9;
    return {at[0], at[1], at[2]};
  }

  // Declared before the emitter, the geometry and the mesh, so the engine is there when they are
  // made and goes after them.
  EngineWorld world;
  cpuparticle::ParticleEmitter emitter;
  std::shared_ptr<cpuparticle::ParticleGeometry> geometry;
  std::shared_ptr<Mesh> mesh;
  int frame = 0;
};

// The opacity matters beyond the looks: without one the life of a particle is cut to 0 frames.
const std::string kVisible =
    " color_alpha=0:255 color_red=0:255 base_size_x=0:2 base_size_y=0:4 scale_x=0:1 scale_y=0:1 ";

// The emission is rounded down per burst: 2.7 gives 2, and so 6 in three frames. With an interval
// of 3, seven frames hold the bursts at 0, 3 and 6. An interval of -1 means one burst per round,
// and 1e6 a frame is stopped at 1000 altogether.
TEST(MovedParticles, ComeInBurstsAndDie) {
  struct Case {
    const char* emitter;
    int frames;
    // Born is the length of the whole list, with the dead still in it; alive leaves them out.
    size_t born, alive;
  };
  // Each lives for 9 updates after its first.
  const Case cases[] = {
      {"emit_time=30 emit_interval=0 emit_volumn=0:2.7", 3, 6, 6},
      {"emit_time=30 emit_interval=3 emit_volumn=0:1", 7, 3, 3},
      {"emit_time=2 emit_interval=0 emit_volumn=0:1", 9, 2, 2},
      {"emit_time=2 emit_interval=0 emit_volumn=0:1", 12, 2, 0},
      {"emit_time=0 emit_interval=0 emit_volumn=0:1", 5, 0, 0},
      {"emit_time=30 emit_start_time=4 emit_volumn=0:1", 6, 2, 2},
      {"emit_time=30 emit_interval=-1 emit_volumn=0:5", 9, 5, 5},
      {"emit_time=-1 emit_interval=-1 emit_volumn=0:5", 15, 10, 5},  // the next come before the last have gone
      {"emit_time=-1 emit_interval=0 emit_volumn=0:1e6", 2, 1000, 1000},
  };
  for (const auto& one : cases) {
    Played effect(std::string(one.emitter) + " particle life_time=10" + kVisible);
    effect.play(one.frames);
    EXPECT_EQ(effect.emitter.particles().size(), one.born) << one.emitter;
    EXPECT_EQ(effect.alive().size(), one.alive) << one.emitter;
    // The dead take no room in the geometry, and with nobody alive the mesh hides itself.
    EXPECT_EQ(effect.geometry->currentNumber(), one.alive) << one.emitter;
    EXPECT_EQ(effect.mesh->visible(), one.alive > 0) << one.emitter;
  }
}

TEST(MovedParticles, LeaveAsTheirEmitterSays) {
  Played point("emit_time=1 emit_volumn=0:200 emit_speed_all=0:10 emit_speed_all_random=20 particle life_time=30" +
               kVisible);
  point.play(1);
  for (const auto& one : point.alive()) {
    // From a point, 20 percent of random adds to the speed of 10, up to 12. From the sphere below,
    // the same numbers take away, down to 8.
    EXPECT_GE(glm::length(one.speed), 9.999f);
    EXPECT_LT(glm::length(one.speed), 12.001f);
  }
  Played sphere(
      "type=Sphere outer_x=0:3 outer_y=0:3 outer_z=0:3 inner=0:50 translate_y=0:100 emit_time=1 "
      "emit_volumn=0:200 emit_speed_all=0:10 emit_speed_all_random=20 particle life_time=30" +
      kVisible);
  sphere.play(1);
  for (const auto& one : sphere.alive()) {
    // The centre was moved up by 100. With an inner part of 50 percent the particles begin between
    // 1.5 and 3 from it, and they fly outwards.
    const auto from = one.position - glm::vec3(0, 100, 0);
    EXPECT_GE(glm::length(from), 1.499f);
    EXPECT_LE(glm::length(from), 3.001f);
    EXPECT_GE(glm::length(one.speed), 7.999f);
    EXPECT_LE(glm::length(one.speed), 10.001f);
    EXPECT_GT(glm::dot(one.speed, from), 0);
  }
  Played disc(
      "type=Disc outer_x=0:2 outer_y=0:4 outer_z=0:2 emit_time=1 emit_volumn=0:5 emit_speed_all=0:1 "
      "emit_speed_specified=0:3 emit_specified_dir=0:0/9/0 particle life_time=30" +
      kVisible);
  disc.play(1);
  const auto around = disc.alive();
  for (size_t i = 0; i < around.size(); ++i) {
    // On a disc the particles start a quarter turn apart, and the fifth is back at the first
    // place. Their speed is 1 outwards plus 3 upwards, as the direction 0/9/0 is brought to length
    // 1 first.
    const glm::vec3 directions[] = {{1, 0, 0}, {0, 0, 1}, {-1, 0, 0}, {0, 0, -1}};
    EXPECT_LT(glm::distance(around[i].position, directions[i % 4] * 2.0f), 0.001f) << i;
    EXPECT_LT(glm::distance(around[i].speed, directions[i % 4] + glm::vec3(0, 3, 0)), 0.001f) << i;
  }
  Played cone(
      "emit_time=1 emit_volumn=0:50 emit_speed_specified=0:2 emit_speed_specified_angle=0:30 "
      "emit_specified_dir=0:0/1/0 particle life_time=30" +
      kVisible);
  cone.play(1);
  // The angle is not a limit but the exact slope: each direction leans 30 degrees from Y, so the
  // upward part of speed 2 is always 2 * cos 30.
  for (const auto& one : cone.alive()) EXPECT_NEAR(one.speed.y, 2 * std::cos(glm::radians(30.0f)), 0.001f);
}

TEST(MovedParticles, ObeyAffectors) {
  struct Case {
    const char* affector;
    double seconds;  // of the one step
    glm::vec3 speed;
  };
  // Gravity adds 0.5 in both updates, the first at time 0 included, which makes -1. Accelerate
  // loses a tenth per frame of the step: 4 * (1 - 0.1) is 3.6 after one frame and 4 * (1 - 0.3) is
  // 2.8 after three. At 7.5 frames and a half each the result would turn negative and is held at
  // 0. An unknown affector changes nothing.
  const Case cases[] = {
      {"Gravity strength=0:0.5 dir=0:0/-2/0", kFrame, {4, -1, 0}},
      {"Accelerate strength=0:0.9", kFrame, {3.6f, 0, 0}},
      {"Accelerate strength=0:0.9", 0.1, {2.8f, 0, 0}},
      {"Accelerate strength=0:0.5", 0.25, {0, 0, 0}},  // it only slows down
      {"Vortex strength=0:0.5 dir=0:0/0/3", kFrame, {0, 0, 0}},
      {"Vortex affect_type=1 strength=0:2 dir=0:0/0/3", kFrame, {0, 0, 0}},
      {"Nonsense strength=0:7", kFrame, {4, 0, 0}},
  };
  for (const auto& one : cases) {
    Played effect(
        "emit_time=1 emit_volumn=0:1 emit_speed_specified=0:4 emit_specified_dir=0:1/0/0 particle life_time=90" +
        kVisible + one.affector);
    effect.play(1);
    const auto before = effect.alive()[0].speed;
    // The last update was at time 0, so the time given here is also the length of the step.
    effect.emitter.update(one.seconds, *effect.mesh);
    const auto now = effect.alive()[0].speed;
    // Asked before the plain "Vortex", which is the beginning of both texts. The two kinds are
    // checked by length and angle, so the speed in their table rows is not used.
    if (std::string(one.affector).starts_with("Vortex affect")) {
      EXPECT_NEAR(glm::distance(now, before), 2, 0.001f) << "pushed to its side";
      EXPECT_NEAR(glm::dot(now - before, before), 0, 0.001f);
    } else if (std::string(one.affector).starts_with("Vortex")) {
      EXPECT_NEAR(glm::length(now), 4, 0.001f);
      EXPECT_NEAR(std::atan2(now.y, now.x), 1, 0.001f) << "half a radian in each of two updates";
    } else {
      EXPECT_LT(glm::distance(now, one.speed), 0.001f) << one.affector;
    }
  }
}

TEST(MovedParticles, AreKickedTogether) {
  Played effect("emit_time=1 emit_volumn=0:20 particle life_time=90" + kVisible +
                "Random interval=10 strength_x=1 strength_y=1 strength_z=1");
  // The first update already kicks. With an interval of 10 the speeds hold through the frames 1 to
  // 9 and change again in the three after them.
  effect.play(1);
  const auto first = effect.alive();
  for (const auto& one : first) EXPECT_GT(glm::length(one.speed), 0);
  effect.play(9);
  // Comparing by index works because nobody dies within these frames and the order of the list
  // stays.
  for (size_t i = 0; i < first.size(); ++i) EXPECT_EQ(effect.alive()[i].speed, first[i].speed);
  effect.play(3);
  for (size_t i = 0; i < first.size(); ++i) EXPECT_NE(effect.alive()[i].speed, first[i].speed);
}

// Half of the width is 1, half of the height 2; the camera looks along Z.
TEST(MovedParticles, SpanTheirQuads) {
  // Corner 0 is the top left and corner 3 the bottom right. The one update happens at time 0, so
  // the particle has a speed for the directional types but still sits at the origin.
  struct Case {
    const char* look;
    glm::vec3 topLeft, bottomRight;
  };
  const float s = std::sqrt(0.5f);
  // An unknown type is drawn as a billboard. A pivot moves the quad until its edge lies on the
  // position: from -1..1 to -2..0, or to 0..2. Free ones lie flat in X and Z, and directional ones
  // turn their height along the speed, here X. The last turns by 45 degrees, which takes (-1, 2)
  // to (s, 3s).
  const Case cases[] = {
      {"type=Billboard", {-1, 2, 0}, {1, -2, 0}},
      {"type=Unknown", {-1, 2, 0}, {1, -2, 0}},
      {"type=Billboard pivot_x=1 pivot_y=1", {-2, 0, 0}, {0, -4, 0}},
      {"type=Billboard pivot_x=2 pivot_y=2", {0, 4, 0}, {2, 0, 0}},
      {"type=Free", {-1, 0, -2}, {1, 0, 2}},
      {"type=Free base_angle_y=1.5707963", {-2, 0, 1}, {2, 0, -1}},
      {"type=Directional", {2, 1, 0}, {-2, -1, 0}},
      {"type=Directional_Free", {2, 0, -1}, {-2, 0, 1}},
      {"type=Billboard base_angle_z=0.7853", {-s + 2 * s, s + 2 * s, 0}, {s - 2 * s, -s - 2 * s, 0}},
  };
  for (const auto& one : cases) {
    Played effect(
        "emit_time=1 emit_volumn=0:1 emit_speed_specified=0:4 emit_specified_dir=0:1/0/0 particle life_time=90" +
        kVisible + one.look);
    effect.play(1);
    EXPECT_LT(glm::distance(effect.corner(0, 0), one.topLeft), 0.002f)
        << one.look << " " << effect.corner(0, 0).x << " " << effect.corner(0, 0).y << " " << effect.corner(0, 0).z;
    EXPECT_LT(glm::distance(effect.corner(0, 3), one.bottomRight), 0.002f) << one.look;
  }
}

TEST(MovedParticles, KeepTheirBuffers) {
  EngineWorld world;
  cpuparticle::ParticleGeometry geometry;
  const auto* indices = geometry.indexStream().get();
  // The first 25 quads make room for 40, and the smaller numbers after it keep that room. The
  // index stream is filled in place, so its address from before the growth still holds.
  for (uint32_t quads : {25, 5, 12}) {
    geometry.lockVertexs(quads);
    geometry.uploadVertexs(quads);
    EXPECT_EQ(geometry.numTriangles(), static_cast<int>(2 * quads));
    EXPECT_EQ(geometry.currentMaxVertexNumber(), 40u);
  }
  EXPECT_EQ(geometry.indexStream().get(), indices);
  // Quad 11 begins at vertex 44 and is made of two triangles that share the edge from 45 to 46.
  const auto last = std::span(geometry.indexStream()->data()).subspan(11 * 6, 6);
  EXPECT_EQ(std::vector(last.begin(), last.end()), (std::vector<uint16_t>{44, 46, 45, 45, 46, 47}));
}

// Seen for the first time in its middle, or all the time: there is as much of it.
TEST(MovedParticles, MakeUpForWhatNobodySaw) {
  for (const char* text : {"emit_time=-1 emit_interval=5 emit_volumn=0:3 emit_speed_all=0:2",
                           "emit_time=40 emit_interval=7 emit_volumn=0:2 emit_speed_all=0:2",
                           "emit_time=1 emit_volumn=0:9 emit_speed_all=0:2",
                           "emit_time=-1 emit_interval=100 emit_volumn=0:9 emit_speed_all=0:2"}) {
    const auto all = std::string(text) + " particle life_time=30" + kVisible;
    for (int frames : {1, 20, 45, 101}) {
      Played watched(all), late(all);
      // Watching up to a frame takes one update more than its number, since the first is at 0. The
      // other effect gets there in a single jump.
      watched.play(frames + 1);
      late.emitter.seek(frames * kFrame, *late.mesh);
      auto reach = [](const Played& effect) {
        std::multiset<int> distances;
        // Directions are random, but with a fixed speed the distance tells the age. Comparing the
        // distances in hundredths, with repetition, therefore compares how many there are of each
        // age.
        for (const auto& one : effect.alive())
          distances.insert(static_cast<int>(std::lround(glm::length(one.position) * 100)));
        return distances;
      };
      EXPECT_EQ(reach(late), reach(watched)) << text << " after " << frames;
    }
  }
}

// Flattens the quads into begin and end pairs, rounded to whole frames, so that they can be
// compared as plain numbers.
std::vector<int> spans(const particle::BakedEmitter& baked) {
  std::vector<int> result;
  for (const auto& quad : baked.quads) {
    result.push_back(static_cast<int>(std::lround(quad.startTime * 30)));
    result.push_back(static_cast<int>(std::lround((quad.startTime + quad.lifeTime) * 30)));
  }
  return result;
}

TEST(BakedParticles, AreCutWhereTheyChange) {
  struct Case {
    const char* emitter;
    std::vector<int> spans;  // begin and end of each quad, in frames
    double seconds;
  };
  // A key inside the life cuts a quad in two: opacity keys at 20 and 30 give 0 to 20 and 20 to 30,
  // and nothing is kept once it stays at 0. Opacity keys up to 60 stretch a life of 40, while
  // scale keys do not. An interval of 19 repeats every 20 frames, and gravity keys count from the
  // birth: with a start at 6, the key at 3 cuts at 9.
  const Case cases[] = {
      {"emit_time=1 particle life_time=50 color_alpha=0:255", {0, 50}, 50 * kFrame},
      {"emit_time=1 particle life_time=50 color_alpha=0:255,20:255,30:0,40:0", {0, 20, 20, 30}, 1},
      {"emit_time=1 particle life_time=40 color_alpha=0:255,60:0", {0, 60}, 2},
      {"emit_time=1 particle life_time=40 color_alpha=0:255 scale_x=10:1,60:0", {0, 10, 10, 40}, 40 * kFrame},
      {"emit_time=1 emit_start_time=6 particle life_time=9 color_alpha=0:9 Gravity strength=0:1,3:2",
       {6, 9, 9, 15},
       0.5},
      {"emit_time=0 particle life_time=50 color_alpha=0:255", {}, 0},
      {"emit_time=3 emit_interval=1 emit_volumn=0:0 particle life_time=3 color_alpha=0:255", {0, 3, 2, 5}, 5 * kFrame},
      {"emit_time=90 emit_interval=-1 particle life_time=3 color_alpha=0:255", {0, 3}, 0.1},
      {"emit_time=-1 emit_interval=19 particle life_time=50 color_alpha=0:255", {0, 50, 20, 70, 40, 90}, 2},
      {"emit_time=-1 emit_interval=-1 particle life_time=60 color_alpha=0:255", {0, 60}, 2},
      {"emit_time=9 particle life_time=0 color_alpha=0:255", {}, 8 * kFrame},
  };
  Application application;
  for (const auto& one : cases) {
    const auto baked = particle::bakeEmitter(*emitter(one.emitter, ParticleSystem::Gpu));
    EXPECT_EQ(spans(baked), one.spans) << one.emitter;
    EXPECT_NEAR(baked.duration, one.seconds, 0.0001) << one.emitter;
  }
}

// A span begins where the moving particle of the other system is by then.
TEST(BakedParticles, GoOnWhereTheyWere) {
  Application application;
  const auto baked = particle::bakeEmitter(*emitter(
      "emit_time=1 emit_speed_specified=0:10 emit_specified_dir=0:1/0/0 particle life_time=60 color_alpha=0:255 "
      "scale_x=0:1,30:2 Gravity strength=0:0.1 dir=0:0/-1/0 Accelerate strength=0:0.9",
      ParticleSystem::Gpu));
  ASSERT_EQ(baked.quads.size(), 2u);
  const auto& second = baked.quads[1];
  // The scale key cuts the life at frame 30, after which 0.9 to the power of 30, about 0.042, is
  // left of the speed.
  const double left = std::pow(0.9, 30);
  // The sum of 30 damped steps, 10 * (1 + 0.9 + 0.81 ...) / 30, is about 3.19.
  EXPECT_NEAR(second.startPosition[0], 10 * (1 - left) / 0.1 / 30, 0.001);
  // Gravity gains 0.1 per frame, or 3 in this second, and the way is half of that. Damping is left
  // out of the place but not out of the speed, which is 3 times the rest.
  EXPECT_NEAR(second.startPosition[1], -1.5, 0.001);
  EXPECT_NEAR(second.velocity[0], 10 * left, 0.001);
  EXPECT_NEAR(second.velocity[1], -3 * left, 0.001);
  EXPECT_FLOAT_EQ(second.damping, 0.9f);
}

TEST(BakedParticles, StayWithinTheirBuffers) {
  Application application;
  for (const char* text : {"emit_time=18000 emit_volumn=0:1e6 particle life_time=5 color_alpha=0:255",
                           "emit_time=-1 emit_volumn=0:1e6 particle life_time=0 color_alpha=0:255",
                           "emit_time=18000 particle life_time=900 color_alpha=0:255 Accelerate strength=0:1e6"}) {
    const auto baked = particle::bakeEmitter(*emitter(text, ParticleSystem::Gpu));
    // A million a frame over 18000 frames has to be cut off while baking, as does a long life that
    // is emitted all the time.
    EXPECT_LE(baked.quads.size(), particle::MAX_PARTICLES);
  }
}

// Both systems before a camera at the origin that looks along Z. The atlas: a white left half, a blue right one.
struct Effects : testing::Test, DrawnWorld {
  Effects() {
    Image image(64, 32);
    for (int i = 0; i < 64 * 32; ++i) {
      // Red and green differ between the halves while blue is full everywhere, so a wrong half of
      // the atlas shows up as a wrong colour.
      const uint8_t color = i % 64 < 32 ? 255 : 0;
      std::copy_n(std::array<uint8_t, 4>{color, color, 255, 255}.begin(), 4, image.at(i % 64, i / 64));
    }
    const auto description = parseJson(R"({"meta": {"size": {"w": 64, "h": 32}}, "frames": {
        "white.png": {"frame": {"x": 0, "y": 0, "w": 32, "h": 32}}, "blue.png": {"frame": {"x": 32, "y": 0, "w": 32, "h": 32}}}})");
    const auto atlas = std::make_shared<AtlasTextureResource>(*description, "atlas.png", 0);
    // What the atlas has asked for is settled first, so that it cannot replace the picture that is
    // put in by hand on the next line.
    load();
    atlas->textureResource()->setContentFromBitmapData(std::move(image), false);
    for (auto* settings : {&particle::ParticleXmlParser::settings(), &cpuparticle::ParticleCpuXmlParser::settings()}) {
      settings->premultipliedAlpha = true;
      settings->atlasTextureResourceVector = {atlas};
    }
  }
  ~Effects() override { effect = nullptr; }

  void show(const std::string& text, bool isBaked) {
    if (effect) scene->removeChild(effect);
    std::unique_ptr<IParser> parser;
    if (isBaked) {
      parser = std::make_unique<particle::ParticleXmlParser>(nullptr);
    } else {
      parser = std::make_unique<cpuparticle::ParticleCpuXmlParser>(nullptr);
    }
    // The parsed effect is just the pattern; its clone is shown. Pattern and parser are gone when
    // show() ends, so the clone has to stand on its own.
    effect = std::dynamic_pointer_cast<ParticleEffect>(parser->parse(bytesOf(text))->clone());
    scene->addChild(effect);
    effect->setLocalToWorld(glm::mat4(1));
  }
  // Jumps to the time, draws the scene and reads one pixel, by default the middle of the picture.
  std::string colorAt(double seconds, int x = 160, int y = 100) {
    effect->seek(seconds);
    return pixel(draw(), x, y);
  }

  std::shared_ptr<ParticleEffect> effect;
};

// One particle without speed, straight ahead at a distance of 10, 8 wide and high, that lives one
// second. Keys for the particle can be added behind it.
const std::string kStill =
    "emit_time=1 emit_interval=60 emit_volumn=0:1 translate_z=0:10 particle life_time=30 blend_type=Alpha "
    "base_size_x=0:8 base_size_y=0:8 scale_x=0:1 scale_y=0:1 ";

TEST_F(Effects, LookAlikeInBothSystems) {
  struct Case {
    std::string text;
    std::string begin, middle;  // colours shortly after the begin, and after half of the life
  };
  // At 0.0334 seconds one frame of 30 has passed: red has fallen from 240 to 232 and blue has
  // risen to 8, and in the middle both are at 120. With an opacity of 128 over black, blue shows
  // as 128. The free quad lies flat and would be seen edge on without its quarter turn.
  const Case cases[] = {
      {kStill + "texture=white.png color_red=0:255 color_green=0:255 color_blue=0:255 color_alpha=0:255", "255 255 255",
       "255 255 255"},
      {kStill + "texture=white.png color_red=0:240,30:0 color_blue=0:0,30:240 color_alpha=0:255", "232 0 8",
       "120 0 120"},
      {kStill + "texture=blue.png color_red=0:255 color_green=0:255 color_blue=0:255 color_alpha=0:128", "0 0 128",
       "0 0 128"},
      {kStill + "texture=white.png type=Free rotate_x=0:1.5708 color_green=0:255 color_alpha=0:255", "0 255 0",
       "0 255 0"},
  };
  for (const auto& one : cases) {
    for (bool isBaked : {false, true}) {
      show(effectText({one.text}), isBaked);
      // Just beyond the first frame, as the baked system shows nothing before it.
      EXPECT_EQ(colorAt(0.0334), one.begin) << one.text << isBaked;
      EXPECT_EQ(colorAt(0.5), one.middle) << one.text << isBaked;
      EXPECT_EQ(colorAt(1.1), "0 0 0") << one.text << isBaked;
      EXPECT_FALSE(effect->isValid(1.1));
      EXPECT_FALSE(effect->visible());
    }
  }
}

const std::string kWhite = "texture=white.png color_red=0:255 color_green=0:255 color_blue=0:255 color_alpha=0:255 ";

// Every part of a second in which something shows, as the times at which that changes.
TEST_F(Effects, ShowAtTheirTimes) {
  struct Case {
    std::string emitters[2];
    double delay;  // frames
    bool isLooping;
    std::vector<int> changes;  // frames
  };
  // An emitter that never emits, for the cases where the other one is to be seen alone.
  const std::string none = "emit_time=0 particle texture=white.png";
  const Case cases[] = {
      {{kStill + kWhite, none}, 0, false, {1, 30}},
      {{kStill + kWhite, none}, 12, false, {13, 42}},
      {{"emit_start_time=20 " + kStill + kWhite, none}, 0, false, {21, 50}},
      {{"emit_time=-1 emit_interval=59 emit_volumn=0:1 translate_z=0:10 particle life_time=60 blend_type=Alpha "
        "base_size_x=0:8 base_size_y=0:8 scale_x=0:1 scale_y=0:1 texture=white.png color_red=0:255 "
        "color_alpha=0:255,40:255,41:0,60:255",
        none},
       0,
       true,
       {1, 41, 43}},
      // It goes on behind another that ends.
      {{kStill + kWhite, "emit_time=-1 emit_interval=9 emit_volumn=0:1 particle life_time=10 texture=white.png"},
       0,
       true,
       {1, 30}},
  };
  for (const auto& one : cases) {
    // Equal limits leave nothing to chance in the delay.
    const auto delay = std::to_string(static_cast<int>(one.delay));
    const auto text = effectText({one.emitters[0], one.emitters[1]}, 1,
                                 "delay_time_min=\"" + delay + "\" delay_time_max=\"" + delay + "\"");
    for (const bool isBaked : {false, true}) {
      show(text, isBaked);
      effect->reset();
      bool isSeen = false;
      std::vector<int> changes;
      for (int frame = 0; frame < 59; ++frame) {
        // A little past the frame, so that rounding does not put the time before the border that
        // is being looked for.
        const bool isNow = colorAt(frame * kFrame + 0.0001) != "0 0 0";
        // Stores the new state and compares the old one with it, so that only changes are noted.
        if (std::exchange(isSeen, isNow) != isNow) changes.push_back(frame);
      }
      // A particle that moves on the processor shows a frame earlier, and dies a moment earlier.
      ASSERT_EQ(changes.size(), one.changes.size()) << one.emitters[0] << isBaked;
      for (size_t i = 0; i < changes.size(); ++i)
        EXPECT_NEAR(changes[i], one.changes[i], 1) << one.emitters[0] << isBaked;
      EXPECT_EQ(effect->isValid(1000), one.isLooping);
    }
  }
}

// Whole frames often meet the very moment at which a value bends.
TEST_F(Effects, DoNotFlicker) {
  for (const bool isBaked : {false, true}) {
    // All keys lie on whole frames, where one quad ends and the next begins. The time divided by
    // 30 may round to either side, and if neither quad felt responsible the picture would be black
    // for one frame.
    show(effectText({kStill + "texture=white.png color_red=0:255,7:250,10:255 color_alpha=0:255,5:250,20:255"}),
         isBaked);
    for (int frame = 1; frame < 29; ++frame) EXPECT_NE(colorAt(frame / 30.0), "0 0 0") << frame << isBaked;
  }
}

TEST_F(Effects, BeginWhereTheyAre) {
  for (const bool isBaked : {false, true}) {
    show(effectText({"emit_start_time=20 " + kStill + kWhite}), isBaked);
    effect->reset();
    // Frame 3, long before the start at frame 20.
    effect->seek(0.1);
    // Its mesh is hidden still.
    effect->setLocalToWorld(glm::mat4(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 5, 0, 0, 1));
    effect->seek(1);
    const auto picture = draw();
    // A shift of 5 at a distance of 10 moves the middle from 160 to about 251 pixels. At 100 there
    // would still be white if the matrix set while hidden had been lost.
    EXPECT_EQ(pixel(picture, 250, 100), "255 255 255") << isBaked;
    EXPECT_EQ(pixel(picture, 100, 100), "0 0 0") << isBaked;
  }
}

TEST_F(Effects, AreScaledAsAWhole) {
  for (const bool isBaked : {false, true}) {
    for (const char* type : {"type=Billboard ", "type=Free base_angle_x=1.5708 "}) {
      // At half the distance and of half the size it looks the same.
      show(effectText({kStill + type + kWhite}, 0.5), isBaked);
      effect->seek(0.5);
      const auto picture = draw();
      // 4 / 10 of half the height lies within 2 / 5 to each side; the view's half height is tan(0.5).
      const int reach = static_cast<int>(100 * 0.4 / std::tan(0.5));
      // The edge is tested 3 pixels inside and 3 outside, which leaves room for rounding at the
      // border itself.
      EXPECT_EQ(pixel(picture, 160, 100 - reach + 3), "255 255 255") << type << isBaked;
      EXPECT_EQ(pixel(picture, 160, 100 - reach - 3), "0 0 0") << type << isBaked;
      EXPECT_EQ(pixel(picture, 160 + reach - 3, 100), "255 255 255") << type << isBaked;
      EXPECT_EQ(pixel(picture, 160 + reach + 3, 100), "0 0 0") << type << isBaked;
    }
  }
}

TEST_F(Effects, DoWithoutATextureThatNobodyHas) {
  std::vector<std::string> log;
  setLogSink([&](LogLevel, std::string_view line) { log.emplace_back(line); });
  for (const bool isBaked : {false, true}) {
    show(effectText({kStill + "texture=lost.png color_green=0:255 color_alpha=0:255"}), isBaked);
    EXPECT_EQ(colorAt(0.5), "0 0 0");
  }
  // The sink writes into a local list and must be gone before that is.
  setLogSink(nullptr);
  // One line for each of the two systems: the lost texture is reported once and not with every
  // frame.
  ASSERT_EQ(log.size(), 2u);
  EXPECT_NE(log[0].find("lost.png"), std::string::npos);
}

TEST_F(Effects, AreReadForTheDevice) {
  auto& resources = *ResourceController::instance();
  for (const char* file : {"demo_item", "demo_icon", "demo_kaihuo_02", "demo_kaihuo_04", "skill_boom"}) {
    addFile(std::string("assets/eff/") + file + ".eff", bytesOf(effectText({kStill + kWhite})));
  }
  // A page in place of an effect, such as a server may send for a file it lacks. Its effect must
  // come out as null without harming the others.
  addFile("assets/eff/demo_huo_01.eff", bytesOf("<html><p>not found</html>"));
  resources.setLawPerformanceEffect(false);
  resources.loadParticleEffect("itemFx");
  // Finishes the first effect before the setting changes, so it is read under the old one.
  load();
  resources.setLawPerformanceEffect(true);
  for (const char* name : {"iconFx", "firing", "burning"}) resources.loadParticleEffect(name);
  // The last argument outweighs the setting: this effect is moved on the processor although baking
  // is switched on.
  resources.loadParticleEffect("skill_boom", nullptr, true);
  load();
  const auto isBaked = [&](const char* name) {
    // Null gives false here as well, which is why skill_boom is also checked for being there at
    // all.
    return dynamic_cast<particle::ParticleEmitterInstance*>(resources.getParticleEffect(name).get()) != nullptr;
  };
  EXPECT_FALSE(isBaked("itemFx"));
  EXPECT_TRUE(isBaked("iconFx"));
  EXPECT_TRUE(isBaked("firing"));
  EXPECT_FALSE(isBaked("skill_boom"));
  EXPECT_TRUE(resources.getParticleEffect("skill_boom"));
  EXPECT_EQ(resources.getParticleEffect("burning"), nullptr);
  EXPECT_NE(ResourceLibrary::instance()->getItem("assets/eff/demo_kaihuo_02.eff"), nullptr);
}

}  // namespace
}  // namespace karvo
