#pragma once
#include "WobbleJumpPlayer.h"

// An arrow above a standing ape, in the player's colour. It shows where a leap would go now.
class WobbleLeapArrow : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace; // runs after the ape has swayed

    void OnFirstFrame() override;
    void OnAfterFrame() override;

protected:
    bool MayLeap() const;
    void PointTo(float seconds); // moves the arrow to where the ape would be `seconds` into the leap

    Ref<WobbleJumpPlayer> m_Player;
    Ref<Transform> m_Arrow;  // its up axis points in the direction of the leap
    float m_LeapTime = .26f; // seconds into the leap: where the arrow is shown

private:
    float Stretch() const;

    float m_Stretch = 0; // share of m_LeapTime that is added beside a teammate, so that their arrows do not overlap

    CLASS(WobbleLeapArrow, BRGameObject, m_Arrow, m_LeapTime, m_Stretch)
};
