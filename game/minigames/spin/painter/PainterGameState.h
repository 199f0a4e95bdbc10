#pragma once
#include "game/framework/level/GameStateBase.h"
#include "game/fx/PaintingSystem.h"
#include "Painter.h"
#include "PainterThings.h"

class PainterBucket;
class PainterPlayer;

// Counts the painted floor, and gives each player the points for their colour. The leader gets a crown, and their paint shines. Buckets
// empty over time.
class PainterGameState : public InLevel<GameStateBase, IPainterSceneContextInjector> {
public:
    using PaintCoverage = std::array<int32_t, 4>; // one value for each player, in the player manager's order
    struct PaintCoverageChangedEvent : BRBaseEvent {
        PaintCoverage Coverage; // pixels
    };

    const std::vector<Ref<PaintReceiver>>& PaintingGrounds() const { return m_PaintingGrounds; }
    Routine SwitchPlayerToDizzy(Ref<PainterPlayer> player, float delay); // seconds

    void OnCreate() override;

protected:
    Routine OnEnterIntroToGameCR(FSMState* fromState) override;
    Routine IntroSequenceCR() override;
    Routine OnEnterGameplayStateCR(FSMState* fromState) override;
    void OnUpdateGameplayState() override;
    void OnGameTimerFinished() override;

private:
    void SeatPlayers();
    Routine LetPlayersOutCR();
    Routine CheckForRididiGroundedAndSetDizzy();
    void TurnPlayersToMiddle();

    void ComputeCoverage();
    void RaisePointsChanged(const PaintCoverage& points);
    void ShowLeader();
    void ShineForLeader();
    void EmptyBuckets(float progress);
    void OnPainterBucketPickedUp(PainterPlayer& player);

    std::vector<Ref<IntroBucket>> m_IntroBuckets;      // one for each player, who sits in the nearest one
    float m_BucketTurnDelay = 3;                       // seconds until the first player jumps out
    std::vector<Ref<SceneObject>> m_Walls;             // inactive until play begins
    std::vector<Ref<PaintReceiver>> m_PaintingGrounds; // each has a paintCoverage
    Ref<SceneObject> secondFloor;                      // sends AI players between two floors; null: there is only one

    PaintCoverage m_LastPaintCoverage{}, m_LastCoveragePoints{};
    Ref<PainterPlayer> m_Leader, m_ShinesFor; // null: nobody leads alone. m_ShinesFor changes later, after the old shine has faded
    float m_Shine = 0;                        // how much the paint of m_ShinesFor shines, 0 … 1
    float m_Duration = 0;                     // seconds
    std::vector<Ref<PainterBucket>> m_PainterBuckets;
    std::map<Ref<IntroBucket>, Ref<ServerPlayer>> m_PlayerBuckets;

    CLASS(PainterGameState, GameStateBase, m_IntroBuckets, m_BucketTurnDelay, m_Walls, m_PaintingGrounds, secondFloor)
};
