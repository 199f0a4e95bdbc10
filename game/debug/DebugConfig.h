#pragma once
#include "game/session/MinigameConfig.h"

// What developers skip and switch. One asset for development builds, one for players.
class DebugConfig : public Asset {
public:
    enum FastFlowType { NONE = 0, SKIP_SCORING = 1, SKIP_READY = 2, SKIP_INTROS = 4 };

    bool SkipInitialization = false; // no logos, and no second of waiting before the first level
    int FastFlowSetting = NONE;      // any of them, added
    bool AutoStartQuickMode = false;
    bool ShowDebugText = false;
    bool ShowLevelSelectAtClient = false;
    bool ActivateAIInQuickplay = false;
    Ref<GamePack> DebugGamePack;

    bool ShortcutsEnabled(); // the build's flags "shortcutson" and "shortcutsoff" win over the asset
    bool SkipScoring() const { return FastFlowSetting & SKIP_SCORING; }
    bool SkipLoadingReady() const { return FastFlowSetting & SKIP_READY; }
    bool SkipIntro() const { return FastFlowSetting & SKIP_INTROS; }

private:
    bool m_ShortcutsEnabled = true;
    bool m_CheckedShortcuts = false;

    CLASS(DebugConfig, Asset, SkipInitialization, FastFlowSetting, AutoStartQuickMode, ShowDebugText, m_ShortcutsEnabled,
          ShowLevelSelectAtClient, ActivateAIInQuickplay, DebugGamePack)
};
