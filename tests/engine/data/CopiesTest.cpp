#include "Content.h"
#include "engine/data/Calls.h"
#include "engine/data/Resources.h"
#include "engine/data/Scenes.h"

using namespace engine;

namespace {
struct Level {
    int Duration = 30;
    Ref<SceneObject> Arena;
    RECORD(Duration, Arena)
};

class Limb : public Component {
public:
    float m_Strength = 1;
    Ref<Limb> m_Other;
    std::vector<Ref<Transform>> m_Places;
    std::vector<Level> m_Levels;
    Shared<Level> m_Queued, m_Same;
    CallList onTouch;
    int m_Touches = 0; // not in the field list

    void Touch() { ++m_Touches; }
    void OnCreate() override { created += object->name + " "; }

    static inline std::string created;

    CLASS(Limb, Component, m_Strength, m_Other, m_Places, m_Levels, m_Queued, m_Same, onTouch)
};

class LimbSettings : public Asset {
public:
    Ref<LimbSettings> m_Base;
    std::vector<Level> m_Levels;
    CLASS(LimbSettings, Asset, m_Base, m_Levels)
};
}
REGISTER(Limb, Touch)
REGISTER(LimbSettings)

class CopiesTest : public ContentTest {};

TEST_F(CopiesTest, CopiedObjectsReferToEachOtherNotToOriginals)
{
    const Ref<SceneObject> ape = New<SceneObject>("Ape"), ground = New<SceneObject>("Ground");
    const Ref<SceneObject> arm = New<SceneObject>("Arm", ape->transform()), tail = New<SceneObject>("Tail", ape->transform());
    const Ref<Limb> left = arm->Add<Limb>(), right = arm->Add<Limb>();
    tail->SetActive(false);
    tail->tag = "Tail";
    tail->layer = Layer("Wall");
    arm->transform().SetLocalPosition({1, 2, 3});
    left->m_Other = right;
    right->m_Other = left;
    left->m_Places = {tail->transform(), ground->transform(), nullptr};
    left->m_Levels = {{5, ape}, {6, ground}};
    left->m_Queued = left->m_Same = Shared<Level>::Make(Level{7, arm});
    left->m_Strength = .5f;
    left->m_Touches = 3;
    right->SetEnabled(false);

    Limb::created.clear();
    const Ref<SceneObject> copy = Instantiate(ape, Vector3(0, 5, 0), Quaternion(1, 0, 0, 0), ground->transform());
    EXPECT_EQ(Limb::created, "Arm Arm ");
    EXPECT_EQ(copy->name, "Ape");
    EXPECT_EQ(copy->Parent(), ground.Get());
    const Ref<SceneObject> newArm = copy->transform().Child(0)->object, newTail = copy->transform().Child(1)->object;
    const std::vector<Ref<Limb>> limbs = newArm->GetAll<Limb>();
    ASSERT_EQ(limbs.size(), 2u);
    EXPECT_EQ(newArm->transform().Position(), Vector3(1, 7, 3));
    EXPECT_EQ(limbs[0]->m_Other, limbs[1]);
    EXPECT_EQ(limbs[1]->m_Other, limbs[0]);
    EXPECT_EQ(limbs[0]->m_Places, (std::vector<Ref<Transform>>{newTail->transform(), ground->transform(), nullptr}));
    ASSERT_EQ(limbs[0]->m_Levels.size(), 2u);
    EXPECT_EQ(limbs[0]->m_Levels[0].Arena, copy);
    EXPECT_EQ(limbs[0]->m_Levels[1].Arena, ground);
    EXPECT_NE(limbs[0]->m_Queued, left->m_Queued);
    EXPECT_EQ(limbs[0]->m_Queued, limbs[0]->m_Same);
    EXPECT_EQ(limbs[0]->m_Queued->Arena, newArm);
    EXPECT_EQ(limbs[0]->m_Queued->Duration, 7);
    EXPECT_EQ(limbs[0]->m_Strength, .5f);
    EXPECT_EQ(limbs[0]->m_Touches, 0);
    EXPECT_FALSE(limbs[1]->IsEnabled());
    EXPECT_FALSE(newTail->OwnActive());
    EXPECT_EQ(newTail->tag, "Tail");
    EXPECT_EQ(newTail->layer, Layer("Wall"));
}

TEST_F(CopiesTest, CopiedAssetHasOwnRecordsButSameReferences)
{
    const Ref<LimbSettings> base = New<LimbSettings>(), settings = New<LimbSettings>();
    settings->m_Base = base;
    settings->m_Levels = {{5}};
    const Ref<LimbSettings> copy = Copy(settings);
    copy->m_Levels[0].Duration = 6;
    EXPECT_EQ(copy->m_Base, base);
    EXPECT_EQ(settings->m_Levels[0].Duration, 5);
    for (const Ref<LimbSettings>& made : {base, settings, copy})
        Destroy(made);
}

TEST_F(CopiesTest, TemplateCannotBeDestroyedButItsCopyCan)
{
    Write("templates/copies/Club.yaml", "/Handle: { Limb: }\n");
    const Ref<SceneObject> club = Resources::Load<SceneObject>("copies/Club");
    Destroy(club);
    Frame::Run();
    ASSERT_TRUE(club);
    EXPECT_NE(heard.find("is shared"), heard.npos);
    const Ref<SceneObject> copy = Instantiate(club);
    Destroy(copy);
    Frame::Run();
    EXPECT_FALSE(copy);
}

// A template based on a template, in a scene based on a scene. Each file changes, adds or removes something.
TEST_F(CopiesTest, TemplatesAndScenesChangeWhatTheyInherit)
{
    Write("templates/change/Ape.yaml", R"(
tag: Ape
Limb: { m_Strength: 1, m_Levels: [{ Duration: 1 }, { Duration: 2 }], onTouch: .Touch }
Limb.tail: { m_Strength: 9 }
/Body:
  /Arm: { Limb: { m_Strength: 2, m_Other: /Ape.tail } }
  /Leg:
)");
    Write("templates/change/Player.yaml", R"(
from: change/Ape
Limb: { m_Levels: [{ Duration: 3 }] }
+Limb.hat: { m_Other: /Arm }
/Body/Leg: none
/Body:
  /Arm: { at: 1 0 0 }
  +/Bag: { Limb: }
)");
    Write("scenes/Change_server.yaml", R"(
/Room:
  /Players:
    /One: { from: change/Player, Limb: { m_Strength: 4 }, /Body/Bag: none }
    /Two: { from: change/Player, Limb.tail: none }
)");
    Write("scenes/Change_pirate_server.yaml", R"(
from: Change_server
/Room:
  /Players/Two: none
  /Players: { +/Three: { from: change/Ape } }
  /Players/One: { /Arm: { Limb: { m_Strength: 5 } } }
)");
    const auto describe = [](const char* scene) {
        PreparedScene::Read(scene)->Enter();
        Frame::Run();
        std::string text;
        SceneRoots()[0]->Walk(true, [&](SceneObject& at) {
            text += at.name + (at.tag.empty() ? "" : "#" + at.tag);
            for (const Ref<Limb>& limb : at.GetAll<Limb>()) {
                text += " " + std::string(limb->label ? limb->label : "") + ToText(limb->m_Strength);
                for (const Level& level : limb->m_Levels)
                    text += "," + ToText(float(level.Duration));
                if (limb->m_Other)
                    text += ">" + limb->m_Other->object->name + (limb->m_Other->transform().Root()->object == SceneRoots()[0] ? "" : "!");
            }
            text += "; ";
            return true;
        });
        return text;
    };
    EXPECT_EQ(describe("Change_jungle_server"),
              "Room; Players; One#Ape 4,3 tail9 hat1>Arm; Body; Arm 2>One; Two#Ape 1,3 hat1>Arm; Body; Arm 2; Bag 1; ");
    EXPECT_EQ(describe("Change_pirate_server"), "Room; Players; One#Ape 4,3 tail9 hat1>Arm; Body; Arm 5>One; "
                                                "Three#Ape 1,1,2 tail9; Body; Arm 2>Three; Leg; ");
    EXPECT_EQ(heard, "");
    const Ref<Limb> limb = Find<Limb>();
    limb->onTouch();
    EXPECT_EQ(limb->m_Touches, 1);
}

// Templates that refer to each other, as those of players, broken pieces and shadows do.
TEST_F(CopiesTest, TemplatesCanReferToEachOther)
{
    Write("templates/circle/Nut.yaml", "Limb: { m_Other: circle/Broken nut }\n");
    Write("templates/circle/Broken nut.yaml", "from: circle/Nut\n+/Half: { Limb: { m_Other: circle/Nut } }\n");
    Write("templates/circle/Itself.yaml", "from: circle/Itself\n");
    const Ref<Limb> broken = Resources::Load<Limb>("circle/Broken nut"), nut = Resources::Load<Limb>("circle/Nut");
    EXPECT_EQ(nut->m_Other, broken);
    EXPECT_EQ(broken->m_Other, broken);
    EXPECT_EQ(broken->transform().Child(0)->object->Get<Limb>()->m_Other, nut);
    EXPECT_EQ(heard, "");
    Resources::Load<SceneObject>("circle/Itself");
    EXPECT_EQ(heard, "content/templates/circle/Itself.yaml:1: 'circle/Itself' starts from itself\n");
}
