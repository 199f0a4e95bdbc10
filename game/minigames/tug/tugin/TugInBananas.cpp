#include "TugInBananas.h"
#include "game/foundation/Extensions.h"
#include "game/fx/ParticleHelper.h"
#include "game/minigames/tug/TugNTugCoopObject.h"
#include "game/minigames/tug/TugNTugWeight.h"

REGISTER(TugInForceMovingObject)
REGISTER(TugInBananaForce)
REGISTER(TugInBananaDestroyer)
REGISTER(TugInGoal)
REGISTER(TugInHorn)
REGISTER(TugInBananaManager)

using Particles = ParticleList::ParticleSystems;
using Sounds = AudioList::Sounds;

// Flying

void TugInForceMovingObject::OnEnable()
{
    Stop();
    const auto between = [](float least, float most) { return Random::game.Range(least, most); };
    const Vector3 &from = m_ForceDirectionMin, &to = m_ForceDirectionMax;
    Launch(transform().Rotation() * Vector3(between(from.x, to.x), between(from.y, to.y), between(from.z, to.z)));
    StartRoutine(LeaveMachineCR());
}

// Detaches the object from the machine. Otherwise, objects that lie still would rotate with it.
Routine TugInForceMovingObject::LeaveMachineCR()
{
    co_await NextFrame();
    transform().SetParent(tugNTugSceneContext->transform());
}

void TugInBananaForce::Explode()
{
    const Vector3 place = transform().Position();
    ParticleHelper::PlayParticleSystem(Particles::PRT_IMP_CORNCOB, place, Up);
    AudioHelper::PlayAudio(Sounds::GEN_CH_HIT_WALL);
    Destroy(object);
}

void TugInBananaDestroyer::OnTriggerEnter(Collider& other)
{
    const Ref<SceneObject> came = other.Body() ? other.Body()->object : other.object;
    if (const auto banana = came->InChildren<TugInBananaForce>())
        banana->Explode();
}

// Baskets

void TugInGoal::OnTriggerEnter(Collider& other)
{
    if (other.object->tag != "Objective")
        return;
    const auto shared = object->InParents<TugNTugCoopObject>();
    tugInSceneContext->SpecificGameState()->GoalNotify(shared ? shared->Team : m_TeamToScore, other.object);
    m_Fill.speed += 2.5f;
    if (const auto recoil = shared ? shared->object->InChildren<TugNTugRecoil>() : nullptr)
        recoil->Hit(other.transform().Position(), 4);
}

void TugInGoal::OnFrame()
{
    constexpr float full = 100, least = .55f, most = 1.2f; // points of a full basket; smallest and largest scale of the heap
    if (!m_Heap || !tugInSceneContext->GameState()->IsInState(GameStateBase::GAMEPLAY))
        return;
    const int32_t before = std::exchange(m_Points, object->InParents<TugNTugCoopObject>()->Points());
    if (m_Points < before) {
        m_Spill->SetActive(false); // restart, because bananas spilled before may still be falling
        m_Spill->SetActive(true);
    }
    m_Fill.Advance(Time::delta, m_Points > 0 ? Lerp(least, most, std::min(1.f, m_Points / full)) : 0);
    m_Heap->object->SetActive(m_Fill.value > .1f);
    m_Heap->SetLocalScale(Vector3(std::max(.1f, m_Fill.value)));
}

// The machine

void TugInHorn::Shoot()
{
    m_Length.speed += 14;
    const Vector3 place = transform().Position() + transform().Forward();
    ParticleHelper::PlayParticleSystem(Particles::PRT_IMP_WHITEPUFF, place, transform().Forward());
    AudioHelper::PlayAudio(Sounds::GEN_SHOOTRELEASE);
}

void TugInHorn::OnFrame()
{
    constexpr float turns = 160; // degrees per second
    m_Angle = MoveTowards(m_Angle, m_Target, turns * Time::delta);
    m_Length.Advance(Time::delta);
    const float along = std::clamp(1 + m_Length.value, .6f, 1.5f), across = 1 / std::sqrt(along);
    transform().SetRotation(m_Forward * Euler(0, m_Angle, 0));
    transform().SetLocalScale({across, across, along});
}

void TugInBananaManager::OnCreate()
{
    BREvents::AddListener(this, &TugInBananaManager::OnPlay);
    BREvents::AddListener(this, &TugInBananaManager::OnResult);
    BREvents::AddListener(this, &TugInBananaManager::OnObjectSpawned);
}

void TugInBananaManager::OnFrame()
{
    m_TimeSinceStart += Time::delta;
    if (!m_Body)
        return;
    m_Height.Advance(Time::delta);
    constexpr float swollen = 1.25f; // scale of the machine when it shoots fastest
    const float high = std::clamp(1 + m_Height.value, .7f, 1.3f), wide = 1 / std::sqrt(high);
    m_Body->SetLocalScale(Vector3(wide, high, wide) * Lerp(1, swollen, Progress()));
    m_Turn.Advance(Time::delta, m_LooksAt);
    m_Body->SetLocalRotation(Euler(0, m_Turn.value, 0));
}

void TugInBananaManager::OnPlay(const GameplayEnterEvent&)
{
    if (!m_Shots.empty())
        m_Spitting = StartRoutine(SpitCR());
}

float TugInBananaManager::GetSpeed() const { return m_MinSpeedOverTime.Evaluate(Progress()); }

void TugInBananaManager::OnObjectSpawned(const ObjectSpawnerController::ObjectSpawnedEvent& event)
{
    if (event.sender->InParents<TugInBananaManager>() == this)
        for (const auto& moving : event.GameObject->AllInChildren<TugInForceMovingObject>())
            moving->RegisterSpeed(GetSpeed());
}

TugInShot TugInBananaManager::NextShot()
{
    if (m_Left.empty()) {
        m_Left = m_Shots;
        Shuffle(m_Left);
    }
    const TugInShot shot = m_Left.back();
    m_Left.pop_back();
    return shot;
}

// Sweeps to and fro. A shot never goes to the same place as the last one, because a basket that stays there would catch everything, and
// never so far away that nobody can get there.
float TugInBananaManager::NextAngle()
{
    const float farther = Random::game.Range(.3f, .8f) * m_Spread;
    if (std::abs(m_Angle + m_Way * farther) > m_Spread)
        m_Way = -m_Way;
    return m_Angle += m_Way * farther;
}

Routine TugInBananaManager::SpitCR()
{
    for (int first = 0;; first = 1 - first) {
        const TugInShot shot = NextShot();
        const float angle = NextAngle();
        for (const int side : {first, 1 - first}) {
            co_await Seconds(m_PauseOverTime.Evaluate(Progress()));
            StartRoutine(ShootCR(m_Horns.at(side), shot, angle));
        }
    }
}

Routine TugInBananaManager::ShootCR(Ref<TugInHorn> horn, TugInShot shot, float angle)
{
    constexpr float takesAim = .3f, swells = .12f, looks = 24; // seconds; `looks`: degrees
    horn->Aim(angle);
    m_LooksAt = horn == m_Horns.front() ? looks : -looks;
    co_await Seconds(takesAim);
    for (int i = 0; i < shot.count; ++i) {
        horn->Swell();
        co_await Seconds(swells);
        horn->Shoot();
        m_Height.speed -= Lerp(3, 6, Progress());
        BREvents::Raise(ObjectSpawnerController::SpawnObjectEvent{.SpawnerID = horn->object->name, .Prefab = shot.object});
    }
}
