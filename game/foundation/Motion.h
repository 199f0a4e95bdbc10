#pragma once
#include "BRMonoBehaviour.h"

// Small components that move or rotate the object to which a level adds them.

// Keeps single axes of its position or rotation at their initial values.
class LockedWorldTransform : public Component {
public:
    enum class eLockType { World, Local };
    enum class eUpdateType { Update, LateUpdate, FixedUpdate };

    eLockType LockType = eLockType::World;
    eUpdateType UpdateType = eUpdateType::LateUpdate;

    void OnFirstFrame() override;
    void OnFrame() override;
    void OnAfterFrame() override;
    void OnPhysicsStep() override;

private:
    void Lock();

    bool m_LockPositionX = false, m_LockPositionY = false, m_LockPositionZ = false;
    bool m_LockRotationX = false, m_LockRotationY = false, m_LockRotationZ = false;
    Vector3 m_DefaultPosition, m_DefaultEulerAngles;

    CLASS(LockedWorldTransform, Component, LockType, UpdateType, m_LockPositionX, m_LockPositionY, m_LockPositionZ, m_LockRotationX,
          m_LockRotationY, m_LockRotationZ)
};

// Moves to a target, or in a circle around the world's origin.
class MoveToTarget : public BRGameObject {
public:
    enum class MovementType { Linear, Circle };

    Ref<Transform> Target;
    float Speed = 0; // metres per second, or radians per second in a circle; computed from m_Duration

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    void Arrive();

    MovementType m_MovementType = MovementType::Linear;
    float m_Duration = 1;
    bool m_GoBackOnReached = false, m_ResetPositionOnReached = false, m_DisableOnReached = false;

    Vector3 m_StartPosition, m_Goal;
    float m_TimeCounter = 0, m_Distance = 0;

    CLASS(MoveToTarget, BRGameObject, m_MovementType, Target, m_Duration, m_GoBackOnReached, m_ResetPositionOnReached, m_DisableOnReached)
};

// Spins about one of its own axes.
class RotateLocalAxis : public BRMonoBehaviour {
public:
    enum class RotationDirection { ClockWise, CounterClockWise, Any };

    bool RotationOnUpdate = true;

    float RotationRateDegrees() const { return m_RotationRateDegrees; }
    void SetRotationRate(float rate); // `m_Direction` determines the sign, unless it is `Any`

    void OnFirstFrame() override;
    void OnPhysicsStep() override;
    void OnBecameVisible() override;
    void OnBecameInvisible() override;

private:
    Vector3 m_LocalAxis{0, 1, 0};
    float m_RotationRateDegrees = 360; // per second
    bool m_DisableWhenInvisible = true, b_RandomStartRotation = false;
    RotationDirection m_Direction = RotationDirection::Any; // only applies to rates from `SetRotationRate`

    CLASS(RotateLocalAxis, BRMonoBehaviour, m_LocalAxis, m_RotationRateDegrees, m_DisableWhenInvisible, b_RandomStartRotation,
          RotationOnUpdate, m_Direction)
};

// Follows a target.
class Follow : public BRGameObject {
public:
    Ref<Transform> Target;
    Vector3 Offset{0};

    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    Transform& StablePoint(); // the target's position without small movements; created again if it was destroyed

    bool m_Stabilize = true;           // false: stays exactly at the target. true: follows smoothly and ignores small movements
    float m_StabilizeThreshold = 1.2f; // metres
    float m_SmoothTime = .3f;          // seconds

    Ref<Transform> m_LastValidPosition;
    Vector3 m_Velocity{0};

    CLASS(Follow, BRGameObject, Target, Offset, m_Stabilize, m_StabilizeThreshold, m_SmoothTime)
};

// Rotates towards a target.
class LookAtToTarget : public BRGameObject {
public:
    Ref<Transform> Target;

    void OnFrame() override;

private:
    float m_LookAtSpeed = 100; // share of the remaining rotation per second; the default faces the target almost immediately
    Vector3 m_UpVector{0, 1, 0};
    bool m_UseLocalSpace = false;

    CLASS(LookAtToTarget, BRGameObject, Target, m_LookAtSpeed, m_UpVector, m_UseLocalSpace)
};

// Slides along an axis.
class TranslateOnAxis : public BRMonoBehaviour {
public:
    void Initialise(float speed, Vector3 axis, bool axisLocalSpace, bool destroyAfterDistance, float distance);
    void SetTranslationSpeed(float speed) { m_TranslationSpeed = speed; }

    void OnPhysicsStep() override;

private:
    Vector3 m_Axis{0, 0, 1};
    bool b_AxisIsLocalSpace = true;
    float m_TranslationSpeed = 1; // metres per second
    bool b_DestroyAfterDistance = false;
    float m_Distance = 10;

    float m_DistanceAccumulator = 0; // metres travelled, if `m_Axis` has length 1

    CLASS(TranslateOnAxis, BRMonoBehaviour, m_Axis, b_AxisIsLocalSpace, m_TranslationSpeed, b_DestroyAfterDistance, m_Distance)
};

// Always shows its front, or its back, to the main camera.
class FaceMainCamera : public BRGameObject {
public:
    static constexpr int order = CamerasAreInPlace;

    void OnAfterFrame() override;

private:
    bool alignBack = false;

    CLASS(FaceMainCamera, BRGameObject, alignBack)
};
