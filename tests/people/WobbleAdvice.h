#pragma once
#include "Advice.h"
#include "game/minigames/jump/flagpull/FlagPullPole.h"
#include "game/minigames/jump/rhinojump/RhinoBarrels.h"
#include "game/minigames/jump/volley/VolleyBalls.h"
#include "game/minigames/jump/WobbleLevelObjects.h"

// "Tap to jump the way your ape leans! Wait till it leans the right way." In the air, no instruction asks for a press.
class WobbleAdvice : public Advice {
public:
    explicit WobbleAdvice(Ref<ServerPlayer> player) : m_Player(player.As<WobbleJumpPlayer>()) {}

    bool AsksToPress(float foreseen) override
    {
        if (!m_Player->IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND))
            return false;
        if (const auto racer = m_Player.As<FlagPullPlayer>())
            return !racer->IsOnPole() && AsksToGrabRing(foreseen);
        if (m_Player.As<RhinoJumpPlayer>())
            return AsksToLeapOver(foreseen);
        return !m_Player.As<VolleyPlayer>() || AsksToHitBall(foreseen);
    }

private:
    // True when a ring glows for the player ("A ring glows in your color? Jump!"), or when another ape holds the ring and the player's own
    // ape leans towards it ("Knock others off!").
    bool AsksToGrabRing(float foreseen) const
    {
        if (FindRecursive(m_Player->transform(), "Shine")->object->IsActive())
            return true;
        const Ref<FlagRing> ring = Find<FlagPullPole>()->RingBeside(*m_Player.As<FlagPullPlayer>());
        return ring->Holder() && LeansTo(ring->Middle(), foreseen);
    }

    // "Jump over the rolling barrels." "Let presents hit you: bananas burst out!" "Jump against the drum: your points count double."
    bool AsksToLeapOver(float foreseen) const
    {
        const auto comes = [&](const Ref<RhinoBarrel>& barrel) {
            const bool swells = barrel->transform().Find("Grin") != nullptr; // "Pumpkins swell as they roll. Jump early!"
            const float near = swells ? 6 : 5, low = 1.5f;                   // metres
            const Vector3 way = m_Player->MovableRoot()->Position() - barrel->transform().Position();
            const Vector3 speed = barrel->object->Get<RigidBody>()->Velocity();
            const float left = std::abs(way.x) + std::max(0.f, -way.y - low); // the barrel rolls down the trunk first
            return !barrel->ContainsRewards() && way.x * speed.x > 0 && left - glm::length(speed) * foreseen < near;
        };
        const auto isThere = [&](const auto& good) { return LeansTo(good->transform().Position(), foreseen); };
        return std::ranges::any_of(FindAll<RhinoBarrel>(), comes) || std::ranges::any_of(FindAll<RhinoJumpCollectibleItem>(), isThere) ||
               (!m_Player->IsInBonusPeriod() && std::ranges::any_of(FindAll<WobbleBouncingBongo>(), isThere));
    }

    // "A ring on the sand in your color? Your ball!" "Tap when it leans towards the net."
    bool AsksToHitBall(float foreseen) const
    {
        if (Find<VolleyLandingSpot>()->WhoseBall() != m_Player)
            return false;
        const Ref<SceneObject> ball = Find<BallManager>()->CurrentBall();
        const Vector3 place = ball ? ball->transform().Position() + ball->Get<RigidBody>()->Velocity() * foreseen : Vector3(0);
        const Vector3 net(0);
        return place.x * m_Player->MovableRoot()->Position().x > 0 && LeansTo(net, foreseen); // the ball is on their side
    }

    bool LeansTo(Vector3 place, float seconds) const
    {
        constexpr float far = 20, roughly = 9; // degrees
        const Vector3 way = place - m_Player->Puppet->Pelvis()->transform().Position();
        const float wanted = std::atan2(way.x, way.y) * 180 / Pi;
        return std::abs(std::clamp(wanted, -far, far) - m_Player->Wobbler()->Lean(seconds)) < roughly;
    }

    Ref<WobbleJumpPlayer> m_Player;
};
