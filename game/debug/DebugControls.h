#pragma once
#include "engine/ui/Label.h"
#include "game/foundation/BRMonoBehaviour.h"

// The developers' overlay and its shortcuts: F1 shows a line of debug information, F8 returns to the couch, + and - on the number pad
// change the game speed.
class DebugControls : public Component {
public:
    static Ref<DebugControls> Instance() { return m_instance; }

    float GameTimePassed = 0;

    void SetEnabledHUD(bool enabled);
    bool EnabledServerUI() const { return m_EnabledServerUI; } // if false, television interfaces hide when they start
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
