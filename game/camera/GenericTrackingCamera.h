#pragma once
#include "CameraEvents.h"
#include "TrackingModules.h"

// A camera that works alone, without ModularCamera. Events (CameraEvents.h) tell it which objects to keep in view, when to shake, when to
// fly to a point of interest and back, and when to follow a single object for a while.
class GenericTrackingCamera : public TrackingCameraModule {
public:
    static constexpr int order = AllHaveMoved;

    void AddToTrackedObjects(Ref<SceneObject> target);
    void RemoveFromTrackedObjects(Ref<SceneObject> target);
    void StartShake(float intensity, float duration); // metres, seconds of real time
    void DebugStartShake() { StartShake(.05f, .3f); }
    void StopPOI();
    void PushValues(); // saves the settings that SetValues changes
    void PopValues();
    void SetValues(const TrackingCameraModuleSettings& values); // only rotation and translation: speeds, offsets, mode and followTransform

    void SetRotationEnabled(bool enabled) { m_Settings.enableRotation = enabled; }
    void SetNoLocalYRotation(bool enabled) { m_Settings.noLocalYRotation = enabled; }
    void SetLookatOffset(Vector3 offset) { m_Settings.lookAtOffset = offset; }
    void SetRotationSpeed(float speed) { m_Settings.rotSpeed = speed; }
    void SetRotationLerpMode(TrackingCameraModuleSettings::LerpMode mode) { m_Settings.rotLerpMode = mode; }
    void SetRotationCurve(const ValueCurve& curve) { m_Settings.rotCurve = curve; }
    void SetRotationCurveMin(float rate) { m_Settings.rotCurveMin = rate; }
    void SetRotationCurveMax(float rate) { m_Settings.rotCurveMax = rate; }
    void SetTranslationEnabled(bool enabled) { m_Settings.enableTranslation = enabled; }
    void SetTargetPositionOffset(Vector3 offset) { m_Settings.targetPosOffset = offset; }
    void SetTranslationSpeed(float speed) { m_Settings.translationSpeed = speed; }
    void SetTranslationMode(TranslationMode mode) { m_TranslationMode = mode; }
    void SetFollowTransform(Ref<Transform> target) { m_FollowTransform = target; }
    void SetPosOffsetDirection(Vector3 direction) { m_OffsetDirWorld = direction; }
    void SetOffsetDistance(float distance) { m_OffsetDistance = distance; }
    void SetZoomEnabled(bool enabled) { m_Settings.enableZoom = enabled; }
    void SetZoomMode(ZoomMode mode) { m_ZoomMode = mode; }
    void SetUseLocalXDistance(bool enabled) { m_Settings.useLocalXZoomDistance = enabled; }
    void SetFOVSpeed(float speed) { m_Settings.fovLerpRate = speed; }
    void SetDistanceAtMinFOV(float distance) { m_Settings.minFOVDistance = distance; }
    void SetDistanceAtMaxFOV(float distance) { m_Settings.maxFOVDistance = distance; }
    void SetMinFOV(float fov) { m_Settings.minFOV = fov; }
    void SetMaxFOV(float fov) { m_Settings.maxFOV = fov; }
    void SetShakeDampingCurve(const ValueCurve& curve) { m_DampingCurve = curve; }
    void SetShakeStunsCamera(bool stuns) { b_ShakeStunsCamera = stuns; }

    void UpdateModule() override;

    void OnCreate() override;

private:
    void OnTrackObject(const CameraEvents::TrackGameObject& event) { AddToTrackedObjects(event.ObjectToTrack); }
    void OnUntrackObject(const CameraEvents::UntrackGameObject& event) { RemoveFromTrackedObjects(event.ObjectToTrack); }
    void OnCameraShakeEvent(const CameraEvents::CameraShake& event) { StartShake(event.Intensity, event.Duration); }
    void OnPointOfInterest(const CameraEvents::PointOfInterestEvent& event);
    void OnStopPointOfInterest(const CameraEvents::StopPointOfInterestEvent& event);
    void OnFollowSingleGameObject(const CameraEvents::FollowSingleGameObject& event);
    void OnStopFollowSingleGameObject(const CameraEvents::StopFollowSingleGameObject& event);

    bool IsShaking() const { return m_ShakeTimer < m_ShakeDuration; }
    void Offset(Vector3 offset); // moves the camera by `offset`, and takes back the previous offset
    void Shake();
    void Fly();

    ValueCurve m_DampingCurve = ValueCurve::Linear(0, 1, 1, 0);
    bool b_ShakeStunsCamera = false; // stops all other movement during a shake

    float m_ShakeTimer = 0, m_ShakeDuration = 0, m_ShakeIntensity = 0;
    Vector3 m_ShakeOffset{0};

    struct Flight {
        PointOfInterestVars vars;
        bool isReturning = false;
        float timeLeft = 0; // seconds
        Vector3 startPosition;
        Quaternion startRotation;
    };
    std::optional<Flight> m_Flight;

    std::vector<TrackingCameraModuleSettings> m_HistoryValues;

    CLASS(GenericTrackingCamera, TrackingCameraModule, m_DampingCurve, b_ShakeStunsCamera)
};
