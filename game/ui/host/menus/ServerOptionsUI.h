#pragma once
#include "engine/ui/Canvas.h"
#include "game/net/MyNetworkManager.h"
#include "game/ui/shared/UIConfirmationWindow.h"

// Options in front of the paused game: volumes, subtitles, tutorials, the television's address, and the way back to the living room.
class ServerOptionsUI : public FocusableUI {
public:
    void SetOptionsVisible(bool visible);
    void ShowOptionsDebug() { SetOptionsVisible(true); }

    // Called by its controls
    void OnMusicSlided(float value), OnSfxSlided(float value), OnVOSlided(float value); // 0 to 10
    void OnTutorialToggled(), OnSubtitlesToggled(), OnShowIPToggled(), OnHotspotToggled();
    void OnCreditsClicked();
    void AskToRestart();

    void EnableNavigation() override;
    void DisableNavigation() override;
    bool ListenToKeysUpdate() override;
    void OnCreate() override;
    void OnDisable() override; // saves the options, also when the game is closed while they are open

private:
    void ShowSettings();
    void ShowTutorialMode();
    void ShowAddress(const QZ5Hotspot::WifiInfo& wifi);
    void OnServerIPConfigChanged(const MyNetworkManager::ServerIPConfigChanged& event) { ShowAddress(event.WifiInfo); }
    void CloseDialog();
    void RestartDialogDoneCallback(Ref<UIConfirmationWindow>, bool confirm);
    void HotspotDialogDoneCallback(Ref<UIConfirmationWindow>, bool confirm);

    Ref<Selectable> m_FirstSelectable;
    Ref<Slider> m_MusicSlider, m_SfxSlider, m_VOSlider;
    Ref<SceneObject> m_RestartButton; // hidden in the living room
    Ref<SceneObject> m_ToggleHotspotButton;
    std::vector<Ref<SceneObject>> m_TutorialToggleGraphics; // by ETutorialMode
    Ref<SceneObject> m_SubtitlesOnGraphic, m_SubtitlesOffGraphic, m_ShowWifiOnGraphic, m_ShowWifiOffGraphic, m_Qz5HotspotOnGraphic,
        m_Qz5HotspotOffGraphic;
    Ref<SceneObject> m_ShowIPInfoSection, m_HotspotSection;
    Ref<Label> m_IPLabel, m_HotspotNetworkLabel, m_HotspotPasswordLabel;

    Ref<WidgetGroup> m_CanvasGroup;
    Ref<SceneObject> m_LastSelected; // when the window lost the focus
    Ref<UIConfirmationWindow> m_OpenDialog;

    CLASS(ServerOptionsUI, FocusableUI, m_FirstSelectable, m_MusicSlider, m_SfxSlider, m_VOSlider, m_RestartButton, m_ToggleHotspotButton,
          m_TutorialToggleGraphics, m_SubtitlesOnGraphic, m_SubtitlesOffGraphic, m_ShowWifiOnGraphic, m_ShowWifiOffGraphic,
          m_Qz5HotspotOnGraphic, m_Qz5HotspotOffGraphic, m_ShowIPInfoSection, m_HotspotSection, m_IPLabel, m_HotspotNetworkLabel,
          m_HotspotPasswordLabel)
};
