#include "Basket.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/characters/PlayerRenderers.h"
#include "game/foundation/Extensions.h"
#include "game/level/items/Items.h"
#include "game/ui/host/Announcements.h"

REGISTER(BasketRules)
REGISTER(BasketServerSceneContext)
REGISTER(BasketGameState)
REGISTER(BasketPlayer)
REGISTER(BasketAI)
REGISTER(BasketCameraController)
REGISTER(BasketScoreDetector)
REGISTER(BasketRespawnTrigger)

// Puts all players back into their idle state, whatever the last round has left them in.
Routine BasketGameState::OnEnterIntroToGameCR(FSMState* from)
{
    BREvents::Raise(GameplayEndIntroToRoundEvent{.ToState = CurrentState()});
    co_await GolfShootingGameState::OnEnterIntroToGameCR(from);
}

// Players

static bool IsHead(const SceneObject& part)
{
    return part.name == AvatarSkeletonInfo::GetBoneName(AvatarSkeletonInfo::SkeletonBones::HEAD);
}

// The phone doesn't mention kicks, because they are possible only when the ape has passed the hoop.
void BasketPlayer::ChangeToDefaultState()
{
    InLevel::ChangeToDefaultState();
    if (ClientState)
        ClientState->ActionButtonText = "CLIENT_CONTROLS_LAUNCHER";
}

int32_t BasketPlayer::GetPointsForScoring(EnumValue scoreType, int32_t points)
{
    return scoreType == EScoreType::THE_BASKET ? basketSceneContext->BasketRules()->ScorePerBasket
                                               : GolfShootingPlayer::GetPointsForScoring(scoreType, points);
}

void BasketPlayer::OnPlayerScored(EnumValue, Ref<SceneObject>, int32_t, bool)
{
    PlayEffect(EPlayerEffect::SCORE);
    if (IsInBonusPeriod() && HasAnyItem())
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_HYPE_BOB_COCO_BONGO);
    m_ScoredAndWaitingToRespawn = true;
    SetCanScore(false);
    RemoveAllItems();
}

void BasketPlayer::OnRespawned()
{
    m_ScoredAndWaitingToRespawn = false;
    SetCanScore(true);
}

bool BasketPlayer::CanAttachItem(const AttachableItem& item) const
{
    // Players who still fall must not steal anything.
    const bool isOver = IsInState(EState::RESULT) || sceneContext->GameState()->IsTimeUp();
    if (isOver || m_ScoredAndWaitingToRespawn || !GolfShootingPlayer::CanAttachItem(item))
        return false;
    if (item.IsAttached())
        Say("GEN_HYPE_STEAL", true);
    return true;
}

void BasketPlayer::OnShootingPowerExit(FSMState* to)
{
    GolfShootingPlayer::OnShootingPowerExit(to);
    ResetAim();
}

void BasketPlayer::OnFrame()
{
    constexpr float highest = 4.5f; // metres: the arrow of an ape that dangles higher from the hook would point into the scores
    constexpr Vector3 behindItsBack{-.62f, .1f, -.4f}; // metres: the sign covers neither arrow, face nor belly
    GolfShootingPlayer::OnFrame();
    const Vector3 belly = VisualsCenter->Position();
    m_ArrowPlace->SetPosition({belly.x, std::min(belly.y, highest), belly.z});
    DirectionTrail()->SetPosition(m_ArrowPlace->Position()); // the dots must lead to the arrow from wherever the ape hangs or sticks
    m_DoublePointsSign->SetActive(IsInBonusPeriod() && AvatarView->RenderersEnabled());
    m_DoublePointsSign->transform().SetPosition(belly + behindItsBack);
}

void BasketPlayer::StickHeadFirst(Vector3 feet)
{
    Puppet->SetRagdollRigMode(RagdollRigMode::Kinematic);
    Puppet->ChangeState(EBasePuppetState::Animated);
    Puppet->Root()->SetPosition(feet);
    Puppet->Root()->SetRotation(LookRotation(-Forward, -Up));
    ShowTrail(false);
    SetAnimationTrigger("Stuck");
}

// The hoop

// Scale of the burst: the more points a throw brings, the larger it is.
static float BurstFor(int32_t points)
{
    constexpr float forOne = .7f, growth = .15f, largest = 1.3f; // scales; `growth` is added for each further point
    return std::min(forOne + growth * static_cast<float>(points - 1), largest);
}

void BasketScoreDetector::OnTriggerEnter(Collider& other)
{
    const Ref<ServerPlayer> player = other.object->InParents<ServerPlayer>();
    const bool isFromAbove = transform().ToLocalPoint(other.WorldBounds().center).y > 0; // a head that enters from below falls out again
    if (player && IsHead(*other.object) && isFromAbove)
        m_PlayersEnterPoint[player->Guid()] = HeightOf(other);
}

void BasketScoreDetector::OnTriggerExit(Collider& other)
{
    const auto player = other.object->InParents<BasketPlayer>();
    if (!player || !IsHead(*other.object))
        return;
    const auto entered = m_PlayersEnterPoint.extract(player->Guid());
    const int32_t had = player->playerData->PointsCount();
    if (!entered || entered.mapped() < HeightOf(other) || !player->Score(BasketPlayer::EScoreType::THE_BASKET, object, -1))
        return;
    AudioHelper::PlayAudio(AudioList::Sounds::BASKET_SCORE);
    if (!m_FullNet)
        return;
    m_Holds.Stop();
    LetGo(); // the next player pushes out the one in the net, who has just scored
    m_Held = m_Dived = player;
    m_Burst->transform().SetLocalScale(Vector3(BurstFor(player->playerData->PointsCount() - had)));
    m_Holds = StartRoutine(HoldCR());
}

// Apes that overlap others are drawn closer to the camera. Moves the ring by the same offset, or the ape would appear in front of it.
void BasketScoreDetector::OnAfterFrame()
{
    constexpr float through = 1.5f; // metres
    if (!m_Dived)
        return;
    Vector4 nearer = m_Dived->AvatarView->object->InChildren<MeshRenderer>()->propertyBlock.Get<Vector4>("_DrawOffset");
    if (!m_Held && glm::distance(m_Dived->AvatarView->Hip(), transform().Position()) > through) {
        nearer = Vector4(0);
        m_Dived = nullptr;
    }
    for (const Ref<MeshRenderer>& part : m_Ring->AllInChildren<MeshRenderer>(true))
        part->propertyBlock.Set("_DrawOffset", nearer);
}

Routine BasketScoreDetector::HoldCR()
{
    constexpr Vector3 feet{0, .5f, -.4f}; // metres: the feet stick out, and apes that fly by are not in front of them
    constexpr float slipsIn = .13f;       // seconds
    m_Held->StickHeadFirst(transform().Position() + feet);
    ApplyPlayerColors<PlayerColoredRenderer>(m_Held->playerData, *m_Burst, true);
    basketSceneContext->SpecificCameraController()->WatchHoop(m_HoldTime);
    co_await Seconds(slipsIn);
    ShowNet(true);
    for (const double until = Time::game + m_HoldTime - slipsIn; Time::game < until && m_Held->IsInState(GolfShootingPlayer::IN_AIR);) {
        m_Held->Puppet->Root()->SetPosition(transform().Position() + feet); // the hoop may move
        co_await NextFrame();
    }
    LetGo();
}

void BasketScoreDetector::LetGo()
{
    ShowNet(false);
    if (const Ref<BasketPlayer> player = std::exchange(m_Held, nullptr); player && player->IsInState(GolfShootingPlayer::IN_AIR))
        player->Fall();
}

void BasketScoreDetector::ShowNet(bool isFull)
{
    m_Net->SetActive(!isFull);
    m_FullNet->SetActive(isFull);
    m_Burst->SetActive(isFull);
}

void BasketCameraController::WatchHoop(float seconds)
{
    LoadModule(m_HoopCamera, .2f);
    m_Watches.Stop();
    m_Watches = StartDelayedAction(*this, [this] { LoadModule(m_StartModule, .4f); }, seconds);
}

// The floor

// Checks the position of bellies, because heads may arrive earlier or never.
void BasketRespawnTrigger::OnPhysicsStep()
{
    const Bounds zone = object->Get<Collider>()->WorldBounds();
    for (const Ref<ServerPlayer>& player : basketSceneContext->PlayerManager()->Players()) {
        float& liesFor = m_LiesFor[player];
        const bool isHere = !player->IsInState(GolfShootingPlayer::RESPAWN) && zone.Contains(player->MovableRoot()->Position());
        liesFor = isHere ? liesFor + Time::step : 0;
        if (liesFor > m_Delay)
            player->Respawn();
    }
}
