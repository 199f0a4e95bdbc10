#include "AngularSpring.h"
#include <btBulletDynamicsCommon.h>

namespace engine {
namespace {
// An implicit angular spring: it takes into account how far it will have rotated the bodies by the end of the step. It adds no constraint
// rows. Instead, the solver calls `solveConstraintObsolete` in each iteration.
struct AngularSpring : btTypedConstraint {
    btMatrix3x3 response = btMatrix3x3::getIdentity() * 0; // angular impulse for each radian per second that is still missing to `wanted`
    btMatrix3x3 give = response;                           // radians per second by which the spring yields, per impulse applied so far
    btVector3 wanted{0, 0, 0}, sum{0, 0, 0};

    AngularSpring(btRigidBody& from, btRigidBody& to) : btTypedConstraint(D6_SPRING_2_CONSTRAINT_TYPE, from, to) {}

    void buildJacobian() override { sum.setZero(); }
    void getInfo1(btConstraintInfo1* info) override { info->m_numConstraintRows = info->nub = 0; }
    void getInfo2(btConstraintInfo2*) override {}
    void setParam(int, btScalar, int) override {}
    btScalar getParam(int, int) const override { return 0; }

    void solveConstraintObsolete(btSolverBody& from, btSolverBody& to, btScalar) override
    {
        const btVector3 impulse = response * (wanted - (Spin(to) - Spin(from)) - give * sum);
        sum += impulse;
        from.internalApplyImpulse({0, 0, 0}, m_rbA.getInvInertiaTensorWorld() * impulse, -1);
        to.internalApplyImpulse({0, 0, 0}, m_rbB.getInvInertiaTensorWorld() * impulse, 1);
    }

    static btVector3 Spin(const btSolverBody& body)
    {
        return body.m_angularVelocity + body.m_externalTorqueImpulse + body.m_deltaAngularVelocity;
    }
    btMatrix3x3 InverseInertia() const { return m_rbA.getInvInertiaTensorWorld() + m_rbB.getInvInertiaTensorWorld(); }
};
}

std::unique_ptr<btTypedConstraint> MakeAngularSpring(BodyState& from, BodyState& to)
{
    return std::make_unique<AngularSpring>(*from.object, *to.object);
}

void SetAxisSpring(btTypedConstraint& constraint, Vector3 axis, float way, float strength, float damper)
{
    auto& spring = static_cast<AngularSpring&>(constraint);
    constexpr float step = Time::step;
    const btVector3 about = ToBullet(axis);
    const float stiffness = damper + step * strength, inverse = about.dot(spring.InverseInertia() * about);
    spring.setEnabled(stiffness > 0 && inverse > 0);
    if (!spring.isEnabled())
        return;
    const float softness = 1 / (step * stiffness);
    const btVector3 scaled = about / (inverse + softness);
    spring.response.setValue(scaled.x() * about.x(), scaled.x() * about.y(), scaled.x() * about.z(), scaled.y() * about.x(),
                             scaled.y() * about.y(), scaled.y() * about.z(), scaled.z() * about.x(), scaled.z() * about.y(),
                             scaled.z() * about.z());
    spring.give = btMatrix3x3::getIdentity() * softness;
    spring.wanted = about * (strength / stiffness * way);
}

void SetMuscleSpring(btTypedConstraint& constraint, Vector3 way, float frequency, float friction)
{
    auto& spring = static_cast<AngularSpring&>(constraint);
    constexpr float step = Time::step;
    const btMatrix3x3 inverse = spring.InverseInertia();
    const float strength = frequency * frequency, stiffness = 2 * frequency + friction + step * strength; // per unit of inertia
    spring.setEnabled(stiffness > 0 && inverse.determinant() > 0);
    if (!spring.isEnabled())
        return;
    const float softness = 1 / (step * stiffness);
    spring.response = inverse.inverse() * (1 / (1 + softness));
    spring.give = inverse * softness;
    spring.wanted = ToBullet(way) * (strength / stiffness);
}
}
