#include "AngularSpring.h"
#include <btBulletDynamicsCommon.h>

namespace engine {
// When a joint's anchors are apart, each step closes the share `closing` of the gap, but at most `fastestClosing` metres. With the usual
// share of .2, limbs would lag behind after a hard landing. Without the limit, a grip out of reach would shoot an ape up, not pull it.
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
        World::Get().Disconnect(*m_State);
        World::Get().Sync();
    }
}

// Degrees by which the joint's own body has rotated about the axis, relative to the connected body.
static float AngleOf(const JointState& joint)
{
    const Quaternion then = joint.otherAnchor.rotation * glm::conjugate(joint.ownAnchor.rotation);
    const Quaternion turned = glm::conjugate(then) * glm::conjugate(joint.other->now.rotation) * joint.own->now.rotation;
    const float along = glm::dot(Vector3(turned.x, turned.y, turned.z), joint.settings.axis);
    return DeltaAngle(0, glm::degrees(2 * std::atan2(along, turned.w)));
}

float HingeJoint::Angle() const
{
    if (!m_State->isOn)
        return 0;
    World::Get().Sync();
    return m_State->constraint ? AngleOf(*m_State) : 0;
}

JointState::JointState(Joint& component) : component(component), hinge(nullptr) {}
JointState::~JointState() = default;

JointState::Settings World::SettingsOf(const JointState& joint) const
{
    const Joint& component = joint.component;
    JointState::Settings settings{.anchor = component.anchor,
                                  .connectedAnchor = component.automaticAnchor ? Vector3(0) : component.connectedAnchor,
                                  .automaticAnchor = component.automaticAnchor,
                                  .motions = {component.motionX, component.motionY, component.motionZ},
                                  .limits = {component.limitsX, component.limitsY, component.limitsZ}};
    if (joint.isGuided && joint.isUnlimited)
        settings.motions = {JointMotion::Free, JointMotion::Free, JointMotion::Free};
    if (joint.hinge) {
        settings.axis = Normalize(joint.hinge->axis);
        settings.isLimited = joint.hinge->limited;
        settings.limits[0] = joint.hinge->limits;
    }
    return settings;
}

void World::Add(JointState& joint)
{
    joint.isOn = true;
    joint.hinge = dynamic_cast<HingeJoint*>(&joint.component);
    joints.push_back(&joint);
}

void World::Remove(JointState& joint)
{
    Disconnect(joint);
    joint.isOn = false;
    std::erase(joints, &joint);
}

void World::Disconnect(JointState& joint)
{
    for (auto* constraint : {&joint.constraint, &joint.spring})
        if (*constraint) {
            Bullet().removeConstraint(constraint->get());
            *constraint = nullptr;
        }
    if (joint.own) {
        for (auto [one, other] : {std::pair(joint.own, joint.other), std::pair(joint.other, joint.own)}) {
            const auto found = std::find(one->joined.begin(), one->joined.end(), other);
            if (found != one->joined.end())
                one->joined.erase(found);
            if (one->isDynamic && !one->isHeld)
                one->Wake();
        }
        if (!joint.own->family || joint.own->family != joint.other->family)
            Refresh(*joint.own->object);
    }
    joint.own = joint.other = nullptr;
    if (joint.standIn) {
        const auto standIn = std::move(joint.standIn);
        Remove(*standIn);
    }
}

void World::Sync(JointState& joint)
{
    const RigidBody* connected = joint.component.connectedBody.Get();
    BodyState* other = connected && connected->m_State->object ? connected->m_State.get() : nullptr;
    const RigidBody* body = joint.component.object->Get<RigidBody>().Get();
    BodyState* own = body && body->m_State->object ? body->m_State.get() : joint.standIn.get();
    if (!other || own == other || (joint.isGuided && joint.isLoose)) {
        if (joint.own)
            Disconnect(joint);
        return;
    }
    const JointState::Settings settings = SettingsOf(joint);
    const JointState::Settings& then = joint.settings;
    if (!own || own != joint.own || other != joint.other || settings.anchor != then.anchor || settings.axis != then.axis ||
        settings.automaticAnchor != then.automaticAnchor || settings.connectedAnchor != then.connectedAnchor) {
        Disconnect(joint);
        if (!body || !body->m_State->object) {
            joint.standIn = std::make_unique<BodyState>(*joint.component.object, nullptr);
            own = joint.standIn.get();
            Add(*own);
            UpdateShape(*own);
        }
        joint.own = own;
        joint.other = other;
        Connect(joint, settings);
    } else if (!(settings == then) || joint.isBuildDue) {
        joint.settings = settings;
        Build(joint);
    }
}

// Stores the current pose of the two bodies relative to each other, which the joint then maintains.
void World::Connect(JointState& joint, const JointState::Settings& settings)
{
    joint.settings = settings;
    BodyState &own = *joint.own, &other = *joint.other;
    const Quaternion axes = joint.hinge ? FromToRotation(Forward, settings.axis) : Quaternion(1, 0, 0, 0);
    joint.ownAnchor = {settings.anchor * own.size, axes};
    joint.otherAnchor = other.now.Inverse() * own.now * joint.ownAnchor;
    if (joint.isGuided)
        joint.otherAnchor.rotation = axes;
    if (!settings.automaticAnchor)
        joint.otherAnchor.position = settings.connectedAnchor * other.size;
    own.joined.push_back(&other);
    other.joined.push_back(&own);
    if (!own.family || own.family != other.family)
        Refresh(*own.object);
    Build(joint);
}

void World::Build(JointState& joint)
{
    joint.isBuildDue = false;
    if (joint.constraint)
        Bullet().removeConstraint(joint.constraint.get());
    btRigidBody &own = *joint.own->object, &other = *joint.other->object;
    const btTransform ownFrame = ToBullet(joint.own->massPose.Inverse() * joint.ownAnchor);
    const btTransform otherFrame = ToBullet(joint.other->massPose.Inverse() * joint.otherAnchor);
    const JointState::Settings& settings = joint.settings;
    if (joint.hinge) {
        auto hinge = std::make_unique<btHingeConstraint>(other, own, otherFrame, ownFrame);
        if (settings.isLimited) // Bullet's angles have the opposite sign
            hinge->setLimit(-glm::radians(settings.limits[0].max), -glm::radians(settings.limits[0].min));
        joint.constraint = std::move(hinge);
    } else {
        auto made = std::make_unique<btGeneric6DofSpring2Constraint>(other, own, otherFrame, ownFrame);
        for (int i = 0; i < 3; ++i) {
            const JointMotion motion = settings.motions[i];
            const Limits limits = motion == JointMotion::Limited  ? settings.limits[i]
                                  : motion == JointMotion::Locked ? Limits{}
                                                                  : Limits{1, -1};
            made->setLimit(3 + i, -glm::radians(limits.max), -glm::radians(limits.min)); // opposite sign, as above
        }
        joint.constraint = std::move(made);
    }
    Bullet().addConstraint(joint.constraint.get());
    if (joint.hinge && !joint.spring) {
        joint.spring = MakeAngularSpring(*joint.other, *joint.own);
        Bullet().addConstraint(joint.spring.get());
    }
    for (BodyState* body : {joint.own, joint.other})
        if (body->isDynamic)
            body->Wake();
}

void World::SyncJoints()
{
    for (JointState* joint : joints)
        Sync(*joint);
}

void World::UpdateConstraint(JointState& joint)
{
    if (!joint.constraint)
        return;
    joint.constraint->setEnabled(joint.own->isDynamic || joint.other->isDynamic);
    const float open = glm::distance(joint.own->now * joint.ownAnchor.position, joint.other->now * joint.otherAnchor.position);
    const float share = open * closing > fastestClosing ? fastestClosing / open : closing;
    if (joint.hinge)
        joint.constraint->setParam(BT_CONSTRAINT_ERP, share);
    else
        for (int axis = 0; axis < 3; ++axis)
            joint.constraint->setParam(BT_CONSTRAINT_STOP_ERP, share, axis);
    if (!joint.spring)
        return;
    const Spring& spring = joint.hinge->spring;
    SetAxisSpring(*joint.spring, joint.own->now.rotation * joint.settings.axis,
                  glm::radians(DeltaAngle(AngleOf(joint), spring.targetAngle)), std::max(0.f, spring.strength),
                  std::max(0.f, spring.damper));
}
}
