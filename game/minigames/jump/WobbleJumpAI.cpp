#include "WobbleJumpAI.h"
#include "engine/data/Resources.h"
#include "game/framework/computer/AISpeechUI.h"
#include "WobbleJumpRules.h"

REGISTER(WobbleJumpAI)

void WobbleJumpAI::InitializeAI()
{
    InterestAI::InitializeAI();
    if (!m_SpeechBubbleTemplate)
        return;
    m_SpeechBubble = Instantiate(m_SpeechBubbleTemplate)->Get<AISpeechUI>();
    m_SpeechBubble->Follow(Player->Puppet->Pelvis()->transform());
}

void WobbleJumpAI::OnUpdateActionButtonState()
{
    if (IsControlledByAI())
        return ShowEmotion();
    InterestAI::OnUpdateActionButtonState();
}

bool WobbleJumpAI::ShouldWait(float waited)
{
    const bool isForced = AvoidMovingObstacle() || waited >= Personality.ReactionSpeed;
    return SuperExtraWaitCondition() || (!isForced && ShouldWaitForDirection());
}

Routine WobbleJumpAI::HoldButton() { co_await Seconds(Random::game.Range(.4f, .75f)); }

static Vector3 SideOf(float x) { return x < 0 ? -Right : Right; }

bool WobbleJumpAI::ShouldWaitForDirection()
{
    const Ref<Transform> interest = Interest();
    if (!interest)
        return true;
    const Vector3 way = interest->Position() - Eyes();
    if (Jumper()->IsInState(WobbleJumpPlayer::EPlayerState::IN_AIR))
        return !((Angle(-Up, way) < Personality.PersueMarginError || ShouldExtraJump()) && NothingToAvoidForExtraJump());
    constexpr float away = 90; // degrees
    return Angle(Aim(), SideOf(way.x)) > away || std::abs(ImpulseTo(*interest) - Jumper()->Rules()->jumpStrength) > Personality.MarginError;
}

// Impulse that a leap along the current axis would need to reach the target, from the parabola through the target.
float WobbleJumpAI::ImpulseTo(const Transform& target) const
{
    constexpr float lead = .5f; // seconds
    const Ref<RigidBody> body = target.object->Get<RigidBody>();
    const Vector3 way = target.Position() + (body ? body->Velocity() * lead : Vector3(0)) - Eyes(), aim = Aim();
    if (aim == Vector3(0))
        return Infinity;
    const float angle = glm::radians(Angle(aim, SideOf(way.x))), distance = std::abs(way.x);
    const float speed = std::sqrt(-Physics::gravity.y * .5f * distance * distance / (distance * std::tan(angle) - way.y)) / std::cos(angle);
    constexpr float outOfReach = 180;
    return std::isfinite(speed) ? speed * Jumper()->MovableRoot()->mass : outOfReach;
}

// True if an obstacle approaches and a leap would carry the ape over it.
bool WobbleJumpAI::AvoidMovingObstacle()
{
    m_LastAvoid = nullptr;
    for (const AIInterest& avoid : Personality.Avoids) {
        float lowest = Infinity;
        for (const Ref<Collider>& thing : FindInterest(avoid)) {
            const Ref<RigidBody> body = thing->Body();
            if (!body)
                continue;
            constexpr float ahead = 45, near = 1.2f; // degrees, metres
            const Vector3 way = Eyes() - thing->transform().Position(), heading = Normalize(body->Velocity());
            if (heading == Vector3(0) || Angle(heading, way) >= ahead || glm::distance(heading * glm::length(way), way) > near)
                continue;
            const float score = glm::length(way) / avoid.InterestRange + Random::game.Range(0.f, m_RandomPreference);
            if (score < lowest) {
                lowest = score;
                m_LastAvoid = thing->transform();
            }
        }
        if (m_LastAvoid) {
            const Vector3 side = SideOf(m_LastAvoid->Position().x - Eyes().x), aim = Aim(); // `aim` is zero when no leap is possible
            return aim != Vector3(0) && std::abs(Angle(aim, side) - 90) < Personality.AvoidMargin;
        }
    }
    return false;
}
