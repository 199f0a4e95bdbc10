#pragma once
#include "engine/render/HeadLookAt.h"
#include "game/characters/BasePuppetBehaviour.h"

// Puppet behaviour of apes that are shot: pinned to their position while they stand, ragdolls in the plane of play (z = 0) while they fly.
// They can also roll like a ball.
class GolfShootingPuppetBehaviour : public BasePuppetBehaviour {
public:
    Ref<HeadLookAt> Face;                 // turns the head to the camera; may be null
    Delegate<const Contact&> BumpedEvent; // hips, spine or head have hit something in flight

    void ShootCharacter(Vector3 force, bool stopRigidbodies); // newton seconds
    Routine GiveImpulsToMuslesByGroupCR(RagdollMuscleGroup group, Vector3 force, bool stopRigidbodies,
                                        std::string triggerAnimation) override;
    // Lands there if there is ground. For apes that come down head first: their pelvis stays too high to land by itself.
    void LandAt(Vector3 place);
    void CurlUp(); // into a ball, until the next push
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
    // How far the visible body is turned to show its belly to the camera: blend weight (0 to 1), and degrees about the spine
    float m_Shows = 0, m_Turn = 0;

    CLASS(GolfShootingPuppetBehaviour, BasePuppetBehaviour)
};
