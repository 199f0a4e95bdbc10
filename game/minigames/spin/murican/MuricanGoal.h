#pragma once
#include "game/framework/contacts/CollisionEventSender.h"
#include "game/framework/level/GameplayEvents.h"
#include "Murican.h"

class MuricanPlayer;

// Whatever ball, or whoever carries one, gets behind its line is a goal. Its posts wear the colours of those who defend it.
class MuricanGoal : public InLevel<BRGameObject, IMuricanSceneContextInjector> {
public:
    EPlayerTeam Team() const { return m_Team; }                                                  // who defends it
    void SetOpen(bool open);                                                                     // closed, nothing counts
    bool IsInSavingZone(SceneObject& ball) const { return m_BallsInSavingZone.contains(&ball); } // its team may clear it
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
    Ref<CollisionEventSender> m_BallSavingZone; // before the line; none: nobody clears balls
    std::vector<Ref<SceneObject>> m_Posts;      // one for each of the team

    std::vector<Ref<MuricanPlayer>> m_PlayersInsideGoal;
    std::set<Ref<SceneObject>> m_BallsInSavingZone;
    bool m_RoundEnded = false;

    CLASS(MuricanGoal, BRGameObject, m_Team, m_BallSavingZone, m_Posts)
};
