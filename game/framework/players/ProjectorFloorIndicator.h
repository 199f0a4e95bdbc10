#pragma once
#include "BaseFloorIndicator.h"
#include "engine/render/Projector.h"

// Rings of light that fall on whatever lies below, over edges and steps. It hangs above the player and must move with them. Its rings and
// arrows are Projectors, each with an outline below it.
class ProjectorFloorIndicator : public BaseFloorIndicator {
public:
    ProjectorFloorIndicator() { m_StartScale = 1.5f; }

    void SetStartScale(float scale) override;
    void SetTrackedTransform(Ref<Transform> tracked) override;
    void SetAllProjectorOrthoScale(float scale);
    void SetAllProjectorsYOffset(float yOffset);
    void ToggleSetFarClipPlaneAtFirstHit(bool on) { b_FarClipPlaneAtFirstHit = on; } // what lies below the ground gets no ring

    void OnCreate() override;

protected:
    void FollowGround() override;

private:
    bool b_FarClipPlaneAtFirstHit = false;
    std::vector<Ref<Texture>> m_RingTextures, m_RingOutlineTextures; // of each; none: what it has already
    std::vector<Ref<Texture>> m_ArrowTextures, m_ArrowOutlineTextures;

    std::vector<Ref<Projector>> m_AllProjectors;
    float m_NormalisedScaleLookup = 0; // how high the player was last, of the distance at which it is gone

    CLASS(ProjectorFloorIndicator, BaseFloorIndicator, m_StartScale, b_FarClipPlaneAtFirstHit, m_RingTextures, m_RingOutlineTextures,
          m_ArrowTextures, m_ArrowOutlineTextures)
};
