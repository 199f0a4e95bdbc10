#include "RunJumpOneWayCollider.h"
#include "HoldJumpPlayer.h"

REGISTER(RunJumpOneWayCollider)

bool RunJumpOneWayCollider::IsRunner(const Collider& other) const
{
    return !other.trigger && other.object->tag == m_TagName && other.object->InParents<HoldJumpPlayer>();
}

// Height of the runner's feet above the platform, in metres.
float RunJumpOneWayCollider::HeightAbove(const Collider& other) const
{
    float top = -Infinity;
    for (const Ref<Collider>& shelf : m_Colliders)
        top = std::max(top, shelf->WorldBounds().Max().y);
    return other.WorldBounds().Min().y - top;
}

void RunJumpOneWayCollider::OnTriggerEnter(Collider& other)
{
    if (IsRunner(other))
        IgnoreCollision(other, HeightAbove(other) < 0);
}

// A runner that has been above the platform stands on it, even if a fast fall takes its feet slightly too deep.
void RunJumpOneWayCollider::OnTriggerStay(Collider& other)
{
    constexpr float above = -.05f, wellBelow = -.5f; // metres
    if (!IsRunner(other))
        return;
    const bool passes = LetsPass(other);
    const float height = HeightAbove(other);
    if (passes ? height > above : height < wellBelow)
        IgnoreCollision(other, !passes);
}

void RunJumpOneWayCollider::OnTriggerExit(Collider& other)
{
    if (LetsPass(other))
        IgnoreCollision(other, false);
}
