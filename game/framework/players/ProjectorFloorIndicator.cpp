#include "ProjectorFloorIndicator.h"

REGISTER(ProjectorFloorIndicator)

void ProjectorFloorIndicator::OnCreate()
{
    m_AllProjectors = object->AllInChildren<Projector>(true);
    BaseFloorIndicator::OnCreate();
}

void ProjectorFloorIndicator::SetTrackedTransform(Ref<Transform> tracked)
{
    BaseFloorIndicator::SetTrackedTransform(tracked);
    if (tracked)
        transform().SetPosition(tracked->Position() + Up);
}

void ProjectorFloorIndicator::SetAllProjectorOrthoScale(float scale)
{
    for (const Ref<Projector>& projector : m_AllProjectors)
        if (projector)
            projector->orthographicSize = std::max(.1f, scale);
}

void ProjectorFloorIndicator::SetAllProjectorsYOffset(float yOffset)
{
    for (SceneObject* child : object->Children()) {
        const Vector3 place = child->transform().LocalPosition();
        child->transform().SetLocalPosition({place.x, yOffset, place.z});
    }
}

void ProjectorFloorIndicator::FollowGround()
{
    RayHit hit;
    if (FindGround(hit)) {
        m_NormalisedScaleLookup = hit.distance / m_MaxScaleDistance;
        for (const Ref<Projector>& projector : m_AllProjectors)
            if (projector && b_FarClipPlaneAtFirstHit)
                projector->farClip = glm::distance(projector->transform().Position(), hit.point) + .1f;
    }
    SetAllProjectorOrthoScale(StartScale * m_ScaleCurve.Evaluate(m_NormalisedScaleLookup));
}
