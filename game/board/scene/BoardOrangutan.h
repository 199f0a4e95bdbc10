#pragma once
#include "BoardServerSceneContext.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "game/audio/AudioHelper.h"
#include "game/foundation/BRFiniteStateMachine.h"

class BoardPlayer;
class BoardSpace;
class UIBoardStarsWidget;

// The orangutan that chases a player who plays alone. It wakes up after the first minigame, and after each later one it follows the
// player space by space, with a cake in its hand.
class BoardOrangutan : public InLevel<BRFiniteStateMachine, IBoardSceneContextInjector> {
public:
    enum class EState { IDLE, SLEEPING, WAKINGUP, MOVING, WIN };

    void ShowNumbersToMove(int count);
    Routine MoveToSpaceCR(int index); // ends at that space, or as soon as it has caught the player
    bool IsWinner() const { return IsInState(EState::WIN); }
    Routine ReachedCheckpointCR(); // for when the player reaches a checkpoint: the cake grows
    Routine ComeTooLateCR(Vector3 seat);

    void OnCreate() override;
    void OnFirstFrame() override { InitPositionOnBoard(); }
    void OnDestroy() override;

private:
    void InitPositionOnBoard();
    void SleepingOnEnter(FSMState*);
    Routine WakingUpOnEnterCR(FSMState*);
    Routine MovingOnEnterCR(FSMState*);
    Routine HopCR(Ref<BoardSpace> to);
    Routine OnWinEnterCR(FSMState*);
    Routine ThrowCakeCR(Ref<BoardPlayer> player);
    void LookAtSpace(int index, float duration);
    Ref<BoardSpace> Space(int index) const;
    float HopTime() const { return BoardSceneContext->BoardRules()->OrangutanOneTileMovingTime; }

    Ref<UIBoardStarsWidget> m_UIStarsWidget;
    Ref<Transform> m_Cake;
    Vector3 offset{0}; // metres, relative to the space that it hops to

    Ref<Animator> m_Animator;
    Ref<BoardSpace> m_CurrentBoardSpace, m_TargetBoardSpace; // the first one is null until it enters the board
    AudioClipHandle m_DrumrollSFX;

    CLASS(BoardOrangutan, BRFiniteStateMachine, m_UIStarsWidget, m_Cake, offset)
};
