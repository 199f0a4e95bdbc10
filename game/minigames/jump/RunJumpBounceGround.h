#pragma once
#include "HoldJumpPlayer.h"

// Ground that throws back runners who hit its sides. Runners who land on it from above can stand on it.
class RunJumpBounceGround : public BRGameObject, public ISceneContextInjector {
public:
    // Wall and BounceBoard use the settings in the rules, Specific uses m_InstanceSpecificSetUp.
    enum class BounceType { Wall, BounceBoard, Specific };

    void OnCreate() override;
    void OnContactStart(const Contact& contact) override;
    void OnContactEnd(const Contact& contact) override;

private:
    void ApplyBounce(const Contact& contact, HoldJumpPlayer& runner);
    Vector3 ForceFor(Vector3 velocity) const;
    void GiveForce(Vector3 force, RigidBody& body) const;

    BounceType m_BounceType = BounceType::Wall;
    BounceSetting m_InstanceSpecificSetUp;

    BounceSetting set;                                // the settings in use
    std::map<int, double> m_BouncesAgainAt;           // by PlayerID, in game time; infinite while they touch
    static inline std::map<int, double> s_FliesUntil; // by PlayerID, in game time; shared, so that two adjacent pieces throw only once

    CLASS(RunJumpBounceGround, BRGameObject, m_BounceType, m_InstanceSpecificSetUp)
};
