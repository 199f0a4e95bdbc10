#include "TurnSpring.h"
#include <btBulletDynamicsCommon.h>

namespace engine {
// What is open closes by this share in each step (at the usual .2 limbs trail after a hard landing), but no faster than this many metres: a
// grip out of reach pulls an ape up and does not shoot it.
static constexpr float closing = .5f, fastestClosing = .15f;

REGISTER(Joint)
REGISTER(HingeJoint)

Joint::Joint() : m_State(std::make_unique<JointState>(*this)) {}
Joint::~Joint()
{
    if (m_State->isOn)
        World::Get().Remove(*m_State);
}
void Joint::OnEnable() { World::Get().Add(*m_State); }
void Joint::OnDisable() { World::Get().Remove(*m_State); }

void Joint::Connect(Ref<RigidBody> body)
{
    connectedBody = body;
    if (m_State->isOn) {
        World::Get().Loosen(*m_State);
        World::Get().Sync();
    }
}

// Degrees by which the own side has turned about the axis against the connected body.
static float AngleOf(const JointState& link)
{
    const Quaternion then = link.otherAnchor.rotation * glm::conjugate(link.ownAnchor.rotation);
    const Quaternion turned = glm::conjugate(then) * glm::conjugate(link.other->now.rotation) * link.own->now.rotation;
    const float along = glm::dot(Vector3(turned.x, turned.y, turned.z), link.settings.axis);
    return DeltaAngle(0, glm::degrees(2 * std::atan2(along, turned.w)));
}

float HingeJoint::Angle() const
{
    if (!m_State->isOn)
        return 0;
    World::Get().Sync();
    return m_State->constraint ? AngleOf(*m_State) : 0;
}

JointState::JointState(Joint& joint) : joint(joint), hinge(nullptr) {}
JointState::~JointState() = default;

JointState::Settings World::SettingsOf(const JointState& link) const
{
    const Joint& joint = link.joint;
    JointState::Settings settings{.anchor = joint.anchor,
                                  .connectedAnchor = joint.automaticAnchor ? Vector3(0) : joint.connectedAnchor,
                                  .automaticAnchor = joint.automaticAnchor,
                                  .motions = {joint.motionX, joint.motionY, joint.motionZ},
                                  .limits = {joint.limitsX, joint.limitsY, joint.limitsZ}};
    if (link.isGuided && link.isUnlimited)
        settings.motions = {JointMotion::Free, JointMotion::Free, JointMotion::Free};
    if (link.hinge) {
        settings.axis = Normalize(link.hinge->axis);
        settings.isLimited = link.hinge->limited;
        settings.limits[0] = link.hinge->limits;
    }
    return settings;
}

void World::Add(JointState& link)
{
    link.isOn = true;
    link.hinge = dynamic_cast<HingeJoint*>(&link.joint);
    links.push_back(&link);
}

void World::Remove(JointState& link)
{
    Loosen(link);
    link.isOn = false;
    std::erase(links, &link);
}

void World::Loosen(JointState& link)
{
    for (auto* constraint : {&link.constraint, &link.spring})
        if (*constraint) {
            Bullet().removeConstraint(constraint->get());
            *constraint = nullptr;
        }
    if (link.own) {
        for (auto [one, other] : {std::pair(link.own, link.other), std::pair(link.other, link.own)}) {
            const auto found = std::find(one->joined.begin(), one->joined.end(), other);
            if (found != one->joined.end())
                one->joined.erase(found);
            if (one->isDynamic && !one->isHeld)
                one->Wake();
        }
        if (!link.own->family || link.own->family != link.other->family)
            Refresh(*link.own->object);
    }
    link.own = link.other = nullptr;
    if (link.hold) {
        const auto hold = std::move(link.hold);
        Remove(*hold);
    }
}

void World::Sync(JointState& link)
{
    const RigidBody* connected = link.joint.connectedBody.Get();
    BodyState* other = connected && connected->m_State->object ? connected->m_State.get() : nullptr;
    const RigidBody* body = link.joint.object->Get<RigidBody>().Get();
    BodyState* own = body && body->m_State->object ? body->m_State.get() : link.hold.get();
    if (!other || own == other || (link.isGuided && link.isLoose)) {
        if (link.own)
            Loosen(link);
        return;
    }
    const JointState::Settings settings = SettingsOf(link);
    const JointState::Settings& then = link.settings;
    if (!own || own != link.own || other != link.other || settings.anchor != then.anchor || settings.axis != then.axis ||
        settings.automaticAnchor != then.automaticAnchor || settings.connectedAnchor != then.connectedAnchor) {
        Loosen(link);
        if (!body || !body->m_State->object) {
            link.hold = std::make_unique<BodyState>(*link.joint.object, nullptr);
            own = link.hold.get();
            Add(*own);
            Shape(*own);
        }
        link.own = own;
        link.other = other;
        Join(link, settings);
    } else if (!(settings == then) || link.isBuildDue) {
        link.settings = settings;
        Build(link);
    }
}

// Notes how the two stand to each other now: that is how the joint holds them.
void World::Join(JointState& link, const JointState::Settings& settings)
{
    link.settings = settings;
    BodyState &own = *link.own, &other = *link.other;
    const Quaternion axes = link.hinge ? FromToRotation(Forward, settings.axis) : Quaternion(1, 0, 0, 0);
    link.ownAnchor = {settings.anchor * own.size, axes};
    link.otherAnchor = other.now.Inverse() * own.now * link.ownAnchor;
    if (link.isGuided)
        link.otherAnchor.rotation = axes;
    if (!settings.automaticAnchor)
        link.otherAnchor.position = settings.connectedAnchor * other.size;
    own.joined.push_back(&other);
    other.joined.push_back(&own);
    if (!own.family || own.family != other.family)
        Refresh(*own.object);
    Build(link);
}

void World::Build(JointState& link)
{
    link.isBuildDue = false;
    if (link.constraint)
        Bullet().removeConstraint(link.constraint.get());
    btRigidBody &own = *link.own->object, &other = *link.other->object;
    const btTransform ownFrame = ToBullet(link.own->core.Inverse() * link.ownAnchor);
    const btTransform otherFrame = ToBullet(link.other->core.Inverse() * link.otherAnchor);
    const JointState::Settings& settings = link.settings;
    if (link.hinge) {
        auto hinge = std::make_unique<btHingeConstraint>(other, own, otherFrame, ownFrame);
        if (settings.isLimited)
            hinge->setLimit(-glm::radians(settings.limits[0].max), -glm::radians(settings.limits[0].min)); // it counts the other way
        link.constraint = std::move(hinge);
    } else {
        auto joint = std::make_unique<btGeneric6DofSpring2Constraint>(other, own, otherFrame, ownFrame);
        for (int i = 0; i < 3; ++i) {
            const JointMotion motion = settings.motions[i];
            const Limits limits = motion == JointMotion::Limited  ? settings.limits[i]
                                  : motion == JointMotion::Locked ? Limits{}
                                                                  : Limits{1, -1};
            joint->setLimit(3 + i, -glm::radians(limits.max), -glm::radians(limits.min)); // as does this
        }
        link.constraint = std::move(joint);
    }
    Bullet().addConstraint(link.constraint.get());
    if (link.hinge && !link.spring) {
        link.spring = MakeTurnSpring(*link.other, *link.own);
        Bullet().addConstraint(link.spring.get());
    }
    for (BodyState* body : {link.own, link.other})
        if (body->isDynamic)
            body->Wake();
}

void World::SyncLinks()
{
    for (JointState* link : links)
        Sync(*link);
}

void World::Aim(JointState& link)
{
    if (!link.constraint)
        return;
    link.constraint->setEnabled(link.own->isDynamic || link.other->isDynamic);
    const float open = glm::distance(link.own->now * link.ownAnchor.position, link.other->now * link.otherAnchor.position);
    const float share = open * closing > fastestClosing ? fastestClosing / open : closing;
    if (link.hinge)
        link.constraint->setParam(BT_CONSTRAINT_ERP, share);
    else
        for (int axis = 0; axis < 3; ++axis)
            link.constraint->setParam(BT_CONSTRAINT_STOP_ERP, share, axis);
    if (!link.spring)
        return;
    const Spring& spring = link.hinge->spring;
    AimAboutAxis(*link.spring, link.own->now.rotation * link.settings.axis, glm::radians(DeltaAngle(AngleOf(link), spring.targetAngle)),
                 std::max(0.f, spring.strength), std::max(0.f, spring.damper));
}
}
