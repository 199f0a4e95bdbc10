#include "WrapPlayerManager.h"
#include "engine/physics/Joints.h"
#include "game/audio/AudioHelper.h"
#include "game/characters/ApeDepthSorter.h"
#include "game/level/spawns/SpawnManager.h"
#include "game/net/MyNetworkManager.h"
#include "game/session/FlowManager.h"
#include "game/ui/shared/Followers.h"
#include "game/ui/shared/ServerControlUI.h"
#include "WrapGameState.h"
#include "WrapPlayer.h"
#include "WrapServerUI.h"

REGISTER(WrapPlayerManager)

void WrapPlayerManager::OnCreate()
{
    InLevel::OnCreate();
    object->Get<ApeDepthSorter>()->SetEnabled(false); // each player has a seat, and all have the same size
    BREvents::AddListener(this, &WrapPlayerManager::OnPhotoTaken);
    BREvents::AddListener(this, &WrapPlayerManager::OnAvatarData);
    m_CanAddAI = FlowManager::Instance()->AwaitingCelebration.CanAddAI();
    UpdateJoinMessages();
}

bool WrapPlayerManager::IsWaitingForPlayers() const
{
    const Ref<WrapGameState> game = wrapSceneContext->SpecificGameState();
    return game && game->IsInState(WrapGameState::EWrapGameState::WAITING_FOR_PLAYERS);
}

// Who is ready

bool WrapPlayerManager::AreAllPlayerDone() const
{
    return std::none_of(Players().begin(), Players().end(), [](const Ref<ServerPlayer>& player) {
        return player->playerData->IsCurrentlyHuman() && !player->playerData->HasAllData;
    });
}

bool WrapPlayerManager::CanShowRemoteUI() const
{
    const auto phones = ClientStatesManager()->GetAllStates<GubboClientState>();
    return std::any_of(phones.begin(), phones.end(), [](const auto& phone) {
        return phone.second->UIState.Value() != EnumValue(GubboClientState::EClientUIState::TAKE_PHOTO);
    });
}

void WrapPlayerManager::ShowControlUIIfNotEmpty()
{
    wrapSceneContext->SpecificServerUI()->UpdateTitleUI(true);
    if (const auto menu = ServerControlUI::Instance(); menu && menu->IsVisible())
        menu->RefreshPlayersAndSetState();
}

// Seats

void WrapPlayerManager::UpdateJoinMessages()
{
    const bool isInviting = IsWaitingForPlayers() && PlayerCount() > 0;
    bool isPlaceFree = false;
    for (size_t seat = 0; seat < m_JoinMessages.size(); ++seat) {
        const bool isTaken = std::any_of(m_PlayerToSpawnIndex.begin(), m_PlayerToSpawnIndex.end(),
                                         [=](const auto& taken) { return taken.second == static_cast<int>(seat); });
        m_JoinMessages[seat]->SetActive(isInviting && !isTaken);
        isPlaceFree |= !isTaken;
    }
    if (const auto picture = wrapSceneContext->SpecificServerUI())
        picture->SetInvitationVisible(isInviting && isPlaceFree);
}

void WrapPlayerManager::SpawnPlayerToPosition(const std::string& guid)
{
    const auto seats = PlayerSpawnManager.As<SpawnToChildPointWithOccupiedPositions>();
    if (!m_PlayerToSpawnIndex.contains(guid))
        m_PlayerToSpawnIndex[guid] = seats->GetNextSpawnPointIndex(true);
    UpdateJoinMessages();
    const Ref<Transform> seat = seats->GetSpawnPoint(m_PlayerToSpawnIndex.at(guid));
    const Ref<ServerPlayer> player = GetPlayerFromGuid(guid);
    Place(*player, seat->Position(), seat->Rotation());
    if (const auto joint = player->object->Get<Joint>()) // the player rocks together with the seat
        joint->Connect(seat->object->Get<RigidBody>());
}

// Joining

void WrapPlayerManager::AddPlayer(const std::string& guid)
{
    const Ref<WrapGameState> game = wrapSceneContext->SpecificGameState();
    if (game->IsInState(WrapGameState::EWrapGameState::LOADING_SESSION) && game->ShouldHideAddedPlayers() && GetDataForPlayer(guid)->IsAI)
        return D::GameLog("Not adding AI to the wrap player manager");
    ServerPlayerManager::AddPlayer(guid);
    wrapSceneContext->SpecificServerUI()->UpdateTitleUI(true);
    if (IsWaitingForPlayers() && GetDataForPlayer(guid)->IsCurrentlyHuman())
        AudioHelper::PlayAudio(AudioList::Sounds::WRAP_HYPE_BOB_WELCOME);
}

Ref<ServerPlayer> WrapPlayerManager::CreatePlayer(Ref<PlayerData> data)
{
    const auto pooled = m_PlayersPool.find(data->AvatarId());
    if (pooled == m_PlayersPool.end())
        return ServerPlayerManager::CreatePlayer(data);
    D::GameLog("Getting player from pool: " + std::to_string(data->AvatarId()));
    const Ref<ServerPlayer> player = pooled->second;
    m_PlayersPool.erase(pooled);
    player->playerData = data;
    player->object->name = PlayerPrefab()->name;
    player->object->SetActive(true);
    player->ResetAllAnimationTriggers();
    return player;
}

void WrapPlayerManager::InitializePlayer(Ref<ServerPlayer> player, int playerIndex, Ref<PlayerData> data,
                                         Shared<GubboClientState> clientState)
{
    ServerPlayerManager::InitializePlayer(player, playerIndex, data, clientState);
    SetupAvatarWidget(*player);
}

// Photos

void WrapPlayerManager::SetupAvatarWidget(ServerPlayer& player)
{
    const Ref<UIFollower> follower = player.AvatarWidget->object->Get<UIFollower>();
    follower->GameObjectToFollow = player.object;
    follower->Offset = WidgetOffset;
    player.AvatarWidget->SetPlayer(player.playerData);
    player.AvatarWidget->object->SetActive(true);
    player.AvatarWidget->SetShowPhoto(true);
}

void WrapPlayerManager::AcceptPhoto(ServerPlayer& player, const std::vector<uint8_t>& photo, bool showsName)
{
    player.playerData->HasAllData = true;
    player.AvatarWidget->AnimalMode = PlayerAvatarWidget::AnimalDisplayMode::Hidden;
    player.AvatarWidget->ShowName = showsName;
    player.AvatarWidget->SetShowPhoto(true);
    player.AvatarWidget->SetMode(PlayerAvatarWidget::DisplayMode::None);
    player.AvatarWidget->object->SetActive(true);
    MyNetworkManager::Instance()->PhotoChangedForPlayer(player.Guid(), photo);
}

void WrapPlayerManager::OnPhotoTaken(const PhotoTakenEvent& event)
{
    if (!HasPlayer(event.PlayerGuid))
        return;
    ServerPlayer& player = *GetPlayerFromGuid(event.PlayerGuid);
    AcceptPhoto(player, event.Message->PhotoData, false);
    player.ClientState->UIState = UIClientStates::LOOK_AT_TV;
    if (IsWaitingForPlayers())
        ShowControlUIIfNotEmpty();
    SetupAvatarWidget(player);
    BREvents::Raise(WrapPlayerDataPhotoUpdate());
}

void WrapPlayerManager::OnAvatarData(const AvatarDataEvent& event)
{
    if (!HasPlayer(event.PlayerGuid))
        return;
    ServerPlayer& player = *GetPlayerFromGuid(event.PlayerGuid);
    AcceptPhoto(player, event.Message->PhotoData, true);
    player.ChangeState(WrapPlayer::EPlayerState::IDLE);
}

// Leaving

void WrapPlayerManager::RemovePlayer(const std::string& guid)
{
    if (!HasPlayer(guid))
        return D::NetWarning("Can't remove nonexisting player " + guid);
    const bool leavesForGood = MyNetworkManager::Instance()->SignInPlayersEnabled();
    const Ref<ServerPlayer> player = GetPlayerFromGuid(guid);
    const bool isComputer = player->playerData && player->playerData->IsAI;
    if (leavesForGood)
        player->PlayDespawnEffect();
    ServerPlayerManager::RemovePlayer(guid);
    if (leavesForGood) {
        if (const auto seat = m_PlayerToSpawnIndex.find(guid); seat != m_PlayerToSpawnIndex.end()) {
            PlayerSpawnManager.As<SpawnToChildPointWithOccupiedPositions>()->FreeSpawnPoint(seat->second);
            m_PlayerToSpawnIndex.erase(seat);
        }
        UpdateJoinMessages();
        if (!isComputer)
            wrapSceneContext->SpecificServerUI()->UpdateTitleUI(true);
    }
    OnWrapPlayerRemoved();
}

void WrapPlayerManager::DestroyPlayer(Ref<ServerPlayer> player)
{
    D::CoreLog("DestroyPlayer - guid: " + player->Guid());
    const int32_t avatar = player->playerData->AvatarId();
    Forget(player);
    player->ChangeState(WrapPlayer::EPlayerState::RECYCLABLE);
    m_PlayersPool[avatar] = player;
}
