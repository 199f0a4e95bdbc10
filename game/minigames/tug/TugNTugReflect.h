#pragma once
#include "TugNTug.h"

class TugNTugBall;
class TugNTugFlying;

// On the body of a shared object that is a shield: sends back what flies a little faster, and much faster while both players pull. A ball
// that it has just sent back can still be made strong. Its body looks at the players, so the field is at its -z.
class TugNTugReflect : public BRGameObject, public ITugNTugSceneContextInjector {
public:
    void OnCreate() override;
    void OnContactStart(const Contact& contact) override;

protected:
    virtual float DisputeDelay() const { return tugNTugSceneContext->TugNTugRules()->ShieldPowerTime; } // seconds: strong after taps

private:
    struct Returned {
        Ref<TugNTugFlying> ball;
        double until; // game time
    };
    void OnDisputed(const TugNTugCoopDisputedStart& event);
    bool IsStrong() const;
    Vector3 Normal(const Contact& contact) const;
    void Return(TugNTugFlying& ball, Vector3 direction, Vector3 where);
    void Smash(TugNTugFlying& ball, Vector3 where);

    bool m_OverrideRules = false;                     // with these two instead of the rules'
    float m_AddForce = 1, m_AddForceWhenDisputed = 2; // metres a second that a hit adds; while both pull
    float m_Roundness = Infinity; // metres: the further out a ball strikes, the further outwards it goes, as from a wheel of this radius
    Ref<SceneObject> m_SmashEffect;

    std::vector<Returned> m_BallsThatCanBePoweredUp;
    double m_LastDisputedTime = -10, m_LastHit = -10; // game time

    CLASS(TugNTugReflect, BRGameObject, m_OverrideRules, m_AddForce, m_AddForceWhenDisputed, m_Roundness, m_SmashEffect)
};

// Behind a shield: a ball that comes here is caught. One of its players feels it in the back.
class TugNTugBallRespawner : public BRGameObject {
public:
    void OnTriggerStay(Collider& other) override;

protected:
    virtual void Caught(TugNTugBall& ball, const std::string& spawner) = 0; // that of its shield

private:
    bool m_OnlyOnItsWayBack = false; // off its players; else there is no goal behind them

    CLASS(TugNTugBallRespawner, BRGameObject, m_OnlyOnItsWayBack)
};
