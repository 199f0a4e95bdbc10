#include "ParticleManager.h"
#include "engine/data/Resources.h"
#include "engine/render/Camera.h"
#include "game/foundation/D.h"

REGISTER(ParticleManager)

void ParticleManager::OnCreate()
{
    BRPoolManager::OnCreate();
    m_Instance = this;
}

Ref<RididiParticleSystem> ParticleManager::Play(const ParticleHelper::PlayConfig& config)
{
    const Ref<SceneObject> prefab = config.Name.empty() ? nullptr : Resources::Load<SceneObject>(config.Name);
    if (!prefab) {
        D::CoreError("Did not find particle system with name '" + config.Name + "'!");
        return nullptr;
    }
    CreatePoolFromPrefab(prefab, m_InitialCountOfEach);
    const float duration = config.KeepRunning ? -1 : config.Duration >= 0 ? config.Duration : RididiParticleSystem::DurationOf(*prefab);
    const Ref<SceneObject> rented = RentObject(prefab, duration);
    if (!rented) {
        D::CoreError("Failed to start particle system! Unable to rent '" + prefab->name + "' from particle system pool.");
        return nullptr;
    }
    const Ref<RididiParticleSystem> effect = rented->GetOrAdd<RididiParticleSystem>();
    effect->LookLike(*prefab);
    effect->Play(config.Position, config.NormalVector, config.FollowTransform, config.FollowPositionOnly);
    return effect;
}

void ParticleManager::Stop(Ref<RididiParticleSystem> instance, bool instantKill)
{
    if (!instance)
        return D::CoreError("Trying to stop non-existing particle system.");
    if (!instantKill) {
        StartRoutine(SoftStop(instance));
        return;
    }
    instance->Stop();
    ReturnObject(*instance->object);
}

Routine ParticleManager::SoftStop(Ref<RididiParticleSystem> instance)
{
    const Ref<ParticleSystem> main = instance->object->InChildren<ParticleSystem>(true);
    const Ref<BRPoolObject> link = instance->object->Get<BRPoolObject>();
    const int rental = link->TimesRented;
    std::vector<Ref<ParticleSystem>> looping = instance->object->AllInChildren<ParticleSystem>(true);
    std::erase_if(looping, [](const Ref<ParticleSystem>& system) { return !system->loop; });
    for (const Ref<ParticleSystem>& system : looping)
        system->loop = false; // the current cycle still ends
    while (main && main->IsAlive() && link->TimesRented == rental)
        co_await NextFrame();
    for (const Ref<ParticleSystem>& system : looping)
        if (system)
            system->loop = true;
    if (!instance || link->TimesRented != rental) // the instance has been rented again
        co_return;
    instance->Stop();
    ReturnObject(*instance->object);
}

// Functions for game code

Ref<RididiParticleSystem> ParticleHelper::PlayParticleSystem(const PlayConfig& config)
{
    const Ref<ParticleManager> manager = ParticleManager::Instance();
    return manager ? manager->Play(config) : nullptr;
}

Ref<RididiParticleSystem> ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems system, Vector3 position, Vector3 normal,
                                                             float duration, bool keepRunning, Ref<Transform> followTransform,
                                                             bool followPositionOnly)
{
    return PlayParticleSystem(
        {std::string(ParticleList::Get(system)), position, normal, duration, keepRunning, followTransform, followPositionOnly});
}

Ref<RididiParticleSystem> ParticleHelper::PlayParticleSystemColored(ParticleList::ParticleSystems system, Vector3 position, Vector3 normal,
                                                                    Color color)
{
    const Ref<RididiParticleSystem> effect = PlayParticleSystem(system, position, normal);
    if (effect)
        effect->SetColors(color);
    return effect;
}

Ref<RididiParticleSystem> ParticleHelper::PlayThemeParticle(ETheme theme, ParticleList::ParticleSystems system, Vector3 position,
                                                            Vector3 normal, float duration, bool keepRunning,
                                                            Ref<Transform> followTransform)
{
    return PlayParticleSystem({EThemeExtensions::ReplaceDummyToTheme(theme, std::string(ParticleList::Get(system))), position, normal,
                               duration, keepRunning, followTransform});
}

Vector3 ParticleHelper::ToCamera(Vector3 from)
{
    const Ref<Camera> camera = Camera::Main();
    return camera ? Normalize(camera->transform().Position() - from) : Up;
}

void ParticleHelper::StopParticleSystem(Ref<RididiParticleSystem> instance, bool KillInstantly)
{
    if (const Ref<ParticleManager> manager = ParticleManager::Instance())
        manager->Stop(instance, KillInstantly);
}

void ParticleHelper::StopAllParticleSystems()
{
    if (const Ref<ParticleManager> manager = ParticleManager::Instance())
        manager->PullBackAllRentedObjects();
}
