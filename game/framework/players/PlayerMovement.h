#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// Accelerates a character forward while `ConstantAcceleration` is set, and slows it down otherwise.
class ForwardMovement : public BRGameObject {
public:
    float Acceleration = 5;            // metres per second squared
    bool ConstantAcceleration = false; // false: friction slows the character down
    float MaxSpeed = std::numeric_limits<float>::max();

    void StopAllMovement();

    void OnCreate() override;
    void OnDisable() override;
    void OnPhysicsStep() override;

private:
    float m_Friction = .5f; // fraction of horizontal speed lost per second
    bool DisplayVelocityDebug = false;

    Ref<RigidBody> m_Rigidbody;

    CLASS(ForwardMovement, BRGameObject, Acceleration, m_Friction, ConstantAcceleration, MaxSpeed, DisplayVelocityDebug)
};

// Moves and rotates a character by two-axis input, relative to the camera. Does nothing until `SetActive(true)`.
class PlayerMovementController : public BRGameObject {
public:
    Vector2 Input{0}; // x: right, y: forward; −1 … 1

    float Acceleration = 5;
    bool ConstantAcceleration = false; // accelerates along the character's forward axis, whatever the input
    float Friction = .5f;              // fraction of speed lost per second
    float SpeedCoefficient = 1;
    Ref<SceneObject> Reference; // without `m_UseCameraAsReference`, input is relative to this object; null: to the character
    bool UseMaxVelocity = false, UseMaxVelocityForInput = false;
    Vector3 MaxVelocity{0}, MaxVelocityForInput{0}; // for each axis
    bool Accelerate = true;                         // false: only rotates
    bool B_RotateTowardsAccelDirection = true, B_RotateTowardsGivenVector = false;
    float CharacterRotationLerp = 10; // fraction of the remaining rotation per second
    bool FrictionOnly = false;        // the input is ignored
    bool B_NormalizeInput = false;    // full speed or none
    bool InvertControls = false;

    bool Active() const { return b_Active; }
    void SetActive(bool active);
    void StopAllMovement(); // also deactivates this component
    bool ToggleInvert() { return InvertControls = !InvertControls; }
    void ChangeRotationGivenVector(Vector3 rotation) { m_GivenVector = rotation; }

    void OnPhysicsStep() override;

private:
    Vector2 ProcessedInput() const;
    Vector3 MovementDirection(Vector2 input) const;
    void TurnTo(Quaternion rotation);
    void TurnToGivenVector();
    Vector3 Slowed(Vector3 velocity) const; // by friction, for one physics step

    bool m_UseCameraAsReference = true;
    bool b_LockMovementOnYPlane = true;
    Vector2 m_DeadzoneWhenNormalized{0};
    Vector2 m_GyroAxisPartitions{-1}; // input steps from 0 to 1 on each axis; 0 or less: continuous
    Vector2 m_PartitioningDeadzone{-1};
    bool b_SetVelocityToInput = false;
    bool b_ScaleVelocityToInputMagnitude = false;
    bool b_UseTwoAxisMovement = false; // true: `Input` is ignored, despite the name

    Vector3 m_GivenVector{0};
    bool b_Active = false;

    CLASS(PlayerMovementController, BRGameObject, Acceleration, ConstantAcceleration, Friction, SpeedCoefficient, m_UseCameraAsReference,
          b_LockMovementOnYPlane, Reference, UseMaxVelocity, MaxVelocity, UseMaxVelocityForInput, MaxVelocityForInput, Accelerate,
          B_RotateTowardsAccelDirection, B_RotateTowardsGivenVector, CharacterRotationLerp, FrictionOnly, B_NormalizeInput,
          m_DeadzoneWhenNormalized, m_GyroAxisPartitions, m_PartitioningDeadzone, b_SetVelocityToInput, b_ScaleVelocityToInputMagnitude,
          b_UseTwoAxisMovement)
};
