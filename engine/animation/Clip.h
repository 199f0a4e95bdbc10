#pragma once
#include "Pose.h"

namespace engine {
// Something that moves: a pose after the other, values of objects over time, and calls at their moments.
class AnimationClip : public Asset {
public:
    // A value of the animated object or of one below it. Up to four numbers, or names of pictures.
    struct Track {
        std::string target; // "scale", "Star.turn", "Camera.fieldOfView"
        std::vector<ValueCurve> curves;
        std::vector<std::string> names; // then the only curve counts through them
        bool startsFromNow = false;     // its first key takes time

        float EndTime() const { return curves.front().EndTime(); }
    };
    struct Event {
        double time;
        std::string method, argument;
    };

    bool loops = false;
    double length = 0; // seconds
    PoseTrack poses;
    std::vector<Track> tracks;
    std::vector<Event> events; // by time

    // `key: text` of a clip that is written as a map: a pose track, a value's track, or calls at a time or the end.
    void Read(const PoseBook& book, std::string_view key, std::string_view text);
    void Finish(); // all keys are read

    Ref<AnimationClip> Mirrored(); // `~run`: poses the other way round, made once
    ~AnimationClip() override;

private:
    void ReadCalls(double time, std::string_view text);

    AnimationClip* m_Mirrored = nullptr;
};
}
