#pragma once
#include "CustTakePictureScreen.h"
#include "engine/platform/Device.h"
#include "game/net/GubboClientSceneContext.h"
#include "game/ui/shared/WindowFocusManager.h"
#include "GubboClientTopBar.h"
#include "GubboMainCustomizationPanel.h"
#include "ServerSelect.h"
#include "UIClientConnectionHelp.h"
#include "UIClientGeneric.h"
#include "WrapClientEnabledGamesUI.h"

// The dialog "Leave already?", in front of everything else.
class UIExitConfirmation : public FocusableUI {
public:
    void SetVisibility(bool visible);
    bool ListenToKeysUpdate() override;

    CLASS(UIExitConfirmation, FocusableUI)
};

// The whole screen of a phone: what the television requests, and around it settings, clothes, stars and messages about the connection.
class GubboClientUI : public UIClientGeneric, public IGubboClientSceneContextInjector, public ISelectableNavigation {
public:
    // Requests from the host (GubboClientScreens.cpp)
    void SetClientState(Shared<GubboClientState> clientState) override;
    void SetConnectionOverlayVisible(bool visible) override;
    void UpdatePlayerColors();
    void UpdateControlState();
    bool IsInCameraApp() const { return m_TakePhotoScreen->IsInCameraApp(); }
    void HideNoWifiPanel() { m_NoWiFiPanel->SetActive(false); }

    // Actions of the player
    bool IsSettingsShown() const { return m_SettingsPanel->IsActive(); }
    void ToggleSettingsPanel(bool playSound);
    void ShowSettingsPanel();
    void LeaveGame();
    void OpenPrivacyLink();
    void OpenPrivacySettingsLink();
    void OpenTermsLink();
    void OnConnectionHelpClick();
    bool ProcessConnectionHelpBackButton() { return m_ConnectionHelp->ProcessBackButton(); }
    void OnPropsButtonPressed();
    void OnShowAnimalOpened();
    void OnSendAvatarData(const Bitmap& photo, std::string name);

    void StarsGained(int count);

    // For developers
    void ResetProgression();
    void UnlockAll() { PretendStars(500); }
    void GainStars() { PretendStars(4); }
    void ResetAllData();

    void EnableNavigation() override;
    void DisableNavigation() override;
    bool ListenToKeysUpdate() override;
    bool IsVisible() const override { return IsSettingsShown(); }

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDestroy() override;

protected:
    void OnEnterServerSelectState(FSMState* fromState) override;
    void OnEnterActionButton(FSMState* fromState) override;

private:
    void CreateScreens();
    void CloseWardrobe();
    void UpdateGameSpecificItems();
    void AnnounceItem(const std::string& item, bool got);
    void ResetGameSpecificItems();
    void UpdatePauseState();
    Routine CheckWifiCR();

    void PrepareTopBar();
    void ShowPermanentControls(bool show); // settings button, clothes button and stars; hidden at the very first start
    void OnUserExitedIntroScreen(const UserExitedIntroScreenEvent&) { ShowPermanentControls(true); }
    void UnlockInitialItems();
    void OnTierCrossedEvent();
    void OnPropsSelected(const std::vector<int32_t>& propIds);
    void OnItemUnwrapped(EAvatarPropId) { m_ClientTopBar->RefreshUnlockedItems(false); }
    void OnPhotoConfirmed(const Bitmap& photo);
    void OnMinigameSelected(uint8_t gameId, uint8_t theme, uint8_t mode);
    void RefreshSettingsButtons();
    bool IsOnSofa() const;
    bool HandlesBack() const;
    static void PretendStars(int count);

    Ref<WrapClientEnabledGamesUI> m_GameListUI;
    Ref<CustTakePictureScreen> m_TakePhotoScreen;
    Ref<Animator> m_GameFeedbackAnimator; // shows the item that the player has just got or lost
    Ref<SceneObject> m_BongoTimeSection, m_PausePanel, m_NoWiFiPanel;
    Ref<UIExitConfirmation> m_ExitConfirmation;
    Ref<GubboMainCustomizationPanel> m_PropsPanel;
    Ref<GubboClientTopBar> m_ClientTopBar;
    Ref<SceneObject> m_SettingsButton, m_PropsButton;
    Ref<SceneObject> m_MenuBackdrop;        // menus have their own background colour
    Ref<SceneObject> m_OwnApe;              // the player's ape, shown on the empty screen
    Ref<SceneObject> m_DebugButtons, m_FPS; // only in development builds
    Ref<SceneObject> m_SettingsPanel;
    std::vector<Ref<SceneObject>> m_GameRows;                   // pause the game or return to the sofa, for all players
    Ref<SceneObject> m_OptionsRow, m_HowToPlayRow;              // open windows on the television
    Ref<SceneObject> m_LeaveButton, m_ShowConnectionHelpButton; // only one is shown: leave while connected, otherwise help
    Ref<SceneObject> m_PrivacySettingsRow;
    std::vector<Ref<SceneObject>> m_WebPageRows; // only if the build defines a website
    Ref<UIClientConnectionHelp> m_ConnectionHelp;

    bool m_PrevBongoTimeActive = false, m_PrevOwningCoconut = false;
    uint8_t m_PrevGameSpecficParam = 0;
    Device::Reachability m_PrevNetReachability = Device::Reachability::Local;

    CLASS(GubboClientUI, UIClientGeneric, m_GameListUI, m_TakePhotoScreen, m_GameFeedbackAnimator, m_BongoTimeSection, m_PausePanel,
          m_NoWiFiPanel, m_ExitConfirmation, m_PropsPanel, m_ClientTopBar, m_SettingsButton, m_PropsButton, m_MenuBackdrop, m_OwnApe,
          m_DebugButtons, m_FPS, m_SettingsPanel, m_GameRows, m_OptionsRow, m_HowToPlayRow, m_LeaveButton, m_ShowConnectionHelpButton,
          m_PrivacySettingsRow, m_WebPageRows, m_ConnectionHelp)
};
