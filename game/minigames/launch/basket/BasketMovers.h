#pragma once
#include "Basket.h"
#include "game/framework/contacts/CollisionEventSender.h"
#include "game/framework/contacts/Occupants.h"

// Ground that moves. Apes stand firmly on it by themselves.

// Knows who stands on it.
class BasketPlayerMover : public BRFiniteStateMachine {
public:
    Delegate<ServerPlayer&, BasketPlayerMover&> PlayerAddedEvent, PlayerRemovedEvent;
    std::vector<Ref<SceneObject>> GetPlayers() const { return m_MovingPlayers.Owners(); } // in the order of coming

    void OnCreate() override;
    void OnFrame() override;

private:
    void OnPlayerEnter(Collider& other, Ref<SceneObject> zone);
    void OnPlayerExit(Collider& other, Ref<SceneObject> zone);
    void TellIfGone(const Ref<SceneObject>& player);

    Ref<CollisionEventSender> m_CollisionSender; // on the zone above it

    Occupants m_MovingPlayers;

    CLASS(BasketPlayerMover, BRFiniteStateMachine, m_CollisionSender)
};

// A rock that sinks under whoever stands on it, and throws them off when it is told.
class BasketShootingPlayerMover : public BasketPlayerMover {
public:
    enum class EShootingMoverState { Default, Loaded, Shoot };

    float m_TimeToLoaded = 1, m_TimeToShoot = .1f;     // seconds a metre
    float m_LocalPosYLoaded = 0, m_LocalPosYShoot = 0; // metres

    void ShootAllPlayers() { ChangeState(EShootingMoverState::Shoot); }

    void OnCreate() override;

private:
    bool MoveTo(float height, float secondsPerMetre); // true: it is there
    void OnShootUpdate();
    void OnPlayerRemoved(ServerPlayer& player, BasketPlayerMover& mover);

    float m_DefaultLocalYPos = 0;

    CLASS(BasketShootingPlayerMover, BasketPlayerMover)
};

// Rocks side by side: who lands on one sends all others off theirs.
class BasketUnstableGround : public BRGameObject {
public:
    void OnCreate() override;

private:
    void OnPlayerAdded(ServerPlayer& player, BasketPlayerMover& mover);

    float m_TimeToHideForRock = 2, m_TimeToShootForRock = .06f; // seconds a metre
    float m_RockYPosShot = 1;                                   // metres

    std::vector<Ref<BasketShootingPlayerMover>> m_PlayerMovers;

    CLASS(BasketUnstableGround, BRGameObject, m_TimeToHideForRock, m_TimeToShootForRock, m_RockYPosShot)
};
