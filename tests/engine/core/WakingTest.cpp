#include "Fixture.h"
#include "tests/CaseName.h"

using namespace engine;

namespace {
// Records its object's name and the hook, then runs the test's callback.
struct Actor : Component {
    std::function<void(Actor&)> onCreate, onEnable, onDisable, onDestroy;
    void Say(char hook) { CoreTest::heard += object->name + hook + ' '; }
    static void Do(const std::function<void(Actor&)>& what, Actor& self)
    {
        if (what)
            what(self);
    }
    void OnCreate() override { Say('c'), Do(onCreate, *this); }
    void OnEnable() override { Say('e'), Do(onEnable, *this); }
    void OnDisable() override { Say('d'), Do(onDisable, *this); }
    void OnDestroy() override { Say('x'), Do(onDestroy, *this); }
};

using Actors = std::map<std::string, Actor*>;

// A dormant tree a(b(c) d), each with an Actor.
SceneObject& Tree(Actors& actors)
{
    SceneObject& a = SceneObject::MakeDormant("a");
    SceneObject& b = SceneObject::MakeDormant("b", &a);
    SceneObject& c = SceneObject::MakeDormant("c", &b);
    SceneObject& d = SceneObject::MakeDormant("d", &a);
    for (SceneObject* object : {&a, &b, &c, &d})
        actors[object->name] = object->Add<Actor>().Get();
    return a;
}

struct Case {
    const char* what;
    std::function<void(Actors&)> prepare;
    const char* expected;
};

struct Waking : CoreTest, testing::WithParamInterface<Case> {};
}

TEST_P(Waking, WakingObjectsRunHooksInOrder)
{
    Actors actors;
    SceneObject& a = Tree(actors);
    GetParam().prepare(actors);
    EXPECT_EQ(Heard(), "");
    Wake(a);
    EXPECT_EQ(Heard(), GetParam().expected);
    EXPECT_TRUE(errors.empty());
}

INSTANTIATE_TEST_SUITE_P(
    Hooks, Waking,
    testing::Values(Case{"parents first, siblings in order", [](Actors&) {}, "ac ae bc be cc ce dc de "},
                    Case{"disabled components are created too", [](Actors& x) { x["b"]->SetEnabled(false); }, "ac ae bc cc ce dc de "},
                    Case{"an object that deactivates itself keeps its children asleep",
                         [](Actors& x) { x["b"]->onCreate = [](Actor& b) { b.object->SetActive(false); }; }, "ac ae bc dc de "},
                    Case{"a deactivated sibling never wakes",
                         [](Actors& x) { x["b"]->onCreate = [d = x["d"]](Actor&) { d->object->SetActive(false); }; }, "ac ae bc be cc ce "},
                    Case{"an object that replaces itself still wakes",
                         [](Actors& x) {
                             x["b"]->onCreate = [](Actor& b) {
                                 New<SceneObject>("n", b.transform().Parent())->Add<Actor>();
                                 Destroy(b.object);
                             };
                         },
                         "ac ae bc nc ne be cc ce dc de "}, // destroyed objects live until the frame ends
                    Case{"a child that is woken early wakes once",
                         [](Actors& x) {
                             x["d"]->object->SetActive(false);
                             x["a"]->onEnable = [d = x["d"]](Actor&) { d->object->SetActive(true); };
                         },
                         "ac ae dc de bc be cc ce "},
                    Case{"an object moved below an inactive one does not wake",
                         [](Actors& x) {
                             x["b"]->object->SetActive(false);
                             x["a"]->onCreate = [b = x["b"], d = x["d"]](Actor&) { d->transform().SetParent(b->transform()); };
                         },
                         "ac ae "}),
    [](const auto& info) { return CaseName(info.param.what); });

using WakingAndDestroying = CoreTest;

TEST_F(WakingAndDestroying, NewestObjectsAreDestroyedFirst)
{
    Actors actors;
    SceneObject& a = Tree(actors);
    // An object that a hook creates below a dying parent dies with it. A child that outlives its parent was detached before.
    actors["b"]->onDestroy = [](Actor& b) { New<SceneObject>("n", Ref<Transform>(b.transform()))->Add<Actor>(); };
    actors["c"]->object->outlivesParent = true;
    Ref<SceneObject> c = actors["c"]->object;
    Wake(a);
    Heard();
    Destroy(actors["b"]->object);
    Destroy(actors["d"]->object);
    Run();
    EXPECT_EQ(Heard(), "dd bd dx bx nc ne nd nx ");
    EXPECT_TRUE(c && !c->Parent());
    EXPECT_EQ(a.Children().size(), 0u);
}

TEST_F(WakingAndDestroying, ObjectsFromFilesCannotBeDestroyed)
{
    auto shared = New<SceneObject>("Template");
    shared->isFromFile = true;
    Destroy(shared);
    Run();
    EXPECT_TRUE(shared);
    EXPECT_EQ(errors.size(), 1u);
    shared->isFromFile = false;
}

TEST_F(WakingAndDestroying, ReferencesToDestroyedObjectsAreNullButStayDistinct)
{
    auto one = New<SceneObject>("one"), two = New<SceneObject>("two");
    std::set<Ref<SceneObject>> set{one, two, nullptr};
    Destroy(one);
    Destroy(two);
    Run();
    EXPECT_TRUE(one == nullptr && two == nullptr && !one);
    EXPECT_FALSE(one == two);
    EXPECT_EQ(set.size(), 3u);
    EXPECT_THROW(one->name.clear(), Error);
    auto three = New<SceneObject>("three"); // reuses the slot of a destroyed object, whose references must stay null
    EXPECT_FALSE(one);
    EXPECT_GT(three, two);
}

TEST_F(WakingAndDestroying, ChildKeepsWorldPoseUnderNewParent)
{
    auto parent = New<SceneObject>("parent"), child = New<SceneObject>("child");
    parent->transform().SetPosition({1, 2, 3});
    parent->transform().SetEulerAngles({10, 90, 0});
    parent->transform().SetLocalScale(Vector3(2));
    child->transform().SetPosition({4, 5, 6});
    child->transform().SetParent(parent->transform());
    EXPECT_LT(glm::length(child->transform().Position() - Vector3(4, 5, 6)), 1e-5f);
    EXPECT_LT(Angle(child->transform().Rotation(), Quaternion(1, 0, 0, 0)), .05f);
    EXPECT_LT(glm::length(child->transform().WorldScale() - Vector3(1)), 1e-5f);
    parent->transform().SetPosition({2, 2, 3});
    EXPECT_LT(glm::length(child->transform().Position() - Vector3(5, 5, 6)), 1e-5f);
}
