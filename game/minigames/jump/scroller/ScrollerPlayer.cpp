#include "ScrollerPlayer.h"
#include "engine/data/Resources.h"
#include "game/fx/ParticleHelper.h"
#include "game/ui/shared/PlayerColored.h"
#include "ScrollerDanger.h"

REGISTER(ScrollerPlayer)

void ScrollerPlayer::OnPlayerInitialized()
{
    InLevel::OnPlayerInitialized();
    if (m_RespawnCarrier) {
        m_currentCarrier = Instantiate(m_RespawnCarrier, MovableRoot()->transform());
        ApplyPlayerColors(playerData, *m_currentCarrier);
    }
    ShowCarrier(false);
    ScrollerSceneContext->SpecificCameraController()->TrackObject(MovableRoot()->object,
                                                                  ScrollerSceneContext->ScrollerRules()->NonLeaderPlayerWeight);
}

void ScrollerPlayer::OnPlayerSpawned()
{
    const bool facesLeft = MovableRoot()->transform().Forward().x < 0;
    InLevel::OnPlayerSpawned();
    if (facesLeft)
        ChangeDirection(true);
    initialRotation = MovableRoot()->transform().Rotation();
    m_FliesTo = MovableRoot()->Position();
}

void ScrollerPlayer::ShowCarrier(bool show)
{
    if (m_currentCarrier)
        m_currentCarrier->SetActive(show);
}

// Shrinks the balloon at the end of the flight, so that it sets the player down and doesn't rise behind the scores.
void ScrollerPlayer::LetAirOut(float way) const
{
    constexpr float lastPart = .45f, smallest = .3f; // share of the way; share of its size
    if (m_currentCarrier)
        m_currentCarrier->transform().SetLocalScale(Vector3(std::clamp((1 - way) / lastPart, smallest, 1.f)));
}

// Swimming

void ScrollerPlayer::OnIdleExit(FSMState* to)
{
    InLevel::OnIdleExit(to);
    if (Swims() && ClientState)
        ClientState->ActionButtonText = "CLIENT_CONTROLS_SWIM";
}

void ScrollerPlayer::OnPlayerButtonDownEvent(uint8_t buttonId)
{
    if (Swims()) {
        JumpCounter = 0;
        if (IsInState(JUMP)) // the next stroke doesn't wait for the end of the last one
            ChangeState(FALLING);
    }
    InLevel::OnPlayerButtonDownEvent(buttonId);
}

void ScrollerPlayer::OnPhysicsStep()
{
    InLevel::OnPhysicsStep();
    if (!Puppet || !Swims())
        return;
    if (IsInPlay())
        Glide();
    if (Time::game >= m_BubblesAt)
        BlowBubbles();
}

// Each stroke lifts the swimmer and takes some of its forward speed, which it regains while it glides between two strokes. So a button
// masher goes straight up, past the bananas.
void ScrollerPlayer::Glide()
{
    constexpr float speedsUp = 1.5f; // share of the missing speed that it regains per second
    const Vector3 now = Velocity();
    const float ahead = std::max(now.x * Direction(), 0.f);
    MovableRoot()->SetVelocity({Direction() * Lerp(ahead, Rules()->RunningForce, speedsUp * Time::delta), now.y, now.z});
}

void ScrollerPlayer::BlowBubbles()
{
    constexpr float crown = .9f; // metres from the neck up to the bubbles, which must not hide the face
    const auto bubbles = ScrollerSceneContext->ScrollerRules()->MouthBubblesPFX;
    m_BubblesAt = Time::game + Random::cosmetic.Range(1.5f, 2.5f);
    Transform& head = Puppet->GetBoneTransform(BasePuppetBehaviour::Bone::HEAD)->transform();
    if (bubbles != ParticleList::ParticleSystems::NONE)
        ParticleHelper::PlayParticleSystem(bubbles, head.Position() + Up * crown, Up, -1, false, head, true);
}

// Caught by the flood

void ScrollerPlayer::FlyTo(Vector3 place, float later)
{
    m_FliesTo = place;
    m_FliesLonger = later;
    PlayRespawnEffect();
    ChangeState(RESPAWN);
}

Routine ScrollerPlayer::OnRespawnEnterCR(FSMState*)
{
    const ScrollerRules& rules = *ScrollerSceneContext->ScrollerRules();
    JumpCounter = 0;
    PlayerInputEnabled = ShouldCheckCollisions = false;
    if (CanScore()) // false when the time is up
        Play(rules.RespawnVO);
    Play(rules.RespawnSFX);
    Puppet->StopRigidbodies();
    ScrollerSceneContext->CameraController()->ShakeSmall();
    SetAnimatorTrigger("Floating");
    MovableRoot()->object->layer = Layer("NoCollision"); // flies through planks and other players
    ShowCarrier(true);
    m_RotationAfterFlight = MovableRoot()->Rotation();
    FaceCamera();

    constexpr float inFront = 2.2f; // metres towards the camera: leaves the waves immediately, and passes in front of planks
    constexpr float aboveWaves = 2; // metres above waves that have risen meanwhile, so that the player can at least jump
    constexpr float belowView = 4.3f, popsUp = .12f; // metres below the image's centre, with all of the ape in view; seconds to get there
    const Vector3 from = MovableRoot()->Position();
    const float takes = rules.RespawnDuration + std::exchange(m_FliesLonger, 0.f);
    for (float passed = 0; passed < takes; passed += Time::delta) {
        const float way = passed / takes;
        m_FliesTo.y = std::max(m_FliesTo.y, ScrollerSceneContext->DangerManager()->Surface() + aboveWaves);
        LetAirOut(way);
        Vector3 place = from + (m_FliesTo - from) * RespawnCurve.Evaluate(way) - Forward * (inFront * std::sin(std::sqrt(way) * Pi));
        const float lowest = ScrollerSceneContext->View().y - belowView;
        place.y += std::max(lowest - place.y, 0.f) * std::min(passed / popsUp, 1.f);
        MovableRoot()->SetPosition(place);
        MovableRoot()->SetVelocity(Vector3(0));
        co_await NextFrame();
    }
    ChangeState(RUN);
}

void ScrollerPlayer::OnRespawnExit(FSMState* to)
{
    FaceDirection(m_RotationAfterFlight);
    MovableRoot()->SetPosition(m_FliesTo); // also if the game ends during the flight, because there is no floor in front of the planks
    PlayerInputEnabled = ShouldCheckCollisions = true;
    MovableRoot()->object->layer = Layer("GamePlayer");
    ShowCarrier(false);
    InLevel::OnRespawnExit(to);
}

void ScrollerPlayer::PlayRespawnEffect()
{
    const ScrollerRules& rules = *ScrollerSceneContext->ScrollerRules();
    if (rules.RespawningParticles != ParticleList::ParticleSystems::NONE)
        if (const auto effect = ParticleHelper::PlayParticleSystem(rules.RespawningParticles, VisualsCenter->Position(), Up,
                                                                   rules.RespawnDuration, false, VisualsCenter))
            effect->SetPlayerColor(*this);
    Play(AudioList::Sounds::GEN_CH_SPAWN);
}

void ScrollerPlayer::PlayerHitByGhost(int32_t, Vector3)
{
    if (!IsInPlay()) // while the player is carried up or after the game, a hit would make it play on
        return;
    PlayTowardsCamera(ParticleList::ParticleSystems::PRT_COLLISIONEFFECT);
    Play(AudioList::Sounds::GEN_CH_HIT_WALL);
    ChangeDirection(false);
    MovableRoot()->SetVelocity({Direction() * m_GhostBounce.x, m_GhostBounce.y, 0});
    ChangeState(FALLING);
}

// Points and the end

void ScrollerPlayer::OnPlayerScored(EnumValue scoreType, Ref<SceneObject> sender, int32_t points, bool playEffects)
{
    InLevel::OnPlayerScored(scoreType, sender, points, playEffects);
    if (points > 1 && playEffects)
        Play(AudioList::Sounds::GEN_HYPE_BOB_BANANABUNCH);
}

void ScrollerPlayer::OnResultEnter(FSMState* from)
{
    constexpr float aboveShelf = 3.7f, highest = .9f; // metres above the start of the finish; metres of a leap
    InLevel::OnResultEnter(from);
    const auto game = ScrollerSceneContext->SpecificGameState();
    const float top = ScrollerSceneContext->SpecificCameraController()->finishPos + aboveShelf;
    const float leap = std::clamp(top - MovableRoot()->Position().y, 0.f, highest);
    if (game->IsWonAtTop() && game->IsCheered(*this)) // otherwise, it would drop back through the platform that it jumps onto
        MovableRoot()->SetVelocity(Up * std::sqrt(2 * leap * -Physics::gravity.y));
    ShouldCheckCollisions = m_HasLanded = m_IsAfloat = false;
    SetAnimatorTrigger("Falling");
}

// Players without a floor below them fall into the flood, and float there.
void ScrollerPlayer::OnResultUpdate()
{
    constexpr float waist = .6f, inWaves = -1.2f; // metres below the surface; z at which waves hide its feet and no platform touches it
    constexpr float braking = 6;                  // share of its speed that it loses per second on a floor
    const float surface = ScrollerSceneContext->DangerManager()->Surface() - waist;
    const Vector3 now = MovableRoot()->Position();
    if (!m_IsAfloat && now.y < surface) {
        m_IsAfloat = true;
        SetAnimatorTrigger("Panic");
        MovableRoot()->usesGravity = false;
        MovableRoot()->SetVelocity(Vector3(0));
    }
    if (m_IsAfloat)
        MovableRoot()->SetPosition({now.x, surface, inWaves});
    else if (GroundCheck && Velocity().y < .1f) {
        MovableRoot()->SetVelocity(Velocity() * (1 - braking * Time::delta)); // stops a player whom an edge or another ape has pushed aside
        if (!std::exchange(m_HasLanded, true))
            SetAnimatorTrigger(ScrollerSceneContext->SpecificGameState()->IsCheered(*this) ? "Scroller end" : "Applause");
    }
}
