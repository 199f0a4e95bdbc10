#pragma once
#include "Synth.h"

struct Stereo {
    Track left, right;
};

struct Note {
    int64_t at = 0, until = 0; // frames
    int number = 60, velocity = 80;
    bool operator<(const Note& other) const { return at < other.at; }
};

// Sampled instruments of a whole orchestra.
class Sampler {
public:
    Sampler();
    ~Sampler();
    // The result is `frames` long; 0: until all notes have faded out. It is dry, or has the reverberation of a room.
    Stereo Play(std::string_view instrument, std::vector<Note> notes, size_t frames, bool inRoom);

    static int DrumNumber(std::string_view name); // −1: none

private:
    struct Synth;
    Synth* m_Synth;
};
