#include "engine/animation/Controller.h"
#include "engine/data/Files.h"
#include "engine/data/Resources.h"
#include "game/characters/GubboRagdolControl.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/framework/players/ServerPlayer.h"
#include "tests/game/Fixture.h"
#include <filesystem>
#include <fstream>

namespace {
struct PuppetTest : GameTest {
    using Group = RagdollMuscleGroup;
    using State = EBasePuppetState;
    Ref<SceneObject> floor = Box("Floor", {0, -.5f, 0}, {60, 1, 60});

    static Ref<SceneObject> Box(const char* name, Vector3 at, Vector3 size)
    {
        const Ref<SceneObject> box = New<SceneObject>(name);
        box->transform().SetPosition(at);
        box->Add<BoxCollider>()->size = size;
        return box;
    }
    static Ref<BasePuppetBehaviour> MakeApe(Vector3 at, const char* name = "Player", float size = 1)
    {
        const Ref<SceneObject> player = New<SceneObject>(name);
        player->transform().SetPosition(at);
        player->transform().SetLocalScale(Vector3(size));
        const Ref<SceneObject> ape = Instantiate(Resources::Load<SceneObject>("avatars/Green"), player->transform());
        return GubboPuppetBehaviourFactory::AddToGameObject(*ape, ECoreMechanic::UNIVERSAL);
    }
    static void Throw(BasePuppetBehaviour& puppet, Vector3 force)
    {
        puppet.SetAllMuscleWeights(1, 0); // without pinning, which would keep the ape on its feet
        puppet.StartRoutine(puppet.GiveImpulsToMuslesByGroupCR(Group::Spine, force, true, "Flying"));
    }
    bool RunUntil(BasePuppetBehaviour& puppet, State state, double seconds)
    {
        for (double end = now + seconds; now < end && !puppet.IsInState(state);)
            Run();
        return puppet.IsInState(state);
    }
    static Vector2 WeightsOf(const BasePuppetBehaviour& puppet, Group group) { return puppet.GetAllMuscleGroupWeights()[group]; }
};
}

TEST_F(PuppetTest, ThrownPuppetLandsAndGetsUp)
{
    const auto puppet = MakeApe({0, .01f, 0});
    Box("Zone", {0, 1, 0}, {60, .2f, 60})->Get<Collider>()->trigger = true; // no ground to stand on
    puppet->GroundRayMode = EGroundRayMode::WorldDown;
    puppet->Respawn();
    Run(30);
    Throw(*puppet, {40, 70, 0});
    EXPECT_TRUE(puppet->IsInState(State::Unpinned));
    EXPECT_FALSE(puppet->PlayerCapsuleEnabled());

    float highest = 0;
    for (int i = 0; i < 30; ++i) {
        Run();
        const Vector3 pelvis = puppet->Pelvis()->Position();
        highest = std::max(highest, pelvis.y);
        EXPECT_LT(glm::distance(puppet->Root()->Position(), pelvis), .7f) << "the animated ape must stay with its ragdoll, frame " << i;
    }
    EXPECT_GT(highest, 1.5f);
    ASSERT_TRUE(RunUntil(*puppet, State::Landing, 4));
    const float landedAt = puppet->Pelvis()->Position().x;
    EXPECT_GT(landedAt, 2);
    EXPECT_FALSE(puppet->IsLandingFinished());
    ASSERT_TRUE(RunUntil(*puppet, State::Animated, 3));
    EXPECT_TRUE(puppet->IsLandingFinished());
    Run(60);
    EXPECT_NEAR(puppet->Root()->Position().y, 0, .02f);
    EXPECT_NEAR(puppet->Pelvis()->Position().x, landedAt, .5f);
    EXPECT_GT(puppet->GetBoneTransform(AvatarSkeletonInfo::SkeletonBones::HEAD)->transform().Position().y, .6f) << "the ape must stand";
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(PuppetTest, PuppetLandsOnlyWithMatchingGroundRayMode)
{
    const auto puppet = MakeApe({0, .01f, 0});
    Run(5);
    Throw(*puppet, {0, 40, 0});
    EXPECT_FALSE(RunUntil(*puppet, State::Landing, 4));
    puppet->GroundRayMode = EGroundRayMode::AllLocal; // it may lie in any orientation
    EXPECT_TRUE(RunUntil(*puppet, State::Landing, .1));
    puppet->Respawn();
    puppet->ChangeState(State::Unpinned); // without having been thrown
    EXPECT_FALSE(RunUntil(*puppet, State::Landing, 1));
}

TEST_F(PuppetTest, HangingPuppetHoldsOnWithLeftHand)
{
    const auto puppet = MakeApe({0, 3, 0});
    Run(2);
    puppet->AttachHang();
    EXPECT_FALSE(puppet->PlayerCapsuleEnabled());
    EXPECT_EQ(WeightsOf(*puppet, Group::Leg), Vector2(0));
    EXPECT_EQ(puppet->Rig()->muscles[8].muscleWeight, 1);
    EXPECT_EQ(puppet->Rig()->muscles[8].joint->name, "b_arm_lower_l");
    EXPECT_TRUE(puppet->TargetAnimator()->GetBool("LeftHandClosed"));
    Run(60);
    puppet->Respawn();
    EXPECT_FALSE(puppet->TargetAnimator()->GetBool("LeftHandClosed"));
    EXPECT_EQ(puppet->Rig()->pinWeight, 1);
}

TEST_F(PuppetTest, PinnedPuppetMovesWithPlatform)
{
    const auto puppet = MakeApe({0, 1.01f, 0});
    const auto platform = Box("Platform", {0, .5f, 0}, {3, 1, 3});
    puppet->GroundRayMode = EGroundRayMode::WorldDown;
    puppet->GroundPinning = true;
    puppet->GetPinned();
    EXPECT_FALSE(puppet->IsPinned()) << "a puppet without a state must not be pinned";
    puppet->ChangeState(State::Animated);
    Run(10);
    puppet->GetPinned();
    ASSERT_TRUE(puppet->IsPinned());
    for (int i = 0; i < 60; ++i) {
        platform->transform().SetPosition({i * .05f, .5f, 0});
        Run();
    }
    EXPECT_NEAR(puppet->Root()->Position().x, 2.95f, .1f);
    Destroy(platform);
    Run(2);
    puppet->ResetPinObject(); // although the platform no longer exists
    EXPECT_FALSE(puppet->IsPinned());
    EXPECT_TRUE(errors.empty()) << errors[0];
}

TEST_F(PuppetTest, TeleportedPuppetKeepsItsLimbsTogether)
{
    const auto puppet = MakeApe({0, .01f, 0});
    Run(10);
    const auto spread = [&] {
        float widest = 0;
        for (const Muscle& muscle : puppet->Rig()->muscles)
            widest = std::max(widest, glm::distance(muscle.body->Position(), puppet->Pelvis()->Position()));
        return widest;
    };
    const float before = spread();
    int calls = 0;
    TeleportParams params;
    params.VelocityHandling = TeleportParams::EVelocityHandling::ResetVelocities;
    params.AddedVelocity = {3, 0, 0};
    puppet->TeleportTo({20, 2, 0}, params, [&] { ++calls; });
    EXPECT_NEAR(puppet->Pelvis()->Position().x, 20, .01f);
    EXPECT_NEAR(puppet->PuppetSetup()->PlayerCapsule->Velocity().x, 3, .01f);
    EXPECT_EQ(puppet->Rig()->pinWeight, 0);
    Run(2);
    puppet->TeleportTo({-20, 2, 0}, params, [&] { calls += 10; }); // replaces the first teleport
    for (int i = 0; i < 5; ++i) {
        Run();
        EXPECT_NEAR(spread(), before, .25f) << i;
    }
    EXPECT_EQ(calls, 10);
    EXPECT_EQ(puppet->Rig()->pinWeight, 1) << "the weights from before both teleports must return";
    Run(20);
    EXPECT_NEAR(puppet->Pelvis()->Position().x, puppet->Root()->Position().x, .1f);

    puppet->EnablePlayerCapsule(false);
    puppet->TeleportTo({0, 5, 0}, params, [&] { calls = 0; });
    EXPECT_EQ(calls, 0) << "a ragdoll without a capsule must arrive immediately";
}

TEST_F(PuppetTest, PuppetStaysAboveGroundAtAnySize)
{
    for (const float size : {1.f, 2.25f}) {
        SCOPED_TRACE(size);
        const auto puppet = MakeApe({size * 8, .01f, 0}, "Player", size);
        EXPECT_EQ(puppet->PuppetSetup()->GroundLandingDistance, .5f * size);
        const auto staysAboveGround = [&] {
            for (int i = 0; i < 10; ++i) {
                Run();
                for (const Muscle& muscle : puppet->Rig()->muscles)
                    EXPECT_GT(muscle.colliders[0]->WorldBounds().Min().y, -.05f) << muscle.joint->name << ", frame " << i;
            }
        };
        staysAboveGround();
        puppet->TeleportTo({size * 8, .01f, 3}, {});
        staysAboveGround();
        puppet->AlignRagdollWithPlayerCapsule(); // as in a leap
        puppet->SetMuscleGroupWeights(Group::Leg, {.25f, 0});
        puppet->PuppetSetup()->PlayerCapsule->AddForce({0, 160, 0}, ForceMode::Impulse);
        staysAboveGround();
    }
}

TEST_F(PuppetTest, PortalTransformsVelocityAndRotation)
{
    const auto body = New<SceneObject>("Ball")->Add<RigidBody>();
    const auto entry = New<SceneObject>("Entry"), exit = New<SceneObject>("Exit");
    entry->transform().SetRotation(LookRotation(-Right)); // a wall on the right, seen from the left
    exit->transform().SetRotation(LookRotation(Up));      // a hole in the floor
    body->SetVelocity({4, 1, 0});
    body->SetRotation(LookRotation(Right));
    TeleportParams params;
    params.VelocityHandling = TeleportParams::EVelocityHandling::PortalBehaviour;
    params.EnterPortal = entry->transform();
    params.TransformOrientation = true;
    params.Apply(*body);
    EXPECT_TRUE(Logged("Cannot transform Ball velocity because EnterPortal or ExitPortal reference is missing."));
    EXPECT_EQ(body->Velocity(), Vector3(4, 1, 0));
    params.ExitPortal = exit->transform();
    params.Apply(*body);
    EXPECT_NEAR(body->Velocity().y, 4, .01f);
    EXPECT_NEAR(glm::length(body->Velocity()), std::sqrt(17.f), .01f);
    EXPECT_NEAR((body->Rotation() * Forward).y, 1, .01f);
}

TEST_F(PuppetTest, PuppetMuscleWeightsAndModesCanBeSet)
{
    const auto puppet = MakeApe({0, .01f, 0});
    using Bone = AvatarSkeletonInfo::SkeletonBones;
    puppet->SetBoneWeight(Bone::ARM_LOWER_R, {.3f, .2f});
    EXPECT_EQ(WeightsOf(*puppet, Group::Arm), Vector2(1)) << "a group must report the weights of its first muscle";
    EXPECT_EQ(puppet->GeAllBoneWeights()[Bone::ARM_LOWER_R], Vector2(.3f, .2f));
    puppet->SetBoneWeight(Bone::EYE_L, {1, 1});
    EXPECT_TRUE(Logged("Trying to set muscle weight for bone EYE_L but the muscle for that bone doesn't exist."));
    puppet->GetMuscleBodies(Group::Tail);
    EXPECT_TRUE(Logged("does not contain muscle group Tail"));

    puppet->SetMasterPuppetWeights(2, -1);
    puppet->SetMasterPuppetWeights(-1, .5f);
    EXPECT_EQ(puppet->Rig()->pinWeight, 1);
    EXPECT_EQ(puppet->Rig()->muscleWeight, .5f);

    const float usual = puppet->Rig()->blendTime;
    puppet->StartRoutine(puppet->SetRagdollRigModeInstantly(RagdollRigMode::Kinematic));
    puppet->StartRoutine(puppet->SetRagdollRigModeInstantly(RagdollRigMode::Disabled));
    EXPECT_EQ(puppet->Rig()->Mode(), RagdollRigMode::Kinematic) << "only one change may run at a time";
    EXPECT_EQ(puppet->Rig()->blendTime, 0);
    Run(3);
    EXPECT_EQ(puppet->Rig()->blendTime, usual);

    puppet->SetLegsWeight(2, 1);
    for (const Muscle* leg : puppet->GetMuscle(Group::Leg))
        EXPECT_EQ(leg->body->mass, leg->joint->name.find("upper") != std::string::npos ? 2 : 1) << leg->joint->name;
}

TEST_F(PuppetTest, PuppetReportsCollisionsWithOtherPlayersOnly)
{
    const auto one = MakeApe({0, .01f, 0}, "One"), other = MakeApe({1, .01f, 0}, "Other");
    std::vector<Ref<BasePuppetBehaviour>> met;
    one->OnCapsuleCollisionEvent.Add([&](const Contact&, Ref<BasePuppetBehaviour> who) { met.push_back(who); });
    Run(30);
    EXPECT_TRUE(met.empty());
    for (int i = 0; i < 60 && met.empty(); ++i) {
        other->PuppetSetup()->PlayerCapsule->SetVelocity({-2, 0, 0});
        Run();
    }
    ASSERT_FALSE(met.empty());
    EXPECT_EQ(met[0], other);
}

static void WriteFloppyController()
{
    const std::string folder = std::filesystem::temp_directory_path() / ("floppy-" + Random::NewGuid());
    std::filesystem::create_directories(folder + "/controllers");
    std::ofstream(folder + "/controllers/floppy.yaml") << R"(
Base Layer:
  every: { GubboRagdolControl: }
  Rest: idle
  Wobble: { play: run, GubboMuscleGroupRagdollWeights: { m_Keys: [Arm, Leg], m_Weights: [.2 .1, 1 1], m_RestoreAfterExit: yes } }
  Drowse: { play: sleep, GubboBoneRagdollWeights: { m_Keys: [HEAD], m_Weights: [0 0], m_RestoreAfterExit: yes } }
  Stiff: { play: idle, GubboMuscleGroupRagdollWeights: { m_Keys: [Arm], m_Weights: [.5 .5] } }
)";
    Files::SetInstallation(folder);
    Resources::Load<AnimatorController>("floppy");
    Files::SetInstallation("");
    std::filesystem::remove_all(folder);
}

TEST_F(PuppetTest, AnimatorStatesSetMuscleWeights)
{
    WriteFloppyController();
    const Ref<SceneObject> top = New<SceneObject>("Player");
    top->SetActive(false); // the player is never set up, because this test needs only its `Puppet`
    const auto player = top->Add<ServerPlayer>();
    const auto puppet = player->Puppet = MakeApe({0, .01f, 0});
    const Ref<Animator> animator = puppet->TargetAnimator();
    animator->SetController(Resources::Load<AnimatorController>("floppy"));
    Run(2);
    EXPECT_TRUE(errors.empty()) << "an ape without a player must not cause errors";
    animator->Behaviours<GubboRagdolControl>().at(0)->Init(animator, player);
    const auto become = [&](const char* state) {
        animator->SetTrigger(state);
        Run(2);
    };
    Run(2);
    puppet->SetMuscleGroupWeights(Group::Arm, {.9f, .9f});
    become("Wobble");
    EXPECT_EQ(WeightsOf(*puppet, Group::Arm), Vector2(.2f, .1f));
    become("Drowse"); // leaving Wobble restores the previous weights before Drowse begins
    EXPECT_EQ(WeightsOf(*puppet, Group::Arm), Vector2(.9f));
    EXPECT_EQ(puppet->GeAllBoneWeights()[AvatarSkeletonInfo::SkeletonBones::HEAD], Vector2(0));
    become("Stiff"); // the weights of this state stay after it
    EXPECT_EQ(puppet->GeAllBoneWeights()[AvatarSkeletonInfo::SkeletonBones::HEAD], Vector2(1));
    EXPECT_EQ(WeightsOf(*puppet, Group::Arm), Vector2(.5f));
    become("Rest");
    EXPECT_EQ(WeightsOf(*puppet, Group::Arm), Vector2(.5f));

    for (const auto& weights : animator->Behaviours<GubboMuscleGroupRagdollWeights>())
        if (!weights->RestoreAfterExit()) { // only the state Stiff has such weights
            weights->ReplaceMuscle(Group::Arm, Group::Leg);
            weights->SetWeight(Group::Hand, {.3f, .3f});
            weights->SetWeight(Group::Spine, {.1f, .1f});
            weights->RemoveMuscle(Group::Spine);
        }
    puppet->SetMuscleGroupWeights(Group::Arm, {.9f, .9f});
    become("Stiff");
    EXPECT_EQ(WeightsOf(*puppet, Group::Arm), Vector2(.9f));
    EXPECT_EQ(WeightsOf(*puppet, Group::Leg), Vector2(.5f));
    EXPECT_EQ(WeightsOf(*puppet, Group::Hand), Vector2(.3f));
    EXPECT_EQ(WeightsOf(*puppet, Group::Spine), Vector2(1));
}
