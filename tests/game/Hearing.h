#pragma once
#include "engine/audio/AudioSource.h"
#include "Fixture.h"
#include <set>

// Tells which of the game's sounds are heard while time goes by. Their names begin with `which`.
class Hearing {
public:
    explicit Hearing(GameTest& test, std::string which = "") : m_Test(test), m_Which(std::move(which)) {}

    // What has begun since the last time, in order.
    std::string For(double seconds)
    {
        std::string heard;
        for (int frame = 0; frame < std::lround(seconds * 60); ++frame) {
            m_Test.Run();
            std::set<uint64_t> playing;
            for (const Ref<AudioSource>& source : FindAll<AudioSource>())
                if (source->IsPlaying() && source->clip->name.starts_with(m_Which)) {
                    playing.insert(source->id);
                    if (!m_Playing.contains(source->id)) // some have several clips
                        heard += source->clip->name.substr(0, source->clip->name.find('-')) + " ";
                }
            m_Playing = std::move(playing);
        }
        return heard;
    }

private:
    GameTest& m_Test;
    const std::string m_Which;
    std::set<uint64_t> m_Playing;
};
