#include "SSoccer.h"
#include "game/fx/ParticleHelper.h"
#include "game/level/items/LastKick.h"
#include "game/session/ScoringManager.h"
#include "SSoccerLevelObjects.h"

REGISTER(SSoccerRules)
REGISTER(SSoccerServerSceneContext)
REGISTER(SSoccerGameState)
REGISTER(SSoccerPlayer)

// The game

void SSoccerGameState::OnStartLevel()
{
    InLevel::OnStartLevel();
    ScoringManager::Instance()->IsTeamGame = true;
    ShowFirstBall();
}

// During the introduction, the ball hangs over the middle of the pitch, so that everybody sees what the game is about.
void SSoccerGameState::ShowFirstBall()
{
    constexpr Vector3 kickOff{0, 1.45f, 0}; // metres: above the objects that roll about the pitch
    m_BallManager->ResetBall();
    if (!m_FirstBallWaits)
        return;
    RigidBody& ball = *m_BallManager->CurrentBall()->Get<RigidBody>();
    ball.kinematic = true;
    ball.SetPosition(kickOff);
}

Routine SSoccerGameState::OnEnterGameplayStateCR(FSMState* from)
{
    co_await InLevel::OnEnterGameplayStateCR(from);
    StartRound();
}

void SSoccerGameState::StartRound()
{
    AudioHelper::PlayAudio(Sounds::GEN_SWISH);
    m_PlayerManager->ForEach<SSoccerPlayer>([](SSoccerPlayer& player) { player.StartGameplay(); });
    if (const Ref<SceneObject> first = m_BallManager->CurrentBall()) {
        first->Get<RigidBody>()->kinematic = false;
        if (const auto rolls = first->Get<SSoccerBall>())
            rolls->KickOff();
    } else
        m_BallManager->CreateOrResetBall();
    AudioHelper::PlayAudio(Sounds::GEN_MATCH_START_WHISTLE);
}

static void Celebrate(const ServerPlayer& player)
{
    const Ref<Transform> body = player.VisualsCenter;
    const ParticleHelper::PlayConfig stars{
        .Name = "Stars of joy", .Position = body->Position(), .FollowTransform = body, .FollowPositionOnly = true};
    if (const auto playing = ParticleHelper::PlayParticleSystem(stars))
        playing->SetPlayerColor(player);
}

// Of two goals in quick succession, only the first one counts. The scorer is the player of that team who touched the ball last.
void SSoccerGameState::GoalNotify(EPlayerTeam teamToScore, Ref<SceneObject> ball)
{
    if (m_ScoringCoroutine.IsActive() || !IsInState(GAMEPLAY)) // otherwise, the first ball could start the game during its introduction
        return;
    const auto kicks = ball->Get<LastKick>();
    const Ref<ServerPlayer> scorer = kicks ? kicks->ByTeam(teamToScore) : nullptr;
    ScoreForTeam(teamToScore, 1);
    if (m_UIServer)
        m_UIServer->ShowFloatingAnnouncement(
            ball->transform(),
            {.type = FloatingAnnouncementType::TeamGoalScore, .score = 1, .offset = {teamToScore == EPlayerTeam::One ? -300 : 300, -100}});
    if (scorer)
        Celebrate(*scorer);
    m_ScoringCoroutine = StartRoutine(ScoringCR(teamToScore, ball->transform().Position()));
}

Routine SSoccerGameState::ScoringCR(EPlayerTeam team, Vector3 place)
{
    m_PlayerManager->ForEach([](ServerPlayer& player) { player.ShowActionButton(false); });
    CelebrateGoal(team, place);
    ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_DIR_CONFETTISHOT_DOUBLESIZE, place,
                                       ParticleHelper::ToCamera(place));
    co_await EndOfFrame();
    m_BallManager->DestroyBall();
    co_await Seconds(.15f);
    if (EndLastBall()) {
        m_PlayerManager->ForEach([](ServerPlayer& player) { player.PlayerInputEnabled = false; });
        co_return;
    }
    m_PlayerManager->ForEach<SSoccerPlayer>([=](SSoccerPlayer& player) { player.RoundPrepare(team); });
    co_await Seconds(1); // they cheer on their slings
    co_await CountdownBetweenRoundsCR();
    StartRound();
    co_await NextFrame();
}

// Removes the ball, so that nobody scores any more.
void SSoccerGameState::FinishGameTimer()
{
    m_ScoringCoroutine.Stop();
    m_BallManager->DestroyBall();
    InLevel::FinishGameTimer();
}

// Players

void SSoccerPlayer::RoundPrepare(EPlayerTeam scorers)
{
    m_Feelings = Team == scorers ? "Score" : "Lose";
    m_HasDied = m_RoundStarted = false;
    ChangeState(EState::RESPAWN);
}

void SSoccerPlayer::Respawn()
{
    InLevel::Respawn();
    m_HasDied |= m_RoundStarted;
}

void SSoccerPlayer::ShowAssignedIntro() { m_Feelings.empty() ? InLevel::ShowAssignedIntro() : ShowFeelings(m_Feelings); }

Routine SSoccerPlayer::OnRespawnEnterCR(FSMState* from)
{
    PlayDespawnEffect();
    Puppet->StopRigidbodies();
    Puppet->SetRagdollLayer(Layer("NoCollision")); // the ape must not kick a ball on its way
    co_await InLevel::OnRespawnEnterCR(from);
}

// A player who respawns while the others play starts at once, instead of waiting for the next ball.
Routine SSoccerPlayer::IdleOnEnterCR(FSMState* from)
{
    co_await InLevel::IdleOnEnterCR(from);
    if (!Rules()->CollideWhenIdle)
        Puppet->SetPlayersCollision(false, true, false); // balls bounce off a hanging ape, but other apes pass through it
    if (m_HasDied && sSoccerSceneContext->GameState()->IsInState(GameStateBase::GAMEPLAY))
        ReleaseFromSling();
}

Vector3 SSoccerPlayer::ReleaseImpulse() const
{
    const Ref<SceneObject> ball = sSoccerSceneContext->SpecificGameState()->ballManager()->CurrentBall();
    if (!ball || InLevel::ReleaseImpulse() == Vector3(0)) // the ape hangs still
        return Vector3(0);
    constexpr float far = 20, soon = .5f, late = 2; // metres: a near ball will have rolled on by `soon`, one that is `far` away by `late`
    constexpr float roughly = .35f, fast = 12;      // cosine of the angle; metres per second
    const RigidBody &spine = *SpineBody(), &rolling = *ball->Get<RigidBody>();
    const float distance = glm::distance(rolling.Position(), spine.Position());
    const Vector3 target = rolling.Position() + Normalize(rolling.Velocity()) * Lerp(soon, late, distance / far);
    const Vector3 toBall = Normalize(target - spine.Position()), own = Normalize(spine.Velocity());
    const bool isAimed = IsForwards(toBall) && glm::dot(toBall, own) >= roughly;
    const SSoccerRules& rules = *sSoccerSceneContext->SSoccerRules();
    const float force = rules.ExtraForceToBall.Lerp(isAimed ? distance / far : glm::length(spine.Velocity()) / fast);
    return (isAimed ? toBall : own) * (force * rules.ReleaseSpeedModifierCurve.Evaluate(stateTime()));
}

std::vector<Vector3> SSoccerPlayer::Goals() const
{
    const Ref<SceneObject> ball = sSoccerSceneContext->SpecificGameState()->ballManager()->CurrentBall();
    if (!ball || !ball->IsActive() || !IsForwards(ball->transform().Position() - SpineBody()->Position()))
        return {};
    return {ball->transform().Position()};
}

// Velocity that a hit adds to the ball, towards the opponents' goal. Otherwise, whirling limbs would hit the ball backwards as often as
// forwards, and undo all good throws.
Vector3 SSoccerPlayer::Kick() const
{
    constexpr float flight = 1.5f; // seconds from a sling to the pitch
    const bool isThrown = m_HasSwung && IsInState(EPlayerState::IN_AIR) && stateTime() < flight;
    if (!IsInState(EPlayerState::ATTACHED) && !isThrown)
        return Vector3(0);
    return sSoccerSceneContext->SSoccerRules()->KickForce * Vector3(Forwards(), 1, 1);
}

void SSoccerPlayer::ReleaseFromSling()
{
    m_HasSwung = IsInState(EPlayerState::ATTACHED); // false if the whistle releases the ape
    InLevel::ReleaseFromSling();
    m_RoundStarted = true;
}
