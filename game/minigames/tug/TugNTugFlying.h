#pragma once
#include "TugNTug.h"

// What flies about between two shared objects: level, never slowly, and never from wall to wall for ever.
class TugNTugFlying : public BRGameObject, public ITugNTugSceneContextInjector {
public:
    Vector3 OldVelocity() const { return m_OldVelocity; } // before anything bounced
    bool IsMoving() const { return m_IsMoving; }

    void OnCreate() override { Inject(tugNTugSceneContext, *object); }
    void OnPhysicsStep() override;

protected:
    virtual float MinSpeed() const { return tugNTugSceneContext->TugNTugRules()->BallMinSpeed; } // metres a second
    void Stop();
    void Launch(Vector3 direction);

    bool m_IsMoving = false; // by itself

private:
    Vector3 m_OldVelocity{0};

    CLASS(TugNTugFlying, BRGameObject)
};
