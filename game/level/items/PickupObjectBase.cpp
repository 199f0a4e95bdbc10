#include "PickupObjectBase.h"
#include "engine/physics/Physics.h"
#include "game/audio/AudioHelper.h"
#include "game/foundation/ObjectPool.h"
#include "game/framework/players/ServerPlayer.h"

REGISTER(PickupObjectBase, Respawn)

void PickupObjectBase::OnCreate()
{
    BRGameObject::OnCreate();
    Inject(sceneContext, *object);
}

void PickupObjectBase::OnEnable() { Appear(); }

void PickupObjectBase::Appear()
{
    for (const Ref<Collider>& collider : std::exchange(m_SwitchedOff, {}))
        if (collider)
            collider->SetEnabled(true);
    for (const Ref<Renderer>& visual : std::exchange(m_Visuals, {}))
        if (visual)
            visual->SetEnabled(true);
    m_Drop.Stop(); // it may have been picked up while dropping
    if (m_DropOnAwake)
        m_Drop = StartRoutine(DropCR());
}

Routine PickupObjectBase::DropCR()
{
    struct Landing { // restores the position even after an interrupted drop: otherwise the object would start higher each time
        Transform& thing;
        const Vector3 place = thing.Position();
        ~Landing() { thing.SetPosition(place); }
    } const landing{transform()};
    for (const double start = Time::game; Time::game - start < m_DropCurve.EndTime(); co_await NextFrame())
        transform().SetPosition(landing.place + Up * m_DropCurve.Evaluate(static_cast<float>(Time::game - start)));
}

void PickupObjectBase::OnContactStart(const Contact& contact) { Touch(*contact.collider); }

void PickupObjectBase::Touch(const Collider& other)
{
    const Ref<ServerPlayer> player = other.object->InParents<ServerPlayer>();
    if (player && CanPickup(*player))
        OnPickup(*player);
}

void PickupObjectBase::OnPickup(ServerPlayer&)
{
    Collected();
    for (const Ref<Collider>& collider : object->GetAll<Collider>())
        if (collider->IsEnabled()) {
            collider->SetEnabled(false);
            m_SwitchedOff.push_back(collider);
        }
}

void PickupObjectBase::Collected()
{
    const AudioList::Sounds sound = m_ScoreMultiplier > 1 ? AudioList::Sounds::CHS_GUBBO_BONGO_SCORE : m_PickupSound;
    if (sound != AudioList::Sounds::NONE)
        AudioHelper::PlayAudio(sound);
    if (m_PickupParticle != Particles::NONE)
        ParticleHelper::PlayParticleSystem(m_PickupParticle, transform().Position(), Up);
    if (m_RespawnItem && !m_DestroyOnPickup) {
        for (const Ref<Renderer>& visual : object->AllInChildren<Renderer>())
            if (visual->IsEnabled()) {
                visual->SetEnabled(false);
                m_Visuals.push_back(visual);
            }
        StartRoutine(AppearAgainCR());
        return;
    }
    object->SetActive(false);
    if (m_DestroyOnPickup)
        DestroyObject(*object);
}

Routine PickupObjectBase::AppearAgainCR()
{
    co_await Seconds(m_RespawnItemTime);
    Appear();
}

void PickupObjectBase::DestroyObject(SceneObject& root)
{
    constexpr float late = 3; // seconds, because games still read the object's points
    if (const Ref<BRPoolObject> link = root.Get<BRPoolObject>())
        link->ReturnOrDestroy();
    else
        Destroy(root, late);
}
