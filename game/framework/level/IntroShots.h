#pragma once
#include "engine/data/Registry.h"

using namespace engine;

class IntroCameraModule;

// What the camera shows during a level's introduction.
enum class EIntroType {
    None, // no introduction: play starts immediately
    Group,
    Team, // both teams, one after the other
    POI,  // a point of interest
    Individual,
    CameraPan, // an animation of the camera
    Tutorial
};

// The camera shots for each type of introduction, which the television shows before a game.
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
    // Seconds. Slightly shorter than the bars of the intro music, so that the first round does not miss the beat.
    static float GetIntroDuration(EIntroType introType)
    {
        constexpr std::array<float, 7> durations{0, 4.799f, 4.799f, 4.799f, 9.599f, 9.599f, 2};
        return durations.at(static_cast<size_t>(introType));
    }
};
