#include "ServerPlayerManager.h"
#include "engine/animation/Controller.h"
#include "engine/data/Bones.h"
#include "game/camera/CameraControllers.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/foundation/Extensions.h"
#include "game/framework/level/GameRules.h"
#include "game/level/spawns/SpawnManager.h"
#include "game/session/FlowManager.h"

REGISTER(ServerPlayerManager)
REGISTER(ServerTeamPlayerManager)

void ServerPlayerManager::OnCreate()
{
    ServerPlayerManagerBase::OnCreate();
    BREvents::AddListener(this, &ServerPlayerManager::OnButtonDownMessage);
    BREvents::AddListener(this, &ServerPlayerManager::OnButtonUpMessage);
    BREvents::AddListener(this, &ServerPlayerManager::OnPropsChanged);
    if (const Ref<FlowManager> flow = FlowManager::Instance()) {
        const MiniGame game = flow->GetActiveGame();
        SetClientCurrentGameMechanicAll(game.coreMechanic, game.TapButton);
    }
}

// The button

void ServerPlayerManager::AddListenerForButtonDown(const std::string& guid, ButtonDown handler)
{
    if (IsPlayerIdValid(guid))
        m_OnPlayerButtonDownEvent[guid].Add(std::move(handler));
}
void ServerPlayerManager::AddListenerForButtonUp(const std::string& guid, ButtonUp handler)
{
    if (IsPlayerIdValid(guid))
        m_OnPlayerButtonEvent[guid].Add(std::move(handler));
}

void ServerPlayerManager::RemoveListenerForButtonDown(const std::string& guid, const ButtonDown& handler)
{
    if (const auto found = m_OnPlayerButtonDownEvent.find(guid); found != m_OnPlayerButtonDownEvent.end())
        found->second.Remove(handler);
}
void ServerPlayerManager::RemoveListenerForButtonUp(const std::string& guid, const ButtonUp& handler)
{
    if (const auto found = m_OnPlayerButtonEvent.find(guid); found != m_OnPlayerButtonEvent.end())
        found->second.Remove(handler);
}

void ServerPlayerManager::SetPlayerButtonDown(const std::string& guid, uint8_t buttonId)
{
    if (IsPlayerIdValid(guid))
        m_OnPlayerButtonDownEvent[guid](buttonId);
}
void ServerPlayerManager::SetPlayerButtonUp(const std::string& guid, float duration, uint8_t buttonId)
{
    if (IsPlayerIdValid(guid))
        m_OnPlayerButtonEvent[guid](duration, buttonId);
}

void ServerPlayerManager::OnButtonDownMessage(const GubboButtonDownMessageEvent& event)
{
    SetPlayerButtonDown(event.PlayerGuid, event.Message->ButtonId);
}
void ServerPlayerManager::OnButtonUpMessage(const GubboButtonUpMessageEvent& event)
{
    SetPlayerButtonUp(event.PlayerGuid, 0, event.Message->ButtonId);
}

void ServerPlayerManager::OnPropsChanged(const GubboPropsChangedEvent& event)
{
    // Take the props from the player data, which only holds valid ones: a phone can send any number.
    if (HasPlayer(event.PlayerGuid))
        GetPlayerFromGuid(event.PlayerGuid)->SetProps(GetDataForPlayer(event.PlayerGuid)->Props());
}

// The start

void ServerPlayerManager::OnPlayersCreated()
{
    if (const auto camera = sceneContext->CameraController())
        ForEach([&](ServerPlayer& player) { camera->AddPointOfInterest(&player.MovableRoot()->transform()); });
    if (m_PlayerAnimatorOverride)
        ForEach([&](ServerPlayer& player) { player.SetAnimationController(m_PlayerAnimatorOverride); });
}

void ServerPlayerManager::TriggerRididiIntroAnims(bool forceAssigned)
{
    if (forceAssigned)
        return ForEach([](ServerPlayer& player) { player.ShowAssignedIntro(); });
    std::vector<int> intros;
    for (int i = 1; i <= sceneContext->GameRules()->IntroAnimationsCount; ++i)
        intros.push_back(i);
    Shuffle(intros);
    for (size_t i = 0; i < Players().size() && !intros.empty(); ++i) // if there are too few, use them again
        Players()[i]->ShowIntro(intros[i % intros.size()]);
}

// Teams

void ServerTeamPlayerManager::OnPlayersCreated()
{
    ServerPlayerManager::OnPlayersCreated();
    std::vector<Ref<ServerPlayer>> players = Players();
    const Shared<MinigameConfig> config = sceneContext ? sceneContext->Config() : nullptr;
    const bool isPreset = std::any_of(players.begin(), players.end(),
                                      [](const Ref<ServerPlayer>& player) { return player->playerData->Team != EPlayerTeam::None; });
    if (isPreset) // the tutorial has formed the teams: keep them, so that friends stay together
        for (const Ref<ServerPlayer>& player : players) {
            SetPlayerTeam(player, player->playerData->Team);
            if (!config || !config->IsPractice())
                player->playerData->Team = EPlayerTeam::None;
        }
    else {
        Shuffle(players);
        for (size_t i = 0; i < players.size(); ++i)
            SetPlayerTeam(players[i], i % 2 == 0 ? EPlayerTeam::One : EPlayerTeam::Two);
    }
    if (!m_Shirts.empty())
        for (const Ref<ServerPlayer>& player : players)
            PutOnShirt(*player);
    BREvents::Raise(DistributedTeamEvent{.Players = Players()});
}

void ServerTeamPlayerManager::PutOnShirt(const ServerPlayer& player) const
{
    Instantiate(m_Shirts.at(player.Team == EPlayerTeam::One ? 0 : 1), player.AvatarView->object->InChildren<Bones>()->transform());
}

void ServerTeamPlayerManager::SetPlayerTeam(Ref<ServerPlayer> player, EPlayerTeam team)
{
    player->Team = team == EPlayerTeam::One ? EPlayerTeam::One : EPlayerTeam::Two;
    auto& mates = player->Team == EPlayerTeam::One ? m_TeamOnePlayers : m_TeamTwoPlayers;
    mates.push_back(player);
    player->IsMainTeamPlayer = mates.size() == 1;
    if (const auto config = sceneContext ? sceneContext->Config() : nullptr; config && config->IsTutorial())
        player->playerData->Team = player->Team;
}

std::vector<Ref<ServerPlayer>> ServerTeamPlayerManager::GetPlayersForTeam(EPlayerTeam team) const
{
    if (team == EPlayerTeam::One)
        return m_TeamOnePlayers;
    if (team == EPlayerTeam::Two)
        return m_TeamTwoPlayers;
    D::CoreWarning(Format("DEBUG : There are no players for team [{0}]", EnumName(team)));
    return {};
}

void ServerTeamPlayerManager::SpawnPlayerToPosition(const std::string& guid)
{
    const Ref<ServerPlayer> player = GetPlayerFromGuid(guid);
    const Ref<Transform> point = PlayerSpawnManager->GetNextSpawnPoint(player->Team == EPlayerTeam::One ? 0 : 1);
    if (!point)
        return D::CoreError("Cannot spawn player because there is no free spawn point");
    Place(*player, point->Position(), point->Rotation());
}
