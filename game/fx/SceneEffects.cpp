#include "SceneEffects.h"
#include "engine/data/Resources.h"
#include "game/characters/PlayerRenderers.h"
#include "game/foundation/CustomEases.h"
#include "game/foundation/Extensions.h"
#include "game/framework/level/GameplayEvents.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "ParticleHelper.h"

REGISTER(ObjectActivationLoop)
REGISTER(BlinkEffect, StopBlinking)
REGISTER(DestructibleEnvironmentObject)
REGISTER(ExplosionObjectSpawner, Play)
REGISTER(ChanceToDisableObject)
REGISTER(OranController)
REGISTER(TeamBanner)

// Objects that are shown in turn

void ObjectActivationLoop::OnFirstFrame()
{
    for (const ObjectSetup& setup : m_ObjectsLoop)
        setup.ObjectToControll->SetActive(false);
    if (!m_ObjectsLoop.empty())
        StartRoutine(LoopCR());
}

Routine ObjectActivationLoop::LoopCR()
{
    for (size_t i = 0;; i = (i + 1) % m_ObjectsLoop.size()) {
        StartRoutine(ShowCR(i));
        co_await Seconds(m_ObjectsLoop[i].VisibleDuration);
        Animate(m_ObjectsLoop[i], m_ObjectsLoop[i].HideAnimationTrigger);
        co_await Seconds(m_ObjectsLoop[i].HideAnimationDuration);
        m_ObjectsLoop[i].ObjectToControll->SetActive(false);
    }
}

Routine ObjectActivationLoop::ShowCR(size_t index)
{
    Animate(m_ObjectsLoop[index], m_ObjectsLoop[index].ShowAnimationTrigger);
    co_await Seconds(m_ObjectsLoop[index].ShowAnimationDuration);
    m_ObjectsLoop[index].ObjectToControll->SetActive(true);
}

void ObjectActivationLoop::Animate(const ObjectSetup& setup, const std::string& trigger)
{
    for (const Ref<Animator>& animator : setup.ObjectToControll->AllInChildren<Animator>(true))
        if (!trigger.empty() && ContainsParam(*animator, trigger))
            animator->SetTrigger(trigger);
}

// Flashes

void BlinkEffect::StartBlinking(float frequency, float duration)
{
    StopBlinking();
    for (const Ref<MeshRenderer>& renderer : object->AllInChildren<MeshRenderer>())
        m_OwnMaterials.try_emplace(renderer, renderer->materials());
    if (frequency > 0)
        m_Blinking = StartRoutine(BlinkCR(frequency, duration));
}

void BlinkEffect::StopBlinking()
{
    m_Blinking.Stop();
    Show(false);
}

Routine BlinkEffect::BlinkCR(float frequency, float duration)
{
    const double end = Time::game + duration;
    float sinceChange = 0;
    for (bool flash = true; Time::game < end; co_await NextFrame()) {
        sinceChange += Time::delta;
        if (sinceChange <= 1 / frequency)
            continue;
        sinceChange -= 1 / frequency;
        Show(flash);
        flash = !flash;
    }
    Show(false);
}

void BlinkEffect::Show(bool flash)
{
    for (const auto& [renderer, own] : m_OwnMaterials)
        if (renderer)
            renderer->SetMaterials(flash ? std::vector(own.size(), Material) : own);
}

// Breaking objects

void DestructibleEnvironmentObject::OnCreate()
{
    BRGameObject::OnCreate();
    ShowPhase(0);
}

void DestructibleEnvironmentObject::ShowPhase(size_t phase)
{
    for (size_t i = 0; i < m_Phases.size(); ++i)
        m_Phases[i]->SetActive(i == phase);
}

void DestructibleEnvironmentObject::OnTriggerEnter(Collider& other)
{
    if (Time::game < m_lastHitBlockTime + m_HitBlockTime || !m_LayerFilter.Has(other.object->layer) ||
        (!m_TagFilter.empty() && other.object->tag != m_TagFilter))
        return;
    ShowPhase(++m_CurrentPhase);
    if (m_CurrentPhase < m_Phases.size()) {
        m_lastHitBlockTime = Time::game;
        const Vector3 place = transform().Position();
        if (m_EffectOnChange != ParticleList::ParticleSystems::NONE)
            ParticleHelper::PlayParticleSystem(m_EffectOnChange, place, ParticleHelper::ToCamera(place));
        return;
    }
    if (const Ref<Animator> animator = object->Get<Animator>(); animator && !m_DestroyTrigger.empty())
        animator->SetTrigger(m_DestroyTrigger);
    for (const Ref<Collider>& collider : object->AllInChildren<Collider>())
        collider->SetEnabled(false);
}

void ExplosionObjectSpawner::OnEnable()
{
    if (b_PlayOnEnable)
        Play();
}

void ExplosionObjectSpawner::Play()
{
    std::vector<Ref<RigidBody>> spawned;
    for (int i = 0; i < m_NumObjectsToSpawn; ++i)
        if (const Ref<RigidBody> body = SpawnOne())
            spawned.push_back(body);
    for (const Ref<RigidBody>& body : spawned)
        body->AddExplosion(m_ExplosionStrength, transform().Position(), 2 * m_ObjectSpawnRadius, m_UpwardsModifier, m_ForceMode);
}

Ref<RigidBody> ExplosionObjectSpawner::SpawnOne() const
{
    const Ref<SceneObject> prefab = RandomOf(m_ObjectPrefabs);
    if (!prefab)
        return {};
    Vector3 away = Random::game.OnSphere();
    away.y = std::abs(away.y); // upper half of the sphere
    const Ref<RigidBody> body =
        Instantiate(prefab, transform().Position() + away * m_ObjectSpawnRadius, Random::game.Rotation())->Get<RigidBody>();
    if (body)
        body->AddTorque(Random::game.OnSphere() * m_RandomTorqueStrength, ForceMode::VelocityChange);
    return body;
}

void ChanceToDisableObject::OnFirstFrame()
{
    if (m_ObjectToDisable && Random::game.Value() < m_DisableChance)
        m_ObjectToDisable->SetActive(false);
}

// The orangutan

void OranController::OnCreate()
{
    BRGameObject::OnCreate();
    m_Animator = object->InChildren<Animator>();
    for (const Ref<AvatarItemAttacher>& item : m_ItemsToAttach)
        if (item)
            item->AttachToAvatar(*object);
    BREvents::AddListener(this, &OranController::OnBonusMode);
}

void OranController::OnBonusMode(const OnBonusModeChanged& event)
{
    if (event.Enabled) {
        m_LastPlayerStartedBonus = event.PlayerGuid;
        m_Animator->SetTrigger("Dancing");
    } else if (event.PlayerGuid == m_LastPlayerStartedBonus)
        m_Animator->SetTrigger("Idle");
}

// The teams

void TeamBanner::OnCreate()
{
    BRGameObject::OnCreate();
    const Ref<MeshRenderer> renderer = object->Get<MeshRenderer>();
    if (!renderer || renderer->MaterialCount() != 3) {
        D::CoreError("Invalid team banner setup!");
        return;
    }
    const std::vector<Ref<Material>> materials = renderer->materials();
    m_TeamMaterials = {materials[1], materials[2]};
    BREvents::AddListener(this, &TeamBanner::OnDistributedTeam);
}

void TeamBanner::OnDistributedTeam(const DistributedTeamEvent& event)
{
    size_t place = 0;
    for (const Ref<ServerPlayer>& player : event.Players) {
        if (player->Team != m_Team)
            continue;
        if (place == m_TeamMaterials.size()) {
            D::CoreError("Too many players on team: " + std::string(EnumValue(m_Team).Name()));
            return;
        }
        m_TeamMaterials[place++]->color = player->avatarInfo->UIColor();
    }
}

void SetTeamColors(const std::vector<Ref<SceneObject>>& things, const std::vector<Ref<ServerPlayer>>& players, EPlayerTeam team)
{
    std::vector<Ref<ServerPlayer>> mates = players;
    std::erase_if(mates, [=](const Ref<ServerPlayer>& player) { return player->Team != team; });
    for (size_t i = 0; i < things.size() && !mates.empty(); ++i)
        things[i]->Get<PlayerColoredRenderer>()->SetPlayer(mates[i % mates.size()]->playerData);
}
