#include "RunJumpPlayer.h"
#include "game/camera/AreaBelowScores.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/characters/PlayerRenderers.h"
#include "game/foundation/Extensions.h"
#include "game/level/items/Items.h"

REGISTER(RunJumpPlayer)

// The object that holds the runner has stopped it, so a press lets it slip out at running speed.
void RunJumpPlayer::OnPlayerButtonDownEvent(uint8_t buttonId)
{
    if (IsInState(IN_MODIFIER))
        MovableRoot()->SetVelocity(Right * Direction() * Rules()->RunningForce);
    InLevel::OnPlayerButtonDownEvent(buttonId);
    if (IsInState(IN_MODIFIER))
        ChangeState(JUMP);
}

void RunJumpPlayer::Reset()
{
    LoseCoconut();
    InLevel::Reset();
    SetCanScore(true);
    Landed = false;
}

// Points

void RunJumpPlayer::OnFrame()
{
    InLevel::OnFrame();
    ShowLarge();
    if (IsCarrier() && IsInPlay() && CanScore())
        UpdateScore();
}

// Enlarges the ape by moving only its visible model towards the camera. Its feet stay in the same place on the screen, and its collisions
// don't change. High up, it grows less, because there is less room below the scores.
void RunJumpPlayer::ShowLarge()
{
    constexpr float largest = 1.2f;     // times its size
    constexpr float withCoconut = 2.9f; // metres
    const Ref<Camera> camera = Camera::Main();
    if (!camera || !AvatarView)
        return;
    const Vector3 feet = MovableRoot()->Position();
    const float from = camera->WorldToViewport(feet).y, height = camera->WorldToViewport(feet + Up * withCoconut).y - from;
    const float size = std::clamp((AreaBelowScores::Top - from) / std::max(height, .01f), 1.f, largest);
    AvatarView->DrawOffset = (camera->transform().Position() - feet) * (1 - 1 / size);
}

void RunJumpPlayer::UpdateScore()
{
    const float forPoint = runJumpSceneContext->RunJumpRules()->CoconutTimeForScoring;
    m_TimeHoldingScoreItem += Time::delta;
    m_ScoringCounter += Time::delta;
    if (m_ScoringCounter <= forPoint)
        return;
    m_ScoringCounter -= forPoint;
    GrowRays();
    Score(EScoreType::BANANA, Puppet->Pelvis()->object, 1);
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_ROUNDSCORESCREEN_SCORE_COUNTDOWN);
}

void RunJumpPlayer::GrowRays()
{
    if (m_Rays)
        m_Rays->SetTrigger("Grow");
}

int32_t RunJumpPlayer::GetPointsForScoring(EnumValue scoreType, int32_t points)
{
    constexpr int32_t banana = 1, megaBanana = 5;
    if (scoreType == EScoreType::BANANA)
        return banana;
    return scoreType == EScoreType::MEGABANANA ? megaBanana : InLevel::GetPointsForScoring(scoreType, points);
}

// A point comes every second: a soft tick and the number over the head are enough.
void RunJumpPlayer::OnPlayerScored(EnumValue scoreType, Ref<SceneObject> sender, int32_t points, bool)
{
    if (runJumpSceneContext->GameState()->GameTimeLeft() >= 0)
        InLevel::OnPlayerScored(scoreType, sender, points, false);
}

FloatingAnnouncementType RunJumpPlayer::NegativeScoreAnnouncementType() const { return FloatingAnnouncementType::NegativeByeScore; }

// The coconut

void RunJumpPlayer::SetPhoneParameter(uint8_t parameter)
{
    runJumpSceneContext->PlayerManager()->SetClientSpecificGameParam(Guid(), parameter);
}

void RunJumpPlayer::AttachItem(Ref<AttachableItem> item)
{
    constexpr float carriersWeight = .33f;
    InLevel::AttachItem(item);
    SetAnimationParameter("Hold_nut", true);
    PlayEffect(EPlayerEffect::COLLECT_ITEM);
    RefreshRenderers();
    m_Rays = item->object->InChildren<Animator>(true);
    ApplyPlayerColors<PlayerColoredRenderer>(playerData, *item->object, true);
    GrowRays();
    if (CanScore() && AudioHelper::CanPlay(Rules()->StealVOSound)) // otherwise, a line that nobody hears would use up its turn
        Play(Rules()->StealVOSound);
    if (const auto camera = runJumpSceneContext->SpecificCameraController()) {
        camera->ShakeSmall();
        camera->TrackObject(MovableRoot()->object, carriersWeight);
    }
    if (CanScore())
        SetPhoneParameter(GubboClientState::GOTPINEAPPLE);
}

void RunJumpPlayer::RemoveItem(Ref<AttachableItem> item)
{
    InLevel::RemoveItem(item);
    m_Rays = {};
    SetAnimationParameter("Hold_nut", false);
    m_TimeHoldingScoreItem = m_ScoringCounter = 0;
    if (const auto camera = runJumpSceneContext->SpecificCameraController())
        camera->UntrackObject(MovableRoot()->object);
    SetPhoneParameter(GubboClientState::NONE);
}

void RunJumpPlayer::LoseCoconut()
{
    constexpr float aboveHead = .9f; // metres
    if (!IsCarrier())
        return;
    const Vector3 head = Puppet->GetBoneTransform(BasePuppetBehaviour::Bone::HEAD)->transform().Position();
    RemoveAllItems();
    runJumpSceneContext->SpecificGameState()->RespawnCoconut(head + Up * aboveHead);
}

void RunJumpPlayer::OnPhysicsStep()
{
    InLevel::OnPhysicsStep();
    if (IsCarrier() && IsInPlay())
        MeetLeapers();
}

// A player who leaps at the coconut, or at the head below it, counts as colliding with the carrier, even without touching its body. Second
// jumps don't count, because pressing all the time would be enough. Leaps from a platform above the coconut don't count either.
void RunJumpPlayer::MeetLeapers()
{
    constexpr float coconut = 2.5f, radius = 1.1f; // metres above the carrier's feet; metres around the coconut, as large as it looks
    const Vector3 middle = MovableRoot()->Position() + Up * coconut;
    for (const Ref<Collider>& near : Physics::CollidersInSphere(middle, radius, LayerMask::Of({"GamePlayer"})))
        if (const Ref<RunJumpPlayer> other = RunnerOf<RunJumpPlayer>(*near->object);
            other && other->IsInPlay() && !other->GroundCheck && other->JumpCounter == 1 &&
            other->MovableRoot()->Position().y - other->GroundDistance() < middle.y)
            other->CollidedWithPlayer(*this, false);
}

void RunJumpPlayer::CollidedWithPlayer(HoldJumpPlayer& other, bool changeDirection)
{
    InLevel::CollidedWithPlayer(other, changeDirection);
    auto& carrier = dynamic_cast<RunJumpPlayer&>(other);
    const float safeFor = runJumpSceneContext->RunJumpRules()->CoconutPassCooldown;
    if (carrier.IsCarrier() && carrier.m_TimeHoldingScoreItem > safeFor && !HasAnyItem())
        StealFrom(carrier);
}

void RunJumpPlayer::StealFrom(RunJumpPlayer& carrier)
{
    constexpr float itSinksIn = .5f; // seconds
    carrier.m_HeldLastTime = carrier.m_TimeHoldingScoreItem;
    const std::vector<Ref<AttachableItem>>& items = carrier.CurrentItems();
    const Ref<AttachableItem> coconut = *std::ranges::find(items, ItemType::StickyScorePerTime, &AttachableItem::itemType);
    coconut->DetachFromPlayer(true, false);
    coconut->AttachToPlayer(this, true);
    Play(Rules()->CoconutCollectSound);
    if (CanScore()) { // false when the time is up
        PlayRididIpecificAudio(AudioList::Sounds::CHS_DUMMY_STEAL);
        Say("GEN_HYPE_STEAL_A");
    }
    StartDelayedAction(carrier, {&carrier, &RunJumpPlayer::Grieve}, itSinksIn);
}

void RunJumpPlayer::Grieve()
{
    constexpr float dear = 3; // seconds: an ape that has held the coconut for longer complains
    SetAnimationTrigger("Robbed");
    if (m_HeldLastTime > dear)
        PlayRididIpecificAudio(AudioList::Sounds::CHS_DUMMY_DROP);
}

void RunJumpPlayer::PlayerHitByGhost(int32_t, Vector3)
{
    PlayRididiCollisionFX();
    if (HasAnyItem()) {
        Play(Rules()->CoconutCollectSound);
        Play(AudioList::Sounds::GEN_HYPE_BOB_NEGATIVE_A);
        PlayTowardsCamera(ParticleList::ParticleSystems::PRT_VOL_MONKEY_AIRSTOMP);
        LoseCoconut();
        RemoveAllItems(); // other items that it carries
    }
    ChangeDirection(false);
}
