// The transitions from the couch into a session, and back to the celebration.
#include "engine/data/Resources.h"
#include "game/characters/AvatarItemAttacher.h"
#include "game/foundation/Extensions.h"
#include "game/net/MyNetworkManager.h"
#include "game/platform/TrophyHelper.h"
#include "game/session/ServerPrefs.h"
#include "game/ui/host/menus/DialogManager.h"
#include "game/ui/shared/Followers.h"
#include "game/ui/shared/ServerControlUI.h"
#include "WrapGameState.h"
#include "WrapPlayer.h"
#include "WrapPlayerManager.h"
#include "WrapRules.h"
#include "WrapServerUI.h"

// Starting a session

Routine WrapGameState::OnEnterLoading(FSMState*)
{
    m_IsOutroFinished = false;
    FlowManager::Instance()->FirstWrapperStart = false;
    wrapSceneContext->SpecificPlayerManager()->UpdateJoinMessages();
    co_await TopupAIPlayers(static_cast<int>(MyNetworkManager::MAX_PLAYERS));
    FillEmptyPlayerData();
    wrapSceneContext->ServerUI()->ShowAvatars(false, true, true);
    ServerControlUI::Instance()->SetVisible(false);
    m_PlayerManager->UpdateAllClientStatesUI(UIClientStates::LOOK_AT_TV);
    AudioHelper::PlayAudio(Sounds::WRAP_HYPE_BOB_LETSGO);
    if (!m_QuickMode)
        co_await JumpOffCouchCR();
    m_IsOutroFinished = true;
}

Routine WrapGameState::TopupAIPlayers(int max)
{
    for (int missing = max - m_PlayerManager->PlayerCount(); missing > 0; --missing) {
        MyNetworkManager::Instance()->AddAIPlayer();
        co_await Seconds(.2f);
    }
}

void WrapGameState::FillEmptyPlayerData()
{
    m_PlayerManager->ForEach([](ServerPlayer& player) {
        if (!player.playerData->AvatarPhoto())
            player.playerData->SetAvatarPhoto(Resources::Load<Texture>("DummyPics/Avatar_Default_Selfie"));
        player.playerData->HasAllData = true;
    });
}

Routine WrapGameState::JumpOffCouchCR()
{
    const Ref<WrapRules> rules = wrapSceneContext->WrapRules();
    const std::vector<float>& delays = rules->PlayerJumpOffCouchDelay;
    std::vector<Ref<ServerPlayer>> players = m_PlayerManager->Players();
    Shuffle(players);
    for (size_t i = 0; i < players.size(); ++i) {
        co_await Seconds(delays.empty() ? 0 : delays[std::min(i, delays.size() - 1)]);
        if (!players[i]) // has left meanwhile
            continue;
        players[i]->SetAnimationTrigger("Disconnect");
        players[i]->PlayRididIpecificAudio(Sounds::CHS_DUMMY_JUMP);
        AudioHelper::PlayAudio(Sounds::LOBBY_CH_JUMP_COUCH);
    }
    co_await Seconds(rules->StartGameDelay);
}

// Celebration

Routine WrapGameState::OnCelebrationEnter(FSMState*)
{
    MyNetworkManager::Instance()->RemainingPlayerCountToPause = -2; // never pause, and mark the celebration
    const Ref<WrapCameraController> camera = wrapSceneContext->SpecificCameraController();
    camera->MainCameraSwitchTo("Celebrate");
    wrapSceneContext->ServerUI()->ShowScoreTable(false);
    wrapSceneContext->ServerUI()->ShowAvatars(false, true, false);
    const Ref<DialogManager> dialogs = DialogManager::Instance();
    dialogs->ToggleDifficultyUnlock(false);
    co_await Seconds(wrapSceneContext->WrapRules()->StartCelebrationDelay);
    co_await EnterByPlaceCR();

    m_Celebration->SetTrigger("Party");
    AudioHelper::PlayAudio(Sounds::WRAP_DISCOBALL_SPAWN);
    TrophyHelper::CheckGameEndTrophies(*FlowManager::Instance(), *wrapSceneContext);
    co_await Seconds(.5f);
    dialogs->ToggleDifficultyUnlock(true, wrapSceneContext->ServerUI()->ScreenUICanvas()->transform(),
                                    FlowManager::Instance()->AwaitingCelebration.UnlockSurvivalDifficulty);
    co_await Seconds(4.5f);
    dialogs->ToggleDifficultyUnlock(false);
    co_await Seconds(.5f);
    camera->MainCameraSwitchTo("ExitCelebrate");
    if (m_PlayerManager->CurrentlyHumanPlayers().empty())
        EndCelebration();
    else
        ServerControlUI::Instance()->SetVisible(true, "ContinueAfterCelebration");
}

// Players enter in reverse order of their final position. Players who share a position enter together.
Routine WrapGameState::EnterByPlaceCR()
{
    const float pause = wrapSceneContext->WrapRules()->DelayBetweenPlayerSpawn;
    const auto placeOf = [](const Ref<ServerPlayer>& player) { return player->playerData->PositionInLastSession; };
    std::vector<Ref<ServerPlayer>> players = m_PlayerManager->Players();
    std::stable_sort(players.begin(), players.end(), [&](const auto& one, const auto& other) { return placeOf(one) > placeOf(other); });
    int lastPlace = players.empty() ? 0 : placeOf(players.front());
    for (const Ref<ServerPlayer>& player : players) {
        if (!player || !player->playerData) // has left meanwhile
            continue;
        const int place = placeOf(player);
        if (std::exchange(lastPlace, place) != place) {
            if (place == 1)
                StartRoutine(PlayDiscoMusicInCelebration(pause - .5f));
            co_await Seconds(pause);
        }
        const Ref<WrapPlayer> ape = player.As<WrapPlayer>();
        if (ape && ape->playerData)
            ape->StartRoutine(ape->EnterToScene(true, place == 1 ? m_TrophyPrefab : nullptr));
    }
}

Routine WrapGameState::PlayDiscoMusicInCelebration(float delay)
{
    if (delay > 0)
        co_await Seconds(delay);
    AudioHelper::PlayAudio(Sounds::GEN_REVERSE_RECORD);
    co_await Seconds(.25f);
    AudioHelper::PlayAudio(Sounds::WRAP_HYPE_BOB_WINNER);
    AudioHelper::ChangeMusic(Sounds::WRAP_DISCO_MUSIC, false);
}

void WrapGameState::EndCelebration()
{
    m_Celebration->SetTrigger("NoParty");
    m_PlayerManager->ForEach<WrapPlayer>([](WrapPlayer& player) {
        player.SetAnimationTrigger("GoMenu_0" + std::to_string(player.playerData->PositionInLastSession));
        player.AvatarWidget->HideAvatarMedal();
        player.AvatarWidget->SetMode(PlayerAvatarWidget::DisplayMode::None);
        player.AvatarWidget->object->Get<UIFollower>()->Offset = WrapPlayerManager::WidgetOffset;
        player.StopCheering();
        player.StartRoutine(player.LiveOnTheCouchCR());
        player.ChangeState(WrapPlayer::EPlayerState::IDLE);
    });
    const ServerPrefs& prefs = ServerPrefs::Instance();
    const bool isAnybodyThere = !m_PlayerManager->CurrentlyHumanPlayers().empty(); // to read the slide, and to close it
    if (isAnybodyThere && prefs.SessionsFinishedCount > 0 && !prefs.AfterSessionSlideShown)
        ShowAfterSessionSlide();
    else
        ChangeState(EWrapGameState::WAITING_FOR_PLAYERS);
}

void WrapGameState::ShowAfterSessionSlide()
{
    ServerPrefs::Instance().AfterSessionSlideShown = true;
    ServerPrefs::Instance().Save();
    wrapSceneContext->SpecificServerUI()->SetAfterSessionSlideVisible(true);
    ServerControlUI::Instance()->SetVisible(true, "ContinueOnSessionSlide");
}

void WrapGameState::OnAfterSessionSlideContinue(const AfterSessionSlideContinueEvent&)
{
    wrapSceneContext->SpecificServerUI()->SetAfterSessionSlideVisible(false);
    ChangeState(EWrapGameState::WAITING_FOR_PLAYERS);
}
