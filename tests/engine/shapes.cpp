/*
 * Checks how vertex streams, index streams, geometries and meshes behave: bounds, error texts,
 * events, vertex data read from bytes, normals, ray casts and merging. Tests build an EngineWorld
 * before anything else, then make small inputs by hand so that the expected numbers can be worked
 * out on paper. Many of them start from the same one-triangle geometry and read results back as
 * flat lists of numbers. The stream tests come first, since the shape tests rely on the same
 * streams beneath a Geometry.
 */
#include <limits>

#include "tests/engine/World.h"

namespace karvo {
namespace {

using C = VertexComponent;

// The floats are interleaved vertex by vertex in the order of the format. The standard format
// takes five per vertex, x, y, z, u, v, so 15 floats make three vertices.
std::shared_ptr<VertexStream> stream(VertexFormat format, std::vector<float> data,
                                     uint32_t usage = StreamUsage::DYNAMIC) {
  return std::make_shared<VertexStream>(usage, std::move(format), std::move(data));
}

// Corners lie at (0,0,0), (1,0,0) and (0,1,0), with u equal to x and v equal to y. No index stream
// is passed, yet later tests see the indices 0, 1, 2.
std::shared_ptr<Geometry> triangle() {
  return std::make_shared<Geometry>(
      Geometry::Streams{stream(VertexFormat::standard(), {0, 0, 0, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1})});
}

// Flattens one component over the vertices, so for three properties, value i of vertex v sits at 3
// * v + i. Index 11, for example, is the z of vertex 3.
std::vector<double> read(const Geometry& geometry, const C& component) {
  std::vector<double> result;
  for (uint32_t v = 0; v < geometry.getVertexStream()->numVertices(); ++v) {
    for (uint32_t i = 0; i < component.numProperties(); ++i) {
      result.push_back(geometry.getVertexStream()->getVertexProperty(v, &component, i));
    }
  }
  return result;
}

// A call that throws nothing yields no text, so a missing exception shows up as a mismatch with
// the expected message.
std::string failure(const std::function<void()>& call) {
  try {
    call();
  } catch (const std::exception& error) {
    return error.what();
  }
  return "";
}

TEST(Streams, KnowTheirBounds) {
  EngineWorld world;
  VertexStream empty(0);
  // With no vertices the minimum stays at the largest double, so any real value would be lower.
  EXPECT_EQ(empty.getMinimum(0), std::numeric_limits<double>::max());
  auto two = stream(VertexFormat::standard(), {3, 0, 0, 0, 0, -1, 0, 0, 0, 7});
  EXPECT_EQ(two->getMinimum(0), -1);
  EXPECT_EQ(two->getMaximum(0), 3);
  EXPECT_EQ(two->getVertexProperty(1, &C::UV, 1), 7);
  // The maximum was already asked for above, so this proves that a later write refreshes it.
  two->setVertexProperty(0, 9, &C::XYZ);
  EXPECT_EQ(two->getMaximum(0), 9);
}

TEST(Streams, RefuseWhatTheyAreNotMadeFor) {
  EngineWorld world;
  auto all = stream(VertexFormat::standard(), std::vector<float>(15));
  auto fixed = stream(VertexFormat::standard(), std::vector<float>(15), StreamUsage::STATIC);
  // The calls capture the streams by reference, so a later case sees the replacement when the loop
  // below reassigns all. Order matters, because some cases leave the shared stream locked or
  // changed.
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"Incompatible format/length.",
       [&] {
         // Four floats do not fill a vertex of five.
         stream(VertexFormat::standard(), {1, 2, 3, 4});
       }},
      {"Unable to read from vertex stream: stream usage is not set to StreamUsage.READ.", [&] { fixed->get(0); }},
      {"Unable to write in vertex stream: stream usage is not set to StreamUsage.WRITE.", [&] { fixed->set(0, 1); }},
      {"Index out of bounds.", [&] { all->deleteVertex(3); }},
      {"Invalid data length.", [&] { all->pushBytes(std::vector<uint8_t>(25)); }},
      {"Missing vertex component: 'nx, ny, nz'.", [&] { all->applyTransform(C::NORMAL, glm::mat4(1)); }},
      {"A vertex of this stream has no 'nx'.", [&] { all->getVertex(0).get("nx"); }},
      {"Cannot unlock a stream that is not locked.", [&] { all->unlock(); }},
      {"The stream is already locked.", [&] { all->lock(), all->lock(); }},
      {"Incompatible format/length.", [&] { all->lock().push_back(1), all->unlock(); }},
      {"Vertex component 'u, v' does not have a size of 3.", [&] { all->applyTransform(C::UV, glm::mat4(1)); }},
      {"Component already present in this vertex format: u, v",
       [&] {
         VertexFormat({C::UV, C::UV});
       }},
      {"Invalid size",
       [&] {
         // Four indices do not divide into triangles.
         IndexStream(0, {1, 2, 3, 4});
       }},
      {"All streams must have the same total number of vertices.",
       [&] {
         // One position stands against two UV pairs, so the vertex counts differ.
         VertexStreamList({stream({C::XYZ}, {0, 0, 0}), stream({C::UV}, {0, 0, 0, 0})});
       }},
      {"This stream does not provide the 'nx, ny, nz' vertex component.",
       [&] {
         VertexStreamList({stream({C::XYZ}, {0, 0, 0})}).getVertexProperty(0, &C::NORMAL);
       }},
  };
  for (auto& [text, call] : cases) {
    if (all->locked()) all->unlock(false);
    EXPECT_EQ(failure(call), text);
    // The double lock case leaves the stream locked, which would disturb the cases after it.
    if (all->locked()) all->unlock(false);
    // The case that pushes a stray float leaves 16 values instead of 15, so the next cases get a
    // fresh stream.
    if (all->length() == 16) all = stream(VertexFormat::standard(), std::vector<float>(15));
  }
}

TEST(Streams, AnnounceWhatTheyDo) {
  EngineWorld world;
  auto other = stream({C::XYZ}, {1, 2, 3});
  struct Case {
    const char* name;
    std::function<void(VertexStream&)> act;
    // Expected event counts for an unlocked stream, then the bounds events that still get through
    // while it is locked.
    int changes, bounds, boundsWhileLocked;
  };
  const std::vector<uint8_t> bytes(24);
  // The x values are 0, 1 and 2. Writing 1 stays within that range and announces bounds once,
  // while 9 exceeds it and announces them twice. Duplicating or merging vertices already inside
  // the range announces no bounds.
  for (auto& c : {Case{"within the bounds", [](auto& s) { s.set(0, 1); }, 1, 1, 0},
                  {"beyond them", [](auto& s) { s.set(0, 9); }, 1, 2, 0},
                  {"by name", [](auto& s) { s.getVertex(1).set("y", s.getVertex(1).get("x")); }, 1, 1, 0},
                  {"delete", [](auto& s) { s.deleteVertex(1); }, 1, 1, 0},
                  {"duplicate", [](auto& s) { s.duplicateVertex(1); }, 1, 0, 0},
                  {"bytes", [&](auto& s) { s.pushBytes(bytes, 12); }, 1, 0, 0},
                  {"merge", [&](auto& s) { s.merge(*other); }, 1, 0, 0},
                  {"floats", [](auto& s) { s.pushFloat(1).pushFloat(2).pushFloat(3); }, 3, 3, 0},
                  {"transform", [](auto& s) { s.applyTransform(C::XYZ, glm::mat4(1)); }, 1, 2, 1}}) {
    for (bool isLocked : {false, true}) {
      VertexStream own(StreamUsage::DYNAMIC, {C::XYZ}, {0, 0, 0, 1, 2, 3, 2, 4, 6});
      int changes = 0, bounds = 0;
      auto onChange = own.changed().add([&](IVertexStream&) { ++changes; });
      auto onBounds = own.boundsChanged().add([&](IVertexStream&) { ++bounds; });
      if (isLocked) own.lock();
      c.act(own);
      EXPECT_EQ(std::pair(changes, bounds),
                isLocked ? std::pair(0, c.boundsWhileLocked) : std::pair(c.changes, c.bounds))
          << c.name << " " << isLocked;
      if (!isLocked) continue;
      // Change events held back by the lock come out as a single one here, however many writes
      // were made. The bounds count must not move.
      own.unlock(true, false);
      EXPECT_EQ(std::pair(changes, bounds), std::pair(1, c.boundsWhileLocked)) << c.name;
    }
  }
}

TEST(Streams, GatherComponentsFromSeveral) {
  EngineWorld world;
  VertexStreamList list({stream({C::XYZ}, {1, 2, 3, 4, 5, 6}), stream({C::NORMAL}, {7, 8, 9, 10, 11, 12})});
  // Components come out in the order asked for, normals before positions. Without a list, as
  // below, they follow the order of the streams.
  auto gathered = VertexStream::extractSubStream(list, 0, {C::NORMAL, C::XYZ});
  EXPECT_EQ(gathered->data(), (std::vector<float>{7, 8, 9, 1, 2, 3, 10, 11, 12, 4, 5, 6}));
  EXPECT_EQ(VertexStream::extractSubStream(list, 0)->data(),
            (std::vector<float>{1, 2, 3, 7, 8, 9, 4, 5, 6, 10, 11, 12}));
}

TEST(Streams, ReadForeignLayouts) {
  EngineWorld world;
  ByteWriter file;
  for (int value : {9, 9, 1, 2, 3, 9, 9, 4, 5, 6}) file.u16(static_cast<uint32_t>(value));
  ByteReader bytes(file.bytes);
  auto half = [](ByteReader& from, const C&) { return from.u16() / 2.0; };
  // Each source vertex holds two UV values, which are dropped, and three position values, which
  // the callback halves: 1, 2, 3 become 0.5, 1, 1.5. All 20 bytes must be consumed, dropped ones
  // included.
  auto read = VertexStream::fromByteArray(bytes, 2, {C::UV, C::XYZ}, {C::XYZ}, 0, {{C::XYZ, half}}, 2);
  EXPECT_EQ(read->data(), (std::vector<float>{0.5f, 1, 1.5f, 2, 2.5f, 3}));
  EXPECT_EQ(bytes.available(), 0u);
  EXPECT_THROW(VertexStream::fromByteArray(bytes, 1, {C::XYZ}), EndOfBytes);
}

TEST(Streams, TellTheShapesThatHoldThem) {
  EngineWorld world;
  auto positions = stream({C::XYZ}, std::vector<float>(9));
  auto list = std::make_shared<VertexStreamList>();
  Geometry shape({list});
  int changes = 0, bounds = 0;
  auto onChange = shape.changed().add([&](Geometry&) { ++changes; });
  // Counts an event only if the list names itself as the sender, not the stream inside it.
  auto onBounds = list->boundsChanged().add([&](IVertexStream& from) { bounds += &from == list.get(); });
  list->pushVertexStream(positions);
  // The write travels from the stream through the list to the shape, though the stream joined the
  // list after the shape was built.
  positions->set(0, 5);
  EXPECT_EQ(std::pair(changes, bounds), std::pair(1, 2));
  shape.setIndexStream(std::make_shared<IndexStream>(StreamUsage::DYNAMIC, std::vector<uint16_t>{0, 1, 2}));
  shape.invertWinding();
  EXPECT_EQ(changes, 3);
  shape.setVertexStream(stream({C::XYZ}, {}));
  // The old stream no longer belongs to the shape, so only its replacement adds to the count.
  positions->set(0, 6);
  EXPECT_EQ(changes, 4);
}

TEST(Shapes, ComputeNormalsAndTangents) {
  EngineWorld world;
  auto shape = triangle();
  shape->computeTangentSpace();
  // This winding gives a normal towards negative z, the opposite of the right-hand rule. The
  // tangent follows x because u grows with x.
  EXPECT_EQ(read(*shape, C::NORMAL), (std::vector<double>{0, 0, -1, 0, 0, -1, 0, 0, -1}));
  EXPECT_EQ(read(*shape, C::TANGENT), (std::vector<double>{1, 0, 0, 1, 0, 0, 1, 0, 0}));
  shape->flipNormals().invertWinding();
  EXPECT_EQ(read(*shape, C::NORMAL)[2], 1);
  EXPECT_EQ(shape->indexStream()->data(), (std::vector<uint16_t>{2, 1, 0}));
  // Recomputing from the reversed indices agrees with the flipped normals.
  shape->computeNormals();
  EXPECT_EQ(read(*shape, C::NORMAL)[2], 1);
}

TEST(Shapes, ComputeNormalsOfSomeTriangles) {
  EngineWorld world;
  auto shape = triangle();
  shape->merge(*triangle());
  // Selects the second triangle, vertices 3 to 5, so the normal of vertex 0 stays zero.
  std::vector<uint32_t> second = {1};
  shape->computeNormals(StreamUsage::READ, &second);
  EXPECT_EQ(read(*shape, C::NORMAL)[2], 0);
  EXPECT_EQ(read(*shape, C::NORMAL)[11], -1);
}

TEST(Shapes, KeepTheirBoundsInStep) {
  EngineWorld world;
  Geometry nothing;
  EXPECT_EQ(nothing.boundingSphere().radius, std::numeric_limits<double>::infinity());
  auto shape = triangle();
  // glm takes columns first, so the last four numbers move the shape by 10 along x.
  shape->applyTransform(glm::mat4(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 10, 0, 0, 1));
  EXPECT_EQ(shape->boundingBox().minimum.x, 10);
  EXPECT_EQ(shape->boundingBox().maximum.x, 11);
  shape->getVertexStream()->setVertexProperty(0, 12, &C::XYZ);
  shape->computeNormals();
  EXPECT_EQ(shape->boundingBox().maximum.x, 12);
  Geometry given({triangle()->getVertexStream()}, nullptr, 0, -1, BoundingBox{{-1, -1, -1}, {1, 1, 1}});
  // The radius is half the diagonal of the given box, the root of 1 + 1 + 1, and not derived from
  // the triangle.
  EXPECT_NEAR(given.boundingSphere().radius, std::sqrt(3), 1e-9);
  given.applyTransform(glm::mat4(1), false).computeNormals();
  // The triangle is flat at z = 0, so a maximum of 1 shows that the given box was kept.
  EXPECT_EQ(given.boundingBox().maximum.z, 1);
}

TEST(Shapes, RaysFindTheNearestTriangle) {
  EngineWorld world;
  auto shape = triangle();
  glm::vec3 point;
  glm::vec2 uv;
  EXPECT_EQ(shape->cast({{0.25f, 0.25f, 5}, {0, 0, -1}}, nullptr, &point, &uv), 0);
  EXPECT_EQ(point, glm::vec3(0.25f, 0.25f, 0));
  EXPECT_EQ(uv, glm::vec2(0.25f));
  // This ray runs within the plane of the triangle and counts as a miss.
  EXPECT_EQ(shape->cast({{-1, 0.25f, 0}, {1, 0, 0}}), -1);
  EXPECT_EQ(shape->cast({{2, 2, 5}, {0, 0, -1}}), -1);
  Mesh mesh(shape);
  // A mesh returns the distance, not a triangle number. The point lies exactly on the slanted edge
  // and still hits.
  EXPECT_EQ(mesh.cast({{0.5f, 0.5f, 5}, {0, 0, -1}}), 5);
  // The limit is exclusive: a hit at distance 5 is not nearer than 5.
  EXPECT_EQ(mesh.cast({{0.5f, 0.5f, 5}, {0, 0, -1}}, 5), -1);
  EXPECT_EQ(mesh.cast({{2, 2, 5}, {0, 0, -1}}), -1);
}

TEST(Shapes, MergeWithinWhatIndicesCanName) {
  EngineWorld world;
  auto shape = triangle();
  shape->merge(*triangle());
  EXPECT_EQ(shape->getVertexStream()->numVertices(), 6u);
  EXPECT_EQ(shape->indexStream()->data(), (std::vector<uint16_t>{0, 1, 2, 3, 4, 5}));
  // Indices alone refer to what is there.
  Geometry more({}, IndexStream::fromVector(StreamUsage::READ, std::vector<uint32_t>{0, 65537, 2}));
  // With no vertices of its own, the added geometry's indices are not shifted by 6. In 16 bits
  // 65537 wraps to 1.
  EXPECT_EQ(shape->merge(more).indexStream()->data(), (std::vector<uint16_t>{0, 1, 2, 3, 4, 5, 0, 1, 2}));
  auto large =
      std::make_shared<Geometry>(Geometry::Streams{stream(VertexFormat::standard(), std::vector<float>(65535 * 5))});
  // 65535 vertices plus three are more than 16-bit indices can address.
  EXPECT_THROW(large->merge(*triangle()), std::length_error);
  EXPECT_THROW(large->mergeForBatching(*triangle()), std::length_error);
}

TEST(Shapes, MarkWhatIsDrawnTogether) {
  EngineWorld world;
  Geometry batch;
  auto part = triangle();
  part->computeNormals();  // in a second stream
  for (int id : {0, 1}) batch.mergeForBatching(*part, id);
  EXPECT_EQ(read(batch, C::BATCHING_ID), (std::vector<double>{0, 0, 0, 1, 1, 1}));
  // Index 17 is the z of the last vertex, so normals from the second part arrived too.
  EXPECT_EQ(read(batch, C::NORMAL)[17], -1);
  EXPECT_EQ(batch.indexStream()->data(), (std::vector<uint16_t>{0, 1, 2, 3, 4, 5}));
  // Batching leaves the bounds infinite although the batch now has vertices.
  EXPECT_EQ(batch.boundingSphere().radius, std::numeric_limits<double>::infinity());
}

}  // namespace
}  // namespace karvo
