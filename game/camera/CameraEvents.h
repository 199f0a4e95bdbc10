#pragma once
#include "engine/data/Registry.h"
#include "game/foundation/BREvents.h"

// Wishes to the tracking camera.
namespace CameraEvents {
struct CameraShake : BRBaseEvent {
    float Intensity = 0, Duration = 0; // seconds
    RECORD(Intensity, Duration)
};
struct TrackGameObject : BRBaseEvent {
    Ref<SceneObject> ObjectToTrack;
    RECORD(ObjectToTrack)
};
}
