#pragma once
#include "game/audio/AudioTweakables.h"
#include "game/debug/DebugConfig.h"
#include "game/framework/level/MechanicsTweakables.h"
#include "GamesGenerator.h"

// How the game flows: what a start needs, how long menus are held, which packs are offered.
class FlowConfig : public Asset {
public:
    int32_t PlayersNeededToStart = 3;
    float ResultsMusicDuckingInDB = -6;
    bool ColorBlindMode = false;
    float ControlButtonDefaultPressTime = 1; // seconds that a menu button is held
    float ControlButtonBackPressTime = .5f;  // … and the one that leads back
    float ControlButtonRevertMinValue = .3f; // how the progress of a released one runs back
    float ControlButtonRevertSpeed = 1.5f;
    bool PlayInstructionVO = false;            // on the loading cover
    bool TryFindThemeInstructionVideo = false; // … of the level's theme
    bool E3Mode = false;                       // leaves out buttons that are not for shows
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

// Pictures and music of each theme. The first row of a theme counts.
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
