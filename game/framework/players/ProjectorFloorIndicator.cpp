#include "ProjectorFloorIndicator.h"

REGISTER(ProjectorFloorIndicator)

static void ShowPictures(const std::vector<Ref<Renderer>>& parts, const std::vector<Ref<Texture>>& fills,
                         const std::vector<Ref<Texture>>& outlines)
{
    for (size_t i = 0; i < parts.size(); ++i) {
        if (i < fills.size())
            parts[i]->material()->Set("_ShadowTex", fills[i]);
        if (i < outlines.size())
            parts[i]->transform().Child(0)->object->Get<Projector>()->material()->Set("_ShadowTex", outlines[i]);
    }
}

void ProjectorFloorIndicator::OnCreate()
{
    m_AllProjectors = object->AllInChildren<Projector>(true);
    for (const Ref<Projector>& projector : m_AllProjectors)
        projector->material()->color = {}; // white; outlines keep this colour
    ShowPictures(m_Rings, m_RingTextures, m_RingOutlineTextures);
    ShowPictures(m_Arrows, m_ArrowTextures, m_ArrowOutlineTextures);
    BaseFloorIndicator::OnCreate();
}

void ProjectorFloorIndicator::SetStartScale(float scale)
{
    BaseFloorIndicator::SetStartScale(scale);
    SetAllProjectorOrthoScale(1); // FollowGround changes this in the next frame, unless the first ring is disabled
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
    if (!b_FirstRingEnabled && !b_FarClipPlaneAtFirstHit)
        return;
    RayHit hit;
    if (FindGround(hit)) {
        if (b_FirstRingEnabled)
            m_NormalisedScaleLookup = hit.distance / m_MaxScaleDistance;
        for (const Ref<Projector>& projector : m_AllProjectors)
            if (projector && b_FarClipPlaneAtFirstHit)
                projector->farClip = glm::distance(projector->transform().Position(), hit.point) + .1f;
    }
    if (b_FirstRingEnabled)
        SetAllProjectorOrthoScale(StartScale() * m_ScaleCurve.Evaluate(m_NormalisedScaleLookup));
}
