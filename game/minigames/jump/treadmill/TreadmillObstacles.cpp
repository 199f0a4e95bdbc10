#include "TreadmillObstacles.h"
#include "engine/data/Resources.h"
#include "game/audio/AudioHelper.h"
#include "game/fx/ParticleHelper.h"
#include "game/level/hazards/GenericTuvrekGhost.h"
#include "TreadmillTrack.h"

REGISTER(TreadmillObstacleSettings)
REGISTER(TreadmillGhost)
REGISTER(TreadmillTuvrekGhostInstantiator)

void TreadmillObstacleSettings::OnCreate()
{
    InLevel::OnCreate();
    m_Animator = object->Get<Animator>();
    if (m_DestroyTags != DestroyTags::Nothing) {
        constexpr std::array tags{"", "TreadmillObstacle", "Collectible", "Modifier"};
        object->GetOrAdd<TreadmillObjectDestroyer>()->SetTag(tags[static_cast<size_t>(m_DestroyTags)]);
    }
    if (IsCannon())
        m_Projectile->SetActive(false);
}

void TreadmillObstacleSettings::OnEnable()
{
    BREvents::AddListener(this, &TreadmillObstacleSettings::ActivateObject);
    BREvents::AddListener(this, &TreadmillObstacleSettings::OnObjectSpawned);
    m_Origin = transform().Position();
    m_ShootsIn = m_cycleDuration;
    m_Target.reset();
    m_Presses = 0;
    if (const Ref<RigidBody> body = object->Get<RigidBody>())
        body->usesGravity = false; // the object may have fallen before it returned to its pool
    if (m_Type == Type::FreezeRay)
        SwitchFreezeRay(false);
}

// Objects in the pool must not react to buttons.
void TreadmillObstacleSettings::OnDisable() { ClearListeners(); }

void TreadmillObstacleSettings::OnObjectSpawned(const ObjectSpawnerController::ObjectSpawnedEvent& event)
{
    if (event.GameObject == object && m_ObstacleSpawnParticles != ParticleList::ParticleSystems::NONE)
        ParticleHelper::PlayParticleSystem(m_ObstacleSpawnParticles, m_Origin, Up);
}

void TreadmillObstacleSettings::OnPhysicsStep()
{
    if (m_Type == Type::MovableCannon && TreadmillSceneContext->GameState()->IsInState(GameStateBase::GAMEPLAY)) {
        m_ShootsIn -= Time::delta;
        if (m_ShootsIn < 0) {
            m_ShootsIn += m_cycleDuration;
            StartRoutine(CannonAnticipation());
        }
    }
    if (m_Target)
        StepTowardsTarget();
}

// Each world has its own machine sounds, with a different one for the way back.
static AudioList::Sounds MachineOf(ETheme theme, bool goesBack)
{
    using enum AudioList::Sounds;
    switch (theme) {
    case ETheme::HAUNTED:
        return goesBack ? RHINOJUMP_H_GATE_CLOSE : RHINOJUMP_H_GATE_OPEN;
    case ETheme::PIRATE:
        return goesBack ? RHINOJUMP_P_GATE_CLOSE : RHINOJUMP_P_GATE_OPEN;
    case ETheme::ALIEN:
        return goesBack ? RHINOJUMP_A_GATE_CLOSE : RHINOJUMP_A_GATE_OPEN;
    case ETheme::WIZARD:
        return goesBack ? RHINOJUMP_W_GATE_CLOSE : RHINOJUMP_W_GATE_OPEN;
    default:
        return goesBack ? RHINOJUMP_GATE_CLOSE : RHINOJUMP_GATE_OPEN;
    }
}

void TreadmillObstacleSettings::ActivateObject(const TreadmillButtonSender&)
{
    if (m_Type == Type::None)
        return;
    if (Moves())
        ChooseTarget();
    if (m_Type == Type::Cannon)
        OnCannonActivate();
    if (m_Type == Type::FreezeRay)
        StartRoutine(FireFreezeRay());
    Animate("Activate");
    AudioHelper::PlayAudio(MachineOf(TreadmillSceneContext->Config()->Theme, m_Presses % 2 == 1));
    ++m_Presses;
}

void TreadmillObstacleSettings::Animate(const char* trigger)
{
    if (m_Animator)
        m_Animator->SetTrigger(trigger);
}

// Shooting

Routine TreadmillObstacleSettings::CannonAnticipation()
{
    constexpr float warning = 1; // second
    Animate("Enter");
    co_await Seconds(warning);
    OnCannonActivate();
}

void TreadmillObstacleSettings::OnCannonActivate()
{
    Animate("Shoot");
    if (!m_FiredProjectile) // the last projectile has hit a player
        m_FiredProjectile = Instantiate(m_Projectile);
    m_FiredProjectile->SetActive(false); // restarts a projectile that still flies
    m_FiredProjectile->transform().SetPosition(m_Projectile->transform().Position());
    m_FiredProjectile->transform().SetRotation(Quaternion(1, 0, 0, 0));
    m_FiredProjectile->SetActive(true);
    for (const Ref<ParticleSystem>& smoke : object->AllInChildren<ParticleSystem>())
        smoke->Play();
    AudioHelper::PlayAudio(AudioList::Sounds::GEN_CANNONSHOT);
    m_Flight.Stop(); // otherwise, the end of the last shot would remove this ball
    m_Flight = StartRoutine(DisableProjectile());
}

Routine TreadmillObstacleSettings::DisableProjectile()
{
    constexpr float flies = 2.5f; // seconds
    co_await Seconds(flies);
    if (m_FiredProjectile)
        m_FiredProjectile->SetActive(false);
}

void TreadmillObstacleSettings::SwitchFreezeRay(bool on)
{
    const Ref<FreezeRay> ray = object->Get<FreezeRay>();
    ray->RayEnabled = on;
    ray->Toggle(on);
}

Routine TreadmillObstacleSettings::FireFreezeRay()
{
    SwitchFreezeRay(true);
    co_await Seconds(m_ShotDuration);
    SwitchFreezeRay(false);
}

// Moving across the belt. `TreadmillObjectMover` moves objects along it.

void TreadmillObstacleSettings::StepTowardsTarget()
{
    const Vector3 place = transform().Position(), way = Vector3(m_Target->x, m_Target->y, place.z) - place;
    const float length = glm::length(way), step = m_Speed * Time::delta;
    cachedRigidbody()->SetPosition(length <= step ? place + way : place + way / length * step);
}

static constexpr int floors = 4; // of each lane

Vector3 TreadmillObstacleSettings::Cell(int lane, int floor) const
{
    return m_SpawnerController->GetAllSpawnInfos().at(floor - 1 + (lane - 1) * floors).m_SpawnManagers.front()->transform().Position();
}

void TreadmillObstacleSettings::ChooseTarget()
{
    if (m_Movement != MoveBehaviour::UpByOne && !m_SpawnerController)
        return D::GameError("Missing Track Object Director refference for this cannon!");
    switch (m_Movement) {
    case MoveBehaviour::BackAndForth:
        if (m_Lane > 0 && m_Floor > 0)
            m_Target = m_Presses % 2 == 0 ? Cell(m_Lane, m_Floor) : m_Origin;
        break;
    case MoveBehaviour::UpByOne:
        m_Target = m_Target.value_or(transform().Position()) + Up * m_MoveDistance;
        break;
    case MoveBehaviour::LeftRight: {
        const int lanes = static_cast<int>(m_SpawnerController->GetAllSpawnInfos().size()) / floors;
        const int there = lanes - 1, andBack = std::max(2 * there, 1); // steps to the other side; and there and back
        const int step = (m_Presses + 1 + (m_StartingLeft ? 0 : there)) % andBack;
        m_Target = Cell(1 + (step <= there ? step : andBack - step), m_CannonFloor);
    }
    }
}

// Ghosts

void TreadmillGhost::OnTriggerEnter(Collider& other)
{
    const Ref<TreadmillPlayer> player = RunnerOf<TreadmillPlayer>(*other.object);
    if (player && m_Players.insert(player).second)
        ChangeState(*player);
}

void TreadmillGhost::OnTriggerExit(Collider& other)
{
    if (other.object->tag == "Player")
        m_Players.erase(other.object->InParents<TreadmillPlayer>());
}

void TreadmillGhost::ChangeState(TreadmillPlayer& player) { player.HitByObstacle(); }

void TreadmillTuvrekGhostInstantiator::OnCreate()
{
    BRGameObject::OnCreate();
    const Ref<SceneObject> looks = Instantiate(m_GhostPrefab, m_GhostRoot);
    looks->InChildren<GenericTuvrekGhost>()->ConfigureGhost(GenericTuvrekGhost::GhostMode::None, LayerMask{1u << m_GhostPrefab->layer});
}
