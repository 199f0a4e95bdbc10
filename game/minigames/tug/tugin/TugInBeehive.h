#pragma once
#include "engine/render/ParticleSystem.h"
#include "game/framework/contacts/CollisionEventSender.h"
#include "game/framework/contacts/Occupants.h"
#include "game/fx/PaintingSystem.h"
#include "game/level/triggers/BaseCondition.h"
#include "TugInBananas.h"

class TugNTugCoopObject;

// The honey of a beehive: splashes over the ground when the beehive bursts, and is wiped off later.
class TugInPaintExplosion : public PaintingSystem::PaintSplash {
public:
    void BombHit();
    float BombClean(); // returns the seconds until all honey is gone

    void OnCreate() override;
    void OnEnable() override { ShowWhole(true); }

private:
    void ShowWhole(bool isWhole);

    Color m_PaintColor{1, .9215686f, .0156863f};
    Ref<ParticleSystem> m_ExplosionParticles;      // activated with its children when the beehive bursts
    std::vector<Ref<Renderer>> m_ColoredRenderers; // painted in m_PaintColor
    // Disabled when the beehive bursts
    std::vector<Ref<Renderer>> m_TurnOffRenderers;
    std::vector<Ref<Collider>> m_TurnOffColliders;

    RoutineHandle m_Splash;

    CLASS(TugInPaintExplosion, PaintSplash, m_PaintColor, m_ExplosionParticles, m_ColoredRenderers, m_TurnOffRenderers, m_TurnOffColliders)
};

// An angry beehive. Shared objects send it back, and a zone on its way arms it. Then the next shared object that it touches makes it burst,
// and is slowed down by its honey.
class TugInBalloon : public TugInForceMovingObject {
public:
    Delegate<TugInBalloon&> BallonExplodedEvent;

    int32_t PointsToScore() const { return m_PointsToScore; }
    bool CollidesWithCoopObject() const { return m_IsArmed; }
    void Arm();
    void Explode();

    void OnCreate() override;
    void OnContactStart(const Contact& contact) override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    void OnAreaEnter(Collider& other, Ref<SceneObject>);
    void OnAreaExit(Collider& other, Ref<SceneObject>);
    bool HasBurst() const { return !m_Visuals; }
    Ref<TugInPaintExplosion> Honey() const { return object->InChildren<TugInPaintExplosion>(); } // null: it leaves no honey
    void LookAtUs() const;
    void Hold(TugNTugCoopObject& shared) const;
    void LetGo(const Ref<SceneObject>& shared) const;
    void Remove();

    Ref<SceneObject> m_Visuals;                  // destroyed when it bursts
    Ref<SceneObject> m_ArmedLook;                // shown while it is armed
    Ref<SphereCollider> m_AreaTrigger;           // slows down shared objects after the burst
    Ref<CollisionEventSender> m_CollisionSensor; // reports who enters and leaves m_AreaTrigger
    float m_DragInArea = 10;                     // drag of a shared object in the middle of the area
    ValueCurve m_DragOverDistance;               // factor for m_DragInArea, from the middle (0) to the rim (1)
    bool m_NeverDestroy = false;                 // true: its honey stays for ever
    float m_AreaLifeTime = 5;                    // seconds
    float m_PlayerLifeDecayMultiplier = 5;       // how much faster m_AreaLifeTime passes while a shared object is inside
    int32_t m_PointsToScore = -5;

    bool m_IsArmed = false, m_DestroyingProcess = false;
    Occupants m_PlayersInArea;

    CLASS(TugInBalloon, TugInForceMovingObject, m_Visuals, m_ArmedLook, m_AreaTrigger, m_CollisionSensor, m_DragInArea, m_DragOverDistance,
          m_NeverDestroy, m_AreaLifeTime, m_PlayerLifeDecayMultiplier, m_PointsToScore)
};

// A zone that arms beehives. The condition is fulfilled while a beehive is inside.
class TugBalloonCondition : public BaseCondition {
public:
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

    CLASS(TugBalloonCondition, BaseCondition)
};

// Makes beehives burst on contact. On a shared object, this costs its team points.
class TugInBombExploder : public InLevel<BRGameObject, ITugInSceneContextInjector> {
public:
    void OnTriggerEnter(Collider& other) override;
    void OnContactStart(const Contact& contact) override { OnTriggerEnter(*contact.collider); }

private:
    std::vector<Ref<SceneObject>> filterObjects;   // only these beehives; empty: all
    EPlayerTeam m_TeamToScore = EPlayerTeam::None; // loses the points if this is not on a shared object; None: nobody does

    CLASS(TugInBombExploder, BRGameObject, filterObjects, m_TeamToScore)
};
