#include "TeamBallGameState.h"
#include "game/camera/CameraControllers.h"
#include "game/foundation/BRTimeManager.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/fx/ParticleHelper.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(TeamBallGameState)

void TeamBallGameState::ScoreForTeam(EPlayerTeam team, int32_t points, const Transform& where, FloatingAnnouncementType announcement,
                                     Vector2 offset, const std::string& word)
{
    Color color(1, 1, 1);
    for (const Ref<ServerPlayer>& player : m_PlayerManager.As<ServerTeamPlayerManager>()->GetPlayersForTeam(team)) {
        player->Score({}, object, points);
        color = player->avatarInfo->UIColor();
    }
    if (m_UIServer)
        m_UIServer->ShowFloatingAnnouncement(where,
                                             {.type = announcement, .color = color, .score = points, .text = word, .offset = offset});
}

void TeamBallGameState::CelebrateGoal(EPlayerTeam team, Vector3 where) const
{
    constexpr float scale = .3f, length = .7f; // real seconds
    AudioHelper::PlayAudio(Sounds::GEN_GOAL);
    AudioHelper::PlayAudio(Sounds::GEN_HYPE_BOB_GOAL);
    ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_BALLSCORE, where, Up);
    BRTimeManager::Instance()->StartSlowMo(scale, length);
    if (m_CameraController)
        m_CameraController->ShakeMedium();
    m_PlayerManager->ForEach([&](ServerPlayer& player) { player.SetAnimationTrigger(player.Team == team ? "Score" : "Lose"); });
}

void TeamBallGameState::OnGameTimerFinished()
{
    m_HasTimeRunOut = true;
    GameStateBase::OnGameTimerFinished();
}
