#include "game/fx/HeldEffect.h"
#include "game/fx/ParticleManager.h"
#include "tests/game/level/WrittenTest.h"

using ParticleList::ParticleSystems;

TEST(EffectsListTest, EveryGameEffectHasTemplate)
{
    for (const EnumMember& member : ParticleList::Members())
        if (member.value != 0) {
            const std::string name(ParticleList::Get(static_cast<ParticleSystems>(member.value)));
            const Ref<SceneObject> effect = Resources::Load<SceneObject>(name);
            ASSERT_TRUE(effect) << name;
            EXPECT_GT(RididiParticleSystem::DurationOf(*effect), 0) << name;
        }
}

TEST(EffectsListTest, EffectNumbersAreUnique)
{
    std::map<int64_t, std::string_view> names;
    for (const EnumMember& member : ParticleList::Members()) {
        const auto [other, isFree] = names.emplace(member.value, member.name);
        EXPECT_TRUE(isFree) << member.name << " has the number of " << other->second;
    }
}

struct EffectsTest : WrittenTest {
    const Ref<ParticleManager> manager = New<SceneObject>("Effects")->Add<ParticleManager>();

    EffectsTest() { FindField(*manager, "m_InitialCountOfEach").As<int>() = 1; } // as in levels
};

TEST_F(EffectsTest, EffectFollowsParentAndReturnsToPool)
{
    const Ref<SceneObject> ape = New<SceneObject>("Ape");
    const auto trail = ParticleHelper::PlayParticleSystem(ParticleSystems::PRT_OMNI_BUNGOTRAIL, {0, 1, 0}, Up, -1, true, ape->transform());
    ape->transform().SetPosition({3, 0, 0});
    Run();
    EXPECT_EQ(trail->transform().Position(), Vector3(3, 1, 0));

    const auto puff = ParticleHelper::PlayParticleSystemColored(ParticleSystems::PRT_OMNI_SINGLE_RIDIDIPAWN, {}, Up, Color(1, 0, 0));
    EXPECT_EQ(puff->object->InChildren<ParticleSystem>()->startColor, Color(1, 0, 0));
    RunSeconds(.65); // its ring has ended, its stars are still flying
    EXPECT_TRUE(puff->object->IsActive());
    RunSeconds(puff->GetDuration() - .55);
    EXPECT_FALSE(puff->object->IsActive());
    EXPECT_EQ(ParticleHelper::PlayParticleSystem(ParticleSystems::PRT_OMNI_SINGLE_RIDIDIPAWN, {}, Up), puff)
        << "the pool must reuse the effect";
    EXPECT_EQ(puff->object->InChildren<ParticleSystem>()->startColor, Color()) << "the previous player's colour must be removed";

    EXPECT_TRUE(trail->object->IsActive());
    ParticleHelper::StopParticleSystem(trail, false);
    Run();
    EXPECT_TRUE(trail->object->IsActive()) << "existing particles must finish";
    RunSeconds(2);
    EXPECT_FALSE(trail->object->IsActive());
}

TEST_F(EffectsTest, StoppedLoopingEffectFinishesItsCycle)
{
    const auto trail = ParticleHelper::PlayParticleSystem(ParticleSystems::PRT_OMNI_BUNGOTRAIL, {}, Up, -1, true);
    const auto system = trail->object->InChildren<ParticleSystem>();
    system->duration = 1;
    RunSeconds(2.4);
    ParticleHelper::StopParticleSystem(trail, false);
    RunSeconds(.4);
    EXPECT_TRUE(system->IsPlaying());
    RunSeconds(.4);
    EXPECT_FALSE(system->IsPlaying());
    EXPECT_TRUE(trail->object->IsActive()) << "existing particles must finish";
    RunSeconds(1);
    EXPECT_FALSE(trail->object->IsActive());
    EXPECT_TRUE(system->loop) << "the loop must be restored for the next use";
}

TEST_F(EffectsTest, OldHeldEffectCannotStopReusedEffect)
{
    const auto play = [] { return ParticleHelper::PlayParticleSystem(ParticleSystems::PRT_OMNI_SINGLE_RIDIDIPAWN, {}, Up); };
    const auto effect = play();
    HeldEffect first(effect);
    RunSeconds(effect->GetDuration() + .1f);
    ASSERT_EQ(play(), effect) << "the pool must reuse the effect";
    HeldEffect second(effect);
    first.Kill();
    EXPECT_TRUE(effect->object->IsActive());
    second.Kill();
    EXPECT_FALSE(effect->object->IsActive());
    second.Kill();
    EXPECT_TRUE(errors.empty());
}

TEST_F(EffectsTest, EffectTakesPlayerColorAndKeepsFading)
{
    SceneObject& holder = SceneObject::MakeDormant("Effect");
    const auto effect = holder.Add<RididiParticleSystem>();
    const auto system = SceneObject::MakeDormant("Main", &holder).Add<ParticleSystem>();
    const auto trail = SceneObject::MakeDormant("Trail", &holder).Add<TrailRenderer>();
    FindField(*effect, "m_PlayerColoredTrailRenderers").As<std::vector<Ref<TrailRenderer>>>() = {trail};
    system->takesPlayerColor = true;
    system->colorOverLifetime.keys = {{0, Color(1, 1, 1)}, {.5f, Color(1, 1, 0)}, {1, Color(1, 1, 1, 0)}};

    effect->SetColors(Color(1, 0, 0));
    const std::vector<Gradient::Key> red{{0, Color(1, 0, 0)}, {.5f, Color(1, 0, 0)}, {1, Color(1, 0, 0, 0)}};
    EXPECT_EQ(system->colorOverLifetime.keys, red);
    EXPECT_EQ(trail->startColor, Color(1, 0, 0));
    EXPECT_EQ(trail->endColor, Color(1, 0, 0, 0));
    Destroy(holder);
}

TEST_F(EffectsTest, EffectScaleAppliesToAllPartsUntilReuse)
{
    Write("templates/Meteor", R"(/Dust: { ParticleSystem: { startSize: .2, endSize: .4 }, /Glow: { ParticleSystem: { startSize: .1 } } }
/Stone: { model: beach/Beach ball, scale: 1.5 }
/Tail: { LineRenderer: })");
    const auto sizes = [](const SceneObject& meteor) {
        const auto dust = meteor.AllInChildren<ParticleSystem>();
        return std::array{dust[0]->startSize, dust[0]->endSize, dust[1]->startSize,
                          meteor.InChildren<MeshRenderer>()->transform().LocalScale().y};
    };
    const auto meteor = ParticleHelper::PlayParticleSystem({.Name = "Meteor"});
    meteor->SetScale(5);
    meteor->SetScale(2);
    EXPECT_EQ(sizes(*meteor->object), (std::array{.4f, .8f, .2f, 2.f}));
    EXPECT_TRUE(Logged("Scaling PRT-LineRenderer is not possible!"));
    ParticleHelper::StopParticleSystem(meteor, true);
    ASSERT_EQ(ParticleHelper::PlayParticleSystem({.Name = "Meteor"}), meteor) << "the pool must reuse the effect";
    EXPECT_EQ(sizes(*meteor->object), (std::array{.2f, .4f, .1f, 1.5f}));
}

TEST_F(EffectsTest, AnimationEffectsStartByNameAndLoopsStopOnDisable)
{
    const auto stove = Read(R"(at: 0 1 0
AnimationVFXTriggers: { m_Systems: [{ TriggerName: Fire, System: PRT_OMNI_LOOP_FIRE, SpawnObject: /Top }, { TriggerName: Puff, System: PRT_OMNI_SINGLE_RIDIDIPAWN }, { TriggerName: Nothing }] }
/Top: { at: 0 2 0, turn: 90 0 0 })");
    const auto playing = [&] {
        std::string all;
        for (const Ref<RididiParticleSystem>& effect : FindAll<RididiParticleSystem>())
            all += effect->object->name + " ";
        return all;
    };
    for (const char* name : {"Fire", "Puff", "Fire", "Nothing", "Smoke"})
        Call(*stove, "PlayVFX", std::string(name));
    EXPECT_EQ(playing(), "PRT_Omni_Loop_Fire_0 PRT_Omni_Loop_Fire_1 PRT_Omni_Single_RididIpawn_0 ");
    EXPECT_TRUE(Logged("Particle trigger with name Nothing has NONE system selected!"));
    EXPECT_TRUE(Logged("Particle trigger with name Smoke not found"));
    const Transform& fire = Find<RididiParticleSystem>()->transform();
    EXPECT_EQ(fire.Position(), Vector3(0, 3, 0));
    EXPECT_LT(Angle(fire.Forward(), -Up), .1f);
    stove->SetActive(false);
    EXPECT_EQ(playing(), "PRT_Omni_Single_RididIpawn_0 ");
}

TEST_F(EffectsTest, EffectWithoutThemeVariantsStillPlays)
{
    const auto puff = ParticleHelper::PlayThemeParticle(ETheme::PIRATE, ParticleSystems::PRT_OMNI_SINGLE_RIDIDIPAWN, {0, 1, 0}, Up);
    ASSERT_TRUE(puff);
    EXPECT_EQ(puff->transform().Position(), Vector3(0, 1, 0));
}

TEST_F(EffectsTest, MissingEffectIsReportedAndNotPlayed)
{
    EXPECT_FALSE(ParticleHelper::PlayParticleSystem(ParticleSystems::NONE, {}, Up));
    EXPECT_TRUE(Logged("Did not find particle system with name ''!"));
    ParticleHelper::StopParticleSystem({}, true);
    EXPECT_TRUE(Logged("Trying to stop non-existing particle system."));
}
