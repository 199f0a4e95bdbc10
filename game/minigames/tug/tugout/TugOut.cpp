#include "TugOut.h"
#include "game/fx/ParticleHelper.h"
#include "game/level/spawns/ObjectSpawnerController.h"
#include "TugOutScore.h"

REGISTER(TugOutRules)
REGISTER(TugOutServerSceneContext)
REGISTER(TugOutGameState)
REGISTER(TugOutPlayer)

static constexpr int32_t golden = 5; // points

Routine TugOutGameState::OnEnterGameplayStateCR(FSMState* fromState)
{
    co_await TeamBallGameState::OnEnterGameplayStateCR(fromState);
    BREvents::Raise(ObjectSpawnerController::SpawnObjectEvent{.SpawnerID = "BallSpawner"});
    co_await NextFrame();
    BREvents::Raise(TugNTugBallCheckStart());
}

void TugOutGameState::GoalNotify(EPlayerTeam team, const TugOutScore& hit)
{
    const bool counts = ScoreForTeam(team, hit.Points());
    const Vector3 place = hit.transform().Position() + Up;
    if (counts && hit.Points() > 0) {
        RingHigher(team);
        ThrowConfetti(team, place);
    }
    if (counts && hit.Points() >= golden && m_CameraController)
        m_CameraController->ShakeMedium();
    if (hit.Particle() != ParticleList::ParticleSystems::NONE)
        ParticleHelper::PlayParticleSystem(hit.Particle(), place, ParticleHelper::ToCamera(place));
    StartRoutine(EndAfterLastBallCR());
}

void TugOutGameState::BallMissed(EPlayerTeam team)
{
    if (CanFinishTheGame()) // the game is decided
        return;
    m_PlayerManager->ForEach([team](ServerPlayer& player) { // no hanging heads, because the camera above would not see their faces
        player.SetAnimationTrigger(player.Team == team ? "Scratch" : "Score");
    });
}

void TugOutGameState::RingHigher(EPlayerTeam team)
{
    constexpr float soon = 1.5f, higher = .12f; // seconds between hits of a chain; pitch added per hit
    const bool goesOn = team == m_ChainOf && Time::game < m_LastHit + soon;
    m_Chain = goesOn ? m_Chain + 1 : 0;
    m_ChainOf = team;
    m_LastHit = Time::game;
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_ITEM_COLLECT).SetPitch(1 + higher * std::min(m_Chain, 8));
}

// In the colours of those who get the points.
void TugOutGameState::ThrowConfetti(EPlayerTeam team, Vector3 where) const
{
    for (const Ref<ServerPlayer>& player : m_PlayerManager.As<ServerTeamPlayerManager>()->GetPlayersForTeam(team))
        ParticleHelper::PlayParticleSystemColored(ParticleList::ParticleSystems::PRT_BALL_EXPLODETUG, where, Up,
                                                  player->avatarInfo->AvatarColor());
}

Routine TugOutGameState::EndAfterLastBallCR()
{
    co_await EndOfFrame();
    EndLastBall();
}

void TugOutPlayer::OnPlayerScored(EnumValue, Ref<SceneObject>, int32_t points, bool playEffects)
{
    if (!playEffects)
        return;
    PlayEffect(EPlayerEffect::SCORE);
    if (points < 0)
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_HYPE_BOB_BEEHIVEHIT);
    else if (points >= golden) {
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_HYPE_BOB_GOLDENVASE);
        SetAnimationTrigger("Score");
    }
}
