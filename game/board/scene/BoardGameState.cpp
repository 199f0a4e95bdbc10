#include "BoardGameState.h"
#include "BoardAnnouncements.h"
#include "BoardCameraController.h"
#include "BoardDiceController.h"
#include "BoardOrangutan.h"
#include "BoardPlayer.h"
#include "game/board/BoardGameManager.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/platform/Analytics.h"
#include "game/session/FlowManager.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(BoardGameState)

void BoardGameState::OnCreate()
{
    InLevel::OnCreate();
    using P = BoardGameState;
    CreateCoroutineState(ROLL_DICE, {}, {this, &P::OnEnterRollDiceCR}, {this, &P::OnExitRollDice});
    CreateCoroutineState(MOVING_ON_BOARD, {}, {this, &P::OnEnterMovingCR});
    CreateCoroutineState(DO_ACTION_ON_BOARD_SPACE, {}, {this, &P::OnEnterDoActionCR});
    CreateCoroutineState(THE_END, {}, {this, &P::OnEnterTheEndCR});
    CreateCoroutineState(SURVIVAL_OGANGUTAN_WAKEUP, {}, {this, &P::OnEnterWakeUpCR});
    CreateCoroutineState(SURVIVAL_OGANGUTANS_TURN, {}, {this, &P::OnEnterOrangutansTurnCR});
    CreateCoroutineState(SURVIVAL_GAME_OVER, {}, {this, &P::OnEnterGameOverCR});
    if (!FlowManager::Instance()->IsInSurvivalMode())
        Destroy(BoardSceneContext->Orangutan()->object);
}

void BoardGameState::SetAmbientMusicEnabled(bool enabled) { AudioHelper::ChangeAmbient(enabled ? Sounds::BOARD_AMBIENT : Sounds::NONE); }

// Arriving

Routine BoardGameState::OnEnterIntroToGameCR(FSMState*)
{
    const Ref<BoardGameManager> board = BoardGameManager::Instance();
    const Ref<BoardCameraController> camera = BoardSceneContext->SpecificCameraController();
    if (FlowManager::Instance()->IsInSurvivalMode() && !board->OrangutanCanMoveInMellowind())
        BoardSceneContext->Orangutan()->ChangeState(BoardOrangutan::EState::SLEEPING);
    AudioHelper::ChangeMusic(Sounds::BOARD_MUSIC, true, .5f);
    if (board->IsFisrtStartOfBoardLevel()) {
        m_BananaTrophy->SetTrigger("Intro");
        m_PlayerManager->ForEach([](ServerPlayer& player) { player.AvatarView->EnableAllRenderers(false); });
        camera->StartIntroCamera();
        co_await Seconds(camera->IntroCameraDuration());
        camera->AwaitPieces();
    }
    camera->ShowBoard();
    OnGameIntroFinished();
}

void BoardGameState::OnGameIntroFinished()
{
    ChangeState(INTRO_TO_ROUND);
    StartRoutine(OnGameIntroFinishedCR());
}

Routine BoardGameState::OnEnterGameplayStateCR(FSMState*)
{
    if (BoardGameManager::Instance()->IsFisrtStartOfBoardLevel()) {
        co_await EnterPlayersCR();
        ChangeState(DO_ACTION_ON_BOARD_SPACE);
        co_return;
    }
    co_await HopByStarsCR();
    if (CheckForWinners())
        co_return;
    if (!FlowManager::Instance()->IsInSurvivalMode())
        ChangeState(ROLL_DICE);
    else
        ChangeState(BoardGameManager::Instance()->OrangutanCanMoveInMellowind() ? SURVIVAL_OGANGUTANS_TURN : SURVIVAL_OGANGUTAN_WAKEUP);
}

Routine BoardGameState::EnterPlayersCR()
{
    co_await Seconds(1);
    for (const Ref<ServerPlayer>& player : std::vector(m_PlayerManager->Players())) {
        player->StartRoutine(player.As<BoardPlayer>()->EnterToSceneCR());
        co_await Seconds(Random::game.Range(.1f, .25f));
    }
    co_await Seconds(1.5f);
}

// The leader moves first.
Routine BoardGameState::HopByStarsCR()
{
    const Ref<BoardPlayerManager> pieces = BoardSceneContext->SpecificPlayerManager();
    pieces->ForEach<BoardPlayer>([](BoardPlayer& piece) { piece.ShowPlayerStars(); });
    co_await Seconds(1);
    for (const std::string& guid : BoardGameManager::Instance()->GetPlayersOrderOnBoard(true))
        if (pieces->HasPlayer(guid))
            co_await pieces->Piece(guid)->MoveByPlayerStars();
    if (FlowManager::Instance()->IsInSurvivalMode())
        ScoringManager::Instance()->ResetPlayerData();
}

bool BoardGameState::CheckForWinners()
{
    if (BoardGameManager::Instance()->PlayersInFinish().empty())
        return false;
    ChangeState(THE_END);
    return true;
}

// The die

Routine BoardGameState::OnEnterRollDiceCR(FSMState*)
{
    const Ref<BoardGameManager> board = BoardGameManager::Instance();
    const Ref<BoardPlayerManager> pieces = BoardSceneContext->SpecificPlayerManager();
    const Ref<BoardCameraController> camera = BoardSceneContext->SpecificCameraController();
    const Ref<BoardRules> rules = BoardSceneContext->BoardRules();
    board->ComputePlayerOnTurn();
    const Ref<BoardPlayer> roller = pieces->Piece(board->GetPlayerOnTurn());
    const BoardGameManager::Players last = board->GetPlayersOnTile(roller->CurrentBoardSpace()->BoardIndex());
    if (last.size() == 1) {
        camera->TrackPlayer(*roller);
        camera->ToggleTrackingZoom(true);
        BREvents::Raise(TriggerAnnouncementEvent{.Type = EAnnouncementType::LAST_PLAYER_ROLLS});
    } else {
        camera->TrackObject(roller->CurrentBoardSpace()->object); // shows all players who may roll, without revealing who it will be
        TriggerAnnouncementEvent event{.Type = EAnnouncementType::RANDOM_PLAYER_ROLL_THE_DIE, .Player = roller};
        for (const std::string& guid : last)
            event.BoxWithPlayers.push_back(pieces->GetPlayerFromGuid(guid));
        BREvents::Raise(event);
    }
    co_await BoardSceneContext->BoardAnnouncements()->WaitForCompletion();
    camera->ToggleTrackingZoom(true);

    const ETheme theme = board->GetBoardTileForPlayerOnTurn()->Theme;
    BoardSceneContext->DiceController()->Show(board->CurrentBoardConfig()->GetTheDieConfigForTheme(theme));
    pieces->RolligForPlayerOnTurn();
    co_await Seconds(rules->RollDiceTimeOut - rules->ShowTimeOutInLast);
    m_UIServer->StartActionTimeout("", static_cast<int>(std::lround(rules->ShowTimeOutInLast)), {this, &BoardGameState::OnRollingTimeOut});
}

void BoardGameState::RollDice() { BoardSceneContext->DiceController()->RollDice(); }

void BoardGameState::FinishRollDie()
{
    m_UIServer->CancelActionTimeout();
    ChangeState(MOVING_ON_BOARD);
}

void BoardGameState::OnRollingTimeOut()
{
    if (!BoardSceneContext->DiceController()->WasRolledBefore())
        RollDice();
    FinishRollDie();
}

void BoardGameState::OnExitRollDice(FSMState*)
{
    m_PlayerManager->ChangeAllPlayerState(BoardPlayer::EPlayerState::IDLE);
    BoardSceneContext->SpecificCameraController()->ToggleTrackingZoom(false);
    BREvents::Raise(HideAnnouncementEvent());
}

// The next game

Routine BoardGameState::OnEnterDoActionCR(FSMState*)
{
    const Ref<BoardGameManager> board = BoardGameManager::Instance();
    const Shared<BoardTile> tile = BoardSceneContext->SpecificPlayerManager()->PlayerOnTurn()->CurrentBoardSpace()->BoardTile();
    if (tile->TileType == EBoardTileType::FINISH) {
        CheckForWinners();
        co_return;
    }
    const EAnnouncementType type = tile->TileType == EBoardTileType::START  ? EAnnouncementType::START_BOARD_GAME
                                   : tile->TileType == EBoardTileType::GAME ? EAnnouncementType::PLAY_SPECIFIC_GAME
                                                                            : EAnnouncementType::PLAY_RANDOM_GAME;
    if (type == EAnnouncementType::PLAY_RANDOM_GAME) // also the type for a player who stays on a spring
        board->TopUpRandomMinigame(*tile);
    BREvents::Raise(TriggerAnnouncementEvent{.Type = type, .LevelName = tile->GameToPlay, .Theme = tile->Theme});
    co_await BoardSceneContext->BoardAnnouncements()->WaitForCompletion();
    if (FlowManager::Instance()->RestartInProgress())
        co_return;
    SendBoardState();
    board->PlayGameInBoardGame(*tile);
}

void BoardGameState::SendBoardState() const
{
    Json::List positions;
    BoardSceneContext->SpecificPlayerManager()->ForEach<BoardPlayer>([&](BoardPlayer& piece) {
        positions.push_back(Json::Map{{"client_user_id", piece.Guid()}, {"position", piece.CurrentBoardSpace()->BoardIndex()}});
    });
    AnalyticsHelper::SendEvent("BoardState",
                               {{"player_positions", std::move(positions)},
                                {"rolling_player", BoardGameManager::Instance()->GetPlayerOnTurn()},
                                {"rolled_value", std::string(EnumValue(BoardSceneContext->DiceController()->LastDiceValue()).Name())}});
}
