#include "RhinoBarrels.h"
#include "game/foundation/Extensions.h"
#include "game/level/spawns/SpawnManager.h"

REGISTER(RhinoBarrel)
REGISTER(BarrelLauncher)
REGISTER(RhinoSpawnManager)
REGISTER(CyclingTeleport)
REGISTER(RhinoJumpCollectibleItem)
REGISTER(RhinoJumpBanana)
REGISTER(RhinoJumpBouncingBongo)

// Barrels

static bool IsEndOfTrack(const SceneObject& thing) { return thing.tag == "Persistant"; }

void RhinoBarrel::OnCreate()
{
    InLevel::OnCreate();
    for (const Ref<CollisionEventSender>& hitVolume : CollisionTriggerDelegateList)
        hitVolume->TriggerEnterEvent.Add(this, &RhinoBarrel::OnTriggerEntered);
}

void RhinoBarrel::OnTriggerEnter(Collider& other)
{
    if (other.object->tag == "RollingTrigger")
        OnRollingTriggered(*this);
}

void RhinoBarrel::OnContactStart(const Contact& contact)
{
    if (m_IsDestructing)
        return;
    if (IsEndOfTrack(*contact.collider->object))
        FinishRun();
    else if (!m_IsRolling && !rhinoJumpSceneContext->SpecificGameState()->ScoringDisabled())
        AudioHelper::PlayAudio(rhinoJumpSceneContext->RhinoJumpRules()->BarrelBounceSfx);
}

void RhinoBarrel::OnPhysicsStep()
{
    constexpr float rolls = 1; // metres per second
    if (const float speed = cachedRigidbody()->Velocity().x; std::abs(speed) > rolls)
        m_JumpOverCheckOnRight = speed < 0; // may change, because teleports can lead to the other side
    TurnLid();
    if (CanRewardJumpOver && m_CheckJumpingOver)
        CheckScoringTrigger();
    constexpr float still = .3f, patience = 1.5f; // metres per second; seconds: a barrel that got stuck must not hold up the game
    m_RestedFor = glm::length(cachedRigidbody()->Velocity()) < still ? m_RestedFor + Time::step : 0;
    if (m_RestedFor > patience && !m_IsDestructing)
        FinishRun();
}

// Turns the barrel's lid slightly in the direction in which the barrel rolls. Otherwise, the barrel would look like a ball.
void RhinoBarrel::TurnLid()
{
    constexpr float turn = 32; // degrees
    if (m_Body)
        m_Body->SetLocalEulerAngles({0, m_JumpOverCheckOnRight ? turn : -turn, 0});
    if (m_Staves)
        m_Staves->SetLocalEulerAngles({0, 0, -transform().EulerAngles().z});
}

void RhinoBarrel::OnTriggerEntered(Collider& other, Ref<SceneObject>)
{
    if (m_IsDestructing)
        return;
    const bool isPlayer = LayerMask::Of({"GamePlayer", "NoPlayerCollision"}).Has(other.object->layer);
    if (const auto player = isPlayer ? other.object->InParents<RhinoJumpPlayer>() : nullptr)
        HitPlayer(*player);
    else if (IsEndOfTrack(*other.object) && !IsItsOwnSide(*other.object)) // the barrel has to leave its ramp first
        FinishRun();
}

void RhinoBarrel::HitPlayer(RhinoJumpPlayer& player)
{
    if (!CanRewardPlayerHits && !m_PlayersHit.insert(&player).second)
        return;
    const bool isStomped = ContainsRewards() && player.IsAirStomping();
    if (isStomped)
        player.BreakBananaBarrel();
    else
        player.GetHitByRhino(*this);
    if (IsBreakable)
        return SelfDestruct(!isStomped, isStomped);
    AudioHelper::PlayAudio(rhinoJumpSceneContext->RhinoJumpRules()->BarrelHitPlayerSfx);
    Show("Hits");
}

// Rewards players in the box behind the barrel, because they have leapt over it.
void RhinoBarrel::CheckScoringTrigger()
{
    const RhinoJumpRules& rules = *rhinoJumpSceneContext->RhinoJumpRules();
    const Vector3 behind =
        Right * (m_JumpOverCheckOnRight ? rules.JumpOverHorizontalTriggerDistance : -rules.JumpOverHorizontalTriggerDistance);
    for (const Ref<Collider>& body : Physics::CollidersInBox(transform().Position() + behind, rules.JumpOverHorizontalTriggerSize,
                                                             Quaternion(1, 0, 0, 0), LayerMask::Of({"GamePlayer", "NoPlayerCollision"})))
        if (const auto player = body->object->InParents<RhinoJumpPlayer>())
            Reward(*player);
}

void RhinoBarrel::RewardPlayers()
{
    rhinoJumpSceneContext->PlayerManager()->ForEach<RhinoJumpPlayer>([this](RhinoJumpPlayer& player) { Reward(player); });
}

void RhinoBarrel::Reward(RhinoJumpPlayer& player)
{
    if (m_PlayersHit.contains(&player) || !m_PlayersRewarded.insert(&player).second)
        return;
    player.JumpedOverSuccessfully();
    Show("Leapt over");
}

void RhinoBarrel::Show(const char* trigger) const
{
    if (const auto animator = object->Get<Animator>())
        animator->SetTrigger(trigger);
}

void RhinoBarrel::FinishRun()
{
    if (CanRewardJumpOver)
        RewardPlayers();
    SelfDestruct(false, false);
}

void RhinoBarrel::SelfDestruct(bool isPlayerHit, bool isDestroyedByPlayer)
{
    m_IsDestructing = true;
    m_CheckJumpingOver = m_IsRolling = false;
    BREvents::Raise(BarrelDestroyedEvent{.Barrel = this, .IsPlayerHit = isPlayerHit, .IsDestroyedByPlayer = isDestroyedByPlayer});
    Destroy(object);
}

void BarrelLauncher::OnTriggerEnter(Collider& other)
{
    if (other.object->tag != m_TriggerTag)
        return;
    const Ref<RigidBody> body = other.Body();
    body->SetVelocity(Vector3(0));
    body->AddForce(m_ForceVector);
    if (m_TriggerLaunchEvent)
        BREvents::Raise(BarrelLaunchedEvent{.Barrel = other.object->InParents<RhinoBarrel>()});
}

// Spawning

void RhinoSpawnManager::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &RhinoSpawnManager::OnBarrelLaunched);
    BREvents::AddListener(this, &RhinoSpawnManager::OnBarrelDestroyed);
    BREvents::AddListener(this, &RhinoSpawnManager::OnScoringDisabled);
}

void RhinoSpawnManager::OnDestroy()
{
    InLevel::OnDestroy();
    m_RollingClipHandle = AudioClipHandle::ReleaseHandle(m_RollingClipHandle);
}

void RhinoSpawnManager::Toggle(bool on)
{
    m_Toggled = on;
    if (m_SpawnCounter < 0)
        m_SpawnCounter = InitialSpawnTime;
}

void RhinoSpawnManager::OnFrame()
{
    if (!m_Toggled || (m_DisableSpawnerWhileRhinoActive && IsBarrelActive()))
        return;
    if ((m_SpawnCounter -= Time::delta) < 0 && Spawn(*m_SpawnManager))
        m_SpawnCounter = SpawnRange.RandomValue();
    if (m_UseExtraSpawn && (m_ExtraSpawnCounter -= Time::delta) < 0 && Spawn(*m_ExtraSpawnManager))
        m_ExtraSpawnCounter = ExtraSpawnRange.RandomValue();
}

bool RhinoSpawnManager::Spawn(SpawnManager& places)
{
    const Ref<Transform> top = RhinosToSpawn.empty() ? nullptr : places.GetNextSpawnPoint();
    if (!top)
        return false;
    const Vector3 place = top->Position();
    const auto barrel = Instantiate(NextBarrel(), place, Quaternion(1, 0, 0, 0), transform())->Get<RhinoBarrel>();
    barrel->Initialize(place.x > 0);
    if (const Ref<Transform> waiting = top->Find("Waits")) // a preview of the barrel, shown since the introduction
        Destroy(waiting->object);
    else
        barrel->Show("Comes");
    barrel->OnRollingTriggered.Add(this, &RhinoSpawnManager::OnBarrelStartedRolling);
    const RhinoJumpRules& rules = *rhinoJumpSceneContext->RhinoJumpRules();
    ParticleHelper::PlayParticleSystem(rules.RhinoSpawnParticle, place, ParticleHelper::ToCamera(place));
    AudioHelper::PlayAudio(rules.BarrelSpawnSfx);
    return true;
}

Ref<SceneObject> RhinoSpawnManager::NextBarrel()
{
    if (m_NextBarrels.empty()) {
        m_NextBarrels = RhinosToSpawn;
        if (m_RandomizeSpawns)
            Shuffle(m_NextBarrels);
    }
    return PopFirst(m_NextBarrels);
}

// One sound for all rolling barrels

void RhinoSpawnManager::OnBarrelStartedRolling(RhinoBarrel& barrel)
{
    if (rhinoJumpSceneContext->SpecificGameState()->ScoringDisabled())
        return;
    barrel.ToggleRolling(true);
    if (m_RollingClipHandle)
        return;
    D::AudioLog("DEBUG : Started Roll sound.");
    m_RollingClipHandle = AudioHelper::PlayAudio(rhinoJumpSceneContext->RhinoJumpRules()->BarrelRollSfx);
}

void RhinoSpawnManager::OnBarrelLaunched(const BarrelLaunchedEvent& event)
{
    AudioHelper::PlayAudio(rhinoJumpSceneContext->RhinoJumpRules()->BarrelLaunchedAtPlayersSfx);
    if (event.Barrel) {
        event.Barrel->ToggleJumpOverDetection(true);
        event.Barrel->ToggleRolling(false);
    }
    StopRollSoundWhenNoneRolls();
}

void RhinoSpawnManager::OnBarrelDestroyed(const BarrelDestroyedEvent&) { StopRollSoundWhenNoneRolls(); }

void RhinoSpawnManager::StopRollSoundWhenNoneRolls()
{
    const auto rolls = [](const Ref<RhinoBarrel>& barrel) { return barrel->IsRolling(); };
    if (!m_RollingClipHandle || std::ranges::any_of(Barrels(), rolls))
        return;
    D::AudioLog("DEBUG : Stopping Roll sound.");
    m_RollingClipHandle = AudioClipHandle::ReleaseHandle(m_RollingClipHandle);
}

void RhinoSpawnManager::OnScoringDisabled(const OnScoringDisabledEvent&)
{
    D::AudioLog("DEBUG : Stopping Roll sound - level end.");
    m_RollingClipHandle = AudioClipHandle::ReleaseHandle(m_RollingClipHandle);
}

// The teleport

void CyclingTeleport::OnFrame()
{
    GenericTeleport::OnFrame();
    if ((m_CycleCounter += Time::delta) <= m_TeleportCycleDelay)
        return;
    m_CycleCounter = 0;
    SwitchToNextTeleport();
}

void CyclingTeleport::SwitchToNextTeleport()
{
    constexpr float opens = .3f; // seconds
    if (m_TeleportList.empty())
        return;
    const int count = static_cast<int>(m_TeleportList.size());
    m_CurrentTeleportIndex = m_randomizeTeleports ? Random::game.Range(0, count) : (m_CurrentTeleportIndex + 1) % count;
    D::GameWarning((m_randomizeTeleports ? "DEBUG : Teleport randomized : " : "DEBUG : Teleport cycled : ") +
                   std::to_string(m_CurrentTeleportIndex));
    m_TeleportToTeleport = m_TeleportList[m_CurrentTeleportIndex];
    if (m_Whirl)
        ScaleTo(*m_Whirl, HasTarget() ? 1.f : 0.f, opens).SetClock(Clock::Game);
}

// Bananas

void RhinoJumpCollectibleItem::OnPickup(ServerPlayer& player)
{
    InLevel::OnPickup(player);
    if (const auto jumper = Ref(&player).As<RhinoJumpPlayer>())
        jumper->CollectItem(m_ScoreType);
    OnPickupEvent(*this);
}

void RhinoJumpBanana::OnCreate()
{
    BRGameObject::OnCreate();
    object->Get<SphereCollider>()->SetEnabled(false);
}

void RhinoJumpBanana::GetInPosition(const ValueCurve& heights, Vector3 to, float seconds) { StartRoutine(FlyCR(heights, to, seconds)); }

Routine RhinoJumpBanana::FlyCR(ValueCurve heights, Vector3 to, float seconds)
{
    const Vector3 from = transform().Position();
    for (float passed = 0; passed < seconds; passed += Time::delta, co_await NextFrame()) {
        const float share = passed / seconds;
        Vector3 place = glm::mix(from, to, share);
        place.y = glm::mix(from.y, to.y, heights.Evaluate(share));
        transform().SetPosition(place);
    }
    transform().SetPosition(to);
    object->Get<SphereCollider>()->SetEnabled(true);
}

// Drums

void RhinoJumpBouncingBongo::OnInit()
{
    InLevel::OnInit();
    const RandomSpan& force = rhinoJumpSceneContext->RhinoJumpRules()->BongoExtraForce;
    m_ExtraForceSpan = {force.Min, force.Max};
}

void RhinoJumpBouncingBongo::GiveForce(Vector3 force, ServerPlayer& player, Vector3)
{
    player.MovableRoot()->AddForce(force, ForceMode::Impulse);
}
