#include "Motion.h"
#include "engine/render/Camera.h"

REGISTER(LockedWorldTransform)
REGISTER(MoveToTarget)
REGISTER(RotateLocalAxis, SetRotationRate)
REGISTER(Follow)
REGISTER(LookAtToTarget)
REGISTER(TranslateOnAxis, SetTranslationSpeed)
REGISTER(FaceMainCamera)

void LockedWorldTransform::OnFirstFrame()
{
    const bool isWorld = LockType == eLockType::World;
    m_DefaultPosition = isWorld ? transform().Position() : transform().LocalPosition();
    m_DefaultEulerAngles = isWorld ? transform().EulerAngles() : transform().LocalEulerAngles();
}

void LockedWorldTransform::OnFrame()
{
    if (UpdateType == eUpdateType::Update)
        Lock();
}
void LockedWorldTransform::OnAfterFrame()
{
    if (UpdateType == eUpdateType::LateUpdate)
        Lock();
}
void LockedWorldTransform::OnPhysicsStep()
{
    if (UpdateType == eUpdateType::FixedUpdate)
        Lock();
}

static Vector3 Held(Vector3 now, Vector3 held, bool x, bool y, bool z)
{
    return {x ? held.x : now.x, y ? held.y : now.y, z ? held.z : now.z};
}

void LockedWorldTransform::Lock()
{
    const bool isWorld = LockType == eLockType::World;
    const Vector3 position = Held(isWorld ? transform().Position() : transform().LocalPosition(), m_DefaultPosition, m_LockPositionX,
                                  m_LockPositionY, m_LockPositionZ);
    const Vector3 angles = Held(isWorld ? transform().EulerAngles() : transform().LocalEulerAngles(), m_DefaultEulerAngles, m_LockRotationX,
                                m_LockRotationY, m_LockRotationZ);
    if (isWorld) {
        transform().SetPosition(position);
        transform().SetEulerAngles(angles);
    } else {
        transform().SetLocalPosition(position);
        transform().SetLocalEulerAngles(angles);
    }
}

void MoveToTarget::OnFirstFrame()
{
    m_Goal = Target->Position();
    m_StartPosition = transform().Position();
    m_Distance = glm::distance(m_StartPosition, m_Goal);
    Speed = m_Duration > 0 ? m_Distance / m_Duration : Infinity; // arrives immediately
}

void MoveToTarget::OnFrame()
{
    if (m_MovementType == MovementType::Circle) {
        if (IsFinite(Speed))
            m_TimeCounter += Speed * Time::delta;
        transform().SetPosition(Vector3(std::cos(m_TimeCounter), std::sin(m_TimeCounter), 0) * m_Distance);
        return;
    }
    if (glm::distance(transform().Position(), m_Goal) < .1f)
        Arrive();
    const float most = IsFinite(Speed) ? Speed * Time::delta : Time::delta > 0 ? Infinity : 0;
    transform().SetPosition(MoveTowards(transform().Position(), m_Goal, most));
}

void MoveToTarget::Arrive()
{
    const Vector3 target = Target->Position();
    if (glm::distance(m_Goal, target) > 1e-5f) { // the target has moved
        m_Goal = target;
        return;
    }
    if (m_GoBackOnReached)
        m_Goal = m_StartPosition;
    if (m_ResetPositionOnReached)
        transform().SetPosition(m_StartPosition);
    if (m_DisableOnReached)
        object->SetActive(false);
}

void RotateLocalAxis::SetRotationRate(float rate)
{
    if (m_Direction == RotationDirection::ClockWise)
        rate = std::abs(rate);
    else if (m_Direction == RotationDirection::CounterClockWise)
        rate = -std::abs(rate);
    m_RotationRateDegrees = rate;
}

void RotateLocalAxis::OnFirstFrame()
{
    if (b_RandomStartRotation)
        transform().SetEulerAngles(m_LocalAxis * Random::game.Range(0.f, 360.f));
}
void RotateLocalAxis::OnPhysicsStep()
{
    if (RotationOnUpdate)
        transform().Rotate(m_LocalAxis * (m_RotationRateDegrees * Time::step));
}
void RotateLocalAxis::OnBecameVisible()
{
    if (m_DisableWhenInvisible)
        SetEnabled(true);
}
void RotateLocalAxis::OnBecameInvisible()
{
    if (m_DisableWhenInvisible)
        SetEnabled(false);
}

void Follow::OnCreate()
{
    BRGameObject::OnCreate();
    StablePoint();
}
void Follow::OnDestroy()
{
    if (m_LastValidPosition)
        Destroy(m_LastValidPosition->object);
    BRGameObject::OnDestroy();
}

Transform& Follow::StablePoint()
{
    if (!m_LastValidPosition)
        m_LastValidPosition = New<SceneObject>("SpeechBubbleStableTarget")->transform();
    return *m_LastValidPosition;
}

void Follow::OnFrame()
{
    if (!Target)
        return;
    if (!m_Stabilize) {
        transform().SetPosition(Target->Position() + Offset);
        return;
    }
    Transform& stable = StablePoint();
    if (glm::distance(Target->Position(), stable.Position()) > m_StabilizeThreshold)
        stable.SetPosition(Target->Position());
    transform().SetPosition(
        SmoothDamp(transform().Position(), stable.Position() + Offset, m_Velocity, m_SmoothTime, Infinity, Time::delta));
}

void LookAtToTarget::OnFrame()
{
    if (!Target)
        return;
    const float t = m_LookAtSpeed * Time::delta;
    if (m_UseLocalSpace) {
        const Quaternion now = transform().LocalRotation();
        transform().SetLocalRotation(Slerp(now, LookRotation(Target->LocalPosition() - transform().LocalPosition(), m_UpVector, now), t));
    } else {
        const Quaternion now = transform().Rotation();
        transform().SetRotation(Slerp(now, LookRotation(Target->Position() - transform().Position(), m_UpVector, now), t));
    }
}

void TranslateOnAxis::Initialise(float speed, Vector3 axis, bool axisLocalSpace, bool destroyAfterDistance, float distance)
{
    m_TranslationSpeed = speed;
    m_Axis = axis;
    b_AxisIsLocalSpace = axisLocalSpace;
    b_DestroyAfterDistance = destroyAfterDistance;
    m_Distance = distance;
    m_DistanceAccumulator = 0;
}

void TranslateOnAxis::OnPhysicsStep()
{
    const Vector3 axis = b_AxisIsLocalSpace ? transform().Rotation() * m_Axis : m_Axis;
    transform().SetPosition(transform().Position() + axis * (m_TranslationSpeed * Time::step));
    if (!b_DestroyAfterDistance)
        return;
    m_DistanceAccumulator += m_TranslationSpeed * Time::step;
    if (m_DistanceAccumulator >= m_Distance)
        Destroy(object);
}

void FaceMainCamera::OnAfterFrame()
{
    const Ref<Camera> camera = Camera::Main();
    if (!camera)
        return;
    const Vector3 direction = camera->transform().Position() - transform().Position();
    transform().SetRotation(LookRotation(alignBack ? -direction : direction, Up, transform().Rotation()));
}
