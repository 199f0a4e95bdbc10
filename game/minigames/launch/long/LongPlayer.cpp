#include "LongPlayer.h"
#include "engine/data/Resources.h"
#include "engine/render/Renderer.h"
#include "game/audio/AudioHelper.h"
#include "game/characters/PlayerAvatarView.h"
#include "game/characters/PlayerRenderers.h"
#include "game/fx/ParticleHelper.h"
#include "LongCameraController.h"
#include "LongPlayerManager.h"
#include "LongServerUI.h"

REGISTER(LongPlayer)

void LongPlayer::OnPlayerInitialized()
{
    GolfShootingPlayer::OnPlayerInitialized();
    m_AutoShootRelease = !longSceneContext->SpecificRules()->ShootAllPlayersOnSameTime;
    m_GetsUp = Puppet->Rig()->blendTime;
    Puppet->LandsWhenNearGround = false; // it rolls on
    Puppet->GroundPinning = false;       // free to step aside when it gets up
    m_GolfPuppet->BumpedEvent.Add(this, &LongPlayer::OnBumped);
}

void LongPlayer::ChangeToDefaultState()
{
    if (m_AutoShootRelease)
        ShowScreen(UIClientStates::LOOK_AT_TV); // until its turn
    else
        ChangeState(SHOOTING_DIRECTION);
}

void LongPlayer::Reset()
{
    if (m_Landed)
        PlantFlag();
    GolfShootingPlayer::Reset();
    m_Size = 1;
    m_Aside = 0;
    AvatarView->DrawOffset = Vector3(0);
    TurnHeadAtMost(40, 16); // in flight its arms are beside its face
    m_Landed = false;
    m_ZeroVelocityTime = 0;
    m_Podium->SetActive(false);
    ShowTrail(false);
    PlayerTrigger->object->layer = Layer("NoPlayerCollision");
    if (ClientState)
        ClientState->ShouldShowTapText = false;
    ShowScreen(UIClientStates::LOOK_AT_TV);
}

float LongPlayer::GetDistanceInLevel() const
{
    if (m_Landed)
        return m_LandedAt;
    return longSceneContext->SpecificGameState()->GetDistanceInLevel(Puppet->Root()->Position());
}

float LongPlayer::GetNormalizedDistanceInLevel() const
{
    return std::max(GetDistanceInLevel() / longSceneContext->SpecificGameState()->TrackLength(), 0.f);
}

// The shot

bool LongPlayer::IsInCannon() const
{
    constexpr float leaves = .12f; // seconds until its feet are out
    return !m_Landed && (!IsInState(IN_AIR) || stateTime() < leaves);
}

bool LongPlayer::ShowsCannon() const { return !m_AutoShootRelease || (!IsInState(WAITING_FOR_SHOOT) && !m_Landed); }

// Hidden in flight, because players have read the prompt while they waited.
bool LongPlayer::IsAskedToPress() const { return !IsInState(IN_AIR) && GolfShootingPlayer::IsAskedToPress(); }

void LongPlayer::LetGo() { OnPlayerButtonUpEvent(0, 0); }

void LongPlayer::OnWaitingForShootEnter(FSMState*)
{
    ShowScreen(UIClientStates::LOOK_AT_TV);
    ShowArrow(false);
    if (m_AutoShootRelease) { // if players take turns, all wait in the same position
        AvatarView->EnableAllRenderers(false);
        AvatarView->DrawOffset = Forward * 9.f; // otherwise, the aiming ape would be drawn in front of the others, outside its cannon
    }
    BREvents::Raise(PlayerIsWaitingForShoot{.player = this});
}

void LongPlayer::WaitForOthers()
{
    ShowScreen(UIClientStates::WAIT_FOR_OTHER_PLAYERS);
    m_ReadySign->SetActive(true);
}

void LongPlayer::OnWaitingForShootExit(FSMState*)
{
    m_ReadySign->SetActive(false);
    AvatarView->EnableAllRenderers(true);
    AvatarView->DrawOffset = Vector3(0);
}

void LongPlayer::OnShoot()
{
    if (ClientState)
        ClientState->ShouldShowTapText = true; // taps kick the ape upwards
    longSceneContext->SpecificPlayerManager()->EndAiming();
    longSceneContext->SpecificServerUI()->StartPlayerMoving(*this);
}

void LongPlayer::OnBumped(const Contact& contact)
{
    constexpr float soon = .15f, hard = 3; // seconds; metres per second
    const float speed = std::abs(glm::dot(contact.relativeVelocity, contact.points[0].normal));
    TurnHeadAtMost(80, 65); // its face stays visible while it rolls or lies on the ground
    if (m_Landed || speed < hard || Time::game < m_LastBump + soon)
        return;
    m_LastBump = Time::game;
    if (contact.object->InParents<ServerPlayer>())
        return PlayEffect(EPlayerEffect::COLLIDE_WITH_OTHER_PLAYER);
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_CH_LAND);
    ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_DIR_SINGLE_PLAYERJUMP, contact.points[0].position, Up);
    m_GolfPuppet->CurlUp();
    ShowTrail(false);
}

void LongPlayer::TurnHeadAtMost(float sideways, float upwards)
{
    if (const Ref<HeadLookAt>& face = m_GolfPuppet->Face) {
        face->sideways = sideways;
        face->upwards = upwards;
    }
}

// Height of the visible ape's lowest point, in metres. It may be below the ground, because the ape is drawn more upright than its bodies.
float LongPlayer::LowestPoint() const
{
    using Bone = AvatarSkeletonInfo::SkeletonBones;
    constexpr std::array ends{std::pair(Bone::HEAD, .5f), std::pair(Bone::PELVIS, .3f), std::pair(Bone::FOOT_L, .12f),
                              std::pair(Bone::FOOT_R, .12f)}; // each with the distance to the lowest point of its body part, in metres
    float lowest = Infinity;
    for (const auto& [bone, below] : ends)
        lowest = std::min(lowest, Puppet->GetBoneTransform(bone)->transform().Position().y - below);
    return lowest;
}

// Enlarges the visible ape around its belly, but keeps it out of the ground and the scores.
void LongPlayer::ShowCloseUp(float size, float aside)
{
    if (IsInCannon())
        return;
    constexpr float belowScores = .31f, hair = .75f; // share of the image height above its centre; metres above the head's bone
    constexpr float grows = 6;                       // share of the remaining change per second
    m_Size = Lerp(m_Size, size, Clamp01(grows * Time::delta));
    m_Aside = aside;
    const Vector3 eye = Camera::Main()->transform().Position(), belly = AvatarView->Hip();
    const auto seen = [&](float height) { return belly.y + m_Size * (height - belly.y); };
    const float ground = m_Landed ? Puppet->Root()->Position().y : longSceneContext->SpecificGameState()->TrackHeight();
    const float ceiling = eye.y + belowScores * longSceneContext->SpecificCameraController()->VisibleHeight();
    const float head = Puppet->GetBoneTransform(AvatarSkeletonInfo::SkeletonBones::HEAD)->transform().Position().y;
    float upwards = std::max(ground - seen(LowestPoint()), 0.f);
    if (m_Size > 1)
        upwards += std::min(ceiling - upwards - seen(head + hair), 0.f);
    AvatarView->DrawOffset = (eye - belly) * (1 - 1 / m_Size) + Vector3(m_Aside, upwards, 0) / m_Size;
}

// Coming to rest

// On the ground, the ape is shown as a ball with a face. A ragdoll that lies on its belly would show only its back.
void LongPlayer::Roll()
{
    const bool rolls = m_GolfPuppet->IsCurledUp();
    if (rolls != m_Curled->IsActive())
        ShowCurled(rolls);
    if (rolls) {
        TurnBall();
        PlaceBall();
    } else
        m_Rolled = 0;
}

static constexpr float ballRadius = .75f; // metres

// The ball rotates faster the more it is upside down, and comes to rest upright.
void LongPlayer::TurnBall()
{
    constexpr float slow = 4, swings = 360, hurries = .85f; // metres per second; degrees per second; 0 (steady rotation) to 1
    const Vector3 velocity = Puppet->Pelvis()->Velocity();
    m_Rolled -= glm::degrees(velocity.x * Time::delta / ballRadius);
    const float upright = std::round(m_Rolled / 360) * 360;
    m_Rolled = MoveTowards(m_Rolled, upright, swings * Clamp01(1 - glm::length(velocity) / slow) * Time::delta);
    const float seen = m_Rolled - glm::degrees(hurries * std::sin(glm::radians(m_Rolled)));
    m_Curled->transform().SetRotation(AngleAxis(seen, Forward) * Euler(0, 180, 0));
}

// Draws the ball in front of the objects that it rolls into, but where it would appear on the screen in the plane of play.
void LongPlayer::PlaceBall()
{
    constexpr float asMade = 1.5f, nearest = -1.1f, apart = .25f; // scale; metres in depth; metres between two players' balls
    const Vector3 head = Puppet->GetBoneTransform(AvatarSkeletonInfo::SkeletonBones::HEAD)->transform().Position();
    const Vector3 middle = (Puppet->Pelvis()->Position() + head) / 2.f, eye = Camera::Main()->transform().Position();
    const float lowest = longSceneContext->SpecificGameState()->TrackHeight() + ballRadius * m_Size;
    const float near = nearest + apart * static_cast<float>(PlayerID);
    m_Curled->transform().SetPosition({Lerp(middle.x + m_Aside, eye.x, near / eye.z), std::max(middle.y, lowest), near});
    m_Curled->transform().SetLocalScale(Vector3(asMade * m_Size));
}

void LongPlayer::OnInAirUpdate()
{
    Roll();
    constexpr float slowFor = 1; // seconds in total, so that the flight of an ape that keeps rolling slowly also ends
    constexpr float hangs = 15;  // seconds: the ape is stuck above the ground, and its flight would never end
    if (m_Landed || m_DelayedChangeToLandingCoroutine.IsActive())
        return;
    if (glm::length(Puppet->Pelvis()->Velocity()) < Rules()->ZeroVelocityThreshold)
        m_ZeroVelocityTime += Time::delta;
    if (m_ZeroVelocityTime > slowFor && Puppet->HasLandingGroundHeight())
        m_DelayedChangeToLandingCoroutine = StartRoutine(DelayedChangeToLanding());
    else if (stateTime() > hangs)
        OnLanded(); // wherever it is
}

Routine LongPlayer::DelayedChangeToLanding()
{
    constexpr float apart = 1.1f;                                         // metres in depth: four may get up at the same place
    m_ZeroVelocityTime = 0;                                               // so that an ape that is thrown off its feet can fly on
    Puppet->Rig()->blendTime = m_GolfPuppet->IsCurledUp() ? 0 : m_GetsUp; // a ball opens immediately, or the ape would lie on its belly
    Puppet->ChangeState(EBasePuppetState::Landing);
    Puppet->Root()->SetPosition(Puppet->Root()->Position() + Forward * (apart * (static_cast<float>(PlayerID) - 1.5f)));
    ShowScreen(UIClientStates::EMPTY);
    while (Puppet->IsInState(EBasePuppetState::Landing))
        co_await NextFrame();
    if (Puppet->IsLandingFinished()) // otherwise, something has thrown the ape off its feet, and it flies on
        OnLanded();
}

void LongPlayer::PlantFlag()
{
    constexpr float behind = 2.1f; // metres, out of the way
    const Vector3 place(longSceneContext->SpecificGameState()->PlaceAt(m_LandedAt), longSceneContext->SpecificGameState()->TrackHeight(),
                        behind);
    if (m_Flag)
        Destroy(m_Flag);
    m_Flag = Instantiate(m_FlagPrefab, place, Quaternion(1, 0, 0, 0), transform().Parent());
    ApplyPlayerColors<PlayerColoredRenderer>(playerData, *m_Flag);
}

// Moves the ape to its place in the row, down from whatever it came to rest on. If that is far away, the ape is teleported.
void LongPlayer::StepForward(float x, float height)
{
    constexpr float far = 4, takes = .35f; // metres, seconds
    Transform& root = *Puppet->Root();
    const Vector3 below(x, longSceneContext->SpecificGameState()->TrackHeight(), -.75f), place = below + Up * height;
    const bool isNear = std::abs(x - root.Position().x) < far;
    m_Podium->transform().SetPosition(below);
    m_Podium->transform().SetRotation(Quaternion(1, 0, 0, 0));
    m_Podium->transform().SetLocalScale({1, isNear ? .1f : height, 1}); // the podium grows and lifts the ape
    m_Podium->SetActive(true);
    if (Puppet->IsInState(EBasePuppetState::Unpinned)) // don't wait for apes that keep bouncing
        Puppet->ChangeState(EBasePuppetState::Landing);
    root.SetRotation(LookRotation(-Forward, Up)); // some have come to rest on a slope
    if (isNear) {
        ScaleTo(m_Podium->transform(), {1, height, 1}, takes).SetClock(Clock::Game);
        MoveTo(root, place, takes).SetClock(Clock::Game);
        return;
    }
    PlayDespawnEffect();
    root.SetPosition(place);
    PlayRespawnEffect();
}

void LongPlayer::OnLanded()
{
    m_LandedAt = GetDistanceInLevel();
    m_Landed = true;
    ShowTrail(false); // still visible if the ape came down softly
    const float distance = GetNormalizedDistanceInLevel();
    const auto& calls = longSceneContext->SpecificRules()->LandingVOs;
    const auto call = std::ranges::find_if(calls, [=](const LongRules::LandingVO& one) { return one.NormalizeDistance >= distance; });
    if (call != calls.end() && call->VO != AudioList::Sounds::NONE)
        AudioHelper::PlayAudio(call->VO);
    ShowScreen(UIClientStates::LOOK_AT_TV);
    Puppet->SetRagdollLayer(Layer("NoCollision"));
    PlayerTrigger->object->layer = Layer("NoCollision");
    SetCanScore(false);
    longSceneContext->SpecificPlayerManager()->OnPlayerLanded(*this);
}

// Points

int32_t LongPlayer::GetPointsForScoring(EnumValue scoreType, int32_t points)
{
    return scoreType.Number() == static_cast<int>(EScoreType::BANANA) ? longSceneContext->SpecificRules()->PointsPerBanana : points;
}

void LongPlayer::ShowScoreAnnouncement(EnumValue scoreType, const Transform& where, int32_t points, bool bonusPeriod, bool extraMultiplier,
                                       Color color)
{
    if (scoreType == EScoreType::BANANA)
        return InLevel::ShowScoreAnnouncement(scoreType, where, points, bonusPeriod, extraMultiplier, color);
    constexpr float high = .6f;                     // share of the image height
    constexpr Vector2 above{0, 400}, below{0, -50}; // pixels
    const bool isHigh = Camera::Main()->WorldToViewport(where.Position()).y > high;
    if (const auto interface = longSceneContext->ServerUI())
        interface->ShowFloatingAnnouncement(where, {.color = color, .score = points, .offset = isHigh ? below : above});
}

void LongPlayer::OnPlayerScored(EnumValue scoreType, Ref<SceneObject>, int32_t, bool)
{
    PlayEffect(scoreType.Number() == static_cast<int>(EScoreType::BANANA) ? EPlayerEffect::COLLECT_ITEM : EPlayerEffect::SCORE);
}
