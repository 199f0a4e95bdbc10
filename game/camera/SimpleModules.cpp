#include "SimpleModules.h"
#include "game/foundation/D.h"

REGISTER(FixedCameraModule)
REGISTER(IntroCameraModule)
REGISTER(CameraShakeModule)
REGISTER(FadeOverlayAdditiveModule, TriggerFade, TriggerFadeIn)
REGISTER(IdleMovementCameraModule)

// Separate random numbers, so that the camera, which takes some in each frame, never changes the gameplay.
static Random s_CameraNumbers(1);

// 0 … 1; an effect without duration is already complete.
static float Progress(float time, float duration) { return duration > 0 ? Clamp01(time / duration) : 1; }

// Fixed

void FixedCameraModule::OnCreate()
{
    BaseCameraModule::OnCreate();
    b_Initialised = true;
}

void FixedCameraModule::LoadSettings(const BaseCameraModuleSettings& settings)
{
    const auto& values = dynamic_cast<const FixedCameraModuleSettings&>(settings);
    SetPosAndRot(values.Position, values.Rotation);
}

std::unique_ptr<BaseCameraModuleSettings> FixedCameraModule::GetCurrentSettings() const
{
    auto settings = std::make_unique<FixedCameraModuleSettings>();
    settings->Position = GetPosition();
    settings->Rotation = GetRotation();
    return settings;
}

// Shake

void CameraShakeModule::Initialise(float intensity, float duration, bool destroyOnUnload, const ValueCurve& dampingCurve)
{
    m_Intensity = intensity;
    m_Duration = duration;
    b_DestroyOnUnload = destroyOnUnload;
    if (!dampingCurve.keys.empty())
        m_DampingCurve = dampingCurve;
    b_Initialised = true;
}

void CameraShakeModule::InitialiseDefault()
{
    Log::Write(LogKind::Log, "Initialised default values for: " + object->name, this);
    Initialise(.1f, .3f, false);
}

void CameraShakeModule::OnLoaded()
{
    BaseAdditiveCameraModule::OnLoaded();
    m_Timer = 0;
}

void CameraShakeModule::UpdateModule()
{
    UpdatePreviewCamera();
    const float strength = m_Intensity * m_DampingCurve.Evaluate(Progress(m_Timer, m_Duration));
    transform().SetLocalPosition(s_CameraNumbers.OnSphere() * strength);
    m_Timer += Time::realDelta;
}

void CameraShakeModule::LoadSettings(const BaseCameraModuleSettings& settings)
{
    const auto& values = dynamic_cast<const CameraShakeModuleSettings&>(settings);
    m_Duration = values.duration;
    m_Intensity = values.intensity;
    m_DampingCurve = values.dampingCurve;
}

std::unique_ptr<BaseCameraModuleSettings> CameraShakeModule::GetCurrentSettings() const
{
    auto settings = std::make_unique<CameraShakeModuleSettings>();
    settings->duration = m_Duration;
    settings->intensity = m_Intensity;
    settings->dampingCurve = m_DampingCurve;
    return settings;
}

// Fade

void FadeOverlayAdditiveModule::Initialise(float fadeOutDuration, float fadeInDelay, float fadeInDuration)
{
    m_FadeOutDuration = fadeOutDuration;
    m_FadeInDelay = fadeInDelay;
    m_FadeInDuration = fadeInDuration;
}

void FadeOverlayAdditiveModule::OnCreate()
{
    BaseAdditiveCameraModule::OnCreate();
    m_Canvas = object->InChildren<Canvas>(true);
    m_Canvas->space = Canvas::Space::Screen;
    m_Canvas->SetEnabled(false);
    m_Image = object->InChildren<Image>(true);
    m_Image->color = {0, 0, 0, 1};
}

void FadeOverlayAdditiveModule::OnFirstFrame()
{
    BaseAdditiveCameraModule::OnFirstFrame();
    if (!b_Initialised)
        D::CoreError("Fade additive module must be initialised in inspector for now.");
}

void FadeOverlayAdditiveModule::OnLoaded()
{
    BaseAdditiveCameraModule::OnLoaded();
    TriggerFade();
}

void FadeOverlayAdditiveModule::OnUnloaded()
{
    BaseAdditiveCameraModule::OnUnloaded();
    m_Canvas->SetEnabled(false);
}

void FadeOverlayAdditiveModule::TriggerFade()
{
    SetImageAlpha(0);
    m_Canvas->SetEnabled(true);
    m_Canvas->camera = m_OverlayCamera;
    Begin(Phase::FadeOut);
}

void FadeOverlayAdditiveModule::TriggerFadeIn()
{
    if (m_Phase != Phase::None)
        Begin(Phase::FadeIn);
}

void FadeOverlayAdditiveModule::SetImageAlpha(float alpha) { m_Image->color.a = Clamp01(alpha); }

void FadeOverlayAdditiveModule::Begin(Phase phase)
{
    m_Phase = phase;
    m_FadeTimer = 0;
}

float FadeOverlayAdditiveModule::DurationOf(Phase phase) const
{
    return phase == Phase::FadeOut ? m_FadeOutDuration : phase == Phase::Black ? m_FadeInDelay : m_FadeInDuration;
}

void FadeOverlayAdditiveModule::UpdateModule()
{
    UpdatePreviewCamera();
    if (m_Phase == Phase::None)
        return;
    m_FadeTimer += Time::delta;
    if (m_FadeTimer >= DurationOf(m_Phase)) {
        if (m_Phase == Phase::FadeIn) {
            m_Phase = Phase::None;
            SetImageAlpha(m_FadeCurve.Evaluate(0));
            return;
        }
        Begin(m_Phase == Phase::FadeOut ? Phase::Black : Phase::FadeIn);
    }
    const float progress = Progress(m_FadeTimer, DurationOf(m_Phase));
    SetImageAlpha(m_Phase == Phase::Black ? 1 : m_FadeCurve.Evaluate(m_Phase == Phase::FadeOut ? progress : 1 - progress));
}

void FadeOverlayAdditiveModule::LoadSettings(const BaseCameraModuleSettings& settings)
{
    const auto& values = dynamic_cast<const FadeOverlayCameraModuleSettings&>(settings);
    Initialise(values.fadeOutDuration, values.fadeInDelay, values.fadeInDuration);
    m_FadeCurve = values.fadeCurve;
}

std::unique_ptr<BaseCameraModuleSettings> FadeOverlayAdditiveModule::GetCurrentSettings() const
{
    auto settings = std::make_unique<FadeOverlayCameraModuleSettings>();
    settings->fadeOutDuration = m_FadeOutDuration;
    settings->fadeInDuration = m_FadeInDuration;
    settings->fadeInDelay = m_FadeInDelay;
    settings->fadeCurve = m_FadeCurve;
    return settings;
}

// Idle drift

void IdleMovementCameraModule::OnLoaded()
{
    BaseAdditiveCameraModule::OnLoaded();
    SetNewTargetLocalPosition();
}

void IdleMovementCameraModule::SetNewTargetLocalPosition()
{
    m_StartLocalPosition = transform().LocalPosition();
    m_TargetLocalPosition = s_CameraNumbers.OnSphere() * m_Magnitude;
    m_Timer = 0;
    m_CurInterval = m_NewPositionInterval + m_NewPositionIntervalRandomDeviation * s_CameraNumbers.Range(-1.f, 1.f);
}

void IdleMovementCameraModule::UpdateModule()
{
    UpdatePreviewCamera();
    m_Timer += Time::delta;
    const float progress = Progress(m_Timer, m_CurInterval);
    transform().SetLocalPosition(Lerp(m_StartLocalPosition, m_TargetLocalPosition, m_RelativePositionCurve.Evaluate(progress)));
    if (progress == 1)
        SetNewTargetLocalPosition();
}

void IdleMovementCameraModule::LoadSettings(const BaseCameraModuleSettings& settings)
{
    const auto& values = dynamic_cast<const IdleMovementCameraModuleSettings&>(settings);
    m_Magnitude = values.magnitude;
    m_NewPositionInterval = values.newPositionInterval;
    m_NewPositionIntervalRandomDeviation = values.newPositionIntervalRandomDeviation;
    m_RelativePositionCurve = values.relativePositionCurve;
}

std::unique_ptr<BaseCameraModuleSettings> IdleMovementCameraModule::GetCurrentSettings() const
{
    auto settings = std::make_unique<IdleMovementCameraModuleSettings>();
    settings->magnitude = m_Magnitude;
    settings->newPositionInterval = m_NewPositionInterval;
    settings->newPositionIntervalRandomDeviation = m_NewPositionIntervalRandomDeviation;
    settings->relativePositionCurve = m_RelativePositionCurve;
    return settings;
}
