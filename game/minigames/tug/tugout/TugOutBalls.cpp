#include "TugOutBalls.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "game/level/spawns/ObjectSpawnerController.h"
#include "game/minigames/tug/TugNTugCoopObject.h"
#include "game/ui/shared/PlayerColored.h"
#include "TugOutScore.h"

REGISTER(TugOutBall)
REGISTER(TugOutBallCheck)
REGISTER(TugOutReflect)
REGISTER(TugOutBallRespawner)

// A ball

static void FlyThroughTargets(const SceneObject& ball, bool through)
{
    for (const Ref<TugOutScore>& target : FindAll<TugOutScore>())
        target->LetThrough(ball, through);
}

void TugOutBall::OnCreate()
{
    TugNTugBall::OnCreate();
    FlyThroughTargets(*object, true);
    constexpr float rolls = 3; // metres that it rolls after its arc, so that players see where it will arrive
    m_ServedFrom = transform().Position().z;
    const auto distance = [&](const Ref<TugNTugCoopObject>& shared) { return std::abs(shared->Body()->Position().z - m_ServedFrom); };
    const auto& all = object->InParents<TugNTugServerSceneContext>()->TugNTugCoopObjects();
    if (!all.empty())
        m_Arc = std::max(m_Arc, distance(*std::ranges::max_element(all, {}, distance)) - rolls);
}

void TugOutBall::OnFrame()
{
    if (m_LastTeam != EPlayerTeam::None)
        return;
    constexpr float top = 3.4f; // metres
    const float way = Clamp01(std::abs(transform().Position().z - m_ServedFrom) / m_Arc);
    m_Body->SetLocalPosition(Up * (top * 4 * way * (1 - way)));
}

void TugOutBall::OnContactStart(const Contact& contact)
{
    const auto shared = contact.collider->object->InParents<TugNTugCoopObject>();
    if (!shared || shared->Team == m_LastTeam)
        return;
    if (m_LastTeam == EPlayerTeam::None)
        Land();
    m_LastTeam = shared->Team;
    SetColor(m_LastTeam);
}

void TugOutBall::Land()
{
    m_Body->SetLocalPosition(Vector3(0));
    FlyThroughTargets(*object, IsPoweredUp());
}

void TugOutBall::SetColor(EPlayerTeam team)
{
    const std::vector<Ref<ServerPlayer>> players =
        object->InParents<TugOutServerSceneContext>()->SpecificPlayerManager()->GetPlayersForTeam(team);
    for (size_t i = 0; i < std::min(players.size(), m_Halves.size()); ++i)
        ApplyPlayerColors(players[i]->playerData, *m_Halves[i]);
}

void TugOutBall::TugOutBallPowerUpOn(const TugNTugBallPowerUpOn& event)
{
    if (event.sender != object)
        return;
    TugNTugBall::TugOutBallPowerUpOn(event);
    m_PowerUpCollider->SetActive(true);
}

void TugOutBall::TugOutBallPowerUpOff(const TugnTugBallPowerUpOff& event)
{
    if (event.sender != object)
        return;
    TugNTugBall::TugOutBallPowerUpOff(event);
    m_PowerUpCollider->SetActive(false);
}

void TugOutBall::OnDestroy()
{
    if (Camera::Main())
        ParticleHelper::PlayParticleSystem(m_ExplodeParticle, transform().Position(), ParticleHelper::ToCamera(transform().Position()));
    TugNTugBall::OnDestroy();
}

// Spawning

static void Spawn(const std::string& spawner)
{
    BREvents::Raise(ObjectSpawnerController::SpawnObjectEvent{.SpawnerID = spawner});
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_BALL_SPAWN);
}

void TugOutBallCheck::OnCreate()
{
    InLevel::OnCreate();
    BREvents::AddListener(this, &TugOutBallCheck::OnStart);
}

void TugOutBallCheck::OnStart(const TugNTugBallCheckStart&)
{
    const TugOutRules& rules = *tugOutSceneContext->SpecificRules();
    m_LastFilled = Time::game + rules.InitialBallCheckDelay - rules.BallCheckDelay;
    m_Active = true;
}

bool TugOutBallCheck::HasBall() const
{
    return std::ranges::any_of(FindAll<TugOutBall>(), [&](const auto& ball) { return m_Box.Contains(ball->transform().Position()); });
}

void TugOutBallCheck::OnFrame()
{
    const TugOutRules& rules = *tugOutSceneContext->SpecificRules();
    if (!m_Active || m_BallsSpawned >= rules.MaxBallsToSpawn)
        return;
    if (HasBall())
        m_LastFilled = Time::game;
    else if (Time::game > m_LastFilled + rules.BallCheckDelay)
        SpawnBall();
}

void TugOutBallCheck::SpawnBall()
{
    ++m_BallsSpawned;
    m_LastFilled = Time::game;
    Spawn(m_Team == EPlayerTeam::One ? "Spawner1" : "Spawner2");
}

void TugOutBallRespawner::Caught(TugNTugBall& ball, const std::string& spawner)
{
    object->InParents<TugOutServerSceneContext>()->SpecificGameState()->BallMissed(object->InParents<TugNTugCoopObject>()->Team);
    StartRoutine(RespawnCR(ball.object, spawner));
}

Routine TugOutBallRespawner::RespawnCR(Ref<SceneObject> ball, std::string spawner)
{
    Destroy(ball);
    co_await NextFrame();
    Spawn(spawner);
}
