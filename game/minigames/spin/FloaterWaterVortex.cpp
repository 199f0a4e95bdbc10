#include "FloaterWaterVortex.h"
#include "game/fx/ParticleHelper.h"
#include "game/level/hazards/TeleportParams.h"

REGISTER(FloaterWaterVortex)
REGISTER(FloaterVortexGroup)
REGISTER(FloaterVortexSpiralMove)

using Spinning = RotateMovePlayer::ERotatePlayerState;

constexpr float ArrivalRadius = .1f; // metres: an object this near the centre has arrived there

static float RadiusOf(Vector3 fromMiddle) { return glm::length(Vector2(fromMiddle.x, fromMiddle.z)); }
static float AngleOf(Vector3 fromMiddle) { return std::atan2(fromMiddle.x, fromMiddle.z); }
static Vector3 OnSpiral(Vector3 middle, float angle, float radius, float height)
{
    return {middle.x + std::sin(angle) * radius, height, middle.z + std::cos(angle) * radius};
}

// Catching

void FloaterWaterVortex::OnFirstFrame()
{
    const float radius = object->Get<SphereCollider>()->radius * transform().LocalScale().x;
    m_VerticalSpeed = m_Deep / (radius / m_RadiusSpeed);
}

bool FloaterWaterVortex::IsInVortext(const SceneObject& object) const
{
    return std::ranges::any_of(m_ObjectsInVortex, [&](const ObjectInVortex& caught) { return caught.object == &object; });
}

void FloaterWaterVortex::RemoveFromVortex(const SceneObject& object)
{
    std::erase_if(m_ObjectsInVortex, [&](const ObjectInVortex& caught) { return caught.object == &object; });
}

bool FloaterWaterVortex::MayCatch(const SceneObject& object) const
{
    const Ref<FloaterVortexGroup> group = this->object->InParents<FloaterVortexGroup>();
    return IsEnabled() && m_FilterLayers.Has(object.layer) && !IsInVortext(object) && !(group && group->IsObjectCaught(object));
}

void FloaterWaterVortex::OnTriggerEnter(Collider& other)
{
    const Ref<RotateMovePlayer> player = other.object->Get<RotateMovePlayer>();
    if (!MayCatch(*other.object) || (player && player->IsInState(Spinning::IN_VORTEX)))
        return;
    if (player)
        player->CatchByVortext();
    const Vector3 fromMiddle = other.transform().Position() - transform().Position();
    const float radius = RadiusOf(fromMiddle);
    m_ObjectsInVortex.push_back({.object = other.object,
                                 .player = player,
                                 .angle = AngleOf(fromMiddle),
                                 .radius = radius,
                                 .originalHeight = other.transform().Position().y,
                                 .sinkingSpeed = player ? m_VerticalSpeed : SinkingSpeedOf(fromMiddle.y, radius)});
}

// Balls and other things may enter at any height. At this speed, they reach the centre just below the vortex's position: under water, but
// still visible.
float FloaterWaterVortex::SinkingSpeedOf(float height, float radius) const
{
    return (height + m_Deep / 4) * m_RadiusSpeed / std::max(radius, ArrivalRadius);
}

static void PlaceObject(SceneObject& thing, Vector3 place)
{
    thing.transform().SetPosition(place);
    for (const Ref<TrailRenderer>& trail : thing.AllInChildren<TrailRenderer>())
        trail->Clear();
    if (const auto body = thing.Get<RigidBody>(); body && !body->kinematic)
        body->SetVelocity({}); // gravity has accelerated the body in the meantime
}

void FloaterWaterVortex::OnDisable()
{
    for (const ObjectInVortex& caught : std::exchange(m_ObjectsInVortex, {}))
        if (caught.player && caught.player->IsInState(Spinning::IN_VORTEX))
            caught.player->ChangeToDefaultState();
        else if (caught.object && !caught.player) {
            const Vector3 place = caught.object->transform().Position();
            PlaceObject(*caught.object, {place.x, caught.originalHeight, place.z});
        }
}

// Pulling in

void FloaterWaterVortex::OnPhysicsStep()
{
    std::erase_if(m_ObjectsInVortex, [](const ObjectInVortex& caught) {
        return !caught.object || (caught.player && !caught.player->IsInState(Spinning::IN_VORTEX));
    });
    for (ObjectInVortex& caught : m_ObjectsInVortex)
        if (caught.radius >= ArrivalRadius)
            PullIn(caught);
        else if (!std::exchange(caught.isLeaving, true))
            StartRoutine(ReleaseCR(caught.object, caught.player));
}

void FloaterWaterVortex::PullIn(ObjectInVortex& caught) const
{
    Transform& moved = caught.object->transform();
    caught.radius -= Time::step * m_RadiusSpeed;
    caught.height -= Time::step * caught.sinkingSpeed;
    moved.SetPosition(OnSpiral(transform().Position(), caught.angle, caught.radius, caught.height));
    moved.Rotate({0, 360 * Time::step, 0});
    caught.angle += Time::step * m_RotationSpeed;
}

// Releasing

Routine FloaterWaterVortex::ReleaseCR(Ref<SceneObject> object, Ref<RotateMovePlayer> player)
{
    constexpr float again = .1f; // seconds
    co_await EndOfFrame();
    Ref<Transform> point;
    while (!(point = m_RespawnManager->GetNextSpawnPoint())) {
        D::CoreLog("No free spawn point found, will try again in a while");
        co_await Seconds(again);
    }
    const Vector3 place = point->Position(); // copied, because some spawn points are destroyed soon
    const Quaternion rotation = point->Rotation();
    if (player)
        co_await ReleasePlayerCR(player, place);
    else if (object && IsInVortext(*object)) {
        PlaceObject(*object, place);
        object->transform().SetRotation(rotation);
    }
    if (object)
        RemoveFromVortex(*object);
    const float wide = this->object->Get<SphereCollider>()->radius * transform().LocalScale().x;
    if (object && !player && glm::distance(place, transform().Position()) < wide) // still inside the trigger: catch it again
        OnTriggerEnter(*object->Get<Collider>());
}

Routine FloaterWaterVortex::ReleasePlayerCR(Ref<RotateMovePlayer> player, Vector3 place)
{
    co_await Seconds(.1f);
    if (m_ParticleSystemOnSpawn != ParticleList::ParticleSystems::NONE)
        ParticleHelper::PlayParticleSystem(m_ParticleSystemOnSpawn, place, ParticleHelper::ToCamera(place));
    if (m_SpawnDelay > 0) {
        if (player)
            Destroy(ReservePosition(place, *player->object), m_SpawnDelay); // also if the whirlpool is destroyed first
        co_await Seconds(m_SpawnDelay);
    }
    if (!player || !IsInVortext(*player->object) || !player->IsInState(Spinning::IN_VORTEX)) // the game has moved the player
        co_return;
    player->ChangeToDefaultState();
    player->TeleportTo(place, {.VelocityHandling = TeleportParams::EVelocityHandling::ResetVelocities});
    player->SetAnimatorTriggerWithReset("Dizzy"); // until the player swims on
}

// Reserves the position with a temporary collider, so that nothing else spawns there.
Ref<SceneObject> FloaterWaterVortex::ReservePosition(Vector3 place, const SceneObject& forWhom)
{
    const Ref<CapsuleCollider> body = forWhom.Get<CapsuleCollider>();
    if (!body)
        return nullptr;
    const Ref<SceneObject> taken = New<SceneObject>("VortexTempGameObject_" + forWhom.name);
    taken->transform().SetPosition(place);
    const Ref<CapsuleCollider> copy = taken->Add<CapsuleCollider>();
    copy->trigger = true;
    copy->radius = body->radius;
    copy->height = body->height;
    copy->center = body->center;
    copy->direction = body->direction;
    taken->Add<RigidBody>()->kinematic = true;
    return taken;
}

bool FloaterVortexGroup::IsObjectCaught(const SceneObject& object) const
{
    return std::ranges::any_of(this->object->AllInChildren<FloaterWaterVortex>(),
                               [&](const Ref<FloaterWaterVortex>& vortex) { return vortex->IsInVortext(object); });
}

// A spiral without a vortex

void FloaterVortexSpiralMove::OnFirstFrame()
{
    const Vector3 fromMiddle = transform().Position() - m_CenterPoint;
    m_Radius = RadiusOf(fromMiddle);
    m_Angle = AngleOf(fromMiddle);
}

void FloaterVortexSpiralMove::OnFrame()
{
    if (m_Radius < ArrivalRadius)
        return;
    const float height = transform().Position().y - Time::delta * m_RadiusSpeed * m_Deep;
    transform().SetPosition(OnSpiral(m_CenterPoint, m_Angle, m_Radius, height));
    m_Angle += Time::delta * m_Speed;
    m_Radius -= Time::delta * m_RadiusSpeed;
}
