#pragma once
#include "engine/animation/Animator.h"
#include "engine/render/ParticleSystem.h"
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

private:
    double m_TimeOfEntry = 0; // game time of the latest

    CLASS(GenericTimedForceApplier, GenericForceApplier, MaxTimeInTrigger)
};

// Blows for a while and rests for a while. The nearest animator above it and the particles below that show which.
class CyclingForceApplier : public GenericTimedForceApplier {
public:
    void OnCreate() override;
    void OnEnable() override;
    void OnPhysicsStep() override;

protected:
    virtual void Blow(bool on);

private:
    bool m_ShouldCycleApplier = true;
    float m_CycleInterval = 3; // seconds that it blows, and that it does not

    Ref<Animator> m_Animator;
    Ref<ParticleSystem> m_particles;
    Ref<Collider> m_Trigger;
    double m_ChangesAt = 0; // game time
    bool m_Blows = true;

    CLASS(CyclingForceApplier, GenericTimedForceApplier, m_ShouldCycleApplier, m_CycleInterval)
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
