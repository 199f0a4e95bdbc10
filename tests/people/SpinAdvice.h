#pragma once
#include "Advice.h"
#include "engine/physics/Physics.h"
#include "game/fx/PaintReceiver.h"
#include "game/level/hazards/Teleports.h"
#include "game/level/items/PickupObjectBase.h"
#include "game/minigames/spin/floater/FloaterVisionCone.h"
#include "game/minigames/spin/RotateMovePlayer.h"

// "Your arrow points at the ball? Hold to move!" Players wait until the arrow points at the nearest object that the cover and Bob have
// named, run there, let go and look again.
class SpinAdvice : public Advice {
public:
    explicit SpinAdvice(Ref<ServerPlayer> player) : m_Player(player.As<RotateMovePlayer>()) {}

    bool AsksToPress(float foreseen) override
    {
        constexpr float longAgo = .1f;
        const auto passed = static_cast<float>(Time::game - std::exchange(m_LookedAt, Time::game)); // seconds
        const float turned = DeltaAngle(std::exchange(m_Yaw, m_Player->transform().EulerAngles().y), m_Player->transform().EulerAngles().y);
        if (passed > longAgo || GuardLooks()) // the player could not press or must not press: forget the goal
            m_Goal.reset();
        else if (m_Goal) {
            if (HasArrived(foreseen))
                m_Goal.reset();
        } else if (m_Player->IsInState(Spins::ROTATE)) {
            constexpr float travels = .12f; // seconds from the thumb to the television: players press for the arrow that they see
            m_Goal = WhereTo(Euler(0, turned / passed * (foreseen - travels), 0) * m_Player->transform().Forward());
            m_WentAt = Time::game;
        }
        return m_Goal.has_value();
    }

private:
    using Spins = RotateMovePlayer::ERotatePlayerState;
    struct Goal {
        Ref<Collider> thing; // null: a position on the floor
        Vector3 place;
    };

    // "Gorilla's light coming? Let go!"
    static bool GuardLooks()
    {
        const Ref<FloaterVisionCone> light = Find<FloaterVisionCone>();
        return light && light->IsShown();
    }

    Vector3 Here() const { return m_Player->transform().Position(); }
    static Vector3 Flat(Vector3 way) { return {way.x, 0, way.z}; }

    // The goal in the arrow's direction, if there is one.
    std::optional<Goal> WhereTo(Vector3 arrow) const
    {
        constexpr float exact = 3; // degrees
        const Ref<Collider> thing = NearestThing();
        if (thing && Angle(arrow, Flat(thing->transform().Position() - Here())) < exact)
            return Goal{thing, thing->transform().Position()};
        constexpr float far = 4, much = .6f; // `far`: metres; `much`: share of the way
        if (const Vector3 place = Here() + arrow * far; !thing && ToPaint(Here(), place) > much)
            return Goal{{}, place};
        return {};
    }

    Ref<Collider> NearestThing() const
    {
        Ref<Collider> nearest;
        float distance = Infinity;
        for (const Ref<Collider>& thing : FindAll<Collider>())
            if (const float away = glm::length(Flat(thing->transform().Position() - Here())); away < distance && IsNamed(*thing, away)) {
                nearest = thing;
                distance = away;
            }
        return nearest;
    }

    // "Get the ball into the other team's goal." "Catch ducks." "Steal the bucket, it paints wide. Balloons go splash!"
    bool IsNamed(const Collider& thing, float away) const
    {
        constexpr float near = 4; // metres: farther away, there is floor to paint
        const std::string& tag = thing.object->tag;
        const Ref<RotateMovePlayer> carrier = thing.object->InParents<RotateMovePlayer>();
        const bool isTheirs = !carrier || carrier->Team != m_Player->Team || m_Player->Team == EPlayerTeam::None;
        if (tag == "Objective")
            return m_Player->IsHoldingItem() && (thing.transform().Position().x > 0) == (m_Player->Team == EPlayerTeam::One);
        if (tag == "VolleyBall" || tag == "PaintBucket")
            return !m_Player->IsHoldingItem() && isTheirs && (tag == "VolleyBall" || away < near);
        return (tag == "PaintBomb" && away < near) || thing.object->Get<PickupObjectBase>(); // ducks, and the school's bananas
    }

    // "Your arrow points the right way? Hold to run!" The share that is left to paint between two positions; 0 if one is not on the floor.
    float ToPaint(Vector3 from, Vector3 to) const
    {
        const Ref<PaintReceiver> floor = Find<PaintReceiver>();
        RayHit here, there;
        if (!floor || !Physics::CastRayAt(*floor->object->Get<Collider>(), from + Up, -Up, here) ||
            !Physics::CastRayAt(*floor->object->Get<Collider>(), to + Up, -Up, there))
            return 0;
        return floor->ShareWithoutColor(m_Player->avatarInfo->PaintColor(), here.textureCoordinate, there.textureCoordinate);
    }

    // "Run out on the left, come in on the right."
    static bool RunsOut(Vector3 place)
    {
        constexpr float near = 2; // metres
        return std::ranges::any_of(FindAll<GenericTeleport>(), [=](const Ref<GenericTeleport>& way) {
            return glm::length(Flat(way->transform().Position() - place)) < near;
        });
    }

    // True if the ape has reached its goal, runs past it or is stopped by a wall.
    bool HasArrived(float foreseen)
    {
        // `onTheWay`: seconds; `beyond`: metres; `aside`: degrees; `slow`: metres per second
        constexpr float onTheWay = 1, beyond = 1, aside = 60, slow = .5f;
        if (!m_Player->IsInState(Spins::MOVE))
            return Time::game > m_WentAt + onTheWay; // until then the press may still be on its way
        const Vector3 velocity = Flat(m_Player->LastVelocity()), ahead = m_Player->transform().Forward();
        if (m_Goal->thing)
            m_Goal->place = m_Goal->thing->transform().Position();
        else if (const Vector3 there = Here() + velocity * foreseen; ToPaint(there, there + ahead * beyond) > 0 || RunsOut(there))
            return false; // keep running
        const Vector3 way = Flat(m_Goal->place - Here()) - velocity * foreseen + ahead * beyond;
        return Angle(ahead, way) > aside || (Time::game > m_WentAt + onTheWay && glm::length(velocity) < slow);
    }

    Ref<RotateMovePlayer> m_Player;
    std::optional<Goal> m_Goal;
    double m_LookedAt = 0, m_WentAt = 0; // game time
    float m_Yaw = 0;                     // degrees, at the last call
};
