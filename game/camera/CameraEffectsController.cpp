#include "CameraEffectsController.h"
#include "engine/data/Resources.h"

REGISTER(CameraEffectsController)
REGISTER(DOFSetting)

static constexpr DepthOfField everythingBlurred{
    .focusDistance = .1f, .aperture = 0, .focalLength = 300, .useCameraFieldOfView = false, .kernelSize = KernelSize::VeryLarge};

void CameraEffectsController::OnCreate()
{
    for (const Ref<PostBehaviour>& behaviour : object->GetAll<PostBehaviour>())
        if (const auto transparent = behaviour.As<PostBehaviourTransparent>())
            m_PostBehaviourTransparent = m_PostBehaviourTransparent ? m_PostBehaviourTransparent : transparent;
        else if (!m_PostBehaviour)
            m_PostBehaviour = behaviour;
    if (!m_PostBehaviourTransparent)
        m_PostBehaviourTransparent = object->Add<PostBehaviourTransparent>();
    m_PostBehaviourTransparent->SetEnabled(false);
    if (!m_PostBehaviour)
        m_PostBehaviour = object->Add<PostBehaviour>();
    m_OriginalProfile = m_PostBehaviour->profile;
    if (m_OriginalProfile)
        UseCopyOfProfile();
    m_OriginalDofSettings = m_DefaultDofSettings = DepthOfFieldSettings();
}

void CameraEffectsController::OnDestroy()
{
    if (m_Profile)
        Destroy(m_Profile);
    BRGameObject::OnDestroy();
}

void CameraEffectsController::UseCopyOfProfile()
{
    if (m_Profile)
        Destroy(m_Profile);
    m_Profile = m_PostBehaviour->profile = m_PostBehaviourTransparent->profile = Copy(m_OriginalProfile);
}

void CameraEffectsController::Reset()
{
    if (m_OriginalProfile)
        UseCopyOfProfile();
}

DepthOfField CameraEffectsController::DepthOfFieldSettings() const
{
    if (!m_Profile)
        return {.focusDistance = 0, .aperture = 0, .focalLength = 0, .kernelSize = KernelSize::Small};
    return m_CustomFakeBlurEnabled ? m_OriginalDofSettings : m_Profile->depthOfField;
}

void CameraEffectsController::SetDepthOfFieldSettings(const DepthOfField& settings)
{
    if (!m_Profile)
        return;
    m_OriginalDofSettings = settings;
    if (!m_CustomFakeBlurEnabled)
        m_Profile->depthOfField = settings;
}

DepthOfField CameraEffectsController::LerpDepthOfFieldSettings(const DepthOfField& from, const DepthOfField& to, float t)
{
    DepthOfField between = from;
    between.focusDistance = Lerp(from.focusDistance, to.focusDistance, t);
    between.aperture = Lerp(from.aperture, to.aperture, t);
    between.focalLength = Lerp(from.focalLength, to.focalLength, t);
    return between;
}

void CameraEffectsController::SmoothChangeDepthOfFieldSettings(const DepthOfField& settings, float duration)
{
    if (m_CustomFakeBlurEnabled)
        return;
    m_PreChangeDofSettings = DepthOfFieldSettings();
    m_PostChangeDofSettings = settings;
    m_DofChangeProgress = 0;
    m_DofChangeSpeed = duration > 0 ? 1 / duration : Infinity;
    m_DofChangeInProgress = true;
}

void CameraEffectsController::OnFrame()
{
    if (!m_DofChangeInProgress)
        return;
    m_DofChangeProgress = m_DofChangeSpeed == Infinity ? 1 : Clamp01(m_DofChangeProgress + Time::realDelta * m_DofChangeSpeed);
    SetDepthOfFieldSettings(LerpDepthOfFieldSettings(m_PreChangeDofSettings, m_PostChangeDofSettings, m_DofChangeProgress));
    m_DofChangeInProgress = m_DofChangeProgress < 1;
}

void CameraEffectsController::SetBlurEnabled(bool enabled)
{
    if (enabled == m_CustomFakeBlurEnabled || !m_Profile)
        return;
    m_CustomFakeBlurEnabled = enabled;
    m_PostBehaviourTransparent->SetEnabled(enabled);
    m_PostBehaviour->SetEnabled(!enabled);
    m_Profile->depthOfField = enabled ? everythingBlurred : m_OriginalDofSettings;
    m_Profile->isActive = enabled || m_OriginalProfile->isActive;
}

void CameraEffectsController::SetBlurEnabled()
{
    ResetDepthOfFieldSettings();
    m_DofChangeInProgress = false;
    SetBlurEnabled(true);
}
