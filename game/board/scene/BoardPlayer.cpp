#include "BoardPlayer.h"
#include "BoardAnnouncements.h"
#include "BoardCameraController.h"
#include "BoardDiceController.h"
#include "BoardGameState.h"
#include "BoardHop.h"
#include "BoardOrangutan.h"
#include "engine/data/Resources.h"
#include "game/board/BoardGameManager.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/foundation/Extensions.h"
#include "game/fx/ParticleHelper.h"

REGISTER(BoardPlayer)
REGISTER(BoardAI)

using Sounds = AudioList::Sounds;

void BoardPlayer::OnCreate()
{
    InLevel::OnCreate();
    CreateState(EPlayerState::IDLE);
    CreateCoroutineState(EPlayerState::ROLL_DIE, {}, {this, &BoardPlayer::RollDieOnEnter}, {this, &BoardPlayer::RollDieOnExit});
    CreateState(EPlayerState::WAITING);
    CreateState(EPlayerState::MOVING);
}

// Pieces are moved by code, never by physics.
void BoardPlayer::OnPlayerInitialized()
{
    ServerPlayer::OnPlayerInitialized();
    Puppet->SetRagdollRigMode(RagdollRigMode::Disabled);
    Puppet->EnablePlayerCapsule(false);
    m_Trail->startColor = avatarInfo->AvatarColor();
    m_Trail->endColor = m_Trail->startColor.WithAlpha(0);
    for (const Ref<SceneObject>& worn : {m_Crown, m_Caked})
        worn->transform().SetParent(&Puppet->GetBoneTransform(AvatarSkeletonInfo::SkeletonBones::HEAD)->transform(), false);
    m_UIStarsWidget = Instantiate(m_UIStarsWidgetPrefab->object, transform())->Get<UIBoardStarsWidget>();
}

// Hides headwear that would cover the crown.
void BoardPlayer::ShowLeads(bool leads)
{
    using enum EAvatarPropId;
    m_Crown->SetActive(leads);
    if (!AvatarView->RenderersEnabled()) // the player has not appeared yet, so the hat would float in the air
        return;
    for (EAvatarPropId high : {HEAD_HAIR_CUT_SLEKTON, HEAD_OBJECT_BASEBALLCAP, HEAD_OBJECT_PIRATEHAT, HEAD_OBJECT_DINOHAT})
        if (Contains(playerData->Props(), high))
            SetPropVisibleByType(EAvatarPropType::HEAD, !leads);
}

void BoardPlayer::GetCakeOnHead()
{
    m_Caked->SetActive(true);
    SetPropVisibleByType(EAvatarPropType::HEAD, false);
    if (const Ref<Transform> tuft = FindRecursive(transform(), "Tuft"))
        tuft->object->SetActive(false);
    SetAnimationTrigger("Caked");
}

// Placing

void BoardPlayer::InitPositionOnBoard() { SetPositionOnBoard(BoardGameManager::Instance()->GetIndexForPlayer(Guid())); }

void BoardPlayer::SetPositionOnBoard(int index)
{
    m_CurrentBoardSpace = BoardSceneContext->SpecificPlayerManager()->GetBoardSpaceByIndex(index);
    BoardGameManager::Instance()->RefreshPlayerOnBoard(Guid(), m_CurrentBoardSpace->BoardIndex());
    transform().SetPosition(PlaceOn(*m_CurrentBoardSpace));
    BoardSceneContext->SpecificPlayerManager()->CrownLeader();
    m_Trail->Clear();
    LookAtCamera();
}

// On the start space, players stand side by side.
Vector3 BoardPlayer::PlaceOn(const BoardSpace& space) const
{
    return space.BoardIndex() == 0 ? m_StartPlace : space.transform().Position();
}

// The player drops in from the air.
Routine BoardPlayer::EnterToSceneCR()
{
    const Vector3 place = transform().Position();
    transform().SetPosition(place + Up * 5.f);
    SetAnimationTrigger("Enter");
    co_await Seconds(.05f); // by then the clip has moved the ape into the air
    AvatarView->EnableAllRenderers(true);
    co_await MoveTo(transform(), place, .45f).SetEase(Ease::In).SetClock(Clock::Game);
    SetAnimationTrigger("Landing");
    PlayEffect(EPlayerEffect::LAND);
    ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_VOL_MONKEYSTOMP_PUFF_WHITE, place, Up);
}

Tween BoardPlayer::LookAtCamera() { return RotateTo(transform(), Vector3(0, -175, 0), .5f).SetClock(Clock::Game); }

void BoardPlayer::LookAtSpace(Ref<BoardSpace> space)
{
    if (space)
        TurnTowards(transform(), space->transform().Position(), .25f).SetClock(Clock::Game);
}

// Rolling

Routine BoardPlayer::RollDieOnEnter(FSMState*)
{
    constexpr Vector3 overHead{0, 1.9f, 0}; // metres
    ShowActionButton(true, "CLIENT_BOARD_TAPTOROLL");
    BoardSceneContext->DiceController()->MoveToPosition(transform().Position() + overHead);
    BoardSceneContext->SpecificCameraController()->TrackPlayer(*this);
    co_return;
}

void BoardPlayer::RollDieOnExit(FSMState*)
{
    ShowActionButton(false);
    ClientState->UIState = UIClientStates::LOOK_AT_TV;
}

void BoardPlayer::OnPlayerButtonUpEvent(float, uint8_t)
{
    if (IsInState(EPlayerState::ROLL_DIE) && !m_Roll.IsActive())
        m_Roll = StartRoutine(RollTheDieCR());
}

Routine BoardPlayer::RollTheDieCR()
{
    SetAnimationTrigger("Hit dice");
    co_await Seconds(.3f); // until the fist reaches the die
    const Ref<BoardGameState> game = BoardSceneContext->SpecificGameState();
    game->RollDice();
    game->FinishRollDie();
}

// Moving

Routine BoardPlayer::MoveByPlayerStars()
{
    m_UIStarsWidget->ShowStars();
    co_await MoveByTileAmount(playerData->StarsCount(), true);
    playerData->ResetLevelData();
}

void BoardPlayer::PayHop(bool isMovedByStars)
{
    if (!isMovedByStars)
        return m_UIStarsWidget->HideNumber();
    playerData->SetStarsCount(playerData->StarsCount() - 1);
    playerData->SetStarsInLastLevel(playerData->StarsInLastLevel() - 1);
    m_UIStarsWidget->HideStar();
}

Routine BoardPlayer::MoveByTileAmount(int value, bool isMovedByStars, bool moveDirectToTarget)
{
    const Ref<BoardPlayerManager> board = BoardSceneContext->SpecificPlayerManager();
    const Ref<BoardRules> rules = BoardSceneContext->BoardRules();
    Ref<BoardSpace> target = board->GetBoardSpaceByIndex(m_CurrentBoardSpace->BoardIndex() + value);
    if (target == m_CurrentBoardSpace)
        co_return;
    ChangeState(EPlayerState::MOVING);
    BoardSceneContext->SpecificCameraController()->TrackPlayer(*this);
    SetAnimationParameter("JumpSpeed", 1 / rules->OneTileMovingTime);

    std::vector<Ref<BoardSpace>> springs; // each spring throws the player only once, or two could throw it back and forth forever
    Hop hop{.height = rules->NormalJumpHeight, .costsStar = isMovedByStars};
    while (m_CurrentBoardSpace != target) {
        const int from = m_CurrentBoardSpace->BoardIndex();
        hop.direction = target->BoardIndex() > from ? 1 : -1;
        hop.to = std::exchange(moveDirectToTarget, false) ? target : board->GetBoardSpaceByIndex(from + hop.direction);
        co_await HopCR(hop);
        hop.isThrown = false;
        if (m_CurrentBoardSpace != target)
            continue;
        hop = {.direction = hop.direction, .height = rules->NormalJumpHeight}; // from here on, springs and other players move it
        const bool isOnSpring = target->IsSpring() && !Contains(springs, target);
        if (isOnSpring) {
            springs.push_back(target);
            co_await Seconds(1);
            target = board->GetBoardSpaceByIndex(target->BoardIndex() + ThrownBySpring(*target));
            hop.isThrown = true;
        } else if (const Ref<BoardPlayer> other = board->OtherPieceOnSpace(*this, *target); other && CanBeBumpedFrom(*target)) {
            AnnounceBump(*other);
            target = board->GetBoardSpaceByIndex(target->BoardIndex() + hop.direction);
            hop.height = rules->BumpAheadJumpHeight;
        }
    }

    if (isMovedByStars && playerData->StarsCount() > 0) // the board ends before the player's stars are used up
        m_UIStarsWidget->HideWidget();
    SetAnimationTrigger("Landing");
    board->CrownLeader();
    BREvents::Raise(HideAnnouncementEvent());
    for (const Ref<BoardSpace>& spring : springs)
        spring->ChangeShift();
    LookAtCamera();
    if (board->OtherPieceOnSpace(*this, *target)) // both have won: the player below stands up again and lifts this one
        MoveTo(transform(), transform().Position() + Up * .75f, .3f).SetDelay(.6f).SetClock(Clock::Game);
    co_await Seconds(1);
    ChangeState(EPlayerState::IDLE);
}

Routine BoardPlayer::FlyToSpace(Ref<BoardSpace> space, float height)
{
    constexpr float flight = 1; // seconds
    const Vector3 to = PlaceOn(*space);
    SetAnimationTrigger("Bouncy");
    PlayEffect(EPlayerEffect::JUMP);
    AudioHelper::PlayAudio(Sounds::GEN_AIR_DASH);
    co_await HopTo(transform(), to, std::max(0.f, to.y - transform().Position().y) + height, flight);
    SetAnimationTrigger("Landing");
    SetPositionOnBoard(space->BoardIndex());
    space->StepOnSpaceByCharacter();
}

int BoardPlayer::ThrownBySpring(BoardSpace& space) const
{
    const int shift = space.BoardTile()->SpringShift;
    BREvents::Raise(TriggerAnnouncementEvent{.Type = shift > 0 ? EAnnouncementType::PLAYER_MOVEMENT_SPRING_POSITIVE
                                                               : EAnnouncementType::PLAYER_MOVEMENT_SPRING_NEGATIVE});
    space.StepOnSpringByCharacter();
    return shift;
}

bool BoardPlayer::CanBeBumpedFrom(const BoardSpace& space) const
{
    return BoardSceneContext->BoardRules()->BumpAheadAtFinish || space.BoardTile()->TileType != EBoardTileType::FINISH;
}

void BoardPlayer::AnnounceBump(BoardPlayer& other) const
{
    TriggerAnnouncementEvent event{.Type = EAnnouncementType::PLAYER_BUMP_AHEAD, .Player = other};
    event.sender = other.MovableRoot()->object;
    BREvents::Raise(event);
}

Routine BoardPlayer::HopCR(Hop hop)
{
    const float whole = BoardSceneContext->BoardRules()->OneTileMovingTime, crouch = .2f * whole, inAir = whole - crouch;
    const Ref<BoardPlayerManager> board = BoardSceneContext->SpecificPlayerManager();
    const Ref<BoardSpace> space = m_CurrentBoardSpace = hop.to;
    // Store the new position before the hop, so that it is right even if the player leaves the game meanwhile.
    BoardGameManager::Instance()->RefreshPlayerOnBoard(Guid(), space->BoardIndex());
    const Ref<BoardPlayer> other = board->OtherPieceOnSpace(*this, *space);
    Vector3 to = PlaceOn(*space);
    if (space->BoardTile()->TileType == EBoardTileType::FINISH)
        to += space->ShowFinish();
    if (other)
        to.y += 1; // on the other player's head

    SetAnimationTrigger("Jump");
    if (!hop.isThrown)
        co_await Seconds(crouch);
    if (hop.direction < 0)
        AudioHelper::PlayAudio(Sounds::GEN_HIT);
    LookAtSpace(space);
    PayHop(hop.costsStar);
    const Tween flight = HopTo(transform(), to, hop.height, inAir);
    co_await Seconds(inAir * .75f);
    if (other)
        other->SetAnimationTrigger("being_jumped");
    LookAtSpace(board->GetBoardSpaceByIndex(space->BoardIndex() + hop.direction));
    co_await flight;
    space->StepOnSpaceByCharacter();
    co_await CheckReachedCheckpoint();
}

Routine BoardPlayer::CheckReachedCheckpoint()
{
    const Ref<BoardOrangutan> orangutan = BoardSceneContext->Orangutan();
    if (!orangutan || !m_CurrentBoardSpace->BoardTile()->SurvivalBobCheckpoint)
        co_return;
    co_await orangutan->ReachedCheckpointCR();
    BoardSceneContext->SpecificCameraController()->TrackPlayer(*this);
}

// Winning

Routine BoardPlayer::OnWinEnterCR(FSMState*)
{
    const Ref<BoardRules> rules = BoardSceneContext->BoardRules();
    const Vector3 seat = BoardSceneContext->SpecificGameState()->NextSeat();
    TurnTowards(transform(), seat, .1f).SetClock(Clock::Game);
    co_await Seconds(.1f);
    SetAnimationTrigger("Jump");
    co_await HopTo(transform(), seat, rules->NormalJumpHeight, rules->OneTileMovingTime);
    SetAnimationTrigger("Landing");
    LookAtCamera();
    co_await Seconds(1.2f);
    SetAnimationTrigger("WinCelebration");
    PlayRididIpecificAudio(Sounds::CHS_DUMMY_HAPPY);
    BREvents::Raise(TriggerAnnouncementEvent{.Type = EAnnouncementType::END_BOARD_GAME});
}
