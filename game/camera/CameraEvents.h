#pragma once
#include "engine/data/Registry.h"
#include "game/foundation/BREvents.h"

// Wishes to the tracking camera that stands for itself. Levels with a camera controller listen to its own events instead.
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
struct StopPointOfInterestEvent : BRBaseEvent {};
struct TrackingCameraCreated : BRBaseEvent {
    Ref<SceneObject> Camera;
};
}

struct StartCameraAnimFinished : BRBaseEvent { // a level's opening shot is over
    RECORD()
};
