#pragma once
#include "engine/physics/Physics.h"
#include "engine/render/Renderer.h"
#include "game/session/PlayerData.h"

// Marks the ground below a player in the player's colour. The higher the player is in the air, the smaller the mark, so everybody sees who
// will land where. More rings and arrows can be shown around it. GenericFloorIndicator uses flat images, ProjectorFloorIndicator projects
// them from above.
class BaseFloorIndicator : public BRGameObject {
public:
    float StartScale() const { return m_StartScale; } // scale while the player is on the ground
    virtual void SetStartScale(float scale) { m_StartScale = scale; }

    void SetPlayer(const PlayerData& player, Ref<Transform> playerTransform);
    virtual void SetTrackedTransform(Ref<Transform> tracked) { m_TrackedTransform = tracked; }
    void SetTrackObject(Ref<Transform> tracked);                                                    // also hides the arrows
    virtual void SetForwardDirection(Vector3 forward) { m_TargetRotation = LookRotation(forward); } // rotates there smoothly
    virtual void SetOffsetFromGround(float) {}                                                      // metres

    void EnableFirstRing(bool enable); // the player's own ring and the current arrow
    void EnableArrow(int id);          // replaces the current arrow
    void DisableArrows();
    void DisableStackRings();
    void SetRingColors(const std::vector<Color>& colors);              // adds a ring for each colour, and the arrow for their number
    void SetRingColorsNoSkipNoArrow(const std::vector<Color>& colors); // one ring for each colour, starting with the player's own
    void SetDefaultColor(Color color);
    void SetColorForRing(Color color, int ringID);
    void SetColorForArrow(Color color, int arrowID);

    void OnCreate() override;
    void OnAfterFrame() override;

protected:
    virtual void FollowGround() = 0;    // each frame
    bool FindGround(RayHit& hit) const; // below the player

    std::vector<Ref<Renderer>> m_Rings, m_Arrows;
    float m_StartScale = 1;
    float m_MaxScaleDistance = 10; // metres above the ground at which the indicator has vanished
    ValueCurve m_ScaleCurve = ValueCurve::Linear(0, 1, 1, 0);

    bool b_FirstRingEnabled = true;
    Ref<Transform> m_TrackedTransform;
    std::optional<Quaternion> m_TargetRotation;

private:
    void ShowRings(size_t from, const std::vector<Color>& colors);

    Color m_DefaultColor{1, 0, 1};    // magenta: shows that SetPlayer was not called
    float m_TargetRotationRate = 360; // degrees per second

    Ref<Renderer> m_CurrentArrow;

    CLASS(BaseFloorIndicator, BRGameObject, m_TrackedTransform, m_Rings, m_Arrows, m_DefaultColor, m_MaxScaleDistance, m_ScaleCurve,
          m_TargetRotationRate)
};
