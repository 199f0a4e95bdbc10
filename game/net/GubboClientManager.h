#pragma once
#include "AppRunningInBackground.h"
#include "game/platform/AnalyticsConsent.h"
#include "game/ui/phone/ActionButtonEvents.h"
#include "GubboClientSceneContext.h"
#include "NetworkEvent.h"

// On a phone: sends button presses to the host, keeps the client state that the host sends, and tries once to reconnect after a lost
// connection. If that fails, `ServerSelect` searches for the host and joins it again.
class GubboClientManager : public BRGameObject, public IGubboClientSceneContextInjector {
public:
    const Shared<GubboClientState>& ClientState() const { return m_ClientState; }

    void LeaveGame();
    void GoToServerSelect();
    void RedirectToPrivacySettings() { m_ClientAnalytics->RedirectToPrivacySettings(); }
    void ReloadShaders(); // for developers, after changing files in content/shaders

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
    bool m_TriedToReconnect = false;     // also true if the player chose to leave
    bool m_ShouldReconnectWhenInForeground = false;
    RoutineHandle m_ReconnectCR;
    Ref<GubboClientAnalytics> m_ClientAnalytics;

    CLASS(GubboClientManager, BRGameObject)
};
