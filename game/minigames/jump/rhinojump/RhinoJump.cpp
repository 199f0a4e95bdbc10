#include "game/characters/PlayerAvatarView.h"
#include "game/foundation/Extensions.h"
#include "game/level/spawns/GeneratedSpawns.h"
#include "RhinoBarrels.h"

REGISTER(RhinoJumpRules)
REGISTER(RhinoJumpServerSceneContext)
REGISTER(RhinoJumpGameState)
REGISTER(RhinoJumpPlayer)
REGISTER(RhinoJumpAI)

void RhinoJumpGameState::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &RhinoJumpGameState::OnBarrelDestroyed);
}

Routine RhinoJumpGameState::OnEnterGameplayStateCR(FSMState* from)
{
    co_await GameStateBase::OnEnterGameplayStateCR(from);
    m_RhinoSpawnManager->Toggle(true);
    m_PlayerManager->ForEach<RhinoJumpPlayer>([](RhinoJumpPlayer& player) { player.StopIntro(); });
    m_CountdownFinished = true;
}

void RhinoJumpGameState::OnFrame()
{
    GameStateBase::OnFrame();
    if (!m_CountdownFinished || m_ExtraSpawnerEnableTime < 0 || !IsInState(GAMEPLAY))
        return;
    m_GameplayStateCounter += Time::delta;
    if (m_GameplayStateCounter > m_ExtraSpawnerEnableTime)
        m_RhinoSpawnManager->m_UseExtraSpawn = true;
}

// The end

void RhinoJumpGameState::OnGameTimerFinished()
{
    m_RhinoSpawnManager->SetEnabled(false);
    (m_RhinoSpawnManager->IsBarrelActive() ? m_InOvertime : m_ScoringDisabled) = true;
    GameStateBase::OnGameTimerFinished();
}

bool RhinoJumpGameState::CanFinishTheGame() { return !m_InOvertime || !m_RhinoSpawnManager->IsBarrelActive(); }

Routine RhinoJumpGameState::OnEnterResultGameCR(FSMState* from)
{
    DisableScoring();
    co_await GameStateBase::OnEnterResultGameCR(from);
}

void RhinoJumpGameState::DisableScoring()
{
    m_ScoringDisabled = true;
    BREvents::Raise(OnScoringDisabledEvent{});
}

// Broken barrels

void RhinoJumpGameState::OnBarrelDestroyed(const BarrelDestroyedEvent& event)
{
    const RhinoJumpRules& rules = *rhinoJumpSceneContext->RhinoJumpRules();
    const Vector3 place = event.Barrel->transform().Position();
    ParticleHelper::PlayParticleSystem(event.IsDestroyedByPlayer ? rules.BananaBarrelDestroyedParticle : rules.BarrelDestroyedParticle,
                                       place, ParticleHelper::ToCamera(place));
    AudioHelper::PlayAudio(rules.BarrelBreakSfx);
    if (!m_InOvertime && event.IsPlayerHit && event.Barrel->ContainsRewards())
        SpreadBananas(*event.Barrel);
}

void RhinoJumpGameState::SpreadBananas(const RhinoBarrel& barrel)
{
    const RhinoJumpRules& rules = *rhinoJumpSceneContext->RhinoJumpRules();
    for (int left = Random::game.Range(barrel.MinimumRewardItems, barrel.MaximumRewardItems + 1); left > 0; --left) {
        const Ref<Transform> place = m_BananaPositionSpawner->GetNextSpawnPoint(++m_BananaItemCounter);
        if (!place)
            return;
        const Ref<SceneObject> banana = Instantiate(m_BananaPrefab, barrel.transform().Position(), place->Rotation(), transform());
        const Ref<RhinoJumpCollectibleItem> item = banana->Get<RhinoJumpCollectibleItem>();
        item->ItemId = m_BananaItemCounter;
        if (const auto grid = m_BananaPositionSpawner.As<ManualGridSpawnManager>())
            item->OnPickupEvent.Add(Callback<void(RhinoJumpCollectibleItem&)>(
                [grid](RhinoJumpCollectibleItem& taken) { grid->ReleasePosition(taken.ItemId); }));
        banana->Get<RhinoJumpBanana>()->GetInPosition(rules.BarrelSpawnYPath, place->Position(), rules.BarrelRewardsPositioningDuration);
    }
}

// Players

void RhinoJumpPlayer::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &RhinoJumpPlayer::OnBarrelLaunched);
}

void RhinoJumpPlayer::OnPlayerInitialized()
{
    InLevel::OnPlayerInitialized();
    m_HitFlash = FindRecursive(AvatarView->transform(), "Gubbo_Body")->object->Add<BlinkEffect>();
    const Ref<Material> fur = avatarInfo->GetAvatarMaterial(AvatarInfo::AvatarMaterialType::FUR);
    m_HitFlash->Material = fur->MakeCopy();
    m_HitFlash->Material->color = Lerp(fur->color, fur->Get<Color>("_SecondColor"), .7f);
}

void RhinoJumpPlayer::OnDestroy()
{
    if (m_HitFlash)
        Destroy(m_HitFlash->Material);
    InLevel::OnDestroy();
}

// The phone doesn't mention leaning: any leap clears a barrel, and players who wait for the right lean are hit.
void RhinoJumpPlayer::ChangeToDefaultState()
{
    InLevel::ChangeToDefaultState();
    if (ClientState)
        ClientState->ActionButtonText = "CLIENT_CONTROLS_WOBBLE";
}

// Apes on the ground brace themselves for a barrel that comes.
void RhinoJumpPlayer::OnBarrelLaunched(const BarrelLaunchedEvent& event)
{
    const bool isInDanger = event.Barrel && !event.Barrel->ContainsRewards() && IsInState(EPlayerState::ON_GROUND);
    if (isInDanger && !Wobbler()->IsOnHead())
        SetAnimationTrigger("Brace");
}

void RhinoJumpPlayer::PrepareForJump()
{
    WobbleJumpPlayer::PrepareForJump();
    AudioHelper::PlayAudio(rhinoJumpSceneContext->RhinoJumpRules()->PlayerJumpsSfx);
}

void RhinoJumpPlayer::HandleScoreChange(int32_t points)
{
    if (points != 0 && !rhinoJumpSceneContext->SpecificGameState()->ScoringDisabled())
        Score({}, object, points);
}

void RhinoJumpPlayer::JumpedOverSuccessfully()
{
    const std::vector<int32_t>& points = rhinoJumpSceneContext->RhinoJumpRules()->ScoreForJumpingOverList;
    if (points.empty())
        return;
    const size_t leaps = ++m_SuccessfullJumps;
    HandleScoreChange(points[std::min(leaps, points.size()) - 1]);
}

void RhinoJumpPlayer::GetHitByRhino(const RhinoBarrel& barrel)
{
    const RhinoJumpRules& rules = *rhinoJumpSceneContext->RhinoJumpRules();
    if (!barrel.ContainsRewards())
        m_HitFlash->StartBlinking(12, .5f);
    if (IsInState(EPlayerState::ON_GROUND)) {
        Jump(Wobbler()->SurfaceNormal() * rules.BarrelHitForce, false);
        m_CanJump = true; // with `multipleJumps`, the next press is a jump in the air
    } else if (IsInState(EPlayerState::IN_AIR)) {
        MovableRoot()->SetVelocity(Vector3(0));
        MovableRoot()->AddForce(Up * rules.BarrelHitForce, ForceMode::Impulse);
    }
    SetAnimationTrigger("Hit");
    rhinoJumpSceneContext->CameraController()->ShakeSmall();
    m_SuccessfullJumps = 0;
    if (!barrel.ContainsRewards())
        HandleScoreChange(barrel.CanRewardPlayerHits ? rules.ScoreRewardForHit : -rules.ScorePenaltyForHit);
    if (!rhinoJumpSceneContext->SpecificGameState()->ScoringDisabled())
        AudioHelper::PlayAudio(rules.PlayerHitSfx);
}

void RhinoJumpPlayer::CollectItem(EScoreType type)
{
    if (type == EScoreType::MEGABANANA)
        HandleScoreChange(rhinoJumpSceneContext->RhinoJumpRules()->ScorePerBananaCollect);
}
