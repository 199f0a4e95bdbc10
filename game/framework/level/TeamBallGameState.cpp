#include "TeamBallGameState.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "game/ui/host/UIServerGeneric.h"

REGISTER(TeamBallGameState)

void TeamBallGameState::ScoreForTeam(EPlayerTeam team, int32_t points, const Transform& where, FloatingAnnouncementType announcement,
                                     Vector2 offset)
{
    for (const Ref<ServerPlayer>& player : m_PlayerManager.As<ServerTeamPlayerManager>()->GetPlayersForTeam(team))
        player->Score({}, object, points);
    if (m_UIServer)
        m_UIServer->ShowFloatingAnnouncement(where, {.type = announcement, .color = Color(1, 1, 1), .score = points, .offset = offset});
}

void TeamBallGameState::OnGameTimerFinished()
{
    m_HasTimeRunOut = true;
    GameStateBase::OnGameTimerFinished();
}
