#include "TutorialGameState.h"
#include "engine/data/Resources.h"
#include "game/camera/CameraEffectsController.h"
#include "game/foundation/BRTimeManager.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/level/items/Items.h"
#include "game/level/spawns/SpawnManager.h"
#include "game/session/FlowManager.h"
#include "game/session/ServerPrefs.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(TutorialGameStateBase)
REGISTER(TutorialBase)

// Course of the lesson

void TutorialGameStateBase::OnStartLevel()
{
    GameStateBase::OnStartLevel();
    AudioHelper::ChangeMusic(Sounds::TUTORIAL_MUSIC, true); // plays throughout: tutorials have no theme music
    AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_TUTORIAL_A);
    SpawnStars();
    BREvents::AddListener(this, &TutorialGameStateBase::OnTutorialFinished);
    BREvents::AddListener(this, &TutorialGameStateBase::OnPlayerAIToggled);
}

void TutorialGameStateBase::SpawnStars()
{
    if (!m_StarSpawnManager || FlowManager::Instance()->IsInSurvivalMode())
        return;
    const auto star = ItemFactory::Instance()->GetItemPrefab(ItemType::Star);
    m_StarSpawnManager->Init(m_StarSpawnCount);
    for (int i = 0; i < m_StarSpawnCount; ++i)
        if (const Ref<Transform> place = m_StarSpawnManager->GetNextSpawnPoint())
            Instantiate(star, place->Position(), place->Rotation(), transform());
}

Routine TutorialGameStateBase::OnEnterGameplayStateCR(FSMState* fromState)
{
    StartTutorial();
    if (m_ComingGoal)
        m_ComingGoal->SetEnabled(true);
    co_await GameStateBase::OnEnterGameplayStateCR(fromState);
}

void TutorialGameStateBase::StartTutorial()
{
    if (std::exchange(m_StartedTutorial, true))
        return;
    m_PlayerManager->ForEach([this](ServerPlayer& player) { m_preTutorialStars[player.Guid()] = player.playerData->StarsCount(); });
    if (m_UIServer)
        DisplayTutorialAnimation(m_UIServer->Setting()->GetTutorialAnimation("ControlTutorial"));
}

void TutorialGameStateBase::DisplayTutorialAnimation(const TutorialAnimationSetup* setup)
{
    HideAnyTutorialAnimation(false);
    if (setup)
        m_UIServer->TutorialAnimation()->PlayAnimation(*setup);
}

void TutorialGameStateBase::HideAnyTutorialAnimation(bool destroyImmediately)
{
    if (m_UIServer)
        m_UIServer->TutorialAnimation()->HideAnimation(destroyImmediately);
}

void TutorialGameStateBase::SetBlur(bool enabled)
{
    if (const auto effects = sceneContext->CameraEffectsController())
        effects->SetBlurEnabled(enabled);
}

void TutorialGameStateBase::SetActionButtonEnable(bool enabled)
{
    m_PlayerManager->ForEach([enabled](ServerPlayer& player) {
        if (player.ClientState)
            player.ClientState->ActionButtonInteractable = enabled;
    });
}

// End of the lesson

// True in quick mode and if there are no human players. Otherwise, ignore AI players: nobody learns anything from one that is faster or
// slower.
bool TutorialGameStateBase::WaitsForAIPlayers() const
{
    const std::vector<Ref<ServerPlayer>>& players = m_PlayerManager->Players();
    return FlowManager::Instance()->IsInQuickMode() ||
           std::ranges::all_of(players, [](const Ref<ServerPlayer>& player) { return player->playerData->IsAI; });
}

bool TutorialGameStateBase::MustFinish(const ServerPlayer& player) const
{
    const PlayerData& data = *player.playerData;
    return !data.IsDisconnected() && (!data.IsAI || WaitsForAIPlayers());
}

bool TutorialGameStateBase::HasFinished(const Ref<ServerPlayer>& player) const { return Contains(m_PlayersFinishedTuturial, player); }

void TutorialGameStateBase::OnTutorialFinished(const TutorialFinishedEvent& event)
{
    const Ref<ServerPlayer> player =
        m_PlayerManager->HasPlayer(event.PlayerGuid) ? m_PlayerManager->GetPlayerFromGuid(event.PlayerGuid) : nullptr;
    if (!player)
        return D::CoreWarning("Could not find player wih provided Guid");
    if (HasFinished(player) || (player->playerData->IsAI && !WaitsForAIPlayers()))
        return;
    EndTutorialForPlayer(player);
    m_PlayersFinishedTuturial.push_back(player);
    CheckForFinishingTutorial();
}

void TutorialGameStateBase::EndTutorialForPlayer(Ref<ServerPlayer> player)
{
    AudioHelper::PlayAudio(m_PlayerEndTutorialSound);
    player->PlayRididIpecificAudio(Sounds::CHS_DUMMY_ENJOY);
    player->Say("GEN_LESSON_DONE");
    if (player->ClientState)
        player->ClientState->UIState = UIClientStates::WAIT_FOR_OTHER_PLAYERS;
}

// The lesson doesn't wait for players who have left, but gives their phones a few seconds to reconnect.
void TutorialGameStateBase::OnPlayerAIToggled(const PlayerAIToggledEvent& event)
{
    if (event.Toggled)
        CallLater(6, {this, &TutorialGameStateBase::CheckForFinishingTutorial});
}

void TutorialGameStateBase::CheckForFinishingTutorial()
{
    std::vector<Ref<ServerPlayer>> waitedFor = m_PlayerManager->Players();
    std::erase_if(waitedFor, [this](const Ref<ServerPlayer>& player) { return !MustFinish(*player); });
    D::GameLogFormat("Players count to finish tutorial : {0}, players count finished : {1}", waitedFor.size(),
                     m_PlayersFinishedTuturial.size());
    std::erase_if(waitedFor, [this](const Ref<ServerPlayer>& player) { return HasFinished(player); });
    D::GameLogFormat("Players count in game : {0}", waitedFor.size());
    if (m_ComingGoal && waitedFor.size() == 1) // the more players wait for the last one, the faster the goal comes
        m_ComingGoal->speed = std::max(1.f, (1 + m_PlayersFinishedTuturial.size()) / 2.f);
    if (waitedFor.empty() && !std::exchange(m_EndCoroutineStarted, true))
        StartRoutine(EndTutorialCR());
}

int TutorialGameStateBase::StarsGained(const ServerPlayer& player) const
{
    const auto before = m_preTutorialStars.find(player.Guid());
    return before == m_preTutorialStars.end() ? 0 : player.playerData->StarsCount() - before->second;
}

Routine TutorialGameStateBase::EndTutorialCR()
{
    m_PlayerManager->UpdateAllClientStatesUI(UIClientStates::LOOK_AT_TV);
    m_PlayerManager->ForEach([this](ServerPlayer& player) {
        if (const int gained = StarsGained(player); gained > 0)
            GubboNetworking::Instance()->SendStarsGained(player.Guid(), gained);
    });
    HideAnyTutorialAnimation(false);
    AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_TUTORIAL_B);
    co_await Seconds(1.2f);
    const Shared<MinigameConfig> config = Config();
    ServerPrefs::Instance().AddPlayCount(config->LevelName, config->Theme);
    FlowManager::Instance()->CompleteLevel(config->LevelName, false);
}

// Practice

void TutorialBase::OnCreate()
{
    Inject(sceneContext, *object);
    if (!sceneContext->Config()->IsPractice())
        return SetEnabled(false);
    BREvents::AddListener(this, &TutorialBase::OnStartGame);
}

void TutorialBase::OnStartGame(const SceneLoader::StartGameEvent& event)
{
    if (event.LevelId == sceneContext->LevelId())
        StartGame();
}

void TutorialBase::SetBlur(bool enabled)
{
    if (const auto effects = sceneContext->CameraEffectsController())
        effects->SetBlurEnabled(enabled);
}

void TutorialBase::StartSlowMo(float duration, float timeFactor, bool blurEnabled)
{
    BRTimeManager::Instance()->StartSlowMo(timeFactor, duration);
    if (blurEnabled)
        SetBlur(true);
}

void TutorialBase::StopSlowMo(bool blurDisable)
{
    BRTimeManager::Instance()->StopSlowMo();
    if (blurDisable)
        SetBlur(false);
}
