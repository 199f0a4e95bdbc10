#pragma once
#include "engine/core/Lock.h"
#include "SoundReader.h"

namespace engine {
// Frames of a clip that lie together in memory.
struct Stretch {
    const int16_t* values = nullptr; // none: they are not there
    int64_t from = 0, to = 0;
};

// What follows the beginning of a long sound: the next second of it, unpacked ahead of its voice. Where the sound goes round, the beginning
// gives time to come back here.
class Stream {
public:
    Stream(const Samples& beginning, double position);

    // The voice's, under the mixer's lock
    Stretch Around(int64_t frame) const;
    void Follow(double position) { m_Position = position; }

    bool Unpack(Lock& lock); // the next piece, under the lock only to hand it over. False: all is there

private:
    struct Piece {
        int number = -1;
        std::vector<int16_t> values;
    };
    Piece* FindOutdated(int& wanted);
    int64_t Start(int piece) const;

    const std::string m_File;
    const int64_t m_Beginning, m_Frames;
    const int m_Channels, m_Count;       // of all pieces
    std::optional<SoundReader> m_Reader; // of whoever unpacks
    int64_t m_Position;
    std::array<Piece, 4> m_Pieces;
};
}
