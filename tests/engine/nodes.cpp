/*
 * Builds small scene trees and checks what the nodes, transforms, animations and cameras make of
 * them. Tests that touch nodes first open an EngineWorld, or a DrawnWorld where a frame is drawn;
 * the pure transform and timeline tests need neither. A test changes a parent, a visibility or a
 * translation, or advances the world's clock and renders, and then reads computed values, events
 * noted by hooks, or triangle counts. The ClassicNodes tests switch simpleTransform off after
 * their world is up and before they make the nodes concerned.
 */
#include <glm/ext/matrix_transform.hpp>
#include <numbers>

#include "engine/graphics/Sprite2D.h"
#include "engine/scene/Animation.h"
#include "engine/scene/Transform3D.h"
#include "tests/engine/World.h"

namespace karvo {
namespace {

using Names = std::vector<std::string>;

// The number comes from one count shared by groups and meshes, not from one per type, so the third
// node is Mesh_3 and not Mesh_2. The count has to stand at its beginning when the world is made,
// or the names would depend on the tests that ran before.
TEST(Nodes, AreNamedInTheOrderOfTheirMaking) {
  EngineWorld world;
  Mesh first;
  Group second;
  Mesh third;
  EXPECT_EQ(first.name() + second.name() + third.name(), "Mesh_1Group_2Mesh_3");
}

TEST(Nodes, MovingTellsThoseItLeavesAndThenThoseItJoins) {
  EngineWorld world;
  auto root = std::make_shared<Group>(), a = std::make_shared<Group>(), b = std::make_shared<Group>();
  auto node = std::make_shared<Group>(), leaf = std::make_shared<Group>();
  root->setName("root"), a->setName("a"), b->setName("b"), node->setName("node"), leaf->setName("leaf");
  root->addChild(a).addChild(b);
  node->addChild(leaf);
  a->addChild(node);
  // Counts all levels: a, b, node and leaf.
  EXPECT_EQ(root->numDescendants(), 4u);

  Names heard;
  std::vector<Handle> hooks;
  auto note = [&](const char* what) {
    // The text pointer is captured by value because the parameter ends with the call of note(),
    // while the hook is called much later.
    return [&heard, what](AbstractSceneNode& x, AbstractSceneNode& y) {
      heard.push_back(x.name() + " " + what + " " + y.name());
    };
  };
  hooks.push_back(node->removed().add(note("leaves")));
  hooks.push_back(node->added().add(note("joins")));
  hooks.push_back(leaf->added().add(note("joins")));
  // Listening on root as well shows that the events climb. Each is heard twice, at the parent and
  // at root, with the same two arguments: root too hears "a lost node", which names the direct
  // parent and not the listener.
  for (auto* group : {a.get(), b.get(), root.get()}) {
    hooks.push_back(group->descendantRemoved().add(note("lost")));
    hooks.push_back(group->descendantAdded().add(note("got")));
  }
  // No removal is needed first: joining b takes the node out of a. The old side is told before the
  // new one, and within the moved branch the leaf hears of b before the node itself does, though
  // its own parent has not changed.
  b->addChild(node);
  EXPECT_EQ(heard, (Names{"node leaves a", "a lost node", "a lost node", "leaf joins b", "node joins b", "b got node",
                          "b got node"}));
  EXPECT_EQ(root->numDescendants(), 4u);
  EXPECT_EQ(a->numDescendants(), 0u);
  // A branch that is cut off has its top node as root, so the leaf now finds b.
  root->removeChild(b);
  EXPECT_EQ(&leaf->root(), b.get());
}

TEST(Nodes, GroupsKeepTheirOrder) {
  EngineWorld world;
  auto group = std::make_shared<Group>();
  auto a = std::make_shared<Group>(), b = std::make_shared<Group>(), c = std::make_shared<Group>();
  // Inserting at 0 pushes the others back, which gives c, a, b.
  group->addChild(a).addChild(b).addChildAt(c, 0);
  EXPECT_EQ(group->children(), (std::vector<NodePtr>{c, a, b}));
  a->addChild(std::make_shared<Group>());
  // Children are direct ones here. A grandchild has the index -1 and cannot be removed through its
  // grandparent, and index 3, one past the last of three, gives null instead of throwing.
  EXPECT_EQ(group->getChildIndex(a->getChildAt(0).get()), -1);
  EXPECT_EQ(group->getChildAt(3), nullptr);
  EXPECT_THROW(group->removeChild(a->getChildAt(0)), std::invalid_argument);
  a->setName("tank");
  b->setName("tank");
  a->getChildAt(0)->setName("turret");
  // A name can match several children, and they come in child order. A slash goes down one level;
  // a bare "turret" is not looked for below the children, and an empty path finds nothing.
  EXPECT_EQ(group->get("tank"), (std::vector<NodePtr>{a, b}));
  EXPECT_EQ(group->get("tank/turret"), (std::vector<NodePtr>{a->getChildAt(0)}));
  EXPECT_TRUE(group->get("turret").empty() && group->get("").empty());
  // The unnamed scene ends in a running number, so its text is cut after the 13 characters of
  // "[Scene Scene_".
  EXPECT_EQ(a->toString() + Scene().toString().substr(0, 13), "[Group tank][Scene Scene_");
  EXPECT_THROW(group->addChild(nullptr), std::invalid_argument);
  // The group is already the parent of a, so this would close a ring in which walks up or down the
  // tree have no end.
  EXPECT_THROW(a->addChild(group), std::logic_error);
  auto scene = std::make_shared<Scene>();
  EXPECT_THROW(group->addChild(scene), std::logic_error);
}

TEST(Nodes, AreOnlyVisibleWithAllAbove) {
  EngineWorld world;
  auto top = std::make_shared<Group>(), middle = std::make_shared<Group>();
  auto sprite = std::make_shared<Sprite2D>(0, 0, 10, 10);
  top->addChild(middle);
  middle->addChild(sprite);
  top->setVisible(false);
  EXPECT_FALSE(sprite->computedVisibility());
  // While something above is hidden the rectangle has no width, but a width set meanwhile is kept
  // and shows as soon as the top is visible again.
  EXPECT_EQ(sprite->rectangle().width, 0);
  sprite->setWidth(20);
  top->setVisible(true);
  EXPECT_EQ(sprite->rectangle().width, 20);
}

TEST(Nodes, CopiesShareShapesButNotMaterials) {
  EngineWorld world;
  // A material of its own, with just the effect taken from the default one, keeps the layer set
  // below away from the default material.
  auto mesh = makeQuad(std::make_shared<Material>(Mesh::defaultMaterial()->effect()), 1);
  mesh->material()->setProperty(Property::layer, 5);
  auto group = std::make_shared<Group>();
  group->setName("tank");
  group->addChild(mesh);
  mesh->addController(std::make_shared<AnimationController>(std::vector<std::shared_ptr<Timeline>>{}));
  auto copy = std::static_pointer_cast<Group>(group->clone());
  auto second = std::static_pointer_cast<Mesh>(copy->getChildAt(0));
  EXPECT_EQ(copy->name(), "tank");
  EXPECT_EQ(second->geometry(), mesh->geometry());
  EXPECT_EQ(second->material()->effect(), mesh->material()->effect());
  EXPECT_EQ(second->numControllers(), 1u);
  // Without a callback a clone gets its own copy of each controller; were it shared, playing one
  // node would move the other.
  EXPECT_NE(second->getController(0), mesh->getController(0));
  // The callback is asked what to do with a controller: Ignore leaves it out of the copy, and
  // Reassign puts the very same object into it.
  auto copyWith = [&](ControllerAction action) { return mesh->clone([&](auto&) { return action; }); };
  EXPECT_EQ(copyWith(ControllerAction::Ignore)->numControllers(), 0u);
  EXPECT_EQ(copyWith(ControllerAction::Reassign)->getController(0), mesh->getController(0));
  // Changing the copy to 15 must leave the 5 of the original, which proves that the two materials
  // hold separate properties.
  second->material()->setProperty(Property::layer, 15);
  EXPECT_EQ(mesh->material()->getProperty(Property::layer)->code(), 5u);
}

TEST(Nodes, WorldMatricesReachVisibleDescendants) {
  EngineWorld world;
  auto group = std::make_shared<Group>(), inner = std::make_shared<Group>();
  auto mesh = std::make_shared<Mesh>(), hidden = std::make_shared<Mesh>();
  group->addChild(inner).addChild(hidden);
  inner->addChild(mesh);
  hidden->setVisible(false);
  inner->setTranslation(1, 0, 0);
  mesh->setTranslation(0, 2, 0);
  // The shifts add up on the way down: 3 along Z from here, 1 along X from inner and 2 along Y
  // from the mesh. The group itself still reads as identity, and the hidden mesh is passed over
  // and keeps its old matrix.
  SceneNodeUtils::setLocalToWorld(group.get(), glm::translate(glm::mat4(1), {0, 0, 3}));
  EXPECT_EQ(mesh->localToWorld(glm::vec3(0)), glm::vec3(1, 2, 3));
  EXPECT_EQ(group->getLocalToWorldTransform(), glm::mat4(1));
  EXPECT_EQ(hidden->getLocalToWorldTransform(), glm::mat4(1));
}

// Allows 1e-5 per component, since rotations and inverses in float seldom hit round numbers.
void near(const glm::vec3& a, const glm::vec3& b) {
  for (int i = 0; i < 3; ++i) EXPECT_NEAR(a[i], b[i], 1e-5);
}

TEST(Scenes, TellOfEachFrameAndItsTime) {
  DrawnWorld world;
  auto scene = std::make_shared<Scene>(std::vector<NodePtr>{makeQuad(), std::make_shared<Camera>()});
  std::string heard;
  double time = 0;
  auto note = [&](const char* what) {
    return [&heard, &time, what](Scene&, Viewport&, Image*, double seconds) {
      heard += what;
      time = seconds;
    };
  };
  Handle hooks[] = {scene->enterFrame.add(note("enter ")), scene->renderingBegin.add(note("begin ")),
                    scene->renderingEnd.add(note("end ")), scene->exitFrame.add(note("exit "))};
  // Renders one frame after the given pause and returns the seconds told by the last event. What
  // was heard is cleared first, so it covers this frame alone.
  auto after = [&](int milliseconds) {
    world.clock->advance(milliseconds);
    heard.clear();
    scene->render(*world.viewport);
    return time;
  };
  // The frame time is kept between 1/60 and 0.25 seconds: 2000 ms become 0.25, 100 ms pass as they
  // are, and 5 ms are raised to 1/60.
  EXPECT_EQ(after(2000), 0.25);
  EXPECT_EQ(after(100), 0.1);
  EXPECT_EQ(after(5), 1.0 / 60);
  EXPECT_EQ(heard, "enter begin end exit ");
  EXPECT_EQ(scene->numTriangles(), 2u);
  // With a hidden viewport the frame is entered and left but not rendered. The triangle count
  // therefore stays at the 2 of the last picture, although the quad is gone.
  world.viewport->setVisible(false);
  scene->removeChildAt(0);
  after(5);
  EXPECT_EQ(heard, "enter exit ");
  EXPECT_EQ(scene->numTriangles(), 2u);

  // A flash is counted down to nothing.
  scene->setBoomTime(1);
  // Begins above the first value that can be read, so the strict comparison also holds in the
  // first round.
  double last = 2;
  int steps = 0;
  for (; scene->boomTime() > 0; ++steps) {
    after(100);
    const double now = scene->properties().getProperty(Property::boomTime)->number();
    EXPECT_LT(now, last);
    last = now;
  }
  // One second in steps of 0.1 makes about 10 rounds; adding up fractions may cost or save one.
  // The last value must be exactly 0, not slightly below it.
  EXPECT_NEAR(steps, 10, 1);
  EXPECT_EQ(last, 0);
}

// Without simpleTransform.
TEST(ClassicNodes, FollowTheirParents) {
  EngineWorld world;
  engineSettings().simpleTransform = false;
  auto group = std::make_shared<Group>(), inner = std::make_shared<Group>();
  auto mesh = std::make_shared<Mesh>();
  group->addChild(inner);
  inner->addChild(mesh);
  int changes = 0;
  // The matrix handed over has to be the one the node returns at that moment, so a listener may
  // read either.
  auto hook = mesh->localToWorldTransformChanged().add([&](AbstractSceneNode&, const glm::mat4& now) {
    ++changes;
    EXPECT_EQ(now, mesh->getLocalToWorldTransform());
  });
  inner->setTranslationX(1);
  mesh->setTranslationY(2);
  // Without a parent the world matrix is also the local one, so the group takes the 3 as its own
  // translation.
  SceneNodeUtils::setLocalToWorld(group.get(), glm::translate(glm::mat4(1), {0, 0, 3}));
  EXPECT_EQ(group->translationZ(), 3);
  near(mesh->localToWorld(glm::vec3(0)), {1, 2, 3});
  near(mesh->worldToLocal({1, 2, 3}), {0, 0, 0});
  // Three moves, one of the mesh and two above it, end in one event, not three.
  EXPECT_EQ(changes, 1);
  inner->removeChild(mesh);
  // Freed from its parents the mesh falls back to its own translation of 2 along Y, and that
  // counts as the second change.
  near(mesh->localToWorld(glm::vec3(0)), {0, 2, 0});
  EXPECT_EQ(changes, 2);
}

TEST(ClassicNodes, AreHiddenWhereTheCameraDoesNotLook) {
  DrawnWorld simple;
  auto always = makeQuad();
  // With simpleTransform on, a request for culling is not taken up: the mode stays 0 and the mesh
  // counts as inside.
  always->setFrustumCulling(1);
  EXPECT_EQ(always->frustumCulling(), 0u);
  EXPECT_TRUE(always->insideFrustum() && !always->visibilityController());

  engineSettings().simpleTransform = false;
  auto scene = std::make_shared<Scene>();
  auto camera = std::make_shared<Camera>(1.0, 1, 100);
  auto group = std::make_shared<Group>();
  auto mesh = makeQuad();
  scene->addChild(camera).addChild(group);
  group->addChild(mesh);
  // Renders and checks that the visibility the mesh reports agrees with whether anything was
  // drawn.
  auto triangles = [&] {
    scene->render(*simple.viewport);
    EXPECT_EQ(mesh->computedVisibility(), scene->numTriangles() > 0);
    return scene->numTriangles();
  };
  EXPECT_EQ(triangles(), 2u);
  group->setTranslationX(50);
  // The answer is right straight after the move, before another frame has been rendered.
  EXPECT_FALSE(mesh->insideFrustum());
  EXPECT_EQ(triangles(), 0u);
  // Following the mesh by the same 50 brings it back, so a move of the camera has to renew the
  // test just as a move of the mesh does.
  camera->setTranslationX(50);
  EXPECT_EQ(triangles(), 2u);
  camera->setTranslationX(0);
  EXPECT_EQ(triangles(), 0u);
  mesh->setFrustumCulling(0);
  EXPECT_EQ(triangles(), 2u);
  mesh->setFrustumCulling(1);
  EXPECT_FALSE(mesh->computedVisibility());
  group->removeChild(mesh);
  // Outside the scene there is no camera to be out of sight of, so the mesh counts as visible
  // again.
  EXPECT_TRUE(mesh->computedVisibility());
}

TEST(Transform, BuildsItsMatrixWhenItIsRead) {
  Transform3D transform;
  transform.setHasChanged(false);
  transform.setTo(1, 2, 3);
  // Setters just mark the matrix as outdated, and reading it builds it and clears that mark. The
  // changed flag is separate: it stays until setHasChanged(false).
  EXPECT_TRUE(transform.hasChanged() && transform.matrixInvalidate());
  near(glm::vec3(transform.matrix4x4()[3]), {1, 2, 3});
  EXPECT_TRUE(transform.hasChanged() && !transform.matrixInvalidate());

  transform.append(glm::translate(glm::mat4(1), {10, 0, 0}));
  near(glm::vec3(transform.matrix4x4()[3]), {11, 2, 3});
  transform.setX(5);  // what was appended is gone
  near(glm::vec3(transform.matrix4x4()[3]), {5, 2, 3});

  transform.identity();
  // The direction is the Z axis after rotation; a quarter turn about Y lays it on X.
  transform.setRotateY(std::numbers::pi_v<float> / 2);
  near(transform.direction3D(), {1, 0, 0});
  transform.matrix3D()[3].x = 7;
  near(glm::vec3(transform.matrix4x4()[3]), {7, 0, 0});
  // Lays the unit along Z onto the given stretch: the point at Z 1 lands on position plus
  // direction times length, (0, 1, 0) + 3 * (1, 0, 0).
  transform.formPositionDirectionLength({0, 1, 0}, {1, 0, 0}, 3);
  near(glm::vec3(transform.matrix4x4() * glm::vec4(0, 0, 1, 1)), {3, 1, 0});
}

TEST(Transform, TakesAMatrixApart) {
  for (auto& angles :
       {glm::vec3(0.1f, 0.3f, -0.7f), glm::vec3(-2, 1, 3), glm::vec3(0.4f, std::numbers::pi_v<float> / 2, 0)}) {
    // Angles are not compared, since several sets can mean the same rotation; in the last case,
    // with Y at a quarter turn, X and Z even turn about one axis. What counts is that the parts
    // give the same matrix again.
    auto matrix = composeMatrix({4, 0, -2}, angles, {2, 2, 3});
    Transform3D transform;
    transform.copyFormMatrix3D(matrix);
    near({transform.scaleX(), transform.scaleY(), transform.scaleZ()}, {2, 2, 3});
    // Forces a rebuild from the parts; otherwise the copied matrix itself might come back and
    // prove nothing.
    transform.setMatrixInvalidate(true);
    for (int i = 0; i < 4; ++i) near(glm::vec3(transform.matrix4x4()[i]), glm::vec3(matrix[i]));
  }
}

TEST(Animation, PlaysWhileItsNodeIsInAScene) {
  EngineWorld world;
  auto scene = std::make_shared<Scene>();
  Viewport viewport;
  auto sprite = std::make_shared<Sprite2D>(0, 0, 10, 10, nullptr, true);
  std::vector<std::shared_ptr<Timeline>> timelines = {
      std::make_shared<ScalarTimeline>("alpha", std::vector<double>{0, 100, 600}, std::vector<double>{1, 1, 0}),
      std::make_shared<BoolenTimeline>("visible", 600, std::vector<bool>{true, false})};
  auto animation = std::make_shared<AnimationController>(timelines);
  int stopped = 0;
  auto hook = animation->stopped.add([&](AnimationController&) { ++stopped; });
  sprite->addController(animation);
  scene->addChild(sprite);
  animation->seek(0).play();
  auto after = [&](int milliseconds) {
    world.clock->advance(milliseconds);
    scene->render(viewport);
    return sprite->alpha();
  };
  EXPECT_EQ(after(100), 1);
  // At 350 ms, half of the way from 100 to 600 has passed, and so alpha is halfway from 1 to 0.
  EXPECT_NEAR(after(250), 0.5, 1e-6);
  EXPECT_TRUE(sprite->visible());
  EXPECT_EQ(after(400), 0);
  EXPECT_FALSE(sprite->visible());
  after(1000);
  // Another second after the end must not report the stop again.
  EXPECT_EQ(stopped, 1);
  EXPECT_THROW(ScalarTimeline("colour", {0}, {0}), std::invalid_argument);
}

TEST(Animation, StepsOfABooleanTimeline) {
  BoolenTimeline steps("visible", 100, {true, false, true});
  EXPECT_EQ(steps.duration(), 200);
  // Each value holds for 100 ms and a border belongs to the next one, so 99 is still true and 100
  // false. Beyond the end the last value stays; before the start the answer is false, whatever the
  // first value is.
  for (auto [time, value] :
       {std::pair(0, true), {99, true}, {100, false}, {199, false}, {200, true}, {900, true}, {-50, false}}) {
    EXPECT_EQ(steps.valueAt(time), value) << time;
  }
  // With an interval of 0 no time leads past the first value.
  EXPECT_TRUE(BoolenTimeline("visible", 0, {true, false}).valueAt(500));
}

TEST(Cameras, TheLatestOneLooks) {
  EngineWorld world;
  auto scene = std::make_shared<Scene>();
  scene->properties().setProperty(Property::viewportWidth, 200);
  scene->properties().setProperty(Property::viewportHeight, 100);
  auto first = std::make_shared<Camera>(std::numbers::pi / 2, 1, 100), second = std::make_shared<Camera>();
  SceneNodeUtils::setLocalToWorld(first.get(), lookAtMatrix({0, 0, -10}, {0, 0, 0}));
  scene->addChild(first);
  // The origin lies straight ahead and falls on the middle of 200 by 100. The depth is compared
  // with itself, as just x and y matter here.
  near(first->project({0, 0, 0}), {100, 50, first->project({0, 0, 0}).z});
  // With an opening of 90 degrees, 10 units to the side at a distance of 10 reach the edge of the
  // half height, which is 50 pixels: x becomes 100 + 50 and y 50 - 50.
  near(first->project({10, 10, 0}), {150, 0, first->project({10, 10, 0}).z});  // x to the right, y up
  EXPECT_LT(first->project({0, 0, -20}).z, 0);
  // The planes face inwards: a point in view lies on the positive side of each.
  for (auto& plane : first->frustum()) EXPECT_GT(glm::dot(plane, glm::vec4(0, 0, 0, 1)), 0);

  scene->addChild(second);
  // A camera that joins takes over and switches the earlier one off, and enabling one later does
  // the same to its rival.
  EXPECT_EQ(scene->activeCamera(), second);
  EXPECT_FALSE(first->enabled());
  first->setEnabled(true);
  EXPECT_EQ(scene->activeCamera(), first);
  EXPECT_FALSE(second->enabled());
  EXPECT_THROW(second->addController(first->getController(0)), std::logic_error);
  EXPECT_EQ(scene->bindings().getProperty(Property::cameraFov)->number(), std::numbers::pi / 2);
  scene->removeChild(first);
  // Taking the active camera away promotes no other: the scene still names it, the second stays
  // off, and the field of view is no longer bound.
  EXPECT_EQ(scene->activeCamera(), first);
  EXPECT_FALSE(second->enabled() || scene->bindings().propertyExists(Property::cameraFov));
}

}  // namespace
}  // namespace karvo
