#pragma once
#include "game/foundation/SpringValue.h"
#include "TugNTug.h"

// Launches its ball from the shared object that is nearest, and keeps it flying: never slowly, and never from wall to wall for ever.
class TugNTugBallForce : public BRGameObject, public ITugNTugSceneContextInjector {
public:
    Vector3 OldVelocity() const { return m_OldVelocity; } // before anything bounced
    bool IsMoving() const { return m_IsMoving; }

    void OnCreate() override { Inject(tugNTugSceneContext, *object); }
    void OnEnable() override;
    void OnPhysicsStep() override;

protected:
    virtual Vector3 LaunchDirection() const; // to the shared object that is farthest

private:
    Routine LaunchCR();
    void KeepFlying();

    bool m_IsMoving = false;
    Vector3 m_OldVelocity{0};

    CLASS(TugNTugBallForce, BRGameObject)
};

// How a ball looks as it flies: it rolls, is squashed where it strikes, stretches with speed, and its flame grows out of it.
class TugNTugBallLooks : public BRGameObject {
public:
    void OnContactStart(const Contact& contact) override;
    void OnFrame() override;

private:
    void Burn();

    Ref<Transform> m_Body;    // is squashed along its z
    Ref<Transform> m_Rolling; // below it
    Ref<Transform> m_Flame;   // behind it while it is strong
    float m_Radius = .42f;    // metres

    SpringValue m_Stretch{500, 16};
    float m_FlameLength = 0;
    float m_Turned = 0; // degrees

    CLASS(TugNTugBallLooks, BRGameObject, m_Body, m_Rolling, m_Flame, m_Radius)
};
