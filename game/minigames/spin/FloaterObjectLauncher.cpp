#include "FloaterObjectLauncher.h"
#include "engine/data/Resources.h"
#include "engine/physics/Physics.h"

REGISTER(FloaterObjectLauncher, Launch)

void FloaterObjectLauncher::OnDestroy()
{
    BRGameObject::OnDestroy();
    if (m_OriginalGravity)
        Physics::gravity = *m_OriginalGravity;
}

void FloaterObjectLauncher::Launch(Vector3 target)
{
    const Ref<SceneObject> thrown = Instantiate(m_ObjectToLaunch, transform().Position(), transform().Rotation(), transform());
    if (!m_OriginalGravity)
        m_OriginalGravity = Physics::gravity;
    Physics::gravity = {0, -m_Gravity, 0};
    const Vector3 way = target - transform().Position();
    // Upward speed in metres per second, flight time in seconds
    const float upwards = std::sqrt(2 * m_Gravity * m_MaxHeight), flies = 2 * upwards / m_Gravity;
    const Ref<RigidBody> body = thrown->Get<RigidBody>();
    body->kinematic = false;
    body->SetVelocity(Vector3(way.x, 0, way.z) / flies + Up * upwards);
    body->AddTorque(Random::game.InSphere(), ForceMode::Impulse);
}

void FloaterObjectLauncher::Launch()
{
    if (m_Target)
        Launch(m_Target->Position());
}
