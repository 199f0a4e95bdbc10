#include "RunJumpBounceGround.h"
#include "game/audio/AudioHelper.h"

REGISTER(RunJumpBounceGround)

void RunJumpBounceGround::OnCreate()
{
    BRGameObject::OnCreate();
    Inject(sceneContext, *object);
    const Ref<HoldJumpRules> rules = sceneContext->GameRules().As<HoldJumpRules>();
    set = m_BounceType == BounceType::Wall          ? rules->WallBounceSettings
          : m_BounceType == BounceType::BounceBoard ? rules->BoardBounceSettings
                                                    : m_InstanceSpecificSetUp;
}

void RunJumpBounceGround::OnContactStart(const Contact& contact)
{
    constexpr float fromAbove = 1; // vertical newton seconds from which on a contact is a landing
    const Ref<HoldJumpPlayer> runner = RunnerOf(*contact.object);
    if (!runner || Time::game < m_BouncesAgainAt[runner->PlayerID] || std::abs(contact.impulse.y) >= fromAbove)
        return;
    m_BouncesAgainAt[runner->PlayerID] = Infinity;
    ApplyBounce(contact, *runner);
}

void RunJumpBounceGround::OnContactEnd(const Contact& contact)
{
    constexpr float leavesAlone = .5f; // seconds
    const Ref<HoldJumpPlayer> runner = RunnerOf(*contact.object);
    if (runner && m_BouncesAgainAt[runner->PlayerID] == Infinity) // false if the runner only stood on the ground
        m_BouncesAgainAt[runner->PlayerID] = Time::game + leavesAlone;
}

void RunJumpBounceGround::ApplyBounce(const Contact& contact, HoldJumpPlayer& runner)
{
    constexpr float flies = .05f; // seconds
    if (Time::game < s_FliesUntil[runner.PlayerID])
        return;
    s_FliesUntil[runner.PlayerID] = Time::game + flies;

    RigidBody& body = *runner.MovableRoot();
    const Vector3 velocity = body.WithoutFrozenAxes(glm::reflect(contact.relativeVelocity, contact.points[0].normal));
    if (m_BounceType == BounceType::BounceBoard)
        runner.ChangeState(HoldJumpPlayer::DOUBLE_JUMP);
    GiveForce(ForceFor(velocity), body);
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_CH_HIT_CH);
}

Vector3 RunJumpBounceGround::ForceFor(Vector3 velocity) const
{
    constexpr float fastest = 25; // metres per second
    const Vector3 force = Normalize(velocity) * LerpValue(set.ExtraForceSpan, glm::length(velocity) / fastest);
    const float sideways = std::clamp(std::abs(force.x), set.MinimumXBounce, set.MaximumXBounce);
    return {force.x < 0 ? -sideways : sideways, std::clamp(force.y, set.MinimumYBounce, set.MaximumYBounce), force.z};
}

void RunJumpBounceGround::GiveForce(Vector3 force, RigidBody& body) const
{
    if (body.Velocity().y > set.MaxVelocityBeforeApply.y)
        body.SetVelocity(Vector3(set.MaxVelocityBeforeApply, 0));
    body.AddForce(force, set.ExtraForceMode);
}
