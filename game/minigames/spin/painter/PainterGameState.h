#pragma once
#include "game/framework/level/GameStateBase.h"
#include "game/fx/PaintingSystem.h"
#include "Painter.h"
#include "PainterThings.h"

class PainterBucket;
class PainterPlayer;

// Counts the painted floor, gives each player the points for their colour, and crowns who leads, whose paint shines. Buckets get emptier
// with the time.
class PainterGameState : public InLevel<GameStateBase, IPainterSceneContextInjector> {
public:
    using PaintCoverage = std::array<int32_t, 4>; // of each player, in the manager's order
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
    void TellPoints(const PaintCoverage& points);
    void ShowLeader();
    void ShineForLeader();
    void EmptyBuckets(float progress);
    void OnPainterBucketPickedUp(PainterPlayer& player);

    std::vector<Ref<IntroBucket>> m_IntroBuckets;      // one for each player: the nearest is theirs
    float m_BucketTurnDelay = 3;                       // seconds until the first of them is left
    std::vector<Ref<SceneObject>> m_Walls;             // not there before the game
    std::vector<Ref<PaintReceiver>> m_PaintingGrounds; // each with a paintCoverage
    Ref<SceneObject> secondFloor;                      // none, or what sends computer players between two floors

    PaintCoverage m_LastPaintCoverage{}, m_LastCoveragePoints{};
    Ref<PainterPlayer> m_Leader, m_ShinesFor; // none: nobody leads alone
    float m_Shine = 0;                        // of that one's paint, 0 … 1
    float m_Duration = 0;                     // seconds
    std::vector<Ref<PainterBucket>> m_PainterBuckets;
    std::map<Ref<IntroBucket>, Ref<ServerPlayer>> m_PlayerBuckets;

    CLASS(PainterGameState, GameStateBase, m_IntroBuckets, m_BucketTurnDelay, m_Walls, m_PaintingGrounds, secondFloor)
};
