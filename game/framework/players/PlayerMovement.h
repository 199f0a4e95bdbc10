#pragma once
#include "game/foundation/BRMonoBehaviour.h"

// Pushes a character forward while it is told to, and brakes it otherwise.
class ForwardMovement : public BRGameObject {
public:
    float Acceleration = 5;            // metres a second, squared
    bool ConstantAcceleration = false; // else it brakes
    float MaxSpeed = std::numeric_limits<float>::max();

    void StopAllMovement();

    void OnCreate() override;
    void OnDisable() override;
    void OnPhysicsStep() override;

private:
    float m_Friction = .5f; // the share of horizontal speed lost in a second
    bool DisplayVelocityDebug = false;

    Ref<RigidBody> m_Rigidbody;

    CLASS(ForwardMovement, BRGameObject, Acceleration, m_Friction, ConstantAcceleration, MaxSpeed, DisplayVelocityDebug)
};

// Moves and turns a character by two axes, seen from the camera. Does nothing until it is switched on.
class PlayerMovementController : public BRGameObject {
public:
    Vector2 Input{0}; // to the right and forward, −1 … 1

    float Acceleration = 5;
    bool ConstantAcceleration = false; // along its own front, whatever the input
    float Friction = .5f;              // the share of speed lost in a second
    float SpeedCoefficient = 1;
    Ref<SceneObject> Reference; // whose axes the input means when it is not the camera's; none: its own
    bool UseMaxVelocity = false, UseMaxVelocityForInput = false;
    Vector3 MaxVelocity{0}, MaxVelocityForInput{0}; // for each axis
    bool Accelerate = true;                         // else it only turns
    bool B_RotateTowardsAccelDirection = true, B_RotateTowardsGivenVector = false;
    float CharacterRotationLerp = 10; // the share of the turn in a second
    bool FrictionOnly = false;        // the input is ignored
    bool B_NormalizeInput = false;    // full speed or none
    bool InvertControls = false;

    bool Active() const { return b_Active; }
    void SetActive(bool active);
    void StopAllMovement(); // and switches it off
    bool ToggleInvert() { return InvertControls = !InvertControls; }
    void ChangeRotationGivenVector(Vector3 rotation) { m_GivenVector = rotation; }

    void OnPhysicsStep() override;

private:
    Vector2 ProcessedInput() const;
    Vector3 MovementDirection(Vector2 input) const;
    void TurnTo(Quaternion rotation);
    void TurnToGivenVector();
    Vector3 Slowed(Vector3 velocity) const; // by friction, in one step

    bool m_UseCameraAsReference = true;
    bool b_LockMovementOnYPlane = true;
    Vector2 m_DeadzoneWhenNormalized{0};
    Vector2 m_GyroAxisPartitions{-1}; // how many steps each axis knows; not above 0: any value
    Vector2 m_PartitioningDeadzone{-1};
    bool b_SetVelocityToInput = false;
    bool b_ScaleVelocityToInputMagnitude = false;
    bool b_UseTwoAxisMovement = false; // takes no input of two axes

    Vector3 m_GivenVector{0};
    bool b_Active = false;

    CLASS(PlayerMovementController, BRGameObject, Acceleration, ConstantAcceleration, Friction, SpeedCoefficient, m_UseCameraAsReference,
          b_LockMovementOnYPlane, Reference, UseMaxVelocity, MaxVelocity, UseMaxVelocityForInput, MaxVelocityForInput, Accelerate,
          B_RotateTowardsAccelDirection, B_RotateTowardsGivenVector, CharacterRotationLerp, FrictionOnly, B_NormalizeInput,
          m_DeadzoneWhenNormalized, m_GyroAxisPartitions, m_PartitioningDeadzone, b_SetVelocityToInput, b_ScaleVelocityToInputMagnitude,
          b_UseTwoAxisMovement)
};
