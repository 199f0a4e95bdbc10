#pragma once
#include "Advice.h"
#include "game/level/items/PickupObjectBase.h"
#include "game/minigames/jump/runjump/RunJumpPlayer.h"
#include "game/minigames/jump/RunJumpSplineFollower.h"
#include "game/minigames/jump/scroller/ScrollerPlayer.h"
#include "game/minigames/jump/treadmill/TreadmillPlayer.h"

// "Tap to jump!", and "Tap again in the air: double jump", for anything useful above the ape's head.
class RunAdvice : public Advice {
public:
    explicit RunAdvice(Ref<ServerPlayer> player) : m_Player(player.As<HoldJumpPlayer>()) {}

    bool AsksToPress(float foreseen) override
    {
        m_Foreseen = foreseen;
        if (const auto chaser = m_Player.As<RunJumpPlayer>())
            return chaser->IsCarrier() || chaser->IsInState(HoldJumpPlayer::IN_MODIFIER) || HasCoconutAbove(*chaser->runJumpSceneContext) ||
                   HasBananasAbove() || HasCannonAbove();
        if (const auto climber = m_Player.As<ScrollerPlayer>())
            return climber->Swims() || HasFloorAbove() || HasBananasAbove(); // "Tap to go up."
        if (m_Player.As<TreadmillPlayer>())
            return IsToldByArrow() || HasBananasAbove();
        return true; // in the tutorial
    }

private:
    // "Jump over anything red": the arrow at the ape's feet says when. One tap for each arrow.
    bool IsToldByArrow()
    {
        constexpr double asksFor = .5; // seconds
        const Ref<Transform> arrow = m_Player->transform().Find("Jump");
        if (!arrow || !arrow->object->IsActive())
            m_NoArrowAt = Time::game;
        return Time::game > m_NoArrowAt && Time::game - m_NoArrowAt < asksFor;
    }

    // "Grab the most bananas." "Grab the rest!"
    bool HasBananasAbove() const
    {
        return std::ranges::any_of(FindAll<PickupObjectBase>(), [this](const auto& one) { return IsAbove(one->transform().Position()); });
    }

    // "Jump into a cannon and fly across."
    bool HasCannonAbove() const
    {
        return std::ranges::any_of(FindAll<RunJumpSplineFollower>(), [this](const auto& one) {
            return IsAbove(one->object->template Get<Collider>()->WorldBounds().center);
        });
    }

    // "Everyone else: steal it!" The coconut moves with its carrier.
    bool HasCoconutAbove(RunJumpServerSceneContext& level) const
    {
        std::optional<Vector3> coconut = level.SpecificGameState()->CoconutPlace();
        for (const Ref<ServerPlayer>& other : level.PlayerManager()->Players())
            if (other.As<RunJumpPlayer>()->IsCarrier())
                coconut->x += other->MovableRoot()->Velocity().x * m_Foreseen;
        return coconut && (IsAbove(*coconut) || (WayTo(*coconut).y > head && HasFloorAbove()));
    }

    bool HasFloorAbove() const
    {
        constexpr float ahead = 2.5f, highest = 3.5f, lowest = 2; // metres: where a jump lands, as players see the first time
        RayHit floor;
        const float there = m_Player->Direction() * ahead + m_Player->Velocity().x * m_Foreseen;
        return Physics::CastRay(m_Player->MovableRoot()->Position() + Vector3(there, highest, 0), -Up, floor, highest - lowest,
                                LayerMask::Of({"GameplayGround"}), Triggers::Ignore);
    }

    bool IsAbove(Vector3 thing) const
    {
        constexpr float ahead = 2.5f, highest = 5; // metres
        const Vector2 way = WayTo(thing);
        return way.x > 0 && way.x < ahead && way.y > head && way.y < highest;
    }

    // Metres ahead of the ape and above its feet, after the ape or the belt has moved on for `m_Foreseen` seconds.
    Vector2 WayTo(Vector3 thing) const
    {
        constexpr float belt = 12, lane = 1; // `belt`: metres per second, as players estimate it; `lane`: metres to each side
        const Vector3 way = thing - m_Player->MovableRoot()->Position();
        if (m_Player.As<TreadmillPlayer>())
            return {std::abs(way.x) < lane ? way.z - belt * m_Foreseen : Infinity, way.y};
        return {(way.x - m_Player->Velocity().x * m_Foreseen) * m_Player->Direction(), way.y};
    }

    static constexpr float head = 1.3f; // metres above the ape's feet

    Ref<HoldJumpPlayer> m_Player;
    float m_Foreseen = 0;   // seconds
    double m_NoArrowAt = 0; // game time
};
