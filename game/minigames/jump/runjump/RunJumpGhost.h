#pragma once
#include "game/minigames/jump/HoldJumpPlayer.h"

// Turns every runner that it touches, and knocks out of its hands what it carries.
class RunJumpGhost : public BRGameObject {
public:
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerStay(Collider& other) override { OnTriggerEnter(other); }
    void OnTriggerExit(Collider& other) override;
    void OnDisable() override { m_LeavesAloneUntil.clear(); } // it hears nobody leave any more

protected:
    virtual void ProcessCollision(HoldJumpPlayer& player);

private:
    void TakeBack(HoldJumpPlayer& player);

    Ref<SceneObject> coconut, flyingCoconut; // the latter is on its way back, and nobody can catch it
    Ref<Transform> spawnPoint;
    float m_spawnDelay = 3;        // seconds
    float m_CollisionCooldown = 0; // seconds for which it leaves a runner alone that has got away
    AudioList::Sounds m_GhostCollect = AudioList::Sounds::NONE, m_GhostRespawnItem = AudioList::Sounds::NONE;

    std::map<Ref<HoldJumpPlayer>, double> m_LeavesAloneUntil; // game time; infinite while they touch

    CLASS(RunJumpGhost, BRGameObject, coconut, flyingCoconut, spawnPoint, m_spawnDelay, m_CollisionCooldown, m_GhostCollect,
          m_GhostRespawnItem)
};
