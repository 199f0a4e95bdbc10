// How a phone becomes a player: it connects, introduces itself, and gets a place, a colour and all data that it needs.
#include "game/foundation/D.h"
#include "game/loc/BriLoc.h"
#include "game/session/PersistantLoadUI.h"
#include "game/session/RididiPluginConfigurer.h"
#include "MyNetworkManager.h"
#include "ServersideClientStateManager.h"

static constexpr double timeToIntroduce = 10; // seconds; otherwise connections that never introduce themselves would fill the places

void MyNetworkManager::OnServerConnect(ConnectionPtr connection)
{
    D::NetLog("On server connect.");
    m_NewConnections[connection] = Time::real + timeToIntroduce;
    NetworkSender::RegisterConnection(connection, Random::NewGuid());
}

void MyNetworkManager::UpdateNewConnections()
{
    for (const auto& [connection, end] : std::map(m_NewConnections))
        if (Time::real > end) {
            const std::string guid = NetworkSender::GuidFromConnection(connection);
            const auto claim = std::ranges::find_if(m_Claims, [&](const auto& one) { return one.second.PlayerGuid == guid; });
            if (claim != m_Claims.end()) { // the other phone still responds, so one is a copy of the other: this is a new player
                const PlayerIntroductionEvent event = m_Claims.extract(claim).mapped();
                event.Message->Guid = guid;
                m_NewConnections.erase(connection);
                PlayerIntroductionReceived(event);
                continue;
            }
            D::NetWarning("Closed a connection that did not introduce itself in time: " + connection->address);
            connection->Disconnect();
            m_NewConnections.erase(connection);
        }
    if (m_SignInPlayersEnabled)
        for (const PlayerIntroductionEvent& event : std::exchange(m_EarlyPhones, {}))
            PlayerIntroductionReceived(event);
}

void MyNetworkManager::PlayerIntroductionReceived(const PlayerIntroductionEvent& event)
{
    const std::string& guid = event.Message->Guid;
    D::NetLog(Format("PlayerIntroductionReceived - playerGuid: {0}, SignInPlayersEnabled: {1}, BuildNumber: {2}, ServerBuildNumber: {3}",
                     event.PlayerGuid, m_SignInPlayersEnabled, event.Message->ClientBuildNumber, RididiEnvironment::BuildNumber()));

    const ConnectionPtr phone = NetworkSender::GetConnectionForGuid(event.PlayerGuid);
    if (!phone) // it has disconnected meanwhile
        return;
    if (const auto cover = PersistantLoadUI::Instance(); cover && cover->object->IsActive() && !m_SignInPlayersEnabled) {
        m_NewConnections.erase(phone);
        return m_EarlyPhones.push_back(event);
    }
    if (event.PlayerGuid == guid && HasPlayer(guid)) // it is already a player, and all others have been informed
        return;
    const Ref<PlayerData> known = GetPlayerData(guid);
    if (guid.empty() || guid.size() > 64 || guid == NetworkSender::SERVER_GUID || (known && known->IsAI)) {
        D::NetWarning("Invalid player identifier! Disconnecting " + event.PlayerGuid);
        return NetworkSender::UnregisterAndDisconnectConnection(event.PlayerGuid);
    }
    const ConnectionPtr current = NetworkSender::GetConnectionForGuid(guid);
    const bool isOwner = IsOwner(*event.Message, *phone);
    if (current && current->IsConnected() && current->address != phone->address && !isOwner) {
        D::NetWarning("Another phone with this player identifier is still connected, so the new one has to wait: " + guid);
        m_Claims[guid] = event;
        return;
    }
    if (event.PlayerGuid != guid && HasPlayer(event.PlayerGuid)) // until now, this connection belonged to another player
        RemovePlayer(event.PlayerGuid);
    NetworkSender::ChangeConnectionGuid(event.PlayerGuid, guid);
    if (known && !known->IsDisconnected()) {
        D::NetWarning("Player with same guid trying to connect: " + guid);
        RemovePlayer(guid);
    }

    if (!MayJoin(guid))
        return NetworkSender::UnregisterAndDisconnectConnection(guid);
    SendAnalytics("DeviceJoin", guid);
    m_Owners.try_emplace(guid, Random::NewGuid(), phone->address);
    m_NewConnections.erase(phone);
    ConnectPlayer(guid, event.Message->ClientBuildNumber);
    RefreshVersionIndicator();
}

// All phones know all identifiers, so an identifier proves nothing. Its first owner is recognised by the address, or by a secret that only
// this phone was given.
bool MyNetworkManager::IsOwner(const PlayerIntroductionMessage& introduction, const Connection& phone)
{
    const auto found = m_Owners.find(introduction.Guid);
    if (found == m_Owners.end())
        return true;
    Owner& owner = found->second;
    if (introduction.Secret == owner.Secret)
        owner.Address = phone.address;
    return owner.Address == phone.address;
}

bool MyNetworkManager::MayJoin(const std::string& guid) const
{
    if (GetPlayers(true, false).size() >= MAX_PLAYERS) {
        D::NetLog("Server full! Disconnecting " + guid);
        return false;
    }
    const std::vector<Ref<PlayerData>> players = GetIngamePlayers();
    const bool isBack = std::any_of(players.begin(), players.end(), [&](const Ref<PlayerData>& player) { return player->Guid == guid; });
    if (isBack || (m_SignInPlayersEnabled && players.size() < MAX_PLAYERS))
        return true;
    D::NetLog("No new players allowed! Disconnecting " + guid);
    return false;
}

void MyNetworkManager::ConnectPlayer(const std::string& guid, int buildNumber)
{
    object->GetOrAdd<QZ5SupportPowerTicker>()->SetEnabled(true);
    Ref<PlayerData> player = GetPlayerData(guid);
    const bool isNew = !player, comesBack = player && player->IsDisconnected();
    D::NetLog(Format("ConnectPlayer - guid: {0}, Disconnected?: {1}, New?: {2}", guid, comesBack, isNew));
    if (isNew)
        player = AddRecord(guid);
    player->BuildNumber = buildNumber;
    player->SetIsDisconnected(false);
    player->BackgroundDisconnectTimestamp = -1;
    ClaimAvatarId(guid);

    if (isNew || comesBack) {
        PrintToTerminal(player->PlayerName() + " has joined");
        SendInfoAboutPlayerToPlayer(guid, guid, comesBack, true);
        ExchangeInfoWithOthers(guid);
    }
    AddPlayerState(guid);
    AddPlayerData(guid);
    GubboNetworking::Instance()->ClientStatesManager()->SendFullState(guid);
    if (const int stars = std::exchange(m_Owners.at(guid).StarsOwed, 0))
        GubboNetworking::Instance()->SendStarsGained(guid, stars);
}

void MyNetworkManager::OweStars(const std::string& guid, int stars)
{
    if (const auto owner = m_Owners.find(guid); owner != m_Owners.end())
        owner->second.StarsOwed += stars;
}

void MyNetworkManager::AddPlayerState(const std::string& guid)
{
    const Ref<ServersideClientStateManager> states = GubboNetworking::Instance()->ClientStatesManager();
    if (!states->HasState(guid))
        states->AddState(guid, Shared<GubboClientState>::Make());
}

void MyNetworkManager::AddPlayerData(const std::string& guid)
{
    D::NetLog("AddPlayerData - guid: " + guid);
    SendInfoAboutPlayerToPlayer(guid, guid, true);
    ExchangeInfoWithOthers(guid);
    OnPlayerAdded(guid);
}

// Sends this player's data to everybody, and everybody's data to this player.
void MyNetworkManager::ExchangeInfoWithOthers(const std::string& guid)
{
    std::vector<Ref<PlayerData>> others = GetPlayers(true, true);
    std::erase_if(others, [&](const Ref<PlayerData>& player) { return player->Guid == guid; });
    for (const Ref<PlayerData>& other : others)
        SendInfoAboutPlayerToPlayer(guid, other->Guid, false);
    for (const Ref<PlayerData>& other : others)
        SendInfoAboutPlayerToPlayer(other->Guid, guid, false);
}

void MyNetworkManager::SendInfoAboutPlayerToPlayer(const std::string& guid, const std::string& toGuid, bool includePhoto, bool reinitPlayer)
{
    const Ref<PlayerData> player = GetPlayerData(guid);
    const auto message = Shared<PlayerDataMessage>::Make();
    message->PlayerGuid = guid;
    message->AvatarId = player->AvatarId();
    message->ReinitPlayer = reinitPlayer;
    message->ServerSessionId = RididiPluginConfigurer::SessionID();
    message->LangCode = BriLoc::Instance().CurrentLangCode();
    const auto owner = m_Owners.find(toGuid);
    const ConnectionPtr phone = NetworkSender::GetConnectionForGuid(toGuid);
    const bool isTheirs = guid == toGuid && owner != m_Owners.end() && phone && owner->second.Address == phone->address;
    if (reinitPlayer && isTheirs)
        message->Secret = owner->second.Secret;
    if (includePhoto && isTheirs) {
        message->PhotoData = player->PhotoData();
        NetworkWriter size;
        message->Serialize(size);
        if (size.Data().size() > Link::LargestFrame - Link::HeaderSize) // too large: send the message without the photo
            message->PhotoData.clear();
    }
    NetworkSender::SendMessageToClient(NETWORK_LEVEL_ID, message, toGuid, Channel::Reliable);
}
