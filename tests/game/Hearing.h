#pragma once
#include "engine/audio/AudioSource.h"
#include "Fixture.h"
#include <set>

// Lists the game's sounds that are playing, now or during a period. Only sounds whose names begin with `which` count.
class Hearing {
public:
    explicit Hearing(GameTest& test, std::string which = "") : m_Test(test), m_Which(std::move(which)) {}

    static std::string Now(std::string_view which = "") // each name once
    {
        std::set<std::string> names;
        for (const Ref<AudioSource>& source : FindAll<AudioSource>())
            if (source->IsPlaying() && source->clip->name.starts_with(which))
                names.insert(NameOf(*source));
        std::string heard;
        for (const std::string& name : names)
            heard += name + " ";
        return heard;
    }
    // Runs the game for `seconds` and returns the sounds that have begun since the last call, in order.
    std::string For(double seconds)
    {
        std::string heard;
        for (int frame = 0; frame < std::lround(seconds * 60); ++frame) {
            m_Test.Run();
            std::set<uint64_t> playing;
            for (const Ref<AudioSource>& source : FindAll<AudioSource>())
                if (source->IsPlaying() && source->clip->name.starts_with(m_Which)) {
                    playing.insert(source->id);
                    if (!m_Playing.contains(source->id))
                        heard += NameOf(*source) + " ";
                }
            m_Playing = std::move(playing);
        }
        return heard;
    }

private:
    static std::string NameOf(const AudioSource& source) // without the clip's number: some sounds have several clips
    {
        return source.clip->name.substr(0, source.clip->name.find('-'));
    }

    GameTest& m_Test;
    const std::string m_Which;
    std::set<uint64_t> m_Playing;
};
