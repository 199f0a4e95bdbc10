#include "SwingRope.h"
#include "game/characters/PlayerRenderers.h"
#include "SwingPlayer.h"
#include "SwingRules.h"

REGISTER(SwingRope)

void SwingRope::AttachPlayer(SwingPlayer& player, bool isFake, SwingSling::ESwingSlingRotation expected)
{
    m_AttachedPlayer = &player;
    m_Rules = player.Rules();
    m_IsFakeRope = isFake;
    m_ExpectedRotation = expected;
    m_InitialConnectionTime = Time::game;
    m_InitialDistance = glm::distance(player.SpineBody()->Position(), transform().Position());
    ApplyPlayerColors<PlayerColoredRenderer>(player.playerData, *object, true);
}

void SwingRope::ReleasePlayer()
{
    m_Joint->connectedBody = nullptr;
    m_HangingJoint->connectedBody = nullptr;
    m_AttachedPlayer = nullptr;
    Destroy(object);
}

void SwingRope::OnPhysicsStep()
{
    if (!m_AttachedPlayer || m_IsFakeRope)
        return;
    if (m_IsConnected) {
        if (Sling().m_AcceleratePlayer && m_HanggingPart->IsEnabled())
            Accelerate();
        PullIn();
    } else if (IsDue())
        ReallyAttachPlayer();
}

Vector3 SwingRope::Neck() const
{
    using enum BasePuppetBehaviour::Bone;
    const auto shoulder = [&](BasePuppetBehaviour::Bone bone) { // of the physics body, because the visible ape is posed differently
        return m_AttachedPlayer->Puppet->GetBoneTransform(bone)->Get<RigidBody>()->Position();
    };
    return (shoulder(ARM_UPPER_L) + shoulder(ARM_UPPER_R)) / 2.f;
}

void SwingRope::ShowLasso(Vector3 from, Vector3 to)
{
    constexpr float shortest = .3f; // metres
    const Vector3 way = to - from;
    const float length = glm::length(way);
    for (const Ref<SceneObject>& part : {m_Loop, m_Line}) {
        part->SetActive(length > shortest);
        part->transform().SetRotation(LookRotation(-Forward, way));
    }
    m_Loop->transform().SetPosition(to);
    m_Line->transform().SetPosition(from);
    m_Line->transform().SetLocalScale({1, length, 1});
}

// Attaching

// An ape that flies towards the sling flies on, and is attached when it would start to move away again.
bool SwingRope::IsDue() const
{
    constexpr float soonest = .03f, still = .2f; // seconds, metres per second
    const RigidBody& spine = *m_AttachedPlayer->SpineBody();
    const float distance = glm::distance(spine.Position(), transform().Position());
    return Time::game - m_InitialConnectionTime > soonest && distance >= m_Rules->MinArmLenght &&
           (distance >= m_InitialDistance || distance >= m_Rules->MaxArmLenght || glm::length(spine.Velocity()) <= still);
}

void SwingRope::ReallyAttachPlayer()
{
    m_IsConnected = true;
    CalculateRPS();
    const Vector3 sling = transform().Position();
    const Vector3 neck = Neck();
    m_Length = glm::distance(neck, sling);
    const Vector3 way = m_Length > 0 ? Normalize(neck - sling) : -Up;

    m_HangingJoint->connectedBody = nullptr;
    m_Joint->connectedBody = nullptr;
    m_Segment->transform().SetPosition(sling);
    // `Forward` is always perpendicular to the rope, also straight below the sling.
    m_Segment->transform().SetRotation(LookRotation(-way, Forward));
    m_Segment->Stop();
    m_Joint->anchor = {0, 0, -m_Length};
    const RigidBody& spine = *m_AttachedPlayer->SpineBody();
    m_Joint->connectedAnchor = glm::inverse(spine.Rotation()) * (neck - spine.Position()) / spine.transform().WorldScale();
    m_HangingJoint->Connect(m_HanggingPart->object->Get<RigidBody>());
    m_Joint->Connect(m_AttachedPlayer->SpineBody());
}

void SwingRope::ReattachPlayer()
{
    if (m_IsFakeRope)
        return;
    ReallyAttachPlayer();
    if (m_Rules->StopRotatorOnCollision) {
        m_HanggingPart->SetRotationRate(0);
        m_HanggingPart->SetEnabled(false);
    }
}

// Rotation

// Rotates the rope at the speed and in the direction in which the ape arrives, unless the sling specifies otherwise.
void SwingRope::CalculateRPS()
{
    const SwingRules& rules = *m_Rules;
    const RigidBody& spine = *m_AttachedPlayer->SpineBody();
    Vector3 out = spine.Position() - transform().Position();
    out.z = 0;
    const float distance = glm::length(out);
    out = Normalize(out);
    const float speed =
        rules.m_ClampGubboEntrySpeed ? Clamp(rules.GubboEntrySpeed, glm::length(spine.Velocity())) : glm::length(spine.Velocity());
    const bool asItComes = Sling().m_CalculateRotationDirection;
    float rate = asItComes ? glm::degrees(speed / distance) * rules.RotationSpeedModifier : 1;
    if (rules.m_ClampEnterRotationSpeed)
        rate = Clamp(rules.EnterRotationSpeed, rate);

    const Vector3 heading = spine.Velocity() - Up * (std::abs(out.x) * rules.FakeGravityModifier);
    using enum SwingSling::ESwingSlingRotation;
    const bool isClockwise = m_ExpectedRotation == Auto ? !asItComes || glm::cross(heading, out).z >= 0 : m_ExpectedRotation == Clockwise;
    m_HanggingPart->SetRotationRate(isClockwise ? rate : -rate);
}

void SwingRope::Accelerate()
{
    const SwingRules& rules = *m_Rules;
    const float rate = RotationRate(), speed = std::abs(rate);
    const bool isSlow = speed < rules.MinRotationSpeed;
    const float target = isSlow ? rules.MinRotationSpeed : rules.MaxRotationSpeed;
    const float seconds = isSlow ? rules.TimeBeforeReachingMinSpeed : rules.TimeBeforeReachingMaxSpeed;
    m_HanggingPart->SetRotationRate(std::copysign(MoveTowards(speed, target, Time::step * target / seconds), rate));
}

// Pulls the ape in, because an ape that caught the sling from afar would sweep the floor. The joint alone gives way by metres, and the arm
// would stretch like chewing gum.
void SwingRope::PullIn()
{
    constexpr float arrives = 15; // share of the remaining distance per second
    m_Length = MoveTowards(m_Length, m_Rules->RopeLength + (slot > 0 ? m_Rules->RopeSecond : 0), Time::step * m_Rules->RopePullSpeed);
    m_Joint->anchor = {0, 0, -m_Length};

    const Vector3 way = transform().Position() - Neck();
    const float wanted = std::min(m_Rules->RopePullSpeed, (glm::length(way) - m_Length) * arrives);
    const float missing = wanted - glm::dot(m_AttachedPlayer->SpineBody()->Velocity(), Normalize(way));
    if (wanted > 1 && missing > 0)
        m_AttachedPlayer->Puppet->AddVelocity(Normalize(way) * missing);
}
