#pragma once
#include "engine/render/ParticleSystem.h"
#include "game/framework/contacts/CollisionEventSender.h"
#include "game/framework/contacts/Occupants.h"
#include "game/fx/PaintingSystem.h"
#include "game/level/triggers/BaseCondition.h"
#include "TugInBananas.h"

class TugNTugCoopObject;

// The honey of a beehive: splashes over the ground when it bursts, and is wiped off later.
class TugInPaintExplosion : public PaintingSystem::PaintSplash {
public:
    void BombHit();
    float BombClean(); // the seconds after which nothing is left

    void OnCreate() override;
    void OnEnable() override { ShowWhole(true); }

private:
    void ShowWhole(bool isWhole);

    Color m_PaintColor{1, .9215686f, .0156863f};
    Ref<ParticleSystem> m_ExplosionParticles;      // there from the burst on, with all that stands below it
    std::vector<Ref<Renderer>> m_ColoredRenderers; // take its colour
    std::vector<Ref<Renderer>> m_TurnOffRenderers; // gone when it has burst …
    std::vector<Ref<Collider>> m_TurnOffColliders;

    RoutineHandle m_Splash;

    CLASS(TugInPaintExplosion, PaintSplash, m_PaintColor, m_ExplosionParticles, m_ColoredRenderers, m_TurnOffRenderers, m_TurnOffColliders)
};

// A cross beehive. Shields send it back; then it is armed: the next one that it touches bursts it, and is held back by its honey.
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
    Ref<TugInPaintExplosion> Honey() const { return object->InChildren<TugInPaintExplosion>(); } // none: it leaves no trace
    void LookAtUs() const;
    void Hold(TugNTugCoopObject& shared) const;
    void LetGo(const Ref<SceneObject>& shared) const;
    void Remove();

    Ref<SceneObject> m_Visuals;                  // until it bursts
    Ref<SceneObject> m_ArmedLook;                // … while it is armed
    Ref<SphereCollider> m_AreaTrigger;           // sticky once it has burst
    Ref<CollisionEventSender> m_CollisionSensor; // … with it
    float m_DragInArea = 10;                     // of a shared object in its middle
    ValueCurve m_DragOverDistance;               // the share of it, from the middle to the rim
    bool m_NeverDestroy = false;                 // its honey stays
    float m_AreaLifeTime = 5;                    // seconds
    float m_PlayerLifeDecayMultiplier = 5;       // how much faster they pass while somebody is inside
    int32_t m_PointsToScore = -5;

    bool m_IsArmed = false, m_DestroyingProcess = false;
    Occupants m_PlayersInArea;

    CLASS(TugInBalloon, TugInForceMovingObject, m_Visuals, m_ArmedLook, m_AreaTrigger, m_CollisionSensor, m_DragInArea, m_DragOverDistance,
          m_NeverDestroy, m_AreaLifeTime, m_PlayerLifeDecayMultiplier, m_PointsToScore)
};

// A zone that arms beehives. It holds while one is in it.
class TugBalloonCondition : public BaseCondition {
public:
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

    CLASS(TugBalloonCondition, BaseCondition)
};

// Bursts beehives. On a shared object that costs its players points.
class TugInBombExploder : public InLevel<BRGameObject, ITugInSceneContextInjector> {
public:
    void OnTriggerEnter(Collider& other) override;
    void OnContactStart(const Contact& contact) override { OnTriggerEnter(*contact.collider); }

private:
    std::vector<Ref<SceneObject>> filterObjects;   // only these; all when there is none
    EPlayerTeam m_TeamToScore = EPlayerTeam::None; // who pays where there is no shared object; none: nobody

    CLASS(TugInBombExploder, BRGameObject, filterObjects, m_TeamToScore)
};
