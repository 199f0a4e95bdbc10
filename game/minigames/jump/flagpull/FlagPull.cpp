#include "FlagPull.h"
#include "FlagPullPole.h"
#include "game/fx/ParticleHelper.h"

REGISTER(FlagPullRules)
REGISTER(FlagPullServerSceneContext)
REGISTER(FlagPullGameState)
REGISTER(FlagPullPlayer)
REGISTER(FlagPullAI)

Routine FlagPullGameState::OnEnterGameplayStateCR(FSMState* from)
{
    co_await GameStateBase::OnEnterGameplayStateCR(from);
    m_PlayerManager->ForEach<FlagPullPlayer>([](FlagPullPlayer& player) { player.StopIntro(); });
}

void FlagPullGameState::OnGameTimerFinished()
{
    m_Pole->StopFlagInteraction();
    GameStateBase::OnGameTimerFinished();
}

// Players

void FlagPullPlayer::OnPlayerInitialized()
{
    WobbleJumpPlayer::OnPlayerInitialized();
    Wobbler()->HingeAttachingStartedEvent.Add(this, &FlagPullPlayer::OnAttachingStarted);
    Wobbler()->HingeAttachedCompleteEvent.Add(this, &FlagPullPlayer::OnAttachedComplete);
}

bool FlagPullPlayer::IsOnPole() const
{
    const Ref<SceneObject> surface = Wobbler()->Surface();
    return surface && surface->tag == "Pole";
}

Ref<FlagRing> FlagPullPlayer::RingAhead(float seconds) const
{
    constexpr float step = .05f, longest = 1.5f; // seconds
    const Vector3 speed = GetShootDirection(seconds) * (Rules()->jumpStrength / MovableRoot()->mass);
    Vector3 place = Puppet->Pelvis()->transform().Position();
    for (float flown = step / 2; flown < longest; flown += step) {
        const Vector3 way = (speed + Physics::gravity * flown) * step;
        RayHit hit;
        if (Physics::CastRay(place, Normalize(way), hit, glm::length(way), LayerMask::Of({"GameplayGround"}), Triggers::Ignore))
            return hit.collider->object->tag == "Pole" ? flagPullSceneContext->SpecificGameState()->FlagPole()->RingAt(hit.point) : nullptr;
        place += way;
    }
    return nullptr;
}

// Ignores presses on the mast, because most people keep tapping, and would let go of the flag that they hoist.
void FlagPullPlayer::OnPlayerButtonDownEvent(uint8_t buttonId)
{
    if (!IsOnPole())
        WobbleJumpPlayer::OnPlayerButtonDownEvent(buttonId);
}

void FlagPullPlayer::OnAttachingStarted(Vector3 place)
{
    if (!IsOnPole())
        return;
    D::GameLogFormat("DEBUG : [{0}] attaching started.", object->name);
    BREvents::Raise(PlayerAttachingStartedEvent{.Player = this, .Position = place});
}

void FlagPullPlayer::OnAttachedComplete(Vector3 place)
{
    if (!IsOnPole())
        return;
    D::GameLogFormat("DEBUG : [{0}] attaching complete. Attached currently = [{1}]", object->name, m_AttachedToPole);
    m_AttachedToPole = true;
    BREvents::Raise(PlayerAttachedToPoleEvent{.Player = this, .Position = place});
}

void FlagPullPlayer::AvoidPole(float seconds)
{
    m_DetachCounter = seconds;
    Wobbler()->UnattachableTagsList.clear();
    if (seconds > 0)
        Wobbler()->UnattachableTagsList.push_back("Pole");
}

void FlagPullPlayer::PrepareForJump()
{
    WobbleJumpPlayer::PrepareForJump();
    AudioHelper::PlayAudio(flagPullSceneContext->FlagPullRules()->PlayerJumpsSfx);
    const bool wasAttached = std::exchange(m_AttachedToPole, false);
    AvoidPole(wasAttached ? flagPullSceneContext->FlagPullRules()->ReAttachDelay : 0);
    if (wasAttached)
        BREvents::Raise(PlayerDetachedFromPoleEvent{.Player = this});
}

void FlagPullPlayer::OnGroundOnEnter(FSMState* from)
{
    WobbleJumpPlayer::OnGroundOnEnter(from);
    m_AttachedToPole = false;
    AvoidPole(0);
}

void FlagPullPlayer::JumpWithForce(Vector3 force)
{
    force.x *= Wobbler()->LaunchAxis().x < 0 ? -1 : 1;
    Jump(force, false);
}

void FlagPullPlayer::OnFrame()
{
    WobbleJumpPlayer::OnFrame();
    if (m_DetachCounter > 0 && (m_DetachCounter -= Time::delta) <= 0)
        AvoidPole(0);
    SweepPole();
}

// Throws off apes that cling to the mast when this ape flies into them. Clinging apes collide with nobody, so this one searches for them.
void FlagPullPlayer::SweepPole()
{
    const Ref<FlagPullGameState> game = flagPullSceneContext->SpecificGameState();
    if (!game->DetachesSliders() || !IsInState(EPlayerState::IN_AIR) || stateTime() < Rules()->PlayerCollisionReEnableInterval)
        return;
    constexpr float near = .5f; // metres from its middle
    const Vector3 middle = MovableRoot()->object->Get<Collider>()->WorldBounds().center;
    for (const Ref<Collider>& collider : Physics::CollidersInSphere(middle, near, LayerMask::Of({"NoPlayerCollision"})))
        if (const auto clinging = collider->object->InParents<FlagPullPlayer>(); clinging && clinging->IsAttachedToPole())
            game->FlagPole()->ForcePlayerOffPole(*clinging);
}

void FlagPullPlayer::ScoredOnTop()
{
    Score({}, object, flagPullSceneContext->FlagPullRules()->PointsForTop);
    using enum AudioList::Sounds;
    AudioHelper::PlayAudio(IsInBonusPeriod() ? FLAG_HYPE_BOB_FLAGSUP_BONGO : FLAG_HYPE_BOB_FLAGSUP);
}

// The AI player stomps when it flies over its target.
bool FlagPullAI::ShouldExtraJump()
{
    return !Jumper()->IsInAirStomp() && std::ranges::any_of(Physics::CastRayAll(Jumper()->MovableRoot()->Position(), -Up),
                                                            [](const RayHit& hit) { return hit.collider->object->tag == "Objective"; });
}
