#include "WobblePuppetBehaviour.h"
#include "game/foundation/Extensions.h"
#include "game/framework/players/ServerPlayerManager.h"
#include "WobbleJumpRules.h"

REGISTER(WobblePuppetBehaviour)

static constexpr std::array limbs{RagdollMuscleGroup::Arm, RagdollMuscleGroup::Hand, RagdollMuscleGroup::Leg, RagdollMuscleGroup::Foot};

// Direction to the right of another direction, in the plane of the image.
static Vector3 RightOf(Vector3 up) { return {up.y, -up.x, 0}; }

Ref<WobbleJumpRules> WobblePuppetBehaviour::Rules() const { return sceneContext->GameRules().As<WobbleJumpRules>(); }

void WobblePuppetBehaviour::OnCreate()
{
    BasePuppetBehaviour::OnCreate();
    Inject(sceneContext, *object);
    using P = WobblePuppetBehaviour;
    CreateCoroutineState(EWobblePuppetState::InTheAir, {}, {this, &P::InTheAirEnterCR}, {}, {this, &P::LimitRotation},
                         {this, &P::LookForSurface});
    CreateCoroutineState(EWobblePuppetState::OnTheGround, {this, &P::Sway}, {this, &P::OnTheGroundEnterCR}, {}, {this, &P::FollowSurface});
    SetRagdollRigMode(RagdollRigMode::Kinematic);
    Capsule().constraints = staysInPlane;
    PuppetSetup()->GroundLayerMask = LayerMask::Of({"GameplayGround"}); // otherwise, apes would ride on balls
}

void WobblePuppetBehaviour::OnFirstFrame()
{
    const WobbleSpecs& specs = Rules()->WobbleSpecs;
    if (!specs.OverrideCapsule)
        return;
    const auto capsule = Capsule().object->Get<CapsuleCollider>();
    capsule->center = specs.CapsuleCenter;
    capsule->height = specs.CapsuleHeight;
    capsule->radius = specs.CapsuleRadius;
    D::GameLog("Wobbling capsule overriden.");
}

// Surfaces

Ref<SceneObject> WobblePuppetBehaviour::Surface() const { return IsOnTheGround() && m_Surface ? Ref(m_Surface->object) : nullptr; }

Vector3 WobblePuppetBehaviour::SurfaceNormal() const { return Hinge().transform().Up(); }

Vector3 WobblePuppetBehaviour::PinPoint() const
{
    return (IsOnHead() ? PuppetSetup()->GroundCheckTransformHead : PuppetSetup()->GroundCheckTransformLegs)->Position();
}

Vector3 WobblePuppetBehaviour::LaunchAxis(float later) const
{
    const Vector3 now = Capsule().Rotation() * (IsOnHead() ? -Up : Up);
    return later > 0 ? AngleAxis(Lean() - Lean(later), Forward) * now : now;
}

Vector3 WobblePuppetBehaviour::RestAxis() const
{
    constexpr float steep = .7f;
    const Vector3 normal = SurfaceNormal();
    const Vector3 bends = IsOnHead() ? -Up : Up; // on walls, the ape bends this way, so that its head is always up
    const float side = SignedAngle(normal, bends, Forward) > 0 ? 1 : -1;
    return std::abs(normal.y) > steep ? normal : AngleAxis(side * Rules()->ClingsUpright, Forward) * normal;
}

// Angle between the ape and its resting pose, in degrees: now, or in `later` seconds, as predicted from the oscillation of the spring.
float WobblePuppetBehaviour::Lean(float later) const
{
    const float lean = SignedAngle(LaunchAxis(), RestAxis(), Forward);
    if (later <= 0)
        return lean;
    if (!CanSway())
        return 0;                      // a stiff spring soon pulls it upright
    constexpr float ownInertia = 2.8f; // kilogram square metres: moment of inertia of the capsule about its centre
    const float arm = glm::distance(Capsule().object->Get<CapsuleCollider>()->WorldBounds().center, Hinge().transform().Position());
    const float rhythm = std::sqrt(Hinge().spring.strength / (ownInertia + Capsule().mass * arm * arm)); // radians per second
    const float speed = -glm::degrees(Capsule().AngularVelocity().z);
    return lean * std::cos(rhythm * later) + speed / rhythm * std::sin(rhythm * later);
}

// In the air

// Top of the head in the ape's local space. GroundCheckTransformHead is lower, inside the head.
static constexpr Vector3 crown{0, 1.3f, 0};

Routine WobblePuppetBehaviour::InTheAirEnterCR(FSMState*)
{
    Hinge().object->SetActive(false);
    Capsule().usesGravity = true;
    co_await NextFrame();
}

// Limits the rotation speed. If apes rotated faster, nobody could see their faces.
void WobblePuppetBehaviour::LimitRotation()
{
    constexpr float fastest = 16; // radians per second: two and a half rotations
    const Vector3 turns = Capsule().AngularVelocity();
    if (std::abs(turns.z) > fastest)
        Capsule().SetAngularVelocity({turns.x, turns.y, std::copysign(fastest, turns.z)});
}

void WobblePuppetBehaviour::LookForSurface()
{
    if (m_Frozen || Time::game < m_SticksFrom || glm::length(Capsule().Velocity()) > Rules()->MaxVelocityMagnitudeJointSnap)
        return;
    RayHit hit;
    EPinnedType side = EPinnedType::Feet;
    const Vector3 up = Capsule().transform().Up(), head = PuppetSetup()->GroundCheckTransformHead->Position();
    if (!Probe(PuppetSetup()->GroundCheckTransformLegs->Position(), -up, hit)) {
        if (!m_CanPinToHead || !Probe(head, up, hit))
            return;
        side = EPinnedType::Head;
    }
    EventInformation information;
    GroundHitEvent(Capsule().Velocity(), hit.point, hit.collider->object, information);
    if (!information.CancelProcessing)
        Pin(side == EPinnedType::Head ? Capsule().transform().ToWorldPoint(crown) : Capsule().transform().Position(), hit, side);
}

// Searches for a surface in the direction `along`, then to both sides. Apes stick only to the face that an object's up axis points out of.
bool WobblePuppetBehaviour::Probe(Vector3 at, Vector3 along, RayHit& found) const
{
    const auto sticks = [this](const std::string& tag) {
        return tag != "WobbleIgnore" && std::ranges::find(UnattachableTagsList, tag) == UnattachableTagsList.end();
    };
    constexpr float tolerance = 10; // degrees
    const float length = PuppetSetup()->GroundCheckRaySize, inside = length * .2f;
    const Vector3 right = Capsule().transform().Right();
    for (const Vector3& way : {along, -right, right}) {
        const std::vector<RayHit> hits =
            Physics::CastRayAll(at - way * inside, way, length, PuppetSetup()->GroundLayerMask, Triggers::Ignore);
        const auto nearest = std::ranges::find_if(hits, [](const RayHit& hit) { return IsWithinAngleFromNormal(hit, tolerance); });
        if (nearest != hits.end() && glm::distance(nearest->point, at) < Rules()->MaxDistanceJointSnap) {
            found = *nearest;
            return sticks(found.collider->object->tag);
        }
    }
    return false;
}

void WobblePuppetBehaviour::Pin(Vector3 at, const RayHit& hit, EPinnedType side)
{
    m_pinnedType = side;
    m_Surface = hit.collider;
    Transform& pin = Hinge().transform();
    pin.SetPosition(at);
    pin.SetRotation(LookRotation(Capsule().transform().Forward(), {hit.normal.x, hit.normal.y, 0}));
    m_PinRotation = glm::conjugate(m_Surface->transform().Rotation()) * pin.Rotation();
    Hinge().spring.targetAngle = m_LastLean = Lean(); // the hinge measures angles from the current pose, so this is the upright pose
    Hinge().object->SetActive(true);
    Capsule().usesGravity = false; // gravity would make the ape hang askew on walls
    ChangeState(EWobblePuppetState::OnTheGround);

    const Vector3 place = ClearOfWalls(BesideOthers({hit.point.x, hit.point.y, at.z}));
    constexpr float arrival = .2f; // seconds
    HingeAttachingStartedEvent(place);
    if (Surface()) // false if a listener has thrown the ape off
        Glide(place, arrival, [this, place] { HingeAttachedCompleteEvent(place); });
}

// The nearest free position on the surface. Apes that stick to it pass through each other, and in the same position, nobody could tell them
// apart.
Vector3 WobblePuppetBehaviour::BesideOthers(Vector3 pin) const
{
    constexpr float apart = 1.8f, level = .7f; // metres; least upward part of the normal: on walls and poles, apes don't move aside
    const Vector3 up = SurfaceNormal(), along = RightOf(up);
    if (std::abs(up.y) < level)
        return pin;
    std::vector<float> taken; // positions of other apes, in metres to the right
    for (const Ref<ServerPlayer>& player : sceneContext->PlayerManager()->Players())
        if (const auto other = player->Puppet.As<WobblePuppetBehaviour>(); other && other != this && other->Surface() == Surface())
            taken.push_back(glm::dot(other->m_Surface->transform().ToWorldPoint(other->m_GlideTo) - pin, along));
    const auto isFree = [&](float place) {
        constexpr float rounding = .01f;
        return std::ranges::none_of(taken, [=](float other) { return std::abs(place - other) < apart - rounding; });
    };
    const auto isOnSurface = [&](float place) { // false if a wall is in the way
        constexpr float body = .4f;             // metres from the ape's centre to its side
        const Vector3 above = pin + up * .5f;
        RayHit wall, ground;
        return !Physics::CastRay(above, along * (place < 0 ? -1.f : 1.f), wall, std::abs(place) + body, LayerMask::Of({"Wall"}),
                                 Triggers::Ignore) &&
               Physics::CastRay(above + along * place, -up, ground, 1, PuppetSetup()->GroundLayerMask, Triggers::Ignore) &&
               ground.collider == m_Surface;
    };
    if (isFree(0))
        return pin;
    float nearest = Infinity;
    for (const float other : taken)
        for (const float place : {other - apart, other + apart})
            if (std::abs(place) < std::abs(nearest) && isFree(place) && isOnSurface(place))
                nearest = place;
    return nearest == Infinity ? pin : pin + along * nearest;
}

// Moves the position away from walls by the ape's thickness. Right beside a wall, the ape could never stand up.
Vector3 WobblePuppetBehaviour::ClearOfWalls(Vector3 pin) const
{
    const auto capsule = Capsule().object->Get<CapsuleCollider>();
    const float thick = capsule->radius * Capsule().transform().WorldScale().y + Rules()->RoomBesideWalls;
    const Vector3 along = RightOf(SurfaceNormal());
    const float middle = glm::dot(capsule->WorldBounds().center - pin, along); // the ape's centre, which is never inside a wall
    const Vector3 from = pin + SurfaceNormal() * (thick * 1.5f) + along * middle;
    const LayerMask solid = LayerMask::Of({"Default", "GameplayGround", "Wall"});
    for (const float way : {-1.f, 1.f}) {
        RayHit wall;
        const float needed = thick - middle * way;
        if (needed > 0 && Physics::CastRay(from, along * way, wall, needed, solid, Triggers::Ignore) && !wall.collider->Body())
            pin -= along * way * (needed - wall.distance);
    }
    return pin;
}

// On the ground

Routine WobblePuppetBehaviour::OnTheGroundEnterCR(FSMState*)
{
    SetRagdollRigMode(RagdollRigMode::Disabled);
    SetStiffness();
    co_await NextFrame();
}

void WobblePuppetBehaviour::Glide(Vector3 to, float seconds, Callback<void()> arrived)
{
    m_GlideFrom = m_Surface->transform().ToLocalPoint(Hinge().transform().Position());
    m_GlideTo = m_Surface->transform().ToLocalPoint(to);
    m_GlideTime = 0;
    m_GlideDuration = seconds;
    m_Arrived = arrived;
}

// Surfaces may move or be removed. An ape whose surface is gone falls.
void WobblePuppetBehaviour::FollowSurface()
{
    if (!m_Surface || !m_Surface->IsActiveAndEnabled())
        return ChangeState(EWobblePuppetState::InTheAir);
    m_GlideTime += Time::step;
    const bool isThere = m_GlideTime >= m_GlideDuration;
    const Transform& surface = m_Surface->transform();
    Hinge().transform().SetPosition(
        surface.ToWorldPoint(isThere ? m_GlideTo : Lerp(m_GlideFrom, m_GlideTo, m_GlideTime / m_GlideDuration)));
    Hinge().transform().SetRotation(surface.Rotation() * m_PinRotation);
    if (isThere)
        std::exchange(m_Arrived, {})();
}

void WobblePuppetBehaviour::Sway()
{
    const float lean = Lean();
    constexpr float fullPose = 55; // degrees at which the pose is strongest: small, so that slight leans are visible from the sofa
    SetAnimationParameter("Blend", std::clamp(lean / fullPose, -1.f, 1.f) * (IsOnHead() ? -1 : 1));
    SetStiffness();
    if (CanSway() && Rules()->WobbleSpecs.WobblingConservationForce > 0)
        KeepSwaying(lean);
    m_LastLean = lean;
}

// Pushes the ape whenever it passes its upright pose, and starts it again if it stands still.
void WobblePuppetBehaviour::KeepSwaying(float lean)
{
    constexpr float upright = 5, slow = .3f; // degrees, radians per second
    const bool stands = std::abs(lean) < upright && std::abs(Capsule().AngularVelocity().z) < slow;
    m_StandsFor = stands ? m_StandsFor + Time::delta : 0;
    constexpr float turning = .15f; // seconds: the ape also stops for a moment at the end of a small sway
    if (m_StandsFor > turning) {
        constexpr float start = 50; // newton seconds
        if (m_LastStart == 0)
            m_LastStart = lean < 0 ? start : -start;
        m_LastStart = -m_LastStart; // the other direction each time, because a wall may be in the way
        PushSideways(m_LastStart);
        m_StandsFor = 0;
    } else if (lean * m_LastLean < 0)
        PushSideways(Rules()->WobbleSpecs.WobblingConservationForce * (lean < 0 ? -1 : 1));
}

void WobblePuppetBehaviour::PushSideways(float force)
{
    constexpr float onHead = .5f; // on its head, the ape's weight is farther from the pivot, and a full push would throw it over
    const bool hangs = SurfaceNormal().y < -.9f;
    const float factor = (hangs ? Rules()->WobblingMultiplierWhenHanging : 1) * (IsOnHead() ? onHead : 1);
    Capsule().AddForce(RightOf(RestAxis()) * (force * factor), ForceMode::Impulse);
}

// Each ape starts after a random delay, or all would sway in step.
void WobblePuppetBehaviour::ToggleWobbling(bool on)
{
    if (on && !m_Wobbles)
        m_SwaysFrom = Time::game + Random::game.Range(.1f, .9f);
    m_Wobbles = on;
    SetStiffness();
}

void WobblePuppetBehaviour::SetFrozen(bool frozen)
{
    m_Frozen = frozen;
    SetStiffness();
}

bool WobblePuppetBehaviour::CanSway() const { return m_Wobbles && !m_Frozen && Time::game >= m_SwaysFrom; }

void WobblePuppetBehaviour::SetStiffness()
{
    constexpr float stiff = 9000;
    const WobbleJumpRules& rules = *Rules();
    Hinge().spring.strength = CanSway() ? rules.SpringForce * rules.WobbleSpecs.WobblingStrengthMultiplier : stiff;
}

void WobblePuppetBehaviour::ShootCharacter(Vector3 force)
{
    AlignRagdollWithPlayerCapsule();
    SetRagdollRigMode(RagdollRigMode::Active);
    const WobbleJumpRules& rules = *Rules();
    for (const Group limb : limbs) {
        const bool isOfLeg = limb == Group::Leg || limb == Group::Foot;
        Rig()->SetGroupWeights(limb, 1 - (isOfLeg ? rules.LegsRagdollInAir : rules.HandsRagdollInAir), 0);
    }
    // The force acts beside the centre, so that the ape keeps rotating the way it leans. Its velocity is reset first, because the swing
    // would change the direction of the leap.
    constexpr float aside = .1f; // share of the capsule's radius
    const float radius = Capsule().object->Get<CapsuleCollider>()->radius;
    const Vector3 offset = RightOf(LaunchAxis()) * (radius * aside * (Lean() > 0 ? -1 : 1));
    Capsule().SetVelocity(Vector3(0));
    Capsule().AddForceAt(force, Capsule().transform().Position() + offset, ForceMode::Impulse);

    constexpr float leaving = .083f; // seconds in which the ape can't stick, because the ground is still near
    m_SticksFrom = Time::game + leaving;
    m_CanPinToHead = true;
    ChangeState(EWobblePuppetState::InTheAir);
}

Routine WobblePuppetBehaviour::RespawnOnEnterCR(FSMState*)
{
    StopRigidbodies();
    Hinge().object->SetActive(false);
    m_CanPinToHead = false;
    m_pinnedType = EPinnedType::Feet;
    TeleportParams params;
    params.VelocityHandling = TeleportParams::EVelocityHandling::ResetVelocities;
    TeleportTo(transform().Position(), params);
    co_await NextFrame();
    ChangeState(EWobblePuppetState::InTheAir);
}
