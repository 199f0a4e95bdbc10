#include "game/framework/level/GameStateBase.h"
#include "HoldJumpPlayer.h"

// What a runner does when it runs into something.

void HoldJumpPlayer::CollisionCheckManager(const Contact& contact, bool isNew)
{
    if (!ShouldCheckCollisions || !sceneContext->GameState()->IsInState(GameStateBase::GAMEPLAY))
        return;
    const std::string& tag = contact.object->tag;
    if (tag == "Modifier" && isNew)
        ChangeState(JUMP);
    else if (tag == "TurningWall" && Time::game >= m_WallTurnsAgainAt && RunsInto(contact))
        CollidedWithWall();
    else if (tag == "Player") {
        const Ref<HoldJumpPlayer> other = contact.object->InParents<HoldJumpPlayer>();
        if (!other || other == this || Time::game < m_MeetsAgainAt[other->PlayerID])
            return;
        m_MeetsAgainAt[other->PlayerID] = Time::game + Rules()->GubboCollisionCooldown;
        CollidedWithPlayer(*other, RunsInto(contact));
    }
}

// Whether the runner hits something with its front. A runner that is touched from behind or from above runs on.
bool HoldJumpPlayer::RunsInto(const Contact& contact) const
{
    constexpr float facing = .3f; // horizontal part of a contact normal from which on the contact is in front of the runner
    return std::any_of(contact.points.begin(), contact.points.end(),
                       [this](const ContactPoint& point) { return point.normal.x * Direction() < -facing; });
}

void HoldJumpPlayer::CollidedWithPlayer(HoldJumpPlayer&, bool changeDirection)
{
    if (!changeDirection)
        return;
    PlayRididiCollisionFX();
    ChangeDirection(false);
    if (!IsInState(IN_MODIFIER))
        MovableRoot()->SetVelocity(m_ExtraForceSpan * m_ExtraForceMultiplier * Vector3(Direction(), 1, 1));
}

void HoldJumpPlayer::CollidedWithWall()
{
    constexpr float again = .25f; // seconds
    m_WallTurnsAgainAt = Time::game + again;
    PlayTowardsCamera(Rules()->RididiWallTurnParticle);
    Play(Rules()->WallHitSound);
    ChangeDirection(false);
}

void HoldJumpPlayer::ChangeDirection(bool noAnimation)
{
    Transform& body = MovableRoot()->transform();
    const Vector3 angles = body.EulerAngles();
    body.SetEulerAngles({angles.x, -angles.y, angles.z}); // mirrors its pose, so that the face stays towards the camera
    if (!noAnimation)
        SetAnimationTrigger(MovingLeft ? "hit Right" : "hit Left");
    MovingLeft = !MovingLeft;
}

void HoldJumpPlayer::PlayRididiCollisionFX()
{
    PlayTowardsCamera(Rules()->RididiCollisonTurnParticle);
    Play(Rules()->PlayerHitSound);
}
