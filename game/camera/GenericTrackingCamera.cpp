#include "GenericTrackingCamera.h"

REGISTER(GenericTrackingCamera, DebugStartShake, StopPOI, SetRotationEnabled, SetNoLocalYRotation, SetRotationSpeed, SetRotationCurveMin,
         SetRotationCurveMax, SetTranslationEnabled, SetTranslationSpeed, SetOffsetDistance, SetZoomEnabled, SetUseLocalXDistance,
         SetFOVSpeed, SetDistanceAtMinFOV, SetDistanceAtMaxFOV, SetMinFOV, SetMaxFOV, SetShakeStunsCamera)

static Random s_ShakeNumbers(1); // separate random numbers, so that visual effects never change the gameplay

void GenericTrackingCamera::OnCreate()
{
    const bool isOn = object->GetOrAdd<Camera>()->IsEnabled();
    TrackingCameraModule::OnCreate(); // this disables the camera
    m_PreviewCamera->SetEnabled(isOn);
    b_Initialised = true;
    m_Place = GetPosition();
    m_TargetRot = GetRotation();
    m_TargetFOV = GetFOV();
    BREvents::AddListener(this, &GenericTrackingCamera::OnTrackObject);
    BREvents::AddListener(this, &GenericTrackingCamera::OnUntrackObject);
    BREvents::AddListener(this, &GenericTrackingCamera::OnCameraShakeEvent);
    BREvents::AddListener(this, &GenericTrackingCamera::OnPointOfInterest);
    BREvents::AddListener(this, &GenericTrackingCamera::OnStopPointOfInterest);
    BREvents::AddListener(this, &GenericTrackingCamera::OnFollowSingleGameObject);
    BREvents::AddListener(this, &GenericTrackingCamera::OnStopFollowSingleGameObject);
    BREvents::Raise(CameraEvents::TrackingCameraCreated{.Camera = object});
}

void GenericTrackingCamera::UpdateModule()
{
    Offset(Vector3(0));
    if (!IsShaking() || !b_ShakeStunsCamera)
        m_Flight ? Fly() : TrackingCameraModule::UpdateModule();
    if (IsShaking())
        Shake();
}

// Tracked objects

void GenericTrackingCamera::AddToTrackedObjects(Ref<SceneObject> target)
{
    if (IsTrackingObject(target)) {
        Log::Write(LogKind::Warning, object->name + " already tracking " + target->name, this);
        return;
    }
    AddTrackedObject(target, 1);
    Log::Write(LogKind::Log, object->name + " Tracking: " + target->name, target.Get());
}

void GenericTrackingCamera::RemoveFromTrackedObjects(Ref<SceneObject> target)
{
    if (!IsTrackingObject(target)) {
        Log::Write(LogKind::Warning, object->name + " not tracking " + target->name, this);
        return;
    }
    RemoveTrackedObject(target);
    Log::Write(LogKind::Log, object->name + " Stopped tracking: " + target->name, target.Get());
}

// Shakes

void GenericTrackingCamera::StartShake(float intensity, float duration)
{
    m_ShakeIntensity = intensity;
    m_ShakeDuration = duration;
    m_ShakeTimer = 0;
}

void GenericTrackingCamera::Offset(Vector3 offset)
{
    transform().SetLocalPosition(transform().LocalPosition() - m_ShakeOffset + offset);
    m_ShakeOffset = offset;
}

void GenericTrackingCamera::Shake()
{
    m_ShakeTimer += Time::realDelta;
    if (IsShaking())
        Offset(Vector3(m_ShakeIntensity * s_ShakeNumbers.Range(-1.f, 1.f) * m_DampingCurve.Evaluate(m_ShakeTimer / m_ShakeDuration)));
}

// Flights

void GenericTrackingCamera::OnPointOfInterest(const CameraEvents::PointOfInterestEvent& event)
{
    Offset(Vector3(0));
    m_Flight = {event.poiVars, false, event.poiVars.interestDuration, transform().Position(), transform().Rotation()};
}

void GenericTrackingCamera::OnStopPointOfInterest(const CameraEvents::StopPointOfInterestEvent&) { StopPOI(); }

void GenericTrackingCamera::StopPOI()
{
    if (!m_Flight)
        return;
    SetPosAndRot(m_Flight->startPosition, m_Flight->startRotation);
    m_Flight.reset();
    Log::Write(LogKind::Log, "POI ended", this);
}

void GenericTrackingCamera::Fly()
{
    Flight& flight = *m_Flight;
    flight.timeLeft -= Time::realDelta;
    if (flight.timeLeft <= 0 && flight.isReturning) {
        StopPOI();
        return;
    }
    if (flight.timeLeft <= 0) {
        Log::Write(LogKind::Log, "Generic camera POI returning.", this);
        flight.isReturning = true;
        flight.timeLeft = flight.vars.returnDuration;
    }
    const Vector3 place = transform().Position();
    Quaternion rotation = transform().Rotation();
    if (flight.isReturning)
        rotation = flight.startRotation;
    else if (flight.vars.interestLookAt)
        rotation = LookRotation(flight.vars.interestLookAt->Position() - place, Up, rotation);
    const float turn = flight.isReturning ? flight.vars.returnRotationRate : flight.vars.rotationRate;
    const float move = flight.isReturning ? flight.vars.returnTranslationRate : flight.vars.translationRate;
    transform().SetRotation(Slerp(transform().Rotation(), rotation, turn * Time::delta));
    transform().SetPosition(Lerp(place, flight.isReturning ? flight.startPosition : flight.vars.interestMoveTo, move * Time::delta));
}

// Following a single object

void GenericTrackingCamera::PushValues() { m_HistoryValues.push_back(Settings()); }

static auto Movement(TrackingCameraModuleSettings& of)
{
    return std::tie(of.rotSpeed, of.lookAtOffset, of.targetPosOffset, of.translationSpeed, of.translationMode, of.followTransform);
}

void GenericTrackingCamera::SetValues(const TrackingCameraModuleSettings& values)
{
    TrackingCameraModuleSettings settings = Settings(), wanted = values; // keep other settings that were changed meanwhile
    Movement(settings) = Movement(wanted);
    LoadSettings(settings);
}

void GenericTrackingCamera::PopValues()
{
    if (m_HistoryValues.empty())
        return;
    SetValues(m_HistoryValues.back());
    m_HistoryValues.pop_back();
}

void GenericTrackingCamera::OnFollowSingleGameObject(const CameraEvents::FollowSingleGameObject& event)
{
    PushValues();
    constexpr float close = 10; // share of the remaining distance per second
    TrackingCameraModuleSettings settings = Settings();
    settings.translationMode = TranslationMode::FOLLOW_TRANSFORM;
    settings.followTransform = event.ObjectToTrack;
    settings.lookAtOffset = event.LookAtOffset;
    settings.rotSpeed = settings.translationSpeed = close;
    LoadSettings(settings);
}

void GenericTrackingCamera::OnStopFollowSingleGameObject(const CameraEvents::StopFollowSingleGameObject& event)
{
    PopValues();
    if (!event.Instant)
        return;
    const TrackingCameraModuleSettings usual = Settings();
    TrackingCameraModuleSettings instant = usual;
    instant.rotSpeed = instant.translationSpeed = 10000;
    LoadSettings(instant);
    for (int i = 0; i < 2; ++i) // twice, because the camera turns towards the objects from the position that it has reached
        UpdateModule();
    LoadSettings(usual);
}
