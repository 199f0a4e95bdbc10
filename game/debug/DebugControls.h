#pragma once
#include "engine/ui/Label.h"
#include "game/foundation/BRMonoBehaviour.h"

// What developers see over the game, and the shortcuts that change it: F1 shows a line of facts, F8 returns to the couch, the number pad's
// + and - change the pace.
class DebugControls : public Component {
public:
    static Ref<DebugControls> Instance() { return m_instance; }

    float GameTimePassed = 0;

    void SetEnabledHUD(bool enabled);
    bool EnabledServerUI() const { return m_EnabledServerUI; } // television interfaces hide when they start without it
    void SetEnabledServerUI(bool enabled);
    void SetAllPlayersHaveCorrectVersion(bool correct);
    void RefreshDebugText();
    static std::string GetFastFlowDetail(int fastFlow); // "SKIP_SCORING, SKIP_READY, "

    void OnCreate() override;
    void OnFirstFrame() override { RefreshDebugText(); }
    void OnFrame() override;

private:
    void FollowShortcuts();
    void FollowTimeKeys();
    void ShowFrameRate();

    Ref<Label> m_DebugText, m_FpsText;
    std::vector<Ref<SceneObject>> m_HUDObjects; // shown and hidden together
    bool timeScaleControl = true;

    static inline Ref<DebugControls> m_instance;
    bool m_AllPlayersHaveCorrectVersion = true;
    bool m_EnabledHUD = true, m_EnabledServerUI = true;
    float m_DeltaTime = .01f; // seconds, smoothed

    CLASS(DebugControls, Component, GameTimePassed, m_DebugText, m_FpsText, m_HUDObjects, timeScaleControl)
};
