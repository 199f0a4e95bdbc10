#pragma once
#include "BoardServerSceneContext.h"
#include "game/framework/level/GameStateBase.h"
#include "game/ui/shared/MenuEvents.h"

class BoardPlayer;

// Runs one turn on the board, from the stars of the last game to the next game. The board's scene is created anew for each turn.
class BoardGameState : public InLevel<GameStateBase, IBoardSceneContextInjector> {
public:
    enum class EBoardGameState : uint8_t {
        ROLL_DICE = 6,
        MOVING_ON_BOARD,
        DO_ACTION_ON_BOARD_SPACE,
        THE_END,
        SURVIVAL_OGANGUTAN_WAKEUP,
        SURVIVAL_OGANGUTANS_TURN,
        SURVIVAL_GAME_OVER
    };
    using enum EBoardGameState;

    void RollDice();
    void FinishRollDie(); // the die is thrown: the piece can move
    Vector3 NextSeat();   // position of the next free seat on the winners' couch

    void SetAmbientMusicEnabled(bool enabled) override;
    void OnGameIntroFinished() override;

    void OnCreate() override;

protected:
    Routine OnEnterIntroToGameCR(FSMState* from) override;
    Routine OnEnterGameplayStateCR(FSMState* from) override;

private:
    using ETheDieFaces = BoardGameConfig::ETheDieFaces;
    using Piece = Ref<BoardPlayer>;
    struct TheDieVisualPrefab { // the effect of a special face on a piece
        ETheDieFaces Face = ETheDieFaces::NONE;
        Ref<SceneObject> Prefab;
        float DelayToTriggerMovement = 0; // seconds from the start of the effect until the piece moves
        RECORD(Face, Prefab, DelayToTriggerMovement)
    };

    // The turn
    Routine EnterPlayersCR();
    Routine HopByStarsCR();
    bool CheckForWinners();
    Routine OnEnterRollDiceCR(FSMState*);
    void OnExitRollDice(FSMState*);
    void OnRollingTimeOut();
    Routine OnEnterDoActionCR(FSMState*);
    void SendBoardState() const;

    // Effects of the die, in BoardMoves.cpp
    Routine OnEnterMovingCR(FSMState*);
    Routine SwapCR(Piece roller);
    Routine HopAfterHitCR(Piece roller);
    Routine HammerCR(Piece roller);
    Routine ZapCR(Piece roller);
    Routine StepsCR(Piece roller, int steps);
    Routine HitCR(Piece piece, ETheDieFaces face);                       // moves the camera to the piece first
    float ShowEffect(const BoardPlayer& piece, ETheDieFaces face) const; // returns the seconds until the piece moves

    // The end
    Routine OnEnterTheEndCR(FSMState*);
    void GiveStarsByPlace() const;
    Routine OnEnterWakeUpCR(FSMState*);
    Routine OnEnterOrangutansTurnCR(FSMState*);
    Routine OnEnterGameOverCR(FSMState*);
    void OnRemoteUIButtonPressed(const RemoteUIButtonPressed& e);

    Ref<Transform> m_CouchTransform; // its children are the seats
    std::vector<TheDieVisualPrefab> m_VisualPrefabs;
    Ref<Animator> m_BananaTrophy;

    size_t m_TakenSeats = 0;

    CLASS(BoardGameState, GameStateBase, m_CouchTransform, m_VisualPrefabs, m_BananaTrophy)
};
