// The end of a board: the winners cheer on the couch, or the orangutan throws its cake at the player.
#include "BoardAnnouncements.h"
#include "BoardCameraController.h"
#include "BoardGameState.h"
#include "BoardOrangutan.h"
#include "BoardPlayer.h"
#include "game/board/BoardGameManager.h"
#include "game/foundation/Extensions.h"
#include "game/fx/ParticleHelper.h"
#include "game/net/MyNetworkManager.h"
#include "game/session/FlowManager.h"
#include "game/ui/shared/ServerControlUI.h"

Vector3 BoardGameState::NextSeat()
{
    const std::vector<Ref<Transform>> seats = GetChildren(*m_CouchTransform);
    return seats.empty() ? m_CouchTransform->Position() : seats[m_TakenSeats++ % seats.size()]->Position();
}

Routine BoardGameState::OnEnterTheEndCR(FSMState*)
{
    if (FlowManager::Instance()->IsInSurvivalMode())
        FlowManager::Instance()->UnlockNextDifficulty();
    const Ref<BoardPlayerManager> pieces = BoardSceneContext->SpecificPlayerManager();
    std::vector<Ref<BoardPlayer>> winners;
    for (const std::string& guid : BoardGameManager::Instance()->GetAllLeadPlayers())
        winners.push_back(pieces->Piece(guid));
    BoardSceneContext->SpecificCameraController()->SwitchToCelebration(winners.front()->CurrentBoardSpace()->GetWinnerOffset());
    AudioHelper::PlayAudio(Sounds::GEN_WINNER_FANFARE);
    co_await Seconds(1.25f);
    AudioHelper::PlayAudio(Sounds::END_CHEERING);
    AudioHelper::PlayOneOf({Sounds::BOARD_HYPE_BOB_WINNING_A, Sounds::BOARD_HYPE_BOB_WINNING_B, Sounds::BOARD_HYPE_BOB_WINNING_C,
                            Sounds::BOARD_HYPE_BOB_WINNING_D});
    for (const Ref<BoardPlayer>& winner : winners) {
        winner->ChangeState(ServerPlayer::EState::WIN);
        ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_DIR_CONFETTISHOT_DOUBLESIZE,
                                           winner->transform().Position() + Up, Forward);
    }
    ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_VOL_CONFETTI_A, m_CouchTransform->Position() + Up * 4.f, Up, -1,
                                       true);
    if (FlowManager::Instance()->IsInSurvivalMode()) {
        winners.front()->playerData->SetStarsCount(1);
        if (const Ref<Transform> seat = m_CouchTransform->Find("Right"))
            StartRoutine(BoardSceneContext->Orangutan()->ComeTooLateCR(seat->Position()));
    } else
        GiveStarsByPlace();
    co_await Seconds(10);
    FlowManager::Instance()->RestartGame(true);
}

// Gives stars for the celebration: the farther ahead a player is, the more.
void BoardGameState::GiveStarsByPlace() const
{
    int stars = 0;
    for (const std::string& guid : BoardGameManager::Instance()->GetPlayersOrderOnBoard(false))
        MyNetworkManager::Instance()->GetPlayerData(guid, true)->SetStarsCount(stars++);
}

// Survival: alone against the orangutan

Routine BoardGameState::OnEnterWakeUpCR(FSMState*)
{
    BoardSceneContext->Orangutan()->ChangeState(BoardOrangutan::EState::WAKINGUP);
    co_await Seconds(5.2f);
    BoardSceneContext->SpecificCameraController()->TrackPlayer(*BoardSceneContext->SpecificPlayerManager()->PlayerOnTurn());
    co_await Seconds(1);
    ChangeState(DO_ACTION_ON_BOARD_SPACE);
}

Routine BoardGameState::OnEnterOrangutansTurnCR(FSMState*)
{
    const Ref<BoardOrangutan> orangutan = BoardSceneContext->Orangutan();
    const Ref<BoardGameManager> board = BoardGameManager::Instance();
    // It may be far behind, but the player must see its number.
    BoardSceneContext->SpecificCameraController()->TrackObject(orangutan->object);
    orangutan->ShowNumbersToMove(board->OrangutanMoveAmount());
    co_await Seconds(1);
    co_await orangutan->MoveToSpaceCR(board->OrangutanPosition + board->OrangutanMoveAmount());
    co_await Seconds(1.5f);
    BoardSceneContext->SpecificCameraController()->TrackPlayer(*BoardSceneContext->SpecificPlayerManager()->PlayerOnTurn());
    co_await Seconds(.5f);
    ChangeState(orangutan->IsWinner() ? SURVIVAL_GAME_OVER : DO_ACTION_ON_BOARD_SPACE);
}

Routine BoardGameState::OnEnterGameOverCR(FSMState*)
{
    constexpr float leaves = .3f; // seconds for the announcement to disappear before the menu replaces it
    BREvents::Raise(TriggerAnnouncementEvent{.Type = EAnnouncementType::SURVIVAL_GAME_OVER});
    co_await Seconds(3 - leaves);
    BREvents::Raise(HideAnnouncementEvent());
    co_await Seconds(leaves);
    ServerControlUI::Instance()->SetVisible(true, "MellowindRestart");
    BREvents::AddListener(this, &BoardGameState::OnRemoteUIButtonPressed);
}

void BoardGameState::OnRemoteUIButtonPressed(const RemoteUIButtonPressed& e)
{
    const Ref<FlowManager> flow = FlowManager::Instance();
    if (e.ItemId == "TryAgain")
        flow->StartMode(flow->LastPlayModeSetup());
    else if (e.ItemId == "Exit")
        flow->RestartGame(false);
}
