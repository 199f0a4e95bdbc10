#pragma once
#include "BoardServerSceneContext.h"
#include "BoardSpace.h"
#include "engine/animation/Tween.h"
#include "game/framework/computer/BaseAI.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "UIBoardStarsWidget.h"

// A player's piece: hops from space to space, off the heads of those who stand there, and hits the die.
class BoardPlayer : public InLevel<ServerPlayer, IBoardSceneContextInjector> {
public:
    enum class EPlayerState {
        IDLE = static_cast<int>(EState::HIGHEST) + 1,
        ROLL_DIE, // its button rolls
        WAITING,  // somebody else does
        MOVING
    };

    Ref<BoardSpace> CurrentBoardSpace() const { return m_CurrentBoardSpace; }
    void InitPositionOnBoard(); // where the board remembers it
    void SetPositionOnBoard(int index);
    Routine EnterToSceneCR();

    void ShowLeads(bool leads);
    void GetCakeOnHead();

    void ShowPlayerStars() { m_UIStarsWidget->InitStar(playerData->StarsCount()); }
    void ShowPlayerNumbersToMove(int count) { m_UIStarsWidget->InitNumber(count); }
    Routine MoveByPlayerStars();
    Routine FlyToSpace(Ref<BoardSpace> space, float height); // metres above the higher end of its way
    // Each hop costs a star, or counts the number down. Directly: in one hop.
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
        int direction = 1;      // 1: on, −1: back
        float height = 0;       // metres
        bool costsStar = false; // else it counts the number down
        bool isThrown = false;  // by a spring: it needs no run-up
    };

    Routine RollDieOnEnter(FSMState*);
    void RollDieOnExit(FSMState*);
    Routine RollTheDieCR();

    Routine HopCR(Hop hop);
    void PayHop(bool isMovedByStars);
    int ThrownBySpring(BoardSpace& space) const; // by so many spaces
    bool CanBeBumpedFrom(const BoardSpace& space) const;
    void AnnounceBump(BoardPlayer& other) const;
    Routine CheckReachedCheckpoint();
    Vector3 PlaceOn(const BoardSpace& space) const;
    void LookAtSpace(Ref<BoardSpace> space);
    Tween LookAtCamera();

    Ref<UIBoardStarsWidget> m_UIStarsWidgetPrefab;
    Ref<TrailRenderer> m_Trail;
    Ref<SceneObject> m_Crown, m_Caked; // become parts of its head

    Ref<UIBoardStarsWidget> m_UIStarsWidget;
    Ref<BoardSpace> m_CurrentBoardSpace;
    Vector3 m_StartPlace{0};
    RoutineHandle m_Roll; // from the press on

    CLASS(BoardPlayer, ServerPlayer, m_UIStarsWidgetPrefab, m_Trail, m_Crown, m_Caked)
};

class BoardPlayerManager : public InLevel<ServerPlayerManager, IBoardSceneContextInjector> {
public:
    Ref<BoardSpace> GetBoardSpaceByIndex(int index) const; // the nearest one for places beyond the ends
    Ref<BoardPlayer> Piece(const std::string& guid) const { return GetPlayerFromGuid<BoardPlayer>(guid); }
    Ref<BoardPlayer> OtherPieceOnSpace(const BoardPlayer& piece, const BoardSpace& space) const; // none: there is room
    Ref<BoardPlayer> PlayerOnTurn() const;                                                       // the first one until somebody may roll
    void RolligForPlayerOnTurn();                                                                // gives the die to whoever is on turn
    void CrownLeader();                                                                          // nobody while several are ahead

    void OnCreate() override;

protected:
    void OnPlayersCreated() override;
    void OnPlayersInitialized() override;
    void SpawnPlayerToPosition(const std::string& guid) override;

private:
    void OnDressed(const GubboPropsChangedEvent&) { CrownLeader(); } // a new hat may cover the crown

    std::vector<Ref<BoardSpace>> m_BoardSpaces; // in the order in which they are walked
    Ref<BoardPlayer> m_PlayerOnTurn;

    CLASS(BoardPlayerManager, ServerPlayerManager)
};

class BoardAI : public BaseAI {
    CLASS(BoardAI, BaseAI)
};
