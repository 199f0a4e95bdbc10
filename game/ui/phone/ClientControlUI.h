#pragma once
#include "game/audio/AudioHelper.h"
#include "game/net/GubboClientState.h"
#include "game/ui/shared/ControlUI.h"

// The phone's copy of the television's menu. It shows the host's panel, fills at once under the finger, and tells the host of every press;
// only the host lets something happen.
class ClientControlUI : public BRGameObject {
public:
    void UpdateControlState(const GubboClientState::ControlState& state); // as the host wants it
    void RefreshPlayers(bool forceRebuild);                               // after colours have changed: true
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
    void Press(const std::string& itemId, float value, bool instant); // here and on the host
    bool IsResting() const { return Time::real < m_RestsUntil; }
    void ShowRest();
    void StopFillSound() { m_FillSound = AudioClipHandle::ReleaseHandle(m_FillSound); }

    Ref<SceneObject> m_ControlUIPrefab;
    Ref<Button> m_GameListButton; // for developers
    Ref<SceneObject> m_Question;  // there while the menu has something to press: each time it comes, the phone shakes

    Ref<ControlUI> m_ControlUI;
    AudioClipHandle m_FillSound;
    bool m_HasAnswered = false; // its player has held something on this panel until it was full: televisions may be slow
    double m_RestsUntil = 0;    // real time until which nothing can be held: somebody else has brought another panel

    CLASS(ClientControlUI, BRGameObject, m_ControlUIPrefab, m_GameListButton, m_Question)
};
