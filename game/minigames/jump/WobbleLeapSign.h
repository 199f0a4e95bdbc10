#pragma once
#include "WobbleJumpPlayer.h"

// Over an ape that stands: an arrow in its colour, along the way that a leap would take it now.
class WobbleLeapSign : public BRGameObject {
public:
    static constexpr int order = 200; // it has swayed by then

    void OnFirstFrame() override;
    void OnAfterFrame() override;

protected:
    bool MayLeap() const;

    Ref<WobbleJumpPlayer> m_Player;
    Ref<Transform> m_Arrow; // its up is the way

private:
    float Stretch() const;

    float m_Clear = .26f; // seconds of the leap until there
    float m_Longer = 0;   // so much of that is added beside a partner

    CLASS(WobbleLeapSign, BRGameObject, m_Arrow, m_Clear, m_Longer)
};
