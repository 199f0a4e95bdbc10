#include "engine/data/Resources.h"
#include "engine/physics/Joints.h"
#include "engine/physics/RagdollRig.h"
#include "tests/engine/data/Content.h"

using namespace engine;

using RagdollWord = ContentTest;

TEST_F(RagdollWord, TemplateBuildsRagdollForSkeletonBesideIt)
{
    Write("skeletons/marionette.yaml", R"(
bones:
  pelvis:      root       0   .40  0     +  Pelvis        b_pelvis
  chest:       pelvis     0   .20  0     +  Chest         b_chest
  arm*:        chest      .15 .10  0     -  *_Arm         b_arm_*
muscles:
  pelvis:      Hips  2    capsule x radius .15  length .34   0  .01 0
  arm*:        Arm   .5   capsule y radius .05  length .30   .01 -.1 0    -170 60   -60 60  -20 120
)");
    Write("templates/Marionette.yaml", R"(
/Body:       { skeleton: marionette, RigidBody: { mass: 16 }, CapsuleCollider: }
/Ragdoll:    { ragdoll: marionette, RagdollRig: { blendTime: .5 } }
)");
    Write("templates/Headless.yaml", "/Ragdoll: { ragdoll: marionette }\n");

    const Ref<SceneObject> made = Instantiate(Resources::Load<SceneObject>("Marionette"));
    ASSERT_EQ(heard, "");
    const Ref<RagdollRig> rig = made->InChildren<RagdollRig>();
    ASSERT_EQ(rig->muscles.size(), 3);
    EXPECT_EQ(rig->blendTime, .5f);
    EXPECT_EQ(rig->targetRoot->object->name, "Body");
    const Muscle& left = rig->muscles[1];
    EXPECT_EQ(left.joint->Path(), "Marionette/Ragdoll/b_pelvis/b_chest/b_arm_l");
    EXPECT_EQ(left.target->Path(), "Marionette/Body/Pelvis/Chest/left_Arm");
    EXPECT_EQ(left.joint->Get<Joint>()->connectedBody, rig->muscles[0].body);
    EXPECT_EQ(left.joint->Get<Joint>()->limitsZ.min, -120); // the left side is the right one's mirror image
    EXPECT_EQ(left.joint->Get<CapsuleCollider>()->center.x, -.01f);

    Resources::Load<SceneObject>("Headless");
    EXPECT_NE(heard.find("nothing beside 'Ragdoll' has the skeleton 'marionette'"), heard.npos) << heard;
}
