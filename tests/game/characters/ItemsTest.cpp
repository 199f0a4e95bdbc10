#include "engine/animation/Animator.h"
#include "engine/data/Mesh.h"
#include "engine/ui/Controls.h"
#include "game/characters/AvatarItemAttacher.h"
#include "game/characters/ItemsAttachers.h"
#include "game/characters/PlayerAvatar.h"
#include "game/characters/PlayerRenderers.h"
#include "tests/game/framework/PlayersTest.h"
#include "tests/game/level/WrittenTest.h"

namespace {
// An ape with three bones, at half its usual size.
struct ItemsTest : GameTest {
    Ref<SceneObject> ape = New<SceneObject>("Ape"), head = New<SceneObject>("b_head", ape->transform()),
                     hand = New<SceneObject>("Paw", head->transform());
    Ref<SceneObject> thing = New<SceneObject>("Thing");
    Ref<SphereCollider> collider = thing->Add<SphereCollider>();
    Ref<RigidBody> body = thing->Add<RigidBody>();
    Ref<AvatarItemAttacher> attacher = thing->Add<AvatarItemAttacher>();

    ItemsTest() { ape->transform().SetLocalScale(Vector3(.5f)); }
};
}

TEST_F(ItemsTest, AttachedItemFollowsBone)
{
    attacher->AttachConfig.SkeletonBone = AvatarSkeletonInfo::SkeletonBones::HAND_L;
    attacher->AttachToAvatar(*ape);
    EXPECT_TRUE(Logged("Cannot find bone HAND_L"));
    EXPECT_FALSE(thing->Parent());
    EXPECT_FALSE(body->kinematic);

    attacher->AttachConfig.BoneName = "Paw";
    attacher->AttachConfig.IgnoreBoneTransformValues = true;
    attacher->AttachConfig.PositionOffset = {0, 2, 0};
    attacher->AttachConfig.ScaleModifier = 2;
    attacher->AttachToAvatar(*ape);
    EXPECT_EQ(thing->Parent(), hand.Get());
    EXPECT_NEAR(thing->transform().WorldScale().x, 2, .001f);
    EXPECT_NEAR(thing->transform().Position().y, 1, .001f);
    EXPECT_TRUE(body->kinematic);
    RunSeconds(.5);
    EXPECT_NEAR(thing->transform().Position().y, 1, .001f);

    attacher->Detach();
    EXPECT_FALSE(body->kinematic);
    RunSeconds(.5);
    EXPECT_LT(thing->transform().Position().y, 0);

    attacher->AttachToParent();
    EXPECT_FALSE(thing->Parent()) << "an item without a parent must stay detached";
    thing->transform().SetParent(ape->transform());
    attacher->AttachToParent();
    EXPECT_EQ(thing->Parent(), hand.Get());
}

TEST_F(ItemsTest, ReattachedItemKeepsItsOffset)
{
    attacher->AttachConfig.boneTransform = head;
    thing->transform().SetLocalPosition({0, .25f, 0});
    for (int time = 0; time < 2; ++time) {
        attacher->AttachToAvatar(*ape);
        EXPECT_EQ(thing->transform().LocalPosition(), Vector3(0, .25f, 0));
        attacher->Detach();
        RunSeconds(.5); // the item falls
    }
}

TEST_F(ItemsTest, ItemColliderTypeAppliesWhileAttached)
{
    using enum AvatarItemAttacher::AttacherColliderType;
    struct Case {
        AvatarItemAttacher::AttacherColliderType type;
        bool trigger, enabledWorn, triggerWorn, enabledAfter, triggerAfter;
    };
    for (const Case& c :
         {Case{NonTriggerToDisable, false, false, false, true, false}, Case{NonTriggerToDisable, true, true, true, true, true},
          Case{TriggerToDisable, true, false, true, true, true}, Case{TriggerToDisable, false, true, false, true, false},
          Case{NonTriggerToTrigger, false, true, true, true, false}, Case{NonTriggerToTrigger, true, true, true, true, false},
          Case{TriggerToNonTrigger, true, true, false, true, true}, Case{Unchanged, false, true, false, true, false}}) {
        SCOPED_TRACE(std::string(EnumValue(c.type).Name()) + (c.trigger ? ", trigger" : ""));
        collider->trigger = c.trigger;
        attacher->AttachConfig.boneTransform = head;
        attacher->AttachConfig.ColliderType = c.type;
        attacher->AttachToAvatar(*ape);
        EXPECT_EQ(collider->IsEnabled(), c.enabledWorn);
        EXPECT_EQ(collider->trigger, c.triggerWorn);
        attacher->Detach();
        EXPECT_EQ(collider->IsEnabled(), c.enabledAfter);
        EXPECT_EQ(collider->trigger, c.triggerAfter);
    }
}

TEST_F(ItemsTest, ItemIsColoredDespiteDestroyedPart)
{
    std::vector<Ref<Renderer>> parts;
    for (int i = 0; i < 3; ++i) {
        const auto part = New<SceneObject>("Part")->Add<MeshRenderer>();
        part->mesh = Resources::Load<Mesh>("props/Trophy");
        parts.push_back(part);
    }
    const auto colored = thing->Add<PlayerColoredRenderer>();
    FindField(*colored, "m_specificComponents").As<std::vector<Ref<Renderer>>>() = parts;
    Destroy(parts[1]->object);
    Run();
    colored->SetColor({1, 0, 0});
    for (const size_t i : {0, 2})
        EXPECT_EQ(parts[i]->material()->color, Color(1, 0, 0));
}

TEST_F(ItemsTest, PlayerColorAppliesToConfiguredMaterials)
{
    const auto drum = thing->Add<MeshRenderer>();
    drum->mesh = Resources::Load<Mesh>("beach/Drum");
    const auto colored = thing->Add<PlayerColoredRenderer>();
    FindField(*colored, "m_OnlyColorFirstMaterial").SetNumber(0);
    FindField(*colored, "m_MaterialIndexesToColor").As<std::vector<int>>() = {1, 5};
    colored->SetColor({1, 0, 0});
    EXPECT_EQ(drum->materials().at(1)->color, Color(1, 0, 0));
    EXPECT_NE(drum->materials().at(0)->color, Color(1, 0, 0));
    EXPECT_EQ(std::ranges::count_if(errors, [](const std::string& error) { return error.find("Not valid idx!") != error.npos; }), 1);
}

TEST_F(ItemsTest, LookAtControllerFollowsNewestTarget)
{
    const auto look = ape->Add<AvatarLookAtController>();
    const auto left = New<SceneObject>("Left"), up = New<SceneObject>("Up");
    left->transform().SetPosition({-5, 0, 0});
    up->transform().SetPosition({0, 5, .001f});
    look->AddLookAtTarget(head->transform(), left->transform());
    look->AddLookAtTarget(head->transform(), up->transform());
    Run(2);
    EXPECT_NEAR(head->transform().Forward().y, 1, .01f);
    look->RemoveLookAtTargetForTarget(up->transform());
    Run();
    EXPECT_NEAR(head->transform().Forward().x, -1, .01f);
    Destroy(left);
    Run(2);
    EXPECT_TRUE(errors.empty());

    look->AddLookAtTarget(hand->transform(), up->transform(), Euler(0, 90, 0));
    look->AddLookAtTarget(head->transform(), up->transform());
    look->RemoveLookAtTargetForBone(head->transform());
    Run();
    EXPECT_NEAR(head->transform().Forward().x, -1, .01f);
    EXPECT_NEAR(hand->transform().Right().y, -1, .01f) << "the additional rotation must be applied";
}

namespace {
struct ItemsInLevels : WrittenTest {};
}

TEST_F(ItemsInLevels, OrangutanHoldsItemsEnabledByScene)
{
    const Ref<SceneObject> scene = Read(R"(
/Things: { active: no, /Cup: { at: 0 .5 0, scale: 2 }, /Crown: { at: 0 .5 0 } }
/Orangutan:
  /b_head: { at: 0 1 0, turn: 0 90 0, scale: 2 }
  /b_hand_top_r: { at: 1 1 0 }
  OranItemsAttacher:
    m_AttachableItems:
      - { Id: Cup, ObjectPrefab: /Things/Cup, Bone: HAND_TOP_R, DisableOnStart: yes }
      - { Id: Crown, ObjectPrefab: /Things/Crown, Bone: HEAD, KeepTransform: yes }
/Drinks: { Button: { onClick: [/Orangutan.EnableItem Cup, /Orangutan.DisableItem Crown, /Orangutan.EnableItem Spoon] } }
/Rests: { Button: { onClick: [/Orangutan.Reset] } }
)");
    Run();
    const Transform& orangutan = *scene->transform().Find("Orangutan");
    const Ref<Transform> cup = FindRecursive(orangutan, "Cup"), crown = FindRecursive(orangutan, "Crown");
    ASSERT_TRUE(cup && crown) << testing::PrintToString(lines);
    const auto seen = [&] { return std::string(cup->object->OwnActive() ? "cup " : "") + (crown->object->OwnActive() ? "crown" : ""); };
    EXPECT_EQ(seen(), "crown");
    EXPECT_EQ(cup->Position(), Vector3(1, 1, 0));
    EXPECT_EQ(cup->LocalScale(), Vector3(1));
    EXPECT_LT(glm::distance(crown->Position(), Vector3(0, 2, 0)), .001f);
    const auto click = [&](const char* button) { scene->transform().Find(button)->object->Get<Button>()->onClick(); };
    click("Drinks");
    EXPECT_EQ(seen(), "cup ");
    click("Rests");
    EXPECT_EQ(seen(), "crown");
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

TEST_F(ItemsInLevels, LooseLimbsRotateButStayAttached)
{
    const Ref<SceneObject> puppet = Read(R"(
RigidBody:
RagJointRestore:
/Arm: { at: .5 1 0, RigidBody: , /Hand: { at: .5 0 0, RigidBody: { usesGravity: no } } }
)");
    const Ref<Transform> arm = puppet->transform().Find("Arm"), hand = arm->Find("Hand");
    arm->object->Get<RigidBody>()->SetAngularVelocity({0, 0, 2});
    hand->object->Get<RigidBody>()->SetVelocity({3, 0, 0});
    RunSeconds(.5);
    EXPECT_EQ(arm->LocalPosition(), Vector3(.5f, 1, 0));
    EXPECT_EQ(hand->LocalPosition(), Vector3(.5f, 0, 0));
    EXPECT_LT(arm->Up().x, -.5f);
    EXPECT_LT(puppet->transform().Position().y, -1) << "the puppet itself must fall";
}

TEST_F(ItemsInLevels, DisplayedApeStaysInPlaceAndDoesNotCollide)
{
    const Ref<SceneObject> scene = Read(R"(
/Ape: { PlayerAvatar: { m_AvatarPrefabList: Avatars/Apes, m_AnimationController: character, m_VisualParent: /Stage } }
/Stage: { at: 0 2 0 }
/Ball: { at: 0 4 0, SphereCollider: { radius: .2 }, RigidBody: }
/Drawer: { AvatarFactory: { PlayerAvatarPrefab: /Sample } }
/Sample: { PlayerAvatarView: }
)");
    const auto ape = scene->InChildren<PlayerAvatar>();
    ape->SetAvatar(0);
    ape->SetAvatar(3);
    RunSeconds(1);
    EXPECT_EQ(FindAll<PlayerAvatarView>(), std::vector{ape->AvatarView()});
    EXPECT_NEAR(ape->AvatarView()->HighestOfHead(), 3.3f, .1f);
    EXPECT_LT(scene->transform().Find("Ball")->Position().y, 1);
    EXPECT_FALSE(scene->transform().Find("Drawer") || scene->transform().Find("Sample")) << "objects for scene editing must be removed";
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

namespace {
struct ItemsOfPlayers : PlayersTest {};
}

TEST_F(ItemsOfPlayers, PlayersGetLevelItemsInTheirColors)
{
    Write("templates/test/Flag", "tag: flag\nmodel: beach/Beach ball");
    Write("templates/test/Player", R"(
RigidBody: { usesGravity: no }
/Looks:
AvatarItemsAttacher:
  m_AttacherConfig:
    - { Id: Flag, BoneName: b_head, PrefabModel: test/Flag, ColoredByPlayer: yes, AutoShow: yes }
    - { Id: Spare, BoneName: b_horn, PrefabModel: test/Flag }
TestPlayer: { m_VisualParent: /Looks }
)");
    Join("a"), Join("b");
    Enter();
    EXPECT_TRUE(Logged("Cannot find bone b_horn"));
    const auto itemsOf = [this](const char* guid) { return Player(guid).object->Get<AvatarItemsAttacher>(); };
    const auto flag = [&](const char* guid) { return itemsOf(guid)->GetItemById("Flag")->instance; };
    for (const char* guid : {"a", "b"}) {
        EXPECT_EQ(flag(guid)->Parent()->name, "b_head");
        EXPECT_EQ(flag(guid)->Get<Renderer>()->material()->color, Player(guid).avatarInfo->AvatarColor());
    }
    const Ref<SceneObject> first = flag("a");
    itemsOf("a")->AttachToAvatar("Flag");
    Run();
    EXPECT_TRUE(flag("a") && !first) << "a new item must replace the old one";

    itemsOf("a")->Detach("Flag");
    EXPECT_EQ(flag("a")->Parent(), Player("a").object->Parent()) << "a detached item must stay in the level";
    itemsOf("a")->AttachToAvatar("Sword");
    EXPECT_TRUE(Logged("Item Sword doesnt exist in."));
}
