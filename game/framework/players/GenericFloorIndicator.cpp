#include "GenericFloorIndicator.h"

REGISTER(GenericFloorIndicator)

void GenericFloorIndicator::OnCreate()
{
    BaseFloorIndicator::OnCreate();
    SetStartScale(transform().LocalScale().x);
}

void GenericFloorIndicator::FollowGround()
{
    if (!b_FirstRingEnabled)
        return;
    RayHit hit;
    float height = 1; // fraction of the height at which the indicator disappears
    if (FindGround(hit)) {
        height = hit.distance / m_MaxScaleDistance;
        transform().SetPosition(hit.point + Up * m_VerticalOffsetFromArena);
    }
    transform().SetLocalScale(Vector3(StartScale() * m_ScaleCurve.Evaluate(height)));
}
