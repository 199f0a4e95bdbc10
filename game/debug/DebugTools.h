#pragma once
#include "engine/physics/Physics.h"
#include "game/foundation/BRMonoBehaviour.h"

// Small things that developers put on an object to try something out.

// Pushes bodies. Its methods are called from a button or a script.
class RigidbodyToolDebug : public Component {
public:
    void FetchThisRigidbody(); // which it starts with
    void FetchAllChildRigibodies();
    void ApplyForceMethod();
    void SetVelocityMethod();
    void SetAngularVelocityMethod();
    void SetAll();
    void OutputVelocity() const; // into the log, of the first

    void OnEnable() override { FetchThisRigidbody(); }

private:
    Vector3 SetVelocity{0}, SetAngularVelocity{0}; // metres and radians a second
    Vector3 force{0};
    ForceMode forceMode = ForceMode::Force;
    bool forceInLocalSpace = false;

    std::vector<Ref<RigidBody>> m_Rigidbodies;

    CLASS(RigidbodyToolDebug, Component, SetVelocity, SetAngularVelocity, force, forceMode, forceInLocalSpace)
};

// Only there while developers' facts are shown.
class AppealFlowDisabler : public Component {
public:
    void OnFirstFrame() override;
    CLASS(AppealFlowDisabler, Component)
};

// Says in the log who comes into its trigger and goes.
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

// Swings an angle from side to side, and writes it into the log.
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

// On the phone's bar of stars: gives it stars and presents of any size.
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

// On a floor that takes paint: puts an object where another colour is, near the brush, each time that the test is switched on.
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
