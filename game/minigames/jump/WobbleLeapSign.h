#pragma once
#include "WobbleJumpPlayer.h"

// Below an ape that stands: dots and a head in its colour, along the way that a leap would take it now.
class WobbleLeapSign : public BRGameObject {
public:
    static constexpr int order = 200; // it has swayed by then

    void OnFirstFrame() override;
    void OnAfterFrame() override;

protected:
    bool MayLeap() const;

    Ref<WobbleJumpPlayer> m_Player;
    std::vector<Ref<SceneObject>> m_Marks; // the nearest first; their up is the way

private:
    float Stretch() const;

    float m_Clear = .15f, m_Apart = .065f; // seconds of the leap: until the first mark, and between two
    float m_Longer = 0;                    // so much of that is added beside a partner

    CLASS(WobbleLeapSign, BRGameObject, m_Marks, m_Clear, m_Apart, m_Longer)
};
