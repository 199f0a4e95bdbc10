#include "Sampler.h"
#include <algorithm>
#include <cmath>
#include <fluidsynth.h>
#include <set>
#include <span>

namespace {
constexpr char SoundFont[] = "/usr/share/sounds/sf3/FluidR3Mono_GM.sf3";

struct Named {
    std::string_view name;
    int number;
};
constexpr Named instruments[] = {
    {"celesta", 8},    {"glockenspiel", 9}, {"musicbox", 10},   {"vibes", 11},        {"marimba", 12},  {"xylophone", 13},
    {"bells", 14},     {"drawbars", 16},    {"organ", 19},      {"accordion", 21},    {"guitar", 24},   {"mutedguitar", 28},
    {"bass", 33},      {"fretless", 35},    {"synthbass", 38},  {"fiddle", 110},      {"cello", 42},    {"tremolo", 44},
    {"pizzicato", 45}, {"harp", 46},        {"timpani", 47},    {"strings", 48},      {"choir", 52},    {"voices", 53},
    {"trumpet", 56},   {"trombone", 57},    {"tuba", 58},       {"mutedtrumpet", 59}, {"horns", 60},    {"brass", 61},
    {"bassoon", 70},   {"clarinet", 71},    {"piccolo", 72},    {"flute", 73},        {"panflute", 75}, {"whistle", 78},
    {"ocarina", 79},   {"square", 80},      {"saw", 81},        {"pad", 89},          {"halo", 94},     {"crystal", 98},
    {"banjo", 105},    {"kalimba", 108},    {"steeldrum", 114}, {"taiko", 116},       {"birds", 123},   {"applause", 126},
};
constexpr Named drums[] = {
    {"kick", 36},      {"rim", 37},     {"snare", 38},        {"clap", 39},        {"hat", 42},        {"lowtom", 45},
    {"openhat", 46},   {"hightom", 50}, {"crash", 49},        {"ride", 51},        {"tambourine", 54}, {"cowbell", 56},
    {"vibraslap", 58}, {"bongohi", 60}, {"bongolo", 61},      {"congamute", 62},   {"congahi", 63},    {"congalo", 64},
    {"cabasa", 69},    {"maracas", 70}, {"whistleshort", 71}, {"whistlelong", 72}, {"guiroshort", 73}, {"guirolong", 74},
    {"claves", 75},    {"blockhi", 76}, {"blocklo", 77},      {"triangle", 81},    {"shaker", 82},
};
int NumberOf(std::span<const Named> all, std::string_view name)
{
    const auto found = std::find_if(all.begin(), all.end(), [&](const Named& one) { return one.name == name; });
    return found == all.end() ? -1 : found->number;
}
}

bool IsDrum(std::string_view name) { return Sampler::DrumNumber(name) >= 0; }
bool IsInstrument(std::string_view name) { return NumberOf(instruments, name) >= 0; }
int Sampler::DrumNumber(std::string_view name) { return NumberOf(drums, name); }

struct Sampler::Synth {
    fluid_settings_t* settings = new_fluid_settings();
    fluid_synth_t* synth = nullptr;
    int font = 0;
    std::set<int> kept; // instruments whose samples stay loaded
};

Sampler::Sampler() : m_Synth(new Synth)
{
    fluid_set_log_function(FLUID_WARN, nullptr, nullptr);
    fluid_set_log_function(FLUID_INFO, nullptr, nullptr);
    fluid_settings_t* settings = m_Synth->settings;
    fluid_settings_setnum(settings, "synth.sample-rate", Rate);
    fluid_settings_setint(settings, "synth.dynamic-sample-loading", 1); // takes a tenth of the time, as few instruments are used at once
    fluid_settings_setint(settings, "synth.chorus.active", 0);
    fluid_settings_setnum(settings, "synth.gain", .5);
    m_Synth->synth = new_fluid_synth(settings);
    m_Synth->font = fluid_synth_sfload(m_Synth->synth, SoundFont, 1);
    if (m_Synth->font < 0)
        throw Mistake(std::string(SoundFont) + " is missing: run tools/setup to install it");
    fluid_synth_set_interp_method(m_Synth->synth, -1, FLUID_INTERP_7THORDER);
}

Sampler::~Sampler()
{
    delete_fluid_synth(m_Synth->synth);
    delete_fluid_settings(m_Synth->settings);
    delete m_Synth;
}

// Notes that were cut off still ring, and would be heard in the next sound.
static void Silence(fluid_synth_t* synth)
{
    fluid_synth_all_sounds_off(synth, -1);
    float left[64], right[64];
    for (bool rings = true; rings;) { // one more block after the last voice has ended: the synthesizer keeps half a block
        rings = fluid_synth_get_active_voice_count(synth) > 0;
        fluid_synth_write_float(synth, std::size(left), left, 0, 1, right, 0, 1);
    }
    fluid_synth_system_reset(synth); // also clears the reverb
}

Stereo Sampler::Play(std::string_view instrument, std::vector<Note> notes, size_t frames, bool inRoom)
{
    fluid_synth_t* synth = m_Synth->synth;
    const bool isKit = instrument == "kit";
    const int channel = isKit ? 9 : 0;
    Silence(synth);
    fluid_synth_reverb_on(synth, -1, inRoom);
    fluid_synth_set_reverb_group_roomsize(synth, -1, .55);
    fluid_synth_set_reverb_group_damp(synth, -1, .4);
    fluid_synth_set_reverb_group_width(synth, -1, 1);
    fluid_synth_set_reverb_group_level(synth, -1, .5);
    fluid_synth_cc(synth, channel, 91, inRoom ? 45 : 0);
    const int program = isKit ? 0 : NumberOf(instruments, instrument);
    if (m_Synth->kept.insert(isKit ? -1 : program).second)
        fluid_synth_pin_preset(synth, m_Synth->font, isKit ? 128 : 0, program);
    fluid_synth_program_change(synth, channel, program);

    struct Event {
        int64_t at;
        int number, velocity; // velocity 0 ends the note
    };
    std::vector<Event> events;
    for (const Note& note : notes) {
        events.push_back({note.at, note.number, std::clamp(note.velocity, 1, 127)});
        events.push_back({std::max(note.until, note.at + 1), note.number, 0});
    }
    // If a note ends where the same note begins again, the end comes first.
    std::stable_sort(events.begin(), events.end(),
                     [](const Event& a, const Event& b) { return a.at != b.at ? a.at < b.at : a.velocity < b.velocity; });

    Stereo sound;
    const auto render = [&](int64_t until) {
        const int64_t from = sound.left.size();
        if (until <= from)
            return;
        sound.left.resize(until);
        sound.right.resize(until);
        fluid_synth_write_float(synth, until - from, sound.left.data(), from, 1, sound.right.data(), from, 1);
    };
    for (const Event& event : events) {
        render(frames ? std::min<int64_t>(event.at, frames) : event.at);
        if (event.velocity)
            fluid_synth_noteon(synth, channel, event.number, event.velocity);
        else
            fluid_synth_noteoff(synth, channel, event.number);
    }
    if (frames)
        render(frames);
    else
        for (int i = 0; i < 60 && fluid_synth_get_active_voice_count(synth) > 0; ++i)
            render(sound.left.size() + Rate / 10);
    return sound;
}
