#pragma once
#include "engine/core/Lock.h"
#include "SoundReader.h"

namespace engine {
// A range of a clip's frames that is contiguous in memory.
struct FrameRange {
    const int16_t* values = nullptr; // null: the frames are not in memory
    int64_t from = 0, to = 0;
};

// Decodes the part of a long sound that follows the beginning in Samples, about a second ahead of the voice. When the sound loops, the
// voice first plays the beginning from memory. That leaves time to decode what follows it again.
class Stream {
public:
    Stream(const Samples& beginning, double position);

    // Called by the voice, under the mixer's lock.
    FrameRange FindRange(int64_t frame) const;
    void SetPosition(double position) { m_Position = position; } // in frames of the clip

    bool DecodeNext(Lock& lock); // decodes the next piece, without holding the lock meanwhile. False: no piece is missing

private:
    struct Piece {
        int number = -1;
        std::vector<int16_t> values;
    };
    Piece* FindOutdated(int& wanted);
    int64_t Start(int piece) const;

    const std::string m_File;
    const int64_t m_Beginning, m_Frames;
    const int m_Channels, m_Count;       // m_Count: number of pieces
    std::optional<SoundReader> m_Reader; // used only by the thread that calls DecodeNext
    int64_t m_Position;
    std::array<Piece, 4> m_Pieces;
};
}
