#pragma once
#include "HoldJumpPlayer.h"

// Ground that throws back whoever runs into its side. Whoever comes from above stands on it.
class RunJumpBounceGround : public BRGameObject, public ISceneContextInjector {
public:
    enum class BounceType { Wall, BounceBoard, Specific }; // the rules' own, or this one's

    void OnCreate() override;
    void OnContactStart(const Contact& contact) override;
    void OnContactEnd(const Contact& contact) override;

private:
    void ApplyBounce(const Contact& contact, HoldJumpPlayer& runner);
    Vector3 ForceFor(Vector3 velocity) const;
    void GiveForce(Vector3 force, RigidBody& body) const;

    BounceType m_BounceType = BounceType::Wall;
    BounceSetting m_InstanceSpecificSetUp;

    BounceSetting set;                                // the one in use
    std::map<int, double> m_BouncesAgainAt;           // by PlayerID, in game time; infinite while they touch
    static inline std::map<int, double> s_FliesUntil; // likewise, for all such ground: two pieces side by side throw once

    CLASS(RunJumpBounceGround, BRGameObject, m_BounceType, m_InstanceSpecificSetUp)
};
