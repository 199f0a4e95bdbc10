#include "TeleportMouth.h"
#include "engine/animation/Tween.h"
#include "engine/render/Renderer.h"
#include "game/audio/AudioHelper.h"
#include "game/characters/AvatarItemAttacher.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/framework/players/ServerPlayer.h"
#include "game/fx/ParticleHelper.h"

REGISTER(TeleportMouth)

using Particles = ParticleList::ParticleSystems;

void TeleportMouth::OnCreate()
{
    BRGameObject::OnCreate();
    object->Get<GenericTeleport>()->ObjectTeleportedEvent.Add({this, &TeleportMouth::OnTeleported});
}

// Both ends can get this event, but not every entry does. So the exit animates both mouths.
void TeleportMouth::OnTeleported(Ref<SceneObject> passenger)
{
    constexpr float near = 1; // metres
    const Ref<ServerPlayer> player = passenger->Get<ServerPlayer>();
    const Vector3 place = player ? player->MovableRoot()->Position() : passenger->transform().Position();
    if (glm::distance(place, transform().Position()) > near)
        return;
    SpitOut(*passenger);
    const Ref<GenericTeleport> entry = object->Get<GenericTeleport>()->LastEntry();
    if (const auto mouth = entry ? entry->object->Get<TeleportMouth>() : nullptr)
        mouth->Gulp();
}

void TeleportMouth::Squash(float amount) const
{
    constexpr float seconds = .6f, swings = 8;
    PunchScale(*m_Mouth, {-amount, amount, amount}, seconds, swings).SetClock(Clock::Game);
}

void TeleportMouth::Gulp() const
{
    Squash(.4f);
    AudioHelper::PlayAudio(AudioList::Sounds::FLOATER_VORTEXSUCK);
}

// Worn items scale from their bone. Otherwise, an item above the head would float too high above a small ape. Items with a collider keep
// their own size, and only their meshes scale.
static Ref<Transform> ScaledPartOf(const MeshRenderer& part)
{
    const Ref<AvatarItemAttacher> worn = part.object->InParents<AvatarItemAttacher>();
    return worn && !worn->object->Get<Collider>() ? worn->transform() : part.transform();
}

static std::vector<Ref<Transform>> VisualsOf(const SceneObject& passenger)
{
    std::vector<Ref<Transform>> visuals;
    const SceneObject* worn = &passenger;
    if (const Ref<ServerPlayer> player = passenger.Get<ServerPlayer>()) {
        const RagdollRig& rig = *player->Puppet->Rig();
        visuals.push_back(rig.muscles.at(0).target->transform());
        worn = rig.object; // shirts and carried items are attached to the ragdoll's bodies
    }
    for (const Ref<MeshRenderer>& part : worn->AllInChildren<MeshRenderer>())
        if (const Ref<Transform> whole = ScaledPartOf(*part); std::ranges::find(visuals, whole) == visuals.end())
            visuals.push_back(whole);
    return visuals;
}

static void Grow(Transform& visuals)
{
    // PunchScale shrinks the object and lets it grow back, once. The curve starts at the smallest size, so the object only grows.
    constexpr float seconds = .4f, deep = 1.5f, smallest = .36f;
    PunchScale(visuals, Vector3(-deep), seconds, 1 / seconds).SetEase(ValueCurve::Linear(0, smallest, 1, 1)).SetClock(Clock::Game);
}

void TeleportMouth::SpitOut(const SceneObject& passenger) const
{
    constexpr float gulp = .15f; // seconds
    for (const Ref<Transform>& visuals : VisualsOf(passenger))
        Grow(*visuals);
    Squash(-.4f);
    AudioHelper::PlayAudio({.sound = AudioList::Sounds::FLOATER_VORTEXEXIT, .delay = gulp});
    const auto puff =
        ParticleHelper::PlayParticleSystem(Particles::PRT_DIR_SINGLE_PLAYERLAUNCH, m_Mouth->Position(), transform().Forward());
    const Ref<ServerPlayer> player = passenger.Get<ServerPlayer>();
    if (!player)
        return;
    const Ref<Transform> spine = player->VisualsCenter;
    for (const auto& effect : {puff, ParticleHelper::PlayParticleSystem(m_Trail, spine->Position(), Up, -1, false, spine)})
        if (effect)
            effect->SetPlayerColor(*player);
}
