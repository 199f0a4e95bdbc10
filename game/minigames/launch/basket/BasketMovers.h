#pragma once
#include "Basket.h"
#include "game/framework/contacts/CollisionEventSender.h"
#include "game/framework/contacts/Occupants.h"

// Moving ground. It need not carry the apes along: they stay on it by themselves.

// Keeps track of the players that stand on it.
class BasketPlayerMover : public BRFiniteStateMachine {
public:
    Delegate<ServerPlayer&, BasketPlayerMover&> PlayerAddedEvent, PlayerRemovedEvent;
    std::vector<Ref<SceneObject>> GetPlayers() const { return m_MovingPlayers.Owners(); } // in order of arrival

    void OnCreate() override;
    void OnFrame() override;

private:
    void OnPlayerEnter(Collider& other, Ref<SceneObject> zone);
    void OnPlayerExit(Collider& other, Ref<SceneObject> zone);
    void RaiseEventIfGone(const Ref<SceneObject>& player);

    Ref<CollisionEventSender> m_CollisionSender; // on the trigger zone above the ground

    Occupants m_MovingPlayers;

    CLASS(BasketPlayerMover, BRFiniteStateMachine, m_CollisionSender)
};

// A rock that sinks under the apes that stand on it, and shoots them off when ShootAllPlayers is called.
class BasketShootingPlayerMover : public BasketPlayerMover {
public:
    enum class EShootingMoverState { Default, Loaded, Shoot };

    float m_TimeToLoaded = 1, m_TimeToShoot = .1f;     // seconds per metre
    float m_LocalPosYLoaded = 0, m_LocalPosYShoot = 0; // metres

    void ShootAllPlayers() { ChangeState(EShootingMoverState::Shoot); }

    void OnCreate() override;

private:
    bool MoveTo(float height, float secondsPerMetre); // true: it has arrived
    void OnShootUpdate();
    void OnPlayerRemoved(ServerPlayer& player, BasketPlayerMover& mover);

    float m_DefaultLocalYPos = 0;

    CLASS(BasketShootingPlayerMover, BasketPlayerMover)
};

// Rocks side by side: an ape that lands on one makes the other rocks shoot their apes off.
class BasketUnstableGround : public BRGameObject {
public:
    void OnCreate() override;

private:
    void OnPlayerAdded(ServerPlayer& player, BasketPlayerMover& mover);

    float m_TimeToHideForRock = 2, m_TimeToShootForRock = .06f; // seconds per metre
    float m_RockYPosShot = 1;                                   // metres

    std::vector<Ref<BasketShootingPlayerMover>> m_PlayerMovers;

    CLASS(BasketUnstableGround, BRGameObject, m_TimeToHideForRock, m_TimeToShootForRock, m_RockYPosShot)
};
