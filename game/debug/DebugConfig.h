#pragma once
#include "game/session/MinigameConfig.h"

// Options for developers. Development builds use one asset, builds for players another.
class DebugConfig : public Asset {
public:
    enum FastFlowType { NONE = 0, SKIP_SCORING = 1, SKIP_READY = 2, SKIP_INTROS = 4 };

    bool SkipInitialization = false; // no logos, and no one-second wait before the first level
    int FastFlowSetting = NONE;      // sum of FastFlowType values
    bool AutoStartQuickMode = false;
    bool ShowDebugText = false;
    bool ShowLevelSelectAtClient = false;
    bool ActivateAIInQuickplay = false;
    Ref<GamePack> DebugGamePack;

    bool ShortcutsEnabled(); // the build flags "shortcutson" and "shortcutsoff" override the asset
    bool SkipScoring() const { return FastFlowSetting & SKIP_SCORING; }
    bool SkipLoadingReady() const { return FastFlowSetting & SKIP_READY; }
    bool SkipIntro() const { return FastFlowSetting & SKIP_INTROS; }

private:
    bool m_ShortcutsEnabled = true;
    bool m_CheckedShortcuts = false;

    CLASS(DebugConfig, Asset, SkipInitialization, FastFlowSetting, AutoStartQuickMode, ShowDebugText, m_ShortcutsEnabled,
          ShowLevelSelectAtClient, ActivateAIInQuickplay, DebugGamePack)
};
