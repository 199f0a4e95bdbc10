#pragma once
#include "AppRunningInBackground.h"
#include "game/platform/AnalyticsConsent.h"
#include "game/ui/phone/ActionButtonEvents.h"
#include "GubboClientSceneContext.h"
#include "NetworkEvent.h"

// The phone's part in the game: sends what the player presses, keeps what the host wants to be shown, and comes back once by itself when
// the connection is lost.
class GubboClientManager : public BRGameObject, public IGubboClientSceneContextInjector {
public:
    const Shared<GubboClientState>& ClientState() const { return m_ClientState; }

    void LeaveGame();
    void GoToServerSelect();
    void RedirectToPrivacySettings() { m_ClientAnalytics->RedirectToPrivacySettings(); }
    void ReloadShaders(); // for developers: after a change of content/shaders

    void OnCreate() override;
    void OnFirstFrame() override;

protected:
    virtual void OnDisconnected(const std::string& reason);

private:
    void OnStateReceived(const RididItateUpdateMessageEvent& event);
    void OnButtonPressed(const OnButtonPressedEvent& event);
    void OnButtonReleased(const OnButtonReleasedEvent& event);
    void OnStarsGained(const RididItarsGainedChangedEvent& event);
    void OnBackgroundChanged(const AppRunningInBackgroundChanged& event);
    void OnInitialPlayerDataReceived(const std::string& guid);
    bool IsAway() const;
    void Reconnect();
    Routine ReconnectCR();

    Shared<GubboClientState> m_ClientState;
    bool m_WasConnectedProperly = false; // the host has accepted this phone
    bool m_TriedToReconnect = false;     // or the player wants to leave
    bool m_ShouldReconnectWhenInForeground = false;
    RoutineHandle m_ReconnectCR;
    Ref<GubboClientAnalytics> m_ClientAnalytics;

    CLASS(GubboClientManager, BRGameObject)
};
