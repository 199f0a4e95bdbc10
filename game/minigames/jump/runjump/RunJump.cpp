#include "RunJump.h"
#include "engine/animation/Tween.h"
#include "engine/data/Resources.h"
#include "game/foundation/Extensions.h"

REGISTER(RunJumpRules)
REGISTER(RunJumpServerSceneContext)
REGISTER(RunJumpGameState)
REGISTER(RunJumpCameraController)

// The coconut

void RunJumpGameState::RespawnCoconut(Vector3 lostAt)
{
    if (m_FlyingCoconutPrefab) {
        const Ref<SceneObject> flying = Instantiate(m_FlyingCoconutPrefab, lostAt, m_CoconutSpawnPoint->Rotation(), transform());
        MoveTo(flying->transform(), m_CoconutSpawnPoint->Position(), m_spawnDelay).SetEase(Ease::InOut).SetClock(Clock::Game);
        Destroy(*flying, m_spawnDelay);
    }
    StartDelayedAction(*this, {this, &RunJumpGameState::SpawnCoconut}, m_spawnDelay);
}

void RunJumpGameState::SpawnCoconut()
{
    Instantiate(m_CoconutPrefab, m_CoconutSpawnPoint->Position(), m_CoconutSpawnPoint->Rotation(), m_CoconutSpawnPoint);
    AudioHelper::PlayAudio(Sounds::GEN_BALL_SPAWN);
}

void RunJumpGameState::OnGameTimerFinished()
{
    m_PlayerManager->SetClientSpecificGameParamAll(GubboClientState::NONE);
    GameStateBase::OnGameTimerFinished();
}

// The view

void RunJumpCameraController::TrackObject(Ref<SceneObject> target, float weight)
{
    if (m_GameplayCamera)
        m_GameplayCamera->AddTrackedObject(target, weight);
}

void RunJumpCameraController::UntrackObject(Ref<SceneObject> target)
{
    if (m_GameplayCamera)
        m_GameplayCamera->SmoothRemoveTrackedObject(target);
}
