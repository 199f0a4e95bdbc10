#include "MuricanGameState.h"
#include "engine/render/Renderer.h"
#include "game/camera/CameraControllers.h"
#include "game/foundation/Props.h"
#include "game/fx/ParticleHelper.h"
#include "game/level/items/GenericBall.h"
#include "game/minigames/spin/FloaterWaterVortex.h"
#include "MuricanGoal.h"
#include "MuricanPlayer.h"

REGISTER(MuricanGameState)

using Particles = ParticleList::ParticleSystems;

void MuricanGameState::OnFirstFrame()
{
    InLevel::OnFirstFrame();
    const int count = muricanSceneContext->MuricanRules()->BallsToSpawn;
    m_BallSpawner->Init(count);
    for (int i = 0; i < count; ++i) {
        m_Balls.push_back(Instantiate(m_Ball, muricanSceneContext->transform()));
        m_Balls.back()->name += std::to_string(i);
        m_Balls.back()->SetActive(false);
        if (!m_BallMaterials.empty())
            m_Balls.back()->InChildren<Renderer>(true)->SetMaterial(m_BallMaterials[i % m_BallMaterials.size()]);
    }
    for (const Ref<SceneObject>& thing : m_RespawnObjects)
        m_RespawnObjectOriginalPositions.push_back(thing->transform().Position());
}

const std::vector<Ref<Transform>>& MuricanGameState::AILookoutPoints(EPlayerTeam team) const
{
    return team == EPlayerTeam::One ? m_Team1AILookoutPoints : m_Team2AILookoutPoints;
}

// Beginning

Routine MuricanGameState::OnGameIntroFinishedCR()
{
    co_await Seconds(2);
    BREvents::Raise(MuricanTeamIntroStarted());
    co_await TeamBallGameState::OnGameIntroFinishedCR();
}

Routine MuricanGameState::OnEnterGameplayStateCR(FSMState* fromState)
{
    co_await TeamBallGameState::OnEnterGameplayStateCR(fromState);
    SpawnAllBalls();
}

void MuricanGameState::SpawnAllBalls()
{
    m_BallsScoredCount = 0;
    for (const Ref<SceneObject>& ball : m_Balls) {
        const Ref<Transform> free = m_BallSpawner->GetNextSpawnPoint();
        StartRoutine(SpawnBallCoroutine(ball, (free ? *free : m_BallSpawner->transform()).Position()));
    }
}

// Plays an effect in front of this position, so that the object that appears there seems to come out of the effect.
static void PlayInFrontOf(Vector3 place, Particles effect)
{
    constexpr float near = 2; // metres
    const Vector3 toCamera = ParticleHelper::ToCamera(place);
    if (effect != Particles::NONE)
        ParticleHelper::PlayParticleSystem(effect, place + toCamera * near, toCamera);
}

Routine MuricanGameState::SpawnBallCoroutine(Ref<SceneObject> ball, Vector3 position)
{
    PlayInFrontOf(position, muricanSceneContext->MuricanRules()->BallSpawnParticle);
    co_await Seconds(.1f);
    ball->transform().SetPosition(position);
    ball->transform().SetRotation(Quaternion(1, 0, 0, 0));
    ball->SetActive(true);
    ball->Get<RigidBody>()->Stop();
    ball->GetOrAdd<RecoverableGameObject>()->CacheRecoverPosition(); // a ball that gets lost returns to this position
}

// Goals

void MuricanGameState::ScoreTeam(const MuricanGoal& goal, Ref<MuricanPlayer> player, Ref<SceneObject> ball)
{
    const EPlayerTeam scorers = Opponent(goal.Team());
    const Ref<SceneObject> scored = player ? player->DropBall() : ball;
    const Vector3 place = scored->transform().Position();
    if (m_UIServer)
        m_UIServer->ShowFloatingAnnouncement(goal.transform(),
                                             {.type = FloatingAnnouncementType::TeamGoalScore, .score = 1, .clampToScreenEdge = true});
    ScoreForTeam(scorers, 1);
    TakeOffField(*scored);
    if (++m_BallsScoredCount < m_Balls.size()) {
        AudioHelper::PlayAudio(Sounds::GEN_GOAL); // only the last ball gets a long celebration
        return;
    }
    StartRoutine(ScoringRoutine(scorers, place));
}

void MuricanGameState::TakeOffField(SceneObject& ball)
{
    if (const auto look = ball.Get<GenericBall>())
        look->OnDespawn();
    TakeFromWhirlpools(ball);
    ball.SetActive(false); // raises no trigger exit event, so tell the goals
    for (const auto& goal : {m_Team1Goal, m_Team2Goal})
        goal->ForgetBall(ball);
}

void MuricanGameState::TakeFromWhirlpools(const SceneObject& caught)
{
    for (const auto& vortex : muricanSceneContext->object->AllInChildren<FloaterWaterVortex>())
        vortex->RemoveFromVortex(caught);
}

Routine MuricanGameState::ScoringRoutine(EPlayerTeam scorers, Vector3 place)
{
    const bool isLast = EndLastBall();
    m_PlayerManager->ForEach([](ServerPlayer& player) { player.ChangeState(RotateMovePlayer::ERotatePlayerState::IDLE); });
    CelebrateGoal(scorers, place);
    if (isLast)
        co_return;
    constexpr float celebration = 2, settling = .45f, takesBack = .5f; // seconds
    PauseGameTimer(true);
    ShowClosely(scorers);
    co_await Seconds(settling); // while players turn to the camera, they push each other with their bats
    ShowClosely(scorers, settling);
    co_await Seconds(celebration - settling - takesBack);
    m_CameraController->ShowAllAgain(takesBack); // the whole field must be visible when players return to it
    co_await Seconds(takesBack);
    co_await ResetFieldCR();
}

void MuricanGameState::PutEverybodyBack()
{
    m_PlayerManager->ForEach([this](ServerPlayer& player) {
        TakeFromWhirlpools(*player.object);
        player.Respawn();
        player.ChangeState(RotateMovePlayer::ERotatePlayerState::IDLE);
    });
}

void MuricanGameState::PutObjectsBack()
{
    for (size_t i = 0; i < m_RespawnObjects.size(); ++i) {
        if (!m_RespawnObjects[i]) // the level has destroyed it
            continue;
        m_RespawnObjects[i]->transform().SetPosition(m_RespawnObjectOriginalPositions[i]);
        if (const auto body = m_RespawnObjects[i]->Get<RigidBody>(); body && !body->kinematic) // otherwise, it would roll away again
            body->Stop();
        PlayInFrontOf(m_RespawnObjectOriginalPositions[i], m_RespawnObjectsParticle);
    }
}

Routine MuricanGameState::ResetFieldCR()
{
    PutObjectsBack();
    PutEverybodyBack();
    m_PlayerManager->TriggerRididiIntroAnims(false);
    co_await CountdownBetweenRoundsCR();
    m_PlayerManager->ForEach([](ServerPlayer& player) { player.ChangeToDefaultState(); });
    SpawnAllBalls();
    AudioHelper::PlayAudio(Sounds::GEN_MATCH_START_WHISTLE);
    PauseGameTimer(false);
}

void MuricanGameState::PlayTeamScoringAnimations(EPlayerTeam winners)
{
    m_PlayerManager->ForEach<MuricanPlayer>([=](MuricanPlayer& player) {
        player.ChangeState(RotateMovePlayer::ERotatePlayerState::IDLE);
        if (player.Team == winners)
            player.TriggerScoringAnimation();
        else
            player.TriggerLosingAnimation();
    });
}

void MuricanGameState::FinishGameTimer()
{
    TeamBallGameState::FinishGameTimer();
    for (const auto& goal : {m_Team1Goal, m_Team2Goal})
        goal->SetOpen(false);
    if (const EPlayerTeam winners = ScoringManager::Instance()->GetWinningTeam(); winners != EPlayerTeam::None)
        PlayTeamScoringAnimations(winners);
}

bool MuricanGameState::IsInSavingZone(SceneObject& ball) const
{
    return m_Team1Goal->IsInSavingZone(ball) || m_Team2Goal->IsInSavingZone(ball);
}
