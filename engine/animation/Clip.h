#pragma once
#include "Pose.h"

namespace engine {
// An animation: a sequence of poses, values of objects that change over time, and method calls at given times.
class AnimationClip : public Asset {
public:
    // Animates a value of the animated object or of one of its children: up to four numbers, or names of assets such as images.
    struct Track {
        std::string target; // "scale", "Star.turn", "Camera.fieldOfView"
        std::vector<ValueCurve> curves;
        std::vector<std::string> names; // of assets; if there are any, `curves` has one curve, which holds indices into them
        bool startsFromNow = false;     // the first key has a time, so the track starts from the current value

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
    std::vector<Event> events; // sorted by time

    // Reads one `key: text` entry of a clip that is written as a map: a pose track, the track of a value, or method calls at a time or at
    // the end.
    void Read(const PoseLibrary& library, std::string_view key, std::string_view text);
    void Finish(); // call it after reading all keys

    Ref<AnimationClip> Mirrored(); // `~run` in files: has mirrored poses, and is created once
    ~AnimationClip() override;

private:
    void ReadCalls(double time, std::string_view text);

    AnimationClip* m_Mirrored = nullptr;
};
}
