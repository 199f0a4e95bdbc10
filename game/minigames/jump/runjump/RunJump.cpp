#include "RunJump.h"
#include "engine/animation/Tween.h"
#include "engine/data/Resources.h"
#include "game/foundation/Extensions.h"
#include "RunJumpPlayer.h"

REGISTER(RunJumpRules)
REGISTER(RunJumpServerSceneContext)
REGISTER(RunJumpGameState)
REGISTER(RunJumpCameraController, SwitchToGameplayCamera)
REGISTER(RunJumpButler)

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

std::optional<Vector3> RunJumpGameState::CoconutPlace(float aboveFeet)
{
    for (const Ref<ServerPlayer>& player : m_PlayerManager->Players())
        if (player.As<RunJumpPlayer>()->IsCarrier())
            return player->MovableRoot()->Position() + Up * aboveFeet;
    if (!m_LooseCoconut || !m_LooseCoconut->IsActive())
        m_LooseCoconut = FindByTag("Objective");
    return m_LooseCoconut ? std::optional(m_LooseCoconut->transform().Position()) : std::nullopt;
}

void RunJumpGameState::OnGameTimerFinished()
{
    m_PlayerManager->SetClientSpecificGameParamAll(GubboClientState::NONE);
    GameStateBase::OnGameTimerFinished();
}

// The camera

void RunJumpCameraController::TrackObject(Ref<SceneObject> target, float weight)
{
    if (m_GameplayCamera)
        m_GameplayCamera->AddTrackedObject(target, weight);
}

void RunJumpCameraController::UpdateTrackObject(Ref<SceneObject> target, float weight)
{
    if (m_GameplayCamera)
        m_GameplayCamera->UpdateTrackedObjectWeight(target, weight);
}

void RunJumpCameraController::UntrackObject(Ref<SceneObject> target)
{
    if (m_GameplayCamera)
        m_GameplayCamera->SmoothRemoveTrackedObject(target);
}

Routine RunJumpCameraController::StartCamera()
{
    co_await Seconds(.8f);
    LoadModule(m_PreShootCamera, 2.5f);
}

bool RunJumpCameraController::TransformInSight(Vector3 position) const
{
    const Vector3 there = Camera()->WorldToViewport(position);
    return there.x >= 0 && there.x <= 1 && there.y >= 0 && there.y <= 1;
}

// The butler, who watches the coconut

void RunJumpButler::OnFrame()
{
    constexpr float turns = 7, away = 4; // share of the remaining way per second; metres at which it looks aside as far as it can
    constexpr float head = 2;            // metres above a carrier's feet
    const std::optional<Vector3> coconut = runJumpSceneContext->SpecificGameState()->CoconutPlace(head);
    if (!coconut)
        return;
    const Vector3 rest = transform().Position();
    const Vector2 there = (Vector2(*coconut) - Vector2(rest) - Vector2(0, m_Face)) / away;
    const Vector3 aside(there / std::max(glm::length(there), 1.f) * m_Reach, 0);
    m_Pupils->SetPosition(rest + Lerp(m_Pupils->Position() - rest, aside, std::min(turns * Time::delta, 1.f)));
}
