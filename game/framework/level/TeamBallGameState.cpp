#include "TeamBallGameState.h"
#include "game/camera/CameraControllers.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/fx/ParticleHelper.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(TeamBallGameState)

bool TeamBallGameState::ScoreForTeam(EPlayerTeam team, int32_t points)
{
    bool counts = false;
    for (const Ref<ServerPlayer>& player : m_PlayerManager.As<ServerTeamPlayerManager>()->GetPlayersForTeam(team))
        counts |= player->Score({}, object, points);
    if (counts && points > 0)
        BREvents::Raise(OnTeamScoredEvent{.Team = team});
    return counts;
}

void TeamBallGameState::CelebrateGoal(EPlayerTeam team, Vector3 where)
{
    AudioHelper::PlayAudio(Sounds::GEN_GOAL);
    AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_GOAL);
    ParticleHelper::PlayParticleSystem({.Name = "Ball in goal", .Position = where});
    if (m_CameraController)
        m_CameraController->ShakeMedium();
    m_PlayerManager->ForEach([&](ServerPlayer& player) { player.ShowFeelings(player.Team == team ? "Score" : "Lose"); });
}

void TeamBallGameState::ShowClosely(EPlayerTeam team, float takes) const
{
    if (m_CameraController)
        m_CameraController->ShowClosely(m_PlayerManager.As<ServerTeamPlayerManager>()->GetPlayersForTeam(team), takes);
}

void TeamBallGameState::OnGameTimerFinished()
{
    m_HasTimeRunOut = true;
    GameStateBase::OnGameTimerFinished();
}

void TeamBallGameState::FinishGameTimer()
{
    EndLastBall(); // announces the winner even if nobody scored with the last ball
    GameStateBase::FinishGameTimer();
}

bool TeamBallGameState::EndLastBall()
{
    if (m_HasTimeRunOut && !std::exchange(m_IsDecided, true))
        ProcessTeamWinner();
    return m_HasTimeRunOut;
}
