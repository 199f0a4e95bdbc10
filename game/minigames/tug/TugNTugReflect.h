#pragma once
#include "TugNTug.h"

class TugNTugBall;
class TugNTugFlying;

// Component for the body of a shared object that is a shield: sends flying objects back a little faster, and much faster while both players
// pull. Pulling together shortly after the hit still powers up the ball. The body faces the players, so the field is on its -z side.
class TugNTugReflect : public BRGameObject, public ITugNTugSceneContextInjector {
public:
    void OnCreate() override;
    void OnContactStart(const Contact& contact) override;

protected:
    // Seconds for which the shield is strong after both players tap
    virtual float DisputeDelay() const { return tugNTugSceneContext->TugNTugRules()->ShieldPowerTime; }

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

    bool m_OverrideRules = false;                     // use the next two values instead of the rules'
    float m_AddForce = 1, m_AddForceWhenDisputed = 2; // metres per second that a hit adds: normally, and while both players pull
    // Metres: balls bounce off as from a wheel of this radius. The further out they hit the shield, the further outwards they fly.
    float m_Roundness = Infinity;
    Ref<SceneObject> m_SmashEffect;

    std::vector<Returned> m_BallsThatCanBePoweredUp;
    double m_LastDisputedTime = -10, m_LastHit = -10; // game time

    CLASS(TugNTugReflect, BRGameObject, m_OverrideRules, m_AddForce, m_AddForceWhenDisputed, m_Roundness, m_SmashEffect)
};

// Trigger behind a shield: catches balls. The nearer one of the shield's players is hit in the back.
class TugNTugBallRespawner : public BRGameObject {
public:
    void OnTriggerStay(Collider& other) override;

protected:
    virtual void Caught(TugNTugBall& ball, const std::string& spawner) = 0; // spawner: the ID of its shield's spawner

private:
    bool m_OnlyOnItsWayBack = false; // catches only balls that bounce back off its players; others fly on to the goal behind them

    CLASS(TugNTugBallRespawner, BRGameObject, m_OnlyOnItsWayBack)
};
