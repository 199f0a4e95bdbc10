#include "Tentacles.h"
#include "engine/data/Resources.h"
#include "game/foundation/Extensions.h"
#include "game/foundation/RandomSpan.h"
#include "game/framework/players/ServerPlayerManager.h"

REGISTER(GenericTentacles, Show)
REGISTER(GenericTentacleMonster)

// A single tentacle

void GenericTentacles::OnCreate()
{
    BRGameObject::OnCreate();
    if (!m_Animator)
        m_Animator = object->InChildren<Animator>();
    StartRoutine(ChoosePlayerCR());
}

Routine GenericTentacles::ChoosePlayerCR()
{
    constexpr float allHere = 1.5f; // seconds until all players are there
    co_await Seconds(allHere);
    Inject(sceneContext, *object);
    const Ref<ServerPlayerManager> players = sceneContext ? sceneContext->PlayerManager() : nullptr;
    if (const Ref<ServerPlayer> player = players ? RandomOf(players->Players()) : nullptr)
        m_PlayerCreeping = player->MovableRoot()->transform();
}

bool GenericTentacles::CanShow() const
{
    constexpr float rest = 1.5f; // seconds
    return m_CurrentState == State::Hidden && Time::game > m_TimeStartHide + rest;
}

void GenericTentacles::Show()
{
    if (m_CurrentState == State::Hidden)
        StartRoutine(ShowCR());
}

Routine GenericTentacles::ShowCR()
{
    m_CurrentState = State::Announced;
    if (Monster)
        ++Monster->CurrentActiveTentacles;
    if (m_TelegraphParticleSystem != ParticleList::ParticleSystems::NONE)
        m_TelegraphParticle = ParticleHelper::PlayParticleSystem(m_TelegraphParticleSystem, Ground(), Up, -1, true);
    co_await Seconds(telegraphDelay);
    m_CurrentState = State::Shown;
    if (m_Animator)
        m_Animator->SetTrigger("Show");
}

Vector3 GenericTentacles::Ground() const
{
    constexpr float sight = 100; // metres
    const Vector3 own = transform().Position();
    const LayerMask ground = LayerMask::Of({"GameplayGround"});
    RayHit hit;
    return Physics::CastRay(own, Up, hit, sight, ground) || Physics::CastRay(own, -Up, hit, sight, ground) ? hit.point : own;
}

void GenericTentacles::OnPhysicsStep()
{
    if (!m_PlayerCreeping || !m_CanLookAtPlayer)
        return;
    Vector3 at = m_PlayerCreeping->Position();
    at.y = transform().Position().y;
    transform().LookAt(at);
}

void GenericTentacles::OnContactStart(const Contact&)
{
    if (m_CurrentState == State::Shown)
        Hide();
}

void GenericTentacles::OnDisable()
{
    if (m_CurrentState != State::Hidden && (!object->IsActive() || object->IsDestroyed()))
        Hide();
}

void GenericTentacles::Hide()
{
    m_CurrentState = State::Hidden;
    m_TimeStartHide = Time::game;
    if (Monster)
        --Monster->CurrentActiveTentacles;
    if (m_Animator && object->IsActive()) // an inactive animator restarts by itself
        m_Animator->SetTrigger("Hide");
    StopTelegraphParticle();
}

void GenericTentacles::StopTelegraphParticle()
{
    if (m_TelegraphParticle)
        ParticleHelper::StopParticleSystem(std::exchange(m_TelegraphParticle, nullptr), false);
}

// The monster with all its tentacles

void GenericTentacleMonster::OnCreate()
{
    BRGameObject::OnCreate();
    for (const Ref<Transform>& point : m_SpawnPoints) {
        const Ref<SceneObject> made = Instantiate(m_TentaclePrefab, point->Position(), point->Rotation(), transform());
        m_Tentacles.push_back(made->Get<GenericTentacles>());
        m_Tentacles.back()->Monster = *this;
    }
    m_NextShowTime = Time::game + RandomValue(m_TimeBeteweenTentacles);
}

void GenericTentacleMonster::OnFrame()
{
    if (Time::game <= m_NextShowTime || CurrentActiveTentacles >= m_MaxTentacles)
        return;
    std::vector<Ref<GenericTentacles>> rested;
    std::ranges::copy_if(m_Tentacles, std::back_inserter(rested), [](const auto& tentacle) { return tentacle && tentacle->CanShow(); });
    if (rested.empty())
        return;
    m_NextShowTime = Time::game + RandomValue(m_TimeBeteweenTentacles);
    RandomOf(rested)->Show();
}
