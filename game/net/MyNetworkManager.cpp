#include "MyNetworkManager.h"
#include "engine/net/PhonePage.h"
#include "engine/platform/Program.h"
#include "game/debug/DebugControls.h"
#include "game/foundation/D.h"
#include "game/loc/BriLoc.h"
#include "game/platform/Analytics.h"
#include "game/session/FlowManager.h"
#include "game/session/PersistantLoadUI.h"
#include "game/session/RididiPluginConfigurer.h"
#include "game/session/TarvoxenSettings.h"
#include "NetworkTypeHandler.h"
#include "ServersideClientStateManager.h"

REGISTER(MyNetworkManager)

static constexpr double timeToIntroduce = 10; // seconds, or strangers would fill the places
static constexpr double timeToComeBack = 15;  // seconds; whoever is away for longer has left

Ref<MyNetworkManager> MyNetworkManager::Instance()
{
    if (!m_Instance)
        m_Instance = Find<MyNetworkManager>();
    return m_Instance;
}

static void Report(const std::string& event, const std::string& guid, Json::Map data = {})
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

// A phone that was lost just before the others began comes back into their game: until then the computer plays for it.
void MyNetworkManager::KeepPlacesOfLostPhones()
{
    for (const auto& [guid, gone] : std::exchange(m_Gone, {})) {
        if (HasPlayer(guid) || Time::real - gone.Since > timeToComeBack || GetIngamePlayers().size() >= MAX_PLAYERS)
            continue;
        const Ref<PlayerData> player = AddRecord(guid);
        player->SetIsDisconnected(true);
        player->InGame = true;
        player->SetAvatarId(gone.AvatarId);
        ClaimAvatarId(guid); // somebody else may have it by now
        player->SetProps(gone.Props);
        player->HasAllData = player->CreatePlayerImage(gone.Photo);
        AddPlayerState(guid);
        OnPlayerAdded(guid);
    }
}

// The server

// To whoever started the game in a terminal. Developers have it in their log.
static void Tell(const std::string& text)
{
    if (D::LoggingEnabled)
        return;
    Log::Note(LogKind::Log, text);
    std::fprintf(stderr, "%s\n", text.c_str());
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
            Format("Cannot start the server: port {0}{1} is taken", networkPort, bindAddress.empty() ? "" : " of " + bindAddress));
    if (pageAddress.empty() && PhonePage::Progress())
        Tell("Phones can join in a few minutes: their page is being made");
    else
        Tell("Phones join at " + CurrentIpAddress());
    StartRoutine(FollowNetwork());
    if (loadScene)
        CallLater(1, [] {
            if (const auto flow = FlowManager::Instance())
                flow->LoadInitialLevel();
        });
}

// The Wi-Fi may come up after the game, and a router may give out another address in the middle of an evening.
Routine MyNetworkManager::FollowNetwork()
{
    for (;; co_await RealSeconds(2))
        if (FollowAddress()) {
            Tell("Phones now join at " + CurrentIpAddress());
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
    for (const auto& [connection, end] : std::map(m_Newcomers))
        if (Time::real > end) {
            const std::string guid = NetworkSender::GuidFromConnection(connection);
            const auto claim = std::ranges::find_if(m_Claims, [&](const auto& one) { return one.second.PlayerGuid == guid; });
            if (claim != m_Claims.end()) { // a copied phone, as the other one still speaks: it is somebody new
                const PlayerIntroductionEvent event = m_Claims.extract(claim).mapped();
                event.Message->Guid = guid;
                m_Newcomers.erase(connection);
                PlayerIntroductionReceived(event);
                continue;
            }
            D::NetWarning("A connection that does not introduce itself is closed: " + connection->address);
            connection->Disconnect();
            m_Newcomers.erase(connection);
        }
    if (m_SignInPlayersEnabled)
        for (const PlayerIntroductionEvent& event : std::exchange(m_EarlyPhones, {}))
            PlayerIntroductionReceived(event);
}

void MyNetworkManager::OnServerConnect(ConnectionPtr connection)
{
    D::NetLog("On server connect.");
    m_Newcomers[connection] = Time::real + timeToIntroduce;
    NetworkSender::RegisterConnection(connection, Random::NewGuid());
}

void MyNetworkManager::OnServerDisconnect(ConnectionPtr connection)
{
    D::NetLog("Disconnected id: " + std::to_string(connection->id));
    m_Newcomers.erase(connection);
    const std::string guid = NetworkSender::GuidFromConnection(connection);
    const bool isCurrent = !guid.empty() && NetworkSender::GetConnectionForGuid(guid) == connection;
    NetworkSender::CleanupConnection(connection);
    if (guid.empty())
        D::NetWarning("Removing unregistered player with connection id " + std::to_string(connection->id));
    else if (isCurrent) // else the same phone is back already
    {
        Report("DeviceLeave", guid);
        RemovePlayer(guid);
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

// Joining

void MyNetworkManager::PlayerIntroductionReceived(const PlayerIntroductionEvent& event)
{
    const std::string& guid = event.Message->Guid;
    D::NetLog(Format("PlayerIntroductionReceived - playerGuid: {0}, SignInPlayersEnabled: {1}, BuildNumber: {2}, ServerBuildNumber: {3}",
                     event.PlayerGuid, m_SignInPlayersEnabled, event.Message->ClientBuildNumber, RididiEnvironment::BuildNumber()));

    const ConnectionPtr phone = NetworkSender::GetConnectionForGuid(event.PlayerGuid);
    if (!phone) // it has gone meanwhile
        return;
    if (const auto cover = PersistantLoadUI::Instance(); cover && cover->object->IsActive() && !m_SignInPlayersEnabled) {
        m_Newcomers.erase(phone);
        return m_EarlyPhones.push_back(event);
    }
    if (event.PlayerGuid == guid && HasPlayer(guid)) // it is somebody already, and everybody has been told
        return;
    const Ref<PlayerData> known = GetPlayerData(guid);
    if (guid.empty() || guid.size() > 64 || guid == NetworkSender::SERVER_GUID || (known && known->IsAI)) {
        D::NetWarning("Nobody can be called that! Disconnecting " + event.PlayerGuid);
        return NetworkSender::UnregisterAndDisconnectConnection(event.PlayerGuid);
    }
    const ConnectionPtr current = NetworkSender::GetConnectionForGuid(guid);
    const bool isOwner = IsOwner(*event.Message, *phone);
    if (current && current->IsConnected() && current->address != phone->address && !isOwner) {
        D::NetWarning("Another phone is called that, and still speaks: " + guid);
        m_Claims[guid] = event;
        return;
    }
    if (event.PlayerGuid != guid && HasPlayer(event.PlayerGuid)) // it was somebody else until now
        RemovePlayer(event.PlayerGuid);
    NetworkSender::ChangeConnectionGuid(event.PlayerGuid, guid);
    if (known && !known->IsDisconnected()) {
        D::NetWarning("Player with same guid trying to connect: " + guid);
        RemovePlayer(guid);
    }

    if (!MayJoin(guid))
        return NetworkSender::UnregisterAndDisconnectConnection(guid);
    Report("DeviceJoin", guid);
    m_Owners.try_emplace(guid, Random::NewGuid(), phone->address);
    m_Newcomers.erase(phone);
    ConnectPlayer(guid, event.Message->ClientBuildNumber);
    RefreshVersionIndicator();
}

// Every phone learns all identifiers, so they are no proof: whoever came first with one is known by its address, or by a secret that only
// this phone was told.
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
        Tell(player->PlayerName() + " has joined");
        SendInfoAboutPlayerToPlayer(guid, guid, comesBack, true);
        ExchangeInfoWithOthers(guid);
    }
    AddPlayerState(guid);
    AddPlayerData(guid);
    GubboNetworking::Instance()->ClientStatesManager()->SendFullState(guid);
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

// This player to everybody, and everybody to this player.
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
        if (size.Data().size() > Link::LargestFrame - Link::HeaderSize) // better without the photo than not at all
            message->PhotoData.clear();
    }
    NetworkSender::SendMessageToClient(NETWORK_LEVEL_ID, message, toGuid, Channel::Reliable);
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
    player->SetIsDisconnected(true);
    player->BackgroundDisconnectTimestamp = -1;
    OnPlayerDisconnected(guid);
    if (m_SignInPlayersEnabled) { // else the player may come back, and a computer player takes over meanwhile
        std::erase_if(m_Gone, [](const auto& one) { return Time::real - one.second.Since > timeToComeBack; });
        if (!player->IsAI)
            m_Gone[guid] = {Time::real, player->AvatarId(), player->Props(), player->PhotoData()};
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

// A player keeps its colour unless somebody who is connected has it.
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
            if (!taken.contains(avatar->AvatarID) && !held.contains(avatar->AvatarID)) // whoever has lost its phone plays on in its colour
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

// Computer players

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

// What phones tell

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
    Report("Avatar", event.PlayerGuid, {{"props", std::move(names)}});
}

void MyNetworkManager::PhotoChangedForPlayer(const std::string& guid, const std::vector<uint8_t>& photoData)
{
    D::CoreLog("Acquired photo data for player: " + guid + " data length: " + std::to_string(photoData.size()));
    if (photoData.empty() || !GetPlayerData(guid, true)->CreatePlayerImage(photoData))
        return;
    SendInfoAboutPlayerToPlayer(guid, guid, false);
    ExchangeInfoWithOthers(guid);
}
