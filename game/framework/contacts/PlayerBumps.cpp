#include "PlayerBumps.h"
#include "CollisionEventSender.h"
#include "game/characters/BasePuppetBehaviour.h"
#include "game/fx/ParticleHelper.h"

REGISTER(PlayerBumps)

static bool IsThrownAsRagdoll(const ServerPlayer& player) { return player.MovableRoot() == player.Puppet->Pelvis(); }

static void Push(ServerPlayer& player, Vector3 change) // metres per second
{
    if (IsThrownAsRagdoll(player))
        player.Puppet->AddVelocity(change);
    else
        player.MovableRoot()->AddForce(change, ForceMode::VelocityChange);
}

void PlayerBumps::OnCreate()
{
    BRGameObject::OnCreate();
    Inject(sceneContext, *object);
    BREvents::AddListener(this, &PlayerBumps::OnPlayersInitialized);
}

void PlayerBumps::OnPlayersInitialized(const ServerPlayerManagerBase::PlayersInitializedEvent& event)
{
    for (const Ref<ServerPlayer>& player : event.Players)
        if (player->BouncesOffOthers())
            Watch(*player);
}

// Watches all bodies that may touch other players: pelvis, spine and head of a ragdoll, or the single body of a running player.
void PlayerBumps::Watch(ServerPlayer& player)
{
    std::vector<Ref<RigidBody>> bodies{player.MovableRoot()};
    if (IsThrownAsRagdoll(player))
        for (const auto group : {RagdollMuscleGroup::Spine, RagdollMuscleGroup::Head})
            bodies.push_back(player.Puppet->GetMuscleBodies(group).at(0));
    for (const Ref<RigidBody>& body : bodies) {
        const auto sender = body->object->GetOrAdd<CollisionEventSender>();
        sender->CollisionEnterEvent.Add(this, &PlayerBumps::OnTouch);
        sender->CollisionStayEvent.Add(this, &PlayerBumps::OnTouch);
    }
}

void PlayerBumps::OnTouch(const Contact& contact, Ref<SceneObject> sender)
{
    const Ref<ServerPlayer> one = sender->InParents<ServerPlayer>(), other = contact.object->InParents<ServerPlayer>();
    if (!one || !other || one->PlayerID >= other->PlayerID) // both players get the event: handle it once
        return;
    auto bump = std::ranges::find_if(m_Bumps, [&](const Bump& bump) { return bump.one == one && bump.other == other; });
    if (bump == m_Bumps.end())
        bump = m_Bumps.insert(bump, {one, other});
    constexpr float again = .3f; // seconds without a second effect, because trunk and head hit one after the other
    if (Time::game > bump->until + again && IsThrownAsRagdoll(*one)) {
        const Vector3 where = contact.points.front().position;
        one->PlayEffect(EPlayerEffect::COLLIDE_WITH_OTHER_PLAYER);
        ParticleHelper::PlayParticleSystem(ParticleList::ParticleSystems::PRT_COLLISIONEFFECT, where, ParticleHelper::ToCamera(where));
    }
    bump->until = Time::game + m_Duration;
}

void PlayerBumps::OnPhysicsStep()
{
    for (const Bump& bump : m_Bumps)
        if (Time::game < bump.until && bump.one && bump.other)
            PushApart(*bump.one, *bump.other);
}

// Pushes two players apart if they separate more slowly than `m_Speed`. Each gets half of the missing speed.
void PlayerBumps::PushApart(ServerPlayer& one, ServerPlayer& other) const
{
    const auto middle = [](const ServerPlayer& player) {
        return player.Puppet->GetMuscleBodies(RagdollMuscleGroup::Spine).at(0)->Position();
    };
    Vector3 way = middle(other) - middle(one);
    way[one.IsUsingRagdoll() ? 2 : 1] = 0; // ragdolls move apart in the screen plane, upright players along the ground
    way = way == Vector3(0) ? Right : Normalize(way);
    const float missing = m_Speed - glm::dot(other.MovableRoot()->Velocity() - one.MovableRoot()->Velocity(), way);
    if (missing <= 0)
        return;
    Push(one, way * (missing * -.5f));
    Push(other, way * (missing * .5f));
}
