#include "Content.h"
#include "engine/data/Bones.h"
#include "engine/data/Calls.h"
#include "engine/data/Resources.h"
#include "engine/data/Scenes.h"

using namespace engine;

namespace {
enum class Side { One, Two };

class ParlourRules : public Asset {
public:
    int m_Points = 3;
    Ref<ParlourRules> m_Next;
    std::vector<int> m_Stars;
    int m_Loaded = 0;
    void OnLoad() override { ++m_Loaded; }

    CLASS(ParlourRules, Asset, m_Points, m_Next, m_Stars)
};

struct Serve {
    Ref<Transform> from;
    Side side = Side::One;
    CallList onServe;
    RECORD(from, side, onServe)
};

// Expensive to build, like a blob mesh.
class ParlourStatue : public Asset {
public:
    int m_Made = 0;
    void Prepare() override
    {
        ++m_Made;
        for (const double start = Time::Precise(); Time::Precise() - start < .005;)
            ;
    }
    CLASS(ParlourStatue, Asset)
};

class ParlourCorner : public Component {
public:
    Ref<ParlourStatue> m_Statue;
    Ref<SceneObject> m_Later;
    void OnCreate() override { ++lives; }
    void OnDestroy() override { --lives; }
    static inline int lives = 0;
    CLASS(ParlourCorner, Component, m_Statue, m_Later)
};

class ParlourBall : public Component {
public:
    float m_Speed = 1;
    Ref<ParlourBall> m_Twin;
    Ref<Transform> m_Place;
    Ref<ParlourRules> m_Rules;
    std::vector<Serve> m_Serves;
    CallList onHit;
    std::string m_Heard;

    void Say(const std::string& text) { m_Heard += text; }

    CLASS(ParlourBall, Component, m_Speed, m_Twin, m_Place, m_Rules, m_Serves, onHit)
};
}
REGISTER(ParlourRules)
REGISTER(ParlourStatue)
REGISTER(ParlourCorner)
REGISTER(ParlourBall, Say)

class SceneTest : public ContentTest {};

TEST_F(SceneTest, SceneIsBuiltFromTemplatesAndSettings)
{
    Write("settings/Rules/Parlour.yaml", "ParlourRules: { m_Points: 7, m_Next: Rules/Second, m_Stars: [1, 2, 3] }");
    Write("settings/Rules/Second.yaml", "ParlourRules: { m_Next: Rules/Parlour }");
    Write("templates/parlour/Ball.yaml", R"(
tag: Ball
ParlourBall: { m_Speed: 2, m_Place: /Handle, m_Twin: parlour/Big ball }
/Handle: { at: 0 1 0 }
)");
    Write("templates/parlour/Big ball.yaml", R"(
from: parlour/Ball
scale: 2
ParlourBall: { m_Speed: .5 }
)");
    Write("scenes/Parlour_server.yaml", R"(
/Parlour:
  /Ball:
    from: parlour/Big ball
    at: 1 2 3
    ParlourBall:
      m_Rules: Rules/Parlour
      m_Serves: [{ from: /Table/Left, side: Two }, { from: . }]
      onHit: [.Say plop, /Table.SetActive no]
  /Table:
    /Left:
    /Right: { turn: 0 90 0 }
)");
    auto scene = PreparedScene::Read("Parlour_jungle_server");
    ASSERT_TRUE(scene);
    EXPECT_EQ(heard, "");
    EXPECT_FALSE(FindByTag("Ball"));
    scene->Enter();
    Frame::Run();
    EXPECT_EQ(PreparedScene::Current(), "Parlour_jungle_server");

    Ref<ParlourBall> ball = Find<ParlourBall>();
    ASSERT_TRUE(ball);
    EXPECT_EQ(ball->m_Speed, .5f);
    EXPECT_EQ(ball->transform().Position(), Vector3(1, 2, 3));
    EXPECT_EQ(ball->m_Place->Position(), Vector3(1, 4, 3));
    EXPECT_EQ(ball->m_Twin, Resources::Load<ParlourBall>("parlour/Big ball"));
    EXPECT_EQ(ball->m_Rules->m_Points, 7);
    EXPECT_EQ(ball->m_Rules->m_Next->m_Next, ball->m_Rules);
    EXPECT_EQ(ball->m_Rules->m_Loaded, 1);
    ASSERT_EQ(ball->m_Serves.size(), 2u);
    EXPECT_EQ(ball->m_Serves[0].from->object->name, "Left");
    EXPECT_EQ(ball->m_Serves[0].side, Side::Two);
    EXPECT_EQ(ball->m_Serves[1].from.Get(), &ball->transform());
    ball->onHit();
    EXPECT_EQ(ball->m_Heard, "plop");
    EXPECT_FALSE(ball->m_Serves[0].from->object->IsActive());
}

TEST_F(SceneTest, SceneUsesTemplatesOfWorldInItsName)
{
    for (const std::string world : {"jungle", "pirate", "beach"}) {
        Write("themes/" + world + ".yaml", "");
        Write("templates/" + world + "/Tree.yaml", "ParlourBall:\ntag: " + world + "\n");
    }
    Write("templates/garden/Gardener.yaml", "ParlourBall: { m_Twin: world/Tree }\n"); // refers to a tree only by a field
    Write("scenes/Garden_server.yaml", "/Gardener: { from: garden/Gardener }\n/Tree: { from: world/Tree }\n");
    for (const auto& [name, world] : {std::pair("Garden_jungle_server", "jungle"),
                                      {"Garden_pirate_server", "pirate"},
                                      {"Garden_jungle_server", "jungle"},
                                      {"Garden_server", "beach"},
                                      {"Garden_moon_server", "beach"}}) {
        PreparedScene::Read(name)->Enter();
        Frame::Run();
        const auto next = PreparedScene::Read("Garden_pirate_server"); // preparing a scene must not change the current world
        EXPECT_EQ(FindByTag(world)->name, "Tree") << name;
        EXPECT_EQ(Resources::Load<ParlourBall>("garden/Gardener")->m_Twin->object->tag, world) << name;
    }
}

TEST_F(SceneTest, ScenePreparationIsSpreadOverFrames)
{
    for (const char* name : {"Lion", "Bear", "Fox", "Owl"})
        Write(std::string("settings/Statues/") + name + ".yaml", "ParlourStatue:\n");
    Write("templates/parlour/Corner.yaml", "ParlourCorner: { m_Statue: Statues/Owl }\n");
    Write("scenes/Museum.yaml", R"(
/One: { ParlourCorner: { m_Statue: Statues/Lion } }
/Two: { ParlourCorner: { m_Statue: Statues/Bear, m_Later: parlour/Corner } }
/Three: { ParlourCorner: { m_Statue: Statues/Fox } }
)");
    EXPECT_FALSE(PreparedScene::Read("Musem"));
    auto scene = PreparedScene::Read("Museum");
    int frames = 0;
    for (; !scene->IsReady() && frames < 10; ++frames)
        Frame::Run();
    EXPECT_GE(frames, 2); // each statue takes 5 ms: two fit into a frame, or one when the machine is busy
    EXPECT_LE(frames, 4);
    for (const Ref<ParlourStatue>& statue : Resources::LoadAll<ParlourStatue>("Statues"))
        EXPECT_EQ(statue->m_Made, 1) << statue->name;
    EXPECT_EQ(ParlourCorner::lives, 0);
    scene = nullptr; // the prepared scene was never entered, so no component noticed it
    Frame::Run();

    scene = PreparedScene::Read("Museum");
    EXPECT_TRUE(scene->IsReady());
    scene->Enter();
    EXPECT_EQ(ParlourCorner::lives, 0);
    Frame::Run();
    EXPECT_EQ(ParlourCorner::lives, 3);
}

TEST_F(SceneTest, SettingsInheritFromOtherSettings)
{
    Write("settings/Usual.yaml", "ParlourRules: { m_Points: 7, m_Stars: [1, 2] }");
    Write("settings/Own.yaml", "ParlourRules: { from: Usual, m_Stars: [4] }");
    const auto own = Resources::Load<ParlourRules>("Own");
    EXPECT_EQ(own->m_Points, 7);
    EXPECT_EQ(own->m_Stars, std::vector{4});
}

TEST_F(SceneTest, WatchedSettingsReloadWithNextScene)
{
    Write("settings/Tuned.yaml", "ParlourRules: { m_Points: 7, m_Stars: [1, 2] }");
    Write("scenes/Tuned.yaml", "/Top:\n");
    Write("settings/Follower.yaml", "ParlourRules: { from: Tuned, m_Points: 8 }");
    const Ref<ParlourRules> rules = Resources::Load<ParlourRules>("Tuned"), follower = Resources::Load<ParlourRules>("Follower");
    Write("settings/Tuned.yaml", "ParlourRules: { m_Stars: [4] }");
    std::filesystem::last_write_time(folder + "/settings/Tuned.yaml",
                                     std::filesystem::file_time_type::clock::now() + std::chrono::hours(1));
    PreparedScene::Read("Tuned");
    EXPECT_EQ(rules->m_Points, 7);
    const int& held = rules->m_Stars[1];
    Files::reloadsSettings = true;
    PreparedScene::Read("Tuned");
    Files::reloadsSettings = false;
    EXPECT_EQ(held, 2); // a reference into the old list stays valid
    EXPECT_EQ(rules->m_Points, 3);
    EXPECT_EQ(rules->m_Stars, std::vector{4});
    EXPECT_EQ(rules->m_Loaded, 2);
    EXPECT_EQ(follower->m_Stars, std::vector{4}) << "the list must be inherited from the changed settings";
    EXPECT_EQ(follower->m_Points, 8);
    EXPECT_EQ(heard, "");
}

TEST_F(SceneTest, SettingsThatStartFromEachOtherAreReportedOnReload)
{
    Write("scenes/Reload.yaml", "/Top:\n");
    Write("settings/Left.yaml", "ParlourRules: { from: Right }");
    Write("settings/Right.yaml", "ParlourRules: { from: Left }");
    const Ref<ParlourRules> left = Resources::Load<ParlourRules>("Left");
    Write("settings/Left.yaml", "ParlourRules: { from: Right, m_Points: 5 }");
    std::filesystem::last_write_time(folder + "/settings/Left.yaml", std::filesystem::file_time_type::clock::now() + std::chrono::hours(1));
    Files::reloadsSettings = true;
    PreparedScene::Read("Reload");
    Files::reloadsSettings = false;
    EXPECT_EQ(heard, "content/settings/Left.yaml:1: this file and 'Right' start from each other: remove one 'from'\n");
    EXPECT_EQ(left->m_Points, 5);
}

TEST_F(SceneTest, InstallationFilesOverrideContentFiles)
{
    Write("texts/Build.txt", "content");
    Write("texts/Other.txt", "\xEF\xBB\xBFno mark");
    Write("installation/texts/Build.txt", "installation");
    Files::SetInstallation(folder + "/installation");
    EXPECT_EQ(Resources::Load<TextFile>("Build")->text, "installation");
    EXPECT_EQ(Resources::Load<TextFile>("Other")->text, "no mark");
    EXPECT_FALSE(Resources::Load<TextFile>("../texts/Other"));
    Files::SetInstallation("");
}

TEST_F(SceneTest, BundleListsItsFilesAndLoadedOnesOutliveIt)
{
    Write("Bundles/Voices/Hello.txt", "Hello!");
    EXPECT_FALSE(Bundle::Open("Bundles/Voice"));
    std::optional<Bundle> bundle = Bundle::Open("Bundles/Voices");
    ASSERT_TRUE(bundle);
    EXPECT_EQ(bundle->Names(), std::vector<std::string>{"Hello.txt"});
    const Ref<TextFile> hello = bundle->Load<TextFile>("Hello.txt");
    bundle.reset();
    EXPECT_EQ(hello->text, "Hello!");
}

TEST_F(SceneTest, DerivedTemplateChangesObjectsOnBonesWithoutFullPath)
{
    Write("skeletons/doll.yaml", R"(
bones:
  trunk: root 0 1 0 + Doll_Trunk doll_trunk
  arm*: trunk .5 0 0 - Doll_*_Arm doll_arm_*
)");
    Write("templates/Doll.yaml", R"(
skeleton: doll
/Hat: { bone: trunk, at: 0 1 0 }
/Bell: { bone: armL }
)");
    Write("templates/Dressed doll.yaml", R"(
from: Doll
/Hat: { scale: 2 }
/Bell: none
+/Ring: { bone: armR }
)");
    const Ref<SceneObject> doll = Instantiate(Resources::Load<SceneObject>("Dressed doll"));
    EXPECT_EQ(heard, "");
    const Ref<Bones> bones = doll->Get<Bones>();
    ASSERT_TRUE(bones);
    ASSERT_EQ(bones->bones.size(), 3u);
    EXPECT_TRUE(bones->bones[2]->IsBelow(doll->transform())); // the copy has bones of its own
    EXPECT_EQ(bones->Find("trunk")->Find("Hat")->LocalScale(), Vector3(2));
    EXPECT_EQ(bones->Find("trunk")->Find("Hat")->Position(), Vector3(0, 2, 0));
    EXPECT_FALSE(bones->Find("armL")->Find("Bell"));
    EXPECT_EQ(bones->Find("Doll_right_Arm")->Find("Ring")->Position(), Vector3(.5f, 1, 0));
    Destroy(doll);
    Frame::Run();
}

TEST_F(SceneTest, MistakesInSkeletonsAreLoggedWithTheirLine)
{
    Write("skeletons/broken.yaml", R"(bones:
  trunk: root 0 1 0 + Doll_Trunk doll_trunk
  arm*: trunc .5 0 0 - Doll_*_Arm doll_arm_*
  neck: trunk 0 high 0 + Doll_Neck doll_neck
muscles:
  trunk: Hips 1 cube radius .1
  tail: Tail 1 sphere radius .1 0 0 0
teeth: 32
)");
    Resources::Load<Skeleton>("broken");
    const std::string file = "content/skeletons/broken.yaml:";
    EXPECT_EQ(heard, file + "3: expected root, or a bone that is defined above\n" + file +
                         "3: expected root, or a bone that is defined above\n" + file + "4: expected its position: x, y and z\n" + file +
                         "6: expected capsule or sphere\n" + file + "7: there is no bone 'tail'\n" + file +
                         "8: skeletons have no section 'teeth', only bones, skin, ground and muscles\n");
}

// Two paths name the same ball: the later line wins, and nothing is written into the memory of the first list.
TEST_F(SceneTest, LaterValueReplacesEarlierOneForSameObject)
{
    Write("scenes/Twice_server.yaml", R"(
/Hall:
  /Ball: { ParlourBall: { m_Place: /Hall, m_Serves: [{ from: /Hall, onServe: /Ball.Shout }], onHit: [/Ball.Say a, /Ball.Say b] } }
/Hall/Ball:
  ParlourBall:
    m_Place: ~
    m_Serves: [{ side: Two }, { from: /Hall }, { from: /Hall, onServe: /Ball.Say d }]
    onHit: [/Ball.Say c]
)");
    PreparedScene::Read("Twice_server")->Enter();
    Frame::Run();
    const Ref<ParlourBall> ball = Find<ParlourBall>();
    EXPECT_FALSE(ball->m_Place);
    ASSERT_EQ(ball->m_Serves.size(), 3u);
    EXPECT_FALSE(ball->m_Serves[0].from);
    EXPECT_EQ(ball->m_Serves[2].from, ball->transform().Parent());
    ball->onHit();
    ball->m_Serves[2].onServe();
    EXPECT_EQ(ball->m_Heard, "cd");
    EXPECT_EQ(heard, "");
}
