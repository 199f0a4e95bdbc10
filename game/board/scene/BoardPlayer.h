#pragma once
#include "BoardServerSceneContext.h"
#include "BoardSpace.h"
#include "engine/animation/Tween.h"
#include "game/framework/computer/BaseAI.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "UIBoardStarsWidget.h"

// A player's piece: hops from space to space, bounces off a piece on which it lands, and hits the die.
class BoardPlayer : public InLevel<ServerPlayer, IBoardSceneContextInjector> {
public:
    enum class EPlayerState {
        IDLE = static_cast<int>(EState::HIGHEST) + 1,
        ROLL_DIE, // the player's button rolls the die
        WAITING,  // another player rolls
        MOVING
    };

    Ref<BoardSpace> CurrentBoardSpace() const { return m_CurrentBoardSpace; }
    void InitPositionOnBoard(); // at the position stored in `BoardGameManager`
    void SetPositionOnBoard(int index);
    Routine EnterToSceneCR();

    void ShowLeads(bool leads);
    void GetCakeOnHead();

    void ShowPlayerStars() { m_UIStarsWidget->InitStar(playerData->StarsCount()); }
    void ShowPlayerNumbersToMove(int count) { m_UIStarsWidget->InitNumber(count); }
    Routine MoveByPlayerStars();
    Routine FlyToSpace(Ref<BoardSpace> space, float height); // `height`: metres above the higher of the two spaces
    // Each hop costs a star, or counts down the number above the piece. `moveDirectToTarget`: in a single hop.
    Routine MoveByTileAmount(int value, bool isMovedByStars = false, bool moveDirectToTarget = false);

    void OnPlayerInitialized() override;
    void OnPlayerSpawned() override { m_StartPlace = transform().Position(); }
    void OnPlayerButtonUpEvent(float duration, uint8_t buttonId) override;

    void OnCreate() override;

protected:
    Routine OnWinEnterCR(FSMState* from) override;

private:
    struct Hop {
        Ref<BoardSpace> to;
        int direction = 1;      // 1: forwards, −1: backwards
        float height = 0;       // metres
        bool costsStar = false; // false: counts down the number above the piece
        bool isThrown = false;  // by a spring, so the piece does not crouch first
    };

    Routine RollDieOnEnter(FSMState*);
    void RollDieOnExit(FSMState*);
    Routine RollTheDieCR();

    Routine HopCR(Hop hop);
    void PayHop(bool isMovedByStars);
    int ThrownBySpring(BoardSpace& space) const; // returns the number of spaces; negative: backwards
    bool CanBeBumpedFrom(const BoardSpace& space) const;
    void AnnounceBump(BoardPlayer& other) const;
    Routine CheckReachedCheckpoint();
    Vector3 PlaceOn(const BoardSpace& space) const;
    void LookAtSpace(Ref<BoardSpace> space);
    Tween LookAtCamera();

    Ref<UIBoardStarsWidget> m_UIStarsWidgetPrefab;
    Ref<TrailRenderer> m_Trail;
    Ref<SceneObject> m_Crown, m_Caked; // attached to the head

    Ref<UIBoardStarsWidget> m_UIStarsWidget;
    Ref<BoardSpace> m_CurrentBoardSpace;
    Vector3 m_StartPlace{0};
    RoutineHandle m_Roll; // from the button press until the die is hit

    CLASS(BoardPlayer, ServerPlayer, m_UIStarsWidgetPrefab, m_Trail, m_Crown, m_Caked)
};

class BoardPlayerManager : public InLevel<ServerPlayerManager, IBoardSceneContextInjector> {
public:
    Ref<BoardSpace> GetBoardSpaceByIndex(int index) const; // outside the board: the first or last space
    Ref<BoardPlayer> Piece(const std::string& guid) const { return GetPlayerFromGuid<BoardPlayer>(guid); }
    Ref<BoardPlayer> OtherPieceOnSpace(const BoardPlayer& piece, const BoardSpace& space) const; // null: there is room
    Ref<BoardPlayer> PlayerOnTurn() const; // until a player gets the die: the first player
    void RolligForPlayerOnTurn();          // gives the die to the player on turn
    void CrownLeader();                    // nobody if several players share the lead

    void OnCreate() override;

protected:
    void OnPlayersCreated() override;
    void OnPlayersInitialized() override;
    void SpawnPlayerToPosition(const std::string& guid) override;

private:
    void OnDressed(const GubboPropsChangedEvent&) { CrownLeader(); } // a new hat may cover the crown

    std::vector<Ref<BoardSpace>> m_BoardSpaces; // in the order of the path
    Ref<BoardPlayer> m_PlayerOnTurn;

    CLASS(BoardPlayerManager, ServerPlayerManager)
};

class BoardAI : public BaseAI {
    CLASS(BoardAI, BaseAI)
};
