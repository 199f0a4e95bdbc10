#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// Volumes that act on whatever enters them: wind, kicks, conveyors that hurry, and where players fall out of the level.

// Pushes bodies, on entry and in every step inside. Each collider of a body counts.
class GenericForceApplier : public BRGameObject {
public:
    Vector3 AppliedForce;
    LayerMask LayerFilter;
    ForceMode forceMode = ForceMode::Force;
    bool scaleForceWithMass = false;
    bool forceInLocalSpace = false; // of the zone, with its size
    bool applyOncePerEnter = false;

    virtual void ProcessCollision(Collider& other); // asks the filter
    virtual void ProcessCollision(RigidBody& body);

    void OnEnable() override { m_InTriggerColliders.clear(); }
    void OnTriggerEnter(Collider& other) override { OnTriggerStay(other); }
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override { m_InTriggerColliders.erase(other); }

private:
    bool m_StopBeforeApplying = false;

    std::set<Ref<Collider>> m_InTriggerColliders; // that were pushed since they came in

    CLASS(GenericForceApplier, BRGameObject, AppliedForce, LayerFilter, forceMode, scaleForceWithMass, forceInLocalSpace, applyOncePerEnter,
          m_StopBeforeApplying)
};

// Pushes only for a moment after somebody has entered: then all inside.
class GenericTimedForceApplier : public GenericForceApplier {
public:
    float MaxTimeInTrigger = .2f; // seconds

    void OnTriggerEnter(Collider& other) override;
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override { m_Inside.erase(other); }

private:
    double m_TimeOfEntry = 0; // game time of the latest
    std::set<Ref<Collider>> m_Inside;

    CLASS(GenericTimedForceApplier, GenericForceApplier, MaxTimeInTrigger)
};

// A strip that hurries players along.
class FastTrack : public BRGameObject {
public:
    bool CanBoost() const { return m_CanBoost; }
    void SetCanBoost(bool canBoost); // and shows whether it does

    void OnTriggerStay(Collider& other) override;

private:
    float m_BoostMagnitude = 0; // newtons, forwards
    bool m_CanBoost = true;
    Ref<SceneObject> m_ActiveVisuals;

    CLASS(FastTrack, BRGameObject, m_BoostMagnitude, m_CanBoost, m_ActiveVisuals)
};

// Below and around a level: whoever falls in starts again.
class PlayerRespawnTrigger : public BRGameObject {
public:
    void OnTriggerEnter(Collider& other) override { OnTriggerStay(other); }
    void OnTriggerStay(Collider& other) override;

    CLASS(PlayerRespawnTrigger, BRGameObject)
};

// Only those go back whose head comes in.
class RespawnTrigger : public BRGameObject {
public:
    void OnTriggerEnter(Collider& other) override;

    CLASS(RespawnTrigger, BRGameObject)
};
