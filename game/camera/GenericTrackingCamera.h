#pragma once
#include "CameraEvents.h"
#include "TrackingModules.h"

// A camera that stands for itself, without modules: it keeps in view whatever is named on the bus, shakes, flies to what is worth seeing,
// and follows single things for a while.
class GenericTrackingCamera : public TrackingCameraModule {
public:
    static constexpr int order = 100; // looks when everything has moved

    void AddToTrackedObjects(Ref<SceneObject> target);
    void RemoveFromTrackedObjects(Ref<SceneObject> target);
    void StartShake(float intensity, float duration); // metres, seconds of real time
    void DebugStartShake() { StartShake(.05f, .3f); }
    void StopPOI();
    void PushValues(); // how it moves and turns
    void PopValues();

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
    void Offset(Vector3 offset); // for this frame, in place of the last one
    void Shake();
    void Fly();

    ValueCurve m_DampingCurve = ValueCurve::Linear(0, 1, 1, 0);
    bool b_ShakeStunsCamera = false; // it does nothing else meanwhile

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
