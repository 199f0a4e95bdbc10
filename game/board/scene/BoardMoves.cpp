// Effects of the die on the pieces.
#include "BoardAnnouncements.h"
#include "BoardCameraController.h"
#include "BoardDiceController.h"
#include "BoardGameState.h"
#include "BoardPlayer.h"
#include "engine/data/Resources.h"
#include "game/board/BoardGameManager.h"
#include "game/foundation/Extensions.h"

Routine BoardGameState::OnEnterMovingCR(FSMState*)
{
    const Ref<BoardDiceController> die = BoardSceneContext->DiceController();
    while (die->IsInRolling())
        co_await NextFrame();
    co_await Seconds(1.2f);
    die->ChangeState(BoardDiceController::EDiceState::SHOW_TO_CAMERA);

    const Piece roller = BoardSceneContext->SpecificPlayerManager()->PlayerOnTurn();
    switch (const ETheDieFaces face = die->LastDiceValue()) {
    case BoardGameConfig::SWAP:
        co_await SwapCR(roller);
        break;
    case BoardGameConfig::LEADER_MINUS_THREE:
        co_await HammerCR(roller);
        break;
    case BoardGameConfig::OPPONENTS_MINUS_ONE:
        co_await ZapCR(roller);
        break;
    default:
        co_await StepsCR(roller, static_cast<int>(face));
    }
    co_await Seconds(1);
    ChangeState(DO_ACTION_ON_BOARD_SPACE);
}

Routine BoardGameState::StepsCR(Piece roller, int steps)
{
    using enum EAnnouncementType;
    const auto type = steps == 2   ? PLAYER_ROLLED_TWO
                      : steps == 3 ? PLAYER_ROLLED_THREE
                      : steps == 4 ? PLAYER_ROLLED_FOUR
                                   : PLAYER_ROLLED_ONE;
    BREvents::Raise(TriggerAnnouncementEvent{.Type = type, .TheDieValue = steps});
    co_await Seconds(2);
    roller->ShowPlayerNumbersToMove(steps);
    co_await Seconds(1);
    co_await roller->MoveByTileAmount(steps);
}

// Special faces

float BoardGameState::ShowEffect(const BoardPlayer& piece, ETheDieFaces face) const
{
    const auto effect =
        std::find_if(m_VisualPrefabs.begin(), m_VisualPrefabs.end(), [=](const TheDieVisualPrefab& visual) { return visual.Face == face; });
    if (effect == m_VisualPrefabs.end())
        return 0;
    Instantiate(effect->Prefab, piece.transform().Position(), piece.transform().Rotation())->SetActive(true);
    return effect->DelayToTriggerMovement;
}

Routine BoardGameState::HitCR(Piece piece, ETheDieFaces face)
{
    BoardSceneContext->SpecificCameraController()->TrackPlayer(*piece);
    co_await Seconds(.5f);
    co_await Seconds(ShowEffect(*piece, face));
}

// A player who has hit others moves one space ahead.
Routine BoardGameState::HopAfterHitCR(Piece roller)
{
    BoardSceneContext->SpecificCameraController()->TrackPlayer(*roller);
    roller->ShowPlayerNumbersToMove(1);
    co_await Seconds(1.5f);
    co_await roller->MoveByTileAmount(1);
}

Routine BoardGameState::HammerCR(Piece roller)
{
    BREvents::Raise(TriggerAnnouncementEvent{.Type = EAnnouncementType::PLAYER_ROLLED_HAMMER});
    co_await Seconds(2);
    const Piece leader = BoardSceneContext->SpecificPlayerManager()->Piece(BoardGameManager::Instance()->GetLeadPlayer());
    co_await HitCR(leader, BoardGameConfig::LEADER_MINUS_THREE);
    co_await leader->MoveByTileAmount(-3, false, true);
    co_await HopAfterHitCR(roller);
}

Routine BoardGameState::ZapCR(Piece roller)
{
    BREvents::Raise(TriggerAnnouncementEvent{.Type = EAnnouncementType::PLAYER_ROLLED_ZAP});
    co_await Seconds(2);
    for (const std::string& guid : BoardGameManager::Instance()->GetPlayersOrderOnBoard(false)) {
        const Piece piece = BoardSceneContext->SpecificPlayerManager()->Piece(guid);
        if (piece == roller)
            continue;
        co_await HitCR(piece, BoardGameConfig::OPPONENTS_MINUS_ONE);
        co_await piece->MoveByTileAmount(-1);
    }
    co_await HopAfterHitCR(roller);
}

Routine BoardGameState::SwapCR(Piece roller)
{
    co_await Seconds(2.4f); // until the die has disappeared
    std::vector<Ref<ServerPlayer>> others = m_PlayerManager->Players();
    std::erase(others, roller);
    const Piece partner = RandomOf(others).As<BoardPlayer>();
    const Ref<BoardSpace> from = roller->CurrentBoardSpace(), to = partner->CurrentBoardSpace();
    const Ref<BoardCameraController> camera = BoardSceneContext->SpecificCameraController();
    camera->TrackBoth(from->object, to->object);
    BREvents::Raise(TriggerAnnouncementEvent{.Type = EAnnouncementType::PLAYER_SWAP, .Player = partner});
    co_await BoardSceneContext->BoardAnnouncements()->WaitForCompletion();
    ShowEffect(*partner, BoardGameConfig::SWAP);
    co_await Seconds(ShowEffect(*roller, BoardGameConfig::SWAP));
    constexpr float low = .7f, high = 2.1f; // metres: different heights, so that they fly past each other
    partner->StartRoutine(partner->FlyToSpace(from, low));
    co_await roller->FlyToSpace(to, high);
    co_await Seconds(.8f); // time to look at both players
    camera->TrackPlayer(*roller);
    camera->ToggleTrackingZoom(false);
}
