#include "BasketMovers.h"

REGISTER(BasketPlayerMover)
REGISTER(BasketShootingPlayerMover)
REGISTER(BasketUnstableGround)

// Players on top of an object

void BasketPlayerMover::OnCreate()
{
    BRFiniteStateMachine::OnCreate();
    m_CollisionSender->TriggerEnterEvent.Add(this, &BasketPlayerMover::OnPlayerEnter);
    m_CollisionSender->TriggerExitEvent.Add(this, &BasketPlayerMover::OnPlayerExit);
}

void BasketPlayerMover::OnPlayerEnter(Collider& other, Ref<SceneObject>)
{
    const Ref<ServerPlayer> player = other.object->tag == "PlayerTrigger" ? other.object->InParents<ServerPlayer>() : nullptr;
    if (!player)
        return;
    const bool isNew = m_MovingPlayers.CountOf(player->object) == 0;
    m_MovingPlayers.Add(other, player->object);
    if (isNew)
        PlayerAddedEvent(*player, *this);
}

void BasketPlayerMover::OnPlayerExit(Collider& other, Ref<SceneObject>) { RaiseEventIfGone(m_MovingPlayers.Remove(other)); }

void BasketPlayerMover::OnFrame()
{
    BRFiniteStateMachine::OnFrame();
    for (const Ref<SceneObject>& gone : m_MovingPlayers.RemoveMissing())
        RaiseEventIfGone(gone);
}

void BasketPlayerMover::RaiseEventIfGone(const Ref<SceneObject>& player)
{
    if (player && m_MovingPlayers.CountOf(player) == 0)
        PlayerRemovedEvent(*player->Get<ServerPlayer>(), *this);
}

// Rocks

void BasketShootingPlayerMover::OnCreate()
{
    BasketPlayerMover::OnCreate();
    using enum EShootingMoverState;
    CreateState(Default, [this] { MoveTo(m_DefaultLocalYPos, m_TimeToLoaded); });
    CreateState(Loaded, [this] { MoveTo(m_LocalPosYLoaded, m_TimeToLoaded); });
    CreateState(Shoot, {this, &BasketShootingPlayerMover::OnShootUpdate});
    PlayerRemovedEvent.Add(this, &BasketShootingPlayerMover::OnPlayerRemoved);
    m_DefaultLocalYPos = transform().LocalPosition().y;
    ChangeState(Default);
}

// Moves along the object's own up axis, so a leaning rock also moves sideways.
bool BasketShootingPlayerMover::MoveTo(float height, float secondsPerMetre)
{
    const Vector3 place = transform().LocalPosition(), up = transform().LocalRotation() * Up;
    if (place.y == height)
        return true;
    const float way = (height - place.y) / up.y, step = Time::delta / secondsPerMetre;
    Vector3 next = place + up * std::clamp(way, -step, step);
    if (std::abs(way) <= step)
        next.y = height;
    transform().SetLocalPosition(next);
    return next.y == height;
}

void BasketShootingPlayerMover::OnShootUpdate()
{
    if (!MoveTo(m_LocalPosYShoot, m_TimeToShoot))
        return;
    for (const Ref<SceneObject>& rider : GetPlayers())
        if (const auto player = rider->Get<GolfShootingPlayer>(); player && !player->IsInState(GolfShootingPlayer::IN_AIR))
            player->ShootPlayer();
    ChangeState(EShootingMoverState::Default);
}

void BasketShootingPlayerMover::OnPlayerRemoved(ServerPlayer&, BasketPlayerMover&)
{
    if (IsInState(EShootingMoverState::Loaded) && GetPlayers().empty())
        ChangeState(EShootingMoverState::Default);
}

void BasketUnstableGround::OnCreate()
{
    BRGameObject::OnCreate();
    m_PlayerMovers = object->AllInChildren<BasketShootingPlayerMover>();
    for (const Ref<BasketShootingPlayerMover>& rock : m_PlayerMovers) {
        rock->PlayerAddedEvent.Add(this, &BasketUnstableGround::OnPlayerAdded);
        rock->m_TimeToLoaded = m_TimeToHideForRock;
        rock->m_TimeToShoot = m_TimeToShootForRock;
        rock->m_LocalPosYLoaded = 0;
        rock->m_LocalPosYShoot = m_RockYPosShot;
    }
}

void BasketUnstableGround::OnPlayerAdded(ServerPlayer& player, BasketPlayerMover& mover)
{
    using enum BasketShootingPlayerMover::EShootingMoverState;
    if (!mover.IsInState(Default))
        return;
    const std::vector<Ref<SceneObject>> onlyThisOne{player.object};
    for (const Ref<BasketShootingPlayerMover>& rock : m_PlayerMovers)
        if (rock.Get() != &mover && rock->IsInState(Loaded) && rock->GetPlayers() != onlyThisOne)
            rock->ShootAllPlayers();
    mover.ChangeState(Loaded);
}
