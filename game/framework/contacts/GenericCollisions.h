#pragma once
#include "GenericPhysicsController.h"

// What bodies with a GenericPhysicsController do when they touch each other or the ground: push, bounce off, land, end a dash.
class GenericCollisions : public BRMonoBehaviour {
public:
    // An additional impulse on collision, optionally limited along each axis.
    struct ExtraForce {
        float strength = 0; // newton seconds; 0: no impulse
        bool onlyWithDash = false, limited = false;
        Vector3 limit; // largest impulse along each axis, in both directions
        Vector3 Clamp(Vector3 force) const;
        RECORD(strength, onlyWithDash, limited, limit)
    };

    Ref<GenericPhysicsController> PhysicsController;
    bool IsPlayer = true; // true: others treat a collision with it as one with a player
    bool UsePlayerEffectForGround = true;

    void SetCollisionEffectScale(float newScale) { m_CurrentEffectScale = newScale; }
    static Vector3 ExtraForceClamp(Vector3 force); // limits the upward part to 15 and removes any downward part

    void OnCreate() override;
    void OnContactStart(const Contact& contact) override;

private:
    void HitPlayer(GenericCollisions& other, const Contact& contact);
    void HitOther(GenericCollisions& other, const Contact& contact);
    void Land(const Contact& contact);
    void PushAndBounce(GenericCollisions& other, const ExtraForce& push, const ExtraForce& bounce);
    void StopRising();
    void Show(const MomentaryEffect& effect, const Contact& contact) const;

    ExtraForce m_ExtraBounceForcePlayer, m_ExtraPushForcePlayer, m_ExtraBounceForceGround, m_ExtraBounceForceDefault,
        m_ExtraPushForceDefault;
    MomentaryEffect m_CollisionEffectPlayer, m_CollisionEffectGround, m_CollisionEffectDefault;
    bool b_FallOnPlayerCollision = true, b_FallOnDefaultCollision = false;
    bool m_BreaksDashPlayer = true, m_BreaksDashDefault = true;
    bool m_UsePlayerEffectForDefault = true;
    float m_CurrentEffectScale = 0;

    CLASS(GenericCollisions, BRMonoBehaviour, PhysicsController, IsPlayer, UsePlayerEffectForGround, m_ExtraBounceForcePlayer,
          m_ExtraPushForcePlayer, m_ExtraBounceForceGround, m_ExtraBounceForceDefault, m_ExtraPushForceDefault, m_CollisionEffectPlayer,
          m_CollisionEffectGround, m_CollisionEffectDefault, b_FallOnPlayerCollision, b_FallOnDefaultCollision, m_BreaksDashPlayer,
          m_BreaksDashDefault, m_UsePlayerEffectForDefault, m_CurrentEffectScale)
};
