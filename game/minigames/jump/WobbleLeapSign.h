#pragma once
#include "WobbleJumpPlayer.h"

// An arrow above a standing ape, in the player's colour. It shows where a leap would go now.
class WobbleLeapSign : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace; // runs after the ape has swayed

    void OnFirstFrame() override;
    void OnAfterFrame() override;

protected:
    bool MayLeap() const;
    void PointTo(float seconds); // moves the arrow to where the ape would be `seconds` into the leap

    Ref<WobbleJumpPlayer> m_Player;
    Ref<Transform> m_Arrow; // its up axis points in the direction of the leap
    float m_Clear = .26f;   // seconds into the leap: where the arrow is shown

private:
    float Stretch() const;

    float m_Longer = 0; // share of m_Clear that is added beside a teammate, so that their arrows do not overlap

    CLASS(WobbleLeapSign, BRGameObject, m_Arrow, m_Clear, m_Longer)
};
