#include "Pong.h"
#include "game/foundation/BRTimeManager.h"
#include "game/fx/ParticleHelper.h"
#include "game/minigames/tug/TugNTugBall.h"
#include "game/minigames/tug/TugNTugCoopObject.h"
#include "game/minigames/tug/TugNTugParts.h"
#include "game/minigames/tug/TugNTugWeight.h"

REGISTER(PongRules)
REGISTER(PongServerSceneContext)
REGISTER(PongGameState)
REGISTER(PongAI)

void PongGameState::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &PongGameState::OnObjectSpawned);
}

Routine PongGameState::OnEnterGameplayStateCR(FSMState* fromState)
{
    co_await TeamBallGameState::OnEnterGameplayStateCR(fromState);
    BREvents::Raise(ObjectSpawnerController::SpawnObjectEvent{.SpawnerID = "BallSpawner"});
}

// Serving

void PongGameState::SpawnEvent(const std::string& spawner)
{
    BREvents::Raise(ObjectSpawnerController::SpawnObjectEvent{.SpawnerID = spawner});
    AudioHelper::PlayAudio(Sounds::GEN_BALL_SPAWN);
}

void PongGameState::OnObjectSpawned(const ObjectSpawnerController::ObjectSpawnedEvent& event)
{
    if (event.GameObject->tag != "Objective")
        return;
    AudioHelper::PlayAudio(Sounds::GEN_MATCH_START_WHISTLE);
    m_Ball = event.GameObject;
    if (m_HasTimeRunOut)
        m_Ball->Get<TugNTugBall>()->ShowAsLast();
    TakeHold();
    if (const auto serving = event.sender->InParents<TugNTugCoopObject>())
        serving->StartRoutine(serving->StupidDeliveryJump(serving->transform()));
}

void PongGameState::OnGameTimerFinished()
{
    TeamBallGameState::OnGameTimerFinished();
    if (m_Ball)
        m_Ball->Get<TugNTugBall>()->ShowAsLast();
}

static void Puff(Vector3 place)
{
    ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_IMP_WHITEPUFF_LARGE, place, ParticleHelper::ToCamera(place));
}

// Players who cheered or wailed take hold of their shields again.
void PongGameState::TakeHold() const
{
    m_PlayerManager->ForEach<TugNTugPlayer>([](TugNTugPlayer& player) { player.TakeHold(); });
}

Routine PongGameState::SpawnBall(std::string spawner)
{
    constexpr float cheering = 1; // seconds, so that "Goal!" has just disappeared when "Ready" appears
    co_await Seconds(cheering);
    TakeHold();
    co_await CountdownBetweenRoundsCR();
    SpawnEvent(spawner);
    co_await EndOfFrame();
    if (m_Ball)
        Puff(m_Ball->transform().Position());
}

// The end of a ball

bool PongGameState::GoalNotify(EPlayerTeam teamToScore, Ref<SceneObject> ball, const std::string& nextSpawner)
{
    if (m_ScoringCR.IsActive())
        return false;
    const bool counts = m_PlayerManager->Players().front()->CanScore(); // otherwise, the time is up and the ball is only removed
    m_ScoringCR = StartRoutine(GoalNotifyCo(counts ? teamToScore : EPlayerTeam::None, ball, nextSpawner));
    return true;
}

Routine PongGameState::GoalNotifyCo(EPlayerTeam teamToScore, Ref<SceneObject> ball, std::string nextSpawner)
{
    const Vector3 place = ball->transform().Position(); // copied, because the level may destroy the ball in the meantime
    if (const auto tugBall = ball->Get<TugNTugBall>())
        tugBall->SetDestroyed(true);
    if (teamToScore != EPlayerTeam::None) {
        ProcessScoring(teamToScore, *ball);
        ball->Get<RigidBody>()->kinematic = true;
        co_await NextFrame(); // so that players who pull in this frame cheer, too
        CelebrateGoal(teamToScore, place);
        if (m_HasTimeRunOut) // after earlier goals, both teams stay in view, because play goes on
            m_LastGoalCR = StartRoutine(ShowLastGoalCR(teamToScore));
        co_await Seconds(.2f); // the net holds the ball
    }
    Puff(place);
    co_await EndOfFrame();
    if (ball)
        Destroy(ball);
    m_Ball = nullptr;
    co_await Seconds(.15f);
    if (EndLastBall())
        co_return;
    if (teamToScore == EPlayerTeam::None)
        SpawnEvent(nextSpawner);
    else
        StartRoutine(SpawnBall(nextSpawner));
}

void PongGameState::ProcessScoring(EPlayerTeam teamToScore, const SceneObject& ball)
{
    constexpr Vector2 aside{300, 0}; // pixels
    ScoreForTeam(teamToScore, 1);
    if (m_UIServer)
        m_UIServer->ShowFloatingAnnouncement(
            ball.transform(), {.type = m_GoalAnnouncement, .score = 1, .offset = teamToScore == EPlayerTeam::One ? -aside : aside});
}

// Shows the ball in the net and the team that conceded the goal, then the scorers, who have leapt in front of their own goal.
Routine PongGameState::ShowLastGoalCR(EPlayerTeam scorers)
{
    constexpr float slowly = 1.6f, wailing = .75f, cheering = 1, takesBack = .35f; // seconds
    CallToCheer(scorers);
    ShowClosely(Opponent(scorers), slowly);
    co_await WaitForZorvikRealtime(wailing);
    ShowClosely(scorers);
    co_await WaitForZorvikRealtime(cheering);
    m_CameraController->ShowAllAgain(takesBack);
    co_await WaitForZorvikRealtime(takesBack);
}

// Waits for the close-ups to end, because "Time's up!" would cover the faces.
Routine PongGameState::FinishAfterLastGoalCR()
{
    while (m_LastGoalCR.IsActive())
        co_await NextFrame();
    TeamBallGameState::FinishGameTimer();
}

void PongGameState::CallToCheer(EPlayerTeam scorers) const
{
    constexpr float fromMiddle = 2.9f, apart = 2.4f, before = -3.2f; // metres; `before`: in front of all objects in the middle of the court
    const float side = scorers == EPlayerTeam::One ? 1.f : -1.f;
    float place = side * fromMiddle - apart / 2;
    for (const Ref<ServerPlayer>& player : m_PlayerManager.As<ServerTeamPlayerManager>()->GetPlayersForTeam(scorers)) {
        player->object->Get<TugNTugSway>()->LeapTo({before, player->transform().Position().y, place});
        place += apart;
    }
    for (const Ref<TugNTugArrow>& arrow : FindAll<TugNTugArrow>()) // nobody pulls any more
        arrow->object->SetActive(false);
}
