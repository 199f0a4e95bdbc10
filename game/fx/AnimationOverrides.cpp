#include "AnimationOverrides.h"

REGISTER(OverrideAnimationTransform, LerpIntoOverride, LerpIntoBase)
REGISTER(AnimScaleOverride)
REGISTER(AnimationCallback, EndOfAnimation)

void OverrideAnimationTransform::LerpIntoOverride(float time)
{
    const bool isLocal = overrideTransformType == eOverrideTransformType::Local;
    m_StartPos = isLocal ? transform().LocalPosition() : transform().Position();
    m_StartRot = isLocal ? transform().LocalRotation() : transform().Rotation();
    m_LerpType = eLerpType::IntoOverride;
    m_LerpDuration = time;
    m_LerpTimeProgress = 0;
}

void OverrideAnimationTransform::LerpIntoBase(float time)
{
    m_LerpType = eLerpType::IntoBase;
    m_LerpDuration = time;
    m_LerpTimeProgress = 0;
}

void OverrideAnimationTransform::OnAfterFrame()
{
    if (!m_OverridePosition && !m_OverrideRotation)
        return;
    if (m_LerpTimeProgress < m_LerpDuration) {
        m_LerpTimeProgress += Time::delta;
        const float share = Clamp01(m_LerpTimeProgress / m_LerpDuration);
        Apply(m_LerpType == eLerpType::IntoBase ? 1 - share : share);
    } else if (m_LerpType != eLerpType::IntoBase)
        Apply(1);
}

void OverrideAnimationTransform::Apply(float share)
{
    const bool isLocal = overrideTransformType == eOverrideTransformType::Local;
    const Vector3 position = Lerp(m_StartPos, m_PositionOverride, share);
    const Quaternion rotation = Slerp(m_StartRot, Euler(m_OverrideRotEuler), share);
    if (m_OverridePosition)
        isLocal ? transform().SetLocalPosition(position) : transform().SetPosition(position);
    if (m_OverrideRotation)
        isLocal ? transform().SetLocalRotation(rotation) : transform().SetRotation(rotation);
}
