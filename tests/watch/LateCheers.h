#pragma once
#include "engine/ui/Label.h"
#include "game/audio/AudioClipPlayer.h"
#include "game/framework/level/GameStateBase.h"
#include "game/fx/RididiParticleSystem.h"
#include "game/ui/host/AnnouncementPlate.h"

// Checks the time between "Time's up!" and the results: nothing counts any more, so no player may be cheered or warned.
class LateCheers {
public:
    explicit LateCheers(std::function<void(const std::string& trouble)> note) : m_Note(std::move(note))
    {
        BREvents::AddListener<OnAudioBeganPlaying>([this](const OnAudioBeganPlaying& event) {
            const auto has = [&](const char* part) { return event.ClipName.find(part) != std::string::npos; };
            const bool describesImage = has("TIMESUP") || has("_HONEY") || has("_MAGIC"); // allowed even when nothing counts any more
            const auto game = Find<GameStateBase>();
            if (game && IsNow(*game) && !describesImage && (has("HYPE_BOB") || has("GEN_Goal") || has("_Steal")))
                m_Note("a cheer is heard after the time is up: " + event.ClipName);
        });
    }

    void Look(const GameStateBase& game)
    {
        const std::set<std::string> before = std::exchange(m_Seen, Cheers());
        if (std::exchange(m_WasNow, IsNow(game)) && m_WasNow)
            for (const std::string& cheer : m_Seen)
                if (!before.contains(cheer))
                    m_Note("a cheer is shown after the time is up: " + cheer);
    }

private:
    static bool IsNow(const GameStateBase& game) { return game.IsTimeUp() && game.IsInState(GameStateBase::GAMEPLAY); }

    // The confetti and pop-up texts that are visible. Cries of pain are allowed, so they are left out.
    static std::set<std::string> Cheers()
    {
        std::set<std::string> cheers;
        for (const Ref<RididiParticleSystem>& effect : FindAll<RididiParticleSystem>())
            if (effect->object->name.find("Confetti") != std::string::npos)
                cheers.insert(effect->object->name);
        for (const Ref<AnnouncementPlate>& plate : FindAll<AnnouncementPlate>())
            if (const auto words = plate->object->InChildren<Label>())
                cheers.insert(words->Text());
        for (const char* pain : {"Boo!", "Ouch!", "Boom!"})
            cheers.erase(pain);
        return cheers;
    }

    std::function<void(const std::string&)> m_Note;
    std::set<std::string> m_Seen;
    bool m_WasNow = false;
};
