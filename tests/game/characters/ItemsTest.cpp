#include "engine/animation/Animator.h"
#include "engine/data/Mesh.h"
#include "engine/data/Resources.h"
#include "game/characters/AvatarItemAttacher.h"
#include "game/characters/ItemsAttachers.h"
#include "game/characters/PlayerRenderers.h"
#include "tests/game/Fixture.h"

namespace {
// An ape of three bones, half its size.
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

TEST_F(ItemsTest, RideOnABone)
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
}

TEST_F(ItemsTest, HangAsTheyWereFirstPutThere)
{
    attacher->AttachConfig.boneTransform = head;
    thing->transform().SetLocalPosition({0, .25f, 0});
    for (int time = 0; time < 2; ++time) {
        attacher->AttachToAvatar(*ape);
        EXPECT_EQ(thing->transform().LocalPosition(), Vector3(0, .25f, 0));
        attacher->Detach();
        RunSeconds(.5); // it falls
    }
}

TEST_F(ItemsTest, CollidersAreOutOfTheWayMeanwhile)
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

TEST_F(ItemsTest, TakeTheirColourAlsoWhenAPartIsGone)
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

TEST_F(ItemsTest, EyesFollowTheLastThingTheyWereTold)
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
}
