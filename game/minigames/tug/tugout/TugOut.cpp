#include "TugOut.h"
#include "game/fx/ParticleHelper.h"
#include "game/level/spawns/ObjectSpawnerController.h"
#include "TugOutScore.h"

REGISTER(TugOutRules)
REGISTER(TugOutServerSceneContext)
REGISTER(TugOutGameState)
REGISTER(TugOutPlayer)

Routine TugOutGameState::OnEnterGameplayStateCR(FSMState* fromState)
{
    co_await TeamBallGameState::OnEnterGameplayStateCR(fromState);
    BREvents::Raise(ObjectSpawnerController::SpawnObjectEvent{.SpawnerID = "BallSpawner"});
    co_await NextFrame();
    BREvents::Raise(TugNTugBallCheckStart());
}

void TugOutGameState::GoalNotify(EPlayerTeam team, const TugOutScore& hit)
{
    if (team != EPlayerTeam::None) {
        constexpr Vector2 above{0, 90}; // pixels
        ScoreForTeam(team, hit.Points(), hit.transform(), FloatingAnnouncementType::NormalScore, above);
    }
    const Vector3 place = hit.transform().Position() + Up;
    if (hit.Particle() != ParticleList::ParticleSystems::NONE)
        ParticleHelper::PlayParticleSystem(hit.Particle(), place, ParticleHelper::ToCamera(place));
    StartRoutine(EndAfterLastBallCR());
}

Routine TugOutGameState::EndAfterLastBallCR()
{
    co_await EndOfFrame();
    EndLastBall();
}

void TugOutPlayer::OnPlayerScored(EnumValue, Ref<SceneObject>, int32_t points, bool playEffects)
{
    constexpr int32_t golden = 5;
    if (!playEffects)
        return;
    PlayEffect(EPlayerEffect::SCORE);
    if (points < 0)
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_HYPE_BOB_BEEHIVEHIT);
    else if (points >= golden)
        AudioHelper::PlayAudio(AudioList::Sounds::GEN_HYPE_BOB_GOLDENVASE);
}
