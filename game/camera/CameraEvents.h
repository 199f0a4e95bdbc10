#pragma once
#include "engine/data/Registry.h"
#include "game/foundation/BREvents.h"

// A camera flight to a point of interest and back. Rates are the share of the remaining way per second.
struct PointOfInterestVars {
    float interestDuration = 0, returnDuration = 0; // seconds of real time
    Vector3 interestMoveTo{0};
    float translationRate = 0, returnTranslationRate = 0;
    Ref<Transform> interestLookAt; // null: the camera keeps its rotation
    float rotationRate = 0, returnRotationRate = 0;

    RECORD(interestDuration, returnDuration, interestMoveTo, translationRate, returnTranslationRate, interestLookAt, rotationRate,
           returnRotationRate)
};

// Events that control GenericTrackingCamera. Levels with a BaseModularCameraController use the events of that class instead.
namespace CameraEvents {
struct CameraShake : BRBaseEvent {
    float Intensity = 0, Duration = 0; // metres, seconds
    RECORD(Intensity, Duration)
};
struct TrackGameObject : BRBaseEvent {
    Ref<SceneObject> ObjectToTrack;
    RECORD(ObjectToTrack)
};
struct UntrackGameObject : BRBaseEvent {
    Ref<SceneObject> ObjectToTrack;
};
struct FollowSingleGameObject : BRBaseEvent {
    Ref<Transform> ObjectToTrack;
    Vector3 LookAtOffset{0};
};
struct StopFollowSingleGameObject : BRBaseEvent {
    bool Instant = true;
};
struct PointOfInterestEvent : BRBaseEvent { // flies to a point of interest and back
    PointOfInterestVars poiVars;
    RECORD(poiVars)
};
struct StopPointOfInterestEvent : BRBaseEvent {};
struct TrackingCameraCreated : BRBaseEvent {
    Ref<SceneObject> Camera;
};
}

struct StartCameraAnimFinished : BRBaseEvent { // a level's opening shot is over
    RECORD()
};
