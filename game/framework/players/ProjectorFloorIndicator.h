#pragma once
#include "BaseFloorIndicator.h"
#include "engine/render/Projector.h"

// Projects rings onto all surfaces below the player, across edges and steps. The indicator is placed above the player and must move with
// them. Its rings and arrows are Projectors, each with a child Projector for the outline.
class ProjectorFloorIndicator : public BaseFloorIndicator {
public:
    ProjectorFloorIndicator() { m_StartScale = 1.5f; }

    void SetStartScale(float scale) override;
    void SetTrackedTransform(Ref<Transform> tracked) override;
    void SetAllProjectorOrthoScale(float scale);
    void SetAllProjectorsYOffset(float yOffset);
    void ToggleSetFarClipPlaneAtFirstHit(bool on) { b_FarClipPlaneAtFirstHit = on; } // true: no rings below the ground

    void OnCreate() override;

protected:
    void FollowGround() override;

private:
    bool b_FarClipPlaneAtFirstHit = false;
    std::vector<Ref<Texture>> m_RingTextures, m_RingOutlineTextures; // one for each ring; where missing, the ring keeps its texture
    std::vector<Ref<Texture>> m_ArrowTextures, m_ArrowOutlineTextures;

    std::vector<Ref<Projector>> m_AllProjectors;
    float m_NormalisedScaleLookup = 0; // last height of the player, as a fraction of `m_MaxScaleDistance`

    CLASS(ProjectorFloorIndicator, BaseFloorIndicator, m_StartScale, b_FarClipPlaneAtFirstHit, m_RingTextures, m_RingOutlineTextures,
          m_ArrowTextures, m_ArrowOutlineTextures)
};
