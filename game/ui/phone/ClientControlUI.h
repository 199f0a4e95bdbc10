#pragma once
#include "game/audio/AudioHelper.h"
#include "game/net/GubboClientState.h"
#include "game/ui/shared/ControlUI.h"

// The phone's copy of the television's menu. It shows the host's panel, displays progress under the finger at once, and reports every press
// to the host. Items take effect only on the host.
class ClientControlUI : public BRGameObject {
public:
    void UpdateControlState(const GubboClientState::ControlState& state); // shows the state sent by the host
    void RefreshPlayers(bool forceRebuild);                               // forceRebuild: true if colours have changed
    void CleanAllProgress();
    void OnClickedShowGamelist();

    void OnCreate() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    void OnControlItemAdded(Ref<ControlUIItem> item);
    void OnButtonDown(const std::string& itemId, bool instant);
    void OnButtonUp(const std::string& itemId);
    void OnSliderChanged(const std::string& itemId, float value);
    void OnButtonPressed(const std::string& itemId, const std::string& playerGuid, bool isInstant);
    void OnButtonProgressCleared() { StopFillSound(); }
    void Press(const std::string& itemId, float value, bool instant); // on this phone and on the host
    bool IgnoresPresses() const { return Time::real < m_IgnoresPressesUntil; }
    void ShowIgnoredCards();
    void StopFillSound() { m_FillSound = AudioClipHandle::ReleaseHandle(m_FillSound); }

    Ref<SceneObject> m_ControlUIPrefab;
    Ref<Button> m_GameListButton;        // for developers
    Ref<SceneObject> m_MenuNotification; // active while the menu has something to press; the phone vibrates each time it appears

    Ref<ControlUI> m_ControlUI;
    AudioClipHandle m_FillSound;
    bool m_HasAnswered = false;       // the player has chosen an item on this panel, so expects another panel, however late it comes
    double m_IgnoresPressesUntil = 0; // real time until which presses are ignored, because another player has changed the panel

    CLASS(ClientControlUI, BRGameObject, m_ControlUIPrefab, m_GameListButton, m_MenuNotification)
};
