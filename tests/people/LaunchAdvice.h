#pragma once
#include "Advice.h"
#include "engine/physics/Physics.h"
#include "game/minigames/launch/GolfShootingPlayer.h"

// "Hold for power. Let go to fly!" Players hold the button when their arrow points at the target, until they see that the meter is full.
// Then they watch where they fly, and correct their aim the next time.
class LaunchAdvice : public Advice {
public:
    explicit LaunchAdvice(Ref<ServerPlayer> player) : m_Player(player.As<GolfShootingPlayer>()) {}

    bool AsksToPress(float foreseen) override
    {
        if (m_Player->IsInState(GolfShootingPlayer::IN_AIR)) {
            LookWhereItFlies();
            return HasSecondLine(*m_Player) && BeginsToFall(foreseen);
        }
        if (std::exchange(m_Flies, false) && m_Wanted)
            Learn();
        if (m_Player->IsInState(GolfShootingPlayer::SHOOTING_DIRECTION))
            m_Holds = m_Holds || PointsTheRightWay(foreseen);
        else if (m_Player->IsInState(GolfShootingPlayer::SHOOTING_POWER))
            m_Holds = m_Holds && !HasEnoughPower(foreseen);
        return m_Holds;
    }

private:
    static constexpr float seenFull = 1.2f; // hold time, relative to the time that fills the meter

    // The hoop, or the nearest vase. Null: fly as far as possible.
    Ref<Transform> FindWanted() const
    {
        Ref<Transform> nearest;
        for (const Ref<Collider>& thing : FindAll<Collider>())
            if (thing->object->tag == "Objective" && m_Player->sceneContext->Config()->LevelName != "Long" &&
                (!nearest || glm::length(WayTo(thing->transform())) < glm::length(WayTo(*nearest))))
                nearest = &thing->transform();
        return nearest;
    }

    Vector3 WayTo(const Transform& thing) const { return thing.Position() - m_Player->DirectionTrail()->Position(); }

    static float DegreesUpwards(Vector3 way) { return glm::degrees(std::atan2(way.y, std::abs(way.x))); }

    // True when the arrow has approached the wanted direction and begins to move away from it.
    bool PointsTheRightWay(float foreseen)
    {
        constexpr float far = 45; // degrees: the angle at which people throw something to make it fly far
        if (!m_Wanted)
            m_Wanted = FindWanted();
        m_Straight = m_Wanted ? DegreesUpwards(WayTo(*m_Wanted)) : far;
        const float offBy = std::abs(DegreesUpwards(m_Player->AimIn(foreseen)) - m_Straight - m_Above);
        const bool nears = m_OffBy < Infinity && offBy < m_OffBy;
        m_OffBy = offBy;
        return std::exchange(m_Nears, nears) && !nears;
    }

    bool HasEnoughPower(float foreseen)
    {
        m_Stood = DegreesUpwards(m_Player->DirectionTrail()->Up()) - m_Straight;
        return (m_Player->stateTime() + foreseen) / m_Player->Rules()->MaxPowerPressDuration > m_Enough;
    }

    // True from the moment players see the ape fall, for as long as a tap takes. An ape that will have landed by then does not count: the
    // tap would shoot it in whatever direction the arrow points.
    bool BeginsToFall(float foreseen) const
    {
        constexpr float seen = .3f, tap = .12f, high = 1; // `seen`, `tap`: seconds; `high`: metres
        const RigidBody& belly = *m_Player->MovableRoot();
        const float gravity = glm::length(Physics::gravity), falls = -belly.Velocity().y / gravity; // seconds
        const float height = belly.Position().y - gravity * foreseen * (falls + foreseen / 2);
        return falls > seen && falls < seen + tap && height > high;
    }

    void LookWhereItFlies()
    {
        if (!std::exchange(m_Flies, true)) {
            m_Holds = m_Nears = m_FliesHigh = m_FliesOver = false;
            m_OffBy = Infinity;
            m_Had = m_Player->playerData->PointsCount();
            m_From = m_Player->MovableRoot()->Position().x;
        }
        if (!m_Wanted)
            return;
        const Vector3 place = m_Player->MovableRoot()->Position(), wanted = m_Wanted->Position();
        m_FliesHigh = m_FliesHigh || place.y > wanted.y;
        m_FliesOver = m_FliesOver || (place.y > wanted.y && (place.x > wanted.x) == (wanted.x > m_From));
    }

    // Repeats a successful shot, and corrects an unsuccessful one.
    void Learn()
    {
        constexpr float other = 10, steep = 50, sooner = .15f; // `other`, `steep`: degrees; `sooner`: share of what fills the meter
        m_Wanted = nullptr;
        if (m_Player->playerData->PointsCount() > m_Had) {
            m_Above = (m_Above + m_Stood) / 2; // players also remember what went well before
            return;
        }
        m_Above = m_Stood;
        if (m_FliesOver) {
            m_Enough -= sooner;
            return;
        }
        m_Enough = std::min(m_Enough + sooner, seenFull);
        m_Above += m_FliesHigh && m_Straight + m_Stood > steep ? -other : other;
    }

    Ref<GolfShootingPlayer> m_Player;
    Ref<Transform> m_Wanted;

    float m_Straight = 0;           // degrees upwards to the target
    float m_Above = 0, m_Stood = 0; // degrees above m_Straight: where the arrow should point, and where it did
    float m_OffBy = Infinity;       // degrees between the arrow and the wanted direction
    float m_Enough = seenFull;      // hold time, measured like seenFull
    bool m_Nears = false;           // the arrow approaches the wanted direction
    bool m_Holds = false;

    bool m_Flies = false, m_FliesHigh = false, m_FliesOver = false;
    int m_Had = 0;    // points at the start of the flight
    float m_From = 0; // x at the start of the flight: whatever catches apes may throw them back
};
