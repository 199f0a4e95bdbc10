#pragma once
#include "game/minigames/jump/HoldJumpPlayer.h"

// Turns round every runner that it touches, and takes away what the runner carries.
class RunJumpGhost : public BRGameObject {
public:
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerStay(Collider& other) override { OnTriggerEnter(other); }
    void OnTriggerExit(Collider& other) override;
    void OnDisable() override { m_LeavesAloneUntil.clear(); } // a disabled object receives no exit events

protected:
    virtual void ProcessCollision(HoldJumpPlayer& player);

private:
    void TakeBack(HoldJumpPlayer& player);

    Ref<SceneObject> coconut, flyingCoconut; // flyingCoconut only shows the way back; players cannot catch it
    Ref<Transform> spawnPoint;
    float m_spawnDelay = 3;        // seconds
    float m_CollisionCooldown = 0; // seconds after a runner has left it before it can hit that runner again
    AudioList::Sounds m_GhostCollect = AudioList::Sounds::NONE, m_GhostRespawnItem = AudioList::Sounds::NONE;

    std::map<Ref<HoldJumpPlayer>, double> m_LeavesAloneUntil; // game time until which it ignores a runner; infinite while they touch

    CLASS(RunJumpGhost, BRGameObject, coconut, flyingCoconut, spawnPoint, m_spawnDelay, m_CollisionCooldown, m_GhostCollect,
          m_GhostRespawnItem)
};
