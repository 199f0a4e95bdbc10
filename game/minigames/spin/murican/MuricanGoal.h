#pragma once
#include "game/framework/contacts/CollisionEventSender.h"
#include "game/framework/level/GameplayEvents.h"
#include "Murican.h"

class MuricanPlayer;

// Counts a goal when a ball, or an opponent who carries one, crosses its line. Its posts have the colours of the players who defend it.
class MuricanGoal : public InLevel<BRGameObject, IMuricanSceneContextInjector> {
public:
    EPlayerTeam Team() const { return m_Team; }                                                  // the team that defends it
    void SetOpen(bool open);                                                                     // while it is closed, no goal counts
    bool IsInSavingZone(SceneObject& ball) const { return m_BallsInSavingZone.contains(&ball); } // where the defending team may clear it
    void ForgetBall(SceneObject& ball);

    void OnCreate() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

private:
    void Score(Ref<MuricanPlayer> player, Ref<SceneObject> ball);
    void OnDistributedTeam(const DistributedTeamEvent&);
    void OnRoundResultsStarted(const OnRoundResultsStartedEvent&) { m_RoundEnded = true; }
    void OnBallEnteredGoalLine(Collider& ball, Ref<SceneObject>);
    void OnBallExitedGoalLine(Collider& ball, Ref<SceneObject>) { ForgetBall(*ball.object); }
    void UpdateBallSaving();

    EPlayerTeam m_Team = EPlayerTeam::None;
    Ref<CollisionEventSender> m_BallSavingZone; // in front of the line; null: players cannot clear balls
    std::vector<Ref<SceneObject>> m_Posts;      // one for each player of the team

    std::vector<Ref<MuricanPlayer>> m_PlayersInsideGoal;
    std::set<Ref<SceneObject>> m_BallsInSavingZone;
    bool m_RoundEnded = false;

    CLASS(MuricanGoal, BRGameObject, m_Team, m_BallSavingZone, m_Posts)
};
