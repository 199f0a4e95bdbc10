#include "Volley.h"
#include "game/foundation/BRTimeManager.h"
#include "game/foundation/Extensions.h"
#include "game/framework/contacts/CollisionEventSender.h"
#include "game/fx/ParticleHelper.h"
#include "game/level/hazards/Bouncers.h"
#include "game/level/hazards/FreezeRay.h"
#include "game/session/ScoringManager.h"
#include "VolleyBalls.h"

REGISTER(VolleyRules)
REGISTER(VolleyServerSceneContext)
REGISTER(VolleyGameState)
REGISTER(VolleyPlayer)
REGISTER(VolleyAI)
REGISTER(VolleyCameraController)

void VolleyGameState::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &VolleyGameState::OnVolleyBallMorphed);
    m_FreezeRay = volleySceneContext->object->InChildren<FreezeRay>();
}

void VolleyGameState::OnStartLevel()
{
    TeamBallGameState::OnStartLevel();
    ScoringManager::Instance()->IsTeamGame = true;
}

Routine VolleyGameState::OnEnterGameplayStateCR(FSMState* from)
{
    co_await TeamBallGameState::OnEnterGameplayStateCR(from);
    m_PlayerManager->ForEach<VolleyPlayer>([](VolleyPlayer& player) { player.StopIntro(); });
    RespawnBall();
    volleySceneContext->SpecificCameraController()->SwitchToFollowCamera();
}

// The ball

void VolleyGameState::RespawnBall()
{
    FollowBall(m_VolleyBallManager->CreateOrResetBall());
    m_IsReturned = false;
}

void VolleyGameState::FollowBall(Ref<SceneObject> ball)
{
    m_VolleyBall = ball;
    ball->Get<CollisionEventSender>()->CollisionEnterEvent.Add(this, &VolleyGameState::OnVolleyBallCollisionEnterEvent);
    if (m_OverTheNetCollider)
        Physics::IgnorePair(*m_OverTheNetCollider, *ball->Get<Collider>());
    volleySceneContext->SpecificCameraController()->TrackBall(ball);
    ShowIfLast();
}

// The last ball shines, because it decides the game.
void VolleyGameState::ShowIfLast() const
{
    if (const Ref<Transform> shine = m_VolleyBall ? FindRecursive(m_VolleyBall->transform(), "Shine") : nullptr)
        shine->object->SetActive(m_HasTimeRunOut);
}

static bool Has(const std::vector<Ref<SceneObject>>& grounds, const Ref<SceneObject>& hit)
{
    return std::ranges::find(grounds, hit) != grounds.end();
}

bool VolleyGameState::IsTeamGoal(const ServerPlayer& player, const Ref<SceneObject>& hitObject) const
{
    return Has(player.Team == EPlayerTeam::One ? m_Team1Grounds : m_Team2Grounds, hitObject);
}

void VolleyGameState::OnVolleyBallCollisionEnterEvent(const Contact& contact, Ref<SceneObject>)
{
    const Ref<ServerPlayer> player = contact.object->InParents<ServerPlayer>();
    ShowBounce(contact, player != nullptr);
    if (player && !std::exchange(m_IsReturned, true))
        GetReady(m_Cheering);
    if (player && player->IsInState(WobbleJumpPlayer::EPlayerState::IN_AIR))
        player->SetAnimationTrigger("Smash");
    if (m_ScoringDisabled || IsTimeUp() || m_ScoringCR.IsActive())
        return;
    const Ref<SceneObject> hit = contact.collider->object;
    if (Has(m_Team1Grounds, hit))
        m_ScoringCR = StartRoutine(ScoringCR(EPlayerTeam::Two));
    else if (Has(m_Team2Grounds, hit))
        m_ScoringCR = StartRoutine(ScoringCR(EPlayerTeam::One));
}

// Plays one sound at a time. Otherwise, a ball that rattles between two apes would sound like a drum.
void VolleyGameState::ShowBounce(const Contact& contact, bool hitsPlayer)
{
    const VolleyRules& rules = *volleySceneContext->VolleyRules();
    if (hitsPlayer || contact.collider->object->Get<GenericBouncer>())
        ParticleHelper::PlayParticleSystem(rules.BallHitParticle, contact.points[0].position - Forward, -Forward);
    AudioClipHandle& last = hitsPlayer ? m_AudioVolleyPlayerHit : m_AudioVolleySurfaceHit;
    if (!last.IsPlaying())
        last = AudioHelper::PlayAudio(hitsPlayer ? rules.VolleyBallHitsPlayerSfx : rules.VolleyBallBouncesSfx);
}

// Points

Routine VolleyGameState::ScoringCR(EPlayerTeam team)
{
    const VolleyRules& rules = *volleySceneContext->VolleyRules();
    constexpr Vector2 above{0, 200}; // pixels
    ScoreForTeam(team, rules.PointPerSurfaceSollision);
    if (m_UIServer)
        m_UIServer->ShowFloatingAnnouncement(m_VolleyBall->transform(),
                                             {.type = FloatingAnnouncementType::TeamScore, .score = 1, .offset = above});
    CelebrateGoal(team, m_VolleyBall->transform().Position());
    if (rules.ScoringSfx != Sounds::NONE)
        AudioHelper::PlayAudio(rules.ScoringSfx);
    m_PlayerManager->ForEach([](ServerPlayer& player) { player.ShowActionButton(false); });
    m_VolleyBallManager->DestroyBall();
    if (m_FreezeRay)
        StartRoutine(ResetFreezeRayAnimNextFrameCR());

    if (EndLastBall()) {
        m_ScoringDisabled = true;
        RespawnPlayers();
        co_return;
    }
    m_Cheering = team;
    co_await WaitForZorvikRealtime(.5f);
    if (m_ScoringDisabled)
        co_return;
    if (m_UIServer)
        m_UIServer->HideFloatingAnnouncements();
    RespawnPlayers();
    co_await CountdownBetweenRoundsWithCallBackCR({this, &VolleyGameState::OnVolleyCountdownFinished});
    if (m_ScoringDisabled)
        co_return;
    RespawnBall();
    AudioHelper::PlayAudio(Sounds::GEN_MATCH_START_WHISTLE);
    co_await Seconds(.5f);
}

void VolleyGameState::OnVolleyCountdownFinished()
{
    if (m_ScoringDisabled)
        return;
    GetReady(Opponent(m_Cheering)); // the team that scored cheers until somebody touches the ball
    m_PlayerManager->ForEach([](ServerPlayer& player) { player.ShowActionButton(true); });
}

void VolleyGameState::GetReady(EPlayerTeam team) const
{
    for (const Ref<ServerPlayer>& player : m_PlayerManager.As<ServerTeamPlayerManager>()->GetPlayersForTeam(team))
        player.As<VolleyPlayer>()->GetReady();
}

void VolleyGameState::RespawnPlayers()
{
    m_PlayerManager->ForEach([](ServerPlayer& player) { player.Respawn(); });
    if (const Sounds sound = volleySceneContext->VolleyRules()->PlayerRespawnsSfx; sound != Sounds::NONE)
        AudioHelper::PlayAudio(sound);
}

Routine VolleyGameState::ResetFreezeRayAnimNextFrameCR()
{
    co_await NextFrame();
    for (const char* trigger : {"Left", "Right", "Reset"})
        m_FreezeRay->ResetAnimationsTrigger(trigger);
}

// Between two balls, the game ends immediately. Otherwise, the ball in play is the last one.
void VolleyGameState::OnGameTimerFinished()
{
    if (!m_ScoringCR.IsActive()) {
        TeamBallGameState::OnGameTimerFinished();
        return ShowIfLast();
    }
    m_HasTimeRunOut = m_ScoringDisabled = true;
    BREvents::Raise(CountdownUI::HideCountdownEvent());
    m_PlayerManager->ChangeAllPlayerState(ServerPlayer::EState::RESULT);
    FinishGameTimer();
}

// Players

void VolleyPlayer::Sting(Vector3 force)
{
    constexpr float oneCry = 1;    // second: the ape may touch several stinging objects in passing
    if (IsInState(EState::RESULT)) // the throw would make the player play on
        return;
    Jump(force, false);
    SetAnimationTrigger("Hit");
    if (Time::game - m_CriedAt < oneCry)
        return;
    m_CriedAt = Time::game;
    PlayRididIpecificAudio(AudioList::Sounds::CHS_DUMMY_BUSTED);
}

void VolleyPlayer::ShowFeelings(const std::string& animation)
{
    m_Feelings = animation;
    WobbleJumpPlayer::ShowFeelings(animation);
}

void VolleyPlayer::GetReady()
{
    m_Feelings.clear();
    if (IsInState(EPlayerState::ON_GROUND))
        SetGroundAnimations();
}

void VolleyPlayer::PrepareForJump()
{
    m_Feelings.clear();
    WobbleJumpPlayer::PrepareForJump();
}

void VolleyPlayer::SetGroundAnimations()
{
    WobbleJumpPlayer::SetGroundAnimations();
    if (!m_Feelings.empty())
        SetAnimationTrigger(m_Feelings);
}

void VolleyPlayer::OnPlayerScored(EnumValue, Ref<SceneObject>, int32_t points, bool playEffects)
{
    if (points > 0 && playEffects)
        PlayEffect(EPlayerEffect::SCORE);
}

// All four players are hidden at the same time, so clouds in their colours show where they will appear.
void VolleyPlayer::PlayRespawnEffect()
{
    WobbleJumpPlayer::PlayRespawnEffect();
    if (const auto cloud = ParticleHelper::PlayParticleSystem({.Name = "Volley arrival", .Position = VisualsCenter->Position()}))
        cloud->SetPlayerColor(*this);
}

void VolleyPlayer::OnResultEnter(FSMState* from)
{
    WobbleJumpPlayer::OnResultEnter(from);
    Puppet->ChangeState(WobblePuppetBehaviour::EWobblePuppetState::InTheAir);
    SetGroundAnimations();
}

// Waits instead of leaping away from the net, because such a leap sends no ball over it.
bool VolleyAI::ShouldWaitForDirection()
{
    const bool isBehind = Interest() && (Interest()->Position().x - Eyes().x) * Jumper().As<VolleyPlayer>()->TowardsNet() < 0;
    return (isBehind && Jumper()->IsInState(WobbleJumpPlayer::EPlayerState::ON_GROUND)) || WobbleJumpAI::ShouldWaitForDirection();
}

bool VolleyAI::NothingToAvoidForExtraJump()
{
    constexpr float deep = 10; // metres
    const auto below = Physics::CastRayAll(Jumper()->Puppet->Pelvis()->transform().Position(), -Up, deep, LayerMask::Of({"GameplayGround"}),
                                           Triggers::Ignore);
    return std::ranges::none_of(
        below, [&](const RayHit& hit) { return volleySceneContext->SpecificGameState()->IsTeamGoal(*Player, hit.collider->object); });
}

// The camera

void VolleyCameraController::SwitchToFollowCamera()
{
    if (m_GameplayCamera && NextOrCurrentModule() != m_GameplayCamera)
        LoadModule(m_GameplayCamera, 1);
}

void VolleyCameraController::TrackBall(Ref<SceneObject> ball)
{
    if (!m_GameplayCamera)
        return;
    if (m_Ball)
        m_GameplayCamera->SmoothRemoveTrackedObject(m_Ball);
    m_Ball = ball;
    m_GameplayCamera->AddTrackedObject(ball, m_BallTrackingWeight);
}
