#pragma once
#include "Basket.h"
#include "engine/physics/Joints.h"
#include "game/framework/contacts/Occupants.h"

// What catches apes in flight.

// A hook: whoever flies by gets hold of it with one hand, and hangs there until it is switched off.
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
    float m_Reach = 2.5f; // metres from there to the arm by which it hangs

    Ref<Collider> m_Collider;
    Occupants m_PlayersInRange;

    CLASS(BasketHangTrigger, BRGameObject, m_PinToHang, m_Reach)
};

// … and may let itself be shot from there.
class BasketHangShootTrigger : public BasketHangTrigger {
protected:
    void HangPlayer(ServerPlayer& player) override;
    void ReleasePlayer() override;

private:
    void AimFromHere();
    void OnPlayerShot(ServerPlayer&) { ReleasePlayer(); }

    Ref<Transform> m_ShootDirection;       // upwards of it
    Vector2 m_ShootingAngleRange{-10, 10}; // degrees to both sides
    float m_DelaySwitchToShoot = .1f;      // seconds
    float m_HoldsFor = 4;                  // seconds: then its arm is tired

    CLASS(BasketHangShootTrigger, BasketHangTrigger, m_ShootDirection, m_ShootingAngleRange, m_DelaySwitchToShoot, m_HoldsFor)
};

// A sticky web: whoever flies into it head first sticks, and is shot out of it.
class BasketStickyWeb : public BRGameObject {
public:
    void OnTriggerEnter(Collider& other) override;

private:
    void ReleasePlayer(ServerPlayer& player);

    Ref<Transform> m_ShootDirection;       // upwards of it
    Vector2 m_ShootingAngleRange{-80, 80}; // degrees to both sides
    float m_HoldsFor = 3;                  // seconds: then it lets go

    std::map<Ref<ServerPlayer>, double> m_SticksFrom; // game time: whoever is only just out flies on

    CLASS(BasketStickyWeb, BRGameObject, m_ShootDirection, m_ShootingAngleRange, m_HoldsFor)
};
