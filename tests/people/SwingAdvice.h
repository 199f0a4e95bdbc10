#pragma once
#include "Advice.h"
#include "game/minigames/launch/ssoccer/SSoccer.h"
#include "game/minigames/launch/SwingVisuals.h"

// "Hold to grab. Let go to fly!" Players let go "when you're heading for a target", as Bob says, or when an arrow comes out of their ape.
class SwingAdvice : public Advice {
public:
    explicit SwingAdvice(Ref<ServerPlayer> player)
        : m_Player(player.As<SwingPlayer>()),
          m_Arrow(m_Player->object->InChildren<SwingFlightPreview>(true)->transform().Find("Head")->object)
    {
    }

    bool AsksToPress(float foreseen) override
    {
        const bool rides = m_Player->IsInState(SwingPlayer::EPlayerState::ATTACHED);
        if (std::exchange(m_Rides, rides) && !rides)
            m_Learnt = (1 + m_Learnt) / 2;
        m_LetsGo = rides && (m_LetsGo || m_Arrow->IsActive() || IsHeadingForGoal(foreseen) || IsBored());
        return !m_LetsGo;
    }

private:
    // Judged as players see it: the ape keeps turning around its sling.
    bool IsHeadingForGoal(float foreseen) const
    {
        const auto footballer = m_Player.As<SSoccerPlayer>();
        const float begins = footballer ? .8f : .2f; // seconds of a ride before players judge it
        const float roughly = footballer ? 20 : 8;   // degrees: an ape that passes close to a ball still hits it
        if (m_Player->stateTime() < begins)
            return false;
        const Vector3 sling = m_Player->CurrentSling()->transform().Position();
        Vector3 arm = m_Player->MovableRoot()->Position() - sling, way = m_Player->MovableRoot()->Velocity();
        arm.z = way.z = 0;
        const Quaternion turn = AngleAxis(glm::degrees(glm::cross(arm, way).z / glm::dot(arm, arm)) * foreseen, Forward);
        const Vector3 flight = footballer ? turn * way : Flight(turn * way, turn * arm);
        std::vector<Vector3> goals = m_Player->Goals();
        if (footballer && goals.empty()) // the ball is behind the player: fly back to the own goal
            goals.push_back(sling - Right * footballer->Forwards() * 8.f);
        return std::ranges::any_of(goals, [&](Vector3 goal) { return Angle(flight, goal - sling - turn * arm) < roughly; });
    }

    // At first, players expect to fly in the direction in which they move. Each flight teaches them that they fly further outwards and
    // fall.
    Vector3 Flight(Vector3 way, Vector3 arm) const
    {
        constexpr float falls = .5f; // relative to the length of the direction
        return Normalize(Lerp(Normalize(way), Normalize(arm), m_Learnt / 2)) - Up * (falls * m_Learnt);
    }

    // True when the ape has swung for so long that a person would let go. In SwHunter, a player without bees is safe on the sling and
    // stays.
    bool IsBored() const
    {
        constexpr float patience = 3; // seconds
        return m_Player->stateTime() > patience && (m_Player->sceneContext->LevelName() != "SwHunter" || m_Player->HasAnyItem());
    }

    Ref<SwingPlayer> m_Player;
    Ref<SceneObject> m_Arrow;
    bool m_Rides = false, m_LetsGo = false; // m_LetsGo stays true until the ape flies
    float m_Learnt = 0;                     // 1: the player knows how apes fly
};
