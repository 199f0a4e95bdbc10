#include "GubboClientManager.h"
#include "ClientPrefs.h"
#include "game/foundation/D.h"
#include "game/platform/Analytics.h"
#include "game/ui/phone/GubboClientUI.h"
#include "game/ui/phone/ServerSelect.h"
#include "GubboNetworking.h"
#include "MyNetworkManager.h"

REGISTER(GubboClientManager, ReloadShaders)
REGISTER(GubboClientSceneContext)

Ref<GubboClientManager> GubboClientSceneContext::ClientManager()
{
    if (!m_ClientManager)
        m_ClientManager = object->InChildren<GubboClientManager>(true);
    return m_ClientManager;
}
Ref<ServerSelect> GubboClientSceneContext::ServerSelect()
{
    if (!m_ServerSelect)
        m_ServerSelect = object->InChildren<::ServerSelect>(true);
    return m_ServerSelect;
}
Ref<GubboClientUI> GubboClientSceneContext::SpecificClientUI() { return Cached(m_SpecificClientUI); }

void GubboClientManager::OnCreate()
{
    BRGameObject::OnCreate();
    Inject(gubboClientSceneContext, *object);
    m_ClientState = Shared<GubboClientState>::Make();
    BREvents::AddListener(this, &GubboClientManager::OnStateReceived);
    BREvents::AddListener(this, &GubboClientManager::OnButtonPressed);
    BREvents::AddListener(this, &GubboClientManager::OnButtonReleased);
    BREvents::AddListener(this, &GubboClientManager::OnStarsGained);
    BREvents::AddListener(this, &GubboClientManager::OnBackgroundChanged);
    AppRunningInBackground::Instance();
    m_ClientAnalytics = object->Add<GubboClientAnalytics>();
}

void GubboClientManager::OnFirstFrame()
{
    const Ref<MyNetworkManager> manager = MyNetworkManager::Instance();
    manager->OnInitialPlayerDataReceived.Add(this, &GubboClientManager::OnInitialPlayerDataReceived);
    manager->OnClientDisconnected.Add(this, &GubboClientManager::OnDisconnected);
    m_ClientAnalytics->UpdateAnalyticsSettings();
}

void GubboClientManager::ReloadShaders()
{
    D::CoreLog("Reloading all shaders!");
    for (const std::string& name : Shader::ReloadAll())
        D::CoreLog("Shader name " + name);
    D::CoreLog("Done reloading all shaders!");
}

void GubboClientManager::OnButtonPressed(const OnButtonPressedEvent& event)
{
    ButtonDownMessage message;
    message.ButtonId = event.ButtonID;
    GubboNetworking::Instance()->SendToServer(message);
}

void GubboClientManager::OnButtonReleased(const OnButtonReleasedEvent& event)
{
    ButtonUpMessage message;
    message.ButtonId = event.ButtonID;
    GubboNetworking::Instance()->SendToServer(message);
}

void GubboClientManager::OnStateReceived(const RididItateUpdateMessageEvent& event)
{
    NetworkReader changes = *event.networkReader;
    m_ClientState->Deserialize(changes);
    gubboClientSceneContext->ClientUI()->SetClientState(m_ClientState);
}

void GubboClientManager::OnStarsGained(const RididItarsGainedChangedEvent& event)
{
    gubboClientSceneContext->SpecificClientUI()->StarsGained(event.Message->StarGained);
}

// A player in the camera app does not count as away: taking a photo may take any time.
bool GubboClientManager::IsAway() const
{
    return AppRunningInBackground::Instance()->IsInBackground() && !gubboClientSceneContext->SpecificClientUI()->IsInCameraApp();
}

static void SendBackgroundMode(bool isAway)
{
    ClientBackgroundModeChangedMessage message;
    message.InBackground = isAway;
    GubboNetworking::Instance()->SendToServer(message);
}

void GubboClientManager::OnInitialPlayerDataReceived(const std::string&)
{
    AnalyticsHelper::SendEvent("DeviceJoin");
    m_TriedToReconnect = false;
    gubboClientSceneContext->ServerSelect()->ShouldSearchServersAfterConnectFail = false;
    const Ref<UIClientGeneric> screen = gubboClientSceneContext->ClientUI();
    screen->SetConnectionOverlayVisible(false);
    if (screen->IsInState(UIClientStates::ACTION_BUTTON)) // the button may belong to a game that is over
        screen->ChangeState(UIClientStates::LOOK_AT_TV);
    m_WasConnectedProperly = true;
    D::NetLog("Sending worn props!");
    GubboNetworking::Instance()->SendProps(ClientPrefs::Instance().EquippedPropIds);
    gubboClientSceneContext->SpecificClientUI()->UpdatePlayerColors();
    if (IsAway())
        SendBackgroundMode(true); // the phone went to the background before there was a host to inform
}

void GubboClientManager::OnDisconnected(const std::string& reason)
{
    D::NetWarning("Disconnected!");
    AnalyticsHelper::SendEvent("DeviceLeave", {{"reason", reason}});
    if (!std::exchange(m_WasConnectedProperly, false)) {
        D::NetLog("Showing server not found!");
        return GoToServerSelect();
    }
    if (m_TriedToReconnect)
        return GoToServerSelect();
    if (MyNetworkManager::Instance()->IsConnectingToServer())
        return;
    gubboClientSceneContext->ClientUI()->SetConnectionOverlayVisible(true);
    if (AppRunningInBackground::Instance()->IsInBackground()) {
        D::NetLog("Flagging for reconnection when back on foreground!");
        m_ShouldReconnectWhenInForeground = true;
    } else {
        D::NetLog("Trying to reconnect!");
        Reconnect();
    }
}

void GubboClientManager::Reconnect()
{
    m_ReconnectCR.Stop();
    m_ReconnectCR = StartRoutine(ReconnectCR());
}

Routine GubboClientManager::ReconnectCR()
{
    co_await EndOfFrame();
    MyNetworkManager::Instance()->ForceReconnect();
    m_TriedToReconnect = true;
}

void GubboClientManager::OnBackgroundChanged(const AppRunningInBackgroundChanged& event)
{
    const bool inBackground = event.AppRunningInBackground;
    D::NetLogFormat("App bg/fg mode changed. Is in background? {0}", inBackground);
    if (!inBackground) // the player may have been on the web page with the consent settings
        m_ClientAnalytics->UpdateAnalyticsSettings();
    const Ref<MyNetworkManager> manager = MyNetworkManager::Instance();
    if (manager->IsClientConnected() && IsAway() == inBackground)
        SendBackgroundMode(inBackground);
    if (!inBackground && !manager->CanDisconnect() && std::exchange(m_ShouldReconnectWhenInForeground, false)) {
        D::NetLog("App went to foreground after is was connected, will reconnect");
        Reconnect();
    }
}

void GubboClientManager::GoToServerSelect()
{
    D::NetLog("Going to server select!");
    const Ref<UIClientGeneric> screen = gubboClientSceneContext->ClientUI();
    screen->SetConnectionOverlayVisible(false);
    screen->ChangeState(UIClientStates::SERVER_SELECT);
    if (MyNetworkManager::Instance()->WasRefused())
        gubboClientSceneContext->ServerSelect()->ShowSofaFull();
    else
        gubboClientSceneContext->ServerSelect()->ShowServerNotFound();
}

void GubboClientManager::LeaveGame()
{
    m_TriedToReconnect = true;
    MyNetworkManager::Instance()->ForceDisconnect(false, true);
    GoToServerSelect();
    gubboClientSceneContext->ServerSelect()->ShowStartPanel();
}
