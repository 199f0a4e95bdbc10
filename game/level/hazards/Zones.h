#pragma once
#include "engine/animation/Animator.h"
#include "engine/render/ParticleSystem.h"
#include "game/foundation/BRMonoBehaviour.h"

// Trigger volumes that affect what enters them: wind, kicks, speed strips, and zones that respawn players who fall out of the level.

// Pushes bodies on entry and in every physics step while they are inside, once for each of their colliders.
class GenericForceApplier : public BRGameObject {
public:
    Vector3 AppliedForce;
    LayerMask LayerFilter;
    ForceMode forceMode = ForceMode::Force;
    bool scaleForceWithMass = false;
    bool forceInLocalSpace = false; // AppliedForce is in the zone's local space, including its scale
    bool applyOncePerEnter = false;

    virtual void ProcessCollision(Collider& other); // checks LayerFilter
    virtual void ProcessCollision(RigidBody& body);

    void OnEnable() override { m_InTriggerColliders.clear(); }
    void OnTriggerEnter(Collider& other) override { OnTriggerStay(other); }
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override { m_InTriggerColliders.erase(other); }

private:
    bool m_StopBeforeApplying = false;

    std::set<Ref<Collider>> m_InTriggerColliders; // colliders already pushed since they entered

    CLASS(GenericForceApplier, BRGameObject, AppliedForce, LayerFilter, forceMode, scaleForceWithMass, forceInLocalSpace, applyOncePerEnter,
          m_StopBeforeApplying)
};

// Pushes everything inside, but only for a moment after something has entered.
class GenericTimedForceApplier : public GenericForceApplier {
public:
    float MaxTimeInTrigger = .2f; // seconds

    void OnTriggerEnter(Collider& other) override;
    void OnTriggerStay(Collider& other) override;

private:
    double m_TimeOfEntry = 0; // game time of the latest entry

    CLASS(GenericTimedForceApplier, GenericForceApplier, MaxTimeInTrigger)
};

// Alternates between blowing and resting. The nearest `Animator` in its parents, and the first particle system below that animator, run
// only while it blows.
class CyclingForceApplier : public GenericTimedForceApplier {
public:
    void OnCreate() override;
    void OnEnable() override;
    void OnPhysicsStep() override;

protected:
    virtual void Blow(bool on);

private:
    bool m_ShouldCycleApplier = true;
    float m_CycleInterval = 3; // seconds of blowing, then the same time of rest

    Ref<Animator> m_Animator;
    Ref<ParticleSystem> m_particles;
    Ref<Collider> m_Trigger;
    double m_ChangesAt = 0; // game time
    bool m_Blows = true;

    CLASS(CyclingForceApplier, GenericTimedForceApplier, m_ShouldCycleApplier, m_CycleInterval)
};

// A strip that speeds players up.
class FastTrack : public BRGameObject {
public:
    bool CanBoost() const { return m_CanBoost; }
    void SetCanBoost(bool canBoost); // also shows or hides m_ActiveVisuals

    void OnTriggerStay(Collider& other) override;

private:
    float m_BoostMagnitude = 0; // newtons, forwards
    bool m_CanBoost = true;
    Ref<SceneObject> m_ActiveVisuals;

    CLASS(FastTrack, BRGameObject, m_BoostMagnitude, m_CanBoost, m_ActiveVisuals)
};

// A zone below or around a level. Players who fall into it respawn.
class PlayerRespawnTrigger : public BRGameObject {
public:
    void OnTriggerEnter(Collider& other) override { OnTriggerStay(other); }
    void OnTriggerStay(Collider& other) override;

    CLASS(PlayerRespawnTrigger, BRGameObject)
};

// Respawns players only when their head enters.
class RespawnTrigger : public BRGameObject {
public:
    void OnTriggerEnter(Collider& other) override;

    CLASS(RespawnTrigger, BRGameObject)
};
