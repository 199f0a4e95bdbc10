#pragma once
#include "Murican.h"

class MuricanPlayer;

// Behind the goal line: whatever ball, or whoever carries one, gets in here is a goal.
class MuricanGoal : public InLevel<BRGameObject, IMuricanSceneContextInjector> {
public:
    EPlayerTeam Team() const { return m_Team; } // who defends it
    void SetOpen(bool open);                    // closed, nothing counts

    void OnCreate() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

private:
    void Score(Ref<MuricanPlayer> player, Ref<SceneObject> ball);
    void OnRoundResultsStarted(const OnRoundResultsStartedEvent&) { m_RoundEnded = true; }

    EPlayerTeam m_Team = EPlayerTeam::None;

    std::vector<Ref<MuricanPlayer>> m_PlayersInsideGoal;
    bool m_RoundEnded = false;

    CLASS(MuricanGoal, BRGameObject, m_Team)
};
