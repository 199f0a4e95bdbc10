#pragma once
#include "engine/data/Registry.h"

using namespace engine;

class IntroCameraModule;

// How a level introduces itself: whom the camera shows one after the other.
enum class EIntroType {
    None, // plays at once
    Group,
    Team, // both
    POI,  // a point of interest
    Individual,
    CameraPan, // an animation of the camera's own
    Tutorial
};

// The camera's shots for each of them, by which the television shows a level's players before a game.
struct GroupIntroTypeData {
    Ref<IntroCameraModule> StartCamera;
    RECORD(StartCamera)
};
struct TeamIntroTypeData {
    Ref<IntroCameraModule> Team1Camera, Team2Camera;
    RECORD(Team1Camera, Team2Camera)
};
struct POIIntroTypeData {
    Ref<IntroCameraModule> POICamera;
    RECORD(POICamera)
};
struct IndividualIntroTypeData {
    Ref<IntroCameraModule> Player1Camera, Player2Camera, Player3Camera, Player4Camera;
    RECORD(Player1Camera, Player2Camera, Player3Camera, Player4Camera)
};

struct IntroHelper {
    // Seconds. A little less than the music's bars, so that the first round does not miss the beat.
    static float GetIntroDuration(EIntroType introType)
    {
        constexpr std::array<float, 7> durations{0, 4.799f, 4.799f, 4.799f, 9.599f, 9.599f, 2};
        return durations.at(static_cast<size_t>(introType));
    }
};
