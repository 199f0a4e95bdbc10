#pragma once
#include "CameraModule.h"

// How a camera follows things. Levels tune it in their files; games change it while they run.
struct BaseTrackingCameraModuleSettings : BaseCameraModuleSettings {
    enum class LerpMode { CONSTANT, CURVE };

    float smoothUntrackingLerpRate = 1; // weight that a thing loses in a second once it is let go

    // Turning
    bool enableRotation = true;
    bool noLocalYRotation = false; // only up and down
    bool clampPitch = false;       // … and not beyond pitchMaxDeg from where it looked first
    float pitchMaxDeg = 30;
    LerpMode rotLerpMode = LerpMode::CONSTANT;
    float rotSpeed = 1;                     // share of the way in a second
    float rotCurveMin = 1, rotCurveMax = 1; // the same while it looks there, and while it looks away
    ValueCurve rotCurve = ValueCurve::Linear(0, 0, 1, 1);
    Vector3 lookAtOffset{0}; // metres from the things' middle

    // Moving
    bool enableTranslation = true;
    Vector3 targetPosOffset{0};
    float translationSpeed = 1; // share of the way in a second
    bool lockXAxis = false, lockYAxis = false, lockZAxis = false;
    bool clampXAxis = false, clampYAxis = false, clampZAxis = false;
    Vector2 clampXMinMax{0}, clampYMinMax{0}, clampZMinMax{0};

    // Widening
    bool enableZoom = false;
    bool keepObjectsInView = false;                                   // by the angles at which it sees them; else by how far they are apart
    float viewportBuffer = 0;                                         // room around each, in heights of the picture
    bool useLocalXZoomDistance = true, useLocalYZoomDistance = false; // only across, or up and down the picture
    float fovLerpRate = 10;
    float minFOVDistance = 1, maxFOVDistance = 10; // metres
    float minFOV = 27, maxFOV = 100;
    ValueCurve fovInterpolationCurve = ValueCurve::Linear(0, 0, 1, 1);

    RECORD(smoothUntrackingLerpRate, enableRotation, noLocalYRotation, clampPitch, pitchMaxDeg, rotLerpMode, rotSpeed, rotCurveMin,
           rotCurveMax, rotCurve, lookAtOffset, enableTranslation, targetPosOffset, translationSpeed, lockXAxis, lockYAxis, lockZAxis,
           clampXAxis, clampYAxis, clampZAxis, clampXMinMax, clampYMinMax, clampZMinMax, enableZoom, keepObjectsInView, viewportBuffer,
           useLocalXZoomDistance, useLocalYZoomDistance, fovLerpRate, minFOVDistance, maxFOVDistance, minFOV, maxFOV, fovInterpolationCurve)
};

// Keeps things in the picture: turns towards them, moves with them, and widens when they are far apart. Each has a weight, 0 to 1.
class BaseTrackingCameraModule : public BaseCameraModule {
public:
    enum class Axis { X, Y, Z };

    void Initialise(const std::vector<Ref<SceneObject>>& objectsToTrack); // whom it knows already keeps its weight
    void Initialise(Vector3 position, Quaternion rotation, const std::vector<Ref<SceneObject>>& objectsToTrack);

    void AddTrackedObject(Ref<SceneObject> target, float weight);
    void UpdateTrackedObjectWeight(Ref<SceneObject> target, float newWeight);
    void RemoveTrackedObject(Ref<SceneObject> target);
    void SmoothRemoveTrackedObject(Ref<SceneObject> target); // its weight fades, so that the picture does not jump
    void RemoveTrackedObjectByIndex(int index);              // in the order of adding; nothing when there is none
    void RemoveAllTrackedObjects() { m_Tracked.clear(); }
    bool IsTrackingObject(Ref<SceneObject> target) { return Find(target) != m_Tracked.end(); }
    int TrackedObjectCount() const { return static_cast<int>(m_Tracked.size()); } // with those that fade
    std::string GetTrackingString() const;                                        // for logs: who, and how much

    Vector3 TargetLookAtOffset() const { return m_Settings.targetPosOffset; }
    void SetTargetLookAtOffset(Vector3 offset) { m_Settings.targetPosOffset = offset; }
    void UpdateClampValues(Vector2 heights) { m_Settings.clampYMinMax = heights; }
    void SetPosAndRotToTarget(); // at once
    void LoadDefaultSettings();  // what suits most games

    void UpdateModule() override;
    void LoadSettings(const BaseCameraModuleSettings& settings) override;
    std::unique_ptr<BaseCameraModuleSettings> GetCurrentSettings() const override;

    void OnCreate() override;
    void OnFirstFrame() override;

protected:
    void Follow(); // turns, moves and widens a little on its way
    virtual void Widen();
    virtual void UpdateTranslationValues() = 0;                                           // may choose another place to go to
    virtual Vector3 AimPoint(Vector3 seen) const { return {seen.x, seen.y, m_Center.z}; } // levels lie along x and y

    BaseTrackingCameraModuleSettings m_Settings;
    Vector3 m_Center{0}, m_TargetPos{0};
    Quaternion m_TargetRot{1, 0, 0, 0};
    float m_TargetFOV = 0;

private:
    struct Tracked {
        Ref<SceneObject> object;
        float weight = 1;
        bool isFading = false;
        std::optional<Vector3> place; // where it is; none: it is gone. Fading ones stay where they were seen last
    };
    std::vector<Tracked>::iterator Find(Ref<SceneObject> target);
    void UpdateTrackTarget();
    Vector3 WeighedCenter() const;
    Vector3 BoxCenter() const;
    float Spread() const;
    void FindFurthest();
    void UpdateRotationValues();
    Vector3 WithoutTurningAside(Vector3 direction) const;
    Vector3 NextPosition() const;
    void UpdateZoomValues();
    std::optional<float> WidestAngle() const;

    std::vector<Ref<SceneObject>> m_TrackedObjects; // from the start, each with weight 1
    bool m_FollowCenter = false;                    // of the box around them; else of their weights
    bool m_ZoomWithTranslation = false;             // steps back when they are far apart
    float m_TranslationZoomMultiplier = -2;         // metres for each metre
    Axis m_AxisZoom = Axis::Z;

    std::vector<Tracked> m_Tracked;
    Vector3 m_Direction{0}; // to where it should look
    Vector3 m_StartForward{0, 0, 1};
    float m_RotLerp = 0;
    float m_FurthestDistance = 0;               // of one from their middle, by weight
    Vector3 m_FurthestRelativePosFromLookAt{0}; // … from where the picture's middle is

    CLASS(BaseTrackingCameraModule, BaseCameraModule, m_TrackedObjects, m_Settings, m_FollowCenter, m_ZoomWithTranslation,
          m_TranslationZoomMultiplier, m_AxisZoom)
};

struct FollowTrackingCameraModuleSettings : BaseTrackingCameraModuleSettings {
    Ref<Transform> followTransform;
    explicit FollowTrackingCameraModuleSettings(const BaseTrackingCameraModuleSettings& base = {}) : BaseTrackingCameraModuleSettings(base)
    {
    }
};

// Rides along with one thing, and looks at all.
class FollowTrackingCameraModule : public BaseTrackingCameraModule {
public:
    Ref<Transform> m_FollowTransform;

    void LoadSettings(const BaseCameraModuleSettings& settings) override;
    std::unique_ptr<BaseCameraModuleSettings> GetCurrentSettings() const override;

protected:
    void UpdateTranslationValues() override;

    CLASS(FollowTrackingCameraModule, BaseTrackingCameraModule, m_FollowTransform)
};

struct RelativeTrackingCameraModuleSettings : BaseTrackingCameraModuleSettings {
    Vector3 offsetDirWorld{0};
    float offsetDistance = 0;
    explicit RelativeTrackingCameraModuleSettings(const BaseTrackingCameraModuleSettings& base = {})
        : BaseTrackingCameraModuleSettings(base)
    {
    }
};

// Stays at one side of them, always as far away.
class RelativeTrackingCameraModule : public BaseTrackingCameraModule {
public:
    void LoadSettings(const BaseCameraModuleSettings& settings) override;
    std::unique_ptr<BaseCameraModuleSettings> GetCurrentSettings() const override;

protected:
    void UpdateTranslationValues() override;

private:
    Vector3 m_OffsetDirWorld{-1, 0, 0};
    float m_OffsetDistance = 3; // metres

    CLASS(RelativeTrackingCameraModule, BaseTrackingCameraModule, m_OffsetDirWorld, m_OffsetDistance)
};

struct TrackingCameraModuleSettings : BaseTrackingCameraModuleSettings {
    enum class TranslationMode { FOLLOW_TRANSFORM, TRACKED_RELATIVE };
    enum class ZoomMode { FOV, TRANSLATION };

    TranslationMode translationMode = TranslationMode::FOLLOW_TRANSFORM;
    Ref<Transform> followTransform;
    Vector3 offsetDirWorld{-1, 0, 0};
    float offsetDistance = 3;          // metres
    ZoomMode zoomMode = ZoomMode::FOV; // else the picture stays as wide as it is
    explicit TrackingCameraModuleSettings(const BaseTrackingCameraModuleSettings& base = {}) : BaseTrackingCameraModuleSettings(base) {}
};

// Changes between the two while it runs. With neither a thing to ride along with nor a side to stay at it keeps to its last place.
class TrackingCameraModule : public BaseTrackingCameraModule {
public:
    using TranslationMode = TrackingCameraModuleSettings::TranslationMode;
    using ZoomMode = TrackingCameraModuleSettings::ZoomMode;

    TrackingCameraModuleSettings Settings() const;

    void UpdateModule() override { Follow(); } // also when nothing is left to see
    void LoadSettings(const BaseCameraModuleSettings& settings) override;
    std::unique_ptr<BaseCameraModuleSettings> GetCurrentSettings() const override;

protected:
    void UpdateTranslationValues() override;
    void Widen() override;
    Vector3 AimPoint(Vector3 seen) const override { return seen; }

    Vector3 m_Place{0}; // where it goes

    TranslationMode m_TranslationMode = TranslationMode::FOLLOW_TRANSFORM;
    Ref<Transform> m_FollowTransform;
    Vector3 m_OffsetDirWorld{-1, 0, 0};
    float m_OffsetDistance = 3; // metres
    ZoomMode m_ZoomMode = ZoomMode::FOV;

    CLASS(TrackingCameraModule, BaseTrackingCameraModule, m_TranslationMode, m_FollowTransform, m_OffsetDirWorld, m_OffsetDistance,
          m_ZoomMode)
};

struct FixedLookAtCameraModuleSettings : BaseTrackingCameraModuleSettings {
    explicit FixedLookAtCameraModuleSettings(const BaseTrackingCameraModuleSettings& base = {});
};

// Stays where it is, and turns towards them.
class FixedLookAtCameraModule : public BaseTrackingCameraModule {
public:
    void LoadSettings(const BaseCameraModuleSettings& settings) override;
    std::unique_ptr<BaseCameraModuleSettings> GetCurrentSettings() const override;

    void OnCreate() override;

protected:
    void UpdateTranslationValues() override {}

    CLASS(FixedLookAtCameraModule, BaseTrackingCameraModule)
};
