#include "AppRunningInBackground.h"
#include "ClientPrefs.h"
#include "engine/data/Scenes.h"
#include "engine/platform/Device.h"
#include "game/foundation/D.h"
#include "game/foundation/RididiEnvironment.h"
#include "game/platform/Analytics.h"
#include "GubboNetworking.h"
#include "MyNetworkManager.h"

static std::string Uptime() { return ToText(static_cast<float>(Time::real)); }

const std::string& MyNetworkManager::LocalGuid() const { return m_GivenGuid.empty() ? ClientPrefs::Instance().Guid : m_GivenGuid; }
Ref<PlayerData> MyNetworkManager::LocalPlayerData() { return GetPlayerData(LocalGuid(), true); }

void MyNetworkManager::BeginClient(const std::string& ipAddress)
{
    D::NetLog("Begin Client. IP Address = " + ipAddress + ". Timestamp = " + Uptime());
    RegisterMessages();
    const std::string address = ipAddress; // a copy, because the caller may pass m_LastServerAddress itself
    CleanupClientConnection();
    if (address != m_LastServerAddress) {
        m_Secret.clear();
        m_GivenGuid.clear();
    }
    Device::KeepAwake();
    networkAddress = m_LastServerAddress = address;
    m_ConnectingToServer = true;
    m_AwaitsAnswer = m_WasRefused = false;
    m_BeginClientCoroutine = StartRoutine(BeginClientCR());
}

Routine MyNetworkManager::BeginClientCR()
{
    co_await RealSeconds(.5f);
    while (AppRunningInBackground::Instance()->IsInBackground()) // otherwise the other players would wait for an absent one
        co_await NextFrame();
    const ConnectionPtr connection = StartClient();
    connection->SetHandler(Connection::Disconnected, {this, &MyNetworkManager::OnConnectionLost});
    D::NetLog(Format("Server Port = {0}. Network client connected? {1}", networkPort, IsClientConnected()));

    const double deadline = Time::real + connectionConfig.connectTimeout / 1000. * connectionConfig.maxConnectAttempts + 1;
    while (!IsClientConnected() && Time::real < deadline)
        co_await NextFrame();

    m_ConnectingToServer = false;
    if (IsClientConnected()) {
        D::NetLog(Format("Connection ID = {0}. Last Error = {1}", connection->id, EnumName(connection->lastError)));
        co_return;
    }
    D::NetWarning("Can't start network client but in limbo. Shutting down");
    D::NetLog("Disconnect client after error");
    ForceDisconnect(true, false);
}

void MyNetworkManager::OnClientConnect(ConnectionPtr connection)
{
    D::NetLog("OnClient connect!");
    NetworkSender::RegisterConnection(connection, NetworkSender::SERVER_GUID);
    RegisterMessages(); // the registrations were lost with the previous connection
    PlayerIntroductionMessage message;
    message.Guid = LocalGuid();
    message.ClientBuildNumber = RididiEnvironment::BuildNumber();
    message.Secret = m_Secret;
    NetworkSender::SendMessageToServer(NETWORK_LEVEL_ID, message, Channel::Reliable);
    m_AwaitsAnswer = true;
}

void MyNetworkManager::OnPlayerDataReceived(const PlayerDataEvent& event)
{
    const PlayerDataMessage& message = *event.Message;
    D::NetLog("OnPlayerDataReceived - GUID: " + event.PlayerGuid + ". Avatar ID: " + std::to_string(message.AvatarId));
    if (message.ReinitPlayer && m_AwaitsAnswer && message.PlayerGuid != LocalGuid() &&
        message.PlayerGuid.size() == Random::NewGuid().size())
        // Another phone has the same identifier, because one is a copy: the television has given this one a new identifier.
        m_GivenGuid = message.PlayerGuid;
    if (!HasPlayer(message.PlayerGuid) && m_PlayerData.size() >= MAX_PLAYERS)
        RemoveOldestOtherPlayer();
    const Ref<PlayerData> player = GetPlayerData(message.PlayerGuid, true);
    player->SetLocalAvatarId(message.AvatarId);
    if (!message.PhotoData.empty() && player->Guid == LocalGuid()) // hosts send no other player's photo
        player->CreatePlayerImage(message.PhotoData);
    if (message.ReinitPlayer) {
        m_AwaitsAnswer = false;
        if (!message.Secret.empty())
            m_Secret = message.Secret;
        QZ5Analytics::Instance()->SetHeader("qz5_session_id", message.ServerSessionId);
        OnInitialPlayerDataReceived(player->Guid);
    }
}

// Limits the number of players that a phone knows: hosts do not report who has left, and a malicious one could invent any number.
void MyNetworkManager::RemoveOldestOtherPlayer()
{
    for (const Ref<PlayerData>& player : GetPlayers(true, true))
        if (player->Guid != LocalGuid()) {
            m_PlayerData.erase(player->Guid);
            return Destroy(player);
        }
}

void MyNetworkManager::OnConnectionLost(ReceivedMessage& notification)
{
    const ConnectionError error = notification.connection.lastError;
    D::NetWarning("Failed to connect to server! Forcing disconnect. Timestamp = " + Uptime());
    D::NetWarning(Format("Disconnect type:{0} - {1} - {2}", notification.type, EnumName(error), static_cast<int>(error)));
    D::NetLog("Disconnect client after error");
    m_WasRefused = m_AwaitsAnswer && error == ConnectionError::Closed;
    ForceDisconnect(true, false);
}

void MyNetworkManager::CleanupClientConnection(bool goesForGood)
{
    D::NetLog("Cleaning client connection");
    m_BeginClientCoroutine.Stop();
    NetworkSender::UnregisterAll();
    StopClient(goesForGood);
}

void MyNetworkManager::ForceDisconnect(bool forceRaiseDisconnectEvent, bool deliberate)
{
    D::NetLog(Format("Force Disconnect. Force raise disconnect event? {0}", forceRaiseDisconnectEvent));
    const bool wasConnected = IsClientConnected();
    CleanupClientConnection(deliberate);
    m_ConnectingToServer = false;
    if (wasConnected || forceRaiseDisconnectEvent)
        OnClientDisconnected(deliberate ? "user" : "timeout");
}

void MyNetworkManager::ForceReconnect()
{
    if (!IsClientConnected())
        BeginClient(m_LastServerAddress);
}

void MyNetworkManager::CheckClientConnections() { m_LastConnectionCheckStartTimestamp = Time::real; }

void MyNetworkManager::BeginMockupClient()
{
    SetSignInPlayersEnabled(true);
    const Ref<PlayerData> player = LocalPlayerData();
    player->IsAI = true;
    ClaimAvatarId(player->Guid);
    D::NetLog("Adding AI player " + player->Guid + " as " + player->PlayerName());
    player->HasAllData = true;
    if (const auto scene = PreparedScene::Read(EssentialSceneNames::GetClientSceneName(EssentialSceneNames::InitScene)))
        scene->Enter();
}
