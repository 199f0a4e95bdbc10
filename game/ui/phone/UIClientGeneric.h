#pragma once
#include "ClientControlUI.h"
#include "game/framework/level/SceneContext.h"
#include "PressButton.h"
#include "UIClientGameSpecific.h"

// The phone's screens: the big button, "look at the television", the menu … Each is a state, which the television requests.
class UIClientGeneric : public BRFiniteStateMachine, public IClientSceneContextInjector {
public:
    const UIClientSettings& Setting() const { return *m_Setting; }

    virtual void SetClientState(Shared<GubboClientState> clientState); // called whenever the television sends a changed state
    void ChangeState(EnumValue state) override;                        // shows the empty screen if the state is unknown
    virtual void SetConnectionOverlayVisible(bool visible);
    void TintPlayerColoredElements();
    std::string GetPlayerGuidFromIndex(size_t playerIdx) const; // empty if there is no such player

    void OnCreate() override;
    void OnFirstFrame() override;
    void OnStartLevel();

protected:
    virtual void OnEnterServerSelectState(FSMState* fromState);
    virtual void OnEnterActionButton(FSMState* fromState);

    Ref<ClientControlUI> m_ClientControl;
    Shared<GubboClientState> m_ClientState; // null until the television has sent one

private:
    void OnVibrateMessage(const VibrateMessageEvent& event);
    void CreateStates();
    void ShowMessage(const std::string& text, const char* otherwise);
    void OnUpdateActionButton();
    void OnExitActionButton(FSMState*);
    void ShowActionText();
    void UpdateTapOrHoldText();
    bool WantsAttention() const;
    std::string GetActionInstructionText() const;
    bool IsInHoldGame() const;

    Ref<UIClientSettings> m_Setting;
    Ref<SceneObject> m_BeforeOverlays; // the menu is drawn behind it
    Ref<SceneObject> m_SpecificClientUIContainer;
    Ref<BriLocTextLocalizer> m_MessageText; // says that the player has won or lost
    Ref<SceneObject> m_LookAtTVScreenOverlay, m_WaitForOtherPlayersOverlay, m_ReconnectOverlay;
    Ref<SceneObject> m_ServerSelectPanel;
    Ref<PressButton> m_ActionButtonWidget;
    Ref<SceneObject> m_ActionButtonPanel;
    Ref<SceneObject> m_ClientRemoteControlHolder, m_ClientControlPrefab;
    Ref<BriLocTextLocalizer> m_ActionTextLoc;     // what the button does
    Ref<BriLocTextLocalizer> m_ActionTextMoreLoc; // what else the button does; hidden if there is no text for it
    Ref<BriLocTextLocalizer> m_ActionButtonLoc;   // label on the button: tap or hold
    bool GetUsersAttentionWhenControlsAreEnabled = false;

    Ref<UIClientGameSpecific> m_SpecificClientUI;
    bool m_PreviousShowTap = false;

    CLASS(UIClientGeneric, BRFiniteStateMachine, m_Setting, m_BeforeOverlays, m_SpecificClientUIContainer, m_MessageText,
          m_LookAtTVScreenOverlay, m_WaitForOtherPlayersOverlay, m_ReconnectOverlay, m_ServerSelectPanel, m_ActionButtonWidget,
          m_ActionButtonPanel, m_ClientRemoteControlHolder, m_ClientControlPrefab, m_ActionTextLoc, m_ActionTextMoreLoc, m_ActionButtonLoc,
          GetUsersAttentionWhenControlsAreEnabled)
};
