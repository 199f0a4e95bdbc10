#include "TeleportParams.h"
#include "game/foundation/D.h"

void TeleportParams::TransformVelocity(RigidBody& body) const
{
    if (!EnterPortal || !ExitPortal) {
        D::CoreWarning("Cannot transform " + body.object->name + " velocity because EnterPortal or ExitPortal reference is missing.");
        return;
    }
    const Vector3 normal =
        EnterPortalNormal == Vector3(0) ? EnterPortal->Forward() : EnterPortal->ToWorldDirection(Normalize(EnterPortalNormal));
    const auto through = [&](Vector3 v) {
        return ExitPortal->ToWorldDirection(EnterPortal->ToLocalDirection(glm::reflect(v, normal))); // only rotated: keeps its length
    };
    body.SetVelocity(through(body.Velocity()));
    body.SetAngularVelocity(through(body.AngularVelocity()));
    if (TransformOrientation)
        body.SetRotation(LookRotation(through(body.Rotation() * Forward), through(body.Rotation() * Up)));
}

void TeleportParams::Apply(RigidBody& body, bool mayTurn) const
{
    if (VelocityHandling == EVelocityHandling::ResetVelocities)
        body.Stop();
    else if (VelocityHandling == EVelocityHandling::PortalBehaviour) {
        TeleportParams passage = *this;
        passage.TransformOrientation &= mayTurn;
        passage.TransformVelocity(body);
    }
    body.SetVelocity(body.Velocity() + AddedVelocity);
}
