#pragma once
#include "CameraModule.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"

struct FixedCameraModuleSettings : BaseCameraModuleSettings {
    Vector3 Position{0};
    Quaternion Rotation{1, 0, 0, 0};
};

// A fixed view, defined by the position and rotation of its object.
class FixedCameraModule : public BaseCameraModule {
public:
    void UpdateModule() override {}
    void LoadSettings(const BaseCameraModuleSettings& settings) override;
    std::unique_ptr<BaseCameraModuleSettings> GetCurrentSettings() const override;

    void OnCreate() override;

    CLASS(FixedCameraModule, BaseCameraModule)
};

// One shot of a level's introduction, with its duration and the transition to the next one.
class IntroCameraModule : public FixedCameraModule {
public:
    float InterpolationDuration = 0; // seconds
    ValueCurve InterpolationCurve;
    float StayTime = 0; // seconds

    CLASS(IntroCameraModule, FixedCameraModule, InterpolationDuration, InterpolationCurve, StayTime)
};

struct CameraShakeModuleSettings : BaseCameraModuleSettings {
    float duration = 0, intensity = 0;
    ValueCurve dampingCurve;
};

// Shakes the camera with decreasing strength. Uses real time, so that players feel a hit even in slow motion.
class CameraShakeModule : public BaseAdditiveCameraModule {
public:
    void Initialise(float intensity, float duration, bool destroyOnUnload, const ValueCurve& dampingCurve = {});
    void InitialiseDefault();

    void UpdateModule() override;
    void LoadSettings(const BaseCameraModuleSettings& settings) override;
    std::unique_ptr<BaseCameraModuleSettings> GetCurrentSettings() const override;

protected:
    void OnLoaded() override;

private:
    float m_Duration = 1, m_Intensity = 1; // seconds, metres
    ValueCurve m_DampingCurve = ValueCurve::Linear(0, 1, 1, 0);

    float m_Timer = 0;

    CLASS(CameraShakeModule, BaseAdditiveCameraModule, m_Duration, m_Intensity, m_DampingCurve)
};

struct FadeOverlayCameraModuleSettings : BaseCameraModuleSettings {
    float fadeOutDuration = 0, fadeInDuration = 0, fadeInDelay = 0;
    ValueCurve fadeCurve;
};

// Fades the screen to black and back, in game time. The black image is on a canvas among its child objects.
class FadeOverlayAdditiveModule : public BaseAdditiveCameraModule {
public:
    void Initialise(float fadeOutDuration, float fadeInDelay, float fadeInDuration);
    void TriggerFade();
    void TriggerFadeIn(); // starts fading in at once, instead of after m_FadeInDelay
    void SetImageAlpha(float alpha);

    void UpdateModule() override;
    void LoadSettings(const BaseCameraModuleSettings& settings) override;
    std::unique_ptr<BaseCameraModuleSettings> GetCurrentSettings() const override;

    void OnCreate() override;
    void OnFirstFrame() override;

protected:
    void OnLoaded() override;
    void OnUnloaded() override;

private:
    enum class Phase { None, FadeOut, Black, FadeIn };
    void Begin(Phase phase);
    float DurationOf(Phase phase) const;

    float m_FadeOutDuration = 3, m_FadeInDelay = 1, m_FadeInDuration = 3; // seconds
    ValueCurve m_FadeCurve = ValueCurve::Linear(0, 0, 1, 1);              // opacity of the black image
    Ref<Camera> m_OverlayCamera;

    Ref<Canvas> m_Canvas;
    Ref<Image> m_Image;
    Phase m_Phase = Phase::None;
    float m_FadeTimer = 0; // seconds since the phase began

    CLASS(FadeOverlayAdditiveModule, BaseAdditiveCameraModule, m_FadeOutDuration, m_FadeInDelay, m_FadeInDuration, m_FadeCurve,
          m_OverlayCamera)
};

struct IdleMovementCameraModuleSettings : BaseCameraModuleSettings {
    float magnitude = 0, newPositionInterval = 0, newPositionIntervalRandomDeviation = 0;
    ValueCurve relativePositionCurve;
};

// Moves the camera slightly all the time, because a still image looks lifeless on a television.
class IdleMovementCameraModule : public BaseAdditiveCameraModule {
public:
    void SetNewTargetLocalPosition();

    void UpdateModule() override;
    void LoadSettings(const BaseCameraModuleSettings& settings) override;
    std::unique_ptr<BaseCameraModuleSettings> GetCurrentSettings() const override;

protected:
    void OnLoaded() override;

private:
    float m_Magnitude = .1f;                                                   // largest distance from the view's position, in metres
    float m_NewPositionInterval = 3, m_NewPositionIntervalRandomDeviation = 1; // seconds
    ValueCurve m_RelativePositionCurve = ValueCurve::EaseInOut(0, 0, 1, 1);

    Vector3 m_StartLocalPosition{0}, m_TargetLocalPosition{0};
    float m_Timer = 0, m_CurInterval = 0;

    CLASS(IdleMovementCameraModule, BaseAdditiveCameraModule, m_Magnitude, m_NewPositionInterval, m_NewPositionIntervalRandomDeviation,
          m_RelativePositionCurve)
};
