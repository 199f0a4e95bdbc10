#pragma once
#include "engine/render/Renderer.h"
#include "game/audio/AudioList.h"
#include "game/framework/level/SceneContext.h"
#include "game/fx/ParticleHelper.h"

class ServerPlayer;

// An object that players collect by touching it: a banana, star or ring. Each minigame defines who may collect it and for how many points.
class PickupObjectBase : public BRGameObject, public ISceneContextInjector {
public:
    virtual bool CanPickup(ServerPlayer& player) = 0;
    virtual void OnPickup(ServerPlayer& player); // overrides add their points and call this one
    virtual void Respawn() { object->SetActive(true); }

    void OnCreate() override;
    void OnEnable() override;
    void OnTriggerEnter(Collider& other) override { Touch(other); }
    void OnContactStart(const Contact& contact) override;

protected:
    using Particles = ParticleList::ParticleSystems;

    void Collected();
    static void DestroyObject(SceneObject& root); // or returns it to its pool, if it has one

    Particles m_PickupParticle = Particles::NONE;
    // Not played by this class: subclasses can play them.
    Particles m_BonusParticle = Particles::NONE, m_SpawnParticle = Particles::NONE, m_DestroyParticle = Particles::NONE;
    AudioList::Sounds m_PickupSound = AudioList::Sounds::NONE;
    bool m_DropOnAwake = false;
    ValueCurve m_DropCurve; // metres above its position, over seconds
    bool m_DestroyOnPickup = true;
    bool m_RespawnItem = false;  // reappear after m_RespawnItemTime, unless m_DestroyOnPickup is set
    float m_RespawnItemTime = 2; // seconds
    int m_ScoreMultiplier = 1;   // from 2 on, a special sound is played

private:
    void Touch(const Collider& other);
    void Appear();
    Routine DropCR();
    Routine AppearAgainCR();

    std::vector<Ref<Renderer>> m_Visuals;     // hidden until it appears again
    std::vector<Ref<Collider>> m_SwitchedOff; // disabled so that only one player can collect it
    RoutineHandle m_Drop;

    CLASS(PickupObjectBase, BRGameObject, m_PickupParticle, m_BonusParticle, m_SpawnParticle, m_DestroyParticle, m_PickupSound,
          m_DropOnAwake, m_DropCurve, m_DestroyOnPickup, m_RespawnItem, m_RespawnItemTime, m_ScoreMultiplier)
};
