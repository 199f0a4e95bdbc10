#pragma once
#include "engine/physics/Physics.h"
#include "engine/render/Renderer.h"
#include "game/session/PlayerData.h"

// Marks the ground under a player in the player's colour, smaller while the player is high up: so everybody sees who will land where. More
// rings and arrows can be shown around it. GenericFloorIndicator lays flat pictures there, ProjectorFloorIndicator throws them from above.
class BaseFloorIndicator : public BRGameObject {
public:
    float StartScale() const { return m_StartScale; } // on the ground
    virtual void SetStartScale(float scale) { m_StartScale = scale; }

    void SetPlayer(const PlayerData& player, Ref<Transform> playerTransform);
    virtual void SetTrackedTransform(Ref<Transform> tracked) { m_TrackedTransform = tracked; }
    void SetTrackObject(Ref<Transform> tracked);                                                    // without arrows
    virtual void SetForwardDirection(Vector3 forward) { m_TargetRotation = LookRotation(forward); } // turns there, smoothly
    virtual void SetOffsetFromGround(float) {}                                                      // metres

    void EnableFirstRing(bool enable); // the player's own, with its arrow
    void EnableArrow(int id);          // in place of the last one
    void DisableArrows();
    void DisableStackRings();
    void SetRingColors(const std::vector<Color>& colors);              // of the rings around it; the arrow fits their number
    void SetRingColorsNoSkipNoArrow(const std::vector<Color>& colors); // of all rings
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
    float m_MaxScaleDistance = 10; // metres above the ground at which it is gone
    ValueCurve m_ScaleCurve = ValueCurve::Linear(0, 1, 1, 0);

    bool b_FirstRingEnabled = true;
    Ref<Transform> m_TrackedTransform;
    std::optional<Quaternion> m_TargetRotation;

private:
    void ShowRings(size_t from, const std::vector<Color>& colors);

    Color m_DefaultColor{1, 0, 1};    // nobody's: it shows that no player was set
    float m_TargetRotationRate = 360; // degrees a second

    Ref<Renderer> m_CurrentArrow;

    CLASS(BaseFloorIndicator, BRGameObject, m_TrackedTransform, m_Rings, m_Arrows, m_DefaultColor, m_MaxScaleDistance, m_ScaleCurve,
          m_TargetRotationRate)
};
