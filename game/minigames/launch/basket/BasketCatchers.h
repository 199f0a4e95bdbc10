#pragma once
#include "Basket.h"
#include "engine/physics/Joints.h"
#include "game/framework/contacts/Occupants.h"

// Objects that catch apes in flight.

// A hook: an ape that flies past grabs it with one hand, and hangs there until the hook is disabled.
class BasketHangTrigger : public BRGameObject {
public:
    void OnCreate() override { m_Collider = object->Get<Collider>(); }
    void OnEnable() override { m_Collider->SetEnabled(true); }
    void OnDisable() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

protected:
    virtual void HangPlayer(ServerPlayer& player);
    virtual void ReleasePlayer();

    Ref<ServerPlayer> m_HangedPlayer;

private:
    Ref<Joint> m_PinToHang;
    float m_Reach = 2.5f; // metres between hook and arm within which an ape can grab it

    Ref<Collider> m_Collider;
    Occupants m_PlayersInRange;

    CLASS(BasketHangTrigger, BRGameObject, m_PinToHang, m_Reach)
};

// A hook from which the ape can be shot again.
class BasketHangShootTrigger : public BasketHangTrigger {
protected:
    void HangPlayer(ServerPlayer& player) override;
    void ReleasePlayer() override;

private:
    void AimFromHere();
    void OnPlayerShot(ServerPlayer&) { ReleasePlayer(); }

    Ref<Transform> m_ShootDirection;       // its up axis
    Vector2 m_ShootingAngleRange{-10, 10}; // degrees to both sides
    float m_DelaySwitchToShoot = .1f;      // seconds
    float m_HoldsFor = 4;                  // seconds until the ape's arm is tired and it falls

    CLASS(BasketHangShootTrigger, BasketHangTrigger, m_ShootDirection, m_ShootingAngleRange, m_DelaySwitchToShoot, m_HoldsFor)
};

// A sticky web: an ape that flies into it head first sticks there, and can be shot out of it.
class BasketStickyWeb : public BRGameObject {
public:
    void OnTriggerEnter(Collider& other) override;

private:
    void ReleasePlayer(ServerPlayer& player);

    Ref<Transform> m_ShootDirection;       // its up axis
    Vector2 m_ShootingAngleRange{-80, 80}; // degrees to both sides
    float m_HoldsFor = 3;                  // seconds until the web lets go

    std::map<Ref<ServerPlayer>, double> m_SticksFrom; // game time from which a player can stick again, so that a released ape flies on

    CLASS(BasketStickyWeb, BRGameObject, m_ShootDirection, m_ShootingAngleRange, m_HoldsFor)
};
