#pragma once
#include "WobbleJumpPlayer.h"

// Over an ape that stands: an arrow in its colour, along the way that a leap would take it now.
class WobbleLeapSign : public BRGameObject {
public:
    static constexpr int order = CharactersAreInPlace; // it has swayed by then

    void OnFirstFrame() override;
    void OnAfterFrame() override;

protected:
    bool MayLeap() const;
    void PointTo(float seconds); // where the leap would have taken it by then

    Ref<WobbleJumpPlayer> m_Player;
    Ref<Transform> m_Arrow; // its up is the way
    float m_Clear = .26f;   // seconds of the leap until there

private:
    float Stretch() const;

    float m_Longer = 0; // so much of m_Clear is added beside a partner

    CLASS(WobbleLeapSign, BRGameObject, m_Arrow, m_Clear, m_Longer)
};
