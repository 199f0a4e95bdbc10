#pragma once
#include "game/audio/AudioTweakables.h"
#include "game/debug/DebugConfig.h"
#include "game/framework/level/MechanicsTweakables.h"
#include "GamesGenerator.h"

// Settings for the course of the game, such as the players needed to start, how long menu buttons are held, and the available game packs.
class FlowConfig : public Asset {
public:
    int32_t PlayersNeededToStart = 3;
    float ResultsMusicDuckingInDB = -6;
    bool ColorBlindMode = false;
    float ControlButtonDefaultPressTime = 1;   // seconds for which a menu button must be held
    float ControlButtonBackPressTime = .5f;    // seconds for which the back button must be held
    float ControlButtonRevertMinValue = .3f;   // after a short tap, the button still fills up to this part (0 to 1)
    float ControlButtonRevertSpeed = 1.5f;     // how fast a released button empties, as a multiple of how fast it fills
    bool PlayInstructionVO = false;            // played on the loading cover
    bool TryFindThemeInstructionVideo = false; // look for a video of the level's theme first
    bool E3Mode = false;                       // hides buttons that are not meant for trade shows
    bool WaitForInputOnResults = false;
    std::vector<Ref<GamePack>> IncludedGamePacks;

    CLASS(FlowConfig, Asset, PlayersNeededToStart, ResultsMusicDuckingInDB, ColorBlindMode, ControlButtonDefaultPressTime,
          ControlButtonBackPressTime, ControlButtonRevertMinValue, ControlButtonRevertSpeed, PlayInstructionVO,
          TryFindThemeInstructionVideo, E3Mode, WaitForInputOnResults, IncludedGamePacks)
};

struct ThemeAssetsDefinition {
    ETheme Theme = ETheme::UNIVERSAL;
    Ref<Sprite> Background, Decal;
    std::vector<AudioList::Sounds> MusicTracks;
    RECORD(Theme, Background, Decal, MusicTracks)
};

// Images and music of each theme. If a theme has several rows, the first one is used.
class ThemeAssetSettings : public Asset {
public:
    Ref<Sprite> GetBackgroundIconForTheme(ETheme theme) const;
    Ref<Sprite> GetDecalIconForTheme(ETheme theme) const;
    std::vector<AudioList::Sounds> GetMusicTracksForTheme(ETheme theme) const;

private:
    const ThemeAssetsDefinition* Find(ETheme theme) const;

    std::vector<ThemeAssetsDefinition> m_ThemeAssets;

    CLASS(ThemeAssetSettings, Asset, m_ThemeAssets)
};

// The root of all settings.
class TarvoxenSettings : public Asset {
public:
    static Ref<TarvoxenSettings> Instance(); // a copy of "Rules/Tarvoxen", for the whole run

    static Ref<::FlowConfig> FlowConfig() { return Instance()->m_FlowConfig; }
    static Ref<::GamesGenerator> GamesGenerator() { return Instance()->m_GamesGenerator; }
    static Ref<ThemeAssetSettings> ThemeIconSettings() { return Instance()->m_ThemeIconSettings; }
    static Ref<::AudioTweakables> AudioTweakables() { return Instance()->m_AudioTweakables; }
    static Ref<::DebugConfig> DebugConfig();
    static Ref<::MechanicsTweakables> MechanicsTweakables() { return Instance()->m_MechanicsTweakables; }

private:
    static inline Ref<TarvoxenSettings> m_Instance;

    Ref<::FlowConfig> m_FlowConfig;
    Ref<::GamesGenerator> m_GamesGenerator;
    Ref<ThemeAssetSettings> m_ThemeIconSettings;
    Ref<::AudioTweakables> m_AudioTweakables;
    Ref<::MechanicsTweakables> m_MechanicsTweakables;
    Ref<::DebugConfig> ProductionDebugConfig, DevelopmentDebugConfig;

    CLASS(TarvoxenSettings, Asset, m_FlowConfig, m_GamesGenerator, m_ThemeIconSettings, m_AudioTweakables, m_MechanicsTweakables,
          ProductionDebugConfig, DevelopmentDebugConfig)
};
