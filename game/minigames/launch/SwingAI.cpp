#include "SwingAI.h"

REGISTER(SwingAI)

Routine SwingAI::PressActionButton()
{
    const auto isRiding = [this] { return Swinger()->IsInState(SwingPlayer::EPlayerState::ATTACHED); };
    for (;;) {
        co_await Seconds(1 / slingScanFrequency);
        if (!isRiding()) { // an ape that was frozen on its sling is still riding
            if (!WantsSling())
                continue;
            SendActionButtonDown();
        }
        while (!isRiding() && IsSlingNear())
            co_await Seconds(1 / slingScanFrequency);
        const double since = Time::game;
        while (isRiding() && ShouldWait(static_cast<float>(Time::game - since)))
            co_await PhysicsStep();
        SendActionButtonUp();
    }
}

bool SwingAI::IsSlingNear() const
{
    const auto near =
        Physics::CollidersInSphere(Player->MovableRoot()->Position(), slingMinDistanceToStartHolding, LayerMask::Of({"NoCollision"}));
    return std::ranges::any_of(near, [](const Ref<Collider>& zone) { return zone->object->InParents<SwingSling>() != nullptr; });
}

bool SwingAI::ShouldWait(float)
{
    if (glm::length(Player->MovableRoot()->Velocity()) <= std::abs(Roughly(minSpeedToRelease)))
        return true;
    m_LatestMoveDirection = CalculateReleaseDirection();
    const bool fears = FindInterestInMoveDirection(Personality.Avoids), fearsMore = ExtraAvoidCondition();
    const auto [first, second] = CurrentInterests();
    const bool likes = FindInterestInMoveDirection(*first) || FindInterestInMoveDirection(*second);
    const bool likesMore = ExtraInterestCondition();
    return fears || fearsMore || !(likes || likesMore);
}

// Uses the throw that letting go would cause, because the body's current velocity points elsewhere.
Vector3 SwingAI::CalculateReleaseDirection() const
{
    const Vector3 speed = Swinger()->ReleaseImpulse() / SwingPlayer::weight;
    return Normalize(speed + Physics::gravity * Roughly(gravityToDirectionVectorInfluence));
}

// A random value near this one. The personality's `MarginError` is a share of the value here.
float SwingAI::Roughly(float value) const { return value * Random::game.Range(1 - Personality.MarginError, 1 + Personality.MarginError); }

bool SwingAI::FindInterestInMoveDirection(const std::vector<AIInterest>& interests) const
{
    using enum AIInterest::InterestsMode;
    if (interests.empty())
        return false;
    for (const RayHit& hit : Physics::CastRayAll(Player->MovableRoot()->Position(), m_LatestMoveDirection))
        for (const AIInterest& interest : interests) {
            const SceneObject& thing = *hit.collider->object;
            if (hit.distance > interest.InterestRange)
                continue;
            if (interest.InterestMode == PLAYER) {
                const Ref<ServerPlayer> other = thing.InParents<ServerPlayer>();
                if (other && other != Player) // the first player in the way decides
                    return interest.PlayerMode == AIInterest::PlayerType::Any || other->IsHoldingItem();
            } else if (interest.InterestMode == TAG ? thing.tag == interest.InterestsTag : interest.InterestsLayer.Has(thing.layer))
                return true;
        }
    return false;
}
