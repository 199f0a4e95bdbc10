#pragma once
#include "engine/audio/Audio.h"
#include "engine/audio/SoundReader.h"
#include "engine/core/Log.h"
#include "engine/data/Files.h"
#include "game/audio/AudioClipPlayer.h"
#include "game/framework/level/GameStateBase.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/net/NetworkEvent.h"
#include "game/session/ScoringManager.h"
#include "tools/sounds/Loudness.h"

// The perceived loudness of a clip over time.
class LoudnessCurve {
public:
    explicit LoudnessCurve(const std::string& clip)
    {
        std::shared_ptr<const Samples> samples;
        for (const char* bundle : {"AudioServer", "AudioServer_en-gb"})
            if (const std::string path = Files::Find("Bundles/" + std::string(bundle) + "/" + clip + ".ogg"); !samples && !path.empty())
                samples = DecodeSound(path);
        if (!samples)
            return;
        Loudness loudness(samples->channels);
        for (int64_t i = 0; i < samples->Frames() + Half; ++i) {
            std::array<float, 2> frame{};
            for (int channel = 0; i < samples->Frames() && channel < samples->channels; ++channel)
                frame[channel] = (*samples)[i * samples->channels + channel];
            loudness.Add({frame.data(), size_t(samples->channels)});
            if (i >= Half && (i - Half) % Step == 0)
                m_Powers.push_back(loudness.Momentary());
        }
    }
    double At(float seconds) const // power of the tenth of a second around this moment
    {
        const size_t step = std::max(0.f, seconds) * MixRate / Step;
        return step < m_Powers.size() ? m_Powers[step] : 0;
    }

private:
    static constexpr int64_t Step = 480, Half = 2400;
    std::vector<float> m_Powers;
};

// Records what players hear while a level is played: when each sound begins, how loud it is, and how loud the music is at that moment.
class Ears : public Component {
public:
    enum Lane { Effects, Apes, Voices, Ambience, Music, Lanes };
    struct Sound {
        std::string clip;
        Lane lane = Effects;
        double begin = 0, end = 0;     // seconds since this component was created
        float loudness = -80;          // dB at the loudspeaker, in its loudest tenth of a second
        float overMusic = 80;          // dB above the music and ambience of that moment
        float length = 0, heardTo = 0; // seconds of the clip: in total, and played so far
        bool IsCutOff() const { return lane == Voices && heardTo < length - .15f; }
    };
    struct Happening { // an event of the game or of a player
        double time;
        std::string what;
    };
    std::vector<Sound> sounds; // in the order in which they began
    std::vector<Happening> happenings;
    std::vector<std::array<float, Lanes>> loudness; // in each frame, dB
    std::map<std::string, int> refused;             // how often a requested sound was not played

    double Now() const { return engine::Time::real - m_Begin; }

    void OnCreate() override
    {
        m_Begin = engine::Time::real;
        Log::lines.Add([this](const LogLine& line) {
            if (const size_t at = line.text.find("Skipping sound '"); at != std::string::npos)
                ++refused[line.text.substr(at + 16, line.text.find('\'', at + 16) - at - 16)];
            else if (line.text.find("Missing trigger") != std::string::npos || line.text.find("Missing clip") != std::string::npos)
                ++refused[line.text.substr(line.text.find("Missing"))];
        });
        BREvents::AddListener<OnPlayerPointsChangedEvent>([this](const auto& event) {
            const auto change = event.Points - std::exchange(m_Points[event.PlayerGuid], event.Points);
            if (change != 0)
                Note(change > 0 ? "points won" : "points lost");
        });
        BREvents::AddListener<OnTeamScoredEvent>([this](const auto&) { Note("team scores"); });
        BREvents::AddListener<OnBonusModeChanged>([this](const auto& event) { Note(event.Enabled ? "bongo time" : "bongo time ends"); });
        BREvents::AddListener<GubboButtonDownMessageEvent>([this](const auto&) { Note("press"); });
    }

    void OnAfterFrame() override
    {
        Look();
        std::array<double, Lanes> powers{};
        std::vector<std::pair<size_t, double>> now;
        for (const Ref<AudioSource>& source : FindAll<AudioSource>()) {
            if (!source->IsPlaying() || !source->clip) {
                m_Playing.erase(source->id);
                continue;
            }
            const auto [playing, isNew] = m_Playing.try_emplace(source->id, Playing{sounds.size(), source->clip->name, source->Time()});
            if (isNew || playing->second.clip != source->clip->name || source->Time() < playing->second.time - .001f) {
                const bool goesRound = !isNew && source->loop && playing->second.clip == source->clip->name;
                if (!goesRound) {
                    playing->second = {sounds.size(), source->clip->name, 0};
                    sounds.push_back({.clip = source->clip->name, .lane = LaneOf(*source), .begin = Now(), .length = source->clip->length});
                }
            }
            playing->second.time = source->Time();
            Sound& sound = sounds[playing->second.sound];
            const bool waits = source->Time() == 0 && sound.lane == Music;
            const float gain = source->volume * (source->group ? source->group->Gain() : 1);
            const double power = waits ? 0 : Curve(sound.clip).At(source->Time()) * gain * gain;
            sound.end = Now();
            sound.heardTo = std::max(sound.heardTo, source->Time() + 1 / 60.f);
            powers[sound.lane] += power;
            now.emplace_back(playing->second.sound, power);
        }
        const double below = powers[Music] + powers[Ambience];
        for (const auto& [index, power] : now)
            if (Sound& sound = sounds[index]; Decibels(power) > sound.loudness) {
                sound.loudness = Decibels(power);
                sound.overMusic = Decibels(power) - Decibels(below);
            }
        std::array<float, Lanes> all;
        std::transform(powers.begin(), powers.end(), all.begin(), Decibels);
        loudness.push_back(all);
    }

    static float Decibels(double power) { return std::max(-80., 10 * std::log10(power + 1e-12)); }

private:
    struct Playing {
        size_t sound;
        std::string clip;
        float time;
    };

    void Note(const std::string& what) { happenings.push_back({Now(), what}); }

    // Records state changes of the game and of the players, because players should hear most of them.
    void Look()
    {
        if (const auto game = Find<GameStateBase>(); game && game->CurrentState())
            if (const std::string state = game->CurrentState()->ToString(); state != std::exchange(m_States[""], state))
                Note("game: " + state);
        if (const auto manager = Find<ServerPlayerManager>())
            for (const Ref<ServerPlayer>& player : manager->Players())
                if (player->CurrentState())
                    if (const std::string state = player->CurrentState()->ToString();
                        state != std::exchange(m_States[player->Guid()], state))
                        Note("ape: " + state);
    }

    static Lane LaneOf(const AudioSource& source)
    {
        const std::string& clip = source.clip->name;
        const std::string group = source.group ? source.group->parameter : "";
        return clip.find("Ambi") != clip.npos || clip.find("Waves") != clip.npos ? Ambience
               : group == "MusicVolume"                                          ? Music
               : group == "VoiceOverVolume"                                      ? Voices
               : clip.starts_with("CHS")                                         ? Apes
                                                                                 : Effects;
    }

    const LoudnessCurve& Curve(const std::string& clip)
    {
        auto& curve = m_Curves[clip];
        if (!curve)
            curve = std::make_unique<LoudnessCurve>(clip);
        return *curve;
    }

    double m_Begin = 0;
    std::map<uint64_t, Playing> m_Playing; // by the source's id
    std::map<std::string, std::unique_ptr<LoudnessCurve>> m_Curves;
    std::map<std::string, std::string> m_States; // by the player's Guid; "": the game's state
    std::map<std::string, int> m_Points;

    CLASS(Ears, Component)
};
