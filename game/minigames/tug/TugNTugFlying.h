#pragma once
#include "TugNTug.h"

// Flies between two shared objects: horizontally, never slower than MinSpeed(), and never endlessly from side wall to side wall.
class TugNTugFlying : public BRGameObject, public ITugNTugSceneContextInjector {
public:
    Vector3 OldVelocity() const { return m_OldVelocity; } // in contact handlers: the velocity before the bounce
    bool IsMoving() const { return m_IsMoving; }

    void OnCreate() override { Inject(tugNTugSceneContext, *object); }
    void OnPhysicsStep() override;

protected:
    virtual float MinSpeed() const { return tugNTugSceneContext->TugNTugRules()->BallMinSpeed; } // metres per second
    void Stop();
    void Launch(Vector3 direction);

    bool m_IsMoving = false; // from Launch() to Stop()

private:
    Vector3 m_OldVelocity{0};

    CLASS(TugNTugFlying, BRGameObject)
};
