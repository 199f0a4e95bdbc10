#include "BoardOrangutan.h"
#include "BoardAnnouncements.h"
#include "BoardCameraController.h"
#include "BoardHop.h"
#include "BoardPlayer.h"
#include "game/board/BoardGameManager.h"
#include "game/fx/ParticleHelper.h"

REGISTER(BoardOrangutan)

using Sounds = AudioList::Sounds;

void BoardOrangutan::OnCreate()
{
    InLevel::OnCreate();
    m_Animator = object->InChildren<Animator>();
    CreateState(EState::IDLE);
    CreateState(EState::SLEEPING, {}, {this, &BoardOrangutan::SleepingOnEnter});
    CreateCoroutineState(EState::WAKINGUP, {}, {this, &BoardOrangutan::WakingUpOnEnterCR});
    CreateCoroutineState(EState::MOVING, {}, {this, &BoardOrangutan::MovingOnEnterCR});
    CreateCoroutineState(EState::WIN, {}, {this, &BoardOrangutan::OnWinEnterCR});
    BoardSceneContext->SpecificCameraController()->AddPointOfInterest(transform());
}

void BoardOrangutan::OnDestroy()
{
    m_DrumrollSFX.StopAndRelease();
    InLevel::OnDestroy();
}

Ref<BoardSpace> BoardOrangutan::Space(int index) const { return BoardSceneContext->SpecificPlayerManager()->GetBoardSpaceByIndex(index); }

void BoardOrangutan::InitPositionOnBoard()
{
    const int index = BoardGameManager::Instance()->OrangutanPosition;
    if (index < 0)
        return;
    m_CurrentBoardSpace = Space(index);
    transform().SetPosition(m_CurrentBoardSpace->transform().Position());
    LookAtSpace(index + 1, 0);
}

void BoardOrangutan::LookAtSpace(int index, float duration)
{
    TurnTowards(transform(), Space(index)->transform().Position(), duration).SetClock(Clock::Game);
}

void BoardOrangutan::ShowNumbersToMove(int count) { m_UIStarsWidget->InitNumber(count); }

void BoardOrangutan::SleepingOnEnter(FSMState*)
{
    m_Cake->object->SetActive(false);
    m_Animator->SetTrigger("sleep");
}

Routine BoardOrangutan::WakingUpOnEnterCR(FSMState*)
{
    BoardSceneContext->SpecificCameraController()->TrackObject(object);
    const float turn = HopTime() / 4;
    LookAtSpace(0, turn);
    co_await Seconds(turn);
    m_Animator->SetTrigger("wakeup");
    m_Cake->object->SetActive(true);
}

// Chasing the player

Routine BoardOrangutan::MoveToSpaceCR(int index)
{
    if (index < 0) // it does not move yet
        co_return;
    m_TargetBoardSpace = Space(index);
    ChangeState(EState::MOVING);
    while (IsInState(EState::MOVING))
        co_await NextFrame();
}

Routine BoardOrangutan::MovingOnEnterCR(FSMState*)
{
    const Ref<BoardGameManager> board = BoardGameManager::Instance();
    BoardSceneContext->SpecificCameraController()->TrackObject(object);
    co_await Seconds(.15f);
    m_Animator->SetFloat("JumpSpeed", 1 / HopTime());
    std::vector<Ref<BoardSpace>> springs; // each spring throws it only once
    while (m_CurrentBoardSpace != m_TargetBoardSpace) {
        const bool isForward = !m_CurrentBoardSpace || m_TargetBoardSpace->BoardIndex() > m_CurrentBoardSpace->BoardIndex();
        m_CurrentBoardSpace = Space(board->OrangutanPosition += isForward ? 1 : -1);
        if (board->IsPlayerOnTile(board->GetPlayerOnTurn(), m_CurrentBoardSpace->BoardIndex())) {
            ChangeState(EState::WIN);
            co_return;
        }
        co_await HopCR(m_CurrentBoardSpace);
        const bool isThrown =
            m_CurrentBoardSpace == m_TargetBoardSpace && m_CurrentBoardSpace->IsSpring() && !Contains(springs, m_CurrentBoardSpace);
        if (!isThrown)
            continue;
        springs.push_back(m_CurrentBoardSpace);
        m_TargetBoardSpace = Space(board->OrangutanPosition + m_CurrentBoardSpace->BoardTile()->SpringShift);
        co_await Seconds(1);
        m_CurrentBoardSpace->StepOnSpringByCharacter();
    }
    m_Animator->SetTrigger("Landing");
    co_await Seconds(1);
    ChangeState(EState::IDLE);
}

Routine BoardOrangutan::HopCR(Ref<BoardSpace> to)
{
    constexpr float height = .5f; // metres from the middle of the straight line between the spaces to the arc
    const float crouch = .3f * HopTime(), inAir = HopTime() - crouch;
    m_Animator->SetTrigger("Jump");
    AudioHelper::PlayAudio(Sounds::CHS_ORAN_ANNOYED);
    co_await Seconds(crouch);
    LookAtSpace(to->BoardIndex(), inAir / 4);
    m_UIStarsWidget->HideNumber();
    const Vector3 place = to->transform().Position() + offset;
    const Tween flight = HopTo(transform(), place, height + (place.y - transform().Position().y) / 2, inAir);
    co_await Seconds(inAir * .75f);
    LookAtSpace(to->BoardIndex() + 1, inAir / 4);
    co_await flight;
    to->StepOnSpaceByCharacter();
    AudioHelper::PlayAudio(Sounds::GEN_CH_LAND);
    BoardSceneContext->SpecificCameraController()->ShakeMedium();
}

Routine BoardOrangutan::ReachedCheckpointCR()
{
    BoardSceneContext->SpecificCameraController()->TrackObject(object);
    co_await Seconds(.15f);
    if (!IsInState(EState::SLEEPING)) // a sleeping orangutan does not react
        m_Animator->SetTrigger("Checkpoint");
    ScaleTo(*m_Cake, m_Cake->LocalScale() * 1.3f, .4f).SetEase(Ease::Back).SetClock(Clock::Game);
    BREvents::Raise(TriggerAnnouncementEvent{.Type = EAnnouncementType::SURVIVAL_CHECKPOINT});
    co_await BoardSceneContext->BoardAnnouncements()->WaitForCompletion();
}

// The player has escaped and cheers on the couch. The orangutan arrives too late and falls asleep there.
Routine BoardOrangutan::ComeTooLateCR(Vector3 seat)
{
    co_await Seconds(1);
    TurnTowards(transform(), seat, 0);
    m_Animator->SetTrigger("Jump");
    ScaleTo(*m_Cake, 0, HopTime() / 2).SetClock(Clock::Game); // otherwise the cake would land in the winner's face
    co_await HopTo(transform(), seat, seat.y - transform().Position().y + 1.5f, HopTime());
    AudioHelper::PlayAudio(Sounds::GEN_CH_LAND);
    TurnTowards(transform(), seat - Forward, .3f).SetClock(Clock::Game);
    ChangeState(EState::SLEEPING);
}

// The cake

Routine BoardOrangutan::OnWinEnterCR(FSMState*)
{
    constexpr float reach = 2.8f;  // metres
    constexpr float squash = .06f; // seconds until the player is flat
    const Ref<BoardCameraController> camera = BoardSceneContext->SpecificCameraController();
    m_UIStarsWidget->HideWidget();
    m_DrumrollSFX = AudioHelper::PlayAudio(Sounds::GEN_OVERTIMEDRUMROLL);
    LookAtSpace(m_CurrentBoardSpace->BoardIndex(), 0);
    camera->ToggleTrackingZoom(true);
    co_await Seconds(.5f);

    const Ref<BoardPlayer> player = BoardSceneContext->SpecificPlayerManager()->PlayerOnTurn();
    const float distance = glm::distance(player->transform().Position(), transform().Position());
    Log::Write(LogKind::Log, "Distance between orangutan and player : " + ToText(distance));
    const bool isFar = distance > reach;
    if (isFar)
        co_await ThrowCakeCR(player);
    else
        m_Animator->SetTrigger("Hit with cake");
    co_await Seconds((isFar ? .25f : .45f) - squash);
    player->SetAnimationTrigger(isFar ? "Smushed with cake" : "Hit by cake");
    player->PlayRididIpecificAudio(Sounds::CHS_DUMMY_SAD);
    co_await Seconds(squash);

    ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_OMNI_CAKESPLAT, player->transform().Position(), Up);
    AudioHelper::PlayAudio(Sounds::BOARD_CAKE_HIT);
    m_DrumrollSFX = AudioClipHandle::ReleaseHandle(m_DrumrollSFX);
    m_Cake->object->SetActive(false);
    player->GetCakeOnHead();
    co_await Seconds(.45f);
    // At the end of a row it faces away from the camera, so turn it around.
    TurnTowards(transform(), transform().Position() - Forward, .3f).SetClock(Clock::Game);
    AudioHelper::PlayAudio(Sounds::BOARD_SAD_CROWD);
    camera->ToggleTrackingZoom(false);
}

Routine BoardOrangutan::ThrowCakeCR(Ref<BoardPlayer> player)
{
    constexpr float flight = .4f; // seconds
    m_Animator->SetTrigger("Throw cake");
    co_await Seconds(.5f);
    AudioHelper::PlayAudio(Sounds::BOARD_CAKE);
    m_Cake->SetParent(nullptr);
    MoveTo(*m_Cake, player->transform().Position() + Up, flight).SetClock(Clock::Game);
    PunchRotation(*m_Cake, Vector3(45), flight).SetClock(Clock::Game);
    co_await NextFrame();
}
