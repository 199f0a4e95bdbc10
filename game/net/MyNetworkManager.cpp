#include "MyNetworkManager.h"
#include "engine/net/PhonePage.h"
#include "engine/platform/Program.h"
#include "game/debug/DebugControls.h"
#include "game/foundation/D.h"
#include "game/platform/Analytics.h"
#include "game/session/FlowManager.h"
#include "game/session/PersistantLoadUI.h"
#include "game/session/TarvoxenSettings.h"
#include "NetworkTypeHandler.h"
#include "ServersideClientStateManager.h"

REGISTER(MyNetworkManager, BeginMockupClient)

static constexpr double timeToComeBack = 15; // seconds; a player who is away for longer has left

Ref<MyNetworkManager> MyNetworkManager::Instance()
{
    if (!m_Instance)
        m_Instance = Find<MyNetworkManager>();
    return m_Instance;
}

void MyNetworkManager::SendAnalytics(const std::string& event, const std::string& guid, Json::Map data)
{
    const Ref<FlowManager> flow = FlowManager::Instance();
    data.insert(data.begin(), {{"client_user_id", guid}, {"game_id", flow ? flow->GameId : ""}});
    AnalyticsHelper::SendEvent(event, std::move(data));
}

void MyNetworkManager::OnCreate()
{
    m_Instance = this;
    networkPort = Program::port;
}

void MyNetworkManager::OnFirstFrame()
{
    if (NetworkTypeHandler::IsServer())
        BeginServer(true);
    else if (!Program::hostAddress.empty())
        BeginClient(Program::hostAddress);
}

void MyNetworkManager::RegisterMessages()
{
    NetworkSender::UnregisterLevel(NETWORK_LEVEL_ID);
    NetworkSender::RegisterMessage<PlayerIntroductionMessage, PlayerIntroductionEvent>(NETWORK_LEVEL_ID);
    NetworkSender::RegisterMessage<PlayerDataMessage, PlayerDataEvent>(NETWORK_LEVEL_ID);
    BREvents::AddListener(this, &MyNetworkManager::PlayerIntroductionReceived);
    BREvents::AddListener(this, &MyNetworkManager::OnPlayerDataReceived);
    BREvents::AddListener(this, &MyNetworkManager::OnPlayerPropsChanged);
    BREvents::AddListener(this, &MyNetworkManager::OnClientBackgroundModeChanged);
    GubboNetworking::Instance()->ReregisterMessages();
}

// Players

Ref<PlayerData> MyNetworkManager::AddRecord(const std::string& guid)
{
    static int32_t joined = 0;
    const Ref<PlayerData> player = object->Add<PlayerData>();
    player->Guid = guid;
    player->AddedToServerTime = static_cast<float>(Time::game);
    player->JoinNumber = ++joined;
    return m_PlayerData[guid] = player;
}

Ref<PlayerData> MyNetworkManager::GetPlayerData(const std::string& guid, bool createIfNull)
{
    if (const auto found = m_PlayerData.find(guid); found != m_PlayerData.end())
        return found->second;
    if (!createIfNull)
        return nullptr;
    D::CoreLog("Creating player data for player: " + guid);
    return AddRecord(guid);
}

static std::vector<Ref<PlayerData>> InJoinOrder(std::vector<Ref<PlayerData>> players)
{
    std::sort(players.begin(), players.end(), [](const Ref<PlayerData>& a, const Ref<PlayerData>& b) {
        return std::pair(a->AddedToServerTime, a->JoinNumber) < std::pair(b->AddedToServerTime, b->JoinNumber);
    });
    return players;
}

std::vector<Ref<PlayerData>> MyNetworkManager::GetPlayers(bool includeAI, bool includeDisconnected) const
{
    std::vector<Ref<PlayerData>> players;
    for (const auto& [guid, player] : m_PlayerData)
        if ((includeAI || !player->IsAI) && (includeDisconnected || !player->IsDisconnected()))
            players.push_back(player);
    return InJoinOrder(std::move(players));
}

std::vector<Ref<PlayerData>> MyNetworkManager::GetIngamePlayers() const
{
    if (m_SignInPlayersEnabled)
        return GetPlayers(true, false);
    std::vector<Ref<PlayerData>> players = GetPlayers(true, true);
    std::erase_if(players, [](const Ref<PlayerData>& player) { return !player->InGame; });
    return players;
}

void MyNetworkManager::SetSignInPlayersEnabled(bool enabled)
{
    if (m_SignInPlayersEnabled && !enabled)
        for (const auto& [guid, player] : m_PlayerData)
            player->InGame = !player->IsDisconnected();
    m_SignInPlayersEnabled = enabled;
}

// A phone that was lost just before a game started can rejoin it. Until then, an AI player takes its place.
void MyNetworkManager::KeepPlacesOfLostPhones()
{
    std::vector<std::pair<std::string, FormerPlayer>> lost(m_FormerPlayers.begin(), m_FormerPlayers.end());
    m_FormerPlayers.clear();
    // Players who joined first take precedence over later visitors.
    std::ranges::sort(lost, {}, [](const auto& one) { return one.second.JoinNumber; });
    for (const auto& [guid, gone] : lost) {
        if (HasPlayer(guid) || Time::real - gone.Since > timeToComeBack || GetIngamePlayers().size() >= MAX_PLAYERS)
            continue;
        const Ref<PlayerData> player = AddRecord(guid);
        player->SetIsDisconnected(true);
        player->InGame = true;
        player->SetAvatarId(gone.AvatarId);
        ClaimAvatarId(guid); // another player may have this colour by now
        player->SetProps(gone.Props);
        player->HasAllData = !gone.Photo.empty() && player->CreatePlayerImage(gone.Photo);
        AddPlayerState(guid);
        OnPlayerAdded(guid);
    }
}

// The server

void MyNetworkManager::PrintToTerminal(const std::string& text)
{
    if (D::LoggingEnabled)
        return D::NetLog(text);
    Log::WriteToFile(LogKind::Log, text);
    std::fprintf(stderr, "%s\n", text.c_str());
}

void MyNetworkManager::PrintAddress() const
{
    PrintToTerminal(HasNetwork() ? "Phones join at " + CurrentIpAddress() : "There is no network: phones can join as soon as there is one");
}

void MyNetworkManager::BeginServer(bool loadScene)
{
    if (const auto overlay = PersistantLoadUI::Instance())
        overlay->Show(!TarvoxenSettings::DebugConfig()->SkipInitialization);
    RegisterMessages();
    BREvents::AddListener(this, &MyNetworkManager::OnSceneStartedLoading);
    BREvents::AddListener(this, &MyNetworkManager::OnScenePreLoaded);
    if (!StartServer()) // no phone could ever join
        return Program::Fail(
            Format("Cannot start the server: port {0}{1} is in use. Close the program that uses it, such as another television",
                   networkPort, bindAddress.empty() ? "" : " of " + bindAddress));
    if (pageAddress.empty() && PhonePage::Progress())
        PrintToTerminal("Phones can join in a few minutes: their web page is being built");
    else
        PrintAddress();
    StartRoutine(WatchAddress());
    if (loadScene)
        CallLater(1, [] {
            if (const auto flow = FlowManager::Instance())
                flow->LoadInitialLevel();
        });
}

// The Wi-Fi may connect after the game has started, and a router may assign a new address at any time.
Routine MyNetworkManager::WatchAddress()
{
    for (;; co_await RealSeconds(2))
        if (UpdateAddress()) {
            PrintAddress();
            BREvents::Raise(ServerIPConfigChanged{.IPAddress = CurrentIpAddress(), .WifiInfo = m_HotspotInfo});
        }
}

void MyNetworkManager::ShutdownServer()
{
    for (const Ref<PlayerData>& player : GetPlayers(true, true)) {
        const std::string guid = player->Guid;
        RemovePlayer(guid);
        NetworkSender::UnregisterAndDisconnectConnection(guid);
    }
    StopServer();
}

void MyNetworkManager::OnFrame()
{
    if (Time::real - m_LastConnectionCheckStartTimestamp < 3 && NetworkTypeHandler::IsClient())
        NetworkSender::CheckConnections();
    UpdateNewConnections();
}

void MyNetworkManager::OnServerDisconnect(ConnectionPtr connection)
{
    D::NetLog("Disconnected id: " + std::to_string(connection->id));
    m_NewConnections.erase(connection);
    const std::string guid = NetworkSender::GuidFromConnection(connection);
    const bool isCurrent = !guid.empty() && NetworkSender::GetConnectionForGuid(guid) == connection;
    NetworkSender::CleanupConnection(connection);
    if (guid.empty())
        D::NetWarning("Removing unregistered player with connection id " + std::to_string(connection->id));
    else if (isCurrent) // otherwise the same phone has already reconnected
    {
        SendAnalytics("DeviceLeave", guid);
        RemovePlayer(guid);
        if (connection->lastError == ConnectionError::Left)
            m_FormerPlayers.erase(guid);
        if (const auto claim = m_Claims.extract(guid))
            PlayerIntroductionReceived(claim.mapped());
    }
}

void MyNetworkManager::DisconnectClient(const std::string& guid)
{
    if (const ConnectionPtr connection = NetworkSender::GetConnectionForGuid(guid))
        connection->Disconnect();
}

bool MyNetworkManager::MaySend(const std::string& guid, int16_t type) const
{
    if (type == NetworkSender::GetMessageId(NETWORK_LEVEL_ID, 0))
        return true;
    const auto found = m_PlayerData.find(guid);
    return found != m_PlayerData.end() && found->second->IsCurrentlyHuman();
}

// Leaving

void MyNetworkManager::RemovePlayer(const std::string& guid)
{
    D::NetLog("Trying to remove player: " + guid);
    const Ref<PlayerData> player = GetPlayerData(guid);
    if (!player) {
        D::NetLog("No player data for identity " + guid); // it has never introduced itself
        return NetworkSender::UnregisterAndDisconnectConnection(guid);
    }
    D::NetLog("Removing player " + guid + " now!");
    if (player->IsCurrentlyHuman()) { // players who were lost earlier are already in m_FormerPlayers
        std::erase_if(m_FormerPlayers, [](const auto& one) { return Time::real - one.second.Since > timeToComeBack; });
        m_FormerPlayers[guid] = {Time::real, player->JoinNumber, player->AvatarId(), player->Props(), player->PhotoData()};
    }
    player->SetIsDisconnected(true);
    player->BackgroundDisconnectTimestamp = -1;
    OnPlayerDisconnected(guid);
    if (m_SignInPlayersEnabled) { // otherwise the player may return, and an AI player takes over meanwhile
        player->SetAvatarId(PlayerData::NO_AVATAR_ID);
        player->HasAllData = false;
        m_PlayerData.erase(guid);
        Destroy(player);
        GubboNetworking::Instance()->ClientStatesManager()->RemoveState(guid);
    }
    const std::vector<Ref<PlayerData>> players = GetIngamePlayers();
    object->GetOrAdd<QZ5SupportPowerTicker>()->SetEnabled(
        std::any_of(players.begin(), players.end(), [](const Ref<PlayerData>& other) { return !other->IsDisconnected(); }));
    RefreshVersionIndicator();
}

void MyNetworkManager::RemoveDisconnectedAndAIPlayers()
{
    for (const Ref<PlayerData>& player : GetPlayers(true, true)) {
        const std::string guid = player->Guid;
        D::NetLog("checking player: " + guid);
        if (player->IsDisconnected() || player->IsAI) {
            D::NetLog("removing player: " + guid);
            RemovePlayer(guid);
        }
    }
}

void MyNetworkManager::RefreshVersionIndicator()
{
    const std::vector<Ref<PlayerData>> players = GetIngamePlayers();
    if (const auto display = DebugControls::Instance())
        display->SetAllPlayersHaveCorrectVersion(std::all_of(players.begin(), players.end(), [](const Ref<PlayerData>& player) {
            return player->BuildNumber == RididiEnvironment::BuildNumber();
        }));
}

// A player keeps its colour unless a connected player has it.
void MyNetworkManager::ClaimAvatarId(const std::string& guid)
{
    std::set<int32_t> taken, held;
    for (const auto& [otherGuid, other] : m_PlayerData)
        if (otherGuid != guid && other->AvatarId() != PlayerData::NO_AVATAR_ID)
            (other->IsDisconnected() ? held : taken).insert(other->AvatarId());

    const Ref<PlayerData> player = m_PlayerData.at(guid);
    int32_t claimed = player->AvatarId();
    const bool isTaken = taken.contains(claimed) || (player->IsDisconnected() && held.contains(claimed));
    if (claimed == PlayerData::NO_AVATAR_ID || isTaken) {
        std::vector<int32_t> free;
        for (const Ref<AvatarInfo>& avatar : AvatarDistributor::Instance()->Avatars())
            // Disconnected players keep their colour while an AI player replaces them.
            if (!taken.contains(avatar->AvatarID) && !held.contains(avatar->AvatarID))
                free.push_back(avatar->AvatarID);
        if (free.empty())
            free.assign(held.begin(), held.end());
        claimed = free.empty() ? PlayerData::NO_AVATAR_ID : free[Random::game.Range(0, static_cast<int>(free.size()))];
    }
    for (const auto& [otherGuid, other] : m_PlayerData)
        if (other->AvatarId() == claimed)
            other->SetAvatarId(PlayerData::NO_AVATAR_ID);
    player->SetAvatarId(claimed);
}

// AI players

void MyNetworkManager::AddAIPlayer()
{
    if (GetIngamePlayers().size() >= MAX_PLAYERS)
        return D::NetError("Cannot add AI player (max players or not allowed)");
    const Ref<PlayerData> player = AddRecord(Random::NewGuid());
    player->IsAI = true;
    player->BuildNumber = RididiEnvironment::BuildNumber();
    player->SetProps({EAvatarPropId::HEAD_OBJECT_TV});
    player->InGame = !m_SignInPlayersEnabled;
    ClaimAvatarId(player->Guid);
    player->SetAvatarPhoto(player->Avatar()->DefaultPhoto);
    D::NetLog("Adding AI player " + player->Guid + " as " + player->PlayerName());
    player->HasAllData = true;
    AddPlayerState(player->Guid);
    OnPlayerAdded(player->Guid);
}

void MyNetworkManager::RemoveAIPlayer()
{
    std::vector<Ref<PlayerData>> players = GetPlayers(true, false);
    std::erase_if(players, [](const Ref<PlayerData>& player) { return !player->IsAI; });
    if (!players.empty())
        RemovePlayer(std::string(players.back()->Guid));
}

// Messages from phones

void MyNetworkManager::OnClientBackgroundModeChanged(const ClientBackgroundModeChangedEvent& event)
{
    D::NetLogFormat("Background mode changed for player {0} to {1}", event.PlayerGuid, event.Message->InBackground);
    if (const Ref<PlayerData> player = GetPlayerData(event.PlayerGuid))
        player->BackgroundDisconnectTimestamp =
            event.Message->InBackground ? static_cast<float>(Time::real) + m_BackgroundDisconnectionDelay : -1;
}

void MyNetworkManager::OnPlayerPropsChanged(const GubboPropsChangedEvent& event)
{
    std::vector<EAvatarPropId> props;
    for (int32_t number : event.Message->PropIds)
        if (const auto prop = static_cast<EAvatarPropId>(number);
            prop != EAvatarPropId::NONE && !EnumName(prop).empty() && !Contains(props, prop))
            props.push_back(prop);
    Json::List names;
    for (EAvatarPropId prop : props)
        names.push_back(std::string(EnumName(prop)));
    GetPlayerData(event.PlayerGuid, true)->SetProps(std::move(props));
    SendAnalytics("Avatar", event.PlayerGuid, {{"props", std::move(names)}});
}

void MyNetworkManager::PhotoChangedForPlayer(const std::string& guid, const std::vector<uint8_t>& photoData)
{
    D::CoreLog("Acquired photo data for player: " + guid + " data length: " + std::to_string(photoData.size()));
    if (photoData.empty() || !GetPlayerData(guid, true)->CreatePlayerImage(photoData))
        return;
    Program::hasPlayers = true;
    SendInfoAboutPlayerToPlayer(guid, guid, false);
    ExchangeInfoWithOthers(guid);
}
