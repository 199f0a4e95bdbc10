#include "DebugTools.h"
#include "game/foundation/D.h"
#include "game/fx/PaintReceiver.h"
#include "game/session/TarvoxenSettings.h"
#include "game/ui/phone/GubboClientTopBar.h"

// Bodies

REGISTER(RigidbodyToolDebug, FetchThisRigidbody, FetchAllChildRigibodies, ApplyForceMethod, SetVelocityMethod, SetAngularVelocityMethod,
         SetAll, OutputVelocity)

void RigidbodyToolDebug::FetchThisRigidbody() { m_Rigidbodies = object->GetAll<RigidBody>(); }
void RigidbodyToolDebug::FetchAllChildRigibodies() { m_Rigidbodies = object->AllInChildren<RigidBody>(true); }

void RigidbodyToolDebug::ApplyForceMethod()
{
    for (const Ref<RigidBody>& body : m_Rigidbodies)
        body->AddForce(forceInLocalSpace ? transform().Rotation() * force : force, forceMode);
}

void RigidbodyToolDebug::SetVelocityMethod()
{
    for (const Ref<RigidBody>& body : m_Rigidbodies)
        body->SetVelocity(SetVelocity);
}

void RigidbodyToolDebug::SetAngularVelocityMethod()
{
    for (const Ref<RigidBody>& body : m_Rigidbodies)
        body->SetAngularVelocity(SetAngularVelocity);
}

void RigidbodyToolDebug::SetAll()
{
    SetVelocityMethod();
    SetAngularVelocityMethod();
}

void RigidbodyToolDebug::OutputVelocity() const
{
    if (m_Rigidbodies.empty())
        return;
    const RigidBody& body = *m_Rigidbodies.front();
    const auto tell = [&](const char* what, Vector3 v) {
        D::CoreLogFormat("{0} {1} is ({2:0.00}, {3:0.00}, {4:0.00})", body.object->name, what, v.x, v.y, v.z);
    };
    tell("velocity", body.Velocity());
    tell("angular velocity", body.AngularVelocity());
}

REGISTER(ColliderCallbackTest)

REGISTER(TestPhysicsRotate)
void TestPhysicsRotate::OnFrame()
{
    const auto body = object->Get<RigidBody>();
    body->SetRotation(AngleAxis(rotateSpeed, Up) * body->Rotation());
}

// Other tools

REGISTER(AppealFlowDisabler)
void AppealFlowDisabler::OnFirstFrame()
{
    if (!TarvoxenSettings::DebugConfig()->ShowDebugText)
        object->SetActive(false);
}

REGISTER(LongDebug)
REGISTER(BasketDebug)
void LongDebug::OnFrame()
{
    const double toAndFro = std::abs(std::remainder(Time::game, 2.)); // from 0 to 1 in a second, and back in the next
    m_Angle = Lerp(-90, 90, static_cast<float>(toAndFro));
    Log::Write(LogKind::Log, Format("m_Angle = {0}", m_Angle));
}

REGISTER(TestTiers, SetTiers, SetVal, ResetBar)
void TestTiers::SetTiers() { object->Get<GubboClientTopBar>()->SetTiers(tiers); }
void TestTiers::SetVal() { object->Get<GubboClientTopBar>()->AddPointsAndAnimateBar(val); }
void TestTiers::ResetBar() { object->Get<GubboClientTopBar>()->SetTotalPointsWithoutAnimate(0); }

REGISTER(paintDebug)
void paintDebug::OnFrame()
{
    const auto receiver = object->Get<PaintReceiver>();
    if (!std::exchange(m_Test, false) || !receiver)
        return;
    if (const auto place = receiver->FindPositionWithDifferentColor(m_TestColor, m_TestBrush->transform().Position(), m_TestRadius))
        m_TestObject->transform().SetPosition(*place);
    else
        Log::Write(LogKind::Log, "PaintDebug: Couldn't find position inside radius");
}
