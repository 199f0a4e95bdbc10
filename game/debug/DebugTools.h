#pragma once
#include "engine/physics/Physics.h"
#include "game/foundation/BRMonoBehaviour.h"

// Small components that developers add to an object to try something out.

// Pushes rigid bodies. Its methods are called from a button or a script.
class RigidbodyToolDebug : public Component {
public:
    void FetchThisRigidbody(); // selects the bodies of its own object, as at the start
    void FetchAllChildRigibodies();
    void ApplyForceMethod();
    void SetVelocityMethod();
    void SetAngularVelocityMethod();
    void SetAll();
    void OutputVelocity() const; // logs the velocity of the first body

    void OnEnable() override { FetchThisRigidbody(); }

private:
    Vector3 SetVelocity{0}, SetAngularVelocity{0}; // in metres per second and in radians per second
    Vector3 force{0};
    ForceMode forceMode = ForceMode::Force;
    bool forceInLocalSpace = false;

    std::vector<Ref<RigidBody>> m_Rigidbodies;

    CLASS(RigidbodyToolDebug, Component, SetVelocity, SetAngularVelocity, force, forceMode, forceInLocalSpace)
};

// Deactivates its object at the start unless the debug text is shown.
class AppealFlowDisabler : public Component {
public:
    void OnFirstFrame() override;
    CLASS(AppealFlowDisabler, Component)
};

// Logs which objects enter and leave its trigger.
class ColliderCallbackTest : public Component {
public:
    void OnTriggerEnter(Collider& other) override { Log::Write(LogKind::Log, "object entered: " + other.object->name); }
    void OnTriggerExit(Collider& other) override { Log::Write(LogKind::Log, "object exited: " + other.object->name); }
    CLASS(ColliderCallbackTest, Component)
};

class TestPhysicsRotate : public Component {
public:
    void OnFrame() override;

private:
    float rotateSpeed = .1f; // degrees a frame

    CLASS(TestPhysicsRotate, Component, rotateSpeed)
};

// Swings an angle from side to side and logs it.
class LongDebug : public BRGameObject {
public:
    void OnFirstFrame() override { m_Direction = AngleAxis(m_Angle, Up) * Up; }
    void OnFrame() override;

private:
    float m_Angle = 0; // degrees
    Vector3 m_Direction{1};

    CLASS(LongDebug, BRGameObject, m_Angle, m_Direction)
};
class BasketDebug : public LongDebug {
    CLASS(BasketDebug, LongDebug)
};

// For the phone's star bar: tries out any number of stars, and any numbers of stars needed for the presents.
class TestTiers : public Component {
public:
    void SetTiers();
    void SetVal();
    void ResetBar();

private:
    int val = 0; // stars
    std::vector<int32_t> tiers;

    CLASS(TestTiers, Component, val, tiers)
};

// For a paintable floor: each time `m_Test` is set, moves `m_TestObject` to a position near `m_TestBrush` where the floor does not have the
// colour `m_TestColor`.
class paintDebug : public Component {
public:
    bool m_Test = false;

    void OnFrame() override;

private:
    Color m_TestColor;
    int m_TestRadius = 10; // pixels
    Ref<SceneObject> m_TestBrush, m_TestObject;

    CLASS(paintDebug, Component, m_Test, m_TestColor, m_TestRadius, m_TestBrush, m_TestObject)
};
