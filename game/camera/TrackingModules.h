#pragma once
#include "CameraModule.h"

// How a camera follows objects. Levels set these values in their files, and games change them at runtime.
struct BaseTrackingCameraModuleSettings : BaseCameraModuleSettings {
    enum class LerpMode { CONSTANT, CURVE };

    float smoothUntrackingLerpRate = 1; // weight that an object loses per second after SmoothRemoveTrackedObject

    // Rotation
    bool enableRotation = true;
    bool noLocalYRotation = false; // rotates only up and down
    bool clampPitch = false;       // with noLocalYRotation: rotates at most pitchMaxDeg from its first direction
    float pitchMaxDeg = 30;
    LerpMode rotLerpMode = LerpMode::CONSTANT;
    float rotSpeed = 1; // share of the remaining rotation per second
    // These replace rotSpeed with LerpMode::CURVE: while the camera faces the target, and while it faces away
    float rotCurveMin = 1, rotCurveMax = 1;
    ValueCurve rotCurve = ValueCurve::Linear(0, 0, 1, 1);
    Vector3 lookAtOffset{0}; // metres from the centre of the objects

    // Translation
    bool enableTranslation = true;
    Vector3 targetPosOffset{0};
    float translationSpeed = 1; // share of the remaining way per second
    bool lockXAxis = false, lockYAxis = false, lockZAxis = false;
    bool clampXAxis = false, clampYAxis = false, clampZAxis = false;
    Vector2 clampXMinMax{0}, clampYMinMax{0}, clampZMinMax{0};

    // Field of view
    bool enableZoom = false;
    // True: the field of view is wide enough to show all objects. False: it depends on how far the farthest object is from the middle.
    bool keepObjectsInView = false;
    float viewportBuffer = 0; // margin around each object, as a share of the image height
    // For keepObjectsInView = false: measure the farthest object's distance only horizontally (X) or vertically (Y) in the image. If both
    // are true, the larger value counts. If both are false, the distance in the world counts.
    bool useLocalXZoomDistance = true, useLocalYZoomDistance = false;
    float fovLerpRate = 10;
    float minFOVDistance = 1, maxFOVDistance = 10; // metres
    float minFOV = 27, maxFOV = 100;
    ValueCurve fovInterpolationCurve = ValueCurve::Linear(0, 0, 1, 1);

    RECORD(smoothUntrackingLerpRate, enableRotation, noLocalYRotation, clampPitch, pitchMaxDeg, rotLerpMode, rotSpeed, rotCurveMin,
           rotCurveMax, rotCurve, lookAtOffset, enableTranslation, targetPosOffset, translationSpeed, lockXAxis, lockYAxis, lockZAxis,
           clampXAxis, clampYAxis, clampZAxis, clampXMinMax, clampYMinMax, clampZMinMax, enableZoom, keepObjectsInView, viewportBuffer,
           useLocalXZoomDistance, useLocalYZoomDistance, fovLerpRate, minFOVDistance, maxFOVDistance, minFOV, maxFOV, fovInterpolationCurve)
};

// Keeps objects in view: rotates towards them, moves with them, and zooms out when they are far apart. Each has a weight from 0 to 1.
class BaseTrackingCameraModule : public BaseCameraModule {
public:
    enum class Axis { X, Y, Z };

    void Initialise(const std::vector<Ref<SceneObject>>& objectsToTrack); // objects that are already tracked keep their weights
    void Initialise(Vector3 position, Quaternion rotation, const std::vector<Ref<SceneObject>>& objectsToTrack);

    void AddTrackedObject(Ref<SceneObject> target, float weight);
    void UpdateTrackedObjectWeight(Ref<SceneObject> target, float newWeight);
    void RemoveTrackedObject(Ref<SceneObject> target);
    void SmoothRemoveTrackedObject(Ref<SceneObject> target); // fades out its weight, so that the camera does not jump
    void RemoveTrackedObjectByIndex(int index);              // in the order in which they were added; does nothing if out of range
    void RemoveAllTrackedObjects() { m_Tracked.clear(); }
    bool IsTrackingObject(Ref<SceneObject> target) { return Find(target) != m_Tracked.end(); }
    int TrackedObjectCount() const { return static_cast<int>(m_Tracked.size()); } // including those that are fading out
    std::string GetTrackingString() const;                                        // for logs: names and weights

    Vector3 TargetLookAtOffset() const { return m_Settings.targetPosOffset; }
    void SetTargetLookAtOffset(Vector3 offset) { m_Settings.targetPosOffset = offset; }
    void UpdateClampValues(Vector2 heights) { m_Settings.clampYMinMax = heights; }
    void SetPosAndRotToTarget(); // immediately, without smoothing
    void LoadDefaultSettings();  // values that suit most games

    void UpdateModule() override;
    void LoadSettings(const BaseCameraModuleSettings& settings) override;
    std::unique_ptr<BaseCameraModuleSettings> GetCurrentSettings() const override;

    void OnCreate() override;
    void OnFirstFrame() override;

protected:
    void Follow(); // rotates, moves and zooms a step towards the target values
    virtual void UpdateFieldOfView();
    virtual void UpdateTranslationValues() = 0;                                           // may replace m_TargetPos
    virtual Vector3 AimPoint(Vector3 seen) const { return {seen.x, seen.y, m_Center.z}; } // levels extend along x and y

    BaseTrackingCameraModuleSettings m_Settings;
    Vector3 m_Center{0}, m_TargetPos{0};
    Quaternion m_TargetRot{1, 0, 0, 0};
    float m_TargetFOV = 0;

private:
    struct Tracked {
        Ref<SceneObject> object;
        float weight = 1;
        bool isFading = false;
        std::optional<Vector3> place; // its position; empty if it was destroyed. Fading objects keep their last position
    };
    std::vector<Tracked>::iterator Find(Ref<SceneObject> target);
    void UpdateTrackTarget();
    Vector3 WeighedCenter() const;
    Vector3 BoxCenter() const;
    float Spread() const;
    void FindFurthest();
    void UpdateRotationValues();
    Vector3 WithoutLocalYaw(Vector3 direction) const;
    Vector3 NextPosition() const;
    void UpdateZoomValues();
    std::optional<float> WidestAngle() const;

    std::vector<Ref<SceneObject>> m_TrackedObjects; // tracked from the start, each with weight 1
    bool m_FollowCenter = false;                    // m_Center is the centre of the objects' bounding box; false: their weighted average
    bool m_ZoomWithTranslation = false;             // moves back when the objects are far apart
    float m_TranslationZoomMultiplier = -2;         // metres to move per metre from the centre to the farthest object
    Axis m_AxisZoom = Axis::Z;

    std::vector<Tracked> m_Tracked;
    Vector3 m_Direction{0}; // from the camera to the point at which it should look
    Vector3 m_StartForward{0, 0, 1};
    float m_RotLerp = 0;
    float m_FurthestDistance = 0;               // largest weighted distance of an object from the centre
    Vector3 m_FurthestRelativePosFromLookAt{0}; // largest weighted vector from an object to the point in the middle of the image

    CLASS(BaseTrackingCameraModule, BaseCameraModule, m_TrackedObjects, m_Settings, m_FollowCenter, m_ZoomWithTranslation,
          m_TranslationZoomMultiplier, m_AxisZoom)
};

struct FollowTrackingCameraModuleSettings : BaseTrackingCameraModuleSettings {
    Ref<Transform> followTransform;
    explicit FollowTrackingCameraModuleSettings(const BaseTrackingCameraModuleSettings& base = {}) : BaseTrackingCameraModuleSettings(base)
    {
    }
};

// Moves along with one object, and looks at all tracked objects.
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

// Stays on one side of the tracked objects, at a constant distance.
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
    ZoomMode zoomMode = ZoomMode::FOV; // with TRANSLATION, the field of view does not change
    explicit TrackingCameraModuleSettings(const BaseTrackingCameraModuleSettings& base = {}) : BaseTrackingCameraModuleSettings(base) {}
};

// Can switch at runtime between the behaviours of `FollowTrackingCameraModule` and `RelativeTrackingCameraModule`. Without an object to
// follow, or a direction, it keeps its last position.
class TrackingCameraModule : public BaseTrackingCameraModule {
public:
    using TranslationMode = TrackingCameraModuleSettings::TranslationMode;
    using ZoomMode = TrackingCameraModuleSettings::ZoomMode;

    TrackingCameraModuleSettings Settings() const;

    void UpdateModule() override { Follow(); } // even without tracked objects
    void LoadSettings(const BaseCameraModuleSettings& settings) override;
    std::unique_ptr<BaseCameraModuleSettings> GetCurrentSettings() const override;

protected:
    void UpdateTranslationValues() override;
    void UpdateFieldOfView() override;
    Vector3 AimPoint(Vector3 seen) const override { return seen; }

    Vector3 m_Place{0}; // target position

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

// Keeps its position, and rotates towards the tracked objects.
class FixedLookAtCameraModule : public BaseTrackingCameraModule {
public:
    void LoadSettings(const BaseCameraModuleSettings& settings) override;
    std::unique_ptr<BaseCameraModuleSettings> GetCurrentSettings() const override;

    void OnCreate() override;

protected:
    void UpdateTranslationValues() override {}

    CLASS(FixedLookAtCameraModule, BaseTrackingCameraModule)
};
