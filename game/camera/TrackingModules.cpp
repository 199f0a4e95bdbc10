#include "TrackingModules.h"
#include "engine/physics/Physics.h"
#include "game/foundation/D.h"

REGISTER(BaseTrackingCameraModule)
REGISTER(FollowTrackingCameraModule)
REGISTER(RelativeTrackingCameraModule)
REGISTER(TrackingCameraModule)
REGISTER(FixedLookAtCameraModule)

// Tracked objects

void BaseTrackingCameraModule::OnCreate()
{
    BaseCameraModule::OnCreate();
    if (!m_TrackedObjects.empty())
        Initialise(m_TrackedObjects);
}

void BaseTrackingCameraModule::OnFirstFrame()
{
    BaseCameraModule::OnFirstFrame();
    m_StartForward = transform().Forward();
}

void BaseTrackingCameraModule::Initialise(const std::vector<Ref<SceneObject>>& objectsToTrack)
{
    std::vector<Tracked> tracked;
    for (const Ref<SceneObject>& target : objectsToTrack)
        if (const auto known = Find(target); target)
            tracked.push_back({target, known != m_Tracked.end() ? known->weight : 1});
    m_Tracked = std::move(tracked);
    b_Initialised = true;
}

void BaseTrackingCameraModule::Initialise(Vector3 position, Quaternion rotation, const std::vector<Ref<SceneObject>>& objectsToTrack)
{
    SetPosAndRot(position, rotation);
    Initialise(objectsToTrack);
}

std::vector<BaseTrackingCameraModule::Tracked>::iterator BaseTrackingCameraModule::Find(Ref<SceneObject> target)
{
    return std::ranges::find_if(m_Tracked, [&](const Tracked& one) { return !one.isFading && one.object == target; });
}

void BaseTrackingCameraModule::AddTrackedObject(Ref<SceneObject> target, float weight)
{
    if (!IsTrackingObject(target))
        m_Tracked.push_back({target, Clamp01(weight)});
}

void BaseTrackingCameraModule::UpdateTrackedObjectWeight(Ref<SceneObject> target, float newWeight)
{
    if (const auto found = Find(target); found != m_Tracked.end())
        found->weight = Clamp01(newWeight);
}

void BaseTrackingCameraModule::RemoveTrackedObject(Ref<SceneObject> target)
{
    if (const auto found = Find(target); found != m_Tracked.end())
        m_Tracked.erase(found);
}

void BaseTrackingCameraModule::RemoveTrackedObjectByIndex(int index)
{
    if (index >= 0 && index < TrackedObjectCount())
        m_Tracked.erase(m_Tracked.begin() + index);
}

void BaseTrackingCameraModule::SmoothRemoveTrackedObject(Ref<SceneObject> target)
{
    if (const auto found = Find(target); found != m_Tracked.end())
        found->isFading = true;
}

std::string BaseTrackingCameraModule::GetTrackingString() const
{
    std::string all = "Tracked objects={";
    for (const Tracked& one : m_Tracked)
        if (one.object)
            all += Format("{0}:{1:0.000}, ", one.object->name, one.weight);
    return all + "}";
}

// Every frame

void BaseTrackingCameraModule::UpdateModule()
{
    if (!m_Tracked.empty())
        Follow();
}

void BaseTrackingCameraModule::Follow()
{
    for (Tracked& one : m_Tracked)
        if (one.isFading)
            one.weight = MoveTowards(one.weight, 0, m_Settings.smoothUntrackingLerpRate * Time::delta);
    std::erase_if(m_Tracked, [](const Tracked& one) { return one.isFading && one.weight <= 0; });
    UpdateTrackTarget();
    if (m_Settings.enableRotation) {
        UpdateRotationValues();
        transform().SetRotation(Slerp(transform().Rotation(), m_TargetRot, m_RotLerp * Time::delta));
    }
    if (m_Settings.enableTranslation) {
        UpdateTranslationValues();
        transform().SetPosition(NextPosition());
    }
    if (m_Settings.enableZoom)
        UpdateFieldOfView();
}

void BaseTrackingCameraModule::UpdateFieldOfView()
{
    UpdateZoomValues();
    m_PreviewCamera->fieldOfView = Lerp(m_PreviewCamera->fieldOfView, m_TargetFOV, m_Settings.fovLerpRate * Time::delta);
}

void BaseTrackingCameraModule::SetPosAndRotToTarget()
{
    UpdateTrackTarget();
    SetPosAndRot(m_TargetPos, m_TargetRot);
}

void BaseTrackingCameraModule::UpdateTrackTarget()
{
    if (m_Tracked.empty())
        return;
    for (Tracked& one : m_Tracked)
        if (one.object)
            one.place = one.object->transform().Position();
        else if (!one.isFading)
            one.place.reset();
    m_Center = m_FollowCenter ? BoxCenter() : WeighedCenter();
    m_Direction = m_Center + m_Settings.lookAtOffset - transform().Position();
    m_TargetPos = m_Center + m_Settings.targetPosOffset;
    if (m_ZoomWithTranslation)
        m_TargetPos[static_cast<int>(m_AxisZoom)] += Spread() * m_TranslationZoomMultiplier;
    FindFurthest();
}

Vector3 BaseTrackingCameraModule::WeighedCenter() const
{
    Vector3 sum(0);
    float weights = .001f; // avoids a division by zero when all objects fade at once
    for (const Tracked& one : m_Tracked)
        if (one.place) {
            sum += *one.place * one.weight;
            weights += one.weight;
        }
    return sum / weights;
}

Vector3 BaseTrackingCameraModule::BoxCenter() const
{
    Vector3 min = m_Tracked.front().place.value_or(Vector3(0)), max = min;
    for (const Tracked& one : m_Tracked)
        if (one.place) {
            min = glm::min(min, *one.place);
            max = glm::max(max, *one.place);
        }
    return (min + max) * .5f;
}

float BaseTrackingCameraModule::Spread() const
{
    float spread = 0;
    for (const Tracked& one : m_Tracked)
        if (one.place)
            spread = std::max(spread, glm::distance(m_Center, *one.place));
    return spread;
}

// Finds the object for which the view must widen most.
void BaseTrackingCameraModule::FindFurthest()
{
    constexpr float sight = 100; // metres
    const Vector3 from = transform().Position(), forward = transform().Forward();
    RayHit hit;
    const Vector3 middle = AimPoint(Physics::CastRay(from, forward, hit, sight) ? hit.point : from + forward * sight);
    m_FurthestDistance = 0;
    m_FurthestRelativePosFromLookAt = Vector3(0);
    for (const Tracked& one : m_Tracked) {
        if (!one.place)
            continue;
        m_FurthestDistance = std::max(m_FurthestDistance, glm::length((m_Center - *one.place) * one.weight));
        const Vector3 fromMiddle = (middle - *one.place) * one.weight;
        if (glm::length(fromMiddle) > glm::length(m_FurthestRelativePosFromLookAt))
            m_FurthestRelativePosFromLookAt = fromMiddle;
    }
}

// Rotation

Vector3 BaseTrackingCameraModule::WithoutLocalYaw(Vector3 direction) const
{
    Vector3 local = transform().ToLocalVector(direction);
    local.x = 0;
    return Normalize(transform().ToWorldVector(local));
}

void BaseTrackingCameraModule::UpdateRotationValues()
{
    const Vector3 direction = m_Settings.noLocalYRotation ? WithoutLocalYaw(m_Direction) : m_Direction;
    const bool isLimited = m_Settings.clampPitch && m_Settings.noLocalYRotation;
    if (direction != Vector3(0) && (!isLimited || glm::dot(direction, m_StartForward) >= std::cos(glm::radians(m_Settings.pitchMaxDeg))))
        m_TargetRot = LookRotation(direction);
    if (m_Settings.rotLerpMode == BaseTrackingCameraModuleSettings::LerpMode::CONSTANT) {
        m_RotLerp = m_Settings.rotSpeed;
        return;
    }
    // 0: the camera already looks in this direction.
    const float away = 1 - (glm::dot(transform().Forward(), Normalize(m_Direction)) + 1) / 2;
    m_RotLerp = m_Settings.rotCurveMin + m_Settings.rotCurve.Evaluate(away) * (m_Settings.rotCurveMax - m_Settings.rotCurveMin);
}

// Moving

Vector3 BaseTrackingCameraModule::NextPosition() const
{
    const Vector3 now = transform().Position();
    Vector3 next = Lerp(now, m_TargetPos, m_Settings.translationSpeed * Time::delta);
    const std::array locked{m_Settings.lockXAxis, m_Settings.lockYAxis, m_Settings.lockZAxis};
    const std::array clamped{m_Settings.clampXAxis, m_Settings.clampYAxis, m_Settings.clampZAxis};
    const std::array ranges{m_Settings.clampXMinMax, m_Settings.clampYMinMax, m_Settings.clampZMinMax};
    for (int axis = 0; axis < 3; ++axis) {
        if (locked[axis])
            next[axis] = now[axis];
        if (clamped[axis])
            next[axis] = std::max(ranges[axis].x, std::min(next[axis], ranges[axis].y));
    }
    return next;
}

// Zoom

void BaseTrackingCameraModule::UpdateZoomValues()
{
    if (m_Settings.keepObjectsInView) {
        if (const std::optional<float> angle = WidestAngle())
            m_TargetFOV = std::max(m_Settings.minFOV, std::min(2 * *angle, m_Settings.maxFOV));
        return;
    }
    constexpr float wideness = 1.77f; // aspect ratio: vertical distances count as much as horizontal ones
    const float across = std::abs(glm::dot(m_FurthestRelativePosFromLookAt, transform().Right()));
    const float upwards = std::abs(glm::dot(m_FurthestRelativePosFromLookAt, transform().Up())) * wideness;
    float spread = m_FurthestDistance;
    if (m_Settings.useLocalXZoomDistance || m_Settings.useLocalYZoomDistance)
        spread = std::max(m_Settings.useLocalXZoomDistance ? across : 0, m_Settings.useLocalYZoomDistance ? upwards : 0);
    const bool hasRange = m_Settings.minFOVDistance != m_Settings.maxFOVDistance;
    const float share = hasRange ? InverseLerp(m_Settings.minFOVDistance, m_Settings.maxFOVDistance, spread) : 1;
    m_TargetFOV = m_Settings.minFOV + (m_Settings.maxFOV - m_Settings.minFOV) * m_Settings.fovInterpolationCurve.Evaluate(share);
}

// Half the angle of view that shows all objects, in degrees. Empty if all are straight ahead.
std::optional<float> BaseTrackingCameraModule::WidestAngle() const
{
    float widest = 0;
    for (const Tracked& one : m_Tracked) {
        if (!one.place) {
            D::CoreError("Error: Null object trying to be tracked by camera");
            continue;
        }
        const Vector3 seen = m_PreviewCamera->WorldToViewport(*one.place);
        Vector2 aside((seen.x - .5f) / m_PreviewCamera->Aspect(), seen.y - .5f); // a wide image needs less height for horizontal distances
        if (const float distance = glm::length(aside); distance > 0)
            aside *= 1 + m_Settings.viewportBuffer / distance;
        const Vector3 edge = m_PreviewCamera->ViewportToWorld({aside + .5f, seen.z});
        widest = std::max(widest, Angle(transform().Forward(), Normalize(edge - transform().Position())));
    }
    return widest > 0 ? std::optional(widest) : std::nullopt;
}

// Settings

void BaseTrackingCameraModule::LoadSettings(const BaseCameraModuleSettings& settings)
{
    m_Settings = dynamic_cast<const BaseTrackingCameraModuleSettings&>(settings);
}

std::unique_ptr<BaseCameraModuleSettings> BaseTrackingCameraModule::GetCurrentSettings() const
{
    return std::make_unique<BaseTrackingCameraModuleSettings>(m_Settings);
}

void BaseTrackingCameraModule::LoadDefaultSettings()
{
    const auto settings = GetCurrentSettings(); // an object of the module's own settings type, which may accept only some of these values
    BaseTrackingCameraModuleSettings usual;
    usual.smoothUntrackingLerpRate = .5f;
    usual.rotLerpMode = BaseTrackingCameraModuleSettings::LerpMode::CURVE;
    usual.rotCurveMin = 4;
    usual.rotCurveMax = 20;
    usual.enableZoom = true;
    usual.useLocalXZoomDistance = false;
    usual.fovLerpRate = 4;
    usual.maxFOVDistance = 7.9f;
    // Keep the values that belong to the level.
    usual.pitchMaxDeg = m_Settings.pitchMaxDeg;
    usual.rotSpeed = m_Settings.rotSpeed;
    usual.lookAtOffset = m_Settings.lookAtOffset;
    usual.clampYAxis = m_Settings.clampYAxis;
    usual.clampYMinMax = m_Settings.clampYMinMax;
    dynamic_cast<BaseTrackingCameraModuleSettings&>(*settings) = usual;
    LoadSettings(*settings);
}

// Following one object

void FollowTrackingCameraModule::UpdateTranslationValues()
{
    if (m_FollowTransform)
        m_TargetPos = m_FollowTransform->Position() + m_Settings.targetPosOffset;
}

void FollowTrackingCameraModule::LoadSettings(const BaseCameraModuleSettings& settings)
{
    BaseTrackingCameraModule::LoadSettings(settings);
    m_FollowTransform = dynamic_cast<const FollowTrackingCameraModuleSettings&>(settings).followTransform;
}

std::unique_ptr<BaseCameraModuleSettings> FollowTrackingCameraModule::GetCurrentSettings() const
{
    auto settings = std::make_unique<FollowTrackingCameraModuleSettings>(m_Settings);
    settings->followTransform = m_FollowTransform;
    return settings;
}

// At an offset from the tracked objects

void RelativeTrackingCameraModule::UpdateTranslationValues()
{
    if (m_OffsetDirWorld != Vector3(0))
        m_TargetPos = m_Center + Normalize(m_OffsetDirWorld) * m_OffsetDistance + m_Settings.targetPosOffset;
}

void RelativeTrackingCameraModule::LoadSettings(const BaseCameraModuleSettings& settings)
{
    const auto& values = dynamic_cast<const RelativeTrackingCameraModuleSettings&>(settings);
    BaseTrackingCameraModule::LoadSettings(values);
    m_OffsetDirWorld = values.offsetDirWorld;
    m_OffsetDistance = values.offsetDistance;
}

std::unique_ptr<BaseCameraModuleSettings> RelativeTrackingCameraModule::GetCurrentSettings() const
{
    auto settings = std::make_unique<RelativeTrackingCameraModuleSettings>(m_Settings);
    settings->offsetDirWorld = m_OffsetDirWorld;
    settings->offsetDistance = m_OffsetDistance;
    return settings;
}

// Following or at an offset

void TrackingCameraModule::UpdateTranslationValues()
{
    if (m_TranslationMode == TranslationMode::FOLLOW_TRANSFORM && m_FollowTransform)
        m_Place = m_FollowTransform->Position() + m_Settings.targetPosOffset;
    if (m_TranslationMode == TranslationMode::TRACKED_RELATIVE && m_OffsetDirWorld != Vector3(0))
        m_Place = m_Center + Normalize(m_OffsetDirWorld) * m_OffsetDistance + m_Settings.targetPosOffset;
    m_TargetPos = m_Place;
}

void TrackingCameraModule::LoadSettings(const BaseCameraModuleSettings& settings)
{
    const auto& values = dynamic_cast<const TrackingCameraModuleSettings&>(settings);
    BaseTrackingCameraModule::LoadSettings(values);
    m_TranslationMode = values.translationMode;
    m_FollowTransform = values.followTransform;
    m_OffsetDirWorld = values.offsetDirWorld;
    m_OffsetDistance = values.offsetDistance;
    m_ZoomMode = values.zoomMode;
}

void TrackingCameraModule::UpdateFieldOfView()
{
    if (m_ZoomMode == ZoomMode::FOV)
        BaseTrackingCameraModule::UpdateFieldOfView();
}

TrackingCameraModuleSettings TrackingCameraModule::Settings() const
{
    TrackingCameraModuleSettings settings(m_Settings);
    settings.translationMode = m_TranslationMode;
    settings.followTransform = m_FollowTransform;
    settings.offsetDirWorld = m_OffsetDirWorld;
    settings.offsetDistance = m_OffsetDistance;
    settings.zoomMode = m_ZoomMode;
    return settings;
}

std::unique_ptr<BaseCameraModuleSettings> TrackingCameraModule::GetCurrentSettings() const
{
    return std::make_unique<TrackingCameraModuleSettings>(Settings());
}

// From a fixed position

FixedLookAtCameraModuleSettings::FixedLookAtCameraModuleSettings(const BaseTrackingCameraModuleSettings& base)
    : BaseTrackingCameraModuleSettings(base)
{
    enableTranslation = enableZoom = false;
}

void FixedLookAtCameraModule::OnCreate()
{
    BaseTrackingCameraModule::OnCreate();
    m_Settings = FixedLookAtCameraModuleSettings(m_Settings);
}

void FixedLookAtCameraModule::LoadSettings(const BaseCameraModuleSettings& settings)
{
    m_Settings = FixedLookAtCameraModuleSettings(dynamic_cast<const BaseTrackingCameraModuleSettings&>(settings));
}

std::unique_ptr<BaseCameraModuleSettings> FixedLookAtCameraModule::GetCurrentSettings() const
{
    return std::make_unique<FixedLookAtCameraModuleSettings>(m_Settings);
}
