#pragma once
#include "engine/render/FaceShower.h"
#include "game/characters/BasePuppetBehaviour.h"

// Of apes that are shot: they stand pinned to their place, fly as ragdolls in the plane that the camera sees, and can roll like a ball.
class GolfShootingPuppetBehaviour : public BasePuppetBehaviour {
public:
    Ref<FaceShower> Face;                 // of its head
    Delegate<const Contact&> BumpedEvent; // in flight its trunk has hit something

    void ShootCharacter(Vector3 force, bool stopRigidbodies); // newton seconds
    Routine GiveImpulsToMuslesByGroupCR(RagdollMuscleGroup group, Vector3 force, bool stopRigidbodies,
                                        std::string triggerAnimation) override;
    void LandAt(Vector3 place); // if there is ground: head first its belly stays too high for it to land by itself
    void CurlUp();              // until the next push
    bool IsCurledUp() const { return m_IsCurledUp && IsInState(EBasePuppetState::Unpinned); }

    void OnCreate() override;
    void OnAfterFrame() override;

protected:
    Routine RespawnOnEnterCR(FSMState* from) override;
    void UnpinnedOnFixedUpdate() override;

private:
    void OnBumped(const Contact& contact, Ref<SceneObject> part);
    Quaternion TurnToViewer();

    bool m_IsCurledUp = false;
    float m_Shows = 0, m_Turn = 0; // 0 … 1: its belly; degrees about its spine

    CLASS(GolfShootingPuppetBehaviour, BasePuppetBehaviour)
};
