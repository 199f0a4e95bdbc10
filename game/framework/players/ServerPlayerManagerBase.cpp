#include "ServerPlayerManagerBase.h"
#include "engine/data/Resources.h"
#include "game/characters/ApeDepthSorter.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/computer/BaseAI.h"
#include "game/level/spawns/SpawnManager.h"
#include "game/net/MyNetworkManager.h"
#include "game/session/FlowManager.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(ServerPlayerManagerBase)

void ServerPlayerManagerBase::OnCreate()
{
    m_ClientStatesManager = GubboNetworking::Instance()->ClientStatesManager();
    Inject(sceneContext, *object);
    object->Add<ApeDepthSorter>();
}

void ServerPlayerManagerBase::OnFirstFrame()
{
    if (m_InitialiseOnStart)
        Initialise();
}

void ServerPlayerManagerBase::OnDestroy()
{
    if (m_ClientStatesManager) {
        ToggleClientBongoTimeAll(false);
        ToggleClientCoconutOwnershipAll(false);
        SetClientSpecificGameParamAll(GubboClientState::NONE); // needed if the players leave a game before it ends
    }
    BRGameObject::OnDestroy();
    if (const auto network = MyNetworkManager::Instance()) {
        network->OnPlayerAdded.Remove(this, &ServerPlayerManagerBase::AddOrRestorePlayer);
        network->OnPlayerDisconnected.Remove(this, &ServerPlayerManagerBase::RemovePlayer);
    }
}

void ServerPlayerManagerBase::Initialise()
{
    const Ref<MyNetworkManager> network = MyNetworkManager::Instance();
    network->OnPlayerAdded.Add(this, &ServerPlayerManagerBase::AddOrRestorePlayer);
    network->OnPlayerDisconnected.Add(this, &ServerPlayerManagerBase::RemovePlayer);
    for (const Ref<ServerPlayer>& player : std::vector(m_OrderedPlayers))
        DestroyPlayer(player);

    std::vector<Ref<PlayerData>> players = network->GetIngamePlayers();
    if (!SupportsAI()) {
        D::CoreWarning("Not supporting AI, filtering players!");
        std::erase_if(players, [](const Ref<PlayerData>& player) { return player->IsAI; });
    }
    players = GetOrderedPlayerData(std::move(players));
    for (const Ref<PlayerData>& player : players)
        AddPlayer(player, false);

    if (PlayerSpawnManager) {
        PlayerSpawnManager->m_ShufflePoints = true;
        PlayerSpawnManager->Init(static_cast<int>(players.size()));
    }
    OnPlayersCreated();
    ResetPlayers();
    OnPlayersInitialized();
    BREvents::Raise(PlayersInitializedEvent{.Players = m_OrderedPlayers});
}

// Current players

std::vector<Ref<ServerPlayer>> ServerPlayerManagerBase::CurrentlyHumanPlayers() const
{
    std::vector<Ref<ServerPlayer>> humans = m_OrderedPlayers;
    std::erase_if(humans, [](const Ref<ServerPlayer>& player) { return player->playerData->IsControlledByAI(); });
    return humans;
}

Ref<ServerPlayer> ServerPlayerManagerBase::GetPlayerFromGuid(const std::string& guid) const
{
    return IsPlayerIdValid(guid) ? m_Players.at(guid) : nullptr;
}

static Ref<ServerPlayer> FindPlayer(const std::vector<Ref<ServerPlayer>>& players, int index)
{
    const auto found =
        std::find_if(players.begin(), players.end(), [=](const Ref<ServerPlayer>& player) { return player->PlayerID == index; });
    return found == players.end() ? nullptr : *found;
}

Ref<ServerPlayer> ServerPlayerManagerBase::GetPlayerFromIndex(int index) const
{
    return IsPlayerIdValid(index) ? FindPlayer(m_OrderedPlayers, index) : nullptr;
}

bool ServerPlayerManagerBase::IsPlayerIdValid(int index) const
{
    if (FindPlayer(m_OrderedPlayers, index))
        return true;
    D::CoreError("Invalid Player ID passed to ServerPlayerManager.");
    return false;
}

bool ServerPlayerManagerBase::IsPlayerIdValid(const std::string& guid) const
{
    if (HasPlayer(guid))
        return true;
    D::CoreError(Format("Invalid Player ID passed to ServerPlayerManager: {0} , Player count: {1}", guid, PlayerCount()));
    return false;
}

Ref<PlayerData> ServerPlayerManagerBase::GetDataForPlayer(const std::string& guid) const
{
    return MyNetworkManager::Instance()->GetPlayerData(guid, true);
}

void ServerPlayerManagerBase::ChangePlayerState(const std::string& guid, EnumValue state)
{
    if (const Ref<ServerPlayer> player = GetPlayerFromGuid(guid))
        player->ChangeState(state);
}

void ServerPlayerManagerBase::ChangeAllPlayerState(EnumValue state)
{
    ForEach([=](ServerPlayer& player) { player.ChangeState(state); });
}

// Joining

Ref<ServerPlayer> ServerPlayerManagerBase::CreatePlayer(Ref<PlayerData>)
{
    return Instantiate(*m_PlayerPrefab, transform())->Get<ServerPlayer>();
}

void ServerPlayerManagerBase::AddPlayer(Ref<PlayerData> data, bool setPosition)
{
    const std::string guid = data->Guid;
    D::CoreLog(Format("AddPlayer - Guid: {0}, setPosition: {1}", guid, setPosition));
    if (HasPlayer(guid))
        return;

    const Ref<ServerPlayer> player = CreatePlayer(data);
    player->playerData = data;
    int playerIndex = 0; // the first free index, as other players may have left
    while (FindPlayer(m_OrderedPlayers, playerIndex))
        ++playerIndex;
    m_Players[guid] = player;
    m_OrderedPlayers.push_back(player);
    data->SetPointsCount(0);
    if (PlayerSpawnManager)
        player->transform().SetPosition(DisplacementPositionForPlayer(playerIndex));
    InitializePlayer(player, playerIndex, data, m_ClientStatesManager->GetState<GubboClientState>(guid));

    std::vector<std::string> guids;
    for (const Ref<ServerPlayer>& other : m_OrderedPlayers)
        guids.push_back(other->Guid());
    m_ClientStatesManager->UpdateAllClients<GubboClientState>([&](GubboClientState& state) { state.OrderedPlayersGuids = guids; });

    if (setPosition)
        ResetPlayer(guid);
    OnPlayerAdded(player);
}

void ServerPlayerManagerBase::InitializePlayer(Ref<ServerPlayer> player, int playerIndex, Ref<PlayerData> data,
                                               Shared<GubboClientState> clientState)
{
    const Ref<UIServerGeneric> interface = sceneContext ? sceneContext->ServerUI() : nullptr;
    player->Initialize(playerIndex, data->Guid, interface ? interface->ScreenUICanvas() : nullptr, clientState);
}

void ServerPlayerManagerBase::AddOrRestorePlayer(const std::string& guid)
{
    const Ref<PlayerData> data = GetDataForPlayer(guid);
    D::CoreLog(Format("Calling add or restore! - guid: {0}, m_CanAddPlayers: {1}, HasPlayer?: {2}, isDisconnected: {3}, this: {4}", guid,
                      m_CanAddPlayers, HasPlayer(guid), data->IsDisconnected(), object->name),
               this);
    if (m_ClientStatesManager->HasState(guid)) {
        if (!data->IsAI)
            SetControlledByAI(guid, data->IsDisconnected());
        m_ClientStatesManager->SendFullState(guid);
        m_ClientStatesManager->SetServerPause(guid, BRTimeManager::Instance()->IsPaused());
    } else
        OnRestorePlayerState(guid);
    AddedOrRestoredPlayer(guid);
    if (!HasPlayer(guid) && m_CanAddPlayers)
        AddPlayer(guid);
}

void ServerPlayerManagerBase::OnRestorePlayerState(const std::string& guid)
{
    D::CoreLog(
        Format("OnRestorePlayerState - guid: {0}, SignInPlayersEnabled: {1}", guid, MyNetworkManager::Instance()->SignInPlayersEnabled()));
}

// Leaving

void ServerPlayerManagerBase::Forget(const Ref<ServerPlayer>& player)
{
    std::erase_if(m_Players, [&](const auto& entry) { return entry.second == player; });
    std::erase(m_OrderedPlayers, player);
    m_SavedSpawnPoints.erase(player);
}

void ServerPlayerManagerBase::DestroyPlayer(Ref<ServerPlayer> player)
{
    D::CoreLog("DestroyPlayer - guid: " + player->Guid());
    Forget(player);
    Destroy(*player->object);
}

void ServerPlayerManagerBase::RemovePlayer(const std::string& guid)
{
    if (!MyNetworkManager::Instance()->SignInPlayersEnabled()) // the player may come back: an AI takes over
        return SetControlledByAI(guid, true);
    if (!HasPlayer(guid))
        return;
    const Ref<ServerPlayer> player = m_Players.at(guid);
    RemovePlayerState(guid);
    DestroyPlayer(player);
    OnPlayerRemoved(player);
}

void ServerPlayerManagerBase::AddAIToPlayer(Ref<ServerPlayer> player)
{
    if (m_NPCPrefab && player->object->IsActive()) // a player who has finished a lesson is inactive
        Instantiate(*m_NPCPrefab, player->transform())->Get<BaseAI>()->Initialize(player);
}

// Whether an AI plays for missing players. In the tutorials of most mechanics, none does.
static bool PlaysForOthers(const Ref<SceneContext>& context)
{
    const Shared<MinigameConfig> config = context ? context->Config() : nullptr;
    return !config || !config->IsTutorial() || config->Minigame().coreMechanic == ECoreMechanic::TugNTug;
}

void ServerPlayerManagerBase::SetControlledByAI(const std::string& guid, bool useAI)
{
    const Ref<FlowManager> flow = FlowManager::Instance();
    D::CoreLog(Format("SetControlledByAI - guid: {0}, useAI: {1}, activeGame levelname: {2}, this.GetType().ToString(): {3}", guid, useAI,
                      flow ? flow->GetActiveGame().levelName : "", ClassName(*this)));
    if (!m_NPCPrefab)
        D::CoreLog("Can't set AI without prefab!"); // no AI takes over, but listeners must still learn that the phone is gone
    if (!HasPlayer(guid))
        return;

    const Ref<ServerPlayer> player = m_Players.at(guid);
    const std::string avatar = player->avatarInfo ? player->avatarInfo->name : "";
    const Ref<BaseAI> ai = player->AI;
    // The phone or AI that holds the button can no longer release it, and the ape would run on forever.
    if (useAI != static_cast<bool>(ai) && player->IsButtonPressed())
        player->OnPlayerButtonUpEventInternal(0, 0);
    if (useAI && !ai && m_NPCPrefab && PlaysForOthers(sceneContext)) {
        AddAIToPlayer(player);
        D::CoreLog("AI took over " + player->object->name + ", avatar: " + avatar);
    } else if (!useAI && ai) {
        Destroy(*ai->object);
        player->AI = nullptr;
        D::CoreLog("AI removed from " + player->object->name + ", avatar: " + avatar);
    }
    BREvents::Raise(PlayerAIToggledEvent{.Guid = guid, .Toggled = useAI});
}

// Positions

Vector3 ServerPlayerManagerBase::DisplacementPositionForPlayer(int playerIndex) const
{
    return {100.f * static_cast<float>(playerIndex) + 1000, -1000, 1000};
}

void ServerPlayerManagerBase::ResetPlayer(const std::string& guid)
{
    SpawnPlayerToPosition(guid);
    const Ref<ServerPlayer> player = m_Players.at(guid);
    player->OnPlayerSpawned();
    player->Reset();
}

void ServerPlayerManagerBase::ResetPlayers()
{
    if (PlayerSpawnManager)
        ForEach([this](ServerPlayer& player) { player.transform().SetPosition(DisplacementPositionForPlayer(player.PlayerID)); });
    ForEach([this](ServerPlayer& player) { ResetPlayer(player.Guid()); });
    UpdateAlivePlayers();
}

void ServerPlayerManagerBase::UpdateAlivePlayers()
{
    std::vector<std::string> alive;
    for (const Ref<ServerPlayer>& player : m_OrderedPlayers)
        if (player->IsAlive())
            alive.push_back(player->Guid());
    const SyncArray<std::string> guids(std::move(alive));
    ForEach([&](ServerPlayer& player) {
        if (player.ClientState)
            player.ClientState->AlivePlayerGUIDs = guids;
    });
}

void ServerPlayerManagerBase::Place(ServerPlayer& player, Vector3 position, Quaternion rotation)
{
    if (const Ref<RigidBody> body = player.cachedRigidbody())
        body->Stop();
    player.transform().SetPosition(position);
    player.transform().SetRotation(rotation);
    if (player.Puppet)
        player.Puppet->ReturnTo(*player.VisualsRoot());
}

// The next free spawn point. If none is free, any point: two players in one position are better than one outside the level.
static Ref<Transform> NextPoint(SpawnManager& spawns)
{
    if (const Ref<Transform> point = spawns.GetNextSpawnPoint())
        return point;
    D::CoreError("Cannot spawn player because there is no free spawn point");
    if (const auto line = dynamic_cast<SpawnInLine*>(&spawns)) {
        D::CoreLog("Picking a random spawn point for SpawnInLine!");
        return line->GetNextSpawnPointGuaranteed();
    }
    if (const auto children = dynamic_cast<SpawnToFreeChildPoint*>(&spawns)) {
        D::CoreLog("Picking a random spawn point for SpawnToFreeChildPoint!");
        return children->GetNextSpawnPointGuaranteed();
    }
    return nullptr;
}

void ServerPlayerManagerBase::SpawnPlayerToPosition(const std::string& guid)
{
    const Ref<ServerPlayer> player = m_Players.at(guid);
    if (!PlayerSpawnManager)
        return Place(*player, {}, Quaternion(1, 0, 0, 0));
    if (!player->SpawnToSamePlace) {
        if (const Ref<Transform> point = NextPoint(*PlayerSpawnManager))
            Place(*player, point->Position(), point->Rotation());
        return;
    }

    const Transform& spawns = PlayerSpawnManager->transform();
    if (!m_SavedSpawnPoints.contains(player)) {
        const int index = static_cast<int>(std::find(m_OrderedPlayers.begin(), m_OrderedPlayers.end(), player) - m_OrderedPlayers.begin());
        const Ref<Transform> point = PlayerSpawnManager->GetNextSpawnPoint(index);
        if (!point)
            return D::CoreError("Cannot spawn player because there is no free spawn point");
        m_SavedSpawnPoints[player] = {spawns.ToLocalPoint(point->Position()), point->Rotation()};
    }
    const SavedPlace& place = m_SavedSpawnPoints.at(player);
    Place(*player, spawns.ToWorldPoint(place.position), place.rotation);
}

void ServerPlayerManagerBase::SetClientCurrentGameMechanicAll(ECoreMechanic mechanic, bool showTapText)
{
    m_ClientStatesManager->SetAllCurrentMechanicParam(static_cast<uint8_t>(mechanic), showTapText);
}
