#pragma once
#include "Advice.h"
#include "game/minigames/launch/SwingLook.h"
#include "game/minigames/launch/SwingPlayer.h"

// "Hold to grab. Let go to fly!" And when? "When you're heading for a target", says Bob, and an arrow comes out of one's ape.
class SwingAdvice : public Advice {
public:
    explicit SwingAdvice(Ref<ServerPlayer> player)
        : m_Player(player.As<SwingPlayer>()),
          m_Arrow(m_Player->object->InChildren<SwingAim>(true)->transform().Find("Head")->object)
    {
    }

    bool AsksToPress(float foreseen) override
    {
        const bool rides = m_Player->IsInState(SwingPlayer::EPlayerState::ATTACHED);
        m_LetsGo = rides && (m_LetsGo || m_Arrow->IsActive() || IsHeadingForGoal(foreseen) || IsBored());
        return !m_LetsGo;
    }

private:
    // As one sees it: it goes on turning round its sling, and would fly the way it goes.
    bool IsHeadingForGoal(float foreseen) const
    {
        constexpr float begins = .2f, roughly = 20; // seconds of a ride that one doesn't judge yet, degrees
        if (m_Player->stateTime() < begins)
            return false;
        const Vector3 sling = m_Player->CurrentSling()->transform().Position();
        Vector3 arm = m_Player->MovableRoot()->Position() - sling, way = m_Player->MovableRoot()->Velocity();
        arm.z = way.z = 0;
        const Quaternion turn = AngleAxis(glm::degrees(glm::cross(arm, way).z / glm::dot(arm, arm)) * foreseen, Forward);
        return std::ranges::any_of(m_Player->Goals(), [&](Vector3 goal) { return Angle(turn * way, goal - sling - turn * arm) < roughly; });
    }

    // It leads nowhere: "let go to fly", says the phone. But "who's got the bees?" Whoever has none stays where it is safe.
    bool IsBored() const
    {
        constexpr float patience = 3; // seconds
        return m_Player->stateTime() > patience && (m_Player->sceneContext->LevelName() != "SwHunter" || m_Player->HasAnyItem());
    }

    Ref<SwingPlayer> m_Player;
    Ref<SceneObject> m_Arrow;
    bool m_LetsGo = false; // until it flies
};
